/*
 * Finds the folder of the hints, reads its file and collects the entries for one screen, choosing
 * a picture for each. A file that cannot be read or parsed gives no list at all, whereas a
 * readable file without matching entries gives an empty one.
 */
#include "bramble_ui/frame/HintsFile.h"

#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>

#include "core/Edition.h"
#include "core/EngineState.h"
#include "core/SettingKeys.h"

namespace {
constexpr char fileName[] = "Hints.json";
constexpr int everyRoot = -1;

// The pictures are later taken from the same folder, so a user's own file needs its own pictures
// beside it. The built-in resource folder is returned unchecked; if it has no file, opening fails
// in readHintsFile.
QString hintsFolder() {
    for (const QString& folder : {QDir::homePath() + '/' + ProductDisplayName() + "/Hints/",
                                  QCoreApplication::applicationDirPath() + "/Hints/"}) {
        if (QFile::exists(folder + fileName)) return folder;
    }
    return ":/hints/";
}

/// Under which keys this edition looks for its picture, the best first.
QStringList editionKeys() {
    QStringList keys{editionFlag ? "dervan" : "tessary", "default"};
    if (vastroEdition) keys.prepend(editionFlag ? "vawm" : "vadt");
    return keys;
}

/// Chooses among alternatives like "grid.png|dervan=small grid.png".
QString pictureOfEdition(const QString& alternatives) {
    QMap<QString, QString> pictures;
    for (const QString& alternative : alternatives.split('|')) {
        const qsizetype equals = alternative.indexOf('=');
        // Without an equals sign indexOf gives -1, so mid(0) keeps the whole text, filed under
        // "default". If a key occurs twice, the later picture wins.
        pictures[equals < 0 ? "default" : alternative.left(equals)] = alternative.mid(equals + 1);
    }
    for (const QString& key : editionKeys()) {
        // An empty picture counts as none, and the search goes on to the next key.
        if (!pictures.value(key).isEmpty()) return pictures.value(key);
    }
    return {};
}

std::optional<Hint> readHint(const QJsonObject& image, const QString& pictureFolder) {
    for (const char* key : {"control_id", "control_mode", "hint_order", "filename"}) {
        // A missing number would otherwise be read as 0 and pass for a real id, mode or order.
        if (!image.contains(key)) return std::nullopt;
    }
    const QString picture = pictureOfEdition(image["filename"].toString());
    if (picture.isEmpty()) return std::nullopt;
    // Going through QVariant accepts a number written as a string too: "12" and 12 both give 12.
    const auto number = [&](const char* key) { return image[key].toVariant().toInt(); };
    return Hint{number("control_id"), number("control_mode"), number("hint_order"), pictureFolder + picture};
}
}  // namespace

std::optional<std::vector<Hint>> readHintsFile(int rootId) {
    const QString folder = hintsFolder();
    QFile file(folder + fileName);
    if (!file.open(QIODevice::ReadOnly)) return std::nullopt;
    const QJsonDocument document = QJsonDocument::fromJson(file.readAll());
    if (document.isNull()) return std::nullopt;

    const QString pictureFolder = folder + ReadSetting(SettingKeys::helpLanguage) + '/';
    std::vector<Hint> hints;
    const QJsonArray groups = document["help_overlays"].toArray();
    for (const QJsonValue group : groups) {
        // A missing root would convert to 0 and be taken for the screen with that id.
        if (group["root_panel"].isUndefined()) continue;
        const int root = group["root_panel"].toVariant().toInt();
        if (root != rootId && root != everyRoot) continue;
        const QJsonArray images = group["images"].toArray();
        for (const QJsonValue image : images) {
            if (auto hint = readHint(image.toObject(), pictureFolder)) hints.push_back(std::move(*hint));
        }
    }
    return hints;
}

/*
 * Turns show names into paths in the shows folder, remembers the last show in a setting, and makes
 * room for a file whose name is taken. A show in the shows folder is remembered by its bare name,
 * any other by its whole path, and PathOfStored reverses that. PutInPlace relies on
 * KeepUnderOtherName to give the old file a second name before the finished one takes the first.
 */
#include "show/ShowFolder.h"

#include <QCoreApplication>
#include <QDir>

#include "core/Edition.h"
#include "core/EngineClock.h"
#include "core/EngineState.h"
#include "core/SafeFile.h"
#include "core/SettingKeys.h"
#include "show/ShowFileNames.h"

namespace {
QString DefaultShowName() { return QCoreApplication::translate("FacadeCore", "DefaultShow"); }

/// Each edition has its own folder of shows, and so its own last one.
QString LastShowKey() {
    const bool isUsualEdition = !editionFlag && !vastroEdition;
    return SettingKeys::lastShow.name + (isUsualEdition ? QString() : '-' + ProductDisplayName());
}

QString PathOfStored(const QString& show) {
    return show.isEmpty() || QDir::isAbsolutePath(show) ? show : PathInShowsFolder(show);
}
}  // namespace

QString PathInShowsFolder(QString showName) {
    // A separator would lead into another folder: "Act 1/2" becomes "Act 1_2".
    showName.replace('/', '_').replace('\\', '_');
    if (showName.isEmpty()) showName = QCoreApplication::translate("FacadeCore", "No Name");
    return ShowsFolder() + "/" + showName + ShowFileExtension();
}

QString DefaultShowPath() { return PathInShowsFolder(DefaultShowName()); }

QString FreeShowPath() {
    QString path = DefaultShowPath();
    // Tries the plain default name first, then the same with " 2", " 3" and so on. The name is
    // only found free, not reserved.
    for (int number = 2; QFile::exists(path); ++number) {
        path = PathInShowsFolder(QString("%1 %2").arg(DefaultShowName()).arg(number));
    }
    return path;
}

QString LastShowPath() {
    const QString own = PathOfStored(GetSetting(LastShowKey()).toString());
    // All editions once shared one setting.
    const QString shared = PathOfStored(ReadSetting(SettingKeys::lastShow));
    // The shared setting counts only while this edition has none of its own and the file is there.
    return own.isEmpty() && QFile::exists(shared) ? shared : own;
}

void RememberAsLastShow(const QString& path) {
    QString name = QFileInfo(path).fileName();
    name.chop(ShowFileExtension().size());
    // The cut above takes the last characters whatever they are. Building the path again proves
    // the short name: "Tour.abc" would come back as "Tour.tsy" in product mode, so its whole path
    // is stored.
    SetSetting(LastShowKey(), path == PathInShowsFolder(name) ? name : path);
}

QString KeepUnderOtherName(const QString& path, QString* otherName) {
    const QFileInfo file(path);
    if (!file.exists()) return {};
    const QString stem =
        file.path() + "/" + file.completeBaseName() + QCoreApplication::translate("FacadeCore", "_MOVED_");
    QString name;
    QDateTime time = GetLocalTime();
    do {
        name = stem + time.toString("ddd_MMM_dd_yyyy_hh_mm_ss") + "." + file.suffix();
        // Two files kept within one second would get the same name, so the time moves on until a
        // name is free.
        time = time.addSecs(1);
    } while (QFile::exists(name));
    QString reason;
    if (!GiveSecondName(path, name, &reason)) {
        return QCoreApplication::translate("FacadeCore", "Unable to move %1 aside").arg(path) + "\n" + reason;
    }
    if (otherName != nullptr) *otherName = name;
    return {};
}

QString PutInPlace(const QString& finished, const QString& path, QString* otherName) {
    // When the old file can't be kept, the finished one isn't moved and the name isn't taken over.
    if (QString problem = KeepUnderOtherName(path, otherName); !problem.isEmpty()) return problem;
    return MoveOver(finished, path) ? "" : QCoreApplication::translate("FacadeCore", "Unable to copy %1").arg(path);
}

/*
 * Keeps a folder's files in entries_ and their finished lines in rowTexts_, both in the same
 * order. The setters just store what to look for; activate() reads the folder, and select() draws
 * the list anew for each move of the highlight. OK sends the path of the entry at selectedIndex_.
 */
#include "bramble_ui/panels/utility/PanelUtility_FileChooser.h"

#include "bramble_ui/panels/common/ConsolePaths.h"
#include "bramble_ui/panels/common/HtmlList.h"
#include "bramble_ui/panels/utility/ListParts.h"
#include "core/EngineState.h"

namespace {
/// "( 2d 1:02:03 ago)", "( 5:09 ago)", "( 9s ago)".
QString ageText(const QDateTime& changed) {
    const QDateTime now = QDateTime::currentDateTime();
    constexpr qint64 secondsPerDay = 86400;
    // A file stamped later than the console's clock counts as 0 seconds old.
    const qint64 seconds = std::max<qint64>(changed.secsTo(now), 0);
    const qint64 days = seconds / secondsPerDay;
    // 93784 seconds are 1 day and 7384 seconds, which gives "( 1d 2:03:04 ago)".
    const QTime time = QTime(0, 0).addSecs(static_cast<int>(seconds % secondsPerDay));
    const QString clock = time.toString(time.hour() > 0 ? "h:mm:ss" : time.minute() > 0 ? "m:ss" : "s's'");
    return PanelUtility_FileChooser::tr("( %1 ago)").arg((days > 0 ? QString("%1d ").arg(days) : QString()) + clock);
}
}  // namespace

void PanelUtility_FileChooser::build() {
    addChoiceFooter(this);
    text_ = addListText(this);
}

void PanelUtility_FileChooser::setDirectory(const QString& path) {
    directory_ = path;
    selectedIndex_ = 0;
}

void PanelUtility_FileChooser::setNameFilters(const QStringList& patterns) {
    nameFilters_ = patterns;
    selectedIndex_ = 0;
}

void PanelUtility_FileChooser::activate(QVariant) {
    rebuildList();
    // The place in the list is kept, not the file; if the list has become too short for it, the
    // first row is taken.
    select(selectedIndex_ < entries_.size() ? selectedIndex_ : 0);
}

void PanelUtility_FileChooser::rebuildList() {
    const QString folder = directory_ == usbStick ? consolePaths.usbStickFolder() : directory_;
    // An empty name must not reach QDir, which would take it for the program's current directory.
    entries_ = folder.isEmpty() ? QFileInfoList() : QDir(folder).entryInfoList(nameFilters_, QDir::Files, QDir::Time);
    entries_.removeIf([this](const QFileInfo& file) { return file == QFileInfo(skippedFile_); });
    rowTexts_.clear();
    for (const QFileInfo& file : entries_) {
        // The age is made first, since the name gets the room that it leaves.
        const QString age = " " + ageText(file.lastModified());
        rowTexts_ += elidedForList(text_, file.fileName(), age) + age;
    }
}

void PanelUtility_FileChooser::select(int index) {
    constexpr int shownRows = 20;
    // Without files the upper limit would be -1, below the lower one, which std::clamp doesn't
    // allow; hence the inner maximum.
    selectedIndex_ = std::clamp(index, 0, std::max(static_cast<int>(entries_.size()) - 1, 0));
    const QString help = editionFlag ? tr("Use the up/down buttons to highlight a file then press OK")
                                     : tr("Use the wheels to highlight a file then press OK");
    text_->setHtml(help + "<br>" + htmlList(rowTexts_, selectedIndex_, shownRows));
}

void PanelUtility_FileChooser::buttonDown(QVariant value) {
    const int count = static_cast<int>(entries_.size());
    if (value == "ok" && count > 0) {
        emit fileChosen(entries_[selectedIndex_].absoluteFilePath());
    } else if (value == "ok" || value == "cancel") {
        emit operationCancelled();
    } else if ((value == "up" || value == "down") && count > 0) {
        // Goes round: with 5 files, up from 0 gives (0 + 5 - 1) % 5 = 4. Adding count keeps the
        // remainder from being negative.
        select((selectedIndex_ + count + (value == "up" ? -1 : 1)) % count);
    }
}

// Unlike the buttons, the wheels stop at both ends, because select() clamps.
void PanelUtility_FileChooser::encoderTick(QVariant, int ticks) { select(selectedIndex_ + ticks); }

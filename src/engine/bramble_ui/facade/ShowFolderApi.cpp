#include "bramble_ui/facade/ShowFolderApi.h"

#include <QDir>
#include <QRegularExpression>

#include "bramble_ui/facade/ShowApi.h"
#include "core/LogFileClass.h"
#include "core/SafeFile.h"
#include "show/ShowFileNames.h"

namespace {
bool isOpenShow(const QString& path) {
    return QFile::exists(path) && QFileInfo(path) == QFileInfo(ShowApi::currentShowPath());
}

/// The path for a second file of the show; empty when there can't be one.
QString pathOfCopy(const QString& name) {
    const QString path = ShowApi::pathOfShow(name.compare("default", Qt::CaseInsensitive) == 0 ? "default" : name);
    if (!isOpenShow(path)) return path;
    emit facadeCore->messageRaised(FacadeCore::tr("%1 is the current show. Please choose another name.").arg(name));
    return {};
}

void removeFile(const QString& path) {
    if (!isOpenShow(path) && QFile::remove(path)) engineLog.Write("File deleted: " + path, LogCode::Software);
}

/// The word before the date of a moved file is in the language of that day.
QRegularExpression versionsOf(const QString& showName) {
    const QString archived = R"(_\d{1,2}[^\d_]+\d{4}_\d{4})";
    const QString moved = R"(_[^_]+_[^\d_]+_[^\d_]+_\d\d_\d{4}_\d\d_\d\d_\d\d)";
    const QString show = QRegularExpression::escape(ShowFileExtension());
    const QString backup = QRegularExpression::escape(BackupFileExtension());
    return QRegularExpression(QRegularExpression::anchoredPattern(
        QRegularExpression::escape(showName) +
        QString(R"((\d{5}%4|(%1)?(%2)?(%3|%4)))").arg(archived, moved, show, backup)));
}
}  // namespace

QString ShowFolderApi::defaultTemplatePath() { return ShowApi::showsFolder() + "/default" + ShowTemplateExtension(); }

bool ShowFolderApi::saveAsTemplate() {
    if (!ShowApi::saveFile()) return false;
    engineLog.Write("Saving a copy of the show to: " + defaultTemplatePath(), LogCode::Software);
    QString reason;
    if (CopyFileOver(ShowApi::currentShowPath(), defaultTemplatePath(), &reason)) return true;
    engineLog.Write("Saving a copy of the show failed: " + reason, LogCode::Software);
    emit facadeCore->messageRaised(FacadeCore::tr("Saving a copy of the show failed: %1").arg(reason));
    return false;
}

bool ShowFolderApi::createArchiveCopy(const QString& name) {
    if (!ShowApi::saveFile()) return false;
    const QString path = pathOfCopy(name);
    return !path.isEmpty() && ShowApi::copyShowFile(ShowApi::currentShowPath(), path);
}

bool ShowFolderApi::saveUnderNewName(const QString& name) {
    ShowApi::saveFile();  // when this fails, another name is the one way left to keep the changes
    const QString path = pathOfCopy(name);
    return !path.isEmpty() && ShowApi::saveCurrentShowAs(ShowNameOfPath(path));
}

void ShowFolderApi::deleteShowFiles(const QString& path) {
    // A template has no versions, and those of "Tour.tsy" don't belong to a "Tour.TSY".
    if (!path.endsWith(ShowFileExtension())) return removeFile(path);
    const QFileInfo show(path);
    if (show.completeBaseName() == ShowApi::currentShowName()) return;
    const QRegularExpression versions = versionsOf(show.completeBaseName());
    for (const QFileInfo& file : show.dir().entryInfoList(QDir::Files)) {
        // "Tour12345.tsb" may be a numbered backup of "Tour", or the backup of a show of that very name.
        const QString ownShow = file.completeBaseName() + ShowFileExtension();
        const bool isOfOtherShow = show.dir().exists(ownShow) && !versions.match(ownShow).hasMatch();
        const bool isOfOpenShow = file.completeBaseName() == ShowApi::currentShowName();
        if (!isOfOpenShow && !isOfOtherShow && versions.match(file.fileName()).hasMatch()) removeFile(file.filePath());
    }
}

void ShowFolderApi::deleteAllShowFiles() {
    for (const QFileInfo& entry : QDir(ShowApi::showsFolder()).entryInfoList(QDir::AllEntries | QDir::NoDotAndDotDot)) {
        const QString path = entry.filePath();
        const bool isSpare = entry.suffix() == "state" || path.endsWith(BackupFileExtension());
        const bool isLibrary = entry.suffix() == "tfl";  // the open show may have its lights' types from there
        if (isLibrary || (entry.completeBaseName() == ShowApi::currentShowName() && !isSpare)) continue;
        if (!entry.isDir() || entry.isSymLink()) {
            removeFile(path);
        } else if (!ShowApi::currentShowPath().startsWith(path + "/") && QDir(path).removeRecursively()) {
            engineLog.Write("Directory deleted: " + path, LogCode::Software);
        }
    }
}

#include "core/SafeFile.h"

#include <fcntl.h>
#include <unistd.h>

#include <QFileInfo>
#include <QSaveFile>
#include <cerrno>

namespace {
/// A file's new name is on the disk once its folder is.
void SyncFolder(const QString& path) {
    const int folder = open(QFile::encodeName(path).constData(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    if (folder < 0) return;
    fsync(folder);
    close(folder);
}
}  // namespace

bool ReplaceFile(const QString& path, QByteArrayView contents, QString* reason) {
    QSaveFile file(path);
    // Some disks tell only at the sync that they are full.
    if (!file.open(QIODevice::WriteOnly) || file.write(contents.data(), contents.size()) != contents.size() ||
        !file.flush() || fsync(file.handle()) != 0 || !file.commit()) {
        if (reason != nullptr) *reason = qt_error_string(errno);  // the file knows no reason for half a write
        return false;
    }
    SyncFolder(QFileInfo(path).canonicalPath());
    return true;
}

bool GiveSecondName(const QString& path, const QString& second, QString* reason) {
    // Of what a symbolic link leads to: a second link would follow the file to its next contents.
    if (linkat(AT_FDCWD, QFile::encodeName(path).constData(), AT_FDCWD, QFile::encodeName(second).constData(),
               AT_SYMLINK_FOLLOW) == 0) {
        return true;
    }
    return CopyFileOver(path, second, reason);
}

bool MoveOver(const QString& finished, const QString& path) {
    if (rename(QFile::encodeName(finished).constData(), QFile::encodeName(path).constData()) != 0) return false;
    SyncFolder(QFileInfo(path).canonicalPath());
    return true;
}

bool CopyFileOver(const QString& from, const QString& path, QString* reason) {
    QFile source(from);
    const QByteArray contents = source.open(QIODevice::ReadOnly) ? source.readAll() : QByteArray();
    if (source.error() == QFile::NoError) return ReplaceFile(path, contents, reason);
    *reason = source.errorString();
    return false;
}

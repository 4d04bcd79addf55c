#pragma once

#include <QByteArrayView>
#include <QString>

/// Puts new contents in the place of a file so that the old ones or the new ones are there whatever happens, a full
/// disk and a pulled plug included: they go to a new file beside it, are synced, and take its name. False leaves the
/// old file as it was; the reason is then what the system says of it, for people to read.
bool ReplaceFile(const QString& path, QByteArrayView contents, QString* reason = nullptr);

/// The same with the contents of another file, which may be that one.
bool CopyFileOver(const QString& from, const QString& path, QString* reason);

/// Gives a file a second name on the same disk, which keeps its contents when another file takes the first. It costs no
/// room but where the disk knows no such thing, and gets a copy. The second name must be free.
bool GiveSecondName(const QString& path, const QString& second, QString* reason);

/// Puts a finished file in the place of another one on the same disk, in one step.
bool MoveOver(const QString& finished, const QString& path);

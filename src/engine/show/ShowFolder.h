#pragma once

#include <QString>

// The shows that the console keeps, and which of them the next start opens. All of these may wait for a disk, so the
// caller doesn't hold the engine lock.

/// The file of that name in the shows folder. A typed name stays one name in one folder, whatever it holds.
QString PathInShowsFolder(QString showName);
/// For a show that has no file yet: the default show's, or the next one that is free.
QString FreeShowPath();
QString DefaultShowPath();

/// The file that the next start opens; empty before the first show.
QString LastShowPath();
void RememberAsLastShow(const QString& path);

// These return an error text, and give the other name where there was need for one.

/// Keeps a file, if there is one, under a second name with the date in it, so that another may take the first name.
QString KeepUnderOtherName(const QString& path, QString* otherName = nullptr);
/// Gives a finished file on the same disk its name. One that has the name is kept under another, and at no moment does
/// the name stand for no file.
QString PutInPlace(const QString& finished, const QString& path, QString* otherName = nullptr);

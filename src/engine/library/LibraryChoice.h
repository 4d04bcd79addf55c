#pragma once

#include <QByteArray>
#include <QStringList>

/// Whether a file is a whole fixture library, of whatever version.
bool IsFixtureLibrary(const QString& path);

/// The contents of the newest fixture library: the built-in one, or a file in the program's folder, in those that hold
/// shows or in the user's home. Reads disks, so the caller doesn't hold the engine lock.
QByteArray FindFixtureLibrary(const QStringList& showFolders);

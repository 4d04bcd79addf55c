#pragma once

#include <QByteArray>
#include <QString>

/// Whether a file is a whole fixture library, of whatever version.
bool IsFixtureLibrary(const QString& path);

/// The contents of the newest fixture library: the built-in one, or a file in the program's folder, the folder of the
/// show (none for a new show) or the user's home. Reads disks, so the caller doesn't hold the engine lock.
QByteArray FindFixtureLibrary(const QString& showFolder);

#pragma once

#include <QString>

// The show as a file. At most one show is open; opening or making one closes the one before. Every thread may call
// these: they take the engine lock.

/// The full path of the open show's file; empty for a show that was never saved. Guarded by the engine lock.
inline QString currentShowPath;

void NewShow();
void CloseShow();

/// A path cut at its last backslash; a path without one is all folder and all name.
QString FolderOfPath(const QString& path);
QString FileNameOfPath(const QString& path);

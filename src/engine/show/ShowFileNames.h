#pragma once

#include <QString>

// How the files of a show are named. Every extension has four characters, the dot included.

/// Where the console keeps its shows; made when missing.
QString ShowsFolder();

QString ShowFileExtension();
QString BackupFileExtension();
QString CheckpointFileExtension();
QString ShowTemplateExtension();

/// Gives a file of a show another extension; a name without one of the show's own extensions keeps all of it.
QString ReplaceShowFileExtension(const QString& path, const QString& extension);

/// A path cut at its last slash or backslash; a path without one is all folder and all name.
QString FolderOfPath(const QString& path);
QString FileNameOfPath(const QString& path);

/// The show's name as its numbered copies carry it.
QString ShowNameOfPath(const QString& path);
/// In seconds since 1970.
std::int32_t FileModifiedTime(const QString& path);
/// A file that belongs to a show: "Tour.tsy" has "Tour.tsb". A show that was opened in a file of another ending keeps
/// all of its name, so "Tour.tsc" has "Tour.tsc.tsb", and never takes what belongs to "Tour.tsy".
QString SideFileName(const QString& showPath, const QString& extension);
/// Where a show keeps its changes until they are saved.
QString CheckpointFileName(const QString& showPath);
/// Where they go when the show's own disk takes nothing.
QString CheckpointFileInHome(const QString& showPath);
/// The folder beside a show for its numbered copies; empty when the show has no extension to tell its name by.
QString ArchiveFolder(const QString& showPath);

/// The copies of one show in one folder, numbered in the order in which they were written: "Tour00012.tsb".
struct NumberedFiles {
    QString folder;
    QString showName;
    QString extension;

    /// The path of the next copy, and its number. Behind 99999 comes 1.
    QString NextNumberedFileName(int& number) const;
    /// Deletes all but the newest copies; the current number is the newest.
    void PruneNumberedFiles(int keep, int current) const;

  private:
    template <class Visit>
    void ForEachFile(const Visit& visit) const;
};

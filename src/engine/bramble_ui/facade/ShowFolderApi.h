#pragma once

#include <QString>

/// Copies of the open show, and the end of other shows. The open show's own file is never moved or deleted. The
/// operator hears of a copy that failed by messageRaised.
class ShowFolderApi {
  public:
    static QString defaultTemplatePath();
    /// Saves the show and makes it the default template.
    static bool saveAsTemplate();
    /// Saves the show and copies it; a show that has that name is moved aside.
    static bool createArchiveCopy(const QString& name);
    /// The show goes on under that name; a show that has it is moved aside.
    static bool saveUnderNewName(const QString& name);

    /// A template, or a show with its backups and its archived and moved copies.
    static void deleteShowFiles(const QString& path);
    /// All that the shows folder holds but for the open show and fixture libraries.
    static void deleteAllShowFiles();
};

#pragma once

#include <QString>
#include <vector>

/// Taking parts of another show file into the open show.
class ImportApi {
  public:
    struct Entry {
        QString text;
        quint32 handle = 0;     ///< in that file
        int level = 1;          ///< 1 for a group, 2 for an item of the group before it
        bool replaces = false;  ///< the patch, the stations, the rooms, or a memory that the open show has too
    };
    struct Contents {
        std::vector<Entry> entries;
        QString error;
    };
    static Contents contentsOf(const QString& path);
    /// Gives the reason of a failure, after which the show is as it was.
    static QString importShowItems(const QString& path, const std::vector<quint32>& handles);
};

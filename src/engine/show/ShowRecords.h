#pragma once

#include <QString>
#include <functional>
#include <set>
#include <vector>

#include "records/FileObjectClass.h"

struct ShowFileContents;

// A whole show as the contents of a file: the header, then a record for every object. Both directions follow one table
// of the record classes.

enum class ShowReadMode {
    Full = 1,  ///< the file becomes the open show
    Scan = 2,  ///< only lists the objects that another show could take over
    Import,    ///< reads the records that the caller has a place for
};

/// The object that a record is imported into; null for one that isn't wanted.
using ImportPlace = std::function<FileObjectClass*(const QByteArray& tag, Handle handle)>;

/// The records of the console's own objects that each show keeps too. The system start fills this list before a show
/// is made or opened; it doesn't own them.
inline std::vector<QtFileObject*> systemRecords;

/// The listed looks that have a namesake in the open show: the same number on a page of the same name. Importing them
/// into that page replaces it. In ShowImport.cpp.
std::set<Handle> FindKnownLooks(const ShowObjectList& objects);

/// The contents of a file that holds the open show; empty when an object could not be written. Needs the engine lock,
/// and leaves compressing and writing to others.
QByteArray WriteShowRecords();

/// Reads the contents of the show file of that path. Returns an error text; what was read before the error stays.
/// Needs the engine lock.
QString showFileRead(const QString& path, const ShowFileContents& file, ShowReadMode mode,
                     ShowObjectList* list = nullptr, const ImportPlace& importPlace = {});

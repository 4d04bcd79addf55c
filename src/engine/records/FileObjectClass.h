#pragma once

#include <QDataStream>
#include <QIODevice>
#include <QString>
#include <vector>

#include "core/PtrMapClass.h"

class ShowFileStream;

/// One object of a show file as the import dialog lists it.
struct ShowObjectInfoClass {
    enum class Kind : int {
        Group = 1,  ///< a cue list or look page
        Item = 2,   ///< a cue, look or profile
    };
    Handle handle;
    Handle parent;  ///< a cue's list, a look's page; a group's own handle
    int order = 0;  ///< a cue's or look's number, in thousandths
    Kind kind = Kind::Item;
    QString description;
    QString name;
};
using ShowObjectList = std::vector<ShowObjectInfoClass>;

/// An object that show or library files hold, as a record: a tag of four characters that names its class, the version
/// of the record's layout, the handle, the body that the class itself reads and writes, and the tag again.
/// Reading and writing return an error text, empty on success.
class FileObjectClass : public HandleObjectClass {
  public:
    FileObjectClass(const char* tag, int recordVersion) : tag(tag), recordVersion(recordVersion) {}

    /// Reads a body of any version that files hold. With a list, the object also enters itself there.
    virtual QString Read(ShowFileStream& stream, int version, ShowObjectList* list) = 0;
    virtual QString Write(ShowFileStream& stream) = 0;

    QString WriteRecord(ShowFileStream& stream);
    /// Reads the body and the closing tag; the caller has read what stands before them.
    QString ReadRecordBody(ShowFileStream& stream, int version, ShowObjectList* list = nullptr);

    const char* const tag;
    const int recordVersion;
};

/// A record whose body is a block of Qt's own stream format.
class QtFileObject : public FileObjectClass {
  public:
    using FileObjectClass::FileObjectClass;
    QString Read(ShowFileStream& stream, int version, ShowObjectList* list) override;
    QString Write(ShowFileStream& stream) override;

  protected:
    virtual void ReadFromStream(QDataStream& stream, int version) = 0;
    virtual void WriteToStream(QDataStream& stream) = 0;
};

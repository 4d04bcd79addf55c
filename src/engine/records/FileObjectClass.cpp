/*
 * Frames each record with its tag at both ends, so that a body read to the wrong length shows up
 * at the closing tag. QtFileObject fills that frame with a single blob, which it builds or unpacks
 * in memory.
 */
#include "records/FileObjectClass.h"

#include "records/ShowFileStream.h"

namespace {
/// The stream format that all files of the console use.
void SetFormat(QDataStream& stream) {
    // Reading and writing must share these settings, or the bytes of existing files would be
    // understood differently.
    stream.setVersion(QDataStream::Qt_4_6);
    stream.setByteOrder(QDataStream::LittleEndian);
}
}  // namespace

QString FileObjectClass::WriteRecord(ShowFileStream& stream) {
    stream.WriteTag(tag);
    std::int32_t version = recordVersion;
    stream(version, handle);
    const QString error = Write(stream);
    // The closing tag is written even when the body reports an error, which the caller gets
    // afterwards.
    stream.WriteTag(tag);
    return error;
}

QString FileObjectClass::ReadRecordBody(ShowFileStream& stream, int version, ShowObjectList* list) {
    const QString error = Read(stream, version, list);
    if (!error.isEmpty()) return error;
    if (stream.ReadTag() != tag) return QString("Error terminating object, expected ") + tag;
    return {};
}

QString QtFileObject::Read(ShowFileStream& stream, int version, ShowObjectList*) {
    QByteArray bytes;
    stream(Blob{bytes});
    QDataStream contents(bytes);
    SetFormat(contents);
    ReadFromStream(contents, version);
    return {};
}

QString QtFileObject::Write(ShowFileStream& stream) {
    QByteArray bytes;
    QDataStream contents(&bytes, QIODevice::WriteOnly);
    SetFormat(contents);
    WriteToStream(contents);
    stream(Blob{bytes});
    return {};
}

#pragma once

#include <gtest/gtest.h>

#include "Support.h"
#include "records/FileObjectClass.h"
#include "records/ShowFileStream.h"

// The body of a record, without its frame, as tests hold it against the bytes that files have.

inline QByteArray WriteBody(FileObjectClass& object) {
    ShowFileStream stream;
    EXPECT_EQ(object.Write(stream), "");
    return stream.written();
}

inline QString ReadBody(FileObjectClass& object, const QByteArray& body, int version, ShowObjectList* list = nullptr) {
    ShowFileStream stream(body);
    const QString error = object.Read(stream, version, list);
    EXPECT_TRUE(!error.isEmpty() || stream.AtEnd());
    return error;
}
inline QString ReadBody(FileObjectClass& object, const QByteArray& body) {
    return ReadBody(object, body, object.recordVersion);
}

/// An object that was read from a body writes the same one, and no part of it passes for the whole.
template <class ObjectClass>
void ExpectRoundTrip(const QByteArray& body) {
    ObjectClass object;
    EXPECT_EQ(ReadBody(object, body), "");
    EXPECT_EQ(WriteBody(object).toHex(), body.toHex());
    for (qsizetype size = 0; size < body.size(); ++size) {
        ObjectClass cut;
        EXPECT_NE(ReadBody(cut, body.left(size)), "") << "cut at " << size;
    }
}

#pragma once

#include <QByteArray>

/// Base64 as the console's stored states carry it. It differs from the standard in ways that those texts rely on: a
/// text always ends in "=", also where no padding is needed, and decoding is complete only when it meets one.
class CBase64Coding {
  public:
    struct Decoded {
        QByteArray bytes;
        bool complete;
    };

    /// With a line break after every 72 characters. NUL characters fill the text up to the length reserved for it.
    static QByteArray Encode(const QByteArray& bytes);
    static Decoded Decode(const QByteArray& text);
};

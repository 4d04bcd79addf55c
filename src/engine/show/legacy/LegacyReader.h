#pragma once

#include <QString>
#include <cstdint>
#include <string_view>

#include "core/Bytes.h"

/// Reads the fields of a show in the older format: little-endian numbers, and texts with their length in front. After
/// a read has failed all others give 0 or nothing, so a loop over a stored count asks Failed() each time round.
class LegacyReader {
  public:
    explicit LegacyReader(QByteArrayView contents) : bytes_(contents) {}

    std::uint16_t U16() { return bytes_.Little<std::uint16_t>(); }
    std::int16_t I16() { return bytes_.Little<std::int16_t>(); }
    std::int32_t I32() { return bytes_.Little<std::int32_t>(); }
    QString Text();
    /// The next text is this tag.
    bool Expect(const char* tag) { return Text() == tag && !Failed(); }

    /// Passes over fields: "b", "w" and "l" are numbers of 1, 2 and 4 bytes, "t" is a text. "W" and "L" are signed
    /// counts and "C" is one of 2 bytes that ends at 4095; what stands in the next brackets comes so many times.
    void Skip(std::string_view layout);

    bool AtEnd() const { return bytes_.AtEnd(); }
    bool Failed() const { return bytes_.Failed(); }
    /// Reading goes on; the last error is the one that counts.
    void SetError(const QString& text);
    /// Nothing more is read.
    void Fail(const QString& text);
    const QString& error() const { return error_; }

    static constexpr char wrongCount[] = "Show file corrupted or version mismatch.";

  private:
    ByteReader bytes_;
    QString error_;
};

/*
 * Gives playback tests their own show pools and a builder that strings record fields together,
 * call by call, into the bytes a reader expects.
 */
#pragma once

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "RecordSupport.h"
#include "core/Bytes.h"
#include "playback/cues/CueListClass.h"
#include "playback/looks/LookPageClass.h"
#include "values/ShowPools.h"

struct PlaybackTest : testing::Test, ShowPools {};

/// A record's body as it stands in a file.
class Body {
  public:
    Body& Ints(std::initializer_list<std::uint32_t> values) {
        for (const std::uint32_t value : values) writer_.Little(value);
        return *this;
    }
    Body& Short(std::uint16_t value) {
        writer_.Little(value);
        return *this;
    }
    Body& Bytes(std::initializer_list<std::uint8_t> values) {
        for (const std::uint8_t value : values) writer_.Little(value);
        return *this;
    }
    // The length comes first, in bytes and 16 bits wide, so a text may have 65535 bytes at most.
    Body& Text(QByteArrayView text) {
        writer_.Little(static_cast<std::uint16_t>(text.size()));
        writer_.Put(text);
        return *this;
    }
    Body& Zeros(int count) {
        writer_.Zeros(count);
        return *this;
    }
    Body& Add(const Body& other) {
        writer_.Put(other.bytes());
        return *this;
    }
    const QByteArray& bytes() const { return writer_.bytes(); }
    // Lets a Body be passed where bytes are wanted. The reference points into the builder and ends
    // with it.
    operator const QByteArray&() const { return writer_.bytes(); }

  private:
    ByteWriter writer_;
};

#pragma once

#include <array>
#include <vector>

#include "library/LibraryAttribute.h"

/// How a row of a channel turns values into DMX bytes.
enum class ChannelKind : std::int32_t {
    Fixed = 1,
    Byte = 2,
    ColorMix = 3,
    Coarse = 4,  ///< the upper byte of 16 bits
    Fine = 5,
    AngledPosition = 6,  ///< one of two channels that move the ends of a shutter blade
    // Scaled by the fixture's intensity, or by what it leaves out.
    DimmedByte = 7,
    InverseDimmedByte = 8,
    DimmedCoarse = 9,
    InverseDimmedCoarse = 10,
    DimmedFine = 11,
    InverseDimmedFine = 12,
    ColorChanger = 13,  ///< by a formula of the model's own
};

/// Which half of a 16-bit value a row of a kind carries.
enum class WordHalf { None, Upper, Lower };
constexpr WordHalf HalfOf(ChannelKind kind) {
    switch (kind) {
        case ChannelKind::Coarse:
        case ChannelKind::DimmedCoarse:
        case ChannelKind::InverseDimmedCoarse:
            return WordHalf::Upper;
        case ChannelKind::Fine:
        case ChannelKind::DimmedFine:
        case ChannelKind::InverseDimmedFine:
            return WordHalf::Lower;
        default:
            return WordHalf::None;
    }
}

/// Which part of a colour changer a row moves.
enum class ChangerPart : std::uint8_t { None, Intensity, FirstScroll, SecondScroll };

/// A point of a channel's curve.
struct ChannelPoint {
    double value;  ///< of the attribute
    double dmx;    ///< 8 or 16 bit
};

/// One row of a DMX channel. A channel with several does different things; the conditions choose among its rows.
/// Conversion runs for every changed output in every tick: all that it needs is resolved when the type is read.
struct LibraryChannel {
    // --- What conversion uses ---
    ChannelKind kind = ChannelKind::Fixed;
    /// Which of the four attributes drives the row, from 0; -1 none that exists.
    std::int8_t driver = nowhere;
    /// 0, or the component of a colour wheel's circle that the row takes: 5 hue, 6 saturation, 7 and 8 value.
    std::uint8_t hueMode = 0;
    ChangerPart changerPart = ChangerPart::None;
    bool hasConditions = false;
    bool isSimple = false;  ///< a curve that follows its one attribute and nothing else
    /// Where the fixture keeps the four attributes, or -1; see LibraryFixtureClass::fixtureAttributes.
    std::array<std::int16_t, 4> places = {nowhere, nowhere, nowhere, nowhere};
    std::vector<ChannelPoint> points;

    // --- What the library says ---
    QString name;
    std::int32_t part = 0;     ///< 1 to 4
    std::int32_t channel = 0;  ///< within the part, from 1
    std::int32_t row = 0;      ///< 1 is the first
    LibraryConditions conditions;
    std::vector<std::int32_t> values;  ///< see Derive
    std::array<std::uint32_t, 4> attributeIds{};

    // --- Drawn from it ---
    std::uint8_t dmxHigh = 0;  ///< the bytes that the row can send
    std::uint8_t dmxLow = 0;
    std::int32_t partner = nowhere;  ///< the channel that holds the other byte or the other end

    void Transfer(ShowFileStream& stream);
    /// Works out what conversion uses from the values: first the driver's number in thousands, then, for curves, pairs
    /// of an attribute's value and a DMX value times 1000.
    void Derive();
};

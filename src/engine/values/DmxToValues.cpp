/*
 * Turns the DMX bytes of one fixture back into attribute values. The function at the end walks the
 * rows of the fixture type and passes on those whose range holds the present byte. For such a row
 * the Decoder first notes the conditions under which it applies, then works out the value by the
 * kind of channel. Everything gathers in one range list, which is handed over at the end. The
 * order of the rows matters, because a condition is checked against what earlier rows have stored.
 */
#include <algorithm>
#include <cmath>

#include "core/ColorModel.h"
#include "core/LogFileClass.h"
#include "core/NumberText.h"
#include "values/ChannelConversion.h"

namespace {
constexpr int byteMax = 255;

/// Works out a fixture's values from its DMX bytes.
class Decoder {
  public:
    // The bytes are only referred to, so they must outlive the decoder.
    Decoder(Handle fixture, std::span<const int> dmx) : fixture_(fixture.fixtureNumber()), dmx_(dmx) {}

    void Decode(const LibraryChannel& row, int byte) {
        // The fine byte is too small to tell a value.
        if (IsFineByte(row)) return;
        // This comes before the choice by kind, so that a row whose own value can't be decoded
        // still tells what its conditions imply.
        for (const LibraryAttributeCondition& condition : row.conditions) DecodeCondition(condition);
        switch (row.kind) {
            case ChannelKind::Byte:
            case ChannelKind::Coarse:
            case ChannelKind::DimmedByte:
            case ChannelKind::InverseDimmedByte:
            case ChannelKind::DimmedCoarse:
            case ChannelKind::InverseDimmedCoarse:
                return DecodeCurve(row, byte);
            case ChannelKind::ColorMix:
                return DecodeColor(row, byte);
            case ChannelKind::AngledPosition:
                return DecodeAngledPosition(row, byte);
            default:
                return;
        }
    }
    // Empties the decoder, so it is the last call.
    RowTableClass Take() { return std::move(values_); }

  private:
    void Add(std::uint32_t attributeId, std::int32_t value) {
        if (attributeId == 0) return;
        values_.AddToRanges(Handle::Attribute(attributeId, fixture_).value(), static_cast<std::uint32_t>(value));
    }
    /// The byte of the channel that goes with a row; -1 when it isn't known.
    int PartnerByte(const LibraryChannel& row) const {
        // Partners count from 1 like channels. An unknown byte may also stand in the data itself
        // as a negative number, so callers test the result and not just the row.
        const bool isKnown = row.partner >= 1 && row.partner <= std::ssize(dmx_);
        return isKnown ? dmx_[static_cast<std::size_t>(row.partner - 1)] : -1;
    }
    static bool IsFineByte(const LibraryChannel& row) {
        const bool isFineColor = row.kind == ChannelKind::ColorMix && row.values.size() > 4 && row.values[4] == 1000;
        return isFineColor || HalfOf(row.kind) == WordHalf::Lower;
    }
    /// The row that gave the byte applied to the fixture, so its condition held: the first of its alternatives is
    /// taken, unless another channel has told already which one.
    void DecodeCondition(const LibraryAttributeCondition& condition);
    void DecodeCurve(const LibraryChannel& row, int byte);
    void DecodeColor(const LibraryChannel& row, int byte);
    void DecodeAngledPosition(const LibraryChannel& row, int byte);

    const std::uint32_t fixture_;
    const std::span<const int> dmx_;
    RowTableClass values_ = RowTableClass::RangeList(1);
};

void Decoder::DecodeCondition(const LibraryAttributeCondition& condition) {
    using Test = LibraryConditionTerm::Test;
    // The distance to the nearest value taken to lie beyond an operand: above 2000 is noted as
    // 3000, below 2000 as 1000.
    constexpr std::int32_t step = 1000;
    const int known = values_.FindInRanges(Handle::Attribute(condition.attributeId, fixture_).value());
    if (known >= 0 && condition.Matches(static_cast<std::int32_t>(values_.GetPayload(known)[0]))) return;
    for (std::size_t i = 0; i < condition.terms.size(); ++i) {
        const LibraryConditionTerm& term = condition.terms[i];
        // The first term that isn't joined by "and" begins the next alternative. Of "A and B or
        // C", A and B are noted and C is left out.
        if (i > 0 && !term.isAnd) return;
        if (term.test == Test::Equal || term.test == Test::AtMost || term.test == Test::AtLeast) {
            Add(condition.attributeId, term.operand);
        } else if (term.test == Test::Above || term.test == Test::NotEqual) {
            Add(condition.attributeId, term.operand + step);
        } else if (term.test == Test::Below) {
            Add(condition.attributeId, term.operand - step);
        }
    }
}

void Decoder::DecodeCurve(const LibraryChannel& row, int byte) {
    // The row names its attribute by a number from 1 to 4 in thousands: 2000 means the second id.
    // A row without values gives 0 and is dropped by the next check.
    const int number = row.values.empty() ? 0 : row.values[0] / 1000;
    if (number < 1 || number > 4 || row.points.empty()) return;
    const std::uint32_t attributeId = row.attributeIds[static_cast<std::size_t>(number - 1)];
    int dmx = byte;
    const bool isWord = HalfOf(row.kind) == WordHalf::Upper;
    if (isWord) {
        const int fine = PartnerByte(row);
        // Coarse 128 with fine 10 gives 32778. A missing fine byte counts as 0, so the value is
        // then only as exact as the coarse byte.
        dmx = byte << 8 | (fine >= 0 && fine <= byteMax ? fine : 0);
    }
    // Finds the first pair of neighbouring points that encloses the DMX value. The ends are sorted
    // because a curve may also fall; where two segments meet, the earlier one is taken.
    const auto segment = std::ranges::adjacent_find(row.points, [&](const ChannelPoint& from, const ChannelPoint& to) {
        const auto [low, high] = std::minmax(from.dmx, to.dmx);
        return dmx >= low && dmx <= high;
    });
    if (segment == row.points.end()) {
        engineLog.Write("can't find assignment" + SourcePlace(), LogCode::CriticalSoftware);
        return Add(attributeId, row.values[1]);
    }
    const ChannelPoint& from = segment[0];
    const ChannelPoint& to = segment[1];
    const double way = to.dmx == from.dmx ? 0 : (dmx - from.dmx) / (to.dmx - from.dmx);
    const double value = from.value + way * (to.value - from.value);
    // The output makes up for what rounding down takes from a value, but not where that is most of a step or more.
    constexpr double most = 0.5;
    // Keeps the noise of floating point from costing a whole unit: 500.0000001 stays 500 and isn't
    // raised to 501.
    constexpr double exact = 0.000001;
    const double steps = (to.dmx - from.dmx) / (to.value - from.value);
    const bool isFine = isWord && std::abs(steps) >= most;
    // On a rising curve 499.2 becomes 500, on a falling one 499.
    Add(attributeId, Saturate(!isFine ? value : steps > 0 ? std::ceil(value - exact) : std::floor(value + exact)));
}

void Decoder::DecodeColor(const LibraryChannel& row, int byte) {
    if (row.values.size() < 4) return;
    const int number = row.values[0] / 1000;
    const int from = row.values[2] / 1000;
    const int to = row.values[3] / 1000;
    // The model follows from the direction of the range: 0 to 255 is CMY, 255 to 0 is RGB. Rows
    // with another range are ignored, as their model can't be told.
    const bool isCmy = from == 0 && to == byteMax;
    const bool isRgb = from == byteMax && to == 0;
    if (number < 1 || number > 3 || (!isCmy && !isRgb)) return;
    const int tag = static_cast<int>(isCmy ? ColorModel::Cmy : ColorModel::Rgb);
    // Byte 51 is 20 percent, so 20000, before the bits of the model are added to it.
    Add(row.attributeIds[static_cast<std::size_t>(number)], Saturate(byte * 100.0 / byteMax * 1000) | tag);
}

void Decoder::DecodeAngledPosition(const LibraryChannel& row, int byte) {
    constexpr double pi = 3.14159269;
    // Two channels together move one blade. Only the row with the lower channel goes on, so the
    // pair is decoded once.
    if (row.values.size() < 5 || row.partner <= row.channel) return;
    const int partnerByte = PartnerByte(row);
    const int position = std::abs(row.values[0]) / 1000;
    const int angle = std::abs(row.values[1]) / 1000;
    if (partnerByte < 0 || position < 1 || position > 4 || angle < 1 || angle > 4) return;
    // The signs of a and b choose which end of the travel is cut. With a at 10 the blade leaves
    // position 0 at 10 percent DMX; with a at -10 it stands at position 10 when DMX is 0. With b
    // at 90 full DMX reaches position 90; with b at -90 position 100 is reached at 90 percent DMX.
    const double a = row.values[2] / 1000.0;
    const double b = row.values[3] / 1000.0;
    const double c = row.values[4] / 1000.0;
    // The blade travels from (fromPosition, fromDmx) to (toPosition, toDmx), all in percent.
    const double fromPosition = a > 0 ? 0 : -a;
    const double fromDmx = a > 0 ? a : 0;
    const double travel = (b > 0 ? b : 100) - fromPosition;
    const double dmxTravel = (b > 0 ? 100 : -b) - fromDmx;
    // The mean of both bytes gives the position and their difference the angle. With a at 0 and b
    // at 100, bytes 102 and 153 have their middle at 50 percent, hence position 50000.
    const double middle = (partnerByte + byte) * 0.5 * 100 / byteMax;
    const double ratio = dmxTravel * byteMax / 100 / (2 * travel / 100);
    // In the same example ratio is 127.5, so the difference of 51 gives 0.4; with c at 1 that is
    // half of 21.8 degrees, about 10.9.
    const double turn = std::atan(std::abs(byte - partnerByte) / ratio / c) * 180 / pi * 0.5;
    Add(row.attributeIds[static_cast<std::size_t>(position - 1)],
        Saturate((fromPosition + travel * (middle - fromDmx) / dmxTravel) * 1000));
    Add(row.attributeIds[static_cast<std::size_t>(angle - 1)], Saturate((byte <= partnerByte ? turn : -turn) * 1000));
}
}  // namespace

RowTableClass ConvertDmxToAttributeValues(const LibraryFixtureClass& type, Handle fixture, std::span<const int> dmx,
                                          int part) {
    Decoder decoder(fixture, dmx);
    for (const LibraryChannel& row : type.channels) {
        // Part 0 takes the rows of all parts. Channels count from 1, and rows beyond the given
        // bytes are passed over.
        if ((part != 0 && row.part != part) || row.channel < 1 || row.channel > std::ssize(dmx)) continue;
        const int byte = dmx[static_cast<std::size_t>(row.channel - 1)];
        // Several rows may share a channel, each for its own range of bytes. A negative byte is
        // unknown and matches none.
        if (byte >= 0 && byte >= row.dmxLow && byte <= row.dmxHigh) decoder.Decode(row, byte);
    }
    return decoder.Take();
}

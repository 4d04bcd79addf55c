/*
 * Reads the rows of DMX channels and prepares them for conversion. Transfer brings in what the
 * library says; Derive must follow it, and works out the driver, the curve and the bytes that the
 * row can reach.
 */
#include "library/LibraryChannel.h"

#include <algorithm>

#include "core/NumberText.h"
#include "library/RegionalSpelling.h"
#include "records/ShowFileStream.h"

namespace {
constexpr std::size_t fewestValues = 5;  // a row with fewer sends nothing

/// The least and the greatest byte that a row can send.
std::pair<double, double> FindSpan(const LibraryChannel& row) {
    const bool isWholeByte = row.kind == ChannelKind::ColorMix || row.kind == ChannelKind::AngledPosition ||
                             HalfOf(row.kind) == WordHalf::Lower;
    if (isWholeByte) return {0, 255};
    if (row.kind == ChannelKind::Fixed) {
        // This is a division of whole numbers, so 127500 gives 127.
        const double byte = row.values.size() > 1 ? row.values[1] / 1000 : 0;
        return {byte, byte};
    }
    if (row.kind < ChannelKind::Fixed || row.kind >= ChannelKind::ColorChanger) return {0, 0};
    if (row.points.empty()) return {0, 255};
    // Points of an upper byte are 16-bit values: 32768 stands for byte 128.
    const double scale = HalfOf(row.kind) == WordHalf::Upper ? 256 : 1;
    const auto [low, high] = std::ranges::minmax(row.points, {}, &ChannelPoint::dmx);
    return {low.dmx / scale, high.dmx / scale};
}

ChangerPart FindChangerPart(const QString& name) {
    if (name == "Intensity") return ChangerPart::Intensity;
    if (name == "Color 1") return ChangerPart::FirstScroll;
    return name == "Color 2" ? ChangerPart::SecondScroll : ChangerPart::None;
}

std::uint8_t ToByte(double value) { return static_cast<std::uint8_t>(std::clamp(Saturate(value), 0, 255)); }
}  // namespace

void LibraryChannel::Transfer(ShowFileStream& stream) {
    stream(name, part, channel, row);
    for (LibraryAttributeCondition& condition : conditions) stream(condition);
    stream(kind, values);
    for (std::uint32_t& id : attributeIds) stream(id);
}

// Run this once for a row, because the points are appended to those already there.
void LibraryChannel::Derive() {
    // The part is recognised by the library's own spelling, so this has to come before the name is
    // respelled.
    changerPart = FindChangerPart(name);
    name = ApplyRegionalSpelling(name);
    hasConditions = std::ranges::any_of(conditions, [](const auto& condition) { return !condition.terms.empty(); });
    if (values.size() >= fewestValues) {
        const int number = values[0] / 1000;
        if (number >= 5 && number <= 8) hueMode = static_cast<std::uint8_t>(number);
        // Numbers 5 to 8 name a hue component as well as an attribute: 6000 gives hue mode 6 and
        // driver 1, while 3000 gives no hue mode and driver 2. Others leave the driver at -1.
        const int attribute = hueMode == 0 ? number : number - 4;
        if (attribute >= 1 && attribute <= 4) driver = static_cast<std::int8_t>(attribute - 1);
    }
    // The pairs start behind the driver's number, and a last value without a partner is dropped.
    // The values 1000, 0, 0, 100000, 255000 give the points (0, 0) and (100000, 255).
    for (std::size_t i = 1; i + 1 < values.size(); i += 2) {
        points.push_back({double(values[i]), values[i + 1] / 1000.0});
    }
    // FindSpan reads the points, so they must be complete by now.
    const auto [low, high] = FindSpan(*this);
    dmxLow = ToByte(low);
    dmxHigh = ToByte(high);
}

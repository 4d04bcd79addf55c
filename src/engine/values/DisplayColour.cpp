/*
 * Picks one colour to draw for a fixture: the mixed one first, and the wheel's gel or slot only
 * when the mix is white or missing.
 */
#include "values/DisplayColour.h"

#include "library/GelCatalogue.h"
#include "library/LibraryFileClass.h"
#include "values/BufferValue.h"
#include "values/ColorMixing.h"
#include "values/FixtureClass.h"

namespace {
// Stands for no colour as well: the helpers return it whenever something is missing, and
// GetDisplayColour turns it into an empty result.
constexpr QRgb white = qRgb(255, 255, 255);

QRgb MixedColour(const FixtureClass& fixture, Handle buffer) {
    const ColorAttributes mix = GetColorAttributes(fixture);
    if (!mix) return white;
    return ToRgb({ValueInBuffer(*mix.a, buffer), ValueInBuffer(*mix.b, buffer), ValueInBuffer(*mix.c, buffer)});
}

QRgb WheelColour(const FixtureClass& fixture, Handle buffer) {
    AttributeClass* const wheel = fixture.GetAttribute(colorWheelId);
    const LibraryTypeAttribute* const definition = wheel == nullptr ? nullptr : wheel->GetLibraryDefinition();
    if (definition == nullptr) return white;
    const std::int32_t value = ValueInBuffer(*wheel, buffer, &AttributeData::layerValue);
    // A profile of its own names the gels of a scroller.
    if (wheel->options != nullptr && wheel->options->profile && wheel->options->profile != linearProfile) {
        const GelEntry* const gel = FindGel(wheel->GetValueText(value));
        // The upper byte is set to opaque, since the comparison with white covers all 32 bits.
        return gel == nullptr ? white : (gel->colour | ~RGB_MASK);
    }
    // Slots count from 1, in thousands: 3000 to 3999 is slot 3, whose id is at modeIds[2].
    const int slot = (value & 0xFFFFFF) / 1000;
    // The mask drops the sign, so a negative value has to be caught on the number as it came.
    if (value < 0 || slot < 1 || slot > std::ssize(definition->modeIds)) return white;
    const auto id = static_cast<std::uint32_t>(definition->modeIds[static_cast<std::size_t>(slot - 1)]);
    const LibraryColorEntry* const entry = fixtureLibrary->FindColorEntry(id);
    return entry == nullptr ? white : entry->ToRgb();
}
}  // namespace

std::optional<QRgb> GetDisplayColour(const FixtureClass& fixture, Handle buffer) {
    QRgb colour = MixedColour(fixture, buffer);
    if (colour == white) colour = WheelColour(fixture, buffer);
    return colour == white ? std::nullopt : std::optional(colour);
}

#pragma once

#include <QRgb>
#include <array>
#include <optional>

#include "core/ColorModel.h"
#include "values/FixtureClass.h"

// Colours as attributes hold them. A fixture mixes colour from three components, attributes 11 to 13, whose values
// carry the model that they are meant in; attribute 45 names that model. Or it has a wheel, whose slots come close to
// the colours of the library.

/// A level with a model that exists.
bool IsValidColorComponent(std::int32_t value);
constexpr std::int32_t WithoutColorModel(std::int32_t value) { return value & ~colorModelMask; }

/// The library's mode that stands for the model of a component.
std::int32_t ColorModelToLibraryValue(std::int32_t component);

/// A colour as a screen shows it, from its components with their model.
QRgb ToRgb(ColorTriple components);

/// The three components of a fixture.
struct ColorAttributes {
    AttributeClass* a = nullptr;
    AttributeClass* b = nullptr;
    AttributeClass* c = nullptr;

    explicit operator bool() const { return a != nullptr && b != nullptr && c != nullptr; }
};
ColorAttributes GetColorAttributes(const FixtureClass& fixture);

/// The value of an attribute for a slot of a wheel or a switch, where the value given may name a colour, gobo or mode
/// of the library: the slot that holds it, or the one that comes closest.
std::int32_t MapWheelValue(const AttributeClass& attribute, std::int32_t value);
/// What a slot of one lamp's wheel is on another lamp's: the slot of the same colour or gobo, or of what comes closest.
/// Other values stay.
std::int32_t MapSlot(const AttributeClass& from, const AttributeClass& to, std::int32_t value);

/// What a component of a fixture must be for a colour, given in levels, in the model that the fixture uses in a buffer.
/// None for other attributes.
std::optional<std::int32_t> ComponentFromRgb(const AttributeClass& attribute, Handle buffer, ColorTriple rgb);

/// What the three components show once the colour that comes in over the network or from a script is mixed into their
/// live values, as far as its Alpha says; none when there is no such colour.
std::optional<ColorTriple> MixAlpha(const FixtureClass& fixture);

/// Sets the model that an attribute 45 names, in its fade of a buffer and source.
void ForceColorMixMode(AttributeClass& attribute, ColorModel model, Handle buffer, Handle source);

/// What five emitters must give together; levels of 0 to 100000, the last two being amber and white.
using EmitterLevels = std::array<std::int32_t, 5>;
/// White light of a colour temperature from the emitters of a kind, each 0 to 65535. None above the hottest known.
std::optional<EmitterLevels> ColorTemperatureLevels(int emitterKind, int kelvin);
/// A colour on top of that white.
EmitterLevels ColorTemperatureMix(int emitterKind, int kelvin, ColorTriple rgb);

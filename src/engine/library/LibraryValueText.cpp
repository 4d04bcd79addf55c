/*
 * Turns the 32-bit value of a fixture attribute into display text. ValueText first asks whether
 * the value is itself a handle, then goes by the attribute's mode and definition to slot names,
 * colour components, scroller frames and at last a plain number. A value that is no handle mostly
 * counts in thousandths, so dividing by 1000 gives the slot or whole unit. Where a detailed text
 * is made, fieldEnd splits off two more fields: the neighbouring slots or frames, or the limits.
 * Names come from the profile passed in and from the shared fixtureLibrary, which NameOfEntry
 * needs to be present.
 */
#include <algorithm>
#include <cmath>

#include "core/ColorModel.h"
#include "core/Level.h"
#include "library/LibraryFileClass.h"
#include "library/ProfileClass.h"

namespace {
constexpr QChar fieldEnd(1);

/// What the library calls an entry of one of its tables; none for what it lacks.
std::optional<QString> NameOfEntry(std::int32_t value) {
    const auto id = static_cast<std::uint32_t>(value);
    if (const LibraryGoboEntry* const gobo = fixtureLibrary->FindGoboEntry(id)) return gobo->name;
    if (const LibraryColorEntry* const color = fixtureLibrary->FindColorEntry(id)) return color->name;
    return {};
}

/// An entry, and how far past it the wheel stands.
QString EntryText(std::int32_t value, const char* unknown) {
    // The low 24 bits hold the entry's place in steps of 1000 plus thousandths of the way on. With
    // 5250 there, the fraction is 250, the entry is looked up at 5000 and the text ends in "
    // +0.25".
    const std::int32_t fraction = (value & 0xFFFFFF) % 1000;
    const std::optional<QString> name = NameOfEntry(value - fraction);
    if (!name) return unknown;
    return fraction == 0 ? *name : *name + " +" + QString::number(fraction / 1000.0);
}

// The id must be one of the three from firstColorId on, for it picks the letter within the model's
// row.
QString ColorComponentText(std::uint32_t id, std::int32_t value, const QString& unit) {
    constexpr char letters[][4] = {"CMY", "CMY", "RGB", "HSL", "HSL", "HSV", "HSV"};
    const int model = (value & colorModelMask) >> 20;
    const int level = value & ~colorModelMask;
    const bool isHue = id == firstColorId && model >= 3 && model <= 6;
    // Hue becomes degrees, so half of fullLevel reads 180°. Other components round to whole units
    // with an exact half going down: 1500 gives 1, 1501 gives 2.
    QString text = isHue ? QString::number(static_cast<int>(level * 360.0 / fullLevel + 0.5)) + "°"
                         : QString::number((level + 499) / 1000) + unit;
    text += QString(" ") + letters[model <= 6 ? model : 0][id - firstColorId];
    return model == 4 ? text + "'" : text;
}

/// Where a scroller stands: the frame, how far from it, and the frames beside it.
std::optional<QString> ScrollerText(std::int32_t value, const ProfileClass& profile, bool withGel, bool isDetailed) {
    constexpr double noticed = 0.009;
    const auto place = profile.SlotNameAt(value / 1000.0);
    if (!place) return {};
    QString text = place->name;
    if (std::abs(place->offset) > noticed) {
        text += (place->offset > 0 ? " +" : " -") + QString::number(std::abs(place->offset), 'f', 2);
    } else if (const GelEntry* const gel = withGel ? FindGel(place->name) : nullptr) {
        text += "-" + gel->name;
    }
    if (!isDetailed) return text;
    // ValueAtSlot has no answer beyond either end of the wheel, so a frame at the edge gets a
    // blank field and the number of fields stays three.
    for (const int neighbour : {place->number - 1, place->number + 1}) {
        const std::optional<double> there = profile.ValueAtSlot(neighbour);
        const auto name = there ? profile.SlotNameAt(*there) : std::nullopt;
        text += fieldEnd + (name ? name->name : " ");
    }
    return text;
}
}  // namespace

QString LibraryTypeAttribute::SlotName(int slot, const ProfileClass* profile, bool withGel) const {
    const std::optional<QString> label = profile == nullptr ? std::nullopt : profile->LabelAt(slot);
    if (label && !label->isEmpty()) {
        const GelEntry* const gel = withGel ? FindGel(*label) : nullptr;
        return gel == nullptr ? *label : *label + " - " + gel->name;
    }
    const bool isThere = slot >= 1 && slot <= std::ssize(modeIds);
    // Slots count from 1, modeIds from 0; a slot outside the list looks up 0 instead of reading
    // past the end.
    const std::int32_t held = isThere ? modeIds[static_cast<std::size_t>(slot - 1)] : 0;
    if (mode != ValueMode::Switch) return NameOfEntry(held).value_or("??? ");
    const LibraryModeEntry* const entry = fixtureLibrary->FindModeEntry(static_cast<std::uint32_t>(held));
    return entry == nullptr || entry->shortName.isEmpty() ? "Item " + QString::number(slot) : entry->shortName;
}

QString LibraryTypeAttribute::ValueText(std::int32_t value, const ProfileClass* profile, bool withGel,
                                        bool isDetailed) const {
    const LibraryAttributeDefinition* const definition =
        fixtureLibrary == nullptr ? nullptr : fixtureLibrary->FindAttributeDefinition(id);
    if (definition == nullptr) return {};
    const auto reference = static_cast<std::uint32_t>(value);
    // A value can be a handle, so its kind is asked before any arithmetic. An unknown mode breaks
    // out and is shown by the rules for plain values.
    switch (Handle(reference).kind()) {
        case HandleKind::Cue:
        case HandleKind::Look:
            return nameOfRunItem(Handle(reference));
        case HandleKind::LibraryMode:
            if (const LibraryModeEntry* const entry = fixtureLibrary->FindModeEntry(reference)) return entry->shortName;
            break;
        case HandleKind::LibraryGobo:
            return EntryText(value, "? ");
        case HandleKind::LibraryColour:
            return EntryText(value, "?? ");
        default:
            break;
    }
    const int number = value / 1000;
    if (mode == ValueMode::Switch) return SlotName(number, profile, true);
    if (definition->valueKind == LibraryAttributeDefinition::wheelSlot) {
        QString text = SlotName(number, profile, withGel);
        if (value % 1000 != 0) text += " +" + QString::number(value % 1000 / 1000.0);
        if (!isDetailed) return text;
        text += fieldEnd + (number < 2 ? " " : SlotName(number - 1, profile, withGel));
        return text + fieldEnd + (number >= std::ssize(modeIds) ? " " : SlotName(number + 1, profile, withGel));
    }
    if (IsColorComponent(DefinitionOf(id))) return ColorComponentText(DefinitionOf(id), value, definition->unit);
    if (DefinitionOf(id) == gelId && profile != nullptr) {
        if (const auto text = ScrollerText(value, *profile, withGel, isDetailed)) return *text;
    }
    QString text = QString::number(number) + definition->unit;
    if (!isDetailed || minValue >= maxValue) return text;
    for (const std::int32_t limit : {minValue, maxValue}) {
        // Integer division cuts the limit to tenths: 12345 becomes 12300 and reads 12.3.
        text += fieldEnd + QString::number(limit / 100 * 100 / 1000.0);
        if (definition->unit.size() == 1) text += definition->unit;
    }
    return text;
}

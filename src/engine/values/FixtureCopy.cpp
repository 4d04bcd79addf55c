/*
 * Copies what one fixture shows in a buffer to another as manual values. Between fixtures of the
 * same type each attribute goes to the one with the same id. Between different types only the
 * families other than colour and gobo go that way; colours and gobos are looked up in the library
 * and matched to what the target can do. A colour may thus move from a wheel to a mix or back, and
 * a gobo to another wheel or slot. All writing ends in Set, which also takes over the timing of
 * the source attribute where there is one.
 */
#include "values/FixtureCopy.h"

#include <algorithm>
#include <limits>

#include "core/ColorModel.h"
#include "core/Level.h"
#include "library/LibraryFileClass.h"
#include "values/BufferValue.h"
#include "values/ColorMixing.h"
#include "values/FadeClass.h"
#include "values/FixtureClass.h"

namespace {
// The mode of a gobo wheel has the wheel's index with goboWheelId replaced by this; see CopyGobos.
constexpr std::uint32_t goboModeId = 3;

/// An entry of the library, and how far a wheel is past it.
struct WheelPlace {
    std::uint32_t entry = 0;  ///< 0 none
    // What is left of the value after whole steps of 1000.
    std::int32_t fraction = 0;
};

/// A colour, in the model that its components name.
struct ShownColor {
    ColorTriple components;
    std::int32_t fraction = 0;
    // Tells a colour that was read from the mixing components from one on a wheel; CopyColor then
    // prefers mixing in the target.
    bool isMixed = false;

    ColorModel Model() const { return static_cast<ColorModel>(components.a & colorModelMask); }
};

// Once this holds, callers use GetLibraryDefinition() without testing it for null.
bool IsWheel(const AttributeClass& attribute, std::uint32_t definition) {
    return attribute.GetAttributeId() == definition && attribute.GetLibraryDefinition() != nullptr;
}

// Lives for one copy and only refers to the two fixtures, which must outlast it. The target is
// const, yet its attributes can be changed, since the fixture holds just pointers to them.
class FixtureCopy {
  public:
    FixtureCopy(Handle buffer, const FixtureClass& source, const FixtureClass& target)
        : buffer_(buffer), source_(source), target_(target) {}

    /// The attributes of some families, each to the one of the same id.
    void CopyById(std::uint32_t families) const;
    void CopyColor() const;
    void CopyGobos() const;

  private:
    void Set(AttributeClass& attribute, std::int32_t value, const AttributeClass* from) const;
    void Copy(const AttributeClass& from, AttributeClass* to) const;
    void Reset(const AttributeClass& attribute) const;
    WheelPlace FindPlace(const AttributeClass& wheel) const;

    bool CopyColorReference(std::int32_t reference) const;
    std::optional<ShownColor> FindColor() const;
    void MixColor(const ShownColor& color) const;
    void TurnToNearest(const ShownColor& color) const;

    void CopyGobo(const AttributeClass& wheel) const;

    const Handle buffer_;
    const FixtureClass& source_;
    const FixtureClass& target_;
};

// Without a source attribute the value is set and no timing is copied. Otherwise the timing comes
// from the buffer that the source value is shown from.
void FixtureCopy::Set(AttributeClass& attribute, std::int32_t value, const AttributeClass* from) const {
    FadeClass& manual = attribute.SetManualValue(buffer_, value);
    if (from != nullptr) manual.CopyValueTiming(*from, BufferThatShows(*from, buffer_));
}

void FixtureCopy::Copy(const AttributeClass& from, AttributeClass* to) const {
    // A target that lacks the attribute, or a source that shows no value, leaves things as they
    // are.
    const auto value = to == nullptr ? std::nullopt : FindShownValue(from, buffer_);
    if (!value) return;
    // What the value refers to may say nothing of the other fixture.
    const bool isKnown = to->ResolveValueReference(value->value).isResolved;
    // A reference that the target can resolve is passed on as it is; otherwise the target gets the
    // value that it stands for in the source.
    Set(*to, isKnown ? value->value : from.ResolveValueReference(value->value).value, &from);
}

void FixtureCopy::Reset(const AttributeClass& attribute) const {
    // The target must have this attribute, as the lookup isn't tested; callers pass attributes
    // from the target's own list. The default is the target's, the timing comes from the source if
    // it has the same attribute.
    Set(*target_.GetAttribute(attribute.GetAttributeIndex()), attribute.defaultValue,
        source_.GetAttribute(attribute.GetAttributeIndex()));
}

void FixtureCopy::CopyById(std::uint32_t families) const {
    for (const AttributeClass* attribute : source_.attributes) {
        // An attribute of family 0 matches no mask, not even ~0u, so it isn't copied.
        if ((attribute->family & families) == 0 || attribute->GetAttributeIndex() == colorModelId) continue;
        const auto value = FindShownValue(*attribute, buffer_);
        const Handle shownBuffer = BufferThatShows(*attribute, buffer_);
        // Behind the pin, too, a dark lamp that is selected gives its level.
        const std::uint32_t flags = attribute->GetBufferFlags(shownBuffer) | attribute->GetBufferFlags(buffer_);
        // A value at its default is copied only if some flag is set in either buffer. A default
        // that merely stands there doesn't become a manual value of the target.
        if (!value || (flags == 0 && value->value == attribute->defaultValue)) continue;
        Copy(*attribute, target_.GetAttribute(attribute->GetAttributeIndex()));
    }
}

/// The slot that is in the beam.
WheelPlace FixtureCopy::FindPlace(const AttributeClass& wheel) const {
    // The wheel must have a library definition, which IsWheel has checked for the wheels passed
    // in.
    const auto value = FindShownValue(wheel, buffer_, true);
    if (!value) return {};
    // The top byte is masked off because it would disturb the remainder: 0x7C0003E8 gives 0 this
    // way, but 784 if the whole number were divided.
    const std::int32_t fraction = (value->value & 0xFFFFFF) % 1000;
    // A reference names the entry itself, so taking off the fraction leaves the entry's number.
    if (IsValueReference(value->value)) return {static_cast<std::uint32_t>(value->value - fraction), fraction};
    const std::vector<std::int32_t>& entries = wheel.GetLibraryDefinition()->modeIds;
    // Slots count from 1 in steps of 1000: 3250 is slot 3 with fraction 250 and finds entries[2].
    // A value of 500 gives slot 0, which is no entry.
    const std::int32_t slot = value->value / 1000;
    if (slot < 1 || slot > std::ssize(entries)) return {};
    return {static_cast<std::uint32_t>(entries[static_cast<std::size_t>(slot - 1)]), fraction};
}

// --- Colour ---

void FixtureCopy::CopyColor() const {
    for (const AttributeClass* attribute : source_.attributes) {
        const std::uint32_t id = attribute->GetAttributeIndex();
        const bool isPartOfColor = IsColorComponent(id) || id == colorModelId || IsWheel(*attribute, colorWheelId);
        // Colour attributes that are neither component, model nor wheel go over by id, as no
        // library entry describes them.
        if (attribute->family == colorFamily && !isPartOfColor) Copy(*attribute, target_.GetAttribute(id));
    }
    const std::optional<ShownColor> color = FindColor();
    // The target has already taken over the reference, and the reset below would overwrite it.
    if (!color) return;
    const bool hasWheels = std::ranges::any_of(
        target_.attributes, [](const AttributeClass* attribute) { return IsWheel(*attribute, colorWheelId); });
    // A colour from a wheel goes to the target's wheels if it has any, and is mixed only when it
    // has none. A mixed colour is mixed wherever the target can do so.
    const bool mixes = GetColorAttributes(target_) && (color->isMixed || !hasWheels);
    for (const AttributeClass* attribute : target_.attributes) {
        const bool isComponent = IsColorComponent(attribute->GetAttributeIndex());
        // The wheels go to their default so that they don't tint a mix, and unused components so
        // that they don't tint a wheel. This has to come before the new colour is set.
        if (IsWheel(*attribute, colorWheelId) || (isComponent && !mixes)) Reset(*attribute);
    }
    mixes ? MixColor(*color) : TurnToNearest(*color);
}

/// The colour of the first wheel that has one in the beam, or else the mixed one. Nothing when the target took over
/// what the colour refers to.
std::optional<ShownColor> FixtureCopy::FindColor() const {
    constexpr std::int32_t rgb = static_cast<std::int32_t>(ColorModel::Rgb);
    for (const AttributeClass* attribute : source_.attributes) {
        if (!IsWheel(*attribute, colorWheelId)) continue;
        const WheelPlace place = FindPlace(*attribute);
        const LibraryColorEntry* const entry = fixtureLibrary->FindColorEntry(place.entry);
        if (entry == nullptr) continue;
        const auto isFull = [](std::int32_t component) { return WithoutColorModel(component) == fullLevel; };
        // An entry with all components full is white and counts as an open slot, so the search
        // goes on to the next wheel.
        if (std::ranges::all_of(entry->rgb, isFull)) continue;
        return ShownColor{{entry->rgb[0], entry->rgb[1], entry->rgb[2]}, place.fraction};
    }
    const ColorAttributes mix = GetColorAttributes(source_);
    // With no colour on a wheel and nothing to mix, the source counts as white. Each component
    // carries the model bits, as Model() reads them from there.
    if (!mix) return ShownColor{{rgb | fullLevel, rgb | fullLevel, rgb | fullLevel}};
    const auto reference = FindShownValue(*mix.a, buffer_);
    if (reference && CopyColorReference(reference->value)) return {};
    const auto component = [this](const AttributeClass& attribute) {
        // The target couldn't use the reference, so the colour is worked out into plain components
        // with the source's attributes.
        return attribute.ResolveValueReference(attribute.GetCurrentValue(buffer_)).value;
    };
    return ShownColor{{component(*mix.a), component(*mix.b), component(*mix.c)}, 0, true};
}

bool FixtureCopy::CopyColorReference(std::int32_t reference) const {
    const HandleKind kind = Handle(static_cast<std::uint32_t>(reference)).kind();
    // Only looks and cues are passed on as references; other values are left to the caller to
    // resolve.
    if (kind != HandleKind::Look && kind != HandleKind::Cue) return false;
    bool isKnown = false;
    for (AttributeClass* attribute : target_.attributes) {
        const std::uint32_t id = attribute->GetAttributeIndex();
        if (!IsColorComponent(id) && !IsWheel(*attribute, colorWheelId)) continue;
        // Each attribute is asked separately. One that can resolve the reference is enough for the
        // result to be true, and the others keep their values.
        if (!attribute->ResolveValueReference(reference).isResolved) continue;
        Set(*attribute, reference, source_.GetAttribute(id));
        isKnown = true;
    }
    return isKnown;
}

void FixtureCopy::MixColor(const ShownColor& color) const {
    // CopyColor comes here only if the target has all the mixing attributes, so they are used
    // without a test.
    const ColorAttributes mix = GetColorAttributes(target_);
    const auto model = static_cast<std::int32_t>(color.Model());
    // A colour without a model is marked as Cmy. The components keep their numbers; only the
    // marking changes.
    const std::int32_t tag = model == 0 ? static_cast<std::int32_t>(ColorModel::Cmy) : model;
    const auto set = [&](AttributeClass& attribute, std::int32_t component) {
        Set(attribute, WithoutColorModel(component) | tag, source_.GetAttribute(attribute.GetAttributeIndex()));
    };
    set(*mix.a, color.components.a);
    set(*mix.b, color.components.b);
    set(*mix.c, color.components.c);
}

// Compares the colour with the entries of all the target's wheels in RGB and turns just one wheel,
// the one with the closest entry. The others stay at the default that CopyColor gave them.
void FixtureCopy::TurnToNearest(const ShownColor& color) const {
    const auto toRgb = [](const ColorTriple& c) {
        return ConvertColorModel(static_cast<ColorModel>(c.a & colorModelMask), ColorModel::Rgb, c);
    };
    const auto difference = [](std::int32_t a, std::int32_t b) {
        // Dividing before squaring keeps the sum within 32 bits: 100000 against 40000 gives 60 and
        // adds 3600, while the square of 60000 wouldn't fit.
        const std::int32_t percent = (WithoutColorModel(a) - WithoutColorModel(b)) / 1000;
        return percent * percent;
    };
    const ColorTriple wanted = toRgb(color.components);
    std::int32_t least = std::numeric_limits<std::int32_t>::max();
    AttributeClass* nearest = nullptr;
    std::int32_t value = 0;
    for (AttributeClass* wheel : target_.attributes) {
        if (!IsWheel(*wheel, colorWheelId)) continue;
        std::int32_t slot = 0;
        for (const std::int32_t held : wheel->GetLibraryDefinition()->modeIds) {
            // Counted before the entry is looked up, so a slot without a colour still takes its
            // place on the wheel.
            slot += 1000;
            const LibraryColorEntry* const entry = fixtureLibrary->FindColorEntry(static_cast<std::uint32_t>(held));
            if (entry == nullptr) continue;
            const ColorTriple own = toRgb({entry->rgb[0], entry->rgb[1], entry->rgb[2]});
            const std::int32_t distance =
                difference(own.a, wanted.a) + difference(own.b, wanted.b) + difference(own.c, wanted.c);
            // Of equally close entries the first one found stays.
            if (distance >= least) continue;
            least = distance;
            nearest = wheel;
            // The second slot with a fraction of 250 becomes 2250, so a wheel that stood between
            // two slots keeps its offset.
            value = slot + color.fraction;
        }
    }
    if (nearest != nullptr) Set(*nearest, value, source_.GetAttribute(nearest->GetAttributeIndex()));
}

// --- Gobos ---

void FixtureCopy::CopyGobos() const {
    constexpr std::uint32_t indexedMode = 0x7D0003E8;
    for (const AttributeClass* attribute : target_.attributes) {
        // Everything about gobos starts from the default, so the target keeps no gobo or rotation
        // of its own when nothing matches below.
        if (attribute->family == goboFamily) Reset(*attribute);
    }
    for (const AttributeClass* wheel : source_.attributes) {
        if (!IsWheel(*wheel, goboWheelId)) continue;
        // Subtracting one id and adding the other keeps the higher bits, which pick the bank, so
        // each wheel finds its own mode.
        const AttributeClass* const mode = source_.GetAttribute(wheel->GetAttributeIndex() - goboWheelId + goboModeId);
        // A wheel without a mode attribute is treated as indexed, and its gobo is looked up in the
        // library.
        const bool isIndexed = mode == nullptr || FindPlace(*mode).entry == indexedMode;
        if (isIndexed) {
            CopyGobo(*wheel);
            continue;
        }
        for (const AttributeClass* attribute : source_.attributes) {
            // In another mode the gobo attributes go over by id, except the wheels, whose slots
            // may hold other gobos in the target.
            if (attribute->family != goboFamily || IsWheel(*attribute, goboWheelId)) continue;
            Copy(*attribute, target_.GetAttribute(attribute->GetAttributeIndex()));
        }
    }
}

/// Finds the gobo on one of the target's wheels, or what is most like it, and what the source does with it.
void FixtureCopy::CopyGobo(const AttributeClass& wheel) const {
    constexpr std::uint32_t open = 0x7C0003E8;
    // The score for the very same library entry, given without asking LibraryGoboSimilarity.
    constexpr int same = 101;
    const WheelPlace place = FindPlace(wheel);
    const LibraryGoboEntry* const gobo = fixtureLibrary->FindGoboEntry(place.entry);
    // With an unknown gobo or the open slot, the target stays at the defaults set by CopyGobos.
    if (gobo == nullptr || gobo->id == open) return;
    int best = 0;
    AttributeClass* match = nullptr;
    std::int32_t value = 0;
    for (AttributeClass* other : target_.attributes) {
        if (!IsWheel(*other, goboWheelId)) continue;
        std::int32_t slot = 0;
        for (const std::int32_t held : other->GetLibraryDefinition()->modeIds) {
            slot += 1000;
            const LibraryGoboEntry* const entry = fixtureLibrary->FindGoboEntry(static_cast<std::uint32_t>(held));
            const int similarity = entry == nullptr ? 0 : entry == gobo ? same : LibraryGoboSimilarity(*gobo, *entry);
            // Starting from 0, an entry without any similarity is never chosen, and of equal ones
            // the first stays.
            if (similarity <= best) continue;
            best = similarity;
            match = other;
            value = slot + place.fraction;
        }
    }
    if (match == nullptr) return;
    Set(*match, value, &wheel);
    // The bits above the lowest eight tell which wheel an attribute belongs to.
    const std::uint32_t bank = wheel.GetAttributeIndex() >> 8;
    for (const AttributeClass* attribute : source_.attributes) {
        const std::uint32_t id = attribute->GetAttributeIndex();
        if (attribute->family != goboFamily || id >> 8 != bank || IsWheel(*attribute, goboWheelId)) continue;
        // What goes with the source wheel moves to the bank of the matching one: if DefinitionOf
        // gives 3 for 0x103 and the match is in bank 2, the value goes to 0x203. Copy does nothing
        // if the target has no such attribute.
        Copy(*attribute, target_.GetAttribute((match->GetAttributeIndex() & ~0xFFu) | DefinitionOf(id)));
    }
}
}  // namespace

void CopyFixtureValues(Handle buffer, const FixtureClass& source, const FixtureClass& target) {
    if (&source == &target) return;
    const FixtureCopy copy(buffer, source, target);
    // With the same type the ids and slots mean the same on both sides, so colours and gobos need
    // no translation.
    if (source.libraryType == target.libraryType) return copy.CopyById(~0u);
    copy.CopyById(~(colorFamily | goboFamily));
    // Translating needs the library's description of both fixtures; without it the copy ends with
    // the other families.
    if (source.GetType() == nullptr || target.GetType() == nullptr) return;
    copy.CopyColor();
    copy.CopyGobos();
}

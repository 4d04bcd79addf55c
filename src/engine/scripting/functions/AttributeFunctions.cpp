/*
 * Sets fixture values on behalf of Lua scripts, with levels in thousandths and times in
 * milliseconds. AttributeSetValue writes to the buffer that the layer names, by way of SetValue
 * and StartValue. AttributeFade and AttributeFadeDMX work on the live buffer through FadeOnStage,
 * which also fits colours and adds the console's manual delay. AttributePark fits its value in the
 * same way but stores it in the attribute's option record. ValueCall and DmxCall sort out the
 * optional arguments before anything is changed.
 */
#include "scripting/functions/AttributeFunctions.h"

#include <algorithm>
#include <array>

#include "core/ColorModel.h"
#include "core/Level.h"
#include "core/ShowModified.h"
#include "programming/EngineSocketClass.h"
#include "programming/SessionClass.h"
#include "scripting/functions/AttributeNames.h"
#include "scripting/functions/ScriptArguments.h"
#include "values/ChannelConversion.h"
#include "values/ColorMixing.h"
#include "values/FadeClass.h"
#include "values/FixtureClass.h"
#include "values/SelectionText.h"

namespace {
// Byte 255 gives 100000, and 128 gives 50196 because the fraction is cut off.
std::int32_t LevelOfByte(double byte) { return static_cast<std::int32_t>(byte * 100 / 255 * 1000); }

/// Nothing is brighter than full: what a cue took of it would fade out late.
std::int32_t FitIntensity(const AttributeClass& attribute, std::int32_t value) {
    // Other attributes pass unchanged, since a pan or tilt may well be negative.
    return attribute.IsIntensity() ? std::clamp(value, 0, fullLevel) : value;
}

void StartValue(AttributeClass& attribute, Handle buffer, std::int32_t value, std::int32_t fadeMs,
                std::int32_t delayMs = 0) {
    FadeClass& manual = attribute.SetManualValue(buffer, FitIntensity(attribute, value), {fadeMs, delayMs});
    // A colour that is laid over the stage belongs to no programmer.
    if (buffer == colorMixBuffer) manual.state &= ~ValueFlag::OfProgrammer;
}

/// A component of a colour ends at full, and stays in the model that the colour has.
std::int32_t FitColor(const AttributeClass& attribute, std::int32_t value) {
    if (!IsColorComponent(attribute.GetAttributeIndex())) return FitIntensity(attribute, value);
    const FadeClass* const manual = attribute.FindFade(liveBuffer, manualSource);
    // A running manual fade counts with its end value, so that the component keeps the model it is
    // heading for, not the one it is leaving.
    const std::int32_t present = manual == nullptr ? attribute.GetCurrentValue(liveBuffer) : manual->GetEndValue();
    // The model shares the integer with the level. Negative input becomes 0 before the model bits
    // are taken off, as its sign would otherwise be mixed up with them.
    const std::int32_t level = value < 0 ? 0 : WithoutColorModel(value);
    // The cap comes before the model bits are joined on; a tagged number could not be compared
    // with a plain level.
    return std::min(level, fullLevel) | (present & colorModelMask);
}

/// The value on stage takes its time.
void FadeOnStage(AttributeClass& attribute, std::int32_t value, std::int32_t fadeMs) {
    const SessionClass* const console = ConsoleSession();
    StartValue(attribute, liveBuffer, FitColor(attribute, value), fadeMs,
               console == nullptr ? 0 : console->state.manualDelayMs);
}

FixtureClass* FixtureArgument(lua_State* state) {
    // Lua also counts a text such as "12" as a number, so a fixture may be given either way.
    if (!lua_isnumber(state, 1) || fixturePool == nullptr) return nullptr;
    return fixturePool->GetFixture(static_cast<std::uint32_t>(NumberArgument(state, 1)));
}

// --- AttributeSetValue ---

std::optional<Handle> FindLayer(const QString& name) {
    // An unknown word gives no layer, which tells the caller that the first argument is already
    // the fixture text. Blind falls back to the live buffer when there is no console session.
    const SessionClass* const console = ConsoleSession();
    if (name.compare("live", Qt::CaseInsensitive) == 0) return liveBuffer;
    if (name.compare("pixelmapper", Qt::CaseInsensitive) == 0) return colorMixBuffer;
    if (name.compare("blind", Qt::CaseInsensitive) != 0) return {};
    return console == nullptr ? liveBuffer : console->state.handle;
}

/// Alpha, red, green and blue, a byte each.
void SetArgb(const FixtureClass& fixture, Handle buffer, double value, std::int32_t fadeMs) {
    constexpr double greatest = 0xFFFFFFFF;
    // The order is that of the bytes from the lowest up: blue, green, red, alpha. The loop below
    // relies on it.
    constexpr std::uint32_t ids[] = {lastColorId, firstColorId + 1, firstColorId, alphaId};
    std::array<AttributeClass*, std::size(ids)> attributes;
    std::ranges::transform(ids, attributes.begin(), [&](std::uint32_t id) { return fixture.GetAttribute(id); });
    // All four are looked up before the first is written, so a fixture that lacks one of them is
    // left untouched, not half coloured.
    if (std::ranges::find(attributes, nullptr) != attributes.end()) return;
    // Scripts may have the highest bit as a sign.
    auto bytes =
        value < 0 ? static_cast<std::uint32_t>(Saturate(value)) : static_cast<std::uint32_t>(std::min(greatest, value));
    // Each round uses the lowest byte and shifts the next one down. 0xFF8000 sets blue to 0, green
    // to 50196, red to 100000 and alpha to 0.
    for (AttributeClass* attribute : attributes) {
        // Alpha is a plain level; only the three colour components carry the tag of the RGB model.
        const int tag = attribute->GetAttributeIndex() == alphaId ? 0 : static_cast<int>(ColorModel::Rgb);
        StartValue(*attribute, buffer, LevelOfByte(bytes & 0xFF) | tag, fadeMs);
        bytes >>= 8;
    }
}

void SetValue(const FixtureClass& fixture, std::uint32_t id, Handle buffer, double value, std::int32_t fadeMs) {
    // This id stands for four attributes at once, so it must be caught before the lookup of a
    // single one.
    if (id == argb) return SetArgb(fixture, buffer, value, fadeMs);
    if (AttributeClass* const attribute = fixture.GetAttribute(id)) {
        // Percent or degrees become thousandths, 50.5 becoming 50500.
        StartValue(*attribute, buffer, Saturate(value * 1000), fadeMs);
    }
}

// --- The others ---

/// What AttributeFade and AttributePark are called with.
struct ValueCall {
    explicit ValueCall(lua_State* state);

    // Stays null when the fixture or the attribute is not found, which is how callers recognise a
    // failed call.
    AttributeClass* attribute = nullptr;
    std::int32_t value = 0;
    std::int32_t fadeMs = 0;
};

ValueCall::ValueCall(lua_State* state) {
    const FixtureClass* const fixture = FixtureArgument(state);
    if (fixture == nullptr) return;
    const int count = lua_gettop(state);
    const auto isNumber = [state](int index) { return lua_isnumber(state, index) != 0; };
    // With three arguments the type of the second decides: (5, "pan", 20) names an attribute,
    // while (5, 80, 2) is a level and a time. Four arguments always include the attribute, which
    // may then also be a number.
    const bool isNamed = (count == 3 && !isNumber(2) && isNumber(3)) || (count == 4 && isNumber(3) && isNumber(4));
    std::uint32_t id = intensityId;
    if (isNamed) {
        // A number is taken as the id itself; a text is looked up among the names of the fixture's
        // type first.
        id = isNumber(2) ? static_cast<std::uint32_t>(NumberArgument(state, 2))
                         : AttributeKindFromName(TextArgument(state, 2), fixture->GetType());
        value = ThousandthsArgument(state, 3);
        // The factor of 1000 that makes thousandths of percent also makes milliseconds of seconds:
        // 2.5 becomes 2500.
        if (count == 4) fadeMs = ThousandthsArgument(state, 4);
    } else if ((count == 2 && isNumber(2)) || (count == 3 && isNumber(2) && isNumber(3))) {
        value = ThousandthsArgument(state, 2);
        if (count == 3) fadeMs = ThousandthsArgument(state, 3);
    }
    attribute = fixture->GetAttribute(id);
}

/// What AttributeFadeDMX is called with.
struct DmxCall {
    DmxCall(lua_State* state, const LibraryFixtureClass& type);

    std::uint32_t attributeId = 0;  ///< 0: it makes no sense
    int coarse = 0;
    // Counts in 256ths of a step of the coarse byte.
    int fine = 0;
    std::int32_t fadeMs = 0;
};

DmxCall::DmxCall(lua_State* state, const LibraryFixtureClass& type) {
    const int count = lua_gettop(state);
    // From the third argument on there can only be bytes and a time. One that is no number ends
    // the reading with the id still 0.
    for (int index = 3; index <= count; ++index) {
        if (!lua_isnumber(state, index)) return;
    }
    // Only the low eight bits count, so 256 wraps to 0.
    const auto byte = [state](int index) { return NumberArgument(state, index) & 0xFF; };
    // A name needs a byte after it, so two arguments always mean the intensity. With three, (5,
    // 128, 2) finds no attribute called "128" and is read below as a byte and a time.
    const std::uint32_t named = count > 2 ? AttributeKindFromName(TextArgument(state, 2), &type) : 0;
    if (named != 0 && count <= 5) {
        attributeId = named;
        coarse = byte(3);
        // The fourth argument is always the fine byte here, so a time can only follow when that
        // byte is given: (5, "pan", 128, 0, 2).
        if (count > 3) fine = byte(4);
        if (count > 4) fadeMs = ThousandthsArgument(state, 5);
    } else if ((count == 2 || count == 3) && lua_isnumber(state, 2)) {
        attributeId = intensityId;
        coarse = byte(2);
        if (count == 3) fadeMs = ThousandthsArgument(state, 3);
    }
}

bool IsPatched(const FixtureClass& fixture) {
    constexpr PatchPart parts[] = {PatchPart::Intensity, PatchPart::Second, PatchPart::Third, PatchPart::Fourth};
    return std::ranges::any_of(parts, [&](PatchPart part) { return !fixture.GetPatchPart(part).empty(); });
}

struct DecodedBytes {
    std::int32_t value = 0;
    std::vector<std::pair<AttributeClass*, std::int32_t>> modes;  ///< without which the channel would do something else
};

/// What the bytes mean on the channels of the attribute; nothing when they mean another one.
std::optional<DecodedBytes> DecodeBytes(const FixtureClass& fixture, const LibraryFixtureClass& type,
                                        const DmxCall& call) {
    // Holds the bytes by channel, the first channel at index 0; -1 marks a channel for which the
    // call gives no byte.
    std::vector<int> frame;
    int part = 0;
    bool isInMode = true;
    for (const LibraryChannel& row : type.channels) {
        // The first matching row settles the part, and rows of other parts are passed over from
        // then on. A part of 0 means that no row has matched yet.
        const bool isDriven = row.driver >= 0 && row.channel > 0 && (part == 0 || row.part == part);
        if (!isDriven || row.attributeIds[static_cast<std::size_t>(row.driver)] != call.attributeId) continue;
        part = row.part;
        // With coarse 128 on channel 3 and fine 64 on channel 4 the frame grows to -1, -1, 128,
        // 64.
        if (std::ssize(frame) < row.channel) frame.resize(static_cast<std::size_t>(row.channel), -1);
        frame[static_cast<std::size_t>(row.channel - 1)] =
            HalfOf(row.kind) == WordHalf::Lower ? call.fine : call.coarse;
        // One row whose conditions are not met on the live buffer is enough to make the modes
        // necessary.
        isInMode = isInMode && fixture.Meets(row.conditions, liveBuffer);
    }
    if (part == 0 || !IsPatched(fixture)) return {};
    std::optional<DecodedBytes> decoded;
    std::vector<std::pair<AttributeClass*, std::int32_t>> modes;
    // The conversion runs from DMX back to values and may report several attributes. The one asked
    // for gives the result; the others matter only as modes, when the channels don't work for this
    // attribute yet.
    ConvertDmxToAttributeValues(type, fixture.handle, frame, part).ForEachValue([&](std::uint32_t handle, auto value) {
        const auto given = static_cast<std::int32_t>(value[0]);
        AttributeClass* const attribute = attributePool->Find(Handle(handle));
        if (Handle(handle).attributeId() == call.attributeId) {
            decoded = DecodedBytes{given, {}};
        } else if (!isInMode && attribute != nullptr) {
            modes.emplace_back(attribute, given);
        }
    });
    // The modes are gathered apart and joined on at the end, because they may be reported before
    // the value itself.
    if (decoded) decoded->modes = std::move(modes);
    return decoded;
}

/// The lamp hangs the other way round.
bool IsInverted(const AttributeClass& attribute) {
    const std::uint32_t id = attribute.GetAttributeIndex();
    if (id != panId && id != tiltId) return false;
    const std::uint32_t flag = id == panId ? FixtureData::invertPan : FixtureData::invertTilt;
    // Either switch is enough, and both together still turn the value round only once.
    return (attribute.fixture->panTiltFlags & flag) != 0 ||
           (attribute.options != nullptr && (attribute.options->flags & AttributeOptionRecord::isInverted) != 0);
}
}  // namespace

namespace script {
int AttributeSetValue(lua_State* state) {
    const int last = lua_gettop(state);
    const std::optional<Handle> layer = FindLayer(TextArgument(state, 1));
    // From here on this is the place of the next unread argument; without a layer the fixture text
    // is the first one.
    int at = layer ? 2 : 1;
    if (!lua_isstring(state, at) || fixturePool == nullptr) return 0;
    const QString fixtures = TextArgument(state, at++);
    std::int32_t fadeMs = 0;
    // A time counts only if something follows it, since the attribute and its values are still to
    // come.
    const bool hasTime = last - at >= 2 && lua_isnumber(state, at + 1) &&
                         TextArgument(state, at).compare("fadetime", Qt::CaseInsensitive) == 0;
    if (hasTime) {
        fadeMs = ThousandthsArgument(state, at + 1);
        at += 2;
    }
    // An attribute without a value after it gives 0 as well, and nothing is set. No type is
    // passed, so one id from the common names serves the whole selection.
    const std::uint32_t id = at < last ? AttributeKindFromName(TextArgument(state, at++), nullptr) : 0;
    if (id == 0) return 0;
    ForEachFixtureInSelectionText(fixtures, [&](const FixtureClass& fixture, bool) {
        // The place moves on until it reaches the last value and then stays there: values 10 and
        // 20 for three fixtures give 10, 20 and 20.
        const int index = at;
        if (at < last) ++at;
        // Anything but a number before the last place leaves its fixture as it is, yet uses up
        // that fixture's turn.
        const bool isSkipped = index < last && !lua_isnumber(state, index);
        if (!isSkipped) SetValue(fixture, id, layer.value_or(liveBuffer), lua_tonumber(state, index), fadeMs);
    });
    return 0;
}

int AttributeFade(lua_State* state) {
    const ValueCall call(state);
    if (call.attribute != nullptr) FadeOnStage(*call.attribute, call.value, call.fadeMs);
    return Return(state, call.attribute != nullptr);
}

int AttributePark(lua_State* state) {
    const ValueCall call(state);
    if (call.attribute == nullptr) return Return(state, false);
    AttributeClass& attribute = *call.attribute;
    // Parking has no fade, so a time among the arguments plays no part.
    attribute.GetOptionRecord()->Park(FitColor(attribute, call.value));
    attributePool->AddToActiveList(*call.attribute);
    SetShowModified(true);
    return Return(state, true);
}

int AttributeFadeDMX(lua_State* state) {
    const FixtureClass* const fixture = FixtureArgument(state);
    const LibraryFixtureClass* const type = fixture == nullptr ? nullptr : fixture->GetType();
    if (type == nullptr) return Return(state, false);
    const DmxCall call(state, *type);
    AttributeClass* const attribute = fixture->GetAttribute(call.attributeId);
    if (attribute == nullptr) return Return(state, false);
    // Intensity and colour components are read as plain levels, without looking at the channels or
    // the patch. Coarse 127 with fine 128 is 127.5, which makes 50000.
    const bool isLevel = call.attributeId == intensityId || IsColorComponent(call.attributeId);
    const std::optional<DecodedBytes> decoded =
        isLevel ? DecodedBytes{LevelOfByte(call.coarse + call.fine / 256.0), {}} : DecodeBytes(*fixture, *type, call);
    if (!decoded) return Return(state, false);
    // The modes start without a fade and before the value, so that the channels work for the
    // attribute that is asked for.
    for (const auto& [mode, value] : decoded->modes) FadeOnStage(*mode, value, 0);
    // The bytes describe the movement as it is put out, so on an inverted pan or tilt the value
    // needs the opposite sign: 30000 is set as -30000.
    FadeOnStage(*attribute, IsInverted(*attribute) ? -decoded->value : decoded->value, call.fadeMs);
    return Return(state, true);
}
}  // namespace script

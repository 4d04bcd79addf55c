/*
 * Changes one attribute on the selected fixtures that have it: by encoder steps, by toggling, or
 * by fanning the values out. The first two go through ForEachSelected and start from the present
 * value. EncoderFan remembers start values in Begin, and Turn works out every value from them
 * again, until another attribute or selection makes it begin anew. Colour components carry their
 * model in extra bits, which PlainValue takes off before any arithmetic.
 */
#include "programming/EncoderCommands.h"

#include <QRandomGenerator>
#include <algorithm>
#include <cmath>
#include <numbers>

#include "core/ColorModel.h"
#include "core/Level.h"
#include "library/LibraryFileClass.h"
#include "programming/SessionClass.h"
#include "values/FadeClass.h"
#include "values/FixtureClass.h"
#include "values/FixtureSelection.h"

namespace {
constexpr std::int32_t firstModel = 0x100000;  ///< of a colour that names none

/// Calls back for the attribute of every selected fixture that has it.
template <class Visit>
void ForEachSelected(SessionClass& session, std::uint32_t attributeId, Visit&& visit) {
    for (FixtureClass* fixture : GetSelectedFixtures(session.state.GetOutputBuffer())) {
        AttributeClass* const attribute = fixture->GetAttribute(attributeId);
        if (attribute != nullptr) visit(*attribute);
    }
    session.GetProgrammer().isSelectionFinished = true;
}

// Only colour components lose the masked bits; in other attributes these can belong to the value
// itself.
std::int32_t PlainValue(const AttributeClass& attribute, std::int32_t value) {
    return IsColorComponent(attribute.GetAttributeId()) ? value & ~colorModelMask : value;
}

/// What follows the present value; all without a colour's model.
std::int32_t NextValue(const AttributeClass& attribute, std::int32_t present) {
    const std::int32_t home = PlainValue(attribute, attribute.defaultValue);
    const LibraryTypeAttribute& definition = *attribute.GetLibraryDefinition();
    // Without exactly one range there are no two ends to switch between, so the attribute just
    // goes home.
    if (definition.ranges.size() != 1) return home;
    const std::int32_t low = PlainValue(attribute, definition.ranges[0].fromValue);
    const std::int32_t high = PlainValue(attribute, definition.ranges[0].toValue);
    const std::int32_t away = low == home ? high : low;
    // A component at 0 goes to full and any other value to the end away from home. With a range
    // from 0 to full and its home at full, it alternates between the two.
    if (IsColorComponent(attribute.GetAttributeId())) return present == 0 ? fullLevel : away;
    // With a range from 0 to 100 and home at 50, the steps are 50, 0, 100 and 50 again. A value in
    // between, such as 30, goes home first. If home is an end, only the two ends alternate.
    const bool hasThreeSteps = low != home && low != high && high != home;
    if (hasThreeSteps && present == low) return high;
    return present == home ? away : home;
}

void Toggle(SessionClass& session, AttributeClass& attribute, std::int32_t fadeMs) {
    // NextValue dereferences the definition unchecked, so it must not be reached without one.
    if (attribute.GetLibraryDefinition() == nullptr) return;
    const Handle buffer = session.state.GetOutputBuffer();
    const std::int32_t present = attribute.GetCurrentValue(buffer);
    std::int32_t model = 0;
    if (IsColorComponent(attribute.GetAttributeId())) {
        model = present & colorModelMask;
        // A colour that names no model gets the first one, so that the value written below always
        // names one.
        if (model == 0) model = firstModel;
    }
    attribute.SetManualValue(buffer, NextValue(attribute, PlainValue(attribute, present)) | model, {fadeMs});
    attribute.CaptureFamily(buffer);
    session.state.NoteChange(attribute.handle, attribute.family);
}
}  // namespace

void AdjustSelectedAttribute(SessionClass& session, std::uint32_t attributeId, int steps, bool isFine) {
    ForEachSelected(session, attributeId, [&](AttributeClass& attribute) {
        attribute.AdjustValue(session.state, session.state.GetOutputBuffer(), {.steps = steps, .isFine = isFine});
    });
}

void ToggleSelectedAttribute(SessionClass& session, std::uint32_t attributeId) {
    // The blades of a shutter that lie opposite each other go together.
    const std::uint32_t pair = attributeId >> 8;
    // 0x0602 toggles 0x0002 in the inner call and then 0x0202 here; 0x0701 gives 0x0101 and
    // 0x0301. The inner call gets pair 0 or 1 and so goes no deeper.
    if (pair == 6 || pair == 7) {
        ToggleSelectedAttribute(session, (pair - 6) << 8 | (attributeId & 0xFF));
        attributeId = (pair - 4) << 8 | (attributeId & 0xFF);
    }
    session.GetProgrammer().commandLine.HandleKey(Key::FinishValue);
    const LibraryAttributeDefinition* const definition =
        fixtureLibrary == nullptr ? nullptr : fixtureLibrary->FindAttributeDefinition(DefinitionOf(attributeId));
    if (definition == nullptr) return;
    ForEachSelected(session, attributeId,
                    [&](AttributeClass& attribute) { Toggle(session, attribute, definition->fadeTime); });
}

// --- EncoderFan ---

void EncoderFan::Begin(SessionClass& session, std::uint32_t attributeId) {
    // Everything but the shape starts afresh, so a new selection or attribute is fanned in the
    // same shape.
    const FanShape chosen = shape;
    *this = {};
    shape = chosen;
    attributeId_ = attributeId;
    selectionStamp_ = session.state.selectionStamp;
    const Handle buffer = session.state.GetOutputBuffer();
    for (const FixtureClass* fixture : GetSelectedFixtures(buffer)) {
        const AttributeClass* const attribute = fixture->GetAttribute(attributeId);
        if (attribute == nullptr) continue;
        const std::int32_t value = attribute->GetCurrentValue(buffer);
        const std::int32_t plain = PlainValue(*attribute, value);
        if (plain != value && value - plain != firstModel) continue;  // its components don't stand for themselves
        // The random number, from -1 to just below 1, is drawn once here, so the pattern stays the
        // same while the encoder turns.
        members_.push_back({fixture->handle, plain, QRandomGenerator::global()->bounded(2.0) - 1});
    }
}

// The percentage of the offset that a member gets, depending on its place within its group. It can
// be negative, and a lone fixture gets 0.
double EncoderFan::ShareOf(std::size_t member) const {
    const std::size_t count = members_.size();
    if (count < 2) return 0;
    // groups_ counts thousandths of a group. Eight fixtures at 3000 give 2.67, rounded to a size
    // of 3. The minimum of 1 keeps the remainders below from dividing by zero.
    const auto size =
        std::max(static_cast<std::size_t>(static_cast<double>(count) * 1000 / groups_ + 0.5), std::size_t(1));
    const std::size_t rest = count % size;
    // What is left over forms a shorter group that is spread over its own length: of those eight,
    // the last two have places 0 and 1 of 2, so Rising gives them 0 and 100.
    const std::size_t inGroup = member >= count - rest ? rest : size;
    const std::size_t place = member % size;
    // The number is taken by place and not by member, so every group repeats the pattern of the
    // first. This comes before the check of the group's length, so groups of one are scattered
    // too.
    if (shape == FanShape::RandomUp) return std::abs(members_[place].random) * 100;
    if (shape == FanShape::Random) return members_[place].random * 100;
    // A group of one would make last 0 and divide by it.
    if (inGroup < 2) return 0;

    const auto last = static_cast<double>(inGroup - 1);
    const double way = static_cast<double>(place) / last;  // from 0 to 1
    const double side = way * 2 - 1;                       // from -1 over the centre to 1
    const double distance = std::abs(side);
    const double sign = side < 0 ? -1 : 1;
    // For a group of five, side runs -1, -0.5, 0, 0.5, 1. FromCentre then gives -50, -25, 0, 25,
    // 50 and Mirrored 50, 25, 0, 25, 50.
    switch (shape) {
        case FanShape::Falling:
            return (1 - way) * 100;
        case FanShape::Rising:
            return way * 100;
        case FanShape::FromCentre:
            return side * 50;
        case FanShape::Mirrored:
            return distance * 50;
        case FanShape::Sine:
            // Zero at the centre and at both ends, with the peaks halfway: five fixtures get 0,
            // -50.5, 0, 50.5, 0.
            return sign * std::sin(distance * std::numbers::pi) * 50.5;
        case FanShape::Tangent:
            // The angle stops at 70 degrees, well before the tangent runs off to infinity. The
            // ends get about 49.5 and the points halfway about 12.6, so the fan is flat in the
            // middle and steep outside.
            return sign * std::tan(distance * 70 * std::numbers::pi / 180) * 18;
        default:
            return 0;
    }
}

void EncoderFan::Turn(SessionClass& session, std::uint32_t attributeId, int steps, bool changesGroups) {
    if (attributeId != attributeId_ || session.state.selectionStamp != selectionStamp_) Begin(session, attributeId);
    if (changesGroups) {
        // One step is a tenth of a group, within 1 to 100 groups.
        groups_ = std::clamp(groups_ + steps * 100, 1000, 100000);
    } else {
        offset_ = std::clamp(offset_ + steps * 1000, -1000000, 10000000);
    }
    for (std::size_t i = 0; i < members_.size(); ++i) {
        // Looked up at every turn, since a fixture may have gone since Begin. It is skipped but
        // keeps its place, so the shares of the others don't shift.
        const FixtureClass* const fixture = fixturePool->GetFixture(members_[i].fixture.fixtureNumber());
        AttributeClass* const attribute = fixture == nullptr ? nullptr : fixture->GetAttribute(attributeId);
        if (attribute == nullptr) continue;
        // Counted from the start value and not from the present one, so turning back restores the
        // old values. With an offset of 3000, a share of 50 adds 1500.
        double value = members_[i].start + ShareOf(i) * offset_ / 100;
        if (const LibraryFixtureClass* const type = fixture->GetType()) {
            const auto range = type->GetAttributeRange(attributeId);
            // Only the value sent is limited; start and offset_ stay as they are, so the fan
            // regains its form when it is turned back.
            if (range) value = std::clamp(value, range->least * 1000, range->greatest * 1000);
        }
        attribute->AdjustValue(session.state, session.state.GetOutputBuffer(),
                               {.value = static_cast<std::int32_t>(std::lround(value))});
    }
    session.GetProgrammer().isSelectionFinished = true;
}

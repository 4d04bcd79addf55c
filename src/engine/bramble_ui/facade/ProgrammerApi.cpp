/*
 * Applies what the operator sets by hand to the engine's fixtures, and reads it back for display.
 * A setter opens an EngineAccess, usually through changeValues or changeSelected, writes into the
 * buffer that the session works in, and then ends the selection with notifyProgrammerChanged.
 * Setters that write attributes directly also report the change to the session state. Releases and
 * locks take their own paths: the one clears held values, the other changes the option records of
 * attributes. Work that has to follow, such as the light of the release key, is queued with
 * engine.afterwards.
 */
#include "bramble_ui/facade/ProgrammerApi.h"

#include <QScopedValueRollback>
#include <algorithm>

#include "bramble_ui/facade/EngineAccess.h"
#include "bramble_ui/facade/SelectionApi.h"
#include "core/ConsoleControls.h"
#include "core/ShowModified.h"
#include "effects/EffectOperations.h"
#include "effects/EffectsClass.h"
#include "playback/cues/CueListClass.h"
#include "playback/looks/LookClass.h"
#include "playback/rooms/MemoryControl.h"
#include "programming/SessionClass.h"
#include "scripting/ConsoleActions.h"
#include "values/BufferValue.h"
#include "values/ColorMixing.h"
#include "values/FixtureClass.h"
#include "values/FullPass.h"
#include "values/IntensityCommands.h"
#include "values/Programmer.h"
#include "values/ValueCommands.h"

namespace {
// In milliseconds: one second, for homing a family and for the fade of a released value.
constexpr ValueTimes gently{1000};
/// Hides the steps of a fader or a finger.
constexpr ValueTimes smoothly{50};

// Callers may pass 0 for the intensity, whatever its library id is; other ids go through
// unchanged.
std::uint32_t idOf(int attribute) { return attribute == 0 ? intensityId : static_cast<std::uint32_t>(attribute); }

// Fixtures without the attribute are passed over, so the answer may come from a later one in the
// selection. Null when nothing is selected or no selected fixture has it.
AttributeClass* findFirstSelected(const EngineAccess& engine, int attribute) {
    for (const FixtureClass* fixture : engine.selectedFixtures()) {
        if (AttributeClass* const found = fixture->GetAttribute(idOf(attribute))) return found;
    }
    return nullptr;
}

/// An operation that changes values; it ends the selection.
template <class Change>
void changeValues(const Change& change) {
    // Without an engine neither the change nor the notification runs.
    const EngineAccess engine;
    if (!engine) return;
    change(engine);
    // This opens a second EngineAccess while the one above is still held, so access has to nest.
    // It runs even if the change found nothing to do.
    ProgrammerApi::notifyProgrammerChanged();
}

// Runs the change once for each selected fixture, in the order of the selection, but under a
// single access and with a single notification at the end.
template <class Change>
void changeSelected(const Change& change) {
    changeValues([&](const EngineAccess& engine) {
        for (const FixtureClass* fixture : engine.selectedFixtures()) change(engine, *fixture);
    });
}

// Accepts null, so callers can pass on what GetAttribute returned. The value is written first,
// then the rest of the family is captured in the same buffer, and last the session notes which
// attribute and family were touched.
void setValue(const EngineAccess& engine, AttributeClass* attribute, int value) {
    if (attribute == nullptr) return;
    attribute->SetManualValue(engine.buffer(), value);
    attribute->CaptureFamily(engine.buffer());
    engine.session().state.NoteChange(attribute->handle, attribute->family);
}

/// Of an attribute's values, in thousandths.
LibraryFixtureClass::Span rangeOf(const AttributeClass& attribute) {
    // A fixture without a type, or a type that knows no range for this attribute, yields the
    // default Span. Otherwise library units are scaled: a range of 0 to 540 becomes 0 to 540000.
    // The bounds are floating point, so fractions of them can be computed without integer
    // division.
    const LibraryFixtureClass* const type = attribute.fixture->GetType();
    const auto range = type == nullptr ? std::nullopt : type->GetAttributeRange(attribute.GetAttributeIndex());
    const auto [least, greatest] = range.value_or(LibraryFixtureClass::Span());
    return {least * 1000, greatest * 1000};
}

// A fixture without colour attributes is left alone. Each component works out its own value from
// the wanted RGB, and one that gets none keeps what it has. The change is noted once, under the
// first component, because it counts for the whole colour family.
void setRgb(const EngineAccess& engine, const FixtureClass& fixture, ColorTriple rgb) {
    const ColorAttributes components = GetColorAttributes(fixture);
    if (!components) return;
    for (AttributeClass* component : {components.a, components.b, components.c}) {
        if (const auto value = ComponentFromRgb(*component, engine.buffer(), rgb)) {
            component->SetManualValue(engine.buffer(), *value);
        }
    }
    engine.session().state.NoteChange(components.a->handle, colorFamily);
}

std::uint32_t invertFlag(bool pan) { return pan ? FixtureData::invertPan : FixtureData::invertTilt; }

ColorTriple levelsOf(const QColor& color) {
    return {qRound(color.redF() * fullLevel), qRound(color.greenF() * fullLevel), qRound(color.blueF() * fullLevel)};
}

// Clears the held values that isWanted accepts from the current buffer, on the given fixtures. It
// doesn't go through changeValues, so releasing leaves the selection open.
template <class IsWanted>
void releaseValues(const EngineAccess& engine, std::span<FixtureClass* const> fixtures, const IsWanted& isWanted) {
    const Handle buffer = engine.buffer();
    SessionState& session = engine.session().state;
    for (const FixtureClass* fixture : fixtures) {
        for (AttributeClass* attribute : fixture->attributes) {
            if (!isWanted(*attribute) || !attribute->TestManualFadeFlags(buffer, ValueFlag::Held)) continue;
            // Has to be read before the release. If the mark was there, it is set again below on
            // the manual fade, which is created if the release left none, so the fixture stays
            // marked although its value goes.
            const bool marksFixture = attribute->TestManualFadeFlags(buffer, ValueFlag::Selected);
            session.NoteRelease(attribute->handle);
            attribute->ReleaseManualValue(buffer, gently.fadeMs, 0, true);
            if (marksFixture) attribute->FindOrCreateFade(buffer, manualSource).state |= ValueFlag::Selected;
            // Letting go of a value in a blind edit counts as an edit too. The flag is only ever
            // raised here, since a release on stage must not clear it.
            session.isBlindEdited |= session.IsBlind();
        }
    }
    // Queued once after the loops, not for each attribute.
    engine.afterwards(ProgrammerApi::updateRecordKeyLed);
}

/// Whatever buffer the operator works in, the stage is free of the programmer afterwards. A preview is somebody else's.
void releaseProgrammer(const EngineAccess& engine) {
    // Leaves blind without asking, which drops the changes, then discards the session's own buffer
    // and unpins. In a preview these three steps are skipped and only the live values are emptied.
    SessionState& session = engine.session().state;
    if (!session.isPreview) {
        ProgrammerApi::requestBlindExit(false);
        DiscardBuffer(session.handle);
        ProgrammerApi::setPinned(false);
    }
    SelectionApi::cancelCopyAttributes();
    // EmptyProgrammer works on the session's current buffer, so that is switched to the live one
    // for the rest of this function. The old value comes back on return, which matters for a
    // preview that goes on.
    const QScopedValueRollback onStage(session.currentBuffer, liveBuffer);
    EmptyProgrammer(session);
    engine.afterwards(SelectionApi::followSelection);
    engine.afterwards(ProgrammerApi::updateRecordKeyLed);
}

// --- Locks ---

/// What controls a lamp is locked with its intensity.
std::uint32_t lockMask(int family) { return familyMask(family) | (family == Family::intensity ? controlFamily : 0u); }

// Calls the change for each attribute of the selected fixtures that the family's lock covers. For
// the intensity that includes the control attributes, so locking it may touch several attributes
// of one lamp.
template <class Change>
void changeLocks(int family, const Change& change) {
    const EngineAccess engine;
    for (const FixtureClass* fixture : engine.selectedFixtures()) {
        for (AttributeClass* attribute : fixture->attributes) {
            if ((attribute->family & lockMask(family)) == 0) continue;
            // StageThatShows chooses the member that holds the value to lock at. The change gets
            // that number together with the attribute's option record.
            change(*attribute->GetOptionRecord(), attribute->*StageThatShows(*attribute));
            attributePool->AddToActiveList(*attribute);
            // Inside the loop on purpose: the show counts as modified only if some attribute was
            // really covered.
            SetShowModified(true);
        }
    }
}

// One locked attribute of the family is enough for true. An attribute without an option record has
// no lock, and an index without a fixture gives false.
bool hasLock(int index, int family, std::uint32_t flags) {
    const EngineAccess engine;
    const FixtureClass* const fixture = engine.fixture(index);
    return fixture != nullptr && std::ranges::any_of(fixture->attributes, [&](const AttributeClass* attribute) {
               const bool isLocked = attribute->options != nullptr && (attribute->options->flags & flags) != 0;
               return isLocked && (attribute->family & lockMask(family)) != 0;
           });
}
}  // namespace

bool ProgrammerApi::shiftState() {
    const EngineAccess engine;
    return engine.session().state.IsShifted();
}

// Sets only the flag of the console's own key; readers ask IsShifted instead of this flag.
void ProgrammerApi::setShiftState(bool isHeld) {
    const EngineAccess engine;
    engine.session().state.isConsoleShiftHeld = isHeld;
}

void ProgrammerApi::withdrawTypedQuestion() {
    const EngineAccess engine;
    engine.session().GetProgrammer().commandLine.AnswerQuestion(Key::None);
}

// --- Values of the selected fixtures ---

QString ProgrammerApi::attributeValueText(int id, bool isDetailed) {
    // Shows the value found for this buffer or, if there is none, the attribute's default. The
    // text is empty when no selected fixture has the attribute.
    const EngineAccess engine;
    AttributeClass* const attribute = findFirstSelected(engine, id);
    if (attribute == nullptr) return {};
    const auto shown = FindShownValue(*attribute, engine.buffer());
    return translated(attribute->GetValueText(shown ? shown->value : attribute->defaultValue, true, isDetailed));
}

// Lists the choices of the first selected fixture that has the attribute, and marks the present
// one in current, which stays -1 if none matches. The list is empty without a library definition.
// Plain attributes list their value ranges; the others list their slots.
AttributeValueList ProgrammerApi::attributeValueList(int id) {
    const EngineAccess engine;
    const AttributeClass* const attribute = findFirstSelected(engine, id);
    const LibraryTypeAttribute* const definition = attribute == nullptr ? nullptr : attribute->GetLibraryDefinition();
    if (definition == nullptr) return {};
    AttributeValueList list;
    const int present = targetValueOf(*attribute, engine.buffer());
    const auto add = [&](int value, const QString& name, bool isPresent) {
        // The size before appending is the index of the entry about to be added. Only the first
        // match is marked, so touching or overlapping ranges can't move the mark.
        if (isPresent && list.current < 0) list.current = static_cast<int>(list.entries.size());
        // Counts from 1 and includes named entries: an unnamed third entry is "Item 3".
        const QString number = FacadeCore::tr("Item %1").arg(list.entries.size() + 1);
        list.entries.append({value, name.isEmpty() ? number : translated(name)});
    };
    if (definition->mode == ValueMode::Plain) {
        // The key that closes the list picks the marked entry: that must not send a zoom or a pan to its end.
        for (const LibraryValueRange& range : definition->ranges)
            add(range.Contains(present) ? present : range.fromValue, range.name, range.Contains(present));
        return list;
    }
    // Slots count from 1 and are stored in thousandths, so slot 3 has the value 3000. The integer
    // division also marks slot 3 for a value between slots, such as 3500.
    for (int slot = 1; slot <= std::ssize(definition->modeIds); ++slot) {
        add(slot * 1000, definition->SlotName(slot, nullptr, true), present / 1000 == slot);
    }
    return list;
}

std::optional<double> ProgrammerApi::selectedAttributeFraction(int id) {
    const EngineAccess engine;
    const AttributeClass* const attribute = findFirstSelected(engine, id);
    if (attribute == nullptr) return {};
    const auto [least, greatest] = rangeOf(*attribute);
    // An empty range would divide by zero below.
    if (greatest <= least) return 0;
    // With a range of 0 to 540000, a target of 135000 gives 0.25. The clamp covers targets outside
    // the range.
    return std::clamp((targetValueOf(*attribute, engine.buffer()) - least) / (greatest - least), 0.0, 1.0);
}

// The reverse of selectedAttributeFraction, with each fixture's own range: 0.25 is 135000 on a
// fixture that goes to 540 degrees and 90000 on one that goes to 360.
void ProgrammerApi::setSelectedAttributeFraction(int id, double fraction) {
    changeSelected([&](const EngineAccess& engine, const FixtureClass& fixture) {
        AttributeClass* const attribute = fixture.GetAttribute(idOf(id));
        if (attribute == nullptr) return;
        const auto [least, greatest] = rangeOf(*attribute);
        setValue(engine, attribute, qRound(least + (greatest - least) * std::clamp(fraction, 0.0, 1.0)));
    });
}

void ProgrammerApi::setSelectedAttributeValue(int id, int value) {
    // The value was picked from the list of the first fixture that has the attribute, the one
    // attributeValueList reads. It is remembered across the calls, so that MapSlot can translate
    // the value into what each fixture, that first one included, has for it.
    const AttributeClass* listed = nullptr;
    changeSelected([&](const EngineAccess& engine, const FixtureClass& fixture) {
        AttributeClass* const attribute = fixture.GetAttribute(idOf(id));
        if (attribute == nullptr) return;
        if (listed == nullptr) listed = attribute;
        setValue(engine, attribute, MapSlot(*listed, *attribute, value));
    });
}

void ProgrammerApi::adjustSelectedAttribute(int id, int ticks) {
    // Returns before changeValues, so a turn of nothing doesn't end the selection.
    if (ticks == 0) return;
    changeValues([&](const EngineAccess& engine) {
        SessionClass& session = engine.session();
        // While fanning, the fan spreads the turn over the selection; otherwise the ticks go to
        // the attribute itself. Both step finely while Shift is held.
        if (session.isFanning) return session.fan.Turn(session, idOf(id), ticks, session.state.IsShifted());
        AdjustSelectedAttribute(session, idOf(id), ticks, session.state.IsShifted());
    });
}

void ProgrammerApi::toggleSelectedAttribute(int id) {
    changeValues([&](const EngineAccess& engine) { ToggleSelectedAttribute(engine.session(), idOf(id)); });
}

void ProgrammerApi::homeSelectedAttribute(int id) {
    // Passes no times, unlike homeSelectedFixtures, which homes a family over a second.
    changeValues([&](const EngineAccess& engine) { SetValuesHome(engine.session().state, {.attributeId = idOf(id)}); });
}

// A fade of 2.5 seconds becomes 2500 ms. Zero or a negative time means the 50 ms of smoothly, not
// a jump.
void ProgrammerApi::setSelectedIntensity(double percent, double fadeSeconds) {
    changeSelected([&](const EngineAccess& engine, const FixtureClass& fixture) {
        SetIntensity(engine.session().state, fixture, toThousandths(percent), LevelMode::Absolute,
                     fadeSeconds > 0 ? ValueTimes{toThousandths(fadeSeconds)} : smoothly);
    });
}

void ProgrammerApi::setSelectedColor(const QColor& color) {
    changeSelected(
        [&](const EngineAccess& engine, const FixtureClass& fixture) { setRgb(engine, fixture, levelsOf(color)); });
}

void ProgrammerApi::setSelectedColors(const QList<QColor>& colors) {
    // Lives outside the lambda, so it moves on from fixture to fixture. With three colours and
    // five fixtures the last two keep their values; surplus colours are ignored. A fixture that
    // can't mix colours still uses up its entry.
    auto next = colors.begin();
    changeSelected([&](const EngineAccess& engine, const FixtureClass& fixture) {
        if (next != colors.end()) setRgb(engine, fixture, levelsOf(*next++));
    });
}

// Starts from the colour that the fixture is heading for, not from one halfway through a fade, so
// quick turns add up. A fixture without such a colour is skipped.
void ProgrammerApi::adjustSelectedRgb(int red, int green, int blue) {
    changeSelected([&](const EngineAccess& engine, const FixtureClass& fixture) {
        const std::optional<ColorTriple> present = targetRgbOf(fixture, engine.buffer());
        if (!present) return;
        std::array levels{present->a, present->b, present->c};
        const std::array steps{red, green, blue};
        for (std::size_t turned = 0; turned < levels.size(); ++turned) {
            const int change = toThousandths(steps[turned]);
            // Judged afresh for each component, after the turns of the earlier ones. Red at full
            // with a step of 5 takes 5 percent off green and blue. Red at 98 percent only rises to
            // full, and the others stay as they are until the next step.
            const bool lowersOthers = change > 0 && levels[turned] >= fullLevel;
            for (std::size_t i = 0; i < levels.size(); ++i) {
                // Lets through either the turned component alone or, when that is full already,
                // only the two others.
                if ((i == turned) == lowersOthers) continue;
                levels[i] = std::clamp(levels[i] + (lowersOthers ? -change : change), 0, fullLevel);
            }
        }
        setRgb(engine, fixture, {levels[0], levels[1], levels[2]});
    });
}

void ProgrammerApi::setSelectedPosition(double pan, double tilt) {
    changeSelected([&](const EngineAccess& engine, const FixtureClass& fixture) {
        // Pan and tilt are handled apart, so a fixture that has just one of them still gets that
        // one.
        for (const auto& [id, degrees] : {std::pair(panId, pan), {tiltId, tilt}}) {
            AttributeClass* const attribute = fixture.GetAttribute(id);
            if (attribute == nullptr) continue;
            const auto [least, greatest] = rangeOf(*attribute);
            // Degrees become thousandths and are held within the fixture's range: 600 degrees on a
            // range of 0 to 540 ends at 540000. The lower bound is applied last, so it wins if the
            // range should be the wrong way round.
            setValue(engine, attribute, static_cast<int>(std::max(least, std::min(degrees * 1000, greatest))));
        }
    });
}

void ProgrammerApi::moveSelectedPosition(double pan, double tilt) {
    // Ten ticks to one unit, cut towards zero: 0.25 gives 2 ticks, and 0.05 gives none and is
    // dropped. Going through adjustSelectedAttribute means that Shift and fanning apply here too.
    adjustSelectedAttribute(panId, static_cast<int>(pan * 10));
    adjustSelectedAttribute(tiltId, static_cast<int>(tilt * 10));
}

void ProgrammerApi::flipSelectedFixtures() {
    changeValues([](const EngineAccess& engine) { FlipPositions(engine.session().state); });
}

// Changes how the fixture is driven, not its values, so this doesn't go through changeValues and
// the selection stays open.
void ProgrammerApi::invertSelectedFixtures(bool pan, bool isInverted) {
    const EngineAccess engine;
    for (FixtureClass* fixture : engine.selectedFixtures()) {
        // Clearing first and then setting makes the result independent of the old state, and the
        // flag of the other axis is untouched.
        fixture->panTiltFlags &= ~invertFlag(pan);
        if (isInverted) fixture->panTiltFlags |= invertFlag(pan);
        SetShowModified(true);
    }
    // No attribute got a new value above, so the full passes are requested explicitly.
    RequestFullPasses(2);
}

bool ProgrammerApi::isFixtureInverted(int index, bool pan) {
    const EngineAccess engine;
    const FixtureClass* const fixture = engine.fixture(index);
    return fixture != nullptr && (fixture->panTiltFlags & invertFlag(pan)) != 0;
}

void ProgrammerApi::homeSelectedFixtures(int family) {
    // Homes only the attributes in the family's mask, fading over one second.
    changeValues(
        [&](const EngineAccess& engine) { SetValuesHome(engine.session().state, {familyMask(family)}, gently); });
}

// --- Values of one fixture ---

void ProgrammerApi::setFixtureIntensity(int index, double percent) {
    // An index without a fixture sets nothing, but changeValues still ends the selection.
    changeValues([&](const EngineAccess& engine) {
        const FixtureClass* const fixture = engine.fixture(index);
        if (fixture != nullptr)
            SetIntensity(engine.session().state, *fixture, toThousandths(percent), LevelMode::Absolute);
    });
}

void ProgrammerApi::adjustFixtureAttribute(int index, int id, int ticks) {
    changeValues([&](const EngineAccess& engine) {
        const FixtureClass* const fixture = engine.fixture(index);
        AttributeClass* const attribute = fixture == nullptr ? nullptr : fixture->GetAttribute(idOf(id));
        if (attribute == nullptr || ticks == 0) return;
        // Works on this fixture alone, so the fan plays no part, while Shift still makes the steps
        // fine.
        attribute->AdjustValue(engine.session().state, engine.buffer(), {.steps = ticks, .isFine = shiftState()});
    });
}

int ProgrammerApi::fanMode() {
    const EngineAccess engine;
    return static_cast<int>(engine.session().fan.shape);
}

// The number is cast without a check, so callers must pass one of the shapes listed in the header.
// The fan restarts even if the shape is the one it had.
void ProgrammerApi::setFanMode(int mode) {
    const EngineAccess engine;
    engine.session().fan.shape = static_cast<FanShape>(mode);
    engine.session().fan.Restart();
}

bool ProgrammerApi::encoderPageOverride() {
    const EngineAccess engine;
    return engine.session().isFanning;
}

void ProgrammerApi::setEncoderPageOverride(bool fans) {
    const EngineAccess engine;
    // adjustSelectedAttribute reads this flag to decide where the ticks go. The fan restarts both
    // on entering and on leaving.
    engine.session().isFanning = fans;
    engine.session().fan.Restart();
}

void ProgrammerApi::notifyProgrammerChanged() {
    const EngineAccess engine;
    // Setting the flag is what ends the selection: the next fixture selected begins a new one.
    engine.session().GetProgrammer().isSelectionFinished = true;
    engine.afterwards(updateRecordKeyLed);
}

bool ProgrammerApi::hasProgrammerValues(bool selectedOnly) {
    const EngineAccess engine;
    if (!engine) return false;
    const Handle buffer = engine.buffer();
    // Asks about the whole buffer, selected or not; the line below looks only at the selected
    // fixtures.
    if (!selectedOnly) return HoldsValues(buffer);
    return std::ranges::any_of(engine.selectedFixtures(),
                               [buffer](const FixtureClass* fixture) { return fixture->HasHeldValue(buffer); });
}

void ProgrammerApi::updateRecordKeyLed() {
    // A blind edit leaves the light as it is.
    if (isBlindMode()) return;
    const bool hasValues = hasProgrammerValues(false);
    const bool hasSelection = SelectionApi::hasActiveAttributes(Family::intensity);
    const QColor idle(64, 64, 64);
    // Held values win over a selection: red for values, blue for a selection alone, grey for
    // neither. It winks only when both are there, which says that more than one thing is left to
    // release.
    emit facadeCore->releaseKeyLightChanged(hasValues      ? Qt::red
                                            : hasSelection ? Qt::blue
                                                           : idle,
                                            hasValues && hasSelection ? Blink::wink : Blink::steady);
}

// --- Releasing ---

void ProgrammerApi::release() {
    // Behind a preview somebody types, and his next light would be on stage.
    if (isBlindMode()) return requestBlindExit(isProgrammerModified() || isPreview());
    // From here on the session is not in a blind edit, though it may be pinned.
    const EngineAccess engine;
    if (!engine) return;
    SelectionApi::cancelCopyAttributes();
    SessionState& session = engine.session().state;
    // Behind the pin, the effects on stage are out of reach.
    const std::vector<Handle> onStage = isPinned() ? std::exchange(session.effects, {}) : std::vector<Handle>();
    if (!DropHeldBackEffects()) ClearProgrammerStep(session);  // a press too many must not reach cues and memories
    // Puts the effects that were set aside back behind whatever the step left, without those that
    // no longer run. When not pinned, the list is empty and nothing is added.
    std::ranges::copy_if(onStage, std::back_inserter(session.effects), FindRunningEffect);
    engine.log(LogCode::Select, "Attribute family release");
    engine.afterwards(SelectionApi::followSelection);
    engine.afterwards(updateRecordKeyLed);
}

void ProgrammerApi::releaseFamily(int family, bool selectedOnly) {
    const EngineAccess engine;
    if (!engine) return;
    // Kept in a variable because the span passed below only points into it.
    const std::vector<FixtureClass*> selected = engine.selectedFixtures();
    // Without selectedOnly, the values of all fixtures in the pool are considered.
    releaseValues(engine, selectedOnly ? std::span(selected) : fixturePool->fixtures(),
                  [&](const AttributeClass& attribute) { return (attribute.family & familyMask(family)) != 0; });
    // In the order of the family numbers. A number outside 0 to 3 gets the fallback text, "All
    // families".
    const QStringList names{"Intensity", "Color", "Position", "Shape"};
    engine.log(LogCode::Select, names.value(family, "All families") + " released");
}

void ProgrammerApi::knockoutFamily(int family) {
    changeValues([&](const EngineAccess& engine) { KnockOutValues(engine.session().state, {familyMask(family)}); });
}

void ProgrammerApi::confirmFullRelease() { emit facadeCore->confirmFullReleaseAllItems(); }

void ProgrammerApi::fullReleaseAllItems() {
    const EngineAccess engine;
    if (!engine) return;
    // Playlists go first, then the programmer with its pin and blind edit. Memories keep playing,
    // which is the difference from panicRelease.
    ReleaseAllPlaylists();
    releaseProgrammer(engine);
}

void ProgrammerApi::panicRelease() {
    const EngineAccess engine;
    if (!engine) return;
    // A release time of 0 lets the cue lists go at once.
    cueListPool->ForEach([](CueListClass& list) { list.Release(0, true); });
    MemoryControl::ReleaseAllMemories();
    // A button may let its memory go out later or slowly.
    lookPool->ForEach([](LookClass& look) {
        if (look.run.bumpFade) look.run.bumpFade->Finish();
    });
    releaseProgrammer(engine);
    engine.log(LogCode::Control, "Panic button released");
}

// --- Locks ---

void ProgrammerApi::deskLockSelectedFixtures(bool locks, int family) {
    changeLocks(family, [&](AttributeOptionRecord& options, int value) {
        // Locking parks the attribute at the value it shows now. Unlocking ignores that value and
        // hands back the one it was parked at.
        locks ? options.Park(value) : options.Unpark(options.parkValue);
    });
}

void ProgrammerApi::techLockSelectedFixtures(bool locks, int family) {
    changeLocks(family, [&](AttributeOptionRecord& options, int value) {
        // The flag alone decides whether the lock holds, and it is the only thing hasLock looks
        // at. The value below is stored either way; after an unlock it is simply the last one
        // shown.
        options.flags &= ~AttributeOptionRecord::hasOutputOverride;
        if (locks) options.flags |= AttributeOptionRecord::hasOutputOverride;
        options.outputOverride = value;
    });
}

bool ProgrammerApi::isFixtureDeskLocked(int fixture, int family) {
    return hasLock(fixture, family, AttributeOptionRecord::parkMode);
}

bool ProgrammerApi::isFixtureTechLocked(int fixture, int family) {
    return hasLock(fixture, family, AttributeOptionRecord::hasOutputOverride);
}

// --- Highlight ---

bool ProgrammerApi::highlightState(bool* isHighlight) {
    const EngineAccess engine;
    const SessionState::HighlightMode mode = engine.session().state.highlightMode;
    // Tells highlight from lowlight: in lowlight the method returns true and this is false.
    // Callers that don't care pass null.
    if (isHighlight != nullptr) *isHighlight = mode == SessionState::HighlightMode::Highlight;
    return mode != SessionState::HighlightMode::Off;
}

void ProgrammerApi::setHighlight(bool isHighlight, bool isOn) {
    using enum SessionState::HighlightMode;
    const EngineAccess engine;
    // Off wins: with isOn false, isHighlight makes no difference.
    SetHighlight(engine.session().state, !isOn ? Off : isHighlight ? Highlight : Lowlight);
}

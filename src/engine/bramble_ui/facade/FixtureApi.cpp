/*
 * Answers what the screen asks about fixtures: their cells, levels, colours, positions and
 * addresses, and which of them pass the filter. Single values go through read, which takes the
 * lock, finds the fixture and hands it to a small reader together with the session's buffer. Cells
 * are put together by cellOf, which combines the helpers above it into one summary. The chosen
 * filter and fence room live in facadeState, and filteredFixtures applies both to each fixture in
 * turn.
 */
#include "bramble_ui/facade/FixtureApi.h"

#include "bramble_ui/facade/EngineAccess.h"
#include "bramble_ui/facade/PlaybackStateClass.h"
#include "bramble_ui/facade/SelectionApi.h"
#include "playback/cues/CueListClass.h"
#include "playback/rooms/MemoryControl.h"
#include "values/BufferValue.h"
#include "values/DisplayColour.h"
#include "values/FixtureClass.h"

namespace {
int shownValueOf(const AttributeClass& attribute, Handle buffer) {
    return ValueInBuffer(attribute, buffer, StageThatShows(attribute));
}

/// A level that is set by hand on stage ends with the pin, unless the light was changed behind it.
bool endsWithPin(const AttributeClass& intensity, Handle buffer) {
    // The first test finds that the given buffer lets another one show through; the second, that
    // the stage value there is held by hand.
    return BufferThatShows(intensity, buffer) != buffer && intensity.TestManualFadeFlags(liveBuffer, ValueFlag::Held);
}

int levelOf(const FixtureClass& fixture, Handle buffer) {
    if (fixture.intensity == nullptr) return 0;
    // Such a level is shown as it will be at rest, without the hand-set value that goes away with
    // the pin.
    if (endsWithPin(*fixture.intensity, buffer))
        return fixture.intensity->GetValueAtRest({.buffer = buffer, .list = {}}).value;
    return shownValueOf(*fixture.intensity, buffer);
}

std::optional<QPoint> positionOf(const FixtureClass& fixture, Handle buffer) {
    const AttributeClass* const pan = fixture.GetAttribute(panId);
    const AttributeClass* const tilt = fixture.GetAttribute(tiltId);
    // A position needs both axes; a fixture with just one has none. The division drops the
    // fraction, so 45,600 becomes 45.
    if (pan == nullptr || tilt == nullptr) return {};
    return QPoint(shownValueOf(*pan, buffer) / 1000, shownValueOf(*tilt, buffer) / 1000);
}

QString nameOf(const FixtureClass& fixture) {
    if (!fixture.name.isEmpty()) return fixture.name;
    // The fallbacks go from no type at all, through a type that isn't bound, to the model name of
    // the bound type.
    if (!fixture.libraryType) return "--Bad Type--";
    return fixture.boundType == nullptr ? "--No Lib--" : fixture.boundType->model;
}

/// Once for each show, as cells are read ten times a second.
void logBadType(const EngineAccess& engine, Handle type) {
    // insert reports true just for a handle that wasn't in the set yet, which keeps the log to one
    // line per type.
    if (facadeState.show.loggedBadTypes.insert(type).second)
        engine.log(LogCode::Software, "Found fixture with bad type: 0x" + QString::number(type.value(), 16));
}

/// The first wheel that has something in the beam.
QString wheelOf(const FixtureClass& fixture, Handle buffer) {
    // The order matters: a gobo wheel away from its default hides what the colour wheel does. A
    // wheel at its default counts as having nothing in the beam.
    for (const std::uint32_t id : {goboWheelId, colorWheelId}) {
        AttributeClass* const wheel = fixture.GetAttribute(id);
        if (wheel == nullptr) continue;
        const int value = shownValueOf(*wheel, buffer);
        if (value != wheel->defaultValue) return wheel->GetValueText(value);
    }
    return {};
}

// The caller must hold the engine lock, as this reads the fixture's attributes and fades directly.
// The result is a copy that stays usable after the lock is gone.
FixtureCellData cellOf(const FixtureClass& fixture, int index, Handle buffer) {
    FixtureCellData cell{
        .fixture = index,
        .number = static_cast<int>(fixture.number()),
        .name = nameOf(fixture),
        .selected = fixture.TestSelectFlags(buffer, ValueFlag::Selected),
        .percent = (levelOf(fixture, buffer) + 500) / 1000,
        .position = positionOf(fixture, buffer),
        .wheel = wheelOf(fixture, buffer),
    };
    // text3 counts as a gel when it reads as the number of a Look handle; toUInt gives 0 for any
    // other text. Without a colour mix, a gel or a display colour, the cell's color keeps its
    // default.
    const bool hasGel = Handle(fixture.text3.toUInt()).kind() == HandleKind::Look;
    if (fixture.hasColorMix || hasGel) {
        cell.color = fixture.GetDisplayColor(buffer);
    } else if (const std::optional<QRgb> slot = GetDisplayColour(fixture, buffer)) {
        cell.color = *slot;
    }
    for (const AttributeClass* attribute : fixture.attributes) {
        const std::uint32_t options = attribute->options == nullptr ? 0 : attribute->options->flags;
        // One attribute with the option is enough to mark the whole fixture.
        cell.deskLocked |= (options & AttributeOptionRecord::parkMode) != 0;
        cell.techLocked |= (options & AttributeOptionRecord::hasOutputOverride) != 0;
        if (!attribute->TestManualFadeFlags(buffer, ValueFlag::Held)) continue;
        // One bit per family number: color gives 2 and position gives 4, so a fixture with both
        // held has 6. A family is marked as timed only if it is also held, and a negative time
        // means none was set.
        const int bit = 1 << familyOfMask(attribute->family);
        cell.heldFamilies |= bit;
        if (attribute->FindFade(buffer, manualSource)->valueTimeMs >= 0) cell.timedFamilies |= bit;
    }
    // The order of these branches sets the precedence: a value held in this buffer beats
    // everything else. A fixture without intensity that holds nothing keeps the default source.
    if (fixture.TestSelectFlags(buffer, ValueFlag::Held)) {
        cell.source = LevelSource::Programmer;
    } else if (fixture.intensity != nullptr && endsWithPin(*fixture.intensity, buffer)) {
        cell.source = cell.percent == 0 ? LevelSource::None : LevelSource::Other;
    } else if (fixture.intensity != nullptr) {
        const Handle shown = BufferThatShows(*fixture.intensity, buffer);
        cell.source =
            levelSourceOf(fixture.intensity->GetBufferFlags(shown) | (IsOnStage(shown) ? 0u : ValueFlag::FromCue));
        if (!IsOnStage(shown) && cell.percent == 0) cell.source = LevelSource::None;
    }
    // What waits behind the pin does not show on stage yet.
    cell.pinned = IsPinned(buffer) && cell.heldFamilies != 0;
    return cell;
}

bool passes(const EngineAccess& engine, const FixtureClass& fixture, int filter) {
    const auto isPlayedBy = [&](bool right) {
        const CueListClass* const list = engine.playlist(playbackState().playlistIndex(right));
        const FadeClass* const source = fixture.intensity == nullptr ? nullptr : fixture.intensity->outputSource;
        // The fade that drives the output knows its parent list, so this is true only while that
        // playlist has the intensity, not for every fixture recorded in it.
        return list != nullptr && source != nullptr && source->movement.parent == list->handle;
    };
    switch (filter) {
        case FixtureFilter::selected:
            return fixture.TestSelectFlags(engine.buffer(), ValueFlag::Selected);
        case FixtureFilter::inUse:
        case FixtureFilter::notInUse:
            // One comparison serves both cases: a lit fixture gives true, which equals the right
            // side for inUse and differs from it for notInUse. The stage level counts here, not
            // the session's buffer, and even a level of 1 is in use although its cell shows 0
            // percent.
            return (levelOf(fixture, liveBuffer) > 0) == (filter == FixtureFilter::inUse);
        case FixtureFilter::leftPlayback:
        case FixtureFilter::rightPlayback:
            return isPlayedBy(filter == FixtureFilter::rightPlayback);
        case FixtureFilter::memory:
            return fixture.intensity != nullptr && fixture.intensity->HasFlags(ValueFlag::FromLook);
        default:
            return true;
    }
}

/// What the reader makes of a fixture; the default of its result when there is none.
template <class Read>
auto read(int index, const Read& reader) {
    const EngineAccess engine;
    const FixtureClass* const fixture = engine.fixture(index);
    using Result = decltype(reader(*fixture, Handle()));
    // The null pointer in the decltype above is never followed, since its operand isn't evaluated.
    // The reader runs under the lock and must return a value, not a reference into the engine.
    return fixture == nullptr ? Result() : reader(*fixture, engine.buffer());
}
}  // namespace

int FixtureApi::fixtureCount() {
    const EngineAccess engine;
    return engine ? static_cast<int>(fixturePool->fixtures().size()) : 0;
}

bool FixtureApi::isAnyUp() {
    const EngineAccess engine;
    return engine && std::ranges::any_of(fixturePool->fixtures(), [](const FixtureClass* fixture) {
               // A fixture at level 0 still counts when any of its values is held on stage.
               return levelOf(*fixture, liveBuffer) > 0 || fixture->HasHeldValue(liveBuffer);
           });
}

int FixtureApi::fixtureNumber(int index) {
    return read(index, [](const FixtureClass& fixture, Handle) { return static_cast<int>(fixture.number()); });
}

Handle FixtureApi::fixtureTypeHandle(int index) {
    return read(index, [](const FixtureClass& fixture, Handle) { return fixture.libraryType; });
}

QString FixtureApi::fixtureTypeName(Handle handle) {
    const EngineAccess engine;
    const LibraryFixtureClass* const type = PtrMapClass::Find(libraryFixturePool, handle);
    return type == nullptr ? FacadeCore::tr("No Type") : type->model;
}

QList<int> FixtureApi::fixtureAddressList(int index) {
    return read(index, [](const FixtureClass& fixture, Handle) {
        // The output maps are brought up to date before partOutputs is read, or the list could
        // show an earlier patch.
        refreshFixtureOutputMaps();
        QList<int> outputs;
        for (const std::vector<int>& part : fixture.partOutputs) std::ranges::copy(part, std::back_inserter(outputs));
        return outputs;
    });
}

// --- Values ---

QList<FixtureCellData> FixtureApi::fixtureCells(const QList<int>& fixtures) {
    QList<FixtureCellData> cells;
    cells.reserve(fixtures.size());
    // One lock spans the whole list, so the cells belong to the same moment, and the log lines
    // wait until it is released.
    const EngineAccess engine;
    for (const int index : fixtures) {
        const FixtureClass* const fixture = engine.fixture(index);
        // Missing fixtures are left out, so the result can be shorter than the request; each cell
        // carries its own index to tell them apart.
        if (fixture == nullptr) continue;
        cells.append(cellOf(*fixture, index, engine.buffer()));
        if (fixture->libraryType && fixture->boundType == nullptr) logBadType(engine, fixture->libraryType);
    }
    return cells;
}

double FixtureApi::fixtureIntensity(int index) { return read(index, levelOf) / 1000.0; }

double FixtureApi::fixtureTargetIntensity(int index) {
    return read(index, [](const FixtureClass& fixture, Handle buffer) {
        return fixture.intensity == nullptr ? 0 : targetValueOf(*fixture.intensity, buffer) / 1000.0;
    });
}

QColor FixtureApi::fixtureRgbColor(int index) {
    // A missing fixture, or one that can't mix colours, comes out as white.
    const auto [red, green, blue] = read(index, targetRgbOf).value_or(ColorTriple{fullLevel, fullLevel, fullLevel});
    return QColor::fromRgbF(float(red) / fullLevel, float(green) / fullLevel, float(blue) / fullLevel);
}

std::optional<QPoint> FixtureApi::fixturePosition(int index) { return read(index, positionOf); }

// --- The filter ---

int FixtureApi::fixtureFilterIndex() { return facadeState.show.fixtureFilter; }

QString FixtureApi::fixtureFilterName(int filter) {
    // The place in this list is the filter's number, so the order has to follow FixtureFilter. A
    // number outside the list gives "No Filter".
    const QStringList names{FacadeCore::tr("No Filter"),     FacadeCore::tr("Selected"),
                            FacadeCore::tr("In Use"),        FacadeCore::tr("Not In Use"),
                            FacadeCore::tr("Left Playback"), FacadeCore::tr("Right Playback"),
                            FacadeCore::tr("Memory")};
    return names.value(filter, names.front());
}

Handle FixtureApi::fixtureFenceRoom() { return facadeState.show.fenceRoom; }

void FixtureApi::setFixtureFilter(Handle room, int filter) {
    // Turning the handle into an index and back returns the same handle only for a real room;
    // anything else lifts the fence.
    const bool isRoom =
        room && MemoryControl::RoomHandle(MemoryControl::RoomIndex(static_cast<int>(room.value()))) == room;
    if (!isRoom) room = {};
    facadeState.show.fixtureFilter = filter;
    // The new room is already in place when the selection is stored, and choosing the same room
    // again stores nothing.
    if (std::exchange(facadeState.show.fenceRoom, room) != room) SelectionApi::storePreviousSelection(true);
}

QList<int> FixtureApi::filteredFixtures() {
    const EngineAccess engine;
    QList<int> shown;
    // The first index without a fixture ends the loop, so without a show the list is empty.
    for (int index = 0; const FixtureClass* const fixture = engine.fixture(index); ++index) {
        if (isWithinFence(*fixture) && passes(engine, *fixture, fixtureFilterIndex())) shown.append(index);
    }
    return shown;
}

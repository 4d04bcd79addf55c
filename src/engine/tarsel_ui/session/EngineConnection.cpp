/*
 * Carries state from the engine to the windows and commands the other way. The read methods copy
 * engine objects into plain records under an EngineGuard, so a window can go on using them after
 * the lock is released. Commands for a cue list name it by its handle, which is looked up anew
 * under the guard each time. While the touch screen is locked, playback commands and key presses
 * are dropped. Before the engine or its session exists, the reads give empty results.
 */
#include "tarsel_ui/session/EngineConnection.h"

#include "bramble_ui/facade/ProgrammerApi.h"
#include "bramble_ui/frame/ConsoleDisplay.h"
#include "bramble_ui/frame/PanelHost.h"
#include "core/EngineLock.h"
#include "core/EngineState.h"
#include "outputs/DataLog.h"
#include "outputs/StreamingDevicesClass.h"
#include "playback/cues/CueListClass.h"
#include "programming/EngineSocketClass.h"
#include "programming/SessionClass.h"
#include "surfaces/panel/HardwareLinkClass.h"
#include "values/BufferValue.h"
#include "values/DisplayColour.h"
#include "values/FixtureClass.h"

namespace {
void withList(Handle handle, const std::function<void(CueListClass&)>& act) {
    // The guard covers the lookup and the whole of act, so the reference must not be kept beyond
    // the call. A handle that no longer finds a list makes the call do nothing.
    EngineGuard guard;
    if (CueListClass* const list = engineReady ? cueListPool->Find(handle) : nullptr) act(*list);
}

CuePartProxy copyPart(const RunItemPartClass& part) {
    CuePartProxy copy{part.partId, part.label, {}, {}};
    // The groups are written straight into a fixed array, so they must come in the order of
    // CuePartProxy::Family and number no more than its seven entries.
    std::ranges::transform(part.groups, copy.times.begin(), [](const TimingGroup& group) {
        return CuePartProxy::Timing{group.delay, group.time};
    });
    return copy;
}

/// Notes in the parts that still run what is left of their times.
void copyRemaining(const CueClass& cue, CueProxy& copy) {
    const auto left = [](const FadeClass& fade) {
        return CuePartProxy::Timing{fade.GetRemainingDelayMs(), fade.GetRemainingFadeMs()};
    };
    for (CuePartProxy& part : copy.parts) {
        // The cue's own timing fade belongs to the first part, whose number may be 0 or 1. It can
        // keep that part running when none of its groups has a fade.
        const FadeClass* const own = part.part <= 1 ? cue.run.timingFade.get() : nullptr;
        bool isRunning = own != nullptr && own->GetRemainingDelayMs() + own->GetRemainingFadeMs() > 0;
        // The array is made first so that the loop can fill single families, and dropped again
        // below if nothing in the part still runs.
        part.remaining.emplace();
        for (const CueRun::GroupFade& group : cue.run.groupFades) {
            // A family skipped here stays null and shows no time. A fade that is complete is still
            // noted, but doesn't count as running.
            if (group.partId != part.part || !group.fade) continue;
            (*part.remaining)[group.group] = left(*group.fade.get());
            isRunning |= !group.fade->IsComplete();
        }
        if (!isRunning) part.remaining.reset();
    }
}

// Call this after copyRemaining, since the first part's remaining times tell Running from Done. An
// active cue must have at least one part.
CueProxy::State stateOfCurrent(const CueListClass& list, const CueProxy& cue) {
    using enum CueProxy::State;
    if (list.FindActiveCue(cue.key) == nullptr) return list.run.isReleased ? Released : Done;
    return list.IsHalted() ? Halted : cue.parts.front().remaining ? Running : Done;
}

/// The windows play a list only while the touch screen isn't locked.
void playList(Handle handle, const std::function<void(CueListClass&)>& act) {
    if (!EngineConnection::isConsoleLocked()) withList(handle, act);
}

/// Where the grid keeps an attribute; null for one that it doesn't draw.
std::optional<FixtureProxy::Value>* placeOf(FixtureProxy& copy, std::uint32_t id) {
    constexpr std::uint32_t bladeThrustId = 15, bladeAngleId = 16, bladeRotationId = 26;
    if (id == intensityId) return &copy.intensity;
    if (id == panId || id == tiltId) return id == panId ? &copy.pan : &copy.tilt;
    if (id == bladeRotationId) return &copy.bladeRotation;
    // Above the low eight bits stands the number of the blade: ids from 512 to 767 give 2, the
    // left one. The single attributes were compared by their whole id before this.
    const std::size_t blade = id >> 8;
    if (blade >= copy.blades.size()) return nullptr;
    if (DefinitionOf(id) == bladeThrustId) return &copy.blades[blade].thrust;
    return DefinitionOf(id) == bladeAngleId ? &copy.blades[blade].angle : nullptr;
}

FixtureProxy copyFixture(const FixtureClass& fixture, Handle buffer) {
    FixtureProxy copy;
    copy.key = int(fixture.number());
    for (const AttributeClass* attribute : fixture.attributes) {
        // Attributes that the grid doesn't draw are passed over, and places for which the fixture
        // has no attribute stay empty.
        if (auto* const place = placeOf(copy, attribute->GetAttributeIndex())) {
            *place = {ValueInBuffer(*attribute, buffer, &AttributeData::liveValue), attribute->GetBufferFlags(buffer)};
        }
    }
    // The mask takes off the alpha bits, so a fixture without a display colour and a black one
    // both give 0.
    copy.colour = GetDisplayColour(fixture, buffer).value_or(0) & RGB_MASK;
    return copy;
}

QString channelName(const FixtureChannel& source) {
    const FixtureClass* const fixture =
        source.fixture > 0 ? fixturePool->GetFixture(std::uint32_t(source.fixture)) : nullptr;
    if (fixture == nullptr) return {};
    // A fixture without a type has no channel list to search, so its one named channel is the
    // first of part 1.
    if (fixture->GetType() == nullptr) return source.part == 1 && source.channel == 1 ? "Dimmer" : "";
    const LibraryChannel* const channel = fixture->GetType()->FindChannel(source.part, source.channel);
    return channel == nullptr ? QString() : channel->name;
}

// Call this with the guard held, as armDataLog does.
DataLog::Levels liveLevels() { return engineReady ? outputDevices->GetOutputLevels() : DataLog::Levels(); }
}  // namespace

std::vector<CueListRecord> EngineConnection::readCueLists() {
    std::vector<CueListRecord> lists;
    EngineGuard guard;
    if (!engineReady) return lists;
    cueListPool->ForEach([&](const CueListClass& list) {
        // The cast needs both enums to list their states in the same order.
        lists.push_back({list.handle, list.name, CueListRecord::State(list.run.status.state)});
    });
    return lists;
}

std::vector<CueProxy> EngineConnection::readCues(Handle cueList) {
    std::vector<CueProxy> cues;
    withList(cueList, [&](const CueListClass& list) {
        cues.reserve(std::size_t(list.GetItemCount()));
        for (int position = 0; position < list.GetItemCount(); ++position) {
            const CueClass& cue = *list.GetItem(position);
            CueProxy& copy = cues.emplace_back(CueProxy{cue.handle, cue.label, cue.number, {}, {}});
            std::ranges::transform(cue.parts, std::back_inserter(copy.parts), copyPart);
            // The other cues keep the state None and have no remaining times.
            if (position != list.GetCurrentIndex()) continue;
            if (list.FindActiveCue(cue.handle) != nullptr) copyRemaining(cue, copy);
            copy.state = stateOfCurrent(list, copy);
        }
    });
    return cues;
}

std::vector<FixtureProxy> EngineConnection::readFixtureGrid() {
    std::vector<FixtureProxy> fixtures;
    {
        // The inner block releases the guard before the sort, which works on the copies alone and
        // needn't hold up the engine.
        EngineGuard guard;
        if (!engineReady || ConsoleSession() == nullptr) return fixtures;
        const Handle buffer = ConsoleSession()->state.GetOutputBuffer();
        fixtures.reserve(fixturePool->fixtures().size());
        for (const FixtureClass* fixture : fixturePool->fixtures()) fixtures.push_back(copyFixture(*fixture, buffer));
    }
    std::ranges::sort(fixtures, {}, &FixtureProxy::key);
    return fixtures;
}

void EngineConnection::readOutputChannels(std::vector<OutputChannelProxy>& outputs,
                                          std::optional<int>& patchStampSeen) {
    EngineGuard guard;
    const std::size_t count = engineReady ? std::size_t(outputDevices->GetOutputCount()) : 0;
    // Names and sources are looked up only after a new patch, a change in the number of outputs,
    // or on the first call, when the caller's stamp is empty. The exchange stands first so that
    // the stamp is stored even when the count differs too.
    const bool isRepatched = std::exchange(patchStampSeen, patchStamp) != patchStamp || outputs.size() != count;
    outputs.resize(count);
    for (int index = 0; OutputChannelProxy & output : outputs) {
        if (isRepatched) {
            const FixtureChannel& source = outputDevices->GetOutputEntry(index)->source;
            // The old level is carried over, so that the change is still measured against the
            // refresh before.
            output = {index + 1, source.fixture, channelName(source), output.level};
        }
        // A level that goes from 100 to 130 gives a change of 30, and adding it brings the stored
        // level to 130. An output that is new in the list starts from 0. The index moves on here,
        // after its last use in this turn.
        output.change = outputDevices->GetOutputValue(index++) - output.level;
        output.level += output.change;
    }
}

bool EngineConnection::isConsoleLocked() {
    // Without a display or a host the console counts as unlocked. No guard is taken here, and
    // callers ask before they take theirs.
    return consoleDisplay != nullptr && consoleDisplay->host() != nullptr && consoleDisplay->host()->isLocked();
}

bool EngineConnection::isHardwareOnline() {
    const EngineGuard guard;
    return IsHardwareOnline();
}

QString EngineConnection::readCommandLine() {
    EngineGuard guard;
    if (ConsoleSession() == nullptr) return {};
    const QString line = ConsoleSession()->GetProgrammer().commandLine.GetText();
    // Keys can lead back to the stage before the touch screen has heard what becomes of the edit.
    const bool isBlind = ConsoleSession()->state.IsBlind();
    const QString caption = isBlind ? ProgrammerApi::blindCaption().text() : QString();
    // Without a caption the line goes out as it is, with no leading spaces.
    return caption.isEmpty() ? line : caption + "   " + line;
}

EngineConnection::FadeCounts EngineConnection::readFadeCounts() {
    EngineGuard guard;
    // The counts are zero until there is a pool.
    return fadePool == nullptr ? FadeCounts() : FadeCounts{fadePool->size(), fadePool->activeCount()};
}

void EngineConnection::sendKey(Key key, bool isDown) {
    // Only presses are refused. A key that was down when the lock came can still be released.
    if (isDown && isConsoleLocked()) return;
    EngineGuard guard;
    if (ConsoleSession() == nullptr) return;
    ConsoleSession()->GetProgrammer().commandLine.ProcessKey({key, isDown ? KeyEvent::Press : KeyEvent::Release});
}

void EngineConnection::cueListGo(Handle cueList) {
    playList(cueList, [](CueListClass& list) {
        // The session turns to the list before it plays. Without a session the list still goes.
        if (SessionClass* const session = ConsoleSession()) session->WorkWith(list);
        list.Go(consoleSessionState);
    });
}

void EngineConnection::cueListStop(Handle cueList) {
    playList(cueList, [](CueListClass& list) {
        if (SessionClass* const session = ConsoleSession()) session->WorkWith(list);
        list.HaltOrBack();
    });
}

void EngineConnection::cueListRelease(Handle cueList) {
    // Unlike Go and Stop, a release leaves alone which list the session works with.
    playList(cueList, [](CueListClass& list) { list.Release(CueTime::Release, true); });
}

void EngineConnection::armDataLog(const DataLogSettings& settings) {
    EngineGuard guard;
    // The levels are read under the same guard that arms the log. Before the engine is ready they
    // are an empty set.
    dataLog.Arm(settings, liveLevels());
}

void EngineConnection::stopDataLog() {
    EngineGuard guard;
    dataLog.Stop();
}

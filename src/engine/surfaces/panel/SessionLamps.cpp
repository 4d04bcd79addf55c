/*
 * Builds the images of the current panels from the session and the open show. BuildPanelImage
 * starts with dark lamps and picks one builder by type, which writes lamps by number, so a lamp
 * that nobody writes stays dark. The builders read showSettings and the pools without checking
 * them, which is why engineReady is tested before any of them runs. Where two steps write the same
 * lamp, the later one wins.
 */
#include <algorithm>

#include "core/EngineState.h"
#include "effects/EffectOperations.h"
#include "playback/cues/CueListClass.h"
#include "programming/keys/SurfaceKeys.h"
#include "programming/panel/FixedPages.h"
#include "surfaces/panel/LampImage.h"
#include "surfaces/panel/LampSources.h"
#include "values/FixtureClass.h"
#include "values/Programmer.h"

namespace {
/// Writes an image by the numbers of its lamps.
struct Lamps {
    // The index isn't checked and must be 0 to 126.
    Lamp& operator[](int index) { return image[static_cast<std::size_t>(index)]; }

    void ShowCueList(const CueListClass* list, int runLamp, int stateLamp) {
        // Both lamps keep their value, dark at the start, for a missing or empty list.
        if (list == nullptr || list->GetItemCount() == 0) return;
        const bool isRunning = !list->run.activeCues.empty();
        // No cue is active, but a timer will start one. Then both lamps blink slowly; a halted
        // list blinks its run lamp and lights its state lamp, and a running one blinks just the
        // state lamp.
        const bool waitsForFollow = !isRunning && list->run.followTimer;
        (*this)[runLamp] = OnIf(list->IsHalted() || waitsForFollow, Lamp::SlowBlink);
        (*this)[stateLamp] = list->IsHalted()              ? Lamp::On
                             : isRunning || waitsForFollow ? Lamp::SlowBlink
                                                           : OnIf(list->run.isReleased);
    }

    LampImage image{};
};

// Tells three cases apart: no list is dark, a list that could be chosen is steadily on, and the
// selected one is on with short gaps.
Lamp GetChoiceLamp(const SessionClass& session, const CueListClass* list) {
    return list == nullptr ? Lamp::Off : IsSelected(session, *list) ? Lamp::ShortGap : Lamp::On;
}

// --- The programming panels ---

/// The lamps that the two layouts have in different places.
struct ProgrammingLayout {
    int update;
    std::array<int, 2> masters;
    int record;
    int tool;
    int undo;
};
// The two masters change places as well: with a single master the lamp is 8 in the usual layout
// and 9 in the alternate one.
constexpr ProgrammingLayout usualLayout = {60, {8, 9}, 68, 62, 61};
constexpr ProgrammingLayout alternateLayout = {94, {9, 8}, 77, 69, 95};

constexpr std::pair<AttributeFamily, int> familyLamps[] = {
    {positionFamily, 0}, {colorFamily, 10}, {goboFamily, 1}, {beamFamily, 11}, {controlFamily, 2}};

// The strongest reason comes first: changed values blink slowly, and unchanged values with a
// selection are mostly on. Otherwise a selection, a change or a picked cue lights it steadily.
// Unchanged values alone leave it dark.
Lamp GetRecordLamp(SessionClass& session, bool holdsValues) {
    const ProgrammerState& programmer = session.state.GetProgrammer();
    const bool hasSelection = CountFixturesWithSelectFlags(session.state.GetOutputBuffer(), ValueFlag::Selected) > 0;
    if (holdsValues && programmer.isChanged) return Lamp::SlowBlink;
    if (holdsValues && hasSelection) return Lamp::MostlyOn;
    return OnIf(hasSelection || programmer.isChanged || programmer.pickedItem.kind() == HandleKind::Cue);
}

Lamp GetMasterLamp(const GrandMaster& master) {
    // A master at full level without blackout is the normal case and stays dark; the lamp warns of
    // anything that holds the light back.
    return master.level == 0 || master.isBlackout ? Lamp::FastBlink : OnIf(master.level < fullLevel, Lamp::SlowBlink);
}

// Used by the usual layout alone. The alternate one shows the blind state in lamp 86 instead.
void ShowMode(Lamps& lamps, const SessionClass& session) {
    const Handle mode = session.state.currentBuffer;
    lamps[14] = OnIf(mode == liveBuffer || mode == lookEditBuffer);
    lamps[15] = OnIf(session.state.IsBlind());
    lamps[16] = OnIf(mode == outputPatchMode || mode == fixturePatchMode);
    lamps[17] = OnIf(IsLiveOrBlind(session) && session.entryMode == SessionClass::EntryMode::Time);
}

void ShowEncoderKeys(Lamps& lamps, SessionClass& session) {
    using enum SessionState::HighlightMode;
    lamps[12] = OnIf(session.IsEffectEditActive());
    for (const auto& [family, lamp] : familyLamps) {
        // While effects are edited no family lamp is lit, whatever family the programmer has.
        lamps[lamp] = OnIf(!session.isEditingEffects && session.GetProgrammer().encoderFamily == family);
    }
    // In blind the lamp is dark even if a highlight mode is set.
    const auto highlight = session.state.IsBlind() ? Off : session.state.highlightMode;
    lamps[3] = OnIf(highlight != Off, highlight == Highlight ? Lamp::FastBlink : Lamp::MostlyOn);
}

// The layouts have places for two masters, so masterCount must not exceed 2.
void BuildProgrammingPanelImage(Lamps& lamps, SessionClass& session, std::size_t masterCount) {
    const bool isAlternate = showSettings->console.alternateProgrammingPanel == 1;
    const ProgrammingLayout& layout = isAlternate ? alternateLayout : usualLayout;
    const bool isBlind = session.state.IsBlind();
    for (int key = 0; key < SoftKeysClass::keyCount; ++key) {
        // The upper labels are shown in two places and the lower ones between them: key 5 writes
        // lamps 29, 53 and 41.
        lamps[24 + key] = lamps[48 + key] = GetSoftKeyLamp(session, SoftKeysClass::Upper, key);
        lamps[36 + key] = GetSoftKeyLamp(session, SoftKeysClass::Lower, key);
    }
    if (isAlternate) {
        lamps[86] = OnIf(isBlind, Lamp::SlowBlink);
    } else {
        ShowMode(lamps, session);
    }
    ShowEncoderKeys(lamps, session);
    for (std::size_t i = 0; i < masterCount; ++i)
        lamps[layout.masters[i]] = GetMasterLamp(showSettings->grandMasters[i]);

    const bool holdsValues = HoldsValues(session.state.GetOutputBuffer());
    // In blind, values alone aren't enough to update; something must have been changed there too.
    const bool canUpdate = IsLiveOrBlind(session) && (!isBlind || session.state.blind.isChanged);
    lamps[layout.update] = OnIf(holdsValues && canUpdate, Lamp::SlowBlink);
    lamps[layout.record] = GetRecordLamp(session, holdsValues);
    lamps[layout.tool] = GetToolLamp(session);
    // A changed effect lights this lamp even when the programmer's buffer holds no values.
    lamps[layout.undo] = OnIf(holdsValues || IsAnyEffectChanged(), Lamp::SlowBlink);

    // The first two lists have fixed places: index 1 uses lamps 97, 108 and 23.
    for (const int index : {0, 1}) {
        lamps.ShowCueList(FindCueListAt(index), 96 + index, 107 + index);
        lamps[22 + index] = GetChoiceLamp(session, FindCueListAt(index));
    }
    // Must follow the loop, which has just written lamp 22 from the choice of the first list.
    if (cueListPool->orderedLists.size() == 1) lamps[22] = Lamp::On;  // there is nothing to choose
}

// --- The panels for looks ---

constexpr int looksInRow = 24;

/// What the show has put on the rows of faders, by its two mode words.
struct RowUse {
    // Read when a RowUse is made, so each image needs a fresh one to follow a change of the show.
    const int a = showSettings->modeWordA;
    const int b = showSettings->modeWordB;
    const bool hasChannels = a == 13 || b == 13;
};

Lamp GetLookLamp(Handle page, int index) { return OnIf(IsPlaying(FindLookAt(page, index))); }

void BuildLookPanelImage(Lamps& lamps) {
    const RowUse use;
    const bool hasScenesAB = use.a == 1 || use.a == 15;
    const bool hasScenesCD = use.b == 4 || use.b == 16;
    // The upper row starts at lamp 24, the lower at 72. Button 30 is column 6 of the lower row,
    // lamp 78: scenes look up 6 there, since each row has its own page, but channels and page
    // buttons look up 30.
    for (int button = 0; button < 2 * looksInRow; ++button) {
        const bool isUpper = button < looksInRow;
        const int column = button % looksInRow;
        lamps[(isUpper ? 24 : 72) + column] =
            hasScenesAB       ? GetLookLamp(isUpper ? sceneALookPage : sceneBLookPage, column)
            : hasScenesCD     ? GetLookLamp(isUpper ? sceneCLookPage : sceneDLookPage, column)
            : use.hasChannels ? GetLookLamp(channelLookPage, button)
                              : GetPageButtonLamp(button);
    }
}

void BuildLookWingImage(Lamps& lamps, int wing) {
    const RowUse use;
    for (int column = 0; column < looksInRow; ++column) {
        // Wings continue one another's numbers when they show channels or page buttons: column 5
        // of wing 2 is button 53.
        const int button = wing * looksInRow + column;
        lamps[column] = use.a == 1 || use.b == 4 ? GetLookLamp(wing == 0 ? sceneALookPage : sceneBLookPage, column)
                        : use.hasChannels        ? GetLookLamp(channelLookPage, button)
                                                 : GetPageButtonLamp(button);
    }
}

// --- The playback panel ---

void BuildPlaybackPanelImage(Lamps& lamps, const SessionClass& session) {
    constexpr int buttonCount = 4 * playbackCount;
    if (showSettings->console.playbacksAsLookmasters) {
        // The first row of buttons has the last row of lamps.
        for (int i = 0; i < buttonCount; ++i) lamps[i] = GetPageButtonLamp((i + playbackCount) % buttonCount);
        return;
    }
    // The rows of lamps begin 12 apart, so more than 12 playbacks would run into the next row. A
    // missing list leaves its whole column dark.
    for (int column = 0; column < playbackCount; ++column) {
        const CueListClass* const list = cueListPool->GetListInGroup(session.playbackGroup, column);
        lamps[column] = GetChoiceLamp(session, list);
        lamps.ShowCueList(list, 12 + column, 24 + column);
        lamps[36 + column] = OnIf(list != nullptr && list->IsOverrideActive());
    }
}

// --- The wing of a hundred buttons ---

void ShowWingFixtures(Lamps& lamps, const SessionClass& session) {
    const Handle buffer = session.state.GetOutputBuffer();
    // Lamp 100 tells that the wing selects fixtures, and one lamp behind it tells the page: page 2
    // lights 103.
    lamps[100] = lamps[101 + session.wingFixturePage] = Lamp::On;
    for (int button = 0; button < 100; ++button) {
        // Fixture numbers count from 1, so button 0 of page 2 is fixture 201.
        const auto number = static_cast<std::uint32_t>(session.wingFixturePage * 100 + button + 1);
        const FixtureClass* const fixture = fixturePool->GetFixture(number);
        if (fixture == nullptr) continue;
        const AttributeClass* const intensity = fixture->GetIntensityAttribute();
        // Blind shows the level in the session's own buffer; otherwise it is the value that was
        // sent. A fixture without intensity counts as 0 there.
        const int level = session.state.IsBlind() ? fixture->GetIntensityLevel(buffer)
                          : intensity == nullptr  ? 0
                                                  : intensity->sentValue;
        // Being selected hides whether the fixture has a level.
        lamps[button] = fixture->TestSelectFlags(buffer, ValueFlag::Selected) ? Lamp::FastBlink : OnIf(level > 0);
    }
}

void ShowWingLooks(Lamps& lamps, SessionClass& session, int wing) {
    const ButtonWingPage* const page = session.FindButtonWingPage(wing);
    if (page == nullptr) return;
    const int index = session.GetButtonWingPage(wing);
    lamps[102 + 3 * wing] = OnIf(index + 1 < std::ssize(showSettings->paletteLists[static_cast<std::size_t>(wing)]));
    // The first wing has no lamp for the page before; its place would be 100, which
    // ShowWingFixtures uses.
    if (wing > 0) lamps[100 + 3 * wing] = OnIf(index > 0);
    for (int button = 0; button < 25; ++button) {
        // A wing is five lamps wide and the next row begins 20 further on: button 7 of wing 2 is
        // lamp 10 + 2 + 20 = 32.
        lamps[wing * 5 + button % 5 + 20 * (button / 5)] =
            OnIf(FindLookAt(page->lookPage, page->lookOffset + button) != nullptr);
    }
}

void BuildWingPanelImage(Lamps& lamps, SessionClass& session) {
    if (session.isWingSelecting) return ShowWingFixtures(lamps, session);
    for (int wing = 0; wing < std::ssize(showSettings->paletteLists); ++wing) ShowWingLooks(lamps, session, wing);
}
}  // namespace

LampImage BuildPanelImage(SessionClass& session, PanelType type, int panelId) {
    using enum PanelType;
    Lamps lamps;
    if (!engineReady) return lamps.image;
    if (type == Programming) BuildProgrammingPanelImage(lamps, session, 1);
    if (type == ProgrammingWithTwoMasters) BuildProgrammingPanelImage(lamps, session, 2);
    if (type == Looks) BuildLookPanelImage(lamps);
    // An id of 6 gives wing 2.
    if (type == LookWing) BuildLookWingImage(lamps, panelId & 3);
    if (type == Playback) BuildPlaybackPanelImage(lamps, session);
    if (type == ButtonWing) BuildWingPanelImage(lamps, session);
    return lamps.image;
}

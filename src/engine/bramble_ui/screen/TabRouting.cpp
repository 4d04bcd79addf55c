// Who gets a key, an encoder, a fader or a side button.

#include "bramble_ui/facade/EngineInterface.h"
#include "bramble_ui/frame/ConsoleDisplay.h"
#include "bramble_ui/frame/PanelInterfaces.h"
#include "bramble_ui/frame/TabButtonControl.h"
#include "bramble_ui/frame/strips/ToolStripStack.h"
#include "bramble_ui/prompts/Prompt.h"
#include "bramble_ui/screen/SideButtons.h"
#include "bramble_ui/screen/TabPanel.h"
#include "bramble_ui/widgets/UiTheme.h"
#include "core/EngineState.h"
#include "core/Level.h"

/// The receiver on the tabs Select, Control, Record and Play.
struct Route {
    using ByTab = std::array<std::optional<PanelId>, tabCount>;
    // Indexed by the Tab's number, in the order Select, Control, Record, Play. An empty entry
    // stands for whatever panel is shown at the moment.
    ByTab usually;
    ByTab whileSlidersRunMemories;
    // The question that picks between the two rows. A route that names none asks
    // areMemoriesOnConsole; the Hold key brings its own, so it can differ from the faders and bump
    // keys.
    bool (PlaybackStateClass::*isForMemories)() const = &PlaybackStateClass::areMemoriesOnConsole;
};

namespace {
// Deliberately empty: receiver() replaces it with shownPanelId() when the key arrives, so these
// entries follow the screen while the named ones stay fixed.
constexpr std::optional<PanelId> shown;
constexpr PanelId grid = PanelId::FixtureGrid, scenes = PanelId::Scenes, playback = PanelId::MixedPlayback;

// clang-format off
constexpr Route goAndBackKeys{{playback, playback, shown,  playback}, {playback, playback, shown,  playback}};
// On Select, for instance, a bump key goes to the shown panel, but to the playback panel once
// memories are on the console. On Record it stays with the shown panel in both cases, because
// there it records.
constexpr Route bumpKeys     {{shown,    shown,    shown,  playback}, {playback, playback, shown,  playback}};
constexpr Route holdKey      {{grid,     grid,     shown,  scenes},   {scenes,   scenes,   scenes, scenes},
                              &PlaybackStateClass::isHoldKeyForMemories};
constexpr Route memoryFaders {{shown,    grid,     scenes, scenes},   {scenes,   scenes,   scenes, scenes}};
// clang-format on

// The places of the Record tab's sub-items.
constexpr int recordMemory = 0, recordCue = 1;

// Makes a test for one key out of its code, with the same signature as the tests for whole groups,
// so that both fit into the table in buttonDown().
template <ConsoleKeyCode code>
constexpr bool is(int key) {
    return key == code;
}

/// The masters move in whole percent.
double masterLevel(int faderValue) { return faderValue / (fullLevel / 100) / 100.0; }
}  // namespace

// Asks the route's question anew at each call, so the answer for a key's release may differ from
// that for its press. That is why bump keys remember their receiver in bumpReceivers_.
BasePanel* TabPanel::receiver(const Route& route) const {
    const bool isForMemories = (playbackState().*route.isForMemories)();
    const Route::ByTab& receivers = isForMemories ? route.whileSlidersRunMemories : route.usually;
    return panel(receivers[static_cast<int>(tab_)].value_or(shownPanelId()));
}

// A key passes several gates in turn: typed question, dark Edit key, Shift state, pop-up, covered
// Record tab. What gets through goes to the tool strips and then to exactly one action. Moving a
// gate changes which keys have side effects before they are dropped.
void TabPanel::buttonDown(QVariant value) {
    using Action = std::pair<bool (*)(int), void (TabPanel::*)(ConsoleKeyCode)>;
    // The first row whose test accepts the key wins, so a single key must stand before any group
    // that would also take it.
    static constexpr Action actions[] = {
        {is<ConsoleKey::dbo>, &TabPanel::pressDbo},         {is<ConsoleKey::blackout>, &TabPanel::pressBlackout},
        {is<ConsoleKey::power>, &TabPanel::pressPower},     {is<ConsoleKey::record>, &TabPanel::pressRecord},
        {is<ConsoleKey::release>, &TabPanel::pressRelease}, {is<ConsoleKey::help>, &TabPanel::pressHelp},
        {is<ConsoleKey::hold>, &TabPanel::pressHold},       {ConsoleKey::IsFamily, &TabPanel::pressFamily},
        {ConsoleKey::IsBump, &TabPanel::pressBump},         {ConsoleKey::IsGoOrBack, &TabPanel::pressGoOrBack},
    };
    const ConsoleKeyCode key = value.toInt();
    // Whoever plays leaves a typed question alone. On the Record tab the same keys record.
    const bool isForItems = ConsoleKey::IsBump(key) || ConsoleKey::IsGoOrBack(key);
    const bool plays = ConsoleKey::IsForPlaying(key) && !(isForItems && tab_ == Tab::Record);
    // A dark Edit key also withdraws the question, since this comes before the test for it. Shift
    // doesn't, as it only modifies other keys.
    if (!plays && !ConsoleKey::IsShift(key)) ProgrammerApi::withdrawTypedQuestion();
    if (isEditKeyOff(key)) return;
    // With the second Shift key this may change the tab, so tab_ below can already be the new one.
    noteShiftKey(key, true);
    if (BasePanel* const popup = popups_.top()) {
        // Noted before the pop-up hears of it, so that the release finds the same receiver even if
        // the pop-up closes in between.
        if (ConsoleKey::IsBump(key)) bumpReceivers_[key - ConsoleKey::bump1] = popup;
        popup->buttonDown(key);
        // The show goes on behind every pop-up, unless the console is locked. On Record, Go would record a cue unseen.
        if (!ConsoleKey::IsGoOrBack(key) || tab_ == Tab::Record || isLocked()) return;
    }
    // So it would behind a page selector, and a question has its own answers.
    const bool records = key == ConsoleKey::record || isForItems;
    // Something lying over the shown panel counts as much as a question. Only the keys that record
    // are dropped for it; others go on to their action.
    const bool isCovered = shownPanel()->onTop() != shownPanel() || shownPanel()->isAsking();
    if (tab_ == Tab::Record && records && isCovered) return;
    toolStrips_->buttonDown(key);
    const auto action = std::ranges::find_if(actions, [key](const Action& row) { return row.first(key); });
    (this->*(action != std::end(actions) ? action->second : &TabPanel::handToShownPanel))(key);
}

// Follows the order of buttonDown(), but a bump key's release goes first to whoever got the press.
// Taking the receiver out of bumpReceivers_ also clears its place for the next press.
void TabPanel::buttonUp(QVariant value) {
    const ConsoleKeyCode key = value.toInt();
    if (isEditKeyOff(key)) return;
    noteShiftKey(key, false);
    BasePanel* const popup = popups_.top();
    // Whoever has turned a memory on must hear that its key is let go, whatever has come on screen since.
    BasePanel* const pressed =
        ConsoleKey::IsBump(key) ? std::exchange(bumpReceivers_[key - ConsoleKey::bump1], {}) : nullptr;
    // A pop-up that got the press itself is left to the next line, or it would hear the release
    // twice.
    if (pressed != nullptr && pressed != popup) pressed->buttonUp(key);
    if (popup != nullptr) return popup->buttonUp(key);
    if (pressed != nullptr) return;
    // Reached when no press was noted, as when the covered Record tab dropped it. The route then
    // decides by the present tab and state.
    if (ConsoleKey::IsBump(key)) return receiver(bumpKeys)->buttonUp(key);
    (ConsoleKey::IsGoOrBack(key) ? receiver(goAndBackKeys) : shownPanel())->buttonUp(key);
}

/// A dark Edit key does nothing; pop-ups take it for their OK.
bool TabPanel::isEditKeyOff(ConsoleKeyCode key) const {
    // Every other key passes, and so does Edit while a pop-up is open.
    if (key != ConsoleKey::edit || !popups_.isEmpty()) return false;
    // A panel on top that is no EditablePanel has no Edit colour to go by, so the key counts as
    // lit.
    const auto* const editor = onTopAs<EditablePanel>();
    return editor != nullptr && editor->editKeyColor() == theme().keyIdleColor;
}

/// Both Shift keys together go back to the tab before.
void TabPanel::noteShiftKey(ConsoleKeyCode key, bool isDown) {
    if (!ConsoleKey::IsShift(key)) return;
    // Kept up to date behind a pop-up too, where the change of tab is held back; otherwise a Shift
    // key released there would still count as down afterwards.
    isShiftDown_[key == ConsoleKey::leftShift ? 0 : 1] = isDown;
    if (isShiftDown_[0] && isShiftDown_[1] && popups_.isEmpty()) setCurrentTab(previousTab_);
}

// Edit and the encoder keys work the form that may lie over the shown panel. The rest go to the
// panel itself, even when it is covered.
void TabPanel::handToShownPanel(ConsoleKeyCode key) {
    const bool worksForm = key == ConsoleKey::edit || ConsoleKey::IsEncoder(key);
    (worksForm ? shownPanel()->onTop() : shownPanel())->buttonDown(key);
}

void TabPanel::pressDbo(ConsoleKeyCode key) {
    OutputApi::setGrandMasterBlackout(!OutputApi::isGrandMasterBlackout());
    handToShownPanel(key);
}

void TabPanel::pressBlackout(ConsoleKeyCode key) {
    OutputApi::setFaderMasterBlackout(!OutputApi::isFaderMasterBlackout());
    handToShownPanel(key);
}

void TabPanel::pressPower(ConsoleKeyCode key) {
    shownPanel()->deactivate();
    // With editionFlag set, Power opens Setup, and only Shift and Power together reach the power
    // panel. Without it the power panel comes either way. Further presses go to the pop-up and
    // don't come here.
    showPopup(panel(editionFlag && !consoleDisplay->shiftState() ? PanelId::Setup : PanelId::Power));
    handToShownPanel(key);
}

// The order of the tests matters: on the Record tab the key belongs to the panel, and blind mode
// is asked about before Shift, so Shift and Record in blind mode doesn't open the update selector.
void TabPanel::pressRecord(ConsoleKeyCode key) {
    if (tab_ == Tab::Record) return handToShownPanel(key);
    if (ProgrammerApi::isBlindMode()) return ProgrammerApi::requestBlindExit(true);
    if (consoleDisplay->shiftState()) return showPopup(panel(PanelId::UpdateSelector));
    setCurrentTab(Tab::Record);
}

void TabPanel::pressFamily(ConsoleKeyCode key) {
    // The family keys follow one another from intensity on, so the difference is the family's
    // number: 0 for intensity, 1 for the key after it.
    const int family = key - ConsoleKey::intensity;
    if (SelectionApi::selectedFixtureCount() == 0 || !SelectionApi::hasActiveAttributes(family)) return;
    handToShownPanel(key);
    consoleDisplay->encoderFamily = family;
    if (tab_ != Tab::Control) setCurrentTab(Tab::Control);
    // Comes after the change of tab, because a sub-item's number counts within its tab.
    tabStrip_->setCurrentSubItem(family);
}

void TabPanel::pressRelease(ConsoleKeyCode key) {
    if (tab_ == Tab::Record || tab_ == Tab::Play) return handToShownPanel(key);
    ProgrammerApi::release();
}

void TabPanel::pressHelp(ConsoleKeyCode) { consoleDisplay->shiftState() ? hideHints() : showNextHint(); }

void TabPanel::pressBump(ConsoleKeyCode key) {
    // Must come before the receiver is looked up: on Record the route names the shown panel, and
    // the sub-item decides which one that is.
    if (tab_ == Tab::Record) tabStrip_->setCurrentSubItem(recordMemory);
    // A memory fader panel that is being edited keeps the bump keys, whatever the route says.
    const auto* const editor = shownAs<MemoryFaderPanel>();
    BasePanel* const target = editor != nullptr && editor->isEditing() ? shownPanel() : receiver(bumpKeys);
    bumpReceivers_[key - ConsoleKey::bump1] = target;
    target->buttonDown(key);
}

void TabPanel::pressGoOrBack(ConsoleKeyCode key) {
    if (tab_ == Tab::Record) tabStrip_->setCurrentSubItem(recordCue);
    receiver(goAndBackKeys)->buttonDown(key);
}

void TabPanel::pressHold(ConsoleKeyCode key) {
    if (consoleDisplay->shiftState()) return showPopup(panel(PanelId::PinFadeTime));
    receiver(holdKey)->buttonDown(key);
}

// Compares the resolved receiver rather than repeating the table, so it stays right when holdKey
// changes.
bool TabPanel::isHoldKeyForLights() const { return receiver(holdKey) == panel(PanelId::FixtureGrid); }

void TabPanel::encoderTick(QVariant encoder, int ticks) {
    if (BasePanel* const popup = popups_.top()) return popup->encoderTick(encoder, ticks);
    // While lights are picked, the encoders go on setting them.
    const bool isPicking = shownPanelId() == PanelId::FixtureGrid;
    // The picking grid sets no values itself, so the ticks go to the panel that the Control tab
    // holds, though another tab may be in front.
    BasePanel* const worked = isPicking ? panel(shown_[static_cast<int>(Tab::Control)]) : shownPanel();
    worked->onTop()->encoderTick(encoder, ticks);
}

void TabPanel::sliderValue(QVariant fader, int value) {
    const ConsoleFaderId id = fader.toInt();
    if (BasePanel* const popup = popups_.top()) {
        // Only the fader's number is kept, and once however often it moves; followWaitingFaders()
        // reads where it stands in the end. Until then the output keeps its old level.
        if (!ConsoleFader::IsMemory(id)) waitingFaders_.insert(id);
        return popup->sliderValue(fader, value);
    }
    moveMaster(id, value, 0);
    BasePanel* target = shownPanel();
    // The grand master sets the output in moveMaster() and is then reported to the memory faders'
    // receiver, so that this can follow it. The playback faders go to the playback panel on any
    // tab.
    if (ConsoleFader::IsMemory(id) || id == ConsoleFader::grandMaster) target = receiver(memoryFaders);
    if (id == ConsoleFader::leftPlayback || id == ConsoleFader::rightPlayback) target = panel(playback);
    target->sliderValue(fader, value);
}

// Does nothing while editionFlag is set, nor for faders other than these two, so callers may pass
// any fader.
void TabPanel::moveMaster(ConsoleFaderId id, int value, int fadeMs) {
    if (editionFlag) return;
    if (id == ConsoleFader::grandMaster) OutputApi::setGrandMaster(masterLevel(value), fadeMs);
    if (id == ConsoleFader::memoryMaster) OutputApi::setFaderMaster(masterLevel(value), fadeMs);
}

void TabPanel::followWaitingFaders() {
    constexpr int fadeMs = 1000;
    // The set is emptied before the loop, so each fader is followed once. The fade of a second
    // spares the stage a jump from the old level to the new.
    for (const ConsoleFaderId id : std::exchange(waitingFaders_, {})) {
        const int value = consoleDisplay->faderValue(id);  // a drawn one may have followed its master since
        moveMaster(id, value, fadeMs);
        const bool isRight = id == ConsoleFader::rightPlayback;
        if (!isRight && id != ConsoleFader::leftPlayback) continue;
        // The playlist's master takes the raw fader value and seconds, where moveMaster() takes
        // milliseconds: 1000 becomes 1.0.
        PlaylistApi::setPlaylistMaster(playbackState().playlistIndex(isRight), value, fadeMs / 1000.0);
    }
}

void TabPanel::viewButtonDown(const QVariant& value) {
    // The button is told by the first character of the text, which must not be empty. Buttons that
    // the shown panel can't serve do nothing.
    switch (value.toString().front().unicode()) {
        case SideButtons::zoomIn:
            if (auto* const zoom = shownAs<ZoomablePanel>()) zoom->zoomIn(1);
            break;
        case SideButtons::zoomOut:
            if (auto* const zoom = shownAs<ZoomablePanel>()) zoom->zoomOut(1);
            break;
        case SideButtons::aerial:
            if (auto* const overview = shownAs<AerialViewPanel>()) overview->showAerialView();
            break;
        case SideButtons::info:
            if (auto* const report = shownAs<InfoPanel>()) report->showInfo();
            break;
        case SideButtons::next:
            return step(true);
        case SideButtons::previous:
            return step(false);
        case SideButtons::filter:
            return displayFilterSelector();
        case SideButtons::selection:
            return ProgrammerApi::release();
    }
}

// Asks the panel shown at the release, which need not be the one that got the press.
void TabPanel::viewButtonUp(const QVariant& value) {
    const char16_t button = value.toString().front().unicode();
    auto* const overview = shownAs<AerialViewPanel>();
    if (button == SideButtons::aerial && overview != nullptr) overview->hideAerialView();
    auto* const report = shownAs<InfoPanel>();
    if (button == SideButtons::info && report != nullptr) report->hideInfo();
}

bool TabPanel::stepsThroughLights() const {
    const PanelId id = shownPanelId();
    return id == PanelId::GlobalsTool || id == PanelId::FixtureTypeTool ||
           (tab_ == Tab::Control && id != PanelId::PalettePage);
}

// Shift turns the page buttons into fixture steps everywhere. Otherwise the panel on top turns its
// pages, and at either end nothing happens.
void TabPanel::step(bool isForward) {
    if (consoleDisplay->shiftState() || stepsThroughLights()) {
        return isForward ? SelectionApi::selectNextFixture() : SelectionApi::selectPreviousFixture();
    }
    auto* const pages = onTopAs<PageablePanel>();
    if (pages == nullptr) return;
    if (isForward && pages->canPageForward()) pages->pageForward(1);
    if (!isForward && pages->canPageBack()) pages->pageBack(1);
}

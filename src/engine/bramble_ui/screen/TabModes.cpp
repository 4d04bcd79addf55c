// The tab panel's tabs, sub-items and tools, and its tick.

#include "bramble_ui/facade/EngineInterface.h"
#include "bramble_ui/facade/FixtureApi.h"
#include "bramble_ui/frame/ConsoleDisplay.h"
#include "bramble_ui/frame/KeyLights.h"
#include "bramble_ui/frame/PanelInterfaces.h"
#include "bramble_ui/frame/TabButtonControl.h"
#include "bramble_ui/frame/strips/ToolStripStack.h"
#include "bramble_ui/screen/SideButtons.h"
#include "bramble_ui/screen/TabPanel.h"
#include "bramble_ui/screen/TabTables.h"

namespace {
// An id that fixtureTypeApplied() looks for in whatever strip is current, so it has to agree with
// the id of that tool there.
constexpr int dmxAddressTool = 2;
}

// Only moves the strip. The panels and tab_ change in tabChanged(), which hangs on the strip's
// signal, so a tap and a call from code take the same path. Before buildFooter() there is no strip
// and the call does nothing.
void TabPanel::setCurrentTab(Tab tab) {
    if (tabStrip_ != nullptr) tabStrip_->setCurrentIndex(static_cast<int>(tab));
}

void TabPanel::logTab(Tab tab) const { engineLog.Write(tabRow(tab).legend.shownName() + " Mode ", LogCode::TabBar); }

// A signal for the tab that is already current is logged and goes no further, so its panel is not
// activated again. leaveTab() has to run first: it finds the panel to hide through tab_, which
// enterTab() overwrites.
void TabPanel::tabChanged(int index) {
    const auto tab = static_cast<Tab>(index);
    logTab(tab);
    if (tab == tab_) return;
    leaveTab(tab);
    enterTab(tab);
}

// Going from Control to Record sets both previousTab_ and tabBeforeRecord_ to Control. Going on
// from Record to Play changes neither, and the record panel drops its state instead.
void TabPanel::leaveTab(Tab next) {
    if (next == Tab::Record) tabBeforeRecord_ = tab_;
    if (tab_ != Tab::Record) {
        previousTab_ = tab_;
    } else if (auto* const recorder = shownAs<RecordPanel>()) {
        recorder->resetRecordState();
    }
    hideShownPanel();
}

void TabPanel::enterTab(Tab tab) {
    const TabRow& row = tabRow(tab);
    const int index = static_cast<int>(tab);
    engineLog.Write(row.logText, row.logCode);
    // From here on shownPanelId(), showPanel() and hidesMemoryFaders() speak of the new tab,
    // because they go by tab_.
    tab_ = tab;
    setHintRootId(index);
    changeHintControlMode(index);
    toolStrips_->showToolStrip(toolStripKey(tab, subItems_[index]));
    showPanel(shownPanelId());
    consoleDisplay->mainSceneStateChanged(row.displayState);
    if (hidesMemoryFaders()) panel(PanelId::Scenes)->activate({});
    // The family that this tab showed last may be none of the lights that are selected by now.
    if (tab == Tab::Control && subItems_[index] != consoleDisplay->encoderFamily) {
        tabStrip_->setCurrentSubItem(consoleDisplay->encoderFamily);
    }
}

void TabPanel::hideShownPanel() {
    shownPanel()->deactivate();
    shownPanel()->setPanelVisible(false);
}

// Notes the panel under the current tab, so that the tab comes back to it later. To replace a
// visible panel, call hideShownPanel() first, while shown_ still names the old one.
void TabPanel::showPanel(PanelId id) {
    shown_[static_cast<int>(tab_)] = id;
    panel(id)->activate({});
    panel(id)->setPanelVisible(true);
}

bool TabPanel::hidesMemoryFaders() const {
    return tab_ == Tab::Play && shownPanelId() != PanelId::Scenes && shownPanelId() != PanelId::MixedPlayback;
}

void TabPanel::subItemClicked(int, const QVariant& id) {
    const std::vector<SubItemRow> rows = subItemRows();
    // The search goes by tab and id together, and the tab is tab_, not the unnamed first argument.
    const auto row = std::ranges::find(rows, toolStripKey(tab_, id.toInt()), &SubItemRow::stripKey);
    if (row == rows.end()) return;
    engineLog.Write(tabRow(tab_).legend.shownName() + " Mode, " + row->legend.shownName() + " Button", LogCode::TabBar);
    subItems_[static_cast<int>(tab_)] = row->id;
    toolStrips_->showToolStrip(row->stripKey());
    // On Control a sub-item picks a family for the encoders and not a panel, so the shown panel
    // stays.
    if (tab_ == Tab::Control) return familyChosen(row->id);

    hideShownPanel();
    showPanel(row->panel.value_or(PanelId::FixtureGrid));
    // The light settings put their tool in the grid's place, if there is a light to set.
    if (tab_ == Tab::Select) toolStrips_->refreshActiveToolStrip();
    auto* const faders = panelAs<MemoryFaderPanel>(PanelId::Scenes);
    // Asked only after showPanel(), since the answer depends on the panel that is shown by now.
    if (faders != nullptr && hidesMemoryFaders()) faders->syncFaderHandles();
}

// Panels that follow the family hear of it while hidden too, so they are not behind when they are
// shown. Empty slots of panels_ do no harm here, as dynamic_cast turns null into null.
void TabPanel::familyChosen(int family) {
    consoleDisplay->encoderFamily = family;
    for (BasePanel* each : panels_) {
        if (auto* const follower = dynamic_cast<FamilyPanel*>(each)) follower->setFamily(family);
    }
    lightFamilyKeys();
    if (shownPanelId() != PanelId::SplitEncoderView) return;
    if (auto* const view = shownAs<AttributePanel>()) view->activeAttributesChanged();
    shownPanel()->activate(family);
}

// A tool of kind SendCode hands its parameter to the shown panel as a key code. Other tools name a
// panel, which takes the place of the shown one and gets the parameter as its argument.
void TabPanel::toolStripToolActivated(const QVariant& stripId, const QVariant& toolId) {
    ToolStrip* const strip = toolStrips_->findToolStrip(stripId);
    const ToolStripTool* const tool = strip != nullptr ? strip->findTool(toolId) : nullptr;
    if (tool == nullptr) return;
    engineLog.Write("Active Tool " + strip->title() + ", " + tool->label, LogCode::Input);
    const int parameter = tool->parameter;
    if (tool->kind == ToolStripTool::Kind::SendCode) return handToShownPanel(parameter);
    const auto place = std::ranges::find(panels_, tool->panel);
    // The null check is needed besides the search: a null panel would match the first empty slot
    // of panels_ and pass as found.
    if (tool->panel == nullptr || place == panels_.end()) return;

    BasePanel* const chosen = *place;
    if (chosen != shownPanel()) {
        hideShownPanel();
        // makePanels() stores each panel at its id, so the distance from the start is the PanelId:
        // the fourth slot gives 3.
        shown_[static_cast<int>(tab_)] = static_cast<PanelId>(place - panels_.begin());
        chosen->setPanelVisible(true);
        chosen->activate(parameter);
    }
    // Runs as well when the panel was shown already, so two tools of one editor differ only in the
    // mode they set.
    if (auto* const editor = dynamic_cast<GraphicalEditorControl*>(chosen)) editor->setMode(parameter);
    if (auto* const view = dynamic_cast<AttributePanel*>(chosen)) view->activeAttributesChanged();
    ProgrammerApi::setEncoderPageOverride(false);
}

/// The encoders go to intensity when the selected lights have nothing of the family that they turned.
void TabPanel::leaveLostFamily() {
    const bool isLost = !SelectionApi::hasActiveAttributes(consoleDisplay->encoderFamily);
    // When intensity is missing too, the family stays as it is. That also covers the case where
    // intensity itself is the one lost.
    if (!isLost || !SelectionApi::hasActiveAttributes(Family::intensity)) return;
    tab_ == Tab::Control ? buttonDown(ConsoleKey::intensity) : familyChosen(Family::intensity);
}

// Serves a change of selection as well as of attributes. The sub-items are enabled before
// leaveLostFamily(), so the strip already offers intensity when that falls back to it.
void TabPanel::activeAttributesChanged() {
    if (auto* const view = panelAs<AttributePanel>(PanelId::SplitEncoderView)) view->activeAttributesChanged();
    for (int family = 0; family < ConsoleKey::familyCount; ++family) {
        tabStrip_->setSubItemEnabled(static_cast<int>(Tab::Control), family, SelectionApi::hasActiveAttributes(family));
    }
    lightFamilyKeys();
    leaveLostFamily();
    toolStrips_->refreshActiveToolStrip();
    ProgrammerApi::setEncoderPageOverride(false);
}

void TabPanel::patchAppliedOrCancelled() {
    setCurrentTab(Tab::Select);
    tabStrip_->setCurrentSubItem(0);
}

void TabPanel::fixtureTypeApplied() {
    if (ToolStrip* const strip = toolStrips_->currentToolStrip()) strip->selectTool(dmxAddressTool);
}

void TabPanel::recordDoneOrCancelled() { setCurrentTab(tabBeforeRecord_); }

// An open pop-up takes the whole tick. Until it closes, the side buttons, lamps and strips are not
// refreshed from here.
void TabPanel::timerInterrupt() {
    if (BasePanel* const popup = popups_.top()) return popup->timerInterrupt();
    // The shown panel may have another one on top of it. That one then gets the tick, and the
    // covered panel gets timerWhileCovered() instead.
    BasePanel* const onTop = shownPanel()->onTop();
    if (onTop != shownPanel()) shownPanel()->timerWhileCovered();
    onTop->timerInterrupt();
    sideButtons_->follow(*shownPanel(), stepsThroughLights() || (tab_ == Tab::Select && consoleDisplay->shiftState()));
    lightEditKey();
    const int selected = SelectionApi::selectedFixtureCount();
    sideButtons_->showSelection(selected,
                                selected == 1 ? FixtureApi::fixtureNumber(SelectionApi::selectedFixtureIndex(0)) : 0,
                                ProgrammerApi::hasProgrammerValues(false));
    if (tab_ != Tab::Record) lightReleaseKey();
    toolStrips_->timerInterrupt();
    tabStrip_->timerInterrupt();
    const bool fadersRunMemories = playbackState().areMemoriesOnConsole() && tab_ != Tab::Record;
    // With Select open and memories on the console, the Scenes panel ticks in the background; with
    // Record open it does not. The last condition spares it a second turn when it is the shown
    // panel.
    if ((hidesMemoryFaders() || fadersRunMemories) && shownPanelId() != PanelId::Scenes) {
        panel(PanelId::Scenes)->timerInterrupt();
    }
    lightBlackoutKeys();
    // Has to follow lightReleaseKey(), because in blind mode it turns the Release lamp red over
    // whatever was set there.
    if (tab_ != Tab::Record) lightPlaybackKeys();
    // Only blind mode without preview shuts the Play tab.
    tabStrip_->setTabEnabled(static_cast<int>(Tab::Play), !ProgrammerApi::isBlindMode() || ProgrammerApi::isPreview());
}

void TabPanel::lightFamilyKeys() {
    for (int family = 0; family < ConsoleKey::familyCount; ++family) {
        const bool isOffered = SelectionApi::hasActiveAttributes(family);
        // The family keys have consecutive codes, so family 2 lights the key intensity + 2. A
        // family that is not offered goes idle and does not wink, even while the encoders are
        // still set to it.
        consoleDisplay->setKeyLight(ConsoleKey::intensity + family,
                                    isOffered ? theme().familyColors[family] : theme().keyIdleColor,
                                    isOffered && family == consoleDisplay->encoderFamily ? Blink::wink : Blink::steady);
    }
}

void TabPanel::lightEditKey() {
    const auto* const editor = onTopAs<EditablePanel>();
    consoleDisplay->setKeyLight(ConsoleKey::edit, editor != nullptr ? editor->editKeyColor() : theme().keyIdleColor,
                                editor != nullptr ? editor->editKeyBlinkPattern() : Blink::steady);
}

void TabPanel::lightReleaseKey() {
    const auto* const editor = onTopAs<EditablePanel>();
    // Unless the panel on top can be cancelled by Release, the engine decides about this lamp.
    if (editor == nullptr || !editor->cancelsByRelease()) return ProgrammerApi::updateRecordKeyLed();
    consoleDisplay->setKeyLight(ConsoleKey::release, theme().ledOrange, Blink::even);
}

void TabPanel::lightPlaybackKeys() {
    const PlaybackStateClass& playback = playbackState();
    for (const bool right : {false, true}) {
        lightGoAndBackKeys(right, PlaylistApi::playlistRunState(playback.playlistIndex(right)));
    }
    const bool isBlind = ProgrammerApi::isBlindMode();
    if (isBlind) {
        consoleDisplay->setKeyLight(ConsoleKey::release, theme().ledRed, Blink::even);
        consoleDisplay->setKeyLight(ConsoleKey::record, theme().ledRed,
                                    ProgrammerApi::isProgrammerModified() ? Blink::even : Blink::steady);
    }
    if (!footerButtons_) return;
    footerButtons_->showPinned(isHoldKeyForLights() ? ProgrammerApi::isPinned() && !isBlind : playback.memoryPin());
}

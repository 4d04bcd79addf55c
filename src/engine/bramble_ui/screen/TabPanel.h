#pragma once

#include <QTimer>
#include <memory>
#include <set>

#include "bramble_ui/frame/PanelHost.h"
#include "bramble_ui/screen/PopupStack.h"
#include "core/ConsoleControls.h"

class FooterButtons;
class GraphicsItemBubbleHelpOverlay;
class Prompt;
class SideButtons;
class TabButtonControl;
class ToolStrip;
class ToolStripStack;
struct Route;
struct SubItemRow;

/// The root of the touch screen. It makes every panel, pop-up and tool strip once, shows for each of the four tabs the
/// panel that its sub-item and tool call for, and decides who gets a key, an encoder or a fader. Every 100 ms it lets
/// the top pop-up or the shown panel refresh itself, and keeps the side buttons and the keys' lamps in step.
///
/// TabPanel.cpp builds it, TabModes.cpp changes tabs and tools, TabRouting.cpp routes, TabPopups.cpp keeps the pop-ups,
/// and TabTables.cpp says what the tabs consist of.
class TabPanel : public PanelHost {
    Q_OBJECT

  public:
    /// Where `panels` has no row, the main region stays empty and a pop-up does not open.
    TabPanel(const PanelRows& panels, const QRectF& rect);
    ~TabPanel() override;

    void build() override;

    BasePanel* panel(PanelId id) const override { return panels_[static_cast<int>(id)]; }
    Tab currentTab() const { return tab_; }
    /// What the current tab shows.
    PanelId shownPanelId() const { return shown_[static_cast<int>(tab_)]; }
    BasePanel* topPopup() const override { return popups_.top(); }
    TabButtonControl* tabStrip() const { return tabStrip_; }
    ToolStripStack* toolStrips() const { return toolStrips_; }

    void buttonDown(QVariant value) override;
    void buttonUp(QVariant value) override;
    void encoderTick(QVariant encoder, int ticks) override;
    void sliderValue(QVariant fader, int value) override;
    void timerInterrupt() override;

    void setCurrentTab(Tab tab);
    void patchAppliedOrCancelled() override;
    void fixtureTypeApplied() override;
    void recordDoneOrCancelled() override;
    void blindModeEntered() override { setCurrentTab(Tab::Select); }

    void showPopup(BasePanel* popup) override;
    void closePopup(BasePanel* popup) override;
    bool isPopupOpen(const BasePanel* popup) const override { return popups_.contains(popup); }
    void closeTopPopup() { closePopup(popups_.top()); }
    void closePopupAndAbove(BasePanel* popup) override;
    void displaySetup() override { showPopup(panel(PanelId::Setup)); }
    void displayLockPanel() override;
    void dismissLockPanel(const QVariant& value) override;
    void displayRoomCombinePanel() override { showPopup(panel(PanelId::RoomCombine)); }
    void displayHelp() override;
    void releaseConfirmed() override;
    void fenceAndFilterSelected(qint32 fenceRoomHandle, int filterIndex, bool filterFenced) override;

  protected:
    void hideHintOverlay() override;
    void showHintOverlay(const QString& imagePath) override;

  private:
    // --- Building ---
    void makePanels();
    void buildFooter();
    void addSubItem(const SubItemRow& row);
    ToolStrip* makeToolStrip(const SubItemRow& row);
    ToolStrip* makeFamilyStrip(const SubItemRow& row);
    void buildHintItems();
    void connectEngine();

    // --- Tabs and tools ---
    BasePanel* shownPanel() const { return panel(shownPanelId()); }
    template <class Interface>
    Interface* shownAs() const {
        return dynamic_cast<Interface*>(shownPanel());
    }
    template <class Interface>
    Interface* onTopAs() const {
        return dynamic_cast<Interface*>(shownPanel()->onTop());
    }
    void tabChanged(int index);
    void logTab(Tab tab) const;
    void leaveTab(Tab next);
    void enterTab(Tab tab);
    void subItemClicked(int tab, const QVariant& id);
    void familyChosen(int family);
    void leaveLostFamily();
    void toolStripToolActivated(const QVariant& stripId, const QVariant& toolId);
    void hideShownPanel();
    void showPanel(PanelId id);
    void activeAttributesChanged();
    /// On the Play tab the memory faders go on working behind a panel that does not show them.
    bool hidesMemoryFaders() const;
    void lightFamilyKeys();
    void lightPlaybackKeys();
    void lightEditKey();
    void lightReleaseKey();

    // --- Routing ---
    BasePanel* receiver(const Route& route) const;
    bool isEditKeyOff(ConsoleKeyCode key) const;
    /// The Hold key pins the lights here, and not the memories.
    bool isHoldKeyForLights() const;
    void noteShiftKey(ConsoleKeyCode key, bool isDown);
    void handToShownPanel(ConsoleKeyCode key);
    void pressDbo(ConsoleKeyCode key);
    void pressBlackout(ConsoleKeyCode key);
    void pressPower(ConsoleKeyCode key);
    void pressRecord(ConsoleKeyCode key);
    void pressFamily(ConsoleKeyCode key);
    void pressRelease(ConsoleKeyCode key);
    void pressHelp(ConsoleKeyCode key);
    void pressBump(ConsoleKeyCode key);
    void pressGoOrBack(ConsoleKeyCode key);
    void pressHold(ConsoleKeyCode key);
    void moveMaster(ConsoleFaderId id, int value, int fadeMs);
    /// When the last pop-up closes, the masters and playlists fade to where their faders were left.
    void followWaitingFaders();
    void viewButtonDown(const QVariant& value);
    void viewButtonUp(const QVariant& value);
    /// The shown panel works on the selected lights, so that the paging buttons step from light to light.
    bool stepsThroughLights() const;
    void step(bool isForward);

    // --- Pop-ups ---
    void displayGroupSelector(int groupType);
    void displayFilterSelector();

    const PanelRows rows_;
    std::array<BasePanel*, panelIdCount> panels_{};
    PopupStack popups_{*this};
    std::unique_ptr<Prompt> prompt_;
    std::unique_ptr<SideButtons> sideButtons_;
    std::unique_ptr<FooterButtons> footerButtons_;  ///< in the compact editions
    TabButtonControl* tabStrip_ = nullptr;
    ToolStripStack* toolStrips_ = nullptr;
    GraphicsItemBubbleHelpOverlay* hintOverlay_ = nullptr;
    std::array<QGraphicsItem*, 2> hintButtons_{};
    QTimer timer_;

    Tab tab_ = Tab::Select;
    bool isPreview_ = false;  ///< somebody who types edits blind; this screen stays with whoever plays
    Tab previousTab_ = Tab::Select;  ///< the last one left that was not Record
    Tab tabBeforeRecord_ = Tab::Select;
    std::array<PanelId, tabCount> shown_{};
    std::array<int, tabCount> subItems_{};
    std::array<bool, 2> isShiftDown_{};
    /// Who got the press of each bump key that is held.
    std::array<BasePanel*, ConsoleKey::bumpCount> bumpReceivers_{};
    /// The faders of the masters and playlists that were moved behind pop-ups.
    std::set<ConsoleFaderId> waitingFaders_;
};

#pragma once

#include <vector>

#include "bramble_ui/frame/BasePanel.h"
#include "bramble_ui/frame/PopupHost.h"
#include "bramble_ui/frame/RootPanel.h"

/// The panels of the touch screen, in the order in which they are made.
enum class PanelId {
    // Tools of the Control and Select tabs
    SplitEncoderView,
    FamilyTime,
    RunningEffects,
    PalettePage,
    CustomIntensity,
    Irgb,
    ColorPicker,
    CustomPosition,
    CustomShape,
    ParkHoldHome,
    PatchTool,
    FixtureTypeTool,
    GlobalsTool,
    // Pop-ups
    Setup,
    Calibrate,
    ConfirmRelease,
    GroupSelector,
    FilterSelector,
    UpdateSelector,
    PinFadeTime,
    HardwareTest,
    UserTest,
    Power,
    Lock,
    RoomCombine,
    NetworkDeviceSelector,
    Help,
    // The tabs' own panels
    FixtureGrid,
    RecordMemory,
    RecordCue,
    RecordLibrary,
    RecordGroup,
    Scenes,
    LeftPlaylist,
    RightPlaylist,
    MixedPlayback,
    TimeEvents,
};
inline constexpr int panelIdCount = static_cast<int>(PanelId::TimeEvents) + 1;
constexpr bool isPopup(PanelId id) { return id >= PanelId::Setup && id <= PanelId::Help; }

enum class Tab { Select, Control, Record, Play };
inline constexpr int tabCount = 4;

/// The tab panel as the panels on it see it: their root, and the receiver of the signals with which they end a job or
/// ask for a pop-up. Whatever is asked of a panel that does not exist in this edition does nothing.
class PanelHost : public BasePanel, public RootPanel, public PopupHost {
  public:
    using BasePanel::BasePanel;

    /// Null while it is not made yet.
    virtual BasePanel* panel(PanelId id) const = 0;
    template <class Panel>
    Panel* panelAs(PanelId id) const {
        return dynamic_cast<Panel*>(panel(id));
    }

    /// The lock screen is open, whatever lies above it: its station alone plays the show.
    bool isLocked() const { return isPopupOpen(panel(PanelId::Lock)); }

    /// Back to the first sub-item of the Select tab.
    virtual void patchAppliedOrCancelled() = 0;
    /// On to the tool that gives DMX addresses.
    virtual void fixtureTypeApplied() = 0;
    /// Back to the tab from which Record was entered.
    virtual void recordDoneOrCancelled() = 0;
    /// To the Select tab, where the loaded item is edited.
    virtual void blindModeEntered() = 0;

    /// Null while none is open.
    virtual BasePanel* topPopup() const = 0;
    /// Closes the pop-up and all that was opened above it.
    virtual void closePopupAndAbove(BasePanel* popup) = 0;
    virtual void displaySetup() = 0;
    /// The lock screen takes the place of the top pop-up.
    virtual void displayLockPanel() = 0;
    /// Unlocks when the text is empty.
    virtual void dismissLockPanel(const QVariant& value) = 0;
    virtual void displayRoomCombinePanel() = 0;
    /// Opens the user guide with the desktop's viewer.
    virtual void displayHelp() = 0;
    /// Closes the question and releases everything.
    virtual void releaseConfirmed() = 0;
    /// Closes the filter selector and hands its choice to the panel on screen.
    virtual void fenceAndFilterSelected(qint32 fenceRoomHandle, int filterIndex, bool filterFenced) = 0;
};

/// Where a panel is to be made: the main region, or for a pop-up the whole screen.
struct PanelSite {
    PanelHost* host;  ///< its root panel and its parent panel
    QRectF rect;
    QGraphicsItem* parentItem;

    /// Makes a panel whose constructor takes just these.
    template <class Panel>
    Panel* make() const {
        return new Panel(host, rect, parentItem);
    }
    /// Lets each of these signals of the pop-up close it.
    template <class Panel, class... Signal>
    Panel* closeOn(Panel* popup, Signal... signal) const {
        (QObject::connect(popup, signal, host, [host = host, popup] { host->closePopup(popup); }), ...);
        return popup;
    }
};

/// A row of the tables in which each folder of `panels` offers its panels. `make` constructs and connects; the host
/// then builds the panel and hides it.
struct PanelRow {
    PanelId id;
    BasePanel* (*make)(const PanelSite& site);
};
using PanelRows = std::vector<PanelRow>;

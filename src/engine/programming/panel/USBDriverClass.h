#pragma once

#include <array>
#include <memory>

#include "core/Handle.h"
#include "programming/panel/Lamp.h"

class LookClass;
class SessionClass;

/// The page buttons of the control panels, each with its fader: a window onto the look page that the session has
/// chosen for them. The panels speak through surface keys, from wherever they are.
///
/// No fader makes a level jump. One that doesn't stand at its look's level takes over when it crosses that level, and
/// after a change of page it keeps its old look until it is brought home. Buttons count from 0; those that don't exist
/// do nothing. Guarded by the engine lock; a show is open.
class USBDriverClass {
  public:
    static constexpr int pageButtonCount = 48;
    static constexpr int faderTop = 255;

    /// What the faders of a wing move.
    enum class FaderMode { ButtonPage = 1, FixedPage };
    /// The channels have all rows of faders, or two scenes have one each.
    enum class PageSet { One = 1, Two };

    explicit USBDriverClass(SessionClass& session) : session_(session) {}

    /// The buttons show the first page of a show that has just opened.
    void StartShow();
    /// Gives the buttons the looks that belong there now, as far as their faders allow. Called once a tick.
    void RefreshPageButtons();

    void PressPageButton(int index, bool isPressed);
    void MovePageFader(int index, int position);
    /// For pages that have faders of their own: the look of that place, counted from 0.
    static void MoveFixedPageFader(Handle page, int index, int position);
    Lamp GetPageButtonState(int index) const;

    FaderMode faderMode() const { return faderMode_; }
    PageSet pageSet() const { return pageSet_; }
    /// After both, the faders of the fixed pages count as standing at nothing.
    void SetFaderMode(FaderMode mode);
    void SetPageSet(PageSet set);

    /// The time that the faders of the scenes A and B take, in ms.
    int aRateMs = 0;
    int bRateMs = 0;
    /// A playback button released its list while the Release key was down, which then has nothing left to do.
    bool isReleaseDone = false;

  private:
    struct PageButton {
        Handle look;
        Handle pendingLook;  ///< that belongs there; the same unless the fader is away from home
        Handle heldLook;     ///< that the button was pressed for: letting go reaches it, whatever lies there by then
        int faderPosition = 0;
    };
    static bool IsButton(int index) { return index >= 0 && index < pageButtonCount; }
    static void TakeOver(PageButton& button);
    static void ResetPageFaders();
    LookClass* FindLook(int index) const;

    SessionClass& session_;
    std::array<PageButton, pageButtonCount> buttons_;
    FaderMode faderMode_ = FaderMode::FixedPage;
    PageSet pageSet_ = PageSet::One;
};

/// Null when the program was started without hardware.
inline std::unique_ptr<USBDriverClass> panelDriver;

/// The level of a fader that stands between 0 and its top.
int LevelOfFader(int position);
/// A fader's steps are smoothed over so long.
inline constexpr int faderFadeMs = 200;

/*
 * Turns the buttons and faders of the panels into calls on the panel driver, the look pages and
 * the cue lists. ChooseFaderUse sets the fader mode, which decides what the first row, the wing
 * faders and the page master act on, and the page set, which MoveCrossFader asks for.
 * MoveRateFader only stores two times, and MoveCrossFader uses them for its next fade. Each
 * handler returns Key::None, because its work is done here and nothing is left for the line.
 */
#include <algorithm>

#include "playback/cues/CueListClass.h"
#include "programming/SessionClass.h"
#include "programming/keys/KeyHandlers.h"
#include "programming/keys/SurfaceKeys.h"
#include "programming/line/EnablePredicates.h"
#include "programming/panel/FixedPages.h"
#include "programming/panel/USBDriverClass.h"

// The buttons and faders of the panels that play looks. Without the panels' driver they do nothing.

namespace {
using FaderMode = USBDriverClass::FaderMode;

CmdLineClass& GetLine(const SurfaceKey& key) { return key.session.GetProgrammer().commandLine; }

/// A page button plays its look, or names it to a command that records. One that was held before is let go all the
/// same.
void PressPageButton(const SurfaceKey& key, int index) {
    // A release takes this branch whatever is on the line, so the release of a button whose press
    // typed a look reaches the driver too.
    if (!key.isPress() || !IsRecordingCommandOpen(GetLine(key))) {
        return panelDriver->PressPageButton(index, key.isPress());
    }
    panelDriver->RefreshPageButtons();
    // The index counts from 0 and the looks from 1: with an offset of 20, index 0 names look 21.
    TypeLook(GetLine(key), key.session.panelPage, key.session.panelPageOffset + index + 1);
}

// A handle that finds no page is passed over.
void FadePageMaster(Handle handle, int level, int fadeMs) {
    if (LookPageClass* const page = lookPagePool->Find(handle)) page->FadeMaster(level, fadeMs);
}

/// From no time at the top of the fader to nearly a week at its bottom.
int GetRateMs(int position) {
    // Corner points of a line, with the time interpolated between neighbours. The last one lies at
    // 101, just past the 100 of the fader's bottom, so the bottom gives about 578,759 seconds, or
    // 6.7 days. In milliseconds that still fits an int.
    constexpr struct {
        double way;  ///< from the top, in percent
        double seconds;
    } curve[] = {{0, 0}, {25, 5}, {38.89, 15}, {58.33, 45}, {77.78, 120}, {101, 604800}};
    // Turns the position upside down: faderTop gives 0 and position 0 gives 100.
    const double way = (USBDriverClass::faderTop - double(position)) * 100 / USBDriverClass::faderTop;
    for (std::size_t i = 1; i < std::size(curve); ++i) {
        const auto& from = curve[i - 1];
        const auto& to = curve[i];
        // A point shared by two stretches is taken by the earlier one, and both give the same time
        // there. A way of 12.5 lies halfway along the first stretch and gives 2.5 seconds,
        // returned as 2500.
        if (way < from.way || way > to.way) continue;
        const double seconds = from.seconds + (to.seconds - from.seconds) * (way - from.way) / (to.way - from.way);
        return static_cast<int>(seconds * 1000);
    }
    // Reached when the way lies off the curve, as with a position above faderTop: no fade time
    // then.
    return 0;
}
}  // namespace

// --- Buttons ---

Key PressLookPanelButton(const SurfaceKey& button) {
    // Elements count from 1, so 0 would turn into index -1 below.
    if (panelDriver == nullptr || button.element == 0) return Key::None;
    PressPageButton(button, button.element - 1);
    return Key::None;
}

Key PressFirstRowButton(const SurfaceKey& button) {
    if (panelDriver == nullptr || button.element == 0) return Key::None;
    if (panelDriver->faderMode() == FaderMode::ButtonPage) {
        PressPageButton(button, button.element - 1);
    } else if (LookPageClass* const page = lookPagePool->Find(channelLookPage)) {
        // The number handed over is a thousand times the button's: button 3 asks for 3000. The
        // release is passed on as well, so that the bump can end.
        page->BumpLookByNumber(button.element * 1000, button.isPress());
    }
    return Key::None;
}

Key PressPlaybackButton(const SurfaceKey& button, PlaybackRow row) {
    if (panelDriver == nullptr || button.element < 1 || button.element > playbackCount) return Key::None;
    if (showSettings->console.playbacksAsLookmasters) {
        // The rows follow each other in one run of page buttons. If playbackCount were 10, element
        // 3 in a row of value 2 would give index 2 * 10 + 3 - 1 = 22.
        PressPageButton(button, static_cast<int>(row) * playbackCount + button.element - 1);
    } else if (CueListClass* const list =
                   cueListPool->GetListInGroup(button.session.playbackGroup, button.element - 1)) {
        PlayListByButton(button, row, *list);
    }
    return Key::None;
}

KeyStroke ChooseFaderUse(const KeyPress& press) {
    using PageSet = USBDriverClass::PageSet;
    // The release is swallowed here, so it reaches neither the driver nor the line.
    if (panelDriver == nullptr || !press.isPress) return Key::None;
    if (press.key == Key::FadersOnFixedPage) panelDriver->SetFaderMode(FaderMode::FixedPage);
    if (press.key == Key::FadersOnButtonPage) panelDriver->SetFaderMode(FaderMode::ButtonPage);
    if (press.key == Key::OnePageSet) panelDriver->SetPageSet(PageSet::One);
    if (press.key == Key::TwoPageSets) panelDriver->SetPageSet(PageSet::Two);
    return Key::None;
}

// --- Faders ---

Key MovePageFader(const SurfaceKey& fader) {
    // The driver is tested here because MovePlaybackFader comes in without having looked at it.
    if (panelDriver != nullptr) panelDriver->MovePageFader(fader.element - 1, fader.GetPosition());
    return Key::None;
}

Key MoveWingFader(const SurfaceKey& fader) {
    if (panelDriver == nullptr) return Key::None;
    // In this mode the wing's faders do the same as the page faders; otherwise they move the looks
    // of channelLookPage.
    if (panelDriver->faderMode() == FaderMode::ButtonPage) return MovePageFader(fader);
    panelDriver->MoveFixedPageFader(channelLookPage, fader.element - 1, fader.GetPosition());
    return Key::None;
}

Key MoveFixedPageFader(const SurfaceKey& fader) {
    if (panelDriver == nullptr) return Key::None;
    panelDriver->MoveFixedPageFader(FixedLookPageAt(fader.GetPagePlace()), fader.element - 1, fader.GetPosition());
    return Key::None;
}

// Element 2 sets the time of A, and any other element that of B. A fade that is already running is
// not touched here; the new time counts from the next move of a cross fader.
Key MoveRateFader(const SurfaceKey& fader) {
    if (panelDriver == nullptr) return Key::None;
    (fader.element == 2 ? panelDriver->aRateMs : panelDriver->bRateMs) = GetRateMs(fader.value);
    return Key::None;
}

Key MoveCrossFader(const SurfaceKey& fader) {
    if (panelDriver == nullptr) return Key::None;
    // Element 0 works with either page set, the other elements only with two.
    if (fader.element != 0 && panelDriver->pageSet() != USBDriverClass::PageSet::Two) return Key::None;
    // The faders of B and D are at full at the bottom, so that a pair that moves together crosses over.
    const bool isInverted = fader.element != 0 && fader.element % 2 == 0;
    const int level = LevelOfFader(fader.value);
    // Element 0 is even too but is not inverted. An inverted fader at level 0 sends fullLevel and
    // fades in the B time; the others send their level as it is and fade in the A time.
    FadePageMaster(FixedLookPageAt(fader.element), isInverted ? fullLevel - level : level,
                   isInverted ? panelDriver->bRateMs : panelDriver->aRateMs);
    return Key::None;
}

Key MoveButtonPageMaster(const SurfaceKey& fader) {
    if (panelDriver == nullptr) return Key::None;
    const bool isOnButtonPage = panelDriver->faderMode() == FaderMode::ButtonPage;
    // A fade time of 0 lets this master follow the fader without the rates of A and B.
    FadePageMaster(isOnButtonPage ? fader.session.panelPage : channelLookPage, LevelOfFader(fader.GetPosition()), 0);
    return Key::None;
}

/*
 * Ties page buttons and the faders of the fixed pages to looks. RefreshPageButtons works out which
 * look belongs to a button, and TakeOver hands it over once the fader allows it; presses and page
 * fader moves refresh first, so they act on the current page. Fader moves on a look go through
 * MoveFaderOf, which changes the level only if the fader has met it; places without a look may
 * move a variable instead. The lamps are read from the state that these moves leave in the look.
 */
#include "programming/panel/USBDriverClass.h"

#include <algorithm>

#include "core/Level.h"
#include "programming/SessionClass.h"
#include "programming/panel/FixedPages.h"
#include "triggers/VariableClass.h"

namespace {
/// Where a fader stands while its look does nothing.
int GetHomePosition(const LookClass& look) { return look.IsInhibitive() ? USBDriverClass::faderTop : 0; }

/// Whether a fader meets the look's level on its way to another one. They are compared in whole percent.
bool Crosses(const LookClass& look, int level) {
    if (look.run.faderPosition < 0) return true;  // the first move of all
    // A running fade counts by where it ends, not by its level now. Without a fade the look is
    // taken to stand at its home.
    const int target = look.run.levelFade ? look.run.levelFade->GetEndValue() : LevelOfFader(GetHomePosition(look));
    const int from = look.run.faderPosition / 1000;
    const int to = level / 1000;
    // Both ends count. With a target of 45, a move from 30 to 60 meets it; one from 30 to 40
    // doesn't, and MoveFaderOf then leaves the level alone.
    return std::min(from, to) <= target / 1000 && target / 1000 <= std::max(from, to);
}

void MoveFaderOf(LookClass& look, int position, int fadeMs) {
    const int level = LevelOfFader(position);
    // Has to come before the position is overwritten, since Crosses measures from where the fader
    // stood.
    look.run.faderMatches = Crosses(look, level);
    look.run.faderPosition = level;
    if (look.run.faderMatches) look.FadeLevel(level, fadeMs);
}

/// A fader without a look moves the variable of its number, where the page has variables.
void MoveVariable(const LookPageClass& page, int number, int position) {
    if (const VariablePageClass* const variables = variablePagePool->Find(page.variablePage)) {
        // Whole percent, rounded down: position 128 gives 12800 / 255 = 50.
        variables->SetVariable(page.name, number, position * 100 / USBDriverClass::faderTop, VariableSource::Console);
    }
}
}  // namespace

int LevelOfFader(int position) {
    return std::clamp(position, 0, USBDriverClass::faderTop) * fullLevel / USBDriverClass::faderTop;
}

// --- Which looks the buttons have ---

void USBDriverClass::StartShow() {
    // The handles of the last show name other looks in this one.
    for (PageButton& button : buttons_) button.look = button.heldLook = {};
    session_.panelPage = {};
    session_.panelButtonCount = pageButtonCount;
    RefreshPageButtons();
    ResetPageFaders();
}

void USBDriverClass::RefreshPageButtons() {
    const LookPageClass* page = lookPagePool->Find(session_.panelPage);
    if (page == nullptr || page->isFree) {
        page = lookPagePool->FindFirstPage();
        session_.panelPage = page == nullptr ? Handle() : page->handle;
        session_.panelPageOffset = 0;
        // Without their old looks, faders away from home hold nothing back, and TakeOver can give
        // out the new page at once.
        for (PageButton& button : buttons_) button.look = {};
    }
    // Emptied first, so that a button whose number has no look on the page ends up with none.
    for (PageButton& button : buttons_) button.pendingLook = {};
    const int firstNumber = session_.panelPageOffset + 1;
    // Look numbers count in thousandths: with an offset of 24 the search starts at 25000, whether
    // or not that look exists.
    const int first = page == nullptr ? -1 : page->FindIndexOrInsertPos(firstNumber * 1000);
    for (int position = first; position >= 0 && position < page->GetItemCount(); ++position) {
        const LookClass& look = *page->GetItem(position);
        const int index = look.number / 1000 - firstNumber;
        // Relies on the looks standing in rising order: the first one beyond the last button ends
        // the walk.
        if (!IsButton(index)) break;
        // A look numbered 3500 lies between two whole numbers and gets no button.
        if (look.number % 1000 == 0) buttons_[static_cast<std::size_t>(index)].pendingLook = look.handle;
    }
    for (PageButton& button : buttons_) TakeOver(button);
}

void USBDriverClass::TakeOver(PageButton& button) {
    if (button.look == button.pendingLook) return;
    const LookClass* const old = lookPool->Find(button.look);
    if (old != nullptr && !old->isFree && button.faderPosition != GetHomePosition(*old)) return;
    button.look = button.pendingLook;
    LookClass* const look = lookPool->Find(button.look);
    if (look == nullptr) return;
    const int level = LevelOfFader(button.faderPosition);
    // A fader that doesn't match leaves its level behind as the starting point, from which Crosses
    // measures the next move.
    look->run.faderMatches = look->GetLevel() == level;
    if (!look->run.faderMatches) look->run.faderPosition = level;
}

LookClass* USBDriverClass::FindLook(int index) const {
    return IsButton(index) ? lookPool->Find(buttons_[static_cast<std::size_t>(index)].look) : nullptr;
}

// --- Buttons and faders ---

void USBDriverClass::PressPageButton(int index, bool isPressed) {
    constexpr int bankSize = 24;
    constexpr Key firstBankKey{0x14130000};
    if (!IsButton(index)) return;
    RefreshPageButtons();
    Handle& held = buttons_[static_cast<std::size_t>(index)].heldLook;
    LookClass* const pressed = lookPool->Find(held);
    const bool isPressedAgain = isPressed && pressed == FindLook(index);  // on another panel
    // Letting go, or a press after another look has come to this button, first releases the look
    // that was held.
    if (pressed != nullptr && !isPressedAgain) {
        held = {};
        pressed->HandleBumpButton(false);
        if (!isPressed) return;
    }
    LookClass* const look = FindLook(index);
    if ((session_.surfaceMode & SessionClass::ScreenTakesPanelKeys) != 0) {
        // The screen gets three keys in a fixed order: the key within a bank of 24, the page, and
        // the first place of the bank. Look number 31000 has place 30, which gives bank key 6, the
        // page and 24.
        const int place = look == nullptr ? session_.panelPageOffset + index : look->number / 1000 - 1;
        session_.QueueKey(firstBankKey + place % bankSize, isPressed ? KeyEvent::Press : KeyEvent::Release);
        session_.QueueKey(session_.panelPage.value());
        session_.QueueKey(static_cast<std::uint32_t>(place - place % bankSize));
    } else if (look != nullptr && isPressed) {
        held = look->handle;
        look->HandleBumpButton(true);
    }
}

void USBDriverClass::MovePageFader(int index, int position) {
    if (!IsButton(index)) return;
    RefreshPageButtons();
    if (LookClass* const look = FindLook(index)) {
        MoveFaderOf(*look, position, LookClass::ownTime);
    } else if (const LookPageClass* const page = lookPagePool->Find(session_.panelPage)) {
        MoveVariable(*page, session_.panelPageOffset + index + 1, position);
    }
    PageButton& button = buttons_[static_cast<std::size_t>(index)];
    button.faderPosition = position;
    // Needs the new position stored first, as this may be the move that brings the fader home and
    // frees the button for its pending look.
    TakeOver(button);
}

void USBDriverClass::MoveFixedPageFader(Handle handle, int index, int position) {
    const LookPageClass* const page = lookPagePool->Find(handle);
    if (page == nullptr) return;
    if (LookClass* const look = page->FindItemByNumber((index + 1) * 1000)) {
        MoveFaderOf(*look, position, faderFadeMs);
    } else {
        MoveVariable(*page, index + 1, position);
    }
}

Lamp USBDriverClass::GetPageButtonState(int index) const {
    const LookClass* const look = FindLook(index);
    if (look == nullptr || look->isFree) return Lamp::Off;
    // Asked before the type and the bump, so a fader that doesn't match shows even on a look
    // without a type.
    if (!look->run.faderMatches) return Lamp::MostlyOn;
    if (look->type == LookType::None) return Lamp::Off;
    if (look->IsBumped()) return Lamp::FastBlink;
    return look->IsInhibitive() && look->GetLevel() < fullLevel ? Lamp::SlowBlink : Lamp::On;
}

// --- The faders of the fixed pages ---

void USBDriverClass::SetFaderMode(FaderMode mode) {
    faderMode_ = mode;
    ResetPageFaders();
}

void USBDriverClass::SetPageSet(PageSet set) {
    pageSet_ = set;
    ResetPageFaders();
}

void USBDriverClass::ResetPageFaders() {
    constexpr int faderCount = 144;
    for (int index = 0; index < faderCount; ++index) {
        // Scenes A and B are not reset here. Places without a look set their variable to 0 if the
        // page has variables.
        for (const Handle page : {channelLookPage, sceneCLookPage, sceneDLookPage}) MoveFixedPageFader(page, index, 0);
    }
}

/*
 * Picks the pages of both soft key rows, builds their keys and turns strokes on them into typed
 * keys, encoder actions, page changes, screen requests or deeds. Update chooses pages and has Fill
 * rebuild the keys; a stroke then goes through HandleKey, PressKey and Press. Labels and presses
 * both go by the first key kept for each page and the Shift state, so a key does what its label
 * says as long as neither has changed in between.
 */
#include "programming/softkeys/SoftKeysClass.h"

#include <QCoreApplication>
#include <algorithm>

#include "library/RegionalSpelling.h"
#include "programming/BlindEdit.h"
#include "programming/EncoderPages.h"
#include "programming/SessionClass.h"
#include "programming/softkeys/SoftKeyPages.h"
#include "show/ShowFiles.h"

namespace {
bool IsActive(const SoftKey& key) { return !key.label.isEmpty() && !key.label.startsWith(']'); }

bool HasShifted(const SoftKeyPair& pair) { return !pair[1].label.isEmpty(); }
/// A key that has no other meaning with Shift keeps the usual one.
const SoftKey& Choose(const SoftKeyPair& pair, bool isShiftHeld) {
    return isShiftHeld && HasShifted(pair) ? pair[1] : pair[0];
}

/// The views for which a session has a mode of its own.
constexpr struct {
    ScreenRequest view;
    Handle mode;
} modesOfViews[] = {
    {ScreenRequest::Patch, fixturePatchMode},        {ScreenRequest::PatchByFixture, fixturePatchMode},
    {ScreenRequest::PatchByOutput, outputPatchMode}, {ScreenRequest::PatchRouting, routingMode},
    {ScreenRequest::LiveDisplay, liveBuffer},
};
}  // namespace

// --- What the rows show ---

void SoftKeysClass::Update() {
    const CmdLineClass& line = session_.GetProgrammer().commandLine;
    const SoftKeyPage chosen = ChooseUpperPage(line);
    if (chosen != rows_[Upper].page) {
        // A new upper page brings its companion below and drops a lower page that a key had
        // opened.
        rows_[Upper].page = chosen;
        rows_[Lower].page = GetCompanionPage(chosen);
        openedAt_.reset();
    }
    // The opened page lasts only while the command line's change stamp is the one OpenPage noted.
    if (openedAt_ != line.changeStamp()) openedAt_.reset();
    const SoftKeyPage wanted = Fill(Upper);
    // Fill hands back the current lower page unless the page being made wishes for another, so the
    // loop ends at the first page content with itself. Pages that name each other in a circle
    // would keep it running.
    if (!openedAt_) rows_[Lower].page = wanted;
    // A page without anything to choose from gives way to another.
    for (SoftKeyPage next = Fill(Lower); next != rows_[Lower].page; next = Fill(Lower)) rows_[Lower].page = next;
    const bool isShifted = session_.state.IsShifted();
    if (std::exchange(wasShiftHeld_, isShifted) == isShifted) return;
    // Shift can change labels while the keys stay equal, which Fill would not notice, so both
    // stamps move here.
    for (ShownRow& row : rows_) NextSequenceNumber(row.changeStamp);
}

void SoftKeysClass::Restart() {
    for (ShownRow& row : rows_) {
        row.page = SoftKeyPage::Nothing;
        row.keys.clear();
        // The stamps move on instead of returning to 0, so that a reader holding an old one sees
        // the change.
        NextSequenceNumber(row.changeStamp);
    }
    firstKeys_ = {};
    heldKeys_ = {};
    openedAt_.reset();
    tool_ = {};
    screenRequest_ = ScreenRequest::None;
}

SoftKeyPage SoftKeysClass::Fill(Row row) {
    ShownRow& shown = rows_[row];
    SoftKeyDraft draft{*this, session_, session_.GetProgrammer().commandLine, rows_[Lower].page, std::move(scratch_)};
    draft.keys.clear();
    MakePage(shown.page, draft);
    if (draft.keys != shown.keys) {
        // The swap leaves the old keys in the draft, whose memory then goes back to scratch_ for
        // the next filling.
        shown.keys.swap(draft.keys);
        NextSequenceNumber(shown.changeStamp);
    }
    scratch_ = std::move(draft.keys);
    int& first = FirstKeyOf(shown.page);
    // A page that has shrunk starts over: with its first key at 22 and only 20 keys left, the row
    // would be empty.
    if (std::ssize(shown.keys) <= std::max(keyCount, first)) first = 0;
    return draft.lower;
}

std::optional<SoftKeysClass::Turn> SoftKeysClass::FindTurn(const ShownRow& row, int firstKey, bool isShiftHeld) {
    // The last place is taken by the turning key, so a turn moves by 11. Of 30 keys the row shows
    // 0 to 10, then 11 to 21, then 22 to 29; only the middle part can turn both ways, with Shift
    // going back.
    constexpr int step = keyCount - 1;
    const int count = static_cast<int>(row.keys.size());
    if (count <= keyCount) return {};
    if (firstKey == 0) return Turn{"more>", step};
    if (firstKey + step >= count) return Turn{"<back", firstKey - step};
    return isShiftHeld ? Turn{"+<back", firstKey - step} : Turn{"+more>", firstKey + step};
}

const SoftKeyPair* SoftKeysClass::FindKey(Row row, int key) const {
    const ShownRow& shown = rows_[row];
    const int place = FirstKeyOf(shown.page) + key;
    return key >= 0 && place < std::ssize(shown.keys) ? &shown.keys[static_cast<std::size_t>(place)] : nullptr;
}

QString SoftKeysClass::GetKeyLabel(Row row, int key) const {
    const auto turn = FindTurn(rows_[row], FirstKeyOf(rows_[row].page), session_.state.IsShifted());
    if (key == keyCount - 1 && turn) return turn->label;
    const SoftKeyPair* const pair = key < keyCount ? FindKey(row, key) : nullptr;
    if (pair == nullptr) return {};
    const SoftKey& shown = Choose(*pair, session_.state.IsShifted());
    const QString label = ApplyRegionalSpelling(shown.label);
    if (!IsActive(shown)) return label;
    // With both marks, "Red" becomes "+^Red"; inactive labels have already gone out without them.
    return QString(HasShifted(*pair) ? "+" : "") + (shown.isHighlighted ? "^" : "") + label;
}

void SoftKeysClass::OpenPage(SoftKeyPage page) {
    rows_[Lower].page = page;
    openedAt_ = session_.GetProgrammer().commandLine.changeStamp();
}

void SoftKeysClass::AskScreen(ScreenRequest request) {
    // Comes before OpenPage below, which must note the command line's stamp as it is after this
    // key.
    session_.GetProgrammer().commandLine.HandleKey(Key::FinishValue);
    // Only the live display ends a blind edit. The pin is the screen's alone.
    if (request == ScreenRequest::LiveDisplay && session_.state.IsBlind() && !session_.state.IsPinned()) {
        if (AsksToStoreEdit(session_, liveBuffer)) return;
        ReturnToStage(session_);
    }
    for (const auto& [view, mode] : modesOfViews) {
        // Blindness is asked anew, as the return to the stage above may have ended it; a session
        // that is still blind keeps its mode.
        if (view == request && !session_.state.IsBlind()) session_.SwitchMode(mode);
    }
    if (request == ScreenRequest::Effects || request == ScreenRequest::ChaseEffects)
        OpenPage(SoftKeyPage::EffectPresets);
    if (request == ScreenRequest::SaveShow && !currentShowPath.isEmpty()) {
        // Saving to a known path needs no view, so the last screen request stays as it was.
        return StartSave();
    }
    if (request == ScreenRequest::SaveShow)
        session_.messageLog.OpenBox("File Save Problem", "Show file name not specified.");
    screenRequest_ = request;
}

// --- What the keys do ---

KeyStroke SoftKeysClass::HandleKey(const KeyStroke& stroke) {
    constexpr struct {
        Key first;
        Row row;
        bool isTap;  ///< comes without a release
    } keys[] = {
        {Key::UpperSoftKey1, Upper, false},
        {Key::LowerSoftKey1, Lower, false},
        {Key::UpperSoftKey1Shifted, Upper, true},
        {Key::LowerSoftKey1Shifted, Lower, true},
    };
    for (const auto& [first, row, isTap] : keys) {
        const int index = IndexInRow(stroke.key, first, keyCount);
        if (index < 0) continue;
        // A release needs no fresh row, since PressKey takes its key from heldKeys_.
        if (stroke.isPress()) Update();  // others may have changed what the row offers
        return PressKey(row, index, stroke.event, isTap);
    }
    return stroke;
}

KeyStroke SoftKeysClass::PressKey(Row row, int key, KeyEvent event, bool isTap) {
    SoftKey& held = heldKeys_[row][static_cast<std::size_t>(key)];
    // Emptied on every event. A press that turns the page or meets an inactive key returns before
    // filling it, so its release finds an empty key.
    const SoftKey released = std::exchange(held, {});
    if (event != KeyEvent::Press) return Press(released, event, isTap);
    int& firstKey = FirstKeyOf(rows_[row].page);
    const auto turn = FindTurn(rows_[row], firstKey, session_.state.IsShifted());
    if (key == keyCount - 1 && turn) {
        firstKey = turn->firstKey;
        // Turning leaves the page's keys as they are, so the stamp has to be moved by hand.
        NextSequenceNumber(rows_[row].changeStamp);
        return Key::None;
    }
    const SoftKeyPair* const pair = FindKey(row, key);
    if (pair == nullptr) return Key::None;
    const SoftKey pressed = Choose(*pair, session_.state.IsShifted());
    if (!IsActive(pressed)) return Key::None;
    held = pressed;
    // Turning the Tools page has returned above, so only a real tool is kept for RepeatTool.
    if (rows_[row].page == SoftKeyPage::Tools) {
        tool_ = pressed;
        session_.GetProgrammer().commandLine.MarkExecuted();
    }
    return Press(pressed, event, isTap);
}

KeyStroke SoftKeysClass::Press(const SoftKey& key, KeyEvent event, bool isTap, bool isRepeated) {
    CmdLineClass& line = session_.GetProgrammer().commandLine;
    const bool isPress = event == KeyEvent::Press;
    if (const auto* const typed = std::get_if<Key>(&key.function)) return {*typed, event, key.value};
    if (const auto* const encoder = std::get_if<EncoderKey>(&key.function)) {
        // A held encoder key passes on press and release alike; a tap has no release and acts
        // once, on the press.
        if (!isTap) return {HoldEncoderKey(session_, encoder->encoder, event), event};
        if (isPress) TapEncoderKey(session_, encoder->encoder);
        return Key::None;
    }
    // What follows happens once, on the press; only typed and encoder keys make use of other
    // events.
    if (!isPress) return Key::None;
    if (const auto* const opened = std::get_if<OpensPage>(&key.function)) {
        OpenPage(opened->page);
        return {opened->key, key.value};
    }
    if (const auto* const request = std::get_if<ScreenRequest>(&key.function)) {
        AskScreen(*request);
        return Key::None;
    }
    return std::get<SoftKeyDeed>(key.function)({*this, session_, line, key.value, isRepeated});
}

KeyStroke SoftKeysClass::RepeatTool() {
    // The tool has no label until one is pressed, nor after Restart, and then the operator is
    // asked to choose.
    if (!IsActive(tool_)) return Key::ChooseTool;
    return Press(tool_, KeyEvent::Press, false, true);
}

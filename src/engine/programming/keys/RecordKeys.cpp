/*
 * Decides what Record, Update, Undo and Redo mean from Shift, from what is on the line and, for
 * Record, from how soon it is pressed again. A handler either returns a key for the line to go on
 * with, or does the work itself or queues a key for the screen and returns Key::None. TypesKeyword
 * separates the keyword side of Record and Update from their other side.
 */
#include "core/LogFileClass.h"
#include "playback/RunItemWithAttributesClass.h"
#include "programming/SessionClass.h"
#include "programming/keys/KeyHandlers.h"
#include "programming/keys/OwnKeys.h"
#include "programming/line/EnablePredicates.h"
#include "records/ShowSettings.h"

// The keys that record, and those that take back.

using namespace std::chrono_literals;

namespace {
/// Tells the log which key a press of Record stood for.
void LogStandIn(Key key) {
    engineLog.Write(
        QString("Processing Key %1 evt: %2").arg(ValueOf(key), 0, 16).arg(static_cast<int>(KeyEvent::Press)),
        LogCode::Hardware);
}

/// Ends what is being typed and leaves the rest to the screen.
KeyStroke SendToScreen(const KeyPress& press, Key key) {
    LogStandIn(key);
    // The entry is finished before the key is queued, so the screen finds the value already
    // complete.
    press.line.HandleKey(Key::FinishValue);
    press.session.QueueKey(key, KeyEvent::Press);
    return Key::None;
}

/// Who selects fixtures and does nothing with them means to record just those, where the whole stage would be.
bool IsAboutSelection(SessionClass& session) {
    const bool recordsLive =
        showSettings != nullptr && RecordMode{showSettings->defaultCueRecordType} == RecordMode::Live;
    // Once the selection counts as finished, which turning an encoder on an effect brings about,
    // Record no longer means the selected fixtures alone.
    return recordsLive && !session.GetProgrammer().isSelectionFinished && session.FindSelectedFixture() != nullptr;
}
}  // namespace

KeyStroke PressRecord(const KeyPress& press) {
    // Releases and presses that type the keyword leave here, before the key memory is touched.
    if (TypesKeyword(press.session) || !press.isPress) return press.GoOn();
    KeyMemory& keys = press.session.GetProgrammer().keys;
    // Written before the question about a double press, which is put to the same memory.
    keys.last.key = Key::RecordPressed;
    if (keys.IsSamePressedWithin(499ms)) {
        LogStandIn(Key::Update);
        // TypesKeyword was false above, so PressUpdate goes straight to the edited item and does
        // not return the keyword.
        return PressUpdate(press);
    }
    const TokenId command = press.line.GetFirstTokenId();
    // A Cue or Look command that is still being typed gets Record as a key of its own; no panel
    // opens.
    if (!press.line.isExecuted() && (command == TokenId::Cue || command == TokenId::Look)) return press.key;
    const bool isShifted = press.session.isShiftHeld;
    if (IsAboutSelection(press.session)) {
        return SendToScreen(press, isShifted ? Key::RecordSelectedShifted : Key::RecordSelected);
    }
    return SendToScreen(press, isShifted ? Key::RecordPanelShifted : Key::RecordPanel);
}

KeyStroke PressUpdate(const KeyPress& press) {
    if (TypesKeyword(press.session)) return press.key;
    press.line.UpdateEditedItem();
    return Key::None;
}

KeyStroke RefuseQuestion(const KeyPress& press) {
    // While the question stands, press and release are both kept from the line, but only the press
    // clears it.
    if (!IsQuestionOpen(press.line)) return press.GoOn();
    if (press.isPress) press.line.Clear();
    return Key::None;
}

KeyStroke PressUndo(const KeyPress& press) {
    const TokenId command = press.line.GetFirstTokenId();
    // An empty line in output patch mode counts as if Output had been typed.
    const bool isOutput = command == TokenId::Output || (press.line.IsEmpty() && IsOutputPatchMode(press.line));
    if (isOutput) return press.session.isShiftHeld ? Key::UnparkOutput : Key::ReleaseCapture;
    const bool takesUndo = command == TokenId::Undo || command == TokenId::Exit || command == TokenId::PowerOff;
    // These commands take Undo as part of their own entry. Any other unfinished command is thrown
    // away by it instead, and nothing that was done before is undone.
    if (press.line.IsEmptyOrExecuted() || takesUndo) return press.key;
    press.line.Clear();
    return Key::None;
}

KeyStroke PressRedo(const KeyPress& press) {
    // An Output command that has been executed no longer counts, so Redo then stays Redo.
    const bool isOutput = !press.line.isExecuted() && press.line.GetFirstTokenId() == TokenId::Output;
    return isOutput ? Key::UnparkOutput : press.key;
}

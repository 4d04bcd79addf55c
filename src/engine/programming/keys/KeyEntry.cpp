/*
 * Carries each press or release under the engine lock to a cue list, a macro, the screen, another
 * console or the command line. ProcessKey is the way in; keys that arrive while a command executes
 * wait and come through it again. TakeKey deals with modifiers, the lock and macros, then EnterKey
 * translates the key and settles an open question before the line gets it. A command that has just
 * ended is remembered in endedBy_, so the next keys can start it again or give it a cue. When a
 * macro types over an operator's unfinished line, that line is kept as a draft and given back
 * later.
 */
#include <algorithm>
#include <ranges>

#include "core/EngineLock.h"
#include "core/EngineState.h"
#include "core/LogFileClass.h"
#include "core/ScreenLink.h"
#include "playback/cues/CueListClass.h"
#include "programming/SessionClass.h"
#include "programming/keys/MainConsole.h"
#include "programming/keys/OwnKeys.h"
#include "programming/keys/SurfaceKeys.h"
#include "programming/line/EnablePredicates.h"
#include "programming/line/KeywordTables.h"

// The way of a key from where it was pressed to the command line.

using namespace std::chrono_literals;

namespace {
/// The operator has thought, or waited. Somebody who picks each key with a mouse needs less.
bool HasPaused(SessionClass& session) { return GetEngineTimeMs() - session.GetProgrammer().keys.last.time >= 1500ms; }

/// "Group 5 Record" asks about the group itself. With a cue or memory right behind it, the group was the lights that
/// are to be recorded there.
bool RecordsLights(const CmdLineClass& line, Key next) {
    const TokenId asksAbout = line.GetFirstTokenId();
    const bool isElsewhere = (asksAbout == TokenId::GroupNumber && (next == Key::Cue || next == Key::Look)) ||
                             (asksAbout == TokenId::Look && next == Key::Cue);
    // The size test keeps std::prev inside the list; Record must be the line just before the last
    // one.
    return isElsewhere && IsQuestionOpen(line) && line.lines().size() > 2 &&
           std::prev(line.lines().end(), 2)->keyword.keyCode == Key::Record;
}

/// A locked console hears no key, but for the release of one that went down before: a bump must not stay on.
bool IsHeard(SessionClass& session, Key key, bool isPress) {
    constexpr std::size_t mostHeld = 64;  // scripts and faders press without ever releasing
    std::vector<Key>& held = session.heldKeys;
    // Erased on a press as well, so a key that repeats stands in the list once.
    const bool wasHeld = std::erase(held, key) > 0;
    if (session.isLocked) return wasHeld && !isPress;
    if (isPress) held.push_back(key);
    if (held.size() > mostHeld) held.erase(held.begin());
    return true;
}
}  // namespace

void CmdLineClass::ProcessKey(const KeyStroke& stroke, int extra) {
    // Macros and waiting keys call this method again while the guard is held, so the lock must let
    // its own thread in twice.
    const EngineGuard guard;
    // As mere hardware of another console the keys are only passed on, so the engine here need not
    // be ready.
    if (!engineReady && !remoteHardware) return;
    if (isExecuting_) {
        // Keys that the waiting keys add are dropped, or macros could type for ever.
        const bool hasRoom = !isTakingWaitingKeys_ && waitingKeys_.size() < CmdLineMacroStore::mostKeys;
        if (hasRoom) waitingKeys_.push_back({stroke, extra, false, false});
        return;
    }
    TakeKey(stroke, extra);
    session_.softKeys.Update();
    // Comes last, so waiting keys find the line as this key left it.
    TakeWaitingKeys();
}

void CmdLineClass::TakeWaitingKeys() {
    // Each replayed key ends up here again with the list already emptied. Returning before the
    // flag is touched keeps it set until the outer loop is through.
    if (waitingKeys_.empty()) return;
    isTakingWaitingKeys_ = true;
    for (const RecordedKey& waiting : std::exchange(waitingKeys_, {})) ProcessKey(waiting.stroke, waiting.extra);
    isTakingWaitingKeys_ = false;
}

void CmdLineClass::TakeKey(const KeyStroke& stroke, int extra) {
    const Key key = stroke.key;
    const bool isPress = stroke.isPress();
    const bool isModifier = key == Key::Shift || key == Key::SecondModifier;
    // Both modifiers are tracked before the lock is looked at, so a Shift let go on a locked
    // console does not stay held.
    if (key == Key::SecondModifier) session_.isSecondModifierHeld = isPress;
    if (key == Key::Shift) HoldShift(isPress);
    // Stands before IsHeard, or a locked console could not hear the key that unlocks it.
    if (key == Key::ToggleLock || key == Key::Lock || key == Key::Unlock) {
        if (isPress) LockConsole(key == Key::Lock || (key == Key::ToggleLock && !session_.isLocked));
        return;
    }
    if (!IsHeard(session_, key, isPress)) return;
    if (remoteHardware) {
        SendToMainConsole(stroke, extra);
        return;
    }
    const int macro = IndexInRow(key, Key::RunMacro1, CmdLineMacroStore::macroCount);
    const int recorded = IndexInRow(key, Key::RecordMacro1, CmdLineMacroStore::macroCount);
    // The question is settled before the macro starts, or the macro's first key would be taken for
    // the answer.
    if (isPress && (macro >= 0 || recorded >= 0)) AnswerQuestion(key);
    if (isPress && macro >= 0) RunMacro(macro);
    if (isPress && recorded >= 0) ToggleRecording(recorded);
    // A macro's own key is not recorded. The keys it plays come through here one by one and are,
    // so running macro 2 while recording macro 1 copies the keys of 2 into 1.
    if (isModifier || macro >= 0 || recorded >= 0) return;
    if (macroStore_.recording >= 0) {
        // Stored as pressed, before EnterKey translates it, so soft keys are looked up afresh at
        // each run. Releases are stored too.
        std::vector<RecordedKey>& keys = macroStore_.macros[static_cast<std::size_t>(macroStore_.recording)].keys;
        const RecordedKey typed{stroke, extra, session_.isShiftHeld, session_.isSecondModifierHeld};
        if (keys.size() < CmdLineMacroStore::mostKeys) keys.push_back(typed);
    }
    EnterKey(stroke, extra);
}

void CmdLineClass::EnterKey(const KeyStroke& pressed, int extra) {
    const int stamp = changeStamp_;
    const std::uint32_t screenBits = session_.surfaceMode | SessionClass::ScreenTakesAllKeys;
    const bool isForScreen = (session_.surfaceMode & SessionClass::ScreenTakesAllKeys) != 0 ||
                             (static_cast<std::uint32_t>(extra) & screenBits) != 0;
    KeyStroke stroke = TranslateSurfaceKey(session_, pressed);
    if (const int digit = DigitOf(stroke.key); digit >= 0 && session_.isShiftHeld && !isForScreen) {
        stroke.key = Key::FirstHoldingVariable + (digit + 9) % 10;  // 1 is the first, 0 the tenth
    }
    if (isForScreen && stroke.key != Key::None) {
        // A half typed number is completed first; the key itself goes to the screen's queue and
        // leaves the line alone.
        HandleKey(Key::FinishValue);
        session_.QueueKey(stroke.key, stroke.event);
        return;
    }
    stroke = session_.softKeys.HandleKey(stroke);
    // Playing a cue list leaves before AnswerQuestion, so a Go in the middle of a question neither
    // answers nor clears it.
    if (IsPlayKey(stroke.key)) {
        HandleOwnKey(*this, stroke);
        return;
    }
    if (stroke.key == Key::None) {
        // It did something by itself. A question that it was no answer to would take the next Enter for a yes.
        if (pressed.isPress() && !IsPlayKey(pressed.key) && changeStamp_ == stamp) AnswerQuestion(pressed.key);
        return;
    }
    if (stroke.isPress()) {
        if (!BeginAnewForMacro(stroke)) return;
        if (stroke.key == Key::Enter) GiveCueToCommand();
        AnswerQuestion(stroke.key);
    }
    // Measured before the key is handled, so it is the pause in front of this key that counts.
    const bool isAfterPause = HasPaused(session_);
    HandleKey(stroke);
    // A yes holds for this one key; left set, it would answer the next question as well.
    isAnswered_ = false;
    if (stroke.isPress()) NoteEndOfLine(stroke.key, isAfterPause);
    // The console's Up and Down keys take one step and need no number.
    const bool isStep = (stroke.key == Key::Up || stroke.key == Key::Down) && stroke.isPress();
    if (isStep && !IsEmptyOrExecuted() && lines_.back().keyword.keyCode == stroke.key) HandleKey(Key::Enter);
}

void CmdLineClass::AnswerQuestion(Key key) {
    constexpr Key answers[] = {Key::Undo, Key::Clear, Key::AnswerMerge, Key::AnswerReplace};
    const Key again = FindCommandTypedAgain(key);
    if (again == Key::None) {
        const bool namesOtherLook = IndexInRow(key, Key::LookButton1, 100) >= 0 && IsRecordingCommandOpen(*this);
        if (!IsAnswerAwaited(*this) || namesOtherLook) return;
        // Enter counts as yes only from the side that was asked: a macro cannot confirm the
        // operator's question, nor he the macro's.
        const bool isYes = key == Key::Enter && isAskedByMacro_ == session_.isMacroActing;
        isAnswered_ = isYes && !AsksAgain();
        if (isYes || std::ranges::find(answers, key) != std::end(answers)) return;
    }
    // Any other key drops the question with its command. For "Group 5 Record" and then Cue, Record
    // starts anew here and the caller then types Cue behind it.
    Clear();
    if (again != Key::None) StartCommand(again);
}

bool CmdLineClass::AsksAgain() {
    const std::optional<Handle> cue = std::exchange(cueWhenAsked_, {});  // behind a chase he would be asked for ever
    // Asks again only if a cue was noted with the question and another one is on stage now. The
    // exchange has emptied the note, so the second Enter goes through.
    if (!cue || cue == cueListPool->FindCueOnStage()) return false;
    MatchKey(Key::Question);  // takes the place of the answer, if one was chosen
    const QString question = lines_.back().tokens().front().text;
    lines_.back().SetText(0, QString(question).replace(" >> ", " >> The stage has changed. "));
    screenLink->Beep();
    return true;
}

void CmdLineClass::NoteEndOfLine(Key key, bool isAfterPause) {
    constexpr Key commands[] = {Key::Record, Key::Update, Key::Delete, Key::Goto, Key::Load};
    if (session_.isMacroActing) return;  // it types between the operator's keys
    EndedCommand before = std::exchange(endedBy_, {});
    // The key that follows an ended command has begun a new line, which takes that command along
    // for GiveCueToCommand.
    if (before.keyword != nullptr && !IsEmptyOrExecuted()) {
        const LastRecording last = GetLastRecording();
        if (before.keyword->keyCode == Key::Update && last.time >= before.time) before.update = last;
        lines_.front().before = before;
    }
    // An open question counts as an end too, since the command has all it needs but the yes.
    const bool hasEnded = isExecuted_ || IsAnswerAwaited(*this);
    const auto typed = std::ranges::find(lines_, key, [](const TokenLineClass& line) { return line.keyword.keyCode; });
    if (!hasEnded || typed == lines_.end() || std::ranges::find(commands, key) == std::end(commands)) return;
    endedBy_ = {&typed->keyword, session_.GetProgrammer().keys.last.time, isAfterPause};
}

Key CmdLineClass::FindCommandTypedAgain(Key next) {
    // Tested before the macro check, so this reading holds for macros as well.
    if (RecordsLights(*this, next)) return Key::Record;
    if (session_.isMacroActing) return Key::None;
    // Taken out at once: the ended command is there for the very next key only, unless that is
    // Cue.
    const EndedCommand ended = std::exchange(endedBy_, {});
    if (ended.keyword == nullptr || HasPaused(session_)) return Key::None;
    const bool isTwice = ended.keyword->slot == 1 && ended.keyword->keyCode != Key::Update;
    const bool isItem = next == Key::Cue || next == Key::Look || next == Key::Group;
    // With slot 1, Record and then Cue 1400 ms later starts Record again; from 1500 ms on, Cue
    // begins a line of its own. A digit does it only if the operator had paused before the
    // command.
    if (isTwice && (isItem || (ended.isAfterPause && DigitOf(next) >= 0))) return ended.keyword->keyCode;
    if (next == Key::Cue) endedBy_ = ended;  // Enter decides
    return Key::None;
}

void CmdLineClass::LeaveCommandBefore() {
    if (!session_.isMacroActing) endedBy_ = {};
}

const KeywordEntry* CmdLineClass::GetCommandOfCue() const {
    // More than one token means that something follows the keyword; a bare Cue is not handed on.
    const bool isCueAlone = !IsEmptyOrExecuted() && lines_.size() == 1 && lines_.front().GetTokenCount() > 1;
    return isCueAlone ? lines_.front().before.keyword : nullptr;
}

void CmdLineClass::GiveCueToCommand() {
    const KeywordEntry* const command = GetCommandOfCue();
    if (command == nullptr) return;
    // Completes the number before the line is copied, or its last digits could be missing from the
    // tokens.
    FinishActiveValue();
    const TokenLineClass cue = lines_.front();
    Clear();
    StartCommand(command->keyCode);
    lines_.front().cueList = cue.cueList;
    lines_.front().before = cue.before;
    HandleKey(Key::Cue);
    // HandleKey has typed the word Cue already, so the first token is skipped. After Record, "Cue
    // 5" and Enter become Record with Cue 5 behind it, and the same Enter then goes to that
    // command.
    for (const TokenClass& token : cue.tokens() | std::views::drop(1)) lines_.back().AppendToken(token);
    HandleKey(Key::FinishValue);
}

bool CmdLineClass::BeginAnewForMacro(const KeyStroke& stroke) {
    const bool isOperatorsLine = session_.isMacroActing && !isTypedByMacro_ && !IsEmptyOrExecuted();
    // A macro's Enter must not run what the operator has half typed, so it is dropped.
    if (isOperatorsLine && stroke.key == Key::Enter && !IsAnswerAwaited(*this)) return false;
    // From here the line belongs to whoever typed last. A macro that adds to the operator's line
    // may therefore finish it with its own Enter.
    isTypedByMacro_ = session_.isMacroActing;
    if (!isOperatorsLine) return true;
    const auto next = FindNextCommand(stroke);
    const bool isAboutSelection = next && QByteArrayView(next->keyword.displayText).startsWith("~~");
    // A digit, ClearLine or a command that is not about the selection starts a new line; other
    // keys continue the operator's.
    const bool beginsAnew = DigitOf(stroke.key) >= 0 || stroke.key == Key::ClearLine || (next && !isAboutSelection);
    if (!beginsAnew) return true;
    ProgrammerBlock& programmer = session_.GetProgrammer();
    // A line that waits for an answer is not kept; it is cleared together with its question.
    if (!IsAnswerAwaited(*this)) {
        operatorsDraft_ = {command_, std::exchange(lines_, {}), programmer.savedSelection, programmer.keys};
    }
    Clear();
    // Otherwise the macro's first key could pair with the operator's last one as a double press.
    programmer.keys = {};
    return true;
}

void CmdLineClass::GiveBackToOperator() {
    // Taken out even when it cannot be used, so an old draft never turns up after a later macro.
    std::optional<Draft> draft = std::exchange(operatorsDraft_, {});
    if (!draft || !IsEmptyOrExecuted()) return;  // what a macro leaves half typed is for him to complete
    command_ = draft->command;
    lines_ = std::move(draft->lines);
    isExecuted_ = false;
    isTypedByMacro_ = false;
    session_.live.savedSelection = std::move(draft->savedSelection);
    session_.live.keys = draft->keys;
    Changed();
    session_.softKeys.Update();
}

void CmdLineClass::HoldShift(bool isPress) {
    // A release without a press before it is not passed on to the screen.
    if (isPress || session_.isShiftHeld) {
        session_.QueueKey(Key::Shift, isPress ? KeyEvent::Press : KeyEvent::Release);
        engineLog.Write(isPress ? "Shift Down" : "Shift Up", LogCode::UserHardware);
    }
    session_.isShiftHeld = isPress;
}

void CmdLineClass::LockConsole(bool isLocked) {
    session_.isLocked = isLocked;
    if (isLocked) {
        TokenLineClass* const line = StartCommand(Key::Text);
        if (line == nullptr) return;
        line->AppendToken({TokenId::GenericText, "Locked"});
    } else {
        Clear();
    }
    session_.messageLog.Post(isLocked ? "Console Locked" : "Console Unlocked", MessageColour::Red, true);
}

void CmdLineClass::SendToMainConsole(const KeyStroke& stroke, int extra) {
    // Calling an empty std::function throws, so without a link the key is dropped.
    if (!mainConsole.sendLine) return;
    // Pressing GoA at station 2, with value and extra 0, sends "KX.ProcessKey( 2 , 336724013 ,
    // true , 0 , 0 )". The second argument of sendLine tells that the key went up.
    mainConsole.sendLine(QString("KX.ProcessKey( %1 , %2 , %3 , %4 , %5 )\r\n")
                             .arg(mainConsole.stationNumber)
                             .arg(ValueOf(stroke.key))
                             .arg(stroke.isPress() ? "true" : "false")
                             .arg(stroke.value)
                             .arg(extra)
                             .toLatin1(),
                         !stroke.isPress());
}

// --- Macros ---

void CmdLineClass::RunMacro(int number) {
    CmdLineMacroStore::Macro& macro = macroStore_.macros[static_cast<std::size_t>(number)];
    // Stops a macro that calls itself, directly or through another one, from running without end.
    if (macro.isRunning) return;
    macro.isRunning = true;
    const bool wasShiftHeld = session_.isShiftHeld;
    const bool wasModifierHeld = session_.isSecondModifierHeld;
    for (const RecordedKey& key : std::vector(macro.keys)) {  // the keys may be recorded into this macro again
        // Set for each key as it was when recorded; the real state comes back after the loop.
        session_.isShiftHeld = key.isShiftHeld;
        session_.isSecondModifierHeld = key.isSecondModifierHeld;
        ProcessKey(key.stroke, key.extra);
    }
    session_.isShiftHeld = wasShiftHeld;
    session_.isSecondModifierHeld = wasModifierHeld;
    macro.isRunning = false;
    session_.messageLog.Post(QString("Command Line Macro %1 has run ").arg(number + 1));
}

void CmdLineClass::ToggleRecording(int number) {
    const bool isStart = macroStore_.recording < 0;
    // While one macro records, any record key ends it: the key of macro 3 pressed during macro 1
    // ends 1 and starts nothing.
    const int recorded = isStart ? number : macroStore_.recording;
    macroStore_.recording = isStart ? number : -1;
    session_.messageLog.Post(
        QString("Command Line Macro %1 Recording %2").arg(recorded + 1).arg(isStart ? "start " : "end"));
}

#pragma once

#include <list>

#include "core/PtrMapClass.h"
#include "programming/keys/CmdLineMacroStore.h"
#include "programming/line/TokenLineClass.h"

class SessionClass;
struct AvailCmdClass;

/// What an operator types: keys become keywords and values, and complete commands are carried out. Each of a session's
/// two programmers has one. Keys of every source enter by ProcessKey, on any thread; all else is guarded by the engine
/// lock.
///
/// A key that means nothing where it is pressed changes nothing, and the log file tells of it.
class CmdLineClass {
  public:
    explicit CmdLineClass(SessionClass& session) : session_(session) {}
    CmdLineClass(const CmdLineClass&) = delete;
    CmdLineClass& operator=(const CmdLineClass&) = delete;

    SessionClass& session() const { return session_; }

    // --- Keys ---

    /// Where every key enters: of the console, its panels, the network or a script. Some surfaces say with the bits of
    /// extra that a key is for the screen.
    void ProcessKey(Key key, KeyEvent event, int extra = 0);
    /// Handles a key on this line, without regard to lock, macros and surfaces. Commands type with it too.
    void HandleKey(Key key, KeyEvent event = KeyEvent::Press);
    /// Presses the digits of a number.
    void TypeNumber(int number);

    // --- The line. What these return holds until the next key. ---

    const std::list<TokenLineClass>& lines() const { return lines_; }
    /// For the command that is being typed, which shows on the line what it understood.
    std::list<TokenLineClass>& lines() { return lines_; }
    /// The command that was begun last, or null.
    const AvailCmdClass* command() const { return command_; }
    bool IsEmpty() const { return lines_.empty(); }
    bool isExecuted() const { return isExecuted_; }
    bool IsEmptyOrExecuted() const { return IsEmpty() || isExecuted_; }
    /// The keyword that still takes keys for its value, or null.
    TokenLineClass* GetActiveLine();
    int GetTokenCount() const;
    TokenId GetFirstTokenId() const;
    TokenId GetLastTokenId() const;
    const TokenLineClass* FindLineWithToken(TokenId id) const;
    bool HasToken(TokenId id) const { return FindLineWithToken(id) != nullptr; }
    /// As the operator reads it; a "*" at the end says that it was carried out.
    QString GetText() const;
    /// Moves with every change of the line.
    int changeStamp() const { return changeStamp_; }

    // --- For commands ---

    /// Begins the first command that fits the key; null when none does.
    TokenLineClass* StartCommand(Key key);
    /// The command's keyword of this key joins the line, if it has one that fits now.
    bool MatchKey(Key key);
    /// Completes the value that is being typed.
    void FinishActiveValue();
    /// For a command that is done: the line can be read until the next one begins, and goes to the log file.
    void MarkExecuted();
    /// Asks whether the operator is sure, once the command is complete. True when Enter was the answer; the question
    /// has left the line then.
    bool Confirm();
    void Clear();
    /// Puts a text in the place of what was typed last.
    void SetLastLineText(const QString& text);
    /// The level in percent that a keyword without a number means.
    int GetDefaultLevel() const;
    /// "~~" becomes the selected fixtures.
    QString FillInSelection(QString text) const;

    /// A cue or look was loaded into the programmer, and is still there.
    bool HasEditedItem() const;
    /// That item takes the programmer's values; without one the screen asks what is to be updated.
    void UpdateEditedItem();

    /// Comes with a key: the position of a fader or wheel, a mask of attribute families, a page.
    std::int32_t valueX = 0;

  private:
    // --- From the surface to the line, in KeyEntry.cpp ---
    void TakeWaitingKeys();
    void TakeKey(Key key, KeyEvent event, int extra);
    void EnterKey(Key key, KeyEvent event, int extra);
    void HoldShift(bool isPress);
    void LockConsole(bool isLocked);
    void SendToMainConsole(Key key, bool isPress, int extra);
    void RunMacro(int number);
    void ToggleRecording(int number);

    // --- What a key does on the line, in KeyHandler.cpp. These answer whether it meant anything. ---
    bool RetypeLooks(Key key);
    bool CloseSelection(Key key);
    bool TypeKey(Key key);
    bool BeginCommand(Key key);
    bool BeginWithNumber(Key key);
    bool TypeObject(Key key);
    bool TypeValue(Key key);
    /// What ends the number of an attribute is meant for that attribute.
    bool TypeBehindAttributeNumber(TokenLineClass& number, Key key);
    /// "5.1" becomes "5 Pan": the number behind the point names an attribute. False when the fixture has none such.
    bool NameTypedAttribute(TokenLineClass& number);

    /// Begins a command that selects, with nothing selected.
    void BeginSelection(Key key);
    /// The key for what a bare number means behind the command.
    Key GetImpliedObject() const;
    void CompleteValue(TokenLineClass& line, Key key);
    void TakeBackToken(TokenLineClass& line);
    /// Clear where no value is being typed, or with Shift; returns the key that the line goes on with.
    Key TakeBackKeyword();
    void Execute();

    void AppendLine(const KeywordEntry& keyword, TokenClass token);
    void Changed() { NextSequenceNumber(changeStamp_); }

    SessionClass& session_;
    const AvailCmdClass* command_ = nullptr;
    std::list<TokenLineClass> lines_;
    bool isExecuted_ = false;
    int changeStamp_ = 0;
    CmdLineMacroStore macroStore_;

    // A command may start a cue whose macro types. Those keys wait until the command is done with the line.
    bool isExecuting_ = false;
    bool isTakingWaitingKeys_ = false;
    std::vector<RecordedKey> waitingKeys_;
};

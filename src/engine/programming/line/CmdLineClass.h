#pragma once

#include <list>
#include <optional>
#include <span>

#include "core/PtrMapClass.h"
#include "programming/keys/CmdLineMacroStore.h"
#include "programming/keys/KeyMemory.h"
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
    void ProcessKey(const KeyStroke& stroke, int extra = 0);
    /// Handles a key on this line, without regard to lock, macros and surfaces. Commands type with it too.
    void HandleKey(const KeyStroke& stroke);
    /// Ends what is being typed, for a key that does something by itself. Fixtures get what was typed for them; other
    /// commands wait on for the operator's Enter, and a question is withdrawn.
    void EndEntry();
    /// Presses the digits of a number.
    void TypeNumber(int number);
    /// Another key than an answer withdraws the question, with the command that asked. None stands for any key that is
    /// not typed.
    void AnswerQuestion(Key key);
    /// Goes on with a command such as Record that another line waits for the cue or look of.
    void TakeOver(CmdLineClass& other);
    /// After a macro that typed commands of its own: the operator goes on with what he had half typed.
    void GiveBackToOperator();
    /// What is typed next has nothing to do with the command before it: a script's text begins or ends. A macro leaves
    /// the operator's commands alone.
    void LeaveCommandBefore();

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
    TokenLineClass* StartCommand(const KeyStroke& stroke);
    /// The command's keyword of this key joins the line, if it has one that fits now.
    bool MatchKey(const KeyStroke& stroke);
    /// Completes the value that is being typed.
    void FinishActiveValue();
    /// For a command that is done: the line can be read until the next one begins, and goes to the log file.
    void MarkExecuted();
    /// The key for which the command is carried out: the one that was typed last, or the code that ends a value.
    Key key() const { return key_; }
    /// Asks whether the operator is sure, once the command is complete. True when he answered by Enter, before any
    /// other key; the question has left the line then. Where the items are others than he was asked about, the command
    /// is dropped: a cue that is deleted by touch gives its number to the next one.
    bool Confirm(std::vector<Handle> items = {});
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
    LastRecording GetLastRecording() const;

  private:
    // --- From the surface to the line, in KeyEntry.cpp ---
    void TakeWaitingKeys();
    void TakeKey(const KeyStroke& stroke, int extra);
    void EnterKey(const KeyStroke& pressed, int extra);
    /// Any yes to a recording is asked for once more when another cue has come up since the question.
    bool AsksAgain();
    /// After each key: has that of a command ended what was on the line? Right behind it, "Cue 3" and Enter belong to
    /// that command, for alone they would only hold the cue by hand. With more behind its number, such as a time, the
    /// cue begins a line of its own.
    void NoteEndOfLine(Key key, bool isAfterPause);
    /// The command that Enter would give the cue on the line to, or null.
    const KeywordEntry* GetCommandOfCue() const;
    void GiveCueToCommand();
    /// The command that goes on with this key at once, or None. Typed twice, as in "Goto Cue 2 Goto", it does so with a
    /// cue, look or group, and after a pause with a number. Elsewhere these select lights.
    Key FindCommandTypedAgain(Key next);
    /// A macro types commands of its own, and what the operator has half typed is put aside. Only keys that need
    /// fixtures before them, such as At, go on with his. False for an Enter that would carry out his.
    bool BeginAnewForMacro(const KeyStroke& stroke);
    void HoldShift(bool isPress);
    void LockConsole(bool isLocked);
    static void SendToMainConsole(const KeyStroke& stroke, int extra);
    void RunMacro(int number);
    void ToggleRecording(int number);

    // --- What a key does on the line, in KeyHandler.cpp ---
    void Type(KeyStroke stroke);
    /// Types the numbers behind a keyword again, with the words between them.
    void TypeList(const std::vector<TokenClass>& tokens);
    // These answer whether the key meant anything.
    bool RetypeLooks(const KeyStroke& stroke);
    bool CloseSelection(const KeyStroke& stroke);
    bool TypeKey(const KeyStroke& stroke);
    bool BeginCommand(const KeyStroke& stroke);
    /// What is being typed ends where a key begins another command. Values that are complete are set; a command that
    /// still waited for Enter is dropped.
    bool BeginNextCommand(const KeyStroke& stroke);
    /// "Undo Record" or "Cue Delete", and now the key of a cue: what is being typed is "Record Cue 5", behind a line
    /// that was left half typed. It goes on as that, and nothing is done before its Enter.
    void BeginWithLastWord(Key next);
    /// "Undo 2" can't go on with Thru, nor "Record 2 Thru 4" with At: these turn out to be fixtures, and the key is one
    /// of those that go on with them.
    bool BeginWithLooseNumber(const KeyStroke& next, std::span<const Key> keys);
    bool BeginWithNumber(Key key);
    bool TypeObject(Key key);
    bool TypeValue(const KeyStroke& stroke);
    /// A key behind the number of an attribute acts on that attribute.
    bool TypeBehindAttributeNumber(TokenLineClass& number, const KeyStroke& stroke);
    /// "5.1" becomes "5 Pan": the number behind the point names an attribute. False when the fixture has none such.
    bool NameTypedAttribute(TokenLineClass& number);

    /// Begins a command that selects, with nothing selected.
    void BeginSelection(Key key);
    /// The key for what a bare number means behind the command.
    Key GetImpliedObject() const;
    void CompleteValue(TokenLineClass& line, Key key);
    void TakeBackToken(TokenLineClass& line);
    /// Carries out Clear, with Shift or where no value is being typed; returns the key that the line goes on with.
    Key TakeBackKeyword();
    void Execute();

    /// A keyword that begins a command, and its token.
    struct Beginning {
        const AvailCmdClass& command;
        const KeywordEntry& keyword;
        TokenClass token;
    };
    std::optional<Beginning> FindCommand(const KeyStroke& stroke) const;
    /// The command that the key would begin if the present one were done.
    std::optional<Beginning> FindNextCommand(const KeyStroke& stroke);
    void AppendLine(const KeywordEntry& keyword, TokenClass token);
    void Changed() { NextSequenceNumber(changeStamp_); }

    SessionClass& session_;
    const AvailCmdClass* command_ = nullptr;
    std::list<TokenLineClass> lines_;
    bool isExecuted_ = false;
    Key key_ = Key::None;
    bool isAnswered_ = false;  ///< the Enter that is being handled says yes to the question on the line
    std::vector<Handle> askedItems_;
    std::optional<Handle> cueWhenAsked_;  ///< on stage, where that is to be recorded
    bool isAskedByMacro_ = false;         ///< who was asked, a macro or the operator, must answer too
    bool isTypedByMacro_ = false;         ///< the last key
    int changeStamp_ = 0;
    CmdLineMacroStore macroStore_;

    EndedCommand endedBy_;  ///< by the key that was pressed last, if it was so

    /// What the operator had half typed when a macro began to type.
    struct Draft {
        const AvailCmdClass* command;
        std::list<TokenLineClass> lines;
        std::vector<Handle> savedSelection;
        KeyMemory keys;
    };
    std::optional<Draft> operatorsDraft_;

    // A command may start a cue whose macro types. Those keys wait until the command is done with the line.
    bool isExecuting_ = false;
    bool isTakingWaitingKeys_ = false;
    std::vector<RecordedKey> waitingKeys_;
};

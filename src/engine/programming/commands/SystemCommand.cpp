#include "core/EngineState.h"
#include "programming/SessionClass.h"
#include "programming/commands/Commands.h"
#include "programming/line/EnablePredicates.h"
#include "programming/line/KeywordTables.h"
#include "show/ShowFiles.h"

// The command that ends the program, or switches the console off.

namespace {
void SetLastText(CmdLineClass& line, const QString& text) { line.lines().back().SetText(0, text); }

/// Enter is the answer yes; the operator is asked again until the show is saved.
void OfferToSave(CmdLineClass& line, Key key) {
    if (key == Key::Question) return;
    const bool hasPath = !currentShowPath.isEmpty();
    if (key == Key::Enter && hasPath) SaveShow();
    line.HandleKey(Key::Question);
    if (key == Key::Enter && !hasPath) line.session().softKeys.AskScreen(ScreenRequest::SaveShow);
}

void Exit(CmdLineClass& line) {
    line.Clear();
    line.MarkExecuted();
    line.session().GetProgrammer().keys.last.key = Key::None;
    line.session().QueueKey(Key::ShutDown, KeyEvent::Press);
    RequestEngineExit();
}
}  // namespace

void ExecuteSystem(CmdLineClass& line, TokenLineClass*) {
    const Key key = line.key();
    const TokenId last = line.GetLastTokenId();
    if (last == TokenId::ExitCancelled || key == Key::Clear) {
        line.Clear();
    } else if (IsShowModifiedWithoutExit(line)) {
        OfferToSave(line, key);
    } else if (key != Key::Enter) {
        // Behind the command's own word: exit and power off must be told apart.
        const QString command = line.lines().size() == 1 ? line.lines().front().keyword.displayText : "";
        if (last != TokenId::Undo) SetLastText(line, command + ">> Are You Sure? <<");
    } else if (line.GetFirstTokenId() == TokenId::Exit) {
        Exit(line);
    } else {
        SetLastText(line, ">> SHUTTING DOWN <<");
        consoleShutdownRequested = true;
    }
}

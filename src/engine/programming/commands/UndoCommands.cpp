/*
 * Takes back recordings, deletions and manual values, and brings back a programmer that was
 * released. ExecuteUndo decides by the last part of the line: a second Undo releases, Record,
 * Update and Delete wait for Enter and take back an edit, and other words restore values by
 * family. ExecuteRedo restores the cleared programmer when the line begins with the release.
 */
#include "playback/ValueFilter.h"
#include "playback/undo/Undo.h"
#include "programming/commands/Commands.h"
#include "programming/commands/ParsedLine.h"
#include "values/Programmer.h"

// The commands that take back, and bring back what was released.

namespace {
void UndoChange(CmdLineClass& line, LastEdit which) {
    // The description is fetched before TakeBack, while the edit is still there to be described.
    const QString edit = DescribeEdit(line.session().state, which);
    switch (TakeBack(line.session().state, which)) {
        case UndoResult::Done:
            // It may have been made by touch, and long ago.
            line.lines().back().SetText(0, line.lines().back().tokens().front().text + " " + edit);
            return line.MarkExecuted();
        case UndoResult::Nothing:
            return Refuse(line, " >> NOTHING TO UNDO <<");
        case UndoResult::Locked:
            return Refuse(line, lockedText);
        case UndoResult::NoPlace:
            return Refuse(line, " >> NUMBER IS TAKEN <<");
    }
}

/// The selected fixtures go back to the values that they had before; without any, all do.
void UndoValues(const SessionState& session, std::uint32_t families) {
    const Handle buffer = session.GetOutputBuffer();
    const RowTableClass selected = GetSelectedFixtureHandles(buffer);
    // A null pointer stands for no restriction to fixtures. The filter points to the local table,
    // which has to live as long as the filter is used.
    const ValueFilter filter{selected.IsEmpty() ? nullptr : &selected, families};
    attributePool->ForEach([&](AttributeClass& attribute) {
        if (filter.IsFor(attribute)) attribute.RestorePreManualValue(buffer);
    });
}

/// Undo twice, and each one after that, clears the programmer by one step.
void Release(CmdLineClass& line) {
    // The second Undo is taken off and the first part cut down to its keyword, so that the line
    // has the form of a single command again. The clearing itself is left to the ClearValues key.
    line.lines().pop_back();
    TokenLineClass& first = line.lines().front();
    while (first.GetTokenCount() > 1) first.RemoveLastToken();
    first.SetToken(0, {TokenId::Undone, "Release"});
    line.HandleKey(Key::ClearValues);
}
}  // namespace

void ExecuteUndo(CmdLineClass& line, TokenLineClass*) {
    const SessionState& state = line.session().state;
    if (line.lines().size() == 1) {
        const bool isEntered = line.key() == Key::Enter;
        // Enter right after Undo stands for all attributes, so that key is typed in its place.
        if (isEntered) line.HandleKey(Key::AllAttributes);
        return;
    }
    switch (const TokenId what = line.lines().back().GetTokenId(0)) {
        case TokenId::Undo:
            Release(line);
            break;
        case TokenId::RecordItem:
        case TokenId::Update:
        case TokenId::Delete:
            // An edit of the show is taken back on Enter only, whereas the restoring of values
            // below doesn't wait for it.
            if (line.key() != Key::Enter) return;
            return UndoChange(line, what == TokenId::Delete ? LastEdit::Deletion : LastEdit::Recording);
        default:
            // At means the intensity alone; for other words FamiliesOfFilter tells the families.
            UndoValues(state, what == TokenId::At ? std::uint8_t{intensityFamily} : FamiliesOfFilter(what));
    }
    line.MarkExecuted();
}

void ExecuteRedo(CmdLineClass& line, TokenLineClass*) {
    if (line.GetFirstTokenId() == TokenId::UndoRelease) {
        RestoreClearedProgrammer(line.session().state);
    } else if (line.lines().size() < 2) {
        return;
    }
    line.MarkExecuted();
}

/*
 * While a line holds a palette page, this code turns what was typed into a ranked list of that
 * page's looks and applies the chosen one. ExecutePalette ranks anew into session.palettes as long
 * as a keyword is still active; once none is, Enter hands the front entry to TakePalette. That
 * recalls the look into the session's state and then ends the line.
 */
#include "programming/commands/PaletteCommand.h"

#include "playback/looks/LookSearch.h"
#include "programming/SessionClass.h"
#include "values/ValueCommands.h"

namespace {
void MatchPalettes(SessionClass& session, const TokenLineClass& keyword) {
    LookPageClass* const page =
        PtrMapClass::Find(lookPagePool, Handle(static_cast<std::uint32_t>(keyword.GetTokenValue(0))));
    if (page == nullptr) return;
    QString text;
    for (const TokenClass& token : keyword.tokens()) text += token.typedText;
    if (keyword.GetTokenId(-1) == TokenId::PaletteMatch) text = "#";
    const AttributeFamily family{session.GetProgrammer().encoderFamily};
    session.palettes = SortLooks(*page, text, family, session.state.GetOutputBuffer());
}
}  // namespace

bool IsPaletteOpen(const CmdLineClass& line) { return !line.isExecuted() && line.HasToken(TokenId::PalettePage); }

void ExecutePalette(CmdLineClass& line, const TokenLineClass* active) {
    SessionClass& session = line.session();
    if (active != nullptr) {
        MatchPalettes(session, *active);
    } else if (line.key() == Key::Enter) {
        // Without a match Enter still finishes the line, and front() is not reached on an empty
        // list.
        if (session.palettes.empty()) return line.MarkExecuted();
        TakePalette(line, session.palettes.front());
    }
}

QString NameOfPalette(const LookClass& look) {
    if (!look.label.isEmpty()) return look.label;
    const LookPageClass* const page = look.GetPage();
    return (page == nullptr ? "Look" : page->name) + " " + QString::number(look.number / 1000);
}

void TakePalette(CmdLineClass& line, Handle look) {
    SessionClass& session = line.session();
    const LookClass* const palette = PtrMapClass::Find(lookPool, look);
    if (palette == nullptr) return;
    RecallValues(session.state, {.item = look});
    session.GetProgrammer().isSelectionFinished = true;
    line.SetLastLineText(NameOfPalette(*palette));
    // The line already shows the look's name here, but stays open for another try.
    if (session.isShiftHeld) return;
    line.MarkExecuted();
    line.Clear();
}

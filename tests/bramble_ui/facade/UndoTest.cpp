/*
 * Makes random edits to a small show and takes each one back, to prove that an undo restores what
 * was recorded. The state is written out as text before an edit and after its undo, and the two
 * texts have to match; what the text leaves out is not compared. Each seed begins with a freshly
 * built show and then plays, sets lights, draws one edit from a table and undoes it, up to twelve
 * times. An edit names its kind, since recordings and deletions are taken back separately.
 */
#include <map>
#include <random>

#include "RunningFacade.h"
#include "playback/cues/CueEffects.h"
#include "playback/cues/CueListClass.h"
#include "playback/looks/LookPageClass.h"
#include "playback/undo/Undo.h"
#include "programming/SessionClass.h"

namespace {
// Each cell is followed by its payload, so a changed value shows up in the text as well as a lost
// or additional cell.
QString TextOf(const RowTableClass& ranges) {
    QString text;
    ranges.ForEachValue([&](RowTableClass::Cell cell, RowTableClass::Row payload) {
        text += QString(" %1").arg(cell, 0, 16);
        for (const RowTableClass::Cell value : payload) text += QString(":%1").arg(value);
    });
    return text;
}

QString TextOf(const RunItemWithAttributesClass& item) {
    QString text = QString("%1 '%2' mode %3, after %4: ")
                       .arg(item.number)
                       .arg(item.label)
                       .arg(static_cast<int>(item.recordMode))
                       .arg(item.followTime);
    // The semicolon keeps the tables apart: a cell that moved from one table to the next could
    // otherwise leave the text unchanged.
    for (const RowTableClass* table : {&item.values, &item.timingTable, &item.markTable}) text += TextOf(*table) + ";";
    for (const Handle fixture : item.intensityOrder) text += QString(" %1").arg(fixture.fixtureNumber());
    for (const auto& part : item.parts) {
        for (const auto& group : part.groups) text += QString(" %1+%2").arg(group.delay).arg(group.time);
    }
    for (const StoredEffect& effect : cueEffects->GetEffects(item)) text += " effect on " + effect.fixtureText;
    return text + "\n";
}

/// All that the show has recorded, and where its playlists stand.
std::string TextOfShow() {
    QString text;
    cueListPool->ForEach([&](const CueListClass& list) {
        // The exclamation mark stands for a list that has not been released, so an undo that
        // starts or stops a playlist is noticed too.
        text += QString("%1 at %2%3\n").arg(list.name).arg(list.GetCurrentIndex()).arg(list.run.isReleased ? "" : "!");
        for (int i = 0; i < list.GetItemCount(); ++i) text += "  " + TextOf(*list.GetItem(i));
    });
    lookPagePool->ForEach([&](const LookPageClass& page) {
        if (page.isFree || page.systemPage) return;
        text += page.name + "\n";
        for (int i = 0; i < page.GetItemCount(); ++i) {
            const LookClass& look = *page.GetItem(i);
            text += QString("  type %1 ").arg(static_cast<int>(look.type)) + TextOf(look);
        }
    });
    return text.toStdString();
}

class UndoTest : public RunningFacade {
  protected:
    struct Edit {
        LastEdit kind;
        std::string name;
        std::function<void()> make;
    };
    static Edit Typed(LastEdit kind, const std::string& keys) {
        return {kind, keys, [=] { Run("KX.UIMacro('{clear}{clear}" + keys + "')"); }};
    }
    Edit ChooseEdit();
    void BuildShow();
    static std::vector<std::int32_t> Lights() {
        std::vector<std::int32_t> levels;
        for (std::uint32_t fixture = 1; fixture <= 9; ++fixture) levels.push_back(Value(fixture));
        return levels;
    }
    static SessionState& session() { return ConsoleSession()->state; }
    // The generator's numbers are fixed by the C++ standard while those of its distributions are
    // not, so the remainder gives a seed the same numbers on other platforms. The count must be
    // above zero.
    int Draw(int count) { return static_cast<int>(random_() % static_cast<unsigned>(count)); }

    std::mt19937 random_;
};

void UndoTest::BuildShow() {
    ShowApi::newShowFromTemplate("Undo", "");
    Select({0, 1});
    PaletteApi::recordPalette(Family::intensity, 0, "Front");
    ClearProgrammer();
    for (int n = 0; n < 3; ++n) {
        // For n = 1, light 1 at 40 is recorded into the first playlist, light 4 at 50 is set for
        // the second, and light 7 at 70 goes alone into memory 1.
        Light(n, 30 + 10 * n);
        CueApi::addCueToPlaylist(0, n, false, {}, "");
        Light(n + 3, 50);
        CueApi::addCueToPlaylist(1, n, false, {}, "");
        ClearProgrammer();
        Light(n + 6, 70);
        MemoryApi::recordMemoryLook(0, n, false);
        ClearProgrammer();
    }
    Run("KX.UIMacro('1@{group}1{enter}{record}{cue}9{enter}')");
    Pass(0ms);
    ClearProgrammer();
}

UndoTest::Edit UndoTest::ChooseEdit() {
    constexpr LastEdit recording = LastEdit::Recording;
    constexpr LastEdit deletion = LastEdit::Deletion;
    // All arguments are drawn before the table is built, so a call takes five numbers from the
    // generator whichever edit it picks. With cue 0 the move goes to place 2, with cue 2 to place
    // 0, and with cue 1 it stays where it is.
    const int cue = Draw(3);
    const int playlist = Draw(2);
    const int memory = Draw(3);
    const std::string number = std::to_string(Draw(4) + 1);
    const RecordSource byHand;
    const RecordSource copied{RecordSource::cue, playlist, cue};
    const std::vector<Edit> edits = {
        Typed(recording, "{record}{cue}" + number + "{enter}{enter}"),
        Typed(recording, "{record}{cue}" + number + "/6{enter}{enter}"),
        Typed(recording, "{update}{cue}" + number + "{enter}{enter}"),
        Typed(recording, "{cue}" + number + "{update}{enter}"),
        Typed(recording, "{record}{look}" + number + "/5{enter}{enter}"),
        Typed(recording, "{record}{group}" + number + "{enter}{enter}"),
        Typed(deletion, "{delete}{cue}" + number + "/3{enter}{enter}"),
        Typed(deletion, "{delete}{look}" + number + "/3{enter}{enter}"),
        Typed(deletion, "{delete}{group}1{enter}{enter}"),
        {recording, "KX.RecordCue", [=] { Run("KX.RecordCue('Playlist 2'," + number + ",3)"); }},
        {recording, "new cue", [=] { CueApi::insertCueAfter(playlist, cue, byHand, "New"); }},
        {recording, "replace cue", [=] { CueApi::addCueToPlaylist(playlist, cue, true, byHand, "New"); }},
        {recording, "update cue", [=] { CueApi::updateCue(playlist, cue); }},
        {recording, "copy cue", [=] { CueApi::insertCueAfter(1 - playlist, cue, copied, "Copy"); }},
        {recording, "move cue", [=] { CueApi::movePlaylistEntry(playlist, cue, 2 - cue); }},
        {recording, "update", [=] { PaletteApi::applyUpdate(PaletteApi::updateSources(playlist)); }},
        {recording, "memory", [=] { MemoryApi::recordMemoryLook(0, memory, cue == 0); }},
        {recording, "copy memory", [=] { MemoryApi::copyMemory(0, memory, copied, "Copy"); }},
        {deletion, "delete cue", [=] { CueApi::removePlaylistEntry(playlist, cue); }},
        {deletion, "delete memory", [=] { MemoryApi::deleteMemory(0, memory); }},
        {deletion, "delete palette", [] { PaletteApi::deletePalette(Family::intensity, 0); }},
    };
    // The remainder depends on the size of the table, so a new entry changes what the existing
    // seeds draw.
    return edits[static_cast<std::size_t>(Draw(static_cast<int>(edits.size())))];
}
}  // namespace

TEST_F(UndoTest, IsWhole) {
    // An unset or unreadable variable counts as 0, so at least 8 seeds run; a value of 50 gives
    // 50.
    const int count = std::max(qEnvironmentVariableIntValue("TESSARY_SEEDS"), 8);
    for (int seed = 1; seed <= count && !HasFailure(); ++seed) {
        random_.seed(static_cast<unsigned>(seed));
        BuildShow();
        for (int step = 0; step < 12 && !HasFailure(); ++step) {
            if (Draw(2) == 0) Run("API.PlaylistGo('Playlist " + std::to_string(Draw(2) + 1) + "')");
            if (Draw(4) == 0) MemoryApi::setMemoryLevel(0, Draw(3), fullLevel / 2, 0);
            if (Draw(3) > 0) Light(Draw(9), 10 * Draw(11));
            Pass(3s);
            const Edit edit = ChooseEdit();
            const std::string name = "seed " + std::to_string(seed) + ": " + edit.name;
            const std::string before = TextOfShow();
            edit.make();
            Pass(3s);
            // Without a change there may be nothing to take back. This also skips the clearing at
            // the end, so the programmer's contents go on into the next step.
            if (TextOfShow() == before) continue;
            const std::vector<std::int32_t> lights = Lights();
            EXPECT_EQ(TakeBack(session(), edit.kind), UndoResult::Done) << name;
            EXPECT_EQ(TextOfShow(), before) << name;
            Pass(3s);
            // An undone recording has to leave the light as it stood after the edit; deletions are
            // exempt from this.
            if (edit.kind == LastEdit::Recording) EXPECT_EQ(Lights(), lights) << name;
            // Earlier edits that changed the text were undone in their own step, so a second undo
            // must find nothing left.
            EXPECT_NE(TakeBack(session(), edit.kind), UndoResult::Done) << name << ", twice";
            ClearProgrammer();
        }
    }
}

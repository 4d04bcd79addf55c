/*
 * Checks the tool strips and the status bar against the state of a running show. Strips made by
 * the fixture note their signals in one string, which is emptied on reading, while the strips of
 * the tabs are judged by a text of their labels with marks for active and disabled tools. The
 * tests change selection, playlists, groups or encoder family and then compare that text. The
 * status bar is read through its contents after a refresh, so its timing is driven by hand.
 */
#include <gmock/gmock.h>

#include "bramble_ui/RunningScreen.h"
#include "bramble_ui/facade/MemoryApi.h"
#include "bramble_ui/frame/StatusBar.h"
#include "bramble_ui/frame/strips/ControlToolStrips.h"
#include "bramble_ui/frame/strips/StripCode.h"
#include "show/ShowFileClass.h"

namespace {
/// The strips of the tabs, and others in an empty main region.
class ToolStrips : public RunningScreen {
  protected:
    PanelRows Panels() override { return {}; }

    /// Its reports are noted as "+id" and "-id".
    template <class Strip>
    Strip* Add() {
        auto* const strip = new Strip(QRectF(0, 0, 696, 70), Screen().mainRegion());
        QObject::connect(strip, &ToolStrip::toolActivated,
                         [this](QVariant, QVariant id) { reports_ += '+' + id.toString(); });
        QObject::connect(strip, &ToolStrip::toolDeactivated,
                         [this](QVariant, QVariant id) { reports_ += '-' + id.toString(); });
        return strip;
    }
    // Emptying on reading lets each expectation cover just what happened since the one before.
    QString Reports() { return std::exchange(reports_, {}); }
    /// The main tools of a strip; the active one has a star, a disabled one brackets.
    static QString Tools(const ToolStrip* strip = Screen().toolStrips()->currentToolStrip()) {
        QStringList labels;
        for (const ToolStripTool& tool : strip->mainTools()) {
            // Labels can hold line breaks or double spaces; simplified() turns them into single
            // spaces for comparison.
            labels += (tool.enabled ? tool.label : '(' + tool.label + ')').simplified() + (tool.active ? "*" : "");
        }
        return labels.join(',');
    }

  private:
    QString reports_;
};
}  // namespace

TEST_F(ToolStrips, AnswerTouchesByTheirSelectionMode) {
    using enum ToolStrip::SelectionMode;
    // The signals expected for touching a, b, b and last, then the tools afterwards. In Radio the
    // second b is silent, in ReleasableRadio it releases, and in Toggle it reports a plus again
    // although b goes off.
    const std::tuple<ToolStrip::SelectionMode, QString, QString> modes[] = {
        {Radio, "+1-1+2+9", "a,b*,(c)"},
        {ReleasableRadio, "+1-1+2-2+9", "a,b,(c)"},
        {Toggle, "+1+2+2+9", "a*,b,(c)"},
        {Momentary, "+1-1+2-2+2-2+9-3", "a,b,(c)"},
    };
    for (const auto& [mode, reports, tools] : modes) {
        const std::unique_ptr<ToolStrip> strip(Add<ToolStrip>());
        strip->setSelectionMode(mode);
        for (const int id : {1, 2, 3}) strip->addTool({id, QChar('a' + id - 1)});
        // The last tool stands apart from the main ones: touching it leaves b active in Radio, and
        // it is missing from the expected labels.
        strip->addTool({9, "last"}, true);
        TouchAt(PlaceOf(strip.get(), 0.01));  // the title counts as the first slot
        for (const char* label : {"b", "b", "last"}) TouchTool(label);
        EXPECT_EQ(Reports(), reports);
        strip->setToolEnabled(3, false);
        // The centre of the disabled c, then a place without a tool. Pressing either must report
        // nothing.
        for (const QPointF place : {strip->mapToScene(strip->toolRect(3).center()), PlaceOf(strip.get(), 0.6)}) {
            FingerDown(place);
            EXPECT_EQ(Reports(), "");
            // Holds for the finger on c and not for the empty place, as 0.6 of 696 is about 418.
            // The labels are compared while the finger is still down.
            if (place.x() < 300) {
                EXPECT_EQ(Tools(strip.get()), tools);
            }
            FingerUp(place);
            // Drops whatever lifting the finger has reported, so that the next press starts with
            // an empty string.
            Reports();
        }
    }
}

TEST_F(ToolStrips, OfGroupsSelectLights) {
    EXPECT_TRUE(Tools().startsWith("All,None,")) << Tools().toStdString();
    TouchSubItem("Tools");
    // Nothing is selected yet, so the tools that need a selection are disabled; Odd can be touched
    // once All has selected the lights.
    EXPECT_EQ(Tools(), "Above 0%,(Captured),(Invert),(Odd),(Even),(Randomize),(RemDim)");
    TouchSubItem("Type");
    TouchTool("All");
    EXPECT_EQ(SelectionApi::selectedFixtureCount(), 100);
    EXPECT_TRUE(Log().contains("\tPress Select By Type All\n"));
    TouchSubItem("Tools");
    TouchTool("Odd");
    EXPECT_EQ(SelectionApi::selectedFixtureCount(), 50);
    Screenshot("dynamic tools");

    TouchSubItem("Groups");
    for (int group = 1; group <= 11; ++group) {
        // The macro clears first, so each group is recorded from the one light of its own number.
        Run(QString("KX.UIMacro('{clear}{clear}%1{@}50{enter}') KX.RecordLook('Group', %1, 'G%1')")
                .arg(group)
                .toStdString());
        Refresh();
        if (group == 10) {
            EXPECT_TRUE(Tools().endsWith("G9,G10")) << Tools().toStdString();
        }
    }
    // Ten groups fit. With the eleventh, the slot of G10 turns into More.
    EXPECT_TRUE(Tools().endsWith("G9,More")) << Tools().toStdString();
}

TEST_F(ToolStrips, OfThePlaybackFollowTheShow) {
    TouchTab(Tab::Play);
    ASSERT_EQ(MemoryApi::addMemoryPage(1, "Act two"), 1);
    playbackState().setMemoryPage(1);
    EXPECT_TRUE(Tools().contains("Act two*")) << Tools().toStdString();
    // Choosing a page must also take the star from the page that was active before.
    EXPECT_EQ(Tools().count('*'), 1);

    TouchSubItem("L Playback");
    EXPECT_EQ(Tools(), "Transport*,Options,Timecode,(Rate),(Chase)");
    PlaylistApi::setPlaylistChaseFlags(0, ChaseFlag::chase | ChaseFlag::bounce);
    PlaylistApi::setPlaylistName(0, "A playlist with a name of forty letters.");
    Screenshot("playlist tools");
    // Turning the playlist into a chase enables Rate and Chase and disables Timecode; the strip
    // follows without being opened again.
    EXPECT_EQ(Tools(), "Transport*,Options,(Timecode),Rate,Chase");

    while (PlaylistApi::playlistCount() < 12) PlaylistApi::addPlaylist(-1, "Another list");
    TouchTab(Tab::Record);
    TouchSubItem("Cue");
    playbackState().selectRecordPlaylist(11);
    // Touched again so that the strip is built anew for the playlist just selected. Index 11 is
    // the last of twelve, beyond the nine tools shown.
    TouchSubItem("Cue");
    EXPECT_EQ(Screen().toolStrips()->currentToolStrip()->mainTools().size(), 9u);
    EXPECT_FALSE(Tools().contains('*')) << "the list to record into has no slot";
    Screenshot("playlists");
    TouchSubItem("Group");
    EXPECT_EQ(Screen().toolStrips()->currentToolStrip(), nullptr);
}

TEST_F(ToolStrips, OfEncoderBanksRememberOneForEachFamily) {
    Run("KX.SetFixtureType(1, 'Generic', 'Moving Spot', '16 bit')");
    SelectionApi::setFixtureSelected(0, true);
    const QList<EncoderBank> banks = SelectionApi::encoderBanks(Family::shape);
    // The test names banks 0 and 1, so a fixture type with fewer would make the lookups below run
    // out of range.
    ASSERT_GE(banks.size(), 2);
    const auto report = [&](qsizetype bank) { return '+' + QString::number(banks[bank].id); };
    auto* const strip = Add<EncoderPageSelectToolStrip>();
    consoleDisplay->encoderFamily = Family::shape;
    // Refreshing again with the same family and bank must not report the bank a second time.
    for (int again = 0; again < 3; ++again) strip->refresh();
    EXPECT_EQ(Reports(), report(0));
    // The color key is not that of the current family and does nothing; the shape key steps from
    // bank 0 to bank 1.
    for (const ConsoleKeyCode key : {ConsoleKey::color, ConsoleKey::shape}) strip->buttonDown(key);
    EXPECT_EQ(Reports(), report(1));
    // Goes to another family and back, which must bring bank 1 again and not the first.
    for (const int family : {Family::position, Family::shape}) {
        consoleDisplay->encoderFamily = family;
        strip->refresh();
    }
    EXPECT_TRUE(Reports().endsWith(report(1)));
    KeyDown(ConsoleKey::leftShift);
    // With Shift the steps go backwards: from 1 to 0, then round to the last bank.
    for (int step = 0; step < 2; ++step) strip->buttonDown(ConsoleKey::shape);
    EXPECT_EQ(Reports(), report(0) + report(banks.size() - 1));
}

TEST_F(ToolStrips, TheStatusBarSaysWhatMustNotBeForgotten) {
    StatusBar& bar = *Items<StatusBar>().first();
    // Refreshes before reading, so contents() is also up to date for the checks that follow a call
    // of centre().
    const auto centre = [&] { return bar.refresh(), bar.contents().centre.text; };
    EXPECT_THAT(centre().toStdString(), testing::MatchesRegex("[A-Z][a-z]{2} [A-Z][a-z]{2} [0-9]+ [0-9:]+ [ap]m"));
    EXPECT_EQ(bar.contents().sides[0].master, (StatusBar::Text{"[GM: 100%] ", false}));
    MoveFader(ConsoleFader::grandMaster, 57);
    EXPECT_EQ(bar.contents().sides[0].master, (StatusBar::Text{"[GM: 57%] ", true}));
    Press(ConsoleKey::blackout);
    bar.nextSecond();
    EXPECT_EQ(bar.contents().sides[1].master, (StatusBar::Text{"[ BO ]", true}));
    EXPECT_EQ(Lamp(ConsoleKey::blackout).blinkPattern(), Blink::even);

    Run("KX.RecordCue('Playlist 1', 1, 'Seventeen letters') API.PlaylistGo('Playlist 1')");
    PlaylistApi::setPlaylistTimecodeSource(0, TimecodeSource::external);
    PlaylistApi::setPlaylistLocked(0, true);
    Wait(100ms);
    playbackState().setMemoryPin(true);
    EXPECT_EQ(centre(), "MEMORY PIN");
    ProgrammerApi::setPinned(true);
    EXPECT_EQ(centre(), "PINNED, MEMORY PIN");
    ProgrammerApi::setPinned(false);
    // A cue name of seventeen letters is cut to twelve and three dots, fifteen in all.
    EXPECT_EQ(bar.contents().sides[0].playlist + bar.contents().sides[0].cue, "Playlist 1 (Seventeen le...)");
    ProgrammerApi::setHighlight(true, true);
    // The memory pin is still set, but the highlight takes its place in the centre.
    EXPECT_EQ(centre(), "HIGHLIGHT ACTIVE");
    Screenshot("status bar");

    OutputApi::setOutputsEnable(false);
    openShow->keepsCheckpoints = true;  // as after a save that failed
    std::map<QString, int> seconds;
    // The messages take turns as the seconds pass. Each of the two counted below fills 3 of 18
    // seconds, and its text counts in the dark phase of blinking too.
    for (int second = 0; second < 18; ++second) {
        bar.nextSecond();
        ++seconds[centre()];
    }
    EXPECT_EQ(seconds["OUTPUTS DISABLED"], 3) << "painted or not";
    EXPECT_EQ(seconds["SHOW NOT SAVED"], 3);
}

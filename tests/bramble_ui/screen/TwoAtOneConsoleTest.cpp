/*
 * Runs the same random performance twice, alone and with random typing mixed in, and compares the
 * stage after each step. Beside the console runs a small model of what typing should have stored;
 * at the end each prepared item is played back and compared with it. All random choices come from
 * the test's seed, so a failure can be repeated, and the story of the steps is printed with it.
 * The TypedPreview tests then check single cases by hand: wrong keys, locked or removed cues,
 * releases, effects and undone updates.
 */
#include <map>
#include <random>
#include <set>

#include "bramble_ui/RunningScreen.h"
#include "bramble_ui/facade/CueApi.h"
#include "bramble_ui/facade/EffectApi.h"
#include "bramble_ui/facade/FixtureApi.h"
#include "bramble_ui/facade/MemoryApi.h"
#include "programming/SessionClass.h"

// One plays at the touch screen, and one prepares cues and memories by keys, behind a Preview. The stage then has to be
// as if nobody typed, and each item holds in the end what was typed for it and stored by an answer. TESSARY_SEEDS names
// another number of seeds.

namespace {
/// Their levels in percent.
using Lights = std::map<int, int>;

/// The first four cues and memories are played. They have lights 1 to 6, the others 7 to 10.
constexpr int playedCount = 4;
// Keys count from 1 and indexes from 0, so {cue}5 is cue 4 here. One of the two indexes is set,
// and -1 in the other tells which kind of item it is.
constexpr struct Prepared {
    const char* keys;
    int cue = -1, memory = -1;
} prepared[] = {{"{cue}5", 4}, {"{cue}6", 5}, {"{cue}7", 6}, {"{look}5", -1, 4}, {"{look}6", -1, 5}};

// held_ runs parallel to prepared: the same index means the same item in both.
struct TwoAtOneConsole : RunningScreen, testing::WithParamInterface<unsigned> {
    // A plain remainder gives the same numbers with every standard library, which the standard
    // distributions do not promise. The count must be above 0.
    static int Any(std::mt19937& random, int count) { return static_cast<int>(random() % unsigned(count)); }
    static Lights Stage(int first, int last) {
        Lights stage;
        // Levels are read in thousandths of a percent and rounded, so 49600 counts as 50 and tiny
        // differences do not matter.
        for (int light = first; light <= last; ++light) stage[light] = qRound(Value(std::uint32_t(light)) / 1000.0);
        return stage;
    }
    void ReleaseAll() {
        ProgrammerApi::fullReleaseAllItems();
        // Six covers the four memories that are played and the two that are prepared. The wait
        // lets their fades end, so that nothing runs into what comes next.
        for (int memory = 0; memory < 6; ++memory) MemoryApi::setMemoryLevel(0, memory, 0, 0);
        Wait(4s);
    }
    void Record(const Prepared& item, const Lights& lights) {
        // Lights are numbered from 1 in the maps and from 0 in the API.
        for (const auto& [light, level] : lights) ProgrammerApi::setFixtureIntensity(light - 1, level);
        Wait(100ms);
        item.memory < 0 ? CueApi::addCueToPlaylist(0, item.cue, false, {}, {})
                        : MemoryApi::recordMemoryLook(0, item.memory, false);
        ReleaseAll();
    }
    void BuildShow() {
        ShowApi::newShowFromTemplate("Two", "");
        for (int item = 0; item < playedCount; ++item) {
            // Cue 2, for example, gets light 1 at 12, light 2 at 40, light 3 at 50 and light 6 at
            // 70. The cues differ, so a wrong one shows on stage.
            Record({"", item}, {{1, 10 + item}, {2, 20 * item}, {3, 50}, {4 + item % 3, 70}});
            Record({"", -1, item}, {{1 + item, 60}, {6, 20 * item}});
            // With toggle a bump outlasts its key press, so it still shows when the stage is read.
            MemoryApi::setMemoryBumpMode(0, item, MemoryBump::toggle);
        }
        held_.clear();
        for (const Prepared& item : prepared) {
            // The items get levels 1 to 5, one each. Typed levels begin at 10, so a failure shows
            // whether a level was recorded here or typed.
            const int level = 1 + static_cast<int>(held_.size());
            held_.push_back({{7, level}, {8, level}, {9, level}, {10, level}});
            Record(item, held_.back());
        }
    }
    void LightStage() {
        OutputApi::setFaderMaster(1);  // other tests move it
        for (int memory = 0; memory < playedCount; ++memory) MoveFader(ConsoleFader::memory1 + memory, 0);
        // These keys toggle, so they are pressed only when the blackout is on; otherwise they
        // would cause one.
        if (OutputApi::isGrandMasterBlackout()) Press(ConsoleKey::dbo);
        if (OutputApi::isFaderMasterBlackout()) Press(ConsoleKey::blackout);
    }

    void ExpectHeld() {
        for (std::size_t item = 0; item < held_.size(); ++item) {
            ReleaseAll();
            const auto& [keys, cue, memory] = prepared[item];
            // The item plays by itself after a full release, and the wait lets it reach its
            // levels. Lights 7 to 10 belong to the prepared items alone.
            cue < 0 ? MemoryApi::setMemoryLevel(0, memory, fullLevel, 0) : PlaylistApi::playlistGotoEntry(0, cue, true);
            Wait(6s);
            EXPECT_EQ(Stage(7, 10), held_[item]) << keys << story_;
        }
    }

    // --- Who plays ---

    void PlayOn(std::mt19937& random) {
        // All three numbers are drawn in each step, even if the deed needs fewer, so the player's
        // sequence stays the same whether or not somebody types.
        const int memory = Any(random, playedCount);
        const int level = Any(random, 101);
        const int deed = Any(random, 8);
        story_ += QString(" (%1 %2 %3)\n").arg(deed).arg(memory).arg(level).toStdString();
        switch (deed) {
            case 0:
                return Press(ConsoleKey::dbo);
            case 1:
                return Press(ConsoleKey::blackout);
            case 2:
                return Press(ConsoleKey::bump1 + memory);
            case 3:
                return MoveFader(ConsoleFader::memory1 + memory, level);
            case 7:
                // Without a preview this does nothing, so in the run without typing the step
                // passes idly.
                return PressWrongKey(memory, level % 3);
            case 4:
                // Play is listed twice, which makes it as likely as the other two together.
                return TouchTab(std::array{Tab::Select, Tab::Control, Tab::Play, Tab::Play}[std::size_t(memory)]);
            default:
                // At the fourth cue it goes back, since Go would lead into the prepared cues,
                // whose lights must stay dark in both runs.
                const bool isLast = PlaylistApi::playlistStatus(0).currentEntry == playedCount - 1;
                return Press(isLast ? ConsoleKey::leftBack : ConsoleKey::leftGo);
        }
    }

    /// Over a preview it asks, and Cancel leaves that alone. As a key that programs it withdraws a typed question.
    void PressWrongKey(int cue, int way) {
        if (!ProgrammerApi::isPreview()) return;
        // With nothing modified there would be no question to cancel, so this way falls through to
        // the record key below.
        if (way == 0 && ProgrammerApi::isProgrammerModified()) {
            ProgrammerApi::editCueInBlind(0, cue);
        } else {
            TouchTab(Tab::Select);
            Press(way == 1 ? ConsoleKey::release : ConsoleKey::record);
            isAsked_ = false;
        }
        Refresh();
        Touch("cancel");
        // The wrong key was pressed on Select, while the player goes on from Play.
        TouchTab(Tab::Play);
    }

    // --- Who types ---

    void Type(const std::string& keys, Key last = Key::None) {
        story_ += keys + (last == Key::Preview ? "{preview}" : "");
        Run("KX.UIMacro('" + keys + "')");
        if (last != Key::None) ConsoleSession()->GetProgrammer().commandLine.ProcessKey(last);
    }
    /// To another item, or to the stage.
    void Go(int item) {
        item < 0 ? Type("{displaylive}") : Type(prepared[item].keys, Key::Preview);
        if (item >= 0 && prepared[item].memory >= 0) Type("{enter}");  // it asks about any memory
        // A question comes up only if something typed is not stored yet and the target is another
        // item. With levels typed for item 1, going to 3 keeps edited_ at 1 and sets next_ to 3
        // until the answer. Otherwise the move happens at once.
        isAsked_ = !typed_.empty() && item != edited_;
        isAsked_ ? next_ = item : edited_ = item;
    }
    void Store() {
        // The exchange empties typed_ while its levels go over those of the item, and lights that
        // were not typed keep theirs. edited_ is a valid index whenever there is something to
        // store, because levels are typed only into an item.
        for (const auto& [light, level] : std::exchange(typed_, {})) held_[std::size_t(edited_)][light] = level;
    }
    void TypeOn(std::mt19937& random) {
        // Drawn before the choice for the same reason as in PlayOn.
        const int item = Any(random, int(std::size(prepared)));
        const int light = 7 + Any(random, 4);
        const int level = 10 + Any(random, 90);
        switch (Any(random, 8)) {
            case 0:
                return Go(-1);
            case 1:
            case 2:
                return Go(item);
            case 3:
                if (typed_.empty()) return;
                Store();
                // Update stores into the item that is edited and drops a pending move, so edited_
                // stays as it is.
                isAsked_ = false;
                return Type("{update}{enter}");
            case 4:
            case 5:
                // Enter counts as an answer only while a question is open. Store has to come
                // before edited_ changes, or the levels would go to the next item.
                if (!std::exchange(isAsked_, false)) return;
                Store();
                edited_ = next_;
                return Type("{enter}");
            default:
                if (edited_ < 0) return;
                // Typing a level withdraws the question too: the move is forgotten and the item
                // stays in edit.
                isAsked_ = false;
                typed_[light] = level;
                return Type(std::to_string(light) + "@" + std::to_string(level) + "{enter}");
        }
    }

    /// What is on stage after each step.
    std::vector<Lights> Perform(bool isTyped) {
        LightStage();
        BuildShow();
        ExpectHeld();
        ReleaseAll();
        PlaylistApi::playlistGotoEntry(0, 0, true);
        Wait(6s);
        story_ = "\n";
        SettingsApi::setSlidersRunMemories(!isTyped);  // as they do while somebody types behind a Preview
        // Two generators, so that the typist's draws cannot shift the player's. The count below is
        // 0 to 3 typed steps before each step of the player.
        std::mt19937 player(GetParam()), typist(GetParam());
        std::vector<Lights> stage;
        for (int step = 0; step < 60; ++step) {
            for (int more = isTyped ? Any(typist, 4) : 0; more > 0; --more) TypeOn(typist);
            Refresh();
            // A player who is not behind a preview starts from Play, since leaving one may have
            // changed the tab.
            if (!ProgrammerApi::isBlindMode()) TouchTab(Tab::Play);
            PlayOn(player);
            Wait(300ms);
            stage.push_back(Stage(1, 10));
        }
        return stage;
    }

    std::vector<Lights> held_;  ///< by the items that are prepared
    Lights typed_;              ///< for the one that is edited, and not stored yet
    // An index into prepared, where -1 stands for the stage. next_ means something only while
    // isAsked_ is set.
    int edited_ = -1, next_ = -1;
    bool isAsked_ = false;
    std::string story_;
};

TEST_P(TwoAtOneConsole, NeitherTakesAnythingFromTheOther) {
    const std::vector<Lights> alone = Perform(false);
    const std::vector<Lights> together = Perform(true);
    // It stops at the first difference, as later ones would mostly follow from it. The story is
    // that of the second run, which began a new one.
    for (std::size_t step = 0; step < alone.size(); ++step) ASSERT_EQ(together[step], alone[step]) << step << story_;

    Go(-1);
    // What is still typed is stored by a last yes, in the console and in the model, so that both
    // can be compared.
    if (isAsked_) Type("{enter}"), Store();
    Refresh();
    EXPECT_FALSE(ProgrammerApi::isBlindMode()) << story_;
    // The player may have left a blackout or a raised fader, which would spoil the levels read
    // next.
    LightStage();
    ExpectHeld();
}

struct TypedPreview : RunningScreen {
    void SetUp() override {
        RunningScreen::SetUp();
        OutputApi::setFaderMaster(1);  // other tests move it
        OutputApi::setFaderMasterBlackout(false);
        // Index 1 is the cue that the tests call up as {cue}2.
        for (const int cue : {0, 1}) {
            ProgrammerApi::setFixtureIntensity(cue, 100);
            CueApi::addCueToPlaylist(0, cue, false, {}, {});
        }
        ProgrammerApi::fullReleaseAllItems();
        Wait(3s);
    }
    static void Type(const std::string& keys) {
        Run("KX.UIMacro('" + keys + "')");
        Refresh();
    }
    static QString Line() { return ConsoleSession()->GetProgrammer().commandLine.GetText(); }
};

TEST_F(TypedPreview, IsEndedAtTheScreenOnlyByAnAnswer) {
    // Three ways in which someone at the screen would end the preview. The last one types a level
    // first, so that there is something to ask about.
    const std::vector<std::function<void()>> others = {
        [] { Press(ConsoleKey::release); },
        [] { Press(ConsoleKey::record); },
        [] {
            Type("8@30{enter}");
            ProgrammerApi::editCueInBlind(0, 0);
        },
    };
    for (const auto& act : others) {
        Type("{cue}2{s4}");
        act();
        EXPECT_TRUE(Message().contains("update the loaded item")) << Message().toStdString();
        Touch("cancel");
        EXPECT_EQ(Message(), "");
        EXPECT_TRUE(ProgrammerApi::isPreview()) << "a wrong key takes nothing from who types";
        // Asked once more, the question is left open this time while the typist stores and leaves,
        // which has to close it.
        act();
        Type("8@40{enter}");
        Type("{displaylive}{enter}");
        EXPECT_EQ(Message(), "") << "who types has stored it meanwhile";
        EXPECT_FALSE(ProgrammerApi::isBlindMode());
        Wait(1s);
        // Light 8 was stored in the cue, which is not playing, so nothing of it may reach the
        // stage.
        EXPECT_EQ(Value(8), 0);
    }
}

TEST_F(TypedPreview, OutlivesAFullReleaseAndWhatCantBeEdited) {
    CueApi::addCueToPlaylist(1, 0, false, {}, {});
    PlaylistApi::setPlaylistLocked(1, true);
    Type("{cue}2{s4}");
    ProgrammerApi::editCueInBlind(1, 0);
    EXPECT_TRUE(ProgrammerApi::isPreview()) << "that playlist is locked";
    Type("9@40{enter}");
    ProgrammerApi::panicRelease();
    // Index 8 is light 9: its typed level has survived the full release.
    EXPECT_EQ(FixtureApi::fixtureIntensity(8), 40);

    // This removes the very cue that is previewed. The typed level can then be stored only by
    // recording it as another cue, and leaving works after that.
    CueApi::removePlaylistEntry(0, 1);
    Type("{displaylive}9@50{enter}");
    EXPECT_TRUE(ProgrammerApi::isPreview()) << "there is no place for what he has typed";
    Type("{record}{cue}8{enter}{displaylive}");
    EXPECT_FALSE(ProgrammerApi::isBlindMode());
    Wait(1s);
    EXPECT_EQ(Value(9), 0);
}

TEST_F(TypedPreview, AnUpdateTakesOutOfAMemoryWhatWasReleased) {
    for (const int light : {2, 3, 4}) ProgrammerApi::setFixtureIntensity(light, 100);
    MemoryApi::recordMemoryLook(0, 0, false);
    ProgrammerApi::fullReleaseAllItems();
    Type("{look}1{s4}{enter}");
    for (const char* const light : {"3", "4"}) {
        Type(light + std::string("{enter}"));
        ProgrammerApi::releaseFamily(Family::intensity, true);
        // Light 3 is taken out by an update and light 4 by a yes on leaving. Both ways have to
        // remove it from the memory, while light 5 keeps its full level.
        Type(*light == '3' ? "{update}{enter}" : "{displaylive}{enter}");
    }
    EXPECT_FALSE(ProgrammerApi::isBlindMode());
    MemoryApi::setMemoryLevel(0, 0, fullLevel, 0);
    Wait(3s);
    EXPECT_EQ(std::vector({Value(3), Value(4), Value(5)}), std::vector({0, 0, fullLevel}));
}

TEST_F(TypedPreview, AYesStoresWhatTheScreenWouldStoreAndLeadsOn) {
    Type("{cue}2{s4}7@70{enter}{release}{release}{release}{displaylive}{enter}");
    EXPECT_FALSE(ProgrammerApi::isBlindMode()) << "nothing is left to store: " << Line().toStdString();

    ProgrammerApi::setFixtureIntensity(2, 100);
    MemoryApi::recordMemoryLook(0, 0, false);
    ProgrammerApi::fullReleaseAllItems();
    Wait(1s);
    const auto play = [](bool isCue) {
        if (isCue) return PlaylistApi::playlistGotoEntry(0, 1, true);
        MemoryApi::setMemoryLevel(0, 0, fullLevel, 0);
    };
    for (const char* const item : {"{cue}2{s4}", "{look}1{s4}{enter}"}) {
        // The lights are selected again after their levels, so that the effect starts on them.
        Type(item + std::string("3/5@50{enter}3/5{enter}"));
        EffectApi::startEffect(Family::intensity, EffectTool::wave);
        Type("{displaylive}{enter}");
        EXPECT_FALSE(ProgrammerApi::isBlindMode()) << Line().toStdString();
        // The character after the brace tells {cue} from {look}.
        play(item[1] == 'c');
        std::set<int> levels;
        // Readings over 6 seconds: a stored level would settle, while a wave that was stored keeps
        // changing.
        for (int i = 0; i < 20; ++i) Wait(300ms), levels.insert(Value(4));
        EXPECT_GT(levels.size(), 5U) << item;
        ProgrammerApi::fullReleaseAllItems();
        Wait(3s);
    }
}

TEST_F(TypedPreview, WhatAnUndoneUpdateHadStoredCanStillBeStored) {
    const auto light7 = [this](int cue) {
        PlaylistApi::playlistGotoEntry(0, cue, true);
        Wait(6s);
        return Value(7);
    };
    Type("{cue}1{s4}7@70{enter}");
    Type("{update}");
    Wait(2s);
    // The level typed over cue 1 goes to cue 2 after all, so light 7 reads 0 in the first and
    // 70000 in the second.
    for (const char* const key : {"{update}", "{cue}", "2", "{enter}"}) Type(key);  // that one was meant
    Type("{displaylive}");
    EXPECT_FALSE(ProgrammerApi::isBlindMode()) << Line().toStdString();
    EXPECT_EQ(std::vector({light7(0), light7(1)}), std::vector({0, 70000}));

    Type("{cue}1{s4}7@80{enter}{update}{enter}{release}{record}{enter}");
    // The first update has been taken back here, but the preview still holds the level, and a
    // second update brings 80000.
    EXPECT_EQ(light7(0), 0);
    Type("{update}{enter}{displaylive}");
    EXPECT_EQ(light7(0), 80000);
}

// An unset or unreadable variable counts as 0, and anything below 8 still gives 8 seeds. The end
// of the range is left out, so 20 runs seeds 1 to 20.
INSTANTIATE_TEST_SUITE_P(Seeds, TwoAtOneConsole,
                         testing::Range(1U, 1U + std::max(qEnvironmentVariableIntValue("TESSARY_SEEDS"), 8)));
}  // namespace

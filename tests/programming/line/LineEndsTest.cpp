/*
 * Types whole key sequences as an operator would, often with a command left half finished, and
 * compares what was recorded, what is on stage and what the line says with what is expected. The
 * tests start from the same three cues and three looks and mostly run through tables of cases.
 * After a case they either take back what it did or make a new show and record the items again, so
 * that cases don't build on each other. A snapshot of the recorded levels as one string shows
 * whether a command changed anything it should not have.
 */
#include <random>

#include "core/ShowModified.h"
#include "effects/EffectOperations.h"
#include "programming/TypingOperator.h"
#include "programming/line/EnablePredicates.h"

using testing::ElementsAre;
using testing::EndsWith;
using testing::HasSubstr;

// How one command ends and the next begins, for somebody who types without a look at the line.

namespace {
/// Fixture n is in cue n and in look n, at n times ten percent, for n from 1 to 3. Nothing plays.
class LineEndsTest : public TypingOperator {
  protected:
    LineEndsTest() { RecordItems(); }
    // Apart from the constructor because NewShow discards the items and the tests then call this
    // again. For number 2 it types "2 At 20 Enter Record Look 2 Enter" and "Record Cue 2 Enter".
    // Letting go after each number keeps light 2 out of cue 3, and going to cue 0 at the end
    // leaves the stage dark.
    void RecordItems() {
        for (const std::string number : {"1", "2", "3"}) {
            Type(number + " At " + number + "0 Enter Record Look " + number + " Enter");
            Type("Record Cue " + number + " Enter");
            LetGo();
        }
        Type("Goto 0 At 0 Enter");
        LetGo();
    }
    /// All that is recorded, as "1: 1=10".
    static std::string Recorded() {
        // Cues come first and looks behind them, so a fresh show gives the items 1, 2 and 3 twice.
        // Numbers are kept in thousandths, 8500 being cue 8.5. Times are not part of the text, so
        // a test that is about a time has to check it separately.
        std::string text;
        const auto add = [&](const auto& items) {
            for (int i = 0; i < items.GetItemCount(); ++i) {
                text +=
                    FormatThousandths(items.GetItem(i)->number).toStdString() + ": " + Levels(*items.GetItem(i)) + "; ";
            }
        };
        add(list());
        add(page());
        return text;
    }
};
}  // namespace

TEST_F(LineEndsTest, AQuestionThatStaysOpenChangesNothing) {
    // Each of these leaves a question open. The test never answers it but types something else,
    // and the next command for a light has to work as if nothing had been asked.
    const char* const questions[] = {
        "Delete 2 Enter",      "Cue 2 Delete",        "Record Cue 1 Enter",        "Cue 3 Record",
        "Look 1 Delete",       "Delete Look 2 Enter", "Update Cue 9 Enter",        "Cue 9 Update",
        "Record Look 1 Enter", "Cue 1 Thru 3 Delete", "Record Look 1 Enter Merge", "Exit",
    };
    const char* const keys[] = {"", "", "Color", "Select", "Clear Clear"};
    const std::string recorded = Recorded();
    // A fixed seed, and a plain remainder in place of a library distribution, give the same
    // sequence of rounds on every platform, so a failing round can be repeated.
    std::mt19937 random(30);
    const auto below = [&](std::size_t end) { return random() % end; };
    // The expected levels of lights 1 to 9, kept alongside the console. Light n is at index n - 1.
    // The rounds use indices 3 to 8, that is lights 4 to 9, and so stay clear of the lights in the
    // cues.
    std::vector<int> stage(9);
    std::size_t selected = 0;
    for (int i = 0; i < 400; ++i) {
        const std::string question = questions[below(std::size(questions))];
        Type(question);
        ASSERT_FALSE(line().IsEmptyOrExecuted()) << question;
        const std::string key = keys[below(std::size(keys))];
        if (below(4) == 0 && question.find("Look") == std::string::npos) {  // which would select others
            Type("RemDim");
            // RemDim takes out all lights but the selected one, which is the light of the round
            // before. The open question must not have changed that selection.
            for (std::size_t light = 0; light < stage.size(); ++light) stage[light] *= light == selected ? 1 : 0;
        } else if (below(4) == 0) {
            Press(Key::IntensityWheel + 9, 0);  // a wheel that is only touched
        }
        Type(key);
        selected = 3 + below(6);
        // From 10 to 99, so that a light that was set can be told from one that was taken out.
        stage[selected] = 10 + static_cast<int>(below(90));
        Type(std::to_string(selected + 1) + " At " + std::to_string(stage[selected]) + " Enter");
        ASSERT_EQ(Stage(9), stage) << question << " " << key << ": " << text();
        ASSERT_EQ(Recorded(), recorded) << question << " " << key;
        ASSERT_FALSE(exitRequested);
    }
}

TEST_F(LineEndsTest, OnlyTheEnterRightBehindAQuestionIsAYes) {
    const std::string recorded = Recorded();
    const struct {
        const char* name;
        Key key;
        std::int32_t value = 0;
    } others[] = {
        {"the button of a wing", Key::WingButton1},
        {"a wheel", Key::IntensityWheel + 1, 1},
        {"a soft key without a meaning", Key::UpperSoftKey1 + 8},
        {"a macro that begins with Enter", Key::RunMacro1},
        {"the end of a recorded macro", Key::RecordMacro1},
        {"Clear", Key::Clear},
    };
    // Records a macro that consists of a single Enter, for the case below that runs it. Played
    // behind a question, that Enter must not count as the operator's yes.
    Press(Key::RecordMacro1);
    Press(Key::Enter);
    Press(Key::RecordMacro1);
    showModified = false;
    for (const char* const question : {"Delete 2 Enter", "Record Cue 1 Enter", "Look 1 Delete", "Exit"}) {
        for (const auto& [name, key, value] : others) {
            Type(question);
            Press(key, value);
            // The first press starts a recording and the second ends it, so the end of the
            // recording is what stands between the question and the Enter.
            if (key == Key::RecordMacro1) Press(key);
            // Behind a question that was taken back, the first Enter asks it again.
            Type("Enter");
            EXPECT_EQ(Recorded(), recorded) << question << ", " << name << ": " << text();
            // The exchange also resets the flag, so that one failing case does not make the
            // following ones fail too.
            EXPECT_FALSE(exitRequested.exchange(false)) << name;
            // Takes away the question that the Enter has just asked again, before the next case
            // begins.
            Press(Key::ClearLine);
        }
    }
}

TEST_F(LineEndsTest, WhoPlaysLeavesTheLineOfWhoTypesAlone) {
    // The opposite of the keys in the test before: these belong to playback, and an Enter behind
    // them still answers the question that was open.
    const struct {
        const char* name;
        Key key;
        std::int32_t value = 0;
    } playing[] = {
        {"Go", Key::GoA},
        {"Back", Key::HaltBackA},
        {"DBO", Key::BlackoutA},
        {"a panel's Go", Key(0x14320C01)},
        {"a panel's Back", Key(0x14320D01)},
        {"a memory's button", Key(0x14320301)},
        {"a fader", Key(0x14328101), 255},
    };
    const std::string recorded = Recorded();
    for (const auto& [name, key, value] : playing) {
        Type("Delete Cue 2 Enter");
        Press(key, value);
        Type("Enter");
        EXPECT_EQ(Numbers(list()), "1 3") << name << ": " << text();
        // Brings cue 2 back for the next key, and at the same time checks that a half typed Undo
        // survives the playback key as well.
        Type("Undo Delete");
        Press(key, value);
        Type("Enter");
        EXPECT_EQ(Recorded(), recorded) << name << ": " << text();
    }
}

TEST_F(LineEndsTest, AWordBehindAHalfTypedLineBeginsItsOwnCommand) {
    const std::string recorded = Recorded();
    // Each of these is put before a Record and before a Delete. The "7 Undo" and "Time 3" already
    // hold a number, and the label is a text whose quote was never closed; the command behind them
    // must still be read as a new one.
    for (const std::string half : {"Undo", "7 Undo", "Cue", "Look", "Group", "Time", "Time 3", "Cue Label 'End"}) {
        Type("5 At 50 Enter " + half + " Record Cue 5 Enter");
        EXPECT_EQ(Numbers(list()) + "|" + Numbers(page()), "1 2 3 5|1 2 3") << half << ": " << text();
        EXPECT_EQ(Levels(cue(5)), "5=50") << half;
        // The first Enter brings up the question and the second is the yes. With cue 5 gone the
        // snapshot matches again for the next half line.
        Type(half + " Delete Cue 5 Enter Enter");
        EXPECT_EQ(Recorded(), recorded) << half << ": " << text();
        LetGo();
    }
    Type("Cue Goto Cue 0 Enter");
    EXPECT_THAT(Stage(), ElementsAre(0, 0, 0));
    // Both texts take back the recording of cue 5. In the first there is no enter, since the end
    // of a script's text completes the command.
    for (const char* const undo : {"{release}{record}", "{release}{record}{enter}"}) {
        Type("5 At 50 Enter Record Cue 5 Enter");
        Run(std::string("KX.UIMacro('") + undo + "')");
        EXPECT_EQ(Recorded(), recorded) << "a script's text says all";
    }
}

TEST_F(LineEndsTest, ATextNeedsNoEnterBehindWhatItSaysOfACue) {
    // The texts run one after the other on the same show, and the numbers below are their sum. In
    // "{cue}7{record}4{@}40{enter}" the 4 is a light, since cue 7 is already complete at the
    // record. The fifth text leaves cue 10 and the looks 4 and 5, and the last one loads cue 3
    // before it sets light 6.
    for (const char* const text :
         {"{cue}5{record}{cue}6{record}", "{cue}7{record}4{@}40{enter}", "{cue}8{record}{clear}",
          "{cue}9{record}{enter}", "{cue}10{record}{look}4{record}{look}5{rec}", "{record}{cue}11{enter}",
          "{cue}3{load}6{@}60{enter}"}) {
        // Gives every text something to record, without what the text before it has left in hand.
        Type("Clear 5 At 50 Enter");
        Run(std::string("KX.UIMacro('") + text + "')");
    }
    EXPECT_EQ(Numbers(list()) + "|" + Numbers(page()), "1 2 3 5 6 7 8 9 10 11|1 2 3 4 5");
    Pass(0ms);
    EXPECT_EQ(Stage(6)[2], 30) << "loaded";
    // Cue 3 exists by now. Typed by an operator this would bring up the question whether to
    // replace it; from a script it is merged at once.
    Run("KX.UIMacro('{clear}1@40{enter}{record}{cue}3{record}')");
    EXPECT_THAT(Levels(cue(3)), HasSubstr("1=40")) << "merged, and nobody is asked: " << text();
    // Typed by hand behind the script. Time must go to cue 2, in milliseconds, and not be taken as
    // a continuation of what the script recorded.
    Type("Cue 2 Time 7 Enter");
    EXPECT_EQ(cue(2).totalTime, 7000) << "no part of the text: " << text();

    Type("Load Cue 2 Enter 6 At 60 Enter");
    Pass(2s);
    // In one text the update is complete at once and goes to the loaded cue 2, and
    // "{cue}5{@}0{enter}" is a command of its own. The two seconds before it make no difference.
    Run("KX.UIMacro('{update}{cue}5{@}0{enter}')");
    EXPECT_THAT(Levels(cue(2)), HasSubstr("6=60")) << "a pause before it changes nothing: " << text();
    Type("7 At 70 Enter");
    Pass(2s);
    // The same words in separate scripts are like single keys, so here the cue belongs to the
    // update and light 7 goes to cue 5.
    for (const char* const key : {"{update}", "{cue}", "5", "{enter}"}) Run(std::string("KX.UIMacro('") + key + "')");
    EXPECT_THAT(Levels(cue(5)), HasSubstr("7=70")) << "typed key by key: " << text();
    // The other way round: the operator has typed Update and a script adds the cue. The update
    // stays with the loaded cue 2 and does not turn to cue 5.
    Type("Load Cue 2 Enter 8 At 80 Enter Update");
    Run("KX.UIMacro('{cue}5{enter}')");
    EXPECT_THAT(Levels(cue(2)), HasSubstr("8=80")) << "no part of what the operator has typed: " << text();
}

TEST_F(LineEndsTest, ACommandEndsWhereTheNextOneBegins) {
    // What stands before the last Record is unfinished or makes no sense: a lone family key, an At
    // without a level, a Cue that is cleared. It must neither swallow the Record nor add to cue 5.
    // In the case with "Record Cue 7 Goto" no cue 7 may appear, as the list is compared as a
    // whole.
    const struct {
        const char* keys;
        std::string cue;  ///< what cue 5 records
    } cases[] = {
        {"5 At 50 Enter Color Record Cue 5 Enter", "5=50"},
        {"5 At 50 Enter 5 At Enter Record Cue 5 Enter", "5=50"},
        {"5 At 50 Record Cue 5 Enter", "5=50"},
        {"5 At 50 Cue Clear Record Cue 5 Enter", "5=50"},
        {"5 At 50 Time Clear Clear Record Cue 5 Enter", "5=50"},
        {"5 At 50 Snapshot Record Cue 5 Enter", "5=50"},
        {"5 At 50 Enter Record Cue 7 Goto Record Cue 5 Enter", "5=50"},
        {"5 At 50 Enter 6 Color Delete Record Cue 5 Enter", "5=50"},
    };
    for (const auto& [keys, levels] : cases) {
        Type(keys);
        ASSERT_EQ(Numbers(list()), "1 2 3 5") << keys << ": " << text();
        EXPECT_EQ(Levels(cue(5)), levels) << keys;
        Type("Delete Cue 5 Enter Enter");
        LetGo();
    }
}

TEST_F(LineEndsTest, AStepAndAToolGoOnFromWhatIsTyped) {
    // Next works without an Enter before it: from light 4 it goes on to 5, which gets 60, and from
    // 1 to 2, which gets full. ChooseTool leaves 7 selected, so the At behind it still has a
    // light.
    Type("4 At 50 Next At 60 Enter 1 Next Full 7 ChooseTool At 70 Enter");
    EXPECT_THAT(Stage(8), ElementsAre(0, 100, 0, 50, 60, 0, 70, 0)) << text();
}

TEST_F(LineEndsTest, ACommandsKeyOnceMoreIsAnEnterHoweverSlowly) {
    // Record without a number takes the next free one, here 4, as cue 3 is the last. The cue holds
    // light 5 alone and not the 10, 20 and 30 that come from cue 3. The three seconds show that
    // the second Record counts as Enter without a time limit.
    Type("Goto Cue 3 At 0 Enter 5 At 50 Enter Record");
    Pass(3s);
    Type("Record");
    ASSERT_EQ(Numbers(list()), "1 2 3 4");
    EXPECT_EQ(Levels(cue(4)), "5=50");
}

TEST_F(LineEndsTest, WhoForgotEnterTypesTheCommandAgainAndItIsCarriedOut) {
    // The second command is the one that counts. "Delete Cue 2 Delete Cue 3 Enter Enter" leaves 1
    // and 2, so the second Delete was no yes for cue 2. A recording under a free number does take
    // place, though, when something of another kind follows: "Record Cue 8 Record Look 7 Enter"
    // leaves both. A number of 0 skips the check of the levels.
    const struct {
        const char* keys;
        const char* items;  ///< the numbers of the cues, and those of the looks
        int number;         ///< of the cue that now has light 5 alone
    } cases[] = {
        {"Record Record Cue 8 Enter", "1 2 3 8|1 2 3", 8},
        {"Record Cue 2 Record Cue 8 Enter", "1 2 3 8|1 2 3", 8},
        {"Record Look 2 Record Cue 8 Enter", "1 2 3 8|1 2 3", 8},
        {"Record Cue 8 Record Look 7 Enter", "1 2 3 8|1 2 3 7", 8},
        {"Record Cue 8 Record Cue 8 Enter Enter", "1 2 3 8|1 2 3", 8},
        {"Update Cue 2 Update Cue 9 Enter Enter", "1 2 3 9|1 2 3", 0},
        {"Delete Cue 2 Delete Cue 3 Enter Enter", "1 2|1 2 3", 0},
    };
    const std::string recorded = Recorded();
    for (const auto& [keys, items, number] : cases) {
        Type(std::string("5 At 50 Enter ") + keys);
        EXPECT_EQ(Numbers(list()) + "|" + Numbers(page()), items) << keys << ": " << text();
        if (number != 0) EXPECT_EQ(Levels(cue(number)), "5=50") << keys;
        // A new show in place of undoing, since the cases differ in how many steps they take. The
        // assertion below makes sure that the start is really the same.
        NewShow();
        RecordItems();
        ASSERT_EQ(Recorded(), recorded);
    }
    Type("Goto Cue 3 Goto Cue 3 Enter");
    EXPECT_EQ(text(), "Goto  Cue 3*");
    Pass(5s);
    EXPECT_THAT(Stage(), ElementsAre(10, 20, 30));
    // Light 3 is at 30 from cue 3. Had the repeated "Cue 3 Enter" been read as a command of its
    // own, it would hold that light by hand and it would not fall to 0 here.
    Type("Goto Cue 2 At 0 Enter");
    EXPECT_THAT(Stage(), ElementsAre(10, 20, 0)) << "nothing is held by hand";
    // Group 5 holds light 2. A level follows the group, so the words behind the second Record
    // select lights and do not name a group to be recorded.
    Type("2 Full Record Group 5 Enter Undo Undo Undo Undo 1 Full Record Cue 8 Record Group 5 At 70 Enter");
    EXPECT_EQ(Stage()[1], 70) << "the next recording would have no level: " << text();
    // The Enter between Goto and Cue 2 ends the command. Cue 2 then begins its own line, and the
    // time goes to that cue.
    Type("Goto Cue 3 Goto Enter Cue 2 Time 7 Enter");
    EXPECT_EQ(cue(2).totalTime, 7000) << "a key between";
}

TEST_F(LineEndsTest, BehindTheKeyOfACommandACueAndEnterBelongToIt) {
    // Types a first line, waits long enough for it to look abandoned, and then types the rest
    // without a break.
    const auto type = [this](const std::string& old, const std::string& keys) {
        Type(old);
        Pass(2s);
        Type(keys);
    };
    // The first line is left without its Enter. When a cue and Enter follow the key of the new
    // command, they belong to that command and not to the cue that was typed before: "Cue 2", then
    // "Delete Cue 3 Enter Enter", leaves 1 and 2.
    const struct {
        const char* old;
        const char* keys;
        const char* cues;
    } cases[] = {
        {"Cue 2", "Record Cue 8.5 Enter", "1 2 3 8.5"},  {"Record 2", "Record 8 Enter", "1 2 3 8"},
        {"Look 2", "Record Cue 8 Enter", "1 2 3 8"},     {"Cue 2", "Delete Cue 3 Enter Enter", "1 2"},
        {"Cue 2", "Delete Cue 2 + 3 Enter Enter", "1"},  {"Record 2", "Record Cue 8 Time 5 Enter", "1 2 3 8"},
        {"Record 9", "Record 5 At 60 Enter", "1 2 3 9"},  // it was the Enter, and 5 is a light
    };
    for (const auto& [old, keys, cues] : cases) {
        type(std::string("5 At 50 Enter ") + old, keys);
        EXPECT_EQ(Numbers(list()), cues) << old << ", " << keys << ": " << text();
        NewShow();
        RecordItems();
    }
    for (const auto& [old, keys] : {std::pair("Cue 2", "Goto Cue 3 Enter"), std::pair("Goto 2", "Goto 3 Enter"),
                                    std::pair("Cue 1", "ClearLine Cue 2 Goto Cue 3 Enter")}) {
        type(old, keys);
        Pass(5s);
        EXPECT_THAT(Stage(), ElementsAre(10, 20, 30)) << old << ": " << text();
        Type("Goto 2 At 0 Enter");
        EXPECT_THAT(Stage(), ElementsAre(10, 20, 0)) << "nothing is held by hand";
    }
    // Here a plain number with a level follows, so Goto has cue 2 and 5 is a light.
    type("Cue 2", "Goto 5 At 80 Enter");
    EXPECT_EQ(Stage(5)[4], 80) << "a light: " << text();
    // Cue 1 gets a macro that types on the same console. It runs between "Cue 2 Goto" and "Cue 3
    // Enter", and the operator's command must still come out as one.
    cue(1).cueMacro.script = "KX.UIMacro('7@70{enter}')";
    Type("Cue 2 Goto");
    cue(1).Goto();
    Type("Cue 3 Enter");
    EXPECT_EQ(text(), "Goto  Cue 3*") << "a macro types between";
    // The pause is now behind the second Goto and no longer before it. After that, Cue 2 stands
    // for its lights, and light 2 comes to its recorded 20.
    type("Goto Cue 3 Goto", "Cue 2 At 0 Enter Cue 2 Enter");
    EXPECT_EQ(Stage()[1], 20) << "with a pause behind the key the cue is held: " << text();
}

TEST_F(LineEndsTest, WithMoreBehindItsNumberACueBeginsALineOfItsOwn) {
    // The counterpart to the test before: once a Time, Record or Delete follows the cue's number,
    // that part applies to this cue. "Cue 2", then "Goto Cue 3 Time 7 Enter", gives the 7 s to cue
    // 3, and "Goto Cue 6 Record" creates cue 6.
    const struct {
        const char* old;
        const char* keys;
        const char* cues;
        int timed = 0;  ///< the cue that has 7 s in the end
    } cases[] = {
        {"Cue 2", "Goto Cue 3 Time 7 Enter", "1 2 3", 3},
        {"Cue 3", "Load Cue 3 Time 7 Enter", "1 2 3", 3},
        {"Cue 8", "Record Cue 8 Time 7 Enter", "1 2 3 8", 8},
        {"Cue 1", "Goto Cue 6 Record", "1 2 3 6"},
        {"Goto Cue 2 Goto", "Cue 3 Time 7 Enter", "1 2 3", 3},
        {"Cue 2", "Goto Cue 3 Delete Enter", "1 2"},
        {"Record Cue 9 Record", "Cue 3 Time 7 Enter", "1 2 3 9", 3},
    };
    for (const auto& [old, keys, cues, timed] : cases) {
        Type(std::string("5 At 50 Enter ") + old);
        Pass(2s);
        Type(keys);
        EXPECT_EQ(Numbers(list()), cues) << old << ", " << keys << ": " << text();
        if (timed != 0) EXPECT_EQ(cue(timed).totalTime, 7000) << old << ", " << keys << ": " << text();
        NewShow();
        RecordItems();
    }
    // Look 2 holds light 2. After the Record it stands for a selection, which the At then sets.
    Type("Cue 8 Record Look 2 Enter At 70 Enter");
    EXPECT_EQ(Stage()[1], 70) << "and a memory selects its lights: " << text();
}

TEST_F(LineEndsTest, AnUpdateIsTakenBackOnlyForAnotherCueAndEnter) {
    // Light 5 is set after cue 2 was loaded, so a plain Update stores it there at once. "Update
    // Cue 3 Enter" takes that back and gives cue 3 the lights 2, 5 and 9. For cue 33, which
    // doesn't exist, the update of cue 2 stands until the question has its yes: with Clear light 5
    // stays in cue 2, with Enter it is removed. In the last case light 6 came between, so the
    // first update is finished and cue 3 gets only what followed it.
    const struct {
        const char* keys;
        const char* cues;  ///< 2 and 3
    } cases[] = {
        {"Update", "2=20 5=50|3=30"},
        {"Update Cue 2 Enter", "2=20 5=50|3=30"},
        {"Update Cue 3 Enter", "2=20|2=20 3=30 5=50 9=90"},
        {"Update Cue 3 Time 5 Enter", "2=20 5=50|3=30"},
        {"Update Cue 3 Goto", "2=20 5=50|3=30"},
        {"Update Cue 3 Clear Clear", "2=20 5=50|3=30"},
        {"Update Cue 33 Enter Clear", "2=20 5=50|3=30"},
        {"Update Cue 33 Enter Enter", "2=20|3=30"},
        {"Update Group 5 Enter", "2=20 5=50|3=30"},
        {"Update 6 At 60 Enter Update Cue 3 Enter", "2=20 5=50|3=30 6=60 9=90"},
    };
    for (const auto& [keys, cues] : cases) {
        // With and without a pause, since the outcome must not depend on how quickly the operator
        // goes on.
        for (const auto pause : {0s, 2s}) {
            Type("9 At 90 Enter Load Cue 2 Enter 5 At 50 Enter");  // light 9 is only for a cue that is named
            Pass(pause);
            Type(keys);
            EXPECT_EQ(Levels(cue(2)) + "|" + Levels(cue(3)), cues) << keys << ": " << text();
            NewShow();
            RecordItems();
        }
    }
    // No cue is loaded here. Whatever stood on the line before, the update of cue 3 adds light 5
    // there and leaves cues 1 and 2 as they were.
    for (const char* const old : {"Update", "Update 1", "Update Cue 9", "Cue 2"}) {
        Type(std::string("5 At 50 Enter ") + old);
        Pass(2s);
        Type("Update Cue 3 Enter");
        EXPECT_EQ(Levels(cue(1)) + "|" + Levels(cue(2)) + "|" + Levels(cue(3)), "1=10|2=20|3=30 5=50") << old;
        NewShow();
        RecordItems();
    }
    Type("Load Cue 2 Enter 5 At 50 Enter Update Cue 2 Enter");
    EXPECT_THAT(text(), EndsWith(" Cue 2*"));
    Type("6 At 60 Enter Record Cue 8 Enter");
    Pass(2s);
    // Cue 8 was just recorded, and updating it changes nothing. Going on to cue 3 must not take
    // back the step before, which would be the recording of cue 8 itself.
    Type("Update Cue 8 Update Cue 3 Enter");
    EXPECT_EQ(Numbers(list()), "1 2 3 8") << "the update had stored nothing that could be taken back";
    Type("Load Cue 2 Enter 6 At 60 Enter Update Cue 3");
    Pass(1s);
    // A script records cue 9 while the update waits for its Enter. Taking back the latest step
    // would now remove that cue, so it must still be in the list.
    Run("KX.RecordCue('Main Cue List',9,0)");
    Type("Enter");
    EXPECT_EQ(Numbers(list()), "1 2 3 8 9") << "somebody else has recorded meanwhile";
    // The Go between moves the stage on from cue 1. The update stored there keeps its 50, although
    // cue 3 had been named.
    Type("Goto Cue 1 Enter Load Cue 1 Enter 1 At 50 Enter Update Cue 3 Go");
    Pass(5s);
    Type("Enter");
    EXPECT_EQ(Levels(cue(1)), "1=50") << "it is on stage no more, and stays where it was";
    NewShow();
    RecordItems();
    Type("Goto Cue 1 Enter");
    Pass(5s);
    // Light 1 is set to the 10 it already has from cue 1. It was set by hand nevertheless, so it
    // goes to cue 3 with the others.
    Type("Load Cue 2 Enter 5 At 50 Enter 1 At 10 Enter Update Cue 3 Enter");
    EXPECT_EQ(Levels(cue(2)) + "|" + Levels(cue(3)), "2=20|1=10 2=20 3=30 5=50") << "also what the stage has anyway";
}

TEST_F(LineEndsTest, AWaveMovesAlongWithTheUpdateOfItsLight) {
    Type("Goto Cue 1 Enter Load Cue 2 Enter 5 At 50 Enter");
    StartEffectOnSelection(session().state, EffectType::Wave, intensityId);
    Pass(1s);
    // The effect runs on light 5, the light that was set last. Named as the target, cue 3 must
    // receive the effect and not just the level.
    Type("Update Cue 3 Enter");
    EXPECT_EQ(cue(3).effects.RowCount(), 1);
}

TEST_F(LineEndsTest, AYesRecordsNoLookThatNobodySawWhenAsked) {
    // The stage moves on between the question and the yes. The yes then records nothing but asks
    // again with a note that the stage has changed, since the operator would otherwise store a
    // picture nobody had in view when asked.
    const struct {
        const char* asks;
        const char* yes;
    } cases[] = {
        {"Record Cue 2 Enter", "Enter"},
        {"Record Cue 2 Enter", "Replace Enter"},
        {"Record Cue 2 Enter", "Merge Enter"},
        {"Record Look 2 Enter", "Enter"},
        {"Cue 2 Record", "Enter"},
        {"Look 2 Record", "Enter"},
    };
    for (const auto& [asks, yes] : cases) {
        const std::string recorded = Recorded();
        Type("Goto Cue 1 Enter 5 At 50 Enter");
        Pass(5s);
        Type(asks);
        list().Go(&session().state);
        list().Go(&session().state);
        Pass(5s);
        Type(yes);
        EXPECT_EQ(Recorded(), recorded) << asks << ", " << yes;
        EXPECT_THAT(text(), AllOf(HasSubstr(">> The stage has changed. "), EndsWith("? << "))) << asks << ", " << yes;
        // The stage changes a second time, and now the yes is carried out. Asking again each time
        // would make it impossible to record while cues keep running.
        list().Go(&session().state);
        Type(yes);
        EXPECT_NE(Recorded(), recorded) << "once is enough, also behind a chase: " << asks << ", " << yes;
        NewShow();
        RecordItems();
    }
    // The exception: a group consists of lights without levels, so a Go between question and yes
    // is no reason to ask again. The asterisk marks the command as carried out.
    Type("5 Full Record Group 5 Enter 6 Full Record Group 5 Enter");
    list().Go(&session().state);
    Type("Enter");
    EXPECT_THAT(text(), EndsWith("*")) << "its lights are the same in any cue";
}

TEST_F(LineEndsTest, ACommandThatIsTypedAgainDoesWhatItDoesOnAFreeLine) {
    const char* const before[] = {"", "Goto 1 Enter", "Load Cue 1 Enter", "Goto 1 Enter Load Look 2 Enter"};
    const char* const old[] = {
        "Cue 2",         "Look 2",        "Group 5",    "Cue",          "Record",        "Record 2",
        "Record Cue 9",  "Record Look 9", "Update",     "Update Cue 1", "Update Look 1", "Delete Cue 2",
        "Delete Look 2", "Goto 2",        "Goto Cue 2", "Goto",         "Load Cue 2",
    };
    const struct {
        std::string key;
        std::string rest;
    } again[] = {
        {"Record", "Cue 8 Enter"},        {"Record", "Cue 2 Enter Enter"}, {"Record", "Look 8 Enter"},
        {"Update", "Cue 3 Enter"},        {"Update", "Cue 2 Enter"},       {"Delete", "Cue 3 Enter Enter"},
        {"Delete", "Look 3 Enter Enter"}, {"Goto", "Cue 3 Enter"},         {"Load", "Cue 3 Enter"},
    };
    // A variable that is unset or no number reads as 0, so by default the seeds are 1 to 12. With
    // the first variable at 40 and the second at 1, just seed 40 runs, which repeats a single
    // failure.
    const int first = std::max(qEnvironmentVariableIntValue("TESSARY_SEED"), 1);
    const int end = first + std::max(qEnvironmentVariableIntValue("TESSARY_SEEDS"), 12);
    for (int seed = first; seed < end; ++seed) {
        std::mt19937 random(static_cast<unsigned>(seed));
        const auto pick = [&](const auto& from) { return from[random() % std::size(from)]; };
        const std::string begin = std::string(pick(before)) + " 5 At 50 Enter ";
        const std::string half = pick(old);
        const auto [key, rest] = pick(again);
        // Plays one variant from a new show: the half command, a pause, then the rest in one go.
        // It returns everything that can be compared as text, so that two variants are equal when
        // the strings are.
        const auto run = [&](const std::string& typed, const std::string& atOnce) {
            NewShow();
            RecordItems();
            Type("5 Full Record Group 5 Enter");
            LetGo();
            Type(begin + typed);
            const bool isItemAsked = IsQuestionOpen(line()) && BeginsWithItem(line());
            Pass(2s);
            // Behind a question, a look selects its lights. But a group may be what is to be recorded there.
            const bool selects = isItemAsked && rest.starts_with("Look") && typed != "Group 5 Record";
            Type(selects ? "ClearLine " + rest : atOnce);
            Pass(5s);
            // Taken before the line below leaves the cue. What is still on stage after going to
            // cue 0 is held by hand, and it is noted separately, as the same level can come from a
            // cue or from the operator.
            const std::string result = Recorded() + testing::PrintToString(Stage(9));
            Type("ClearLine Goto 0 At 0 Enter");
            return result + ", by hand " + testing::PrintToString(Stage(9));
        };
        // Both variants press the command's key behind the half line, so whatever that key
        // completes there happens in both. The second then clears the line and types the command
        // afresh. The rest must have the same effect either way.
        const std::string typedAgain = run(half, key + " " + rest);
        Press(Key::ClearLine);
        // An update that was meant for another cue is taken back.
        const std::string onFreeLine = key == "Update" ? run(half, "ClearLine " + rest.substr(0, 6) + "Update Enter")
                                                       : run(half + " " + key, "ClearLine " + key + " " + rest);
        EXPECT_EQ(typedAgain, onFreeLine) << "seed " << seed << ": " << begin << half << " / " << key << " " << rest;
    }
}

TEST_F(LineEndsTest, BehindAQuestionEachKeyCountsAsWhatItIs) {
    Type("5 Full Record Group 5 Enter");
    LetGo();
    for (const char* const asks : {"Cue 2 Update", "Cue 2 Record", "Cue 2 Delete", "Look 2 Delete"}) {
        const std::string recorded = Recorded();
        // The question concerns cue 2 and is not answered. Cue 3 begins a new line, so cue 2 stays
        // as it was while cue 3 gets its time.
        Type(std::string("7 At 70 Enter ") + asks + " Cue 3 Time 7 Enter");
        EXPECT_EQ(Recorded(), recorded) << asks;
        EXPECT_EQ(cue(3).totalTime, 7000) << asks << ": " << text();
        Type("Cue 3 Time 0 Enter");
        for (const char* const lights : {"Look 3", "Group 5"}) {
            Type(asks + std::string(" ") + lights + " Enter At 50 Enter");
            EXPECT_EQ(Recorded(), recorded) << asks << ", " << lights;
            // Look 3 holds light 3, at index 2, and group 5 holds light 5, at index 4. The first
            // Enter selects the lights and is no yes to the question.
            EXPECT_EQ(Stage(5)[*lights == 'L' ? 2 : 4], 50) << asks << ", " << lights << ": " << text();
        }
        LetGo();
    }
}

TEST_F(LineEndsTest, ACueBehindGroupRecordIsRecorded) {
    Type("1 Thru 3 Full Record Group 5 Enter");
    LetGo();
    for (const std::string lights : {"Group 5", "Look 3"}) {
        // Group 5 holds lights 1 to 3. Behind a group or a look, Record could mean that item, but
        // the cue named after it is what gets recorded, and under a free number without a
        // question.
        Type("7 At 70 Enter " + lights + " Record Cue 8 Enter");
        EXPECT_EQ(Numbers(list()), "1 2 3 8") << lights << ": " << text();
        // Cue 2 exists, so this ends with an open question, and the cue keeps its 2=20.
        Type("Delete Cue 8 Enter Enter " + lights + " Record Cue 2 Enter");
        EXPECT_EQ(Levels(cue(2)), "2=20") << text();
        LetGo();
        EXPECT_THAT(Stage(), ElementsAre(0, 0, 0)) << "no cue is held by hand";
    }
}

TEST_F(LineEndsTest, UndoRecordIsThatAlsoBehindARelease) {
    const std::string recorded = Recorded();
    // The two Undos take back the lights 7 and 6. After the pause, "Undo Record" still finds the
    // recording of cue 5, though other steps came after it.
    Type("5 At 50 Enter Record Cue 5 Enter 6 At 60 Enter 7 At 70 Enter Undo Undo");
    Pass(1s);
    Type("Undo Record Enter");
    EXPECT_EQ(Recorded(), recorded) << text();
    // Without a word behind them the Undos go back one step at a time, and light 6 is out again.
    Type("6 At 60 Enter Undo Undo Undo Undo Undo");
    Pass(1s);
    EXPECT_EQ(Stage(6)[5], 0) << "step by step";
}

TEST_F(LineEndsTest, AFamilysKeyDoesNotGoOnWithWhatIsDone) {
    // Every command here begins with a family's key while the line still shows a command that is
    // done. The key must start afresh, since otherwise the Record or Goto behind it would be read
    // as part of the old command.
    Type("5 At 50 Enter Record Cue 5 Enter Color Record Cue 6 Enter Color Update Cue 6 Enter Color Goto Cue 5 Enter");
    EXPECT_EQ(text(), "Goto  Cue 5*");
    Type("Color Record Look 4 Enter Color Cue 6 Time 3 Enter Color Record Cue 7 Enter");
    EXPECT_EQ(Numbers(list()) + "|" + Numbers(page()), "1 2 3 5 6 7|1 2 3 4") << text();
}

TEST_F(LineEndsTest, WhatPressesEnterForTheOperatorCarriesOutNothingElse) {
    // RemDim completes a line where that is harmless, but these would record, delete, update or go
    // to something the operator had not confirmed. They are dropped, and light 2 doesn't get its
    // 50 either.
    for (const char* const half : {"Record Cue 7", "Delete Cue 2", "Update Cue 2", "Goto 2", "Cue 2 At 50"}) {
        const std::string before = Recorded();
        Type(std::string("9 At 90 Enter ") + half + " RemDim");
        EXPECT_EQ(Recorded(), before) << half;
        EXPECT_THAT(Stage(), ElementsAre(0, 0, 0)) << half;
        Press(Key::ClearLine);
    }
    // A bare selection is the case that is completed: light 8 becomes the selected one and keeps
    // its 80, while 9 goes out.
    Type("9 At 90 Enter 8 At 80 Enter 8 RemDim");
    EXPECT_THAT(Stage(9), ElementsAre(0, 0, 0, 0, 0, 0, 0, 80, 0)) << "a selection is complete with it";
}

TEST_F(LineEndsTest, AListGoesOnOrEndsWithTheNumberThatFits) {
    // Whether a number is a light or belongs to the word before it depends on what surrounds it.
    // In "Record 2 Full" and "Time 2 Thru 4 Full" the numbers are lights. In "Record Cue 5 Time 2
    // Full" the 2 is the time, so Full goes to light 7, which is still selected. In "7 Thru 8 . 1"
    // the point ties the 1 to the 8, and light 1 stays dark.
    const struct {
        const char* keys;
        std::vector<int> stage;
    } cases[] = {
        {"7 + Group 2 At 50 Enter", {0, 50, 0, 0, 0, 0, 50, 0, 0}},
        {"Group 2 At 100 Enter", {0, 100, 0, 0, 0, 0, 0, 0, 0}},
        {"Undo 2 At 50 Enter", {0, 50, 0, 0, 0, 0, 0, 0, 0}},
        {"Record 2 At 50 Enter", {0, 50, 0, 0, 0, 0, 0, 0, 0}},
        {"7 At 70 Enter Record 2 Full", {0, 100, 0, 0, 0, 0, 70, 0, 0}},
        {"7 At 70 Enter Record 2 Thru 4 + 6 Full", {0, 100, 100, 100, 0, 100, 70, 0, 0}},
        {"7 At 70 Enter . 2 At 50 Enter", {0, 50, 0, 0, 0, 0, 70, 0, 0}},
        {"7 At 70 Enter Undo 2 Thru 4 At 50 Enter", {0, 50, 50, 50, 0, 0, 70, 0, 0}},
        {"7 At 70 Enter Undo 2 + 4 Full", {0, 100, 0, 100, 0, 0, 70, 0, 0}},
        {"7 At 70 Enter Time 2 Thru 4 Full", {0, 100, 100, 100, 0, 0, 70, 0, 0}},
        {"Time 2 At 50 Enter", {0, 50, 0, 0, 0, 0, 0, 0, 0}},
        {"7 At 70 Enter Cue Delay 2 Full", {0, 100, 0, 0, 0, 0, 70, 0, 0}},
        {"7 At 70 Enter Cue 3 Time 5 At 100 Enter", {0, 0, 30, 0, 0, 0, 70, 0, 0}},
        {"7 At 70 Enter Update Delay 2 At 50 Enter", {0, 50, 0, 0, 0, 0, 70, 0, 0}},
        {"7 At 70 Enter Record Cue 5 Time 2 Full", {0, 0, 0, 0, 0, 0, 100, 0, 0}},
        {"7 At 70 Enter Record Cue 5 At 50 Enter", {0, 0, 0, 0, 0, 0, 50, 0, 0}},
        {"7 At 70 Enter Goto 5 Time 2 Full", {0, 0, 0, 0, 0, 0, 100, 0, 0}},
        {"7 Color 2 At 50 Enter", {0, 50, 0, 0, 0, 0, 0, 0, 0}},
        {"7 Thru 8 . 1 At 50 Enter", {0, 0, 0, 0, 0, 0, 50, 50, 0}},
    };
    Type("2 At 20 Enter Record Group 2 Enter");
    for (const auto& [keys, stage] : cases) {
        LetGo();
        Type(keys);
        EXPECT_EQ(Stage(9), stage) << keys << ": " << text();
    }
}

TEST_F(LineEndsTest, SomebodyWhoPlaysOrDeletesByTouchTurnsNoLineToOtherCues) {
    CueListClass& first = list();
    CueListClass& other = *cueListPool->CreateList("Other");
    session().WorkWith(other);
    Type("5 At 50 Enter Record Cue 1 Enter Record Cue 2 Enter");
    // Begins a line while the first playlist is current and finishes it after the session has
    // moved to the other.
    const auto type = [&](const char* before, const char* after) {
        session().WorkWith(first);
        Type(before);
        session().WorkWith(other);  // its Go was touched
        Type(after);
    };
    // A line keeps the playlist it was begun with: cue 2 goes from the first list and stays in the
    // other, which has a cue 2 as well.
    type("Delete Cue 2 Enter", "Enter");
    EXPECT_EQ(Numbers(first) + "|" + Numbers(other), "1 3|1 2");
    type("Record Cue", "7 Enter");
    EXPECT_EQ(Numbers(first) + "|" + Numbers(other), "1 3 7|1 2");
    type("Record", "Clear Record Cue 8 Enter");
    EXPECT_EQ(Numbers(first) + "|" + Numbers(other), "1 3 7|1 2 8") << "a new line";

    session().WorkWith(first);
    Type("Delete Cue 1 Enter");
    // The cue in question is deleted by other means, and the two that remain are renumbered to 1
    // and 2. There is a cue 1 again, but not the one the question was about, so the yes must leave
    // both alone.
    first.DeleteCue(nullptr, 0, true, nullptr);
    first.Renumber(0, 1, 1000, 1000);
    Type("Enter");
    EXPECT_EQ(Numbers(first), "1 2");
}

TEST_F(LineEndsTest, TheLineNamesThePlaylistWhereTheShowHasSeveral) {
    CueListClass& first = list();
    CueListClass& other = *cueListPool->CreateList("Other");
    session().WorkWith(other);
    Type("5 At 50 Enter Record Cue 2 Enter");
    // Both playlists have a cue 2, so the line says in brackets which is meant. Looks belong to no
    // playlist and get no such name. In the second row the number was not typed: cue 3 is the one
    // that would be recorded, and it stands in parentheses.
    for (const auto& [keys, line] : std::initializer_list<std::pair<const char*, std::string>>{
             {"Record Cue 2 Enter", "Record [Live-Sub ] Cue 2 [Other] >> Item exists. Replace? << "},
             {"Record", "Record [Live-Sub ] (Cue 3) [Other]"},
             {"Update Cue 9 Enter", "Update [Live-Sub ] Cue 9 [Other] >> Create new item? << "},
             {"Delete Cue 2 Enter", "Delete  Cue 2 [Other] >> About to delete! Are you sure? << "},
             {"Cue 2 Delete", " Cue 2 Delete  [Other] >> Are you sure? << "},
             {"Goto Cue 2", "Goto  Cue 2 [Other]"},
             {"Delete Look 2 Enter", "Delete  Look 2 >> About to delete! Are you sure? << "},
             {"Record Look 2", "Record [Live-Sub ] Look 2"},
         }) {
        Type(keys);
        EXPECT_EQ(text(), line) << keys;
        Press(Key::ClearLine);
    }
    // The selected cue is in the first list while the session works with the other. Delete without
    // a number takes the selected cue, and the line must name the list that cue is in.
    session().selectedCue = first.GetItem(0)->handle;
    Type("Delete Enter");
    EXPECT_EQ(text(), "Delete Cue 1 [Main Cue List] >> About to delete! Are you sure? << ") << "the selected cue";
}

TEST_F(LineEndsTest, ThePinThatComesOrGoesMeanwhileMakesNothingElseOfACommand) {
    for (const char* const half : {"Record", "Record Cue", "Goto 1 Enter Record"}) {
        Type("5 At 50 Enter");
        // The half command is typed in the blind buffer and finished in the live one. The change
        // between them must neither drop the command nor turn it into another.
        session().SwitchMode(blindBuffer);
        Type(half);
        session().SwitchMode(liveBuffer);
        Type(std::string(half).ends_with("Cue") ? "7 Enter" : "Cue 7 Enter");
        EXPECT_EQ(Numbers(list()), "1 2 3 7") << half << ": " << text();
        Type("Delete Cue 7 Enter");
        // Changing there and back withdraws an open question, so the Enter deletes nothing. A half
        // typed command survives the change, but a pending deletion does not.
        session().SwitchMode(blindBuffer);
        session().SwitchMode(liveBuffer);
        Type("Enter");
        EXPECT_EQ(Numbers(list()), "1 2 3 7") << "a question does not wait";
        Type("Delete Cue 7 Enter Enter");
    }
}

TEST_F(LineEndsTest, AMacroTypesItsNumbersThoughTheOperatorHoldsShift) {
    // The script runs when cue 1 is started while the operator holds Shift. Its 7 and 70 must
    // arrive as plain digits: light 7 comes to 70000, which is 70 percent in thousandths, and the
    // operator's Shift still counts as held.
    cue(1).cueMacro.script = "KX.UIMacro('7@70{enter}')";
    line().ProcessKey(Key::Shift);
    list().Go(&session().state);
    EXPECT_TRUE(session().isShiftHeld);
    Pass(0ms);
    EXPECT_EQ(Value(7), 70000);
    line().ProcessKey({Key::Shift, KeyEvent::Release});
}

/*
 * Runs whole commands through keys and soft keys and checks the command line, the stage and the
 * session afterwards. Questions on the line are answered with Enter or Undo, and the text and the
 * global flags tell where the dialogue stands. The last test presses random keys over many shows
 * and checks that the cues stay in order and survive saving and opening.
 */
#include <random>

#include "core/ShowModified.h"
#include "outputs/protocols/NetworkSupervisorThread.h"
#include "programming/TypingOperator.h"
#include "programming/line/KeywordTables.h"
#include "triggers/TimeEventClass.h"
#include "triggers/VariableClass.h"

using testing::ElementsAre;
using testing::EndsWith;

namespace {
class ConsoleCommandsTest : public TypingOperator {
  protected:
    // The two flags are global, so they are cleared even when a test ends early, or the next one
    // would begin with a request to exit.
    ~ConsoleCommandsTest() override { exitRequested = consoleShutdownRequested = false; }

    static void PressSoftKey(const QString& label) {
        // Labels change with the mode, so they are refreshed before the search; the first one that
        // ends with the text is pressed, and finding none fails the test.
        session().softKeys.Update();
        for (int key = 0; key < SoftKeysClass::keyCount; ++key) {
            if (session().softKeys.GetKeyLabel(SoftKeysClass::Upper, key).endsWith(label)) {
                return Press(Key::UpperSoftKey1 + key);
            }
        }
        FAIL() << label.toStdString();
    }
};
}  // namespace

TEST_F(ConsoleCommandsTest, UndoTakesTheLastLevelsOfTheSelectionBack) {
    Type("1 Thru 2 At 30 Enter");
    Type("At 60 Enter");
    Type("2 At 90 Enter");
    // Undo with Color leaves the intensities alone; with Enter it takes back the 90, and fixture 2
    // returns to the 60 before it.
    Type("Undo Color");
    EXPECT_THAT(Stage(2), ElementsAre(60, 90));
    Type("Undo Enter");
    EXPECT_EQ(text(), "Undo  All Attr*");
    EXPECT_THAT(Stage(2), ElementsAre(60, 60));
}

TEST_F(ConsoleCommandsTest, ASelectionThatComesBackLeavesTheLevelsOfToday) {
    Type("1 Enter Undo Undo 1 At 50 Enter Redo");
    EXPECT_THAT(Stage(1), ElementsAre(50));
}

TEST_F(ConsoleCommandsTest, ExitAsksAboutUnsavedChanges) {
    // Recording changes the show, so Exit has something to ask about.
    Type("Record Enter Exit");
    EXPECT_EQ(text(), "Exit  >> Save Show? << ");
    Type("Enter Enter");
    EXPECT_EQ(session().softKeys.screenRequest(), ScreenRequest::SaveShow) << "the show has no name yet";
    EXPECT_FALSE(session().messageLog.pendingBoxes.empty()) << "and the operator is told so";
    // The first Undo answers no to saving and brings the second question; the next one backs out
    // altogether.
    Type("Undo");
    EXPECT_THAT(text(), EndsWith(" >> Do Not Save. Are You Sure? << "));
    Type("Undo");
    EXPECT_EQ(text(), "");
    EXPECT_FALSE(exitRequested);
    Type("Exit Undo Enter");
    // Reads the flag and clears it in one step.
    EXPECT_TRUE(exitRequested.exchange(false));

    const TestFolder folder;
    ASSERT_EQ(SaveShow(folder.path("a.show")), "");
    // With a file name known, the first Enter saves and the next one confirms the shutdown.
    Type("Record Enter PowerOff Enter");
    EXPECT_FALSE(showModified);
    EXPECT_FALSE(consoleShutdownRequested);
    Type("Enter");
    EXPECT_THAT(text(), EndsWith(">> SHUTTING DOWN <<"));
    EXPECT_TRUE(consoleShutdownRequested);
}

TEST_F(ConsoleCommandsTest, SnapshotReadsTheProtocolThatItNames) {
    networkThread = std::make_unique<NetworkSupervisorThread>();
    networkThread->Start();
    DmxInput& input = networkThread->FindDevice(ProtocolType::Sacn)->input;
    const auto snapshot = [&](const std::string& selection, int protocol) {
        Type(selection + " Snapshot");
        Press(Key::FirstInput + protocol);
        input.SetWanted(UniverseMask().set());
        // The bytes ff, 33 and 80 are 255, 51 and 128 of 255, so the first three channels stand at
        // 100, 20 and 50 percent; the rest is padded with zeros. They are stored in the sACN input
        // alone, so the Art-Net snapshot finds nothing.
        input.Store({0, QByteArray::fromHex("ff3380").leftJustified(universeSize, '\0')});
        Type("Enter");
        return Stage();
    };
    constexpr int artNet = 4;
    constexpr int sacn = 2;
    EXPECT_THAT(snapshot("", artNet), ElementsAre(0, 0, 0));
    EXPECT_THAT(snapshot("2", sacn), ElementsAre(0, 20, 0));
    EXPECT_THAT(snapshot("Clear", sacn), ElementsAre(100, 20, 50)) << "without a selection, all";
    networkThread.reset();
}

TEST_F(ConsoleCommandsTest, VariablesAndTimeEventsAreDeletedByTheirPlace) {
    const ItemPageClass& variables = *variablePagePool->Find(session().currentVariablePage);
    const std::vector<Handle> before = variables.items;
    session().SwitchMode(variablesMode);
    // The range is given backwards and reaches past the end; it takes the places from 3 on.
    Type("Delete 99999 Thru 3 Enter");
    EXPECT_THAT(variables.items, ElementsAre(before[0], before[1]));
    session().currentVariable = before[0];
    Type("Delete Enter");
    EXPECT_THAT(variables.items, ElementsAre(before[1]));

    session().SwitchMode(timeEventsMode);
    const ItemPageClass& events = *timeEventPagePool->Find(session().currentTimeEventPage);
    PressSoftKey("Add Event");
    PressSoftKey("Add Event");
    // The handle is copied now, because the deletion moves it to the first place.
    const Handle second = events.items.at(1);
    Type("Delete 1 Enter");
    EXPECT_THAT(events.items, ElementsAre(second));
}

TEST_F(ConsoleCommandsTest, SoftKeysLeadToThePatchAndBack) {
    PressSoftKey("Patch");
    Type("200 At 300 Enter");
    EXPECT_NE(fixturePool->GetFixture(200), nullptr);
    PressSoftKey("Patch by Output");
    EXPECT_EQ(session().state.currentBuffer, outputPatchMode);
    PressSoftKey("Patch Routing");
    Type("1");
    EXPECT_EQ(line().GetFirstTokenId(), TokenId::AddRoute);
    PressSoftKey("Live Display");
    Type("1 At 50 Enter");
    EXPECT_EQ(Value(1), 50000);
}

TEST_F(ConsoleCommandsTest, ANewShowForgetsWhatWasAboutTheLastOne) {
    // Delete has had one Enter and still waits for an answer, so the line is not empty and cue 1
    // exists for the next statement.
    Type("1 At 50 Enter Record Enter Load 1 Enter Delete 1 Enter");
    session().selectedCue = cue(1).handle;
    session().isWingSelecting = false;
    NewShow();
    EXPECT_EQ(text(), "");
    EXPECT_FALSE(session().selectedCue || session().state.live.pickedItem);
    EXPECT_TRUE(session().isWingSelecting);
}

/// Whatever is pressed, lists stay in order and the show can be saved and opened.
TEST_F(ConsoleCommandsTest, RandomKeysBreakNothing) {
    // A fixed seed gives the same sequence of draws in every run.
    std::mt19937 random(14);
    const auto below = [&](std::size_t count) { return static_cast<int>(random() % count); };
    const auto pick = [&](const auto& all) { return all[static_cast<std::size_t>(below(std::size(all)))]; };
    constexpr Key often[] = {Key::Enter, Key::Enter,  Key::Enter,  Key::Thru, Key::At,   Key::Record, Key::Cue,
                             Key::Look,  Key::Update, Key::Delete, Key::Load, Key::Goto, Key::Undo,   Key::Clear};
    constexpr Handle modes[] = {liveBuffer, liveBuffer, liveBuffer, blindBuffer, blindBuffer2, variablesMode};
    const auto pickKey = [&] {
        const int kind = below(20);
        // Two digits in a row would fill the show with cues.
        const bool hasDigit = line().GetLastTokenId() == TokenId::Digit;
        // Digits come in 6 of 20 draws; after a digit those draws fall through to the frequent
        // keys.
        if (kind < 6 && !hasDigit) return Key::Digit0 + below(10);
        if (kind < 13) return pick(often);
        if (kind < 16 && line().command() != nullptr) return pick(line().command()->entries).keyCode;
        if (kind < 17) return pick(pick(AvailableCommands()).entries).keyCode;
        if (kind < 18) return Key::UpperSoftKey1 + below(24);
        if (kind < 19) return Key::Clear + below(0x60);
        // Has the form of a panel key: draws of 1, 3 and 2 give 0x14328302.
        return Key(0x14320000 + static_cast<std::uint32_t>((below(2) * 0x80 + below(0x17)) << 8 | below(5)));
    };
    const TestFolder folder;
    for (int round = 0; round < 40; ++round) {
        NewShow();
        Run("KX.SetFixtureType(3,'Generic','Moving Spot','16 bit') KX.PatchFixture(3,201)");
        for (int step = 0; step < 2500; ++step) {
            if (step % 100 == 0) session().SwitchMode(pick(modes));
            if (step % 50 == 0) Tick();
            session().isShiftHeld = below(30) == 0;
            const std::uint32_t values[] = {
                0, 2, 255, ~0U, pick(lookPagePool->orderedLists).value(), list().handle.value()};
            Press(pickKey(), static_cast<std::int32_t>(pick(values)));
        }
        for (int position = 0; position < list().GetItemCount(); ++position) {
            ASSERT_EQ(list().GetItem(position)->position, position);
            ASSERT_TRUE(position == 0 || list().GetItem(position - 1)->number < list().GetItem(position)->number);
        }
        // Taken as text before the show is opened again, to compare with the cues that come from
        // the saved one.
        const std::string numbers = Numbers(list());
        ASSERT_EQ(SaveShow(folder.path("random.show")), "");
        ASSERT_EQ(OpenShow(QString(currentShowPath)), "");
        ASSERT_EQ(Numbers(list()), numbers);
    }
}

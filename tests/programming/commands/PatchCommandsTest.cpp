/*
 * Types commands on a console with three fixtures and checks what they do to the patch, to the
 * settings of fixtures, to routes and to captured outputs. Keys go in through the command line,
 * and results are read back from the shared pools of fixtures, outputs and looks. The current
 * buffer decides whether a typed number means a fixture, an output or a route, so it has to be set
 * before the keys that depend on it. Where a command would push something out of the patch or
 * change recorded data, the line may ask first, and another Enter is the yes.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <QElapsedTimer>

#include "core/ShowModified.h"
#include "library/LibrarySupport.h"
#include "programming/Console.h"

using testing::ElementsAre;
using testing::IsEmpty;

namespace {
// The low digits are the 5 of "type 5" in the library text below, so the two have to change
// together.
constexpr Handle spot(0x1B000005);
constexpr std::uint32_t typeKey = 0x14310033;

/// Three dimmers, and a library with a moving light of twelve channels.
struct PatchCommandsTest : testing::Test, Console {
    // One channel of intensity, two each for pan, tilt and zoom, three colours and two for iris
    // make 1 + 6 + 3 + 2 = 12. Tests count on this total and on zoom beginning at channel 6.
    const TestLibrary library{
        "type 5 Generic Spot A\n1 Intensity\n2+3 Pan -270 270\n4+5 Tilt -135 135\n6+7 Zoom 30 50\n"
        "8 Red\n9 Green\n10 Blue\n11+12 Iris\n"};

    // The types are taken away before BindFixtures, so that it binds the three fixtures as plain
    // dimmers of one channel. The flag for a modified show is reset last, so that a test which
    // finds it set knows that its own command did it.
    PatchCommandsTest() : Console(3) {
        session().state.currentBuffer = fixturePatchMode;
        for (int number = 1; number <= 3; ++number) Fixture(number).libraryType = Handle();
        StreamingDevicesClass::BindFixtures();
        showModified = false;
    }
    static FixtureClass& Fixture(int number) { return *fixturePool->GetFixture(static_cast<std::uint32_t>(number)); }
    // Outputs count from 1 here, as on the command line, but from 0 in the pool.
    static const OutputEntry& Output(int number) { return *outputDevices->GetOutputEntry(number - 1); }
    /// Where fixtures begin, as "output: fixture".
    static QStringList Patched() {
        QStringList texts;
        for (int output = 1; output <= outputDevices->GetOutputCount(); ++output) {
            const FixtureChannel& source = Output(output).source;
            // Only a first channel counts, so a light of twelve channels is listed once and not
            // twelve times. A single later channel on an output isn't listed at all.
            if (source.channel == 1) texts += QString("%1: %2").arg(output).arg(source.fixture);
        }
        return texts;
    }
    // Sends the key together with its value as one press, the way a type or an attribute is chosen
    // from a list.
    static void PressWith(std::uint32_t key, std::int32_t value) { Press({Key{key}, value}); }
    static bool isAsking() { return text().endsWith("sure? << "); }
};
}  // namespace

// A range goes out in the order in which it was typed, each fixture directly behind the one
// before, unless it would cross the end of a universe.
TEST_F(PatchCommandsTest, FixturesLieBehindEachOther) {
    Type("1 Thru 3 At 1 Enter");
    EXPECT_THAT(Patched(), ElementsAre("1: 1", "2: 2", "3: 3"));
    EXPECT_EQ(text(), "Patch Fixture 1 thru 3 to Output 1.1(1)*");
    EXPECT_TRUE(showModified);
    // Typed backwards, so 12 comes first: it takes 11 to 22, fixture 11 begins at 23 and fixture
    // 10 at 35.
    Type("12 Thru 10 At 11");
    PressWith(typeKey, static_cast<std::int32_t>(spot.value()));
    Type("Enter");
    EXPECT_THAT(Patched(), ElementsAre("1: 1", "2: 2", "3: 3", "11: 12", "23: 11", "35: 10")) << "new ones are made";
    EXPECT_EQ(Fixture(11).GetType()->handle, spot);
    // Output 2.1 is 513. Of twelve channels each, 42 fixtures fill 504 of the 512 outputs, so 20
    // to 61 fit and 61 begins at 513 + 41 * 12 = 1005. Fixture 62 would need 1017 to 1028, beyond
    // 1024, and moves on to 1025.
    Type("20 Thru 62 At 2.1");
    PressWith(typeKey, static_cast<std::int32_t>(spot.value()));
    Type("Enter");
    EXPECT_EQ(Output(513 + 41 * 12).source, (FixtureChannel{61, 1, 1}));
    EXPECT_EQ(Output(1025).source, (FixtureChannel{62, 1, 1})) << "no fixture lies across two universes";
    // Output 3.101 is 1125. The 34 fixtures 70 to 103 end at 1532, and the next would need 1533 to
    // 1544, so 104 begins with the fourth universe at 1537.
    Type("70 Thru 105 At 3.101");
    PressWith(typeKey, static_cast<std::int32_t>(spot.value()));
    Type("Enter");
    EXPECT_EQ(Output(1537).source, (FixtureChannel{104, 1, 1})) << "nor when the first one begins within a universe";
    // One fixture on a range of outputs is repeated on each of them, and the direction of the
    // range doesn't matter. The six entries before it stay, which is why the check starts at index
    // 6.
    Type("2 At 100 Thru 98 Enter");
    EXPECT_THAT(Patched().mid(6, 3), ElementsAre("98: 2", "99: 2", "100: 2"));
}

// Guards the cost of one fixture on very many outputs. The limit is wide enough for a slow
// machine, yet far below what a search per output would need.
TEST_F(PatchCommandsTest, ADimmerForAWholeBuildingIsPatchedWithoutAPause) {
    QElapsedTimer time;
    time.start();
    Type("1 At 1 Thru 60000 Enter");
    EXPECT_EQ(Output(60000).source, (FixtureChannel{1, 1, 1}));
    EXPECT_LT(time.elapsed(), 5000) << "a search through all outputs for each of them takes a minute";
}

TEST_F(PatchCommandsTest, AsksBeforeFixturesLeaveThePatch) {
    Type("1 Thru 3 At 1 Enter");
    // Output 2 carries fixture 2, which would then lie nowhere, so the line asks and the patch
    // stays as it was until the answer.
    Type("3 At 2 Enter");
    EXPECT_TRUE(isAsking());
    EXPECT_THAT(Patched(), ElementsAre("1: 1", "2: 2", "3: 3"));
    Type("Undo");
    EXPECT_EQ(text(), "") << "no is an answer";
    Type("3 At 2 Enter Enter");
    EXPECT_THAT(Patched(), ElementsAre("1: 1", "2: 3", "3: 3"));
    EXPECT_EQ(text(), "Patch Fixture 3 to Output 1.2(2)*");
    // Output 0 means no output: fixture 3 leaves both places where it lies, 2 and 3.
    Type("3 At 0 Enter");
    EXPECT_TRUE(isAsking());
    Type("Enter");
    EXPECT_THAT(Patched(), ElementsAre("1: 1"));
    // A number beyond the last output is neither asked about nor carried out. The line stays open
    // and has to be cleared before the next command.
    Type("1 At 600000 Enter");
    EXPECT_FALSE(isAsking() || line().isExecuted()) << "there is no such output";
    line().Clear();
    Type("2");
    Press(0x14310041);  // Output Group 4, which a dimmer doesn't have
    Type("1 Enter");
    EXPECT_THAT(Patched(), ElementsAre("1: 1"));
    EXPECT_FALSE(isAsking());
    Press(0x14300096);  // Unpatch Fixture
    // A backwards range that also holds numbers without a patch still empties all of it, after the
    // question.
    Type("5 Thru 1 Enter Enter");
    EXPECT_THAT(Patched(), IsEmpty());
}

TEST_F(PatchCommandsTest, SetsWhatThePatchKnowsOfAFixture) {
    // The new type is given without an address, and the one from before is kept.
    Type("1 At 5 Enter 1");
    PressWith(typeKey, static_cast<std::int32_t>(spot.value()));
    Type("Enter");
    EXPECT_EQ(Fixture(1).libraryType, spot);
    EXPECT_THAT(Patched(), ElementsAre("5: 1")) << "the dimmer's output stays";
    // Both options go into one command, and the line shows each as it is chosen. A single Enter
    // then stores them together, so both flags have to be set at the end.
    Type("1 + 2");
    PressWith(0x14310045, panId);  // Invert
    EXPECT_EQ(text(), "Patch Fixture 1 + 2 Invert Pan ");
    PressWith(0x14310046, panId);  // Offset
    Type("- 10 Enter");
    const AttributeOptionRecord& pan = *Fixture(1).GetAttribute(panId)->GetOptionRecord();
    EXPECT_EQ(pan.flags, pan.isInverted | pan.hasOffset);
    // Offsets are kept in thousandths: -10 becomes -10000.
    EXPECT_EQ(pan.offset, -10000);
    Type("1");
    Press(0x14310036);  // Swap Position
    Type("Enter");
    EXPECT_EQ(Fixture(1).panTiltFlags, Fixture(1).swapPanTilt);
    // The inputs count up with the fixtures: 1 gets 7, 2 gets 8 and 3 gets 9, which is the low end
    // of the stored number.
    Type("1 Thru 3");
    Press(0x1431006B);
    Type("7 Enter");
    EXPECT_EQ(Fixture(3).inputChannel, 0x04000009U) << "Art-Net, one channel each";
    Type("1 Thru 3");
    Press(0x14310069);
    Type("7 Enter");
    EXPECT_EQ(Fixture(3).inputChannel, 0x04000009U) << "levels of E1.31 are not patched here";
}

// Copying pairs the two ranges in order, 1 with 5 and 2 with 6, and leaves the source alone.
// Moving takes the values away from the source.
TEST_F(PatchCommandsTest, CopiesAndMovesWhatIsRecorded) {
    // Item numbers are in thousandths, so 1000 is look 1.
    LookClass& look = *lookPagePool->CreateList("Scenes")->FindOrCreateItem(1000);
    for (const std::uint32_t number : {1U, 2U}) {
        look.values.AddToRanges(Handle::Attribute(intensityId, number).value(), number * 10000);
    }
    const auto recorded = [&look](std::uint32_t number) {
        const int row = look.values.FindInRanges(Handle::Attribute(intensityId, number).value());
        // A missing row gives -1, so that "not recorded" can't be mistaken for a level of 0. The
        // payload may only be read when there is a row.
        return row < 0 ? -1 : static_cast<int>(look.values.GetPayload(row)[0]);
    };
    Type("1 Thru 2");
    Press(0x143100C3);  // Copy Show Data
    Type("5 Thru 6 Enter");
    EXPECT_TRUE(isAsking());
    EXPECT_EQ(recorded(6), -1);
    Type("Enter");
    EXPECT_EQ(recorded(1), 10000);
    EXPECT_EQ(recorded(6), 20000);
    Type("1");
    Press(0x143100C4);  // Move Show Data
    Type("7 Enter Enter");
    EXPECT_EQ(recorded(1), -1);
    EXPECT_EQ(recorded(7), 10000);
}

// Refused commands name their reason on the line and leave the number of fixtures alone, so a
// range of a million never begins to fill the pool.
TEST_F(PatchCommandsTest, ASlipOfTheFingerIsRefused) {
    const std::size_t before = fixturePool->fixtures().size();
    Type("250");
    Press(0x143100C3);  // Copy Show Data
    Type("251 Enter");
    EXPECT_EQ(text(), "Patch Fixture 250 Copy Show Data to 251 >> NO SUCH FIXTURE <<*");
    Press(0x143000A4);  // Add Fixture
    Type("1 Thru 1000000 Enter");
    EXPECT_EQ(text(), "Add Fixture 1 thru 1000000 >> TOO MANY <<*");
    Type("1 Thru 1000000 At 1 Enter");
    EXPECT_EQ(text(), "Patch Fixture 1 thru 1000000 to Output 1.1(1) >> TOO MANY <<*");
    EXPECT_EQ(fixturePool->fixtures().size(), before);
}

// The flash helps to find the lights while their address is still to be typed. It begins with At
// and ends with the first digit of the output, or when the buffer is left.
TEST_F(PatchCommandsTest, ChosenFixturesFlash) {
    session().flashesWhilePatching = true;
    Type("1 Thru 2 At");
    EXPECT_TRUE(Fixture(2).isFlashing);
    Type("5");
    EXPECT_FALSE(Fixture(2).isFlashing);
    Press(Key::ClearLine);
    Type("1 Thru 2 At");
    session().SwitchMode(liveBuffer);
    EXPECT_FALSE(Fixture(2).isFlashing) << "it would stay lit on stage";
}

TEST_F(PatchCommandsTest, ShortCommands) {
    Press(0x143000A4);  // Add Fixture
    // A backwards range adds 5, 6 and 7 to the three fixtures that are there, which makes six.
    Type("7 Thru 5 Enter");
    EXPECT_EQ(fixturePool->fixtures().size(), 6U);
    LookClass& look = *lookPagePool->CreateList("Scenes")->FindOrCreateItem(1000);
    // The value is put straight into the table without a command, so the links are rebuilt by hand
    // before the deletion counts where fixture 5 is used.
    look.values.AddToRanges(Handle::Attribute(intensityId, 5).value(), 100000);
    look.RebuildFixtureLinks();
    Press(0x143000A5);  // Delete Fixture
    Type("6");
    // The end of a value is not an Enter, so nothing is deleted yet.
    line().HandleKey(Key::FinishValue);
    EXPECT_EQ(fixturePool->fixtures().size(), 6U) << "nobody pressed Enter";
    Type("Enter");
    EXPECT_EQ(fixturePool->fixtures().size(), 5U);
    Press(0x143000A5);
    // Fixture 6 went without a question, but 5 is used by the look, so the line asks and tells
    // where.
    Type("5 Enter");
    EXPECT_TRUE(isAsking());
    EXPECT_EQ(session().GetProgrammer().feedback.target, "Used : 0 in Cues, 1 in Looks");
    Type("Enter");
    EXPECT_EQ(fixturePool->fixtures().size(), 4U);
    // From here on the first number means outputs and the one after At a fixture, the other way
    // round than above.
    session().state.currentBuffer = outputPatchMode;
    Press(0x14300095);  // outputs, to be patched
    Type("5 Thru 3 At 7 Enter");
    EXPECT_THAT(Patched(), ElementsAre("3: 7", "4: 7", "5: 7"));
    Press(0x14300097);  // Unpatch Output
    Type("5 Thru 4 Enter");
    EXPECT_THAT(Patched(), ElementsAre("3: 7"));
}

// --- Routes ---

TEST_F(PatchCommandsTest, RoutesAreAddedAndDeleted) {
    session().state.currentBuffer = routingMode;
    const auto routes = [](ProtocolType type) { return outputDevices->FindDevice(type)->routes(); };
    Type("1 Thru 512");
    Press(0x14310069);
    Type("7 Enter");
    EXPECT_EQ(lastMessage(), "Added Route: 1 thru 512 @ E1.31 7");
    ASSERT_EQ(routes(ProtocolType::Sacn).size(), 1U);
    // Starts count from 1 over all universes, so the seventh begins behind six whole ones, at 6 *
    // 512 + 1 = 3073.
    EXPECT_EQ(routes(ProtocolType::Sacn)[0].deviceStart, 6 * universeSize + 1);
    EXPECT_TRUE(showModified);
    Type("1 Thru 10 At 2.5 Enter");  // the same protocol again
    EXPECT_EQ(lastMessage(), "Added Route: 1 thru 10 @ E1.31 2.5");

    // Reset, so that the check below shows that a command without a range leaves the show
    // unmodified.
    showModified = false;
    Press(Key::AddRoute);
    Press(0x14310075);  // Notes
    Press(0x1431006B);
    Type("1 Enter");
    EXPECT_EQ(session().GetProgrammer().feedback.target, "ERROR: No Range Specified");
    EXPECT_FALSE(line().isExecuted());
    EXPECT_FALSE(showModified);
    EXPECT_THAT(routes(ProtocolType::ArtNet), IsEmpty());

    line().Clear();
    Type("1 Thru 5");
    Press(0x1431006B);
    Type("1 Enter");
    Press(0x14310065);  // Delete Route
    // There are three routes, so the range takes the second and the third and ignores the numbers
    // behind them.
    Type("2 Thru 9 Enter");
    EXPECT_EQ(routes(ProtocolType::Sacn).size() + routes(ProtocolType::ArtNet).size(), 3U) << "it asks first";
    Type("Enter");
    EXPECT_EQ(routes(ProtocolType::Sacn).size() + routes(ProtocolType::ArtNet).size(), 1U);
    EXPECT_EQ(lastMessage().left(15), "Deleted Route: ");
}

// --- Outputs ---

struct OutputCommandTest : PatchCommandsTest {
    // The base has already chosen the fixture patch, so the first line patches. Only afterwards
    // does the live buffer make output commands work on levels.
    OutputCommandTest() {
        Type("1 Thru 3 At 1 Enter");
        session().state.currentBuffer = liveBuffer;
    }
    static void TypeOutput(const std::string& keys) {
        Press(Key::Output);
        Type(keys);
    }
    static int Level(int output) {
        // Levels are worked out when the outputs are sent, so without this call the value from
        // before would be read.
        outputDevices->SendOutputs();
        return outputDevices->GetOutputValue(output - 1);
    }
};

TEST_F(OutputCommandTest, CapturesAndParksAtLevels) {
    // Half of 255 is 127.5, and the fraction is cut off.
    TypeOutput("3 Thru 4 At 50 Enter");
    EXPECT_EQ(Level(4), 127);
    EXPECT_EQ(text(), "Output 1.3(3) thru 1.4(4) Capture At 50*");
    TypeOutput("4 At Enter");
    EXPECT_FALSE(line().isExecuted()) << "a level is missing";
    line().Clear();
    // The leading dot makes it a raw level from 0 to 255 and no percentage. The line shows 128 as
    // 50.2 below, and typing 50.2 gives 128 again.
    TypeOutput("4 At .128 Enter");
    EXPECT_EQ(Level(4), 128);
    TypeOutput("4 At 50.2 Enter");
    EXPECT_EQ(text(), "Output 1.4(4) Capture At 50.2*");
    EXPECT_EQ(Level(4), 128);
    TypeOutput("4");
    // Ten points up from 50.2 percent are 60.2, which is 153.5 of 255 and is cut to 153.
    Press(Key::Up);
    EXPECT_EQ(Level(4), 153);
    TypeOutput("1 Thru 2");
    Press(0x143000D1);  // Park in Group B
    Press(Key::AtFull);
    EXPECT_EQ(Level(2), 255);
    EXPECT_EQ(Output(2).flags & OutputEntry::parkGroup, 2U);
    Press(0x143000E7);  // Toggle Park Group B
    EXPECT_FALSE(outputDevices->IsParkGroupActive(2));
    TypeOutput("2");
    Press(0x143000E4);  // Unpark
    Type("Enter");
    EXPECT_EQ(Output(2).flags & OutputEntry::parkGroup, 0U);
    Press(Key::ReleaseCapture);
    // Output 4 isn't patched, so nothing is left to light it once the capture is gone.
    Type("Enter");
    EXPECT_EQ(Level(4), 0);
}

TEST_F(OutputCommandTest, ShowsAndHighlightsOutputs) {
    const CommandFeedback& feedback = session().GetProgrammer().feedback;
    TypeOutput("2 Enter");
    EXPECT_EQ(feedback.heading + feedback.target, "--- Output 2 ---Patched to Fixture 2");
    TypeOutput("4 Enter");
    EXPECT_EQ(feedback.heading + feedback.target, "--- Output 4 ---Not Patched");
    TypeOutput("512");
    Press(Key::HighlightOutput);
    Type("Enter");
    EXPECT_EQ(outputDevices->highlightedOutput(), 512);
    // Next stays at 512, while Previous steps back and renews heading and line.
    Press(Key::Next);
    EXPECT_EQ(outputDevices->highlightedOutput(), 512);
    Press(Key::Previous);
    EXPECT_EQ(outputDevices->highlightedOutput(), 511);
    EXPECT_EQ(feedback.heading, "--- Highlight Output 511 ---");
    EXPECT_EQ(text(), "Output 1.511(511) Highlight*");
    // The first digit of a new command ends the highlight, and -1 means that there is none.
    Type("1");
    EXPECT_EQ(outputDevices->highlightedOutput(), -1);
}

TEST_F(OutputCommandTest, SelectsTheFixturesOfOutputs) {
    TypeOutput("2 Thru 3");
    Press(0x14310060);
    EXPECT_EQ(selection(), "2/3");
    EXPECT_EQ(text(), "2 thru 3 At ");
}

TEST_F(OutputCommandTest, PatchesOutputs) {
    session().state.currentBuffer = outputPatchMode;
    // Fixture 2 keeps its output 2 as well, and output 9 was empty, so nothing is lost and nothing
    // is asked.
    Type("9 At 2 Enter");
    EXPECT_THAT(Patched(), ElementsAre("1: 1", "2: 2", "3: 3", "9: 2"));
    // Output 3 is the only place of fixture 3, so this asks.
    Type("3 At 1 Enter");
    EXPECT_TRUE(isAsking());
    Type("Enter");
    EXPECT_THAT(Patched(), ElementsAre("1: 1", "2: 2", "3: 1", "9: 2"));
    Type("1 At 9999999 Enter");
    EXPECT_FALSE(isAsking() || line().isExecuted()) << "there is no such fixture";
    line().Clear();
    outputDevices->GetOrCreateFixture(5, true)->libraryType = spot;
    // The type was set directly, and the binding has to follow it before attributes of fixture 5
    // can be chosen.
    StreamingDevicesClass::BindFixtures();
    Type("100 At 5.");  // one channel alone
    EXPECT_EQ(text(), "Output 1.100(100) Patch to Fixture 5 Attribute ");
    Type("Enter");
    EXPECT_FALSE(line().isExecuted()) << "which one?";
    // The value holds two numbers: 1 in the upper half and channel 6, the first of zoom, in the
    // lower 16 bits. They return as the last two numbers of the source below.
    PressWith(0x14310044, 1 << 16 | 6);
    EXPECT_EQ(text(), "Output 1.100(100) Patch to Fixture 5 Zoom ");
    Type("Enter");
    EXPECT_EQ(Output(100).source, (FixtureChannel{5, 1, 6}));
    // Zoom has two channels, but only the chosen one is patched, so the next output stays empty.
    EXPECT_EQ(Output(101).source.fixture, 0);
    // Without the dot the whole fixture is laid out, and its twelfth channel lies on 200 + 11 =
    // 211.
    Type("200 At 5 Enter");
    EXPECT_EQ(Output(211).source, (FixtureChannel{5, 1, 12}));
}

TEST_F(OutputCommandTest, OutputsFollowInputs) {
    session().state.currentBuffer = outputPatchMode;
    Type("1 Thru 3");
    Press(0x1431006B);
    // The addresses count up with the outputs, so output 3 follows input 7. A 0 later takes the
    // input away.
    Type("5 Enter");
    EXPECT_EQ(Output(3).inputAddress, 0x04000007U);
    Type("3");
    Press(0x14310082);  // Patch to Input names no protocol
    Type("9 Enter");
    EXPECT_EQ(Output(3).inputAddress, 0x04000007U);
    line().Clear();
    Type("3");
    Press(0x1431006B);
    Type("0 Enter");
    EXPECT_EQ(Output(3).inputAddress, 0U);
}

TEST_F(OutputCommandTest, OutputsHaveProfiles) {
    session().state.currentBuffer = outputPatchMode;
    Type("1 Thru 3");
    PressWith(0x1431003A, 0x0D000003);
    Type("Enter");
    EXPECT_EQ(text(), "Output 1.1(1) thru 1.3(3) Profile: Snap At End *");
    EXPECT_EQ(Output(2).profile, Handle(0x0D000003));
}

// --- Selecting by a rule ---

TEST_F(PatchCommandsTest, SelectsByRules) {
    session().state.currentBuffer = liveBuffer;
    // The rules need nine fixtures, and the console starts with three.
    for (std::uint32_t number = 4; number <= 9; ++number) Patch(number);
    const auto select = [](std::uint32_t rule, const std::string& numbers = "") {
        Press(0x143000A3);
        Press(rule);
        if (!numbers.empty()) Type(numbers + " Enter");
        return selection();
    };
    Type("1 Thru 9 Enter");
    EXPECT_EQ(select(0x143000AF), "2+4+6+8");
    EXPECT_EQ(text(), "Select Even*");
    Type("1 Thru 9 At 50 Enter");
    EXPECT_EQ(select(0x143000EE, "2"), "1+3+5+7+9");
    Type("1 Thru 9 Enter");
    // Two numbers mean so many out of so many: the first two of each three. Typed the other way
    // round, as 3 Thru 2, it takes the last two of each three.
    EXPECT_EQ(select(0x143000EE, "2 Thru 3"), "1/2+4/5+7/8");
    Type("1 Thru 9 Enter");
    EXPECT_EQ(select(0x143000EE, "3 Thru 2"), "2/3+5/6+8/9");
    // One out of one would change nothing, so it is refused and the selection stays.
    EXPECT_EQ(select(0x143000EE, "1"), "2/3+5/6+8/9");
    EXPECT_FALSE(line().isExecuted());
    Type("1 Thru 9 At 50 Enter");
    EXPECT_EQ(select(0x143000EF), "1/9");
    // The rule brings back the last selection that was given a level. Fixtures 5 and 6 are only
    // selected and cleared afterwards, so they don't take its place.
    Type("4 At 50 Enter Clear");
    EXPECT_EQ(selection(), "");
    EXPECT_EQ(select(0x143000AD), "4") << "what was selected before";
    Type("5 Enter 6 Enter Clear");
    EXPECT_EQ(select(0x143000AD), "4") << "nothing was done with the others";
}

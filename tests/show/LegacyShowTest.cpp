/*
 * Builds shows in the old sectioned format piece by piece, imports each into a new show, and
 * checks what the pools, the outputs and the message log hold afterwards. An import answers with
 * an empty text when all went well and with the name of the trouble otherwise. The tests of the
 * importer share a running console, so that an imported cue list can be played and its levels read
 * at the outputs. The last two tests need no console and feed texts straight to the converters of
 * macros and levels.
 */
#include <gmock/gmock.h>

#include "LegacyFile.h"
#include "RunningConsole.h"
#include "core/MessageLogClass.h"
#include "outputs/StreamingDevicesClass.h"
#include "playback/cues/CueListClass.h"
#include "show/ShowSetup.h"
#include "show/legacy/LegacyShow.h"
#include "show/legacy/LegacyTexts.h"
#include "triggers/VariableClass.h"

namespace {
using testing::ElementsAre;

struct LegacyShowTest : RunningConsole {
    // Each import starts from a new show, so nothing of an earlier one counts when a test imports
    // several times.
    QString Import(const QByteArray& bytes) {
        NewShow();
        return ImportLegacyShow(bytes);
    }
    /// One of every section.
    static LegacyFile WholeShow() {
        LegacyFile file;
        file.Text("!IFC").Long(1).Longs(1).Words(2).Longs(1).Longs(2).Texts(3).Long(1).Longs(5).Texts(2).Text("!IFC");
        file.Text("!UP2").Word(1).Texts(1).Words(1).Texts(1).Word(1).Texts(1).Words(1).Texts(1).Text("!UP2");
        file.Text("!GRP").Word(2).Longs(1).Texts(2).Longs(1).Texts(2).Text("!GRP");
        file.Patch(102, {102, -1, 1, 0, 2});
        file.Text("!SB3").Word(1).Texts(1).Word(1).Longs(4).Texts(4).Texts(2).Words(1).Texts(1).Longs(3).Texts(3);
        file.Text("!SB3").Text("!CUL");
        file.Text("!FK3").Word(1).Text("Bank").Word(2).Words(1).Longs(4).Texts(3);
        file.Texts(1).Text("Jump").Texts(1).Longs(1).Word(1).Words(2).Texts(1);
        file.Text("Goto(Act 1,2.01)").Text("").Text("Pressed").Text("Released");
        // Jump carries the word 1 and a Goto, Idle the word 9 and empty macros. The play test
        // finds the first a Toggle and the second a Plain variable without actions.
        file.Texts(1).Text("Idle").Texts(1).Longs(1).Word(9).Words(2).Texts(1).Text("").Text("").Texts(2).Text("!FK3");
        file.Text("!TE3").Long(1).Texts(1).Words(1).Longs(1).Words(1).Texts(4).Text("!TE3");
        file.Text("!SE2").Long(1).Texts(1).Longs(1).Texts(2).Text("!SE2");
        file.Text("!MEV").Long(1).Texts(1).Words(3).Longs(3).Texts(4).Longs(6).Text("!MEV");
        // Of these six only 1.5, 3 and 2.01 become cues: Cue 0, Scene 7 and the skipped Cue 8 are
        // left out. Cue 2.01 stands last in the file on purpose, behind the cue that loops to it.
        return file.CueList(
            "Act 1", {{.title = "Cue 1.5", .levels = "1/2+102@255;2@127.5", .frames = 45},
                      {.title = "Cue 0"},
                      {.title = "Scene 7"},
                      {.title = "Cue 8", .isSkipped = true},
                      {.title = "Cue 3", .hasOneTime = false, .loopTitle = "Cue 2.01", .loopCount = 2, .follow = 25},
                      {.title = "Cue 2.01", .levels = "1@51", .macro = "x = $7 // seven"}});
    }
    static std::vector<int> FirstOutputs() {
        const auto levels = outputDevices->GetOutputLevels().first(6);
        return {levels.begin(), levels.end()};
    }

    const TestFolder folder;
};
}  // namespace

TEST_F(LegacyShowTest, AShowComesInAndPlays) {
    ASSERT_EQ(Import(WholeShow().bytes), "");
    EXPECT_EQ(fixturePool->fixtures().size(), 102);
    const CueListClass& list = *cueListPool->FindListByName("Act 1");
    ASSERT_EQ(list.GetItemCount(), 3);
    EXPECT_EQ(list.smpteSource, 1);
    EXPECT_EQ(list.GetItem(0)->label, "Label of Cue 1.5");
    // 45 frames become 1500 ms, which is 30 frames to the second.
    EXPECT_THAT(list.GetItem(0)->smpteTimesMs.cells(), ElementsAre(1500));
    EXPECT_EQ(list.GetItem(0)->totalTime, 300);
    const CueClass& last = *list.GetItem(2);
    // Cues are sorted by number, so Cue 3 is last though the file has it before 2.01. Its loop
    // title can become a handle only once the later cue is there. Numbers count in thousandths:
    // 2.01 is 2010.
    EXPECT_EQ(last.loopTarget, list.FindItemByNumber(2010)->handle);
    EXPECT_EQ(last.followTime, 2500);
    std::vector<int> times;
    // Flattened to delay, time, delay, time: the fourteen values are seven groups, the last three
    // with the same pair.
    for (const TimingGroup& group : last.parts[0].groups) times.insert(times.end(), {group.delay, group.time});
    EXPECT_THAT(times, ElementsAre(300, 400, 500, 600, 100, 200, 900, 1000, 700, 800, 700, 800, 700, 800));

    outputsEnabled = true;
    Call("CueListGo('Act 1')");
    Pass(1s);
    // Outputs 1 to 5 are patched to 102, -1, 1, 0 and 2. Cue 1.5 puts 1, 2 and 102 at 255, then 2
    // at 127.5, so outputs 1 and 3 are full, 5 is at half, rounded either way, and those without a
    // channel stay at 0.
    EXPECT_THAT(FirstOutputs(), ElementsAre(255, 0, 255, 0, testing::AnyOf(127, 128), 0));

    const std::vector<VariableClass*> keys = variablePagePool->FindPageByName("Bank")->GetVariables();
    ASSERT_EQ(keys.size(), 2);
    EXPECT_EQ(keys[0]->type, VariableClass::Type::Toggle);
    EXPECT_EQ(keys[1]->type, VariableClass::Type::Plain);
    EXPECT_TRUE(keys[1]->actions.empty());
    // Runs the key's Goto to cue 2.01, where channel 1 is at 51 of 255: a fifth of the full
    // 100000, thus 20000. The cue's own macro then sets x.
    keys[0]->SetValue("1");
    Pass(5s);
    EXPECT_EQ(Value(1), 20000);
    EXPECT_EQ(Run("print(x)"), Run("print(7)"));
}

TEST_F(LegacyShowTest, MovingLightsGetTheTypesThatTheLibraryHas) {
    // Import starts a new show itself, so the extra type gets in through PrepareShow and not
    // before the call.
    struct AddsType : ShowListener {
        void PrepareShow() override {
            LibraryFixtureData& type = *libraryFixturePool->Allocate(Handle(0x1B000128));
            type = *libraryFixturePool->Find(Handle(0x1B000000 + 2109));  // three channels
        }
    } addsType;
    showListeners.push_back(&addsType);
    LegacyFile file;
    file.Text("!MLP").Word(3);
    // Only rgb ends up patched, as 201 and 202. Both other names ask for 301, which must stay
    // empty.
    for (const char* const name : {"rgb", "Unheard Of", "Motorhead"}) {
        file.Text(name).Word(2).Words(1).Word(name[0] == 'r' ? 201 : 301).Words(1).Word(11).Words(1).Word(2);
        file.Longs(3).Texts(2);
    }
    EXPECT_EQ(Import(file.Text("!MLP").bytes), "");
    // The list holds the address of a local, so it must go before the test returns; hence no
    // ASSERT between push and pop.
    showListeners.pop_back();
    EXPECT_THAT(outputDevices->CollectPatchedFixtures(1, 512, true), ElementsAre(201, 202));
    EXPECT_EQ(outputDevices->GetOutputEntry(15)->source, (FixtureChannel{202, 1, 1}));
    EXPECT_EQ(fixturePool->GetFixture(301), nullptr);
    EXPECT_EQ(consoleMessageLog->entries().back().text,
              "Not patched, for the library has no \"Motorhead\": 2 fixtures from 301 on, at output 11");
}

TEST_F(LegacyShowTest, DamageIsNamed) {
    const QString unknown = "Unrecognized data in show file, file has been damaged.";
    // Nothing at all and a bare header are both good shows. Counts that the data cannot fill, such
    // as 0x7FFFFFFF or -1, must end in the error of their section.
    const std::pair<QByteArray, QString> cases[] = {
        {"", ""},
        {LegacyFile().bytes, ""},
        {"rubbish", "Error reading show header"},
        {LegacyFile().Text("!NEW").bytes, unknown},
        {LegacyFile().Text("!CUL").Texts(1).bytes, unknown},
        {LegacyFile().Text("!SE2").Long(0x7FFFFFFF).bytes, "Error reading SMPTE events"},
        {LegacyFile().Text("!GRP").Word(1).Longs(1).Text(QByteArray(0x9000, 'x')).Texts(1).Text("!GRP").bytes,
         "Error reading groups"},
        {LegacyFile().Text("!TE3").Long(-1).Text("!PAT").Patch(1, {1}).bytes, "Error reading time events"},
    };
    for (const auto& [bytes, error] : cases) EXPECT_EQ(Import(bytes), error);

    const QByteArray whole = WholeShow().bytes;
    // The cue list closes the file, so the cut hits its last cue, 2.01; 1.5 and 3 were complete
    // before it.
    EXPECT_EQ(Import(whole.chopped(20)), "Error reading cue list");
    EXPECT_EQ(cueListPool->FindListByName("Act 1")->GetItemCount(), 2) << "the cues before the damage stay";
}

TEST(LegacyTextsTest, MacrosBecomeScripts) {
    // List names may be bare, quoted or hold brackets of their own, and Fkeyup matches whatever
    // its case. Go drops its second argument, while HardGoto keeps it as the cue number.
    const std::pair<const char*, const char*> cases[] = {
        {"Go(1,5)", "KX.CueListGo('1')"},
        {"Go(Act (old)) HaltBack(2)", "KX.CueListGo('Act (old)') KX.CueListHaltBack('2')"},
        {"HardGoto(1,5)", "KX.UIMacro('{ReleaseAllPB}'); KX.CueListGotoAndHalt('1',5)"},
        {"GotoRun(\"A\",5) Halt(B,1)", "KX.CueListGotoAndExecuteFollows('A',5) KX.CueListHalt('B')"},
        {"FKeyDown(2,3) Fkeyup(4,5)", "KX.VariableSet('2','3',1) KX.VariableSet('4','5',0)"},
        {"if($x); a else; b endif; // note", "if(x) then  a else  b end  -- note"},
        {"if(x==1);Goto(S,1);else;Go(M,1);endif;",
         "if(x==1) then KX.CueListGotoAndHalt('S',1);else KX.CueListGo('M');end "},
    };
    for (const auto& [macro, script] : cases) EXPECT_EQ(ConvertLegacyMacro(macro), script);
}

TEST(LegacyTextsTest, LevelsNameOnlyChannelsThatCanExist) {
    // In turn: a range that runs backwards, channel 0, a range from 0, no level, two levels, and a
    // number one above the highest, 1048575.
    EXPECT_TRUE(ParseLegacyLevels("5/3@255;0@255;0/4@255;7;8@1@2;1048576@255").IsEmpty());
    // The range is cut at 1048575, which leaves two channels from 1048574 (0xFFFFE, the low digits
    // of the first cell). Level 255 becomes 100000.
    EXPECT_THAT(ParseLegacyLevels("1048574/2000000000@255").cells(), ElementsAre(0x81CFFFFE, 2, 100000));
}

/*
 * Runs stored macros against a running show and checks both their effect and the text that
 * describes them, in the two editions that productMode chooses. Do wraps one step in a macro, runs
 * it, lets the show move on and returns the text, after which a test compares stage levels,
 * console globals or caught MIDI and serial bytes. Other tests run whole scripts, to see that the
 * operator's command line, selection and blind edits stay his own. Values such as sacnPriority are
 * globals and are put back after use.
 */
#include <QUdpSocket>

#include "AutomatedShow.h"
#include "effects/EffectOperations.h"
#include "outputs/StreamingDevicesClass.h"
#include "outputs/protocols/StreamingDeviceE131Class.h"
#include "playback/rooms/MemoryControl.h"
#include "playback/undo/Undo.h"
#include "programming/SessionClass.h"
#include "scripting/macros/AvailMacroClass.h"
#include "scripting/macros/StoredMacroRunner.h"
#include "surfaces/stations/SystemNetworkSlidersButtonsClass.h"
#include "triggers/TimeEventClass.h"
#include "triggers/TriggerInputs.h"
#include "triggers/timecode/TimecodeClocksClass.h"

namespace {
using testing::ElementsAre;
using Step = StoredMacroClass::Step;
using Argument = StoredMacroClass::Argument;
using enum MacroKind;

Argument Of(int value) { return {value, {}}; }
Argument Of(const char* text) { return {0, text}; }
Argument Of(const HandleObjectClass* object) { return Of(static_cast<int>(object->handle.value())); }
// Each argument goes through the Of overload that fits its type. An object is stored as its
// handle's number alone, which outlives the object when it is deleted.
Step StepOf(MacroKind kind, const auto&... arguments) {
    return {static_cast<std::uint32_t>(kind), {}, {Of(arguments)...}};
}

// Tries 45 ids and keeps those that FindItem knows. The result depends on productMode at the time
// of the call, so it can't be reused after a switch.
std::vector<AvailMacroItemClass> Catalogue() {
    std::vector<AvailMacroItemClass> items;
    for (std::uint32_t id = 0x1A000000; id <= 0x1A00002C; ++id) {
        if (const auto item = AvailMacroClass::FindItem(MacroKind{id})) items.push_back(*item);
    }
    return items;
}

struct PowerScreen : ScreenLink {
    void ShowPowerPanel() override { ++powerPanels; }
    int powerPanels = 0;
} screen;

class Macros : public AutomatedShow {
  protected:
    Macros() : AutomatedShow(screen) { productMode = true; }
    // Both flags are globals, so a test that ends with one of them changed would otherwise hand it
    // on to the next.
    ~Macros() override { productMode = editionFlag = false; }

    /// Runs a step, and gives its text.
    QString Do(MacroKind kind, const auto&... arguments) {
        // The description ends in two characters that chopped(2) takes off; it must have at least
        // these, and a step without text gives an empty string. Pass(0ms) lets callers read the
        // stage right after Do.
        const StoredMacroClass macro{{}, {}, {StepOf(kind, arguments...)}};
        RunStoredMacro(macro, {});
        Pass(0ms);
        return DescribeStoredMacro(macro).chopped(2);
    }
};
}  // namespace

// Fixture 5 is live, while 6, 7 and a wave are blind and must stay so. The script at the end of
// each round sets 5 to 50% again, which the next round's first check needs.
TEST_F(Macros, ActOnStageWhateverIsPreparedBlind) {
    SessionClass& session = *ConsoleSession();
    Run("API.SetLevel('5','50%')");
    for (const Handle mode : {blindBuffer, blindBuffer2}) {
        session.SwitchMode(mode);
        Run("API.SetLevel('7','70%')");
        const Handle waves = StartEffectOnSelection(session.state, EffectType::Wave, intensityId);
        ASSERT_TRUE(waves);
        Run("API.SetLevel('6','60%')");
        EXPECT_EQ(Level(5), 50);
        EXPECT_EQ(Level(7), 0);

        Do(StopAllEffects);
        EXPECT_EQ(ListRunningEffects(0xFF, true).size(), 1U) << "it is held back, and runs no more than before";
        Do(MacroKind::ReleaseAll);
        EXPECT_EQ(Level(5), 0);
        EXPECT_TRUE(session.state.isBlindEdited);
        RunStoredMacro(Script("API.SetLevel('5','50%') KX.UIMacro('8@80{enter}')"), {});
        EXPECT_EQ(Level(5), 50);
        EXPECT_EQ(Level(8), 80);
        EXPECT_EQ(Level(6) + Level(7), 0);
        EXPECT_EQ(session.state.currentBuffer, mode);
        EXPECT_EQ(fixturePool->GetFixture(7)->intensity->GetCurrentValue(session.state.handle), 70000);
        // Otherwise the second round would count two held back effects instead of one.
        DropHeldBackEffects();
    }
    session.SwitchMode(liveBuffer);
}

TEST_F(Macros, NeitherAnswerTheOperatorNorLetHimAnswer) {
    const StoredMacroClass enters = Script("KX.UIMacro('{enter}')");
    ConsoleSession()->currentCueList = list->handle;
    // The first Enter leaves the deletion waiting for a second. The macro's Enter isn't taken as
    // that answer, and after the macro the operator's own Enter no longer deletes either, so three
    // cues remain.
    Run("KX.UIMacro('{delete}{cue}2{enter}')");
    RunStoredMacro(enters, {});
    Run("KX.UIMacro('{enter}')");
    EXPECT_EQ(list->GetItemCount(), 3);
    RunStoredMacro(Script("KX.UIMacro('{delete}{cue}2{enter}')"), {});
    Run("KX.UIMacro('{enter}')");
    EXPECT_EQ(list->GetItemCount(), 3);
    RunStoredMacro(Script("KX.UIMacro('{delete}{cue}2{enter}{enter}')"), {});
    EXPECT_EQ(list->GetItemCount(), 2) << "but a macro answers its own question";
}

TEST_F(Macros, TypeCommandsOfTheirOwn) {
    SessionClass& session = *ConsoleSession();
    session.currentCueList = list->handle;
    const auto type = [](const std::string& keys) { Run(("KX.UIMacro('" + keys + "')").c_str()); };
    const auto expectOnly = [this](int lit, const std::string& where) {
        Pass(0ms);
        for (int light = 1; light <= 9; ++light) EXPECT_EQ(Level(light), light == lit ? 80 : 0) << light << where;
        EXPECT_EQ(list->GetItemCount(), 3) << where;
        Run("API.SetLevel('1/9','0%')");
    };
    // Commands broken off at various places. A macro that merely typed on would turn 5@4 into
    // 5@48@80, so its keys need a command line of their own.
    for (const char* const half : {"5", "1/3", "5@", "5@4", "{record}", "{record}{cue}9", "{delete}{cue}2", "{cue}1"}) {
        type(half);
        const std::string typed = Run("print(KX.GetCommandLineText())");
        for (const char* const macro : {"KX.UIMacro('8@80{enter}')", "KX.UIMacro('{clear}8@80{enter}')"}) {
            RunStoredMacro(Script(macro), {});
            EXPECT_EQ(Run("print(KX.GetCommandLineText())"), typed) << "he goes on where he was";
        }
        type("{clear}");
        expectOnly(8, half);
    }
    // The macro stops within a command and hands it over: the operator's 7 and Enter complete it
    // to a fourth cue, despite his earlier 5@4.
    type("5@4");
    RunStoredMacro(Script("KX.UIMacro('{record}{cue}')"), {});
    type("7{enter}");
    EXPECT_EQ(list->GetItemCount(), 4) << "a key that begins a command for the operator";
    type("{release}{record}{enter}{release}{release}{release}{release}");
    type("{record}{cue}9");
    RunStoredMacro(Script("KX.UIMacro('{enter}{enter}')"), {});
    EXPECT_EQ(list->GetItemCount(), 3) << "the operator hasn't pressed Enter yet";
    // The macro's @ has no fixtures before it, so it takes the operator's 5 and makes 5@80.
    type("{clear}5");
    RunStoredMacro(Script("KX.UIMacro('@80{enter}')"), {});
    expectOnly(5, " a key that needs fixtures goes on with those that are typed");
    for (const Handle mode : {outputPatchMode, fixturePatchMode}) {
        session.SwitchMode(mode);
        RunStoredMacro(Script("KX.UIMacro('8@80{enter}')"), {});
        EXPECT_EQ(session.state.currentBuffer, mode);
        expectOnly(8, " while the operator patches");
    }
    session.SwitchMode(liveBuffer);
}

TEST_F(Macros, LeaveTheOperatorHisSelection) {
    const auto selected = [] { return Run("print(KX.GetCurrentSelectionSet(','))"); };
    // Once the selection has been given a level, the next Select starts anew and yields "4,";
    // before that, 4 joins in as "3,1,4,". The macros must preserve this state as well as the
    // fixtures and their order.
    for (const bool isSet : {false, true}) {
        Run("API.Deselect('1/9') API.Select('3') API.Select('1')");
        if (isSet) Run("KX.UIMacro('@40{enter}')");
        for (const char* const script :
             {"API.SetLevel('5','80%')", "API.Select('5') KX.UIMacro('@80{enter}')", "KX.UIMacro('5@80{enter}')"}) {
            RunStoredMacro(Script(script), {});
            Pass(0ms);
            EXPECT_EQ(selected(), "3,1,") << script;
            EXPECT_EQ(Level(5), 80) << script;
            EXPECT_EQ(Level(1), isSet ? 40 : 0) << script;
        }
        Run("API.Select('4')");
        EXPECT_EQ(selected(), isSet ? "4," : "3,1,4,") << "he goes on where he was";
    }
    Run("API.Deselect('1/9') API.Select('2')");
    RunStoredMacro(Script("KX.UIMacro('@30{enter}')"), {});
    Pass(0ms);
    EXPECT_EQ(Level(2), 30) << "a key for whatever is selected";
    RunStoredMacro(Script("API.Select('6/7')"), {});
    EXPECT_EQ(selected(), "6,7,") << "a key that selects";
}

TEST_F(Macros, EachEditionHasItsKinds) {
    const auto dataOf = [](MacroKind kind, std::size_t index) {
        // Control characters 1 and 2 separate the parts of the data; here they become : and | so
        // that they can be read.
        return AvailMacroClass::FindItem(kind)->descriptors.at(index).data.replace('\1', ':').replace('\2', '|');
    };
    EXPECT_EQ(Catalogue().size(), 26U);
    EXPECT_FALSE(AvailMacroClass::FindItem(PowerPointFirstSlide));
    EXPECT_EQ(dataOf(DBO, 0), "1|off:0|on:1|");
    EXPECT_EQ(dataOf(ResetInternalTimecode, 0), "0|Internal 1:0|Internal 2:1|Internal 3:2|");
    EXPECT_EQ(dataOf(ResetInternalTimecode, 1), "0:0:86400000");
    EXPECT_EQ(dataOf(sACNPriority, 0), "100:1:200");
    productMode = false;
    EXPECT_EQ(Catalogue().size(), 25U);
    EXPECT_EQ(AvailMacroClass::FindItem(Go)->name, "CueListGo");
    // This edition names the master by its handle: 16785421 is 0x0100200D, which
    // ActOnTheWholeStage passes for DBO-B.
    EXPECT_EQ(dataOf(DBO, 0), "16785420|DBO-A:16785420|DBO-B:16785421|");
    EXPECT_EQ(Do(MacroKind::SendMidi, "1"), "");
    EXPECT_THAT(midiOut, ElementsAre());
}

TEST_F(Macros, PlayCueLists) {
    // One of these three steps plays: the second has an argument too many and the third names no
    // list. The level is therefore 10, from cue 1, and not 20 or 30.
    EXPECT_EQ(Do(Go, list), "Go(\"1 Main\")");
    EXPECT_EQ(Do(Go, list, 1), "");
    EXPECT_EQ(Do(Go, 77), "Go()");
    EXPECT_EQ(Level(), 10);
    // A follow time of 0 tells the two kinds apart: GotoCue stays in cue 2 at 20, GotoCueAndRun
    // goes on into cue 3 at 30.
    Cue(2).followTime = 0;
    EXPECT_EQ(Do(GotoCue, &Cue(2)), "Goto(\"1 Main\",2)");
    EXPECT_EQ(Level(), 20);
    Do(GotoCueAndRun, &Cue(2));
    EXPECT_EQ(Level(), 30);
    EXPECT_EQ(Do(GotoCueAndRun), "Goto(?)");
    EXPECT_EQ(Do(Halt, list), "Pause(\"1 Main\")");
    EXPECT_EQ(Level(), 30) << "Pause never steps back";
    Do(HaltBack, list);
    EXPECT_EQ(Level(), 20);
    Do(ReleaseCueList, list);
    EXPECT_EQ(Level(), 0);
    Do(AssertCueList, list);
    EXPECT_EQ(Level(), 20);
    Cue(1).Goto(9000, 9000);
    Do(Halt, list);
    EXPECT_TRUE(list->IsHalted());
    EXPECT_EQ(Do(ReleaseAllPlaylists, 5), "Release All");
    EXPECT_EQ(Level(), 0);
}

TEST_F(Macros, NeverPlayWhatCameInPlaceOfTheirObject) {
    const int deletedCue = Of(&Cue(2)).value;
    list->DeleteCue(&ConsoleSession()->state, 1, false);
    for (const MacroKind kind : {GotoCue, GotoCueAndRun}) Do(kind, deletedCue);
    EXPECT_EQ(Level(), 0);
    ASSERT_EQ(TakeBack(ConsoleSession()->state, LastEdit::Deletion), UndoResult::Done);
    Do(GotoCue, deletedCue);
    EXPECT_EQ(Level(), 20);

    const int deletedList = Of(list).value;
    // The patch text names the list that is about to be deleted. A list that comes in its place
    // has another name and must not start.
    page->SetPatchText("1 Main");
    cueListPool->DeleteList(list->handle);
    // Creates a list with one cue and tries to start it by the old handle and the button. The
    // result is copied before DeleteList, since other refers to the list that goes.
    const auto staysAtRest = [&](const QString& name) {
        Pass(0ms);
        CueListClass& other = *cueListPool->CreateList(name);
        other.FindOrCreateItem(1000);
        Do(Go, deletedList);
        Run("KX.ButtonPress('Inputs', 1)");
        Pass(0ms);
        const bool isReleased = other.run.isReleased;
        cueListPool->DeleteList(other.handle);
        return isReleased;
    };
    EXPECT_TRUE(staysAtRest("Pyro"));
    const TestFolder folder;
    ReopenShow(folder);
    EXPECT_TRUE(staysAtRest("Smoke"));
}

TEST_F(Macros, PlayLooks) {
    look->label = "Warm";
    // Two presses are followed by one Bump Off below, which must be enough to put the look out.
    for (int press = 0; press < 2; ++press) EXPECT_EQ(Do(BumpLookDown, look), "Bump On(Stage/3 [Warm])");
    EXPECT_EQ(Level(2), 100);
    EXPECT_EQ(Do(BumpLookUp, 5),
              "Bump Off(?"
              "?)");
    EXPECT_EQ(Do(MemoryMaster, 1), "Memory Blackout(on)");
    Pass(200ms);
    EXPECT_EQ(Level(2), 0);
    Do(MemoryMaster, 0);
    Pass(200ms);
    EXPECT_EQ(Level(2), 100);
    Do(BumpLookUp, look);
    EXPECT_EQ(Level(2), 0);
    look->FadeLevel(50000, 0);
    Do(ReleaseAllMemories);
    EXPECT_EQ(Level(2), 0);
    productMode = false;
    EXPECT_EQ(Do(BumpLook, look, 1), "BumpLook(Stage/3 [Warm],1)");
    EXPECT_EQ(Level(2), 100);
    Do(BumpLook, look, 0);
    EXPECT_EQ(Level(2), 0);
}

TEST_F(Macros, ActOnTheWholeStage) {
    Run("KX.SetLevel('5', '60%') KX.SetLevel('6', '60%')");
    Pass(1s);
    // Parking makes fixture 6 and output 9 outlast ReleaseAll, which takes fixture 5 down.
    // ReleaseDLTL then clears the parked ones too.
    Run("KX.FixturePark('#6') KX.OutputPark(9, 255)");
    EXPECT_EQ(Do(ReleaseAll), "Release Lights");
    Pass(3s);
    EXPECT_EQ(Level(5), 0);
    EXPECT_EQ(Level(6), 60);
    EXPECT_EQ(Call("GetProperty('output', 9, 'value')"), "255");
    Do(ReleaseDLTL);
    EXPECT_EQ(Level(6), 0);
    EXPECT_EQ(Call("GetProperty('output', 9, 'value')"), "0");

    Run("KX.Select('1/4')");
    ASSERT_TRUE(StartEffectOnSelection(ConsoleSession()->state, EffectType::Wave, intensityId));
    Pass(0ms);
    EXPECT_EQ(ListRunningEffects(0xFF).size(), 1U);
    Do(StopAllEffects);
    EXPECT_EQ(ListRunningEffects(0xFF).size(), 0U);

    Do(DBO, 1);
    EXPECT_TRUE(showSettings->grandMasters[0].isBlackout);
    Do(DBO, 0);
    productMode = false;
    EXPECT_EQ(Do(DBO, 5, 1),
              "DBO(?"
              "?,on)");
    EXPECT_EQ(Do(DBO, 0x0100200D, 1), "DBO(DBO-B,on)");
    EXPECT_FALSE(showSettings->grandMasters[0].isBlackout);
    EXPECT_TRUE(showSettings->grandMasters[1].isBlackout);
}

TEST_F(Macros, SetUpTheConsole) {
    Do(OutputDisableEnable, 0);
    EXPECT_FALSE(outputsEnabled);
    Do(OutputDisableEnable, 1);
    EXPECT_TRUE(outputsEnabled);
    Do(sACNPriority, 150);
    EXPECT_EQ(sacnPriority.exchange(100), 150);
    networkSlidersButtons->items.resize(2);
    networkSlidersButtons->items[1].room = 3;
    Do(StationMute, 3, 1, 3);
    EXPECT_EQ(networkSlidersButtons->items[0].mute, 0);
    EXPECT_EQ(networkSlidersButtons->items[1].mute, -1);
    EXPECT_EQ(Do(Poweroff), "Power Off");
    EXPECT_FALSE(restartRequested);
    // With this flag the same kind asks for a restart and not for the power panel, so the panel
    // has opened once after both steps.
    editionFlag = true;
    EXPECT_EQ(Do(Poweroff), "Reboot");
    EXPECT_TRUE(restartRequested.exchange(false));
    EXPECT_EQ(std::exchange(screen.powerPanels, 0), 1);

    productMode = false;
    // The step counts in tenths, so 7 gives 70, and the level is held between 0 and 100. Ten times
    // INT_MAX doesn't fit an int, so that case also tries the limit where plain multiplication
    // would overflow.
    for (const auto& [tenths, level] : {std::pair{7, 70}, {INT_MAX, 100}, {-1, 0}}) {
        Do(SetConsoleLights, tenths);
        EXPECT_EQ(consoleLights[1], level);
    }
    Do(FixtureCheckBack);
    ConsoleSession()->state.currentBuffer = Handle(0x01003007);
    EXPECT_EQ(Do(FixtureCheckForward), "FixtureCheckForward");
    EXPECT_EQ(Do(FixtureCheckForward, 1), "");
    EXPECT_THAT(ConsoleSession()->TakeKeys(), ElementsAre(0x1452004A, 0x1492004A));
}

TEST_F(Macros, RunTheClocks) {
    const ClockId clock = ClockId::Internal(1);
    // Do's Pass(0ms) moves a running clock by 88 ms. Started at 5000, it reads 5088. Set to 1000
    // while running, it gains 88 before Stop halts it, and the Pass after Stop adds nothing, so
    // 1088 remains.
    Do(ResetInternalTimecode, 1, 1, 5000);
    EXPECT_EQ(timecodeClocks.GetTime(clock), 5000);
    Do(StartInternalTimecode, 1);
    EXPECT_EQ(timecodeClocks.GetTime(clock), 5088);
    Do(ResetInternalTimecode, 1, 1, 1000);
    Do(StopInternalTimecode, 1);
    EXPECT_EQ(timecodeClocks.GetTime(clock), 1088);
}

TEST_F(Macros, TalkToDevices) {
    // Numbers are read as in C: 0x90 is hexadecimal, decimal 64 is sent as 40, and octal 0144 is
    // 100, sent as 64. The x adds no byte, and a text without numbers sends nothing.
    Do(MacroKind::SendMidi, "0x90  64 0144 x");
    Do(MacroKind::SendMidi, "no number");
    EXPECT_THAT(midiOut, ElementsAre("90 40 64"));

    productMode = false;
    EXPECT_EQ(Do(SerialOpen, 3, "9600,N,8,1"), "SerialOpen(3,\"9600,N,8,1\")");
    Do(SerialWrite, 3, "Hello");
    EXPECT_EQ(std::exchange(serialOut, {}), "Hello");
    showSettings->console.corlithPort = 2;
    apiServer->OpenQzmSerialSession(2);
    // Scene 16 and the number 256 are refused and send nothing; the two steps after them give six
    // bytes each, with 12 as 0c.
    Do(QZMSetScene, 12, 16);
    Do(QZMLockCommand, 256, 1);
    EXPECT_EQ(Do(QZMSetScene, 12, 3), "QZMSetScene(12,3)");
    Do(QZMLockCommand, 12, 1);
    EXPECT_EQ(serialOut.toHex(' '), "00 1f 06 0c 17 03 00 1f 06 0c 18 03");

    QUdpSocket presenter;
    ASSERT_TRUE(presenter.bind(QHostAddress::AnyIPv4, 13578));
    for (const MacroKind kind : {PowerPointFirstSlide, PowerPointLastSlide, PowerPointPrevSlide, PowerPointNextSlide}) {
        Do(kind, -1);
    }
    Do(PowerPointGotoSlide, 1, 17);
    // PowerPointGotoSlide(2) lacks its slide and sends nothing, so the eight calls make seven
    // datagrams.
    Run("KX.PowerPointNextSlide(2) KX.PowerPointGotoSlide(2) KX.PowerPointGotoSlide(2, 9)");
    for (const char* expected : {"-1,1,0", "-1,2,0", "-1,3,0", "-1,4,0", "1,5,17", "2,4,0", "2,5,9"}) {
        QByteArray datagram(20, '\0');
        // The queue is looked at first, because waitForReadyRead waits for new data and could time
        // out over a datagram that is already there.
        ASSERT_TRUE(presenter.hasPendingDatagrams() || presenter.waitForReadyRead(2000));
        datagram.truncate(presenter.readDatagram(datagram.data(), datagram.size()));
        EXPECT_EQ(datagram, expected);
    }
}

TEST_F(Macros, OfEveryKindBearAnyArgumentsAndSurviveTheFile) {
    StoredMacroClass& macro = Cue(1).cueMacro;
    macro.script = "x = 1";
    // 45 ids with five arguments, each given 0 to 3 times, make 900 steps. Wrong counts and types
    // among them must neither stop the run nor spoil the text.
    for (std::uint32_t id = 0x1A000000; id <= 0x1A00002C; ++id) {
        for (const Argument& argument : {Of(INT_MIN), Of(INT_MAX), Of("text"), Of(list), Of(look)}) {
            for (std::size_t count = 0; count <= 3; ++count) macro.steps.push_back({id, {}, {count, argument}});
        }
    }
    QStringList texts;
    // The loop leaves productMode false, so the reopened show is compared with texts[1] first.
    for (const bool isProduct : {true, false}) {
        productMode = isProduct;
        RunStoredMacro(macro, {});
        texts += DescribeStoredMacro(macro);
    }
    EXPECT_TRUE(texts[0].startsWith("Script + \r\n"));
    // The steps included blackouts and extreme priorities, which must not remain after the run.
    MemoryControl::SetFaderMasterBlackout(false);
    sacnPriority = 100;
    const TestFolder folder;
    ReopenShow(folder);
    EXPECT_EQ(Call("GetProperty('cue', '1 Main', 0, 'commands')"), (texts[1] + "\t").toStdString());
    productMode = true;
    EXPECT_EQ(Call("GetProperty('cue', '1 Main', 0, 'commands')"), (texts[0] + "\t").toStdString());
}

TEST_F(Macros, RunFromEveryOwner) {
    // Each macro leaves two traces: a MIDI byte that tells its owner, and an entry in seen with
    // what the script learns of its source.
    const auto macroFor = [](const char* byte) {
        return StoredMacroClass{{},
                                "seen = seen .. KX.GetScriptSource('type', 'number', 'parent', ',/') .. ' '",
                                {StepOf(MacroKind::SendMidi, byte)}};
    };
    // Lua raises an error when nil is joined to a text, so seen must exist first.
    Run("seen = ''");
    list->midiShowControl = false;
    Cue(2).cueMacro = macroFor("1");
    Cue(2).Goto();
    look->bumpMode = BumpMode::ActionMomentary;
    look->buttonMacros = {{0, 1, macroFor("2")}};
    look->HandleBumpButton(true);
    Pass(0ms);
    Variable(4).actions = {{0, 1, macroFor("3")}};
    Variable(4).SetValue("1");
    TimeEventClass& event = *timeEventPagePool->CreatePage("Foyer")->CreateEvent();
    event.seconds = SecondsOfDay(GetLocalTime().time()) + 2;
    event.action = macroFor("4");
    timeEventPagePool->RebuildSchedule();
    Pass(2s);
    showSettings->triggerMacros[0] = macroFor("5");
    TriggerInputs contacts;
    contacts.SetInput(TriggerInputs::A, true);
    contacts.RunMacros();
    EXPECT_THAT(midiOut, ElementsAre("01", "02", "03", "04", "05"));
    // There are five entries, each closed by a space; the input trigger's is the bare 0/ at the
    // end. Cue 2 shows as 2000, in thousandths.
    EXPECT_EQ(Run("print(seen)"), "cue/2000/1 Main look/3000/Stage variable/4/Inputs time/0/Foyer 0/ ");
}

TEST_F(Macros, ThatStartEachOtherAreStopped) {
    const QString both = "n = n + 1 KX.VariableSetDelayed('Inputs', 1, n, 0) KX.VariableSetDelayed('Inputs', 2, n, 0)";
    Variable(1).actions = Variable(2).actions = {{0, 7, Script(both)}};
    Run("n = 0");
    // Each run sets both variables and would start two more. The chain is cut off after 16 runs,
    // and a new start gets 16 of its own, up to 32.
    for (const char* runs : {"16", "32"}) {
        Variable(1).SetValue("-1");
        Tick();
        EXPECT_EQ(Run("print(n)"), runs);
    }
    EXPECT_EQ(CountMessages("Macros that start each other were stopped"), 2);

    // Cues 1 and 2 release the list and jump to each other. Go must still return, and the list
    // must play cue 3 afterwards.
    Cue(1).cueMacro.steps = {StepOf(ReleaseCueList, list), StepOf(GotoCue, &Cue(2))};
    Cue(2).cueMacro.steps = {StepOf(ReleaseCueList, list), StepOf(GotoCue, &Cue(1))};
    Do(Go, list);
    Do(GotoCue, &Cue(3));
    EXPECT_EQ(Level(), 30);
}

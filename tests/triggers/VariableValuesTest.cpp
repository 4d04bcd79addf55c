/*
 * Tests what a new value of a variable sets off, whether it comes from a script, a button, a key,
 * a note or a device on the serial line. It may run actions, switch off others of a group, play
 * looks and cues named by the page's patch, or be reported to devices. Most tests set a value, let
 * a tick go by and then look at values, levels or messages. For the devices the serial line is a
 * pair of byte arrays, serialOut and serialIn.
 */
#include "AutomatedShow.h"
#include "programming/SessionClass.h"
#include "triggers/QzmLinkClass.h"

namespace {
using Type = VariableClass::Type;

class Variables : public AutomatedShow {
  protected:
    // Lets one tick pass, so what the value sets off has had its turn on return. Tests of delays
    // call SetValue themselves.
    void Set(int number, const QString& value, VariableSource source = VariableSource::Script) {
        Variable(number).SetValue(value, source);
        Tick();
    }
};

class QzmDevices : public Variables {
  protected:
    QzmDevices() {
        // Settings and session must name the same port. With 0 in the settings nothing is sent, as
        // a test below checks.
        showSettings->console.corlithPort = 2;
        apiServer->OpenQzmSerialSession(2);
    }
    QByteArray Sent() { return std::exchange(serialOut, {}).toHex(' '); }
    /// Frames a message as a device does, and lets it come in.
    void Receive(std::uint8_t device, const QByteArray& hex) {
        // The console's own SendCommand does the framing, so older output has to go first, or it
        // would come in as part of the message.
        serialOut.clear();
        qzmLink.SendCommand(0, device, QByteArray::fromHex(hex));
        serialIn = std::exchange(serialOut, {});
        Pass(0ms);
    }
    QString Values() const {
        return Variable(1).value + "," + Variable(2).value + "," + Variable(3).value + "," + Variable(4).value;
    }
};
}  // namespace

TEST_F(Variables, RunTheActionsWhoseConditionIsMet) {
    // One text for each condition, compared with 50: 0 turns to zero, 1 changes to something else
    // than zero, 2 reaches 50, 3 leaves 50, 4 rises above it, 5 falls to it or below, 6 is 4 or 5,
    // 7 is any change, and 8 never holds. Thus 55 to 0 meets condition 5, but not 3, because the
    // value before wasn't 50.
    const char* const expected[] = {"0 ",          "10 60 70 50 40 55 ",   "50 ", "40 ", "60 55 ", "50 0 ",
                                    "60 50 55 0 ", "10 60 70 50 40 55 0 ", ""};
    for (int condition = 0; condition <= 8; ++condition) {
        Run("seen = ''");
        Variable(1).actions = {{50, condition, Script("seen = seen .. KX.GetScriptSource('value') .. ' '")}};
        // The second 70 is no change and sets nothing off. The closing 0 lets every round start
        // from the same value.
        for (const char* value : {"10", "60", "70", "70", "50", "40", "55", "0"}) Set(1, value);
        EXPECT_EQ(Run("print(seen)"), expected[condition]) << condition;
    }
    Variable(1).actions = {{0, 7, Script("seen = 'acted'")}};
    // A value from this source is taken over, but runs no actions. The text is still empty from
    // the last round.
    Set(1, "5", VariableSource::Backup);
    EXPECT_EQ(Variable(1).numericValue, 5);
    EXPECT_EQ(Run("print(seen)"), "");
}

TEST_F(Variables, ToggleAndSwitchTheirRadioGroupOff) {
    Variable(1).type = Type::Toggle;
    QString values;
    // Presses flip the value and releases leave it alone: on, on, off, off, on.
    for (const char* button : {"1", "0", "1", "0", "1"}) {
        Set(1, button, VariableSource::Button);
        values += Variable(1).value;
    }
    EXPECT_EQ(values, "11001");

    for (const int number : {2, 3, 4}) Variable(number).type = Type::Radio;
    Variable(2).groupList = "Foyer,Bar";
    Variable(3).groupList = "Bar";
    Variable(2).actions = {{0, 0, {"Two is off", {}, {}}}};
    // Variable 4 has no group, so it stays on. 2 and 3 share Bar, so pressing 3 switches 2 off and
    // runs its action for zero.
    for (const int number : {4, 2, 3}) Set(number, "1", VariableSource::Button);
    // Letting go of a radio button doesn't switch it off.
    Set(3, "0", VariableSource::Button);
    EXPECT_EQ(Variable(2).value + Variable(3).value + Variable(4).value, "011");
    EXPECT_EQ(CountMessages("Two is off"), 1);
}

TEST_F(Variables, TakeOnlyTheLastValueThatWaits) {
    Variable(1).SetValue("1", VariableSource::Script, 2000);
    Variable(2).SetValue("1", VariableSource::Script, 2000);
    Variable(3).SetValue("1", VariableSource::Script, 500);
    // Replaces the value that waits for 500 ms, so that one never arrives.
    Variable(3).SetValue("2", VariableSource::Script, 2000);
    Variable(4).SetValue("1", VariableSource::Script, 2000);
    Pass(1800ms);
    EXPECT_EQ(Variable(1).value + Variable(3).value, "");
    // Takes back what was waiting for variable 2.
    Variable(2).SetValue("1", VariableSource::Script, VariableClass::never);
    variablePool->DeleteVariable(Variable(4).handle);
    Tick();
    // The new variable takes the place of the deleted one and must not inherit the value that
    // still waited for it.
    page->CreateVariable();
    Pass(200ms);
    EXPECT_EQ(Variable(1).value + "," + Variable(2).value + "," + Variable(3).value + "," + Variable(4).value, "1,,2,");
}

TEST_F(Variables, ThatSetEachOtherTakeOneTurnATick) {
    // A value set by an action has its effect in the next tick, so a ring like this can't hold up
    // a tick. Three ticks give 1, then 2, then 3, which leaves 3 and 2.
    Variable(1).actions = {{0, 7, Script("KX.VariableSet('Inputs', 2, KX.VariableGet('Inputs', 1) + 1)")}};
    Variable(2).actions = {{0, 7, Script("KX.VariableSet('Inputs', 1, KX.VariableGet('Inputs', 2) + 1)")}};
    Set(1, "1");
    Tick();
    Tick();
    EXPECT_EQ(Variable(1).value + Variable(2).value, "32");
}

TEST_F(Variables, PlayTheLooksAndCuesOfTheirPatch) {
    // The same match lists have to work whether the patch gives names, or QL and LP with numbers.
    for (const QString& patch : {QString("Stage,1 Main"), QString("QL1,LP%1").arg(look->parentHandle.value())}) {
        page->SetPatchText(patch);
        Variable(1).SetMatchList("Stage.3");
        Variable(2).SetMatchList("1 Main.2");
        Set(1, "75");
        EXPECT_EQ(Level(2), 75);
        Set(1, "-5");
        EXPECT_EQ(Level(2), 0);
        EXPECT_EQ(Level(1), 0);
        // Adds a digit so that the text is new in each round, 0 and then 00, while the number
        // stays zero. The cue must run all the same.
        Set(2, Variable(2).value + "0");
        EXPECT_EQ(Level(1), 20) << "whatever the value";
        // The next round expects level 1 to be zero again.
        list->Release();
    }
}

TEST_F(Variables, FollowALookWithoutStoppingItsFade) {
    page->SetPatchText("Stage");
    // Levels of a look are in thousandths of a percent: 60000 shows up as 60. If following the
    // look set it in turn, the fade would stop short.
    look->FadeLevel(60000, 1000);
    Pass(1100ms);
    EXPECT_EQ(Variable(3).value, "60");
    // Without the patch the variable no longer follows and keeps its last value when the look goes
    // to 0.
    page->SetPatchText("");
    look->FadeLevel(0, 0);
    Pass(0ms);
    EXPECT_EQ(Variable(3).value, "60");
}

TEST_F(Variables, GetTheirDefaultsAndBindingsWhenTheShowOpens) {
    Variable(3).defaultValue = "40";
    page->SetPatchText("Stage,M2");
    const TestFolder folder;
    ReopenShow(folder);
    EXPECT_EQ(Level(2), 40);
    // 91 is a note on channel 2, which the patch calls M2, and note 0 belongs to number 1.
    Midi("91 00 7f");
    EXPECT_EQ(Call("VariableGet('Inputs', 1)"), "100") << "the page is for memories";
}

TEST_F(Variables, AreOnWhileTheirKeyIsDown) {
    SessionClass& session = *ConsoleSession();
    const auto send = [&](Key key, KeyEvent event) {
        session.GetProgrammer().commandLine.ProcessKey({key, event});
        Tick();
        return Variable(2).value;
    };
    send(Key::Variable1, KeyEvent::Press);
    EXPECT_EQ(Call("VariableGet('Variables', 1)"), "1") << "of the first page";
    session.currentVariablePage = page->handle;
    page->SetPatchText("LP1");
    session.isShiftHeld = true;
    EXPECT_EQ(send(Key::Digit0 + 2, KeyEvent::Press), "100");
    // Shift goes up before the digit. The release must still reach the variable, or it would stay
    // on.
    session.isShiftHeld = false;
    EXPECT_EQ(send(Key::Digit0 + 2, KeyEvent::Release), "0");
    EXPECT_EQ(send(Key::Digit0 + 2, KeyEvent::Press), "0");
    EXPECT_THAT(Call("GetCommandLineText()"), testing::HasSubstr("2"));
    EXPECT_EQ(CountMessages("Macro 2 has run "), 1);

    session.isShiftHeld = true;
    send(Key::Digit0 + 2, KeyEvent::Press);
    session.isShiftHeld = false;
    // Another digit comes and goes while 2 is held, so what a key went down as has to be
    // remembered for each key.
    send(Key::Digit0 + 1, KeyEvent::Press);
    send(Key::Digit0 + 1, KeyEvent::Release);
    EXPECT_EQ(send(Key::Digit0 + 2, KeyEvent::Release), "0") << "though another one came up before it";
}

TEST_F(QzmDevices, GetFramesWithoutZeros) {
    qzmLink.SendDeviceValue(5, 3, true);
    EXPECT_EQ(QzmLinkClass::DecodeFrame(serialOut).toHex(' '), "80 09 01 5f 18 05 03 01");
    EXPECT_EQ(Sent(), "00 9f 09 01 5f 18 05 03 01");
    // A zero may stand on the line only at the start of a frame. Zeros inside give the distance to
    // the next one: 04 leads four bytes on, to a 1f, which says that no more follow.
    qzmLink.SetScene(7, 0);
    EXPECT_EQ(QzmLinkClass::DecodeFrame(serialOut).toHex(' '), "00 06 07 17 00");
    EXPECT_EQ(Sent(), "00 04 06 07 17 1f");
    // The longest message that is sent has 27 bytes after the two numbers; the 28 below are
    // dropped.
    qzmLink.SendCommand(0, 0, QByteArray(27, '\0'));
    EXPECT_EQ(QzmLinkClass::DecodeFrame(serialOut), QByteArray::fromHex("001f") + QByteArray(28, '\0'));
    serialOut.clear();
    qzmLink.SendCommand(0, 1, QByteArray(28, 'x'));
    showSettings->console.corlithPort = 0;
    qzmLink.SetScene(7, 0);
    EXPECT_EQ(Sent(), "") << "too long, and no port";
    EXPECT_EQ(QzmLinkClass::DecodeFrame(QByteArray::fromHex("00 20 05 41")).toHex(' '), "20 00 41 00");
}

TEST_F(QzmDevices, SetTheVariablesOfTheirPage) {
    page->SetPatchText("B12");
    // Gives number 0 of the device a variable too. A message that starts at 0 then fills four: ff
    // 80 00 33 sets variable 4 to 100, 1 to 50 (128 of 255), 2 to 0 and 3 to 20 (51 of 255).
    Variable(4).SetMatchList("B12.0");
    const struct {
        std::uint8_t device;
        const char* message;
        // The values of variables 1 to 4 after the message. Rows build on those before, so a row
        // with unchanged values means that the message was ignored.
        const char* values;
    } cases[] = {
        {13, "44 20 02 01 00", ",,,"},
        {12, "44 10 02 01 00", ",,,"},
        {12, "44 30 02 01 00", ",,1,"},
        {1, "5f 06 0c ff 80 00 33", "50,0,20,100"},
        {1, "5f 17 0c 02 00", "50,1,20,100"},
        {1, "5f 04 0c 01 40", "25,1,20,100"},
        {1, "5f 04 0c 01 ff 00", "25,1,20,100"},
        {1, "5f 13 0c 01 ff 00", "100,1,20,100"},
        {1, "5f 14 0c 00 ff 10 00 33", "20,1,20,0"},
    };
    for (const auto& [device, message, values] : cases) {
        Receive(device, message);
        EXPECT_EQ(Values(), values) << message;
    }
}

TEST_F(QzmDevices, BringMemoriesToFullByTheirButtons) {
    page->SetPatchText("B12,Stage");
    // The two kinds of message count in opposite ways: in the first a 01 means on, in the second a
    // closing 00 does.
    for (const auto& [device, on, off] :
         {std::tuple(12, "44 20 02 01 00", "44 20 02 00 00"), {1, "5f 17 0c 03 00", "5f 17 0c 03 01"}}) {
        Receive(static_cast<std::uint8_t>(device), on);
        EXPECT_EQ(Level(2), 100) << on;
        Receive(static_cast<std::uint8_t>(device), off);
        EXPECT_EQ(Level(2), 0) << off;
    }
}

TEST_F(QzmDevices, AreAllToldWhenAVariableGoesOnOrOff) {
    page->SetPatchText("B5,V6");
    // A frame has a single zero, at its start, so this counts frames: four variables for each of
    // two devices.
    EXPECT_EQ(std::exchange(serialOut, {}).count('\0'), 8) << "every variable at first";
    Set(3, "20");
    EXPECT_EQ(Sent(), "00 9f 09 01 5f 18 05 03 01 00 9f 09 01 5f 18 06 03 01");
    // Still on, only higher, and the devices hear of on and off alone.
    Set(3, "30");
    EXPECT_EQ(Sent(), "");
}

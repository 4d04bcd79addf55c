/*
 * Checks the script functions for serial lines, MIDI and timecode against the bytes and times that
 * come out. The show collects output in serialOut and midiOut and offers input through serialIn.
 * Tests empty the collected output with std::exchange, so that a later check sees just what was
 * sent after it.
 */
#include "AutomatedShow.h"
#include "triggers/timecode/TimecodeClocksClass.h"

using testing::ElementsAre;
using testing::SizeIs;

using DeviceFunctions = AutomatedShow;

TEST_F(DeviceFunctions, RefuseArgumentsThatDoNotFit) {
    showSettings->console.corlithPort = 2;
    apiServer->OpenQzmSerialSession(2);
    for (const char* call : {"SerialOpen(1)",
                             "SerialOpen(17, '')",
                             "SerialWrite(1)",
                             "SerialWrite('a', 1)",
                             "SerialClose()",
                             "MidiNoteOn(17, 60)",
                             "MidiNoteOn(1, 129)",
                             "MidiNoteOff(0, 1)",
                             "MidiNoteOn(1, 1, 128)",
                             "MidiNoteOn(1, 'a')",
                             "MidiWrite('a')",
                             "SMPTEStart('1:00', '29.97')",
                             "SMPTEStart('soon')",
                             "SMPTEStart('1:00', '25', {})",
                             "SMPTEStop('a')",
                             "SMPTEStop(1, 2)",
                             "QZMSetScene(12, 16)",
                             "QZMSetScene(-1, 1)",
                             "QZMLockCommand(1, 2)",
                             "QZMBinaryCommand(1, 1, 1)",
                             "QZMBinaryCommand(1, 8, 1, 1)",
                             "QZMBinaryCommand(1, 1, 1, 256)",
                             "QZMBinaryCommand(1, 1, 1, ('x'):rep(29):byte(1, -1))",
                             "PowerPointFirstSlide()",
                             "HardwareConsoleLights('a')",
                             "SetDMXParams(1, 2, 3)"}) {
        EXPECT_EQ(Call(call), "false") << call;
    }
    // A refused call must not have sent part of its message either.
    EXPECT_THAT(midiOut, ElementsAre());
    EXPECT_EQ(serialOut, "");
    Run("KX.QZMSetScene(12, 3) KX.QZMLockCommand(12, 0) API.QZMBinaryCommand(2, 7, 9, 0, 255)");
    // Three messages, each headed by 00. That byte does not occur inside them: the data 9, 0, 255
    // leaves as 09 1f ff.
    EXPECT_EQ(serialOut.toHex(' '), "00 1f 06 0c 17 03 00 1f 06 0c 18 02 00 43 06 09 1f ff");
}

TEST_F(DeviceFunctions, UseTheSerialLine) {
    Run("KX.SerialOpen(1, '9600,N,8,1') KX.SerialOpen(1, '9600,N,8,1')");
    // Text goes out as its characters, so '7' is 37, while numbers are cut to their low byte: 266
    // - 256 = 10, or 0a. The empty table and nil add nothing.
    Run("KX.SerialWrite(1, 'AB', 13, {65, 66, '7', 266, {}}, nil, '\\0')");
    EXPECT_EQ(std::exchange(serialOut, {}).toHex(' '), "41 42 0d 41 42 37 0a 00");
    Run("KX.SerialWrite(1, {('x'):rep(300):byte(1, -1)})");
    EXPECT_EQ(std::exchange(serialOut, {}), QByteArray(300, 'x'));
    // The length is given because the data holds a zero byte; what the script prints ends before
    // it.
    serialIn = QByteArray("ab\0c", 4);
    Tick();
    EXPECT_EQ(Run("print(KX.SerialRead(2), '|', KX.SerialRead(1))"), "|ab");
    Run("KX.SerialClose(1) KX.SerialWrite(1, 'x')");
    EXPECT_EQ(serialOut, "") << "opened twice, it is still one port";

    Run("KX.SerialOpen(3, '19200,N,8,1', 'script')");
    serialIn = "KX.CueListGo('1 Main')\r";
    EXPECT_EQ(Level(), 10);
}

TEST_F(DeviceFunctions, SendMidi) {
    Run("API.MidiNoteOn(1, 61, 100) KX.MidiNoteOff(16, 1) KX.MidiWrite(0xF0, 'a', 0x17F, 0xF7) "
        "KX.MidiTimeCodeEnable()");
    // Notes count from 1 in scripts and from 0 on the wire: 61 becomes 3c, which is 60. Channel 16
    // is the f in 8f, and a velocity left out is 7f. In MidiWrite the text is dropped and 0x17F
    // cut to 7f.
    EXPECT_THAT(std::exchange(midiOut, {}), ElementsAre("90 3c 64", "8f 00 7f", "f0 7f f7", "fe 08"));
    Run("KX.MidiWrite(('x'):rep(300):byte(1, -1))");
    // The 300 bytes leave in pieces of 255 and 45. As hex text with spaces, n bytes take 3n - 1
    // characters.
    EXPECT_THAT(midiOut, ElementsAre(SizeIs(255 * 3 - 1), SizeIs(45 * 3 - 1)));
}

TEST_F(DeviceFunctions, RunTheClocks) {
    const ClockId clock = ClockId::Internal(0);
    // One tick adds 22 ms. Number 102 is the clock read here, and 101.6 is rounded to it. Fifteen
    // frames make 500 ms by default and 600 ms at 25 per second. Without a number another clock is
    // meant, so '2:00' and the first stop leave this one running from 60622 to 60666.
    const std::pair<const char*, int> cases[] = {
        {"SMPTEStart(101.6)", 22},
        {"SMPTEStart('1:00.15', 102)", 60522},
        {"SMPTEStart('1:00.15', '25', 102)", 60622},
        {"SMPTEStart('2:00', '25')", 60644},
        {"SMPTEStop()", 60666},
        {"SMPTEStop(102)", 60666},
    };
    for (const auto& [call, time] : cases) {
        EXPECT_EQ(Call(call), "true") << call;
        Tick();
        EXPECT_EQ(timecodeClocks.GetTime(clock), time) << call;
    }
}

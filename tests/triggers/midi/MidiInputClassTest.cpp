/*
 * Tests MIDI in both directions: bytes are cut into messages, notes set variables, show control
 * commands run cue lists, and lists report what they do. The fixture feeds bytes in and reads the
 * outcome from variables, levels and midiOut, which gathers the messages sent. Cues 1, 2 and 3
 * bring the level to 10, 20 and 30, so a level tells which cue is on.
 */
#include <random>

#include "AutomatedShow.h"
#include "triggers/QzmLinkClass.h"
#include "triggers/timecode/TimecodeClocksClass.h"

namespace {
using testing::ElementsAre;

class MidiInput : public AutomatedShow {
  protected:
    /// A lighting command of show control; "|" stands for the zero between its texts.
    void Msc(const QByteArray& commandHex, QByteArray texts = {}) {
        // The texts go in as bytes behind the command: 01 with "2|1" becomes 01 32 00 31.
        Midi("f0 7f 05 02 01" + commandHex + texts.replace('|', '\0').toHex() + "f7");
    }
};
}  // namespace

TEST(MidiPort, CutsBytesIntoMessages) {
    // With f0 and f7 around them these 29 bytes make a message of 31, which is passed on. One byte
    // more, as in the last case, and the whole message is dropped.
    const QByteArray filler = QByteArray(29, '\1').toHex(' ');
    const struct {
        QByteArray bytes;
        QByteArray messages;
    } cases[] = {
        {"3c 40 90 3c 40 3c 00", "90 3c 40|90 3c 00|"},
        {"90 3c 80 01 02", "80 01 02|"},
        {"90 3c 40 c0 05 06 07", "90 3c 40|c0 05|c0 06|c0 07|"},
        {"f2 01 02 f7 f1 10 f8", "f1 10|f8|"},
        {"90 3c f8 40", "f8|90 3c 40|"},
        {"90 3c 40 f0 7f 01 f8 02 01 fe 01 f7", "90 3c 40|f8|fe|f0 7f 01 02 01 01 f7|"},
        {"f0 " + filler + " f7 f7 fa", "f0 " + filler + " f7|fa|"},
        {"f0 01 " + filler + " f7", ""},
    };
    for (const auto& [hex, expected] : cases) {
        const QByteArray bytes = QByteArray::fromHex(hex);
        // Once in one piece and once byte by byte. What is known of an unfinished message must
        // therefore be kept in the port between calls.
        for (const qsizetype pieceSize : {bytes.size(), qsizetype{1}}) {
            // A new port for each run, because a status byte holds for later data and would leak
            // into the next case.
            MidiPortClass port;
            QByteArray messages;
            for (qsizetype at = 0; at < bytes.size(); at += pieceSize) {
                QByteArrayView piece = QByteArrayView(bytes).sliced(at, pieceSize);
                // NextMessage moves the piece on past what it has read. An empty message means
                // that it needs more bytes.
                for (auto message = port.NextMessage(piece); !message.empty(); message = port.NextMessage(piece)) {
                    messages += QByteArrayView(message.data(), std::ssize(message)).toByteArray().toHex(' ') + "|";
                }
            }
            EXPECT_EQ(messages, expected) << hex.data();
        }
    }
}

TEST_F(MidiInput, NotesSetTheVariablesOfTheirChannel) {
    page->SetPatchText("M16,M128");
    // Note 3c is 60, but notes count from 0 and entries from 1, hence 61.
    Variable(1).SetMatchList("61");
    QString values;
    // The first note is on channel 1, which the patch doesn't name. "3c 00" has no status of its
    // own and goes on under 9f, and a velocity of 0 ends the note.
    for (const char* bytes : {"90 3c 64", "9f 3c 64", "3c 00", "3c 01", "8f 3c 40"}) {
        Midi(bytes);
        values += Variable(1).value + ",";
    }
    EXPECT_EQ(values, ",1,0,1,0,");
}

TEST_F(MidiInput, ANoteThatEndsWithinItsTickStillCounts) {
    page->SetPatchText("M1");
    Run("presses = 0");
    MacroEntryClass& action = Variable(1).actions.emplace_back();
    action.condition = 1;
    // Sets the page's patch while more notes of the same tick are waiting. They must not get lost.
    action.macro = Script("presses = presses + 1 KX.VariablePagePatchSet('Inputs', 'M1')");
    Variable(2).type = VariableClass::Type::Toggle;
    Variable(3).type = VariableClass::Type::Radio;

    // Two presses of variable 1, then one each of the toggle and the radio button, all ended
    // within the tick. Only variable 1 goes off again.
    Midi("90 00 7f 00 00 00 7f 00 00 01 7f 01 00 02 7f 80 02 40");
    EXPECT_EQ(Run("print(presses)"), "2");
    EXPECT_EQ(Variable(1).value + Variable(2).value + Variable(3).value, "011");
}

TEST_F(MidiInput, ShowControlRunsCues) {
    const struct {
        const char* command;
        const char* texts;
        int level;
    } steps[] = {
        {"01", "2", 20},  // of a released list: Go would give cue 1
        {"01", "", 30},    {"01", "1|1", 10}, {"01", "|1", 10}, {"01", "2|1 Main|path", 20},  {"01", "1.5", 20},
        {"01", "3|7", 20}, {"02", "", 20},    {"01", "0", 0},   {"04 0000000000", "3|1", 30}, {"04 0000", "", 30},
        {"0a", "", 0},
    };
    // The steps go on from one another, so a level that stays tells something too: asking for cue
    // 1.5 or list 7 leaves it at 20.
    for (const auto& [command, texts, level] : steps) {
        Msc(command, texts);
        EXPECT_EQ(Level(), level) << command << " " << texts;
    }
    // The first two would run cue 1 but for one byte, the 02 in place of 01 and the 7e in place of
    // 7f. The third is empty.
    Midi("f0 7f 05 02 02 01 31 f7  f0 7e 05 02 01 01 31 f7  f0 f7");
    EXPECT_EQ(Level(), 0) << "for others";
}

TEST_F(MidiInput, ShowControlTimesHaltsAndResumesAFade) {
    Msc("04 20 00 01 0c 32", "3");  // 1 s and 12.5 frames of 40 ms
    Pass(600ms);
    Msc("02", "3|1");
    const int halted = Level();
    EXPECT_NEAR(halted, 15, 2);
    // Stopping a list that is already halted must neither release it nor take it back a cue.
    Msc("02");
    Pass(2s);
    EXPECT_EQ(Level(), halted);
    Msc("03");
    Pass(800ms);
    EXPECT_EQ(Level(), 30);
}

TEST_F(MidiInput, ShowControlLeavesAListAloneThatDoesNotAllowIt) {
    // With this off a list neither obeys commands nor reports anything, as the empty midiOut shows
    // at the end.
    cueListPool->ForEach([](CueListClass& any) { any.midiShowControl = false; });
    // A fade that is under way shows best whether a stop or another cue got through: it has to
    // arrive at 20.
    Cue(2).Goto(1000, 1000);
    for (const char* command : {"01", "02", "04 0000000000", "0a"}) {
        Msc(command);
        Msc(command, "1");
    }
    Pass(1s);
    EXPECT_EQ(Level(), 20);
    list->Halt();
    Msc("03");
    EXPECT_TRUE(list->IsHalted());
    EXPECT_THAT(midiOut, ElementsAre());
}

TEST_F(MidiInput, ListsTellWhatTheyDo) {
    // Data bytes of a MIDI message must lie below 80, so the last letter is sent as 3f, a question
    // mark.
    list->name = "12 B\u00fc";
    Cue(2).Goto(1000, 1000);
    midiOut.erase(midiOut.begin());  // a jump begins with a release
    Tick();
    list->HaltOrBack();
    // On a halted list Go resumes the fade and is reported as 03, not as a new cue.
    list->Go(nullptr);
    list->name = "Main";
    // A release is reported as running cue 0, which is also how a release comes in.
    list->Release();
    EXPECT_THAT(midiOut, ElementsAre("f0 7f 01 02 01 01 32 00 31 32 f7", "f0 7f 01 02 01 02 32 00 31 32 20 42 3f f7",
                                     "f0 7f 01 02 01 03 32 00 31 32 20 42 3f f7", "f0 7f 01 02 01 01 30 f7"));
}

TEST_F(MidiInput, ANoteOfAPageForMemoriesBringsThemToFull) {
    page->SetPatchText("M1,Stage");
    Variable(1).SetMatchList("3");
    Midi("90 02 64");
    EXPECT_EQ(Level(2), 100);
    Midi("80 02 40");
    EXPECT_EQ(Level(2), 0);
}

TEST_F(MidiInput, WhatCameInByShowControlIsNotToldAgain) {
    Cue(1).followTime = 1000;
    Msc("01", "1");
    Pass(1100ms);
    EXPECT_EQ(Level(), 20) << "the follow of such a cue belongs to it";
    Msc("01", "2");
    Msc("01", "0");
    EXPECT_EQ(Level(), 0);
    EXPECT_THAT(midiOut, ElementsAre());
    // The silence covers what the command set off. A Go given here is reported again.
    list->Go(nullptr);
    EXPECT_FALSE(midiOut.empty());
}

TEST_F(MidiInput, AConsoleThatHearsItselfPlaysOn) {
    Run("runs = 0");
    Cue(2).cueMacro = Script("runs = runs + 1");
    Cue(2).parts.front().groups[RunItemPartClass::Up].time = 1000;
    // The time was written directly to the part, so the cue's total has to be brought up to date
    // before it runs.
    Cue(2).UpdateTotalTime();
    Cue(2).Goto();
    const std::size_t sent = midiOut.size();
    // Goes by index because feeding a message may add to midiOut. The limit of ten ends the loop
    // if every message brought forth another.
    for (std::size_t i = 0; i < midiOut.size() && i < 10; ++i) Midi(midiOut[i]);
    Pass(500ms);
    EXPECT_GT(Level(), 5);
    Pass(500ms);
    // Had the cue begun again, the level would be short of 20 after this second, and its macro
    // would have run twice.
    EXPECT_EQ(Level(), 20);
    EXPECT_EQ(midiOut.size(), sent);
    EXPECT_EQ(Run("print(runs)"), "1");
}

TEST_F(MidiInput, AnyBytesAtAllDoNoHarm) {
    page->SetPatchText("M1,B1,B0");
    showSettings->console.corlithPort = 1;
    const QByteArray starts[] = {"",     "\xF0\x7F\x01\x02\x01", "\xF0\x7F\x01\x02\x01\x04", "\xF1",
                                 "\x90", "\x1F\x08\x01_"};
    // A fixed seed gives the same bytes in every run, so a failure can be repeated.
    std::mt19937 random(7);
    for (int round = 0; round < 20000; ++round) {
        QByteArray bytes = starts[random() % std::size(starts)];
        // Below 56 there are data bytes only, so the message begun by the start is more often
        // completed than cut off by a new status.
        const auto range = random() % 2 == 0 ? 256 : 56;
        for (auto count = random() % (round % 100 == 0 ? 3000 : 14); count > 0; --count)
            bytes += char(random() % range);
        // The port number runs from -1 to 4, so it can also be one that no port has. The f7 closes
        // a message that is still open.
        midiInput.Feed(static_cast<int>(random() % 6) - 1, bytes + "\xF7");
        qzmLink.HandlePacket(bytes);
        if (round % 50 == 0) Tick();
        ASSERT_THAT(timecodeClocks.GetTime(ClockId::External(0)),
                    testing::AllOf(testing::Ge(0), testing::Lt(timecodeDay)));
    }
    // After all the noise an ordinary command must still work.
    Msc("01", "2");
    EXPECT_EQ(Level(), 20);
}

/*
 * Tests how the state of a running show is put into a text and taken up again, in three settings.
 * First the text alone: it is built, the playback is cleared or changed, and Apply has to bring
 * the same light back, with the same precedence and without setting off macros. Then the state
 * file, which lets a show go on after a crash. Last the stand-by, where the test plays the main
 * console over a socket and the console under test follows it, takes over or gives the stage back.
 * Time is a held clock that Pass moves, so the fades come out in known numbers.
 */
#include <zlib.h>

#include <QDir>
#include <QtEndian>
#include <random>

#include "AutomatedShow.h"
#include "FullShow.h"
#include "WaitFor.h"
#include "core/SettingsStore.h"
#include "core/ShowModified.h"
#include "outputs/protocols/NetworkSupervisorThread.h"
#include "playback/cues/KeptLook.h"
#include "playback/cues/ValueStarts.h"
#include "playback/recording/Recording.h"
#include "playback/rooms/MemoryControl.h"
#include "show/ShowChange.h"
#include "show/ShowFileNames.h"
#include "show/backup/TelnetClientDataClass.h"
#include "values/SessionState.h"
#include "values/ValuesTick.h"

namespace {
using Result = TrackingStateClass::Result;
constexpr int port = 11200;
constexpr std::uint32_t loopback = 0x7F000001;

// The words are copied as they lie in memory, while the state is read as little-endian, so this
// needs a host that stores its numbers that way.
QByteArray Words(std::initializer_list<std::uint32_t> words) {
    return {reinterpret_cast<const char*>(words.begin()), static_cast<qsizetype>(words.size() * 4)};
}
// The checksum is printed as a signed number and filled up with zeros on the left to 63
// characters, so a sign ends up behind the zeros: 0xFFFFFFFF is -1 and gives 61 zeros and then -1.
// No bytes at all give 63 zeros.
QByteArray CrcField(const QByteArray& bytes) {
    const auto crc = crc32_z(0, reinterpret_cast<const Bytef*>(bytes.data()), static_cast<z_size_t>(bytes.size()));
    return QByteArray::number(static_cast<std::int32_t>(crc)).rightJustified(63, '0');
}
QByteArray StateText(const QByteArray& items) { return CrcField(items) + "\r\n" + items.toBase64() + "=\r\n"; }
// The 63 characters and a line end make 65 before the Base64 text. The first equals sign ends it,
// be it padding or the closing one, as fromBase64 manages without padding.
QByteArray ItemsOf(const QByteArray& text) { return QByteArray::fromBase64(text.mid(65, text.indexOf('=') - 65)); }

struct TrackingBackupTest : AutomatedShow {
    // The stand-by, the recovery flag and the settings don't belong to the test object and would
    // otherwise last into the next test.
    ~TrackingBackupTest() override {
        trackingBackup.reset();
        keepRecoveryData = false;
        ClearSettings();
    }

    /// Runs the ticks, with the clock held, until the other end of a connection has said something that ends so.
    QByteArray Hear(const QByteArray& end) {
        QByteArray heard;
        EXPECT_TRUE(WaitFor([&] {
            engineTick();
            std::array<char, 4096> buffer;
            // A read that gives a negative number counts as nothing heard. The wait ends only when
            // the text stands last, so more that follows at once would make it miss its end.
            heard.append(buffer.data(), std::max(peer.Read(buffer), 0L));
            return heard.endsWith(end);
        })) << end.toStdString();
        return heard;
    }
    void Say(std::string_view bytes) {
        WaitFor([&] {
            // A write may take only part of a long text, or nothing. Both ends run in this
            // process, so a tick has to let the other one read before there is room for the rest.
            bytes.remove_prefix(static_cast<std::size_t>(std::max(peer.Write(bytes), 0L)));
            engineTick();
            return bytes.empty();
        });
    }
    QByteArray Ask(const std::string& line) {
        Say(line + "\r");
        // The four characters of the prompt are cut off, so that no answer is really an empty one.
        return Hear("API>").chopped(4);
    }
    void ConnectAsClient() {
        ASSERT_TRUE(apiServer->Listen(port));
        peer = TcpSocketClass::Connect(loopback, port);
        Hear("API>");
    }

    /// The test becomes the main console, and the running one its stand-by.
    void BeMainConsole(const std::string& run = "table: 0x1234") {
        // A stand-by that exists is kept, with all that it knows of the earlier connection. A test
        // that wants a fresh one has to reset it first.
        if (trackingBackup == nullptr) trackingBackup = std::make_unique<TelnetClientDataClass>(loopback, port);
        const TcpSocketClass listener = TcpSocketClass::Listen(port);
        // The clock is held, so without this step the time for the next attempt to connect would
        // not come.
        clock().Advance(1s);
        ASSERT_TRUE(WaitFor([&] {
            engineTick();
            return (peer = listener.Accept()).IsOpen();
        }));
        Say("Welcome\r\nAPI>");
        Hear("print(KX)\r");
        // The answer to print(KX) tells one run of the main console from another: the same text
        // means that it ran on, a different one that it was started anew.
        Say(run + "\r\nAPI>");
    }
    /// Answers the next request for the state.
    void Report(const QByteArray& items) {
        // The stand-by asks again once a second has passed. Without items the answer is the bare
        // prompt, which is what a console gives while it has no show open.
        clock().Advance(1s);
        Hear("xfer state:tracking\r");
        Say(((items.isEmpty() ? QByteArray() : StateText(items)) + "API>").toStdString());
    }
    static bool TickUntil(const auto& condition) {
        return WaitFor([&] {
            engineTick();
            return condition();
        });
    }

    /// Ends the show as a power cut would, and opens it again with the state file that the function makes of its own.
    void CrashAndOpen(const std::function<QByteArray(QByteArray)>& damage = std::identity()) {
        for (int turn = 0; turn < 2; ++turn) Pass(1s);  // the first may find the disk busy
        // The file must be read before CloseShow, which removes it, and put back before the show
        // is opened. The function runs while the old show is still open. Afterwards list and look
        // belong to the closed show, so a test that goes on using them has to look them up again.
        const QByteArray state = damage(ReadWholeFile(statePath));
        CloseShow();
        WriteWholeFile(statePath, state);
        ASSERT_EQ(OpenShow(showPath), "");
        Pass(1s);
    }

    /// Takes the playlists out and brings them back from the state.
    void TakeUpAgain(const std::vector<CueListClass*>& lists) {
        // The text is made while everything plays. The lists then go out without a fade, and a new
        // TrackingStateClass takes the text up, one that knows of no earlier state.
        const QByteArray text = TrackingStateClass::BuildTrackingState();
        for (CueListClass* const played : lists) played->Release(0);
        Pass(1s);
        ASSERT_EQ(TrackingStateClass().Apply(text), Result::Applied);
        Pass(1s);
    }

    const TestFolder folder;
    const QString showPath = folder.path("Tour.1.tsy");
    const QString statePath = ReplaceShowFileExtension(showPath, ".state");
    TcpSocketClass peer;
};
}  // namespace

// --- The state ---

TEST_F(TrackingBackupTest, TheApiGivesTheStateAndTheShowFile) {
    ConnectAsClient();
    EXPECT_EQ(Ask("xfer show:current"), "") << "it was never saved";
    ASSERT_EQ(SaveShow(showPath), "");
    Cue(2).Goto();
    look->FadeLevel(30000, 0);
    look->Bump(true);
    Variable(1).SetValue("12");
    Variable(2).SetValue("1.5");
    Pass(0ms);

    Ask("KX.SetXferState('1 Main', 0, 7, 'Stage', 3, 'Inputs', 1, 'Inputs', 2, 'Inputs', 3, 'Inputs', 9, 'None', 1, "
        "'Stage')");
    const std::uint32_t lookHandle = look->handle.value();
    // Items are mostly pairs of a handle and a value. The button of a memory has the memory's
    // handle with four bits cleared: 0x7E000001 becomes 0x70000001. A whole number such as 12 is
    // its own value; 1.5 is not one, so a marker stands there, followed by the length 3 and the
    // text. An empty variable has a marker of its own.
    const QByteArray items = Words({list->handle.value(), 2000, lookHandle, 30000, lookHandle & 0xF0FFFFFF, 100000,
                                    Variable(1).handle.value(), 12, Variable(2).handle.value(), 0x01005001}) +
                             "\x03"
                             "1.5" +
                             Words({Variable(3).handle.value(), 0x01005021, 0, 0});
    const QByteArray saved = Ask("xfer state:saved");
    EXPECT_EQ(saved.first(65), CrcField(items) + "\r\n");
    EXPECT_EQ(ItemsOf(saved), items);
    EXPECT_TRUE(saved.endsWith("=\r\n"));

    const auto stamp = static_cast<std::uint32_t>(FileModifiedTime(showPath));
    const QByteArray state = ItemsOf(Ask("xfer state:tracking"));
    EXPECT_TRUE(state.startsWith(Words({0x01005013, 11, 0, 0, 0x01005011, stamp})));
    // The words of the request are taken as they are spelt, capitals included.
    EXPECT_EQ(Ask("xfer State:tracking"), "");

    const QByteArray file = ReadWholeFile(showPath);
    Say("xfer show:current\r");
    // The byte behind the start mark is the length of the name: 0x1A is 26, the 22 characters up
    // to "backup" and the ending. Seven words follow, with the size first and the time third, then
    // the file, its checksum in the same 63 characters as in a state, a zero byte and the end
    // mark.
    EXPECT_EQ(Hear("!FiNiShAPI>"),
              "!StArT\x1A"
              "Tour.1_tracking_backup" +
                  BackupFileExtension().toLatin1() +
                  Words({static_cast<std::uint32_t>(file.size()), 0, stamp, 0, 0, 0, 0}) + file + CrcField(file) +
                  '\0' + "!FiNiShAPI>");

    ASSERT_EQ(SaveShow(), "");
    EXPECT_NE(ItemsOf(Ask("xfer state:tracking")), state) << "a second save may be of the same second";
}

TEST_F(TrackingBackupTest, AStateBringsBackWhatStoodAndEndsTheRest) {
    LookClass& inhibitor = *look->GetPage()->FindOrCreateItem(4000);
    inhibitor.values.AddToRanges(Handle::Attribute(intensityId, 1).value(), 100000);
    inhibitor.SetType(LookType::Inhibitive);
    look->bumpMode = BumpMode::BumpToggle;
    const QByteArray dark = TrackingStateClass::BuildTrackingState();
    // Each value is hard to carry. As a number 007 would lose its zeros; 300 accented letters are
    // 600 bytes and don't fit a length of one byte; 16797697 is 0x01005001, the very marker that
    // announces a text; and 70000 is more than 16 bits can count.
    const QStringList values = {"007", QString(300, u'é'), "16797697", QString(70000, 'x')};
    for (int i = 0; i < 4; ++i) Variable(i + 1).SetValue(values[i]);
    Cue(3).Goto();
    look->Bump(true);
    Pass(0ms);
    const QByteArray lit = TrackingStateClass::BuildTrackingState();

    TrackingStateClass state;
    ASSERT_EQ(state.Apply(dark), Result::Applied);
    Pass(1s);
    EXPECT_EQ(Level(1) + Level(2), 0);
    EXPECT_EQ(Variable(1).value, "");

    Cue(3).cueMacro = Script("runs = 1");
    constexpr int rising = 4;
    look->buttonMacros.push_back({.level = 50, .condition = rising, .macro = Script("runs = 2")});
    list->midiShowControl = true;
    midiOut.clear();
    // A stand-by gets the same state again and again. The button is a toggle, so pressing it a
    // second time would put the memory out and Level(2) would drop from 100.
    for (int second = 0; second < 2; ++second) {
        ASSERT_EQ(state.Apply(lit), Result::Applied);
        Pass(1s);
        EXPECT_EQ(Level(1), 30);
        EXPECT_EQ(Level(2), 100);
    }
    EXPECT_EQ(Run("print(runs)"), "nil") << "all that the cue and the memory set off has been done";
    EXPECT_THAT(midiOut, testing::IsEmpty());
    for (int i = 0; i < 4; ++i) EXPECT_TRUE(Variable(i + 1).value == values[i]) << i;
}

TEST_F(TrackingBackupTest, WhatCameUpLastStillWinsAfterwards) {
    CueListClass& other = *cueListPool->CreateList("2 Band", {}, 0);
    CueClass& cue = *other.FindOrCreateItem(1000);
    cue.values.AddToRanges(Handle::Attribute(intensityId, 1).value(), 60000);
    cue.parts.front().groups[RunItemPartClass::Up].time = 0;
    cue.SetChangedFlags();
    std::array<LookClass*, 2> looks;
    for (int i = 0; i < 2; ++i) {
        // The two memories differ in level, 30 and 70 on lamp 3, as the two cues differ on lamp 1
        // with 20 and 60. The level alone then tells which one came up last.
        looks[i] = look->GetPage()->FindOrCreateItem(10000 + i * 1000);
        looks[i]->SetType(LookType::Assertive);
        looks[i]->values.AddToRanges(Handle::Attribute(intensityId, 3).value(), 30000 + 40000 * i);
    }
    for (const bool isOtherLast : {true, false}) {
        // The second turn of this loop plays the pair that is meant to win, so it comes up 100 ms
        // after the other.
        for (const bool isOther : {!isOtherLast, isOtherLast}) {
            (isOther ? cue : Cue(2)).Goto();
            looks[isOther]->FadeLevel(100000, 0);
            Pass(100ms);
        }
        const int light = Level(1), lookLight = Level(3);
        EXPECT_EQ(light, isOtherLast ? 60 : 20);
        EXPECT_EQ(lookLight, isOtherLast ? 70 : 30);
        const QByteArray text = TrackingStateClass::BuildTrackingState();
        for (CueListClass* const played : {list, &other}) played->Release(0);
        for (LookClass* const played : looks) played->FadeLevel(0, 0);
        Pass(100ms);
        // The second time as the text of a console on which the same lists were played in the other order.
        for (int turn = 0; turn < 2; ++turn) {
            // In the first turn nothing plays. After it the losing cue is called up here, so in
            // the second turn Apply has to turn the order round and not just find both cues in
            // place.
            ASSERT_EQ(TrackingStateClass().Apply(text), Result::Applied);
            Pass(1s);
            EXPECT_EQ(Level(1), light) << isOtherLast << turn;
            EXPECT_EQ(Level(3), lookLight) << isOtherLast << turn;
            (isOtherLast ? Cue(2) : cue).Goto();
            Pass(100ms);
        }
        for (LookClass* const played : looks) played->FadeLevel(0, 0);
        Pass(100ms);
    }
}

TEST_F(TrackingBackupTest, MemoriesLieOverPlaylistsAndUnderThemAsBefore) {
    const AttributeClass& pan = *fixturePool->GetFixture(1)->AddAttribute(panId);
    Cue(2).values.AddToRanges(pan.handle.value(), 40000);
    Cue(2).SetChangedFlags();
    look->values.AddToRanges(pan.handle.value(), 80000);
    // Half the level by the button, so that it does the same as the fader at 50000 and both ways
    // can share the numbers below.
    look->bumpLevel = 50000;
    const auto play = [this](bool isMemoryLast, bool isByButton) {
        for (const bool isMemory : {!isMemoryLast, isMemoryLast}) {
            if (!isMemory) {
                Cue(2).Goto();
            } else if (isByButton) {
                look->Bump(true);
            } else {
                look->FadeLevel(50000, 0);
            }
            Pass(100ms);
        }
    };
    const auto clear = [this] {
        list->Release(0);
        look->FadeLevel(0, 0);
        look->Bump(false);
        Pass(100ms);
    };
    for (const auto& [isMemoryLast, isByButton] :
         {std::pair(true, false), {false, false}, {true, true}, {false, true}}) {
        play(isMemoryLast, isByButton);
        // A memory at half that came last lies between the cue's 40000 and its own 80000, at
        // 60000. If the playlist came last, its 40000 stands alone.
        const int position = isMemoryLast ? 60000 : 40000;
        EXPECT_EQ(pan.sentValue, position);
        const QByteArray text = TrackingStateClass::BuildTrackingState();
        // Then also as the text of a console on which they came up in the other order.
        for (const bool isStandBy : {false, true}) {
            clear();
            // Both are up at the right levels then, and only the order is wrong, so Apply can't go
            // by the levels alone.
            if (isStandBy) play(!isMemoryLast, isByButton);
            for (int second = 0; second < 2; ++second) {
                ASSERT_EQ(TrackingStateClass().Apply(text), Result::Applied);
                Pass(1s);
                EXPECT_EQ(pan.sentValue, position) << isMemoryLast << isByButton << isStandBy;
            }
        }
        clear();
    }
}

/// A dark lamp takes a memory's place whole, a lit one meets it half-way. So it stays when a playlist goes on.
TEST_F(TrackingBackupTest, MemoriesMixWithTheLightOfTheSameLampsAsBefore) {
    const AttributeClass& pan = *fixturePool->GetFixture(1)->AddAttribute(panId);
    look->values.AddToRanges(pan.handle.value(), 80000);
    for (const bool wasLit : {false, true}) {
        if (wasLit) Cue(1).Goto();
        Pass(100ms);
        look->FadeLevel(50000, 0);
        Pass(100ms);
        Cue(2).Goto();
        Pass(100ms);
        // Without light the lamp goes to the memory's 80000 at once, though the memory is only
        // half up. If cue 1 had lit it, the memory meets the pan's 0 half-way at 40000. Cue 2
        // lights the lamp in both cases but must not change this.
        const int position = wasLit ? 40000 : 80000;
        EXPECT_EQ(pan.sentValue, position);
        const QByteArray text = TrackingStateClass::BuildTrackingState();
        for (const bool isAfterCrash : {false, true}) {
            if (isAfterCrash) {
                // Without this the memory and the list still run and have to be left in place;
                // with it the position has to come out of the text alone, although all lights are
                // out when it is taken up.
                list->Release(0);
                look->FadeLevel(0, 0);
                Pass(100ms);
            }
            ASSERT_EQ(TrackingStateClass().Apply(text), Result::Applied);
            Pass(1s);
            EXPECT_EQ(pan.sentValue, position) << isAfterCrash;
        }
        list->Release(0);
        look->FadeLevel(0, 0);
        Pass(100ms);
    }
}

TEST_F(TrackingBackupTest, AMemoryThatCameInTheDarkKeepsItsPlaceWholeWhenItsPageComesUpLater) {
    const AttributeClass& pan = *fixturePool->GetFixture(1)->AddAttribute(panId);
    look->SetType(LookType::Assertive);
    look->values.AddToRanges(Handle::Attribute(intensityId, 1).value(), 100000);
    look->values.AddToRanges(pan.handle.value(), 80000);
    // The page's master at 0 keeps the memory dark, so the lamp has no light when the memory comes
    // in and takes its pan whole. By the time the master goes up, cue 1 has lit the lamp, and a
    // position worked out only then would lie half-way.
    look->GetPage()->FadeMaster(0, 0);
    look->FadeLevel(50000, 0);
    Pass(100ms);
    Cue(1).Goto();
    Pass(100ms);
    look->GetPage()->FadeMaster(100000, 0);
    Pass(100ms);
    EXPECT_EQ(pan.sentValue, 80000);
    ASSERT_EQ(TrackingStateClass().Apply(TrackingStateClass::BuildTrackingState()), Result::Applied);
    Pass(1s);
    EXPECT_EQ(pan.sentValue, 80000);
}

TEST_F(TrackingBackupTest, AMemoryThatIsJustComingLiesOverThePlaylistThatWasThere) {
    const AttributeClass& pan = *fixturePool->GetFixture(1)->AddAttribute(panId);
    Cue(2).values.AddToRanges(pan.handle.value(), 40000);
    Cue(2).SetChangedFlags();
    look->values.AddToRanges(pan.handle.value(), 80000);
    Cue(2).Goto();
    Pass(100ms);
    // The text is built as this fade begins, when the memory has hardly any level yet. Its place
    // over the playlist has to be in the text all the same: after 11 s it stands at half, and
    // 60000 lies midway between 40000 and 80000.
    look->FadeLevel(50000, 10000);
    Pass(0ms);
    const QByteArray text = TrackingStateClass::BuildTrackingState();
    list->Release(0);
    look->FadeLevel(0, 0);
    Pass(1s);
    ASSERT_EQ(TrackingStateClass().Apply(text), Result::Applied);
    Pass(11s);
    EXPECT_EQ(pan.sentValue, 60000);
}

/// The next cue of a playlist may light a lamp that another one lights by now. It must not get ready for it then.
TEST_F(TrackingBackupTest, NoLampThatIsLitGetsReadyForTheNextCue) {
    const AttributeClass& pan = *fixturePool->GetFixture(3)->AddAttribute(panId);
    for (const Handle attribute : {Handle::Attribute(intensityId, 3), pan.handle}) {
        Cue(2).values.AddToRanges(attribute.value(), 80000);
    }
    Cue(2).SetChangedFlags();
    CueClass& light = *cueListPool->CreateList("Light", {}, 0)->FindOrCreateItem(1000);
    light.values.AddToRanges(Handle::Attribute(intensityId, 3).value(), 60000);
    light.parts.front().groups[RunItemPartClass::Up].time = 0;
    light.SetChangedFlags();
    light.Goto();
    Pass(100ms);
    // Cue 2 comes next and has lamp 3 with a pan of 80000. As the other list lights that lamp, the
    // pan has to stay at 0.
    Cue(1).Goto();
    Pass(1s);
    light.Goto();
    Pass(1s);
    EXPECT_EQ(pan.sentValue, 0);
    const QByteArray text = TrackingStateClass::BuildTrackingState();
    list->Release(0);
    light.GetCueList()->Release(0);
    Pass(1s);
    // All lights are out at this moment. If the main list took its place before the other one had
    // lit lamp 3, it would find the lamp dark and turn it to 80000 for cue 2.
    ASSERT_EQ(TrackingStateClass().Apply(text), Result::Applied);
    Pass(2s);
    EXPECT_EQ(Level(3), 60);
    EXPECT_EQ(pan.sentValue, 0);
}

/// Playlists whose cues record only some of the lights, and a memory, are played in any order. One cue was inserted
/// later and has all lights. A stand-by that follows and a console that comes back after a crash have the same light,
/// and go on alike.
TEST_F(TrackingBackupTest, WhatTracksStaysUnderWhatCameUpSince) {
    constexpr int lights = 3;
    constexpr int cues = 4;
    const AttributeClass* pans[lights + 1];
    for (std::uint32_t fixture = 1; fixture <= lights; ++fixture) {
        pans[fixture] = fixturePool->GetFixture(fixture)->AddAttribute(panId);
    }
    const auto light = [&] {
        std::vector<int> values;
        for (std::uint32_t fixture = 1; fixture <= lights; ++fixture) {
            values.push_back(Level(fixture));
            values.push_back(values.back() == 0 ? 0 : pans[fixture]->sentValue / 1000);  // in the dark it may get ready
        }
        return values;
    };
    for (std::uint32_t seed = 1; seed <= 24; ++seed) {
        // The generator gives the same numbers for the same seed on every platform, and the
        // remainder is used in place of a library distribution, which may differ. A seed named in
        // a failure can so be played again.
        std::mt19937 random(seed);
        const auto upTo = [&](int count) { return static_cast<int>(random() % static_cast<unsigned>(count)); };
        std::array<CueListClass*, 3> lists;
        for (CueListClass*& played : lists) {
            played = cueListPool->CreateList("Any", {}, 0);
            // Nothing may still be on its way when the light is compared, so the lists come and go
            // without fades.
            played->releaseTimeMs = played->assertTimeMs = 0;
            for (int number = 1; number <= cues; ++number) {
                CueClass& cue = *played->FindOrCreateItem(number * 1000);
                // A cue holds the level and pan of one lamp only, with values from 1000 to 99000.
                // What the other lamps do in that cue is carried on from earlier ones, and it is
                // this tracking that gets into conflict between lists.
                const auto fixture = static_cast<std::uint32_t>(1 + upTo(lights));
                for (const std::uint32_t id : {intensityId, panId}) {
                    const auto value = static_cast<std::uint32_t>(1 + upTo(99)) * 1000;
                    cue.values.AddToRanges(Handle::Attribute(id, fixture).value(), value);
                }
                cue.parts.front().groups[RunItemPartClass::Up].time = 0;
                cue.SetChangedFlags();
            }
        }
        // Index 2 is cue 3000 until the new cue 2500 takes that place and moves it to 3. Its look
        // has to be kept before that, for the new cue holds all lamps and would otherwise track on
        // into it.
        const KeptLook behind(*lists[0], 2);
        CueClass& inserted = lists[0]->InsertCue(2500);
        for (std::uint32_t fixture = 1; fixture <= lights; ++fixture) {
            for (const std::uint32_t id : {intensityId, panId}) {
                inserted.values.AddToRanges(Handle::Attribute(id, fixture).value(), fixture * 11000);
            }
        }
        inserted.parts.front().groups[RunItemPartClass::Up].time = 0;
        inserted.SetChangedFlags();
        lists[0]->StoreChangedValues(3, behind, nullptr);
        // The number differs for each seed, from 11000 to 34000, so no memory of an earlier round
        // is met. It holds only the pan of lamp 1, no light.
        LookClass& memory = *look->GetPage()->FindOrCreateItem(static_cast<int>(10 + seed) * 1000);
        memory.values.AddToRanges(pans[1]->handle.value(), 88000);
        const auto releaseAll = [&] {
            for (CueListClass* const played : lists) played->Release(0);
            memory.FadeLevel(0, 0);
            Pass(2s);
        };

        struct Deed {
            std::size_t list;
            int way;
            int cue;
        };
        struct Step {
            std::vector<Deed> deeds;  ///< often two in the same moment
            QByteArray state = {};
            std::vector<int> light = {};
        };
        const auto play = [&](const Step& step) {
            // Way 0 puts the memory up or down, 1 jumps to a cue, and 2 asserts the list if it is
            // playing. The rest, and 2 on a released list, is a plain Go, so most deeds lead a
            // list on.
            for (const auto& [list, way, cue] : step.deeds) {
                CueListClass& played = *lists[list];
                if (way == 0) {
                    memory.FadeLevel(memory.run.level > 0 ? 0 : 100000, 0);
                } else if (way == 1) {
                    played.GetItem(cue)->Goto();
                } else if (way == 2 && !played.run.isReleased) {
                    played.AssertCurrentCue(0, 0);
                } else {
                    played.Go(nullptr);
                }
            }
            Pass(2s);
        };
        std::vector<Step> evening(14);
        for (Step& step : evening) {
            const int first = upTo(3);
            // One or two deeds, and as the list number moves on with each, two deeds in a step
            // meet different lists.
            for (int deed = upTo(2); deed >= 0; --deed) {
                step.deeds.push_back({static_cast<std::size_t>((first + deed) % 3), upTo(8), upTo(cues)});
            }
            play(step);
            step.light = light();
            step.state = TrackingStateClass::BuildTrackingState();
        }
        // After a crash; as the stand-by of every step; and as one that hears of some steps only.
        for (const std::size_t stride : {0, 1, 3}) {
            // Stride 0 goes through all steps too, but clears the stage before each. Strides 1 and
            // 3 keep what the last state left, so with 3 the console has to catch up with steps it
            // never heard of.
            for (std::size_t step = 0; step < evening.size(); step += std::max<std::size_t>(stride, 1)) {
                if (stride == 0) releaseAll();
                ASSERT_EQ(TrackingStateClass().Apply(evening[step].state), Result::Applied);
                Pass(2s);
                EXPECT_EQ(light(), evening[step].light) << "seed " << seed << ", step " << step << ", " << stride;
                // Only the crash goes on from the state with the next step, as a state may give
                // the right light and still lead to a wrong one. The last step has nothing behind
                // it.
                if (stride > 0 || step + 1 == evening.size()) continue;
                play(evening[step + 1]);
                EXPECT_EQ(light(), evening[step + 1].light) << "seed " << seed << ", on from step " << step;
            }
        }
        releaseAll();
        // The next seed makes three new lists and must not find these on the stage.
        for (CueListClass* const played : lists) cueListPool->DeleteList(played->handle);
    }
}

TEST_F(TrackingBackupTest, OnlyWhatWasRecordedLiesOverTheOtherPlaylist) {
    CueListClass& other = *cueListPool->CreateList("2 Band", {}, 0);
    CueClass& cover = *other.FindOrCreateItem(1000);
    for (const std::uint32_t fixture : {1, 2}) {
        cover.values.AddToRanges(Handle::Attribute(intensityId, fixture).value(), 50000);
    }
    cover.parts.front().groups[RunItemPartClass::Up].time = 0;
    Cue(2).values.AddToRanges(Handle::Attribute(intensityId, 2).value(), 20000);
    for (CueClass* const cue : {&Cue(2), &cover}) {
        cue->SetChangedFlags();
        cue->Goto();
        Pass(1s);
    }
    Run("API.SetLevel('1','10%')");
    // Only lamp 1 was changed by hand, so only its 10 goes into cue 2 and comes up over the other
    // list. Cue 2 also has 20 for lamp 2, which was covered before and stays so: lamp 2 keeps 50.
    const RecordRequest toCue2{.list = list->handle, .numbers = {2000}, .from = RecordFrom::Changes, .merges = true};
    ASSERT_TRUE(Record(*consoleSessionState, toCue2));
    Run("API.ReleaseAll()");
    for (int turn = 0; turn < 3; ++turn) {
        Pass(3s);
        EXPECT_EQ(Level(1), 10) << turn;
        EXPECT_EQ(Level(2), 50) << turn;
        TakeUpAgain({list, &other});
    }
    // Both lists are where the state wants them. A new time would mean that the list was played
    // once more, and with it its fades would start over.
    const StartTime since = other.run.positionTime;
    ASSERT_EQ(TrackingStateClass().Apply(TrackingStateClass::BuildTrackingState()), Result::Applied);
    EXPECT_EQ(other.run.positionTime, since) << "a stand-by plays nothing again that is in its place";
}

/// A state that is too long is lost, and there is room for few values with places of their own.
TEST_F(TrackingBackupTest, WhatACueBringsUpAtOnceHasOnePlace) {
    CueListClass& other = *cueListPool->CreateList("2 Band", {}, 0);
    for (const std::uint32_t number : {1, 2}) {
        CueClass& cue = *other.FindOrCreateItem(static_cast<int>(number) * 1000);
        cue.values.AddToRanges(Handle::Attribute(intensityId, number).value(), 50000);
        cue.SetChangedFlags();
    }
    Cue(2).values = RowTableClass::RangeList(1);
    Cue(2).values.AddToRanges(Handle::Attribute(intensityId, 3).value(), 50000);
    Cue(2).SetChangedFlags();
    for (int turn = 0; turn < 2; ++turn) {
        // The lists take turns, so each one's first cue lies under the other's. Each cue brings up
        // one lamp of its own.
        for (CueListClass* const played : {&other, list}) {
            played->Go(nullptr);
            Pass(1s);
        }
    }
    // An empty attribute stands for a whole list or cue and not for a single value. The check also
    // holds if there are no entries.
    EXPECT_THAT(FindStartsUnderOthers(FindListStarts()),
                testing::Each(testing::Key(testing::Field(&PlayedValue::attribute, Handle()))));
}

TEST_F(TrackingBackupTest, ALampThatHadGotReadyIsAimedByThePlaylistThatLightsIt) {
    fixturePool->GetFixture(3)->AddAttribute(panId);
    const auto addCue = [](CueListClass& to, int number, const std::map<Handle, std::int32_t>& values) -> CueClass& {
        CueClass& cue = *to.FindOrCreateItem(number);
        for (const auto& [attribute, value] : values) cue.values.AddToRanges(attribute.value(), value);
        cue.parts.front().groups[RunItemPartClass::Up].time = 0;
        cue.SetChangedFlags();
        return cue;
    };
    const Handle pan = Handle::Attribute(panId, 3), light = Handle::Attribute(intensityId, 3);
    const Handle elsewhere = Handle::Attribute(intensityId, 5);
    CueListClass& own = *cueListPool->CreateList("2 Own", {}, 0);
    CueListClass& other = *cueListPool->CreateList("3 Other", {}, 0);
    addCue(own, 1000, {{pan, 10000}});
    // This cue has no pan of its own, but the next one has, and lamp 3 is dark. So the lamp turns
    // to the 40000 of cue 3 in advance.
    CueClass& present = addCue(own, 2000, {{elsewhere, 50000}});
    addCue(own, 3000, {{pan, 40000}, {light, 80000}});
    present.Goto();
    Pass(5s);
    ASSERT_EQ(Value(3, panId), 40000) << "ready for cue 3";
    addCue(other, 1000, {{pan, 20000}, {light, 60000}}).Goto();
    Pass(1s);
    // The recording goes into the cue of the list that lies below and touches only lamp 5. It must
    // not lift that list's pan for lamp 3 over the 20000 of the list that lights the lamp.
    Run("API.SetLevel('5','10%')");
    ASSERT_TRUE(Record(*consoleSessionState,
                       {.list = own.handle, .numbers = {2000}, .from = RecordFrom::Changes, .merges = true}));
    Run("API.ReleaseAll()");
    Pass(3s);
    ASSERT_EQ(Value(3, panId), 20000);
    TakeUpAgain({&own, &other});
    EXPECT_EQ(Value(3, panId), 20000);
}

TEST_F(TrackingBackupTest, ALargeRecordingNeedsNoMoreRoomThanASmallOne) {
    CueClass& cover = *cueListPool->CreateList("2 Band", {}, 0)->FindOrCreateItem(1000);
    for (std::uint32_t fixture = 1; fixture <= 9; ++fixture) {
        for (CueClass* const cue : {&Cue(2), &cover}) {
            cue->values.AddToRanges(Handle::Attribute(intensityId, fixture).value(), 50000);
        }
    }
    for (CueClass* const cue : {&Cue(2), &cover}) {
        cue->SetChangedFlags();
        cue->Goto(0);
        Pass(1s);
    }
    // Lamps 2 to 9 are changed together, so one recording brings eight values up at the same
    // moment.
    Run("API.SetLevel('2/9','10%')");
    const RecordRequest toCue2{.list = list->handle, .numbers = {2000}, .from = RecordFrom::Changes, .merges = true};
    ASSERT_TRUE(Record(*consoleSessionState, toCue2));
    const auto places = FindStartsUnderOthers(FindListStarts());
    // An entry with an attribute is a place for a single value. One for the eight is enough, as
    // they all came up at once, and so the state doesn't grow with the recording.
    EXPECT_EQ(std::ranges::count_if(places, [](const auto& place) { return bool(place.first.attribute); }), 1);
}

/// A list that goes out is covered by another one and called up again with a delay. Until then no cue has its light.
TEST_F(TrackingBackupTest, AListThatComesBackOnItsWayOutDoesNoHarm) {
    CueListClass& other = *cueListPool->CreateList("Other", {}, 0);
    CueClass& cover = *other.FindOrCreateItem(1000);
    cover.values.AddToRanges(Handle::Attribute(intensityId, 1).value(), 60000);
    cover.parts.front().groups[RunItemPartClass::Up].time = 0;
    cover.SetChangedFlags();
    Cue(2).parts.front().groups[RunItemPartClass::Up].delay = 3000;
    Cue(2).SetChangedFlags();
    Cue(1).Goto();
    Pass(100ms);
    // The list needs 4 s to go out. The other one covers it after 1 s, and after 2 s cue 2 is
    // called up with a delay of 3 s, while the old light is still fading below.
    list->Release(4000);
    Pass(1s);
    cover.Goto();
    Pass(1s);
    Cue(2).Goto();
    Pass(1s);
    EXPECT_EQ(Level(1), 60);
    // One of the three seconds of delay is over here. A second later the lamp must still have the
    // 60 of the other list; after three more the delay has run out and cue 2 has its 20.
    const QByteArray text = TrackingStateClass::BuildTrackingState();
    ASSERT_EQ(TrackingStateClass().Apply(text), Result::Applied);
    Pass(1s);
    EXPECT_EQ(Level(1), 60);
    Pass(3s);
    EXPECT_EQ(Level(1), 20);
}

/// Its cue would cover the others' light for as long as it goes out.
TEST_F(TrackingBackupTest, AReleasedListStandsAtItsCueWithoutItsLight) {
    CueClass& band = *cueListPool->CreateList("Band", {}, 0)->FindOrCreateItem(1000);
    band.values.AddToRanges(Handle::Attribute(intensityId, 1).value(), 60000);
    band.SetChangedFlags();
    band.Goto(0);
    Pass(100ms);
    Cue(2).Goto();
    // This is the list's own time. If the state were taken up by playing cue 2 and letting it go
    // in that time, its 20 would still lie over the 60 a second later.
    list->releaseTimeMs = 10000;
    list->Release(0);
    Pass(100ms);
    const QByteArray text = TrackingStateClass::BuildTrackingState();
    band.GetCueList()->Release(0);
    // The list is moved away from its cue, so that index 1 at the end can only come from the text.
    list->SetCurrentIndex(0);
    Pass(100ms);
    ASSERT_EQ(TrackingStateClass().Apply(text), Result::Applied);
    Pass(1s);
    EXPECT_EQ(Level(1), 60);
    EXPECT_TRUE(list->run.isReleased);
    EXPECT_EQ(list->GetCurrentIndex(), 1);
}

TEST_F(TrackingBackupTest, ACueThatWaitsBelowAnotherListLeadsOnFromTheLight) {
    CueClass& band = *cueListPool->CreateList("Band", {}, 0)->FindOrCreateItem(1000);
    band.values.AddToRanges(Handle::Attribute(intensityId, 1).value(), 60000);
    band.SetChangedFlags();
    TimingGroup& timing = Cue(2).parts.front().groups[RunItemPartClass::Up];
    timing.delay = 3000;
    timing.time = 7000;
    Cue(2).SetChangedFlags();
    Cue(2).UpdateTotalTime();
    for (CueClass* const cue : {&Cue(1), &band, &Cue(2)}) {
        // The first two come up at once, only cue 2 keeps its 3 s of delay and 7 s of fade. One of
        // these 10 s is over when the text is built.
        cue->Goto(cue == &Cue(2) ? CueTime::Own : 0);
        Pass(1s);
    }
    TakeUpAgain({list, band.GetCueList()});
    // With 9 s left, a fade that starts from the visible 60 towards 20 is a ninth of the way after
    // one second: 60 less 4.4 is about 56. Starting from the 10 of cue 1 would make the lamp jump.
    EXPECT_NEAR(Level(1), 56, 2);
    Pass(9s);
    EXPECT_EQ(Level(1), 20);
}

/// Its light was still on the way of the cue before, which would have taken a minute.
TEST_F(TrackingBackupTest, ACueThatWaitsIsThereInItsOwnTime) {
    TimingGroup& before = Cue(3).parts.front().groups[RunItemPartClass::Up];
    TimingGroup& timing = Cue(1).parts.front().groups[RunItemPartClass::Up];
    before.time = 60000;
    timing.delay = 3000;
    timing.time = 2000;
    for (const int number : {3, 1}) {
        Cue(number).UpdateTotalTime();
        Cue(number).Goto();
        Pass(1s);
    }
    TakeUpAgain({list});
    // Delay and fade of cue 1 are 5 s together. One had passed when the text was built and one
    // more has passed since it was taken up, so these 4 s are more than enough, but not for the
    // minute of cue 3.
    Pass(4s);
    EXPECT_EQ(Level(1), 10);
}

TEST_F(TrackingBackupTest, TheCueThatWasChosenToComeNextComesNext) {
    Cue(1).Goto();
    // Without this cue 2 would follow, so a level of 30 after Go shows that the choice was in the
    // text.
    list->SetNextItem(Cue(3).handle);
    Pass(100ms);
    TakeUpAgain({list});
    list->Go(nullptr);
    EXPECT_EQ(Level(1), 30);
}

TEST_F(TrackingBackupTest, ALoopThatHasHadItsRoundsHasNoMore) {
    Cue(2).loopTarget = Cue(1).handle;
    Cue(2).loopCount = 1;
    // One round is allowed: cue 2 leads back to cue 1 once, and the second time it stands at 2 the
    // loop is used up. The text has to carry this, or the next Go would lead to cue 1 and give 10
    // in place of 30.
    for (const int cue : {1, 2, 1, 2}) {
        list->Go(nullptr);
        EXPECT_EQ(Level(1), cue * 10);
    }
    TakeUpAgain({list});
    EXPECT_EQ(Level(1), 20);
    list->Go(nullptr);
    EXPECT_EQ(Level(1), 30);
}

TEST_F(TrackingBackupTest, WhatACueTakesOutStaysOverTheOtherListsOnItsWay) {
    CueClass& band = *cueListPool->CreateList("Band", {}, 0)->FindOrCreateItem(1000);
    band.values.AddToRanges(Handle::Attribute(intensityId, 3).value(), 20000);
    band.SetChangedFlags();
    Cue(2).values.AddToRanges(Handle::Attribute(intensityId, 3).value(), 100000);
    Cue(1).parts.front().groups[RunItemPartClass::Up].time = 10000;
    for (const int number : {1, 2}) Cue(number).SetChangedFlags();
    Cue(1).UpdateTotalTime();
    for (CueClass* const cue : {&band, &Cue(2), &Cue(1)}) {
        cue->Goto(cue == &Cue(1) ? CueTime::Own : 0);
        Pass(1s);
    }
    // Cue 1 doesn't have lamp 3 and takes it from 100 down to nothing in 10 s, so after one second
    // it stands at 90. The 20 of the list below shows only when that fade is through.
    EXPECT_NEAR(Level(3), 90, 1);
    TakeUpAgain({list, band.GetCueList()});
    // The lamp has to go on from about 90, not from 20, although the other list has its light back
    // as well.
    EXPECT_NEAR(Level(3), 81, 2);
    Pass(9s);
    EXPECT_EQ(Level(3), 20);
}

/// Another version of the program, and whoever asks over the API, finds playlists and memories behind what is new.
TEST_F(TrackingBackupTest, EveryItemButTheVersionHasOneValue) {
    FadeGrandMaster(0, 0, 0);
    timecodeClocks.StartAt(ClockId::Internal(0), 9000);
    Cue(2).Goto();
    look->values.AddToRanges(Handle::Attribute(intensityId, 1).value(), 50000);
    Pass(100ms);
    look->FadeLevel(50000, 0);
    Pass(100ms);
    const QByteArray items = ItemsOf(TrackingStateClass::BuildTrackingState());
    FadeGrandMaster(0, 100000, 0);
    std::map<std::uint32_t, std::uint32_t> values;
    // The version is the one longer item: four words, 16 bytes. Behind it each item is a handle
    // and a value, 8 bytes in all, and a reader that knows no other kinds can step through.
    for (qsizetype at = 16; at + 8 <= items.size(); at += 8) {
        const auto word = [&](qsizetype place) { return qFromLittleEndian<std::uint32_t>(items.data() + place); };
        values[word(at)] = word(at + 4);
        // Variables come with texts of any length behind them, so beyond the first one the steps
        // of 8 bytes may no longer fit.
        if (word(at) == Variable(1).handle.value()) break;
    }
    EXPECT_THAT(values,
                testing::IsSupersetOf({std::pair(list->handle.value(), 2000U), std::pair(look->handle.value(), 50000U),
                                       std::pair(Variable(1).handle.value(), 0x01005021U)}));
    EXPECT_FALSE(values.contains(0));
}

TEST_F(TrackingBackupTest, WhatIsNoWholeStateChangesNothing) {
    const QByteArray dark = TrackingStateClass::BuildTrackingState();
    look->FadeLevel(60000, 0);
    // Some of these are cut within the checksum, right behind it or near the end, and the last has
    // one wrong character in its Base64 part, which the checksum gives away.
    for (const QByteArray& text : QByteArrayList{"", "API>", "\r\n", "Welcome\r\n", dark.first(40), dark.first(65),
                                                 dark.chopped(12), QByteArray(dark).replace(70, 1, "/")}) {
        EXPECT_EQ(TrackingStateClass().Apply(text), Result::Rejected) << text.toStdString();
    }
    EXPECT_EQ(Level(2), 60);
    // An empty list of items is whole and has a valid checksum. It names nothing that plays, so
    // everything goes out.
    EXPECT_EQ(TrackingStateClass().Apply(StateText({})), Result::Applied);
    EXPECT_EQ(Level(2), 0);
}

// --- The state file ---

TEST_F(TrackingBackupTest, AfterACrashThePlaybackComesBack) {
    list->autoRun = true;
    // With the outputs off at the start, outputsEnabled tells whether the state was taken up: if
    // it was, the setting turns them off, otherwise they stay on as the test left them.
    showSettings->console.enableOutputAtStartup = false;
    ASSERT_EQ(SaveShow(showPath), "");
    Cue(2).Goto();
    look->FadeLevel(70000, 0);
    outputsEnabled = true;
    CrashAndOpen();
    EXPECT_EQ(Level(1), 20);
    EXPECT_EQ(Level(2), 70);
    EXPECT_FALSE(outputsEnabled);

    outputsEnabled = true;
    // Without its end the state is refused, and the show begins in the ordinary way: the list that
    // runs by itself plays cue 1, and the memory is down.
    CrashAndOpen([](const QByteArray& state) { return state.chopped(20); });
    EXPECT_EQ(Level(1), 10) << "as the show starts";
    EXPECT_EQ(Level(2), 0);
    EXPECT_TRUE(outputsEnabled);
}

TEST_F(TrackingBackupTest, AStateByWhichTwoStartsHaveEndedIsLeftOut) {
    ASSERT_EQ(SaveShow(showPath), "");
    Cue(2).Goto();
    for (int turn = 0; turn < 2; ++turn) Pass(1s);
    QByteArray state = ReadWholeFile(statePath);
    // The first start takes the state and so does the second, each leaving its mark in the file
    // before the first tick. The third finds two such marks and starts dark, so a state that
    // brings the program down can't do so for good.
    for (const int light : {20, 20, 0}) {
        CloseShow();
        WriteWholeFile(statePath, state);
        ASSERT_EQ(OpenShow(showPath), "");
        state = ReadWholeFile(statePath);  // as a start that ends before its first tick leaves it
        Pass(1s);
        EXPECT_EQ(Level(1), light);
    }
}

TEST_F(TrackingBackupTest, OnlyTheStartOfTheProgramBringsTheLightOfACrashBack) {
    ASSERT_EQ(SaveShow(showPath), "");
    Cue(2).Goto();
    for (int turn = 0; turn < 2; ++turn) Pass(1s);
    const QByteArray state = ReadWholeFile(statePath);
    // The same file is put back for both turns. Changing to the show while the program runs leaves
    // it dark, and only the first opening of a program takes the light up.
    for (const bool isStart : {false, true}) {
        CloseShow();
        WriteWholeFile(statePath, state);
        EXPECT_EQ((isStart ? OpenFirstShow({.path = showPath}) : ChangeShow({.source = showPath})).problem, "");
        Pass(1s);
        EXPECT_EQ(Level(), isStart ? 20 : 0);
    }
}

/// A memory that holds only the level of a lamp has lit it since.
TEST_F(TrackingBackupTest, AfterACrashALampIsStillReadyForALaterCue) {
    constexpr std::uint32_t lamp = 2;
    const auto record = [](CueClass& cue, std::uint32_t level, std::uint32_t pan) {
        cue.values.AddToRanges(Handle::Attribute(intensityId, lamp).value(), level);
        // A pan of 0 means that the cue has none. Cue 2 so only puts the lamp out and leaves its
        // position free.
        if (pan != 0) cue.values.AddToRanges(Handle::Attribute(panId, lamp).value(), pan);
        cue.SetChangedFlags();
    };
    fixturePool->GetFixture(lamp)->AddAttribute(panId);
    record(Cue(1), 100000, 20000);
    record(Cue(2), 0, 0);
    record(Cue(3), 100000, 80000);
    const auto pan = [] { return fixturePool->GetFixture(lamp)->AddAttribute(panId)->sentValue; };
    Cue(1).Goto();
    Pass(1s);
    Cue(2).Goto();
    // The lamp is dark for long enough to turn to the 80000 of cue 3. The memory then lights it
    // without giving a position, so 80000 follows from neither the current cue nor the memory,
    // only from what happened before.
    Pass(4s);
    look->FadeLevel(100000, 0);
    Pass(1s);
    EXPECT_EQ(pan(), 80000);
    const QByteArray text = TrackingStateClass::BuildTrackingState();
    list->Release(0);
    look->FadeLevel(0, 0);
    Pass(1s);
    ASSERT_EQ(TrackingStateClass().Apply(text), Result::Applied);
    Pass(1s);
    EXPECT_EQ(Level(lamp), 100);
    EXPECT_EQ(pan(), 80000);
}

TEST_F(TrackingBackupTest, AfterACrashAListGoesOnUnlessItWasHalted) {
    Cue(2).followTime = 3000;
    ASSERT_EQ(SaveShow(showPath), "");
    for (const bool isHalted : {false, true}) {
        list = cueListPool->FindListByName("1 Main");
        // Run leaves the list halted at the cue, Goto lets it lead on. The light is the same at
        // first, and only after the 3 s of follow time does the list that wasn't halted reach cue
        // 3.
        isHalted ? void(Cue(2).Run()) : void(Cue(2).Goto());
        CrashAndOpen();
        list = cueListPool->FindListByName("1 Main");
        EXPECT_EQ(Level(), 20);
        Pass(3s);
        EXPECT_EQ(Level(), isHalted ? 20 : 30);
    }
}

TEST_F(TrackingBackupTest, AfterACrashAHaltedCueStandsHalfWayAndGoLeadsItOn) {
    constexpr std::uint32_t late = 2;
    constexpr std::uint32_t onlyInCue2 = 3;
    CueClass& cue = Cue(2);
    for (const std::uint32_t fixture : {late, onlyInCue2}) {
        cue.values.AddToRanges(Handle::Attribute(intensityId, fixture).value(), 80000);
    }
    // This lamp has its own delay of 3 s and then 1 s of fade, so it hasn't started yet when the
    // cue is halted after 2 s.
    cue.timingTable.AddToRanges(Handle::Attribute(intensityId, late).value(), std::array<std::uint32_t, 2>{3000, 1000});
    cue.parts.front().groups[RunItemPartClass::Up].time = list->backTimeMs = 4000;
    cue.followTime = 6000;
    cue.SetChangedFlags();
    cue.UpdateTotalTime();
    ASSERT_EQ(SaveShow(showPath), "");

    const auto levels = [this] { return std::vector{Level(1), Level(late), Level(onlyInCue2)}; };
    const auto halt = [&] {
        Pass(2s);
        list->HaltOrBack();
        const std::vector<int> halted = levels();
        // The levels must be read before the crash and be the same after it, although more time
        // passes in between: a halted cue doesn't move.
        CrashAndOpen();
        list = cueListPool->FindListByName("1 Main");
        EXPECT_EQ(levels(), halted);
        EXPECT_TRUE(list->IsHalted());
        list->Go(nullptr);
        return halted;
    };
    Cue(1).Goto();
    Pass(0ms);
    list->Go(nullptr);
    // After 2 of 4 s lamp 1 is half-way from 10 to 20, the second lamp still waits, and the third
    // is half-way to 80. The passing itself takes a little time, hence 41.
    EXPECT_THAT(halt(), testing::ElementsAre(15, 0, 41));
    Pass(2500ms);
    EXPECT_THAT(levels(), testing::ElementsAre(20, 80, 80));
    EXPECT_EQ(list->GetCurrentIndex(), 1);
    // The time that the list stood still doesn't count. With 2, 2.5 and 2 s it has now run for 6.5
    // s, which is more than the follow time of 6 s.
    Pass(2s);
    EXPECT_EQ(list->GetCurrentIndex(), 2) << "the next cue follows";

    Cue(2).Run(0);
    Pass(0ms);
    // The cue is complete here, so this leads back to cue 1 in the back time of 4 s. The same call
    // within halt then stops it on the way.
    list->HaltOrBack();
    // All lamps go back in the same 4 s, without the delay of the second one. After 2 s they are
    // half-way, from 20 to 10 and from 80 to 0, less a little for the passing.
    EXPECT_THAT(halt(), testing::ElementsAre(14, 38, 38));
    Pass(2500ms);
    EXPECT_THAT(levels(), testing::ElementsAre(10, 0, 0));
}

TEST_F(TrackingBackupTest, AfterACrashTheMastersHoldTheLightDownAsBefore) {
    ASSERT_EQ(SaveShow(showPath), "");
    const auto setAll = [this](int level, bool isBlackout) {
        FadeGrandMaster(0, level, 0);
        SetGrandMasterBlackout(0, isBlackout);
        MemoryControl::SetFaderMaster(level);
        cueListPool->FindListByName("1 Main")->FadeMaster({}, level, 0);
        Pass(0ms);
    };
    for (const bool isBlackout : {false, true}) {
        list = cueListPool->FindListByName("1 Main");
        look = lookPagePool->FindListByName("Stage")->FindItemByNumber(3000);
        Cue(2).Goto();
        look->FadeLevel(100000, 0);
        setAll(50000, isBlackout);
        CrashAndOpen([&](const QByteArray& state) {
            // The state has been read from the file already. Setting the masters back here makes
            // sure that the 50% seen later come out of it and didn't just survive in memory.
            setAll(100000, false);  // as in another run of the program
            return state;
        });
        // Cue 2 has 20, halved by the list's master and again by the grand master: 5. The memory
        // has 100, halved by the fader master and the grand master: 25.
        EXPECT_EQ(Level(1), isBlackout ? 0 : 5);
        EXPECT_EQ(Level(2), isBlackout ? 0 : 25);
        EXPECT_EQ(MemoryControl::GetFaderMaster().level, 50000);
        SetGrandMasterBlackout(0, false);
        EXPECT_EQ(Level(2), 25);
    }
    // The masters last longer than the show, so they go back to full for the tests that follow.
    setAll(100000, false);
}

TEST_F(TrackingBackupTest, AfterACrashInputsThatWereSwitchedMeanwhileHaveMoved) {
    using namespace MemoryControl;
    networkThread = std::make_unique<NetworkSupervisorThread>();
    for (int memory = 0; memory < 5; ++memory) {  // three for the contacts, two for the DMX input
        LookClass& faded = *FindPage(0)->FindOrCreateItem(LookNumberOf(memory));
        const auto fixture = static_cast<std::uint32_t>(11 + memory);
        faded.values.AddToRanges(Handle::Attribute(intensityId, fixture).value(), 100000);
        faded.SetType(LookType::Additive);
    }
    const auto levelsAfter = [&](std::array<bool, 3> contacts, const QByteArray& channels) {
        outputDevices->SetInputProtocol(ProtocolType::ArtNet);
        SetDmxInputMemories({.isOn = true, .firstMemory = 3});
        // What the contacts and the input give now is the first thing that the program hears in
        // this run, so it can be compared only with what the state file remembers.
        for (int contact = 0; contact < 3; ++contact) TriggerContact(contact, contacts[contact]);
        Pass(0ms);
        networkThread->FindDevice(ProtocolType::ArtNet)->input.Store({0, channels.leftJustified(512, 0)});
        dmxInputReceived = true;
        Pass(250ms);
        std::vector<int> levels;
        for (std::uint32_t fixture = 11; fixture <= 15; ++fixture) levels.push_back(Value(fixture) / 1000);
        return levels;
    };
    ASSERT_EQ(SaveShow(showPath), "");
    CrashAndOpen();  // before anything was ever heard
    // Channel values are parts of 255: 0x33 is 51 and gives 20%, 0x66 is 102 and gives 40%. They
    // go to memories 3 and 4, behind the three of the contacts.
    EXPECT_THAT(levelsAfter({true, false, true}, "\x33\x66"), testing::ElementsAre(100, 0, 100, 20, 40));
    SetMemoryLevel(0, 4, 70000, 0);
    for (int crash = 0; crash < 2; ++crash) CrashAndOpen();  // the second one before anything is heard
    // Compared with the time before the crash, the first two contacts and the first channel have
    // changed and move their memories. The second channel still gives 0x66, so its memory keeps
    // the 70 that it was set to since, and doesn't go back to 40.
    EXPECT_THAT(levelsAfter({false, true, true}, "\x80\x66"), testing::ElementsAre(0, 100, 100, 50, 70));

    const auto own = lastInputs.values;
    backupFollowerFlag = true;
    // Such items come from the main console and tell of its own inputs. If they were taken over
    // here, this console would later see changes on contacts that nobody has touched.
    TrackingStateClass().Apply(StateText(Words({0x01005029, 0x1FF, 0x01005029, 0xFFFFFFFF})));
    EXPECT_EQ(lastInputs.values, own) << "a stand-by has contacts of its own";
    CrashAndOpen();
    EXPECT_EQ(lastInputs.values, own) << "and knows after a crash how they stood";
    backupFollowerFlag = false;
    SetDmxInputMemories({});
    networkThread.reset();
}

TEST_F(TrackingBackupTest, AfterACrashATimecodeClockRunsOnAndLeadsItsPlaylist) {
    const ClockId clock = ClockId::Internal(0);
    list->smpteSource = 101;
    for (const int number : {1, 2, 3}) Cue(number).smpteTimesMs.SetKey(static_cast<std::uint32_t>(number) * 10000);
    SetShowModified(true);
    ASSERT_EQ(SaveShow(showPath), "");
    timecodeClocks.StartAt(clock, 9000);
    // The clock starts at 9 s and reaches 21 s, past the 20 s of cue 2. The crash with its opening
    // takes 3 s more, which makes 24, and another 7 lead to 31 and so past the 30 s of cue 3.
    for (int second = 0; second < 12; ++second) Pass(1s);
    EXPECT_EQ(Level(), 20);
    CrashAndOpen();
    EXPECT_EQ(Level(), 20);
    EXPECT_NEAR(timecodeClocks.GetTime(clock), 24000, 1500);
    for (int second = 0; second < 7; ++second) Pass(1s);
    EXPECT_EQ(Level(), 30);
}

TEST_F(TrackingBackupTest, AfterACrashALongFadeGoesOn) {
    constexpr std::uint32_t quick = 2;
    CueClass& sunrise = Cue(2);
    sunrise.values.AddToRanges(Handle::Attribute(intensityId, quick).value(), 80000);
    sunrise.timingTable.AddToRanges(Handle::Attribute(intensityId, quick).value(),
                                    std::array<std::uint32_t, 2>{0, 8000});
    sunrise.parts.front().groups[RunItemPartClass::Up].time = 100000;
    sunrise.followTime = 110000;
    sunrise.SetChangedFlags();
    sunrise.UpdateTotalTime();
    ASSERT_EQ(SaveShow(showPath), "");
    Cue(2).Goto();
    Pass(3s);
    // Two seconds pass before the file is read and one after the opening, so 6 s of the cue have
    // gone. The quick lamp is at 6/8 of 80, which is 60, and the slow one at 6% of 20.
    CrashAndOpen();
    list = cueListPool->FindListByName("1 Main");
    EXPECT_NEAR(Level(quick), 60, 10);
    EXPECT_LE(Level(), 2);
    Pass(4s);
    EXPECT_EQ(Level(quick), 80);
    Pass(40s);
    // After 50 of 100 s the slow lamp is half-way to 20. The second crash adds 3 s, and the fade
    // must go on from there without starting again.
    EXPECT_NEAR(Level(), 10, 2);
    CrashAndOpen();
    list = cueListPool->FindListByName("1 Main");
    EXPECT_NEAR(Level(), 10, 2);
    Pass(55s);
    EXPECT_EQ(Level(), 20);
    // This makes 118 s since the cue began, beyond its follow time of 110 s, with both crashes
    // counted in.
    Pass(10s);
    EXPECT_EQ(Level(), 30) << "the next cue follows in its time";
}

TEST_F(TrackingBackupTest, AfterACrashMemoriesGoOnToWhereTheyLed) {
    ASSERT_EQ(SaveShow(showPath), "");
    for (const int percent : {100, 0}) {
        look = lookPagePool->FindListByName("Stage")->FindItemByNumber(3000);
        // The fade takes 10 s. With the 3 s of the crash, 6 are over at the check, so the memory
        // is near 60 on its way up and near 40 on its way down. Another 6 s bring it to its end.
        look->FadeLevel(percent * 1000, 10000);
        Pass(3s);
        CrashAndOpen();
        EXPECT_GT(Level(2), 30);
        EXPECT_LT(Level(2), 70);
        Pass(6s);
        EXPECT_EQ(Level(2), percent);
    }
}

/// Whoever has pressed the button, and whatever it does: a memory is lit for as long as it would have been.
TEST_F(TrackingBackupTest, BumpedMemoriesStayAndGoAsOnTheOtherConsole) {
    using enum BumpMode;
    look->bumpOffTime = 4000;
    const struct {
        BumpMode mode;
        std::function<void()> press;
        int offWait;
        std::array<int, 3> levels;  ///< after 2, 6 and 10 s
    } cases[] = {
        {Disabled, [&] { look->Bump(true); }, 0, {100, 100, 100}},
        {ActionToggle, [&] { look->Bump(true); }, 0, {100, 100, 100}},
        {TimedMomentary, [&] { look->Bump(true); }, 4000, {100, 100, 100}},
        {TimedMomentary, [&] { look->HandleBumpButton(true); }, 4000, {100, 50, 0}},
        {BumpMomentary, [&] { look->Bump(true), look->Bump(false); }, 0, {50, 0, 0}},
        {BumpMomentary, [&] { look->Bump(true, 100000); }, 0, {0, 0, 0}},  // a chase that runs here too will press it
    };
    for (int place = 0; const auto& [mode, press, offWait, levels] : cases) {
        look->SetBumpMode(mode);
        look->bumpOffWait = offWait;
        press();
        std::array<QByteArray, 2> texts;
        for (QByteArray& text : texts) {
            // The texts are 1 and 2 s old counted from the press, and below they are taken up at
            // the same distance. So the levels can be read from the press on, as if nothing had
            // happened.
            Pass(1s);
            text = TrackingStateClass::BuildTrackingState();
        }
        look->run.bumpFade.Drop();
        // The fader at 50 must not stay either: where the button has gone off, the memory has to
        // end at 0 as on the first console.
        look->FadeLevel(50000, 0);  // on the other console it has gone down since
        for (const QByteArray& text : texts) {
            Pass(1s);
            ASSERT_EQ(TrackingStateClass().Apply(text), Result::Applied);
        }
        for (const int level : levels) {
            // The button that is let go by time waits 4 s and then fades for 4 s: full at 2 s,
            // half at 6 s and out at 10 s. Pressed and let go at once, it is half-way out at 2 s
            // already.
            EXPECT_NEAR(Level(2), level, 12) << place;  // each Pass takes a little longer
            Pass(4s);
        }
        look->run.bumpFade.Drop();
        ++place;
    }
}

/// Also if an older version wrote the state, which says only that the button is on.
TEST_F(TrackingBackupTest, ATimedButtonThatWasComingUpGoesOffWithItsActions) {
    look->SetBumpMode(BumpMode::TimedMomentary);
    look->bumpOnTime = 3000;
    look->buttonMacros.push_back({.condition = 0, .macro = Script("runs = runs + 1")});
    look->HandleBumpButton(true);
    Pass(1s);
    const QByteArray text = TrackingStateClass::BuildTrackingState();
    // The older text gives the button at full and no word of how long it has been coming up or
    // when it is to go.
    const QByteArray olderText = StateText(Words({look->handle.value() & 0xF0FFFFFF, 100000}));
    for (const QByteArray& state : {text, olderText}) {
        look->run.bumpFade.Drop();
        look->run.isTimedBump = false;
        Run("runs = 0");
        ASSERT_EQ(TrackingStateClass().Apply(state), Result::Applied);
        Pass(1s);
        EXPECT_GT(Level(2), 0);
        Pass(3s);
        EXPECT_EQ(Level(2), 0);
        // The macro belongs to the moment in which the button goes off. That comes after the state
        // was taken up, so it has to run here, and just once.
        EXPECT_EQ(Run("print(runs)"), "1");
    }
}

TEST_F(TrackingBackupTest, OlderVersionsPressNoButtonWhoseMemoryGoesOut) {
    look->bumpOffTime = 4000;
    look->Bump(true);
    const QByteArray pressed = Words({look->handle.value() & 0xF0FFFFFF, 100000});
    EXPECT_TRUE(ItemsOf(TrackingStateClass::BuildTrackingState()).contains(pressed));
    // The memory is still lit and needs 4 s to go out. The item must be gone at once even so, for
    // an older version would read it as a press and hold the memory at full.
    look->Bump(false);
    EXPECT_FALSE(ItemsOf(TrackingStateClass::BuildTrackingState()).contains(pressed));
}

TEST_F(TrackingBackupTest, AStateFileCountsOnlyForTheShowThatLeftIt) {
    showSettings->console.enableOutputAtStartup = false;
    showSettings->lastSaveTime = 1234;
    look->FadeLevel(70000, 0);
    // A state bears the time of the last save, which is how it is matched with a show file. The
    // three settings of that time give one text for this show and one for another.
    const QByteArray beforeTheSave = TrackingStateClass::BuildTrackingState();
    showSettings->lastSaveTime = 99;
    const QByteArray ofAnotherShow = TrackingStateClass::BuildTrackingState();
    showSettings->lastSaveTime = 1234;
    ASSERT_EQ(SaveShow(showPath), "");

    // The state still names the time before the save, but the file has a new one by now. Both must
    // fit, or a crash between the two writings would cost the light.
    CrashAndOpen([&](const QByteArray&) { return beforeTheSave; });
    EXPECT_EQ(Level(2), 70) << "the crash came right after the save";

    outputsEnabled = true;
    CrashAndOpen([&](const QByteArray&) { return ofAnotherShow; });
    EXPECT_EQ(Level(2), 0);
    EXPECT_TRUE(outputsEnabled);
}

/// Else a second save within a second would leave a state that fits neither.
TEST_F(TrackingBackupTest, TheStateFileBearsTheTimeOfASaveAtOnce) {
    ASSERT_EQ(SaveShow(showPath), "");
    showSettings->lastSaveTime = 1234;
    // The state file is written with the old time here, so the check below can tell whether it was
    // written again.
    for (int turn = 0; turn < 2; ++turn) Pass(1s);
    ASSERT_EQ(SaveShow(), "");
    Pass(0ms);
    // The file is written in the background, so the test waits for that before it reads it. Apply
    // is given the time of the new save alone, and a file with the old 1234 would be refused.
    fileWorker.Finish();
    EXPECT_EQ(TrackingStateClass().Apply(ReadWholeFile(statePath), {{FileModifiedTime(showPath)}}), Result::Applied);
}

TEST_F(TrackingBackupTest, TheStateFileGoesWithTheShowUnlessARestartWantsIt) {
    const auto stateFiles = [&] {
        for (int turn = 0; turn < 2; ++turn) Pass(1s);
        return QDir(folder.path()).entryList({"*.state"}).join(' ');
    };
    look->FadeLevel(70000, 0);
    ASSERT_EQ(SaveShow(folder.path("First" + ShowFileExtension())), "");
    EXPECT_EQ(stateFiles(), "First.state");
    const QString second = folder.path("Second" + ShowFileExtension());
    // Saving under another name takes the state file along. The one of the first name would
    // otherwise wait there and bring back light at some later start.
    ASSERT_EQ(SaveShow(second), "");
    EXPECT_EQ(stateFiles(), "Second.state");

    // With this flag the opening that follows leaves the state file where it is and brings the 70
    // back. Without it the same opening ends the old show together with its state, and the memory
    // is down.
    keepRecoveryData = true;
    ASSERT_EQ(OpenShow(second), "");
    keepRecoveryData = false;
    EXPECT_EQ(Level(2), 70);
    ASSERT_EQ(OpenShow(second), "");
    EXPECT_EQ(Level(2), 0);
    CloseShow();
    EXPECT_EQ(stateFiles(), "");
}

TEST_F(TrackingBackupTest, TheStateOfALargeShowThatIsHaltedFitsIntoItsFile) {
    constexpr qsizetype longest = 102400;  // of a file that is taken
    PatchMovingLights(1000);
    std::vector<CueListClass*> lists;
    // A halted list has to carry how far it has come, here for each attribute of a thousand lamps
    // and for two lists. Base64 makes the text a third longer on top, so the values can't all be
    // spelt out at will.
    for (const QString name : {"5 Left", "6 Right"}) {
        lists.push_back(cueListPool->CreateList(name, {}, 0));
        CueClass& cue = *lists.back()->FindOrCreateItem(1000);
        for (const FixtureClass* fixture : fixturePool->fixtures()) {
            for (const AttributeClass* attribute : fixture->attributes)
                cue.values.AddToRanges(attribute->handle.value(), 70000U);
        }
        cue.parts.front().groups[RunItemPartClass::Up].time = 10000;
        cue.SetChangedFlags();
        cue.UpdateTotalTime();
        lists.back()->Go(nullptr);
    }
    clock().Advance(5s);
    Pass(0ms);
    for (CueListClass* halted : lists) halted->HaltOrBack();
    const int level = Level(900);
    // After 5 of 10 s the lamps are half-way to 70. This level is what the short text has to bring
    // back exactly.
    EXPECT_NEAR(level, 35, 1);
    const QByteArray text = TrackingStateClass::BuildTrackingState();
    EXPECT_LT(text.size(), longest);
    for (CueListClass* halted : lists) halted->Release(0);
    Pass(0ms);
    TrackingStateClass().Apply(text);
    Pass(0ms);
    EXPECT_EQ(Level(900), level);
}

// --- The stand-by ---

TEST_F(TrackingBackupTest, TheStandByFollowsALongStateAndTakesOverInTheSilence) {
    BeMainConsole();
    // The 3000 pairs are 24000 bytes and 32000 characters in Base64, so the text arrives in many
    // pieces. The only item with an effect stands at the very end and is reached only if the whole
    // was put together.
    Report(Words({0x0B00FFFF, 1}).repeated(3000) + Words({list->handle.value(), 3000}));
    ASSERT_TRUE(TickUntil([&] { return !list->run.isReleased; }));
    // Seven seconds of silence may be a hitch and leave the stand-by waiting; after ten it has
    // taken over. The light doesn't change with that, as it stood at the main console's cue
    // before.
    Pass(7s);
    EXPECT_TRUE(backupFollowerFlag);
    Pass(3s);
    EXPECT_FALSE(backupFollowerFlag);
    EXPECT_EQ(CountMessages("Tracking Backup Timed Out"), 1);
    EXPECT_EQ(Level(), 30);
}

TEST_F(TrackingBackupTest, AStandByIsSilentUntilItTakesOver) {
    const QString everything = "KX.MidiNoteOn(1, 61) KX.SerialWrite(1, 'go') runs = (runs or 0) + 1";
    apiServer->OpenSerialSession(1, TelnetSessionClass::Mode::RawSerial);
    for (const int number : {2, 3}) Cue(number).cueMacro = Script(everything);
    MacroEntryClass& action = Variable(1).actions.emplace_back();
    action.condition = 1;
    action.macro = Script(everything);
    BeMainConsole();
    const QByteArray state = Words({list->handle.value(), 2000});
    Report(state);
    ASSERT_TRUE(TickUntil([&] { return !list->run.isReleased; }));
    Variable(1).SetValue("1");
    Run(everything.toStdString());  // as a line of the API does
    Pass(0ms);
    // The one run is that of the line typed here. The macros of cue 2 and of the variable didn't
    // run at all, as the main console has run them, and even the typed line sent nothing to MIDI
    // or the serial port.
    EXPECT_EQ(Run("print(runs)"), "1");
    EXPECT_THAT(midiOut, testing::IsEmpty());
    EXPECT_EQ(serialOut, "");

    peer.Close();
    // A closed connection makes it take over as silence does. From then on cue 3 may run its
    // macro, which counts to 2 and sends to both ports.
    ASSERT_TRUE(TickUntil([] { return !backupFollowerFlag; }));
    list->Go(nullptr);
    EXPECT_EQ(Run("print(runs)"), "2");
    EXPECT_EQ(midiOut.size(), 2U) << "the cue and its note";
    EXPECT_EQ(serialOut, "go");
}

TEST_F(TrackingBackupTest, AStandByStandsWhereTheMainConsoleWasHaltedAndGoesOnWhereItWasNot) {
    for (const bool isHalted : {false, true}) {
        trackingBackup.reset();
        Cue(2).followTime = 2000;
        list->Release();
        BeMainConsole();
        // The marker is followed by the handle of the list that is halted. The state is reported
        // twice, so that a list that is in place already has to be left halted as well.
        const QByteArray halted = isHalted ? Words({0x01005015, list->handle.value()}) : QByteArray();
        for (int second = 0; second < 2; ++second) Report(Words({list->handle.value(), 2000}) + halted);
        ASSERT_TRUE(TickUntil([&] { return !list->run.isReleased; }));
        Pass(100ms);
        EXPECT_EQ(Level(), 20);
        peer.Close();
        ASSERT_TRUE(TickUntil([] { return !backupFollowerFlag; }));
        // As long as it followed, the list waited for the main console. Now it leads itself, and
        // the follow time of 2 s takes it to cue 3 unless it was halted.
        Pass(3s);
        EXPECT_EQ(Level(), isHalted ? 20 : 30);
    }
}

TEST_F(TrackingBackupTest, AStandByKeepsStepWithTheFadesOfTheMainConsole) {
    BeMainConsole();
    // The item behind the playlist says that its fade has 4 s to go. After two of them lamp 1 is
    // half-way to 20, and after four it is there.
    Report(Words({list->handle.value(), 2000, 0x0100501C, 4000}));
    ASSERT_TRUE(TickUntil([&] { return !list->run.isReleased; }));
    Pass(2s);
    EXPECT_NEAR(Level(), 10, 2);
    Pass(2s);
    EXPECT_EQ(Level(), 20);
}

TEST_F(TrackingBackupTest, AMainConsoleThatIsBackHasTheStageOnlyIfItRanOnAndNobodyPlayedHere) {
    // The stage goes back if the main console is in the same run and nothing was played here since
    // the takeover, or if both stand at the same cue. Levels typed before the takeover don't
    // count, those typed since do, and after a restart this console keeps the stage.
    const struct {
        std::string run, typedBefore, typedSince;
        std::uint32_t cueHere, cueThere;
        bool follows;
    } cases[] = {
        {"the same", "", "", 2000, 1000, true},
        {"the same", "", "", 3000, 2000, false},
        {"the same", "", "", 3000, 3000, true},  // the same time event has run on both
        {"the same", "", "2{@}70{enter}", 2000, 2000, false},
        {"the same", "2{@}70{enter}", "", 2000, 2000, true},
        {"the same", "2{@}70{enter}{release}{enter}", "", 2000, 2000, true},
        {"another", "", "", 2000, 2000, false},
    };
    for (const auto& [run, typedBefore, typedSince, cueHere, cueThere, follows] : cases) {
        trackingBackup.reset();
        Run("KX.ReleaseAll()");
        const auto type = [](const std::string& keys) { Run("KX.UIMacro('{clear}" + keys + "')"); };
        BeMainConsole("the same");
        Report(Words({list->handle.value(), 2000}));
        ASSERT_TRUE(TickUntil([&] { return !list->run.isReleased; }));
        type(typedBefore);
        // The silence makes the stand-by take over. What is typed before this line still belongs
        // to the time in which it followed.
        Pass(9s);
        ASSERT_FALSE(backupFollowerFlag);
        // The priority on the network is the usual 100 while no other console claims the stage. It
        // goes up to 101 when the main console is back and this one stays in charge, so that its
        // light wins.
        EXPECT_EQ(SentPriority(100), 100);
        type(typedSince);
        if (cueHere != 2000) list->Go(nullptr);
        // The cable is in for a moment only, then for good.
        for (const bool isLong : {false, true}) {
            // The first connection breaks off before a state is told, so nothing may be decided on
            // it. The second one has to come to the same result as if it were the only one.
            BeMainConsole(isLong ? run : "the same");
            if (!isLong) peer.Close();
        }
        // After a restart the decision is clear from the run alone, so no request for the state is
        // waited for.
        if (run == "the same") {
            Report({});  // while another show is being opened there
            EXPECT_FALSE(backupFollowerFlag);
            Report(Words({list->handle.value(), cueThere}));
        }
        EXPECT_TRUE(TickUntil([&] { return follows ? backupFollowerFlag.load() : SentPriority(100) == 101; }))
            << run << typedBefore << typedSince << cueHere << cueThere;
        Pass(1s);
        // A cue's number divided by 100 is its level in this show: 2000 gives 20.
        EXPECT_EQ(Level(), static_cast<int>(follows ? cueThere : cueHere) / 100);
    }
}

TEST_F(TrackingBackupTest, AStandByThatWasCutOffItselfTakesNoStageFromTheMainConsole) {
    networkThread = std::make_unique<NetworkSupervisorThread>();
    for (const bool isMainAlive : {true, false}) {
        BeMainConsole();
        Report(Words({list->handle.value(), 2000}));
        ASSERT_TRUE(TickUntil([&] { return backupFollowerFlag && !list->run.isReleased; }));
        // Without a link to the stage, silence says nothing about the main console. So the
        // stand-by must not take over, even after 20 s, which is twice what it would need
        // otherwise.
        networkThread->reachesStage = false;
        Pass(20s);
        list->Go(nullptr);  // which nobody sees
        networkThread->reachesStage = true;
        engineTick();
        EXPECT_TRUE(backupFollowerFlag) << "or its commands leave it, and the screen says that its light does";
        if (isMainAlive) {
            BeMainConsole();
            Report(Words({list->handle.value(), 1000}));
            EXPECT_TRUE(TickUntil([&] { return list->GetCurrentIndex() == 0; }));
        }
        // Once the link is back, the silence counts again and a dead main console is noticed
        // within 3 s. The cue played while cut off then shows as 30; had the main console been
        // alive, its cue 1 would have replaced it.
        Pass(3s);
        EXPECT_EQ(backupFollowerFlag, isMainAlive);
        EXPECT_EQ(Level(), isMainAlive ? 10 : 30);
    }
    // In charge, too, it comes back to a main console that was repaired and played meanwhile.
    const auto cutOff = [this](std::chrono::seconds time) {
        networkThread->reachesStage = false;
        Pass(time);
        networkThread->reachesStage = true;
        engineTick();
    };
    for (const bool isMainKnownToBeBack : {false, true}) {
        ASSERT_FALSE(backupFollowerFlag);
        if (isMainKnownToBeBack) {
            BeMainConsole("another run");
            ASSERT_TRUE(TickUntil([] { return SentPriority(100) == 101; }));
        }
        cutOff(2s);
        EXPECT_FALSE(backupFollowerFlag) << "a loose moment costs no light";
        // After ten seconds without a link another console may have the stage, so this one goes
        // back to following. If it knows of a main console that came back and left the stage to
        // it, it needs longer, and the 61 s below are enough.
        cutOff(10s);
        EXPECT_EQ(backupFollowerFlag, !isMainKnownToBeBack) << "that one still stands where it failed";
        if (isMainKnownToBeBack) cutOff(61s);
        BeMainConsole("a later run");
        Report(Words({list->handle.value(), 1000}));
        EXPECT_TRUE(TickUntil([&] { return list->GetCurrentIndex() == 0; }));
        EXPECT_TRUE(backupFollowerFlag);
        EXPECT_EQ(SentPriority(100), 100);
        peer.Close();
        TickUntil([] { return !backupFollowerFlag; });
        list->Go(nullptr);
    }
    trackingBackup.reset();

    BeMainConsole();
    Report(Words({list->handle.value(), 2000}));
    ASSERT_TRUE(TickUntil([&] { return backupFollowerFlag && !list->run.isReleased; }));
    for (int second = 0; second < 18; ++second) {
        // The link is there only in the seconds 12, 14 and 16, each too short to prove the silence
        // alone. The good moments have to add up, or a loose plug would keep the stage without a
        // leader.
        networkThread->reachesStage = second > 10 && second % 2 == 0;
        Pass(1s);
    }
    EXPECT_FALSE(backupFollowerFlag) << "its plug keeps losing touch, and the main console is dead";
    trackingBackup.reset();
    networkThread.reset();
}

TEST_F(TrackingBackupTest, AMainConsoleThatStartsLateLeavesTheStageToAStandByThatPlays) {
    const struct {
        // A main console that starts late gets the stage unless somebody has played here. A list
        // that runs by itself is nobody's doing, and two consoles that stand at the same cue have
        // no quarrel.
        std::function<void()> play;
        std::uint32_t cueThere;
        bool follows;
        bool isOfEarlier = false;
    } cases[] = {
        {[] {}, 2000, true},
        {[&] { list->autoRun = true, list->Go(nullptr); }, 2000, true},
        {[&] { list->Go(nullptr); }, 2000, false},
        {[&] { list->Go(nullptr); }, 1000, true},  // both have come back to where they stood
        {[&] { look->FadeLevel(50000, 0); }, 2000, false},
        {[] { Run("KX.UIMacro('{clear}2{@}70{enter}')"); }, 2000, false},
        // What the state file brought back was left so when both were switched off, maybe days ago.
        {[&] { list->Go(nullptr); }, 2000, true, true},
        {[&] { look->FadeLevel(50000, 0); }, 2000, true, true},
        {[&] { list->chaseFlags |= CueListData::Chase, list->Go(nullptr); }, 9000, true, true},
        {[&] { list->chaseFlags |= CueListData::Chase, list->Go(nullptr); }, 9000, false},
    };
    for (const auto& [play, cueThere, follows, isOfEarlier] : cases) {
        trackingBackup = std::make_unique<TelnetClientDataClass>(loopback, port);
        // Played before the first nine seconds are over, it stands for what a state file has
        // brought back. Played after them, it is the work of somebody at this console, which has
        // been in charge since. A chase steps on by itself, so a changed cue must not be taken for
        // such work.
        if (isOfEarlier) play();
        Pass(9s);
        if (!isOfEarlier) play();
        Pass(1s);
        ASSERT_FALSE(backupFollowerFlag);
        BeMainConsole();
        // An empty answer says nothing about where the main console stands, so the decision has to
        // wait for the next one.
        Report({});
        EXPECT_FALSE(backupFollowerFlag) << "no show is open there yet";
        Report(Words({list->handle.value(), cueThere}));
        EXPECT_TRUE(TickUntil([&] { return follows ? backupFollowerFlag.load() : SentPriority(100) == 101; }))
            << &play - &cases[0].play;
        // Each row needs a stand-by that knows nothing and a show in which nothing was played, so
        // the memory, the marks of the list and its place all go back.
        trackingBackup.reset();
        Run("KX.ReleaseAll()");
        look->FadeLevel(0, 0);
        list->autoRun = false;
        list->chaseFlags &= ~CueListData::Chase;
        list->Release();
        list->SetCurrentIndex(0);
        Pass(3s);
    }
}

TEST_F(TrackingBackupTest, WithoutACableAndAMainConsoleAShowCanBePrepared) {
    networkThread = std::make_unique<NetworkSupervisorThread>();
    networkThread->reachesStage = false;
    trackingBackup = std::make_unique<TelnetClientDataClass>(loopback, port);
    Pass(9s);
    // Nothing it does can reach a stage that another console may have, so it stays in charge for
    // as long as the link is missing and the show can be worked on.
    for (int second = 0; second < 12; ++second) {
        EXPECT_FALSE(backupFollowerFlag) << "or no macro of a cue runs";
        Pass(1s);
    }
    // The first link ends that freedom. It follows for up to 3 s to hear whether a main console is
    // there, and then takes the stage.
    networkThread->reachesStage = true;
    engineTick();
    EXPECT_TRUE(backupFollowerFlag) << "a main console may have the stage";
    Pass(3s);
    EXPECT_FALSE(backupFollowerFlag);
    trackingBackup.reset();
    networkThread.reset();
}

TEST_F(TrackingBackupTest, AMainConsoleThatStartsLateIsFollowedButNoOtherVersion) {
    SetSetting("TrackingBackupHost", "127.0.0.1");
    SetSetting("TrackingBackupPort", port);
    trackingBackup = TelnetClientDataClass::FromSettings();
    // A stand-by begins as a follower, before it has heard anything, and leads only after nine
    // seconds without an answer.
    EXPECT_TRUE(backupFollowerFlag);
    Pass(9s);
    EXPECT_FALSE(backupFollowerFlag);

    BeMainConsole();
    // The last word of the version is 1 here and 0 in this program's own states, which is enough
    // to make it another version. The cue isn't taken up, and ten reports in a row bring one
    // message box, not ten.
    for (int second = 0; second < 10; ++second) Report(Words({0x01005013, 11, 0, 1, list->handle.value(), 3000}));
    ASSERT_TRUE(TickUntil([] { return !consoleMessageLog->pendingBoxes.empty(); }));
    EXPECT_EQ(consoleMessageLog->pendingBoxes.size(), 1);
    EXPECT_TRUE(list->run.isReleased);
    // The other console is alive and has the stage, so this one keeps quiet although it can't
    // follow. Only when the connection is gone may it lead.
    EXPECT_TRUE(backupFollowerFlag);
    peer = {};
    EXPECT_TRUE(TickUntil([] { return !backupFollowerFlag; })) << "the main console is gone";
}

TEST_F(TrackingBackupTest, AConsoleThatIsSetToFollowItselfKeepsItsLight) {
    ASSERT_TRUE(apiServer->Listen(port));
    // The console's own API server answers at this port, so the stand-by reaches itself. Waiting
    // for its own silence would leave the stage without a leader, as each would be the other's
    // main console.
    trackingBackup = std::make_unique<TelnetClientDataClass>(loopback, port);
    EXPECT_TRUE(TickUntil([] { return !backupFollowerFlag; }));
    EXPECT_EQ(CountMessages("Tracking Backup not connected, this console is set to follow itself"), 1);
}

TEST_F(TrackingBackupTest, OfTwoConsolesThatFollowEachOtherOneLeads) {
    for (const bool leads : {false, true}) {
        // The test tells the stand-by to follow either this address or the next higher one. Its
        // own state has to name the one it follows, so that the other end can see that the two
        // follow each other.
        const std::uint32_t other = loopback + (leads ? 1 : 0);
        trackingBackup.reset();
        trackingBackup = std::make_unique<TelnetClientDataClass>(other, port);
        EXPECT_TRUE(ItemsOf(TrackingStateClass::BuildTrackingState()).contains(Words({0x0100501F, other})));
        BeMainConsole();
        // The other console says that it follows loopback, which is thus this console's own
        // address. If the other's address is higher, this one leads; if not, it goes on following.
        // Both ends come to opposite answers without a further word.
        Report(Words({0x0100501F, loopback, list->handle.value(), 2000}));
        if (leads) {
            EXPECT_TRUE(TickUntil([] { return !backupFollowerFlag; }));
        } else {
            Report(Words({list->handle.value(), 3000}));  // by now the other one leads
            EXPECT_TRUE(TickUntil([&] { return !list->run.isReleased; }));
            EXPECT_TRUE(backupFollowerFlag);
        }
        Pass(1s);
        // In the first turn 30 comes from the other console's next report. In the second it is
        // what was left standing, and shows that a console that leads no longer takes the 2000 it
        // was told.
        EXPECT_EQ(Level(), 30);
    }
}

TEST_F(TrackingBackupTest, AnotherShowIsFetchedCheckedAndKeptInTheShowsFolder) {
    list->name = "Theirs";
    ASSERT_EQ(SaveShow(showPath), "");
    const QByteArray file = ReadWholeFile(showPath);
    const std::uint32_t listHandle = list->handle.value();
    NewShow();
    const auto send = [&](const QByteArray& crc, std::uint32_t stamp = 1234, std::uint32_t edition = 1,
                          const QByteArray& course = {}) {
        Report(Words({0x01005011, stamp, 0x01005017, edition, listHandle, 3000}) + course);
        Hear("xfer show:current\r");
        // The length 0x0D is 13 and covers the whole name with its path. Only run.lua may be left
        // of it, put into the shows' folder with the backup's ending, so that no file outside is
        // written.
        Say(("!StArT\x0D"
             "../..\\run.lua" +
             Words({static_cast<std::uint32_t>(file.size()), 0, 99, 0, 0, 0, 0}) + file + crc + '\0' + "!FiNiShAPI>")
                .toStdString());
    };
    BeMainConsole();
    // A time of 0 means that the show over there was never saved. The stand-by asks for a file the
    // first time anyway and gets nothing.
    Report(Words({0x01005011, 0}));  // the same as here, but the first
    Hear("xfer show:current\r");
    Say("API>");
    // The file is whole but the checksum is that of other bytes, so it is thrown away. The next
    // report names the same save, and the stand-by has to ask once more.
    send(CrcField("another file"));
    send(CrcField(file));
    ASSERT_TRUE(TickUntil([] { return !currentShowPath.isEmpty(); }));
    EXPECT_EQ(currentShowPath, ShowsFolder() + "/run.lua" + BackupFileExtension());
    ASSERT_NE(cueListPool->FindListByName("Theirs"), nullptr);
    EXPECT_EQ(FileModifiedTime(currentShowPath), 1234) << "or its state file would not count after a crash";
    EXPECT_EQ(Level(), 30) << "or a main console that fails right now would leave the stage dark";

    for (int second = 0; second < 2; ++second)
        Report(Words({0x01005011, 1234, 0x01005017, 1}));  // no file is asked for between
    // Another show, or another save within the second, in the middle of a fade.
    send(CrcField(file), 1234, 2, Words({0x0100501C, 4000, Handle::Attribute(intensityId, 1).value(), 14000}));
    ASSERT_TRUE(TickUntil([&] { return Level() != 30; }));
    EXPECT_EQ(Level(), 14);
    Pass(5s);
    EXPECT_EQ(Level(), 30);

    // The file at this path is now one that was saved here. The next fetch would write over it, so
    // it has to be moved aside and the message must name it.
    SetShowModified(true);
    ASSERT_EQ(SaveShow(), "");
    send(CrcField(file), 1234, 3);
    ASSERT_TRUE(TickUntil([] { return !consoleMessageLog->pendingBoxes.empty(); }));
    EXPECT_TRUE(consoleMessageLog->pendingBoxes.back().text.contains("_MOVED_")) << "what was saved here stays";
    consoleMessageLog->pendingBoxes.clear();

    const QString changes = CheckpointFileName(currentShowPath);
    // Changes that were not saved would be lost when the other show is opened. They go to the
    // checkpoint file, whose name is worked out before the fetch, while the path is still that of
    // this show.
    SetShowModified(true);
    send(CrcField(file), 5678);
    ASSERT_TRUE(TickUntil([] { return !consoleMessageLog->pendingBoxes.empty(); }));
    EXPECT_TRUE(consoleMessageLog->pendingBoxes.back().text.contains(changes)) << "what was changed here stays";
    EXPECT_TRUE(QFile::exists(changes));

    const QByteArray neverSaved = Words({0x01005011, 0, 0x01005017, 4});
    // As the edition is new, the file is asked for once and only the prompt comes back. The two
    // reports that follow hear no further request, or they would wait in vain for the one for the
    // state.
    Report(neverSaved);
    Hear("xfer show:current\r");
    Say("API>");
    for (int second = 0; second < 2; ++second) Report(neverSaved);  // there is no file to ask for
    peer.Close();
    EXPECT_TRUE(TickUntil([] { return !backupFollowerFlag; }));
}

/*
 * Starts the built program as a child process in a home folder of its own and judges it from
 * outside: by its exit status, its log, the files it leaves, the answers at its API port and the
 * light levels it sends over the network. A typical test prepares files or a listener, starts the
 * program, talks to it, waits for an effect and ends it by a signal. Two tests build their show
 * inside the test process with the program's own classes, write it to a file and hand that file to
 * the program.
 */
#include "ProgramTest.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <algorithm>
#include <set>

#include "ApiClient.h"
#include "HardwareServer.h"
#include "core/EngineState.h"
#include "effects/EffectIds.h"
#include "effects/EffectLinks.h"
#include "lua/TcpSocketClass.h"
#include "outputs/NetworkTest.h"
#include "playback/cues/CueEffects.h"
#include "playback/cues/CueListClass.h"
#include "playback/looks/LookPageClass.h"
#include "show/ShowFiles.h"

using testing::HasSubstr;

namespace {
/// Closes the show that the test has made and leaves it in that file.
QString KeepShow(const QString& path) {
    // The show lives in globals of the test process, so it is written out before CloseShow ends
    // it. An empty string from SaveShow stands for success.
    EXPECT_EQ(SaveShow(path), "");
    CloseShow();
    // The callers set this flag before NewShow. It belongs to the whole test process, so left on
    // it would reach into the tests that run later.
    productMode = false;
    return path;
}
}  // namespace

TEST_F(ProgramTest, AsRemoteHardwareItLogsInAtAConsoleThatStartsLater) {
    StartAndWait({"/remotehw", "127.0.0.1", "3"});
    // The test plays the console here and takes the API port itself, which works only while the
    // program has not bound it. Listening starts after the program is up, so the program has to
    // keep trying to connect.
    const TcpSocketClass port = TcpSocketClass::Listen(apiPort);
    ASSERT_TRUE(port.IsOpen()) << "the station must leave the port to the console";
    TcpSocketClass station;
    char login[100] = {};
    // The accepted connection is kept in station by the first wait, and && lets the second wait
    // read from it only once it is open.
    EXPECT_TRUE(WaitFor([&] { return (station = port.Accept()).IsOpen(); }) &&
                WaitFor([&] { return station.Read(login) > 0; }));
    EXPECT_THAT(login, testing::StartsWith("remotehw 3\r\n"));
    EXPECT_EQ(End(SIGTERM), 0);
}

TEST_F(ProgramTest, AnswersItsApiAndGoesDownInOrder) {
    // Both signals must lead to the same orderly end. The second round runs in the same home, so
    // it also starts on the settings that the first one wrote.
    for (const int signal : {SIGTERM, SIGINT}) {
        StartAndWait();
        EXPECT_TRUE(HasInstanceFile());
        // The default action of this signal ends a process, so the answer on the next line shows
        // that the program outlived it.
        Send(SIGPIPE);  // the reader of its output went away
        EXPECT_EQ(ApiClient(apiPort).Ask("print(6 * 7)"), "42\r\nAPI>");
        EXPECT_EQ(End(signal), 0);
        EXPECT_FALSE(HasInstanceFile());
        EXPECT_TRUE(Log().endsWith("Program Exited, closing log file\n")) << Log().toStdString();
        const QByteArray settings = ReadWholeFile(home.path("Meridax/2.0.ini"));
        EXPECT_TRUE(settings.contains("OutputsCurrentlyEnabled=1")) << settings.toStdString();
        EXPECT_FALSE(settings.contains("EngineState")) << "the mark of a run that was cut short";
    }
}

TEST_F(ProgramTest, ScriptsWriteNumbersWithAPointInEveryCountry) {
    // The German locale is compiled into the home folder, so the test does not depend on the
    // locales installed on the computer. LOCPATH then points the program there.
    ASSERT_EQ(QProcess::execute("localedef", {"-i", "de_DE", "-f", "UTF-8", home.path("de_DE.UTF-8")}), 0);
    // The shell expands the variables, and exec puts the program in the shell's place under the
    // same process id, so later signals hit the program and not bash.
    Start({"-c", "LOCPATH=\"$HOME\" LC_ALL=de_DE.UTF-8 exec \"$TESSARY_PROGRAM\""}, "bash");
    EXPECT_TRUE(WaitFor([&] { return Log().contains("Starting Main Loop"); })) << Log().toStdString();
    // German writes a comma for the decimal point. The text '0.25' has to be read with a point and
    // the result 0.5 written with one, so this covers both directions.
    EXPECT_EQ(ApiClient(apiPort).Ask("print(2 * '0.25')"), "0.5\r\nAPI>");
    EXPECT_EQ(End(SIGTERM), 0);
}

TEST_F(ProgramTest, AsksTheDesktopToStayAwake) {
    QProcess bus, listener;
    // A bus of the test's own keeps the desktop of the computer out of it. The daemon prints its
    // address as its first line.
    bus.start("dbus-daemon", {"--session", "--nofork", "--print-address"});
    ASSERT_TRUE(bus.waitForReadyRead(patienceMs)) << "dbus-daemon is missing";
    const QString address = bus.readLine().trimmed();
    listener.start("dbus-monitor", {"--address", address, "member=Inhibit"});
    // Its first output shows that the monitor is attached. The program starts after that, or its
    // calls could pass unheard.
    ASSERT_TRUE(listener.waitForReadyRead(patienceMs)) << "dbus-monitor is missing";
    Start({"-c", "DBUS_SESSION_BUS_ADDRESS=" + address + " exec \"$TESSARY_PROGRAM\""}, "bash");
    // Each pattern wants destination, object path and first arguments of one call. No semicolon
    // may stand between destination and path, which ties both to the same message header.
    const char* const calls[] = {
        R"(org.gnome.SessionManager [^;]*=/org/gnome/SessionManager;.* string "Tessary" uint32 0 string ".+" uint32 12)",
        R"(org.freedesktop.ScreenSaver [^;]*=/org/freedesktop/ScreenSaver;.* string "Tessary" string)",
        R"(org.freedesktop.PowerManagement [^;]*=/org/freedesktop/PowerManagement/Inhibit;.* string "Tessary" string)",
    };
    QString heard;
    // A message is printed over several lines. Folding all white space into single blanks lets one
    // pattern run across them.
    const auto isHeard = [&](const char* call) { return heard.simplified().contains(QRegularExpression(call)); };
    EXPECT_TRUE(WaitFor([&] {
        // readAll hands out new output only, so the pieces are gathered until all three calls have
        // been heard, in whatever order they come.
        heard += listener.readAll();
        return std::ranges::all_of(calls, isHeard);
    })) << heard.toStdString();
    // The monitor ends by itself when its bus goes, so ending the bus is enough for both. The
    // program loses its bus while it runs and must still end with 0.
    bus.terminate();
    EXPECT_TRUE(bus.waitForFinished(patienceMs) && listener.waitForFinished(patienceMs));
    EXPECT_EQ(End(SIGTERM), 0) << "the desktop may go first";
}

TEST_F(ProgramTest, RunsAsTheEngineAloneUnderAnotherName) {
    StartAndWait();
    EXPECT_TRUE(Log().contains(" SVN ")) << "the product names its build";
    End(SIGTERM);
    // exec -a changes the name under which the program sees itself called, and nothing else about
    // the file that runs.
    Start({"-c", "exec -a engine \"$TESSARY_PROGRAM\""}, "bash");
    // Start, unlike StartAndWait, leaves the old log in place, and that one already holds the line
    // about the main loop. So the line that belongs to the engine is awaited first.
    EXPECT_TRUE(WaitFor([&] { return Log().contains("Starting Engine:11.0.0\n"); })) << Log().toStdString();
    EXPECT_TRUE(WaitFor([&] { return Log().contains("Starting Main Loop"); }));
    // Patching a fixture also changes the show, which gives the end by a signal something unsaved
    // to keep.
    EXPECT_EQ(ApiClient(apiPort).Ask("KX.PatchFixture(101, 201) print(6 * 7)"), "42\r\nAPI>");
    EXPECT_EQ(End(SIGTERM), 0);
    EXPECT_TRUE(QFile::exists(home.path("Untitled.wvc"))) << "an end by a signal keeps what is unsaved";
}

TEST_F(ProgramTest, MakesAShowAndOpensItAgain) {
    // Blanks and letters beyond ASCII must survive the command line, the file system and the log.
    const QString show = home.path("Grüße aus Wien.tsy");
    StartAndWait({"--newfile=" + show});
    ApiClient client(apiPort);
    // There is no {enter} in this macro, so the command stays open and its text has no star at the
    // end. SendsLight shows the same command with one.
    EXPECT_EQ(client.Ask("KX.UIMacro('1/5{@}50') print(KX.GetCommandLineText())"), "1 thru 5 At 50\r\nAPI>");
    EXPECT_EQ(client.Ask("print(KX.SaveShow() == '')"), "true\r\nAPI>");
    EXPECT_EQ(End(SIGTERM), 0);
    StartAndWait({"--file=" + show});
    EXPECT_TRUE(Log().contains("Show Grüße aus Wien.tsy opened")) << Log().toStdString();
    EXPECT_EQ(End(SIGTERM), 0);
}

TEST_F(ProgramTest, RestartsTheComputerOnceItHasEnded) {
    for (const QString command : {"sleep", "shutdown"}) {
        // The scripts note their name and arguments in one file. They have to be in place before
        // the start, because the program gets its PATH then.
        PutInPlaceOf(command, "echo \"" + command + " $*\" >> \"$HOME/commands\"");
    }
    StartAndWait();
    ApiClient(apiPort).Ask("KX.SystemRestart()");
    EXPECT_EQ(ExitStatus(), 0);
    EXPECT_TRUE(Log().endsWith("Program Exited, closing log file\n"));
    const QByteArray commands = "sleep 5\nshutdown -r now This system will restart. This action can not be canceled.\n";
    // The commands follow the end of the program, so the file may still be growing when ExitStatus
    // returns. Comparing it as a whole also checks their order.
    EXPECT_TRUE(WaitFor([&] { return ReadWholeFile(home.path("commands")) == commands; }))
        << ReadWholeFile(home.path("commands")).toStdString();
}

TEST_F(ProgramTest, SendsLight) {
    Listener listener(5568, {E131UniverseClass::GroupOf(1)});
    StartAndWait();
    ApiClient api(apiPort);
    const auto sends = [&](const QByteArray& firstLevels) {
        // Datagrams with other levels are passed over until one begins with the wanted bytes;
        // outputs beyond those are not looked at.
        return WaitFor([&] { return ParseE131(listener.Next()).value().levels.toByteArray().startsWith(firstLevels); });
    };
    api.Ask("KX.OutputCapture(1, 255)");
    EXPECT_TRUE(sends("\xFF"));
    api.Ask("KX.OutputRelease(1)");
    // Written as a plain literal, a zero byte would end the string at once, and the empty prefix
    // would match any datagram.
    EXPECT_TRUE(sends(QByteArray(1, '\0')));
    api.Ask("for number = 1, 6 do KX.PatchFixture(number, number) end");
    api.Ask("KX.UIMacro('1/5{@}50{enter}')");
    // Half of 255 is 127.5, which is sent as 127 or 7F. The sixth fixture is patched too and must
    // stay at 0, so the range ends at 5.
    EXPECT_TRUE(sends(QByteArray(5, '\x7F') + '\0'));
    EXPECT_EQ(api.Ask("print(KX.GetCommandLineText())"), "1 thru 5 At 50*\r\nAPI>");
    EXPECT_TRUE(Log().contains("CMD>>1 thru 5 At 50*"));
}

TEST_F(ProgramTest, PlaysTheCuesAndLooksOfAShow) {
    productMode = true;
    NewShow();
    CueListClass& list = *cueListPool->GetListByIndex(0);
    // Cue numbers and percentages are both stored in thousandths: cue 2 is item 2000, and 40
    // percent is 40000.
    const auto record = [&](int number, std::uint32_t fixture, int percent) {
        CueClass& cue = *list.FindOrCreateItem(number * 1000);
        cue.values.AddToRanges(Handle::Attribute(intensityId, fixture).value(), std::uint32_t(percent) * 1000);
        cue.parts.front().groups[RunItemPartClass::Up].time = 100;
    };
    // A cue records changes only. Cue 2 takes fixture 2 to 0 and says nothing of fixture 1, which
    // therefore stays at full through cues 2 and 3.
    record(1, 1, 100);
    record(1, 2, 40);
    record(2, 2, 0);
    record(3, 3, 20);
    LookPageClass& page = *lookPagePool->GetListByIndex(0);
    page.name = "Memories";
    LookClass& look = *page.FindOrCreateItem(1000);
    look.SetType(LookType::Additive);
    look.values.AddToRanges(Handle::Attribute(intensityId, 3).value(), 100000);
    Listener listener(5568, {E131UniverseClass::GroupOf(1)});
    StartAndWait({"--file=" + KeepShow(home.path("Tour.tsy"))});
    ApiClient api(apiPort);
    // Each row builds on the state that the rows before it left, so their order matters. The bytes
    // are outputs 1 to 3: 40 percent of 255 is 102 or 66, and 20 percent is 51 or 33. The memory
    // holds fixture 3 alone, so releasing the list leaves 000066, and letting go of the bump falls
    // back to that fader level and not to 0.
    const std::pair<const char*, QByteArray> calls[] = {
        {"API.PlaylistGo('')", QByteArray::fromHex("ff6600")},
        {"API.PlaylistGo('')", QByteArray::fromHex("ff0000")},
        {"API.PlaylistGo('')", QByteArray::fromHex("ff0033")},
        {"API.PlaylistHaltBack('')", QByteArray::fromHex("ff0000")},
        {"API.PlaylistGotoAndExecuteFollows('', 1)", QByteArray::fromHex("ff6600")},
        {"API.MemoryFade('Memories', 1, 40, 0.1)", QByteArray::fromHex("ff6666")},
        {"API.PlaylistRelease('', 0.1)", QByteArray::fromHex("000066")},
        {"API.Bump('Memories', 1, true)", QByteArray::fromHex("0000ff")},
        {"API.Bump('Memories', 1, false)", QByteArray::fromHex("000066")},
    };
    for (const auto& [call, levels] : calls) {
        EXPECT_EQ(api.Ask("print(" + QByteArray(call) + ")"), "true\r\nAPI>");
        const auto shows = [&] {
            // The datagram has a name because the levels are a view of its bytes and must not
            // outlive them.
            const QByteArray datagram = listener.Next();
            const auto packet = ParseE131(datagram);
            return packet && packet->levels.startsWith(levels);
        };
        EXPECT_TRUE(WaitFor(shows)) << call;
    }
}

TEST_F(ProgramTest, RunsTheEffectOfACue) {
    productMode = true;
    NewShow();
    CueClass& cue = *cueListPool->GetListByIndex(0)->FindOrCreateItem(1000);
    // A short fade brings the cue in quickly, so the waits below see the effect itself.
    cue.parts.front().groups[RunItemPartClass::Up].time = 100;
    // By its defaults a linear effect takes one light after the other to full.
    GetCueEffects().SetEffects(cue, {{intensityId, static_cast<std::uint32_t>(EffectType::LinearFunction), "1/3"}});
    Listener listener(5568, {E131UniverseClass::GroupOf(1)});
    StartAndWait({"--file=" + KeepShow(home.path("Tour.tsy"))});
    ApiClient api(apiPort);
    const auto sends = [&](const char* levels) {
        return WaitFor([&] {
            const QByteArray datagram = listener.Next();
            const auto packet = ParseE131(datagram);
            return packet && packet->levels.startsWith(QByteArray::fromHex(levels));
        });
    };
    api.Ask("API.PlaylistGo('')");
    // The three are awaited in turn: light 2, light 3, then light 1 again, which shows both the
    // direction and the return to the start. The fourth byte must stay 0, as the effect covers
    // fixtures 1 to 3.
    for (const char* levels : {"00ff0000", "0000ff00", "ff000000"}) EXPECT_TRUE(sends(levels)) << levels;
    api.Ask("API.PlaylistRelease('', 0.1)");
    EXPECT_TRUE(sends("00000000"));
}

TEST_F(ProgramTest, SetsFadesAndReleasesLight) {
    Listener listener(5568, {E131UniverseClass::GroupOf(1)});
    StartAndWait();
    ApiClient api(apiPort);
    const auto level = [&](int output) {
        const QByteArray datagram = listener.Next();
        const auto packet = ParseE131(datagram);
        // Outputs count from 1 and the levels from 0. Without a packet the result is -1, which no
        // wanted level can equal.
        return packet ? static_cast<std::uint8_t>(packet->levels[output - 1]) : -1;
    };
    const auto sends = [&](int output, int wanted) { return WaitFor([&] { return level(output) == wanted; }); };
    api.Ask("API.SetLevel('1/5', '100%') API.AttributeSetValue('2+4', 'intensity', 20, 40)");
    // 20 percent of 255 is 51 and 40 percent is 102, so the second call has replaced the full
    // level on 2 and 4. Output 6 was not named and stays dark.
    EXPECT_TRUE(sends(1, 255) && sends(2, 51) && sends(4, 102) && sends(6, 0));

    api.Ask("API.AttributeFade(6, 100, 1)");
    std::vector<int> course;
    EXPECT_TRUE(WaitFor([&] {
        course.push_back(level(6));
        return course.back() == 255;
    }));
    // Repeated levels are fine here, since several datagrams may carry the same one. The set below
    // drops the repeats, so it counts the distinct steps of the fade.
    EXPECT_TRUE(std::ranges::is_sorted(course)) << "it never goes back";
    EXPECT_GT(std::set(course.begin(), course.end()).size(), 20u) << "nor does it jump";

    api.Ask("API.ReleaseAll()");
    EXPECT_TRUE(sends(1, 0) && sends(6, 0));
}

TEST_F(ProgramTest, OpensNoApiPortWhenTheSettingsForbidIt) {
    QDir().mkpath(home.path("Meridax"));
    // The settings have to be there before the start.
    WriteWholeFile(home.path("Meridax/2.0.ini"), "[General]\nAllowEthernetAPIConnections=false\n");
    StartAndWait();
    QTcpSocket client;
    client.connectToHost("127.0.0.1", apiPort);
    EXPECT_FALSE(client.waitForConnected(1000));
    // A refusal means that nothing listens at the port. A mere timeout would not prove that.
    EXPECT_EQ(client.error(), QAbstractSocket::ConnectionRefusedError);
}

TEST_F(ProgramTest, LeavesADumpAndStartsTheReporterWhenItCrashes) {
    // The program runs as a copy in the home folder, so that the script below lies beside it under
    // the reporter's name.
    const QString copy = home.path("Tessary.copy");
    QFile::copy(qEnvironmentVariable("TESSARY_PROGRAM"), copy);
    const QString reporter = home.path("crashreporter");
    // The script writes down how many arguments it got and the first of them in brackets. The
    // expected "1 []" is one argument that is empty.
    WriteWholeFile(reporter, "#!/bin/sh\necho \"$# [$1]\" > \"$0.ran\"\n");
    QFile::setPermissions(reporter, QFile::permissions(copy) | QFile::ExeOwner);
    Start({}, copy);
    ASSERT_TRUE(WaitFor([&] { return Log().contains("Starting Main Loop"); }));
    // The program has to die of the signal itself, even though it writes a dump and starts the
    // reporter first.
    EXPECT_EQ(End(SIGSEGV), -SIGSEGV);

    // This small file holds the path of the dump, which is then read through it.
    const QString dump = ReadWholeFile(home.path("dump/lastDumpFile.txt"));
    EXPECT_THAT(dump.toStdString(), testing::MatchesRegex(".*/dump/[-0-9]+_Tessary_windows_version\\.dmp"));
    const std::string stacks = ReadWholeFile(dump).toStdString();
    // A source file name and a function of the engine's thread must both be readable in the
    // stacks.
    EXPECT_THAT(stacks, HasSubstr("src/main.cpp:"));
    EXPECT_THAT(stacks, HasSubstr("EngineLoopThread::run()"));
    EXPECT_TRUE(WaitFor([&] { return ReadWholeFile(reporter + ".ran") == "1 []\n"; }));
}

TEST_F(ProgramTest, AsksWhetherToRunAfterACopyThatDidNotEndInOrder) {
    StartAndWait();
    // SIGKILL leaves no chance to tidy up, so the instance file stays behind like after a crash.
    EXPECT_EQ(End(SIGKILL), -SIGKILL);
    StartAndWait();  // without a screen nobody can be asked, and no copy runs
    QProcess second;
    // The same environment gives the second copy the same temporary folder, and so the same
    // instance file.
    second.setProcessEnvironment(program.processEnvironment());
    second.start(program.program());
    EXPECT_TRUE(second.waitForFinished(patienceMs) && second.exitCode() == 1) << "now one does";
    EXPECT_THAT(second.readAllStandardError().toStdString(),
                testing::AllOf(HasSubstr("tmp/Tessary.lock"), HasSubstr("Another copy does run")));
    EXPECT_EQ(End(SIGKILL), -SIGKILL);

    // The kill above has left the instance file again. The screen counts from the next Start on,
    // when the environment is handed over.
    TurnOnScreen();
    Start();
    // Return takes the default answer, which is not to run: the program ends with 1 and leaves the
    // file as it was.
    PressKey("Return");
    EXPECT_EQ(ExitStatus(), 1);
    EXPECT_FALSE(program.readAllStandardError().contains("Another copy"));
    EXPECT_TRUE(HasInstanceFile());

    // The old log already holds the line awaited below. StartAndWait would remove it too, but
    // would then wait for the main loop before the key that answers the question is pressed.
    QFile::remove(home.path("System-1.log"));
    Start();
    PressKey("alt+y");
    EXPECT_TRUE(WaitFor([&] { return Log().contains("Starting Main Loop"); }));
    EXPECT_EQ(End(SIGTERM), 0);
    EXPECT_FALSE(HasInstanceFile());
}

TEST_F(ProgramTest, AskedToEndWhileItStartsItEndsAfterTheStart) {
    Start();
    ASSERT_TRUE(WaitFor([&] { return Log().contains("New show created"); })) << Log().toStdString();
    // A stopped process does not act on SIGTERM; the signal stays pending until SIGCONT wakes the
    // program in the middle of its start.
    for (const int signal : {SIGSTOP, SIGTERM}) Send(signal);
    QThread::msleep(1100);  // it looks every second whether it is to end
    EXPECT_EQ(End(SIGCONT), 0);
}

TEST_F(ProgramTest, TalksToItsHardwareAndLogsNoKey) {
    HardwareServer::Announce(home.path());
    // A key of one repeated letter is easy to find in the log, both as text and in hex.
    const QByteArray key(32, 'k');
    QDir().mkpath(home.path("Meridax"));
    WriteWholeFile(home.path("Meridax/2.0.ini"), "[General]\nQuillnetDomainName=Theatre\nQuillnetUserKey=" + key +
                                                     "\nQuillnetAdminKey=" + key + "\nQuillnetRecoveryKey=" + key +
                                                     "\n");
    HardwareServer server;
    StartAndWait({"--newfile=" + home.path("Tour.tsy")});
    ASSERT_TRUE(server.WaitForLogin());
    server.ReportBytes(1824, "3.1");
    // A script line may come in over the serial port as well, ended by a carriage return. It sets
    // fixture 2 to full, hence 00ff00.
    server.ReceiveSerial("KX.UIMacro('2{@}100{enter}')\r");
    EXPECT_TRUE(WaitFor([&] { return server.Dmx(0).startsWith(QByteArray::fromHex("00ff00")); }))
        << server.Serial().toStdString();
    // fromHex skips the blank, so a lamp is four bytes. After the end all four must be 0.
    EXPECT_TRUE(WaitFor([&] { return server.Lamp(46) == QByteArray::fromHex("ff ff0000"); }));

    EXPECT_EQ(End(SIGTERM), 0);
    EXPECT_TRUE(WaitFor([&] { return server.Lamp(46) == QByteArray(4, '\0'); }));
    EXPECT_THAT(Log().toStdString(), HasSubstr("Consoled Rev: 3.1"));
    EXPECT_FALSE(Log().contains(key) || Log().contains(key.toHex()));
    // The settings hold the keys, so nobody but the owner may read the file once the program has
    // run.
    EXPECT_FALSE(QFile::permissions(home.path("Meridax/2.0.ini")) & (QFile::ReadGroup | QFile::ReadOther));
}

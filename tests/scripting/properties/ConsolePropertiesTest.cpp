/*
 * Sets the show's settings and output routes directly in the console's objects and reads them back
 * as a script would, through GetProperty. Expect builds each call from Lua argument text and
 * compares the whole answer, in which tabs separate one field from the next. The cases also cover
 * unknown names, wrong types and a closed show, for which scripts get empty fields and no error.
 */
#include "RunningConsole.h"
#include "outputs/StreamingDevicesClass.h"
#include "playback/looks/LookPageClass.h"
#include "records/ShowSettings.h"
#include "triggers/timecode/TimecodeClocksClass.h"

namespace {
struct ConsolePropertiesTest : RunningConsole {
    static void Expect(std::initializer_list<std::pair<std::string, const char*>> cases) {
        for (const auto& [arguments, value] : cases)
            EXPECT_EQ(Call("GetProperty(" + arguments + ")"), value) << arguments;
    }
};
}  // namespace

TEST_F(ConsolePropertiesTest, ScriptsReadTheShowsSettings) {
    ShowSettings& show = *showSettings;
    // These are found by names in any case. Asked for 5 or {} in place of a name, GetProperty
    // leaves that field empty and goes on to the next.
    show.showTexts = {"Tosca", "Ann", "Bob", "Opera", "Cy"};
    // Priorities are shown as signed bytes, so the last one, 200, reads as 200 - 256 = -56 for
    // Cue.
    show.priorities = {1, 2, 3, 4, 5, 6, 7, 8, 200};
    LookClass& group = *GetCurrentLookPage()->FindOrCreateItem(2500);
    group.label = "Front";
    show.grandMasters[1].kind = 4;
    show.grandMasters[1].blackoutMode = GrandMaster::blackToggled;
    // Master B refers to its group by handle, and its text is made from the group's number and
    // label: 2500 is shown as 2.5.
    show.grandMasters[1].spareWords[0] = static_cast<int>(group.handle.value());
    show.paletteLists[0] = {{1, 0, group.parentHandle}, {4, 5, Handle()}};
    show.triggerMacros[2].script = "x = 1";
    show.console.dmxFlavor = 3;
    show.modeWordA = 3;
    // A mode without a name leaves the text behind "C/D Setup: " empty.
    show.modeWordB = 99;
    show.defaultGoTimeMs = 2500;
    show.defaultListBackground = 0x010203;
    Expect({
        {"'System', 'ShowName', 5, 'venue', {}, 'programmer'", "Tosca\t\tOpera\t\tBob"},
        {"'system', 'engineversion', 'numfixtures', 'numoutputs', 'currentlookpage'", "11.0.0\t100\t512\tSub Page 1"},
        {"'system'", ""},
        {"'setup', 'priority'",
         "Captured:5,Channel Master:6,Cue:-56,Exclusive Look:4,HTP Look:8,LTP Look:7,GM A:2,GM B:3,Parked:1"},
        {"'setup', 'abcd'", "A/B Setup: Cross Fader, C/D Setup: "},
        {"'setup', 'grandmasters'", "GM A:All Fixtures DBO Momentary, GM B:Group 2.5 Front DBO Toggle"},
        {"'setup', 'bank1stacks'",
         "1 Look Page:Group Offset:0 Action:Apply Levels2 Look Page: Offset:5 Action:Bump Look"},
        {"'setup', 'trigger1upscript', 'trigger2downscript', 'consoleqwerty', 'consoleusbdmx'", "x = 1\t\t1\t31Hz"},
        {"'show', 'cuelistgoto', 'cuelistmibtime', 'generalbackground', 'generalcolorspace'", "2.5\t1/2\t1:2:3\tCMY"},
        {"'show', 'generalcuerecord', 'generallookrecord', 'generalgroup'", "Live\tLive\tGroup"},
    });

    timecodeClocks.SetTime(ClockId::Internal(1), 61000);
    const QStringList clocks = QString::fromStdString(Call("GetProperty('system', 'smptetime')")).split('\t');
    ASSERT_EQ(clocks.size(), 22);
    EXPECT_EQ(clocks[1], timecodeFormat(61000, FrameRate::Fps30));

    // Reading must still work without a show: each name gives an empty field, and the count of
    // routes is 0.
    CloseShow();
    Expect({{"'system', 'venue', 'numfixtures'", "\t"}, {"'routing', 'numitems'", "0"}});
}

TEST_F(ConsolePropertiesTest, RoutesAreChosenByTheirPlace) {
    outputDevices->ClearAllRoutes();
    outputDevices->FindDevice(ProtocolType::ArtNet)->AddRoute({1, 10, 513, RouteSource::Live, "Stage"});
    outputDevices->FindDevice(ProtocolType::ArtNet)->AddRoute({11, 20, 1025, RouteSource::Disabled, "House"});
    // A plain number counts places from 0, while '#2' means the second route. -2 stands for all
    // routes, as '*' does. Place 2 is past the end and gives an empty text, but -1 and a route's
    // own name give nil.
    Expect({
        {"'routing', 'numitems'", "2"},
        {"'routing', 'other'", ""},
        {"'routing', '*', 'number', 'source'", "1\tLive\t2\tDisabled"},
        {"'routing', -2, 'notes'", "Stage\tHouse"},
        {"'routing', 0, 'protocol', 'netslot'", "Artnet\t513"},
        {"'routing', '#2', 'number', 'start', 'end'", "2\t11\t20"},
        {"'routing', 2, 'notes'", ""},
        {"'routing', -1, 'notes'", "nil"},
        {"'routing', 'Stage', 'notes'", "nil"},
    });
}

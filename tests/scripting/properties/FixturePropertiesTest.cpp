/*
 * Checks what scripts are told of fixtures, outputs and single attributes, through GetProperty and
 * AttributeGetValue. Each test first brings the show into a known state, by script commands and by
 * cues added directly to a list, then lets it move on and goes through a table of Lua arguments
 * and expected answers. Fields are separated by tabs, and empty ones are kept.
 */
#include "RunningConsole.h"
#include "core/Dmx.h"
#include "outputs/StreamingDevicesClass.h"
#include "playback/cues/CueListClass.h"
#include "playback/looks/LookPageClass.h"
#include "programming/SessionClass.h"

namespace {
struct FixturePropertiesTest : RunningConsole {
    static std::string Get(const std::string& arguments) { return Call("GetProperty(" + arguments + ")"); }
    static std::string GetValue(const std::string& arguments) { return Call("AttributeGetValue(" + arguments + ")"); }
    // Cue numbers and levels are stored in thousandths, so cue 2 becomes 2000 and 10% becomes
    // 10000. The flags are set last, after the values they depend on are in. The cue is returned
    // so that a caller can label it.
    CueClass& AddCue(int number, std::map<std::uint32_t, int> levels) {
        CueClass& cue = *list.FindOrCreateItem(number * 1000);
        for (const auto& [fixture, level] : levels) {
            cue.values.AddToRanges(Handle::Attribute(intensityId, fixture).value(), std::uint32_t(level * 1000));
        }
        cue.SetChangedFlags();
        return cue;
    }
    // The hyphen and the comma are there on purpose: 'usedby' turns both into spaces and answers
    // "2-Main A  B", while cue queries must find the list by its exact name.
    CueListClass& list = *cueListPool->CreateList("Main-A, B");
};
}  // namespace

TEST_F(FixturePropertiesTest, TellOfFixtures) {
    Run("KX.SetFixtureType(201, 'Generic', 'Moving Spot', '16 bit') KX.PatchFixture(201, 1023) KX.SetLevel(1, '100%')");
    Pass(0ms);
    AddCue(1, {{5, 10}});
    AddCue(2, {{5, 10}});
    // Fixture 5 was in two cues, and 'timesused' must now be 1, without the deleted one.
    list.DeleteCue(&ConsoleSession()->state, 0, false);  // it can still come back
    fixturePool->GetFixture(201)->panTiltFlags = FixtureData::invertPan | FixtureData::swapPanTilt;
    Run("KX.FixturePark('#201') KX.FixtureUnPark('#201') KX.AttributePark(201, 'pan', 30)");
    // A plain 5 is an index from 0 and gives fixture 6, whereas '#5' is the number. The handle
    // 0x80000005 appears as a negative int. Address 1023 is 2.511, as 1023 - 512 = 511.
    for (const auto& [arguments, result] :
         {std::pair("'fixture', '#1/2', 'number', 'intensity'", "1\t100\t2\t0"),
          {"'Fixture', '#5', 'HANDLE'", "-2147483643"},
          {"'fixture', 5, 'number', 'index'", "6\t6"},
          {"'fixture', '5/5', 'number'", "5"},
          {"'fixture', '1,, 2,3', 'number'", "2\t1"},
          {"'fixture', '#5', 'usedby', 'timesused'", "2-Main A  B\t1"},
          {"'fixture', '#999', 'number'", ""},
          {"'fixture', '#1', 'nonsense'", ""},
          {"'fixture', '#201', 'mlname'", "Moving Spot 16 bit"},
          {"'fixture', '#1,201', 'patch'", "Dimr:1.1,Addr2:,Addr3:,Addr4:\tAddr1:,Attr:2.511,Addr3:,Addr4:"},
          {"'fixture', '#201', 'patchsettings'", "Invert Pan , Swap Pan Tilt, Pan: Parked 30"}}) {
        EXPECT_EQ(Get(arguments), result) << arguments;
    }
}

TEST_F(FixturePropertiesTest, TellOfOutputs) {
    // Values run to 255: 40% gives 102, and 30% gives 76.5, which is cut to 76.
    Run("KX.SetLevel(1, '100%') KX.OutputCapture(2, '40%') KX.OutputPark(3, '30%', 'B')");
    Pass(0ms);
    for (const auto& [arguments, result] :
         {std::pair("'output', '#1/3', 'value'", "255\t102\t76"),
          {"'output', 1, 'patch', 'captured', 'parked', 'proportional', 'min', 'max'", "1\t-\t-:0\t100\t0\t100"},
          {"'output', '2,3', 'captured', 'parked'", "40\t-:0\t-\tB:30"},
          {"'output', 1, 'hilight', 'profile', 'input'", "H\t\t"},
          {"'output', '2/3', 'value', 'captured'", "102\t40\t76\t-"},
          {"'output', 99999, 'value', 'patch'", "\t"}}) {
        EXPECT_EQ(Get(arguments), result) << arguments;
    }
}

TEST_F(FixturePropertiesTest, TellWhatAttributesAre) {
    // Cue 2 holds fixture 3 alone, so 1 and 2 track into it from cue 1 with 10 and 20. For
    // fixtures 1 and 2, 'next' from cue 1 therefore skips cue 2 and finds cue 3. The 0 in cue 4 is
    // a recorded value and counts as a change too.
    AddCue(1, {{1, 10}, {2, 20}}).label = "Open";
    AddCue(2, {{3, 30}});
    AddCue(3, {{1, 50}}).label = "Late";
    AddCue(4, {{2, 0}});
    Run("KX.SetLevel(5, '40%') KX.SetFixtureType(201, 'Generic', 'Moving Spot', '16 bit')"
        "KX.AttributeFade(201, 'pan', 20.5)");
    Pass(0ms);
    for (const auto& [arguments, result] :
         {std::pair("5", "40\t"),
          {"'live', 5", ""},
          {"'5+1', 'number', 'intensity+VS'", "5\t40\tC\t1\t0\tD\t"},
          {"'live', '201+1', 'position', '+V'", "20.5\t0\t\t\t"},
          {"1, 'color mix', '+V'", "\t\t\t\t"},
          {"{}, 'pan'", ""},
          {"'cue number', 'Main-A, B', 2, '1/3', 'intensity+VS'", "Main-A, B\t2\t\t10\tt\t20\tt\t30\tu\t"},
          {"'cue number next', 'Main-A, B', 1, '1/2', 'intensity+V'", "Main-A, B\t3\tLate\t50\t20\t"},
          {"'Cue Number Next-n', 'Main-A, B', 1, 2, '1/2', 'intensity+V'", "Main-A, B\t4\t\t50\t0\t"},
          {"'cue number next-n', 'Main-A, B', 4, -2, '1/2', 'intensity+V'", "Main-A, B\t1\tOpen\t10\t20\t"},
          {"'cue number prev', 'Main-A, B', 9, 3, 'intensity+V'", "Main-A, B\t2\t\t30\t"},
          {"'cue number next', 'Main-A, B', 4, '1/2', 'intensity+V'", "Main-A, B\t-1\tno_cue\t\t\t"},
          {"'cue number', 'Main-A, B', 7, 5, 'intensity+V'", "Main-A, B\t-1\tno_cue\t40\t"},
          {"'cue number next', 'None', 1, 5, 'intensity+V'", "-1\tno_cue\t\t"}}) {
        EXPECT_EQ(GetValue(arguments), result) << arguments;
    }
}

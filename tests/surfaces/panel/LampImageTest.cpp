/*
 * Reads lamp images through the console's Lua call GetPanelLedState and compares them with hex
 * strings. An image is text with two hex digits to a byte, 127 bytes for a known panel code, and
 * lamps are picked out of it by byte position. The cases bring the show or the session into a
 * state by keys, typed commands or direct changes and then read the images again, which have to
 * follow. Several codes are read for one state because the same lamps sit at different places on
 * different panels.
 */
#include "programming/PanelOperator.h"

namespace {
class LampImageTest : public PanelOperator {
  protected:
    /// So many bytes of a panel's image, as a script gets them.
    static std::string Lamps(const std::string& code, std::size_t first, std::size_t count = 1, int panel = 0) {
        // A byte is two digits, so byte 12 begins at digit 24. A position beyond the end of the
        // answer makes substr throw instead of giving an empty string.
        return Call("GetPanelLedState('" + code + "', " + std::to_string(panel) + ")").substr(2 * first, 2 * count);
    }
};
}  // namespace

TEST_F(LampImageTest, EveryCodeHasAnImageWithOrWithoutShowAndDriver) {
    const auto countImages = [] {
        // Tries 3 times 26 codes, 78 in all, and counts those with 254 digits, which is 127 bytes.
        // The small 'wq' also shows that the code may be written in either case.
        return Run(R"(local n = 0
            for _, range in ipairs{'1', '2', '3'} do for letter = 65, 90 do
                if #KX.GetPanelLedState('wq' .. range .. string.char(letter)) == 254 then n = n + 1 end
            end end print(n))");
    };
    EXPECT_THAT(countImages(), testing::StartsWith("29"));
    EXPECT_EQ(Lamps("WQ1A", 0, 127), "FF" + std::string(252, '0'));
    // An unknown code gives an empty string and a missing one nil. The inner parentheses cut the
    // call to exactly one value, so that nil is printed even if nothing is returned.
    EXPECT_THAT(Run("print(API.GetPanelLedState('none') == '', (API.GetPanelLedState()))"),
                testing::ContainsRegex("true.*nil"));
    CloseShow();
    EXPECT_THAT(countImages(), testing::StartsWith("29"));
    NewShow();
    panelDriver.reset();
    EXPECT_THAT(countImages(), testing::StartsWith("29"));
    EXPECT_EQ(Lamps("WQ1B", 0, 127), std::string(254, '0'));
}

TEST_F(LampImageTest, PageButtonsShowOnEveryPanelThatHasThem) {
    Hold(LookButton, 2);
    const struct {
        const char* code;
        std::size_t first;
        std::string lamps;
    } panels[] = {
        {"WQ2F", 0, "FFAAFF00"},         {"WQ2D", 12, "FFAAFF00"},         {"WQ2B", 32, "FFAAFF00"},
        {"WQ1B", 20, "FFAAFF00"},        {"WQ3B", 24, "FFAAFF00"},         {"WQ2N", 0, "FFAAFF00"},
        {"WQ2H", 0, "00FFFFFF00FF0000"}, {"WQ2C", 64, "00FFFFFF00FF0000"}, {"WQ1C", 0, "00FFFFFF00FF0000"},
        {"WQ1F", 0, "0000000000000000"},
    };
    // The length of the expected text decides how much is read: 8 digits ask for 4 bytes, 16
    // digits for 8.
    for (const auto& [code, first, lamps] : panels) EXPECT_EQ(Lamps(code, first, lamps.size() / 2), lamps) << code;
    EXPECT_EQ(Lamps("WQ2N", 0, 2, 1), "0000") << "the second wing has the looks from 25 on";
    Press(Key::FadersOnButtonPage);
    EXPECT_EQ(Lamps("WQ1F", 0, 4), "00FFFFFF");
    // Only the first byte of the pair changes, from FF to 00; the AA after it stays.
    page().DeleteLook(nullptr, 0);
    Tick();
    EXPECT_EQ(Lamps("WQ3B", 24, 2), "00AA");
}

TEST_F(LampImageTest, ChannelsAndScenesShowHowTheyPlay) {
    LookPageClass& channels = *lookPagePool->Find(channelLookPage);
    AddLook(channels, 1, 1).FadeLevel(50000, 0);
    AddLook(channels, 2, 2).FadeLevel(fullLevel, 0);
    AddLook(channels, 3, 3).Bump(true);
    Pass(0ms);
    EXPECT_EQ(Lamps("WQ2C", 0, 8), "FFFF00FFFF000000");
    EXPECT_EQ(Lamps("WQ2B", 0, 4), "FFFFFF00");
    EXPECT_EQ(Lamps("WQ1N", 46, 2), "00FF");
    showSettings->modeWordA = 13;
    EXPECT_EQ(Lamps("WQ3B", 24, 4), "FFFFFF00");

    // The key turns the pair on WQ1N around, from 00FF to FF00, and moves the held look on WQ2B
    // from the first bytes to byte 17.
    Press(Key::TwoPageSets);
    AddLook(*lookPagePool->Find(sceneDLookPage), 2, 2).Bump(true);
    EXPECT_EQ(Lamps("WQ2B", 0, 4), "00000000");
    EXPECT_EQ(Lamps("WQ2B", 16, 2), "00FF");
    EXPECT_EQ(Lamps("WQ1N", 46, 2), "FF00");
}

TEST_F(LampImageTest, CueListsShowWhetherTheyRun) {
    Type("1 Full Record 1 Time 5 Enter Goto 0 At 0 Enter");
    LetGo();
    Pass(3s);
    list().groupStart = 1;
    // Release, selected and halt of an older panel; run and state of the playback panel.
    const auto lamps = [] {
        return Lamps("WQ2D", 0, 4) + Lamps("WQ2D", 8, 2) + " " + Lamps("WQ2M", 12) + Lamps("WQ2M", 24);
    };
    EXPECT_EQ(lamps(), "FF0000FFFF00 00FF");
    Tap(GoButton, 1);
    EXPECT_EQ(lamps(), "FFFF00FF00FF 00F0") << "while a cue fades in, what the list drove before is released";
    Tap(BackButton, 1);
    EXPECT_EQ(lamps(), "FFFF00FFFFFF F0FF");
    Tap(GoButton, 1);
    // Six seconds outlast the cue's time of 5, so the list is read at rest and no longer in its
    // fade.
    Pass(6s);
    EXPECT_EQ(lamps(), "00FF00FFFF00 0000");
    EXPECT_EQ(Lamps("WQ3A", 22, 2), "FF00");
    cueListPool->CreateList("Second");
    EXPECT_EQ(Lamps("WQ3A", 22, 2), "FEFF");
}

TEST_F(LampImageTest, TheProgrammersLampsFollowTheSession) {
    EXPECT_EQ(Lamps("WQ3A", 14, 4) + Lamps("WQ3A", 60, 3) + Lamps("WQ3A", 68),
              "FF000000"
              "000000"
              "00");
    Type("2 Full 1 At 50 Enter");
    Press(Key::Highlight);
    EXPECT_EQ(Lamps("WQ3A", 60, 3) + Lamps("WQ3A", 68) + Lamps("WQ3A", 3),
              "F0F0AA"
              "F0"
              "AA");
    EXPECT_EQ(Lamps("WQ2L", 0, 3) + Lamps("WQ2L", 100, 3),
              "AAFF00"
              "FFFF00");
    for (int key = 0; key < SoftKeysClass::keyCount; ++key) {
        const std::string lamp = session().softKeys.GetKeyLabel(SoftKeysClass::Upper, key).isEmpty() ? "00" : "FF";
        // WQ2J has the keys in groups of four from the last group to the first, WQ3A in plain
        // order from byte 48. Key 5 is byte 14 on the one and byte 53 on the other. The table
        // holds twelve places, so keyCount must not exceed that.
        constexpr std::size_t places[] = {17, 18, 19, 20, 13, 14, 15, 16, 9, 10, 11, 12};
        EXPECT_EQ(Lamps("WQ2J", places[key]) + Lamps("WQ3A", 48 + static_cast<std::size_t>(key)), lamp + lamp) << key;
    }
    session().SwitchMode(blindBuffer);
    EXPECT_EQ(Lamps("WQ2J", 2, 6), "00FF0000FF00");
    showSettings->grandMasters[0].isBlackout = true;
    EXPECT_EQ(Lamps("wq2k", 0, 3) + Lamps("WQ3C", 8, 2),
              "FF0000"
              "AA00");
}

TEST_F(LampImageTest, TheWingsShowWhichLooksThereAre) {
    AddLook(page("Position"), 7, 1);
    showSettings->paletteLists[1].push_back({});
    session().isWingSelecting = false;
    EXPECT_EQ(Lamps("WQ2L", 25, 3) + Lamps("WQ2L", 102, 4),
              "00FF00"
              "000000FF");
    EXPECT_EQ(Lamps("WQ2G", 6, 4) + Lamps("WQ2G", 12) + Lamps("WQ2G", 25),
              "FF00FF00"
              "00"
              "FF");
}

/*
 * Checks which panel receives each key, fader, encoder, touch and side button, depending on the
 * tab, the selection, the preview and the pop-ups in front. Most tests put the screen into a
 * state, perform one action and ask Receiver for the first panel that heard a control, or compare
 * the whole list of what was heard. Others follow the effect further, to the output levels, the
 * lamps or the tab that is shown. Selections made through the API are often followed by Refresh,
 * so that the screen has caught up before it is checked.
 */
#include "ProbedScreen.h"
#include "bramble_ui/facade/EngineInterface.h"

using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;
using enum PanelId;

namespace {
class TabRouting : public ProbedScreen {
  protected:
    // Indexes in this API begin at 0, so this is light 7. It has no colour, which the test of the
    // family keys relies on.
    static void SelectALight() {
        SelectionApi::setFixtureSelected(6, true, true);
        Refresh();
    }
    /// Who hears of that first.
    static PanelId Receiver(const std::function<void()>& act) {
        // The list may also hold releases, activations and the like. A "down" counts only when its
        // value is a console key, since tools report a "down" with values of their own.
        const Hearing heard = During(act);
        const auto input = std::ranges::find_if(heard, [](const Heard& each) {
            return each.what == "fader" || each.what == "turn" ||
                   (each.what == "down" && ConsoleKey::IsKey(each.value));
        });
        // Help stands for nobody here, so a control that no panel heard fails a test that expects
        // another panel.
        return input != heard.end() ? input->panel : Help;
    }
};
}  // namespace

TEST_F(TabRouting, SendsEachControlToItsPanel) {
    using ByTab = std::array<PanelId, tabCount>;
    const struct {
        const char* name;
        std::function<void()> act;
        ByTab usually;
        // Left empty where the setting makes no difference; the loop then falls back to the usual
        // panels. A bump on the first tab, for instance, moves from FixtureGrid to MixedPlayback,
        // while Go has one row for both rounds.
        std::optional<ByTab> whileSlidersRunMemories{};
    } routes[] = {
        {"encoder key", [] { Press(ConsoleKey::encoderA); }, {FixtureGrid, CustomIntensity, RecordMemory, Scenes}},
        {"skirt", [] { Press(ConsoleKey::skirtA + 3); }, {FixtureGrid, CustomIntensity, RecordMemory, Scenes}},
        {"Go", [] { Press(ConsoleKey::rightGo); }, {MixedPlayback, MixedPlayback, RecordCue, MixedPlayback}},
        {"bump",
         [] { Press(ConsoleKey::bump1 + 19); },
         {FixtureGrid, CustomIntensity, RecordMemory, MixedPlayback},
         ByTab{MixedPlayback, MixedPlayback, RecordMemory, MixedPlayback}},
        {"Hold",
         [] { Press(ConsoleKey::hold); },
         {FixtureGrid, FixtureGrid, RecordMemory, Scenes},
         ByTab{Scenes, Scenes, Scenes, Scenes}},
        {"memory fader",
         [] { consoleDisplay->sliderValue(ConsoleFader::memory1, 1); },
         {FixtureGrid, FixtureGrid, Scenes, Scenes},
         ByTab{Scenes, Scenes, Scenes, Scenes}},
        {"playback fader",
         [] { consoleDisplay->sliderValue(ConsoleFader::leftPlayback, 1); },
         {MixedPlayback, MixedPlayback, MixedPlayback, MixedPlayback}},
        {"encoder", [] { Turn(2, 1); }, {CustomIntensity, CustomIntensity, RecordMemory, Scenes}},
    };
    // Without a selected light the screen leaves Control for Select, and the second column could
    // not be tested.
    SelectALight();
    TouchTab(Tab::Control);
    for (const bool runMemories : {false, true}) {
        SettingsApi::setSlidersRunMemories(runMemories);
        for (int tab = 0; tab < tabCount; ++tab) {
            TouchTab(static_cast<Tab>(tab));
            for (const auto& route : routes) {
                const ByTab receivers =
                    runMemories ? route.whileSlidersRunMemories.value_or(route.usually) : route.usually;
                EXPECT_EQ(Receiver(route.act), receivers[tab]) << route.name << " on tab " << tab << ' ' << runMemories;
            }
        }
    }
    // The last round left the sliders running memories, when Hold went to Scenes on every tab.
    // Pinned lights take it back to FixtureGrid on Select and Control, and Play keeps Scenes.
    ProgrammerApi::setPinned(true);
    for (const auto& [tab, receiver] :
         {std::pair(Tab::Select, FixtureGrid), {Tab::Control, FixtureGrid}, {Tab::Play, Scenes}}) {
        TouchTab(tab);
        EXPECT_EQ(Receiver([] { Press(ConsoleKey::hold); }), receiver) << "pinned lights can be unpinned";
    }
}

TEST_F(TabRouting, ATypedPreviewTakesNoControlFromWhoeverPlays) {
    // Both cues have to exist before they can be previewed, and the release leaves nothing in the
    // programmer that could affect the routing.
    Run("API.SetLevel('1', '100%') KX.RecordCue('Playlist 1', 1, 0) KX.RecordCue('Playlist 1', 2, 0) API.ReleaseAll()");
    const auto receivers = [] {
        return std::array{Receiver([] { Press(ConsoleKey::bump1 + 1); }),
                          Receiver([] { consoleDisplay->sliderValue(ConsoleFader::memory1, 1); }),
                          Receiver([] { Press(ConsoleKey::hold); })};
    };
    const auto preview = [](int cue) {
        Run("KX.UIMacro('{cue}" + std::to_string(cue) + "{s4}')");
        Refresh();
        EXPECT_TRUE(ProgrammerApi::isBlindMode());
    };
    for (const Tab tab : {Tab::Play, Tab::Record, Tab::Select}) {
        TouchTab(tab);
        for (const int cue : {1, 2}) {
            preview(cue);
            // Record is the one tab of the three that a preview leaves, and it leads to Select.
            EXPECT_EQ(Screen().currentTab(), tab == Tab::Record ? Tab::Select : tab);
            // These are the receivers of a console whose sliders run memories, even on Select,
            // where FixtureGrid would usually take all three.
            EXPECT_THAT(receivers(), ElementsAre(MixedPlayback, Scenes, Scenes));
        }
        TouchTab(Tab::Play);
        EXPECT_EQ(Screen().currentTab(), Tab::Play);
        ProgrammerApi::blindModeUpdateItemCancelled();
        // Ending the preview has to give the controls back, or the next tab would start from a
        // changed routing.
        EXPECT_FALSE(playbackState().areMemoriesOnConsole());
    }
    // The same kind of preview begun at the screen gives the controls to the grid, since whoever
    // touched it wants to edit with them.
    ProgrammerApi::editCueInBlind(0, 0);
    EXPECT_THAT(receivers(), ElementsAre(FixtureGrid, FixtureGrid, FixtureGrid)) << "begun by touch";
}

TEST_F(TabRouting, MastersAndBlackoutsActOnTheStage) {
    Run("API.SetLevel('1', '100%')");
    // The fraction is dropped: 50.9 counts as 50 %, and a light at 100 % reads 50000, where 1000
    // is one percent.
    MoveFader(ConsoleFader::grandMaster, 50.9);
    Wait(1s);
    EXPECT_EQ(Value(1), 50000);
    Press(ConsoleKey::dbo);
    Wait(1s);
    EXPECT_EQ(Value(1), 0);
    // The second press lifts the blackout and finds the master where it was, at 50 %.
    Press(ConsoleKey::dbo);
    Wait(1s);
    EXPECT_EQ(Value(1), 50000);
    MoveFader(ConsoleFader::memoryMaster, 25);
    EXPECT_EQ(OutputApi::faderMasterLevel(), 0.25);
    Press(ConsoleKey::blackout);
    EXPECT_TRUE(OutputApi::isFaderMasterBlackout());
}

TEST_F(TabRouting, TheMastersFadeToTheirFadersWhenTheLastPopupHasGone) {
    Run("API.SetLevel('2', '100%') KX.RecordCue('Playlist 1', 1, 0) API.ReleaseAll() API.SetLevel('1', '100%')");
    Open(Power);
    // Below a pop-up the blackout key must not reach the stage.
    Press(ConsoleKey::dbo);
    EXPECT_FALSE(OutputApi::isGrandMasterBlackout());
    Open(PinFadeTime);
    // Two moves, of which only the last may count once the pop-ups have gone: the master ends at
    // 30 %, not at 0.
    MoveFader(ConsoleFader::grandMaster, 0);
    MoveFader(ConsoleFader::grandMaster, 30);
    MoveFader(ConsoleFader::memoryMaster, 20);
    const auto moveLeftPlaylist = [] { MoveFader(ConsoleFader::leftPlayback, 40); };
    EXPECT_EQ(Receiver(moveLeftPlaylist), PinFadeTime);
    // Power is still open beneath, so the master stays at full until that one closes too.
    Screen().closeTopPopup();
    EXPECT_EQ(OutputApi::grandMasterLevel(), 1);
    Screen().closeTopPopup();
    EXPECT_EQ(OutputApi::grandMasterLevel(), 0.3);
    EXPECT_EQ(OutputApi::faderMasterLevel(), 0.2);
    Wait(500ms);
    // The fade runs from 100000 to 30000, so its middle is 65000. The tolerance allows for the
    // exact moment of the reading.
    EXPECT_NEAR(Value(1), 65000, 5000) << "half way down, in place of a leap";
    Wait(1s);
    EXPECT_EQ(Value(1), 30000);
    // Light 2 comes from the playlist: 100000 times 0.3 for the grand master times 0.4 for its
    // fader is 12000. The memory master at 20 % has no part in it.
    EXPECT_EQ(Value(2), 12000) << "and the playlist at 40 %";

    Open(Power);
    MoveFader(ConsoleFader::grandMaster, 10);
    OutputApi::setGrandMaster(0.8);  // by a time event, say; the drawn fader follows
    // The fader was left at 10 % while the pop-up was open, but the level was set from elsewhere
    // after that, so closing must not bring back the older 10 %.
    Screen().closeTopPopup();
    EXPECT_EQ(OutputApi::grandMasterLevel(), 0.8);
}

TEST_F(TabRouting, FamilyKeysNeedALightThatHasTheFamily) {
    // With nothing selected the key is heard by no panel and its lamp stays idle.
    EXPECT_THAT(During([] { KeyDown(ConsoleKey::intensity); }), IsEmpty());
    EXPECT_EQ(Lamp(ConsoleKey::intensity).ledColor(), theme().keyIdleColor);
    // Light 2 becomes the one with colour. SelectALight takes another, so the colour key changes
    // nothing until light 2, index 1, joins the selection.
    Run("KX.SetFixtureType(2, 'Generic', 'LED RGB', '8 bit')");
    SelectALight();
    Press(ConsoleKey::color);
    EXPECT_EQ(Screen().currentTab(), Tab::Select);

    SelectionApi::setFixtureSelected(1, true, true);
    Press(ConsoleKey::color);
    EXPECT_EQ(Screen().currentTab(), Tab::Control);
    EXPECT_EQ(Screen().shownPanelId(), SplitEncoderView);
    EXPECT_EQ(Panel<Probe>(ParkHoldHome)->family, 1);
    EXPECT_EQ(Lamp(ConsoleKey::color).ledColor(), theme().colorFamilyColor);
    // The family in use winks, while another that the selected lights have glows steadily.
    EXPECT_EQ(Lamp(ConsoleKey::color).blinkPattern(), Blink::wink);
    EXPECT_EQ(Lamp(ConsoleKey::intensity).blinkPattern(), Blink::steady);
    EXPECT_THAT(During([] { TouchTool("Picker"); }), ElementsAre(Heard{ColorPicker, "activate", 1}));

    // Light 7 is still selected, so Control has something to show, but the encoders must fall back
    // from colour to family 0.
    SelectionApi::setFixtureSelected(1, false, true);
    EXPECT_EQ(consoleDisplay->encoderFamily, 0) << "the last coloured light is gone";
    SelectionApi::setFixtureSelected(6, false, true);
    Refresh();
    EXPECT_EQ(Screen().currentTab(), Tab::Select) << "nothing is left to control";
}

TEST_F(TabRouting, RecordGoesBackToWhereItCameFrom) {
    TouchTab(Tab::Play);
    Press(ConsoleKey::record);
    EXPECT_EQ(Screen().currentTab(), Tab::Record);
    // The first press only opened the tab. From here on the key belongs to the panel that records.
    EXPECT_EQ(Pressing(ConsoleKey::record), Pressed(RecordMemory, ConsoleKey::record));
    EXPECT_THAT(During([] { Screen().recordDoneOrCancelled(); }), testing::Contains(Heard{RecordMemory, "reset"}));
    EXPECT_EQ(Screen().currentTab(), Tab::Play);
    EXPECT_FALSE(Panel<Probe>(RecordMemory)->isActive);

    // With shift held, the Record tab opens the selector for updates as a pop-up and leaves the
    // current tab alone.
    KeyDown(ConsoleKey::leftShift);
    TouchTab(Tab::Record);
    KeyUp(ConsoleKey::leftShift);
    EXPECT_TRUE(IsOnTop(UpdateSelector));
    EXPECT_EQ(Screen().currentTab(), Tab::Play);
}

TEST_F(TabRouting, BothShiftKeysGoBackToTheTabBefore) {
    // Record lies between Play and Select here, yet the keys lead back to Play: a visit to Record
    // is not remembered as the tab before. While Power is open they do nothing.
    for (const Tab tab : {Tab::Play, Tab::Record, Tab::Select}) TouchTab(tab);
    Open(Power);
    PressShifted(ConsoleKey::rightShift);
    EXPECT_EQ(Screen().currentTab(), Tab::Select);
    Screen().closeTopPopup();
    PressShifted(ConsoleKey::rightShift);
    EXPECT_EQ(Screen().currentTab(), Tab::Play);
}

TEST_F(TabRouting, ADarkEditKeyWorksOnlyInPopups) {
    EXPECT_THAT(Pressing(ConsoleKey::edit), IsEmpty());
    Open(PinFadeTime);
    EXPECT_EQ(Pressing(ConsoleKey::edit), Pressed(PinFadeTime, ConsoleKey::edit));
    Screen().closeTopPopup();
    QString typed;
    // The question opens with "Sun" filled in, so Edit confirms that text and the callback
    // receives it unchanged.
    prompt().askText(&Screen(), "Name", "Sun", PanelFieldDataFormat::Text, [&](const QString& text) { typed = text; });
    Press(ConsoleKey::edit);
    EXPECT_EQ(typed, "Sun");
    // A panel that reports a colour for Edit gets the key, and the lamp shows that colour. Without
    // one, the same grid heard nothing at the start of this test.
    Panel<GridProbe>(FixtureGrid)->editColor = theme().ledGreen;
    EXPECT_EQ(Pressing(ConsoleKey::edit), Pressed(FixtureGrid, ConsoleKey::edit));
    EXPECT_EQ(Lamp(ConsoleKey::edit).ledColor(), theme().ledGreen);
    EXPECT_EQ(Lamp(ConsoleKey::edit).blinkPattern(), Blink::slow);
}

TEST_F(TabRouting, APanelThatIsCoveredOnlyPlaysTheShow) {
    TouchTab(Tab::Play);
    auto* const cover = new GridProbe(Help, {nullptr, {}, Panel(Scenes)});
    cover->editColor = theme().ledGreen;
    Panel(Scenes)->setCover(cover);
    // The cover is in front in the first round. It is hidden at the end of that round, so Scenes
    // gets the same controls in the second. Go and Hold go to the same panels in both.
    for (const PanelId onTop : {Help, Scenes}) {
        for (const ConsoleKeyCode key : {ConsoleKey::encoderA, ConsoleKey::edit}) {
            EXPECT_EQ(Receiver([key] { Press(key); }), onTop) << key;
        }
        EXPECT_EQ(Receiver([] { Turn(0, 1); }), onTop);
        EXPECT_EQ(Lamp(ConsoleKey::edit).ledColor(), onTop == Help ? theme().ledGreen : theme().keyIdleColor);
        EXPECT_EQ(Receiver([] { Press(ConsoleKey::leftGo); }), MixedPlayback);
        EXPECT_EQ(Receiver([] { Press(ConsoleKey::hold); }), Scenes);
        Touch(">");
        // The touch turns the cover to page 1 in the first round. In the second the cover is
        // hidden, so its page has to stay at 1.
        EXPECT_EQ(cover->page, 1);
        cover->hide();
    }
}

TEST_F(TabRouting, ABumpIsReleasedWhereItWasPressed) {
    constexpr ConsoleKeyCode bump = ConsoleKey::bump1 + 2;
    TouchTab(Tab::Play);
    KeyDown(bump);
    TouchTab(Tab::Select);
    // The release follows the press to MixedPlayback although Select is now shown. A bump that was
    // let go elsewhere would stay on.
    EXPECT_THAT(During([] { KeyUp(bump); }), ElementsAre(Heard{MixedPlayback, "up", bump}));
    KeyDown(bump);
    Open(Power);
    // The pop-up opened while the key was down. It hears the release too, but the grid that got
    // the press must hear it first.
    EXPECT_THAT(During([] { KeyUp(bump); }), ElementsAre(Heard{FixtureGrid, "up", bump}, Heard{Power, "up", bump}));
    Screen().closeTopPopup();

    TouchTab(Tab::Play);
    // In edit mode Scenes takes the bumps for itself, on the tab where they otherwise play.
    Panel<ScenesProbe>(Scenes)->isInEditMode = true;
    EXPECT_EQ(Pressing(bump), Pressed(Scenes, bump));
}

TEST_F(TabRouting, SubItemsAndToolsChooseThePanel) {
    TouchSubItem("Settings");
    EXPECT_EQ(Screen().shownPanelId(), FixtureGrid) << "no light is selected";
    // The sub-item touched before is remembered, so selecting a light is enough to bring up its
    // tool.
    SelectALight();
    EXPECT_EQ(Screen().shownPanelId(), FixtureTypeTool);
    // Applying a type leads on to the patch, and finishing the patch leads back to the grid.
    Screen().fixtureTypeApplied();
    EXPECT_EQ(Receiver([] { Turn(0, 1); }), PatchTool);
    Screen().patchAppliedOrCancelled();
    EXPECT_EQ(Screen().shownPanelId(), FixtureGrid);

    TouchTab(Tab::Play);
    EXPECT_THAT(During([] { TouchSubItem("Schedule"); }), ElementsAre(Heard{Scenes, "sync"}));
    EXPECT_THAT(During([] { TouchTool("Add Event"); }), ElementsAre(Heard{TimeEvents, "down", 0x82FFFF}));
    // Counting from zero shows that this one Refresh reached Scenes, although TimeEvents is the
    // only panel still on the screen.
    Panel<Probe>(Scenes)->refreshes = 0;
    Refresh();
    EXPECT_GT(Panel<Probe>(Scenes)->refreshes, 0) << "it serves the faders from behind";
    EXPECT_THAT(Items<Probe>(), ElementsAre(Panel(TimeEvents)));
    for (const char* line : {"Choose Play Mode", "Play Mode, Schedule Button", "Active Tool Schedule, Add Event"}) {
        EXPECT_TRUE(Log().contains(line)) << line;
    }
}

TEST_F(TabRouting, SideButtonsOfferWhatThePanelCanDo) {
    GridProbe& grid = *Panel<GridProbe>(FixtureGrid);
    // The first "<" finds no page before the first, and the second ">" and "+" find nothing
    // further, so page and zoom both end at 1. The button that leads no further is dimmed.
    for (const char* button : {"<", ">", ">", "+", "+", "A"}) Touch(button);
    EXPECT_EQ(std::tuple(grid.page, grid.zoom, grid.isAerial), std::tuple(1, 1, true));
    EXPECT_LT(Button(">")->opacity(), 1);
    EXPECT_LT(Button("?")->opacity(), 1);
    for (const char* button : {"<", "-", "A"}) Touch(button);
    EXPECT_EQ(std::tuple(grid.page, grid.zoom, grid.isAerial), std::tuple(0, 0, false));

    // With shift, ">" steps through the lights and not the pages: the page stays at 0 and one
    // light is selected.
    KeyDown(ConsoleKey::rightShift);
    Touch(">");
    KeyUp(ConsoleKey::rightShift);
    EXPECT_EQ(grid.page, 0);
    EXPECT_EQ(SelectionApi::selectedFixtureCount(), 1);

    Touch("V");
    EXPECT_TRUE(IsOnTop(FilterSelector));
    Screen().fenceAndFilterSelected(0, 2, true);
    EXPECT_EQ(grid.filter, 2);
    EXPECT_FALSE(Button("V")->isDown());
    // The refresh comes first because the button takes its look from the panel's filter then, and
    // not from the last touch.
    const auto isFilterShown = [] { return Refresh(), Button("V")->brushUp().color() == theme().downLook.middle; };
    EXPECT_TRUE(isFilterShown());
    grid.filter = 0;  // as in a show that was opened since
    EXPECT_FALSE(isFilterShown());
}

TEST_F(TabRouting, TheCompactEditionsHaveTheirKeysOnTheScreen) {
    // The flag has to be set before the restart, since the panels and sub-items are built for the
    // edition then.
    editionFlag = true;
    Restart();
    EXPECT_EQ(Panel(RightPlaylist), nullptr);
    EXPECT_EQ(Screen().tabStrip()->tab(3).subItems.size(), 4u);
    // Here the grand master's fader is an ordinary one that the grid receives, so the output stays
    // at full.
    EXPECT_EQ(Receiver([] { MoveFader(ConsoleFader::grandMaster, 10); }), FixtureGrid);
    EXPECT_EQ(OutputApi::grandMasterLevel(), 1);
    Screenshot("compact frame");

    SelectALight();
    for (const Tab tab : {Tab::Control, Tab::Select}) {
        TouchTab(tab);
        ProgrammerApi::setPinned(tab == Tab::Control);
        Refresh();
        EXPECT_EQ(Button("Pin")->isInverted(), tab == Tab::Control);
    }
    const auto drag = [] {
        for (int step = 0; step < 9; ++step) consoleDisplay->turnEncoder(1, 2);
    };
    // Each of the nine steps arrives by itself with its value of 2, neither summed up nor sped up.
    EXPECT_THAT(During(drag), testing::AllOf(testing::SizeIs(9), testing::Each(testing::Field(&Heard::value, 2))));

    Touch("Power");
    EXPECT_TRUE(IsOnTop(PanelId::Setup));
    Screen().closeTopPopup();
    // The shift on the screen stays down after the touch, which is why the next button opens Power
    // where it opened Setup before. Locking the console lets it go.
    Touch("SHIFT");
    Touch("Power");
    EXPECT_TRUE(IsOnTop(Power));
    EXPECT_TRUE(consoleDisplay->shiftState());
    Screen().displayLockPanel();
    EXPECT_FALSE(consoleDisplay->shiftState());
}

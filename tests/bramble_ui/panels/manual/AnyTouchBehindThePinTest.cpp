/*
 * Runs a random walk of touches, drags and encoder turns while the programmer is pinned or in
 * Blind, and compares the stage with a remembered state after each step. A show of cues, a memory
 * and loose programmer values is made first, so that there is something to disturb. Only the step
 * that runs playlists and memories renews the remembered state; a change after another step is a
 * failure. When the pin is lifted at the end, the stage must match the levels read from the grid
 * beforehand.
 */
#include <random>

#include "bramble_ui/facade/CueApi.h"
#include "bramble_ui/facade/EffectApi.h"
#include "bramble_ui/facade/FixtureApi.h"
#include "bramble_ui/facade/MemoryApi.h"
#include "bramble_ui/panels/ProgrammingScreen.h"

// Whatever is touched on Select and Control behind the pin or in Blind leaves the stage alone, while playlists and
// memories go on; and the pin brings on stage what the grid has shown. TESSARY_SEEDS names another number of seeds.

namespace {
constexpr int lightCount = 12, moverCount = 4;

struct AnyTouchBehindThePin : ProgrammingScreen, testing::WithParamInterface<unsigned> {
    // Gives a number from 0 to count - 1; count must be above 0, since it is the divisor.
    int Any(qsizetype count) { return static_cast<int>(random_() % static_cast<unsigned>(count)); }

    // Returns 28 values in a fixed order, 12 intensities and then four attributes for each of 4
    // movers, so two results can be compared as a whole. Fixture numbers start at 1 here, whereas
    // the grid and the selection count from 0.
    std::vector<int> OnStage(std::chrono::milliseconds time = 0ms) {
        Wait(time);
        std::vector<int> stage;
        for (int light = 1; light <= lightCount; ++light) stage.push_back(Value(light));
        for (int light = 1; light <= moverCount; ++light) {
            for (const std::uint32_t id : {panId, tiltId, goboWheelId, colorWheelId}) stage.push_back(Value(light, id));
        }
        return stage;
    }
    static std::vector<int> InGrid() {
        QList<int> lights(lightCount);
        std::iota(lights.begin(), lights.end(), 0);
        std::vector<int> levels;
        for (const FixtureCellData& cell : FixtureApi::fixtureCells(lights)) levels.push_back(cell.percent);
        return levels;
    }

    void MakeShow() {
        // Places the movers 40 addresses apart, at 141, 181, 221 and 261.
        Run("for n = 1, 4 do KX.SetFixtureType(n, 'Generic', 'Moving Spot', '16 bit') KX.PatchFixture(n, 101 + n * 40) "
            "end");
        Wait(0ms);
        const auto light = [this] {
            for (int i = 0; i < 4; ++i) {
                Light(Any(lightCount), Any(11) * 10);
                // Goes to the light that Light() has just selected. Lights without pan and tilt
                // can be drawn too.
                ProgrammerApi::setSelectedPosition(Any(4) * 30, Any(3) * 20);
            }
        };
        // Makes two cues in the first playlist and one in the second. Releasing after each keeps
        // the values of one cue out of the next.
        for (const int playlist : {0, 0, 1}) {
            light();
            CueApi::addCueToPlaylist(playlist, -1, false, {}, "Cue");
            ReleaseAll();
        }
        light();
        MemoryApi::recordMemoryLook(0, 0, false);
        ReleaseAll();
        PlaylistApi::playlistGo(0);
        // These values stay in the programmer, so the walk starts with something live on stage
        // besides the running cue.
        light();
        Wait(6s);
    }
    /// What plays on behind the operator's back.
    void Play() {
        const int playlist = Any(2);
        if (Any(2) == 0) PlaylistApi::setPlaylistMaster(playlist, 50000 + Any(2) * 50000, 0);
        Any(2) == 0 ? PlaylistApi::playlistGo(playlist) : MemoryApi::setMemoryLevel(0, 0, Any(3) * 50000, 0);
        // The change is meant to reach the stage, so the state after 8 s, with the fades over,
        // becomes the new one to compare with.
        stage_ = OnStage(8s);
    }
    void TouchControl() {
        TouchTab(Tab::Control);
        // The tab may not open in the current state; then there is no strip to work on and the
        // step ends without a touch.
        if (Screen().currentTab() != Tab::Control) return;
        TouchSubItem(QStringList{"Intensity", "Color", "Position", "Shape"}[Any(4)]);
        const QStringList tools{"Wheels", "Libraries", "IRGB", "Picker", "Joystick", "Bullseye", "Effects"};
        const ToolStrip* const strip = Screen().toolStrips()->currentToolStrip();
        // Walks over a copy, because touching a tool can change the strip's own list during the
        // loop.
        for (const ToolStripTool& tool : ToolStrip::Tools(strip->mainTools())) {
            if (tools.contains(tool.label) && Any(2) == 0) TouchTool(tool.label);
        }
        for (int touch = 0; touch < 3; ++touch) TouchAt(QPointF(55 + Any(690), 20 + Any(310)));
    }
    void Act() {
        const std::function<void()> deeds[] = {
            [&] { Play(); },
            [&] { TouchTab(Tab::Select); },
            [&] { TouchAt(QPointF(55 + Any(650), 20 + Any(80))); },
            [&] { TouchAt(QPointF(55 + Any(650), 20 + Any(80))); },
            [&] { TouchAt(QPointF(725, Any(2) == 0 ? 45 : 313)); },  // FULL and OUT, or whatever stands there
            [&] { TouchControl(); },
            [&] { Turn(Any(consoleEncoderCount), Any(41) - 20); },
            [&] { Drag(QPointF(55 + Any(690), 20 + Any(310)), QPointF(55 + Any(690), 20 + Any(310))); },
        };
        const int deed = Any(std::ssize(deeds));
        deeds[deed]();
        // Records the number of each deed, so that a failure message shows the whole way that led
        // to it.
        done_ += QString(" %1").arg(deed);
        while (Screen().topPopup() != nullptr) Screen().closeTopPopup();
        // Highlight is meant to show on stage, so it goes off before the comparison.
        ProgrammerApi::setHighlight(false, false);
    }

    // Seeded from the test parameter, so a failing walk can be run again by its seed.
    std::mt19937 random_{GetParam()};
    std::vector<int> stage_;
    QString done_;
};

TEST_P(AnyTouchBehindThePin, ChangesWhatWillComeAndNotTheStage) {
    MakeShow();
    // About one seed in three runs in Blind, the others behind the pin.
    const bool isBlind = Any(3) == 0;
    TouchTab(Tab::Select);
    isBlind ? ProgrammerApi::editCueInBlind(0, Any(2)) : Press(ConsoleKey::hold);
    ASSERT_TRUE(isBlind ? ProgrammerApi::isBlindMode() : ProgrammerApi::isPinned());
    stage_ = OnStage(1s);
    for (int touch = 0; touch < 40; ++touch) {
        Act();
        ASSERT_EQ(OnStage(1s), stage_) << done_.toStdString() << (isBlind ? " in Blind" : " behind the pin");
    }
    QStringList effects;
    QList<int> handles;
    EffectApi::runningEffects(Family::intensity, effects, handles);
    if (isBlind || !effects.isEmpty()) return;  // the levels that come would be on the move
    // Read before the pin is lifted, as this is the promise that the stage is then held to.
    const std::vector<int> shown = InGrid();
    ProgrammerApi::setPinned(false);
    const std::vector<int> stage = OnStage(10s);
    for (int light = 0; light < lightCount; ++light) {
        // Stage values are thousandths of a percent and the grid shows whole percents, hence the
        // division and the tolerance of 1.
        EXPECT_NEAR(shown[light], stage[light] / 1000.0, 1) << "light " << light + 1 << " after" << done_.toStdString();
    }
}
// The upper end is exclusive: unset or below 5 gives seeds 1 to 5, and 20 gives 1 to 20.
INSTANTIATE_TEST_SUITE_P(Seeds, AnyTouchBehindThePin,
                         testing::Range(1U, 1U + std::max(qEnvironmentVariableIntValue("TESSARY_SEEDS"), 5)));
}  // namespace

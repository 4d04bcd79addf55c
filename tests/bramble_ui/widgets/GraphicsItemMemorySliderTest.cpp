/*
 * Shows a slider a fader position and a light's level, touches it and listens for what it reports.
 * A finger changes the level by the distance it goes, not to the place where it is. During a hold
 * it moves just the handle, and the end of the hold reports where that was left, unless nothing is
 * to be changed.
 */
#include "TouchedScene.h"
#include "bramble_ui/widgets/GraphicsItemMemorySlider.h"

namespace {
/// Its track is 100 high, from y 25.
class GraphicsItemMemorySliderTest : public TouchedScene {
  protected:
    GraphicsItemMemorySliderTest() {
        slider->setSliderId(4);
        slider->showState(0, 0.5, false, true);
        note(slider, &GraphicsItemMemorySlider::sliderValue, "level");
        note(slider, &GraphicsItemMemorySlider::holdReleased, "released");
        note(slider, &GraphicsItemMemorySlider::deletePressed, "delete");
        note(slider, &GraphicsItemMemorySlider::itemDropReceived, "drop");
    }

    GraphicsItemMemorySlider* slider = new GraphicsItemMemorySlider({0, 0, 36, 148}, screen);
};

TEST_F(GraphicsItemMemorySliderTest, ATouchSelectsAndOnlyADragMovesTheLightFromWhereItWas) {
    note(slider, &GraphicsItemMemorySlider::buttonPress, "press");
    drag({18, 120}, {19, 118});
    EXPECT_EQ(heard(), "press 4");
    press({18, 120});
    moveTo({18, 100});
    // From 120 to 100 the finger has gone 20 of the track's 100, so 0.5 becomes 0.7, and a level
    // shown meanwhile must not pull it back.
    slider->showState(0, 0.55, false, true);  // the engine's fade lags behind the finger
    EXPECT_DOUBLE_EQ(slider->level(), 0.7);
    moveTo({60, -300});
    release();
    EXPECT_EQ(heard(), "press 4, level 4 0.7, level 4 1");
}

TEST_F(GraphicsItemMemorySliderTest, CarryingAMemoryAwayLeavesItsLevelAlone) {
    slider->setText(false, "Wash");
    slider->setDragKind("memory");
    slider->setPage(3);
    slider->setMemory(12);
    EXPECT_EQ(slider->dragText(), "memory:Wash:3:12");
    press({18, 80});
    moveTo({200, 120});
    EXPECT_EQ(scene.mouseGrabberItem(), nullptr) << "no release will come";
    EXPECT_EQ(heard(), "");
    press({30, 10});
    // 12 across and 5 down look like carrying, but this touch began above the handle, so it stays
    // a level drag and ends at the bottom.
    moveTo({42, 15});
    moveTo({45, 300});
    release();
    EXPECT_EQ(heard(), "level 4 0") << "pulled down by a hasty finger that began above the handle";
}

TEST_F(GraphicsItemMemorySliderTest, OnHoldTheHandlePresetsWhatComesNext) {
    // The holds follow each other on one slider, so each starts from the state the last one left.
    // heard() comes after the hold has ended, as that is when a preset is released.
    const auto hold = [&](const std::function<void()>& meanwhile) {
        slider->setHold(true);
        meanwhile();
        slider->setHold(false);
        return heard();
    };
    EXPECT_EQ(hold([&] { slider->showState(0.1, 0.5, false, true); }), "") << "the console's fader set a light";
    EXPECT_EQ(hold([&] { slider->presetTo(0.2); }), "released 4 0.2");
    EXPECT_EQ(hold([&] {
                  slider->presetTo(0.2);
                  slider->presetTo(0.5);
                  slider->showState(0.5, 1, true, true);
              }),
              "")
        << "it was back when a script moved the memory";
    slider->showState(0.1, 0.5, false, true);
    EXPECT_EQ(hold([&] {
                  // 30 of 100 up from 0.5 is 0.8. On hold the drag itself sends no level.
                  drag({18, 100}, {18, 70});
                  slider->showState(0.5, 0.5, true, true);
              }),
              "released 4 0.8")
        << "a simulated fader goes to its memory by itself";
    slider->showState(1, 0.4, true, true);
    EXPECT_EQ(hold([] {}), "") << "it is still rising to its fader";
    slider->showState(0.004, 0, true, true);
    EXPECT_EQ(hold([] {}), "") << "a real fader seldom rests at zero";
}

TEST_F(GraphicsItemMemorySliderTest, TheHandlePicksTheLevelUpByCrossingIt) {
    slider->setHandlePosition(0.4);
    EXPECT_FALSE(slider->isPickedUp());
    // The way from 0.4 to 0.6 passes the level of 0.5. A level that then goes to 0.1 leaves the
    // handle behind.
    slider->setHandlePosition(0.6);
    EXPECT_TRUE(slider->isPickedUp());
    slider->setLevel(0.1);
    EXPECT_FALSE(slider->isPickedUp());
}

TEST_F(GraphicsItemMemorySliderTest, AMemoryIsDeletedInTwoTouchesAndOnlyAnEmptySliderTakesADrop) {
    slider->setEditMode(true);
    drop({18, 80}, "cue");
    tap({18, 78});
    EXPECT_EQ(heard(), "");
    // This upper touch is what makes the next one delete; the same lower tap did nothing before.
    tap({18, 40});
    tap({18, 78});
    slider->setAssigned(false);
    drag({18, 120}, {18, 60});
    drop({18, 80}, "cue");
    EXPECT_EQ(heard(), "delete 4, drop 4 cue");
}
}  // namespace

/*
 * Sets an editor to a date, time or weekday number, works it by encoder, key and touch, and reads
 * the result back. An encoder steps a field of the active page, so the same encoder number changes
 * the month first and the minutes later.
 */
#include "TouchedScene.h"
#include "bramble_ui/widgets/GraphicsItemDateTimeEditor.h"

namespace {
class GraphicsItemDateTimeEditorTest : public TouchedScene {
  protected:
    GraphicsItemDateTimeEditor* editor = new GraphicsItemDateTimeEditor({0, 0, 740, 440}, screen);
};

TEST_F(GraphicsItemDateTimeEditorTest, TheEncodersStepTheActivePageAndNeverMakeAnImpossibleDate) {
    editor->setDateTime({QDate(2024, 1, 31), QTime(9, 5, 3)});
    EXPECT_EQ(editor->usedEncoderMask(), 0b1110);
    editor->encoderTick(1, 1);
    EXPECT_EQ(editor->date(), QDate(2024, 2, 29));
    editor->encoderTick(3, -500);
    EXPECT_EQ(editor->date(), QDate(1970, 2, 28));

    note(editor, &GraphicsItemDateTimeEditor::encoderEvent, "turn");
    tap({370, 165});  // on the minutes' spinner, but the page is not active yet
    tap({370, 165});
    tap({370, 275});
    EXPECT_EQ(heard(), "turn 1 1, turn 1 -1");
    EXPECT_EQ(editor->usedEncoderMask(), 0b0111);
    editor->encoderTick(1, 99);
    // Encoder 3 has no field in the 24-hour clock, so this tick changes nothing; in twelve-hour
    // mode it switches to pm.
    editor->encoderTick(3, 1);
    EXPECT_EQ(editor->timeText(), "09:59:03");
    editor->setTwelveHourMode(true);
    editor->encoderTick(3, 1);
    EXPECT_EQ(editor->timeText(), "09:59:03 pm");
}

TEST_F(GraphicsItemDateTimeEditorTest, ATimecodeHasFramesAndKeysThatZeroItsFields) {
    editor->setDateEnabled(false);
    editor->setTime(QTime(1, 2, 3));
    editor->buttonDown(0x1000);
    EXPECT_EQ(editor->time(), QTime(1, 2, 3));
    editor->setTimecode(QTime(1, 2, 3, 500), 30);
    editor->buttonDown(0x1001);
    EXPECT_EQ(editor->timeText(), "01:00:03.15");
    // 500 ms are frame 15 of 30. A frame counts 1000 / 30 = 33 whole ms, so reading back gives 15
    // * 33 = 495.
    EXPECT_EQ(editor->time(), QTime(1, 0, 3, 495));
    editor->setTimecode(QTime(0, 0), 25);
    editor->encoderTick(3, 99);
    EXPECT_TRUE(editor->time().isValid());
}

TEST_F(GraphicsItemDateTimeEditorTest, WeekdaysRunFromSundayToTheVeryEdge) {
    editor->setDateEnabled(false);
    editor->setTimeEnabled(false);
    editor->setNumber(0b0000011);
    for (const qreal x : {1, 150, 739}) tap({x, 439});
    // Columns start with Sunday but bits with Monday: the taps set bit 6, clear bit 0 and set bit
    // 5.
    EXPECT_EQ(editor->number(), 0b1100010);
    editor->setNumberEnabled(false);
    tap({1, 1});
    EXPECT_EQ(editor->number(), 0b1100010);
}
}  // namespace

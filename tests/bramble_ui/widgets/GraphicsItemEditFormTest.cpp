/*
 * Checks how one row shows and steps its value, then how a form passes touches, wheel turns and
 * encoder ticks to its rows. encoderWheel() changes a row and reports it as edited, while a touch
 * or wheel turn on a row asks by signal for its encoder to be turned. Popups are asked for by
 * signal too, with the id, label and value they need.
 */
#include "TouchedScene.h"
#include "bramble_ui/widgets/GraphicsItemEditForm.h"

namespace {
using Format = PanelFieldDataFormat;
using Display = PropertyDisplayMode;
const QDate day(2024, 1, 31);

TEST(EditablePropertyTest, ValueTexts) {
    // A mask has eight letters whatever the length, but an empty value stays empty. A matching
    // choice goes before options and time format, and an index past the options shows as the
    // number. 65 has bits 6 and 0, Sunday and Monday. 3725.5 s are 1 h, 2 min and 5.5 s; 500 ms
    // are frame 15 of 30.
    const std::pair<EditableProperty, const char*> cases[] = {
        {{.value = "secret", .displayMode = Display::Masked}, "XXXXXXXX"},
        {{.value = "", .displayMode = Display::Masked}, ""},
        {{.value = 1, .options = {"Off", "On"}}, "On"},
        {{.value = 2, .options = {"Off", "On"}}, "2"},
        {{.value = 0, .options = {"Off"}, .choices = {{0, "None"}}}, "None"},
        {{.value = -1.0, .timeFormat = true, .choices = {{-1, "Base"}}}, "Base"},
        {{.value = 65, .displayMode = Display::Weekdays}, "Su Mo "},
        {{.value = 5.5, .timeFormat = true}, "5.5 s"},
        {{.value = 65.0, .timeFormat = true}, "1:05"},
        {{.value = 600.0, .timeFormat = true}, "10:00"},
        {{.value = 3725.5, .timeFormat = true}, "1:02:05.5"},
        {{.value = -113.51234}, "-113.512"},
        {{.value = day}, "2024-01-31"},
        {{.value = QDateTime(day, QTime(19, 5))}, "Wed Jan 31 19:05:00 2024"},
        {{.value = QTime(1, 2, 3, 500), .smpte = true}, "1:02:03.15"},
    };
    for (const auto& [row, text] : cases) EXPECT_EQ(row.valueText(), text);
    EXPECT_EQ(EditableProperty{.value = QTime(19, 5)}.valueText(true), "7:05:00 pm");
}

TEST(EditablePropertyTest, Steps) {
    struct Case {
        EditableProperty row;
        int ticks;
        bool fine;
        QVariant expected;
    };
    // Here a coarse tick is worth 1 or a minute, a fine one 0.1, a frame or a month, depending on
    // the type. A choice below zero is a step of its own: from -1 a fine tick leads to 0, not
    // -0.9, and from 0.5 a coarse tick down stops at 0 before another reaches -1. Times pass
    // midnight, numbers stop at their limits, weekdays and texts stay as they are.
    Case cases[] = {
        {{.value = 3.0}, 2, false, 5.0},
        {{.value = 0.3}, -3, true, 0.0},
        {{.value = 0.5, .minimum = 0.0}, -1, false, 0.0},
        {{.value = -1.0, .minimum = -1.0, .choices = {{-1.0, "---"}}}, 1, true, 0.0},
        {{.value = 0.5, .minimum = -1.0, .choices = {{-1.0, "---"}}}, -1, false, 0.0},
        {{.value = 0.0, .minimum = -1.0, .choices = {{-1.0, "---"}}}, -1, true, -1.0},
        {{.value = 9, .maximum = 10}, 5, true, 10},
        {{.value = 10, .maximum = 10}, 1, false, 10},
        {{.value = 3, .displayMode = Display::Weekdays}, 1, false, 3},
        {{.value = "text"}, 1, false, "text"},
        {{.value = QTime(23, 59)}, 2, false, QTime(0, 1)},
        {{.value = QTime(1, 0), .smpte = true}, 2, true, QTime(1, 0, 0, 66)},
        {{.value = day}, 1, true, QDate(2024, 2, 29)},
        {{.value = QDateTime(day, QTime(1, 0))}, -1, false, QDateTime(day, QTime(0, 59))},
    };
    for (auto& [row, ticks, fine, expected] : cases) {
        const QVariant before = row.value;
        row.encoder = 2;
        EXPECT_FALSE(row.encoderTick(1, ticks, fine));
        row.encoderTick(2, ticks, fine);
        EXPECT_EQ(row.value.toString(), expected.toString());
        // QVariant compares numbers across types, so the type is checked by itself: an int must
        // not turn into a double.
        EXPECT_EQ(row.value.typeId(), before.typeId());
        EXPECT_EQ(row.edited, before != expected) << expected.toString().toStdString();
    }
}

class GraphicsItemEditFormTest : public TouchedScene {
  protected:
    GraphicsItemEditFormTest() {
        note(form, &GraphicsItemEditForm::wheelEncoder, "turn");
        note(form, &GraphicsItemEditForm::propertyEdited, "edited");
        note(form, &GraphicsItemEditForm::showQWERTY, "keyboard");
        note(form, &GraphicsItemEditForm::showNumericKeypad, "keypad");
        note(form, &GraphicsItemEditForm::showDateTimeEditor, "clock");
    }
    // share runs from 0 at the row's left edge to 1 at its right. The tests find minus at 0.1,
    // plus at 0.7 and the entry button at 0.98.
    QPointF inRow(int id, qreal share) const {
        const QRectF row = form->propertyRect(id);
        return {row.left() + share * row.width(), row.center().y()};
    }

    GraphicsItemEditForm* form = new GraphicsItemEditForm({0, 0, 600, 400}, screen);
};

TEST_F(GraphicsItemEditFormTest, ARefreshLeavesTheOperatorsEditUntilItIsApplied) {
    form->addProperty({.id = 1, .value = 5, .encoder = 0});
    form->addProperty({.id = 1, .value = 5, .encoder = 0}, 1);
    form->addProperty({.id = "1", .value = 0, .encoder = 0, .enabled = false});
    form->encoderWheel(0, 2, false);
    EXPECT_EQ(heard(), "edited 1 7");
    form->setPropertyValue(1, 50);
    // The edited 7 withstands the refresh, but the row of the same id in the second column takes
    // the 50, as the last line shows once the first row is gone.
    EXPECT_EQ(form->propertyValue(1), 7);
    EXPECT_EQ(form->propertyValue("1"), 0) << "a text is another id than a number";
    form->clearEditedFlags();
    form->setPropertyValue(1, 50);
    form->setPropertyRange(1, 0, 10, 0);
    EXPECT_EQ(form->propertyValue(1), 10);
    form->removeProperty(1, 0);
    EXPECT_EQ(form->propertyValue(1), 50);
}

TEST_F(GraphicsItemEditFormTest, ASlotMayRebuildTheForm) {
    for (const int id : {1, 2}) form->addProperty({.id = id, .value = 0, .encoder = 0});
    // The slot runs inside encoderWheel(), while the form is at work on its rows. Both rows have
    // encoder 0, so the form must not go on to the second after the first has reported.
    QObject::connect(form, &GraphicsItemEditForm::propertyEdited, form, [this] { form->clearProperties(); });
    form->encoderWheel(0, 1, false);
    form->encoderWheel(0, 1, false);
    form->openEditorForEncoder(0);
    tap({100, 50});
    EXPECT_EQ(form->usedEncoderMask(), 0);
    EXPECT_FALSE(form->propertyForEncoder(0).isValid());
}

TEST_F(GraphicsItemEditFormTest, ColumnsTurnByTouchAndGoWithTheirLastRow) {
    form->addProperty({.id = 1, .encoder = 0}, 0);
    form->addProperty({.id = 2, .encoder = 2}, 1);
    form->addProperty({.id = 3}, 1);
    form->setColumnTitle(1, "Second");
    // The second tap finds the last column already reached and stays there, as the mask with
    // encoder 2 shows.
    tap({560, 370});
    tap({560, 370});
    EXPECT_EQ(form->usedEncoderMask(), 0b100);
    form->setLocked(true);
    EXPECT_EQ(form->usedEncoderMask(), 0);
    tap({30, 370});
    EXPECT_EQ(form->currentColumn(), 0);
    form->selectColumn(9);
    // Row 1 is alone in its column, so the column goes too and the second one moves down to its
    // index.
    form->removeProperty(1);
    EXPECT_EQ(form->columnTitle(form->currentColumn()), "Second");
    EXPECT_EQ(form->propertyIds(), QList<int>({2, 3}));
}

TEST_F(GraphicsItemEditFormTest, RowsFillTheirSectionsInReadingOrder) {
    form->setSubColumns(2);
    form->addProperty({.id = 9, .section = "Last", .sectionOrder = 5});
    for (int id = 0; id < 6; ++id) form->addProperty({.id = id, .enabled = id != 1});
    const auto at = [&](int id) { return form->propertyRect(id); };
    // A disabled row takes no place, so the pairs are 0 and 2, 3 and 4, then 5 alone. Row 9 was
    // added first but comes last by its section's order.
    EXPECT_TRUE(at(1).isEmpty());
    EXPECT_EQ(at(2).topLeft(), at(0).topRight());
    EXPECT_EQ(at(3).topLeft(), at(0).bottomLeft());
    EXPECT_EQ(at(5).topLeft(), at(3).bottomLeft());
    EXPECT_GT(at(9).top(), at(5).bottom());
}

TEST_F(GraphicsItemEditFormTest, TouchAndWheelAskForTheRowsEncoder) {
    form->addProperty({.id = 1, .value = 0, .encoder = 3});
    for (const qreal share : {0.1, 0.7, 0.98}) tap(inRow(1, share));
    // No edited is heard, since the form asks for the turn and leaves the value alone. Without an
    // entry button the third tap stays silent.
    EXPECT_EQ(heard(), "turn 3 -1, turn 3 1");
    for (const int delta : {120, 120, 240, -120, -120, -120}) turnWheel(inRow(1, 0.5), delta);
    EXPECT_EQ(heard(), "turn 3 1, turn 3 2, turn 3 -1");
    form->setLocked(true);
    tap(inRow(1, 0.1));
    turnWheel(inRow(1, 0.5), 600);
    EXPECT_EQ(heard(), "");
}

TEST_F(GraphicsItemEditFormTest, AnyTouchOnATextAsksForTheKeyboard) {
    form->addProperty({.id = 1, .label = "L", .value = "a", .entryButton = true});
    for (const qreal share : {0.02, 0.5, 0.98}) {
        tap(inRow(1, share));
        EXPECT_EQ(heard(), "keyboard 1 L a 1") << share;
    }
}

TEST_F(GraphicsItemEditFormTest, WhichPopupTheButtonAndTheEncodersKeyAskFor) {
    const std::tuple<EditableProperty, const char*, const char*> cases[] = {
        {{.value = "a"}, "keyboard 1 L a 1", "keyboard 1 L a 1"},
        {{.value = "1.2", .format = Format::IpAddress, .numericEntry = true},
         "keypad 1 L 1.2 105",
         "keypad 1 L 1.2 105"},
        {{.value = 2.5, .format = Format::Seconds}, "keypad 1 L 2.5 101", "keypad 1 L 2.5 101"},
        {{.value = 4, .format = Format::OneTo200}, "keypad 1 L 4 113", "keypad 1 L 4 113"},
        {{.value = 4, .format = Format::MidiBytes}, "", "keypad 1 L 4 111"},
        {{.value = 127, .format = Format::DateTime, .displayMode = Display::Weekdays}, "clock 1 L 127 false", ""},
        {{.value = QTime(1, 2), .format = Format::DateTime, .smpte = true},
         "clock 1 L 01:02:00.000 true",
         "clock 1 L 01:02:00.000 true"},
    };
    // Each row is a copy, so that it can be completed although the table is const. The last part
    // of a keyboard or keypad request is the row's format as a number; that of a clock request is
    // its smpte flag.
    for (auto [row, byButton, byKey] : cases) {
        row.id = 1;
        row.label = "L";
        row.encoder = 0;
        row.entryButton = true;
        form->clearProperties();
        form->addProperty(row);
        tap(inRow(1, 0.98));
        EXPECT_EQ(heard(), byButton);
        form->openEditorForEncoder(0);
        EXPECT_EQ(heard(), byKey);
    }
}
}  // namespace

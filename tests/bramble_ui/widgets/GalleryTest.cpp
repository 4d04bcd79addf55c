// Every widget in its states, with texts that are too long. With TESSARY_SCREENSHOTS set to a folder, each page is
// also saved there, to be looked at; LANGUAGE=it and QT_SCALE_FACTOR=2 show it as others see it.
#include <QStyleOptionGraphicsItem>
#include <QTranslator>

#include "TouchedScene.h"
#include "bramble_ui/widgets/GraphicsItemColorControl.h"
#include "bramble_ui/widgets/GraphicsItemDateTimeEditor.h"
#include "bramble_ui/widgets/GraphicsItemEditForm.h"
#include "bramble_ui/widgets/GraphicsItemEncoderBubble.h"
#include "bramble_ui/widgets/GraphicsItemFixtureState.h"
#include "bramble_ui/widgets/GraphicsItemHardwareTest.h"
#include "bramble_ui/widgets/GraphicsItemIconButton.h"
#include "bramble_ui/widgets/GraphicsItemLibraryTool.h"
#include "bramble_ui/widgets/GraphicsItemLineEdit.h"
#include "bramble_ui/widgets/GraphicsItemList.h"
#include "bramble_ui/widgets/GraphicsItemMemorySlider.h"
#include "bramble_ui/widgets/GraphicsItemOutput.h"
#include "bramble_ui/widgets/GraphicsItemPlaylist.h"
#include "bramble_ui/widgets/GraphicsItemPositionControl.h"
#include "bramble_ui/widgets/GraphicsItemShapeControl.h"
#include "bramble_ui/widgets/GraphicsItem_IRGB.h"
#include "bramble_ui/widgets/GridCellLayout.h"
#include "bramble_ui/widgets/Resources.h"
#include "bramble_ui/widgets/UiTheme.h"

namespace {
// Far wider than most places it is put in, so it shows how a widget shortens or wraps its text.
const QString longName = "Tramonto sul fondale, seconda parte blu";

QPixmap icon(const QString& name) { return ui::icon(":/images/icons/" + name + ".png"); }

// The tests below mostly just lay out a page and hold no expectations of their own. The check is
// in TearDown, which runs while the widgets still exist and goes through the whole scene, so a new
// page is covered as soon as its items are on the screen.
class GalleryTest : public TouchedScene {
  protected:
    GalleryTest() {
        // Installed in the constructor, before a test builds widgets, because texts are translated
        // as they are made. The application doesn't own the translator: it has to stay a member
        // and leaves the application when it is destroyed. Without a file for the locale the texts
        // stay as written in the code.
        if (translator.load(QLocale(), "tessary", "_", ":/languages")) QCoreApplication::installTranslator(&translator);
    }

    QTranslator translator;

    /// The view repaints only an item's own rectangle: what it drew outside would stay there as dirt.
    void TearDown() override {
        if (const QString shots = qEnvironmentVariable("TESSARY_SCREENSHOTS"); !shots.isEmpty()) {
            // Lets delayed work and animations run before the picture is taken. The test's name
            // becomes the file name, so pages don't overwrite each other.
            QTest::qWait(600);
            view.grab().save(shots + '/' + testing::UnitTest::GetInstance()->current_test_info()->name() + ".png");
        }
        // Free space around the item in which stray drawing can be caught; what lands further out
        // than this falls off the picture and goes unnoticed.
        constexpr int border = 30;
        for (QGraphicsItem* item : scene.items()) {
            // The item's own rectangle in picture coordinates, rounded outwards so that a partly
            // covered edge pixel still counts as its own. A rectangle of 70 by 76 at 0, 0 gets a
            // picture of 130 by 136, with its own part starting at 30, 30.
            const QRect own = item->boundingRect().translated(border, border).toAlignedRect();
            QImage picture(own.size() + QSize(2 * border, 2 * border), QImage::Format_ARGB32_Premultiplied);
            picture.fill(Qt::transparent);
            const QImage blank = picture.copy();
            QPainter painter(&picture);
            painter.translate(border, border);
            const QStyleOptionGraphicsItem option;
            // Calls the item's paint directly, which draws neither its children nor its
            // neighbours. Those have their own turn in the loop, so a stain is blamed on the item
            // that made it.
            item->paint(&painter, &option, nullptr);
            // The rectangle is already in picture coordinates; with the shift still in force it
            // would be cleared 30 pixels too far right and down.
            painter.resetTransform();
            // In this mode filling makes pixels transparent whatever the colour, so the black is
            // not drawn. With the item's own area wiped, a difference from the blank picture can
            // only come from outside it.
            painter.setCompositionMode(QPainter::CompositionMode_Clear);
            painter.fillRect(own, Qt::black);
            EXPECT_TRUE(picture == blank) << typeid(*item).name() << " at " << item->x() << ", " << item->y();
        }
    }

    // Places four bubbles 200 pixels apart, one for each knob, with the states spread among them:
    // long texts on 2, a corner icon on 3, the left side for 0 and 1.
    void addBubbles(qreal y, QSizeF size) {
        for (int knob = 0; knob < 4; ++knob) {
            auto* bubble =
                new GraphicsItemEncoderBubble({QPointF(knob * 200, y), size}, screen, knob == 2 ? longName : "75%");
            bubble->setKnobNumber(knob);
            bubble->setLabel(knob == 2 ? longName : "Intensity");
            bubble->setUpperText("Fade 3");
            bubble->setLowerText("Cue 12");
            bubble->setKnobLeft(knob < 2);
            // Knob 1 is shown pressed except in the compact edition, so the edition flag has to be
            // set before this is called.
            bubble->setDown(knob == 1 && !editionFlag);
            if (knob == 3) bubble->setCornerIcon(icon("numpad"));
        }
    }

    // Builds one form with the kinds of property side by side: plain text, times, a time of day
    // and a choice with a colour. It is returned so that the caller can lock it, show its section
    // headers or pick a column.
    GraphicsItemEditForm* addForm(const QRectF& rect) {
        auto* form = new GraphicsItemEditForm(rect, screen);
        form->addProperty({.id = 1, .label = "Name", .value = longName, .entryButton = true});
        const auto addTime = [form](int id, const QString& label, const QVariant& value, int encoder) {
            form->addProperty({.id = id,
                               .section = "Time",
                               .sectionOrder = 1,
                               .label = label,
                               .value = value,
                               .encoder = encoder,
                               .entryButton = true,
                               .timeFormat = true});
        };
        addTime(2, "Fade", 65.5, 0);
        addTime(3, longName, 3.0, 1);
        addTime(4, "Start", QTime(19, 30), 5);
        form->addProperty({.id = 5,
                           .section = "Light",
                           .sectionOrder = 4,
                           .label = "Gel",
                           .value = 1,
                           .encoder = 3,
                           .options = {"None", "Deep Amber"},
                           .colorShown = true,
                           .color = QColor(255, 120, 0)});
        form->addProperty({.id = 6, .label = "Other", .value = 1}, 2);
        for (int column = 0; column < 3; ++column) form->setColumnTitle(column, QString("Column %1").arg(column + 1));
        // Both values are the ones given above; what these two calls change is the state passed
        // after them.
        form->setPropertyValue(2, 65.5, true);
        form->setPropertyValue(3, 3.0, false, true);
        return form;
    }

    // Lays a row of cells 4 pixels apart. Their states follow from the index and repeat after ten,
    // so a row of ten shows the whole set and a row of five the first half. The layout may be
    // null, as it is for the largest cells.
    void addCells(qreal y, QSizeF size, const GridCellLayout* layout, int count) {
        // The first colour is invalid on purpose: kinds 0 and 5 stand for lights without a colour.
        const std::array<QColor, 5> colors{QColor(), Qt::red, QColor(255, 170, 40), QColor(40, 80, 255), Qt::green};
        for (int index = 0; index < count; ++index) {
            auto* cell = new GraphicsItemFixtureState({QPointF(index * (size.width() + 4), y), size}, screen);
            const int kind = index % 10;
            cell->setLayout(layout);
            // The square makes the numbers grow quickly, from 1 to 2528 in a row of twenty, so one
            // row shows one to four digits. Kinds 1 to 6 go down from 100 to 25 percent. The
            // comparisons used as numbers give 1 or 0: the held families are 15 for kind 1, 1 for
            // kind 2 and 0 for the others.
            cell->setFixture({.fixture = index * index * 7,
                              .number = index * index * 7 + 1,
                              .name = kind % 3 == 1 ? longName : "Dimmer",
                              .selected = kind == 1 || kind == 2,
                              .pinned = kind == 2,
                              .deskLocked = kind == 3,
                              .techLocked = kind == 3,
                              .percent = kind == 0 ? 0 : 115 - 15 * (kind % 7),
                              .source = LevelSource(kind % 7),
                              .color = colors[kind % 5],
                              .position = kind % 2 ? std::optional(QPoint(kind * 40, kind * 15)) : std::nullopt,
                              .wheel = kind == 1 ? "Gobo 3" : "",
                              .heldFamilies = kind == 1 ? 15 : kind == 2,
                              .timedFamilies = kind == 1 ? 2 : 0});
            cell->setMarked(kind == 4);
            // True for kinds 8 and 9, but just 8 is given a list, so 9 shows the addresses with
            // none set.
            cell->setAddressesShown(kind > 7);
            if (kind == 8) cell->setAddressList({1, 513, 1025});
        }
    }

    // Lays a row of sliders 2 pixels apart, with eight states that repeat.
    void addSliders(qreal y, QSizeF size, int count) {
        for (int index = 0; index < count; ++index) {
            auto* slider = new GraphicsItemMemorySlider({QPointF(index * (size.width() + 2), y), size}, screen);
            const int kind = index % 8;
            // Kind 5 reaches 1.0, and the cap holds 6 and 7 there instead of at 1.2 and 1.4.
            const qreal level = std::min(kind * 0.2, 1.0);
            slider->setMemory(index * 5);
            slider->setText(false, kind % 3 == 1 ? longName : "Warm Wash");
            // The first two values are equal except for kind 2, where 0.9 against 0.4 shows them
            // apart.
            slider->showState(kind == 2 ? 0.9 : level, level, kind != 2, kind != 6);
            slider->setHighlighted(kind == 1);
            slider->setHold(kind == 3);
            slider->setTextVisible(kind != 7);
            slider->setEditMode(kind == 4 || kind == 5);
            // Tapped after edit mode is on, so kind 4 shows that mode untouched and kind 5 after a
            // touch.
            if (kind == 5) tap(slider->pos() + QPointF(10, 50));
        }
    }
};

TEST_F(GalleryTest, Buttons) {
    std::vector<GraphicsButton*> buttons;
    // Two rows of eight. The sets of numbers below overlap on purpose, to show states together: 5
    // is pressed and has a picture, 6 is disabled and has one, 13 is pressed and has a check mark.
    for (int index = 0; index < 16; ++index) {
        const QRectF place(index % 8 * 100, index / 8 * 72, 98, 70);
        buttons.push_back(new GraphicsButton(place, screen, index % 4 == 3 ? longName : "Release"));
    }
    for (const int index : {1, 5, 13}) buttons[index]->setDown(true);
    for (const int index : {2, 6}) buttons[index]->setEnabled(false);
    for (const int index : {4, 5, 6}) buttons[index]->setPixmap(icon("ok"));
    for (const int index : {7, 8, 9}) buttons[index]->setCornerIcon(ui::icon(":/images/encoders/button_a.png"));
    for (const int index : {10, 11}) {
        buttons[index]->setTopLeftText("12");
        buttons[index]->setTopRightText(index == 11 ? longName : "Page 2");
        buttons[index]->setBottomCenterText("50%");
    }
    for (const int index : {12, 13}) buttons[index]->setCheckMarkShown(true);
    buttons[14]->setBrushUp(theme().positionDark);

    // Short, long and two-word captions, and an empty one that leaves the icon alone.
    const QStringList captions{"Apply", "Annulla", "Reset On Release", longName, "", "Delete", "Edit", "Impostazioni"};
    for (int index = 0; index < captions.size(); ++index) {
        auto* button =
            new GraphicsItemIconButton({index * 62.0, 148, 60, 60}, screen, captions[index], {}, {}, icon("ok"));
        button->setDown(index == 1);
        button->setEditMode(index == 5 || index == 6);
        // Buttons 5 and 6 are both in edit mode, but the delete sign is on 5 alone, so the two can
        // be compared.
        button->setDeleteShown(index == 5, true);
    }
    (new GraphicsItemDismissButton({520, 158, 40, 40}, 1, screen))->setColor(theme().hintColor);
    auto* plate = new GraphicsItemRect({580, 158, 210, 40}, screen);
    plate->setColor(theme().groupDark);
    (new GraphicsItemText(plate, theme().font18px, longName))->centreInParent();

    addBubbles(212, {198, 120});
    // Three entries in a large font: the first selected throughout, the second too long for its
    // width, the third with its text hidden.
    for (int index = 0; index < 3; ++index) {
        auto* entry = new GraphicsItemLineEdit({index * 266.0, 340, 264, 60}, screen);
        entry->setFont(theme().font70px);
        entry->setClearPixmap(ui::icon(":/images/gray-circle-white-x.png"));
        entry->insert(index == 1 ? longName : "1:30");
        if (index == 0) entry->selectAll();
        if (index == 2) entry->setEchoMode(GraphicsItemLineEdit::EchoMode::Password);
    }
    addBubbles(410, {140, 60});
}

TEST_F(GalleryTest, CompactEdition) {
    // Set before the widgets are made, since addBubbles reads it while building.
    editionFlag = true;
    addBubbles(0, {198, 150});
    addForm({0, 155, 400, 325});
    auto* editor = new GraphicsItemDateTimeEditor({402, 155, 398, 325}, screen);
    // With date and number off, the time is left alone in the narrow space.
    editor->setDateEnabled(false);
    editor->setNumberEnabled(false);
}

TEST_F(GalleryTest, Forms) {
    addForm({0, 0, 398, 480})->setSectionHeadersVisible(true);
    addForm({402, 0, 398, 300})->setLocked(true);
    addForm({402, 304, 398, 176})->selectColumn(1);
}

TEST_F(GalleryTest, WideForm) { addForm({0, 0, 740, 320})->setSectionHeadersVisible(true); }

TEST_F(GalleryTest, DateAndTime) {
    auto* editor = new GraphicsItemDateTimeEditor({0, 40, 740, 440}, screen);
    // Single digits show how minutes and seconds are padded; 19 hours come out as 7 in the
    // twelve-hour mode set next.
    editor->setDateTime({QDate(2026, 9, 30), QTime(19, 5, 3)});
    editor->setTwelveHourMode(true);
    editor->setNumberEnabled(false);
}

TEST_F(GalleryTest, TimecodeAndWeekdays) {
    auto* editor = new GraphicsItemDateTimeEditor({0, 40, 740, 440}, screen);
    // At 30 frames a second, 240 milliseconds are 7.2 frames.
    editor->setTimecode(QTime(1, 2, 3, 240), 30);
    // Seven bits, of which 0, 1, 4 and 6 are set, so set and unset days stand next to each other.
    editor->setNumber(0b1010011);
    editor->setDateEnabled(false);
}

TEST_F(GalleryTest, Lists) {
    std::vector<PlaylistRowData> cues;
    for (int state = 0; state < 9; ++state) {
        // State 7 gets 8 * 1050 = 8400 instead of 8000, a number between whole cues that still
        // sorts before 9000. The share of 12.5 for each state runs from 0 to 100.
        cues.push_back({(state + 1) * (state == 7 ? 1050 : 1000),
                        state == 1 ? longName : QString("Cue %1").arg(state + 1), state, state == 2, state * 12.5,
                        state % 3 * 1.5, state % 4, 4, state % 2 == 1, state == 3});
    }
    auto* playlist = new GraphicsItemPlaylist({0, 0, 398, 350}, screen, true);
    playlist->showPlaylist(0, cues);
    playlist->setAddCueArrowsVisible(true);
    playlist->selectItem(4);
    // Called directly in place of a touch on an arrow, after row 4 has been selected.
    playlist->playlistItemAddAfter(4);
    auto* dense = new GraphicsItemPlaylist({0, 356, 398, 124}, screen, false);
    dense->setRowHeight(30);
    dense->showPlaylist(0, std::span(cues).first(2));
    dense->setEditMode(true);

    // The same rows twice, the lower list in edit mode, so that the two can be compared.
    for (const bool editing : {false, true}) {
        auto* list = new GraphicsItemList({402, editing ? 242.0 : 0.0, 398, 238}, screen);
        list->setItemCount(4);
        list->setItem(0, "House lights", "At sunset, Mo Tu We", "Next today at 7:42:00 pm");
        list->setItem(1, longName, longName, "No events today", 0, true);
        list->setItem(2, "Title alone", {}, {}, 0, false, theme().playbackModeDark, Qt::black);
        list->setItem(3, "Closing", "11:00 pm");
        list->setCurrentItem(0);
        list->setEditMode(editing);
    }
    tap({420, 316});
    // Start and end are the same point at the left edge of the dense playlist, so this is a touch
    // without a way.
    drag({5, 400}, {5, 400});
    // The finger moves 40 pixels up and isn't lifted, so the page is drawn and checked in the
    // middle of the gesture.
    press({720, 420});
    moveTo({720, 380});
}

TEST_F(GalleryTest, FixtureCells) {
    // Ten cells of 70 with gaps of 4 fill 740 pixels, and so do twenty of 33 in the next rows.
    // Size and layout must be chosen together, as addCells doesn't compare them.
    addCells(0, {70, 76}, GridCellLayout::find(4, 10), 10);
    addCells(80, {33, 102}, GridCellLayout::find(3, 20), 20);
    addCells(186, {33, 60}, GridCellLayout::find(5, 20), 20);
    addCells(250, {70, 156}, GridCellLayout::find(2, 10), 10);
    for (int index = 0; index < 8; ++index) {
        auto* cell = new GraphicsItemOutput({index * 92.0, 410, 92, 70}, screen);
        // Output numbers run from 0 to 2940 and levels from 0 to 252, so short and long figures
        // appear in one row.
        cell->setOutputNumber(index * index * 60);
        cell->setFixture(index * 13);
        cell->setAttributeName(index == 2 ? longName : "Intensity");
        cell->setLevel(index * 36);
        cell->setSelected(index == 3);
        cell->setModified(index == 4);
        cell->setFlagged(index == 5);
    }
}

TEST_F(GalleryTest, LargeFixtureCells) {
    addCells(0, {144, 156}, GridCellLayout::find(2, 5), 5);
    addCells(160, {228, 250}, nullptr, 3);
    new GraphicsItemLevelWheel({740, 0, 60, 320}, screen);
}

TEST_F(GalleryTest, MemorySliders) {
    // 21 sliders of 36 with gaps of 2 take 798 pixels, the most that fit on a screen 800 wide.
    addSliders(0, {36, 160}, 21);
    addSliders(170, {98, 300}, 8);
}

TEST_F(GalleryTest, Irgb) {
    auto* sliders = new GraphicsItem_IRGB({0, 0, 740, 320}, screen);
    sliders->setIntensity(0.8);
    sliders->setColor(QColor(255, 120, 0));
    // Not released, so the column is seen as it looks while held.
    press({100, 50});
}

TEST_F(GalleryTest, ColorPicker) {
    (new GraphicsItemColorControl({0, 0, 740, 320}, screen))->setColor(QColor(80, 160, 255));
}

TEST_F(GalleryTest, Position) {
    auto* bullseye = new GraphicsItemPositionControl({0, 0, 740, 238}, screen);
    bullseye->setMode(GraphicsItemPositionControl::Bullseye);
    bullseye->setPosition(120, -45);
    new GraphicsItemPositionControl({0, 242, 740, 238}, screen);
    // Falls in the lower control, 50 pixels right of its centre and 41 above, and is held so that
    // the joystick is shown pushed out.
    press({420, 320});
}

TEST_F(GalleryTest, Shape) {
    auto* shape = new GraphicsItemShapeControl({0, 0, 740, 320}, screen);
    // Two attributes get a level and the last is given none, so the lights lack it; the ones
    // between stay as built.
    for (const int attribute : shape->attributeIds().first(2)) shape->showAttribute(attribute, 0.7);
    shape->showAttribute(shape->attributeIds().last(), std::nullopt);
}

TEST_F(GalleryTest, Library) {
    auto* tool = new GraphicsItemLibraryTool({0, 0, 740, 320}, screen);
    for (const QString& name : QStringList{"Favorites", "Acme", longName, "Generic", "Zenith"})
        tool->addManufacturer(name);
    tool->finishManufacturers();
    for (int type = 0; type < 4; ++type)
        tool->addFixtureType(type == 1 ? longName : "Spot 575", "16 bit", 1 + type * 8, 0, type % 2);
    // Selected once makers and types are in, since both calls go by index. Type 1 is the one with
    // the long name.
    tool->setManufacturer(3);
    tool->setFixture(1);
}

TEST_F(GalleryTest, HardwareTargets) { new GraphicsItemHardwareTest({0, 0, 800, 480}, screen); }

TEST_F(GalleryTest, HardwareBoard) {
    auto* test = new GraphicsItemHardwareTest({0, 0, 800, 480}, screen);
    for (int index = 0; index < 14; ++index) {
        const QString name = index == 13 ? longName : QString("Contact %1").arg(QChar('A' + index));
        // Items are found again by name, so the names have to differ: thirteen letters and the
        // long one. The remainder by 4 deals the states out in turn.
        test->addItem(name);
        test->setItemState(name, GraphicsItemHardwareTest::State(index % 4));
    }
    test->setMode(GraphicsItemHardwareTest::Mode::Board);
    test->setStatusText("Checking the DMX ports");
}
}  // namespace

/*
 * Puts buttons and their relatives into a scene, touches them and compares the signals they send
 * with an expected text. note() files a signal under a short word, and heard() gives the words and
 * arguments since its last call, so each expectation covers just the steps after the previous one.
 * What no signal shows, such as a button being down or the log, is read directly.
 */
#include "TouchedScene.h"
#include "bramble_ui/widgets/GraphicsButton.h"
#include "bramble_ui/widgets/GraphicsItemBubbleHelpOverlay.h"
#include "bramble_ui/widgets/GraphicsItemEncoderBubble.h"
#include "bramble_ui/widgets/GraphicsItemIconButton.h"
#include "bramble_ui/widgets/UiTheme.h"

namespace {
using Mode = GraphicsButton::Mode;

class GraphicsButtonTest : public TouchedScene {
  protected:
    // Steps of 100 for a width of 90 keep buttons of one parent apart. The mode is set before
    // listening starts, so that the setup leaves nothing for heard().
    GraphicsButton* add(const QString& value, Mode mode, QGraphicsItem* parent = nullptr) {
        auto* button = new GraphicsButton({100.0 * count_++, 0, 90, 60}, parent ? parent : screen, {}, value);
        button->setMode(mode);
        listenTo(button);
        return button;
    }
    void listenTo(GraphicsButton* button) {
        note(button, &GraphicsButton::buttonDown, "down");
        note(button, &GraphicsButton::buttonUp, "up");
    }

  private:
    int count_ = 0;
};

TEST_F(GraphicsButtonTest, TwoQuickTapsInEachMode) {
    // The second tap finds the state the first one left: a Toggle that went down comes up, while a
    // Radio is down already and says nothing more.
    const std::pair<Mode, const char*> cases[] = {{Mode::Passive, ""},
                                                  {Mode::Momentary, "down x, up x, down x, up x"},
                                                  {Mode::Toggle, "down x, up x"},
                                                  {Mode::Radio, "down x"}};
    for (const auto& [mode, expected] : cases) {
        tap(add("x", mode));
        quickTap();
        EXPECT_EQ(heard(), expected) << int(mode);
    }
}

TEST_F(GraphicsButtonTest, RadioButtonsReleaseOnlyTheirOwnGroupAndParent) {
    // The last three each differ from b in one thing, group, parent or mode; a shares them all and
    // is the one released.
    auto *a = add("a", Mode::Radio), *b = add("b", Mode::Radio), *otherGroup = add("c", Mode::Radio);
    auto *otherParent = add("d", Mode::Radio, new GraphicsItemRoundedRect({}, screen)),
         *toggle = add("e", Mode::Toggle);
    otherGroup->setGroupName("other");
    for (auto* button : {a, otherGroup, otherParent, toggle}) button->setDown(true, true);
    tap(b);
    EXPECT_EQ(heard(), "up a, down b");
    // A true second argument keeps setDown quiet, also about the b it releases: isDown() shows the
    // change, heard() has nothing.
    a->setDown(true, true);
    EXPECT_FALSE(b->isDown());
    EXPECT_EQ(heard(), "");
}

TEST_F(GraphicsButtonTest, AHeldBumpNeverSticks) {
    const std::function<void(GraphicsButton*)> accidents[] = {
        [](auto* button) { button->hide(); },
        [](auto* button) { button->parentItem()->hide(); },
        [](auto* button) { button->setEnabled(false); },
        [](auto* button) { button->setMode(Mode::Passive); },
    };
    for (const auto& accident : accidents) {
        auto* button = add("x", Mode::Momentary, new GraphicsItemRoundedRect({}, screen));
        press(button->sceneBoundingRect().center());
        accident(button);
        // The up has to come with the accident itself. The release and the tap that follow must
        // add nothing, as the button is hidden, disabled or passive by then.
        EXPECT_EQ(heard(), "down x, up x");
        release();
        tap(button);
        EXPECT_EQ(heard(), "");
    }
}

TEST_F(GraphicsButtonTest, TheLogNamesEveryTouchButThoseOfAPassword) {
    auto *named = add("value", Mode::Momentary), *plain = add("", Mode::Passive), *secret = add("s", Mode::Momentary);
    named->setText("Text");
    tap(named);
    named->setName("Name");
    tap(named);
    tap(plain);
    secret->setLogged(false);
    tap(secret);
    // The log prefers a name to the text and writes ?!? for a button without either or a value.
    // The passive one is logged although it sends no signal.
    for (const char* line : {"TS Button Text down", "TS Button Name down", "TS Button ?!? up"}) {
        EXPECT_TRUE(logText().contains(line)) << line;
    }
    EXPECT_FALSE(logText().contains("TS Button s"));
}

TEST_F(GraphicsButtonTest, AnIconButtonInEditModeEditsOrDeletes) {
    auto* button = new GraphicsItemIconButton({0, 0, 60, 60}, screen, "Gel", 7);
    listenTo(button);
    note(button, &GraphicsItemIconButton::editPressed, "edit");
    note(button, &GraphicsItemIconButton::deletePressed, "delete");
    const QPointF upper(30, 10), lower(30, 50);
    button->setEditMode(true);
    // A lower tap edits; an upper one just brings up Delete, which the next lower tap presses and
    // so uses up. Five taps thus give three signals, and the last leaves Delete up for the check
    // below.
    for (const QPointF place : {lower, upper, lower, lower, upper}) tap(place);
    EXPECT_EQ(heard(), "edit 7, delete 7, edit 7");

    button->setEditMode(false);
    button->setEditMode(true);
    tap(lower);
    EXPECT_EQ(heard(), "edit 7") << "the Delete button of the last edit mode is gone";
    ASSERT_TRUE(QTest::qWaitFor([&] { return button->editTransition() == 1; }));
    button->setEditMode(false);
    ASSERT_TRUE(QTest::qWaitFor([&] { return button->editTransition() == 0; }));
    tap(lower);
    EXPECT_EQ(heard(), "down 7, up 7");
}

TEST_F(GraphicsButtonTest, InTheCompactEditionsABubbleStandsInForItsEncoder) {
    auto* bubble = new GraphicsItemEncoderBubble({0, 0, 200, 150}, screen, {}, "value");
    bubble->setId("id");
    listenTo(bubble);
    note(bubble, &GraphicsItemEncoderBubble::listPressed, "list");
    note(bubble, &GraphicsItemEncoderBubble::homePressed, "home");
    note(bubble, &GraphicsItemEncoderBubble::incrementValue, "+");
    note(bubble, &GraphicsItemEncoderBubble::decrementValue, "-");
    note(bubble, &GraphicsItemEncoderBubble::mouseWheel, "wheel");
    tap({60, 20});
    EXPECT_EQ(heard(), "down value, up value");

    editionFlag = true;
    for (const QPointF place : {QPointF(60, 20), {140, 20}, {100, 75}, {100, 125}}) tap(place);
    EXPECT_EQ(heard(), "home value, list value, + id, - id");
    bubble->setKnobLeft(true);
    tap({60, 20});
    press({20, 100});
    // Two units of height make one step, counted from the press: 1 up gives none, 5 give 2, 6 give
    // 3 and so one more, and the way back takes off all 3.
    for (const qreal y : {99, 95, 94, 100}) moveTo({20, y});
    EXPECT_EQ(heard(), "list value, wheel id 2, wheel id 1, wheel id -3");
}

TEST_F(GraphicsButtonTest, AHelpOverlayLetsTouchAndWheelThrough) {
    auto* button = add("x", Mode::Momentary);
    note(button, &GraphicsButton::mouseWheel, "wheel");
    auto* overlay = new GraphicsItemBubbleHelpOverlay(screen->rect(), {}, screen);
    overlay->addImage(":/no such picture");
    tap(button);
    turnWheel({10, 10}, 120);
    EXPECT_EQ(heard(), "down x, up x, wheel  1");
    overlay->fadeOut();
    EXPECT_TRUE(QTest::qWaitFor([&] { return overlay->opacity() == 0; }));
}

TEST_F(GraphicsButtonTest, AnchoredTextFollowsItsParentAndIsCutToIt) {
    auto* parent = new GraphicsItemRect({0, 0, 200, 100}, screen);
    auto* text = new GraphicsItemText(parent, theme().font18px, "Short");
    const auto place = [&] { return text->mapRectToParent(text->boundingRect()); };
    text->setAnchor({1, 0.5}, Qt::AlignRight | Qt::AlignVCenter, {-10, 0});
    parent->setMargins({15, 0, 30, 0});
    parent->setSize({300, 60});
    // The right margin leaves 300 - 30 = 270, and the offset of -10 brings the edge to 260. The
    // anchor was set before the margins and the size, so the text has to follow by itself.
    EXPECT_NEAR(place().right(), 260, 1);
    EXPECT_NEAR(place().center().y(), 30, 1);
    text->setText(QString(100, 'W'));
    // Between the margins 300 - 15 - 30 = 255 remain. The cut is in what is drawn; text() keeps
    // all 100 letters.
    EXPECT_LE(place().width(), 255);
    EXPECT_EQ(text->text().size(), 100);
}
}  // namespace

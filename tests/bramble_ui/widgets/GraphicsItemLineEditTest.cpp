/*
 * Feeds a text entry with inserted text, key events and touches, and reads back its text, cursor
 * and selection. The ways in share one text and one cursor, so a test can mix them, as by typing
 * over a selection made with the arrow keys.
 */
#include "TouchedScene.h"
#include "bramble_ui/widgets/GraphicsItemLineEdit.h"
#include "bramble_ui/widgets/Resources.h"

namespace {
class GraphicsItemLineEditTest : public TouchedScene {
  protected:
    // The event goes straight to the entry, without the scene's focus. The result tells whether
    // the entry used the key or left it to others.
    bool type(Qt::Key key, const QString& text = {}, Qt::KeyboardModifiers modifiers = {}) {
        QKeyEvent event(QEvent::KeyPress, key, modifiers, text);
        entry->keyPressEvent(&event);
        return event.isAccepted();
    }

    GraphicsItemLineEdit* entry = new GraphicsItemLineEdit({0, 0, 400, 60}, screen);
};

TEST_F(GraphicsItemLineEditTest, TheValidatorJudgesWhatIsSetAndTypedButNotWhatIsDeleted) {
    const QRegularExpressionValidator threeDigits(QRegularExpression("[1-9]\\d\\d"));
    entry->setValidator(&threeDigits);
    entry->setText("12");
    EXPECT_EQ(entry->text(), "") << "only on its way to being acceptable";
    // Typing accepts what may still become valid: 1 and 10 pass on the way to 105, x does not fit,
    // and 6 would be a fourth digit.
    for (const char* key : {"1", "x", "0", "5", "6"}) entry->insert(key);
    EXPECT_EQ(entry->text(), "105");
    entry->setCursorPosition(1);
    entry->backspace();
    // The cursor is at the start by now, so this deletes nothing. The 05 that remains could not
    // have been typed.
    entry->backspace();
    EXPECT_EQ(entry->text(), "05");
    entry->selectAll();
    entry->insert("x");
    EXPECT_EQ(entry->selectedText(), "05") << "a refused key leaves the selection";
    entry->insert("7");
    EXPECT_EQ(entry->text(), "7");
}

TEST_F(GraphicsItemLineEditTest, APasswordThatLacksARefusedKeyHasARedFrame) {
    const QRegularExpressionValidator letters(QRegularExpression("[a-z]*"));
    entry->setValidator(&letters);
    entry->setEchoMode(GraphicsItemLineEdit::EchoMode::Password);
    const auto isFrameRed = [this] { return view.grab().toImage().pixelColor(200, 3) == QColor(Qt::red); };
    entry->insert("a");
    EXPECT_FALSE(isFrameRed());
    // The accepted b does not take the red away, since the password still lacks the refused key;
    // clear() does.
    for (const char* key : {"!", "b"}) {
        entry->insert(key);
        EXPECT_TRUE(isFrameRed());
    }
    entry->clear();
    EXPECT_FALSE(isFrameRed());
}

TEST_F(GraphicsItemLineEditTest, KeysOfThePcKeyboard) {
    entry->insert("House");
    type(Qt::Key_Left);
    // From 4 the cursor selects back to 2, so the m replaces the "us" of House.
    type(Qt::Key_Left, {}, Qt::ShiftModifier);
    type(Qt::Key_Left, {}, Qt::ShiftModifier);
    EXPECT_EQ(entry->selectionStart(), 2);
    type(Qt::Key_M, "m");
    EXPECT_FALSE(type(Qt::Key_Return, "\r"));
    EXPECT_FALSE(type(Qt::Key_Escape, "\x1b"));
    EXPECT_EQ(entry->text(), "Home");
    entry->cursorForward(false, 50);
    // Four bytes of UTF-8 become two UTF-16 units in a QString, and one Backspace must take both.
    entry->insert(QString::fromUtf8("\xF0\x9F\x92\xA1"));
    type(Qt::Key_Backspace, "\b");
    EXPECT_EQ(entry->text(), "Home");
    EXPECT_EQ(entry->selectionStart(), -1);
}

TEST_F(GraphicsItemLineEditTest, ADeadKeyGivesTheNextLetterItsAccent) {
    type(Qt::Key_Dead_Acute);
    // Shift arrives as a key of its own and must not use up the waiting accent.
    type(Qt::Key_Shift, {}, Qt::ShiftModifier);
    type(Qt::Key_O, "O", Qt::ShiftModifier);
    type(Qt::Key_N, "n");
    type(Qt::Key_Dead_Circumflex);
    type(Qt::Key_X, "x");
    type(Qt::Key_Dead_Ogonek);
    type(Qt::Key_Space, " ");
    EXPECT_EQ(entry->text(), "Ónx˛") << "no letter x has one";

    const QRegularExpressionValidator small(QRegularExpression("[a-z]*"));
    entry->setValidator(&small);
    entry->clear();
    type(Qt::Key_Dead_Acute);
    // This validator would refuse the accented letter, so the plain one is entered.
    type(Qt::Key_O, "o");
    EXPECT_EQ(entry->text(), "o") << "as whoever set the password with this key knows it";
}

TEST_F(GraphicsItemLineEditTest, TouchesPlaceTheCursorSelectAndClear) {
    entry->setClearPixmap(ui::icon(":/images/gray-circle-white-x.png"));
    entry->setEchoMode(GraphicsItemLineEdit::EchoMode::Password);
    entry->setText("abc");
    EXPECT_EQ(entry->displayText(), "•••");
    tap({300, 30});
    EXPECT_EQ(entry->cursorPosition(), 3);
    drag({300, 30}, {2, 30});
    EXPECT_EQ(entry->selectedText(), "abc");
    tap({380, 30});
    EXPECT_EQ(entry->text(), "");
}
}  // namespace

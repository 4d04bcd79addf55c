#pragma once

#include <QFont>
#include <QPixmap>
#include <QValidator>

#include "bramble_ui/widgets/GraphicsItemRoundedRect.h"

/// The one-line entry of the keypad and the keyboard. A validator, if it has one, decides what may be set or typed, and
/// may correct it; deleting is always allowed. A password gets a red frame when a key was refused, which its dots hide.
/// A touch places the cursor, a drag selects, the picture at the right empties it.
class GraphicsItemLineEdit : public GraphicsItemRoundedRect {
    Q_OBJECT

  public:
    enum class EchoMode { Normal, Password };

    GraphicsItemLineEdit(const QRectF& rect, QGraphicsItem* parent);

    QString text() const { return text_; }
    /// The text as the screen has it: dots for a password.
    QString displayText() const;
    /// A font too high for the entry is made smaller.
    void setFont(const QFont& font) { change(font_, font); }
    void setEchoMode(EchoMode mode) { change(echoMode_, mode); }
    /// Not owned.
    void setValidator(const QValidator* validator) { validator_ = validator; }
    void setClearPixmap(const QPixmap& pixmap) { change(clearPixmap_, pixmap); }

    /// Replaces the selection or goes in at the cursor, unless the validator calls the result invalid.
    void insert(const QString& text);
    /// Deletes the selection, or the character before the cursor.
    void backspace();
    int cursorPosition() const { return cursor_; }
    /// A position outside the text is ignored.
    void setCursorPosition(int position, bool clearSelection = true);
    /// `mark` extends the selection.
    void cursorBackward(bool mark, int steps = 1) { cursorForward(mark, -steps); }
    void cursorForward(bool mark, int steps = 1);
    bool hasSelectedText() const { return anchor_ != cursor_; }
    QString selectedText() const { return text_.mid(std::min(anchor_, cursor_), std::abs(anchor_ - cursor_)); }
    /// -1 without a selection.
    int selectionStart() const { return hasSelectedText() ? std::min(anchor_, cursor_) : -1; }
    /// The cursor goes to its start.
    void setSelection(int start, int length);

    /// Types a key of the PC keyboard; one that means nothing here (Enter, Escape) is left unaccepted.
    void keyPressEvent(QKeyEvent* event) override;
    void paint(QPainter* painter, const QStyleOptionGraphicsItem* option, QWidget* widget) override;

  public slots:
    /// Takes the text only if the validator calls it acceptable.
    void setText(const QString& text);
    void clear() { replaceText({}, 0); }
    void selectAll() { setSelection(0, int(text_.size())); }

  signals:
    /// After every change of the text, the cursor or the selection.
    void cursorPositionChanged();

  protected:
    void mousePressEvent(QGraphicsSceneMouseEvent* event) override;
    void mouseMoveEvent(QGraphicsSceneMouseEvent* event) override;

  private:
    QValidator::State judge(QString& text) const;
    QString withAccent(const QString& letter);
    void replaceText(const QString& text, int cursor);
    void moveCursor(int cursor, int anchor);
    QFont fittedFont() const;
    QRectF textArea() const;
    /// How far into the text the character at `position` begins.
    qreal distanceTo(int position) const;
    int positionAt(qreal x) const;

    QString text_;
    QFont font_;
    QPixmap clearPixmap_;
    const QValidator* validator_ = nullptr;
    EchoMode echoMode_ = EchoMode::Normal;
    bool isKeyRefused_ = false;  ///< since it was last empty
    int deadKey_ = 0;            ///< whose accent the next letter gets; 0 none
    int cursor_ = 0;
    int anchor_ = 0;    ///< the selection's other end
    qreal scroll_ = 0;  ///< how much of a long text has left at the left
};

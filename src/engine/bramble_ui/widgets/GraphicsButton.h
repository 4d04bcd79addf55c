#pragma once

#include <QFont>
#include <QPixmap>
#include <array>

#include "bramble_ui/widgets/GraphicsItemRoundedRect.h"

/// The touch button: an up, a down and a disabled look, a value that its signals carry, and a mode that says what a
/// touch does. Every touch is written to the log. A momentary button never stays down: it comes up, and says so, also
/// when it is hidden or disabled under the finger. A slot must not delete the button that called it (deleteLater may).
class GraphicsButton : public GraphicsItemRoundedRect {
    Q_OBJECT

  public:
    enum class Mode {
        Passive,    ///< touches change nothing
        Momentary,  ///< down while touched
        Toggle,     ///< each touch flips it
        Radio,      ///< a touch puts it down, and the others of its group and parent item up
    };

    GraphicsButton(const QRectF& rect, QGraphicsItem* parent, const QString& text = {}, const QVariant& value = {},
                   const QString& name = {});

    Mode mode() const { return mode_; }
    /// Passive puts the button up, not silently.
    void setMode(Mode mode);
    bool isDown() const { return down_; }
    /// `silent` shows a state without the signals; radio partners then come up silently too.
    void setDown(bool down, bool silent = false);
    QVariant buttonValue() const { return value_; }
    void setButtonValue(const QVariant& value) { value_ = value; }
    QString groupName() const { return groupName_; }
    void setGroupName(const QString& name) { groupName_ = name; }
    /// What the log calls it; without a name, its text.
    QString name() const { return name_; }
    void setName(const QString& name) { name_ = name; }
    /// Off for the keys on which a password is being typed.
    void setLogged(bool logged) { logged_ = logged; }

    QString text() const { return upFace_.text; }
    /// The text of both looks.
    void setText(const QString& text);
    void setTextUp(const QString& text) { change(upFace_.text, text); }
    void setTextDown(const QString& text) { change(downFace_.text, text); }
    /// The small text that names the value: top right, top left with setLabelLeft, top centre in the compact editions.
    void setLabel(const QString& label);
    void setLabelLeft(bool left) { change(labelLeft_, left); }
    void setTopLeftText(const QString& text) { change(topTexts_.left, text); }
    void setTopCenterText(const QString& text) { change(topTexts_.centre, text); }
    void setTopRightText(const QString& text) { change(topTexts_.right, text); }
    void setBottomLeftText(const QString& text) { change(bottomTexts_.left, text); }
    void setBottomCenterText(const QString& text) { change(bottomTexts_.centre, text); }
    void setBottomRightText(const QString& text) { change(bottomTexts_.right, text); }

    /// An icon stands in place of the text; a null picture removes it. The disabled look uses the up look's, and so
    /// does the down look without one of its own.
    QPixmap pixmap() const { return upFace_.icon; }
    void setPixmap(const QPixmap& icon) { change(upFace_.icon, icon); }
    void setPixmapDown(const QPixmap& icon) { change(downFace_.icon, icon); }
    QPixmap cornerIcon() const { return cornerIcon_; }
    void setCornerIcon(const QPixmap& icon) { change(cornerIcon_, icon); }
    /// A box at the left, ticked in the down look.
    void setCheckMarkShown(bool shown) { change(checkMarkShown_, shown); }
    /// The side of the check mark and of the corner icon.
    void setCheckIconSize(qreal size) { change(checkIconSize_, size); }

    bool isInverted() const { return inverted_; }
    /// Swaps the up and the down look.
    void setInverted(bool inverted) { changeLook(inverted_, inverted); }
    QBrush brushUp() const { return upFace_.brush; }
    void setBrushUp(const QBrush& brush) { changeLook(upFace_.brush, brush); }
    void setBrushDown(const QBrush& brush) { changeLook(downFace_.brush, brush); }
    void setPenUp(const QPen& pen) { changeLook(upFace_.pen, pen); }
    void setPenDown(const QPen& pen) { changeLook(downFace_.pen, pen); }
    QFont textFont() const { return font_; }
    void setTextFont(const QFont& font) { change(font_, font); }
    void setTextBrush(const QBrush& brush) { change(upFace_.textBrush, brush); }

    void paint(QPainter* painter, const QStyleOptionGraphicsItem* option, QWidget* widget) override;

  public slots:
    /// Shows the brush and pen of the state that the button is in.
    void enableChangedSlot();

  signals:
    void buttonDown(QVariant value);
    void buttonUp(QVariant value);

  protected:
    struct SmallTexts {
        QString left, centre, right;
        /// Of the one that has most.
        int lineCount() const;
    };

    bool looksDown() const { return down_ != inverted_; }
    bool isLabelLeft() const { return labelLeft_; }
    QString shownText() const { return (looksDown() ? downFace_ : upFace_).text; }
    QColor shownTextColor() const { return shownFace().textBrush.color(); }
    QPixmap shownIcon() const;
    qreal iconOpacity() const;
    const SmallTexts& topTexts() const { return topTexts_; }
    const SmallTexts& bottomTexts() const { return bottomTexts_; }
    /// Exchanges the small texts of the left and the right corners.
    void mirrorSmallTexts();
    /// Draws the check mark, the corner icon and the small texts in `area`; returns what is left for the main text.
    QRectF paintDecorations(QPainter* painter, QRectF area) const;

    void mousePressEvent(QGraphicsSceneMouseEvent* event) override;
    void mouseReleaseEvent(QGraphicsSceneMouseEvent* event) override;
    void touchEnded() override;
    QVariant itemChange(GraphicsItemChange change, const QVariant& value) override;

  private:
    struct Face {
        QBrush brush;
        QPen pen;
        QBrush textBrush;
        QString text;
        QPixmap icon;
    };

    template <class T>
    void changeLook(T& member, const T& value) {
        if (change(member, value)) enableChangedSlot();
    }
    const Face& shownFace() const { return !isEnabled() ? disabledFace_ : looksDown() ? downFace_ : upFace_; }
    void releaseRadioPartners(bool silent);
    QString logName() const;
    void paintSmallTexts(QPainter* painter, const QRectF& line, const SmallTexts& texts) const;

    Face upFace_, downFace_, disabledFace_;
    SmallTexts topTexts_, bottomTexts_;
    QFont font_;
    QPixmap cornerIcon_;
    QString name_, groupName_;
    QVariant value_;
    qreal checkIconSize_ = 24;
    Mode mode_ = Mode::Momentary;
    bool down_ = false;
    bool held_ = false;  ///< a finger is on it
    bool inverted_ = false;
    bool labelLeft_ = false;
    bool checkMarkShown_ = false;
    bool logged_ = true;
};

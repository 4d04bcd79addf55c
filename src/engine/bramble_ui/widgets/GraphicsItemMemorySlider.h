#pragma once

#include "bramble_ui/widgets/GraphicsItemRoundedRect.h"
#include "bramble_ui/widgets/Transition.h"

/// The touch fader of one memory. Its bar is the memory's real level, also while its button lights it, which moves
/// nothing else here; its handle is where the console's fader stands, hollow until that has picked the level up. A touch
/// alone never changes the light: the level follows a vertical drag from where it was. A sideways drag, or one that
/// begins on the name, carries the memory away to be dropped elsewhere; an empty slider takes such drops.
class GraphicsItemMemorySlider : public GraphicsItemRoundedRect {
    Q_OBJECT

  public:
    /// Without a colour, or with one too dark to see, the bar has the theme's.
    GraphicsItemMemorySlider(const QRectF& rect, QGraphicsItem* parent, const QColor& barColor = {});

    int sliderId() const { return sliderId_; }
    /// Its signals carry it; it is the item's id too until setId gives another.
    void setSliderId(int sliderId);
    QString text(bool second = false) const { return texts_[second]; }
    /// The name, or the line that goes with it.
    void setText(bool second, const QString& text) { change(texts_[second], text); }
    void setTextVisible(bool visible) { change(textVisible_, visible); }
    /// The name runs along the track, under the memory's number. Narrow sliders do so anyway.
    void setAlternateLayout(bool alternate) { change(alternateLayout_, alternate); }
    void setMemory(int memory) { change(memory_, memory); }
    void setPage(int page) { page_ = page; }
    /// Without one the slider can't be dragged away.
    void setDragKind(const QString& kind) { dragKind_ = kind; }
    /// "kind:name:page:memory".
    QString dragText() const;
    bool isAssigned() const { return assigned_; }
    void setAssigned(bool assigned);
    bool isHighlighted() const { return highlighted_; }
    void setHighlighted(bool highlighted) { change(highlighted_, highlighted); }

    // Both 0 to 1, and both ignored while a finger slides it.
    qreal level() const { return level_; }
    void setLevel(qreal level);
    qreal handlePosition() const { return handle_; }
    void setHandlePosition(qreal position);
    /// The handle has met the level.
    bool isPickedUp() const { return pickedUp_; }
    void showState(qreal handlePosition, qreal level, bool pickedUp, bool assigned);
    /// What the bar shows in place of the level; none unless the memory's button makes a difference.
    void setBumpLevel(std::optional<qreal> level) { change(bumpLevel_, level); }

    /// On hold the bar is green, and the handle only sets the level that is to come. Taking it off emits holdReleased
    /// with that level, if there is one.
    void setHold(bool hold);
    /// A hand on the console's fader sets that level, too. Back where the memory stands, it leaves that alone.
    void presetTo(qreal level);
    /// It has come to stand for another one: "Delete" is covered, and what was set on hold forgotten.
    void forgetMemory();
    void setEditMode(bool on);

    void paint(QPainter* painter, const QStyleOptionGraphicsItem* option, QWidget* widget) override;

  signals:
    void sliderValue(int sliderId, qreal level);
    void holdReleased(int sliderId, qreal level);
    void deletePressed(QVariant id);
    void itemDropReceived(int sliderId, const QMimeData* data);

  protected:
    void mousePressEvent(QGraphicsSceneMouseEvent* event) override;
    void mouseMoveEvent(QGraphicsSceneMouseEvent* event) override;
    void touchEnded() override { gesture_ = Gesture::None; }
    void wheelEvent(QGraphicsSceneWheelEvent* event) override;
    void dropEvent(QGraphicsSceneDragDropEvent* event) override;

  private:
    enum class Gesture { None, Touch, Slide };

    bool nameRunsAlong() const;
    QRectF headRect() const;
    QRectF trackRect() const;
    QRectF badgeZone() const;
    QRectF deleteRect() const;
    qreal barLevel() const { return bumpLevel_.value_or(level_); }
    qreal slideOrigin() const { return presetLevel_.value_or(level_); }
    void slideTo(qreal level);
    std::pair<QRectF, QFont> placeName(const QString& name, const QRectF& solidHandle) const;
    void paintName(QPainter* painter, const QRectF& solidHandle) const;

    std::array<QString, 2> texts_;
    QString dragKind_;
    QColor barColor_;
    Transition edit_{this}, delete_{this}, holdTint_{this};
    qreal level_ = 0;
    qreal handle_ = 0;
    std::optional<qreal> bumpLevel_;
    std::optional<qreal> presetLevel_;  ///< where the handle was last moved during the hold
    Gesture gesture_ = Gesture::None;
    QPointF pressPlace_;
    qreal pressLevel_ = 0;
    int wheelRemainder_ = 0;
    int sliderId_ = -1;
    int memory_ = -1;
    int page_ = 0;
    bool assigned_ = false;
    bool pickedUp_ = true;
    bool isHeld_ = false;
    bool highlighted_ = false;
    bool textVisible_ = true;
    bool alternateLayout_ = false;
};

#pragma once

#include "bramble_ui/widgets/GraphicsButton.h"
#include "bramble_ui/widgets/Transition.h"

/// A button without a face: an icon above a caption. In edit mode it is no button; a touch on its upper half shows or
/// hides a "Delete" button, one on its lower half asks to delete (while that shows) or to edit what it stands for.
class GraphicsItemIconButton : public GraphicsButton {
    Q_OBJECT

  public:
    GraphicsItemIconButton(const QRectF& rect, QGraphicsItem* parent, const QString& text = {},
                           const QVariant& value = {}, const QString& name = {}, const QPixmap& icon = {});

    /// On at first: the icon keeps its own size, up to 40 x 40. Off: it fills three quarters of the button.
    void setIconNaturalSize(bool natural) { change(naturalSize_, natural); }
    void setEditMode(bool on);
    void setDeleteShown(bool shown, bool immediate);
    qreal editTransition() const { return edit_.value(); }

    void paint(QPainter* painter, const QStyleOptionGraphicsItem* option, QWidget* widget) override;

  signals:
    void deletePressed(QVariant value);
    void editPressed(QVariant value);

  protected:
    void mousePressEvent(QGraphicsSceneMouseEvent* event) override;

  private:
    Transition edit_{this}, delete_{this};
    bool naturalSize_ = true;
};

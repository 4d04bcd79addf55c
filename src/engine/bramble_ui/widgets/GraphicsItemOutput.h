#pragma once

#include "bramble_ui/widgets/GraphicsItemRoundedRect.h"

/// The cell of one DMX output in the patch tool: its address and level, and the light and attribute patched to it.
/// A touch emits buttonPress with its id.
class GraphicsItemOutput : public GraphicsItemRoundedRect {
    Q_OBJECT

  public:
    GraphicsItemOutput(const QRectF& rect, QGraphicsItem* parent, const QVariant& id = {});

    /// From 0; the address shown is one more.
    void setOutputNumber(int output) { change(output_, output); }
    /// The light's number; less than 1 for an output that is not patched, which shows its address alone.
    void setFixture(int number) { change(fixture_, number); }
    void setAttributeName(const QString& name) { change(attribute_, name); }
    /// 0 to 255.
    void setLevel(int level) { change(level_, level); }
    void setSelected(bool selected) { change(selected_, selected); }
    /// Its patch differs from the one in force.
    void setModified(bool modified) { change(modified_, modified); }
    void setFlagged(bool flagged) { change(flagged_, flagged); }

    void paint(QPainter* painter, const QStyleOptionGraphicsItem* option, QWidget* widget) override;

  private:
    QString attribute_;
    int output_ = 0;
    int fixture_ = 0;
    int level_ = 0;
    bool selected_ = false;
    bool modified_ = false;
    bool flagged_ = false;
};

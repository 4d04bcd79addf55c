#pragma once

#include <bitset>
#include <map>

#include "bramble_ui/widgets/GraphicsItemRoundedRect.h"

/// The two screens of the hardware test. First seven coloured squares along the edges, which prove the touch screen:
/// when all are touched it emits startFactoryTest and shows the board of test items, in the order of their names, over
/// a status line. A touch on the board goes back to the squares. The test itself is its panel's.
class GraphicsItemHardwareTest : public GraphicsItemRoundedRect {
    Q_OBJECT

  public:
    enum class Mode { Targets, Board };
    enum class State { NotRun, Running, Passed, Failed };
    static constexpr int targetCount = 7;

    GraphicsItemHardwareTest(const QRectF& rect, QGraphicsItem* parent);

    /// One of the same name starts afresh.
    void addItem(const QString& name);
    State itemState(const QString& name) const;
    /// A name that it doesn't have is ignored. NotRun also makes all squares untouched.
    void setItemState(const QString& name, State state);
    Mode mode() const { return mode_; }
    /// The squares always come back untouched.
    void setMode(Mode mode);
    QString statusText() const { return statusText_; }
    void setStatusText(const QString& text) { change(statusText_, text); }
    QRectF targetRect(int index) const;

    void paint(QPainter* painter, const QStyleOptionGraphicsItem* option, QWidget* widget) override;

  signals:
    void startFactoryTest();

  protected:
    void mousePressEvent(QGraphicsSceneMouseEvent* event) override;

  private:
    void paintTargets(QPainter* painter) const;
    void paintBoard(QPainter* painter) const;

    std::map<QString, State> items_;
    std::bitset<targetCount> touched_;
    QString statusText_;
    Mode mode_ = Mode::Targets;
};

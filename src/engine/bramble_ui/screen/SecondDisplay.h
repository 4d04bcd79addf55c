#pragma once

#include <QGraphicsView>
#include <QTimer>

class BasePanel;
class GraphicsButton;

/// The window for a second monitor, to be looked at and never worked: it leaves the keyboard with the main window. At
/// any size it shows all that it has.
/// It refreshes its panels, and the name of the memory page, for as long as it exists.
class SecondDisplay : public QGraphicsView {
    Q_OBJECT

  public:
    static constexpr QSize screenSize{1920, 1080};

    SecondDisplay();

    void timerInt();

  protected:
    void resizeEvent(QResizeEvent* event) override;

  private:
    void addPanel(BasePanel* panel, QPointF place);

    QGraphicsScene scene_;
    QList<BasePanel*> panels_;
    GraphicsButton* pageName_;
    QTimer timer_;
};

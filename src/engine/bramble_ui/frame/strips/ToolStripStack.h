#pragma once

#include <QPointer>

#include "bramble_ui/frame/BasePanel.h"
#include "bramble_ui/frame/strips/ToolStrip.h"

/// Holds tool strips by keys of its owner's choice, and shows one of them at a time, which gets the keys and the tick.
class ToolStripStack : public BasePanel {
    Q_OBJECT

  public:
    ToolStripStack(BasePanel* rootPanel, const QRectF& rect, QGraphicsItem* parentItem);

    /// Takes the strip over, hidden; another strip under that key is deleted.
    void addToolStrip(int key, ToolStrip* strip);
    /// Each is null when there is none.
    ToolStrip* findToolStrip(const QVariant& key) const { return strips_.value(key.toInt()); }
    ToolStrip* currentToolStrip() const { return shown_; }

    void buttonDown(QVariant key) override;
    void timerInterrupt() override;

  public slots:
    /// Shows and refreshes it; an unknown key leaves the place empty. A strip whose key ends in 0xFFFF stands for all
    /// keys that begin like it.
    void showToolStrip(int key);
    void refreshActiveToolStrip();

  private:
    QMap<int, ToolStrip*> strips_;
    QPointer<ToolStrip> shown_;
};

#pragma once

#include <QPointer>
#include <functional>

#include "bramble_ui/frame/BasePanel.h"

/// The pop-up in which the operator picks one of the other consoles on the network.
class PanelUtility_NetworkDeviceSelector : public BasePanel {
    Q_OBJECT

  public:
    using RowTaker = std::function<void(const QString& row)>;

    using BasePanel::BasePanel;

    /// Opens the pop-up. The chosen row, "address,name", is handed over once it has closed again.
    static void choose(QObject* asker, RowTaker chosen);

    void build() override;
    void activate(QVariant context) override;
    void buttonDown(QVariant value) override;
    void encoderTick(QVariant encoder, int ticks) override;

  signals:
    void cancelPressed();

  private:
    /// Outside the list no row is highlighted.
    void highlight(int index);

    QStringList rows_;
    int index_ = 0;
    QGraphicsTextItem* text_ = nullptr;
    QPointer<QObject> asker_;
    RowTaker chosen_;
};

#pragma once

#include "bramble_ui/frame/BaseListPanel.h"

/// The values of an attribute that have names. A touch gives one to the selection; so does an encoder's key with the
/// one that the encoders have highlighted.
class PanelManual_EncoderValueList : public BaseListPanel {
    Q_OBJECT

  public:
    using BaseListPanel::BaseListPanel;

    void setAttribute(int attribute);
    void buttonDown(QVariant key) override;
    void encoderTick(QVariant encoder, int ticks) override;

  signals:
    void valueSelected();

  private:
    void highlight(int row);
    void valueItemPressed(const QVariant& value);

    int attribute_ = 0;
    int highlighted_ = -1;
    QList<int> values_;
};

#pragma once

#include "bramble_ui/frame/BaseSplitPanel.h"

class BaseEncoderPanel;
class GraphicsItemIconButton;
class PreviewCell;
struct IconButtonRow;

/// The layout of the tools that are worked by the encoders: their bubbles stand as the encoders do, A above B at the
/// left and D above C at the right, and between them is the first selected light. The wheel of a bubble turns its
/// encoder.
class EncoderSplitPanel : public BaseSplitPanel {
    Q_OBJECT

  public:
    EncoderSplitPanel(BasePanel* rootPanel, const QRectF& rect, QGraphicsItem* parentItem);

    void build() override;
    void timerInterrupt() override;

  protected:
    /// All of build but the light in the middle, which timerInterrupt needs.
    void buildColumns();
    /// The column that has the bubble of this encoder.
    BaseEncoderPanel& columnOf(int encoder) const { return *columns_[encoder / 2]; }
    BasePanel& middle() const { return *part(1); }
    /// In one of the four rows of the middle part.
    GraphicsItemIconButton* addButton(qreal x, int row, qreal width, const IconButtonRow& face, bool toggles);

    // Both are told the code of the encoder's key.
    virtual void encoderBubbleClicked(int /*key*/) {}
    virtual void encoderBubbleHome(int /*key*/) {}

  private:
    std::array<BaseEncoderPanel*, 2> columns_{};
    PreviewCell* previewCell_ = nullptr;
};

#pragma once

#include "bramble_ui/facade/FacadeCore.h"
#include "bramble_ui/facade/SelectionApi.h"
#include "bramble_ui/frame/PanelInterfaces.h"
#include "bramble_ui/panels/manual/EncoderSplitPanel.h"

class EncoderPageSelectToolStrip;
class PanelManual_EncoderValueList;

/// Puts the attributes of the selected lights on the encoders, one bank of one family at a time. The encoders keep
/// them while the fixture grid is shown in its place.
class PanelManual_SplitEncoderView : public EncoderSplitPanel, public AttributePanel {
    Q_OBJECT

  public:
    PanelManual_SplitEncoderView(BasePanel* rootPanel, const QRectF& rect, QGraphicsItem* parentItem);

    void build() override;
    /// The context may name a family.
    void activate(QVariant context) override;
    void deactivate() override;
    void buttonDown(QVariant value) override;
    void buttonUp(QVariant value) override;
    void encoderTick(QVariant encoder, int ticks) override;
    void timerInterrupt() override;
    void activeAttributesChanged() override { closeValueList(); }

  private:
    /// Of the bank that was chosen last in the encoders' family, else of its first.
    EncoderBank currentBank() const;
    /// Nothing for an encoder that turns nothing.
    std::optional<int> attributeOn(int encoder) const;
    void selectPage(int bank);
    void refreshValues();
    void pressEncoder(int encoder);
    void openValueList(int encoder);
    void closeValueList();
    void encoderBubbleClicked(int key) override;
    void encoderBubbleHome(int key) override;

    std::array<int, Family::count> lastPage_{};
    std::optional<int> listedEncoder_;  ///< whose values the open list shows
    QList<GraphicsItemIconButton*> fanButtons_;
    GraphicsItemIconButton *flipButton_ = nullptr, *lowlightButton_ = nullptr, *highlightButton_ = nullptr;
    EncoderPageSelectToolStrip* pageStrip_ = nullptr;
    PanelManual_EncoderValueList* valueList_ = nullptr;
};

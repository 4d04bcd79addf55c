#pragma once

#include "bramble_ui/frame/BasePanel.h"

class GraphicsItemEncoderBubble;

/// A column of bubbles that show what the encoders control, and can be worked in their place. The key and the ring of
/// an encoder are lit while its bubble has a label. An index without a bubble changes nothing.
class BaseEncoderPanel : public BasePanel {
    Q_OBJECT

  public:
    enum class BubbleTextMode { KnobLeft = 33, KnobRight = 34 };

    using BasePanel::BasePanel;

    /// Shares the height among the bubbles and clears their top centre texts; may be called again.
    void build() override;
    void relayout() override;

    /// For the encoder of that index, below those added before.
    void addEncoderBubble(int index);
    GraphicsItemEncoderBubble* bubble(int index) const { return bubbles_.value(index); }
    void setBubbleTextMode(BubbleTextMode mode);

    /// An empty label hides the bubble. A press of a labelled bubble reports the code of its encoder's key.
    void setEncoderLabel(int index, const QString& label);
    void setEncoderValueText(int index, const QString& text);
    /// The small texts, above and below.
    void setEncoderSecondText(int index, const QString& text);
    void setEncoderThirdText(int index, const QString& text);

  signals:
    void encoderPressed(int id);
    void encoderWheel(int id, int delta);
    void encoderList(int id);
    void encoderHome(int id);

  private:
    void placeBubbles();

    QMap<int, GraphicsItemEncoderBubble*> bubbles_;
    QList<int> order_;
};

/*
 * Lays out two columns of encoder bubbles around a preview cell and links the bubbles to the
 * console. build makes the parts, fills the outer two and puts the cell in the middle one, and
 * each timer tick refreshes it. Presses on a bubble reach virtual hooks, which do nothing until a
 * subclass overrides them.
 */
#include "bramble_ui/panels/manual/EncoderSplitPanel.h"

#include "bramble_ui/frame/BaseEncoderPanel.h"
#include "bramble_ui/frame/ConsoleDisplay.h"
#include "bramble_ui/panels/manual/PreviewCell.h"
#include "bramble_ui/prompts/FormRows.h"
#include "bramble_ui/widgets/GraphicsItemIconButton.h"
#include "bramble_ui/widgets/UiTheme.h"

namespace {
constexpr int footerHeight = 70;
constexpr int buttonRows = 4;
}  // namespace

EncoderSplitPanel::EncoderSplitPanel(BasePanel* rootPanel, const QRectF& rect, QGraphicsItem* parentItem)
    : BaseSplitPanel(rootPanel, rect, 3, parentItem, false) {
    setFooterHeight(footerHeight);
    setWeight(1, 2);
}

void EncoderSplitPanel::build() {
    buildColumns();
    previewCell_ = new PreviewCell(middle().mainRegion());
}

void EncoderSplitPanel::buildColumns() {
    BaseSplitPanel::build();
    for (const bool isRight : {false, true}) {
        GraphicsItemRoundedRect* const region = part(isRight ? 2 : 0)->mainRegion();
        auto* const column = columns_[isRight] = new BaseEncoderPanel(nullptr, region->rect(), region);
        // Encoders 0 and 1 go to the left column, 3 and 2 to the right. columnOf relies on this: 3
        // / 2 and 2 / 2 are both 1.
        column->addEncoderBubble(isRight ? 3 : 0);
        column->addEncoderBubble(isRight ? 2 : 1);
        using enum BaseEncoderPanel::BubbleTextMode;
        column->setBubbleTextMode(isRight ? KnobRight : KnobLeft);
        column->build();
        connect(column, &BaseEncoderPanel::encoderPressed, this, &EncoderSplitPanel::encoderBubbleClicked);
        connect(column, &BaseEncoderPanel::encoderList, this, &EncoderSplitPanel::encoderBubbleClicked);
        connect(column, &BaseEncoderPanel::encoderHome, this, &EncoderSplitPanel::encoderBubbleHome);
        // The wheel goes straight to the display and not through a hook.
        connect(column, &BaseEncoderPanel::encoderWheel, consoleDisplay, &ConsoleDisplay::turnEncoder);
    }
}

GraphicsItemIconButton* EncoderSplitPanel::addButton(qreal x, int row, qreal width, const IconButtonRow& face,
                                                     bool toggles) {
    // A region 400 high gives a pitch of 100, so row 2 starts at 200; the gap is taken from the
    // button's height.
    const qreal pitch = middle().mainRegion()->height() / buttonRows;
    GraphicsItemIconButton* const button = addIconButton(this, middle().mainRegion(), {x, row * pitch}, face);
    button->setSize({width, pitch - theme().gap});
    if (toggles) button->setMode(GraphicsButton::Mode::Toggle);
    return button;
}

// A subclass that calls only buildColumns has no cell and must override this.
void EncoderSplitPanel::timerInterrupt() { previewCell_->refresh(); }

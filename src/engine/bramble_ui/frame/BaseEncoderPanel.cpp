/*
 * Builds a column of encoder bubbles, turns their signals into the panel's own and keeps the
 * hardware lights in step with the labels. The encoder's index ties it all together: it is the
 * bubble's id, its key in the map and the offset of its key code and light. order_ holds the rows
 * from top to bottom, and both build and relayout share out the height by it.
 */
#include "bramble_ui/frame/BaseEncoderPanel.h"

#include "bramble_ui/frame/ConsoleDisplay.h"
#include "bramble_ui/widgets/GraphicsItemEncoderBubble.h"
#include "bramble_ui/widgets/UiTheme.h"

namespace {
// This height lasts only until placeBubbles shares out the panel's real height.
constexpr qreal firstBubbleHeight = 50;

void lightEncoder(int index, bool isInUse) {
    // Without a display, or for an index beyond the console's encoders, a bubble still works on
    // the screen but lights nothing.
    if (consoleDisplay == nullptr || index < 0 || index >= consoleEncoderCount) return;
    consoleDisplay->setKeyColor(ConsoleKey::encoderA + index, isInUse ? theme().keyActiveColor : theme().keyIdleColor);
    consoleDisplay->setEncoderColor(index, isInUse ? theme().encoderColors[index] : QColor(Qt::black));
}
}  // namespace

void BaseEncoderPanel::addEncoderBubble(int index) {
    using Bubble = GraphicsItemEncoderBubble;
    const QRectF place(0, static_cast<qreal>(order_.size()) * firstBubbleHeight, mainWidth(), firstBubbleHeight);
    auto* const bubble = new Bubble(place, mainRegion(), {}, index);
    bubble->setKnobNumber(index);
    bubble->setId(index);
    // A wheel turn and the two step signals leave by the same signal, the steps as a delta of 1 or
    // -1.
    const auto turn = [this](const QVariant& id, int delta) { emit encoderWheel(id.toInt(), delta); };
    connect(bubble, &Bubble::buttonDown, this, [this](const QVariant& id) { emit encoderPressed(id.toInt()); });
    connect(bubble, &Bubble::listPressed, this, [this](const QVariant& id) { emit encoderList(id.toInt()); });
    connect(bubble, &Bubble::homePressed, this, [this](const QVariant& id) { emit encoderHome(id.toInt()); });
    connect(bubble, &Bubble::mouseWheel, this, turn);
    connect(bubble, &Bubble::incrementValue, this, [turn](const QVariant& id) { turn(id, 1); });
    connect(bubble, &Bubble::decrementValue, this, [turn](const QVariant& id) { turn(id, -1); });
    // Each index is to be added once: a second bubble would take the first one's place in the map,
    // while order_ would list the index twice.
    bubbles_[index] = bubble;
    order_.append(index);
}

void BaseEncoderPanel::build() {
    placeBubbles();
    for (GraphicsItemEncoderBubble* bubble : std::as_const(bubbles_)) bubble->setTopCenterText({});
}

void BaseEncoderPanel::relayout() {
    BasePanel::relayout();
    placeBubbles();
}

void BaseEncoderPanel::placeBubbles() {
    for (int row = 0; row < order_.size(); ++row) {
        // With a height of 400 and five bubbles each gets 80, and the third begins at 160. Hidden
        // bubbles keep their row, so the others don't move when a label comes or goes. Without
        // bubbles the loop doesn't run and nothing is divided by zero.
        const qreal height = mainRegion()->height() / static_cast<qreal>(order_.size());
        bubble(order_[row])->setRect(QRectF(0, row * height, mainWidth(), height));
    }
}

void BaseEncoderPanel::setBubbleTextMode(BubbleTextMode mode) {
    for (GraphicsItemEncoderBubble* bubble : std::as_const(bubbles_)) {
        bubble->setKnobLeft(mode == BubbleTextMode::KnobLeft);
    }
}

void BaseEncoderPanel::setEncoderLabel(int index, const QString& label) {
    GraphicsItemEncoderBubble* const target = bubble(index);
    // This comes before the light is set, so an encoder without a bubble isn't lit by its label.
    if (target == nullptr) return;
    target->setLabel(label);
    target->setButtonValue(ConsoleKey::encoderA + index);
    target->setVisible(!label.isEmpty());
    lightEncoder(index, !label.isEmpty());
}

void BaseEncoderPanel::setEncoderValueText(int index, const QString& text) {
    if (auto* const target = bubble(index)) target->setText(text);
}

void BaseEncoderPanel::setEncoderSecondText(int index, const QString& text) {
    if (auto* const target = bubble(index)) target->setUpperText(text);
}

void BaseEncoderPanel::setEncoderThirdText(int index, const QString& text) {
    if (auto* const target = bubble(index)) target->setLowerText(text);
}

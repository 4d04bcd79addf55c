/*
 * Lists the named values of one attribute and applies the one that is touched or confirmed with a
 * key. setAttribute fills the rows and values_ in the same order, so one index serves both.
 */
#include "bramble_ui/panels/manual/PanelManual_EncoderValueList.h"

#include "bramble_ui/facade/ProgrammerApi.h"
#include "bramble_ui/widgets/GraphicsButton.h"

void PanelManual_EncoderValueList::setAttribute(int attribute) {
    attribute_ = attribute;
    clearItems();
    values_.clear();
    const AttributeValueList list = ProgrammerApi::attributeValueList(attribute);
    for (const auto& [value, text] : list.entries) {
        auto* const row = new GraphicsButton({}, nullptr, text, value);
        connect(row, &GraphicsButton::buttonDown, this, &PanelManual_EncoderValueList::valueItemPressed);
        appendItem(row);
        values_.append(value);
    }
    highlight(list.current);
}

void PanelManual_EncoderValueList::highlight(int row) {
    highlighted_ = row;
    for (int index = 0; index < items().size(); ++index) {
        static_cast<GraphicsButton*>(items()[index])->setInverted(index == row);
    }
    // Scrolls only as far as needed: with a height of 400 and a pitch of 50 the last row in sight
    // is 7, so row 9 moves the list up by two rows.
    const int lastRowInSight = mainHeight() / rowPitch - 1;
    contentItem()->setY(-rowPitch * std::max(row - lastRowInSight, 0));
}

void PanelManual_EncoderValueList::encoderTick(QVariant, int ticks) {
    // An empty list must be kept out, as clamp needs an upper bound no lower than 0.
    if (!values_.isEmpty()) highlight(std::clamp(highlighted_ + ticks, 0, static_cast<int>(values_.size()) - 1));
}

void PanelManual_EncoderValueList::buttonDown(QVariant) {
    // A negative index means that no row is highlighted, and the key does nothing.
    if (highlighted_ >= 0) valueItemPressed(values_[highlighted_]);
}

void PanelManual_EncoderValueList::valueItemPressed(const QVariant& value) {
    ProgrammerApi::setSelectedAttributeValue(attribute_, value.toInt());
    emit valueSelected();
}

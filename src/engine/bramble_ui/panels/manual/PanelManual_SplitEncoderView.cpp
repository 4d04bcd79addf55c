/*
 * Connects the encoders to the selected lights' attributes through the programmer. A family and
 * the bank remembered for it decide which attribute an encoder turns; the timer redraws the values
 * and reads the button states back from the programmer. Touching or pressing an encoder can open a
 * list of values, and while it is open the turns and presses go to that list. Opening and closing
 * therefore change the list's visibility and the remembered encoder together.
 */
#include "bramble_ui/panels/manual/PanelManual_SplitEncoderView.h"

#include "bramble_ui/facade/ProgrammerApi.h"
#include "bramble_ui/frame/BaseEncoderPanel.h"
#include "bramble_ui/frame/ConsoleDisplay.h"
#include "bramble_ui/frame/strips/ControlToolStrips.h"
#include "bramble_ui/panels/manual/PanelManual_EncoderValueList.h"
#include "bramble_ui/panels/manual/ToolKeys.h"
#include "bramble_ui/prompts/FormRows.h"
#include "bramble_ui/widgets/GraphicsItemIconButton.h"
#include "bramble_ui/widgets/UiTheme.h"

namespace {
/// The values of the fan buttons are the fan modes.
enum Button { fanLeft = 1, fanCenter, fanRight, fanEnds, flip, lowlight, highlight };

// Relies on the four fan modes being consecutive, 1 to 4, at the start of the enum.
constexpr bool isFan(int button) { return button >= fanLeft && button <= fanEnds; }

constexpr qreal fanButtonWidth = 77, fanButtonInset = 68, leftButtonWidth = 66;
}  // namespace

PanelManual_SplitEncoderView::PanelManual_SplitEncoderView(BasePanel* rootPanel, const QRectF& rect,
                                                           QGraphicsItem* parentItem)
    : EncoderSplitPanel(rootPanel, rect, parentItem) {
    setHintControlId(1000);
}

void PanelManual_SplitEncoderView::build() {
    EncoderSplitPanel::build();
    const QString fan = tr("Fan") + '\n';
    for (const IconButtonRow& face :
         {IconButtonRow{":/images/icons/fan_left.png", fan + tr("Left"), fanLeft, "Fan Left"},
          {":/images/icons/fan_centre.png", fan + tr("Center"), fanCenter, "Fan Center"},
          {":/images/icons/fan_right.png", fan + tr("Right"), fanRight, "Fan Right"},
          {":/images/icons/fan_ends.png", fan + tr("Ends"), fanEnds, "Fan Ends"}}) {
        // The mode gives the place in the column: fanLeft (1) goes to row 0 and fanEnds (4) to row
        // 3.
        const int row = face.value.toInt() - fanLeft;
        fanButtons_.append(addButton(middle().mainWidth() - fanButtonInset, row, fanButtonWidth, face, true));
    }
    flipButton_ = addButton(0, 1, leftButtonWidth, {":/images/icons/flip.png", tr("Flip"), flip, "Flip"}, false);
    lowlightButton_ =
        addButton(0, 2, leftButtonWidth, {":/images/icons/lowlight.png", tr("Lowlight"), lowlight, "Lowlight"}, true);
    highlightButton_ = addButton(0, 3, leftButtonWidth,
                                 {":/images/icons/highlight.png", tr("Highlight"), highlight, "Highlight"}, true);
    // In larger letters their captions would run into the light's cell.
    for (GraphicsButton* button : {flipButton_, lowlightButton_, highlightButton_})
        button->setTextFont(theme().font12px);

    pageStrip_ = new EncoderPageSelectToolStrip(footerRegion()->rect(), footerRegion());
    connect(pageStrip_, &ToolStrip::toolActivated, this,
            [this](const QVariant&, const QVariant& bank) { selectPage(bank.toInt()); });

    // This list is no page of its own: it is built and hidden here by hand, and lies over the
    // middle region when shown.
    valueList_ = new PanelManual_EncoderValueList(nullptr, middle().mainRegion()->rect(), middle().mainRegion());
    valueList_->build();
    valueList_->hide();
    connect(valueList_, &PanelManual_EncoderValueList::valueSelected, this,
            &PanelManual_SplitEncoderView::closeValueList);
    // With other attributes on the encoders, an open list would go on changing one that is no
    // longer there.
    connect(facadeCore, &FacadeCore::activeAttributesChanged, this, &PanelManual_SplitEncoderView::closeValueList);
}

void PanelManual_SplitEncoderView::activate(QVariant context) {
    BasePanel::activate(context);
    closeValueList();
    // Without a context the encoders' family stays. A number outside the known families is
    // ignored, as it would be out of range for lastPage_.
    const int family = context.isValid() ? context.toInt() : consoleDisplay->encoderFamily;
    if (family >= 0 && family < Family::count) {
        consoleDisplay->encoderFamily = family;
        // Comes after the assignment, because the family to log defaults to the encoders' current
        // one.
        logFamilyTool("Wheels");
    }
    flipButton_->setVisible(consoleDisplay->encoderFamily == Family::position);
    // Fills labels, values and button states at once instead of at the next timer call.
    timerInterrupt();
}

/// A list that nobody sees must not take the encoders' turns.
void PanelManual_SplitEncoderView::deactivate() {
    closeValueList();
    BasePanel::deactivate();
}

EncoderBank PanelManual_SplitEncoderView::currentBank() const {
    const int family = consoleDisplay->encoderFamily;
    const QList<EncoderBank> banks = SelectionApi::encoderBanks(family);
    // The remembered id can be missing from the banks of a new selection. The first bank then
    // stands in, but the id is kept, so the chosen bank returns with lights that have it. With no
    // banks at all, value(0) gives a default-constructed one.
    const auto chosen = std::ranges::find(banks, lastPage_.at(family), &EncoderBank::id);
    return chosen == banks.end() ? banks.value(0) : *chosen;
}

std::optional<int> PanelManual_SplitEncoderView::attributeOn(int encoder) const {
    const EncoderBank bank = currentBank();
    // Callers pass a key minus encoderA, so the range is checked before the index is used. An
    // empty label marks an encoder without an attribute.
    if (encoder < 0 || encoder >= consoleEncoderCount || bank.labels[encoder].isEmpty()) return {};
    return bank.attributes[encoder];
}

void PanelManual_SplitEncoderView::selectPage(int bank) {
    // The exchange returns the former bank. Choosing the same one again leaves an open list alone;
    // a real change closes it, as its attribute belonged to the former bank.
    if (std::exchange(lastPage_.at(consoleDisplay->encoderFamily), bank) != bank) closeValueList();
    if (isVisible()) refreshValues();
}

void PanelManual_SplitEncoderView::refreshValues() {
    const EncoderBank bank = currentBank();
    for (int encoder = 0; encoder < consoleEncoderCount; ++encoder) {
        const QString& label = bank.labels[encoder];
        // The text is split at the character with code 1. Three parts are the value and its two
        // neighbours; with any other number only the first part is shown, and the two other texts
        // are cleared.
        const QStringList lines =
            label.isEmpty() ? QStringList() : ProgrammerApi::attributeValueText(bank.attributes[encoder]).split('\1');
        const bool hasNeighbours = lines.size() == 3;
        BaseEncoderPanel& column = columnOf(encoder);
        column.setEncoderLabel(encoder, label);
        column.setEncoderValueText(encoder, lines.value(0));
        column.setEncoderSecondText(encoder, hasNeighbours ? lines[1] : QString());
        column.setEncoderThirdText(encoder, hasNeighbours ? lines[2] : QString());
        // The console's display gets the label and the value too, besides the column on the panel.
        consoleDisplay->encoderLabels[encoder] = label;
        consoleDisplay->setEncoderLabel(encoder, label);
        consoleDisplay->setEncoderText(encoder, lines.value(0));
    }
}

void PanelManual_SplitEncoderView::timerInterrupt() {
    pageStrip_->refresh();
    refreshValues();
    EncoderSplitPanel::timerInterrupt();
    // No fan button has the value 0, so all of them come up while the override is off.
    const int fanMode = ProgrammerApi::encoderPageOverride() ? ProgrammerApi::fanMode() : 0;
    for (GraphicsItemIconButton* button : std::as_const(fanButtons_)) {
        button->setDown(button->buttonValue() == fanMode, true);
    }
    bool isHighlight = false;
    // The result tells whether either mode is on, and the flag which of the two, so at most one
    // button is down.
    const bool isOn = ProgrammerApi::highlightState(&isHighlight);
    highlightButton_->setDown(isOn && isHighlight, true);
    lowlightButton_->setDown(isOn && !isHighlight, true);
}

// --- Keys and touches ---

void PanelManual_SplitEncoderView::buttonDown(QVariant value) {
    // The page strip gets each key first; those that follow are tested by their own ranges.
    pageStrip_->buttonDown(value);
    const int id = value.toInt();
    if (ConsoleKey::IsEncoder(id)) {
        pressEncoder(id - ConsoleKey::encoderA);
    } else if (isFan(id)) {
        // The mode is set before the override goes on. The override lasts until buttonUp(), so
        // fanning works only while the button is held.
        ProgrammerApi::setFanMode(id);
        ProgrammerApi::setEncoderPageOverride(true);
    } else if (id == flip) {
        ProgrammerApi::flipSelectedFixtures();
    } else if (id == lowlight || id == highlight) {
        ProgrammerApi::setHighlight(id == highlight, true);
    }
}

void PanelManual_SplitEncoderView::buttonUp(QVariant value) {
    const int id = value.toInt();
    if (isFan(id)) ProgrammerApi::setEncoderPageOverride(false);
    // Highlight and lowlight are held buttons as well: letting go of either one switches the mode
    // off.
    if (id == lowlight || id == highlight) ProgrammerApi::setHighlight(false, false);
}

void PanelManual_SplitEncoderView::encoderTick(QVariant encoder, int ticks) {
    // Every encoder moves the open list, not just the one that opened it. The test is for
    // presence, so encoder 0 counts as well.
    if (listedEncoder_) return valueList_->encoderTick(encoder, ticks);
    if (const auto attribute = attributeOn(encoder.toInt())) ProgrammerApi::adjustSelectedAttribute(*attribute, ticks);
}

void PanelManual_SplitEncoderView::pressEncoder(int encoder) {
    // Shift comes first, so a shifted press toggles the attribute even while a list is open, and
    // leaves that list open.
    if (consoleDisplay->shiftState()) {
        if (const auto attribute = attributeOn(encoder)) ProgrammerApi::toggleSelectedAttribute(*attribute);
    } else if (listedEncoder_) {
        // The list gets the press before it is closed. If it answers with valueSelected, it is
        // closed twice, which changes nothing.
        valueList_->buttonDown(ConsoleKey::encoderA + encoder);
        closeValueList();
    } else {
        openValueList(encoder);
    }
}

void PanelManual_SplitEncoderView::encoderBubbleClicked(int key) {
    const int encoder = key - ConsoleKey::encoderA;
    // A second touch on the same encoder closes the list, while a touch on another moves the list
    // there. If that one has no attribute, openValueList() returns early and the old list stays.
    if (listedEncoder_ == encoder) return closeValueList();
    openValueList(encoder);
}

void PanelManual_SplitEncoderView::encoderBubbleHome(int key) {
    if (const auto attribute = attributeOn(key - ConsoleKey::encoderA))
        ProgrammerApi::homeSelectedAttribute(*attribute);
}

void PanelManual_SplitEncoderView::openValueList(int encoder) {
    const auto attribute = attributeOn(encoder);
    // Ticks and keys can arrive while the panel is hidden. A list opened then would swallow the
    // turns unseen.
    if (!attribute || !isVisible()) return;
    listedEncoder_ = encoder;
    valueList_->setAttribute(*attribute);
    valueList_->show();
}

void PanelManual_SplitEncoderView::closeValueList() {
    listedEncoder_.reset();
    valueList_->hide();
}

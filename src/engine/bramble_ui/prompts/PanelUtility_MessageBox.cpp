/*
 * Drives one box in several modes from a table that gives each button its value, label, signal and
 * place. build makes the buttons in table order, setMode shows and places those of the mode, and
 * buttonDown finds the pressed value in the same table and emits its signal. build must run before
 * the mode, text or progress is set, as these touch its widgets.
 */
#include "bramble_ui/prompts/PanelUtility_MessageBox.h"

#include "bramble_ui/widgets/GraphicsButton.h"
#include "bramble_ui/widgets/UiTheme.h"

namespace {
using Box = PanelUtility_MessageBox;
constexpr double no = -1;
// The places stand in the order of MessageBoxMode, so a new mode needs a further column in every
// row, and a longer array. A place left out would be 0, which shows the button at the left edge.
// Two buttons at 0.5 and 1.5 are centred, as they cover the footer from 0.5 to 2.5 of its 3
// thirds.
constexpr struct {
    const char* value;
    const char* label;
    void (Box::*signal)();
    std::array<double, 7> place;  ///< in thirds of the footer, by MessageBoxMode
} buttonRows[] = {
    {"ok", QT_TRANSLATE_NOOP("PanelUtility_MessageBox", "OK"), &Box::okPressed, {no, no, 2, no, no, no, no}},
    {"yes", QT_TRANSLATE_NOOP("PanelUtility_MessageBox", "Yes"), &Box::yesPressed, {0.5, 0, no, no, no, no, no}},
    {"no", QT_TRANSLATE_NOOP("PanelUtility_MessageBox", "No"), &Box::noPressed, {1.5, 1, no, no, no, no, no}},
    {"cancel",
     QT_TRANSLATE_NOOP("PanelUtility_MessageBox", "Cancel"),
     &Box::cancelPressed,
     {no, 2, no, no, no, 2, 1.5}},
    {"accept", QT_TRANSLATE_NOOP("PanelUtility_MessageBox", "Accept"), &Box::yesPressed, {no, no, no, no, no, no, 0.5}},
};
}  // namespace

PanelUtility_MessageBox::PanelUtility_MessageBox(BasePanel* rootPanel, const QRectF& rect, QGraphicsItem* parentItem)
    : BasePanel(rootPanel, rect, parentItem) {
    setFooterHeight(60);
}

void PanelUtility_MessageBox::build() {
    text_ = new GraphicsButton(mainRegion()->rect(), mainRegion());
    text_->setMode(GraphicsButton::Mode::Passive);
    text_->setLogged(false);
    text_->setGlossVisible(false);
    text_->setBrushUp(theme().backgroundColor);
    text_->setPenUp(Qt::NoPen);
    for (const auto& row : buttonRows) {
        const QRectF third(0, 0, footerRegion()->width() / 3, footerRegion()->height());
        // The order of the table is kept, because setMode pairs button and row by their index.
        buttons_.push_back(new GraphicsButton(third, footerRegion(), tr(row.label), row.value));
        connect(buttons_.back(), &GraphicsButton::buttonDown, this, &BasePanel::buttonDown);
    }
    constexpr int frameHeight = 35;
    progressFrame_ = new GraphicsItemRoundedRect(
        QRectF(0.1 * mainWidth(), mainHeight() - frameHeight, 0.8 * mainWidth(), frameHeight), mainRegion());
    progressFrame_->setPen(QPen(theme().valueColor));
    progressBar_ = new GraphicsItemRoundedRect({}, progressFrame_);
    progressBar_->setBrush(theme().highlightColor);
    // Comes last, since it needs all the buttons and the progress frame.
    setMode(mode_);
}

void PanelUtility_MessageBox::buttonDown(QVariant value) {
    for (const auto& row : buttonRows) {
        // A value that no row has is ignored.
        if (value.toString() == row.value) return (this->*row.signal)();
    }
}

void PanelUtility_MessageBox::setMode(MessageBoxMode mode) {
    mode_ = mode;
    for (std::size_t i = 0; i < buttons_.size(); ++i) {
        const double place = buttonRows[i].place[static_cast<std::size_t>(mode)];
        buttons_[i]->setVisible(place != no);
        // In a footer 600 wide a button is 200 wide, and place 1.5 puts it at 300. A hidden one
        // waits at 0 instead of at -200.
        buttons_[i]->setX(std::max(place, 0.0) * buttons_[i]->width());
    }
    progressFrame_->setVisible(mode == MessageBoxMode::Progress || mode == MessageBoxMode::ProgressCancel);
    setProgress(0);
}

QString PanelUtility_MessageBox::text() const { return text_->text(); }

void PanelUtility_MessageBox::setText(const QString& text) { text_->setText(text); }

void PanelUtility_MessageBox::setProgress(double fraction) {
    // The bar is a child of the frame and shares its coordinates. It stays 2 inside the edge: in a
    // frame 400 wide, half the progress is a bar of 198.
    QRectF bar = progressFrame_->rect().adjusted(2, 2, -2, -2);
    bar.setWidth(bar.width() * fraction);
    progressBar_->setRect(bar);
}

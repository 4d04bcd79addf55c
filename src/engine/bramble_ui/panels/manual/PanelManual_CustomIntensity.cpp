/*
 * Sets the intensity of the selected fixtures in two ways: buttons and encoder keys fade to a
 * fixed level through buttonDown, while the strip and one encoder step it up or down through
 * adjustIntensity. On each tick the bar at the left is read afresh from the first selected
 * fixture. The table of key levels serves both the icons on the buttons and the handling of the
 * keys, which keeps the two in step.
 */
#include "bramble_ui/panels/manual/PanelManual_CustomIntensity.h"

#include "bramble_ui/facade/FixtureApi.h"
#include "bramble_ui/facade/ProgrammerApi.h"
#include "bramble_ui/facade/SelectionApi.h"
#include "bramble_ui/panels/manual/ToolKeys.h"
#include "bramble_ui/widgets/LevelControls.h"
#include "bramble_ui/widgets/Resources.h"
#include "core/EngineState.h"
#include "library/AttributeFamily.h"

namespace {
constexpr int full = 100;
constexpr double fadeSeconds = 1;
// Counted from 0, so this is the fourth encoder; the others do nothing when turned.
constexpr int levelEncoder = 3;

// Joins the level set by an encoder's key to the picture of that key. The place in the table is
// the encoder's number, so the order of the entries matters.
struct KeyLevel {
    int percent;
    const char* cap;
};
/// By encoder.
constexpr KeyLevel keyLevels[consoleEncoderCount] = {{20, ":/images/encoders/button_a.png"},
                                                     {0, ":/images/encoders/button_b.png"},
                                                     {full, ":/images/encoders/button_c.png"},
                                                     {80, ":/images/encoders/button_d.png"}};

void adjustIntensity(int ticks) { ProgrammerApi::adjustSelectedAttribute(intensityId, ticks); }
}  // namespace

PanelManual_CustomIntensity::PanelManual_CustomIntensity(BasePanel* rootPanel, const QRectF& rect,
                                                         QGraphicsItem* parentItem)
    : BasePanel(rootPanel, rect, parentItem) {
    setHintControlId(1004);
    setLeftWidth(40);
}

void PanelManual_CustomIntensity::build() {
    levelBar_ = new GraphicsItemBargraph(leftRegion()->rect().adjusted(1, 1, -1, -1), leftRegion());
    // The strip ends at 54, and the buttons begin at 56, which leaves a gap of 2 between them.
    auto* const strip = new GraphicsItemTouchRaiseLower(QRectF(2, 2, 52, rect().height() - 4), mainRegion(), 0);
    strip->setLabel(tr("INT"));
    connect(strip, &GraphicsItemTouchRaiseLower::raise, this, [](int, int delta) { adjustIntensity(delta); });
    // Both signals share one function, so the direction is given here by the sign.
    connect(strip, &GraphicsItemTouchRaiseLower::lower, this, [](int, int delta) { adjustIntensity(-delta); });

    const QRectF area = mainRegion()->rect().adjusted(56, 0, 0, 0);
    // Three rows of equal height: full, the five levels between, and out. A height of 240 gives
    // rows of 80.
    const QRectF row(area.topLeft(), QSizeF(area.width(), area.height() / 3));
    addLevelButton(full, tr("Full") + "   100%", row);
    // Its width is a fifth of the row, for the five levels of the loop below. Another level there
    // needs another divisor here.
    QRectF place(row.bottomLeft(), QSizeF(row.width() / 5, row.height()));
    for (const int percent : {10, 20, 50, 80, 90}) {
        addLevelButton(percent, QString::number(percent) + '%', place);
        place.translate(place.width(), 0);
    }
    addLevelButton(0, tr("Out") + " 0%", row.translated(0, 2 * row.height()));
}

void PanelManual_CustomIntensity::addLevelButton(int percent, const QString& text, const QRectF& place) {
    auto* const button = new GraphicsButton(place.adjusted(2, 2, -2, -2), mainRegion(), text, percent);
    const QPen outline(theme().controlLook.border, theme().penWidth);
    button->setBrushUp(theme().intensityDark);
    button->setPenUp(outline);
    button->setPenDown(outline);
    // Looks the button up by its level: 80 finds the fourth key and gets its picture, while 50 is
    // on no key and gets none.
    const auto* const key = std::ranges::find(keyLevels, percent, &KeyLevel::percent);
    if (key != std::end(keyLevels) && !editionFlag) button->setCornerIcon(ui::icon(key->cap));
    connect(button, &GraphicsButton::buttonDown, this, &BasePanel::buttonDown);
}

void PanelManual_CustomIntensity::activate(QVariant context) {
    lightToolEncoders(true);
    consoleDisplay->setKeyColor(ConsoleKey::encoderA, theme().keyActiveColor, 3);
    BasePanel::activate(context);
    // Fills the bar at once, so that it does not show an old level until the next tick.
    timerInterrupt();
    engineLog.Write("Enter Intensity Libraries", LogCode::Control);
}

void PanelManual_CustomIntensity::buttonDown(QVariant value) {
    const int code = value.toInt();
    // A touched button sends its percentage and a key its code, so the two ranges must not
    // overlap. The third encoder's key is encoderA + 2 and yields 100; the button for 50 yields 50
    // as it is.
    const int percent = ConsoleKey::IsEncoder(code) ? keyLevels[code - ConsoleKey::encoderA].percent : code;
    // Codes of other keys that lie outside 0 to 100 are dropped here.
    if (percent >= 0 && percent <= full) ProgrammerApi::setSelectedIntensity(percent, fadeSeconds);
}

void PanelManual_CustomIntensity::encoderTick(QVariant encoder, int ticks) {
    if (encoder.toInt() == levelEncoder) adjustIntensity(ticks);
}

void PanelManual_CustomIntensity::timerInterrupt() {
    // Just the first fixture is shown, so differing levels in the rest of the selection do not
    // appear on the bar.
    const int fixture = SelectionApi::selectedFixtureIndex(0);
    levelBar_->setLevel(FixtureApi::fixtureIntensity(fixture) / full);
    levelBar_->setColor(FixtureApi::fixtureColor(fixture));
}

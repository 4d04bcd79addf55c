/*
 * Draws a key with its lamp and steps the lamp's blinking. Colour, legend and blink phase are kept
 * as state, and paintEvent puts them together: first the cap, then the legend if the lamp is lit
 * or the key is down. Each call of flashTimer moves the blinking on by one step, so its caller
 * sets the tempo.
 */
#include "bramble_ui/frame/surface/SimulationButton.h"

#include <QPainter>

#include "bramble_ui/widgets/Resources.h"
#include "bramble_ui/widgets/UiTheme.h"

namespace {
constexpr int patternSteps = 32;

QString capPath(SimulationButton::Cap cap) {
    // The order must follow that of Cap, whose value is the index.
    static constexpr const char* paths[] = {
        ":/images/controlsurface/transparent/Smily.png",
        ":/images/controlsurface/transparent/Frowny.png",
        ":/images/controlsurface/transparent/EncoderLeft.png",
        ":/images/controlsurface/transparent/EncoderRight.png",
    };
    return paths[static_cast<int>(cap)];
}

QPixmap tinted(QPixmap picture, const QColor& color) {
    if (picture.isNull()) return picture;
    QPainter painter(&picture);
    // SourceIn keeps the picture's alpha and replaces its colours, so only the shape remains.
    painter.setCompositionMode(QPainter::CompositionMode_SourceIn);
    painter.fillRect(picture.rect(), color);
    painter.end();
    return picture;
}
}  // namespace

SimulationButton::SimulationButton(QWidget* parent, ConsoleKeyCode code, Cap cap)
    : QPushButton(parent), code_(code), capPath_(capPath(cap)), ledColor_(theme().keyIdleColor) {
    setFocusPolicy(Qt::NoFocus);
    setAccessibleName(ConsoleKeyName(code));
}

void SimulationButton::setLedColor(const QColor& color) {
    if (std::exchange(ledColor_, color) != color) update();
}

void SimulationButton::setLegendIcon(const QString& path) {
    legendPath_ = path;
    update();
}

void SimulationButton::setPressed(bool down, bool notify) {
    setDown(down);
    // setDown emits nothing by itself, so without notify the key just looks pressed.
    if (notify) emit down ? pressed() : released();
}

void SimulationButton::flashTimer() {
    // Bits are read from the lowest up: the pattern 0xFFFF is lit for 16 steps, then dark for 16.
    // The wrap at 32 keeps the shift within the 32-bit pattern.
    const bool isLit = (pattern_ >> phase_ & 1) != 0;
    phase_ = (phase_ + 1) % patternSteps;
    if (std::exchange(isLit_, isLit) != isLit) update();
}

void SimulationButton::paintEvent(QPaintEvent*) {
    const QPixmap cap = ui::icon(capPath_);
    QRect area({}, (cap.isNull() ? minimumSizeHint() : cap.size()).scaled(size(), Qt::KeepAspectRatio));
    area.moveCenter(rect().center());
    if (isDown()) area.adjust(1, 1, -1, -1);
    if (area.isEmpty()) return;
    QPainter painter(this);
    painter.setRenderHints(QPainter::Antialiasing | QPainter::SmoothPixmapTransform);
    paintCap(painter, area);
    // A key held down shows its legend even in a dark step.
    if (isLit_ || isDown()) paintLegend(painter, area);
}

void SimulationButton::paintCap(QPainter& painter, const QRect& area) const {
    if (const QPixmap cap = ui::icon(capPath_, area.size()); !cap.isNull()) return painter.drawPixmap(area, cap);
    const QColor bare(200, 200, 200);
    QLinearGradient fill(area.topLeft(), area.bottomLeft());
    fill.setColorAt(0, isDown() ? ledColor_ : bare);
    fill.setColorAt(0.4, isDown() ? bare : ledColor_);
    painter.setBrush(fill);
    painter.setPen(Qt::lightGray);
    painter.drawRoundedRect(area, 8, 8);
}

void SimulationButton::paintLegend(QPainter& painter, const QRect& area) const {
    if (!legendPath_.isEmpty()) return painter.drawPixmap(area, tinted(ui::icon(legendPath_, area.size()), ledColor_));
    painter.setFont(theme().handwritingFont);
    painter.setPen(ledColor_);
    painter.drawText(area, Qt::AlignCenter, text());
}

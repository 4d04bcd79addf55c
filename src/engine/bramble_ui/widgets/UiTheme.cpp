/*
 * Fills in the theme's fonts and gradients and picks the look and outline of playlist rows. The
 * colours have their values from the member initialisers before the constructor's body adds the
 * fonts. A row's pen is derived through the same lookup as its look, so both treat an unknown
 * state alike.
 */
#include "bramble_ui/widgets/UiTheme.h"

#include "bramble_ui/widgets/GridCellLayout.h"
#include "bramble_ui/widgets/Resources.h"

namespace {
QFont pixelFont(const QString& family, int pixels) {
    QFont font(family);
    font.setPixelSize(pixels);
    return font;
}

QLinearGradient downwards(const QGradientStops& stops) {
    QLinearGradient gradient(0, 0, 0, 1);
    // The line from 0 to 1 is measured in the filled shape's own box, so one gradient fits items
    // of different heights.
    gradient.setCoordinateMode(QGradient::ObjectBoundingMode);
    gradient.setStops(stops);
    return gradient;
}
}  // namespace

Look::Look(QColor top, QColor middle, QColor bottom, QColor text, QColor border)
    : top(top),
      middle(middle),
      bottom(bottom),
      text(text),
      border(border),
      gradient(downwards({{0, top}, {0.4, middle}, {1, bottom}})) {}

UiTheme::UiTheme()
    : glossGradient(downwards({{0, Qt::white}, {0.5, QColor(255, 255, 255, 200)}, {1, QColor(255, 255, 255, 90)}})) {
    const QString family = ui::fontFamily(ui::Typeface::Text);
    font10px = pixelFont(family, 10);
    font12px = pixelFont(family, 12);
    font14px = pixelFont(family, 14);
    font18px = pixelFont(family, 18);
    font22px = pixelFont(family, 22);
    font70px = pixelFont(family, 70);
    font100px = pixelFont(family, 100);
    handwritingFont = pixelFont(ui::fontFamily(ui::Typeface::Handwriting), 18);
}

void UiTheme::buildCellLayouts(qreal width, qreal height) {
    GridCellLayoutCache::instance().build(int(width), int(height));
}

const Look& UiTheme::playlistLook(int runState) const {
    const std::array looks{&playlistKind0Look, &playlistKind1Look, &playlistKind2Look, &playlistKind3Look,
                           &playlistKind4Look, &playlistKind5Look, &playlistKind6Look};
    // A state outside the table takes entry 0: both -1 and 7 give playlistKind0Look.
    return *looks[runState >= 0 && runState < std::ssize(looks) ? runState : 0];
}

QPen UiTheme::playlistPen(int runState) const {
    const Look& look = playlistLook(runState);
    // Comparing addresses works because playlistLook returns a reference to the member itself, not
    // a copy; only state 6 gets the fixed width 2.
    return {look.border, &look == &playlistKind6Look ? 2 : penWidth};
}

QPen UiTheme::highlightPen() const { return {highlightColor, 2}; }

const UiTheme& theme() {
    // Never destroyed: fonts must not outlive the application object in a destructor of their own.
    static const UiTheme* const one = new UiTheme;
    return *one;
}

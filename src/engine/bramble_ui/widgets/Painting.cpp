/*
 * Draws the shared pieces of the widgets: faces, texts, icons, bars, the drum and badges. Most
 * shapes go through drawFace(), which aligns them to device pixels and keeps the outline inside
 * the rectangle. Labels are first fitted by wrapping and shrinking, then drawn line by line
 * through drawLine(), which cuts with an ellipsis what is still too wide; numbers shrink instead
 * and are never cut. No state is kept between calls apart from a few constant statics, so each
 * function depends on its arguments and the theme.
 */
#include "bramble_ui/widgets/Painting.h"

#include <QCoreApplication>
#include <QRegularExpression>
#include <cmath>
#include <numbers>

#include "bramble_ui/widgets/Resources.h"
#include "bramble_ui/widgets/UiTheme.h"

namespace ui {
namespace {
constexpr qreal glossOpacity = 0.4;
constexpr qreal glossEdgeOpacity = 0.2;
// Each kind of text has its own floor: labels step down to 12, 10 is tried only to save a first
// word, and numbers may go down to 7.
constexpr int smallestLabelPixels = 12;
constexpr int smallestWordPixels = 10;
constexpr int smallestNumberPixels = 7;
/// With room for so many lines a text is a message, which wraps sooner than it shrinks.
constexpr int messageLines = 6;

// A font set in points reports -1 pixels; QFontInfo then tells the size really used.
int pixelSize(const QFont& font) { return font.pixelSize() > 0 ? font.pixelSize() : QFontInfo(font).pixelSize(); }

QFont withPixelSize(QFont font, int pixels) {
    font.setPixelSize(pixels);
    return font;
}

/// The next of the sizes 22, 18, 14 and 12.
QFont oneSizeDown(const QFont& font) {
    const int pixels = pixelSize(font);
    if (pixels <= smallestLabelPixels) return font;
    // Above 22 it takes three quarters, so 30 becomes 22; below that it goes 22, 18, 14, and the
    // 10 that would follow is raised to 12.
    return withPixelSize(font, std::max(smallestLabelPixels, pixels > 22 ? pixels * 3 / 4 : pixels - 4));
}

struct TextBlock {
    QFont font;
    QStringList lines;

    // A font of 18 pixels gives 20.7, rounded to 21, so lines start on whole pixels from one
    // another.
    qreal lineHeight() const { return std::round(pixelSize(font) * 1.15); }
    // At least one, so a rectangle lower than a line still gets its text.
    int linesIn(const QRectF& rect) const { return std::max(1, int(rect.height() / lineHeight())); }
    bool fits(const QRectF& rect) const {
        return lines.size() <= linesIn(rect) &&
               std::ranges::all_of(lines, [&](const QString& line) { return textWidth(line, font) <= rect.width(); });
    }
};

/// Breaks lines at blanks, and a long list of lights, such as "1/4+7/12", behind a plus too.
TextBlock wrapped(const QStringList& paragraphs, const QFont& font, qreal width) {
    // Matches the empty place after a plus, so the sign stays with the part before it: "1/4+" and
    // "7/12".
    static const QRegularExpression behindPlus("(?<=\\+)");
    TextBlock block{font, {}};
    for (const QString& paragraph : paragraphs) {
        // Each paragraph opens its own line, and an empty one stays as a blank line.
        block.lines << QString();
        for (const QString& word : paragraph.split(' ')) {
            // The blank belongs before the first part of a word only. The exchange below empties
            // it, so that the other parts join without one, and a part that goes to a new line
            // drops it.
            QString between = block.lines.last().isEmpty() ? "" : " ";
            // A word that fits the width by itself is never split at its plus signs.
            for (const QString& part : textWidth(word, font) > width ? word.split(behindPlus) : QStringList(word)) {
                const QString longer = block.lines.last() + std::exchange(between, {}) + part;
                // An empty line takes the part even if it is too wide. Such a line stays too wide
                // here, and fits() or drawLine() deals with it.
                if (block.lines.last().isEmpty() || textWidth(longer, font) <= width) {
                    block.lines.last() = longer;
                } else {
                    block.lines << part;
                }
            }
        }
    }
    return block;
}

// Tries the text as it is, then wrapped at full size if there is room for a message, then wrapped
// one and two sizes down; 22 pixels thus lead to 18 and 14. If nothing fits, it goes back to one
// size down and gives up the end of the text.
TextBlock fitted(const QString& text, const QFont& font, const QRectF& rect) {
    const QStringList paragraphs = text.split('\n');
    if (const TextBlock plain{font, paragraphs}; plain.fits(rect)) {
        return plain;
    } else if (plain.linesIn(rect) >= messageLines) {
        if (TextBlock message = wrapped(paragraphs, font, rect.width()); message.fits(rect)) return message;
    }
    TextBlock block = wrapped(paragraphs, oneSizeDown(font), rect.width());
    if (block.fits(rect)) return block;
    // A whole text in small letters says more than half of it in large ones.
    if (TextBlock small = wrapped(paragraphs, oneSizeDown(block.font), rect.width()); small.fits(rect)) return small;

    // The first word tells most of a name.
    const auto hasFirstWord = [&](const TextBlock& tried) {
        // The first line is too wide only if its first piece alone is, as wrapping adds further
        // pieces only while they fit.
        return textWidth(tried.lines.front(), tried.font) <= rect.width();
    };
    const TextBlock tiny = wrapped(paragraphs, withPixelSize(font, smallestWordPixels), rect.width());
    // Goes to the tiny font only if that rescues the first word; otherwise the larger, cut text
    // stays.
    if (!hasFirstWord(block) && hasFirstWord(tiny)) block = tiny;

    const int last = block.linesIn(rect) - 1;
    if (last < block.lines.size()) block.lines = block.lines.first(last) << block.lines.sliced(last).join(' ');
    return block;
}

void drawText(QPainter* painter, const QRectF& rect, const QString& text, const QFont& font, const QColor& color,
              Qt::Alignment alignment) {
    const PainterScope scope(painter);
    painter->setFont(font);
    painter->setPen(color);
    // Without clipping, letters taller than the rectangle still show whole.
    painter->drawText(rect, int(alignment) | Qt::TextSingleLine | Qt::TextDontClip, text);
}

/// Layouts divide the screen into fractions; edges between the device's pixels would be blurred.
QRectF onWholePixels(const QPainter* painter, const QRectF& rect) {
    const QTransform& toDevice = painter->deviceTransform();
    // The bounding box of a turned rectangle isn't the rectangle, and a transform without an
    // inverse offers no way back; both stay as they are.
    if (toDevice.isRotating() || !toDevice.isInvertible()) return rect;
    const QRectF exact = toDevice.mapRect(rect);
    // The corners are rounded, not the size, so rectangles that share an edge still meet. At 1.5
    // device pixels per unit, an edge at 10.3 lies at 15.45, goes to 15 and comes back as 10.
    return toDevice.inverted().mapRect(
        QRectF(exact.topLeft().toPoint().toPointF(), exact.bottomRight().toPoint().toPointF()));
}

QColor withAlpha(QColor color, qreal factor) {
    // Multiplies instead of setting, so a colour that is already translucent gets fainter still.
    color.setAlphaF(float(color.alphaF() * factor));
    return color;
}
}  // namespace

void drawFace(QPainter* painter, const QRectF& rect, const QBrush& fill, const QPen& outline, qreal radius) {
    if (outline.style() == Qt::NoPen && fill.style() == Qt::NoBrush) return;
    // Half of a pen's stroke falls outside its path, so the shape shrinks by that half to keep the
    // outline inside `rect`. A width of 0 counts as 1, since Qt draws such a pen one pixel wide.
    const qreal halfPen = outline.style() == Qt::NoPen ? 0 : std::max(outline.widthF(), 1.0) / 2;
    const PainterScope scope(painter);
    // Plain square fills go without smoothing, which keeps their edges sharp.
    painter->setRenderHint(QPainter::Antialiasing, radius > 0 || halfPen > 0);
    painter->setBrush(fill);
    painter->setPen(outline);
    painter->drawRoundedRect(inset(onWholePixels(painter, rect), halfPen), radius, radius);
}

void drawGloss(QPainter* painter, const QRectF& rect, qreal radius) {
    // The gradient ends half-way down the whole face: a clip would leave the corners jagged.
    QLinearGradient shine(rect.topLeft(), rect.bottomLeft());
    for (const auto& [place, color] : theme().glossGradient.stops()) {
        // Halving the places squeezes the theme's gradient into the upper half; a stop at 1 lands
        // on 0.5.
        shine.setColorAt(place / 2, withAlpha(color, glossOpacity));
    }
    // So close behind the half-way point this makes a hard edge, and all below it stays clear.
    shine.setColorAt(0.501, Qt::transparent);
    drawFace(painter, rect, shine, Qt::NoPen, radius);

    // The light and dark edge lines are shorter by half the radius at both ends, so they don't
    // stick out at the round corners.
    const QRectF edge = rect.adjusted(radius / 2, 0, -radius / 2, 0);
    painter->fillRect(QRectF(edge.left(), edge.top(), edge.width(), 1), withAlpha(Qt::white, glossEdgeOpacity));
    painter->fillRect(QRectF(edge.left(), edge.bottom() - 1, edge.width(), 1), withAlpha(Qt::black, glossEdgeOpacity));
}

qreal textWidth(const QString& text, const QFont& font) { return QFontMetricsF(font).horizontalAdvance(text); }

qreal labelHeight(const QString& text, const QFont& font, qreal width) {
    // Wraps at the given font and never shrinks it: three lines at 12 pixels take 3 times 14, so
    // 42.
    const TextBlock block = wrapped(text.split('\n'), font, width);
    return block.lines.size() * block.lineHeight();
}

QString nameAnd(const QString& name, const QString& rest, const QFont& font, qreal width) {
    const qreal room = width - textWidth(rest, font);
    // `rest` is kept whole and the name gets what is left. Without room for two letters and an
    // ellipsis the name is dropped altogether, which also covers a negative room.
    const bool saysNothing = room < textWidth(name.left(2) + u'…', font);
    return (saysNothing ? QString() : QFontMetricsF(font).elidedText(name, Qt::ElideRight, room)) + rest;
}

void drawLabel(QPainter* painter, const QRectF& rect, const QString& text, const QFont& font, const QColor& color,
               Qt::Alignment alignment) {
    if (text.isEmpty()) return;
    const TextBlock block = fitted(text, font, rect);
    // Two lines of 16 in a height of 40 leave 8, so centred text starts 4 down. If a single line
    // is taller than the rectangle this is negative, and centred text sticks out equally above and
    // below.
    const qreal spare = rect.height() - block.lines.size() * block.lineHeight();
    const qreal above = alignment & Qt::AlignTop ? 0 : alignment & Qt::AlignBottom ? spare : spare / 2;
    QRectF place(rect.left(), rect.top() + above, rect.width(), block.lineHeight());
    for (const QString& line : block.lines) {
        // The vertical alignment is already used up in `above`; within its own strip each line is
        // centred.
        drawLine(painter, place, line, block.font, color, (alignment & Qt::AlignHorizontal_Mask) | Qt::AlignVCenter);
        place.translate(0, place.height());
    }
}

void drawLine(QPainter* painter, const QRectF& rect, const QString& text, const QFont& font, const QColor& color,
              Qt::Alignment alignment) {
    if (text.isEmpty()) return;
    const bool fits = textWidth(text, font) <= rect.width();
    drawText(painter, rect, fits ? text : QFontMetricsF(font).elidedText(text, Qt::ElideRight, rect.width()), font,
             color, alignment);
}

void drawLineUpwards(QPainter* painter, const QRectF& rect, const QString& text, const QFont& font,
                     const QColor& color) {
    const PainterScope scope(painter);
    painter->translate(rect.bottomLeft());
    painter->rotate(-90);
    drawLine(painter, {{}, rect.size().transposed()}, text, font, color, Qt::AlignLeft | Qt::AlignVCenter);
}

void drawNumber(QPainter* painter, const QRectF& rect, const QString& text, const QFont& font, const QColor& color,
                Qt::Alignment alignment) {
    QFont fitting = font;
    // Goes down pixel by pixel until the text fits or reaches the floor; what is still too wide
    // then runs over the sides uncut.
    while (textWidth(text, fitting) > rect.width() && pixelSize(fitting) > smallestNumberPixels) {
        fitting.setPixelSize(pixelSize(fitting) - 1);
    }
    drawText(painter, rect, text, fitting, color, alignment);
}

void drawIcon(QPainter* painter, const QRectF& rect, const QPixmap& icon, qreal opacity) {
    if (icon.isNull() || rect.isEmpty()) return;
    // Keeps the proportions: an icon of 64 by 32 in a square of 40 becomes 40 by 20, centred.
    QRectF target({}, icon.deviceIndependentSize().scaled(rect.size(), Qt::KeepAspectRatio).toSize());
    target.moveCenter(rect.center());
    target = onWholePixels(painter, target);
    const PainterScope scope(painter);
    painter->setRenderHint(QPainter::SmoothPixmapTransform);
    // Multiplied with the painter's own opacity, so an icon in a faded item fades along.
    painter->setOpacity(painter->opacity() * opacity);
    // The source rectangle counts the pixmap's real pixels, unlike the target, so the whole
    // picture is used at any pixel ratio.
    painter->drawPixmap(target, icon, icon.rect());
}

void drawIcon(QPainter* painter, const QRectF& rect, const QString& path, qreal opacity) {
    // Asks for the picture at the size of the shorter side. A layout too narrow for its padding
    // can make this negative, and then nothing is drawn.
    const int side = qRound(std::min(rect.width(), rect.height()));
    if (side > 0) drawIcon(painter, rect, icon(path, QSize(side, side)), opacity);
}

void drawKnob(QPainter* painter, const QRectF& rect, int encoder) {
    static const std::array<QString, 4> knobs{":/images/encoders/KnobBugs-01.png", ":/images/encoders/KnobBugs-02.png",
                                              ":/images/encoders/KnobBugs-03.png", ":/images/encoders/KnobBugs-04.png"};
    // Any other index, such as -1, draws nothing.
    if (encoder >= 0 && encoder < std::ssize(knobs)) drawIcon(painter, rect, knobs[encoder]);
}

void drawBar(QPainter* painter, const QRectF& track, qreal level, const QBrush& fill) {
    if (level <= 0) return;
    QRectF bar = track;
    // Any level above 0 shows at least one pixel: 0.002 of a track of 200 would be 0.4. Levels
    // above 1 stop at the top.
    bar.setTop(track.bottom() - std::max(1.0, track.height() * std::min(level, 1.0)));
    drawFace(painter, bar, fill, Qt::NoPen, 2);
}

QRectF drawHandle(QPainter* painter, const QRectF& track, qreal level, bool hollow) {
    // On a track 100 high that ends at 200, level 0.25 gives 175, and the handle reaches from 172
    // to 178.
    const qreal y = std::round(track.bottom() - track.height() * std::clamp(level, 0.0, 1.0));
    const QRectF handle(track.left() - 2, y - 3, track.width() + 4, 6);
    // One pixel larger all round, this rim sets the handle off from the bar beneath. The returned
    // rectangle leaves it out.
    drawFace(painter, inset(handle, -1), theme().backgroundColor, Qt::NoPen, 3);
    drawFace(painter, handle, hollow ? QBrush() : QBrush(theme().valueColor), QPen(theme().valueColor, 1), 2);
    return handle;
}

void drawCursorRing(QPainter* painter, QPointF centre, const QColor& color, qreal radius) {
    const PainterScope scope(painter);
    painter->setRenderHint(QPainter::Antialiasing);
    painter->setBrush(Qt::NoBrush);
    // The wider ring goes first; the coloured one covers its middle and leaves a rim of one unit
    // on both sides, which shows on any background.
    for (const QPen& pen : {QPen(theme().backgroundColor, 4.5), QPen(color, 2.5)}) {
        painter->setPen(pen);
        painter->drawEllipse(centre, radius, radius);
    }
}

void drawDrum(QPainter* painter, const QRectF& rect, qreal offset) {
    const UiTheme& look = theme();
    QLinearGradient body(rect.topLeft(), rect.bottomLeft());
    body.setStops({{0, look.controlLook.middle}, {0.5, look.greyControlLook.middle}, {1, look.controlLook.middle}});
    drawFace(painter, rect, body, QPen(look.upLook.middle, look.penWidth), look.controlRadius);

    // The ribs stand evenly on a cylinder, so they crowd and fade towards its ends.
    constexpr qreal ribPitch = 14;
    const qreal radius = rect.height() / 2 - 2;
    // The length along the surface from the middle to the end of the visible half: a height of 104
    // gives a radius of 50 and about 78.5.
    const qreal quarterTurn = radius * std::numbers::pi / 2;
    // Only the remainder of the offset counts, as the ribs repeat every 14. The start is rounded
    // up to whole pitches so that no rib is missed at the top: six pitches here, so -84 at offset
    // 0, which the next line skips as hidden, and -70 is the first drawn.
    for (qreal arc = std::fmod(offset, ribPitch) - std::ceil(quarterTurn / ribPitch) * ribPitch; arc < quarterTurn;
         arc += ribPitch) {
        if (arc <= -quarterTurn) continue;
        // 1 in the middle and 0 at the ends; squared below, it makes the bright lines fade faster
        // than the ribs crowd.
        const qreal light = std::cos(arc / radius);
        const QRectF rib(rect.left() + 4, rect.center().y() + radius * std::sin(arc / radius) - 1, rect.width() - 8, 1);
        painter->fillRect(rib, withAlpha(look.backgroundColor, 0.8));
        painter->fillRect(rib.translated(0, 1), withAlpha(look.valueColor, 0.35 * light * light));
    }
}

void drawDeleteBadge(QPainter* painter, QPointF centre, qreal turn) {
    drawIcon(painter, squareAt(centre, 20), ":/images/circle red.png");
    const PainterScope scope(painter);
    painter->setRenderHint(QPainter::Antialiasing);
    painter->translate(centre.toPoint());
    // `turn` counts quarter turns: 0 leaves the bar lying, 1 sets it upright.
    painter->rotate(turn * 90);
    painter->fillRect(QRectF(-5, -1.5, 10, 3), theme().valueColor);
}

void drawDeleteButton(QPainter* painter, const QRectF& rect, qreal uncovered) {
    if (uncovered <= 0) return;
    const PainterScope scope(painter);
    // Clips instead of narrowing, so the button is revealed from the left at its full size: at 0.5
    // a button of 60 shows its left 30. Intersecting keeps a clip the painter already had.
    painter->setClipRect(QRectF(rect.topLeft(), QSizeF(rect.width() * uncovered, rect.height())), Qt::IntersectClip);
    drawFace(painter, rect, theme().deleteColor, QPen(theme().valueColor, theme().penWidth), 6);
    // The context is spelled out because this is a free function without a tr() of its own;
    // translations are looked up under that name.
    drawNumber(painter, inset(rect, 2), QCoreApplication::translate("GraphicsItemIconButton", "Delete"),
               theme().font12px, theme().valueColor);
}

QColor textColorOn(const QColor& fill) {
    // Undoes the sRGB curve, since luminance adds up only in linear light.
    const auto linear = [](qreal c) { return c <= 0.04045 ? c / 12.92 : std::pow((c + 0.055) / 1.055, 2.4); };
    const qreal luminance =
        0.2126 * linear(fill.redF()) + 0.7152 * linear(fill.greenF()) + 0.0722 * linear(fill.blueF());
    // Near 0.18 black and white have equal contrast to the fill. Pure red comes to 0.21 and gets
    // the background colour as text, pure blue with 0.07 the value colour.
    return luminance > 0.18 ? theme().backgroundColor : theme().valueColor;
}

QRectF squareAt(QPointF centre, qreal side) { return {centre.x() - side / 2, centre.y() - side / 2, side, side}; }

// A negative `by` makes the rectangle larger, which the rims around bars and handles use.
QRectF inset(const QRectF& rect, qreal by) { return rect.adjusted(by, by, -by, -by); }

}  // namespace ui

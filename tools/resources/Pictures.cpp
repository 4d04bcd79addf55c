// A row of icons.tsv names what is drawn on a grid of 24 x 24:
//   name, name@90   that glyph of the icon font, turned clockwise
//   text:2x         these letters
//   draw: ...       the SVG in drawings/ that is named after the picture
//   none            nothing
// "+name" behind a glyph or a drawing adds that glyph as a badge, in the row's second colour.
#include <QPainter>
#include <QPainterPath>
#include <QRawFont>
#include <QSvgRenderer>
#include <numbers>

#include "Makers.h"
#include "Table.h"

namespace {
constexpr qreal grid = 24;
constexpr int glyphSize = 512;
const QString iconFont = "/usr/share/fonts/truetype/materialdesignicons-webfont/materialdesignicons-webfont.ttf";
const QString iconNames = "/usr/share/fonts-materialdesignicons-webfont/css/materialdesignicons.css";

struct Row {
    // The first colour paints the base and the last one the badge, so a row with a single colour
    // uses it for both. The name loses its first two characters.
    explicit Row(const QStringList& cells)
        : name(cells[0].mid(2)),
          size(cells[1].section('x', 0, 0).toInt(), cells[1].section('x', 1).toInt()),
          base(cells[2]),
          colours(cells[3].split('+')) {
        // Splits at the last plus, if only lowercase letters and hyphens follow: home@90+plus
        // gives home@90 and plus, while text:+1 stays whole.
        static const QRegularExpression withBadge(R"(^(.*)\+([a-z-]+)$)");
        if (const auto found = withBadge.match(base); found.hasMatch()) {
            base = found.captured(1);
            badge = found.captured(2);
        }
    }
    // Such pictures get wider letters, a smaller scale and no keyline.
    bool IsOnControlSurface() const { return name.contains("controlsurface"); }

    QString name;  ///< below the root of the resources
    QSize size;
    QString base, badge;
    QStringList colours;
};

// Holds what all pictures share, the fonts and the style sheet that maps glyph names to codes, so
// these are loaded once. The helpers work in grid units, and Draw sets up the transform from there
// to pixels.
class Painter {
  public:
    explicit Painter(const QString& sources)
        : sources_(sources), names_(ReadFile(iconNames)), letters_(LoadFont(sources + "/fonts/Varela-Regular.ttf")) {
        letters_.setPixelSize(glyphSize);
    }
    QImage Draw(const Row& row, int scale) const;

  private:
    QPainterPath Glyph(const QString& nameAndTurn) const;
    QPainterPath Letters(const QString& text, qreal width) const;
    void DrawBase(QPainter& painter, const Row& row, const QRectF& whole) const;

    const QString sources_;
    const QString names_;
    const QRawFont icons_{iconFont, glyphSize};
    QFont letters_;
};

QPainterPath Painter::Glyph(const QString& nameAndTurn) const {
    constexpr qreal baseline = 448;
    const QString name = nameAndTurn.section('@', 0, 0);
    // Takes the glyph's hexadecimal code from the style sheet. The colon required after the name
    // keeps home from matching home-plus.
    const auto code = QRegularExpression("\\.mdi-" + name + R"(::?before\s*\{\s*content: "\\(\w+))").match(names_);
    if (!code.hasMatch()) Fail("the icon font has no glyph " + name);
    const QString letter(QChar(code.captured(1).toUShort(nullptr, 16)));
    // The steps act from the last to the first: the outline, whose baseline is at 0, moves down by
    // 448, shrinks from 512 to 24 units, which puts the baseline at 21, and turns about the centre
    // at 12, 12. Without @ the angle is 0.
    QTransform place = QTransform::fromTranslate(grid / 2, grid / 2);
    place.rotate(nameAndTurn.section('@', 1).toInt()).translate(-grid / 2, -grid / 2);
    place.scale(grid / glyphSize, grid / glyphSize).translate(0, baseline);
    return place.map(icons_.pathForGlyph(icons_.glyphIndexesForString(letter).value(0)));
}

QPainterPath Painter::Letters(const QString& text, qreal width) const {
    constexpr qreal height = 14;
    QPainterPath path;
    path.addText(0, 0, letters_, text);
    path += QPainterPathStroker(QPen(Qt::black, glyphSize * 0.05, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin))
                .createStroke(path);
    const QRectF box = path.boundingRect();
    // The tighter side decides: an outline of 1000 x 400 at width 22 gives min(0.022, 0.035) =
    // 0.022.
    const qreal scale = std::min(width / box.width(), height / box.height());
    QTransform place = QTransform::fromTranslate(grid / 2, grid / 2);
    return place.scale(scale, scale).translate(-box.center().x(), -box.center().y()).map(path);
}

void Painter::DrawBase(QPainter& painter, const Row& row, const QRectF& whole) const {
    const QColor colour(row.colours.front());
    if (row.base.startsWith("draw:")) {
        // The picture a/b.png has its drawing in a_b.svg.
        const QString file = QString(row.name).replace('/', '_').replace(".png", ".svg");
        QSvgRenderer drawing(ReadFile(sources_ + "/drawings/" + file));
        if (!drawing.isValid()) Fail("cannot draw " + file);
        drawing.render(&painter, whole);
    } else if (row.base.startsWith("text:")) {
        // 42 units exceed the grid: at the scale of 0.8 they take 1.4 times the picture's height,
        // so long texts need a picture at least that wide.
        painter.fillPath(Letters(row.base.section(':', 1), row.IsOnControlSurface() ? 42 : 22), colour);
    } else if (row.base != "none") {
        painter.fillPath(Glyph(row.base), colour);
    }
}

/// A thin dark line around everything: white would drown in the glossy strips.
QImage WithKeyline(const QImage& picture) {
    constexpr int directions = 12;
    const qreal width = picture.height() / 48.0;
    QImage result(picture.size(), picture.format());
    result.fill(Qt::transparent);
    QPainter painter(&result);
    painter.setRenderHint(QPainter::SmoothPixmapTransform);
    // Copies shifted around a circle widen the shape by the line's width. SourceIn then recolours
    // them within their own alpha, and the picture itself goes on top.
    for (int i = 0; i < directions; ++i) {
        const qreal angle = 2 * std::numbers::pi * i / directions;
        painter.drawImage(QRectF(result.rect()).translated(width * std::cos(angle), width * std::sin(angle)), picture);
    }
    painter.setCompositionMode(QPainter::CompositionMode_SourceIn);
    painter.fillRect(result.rect(), QColor(0, 0, 0, 128));
    painter.setCompositionMode(QPainter::CompositionMode_SourceOver);
    painter.drawImage(0, 0, picture);
    return result;
}

QImage Painter::Draw(const Row& row, int scale) const {
    QImage picture(row.size * scale, QImage::Format_ARGB32_Premultiplied);
    picture.fill(Qt::transparent);
    QPainter painter(&picture);
    painter.setRenderHint(QPainter::Antialiasing);
    const qreal unit = picture.height() / grid * (row.IsOnControlSurface() ? 0.8 : 1);
    painter.translate(QRectF(picture.rect()).center());
    painter.scale(unit, unit);
    painter.translate(-grid / 2, -grid / 2);
    // Kept before the base shrinks, since the badge is placed on the full grid. Shrinking works
    // from the grid's top left corner and frees the lower right, where the badge's disc covers 11
    // to 24.
    const QTransform onGrid = painter.transform();
    if (!row.badge.isEmpty()) painter.scale(0.86, 0.86);
    // Hands over the whole picture in grid units: 96 x 48 pixels at full scale run from -12 to 36
    // across, so a drawing fills a wide picture and not just the square.
    DrawBase(painter, row, onGrid.inverted().mapRect(QRectF(picture.rect())));
    if (!row.badge.isEmpty()) {
        constexpr qreal centre = 17.5, radius = 6.5, width = 11;
        painter.setTransform(onGrid);
        painter.setPen(Qt::NoPen);
        painter.setBrush(QColor(0x141414));
        painter.drawEllipse(QPointF(centre, centre), radius, radius);
        painter.translate(centre - width / 2, centre - width / 2);
        painter.scale(width / grid, width / grid);
        painter.fillPath(Glyph(row.badge), QColor(row.colours.back()));
    }
    // Painting must end before the picture is returned or handed to WithKeyline.
    painter.end();
    return row.IsOnControlSurface() ? picture : WithKeyline(picture);
}
}  // namespace

QStringList MakePictures(const QString& sources, const QString& target) {
    const Painter painter(sources);
    QStringList names;
    for (const QStringList& cells : ReadTable(sources + "/icons.tsv", 5)) {
        const Row row(cells);
        // Such a picture is neither drawn nor listed in the names returned.
        if (QFile::exists(sources + "/" + row.name)) continue;  // kept as a file
        for (const int scale : {1, 2}) {
            names += scale == 1 ? row.name : QString(row.name).replace(".png", "@2x.png");
            WritePicture(target + "/" + names.back(), painter.Draw(row, scale));
        }
    }
    return names;
}

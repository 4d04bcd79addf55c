/*
 * Builds a PDF report from rows of text cells and puts it on disk at the end. The constructor sets
 * up the device and starts painting; after it come NewPage for each page, PrintRow for the rows
 * and finally Close, which replaces the file at the path. PrintRow moves down and passes its cells
 * to PrintCell, which draws boxes and lines as the column asks and leaves the text to DrawText.
 * Positions are kept in points and become device dots when something is drawn, and the text style
 * carries over from one cell to the next.
 */
#include "scripting/reports/PdfWriterClass.h"

#include "core/EngineState.h"
#include "core/LogFileClass.h"
#include "core/SafeFile.h"

namespace {
/// The device counts tenths of a point, so that letters are measured finely enough.
constexpr int dotsPerPoint = 10;

QRectF InDots(const QRectF& points) { return {points.topLeft() * dotsPerPoint, points.size() * dotsPerPoint}; }
// Half a point wide, which is 5 dots.
QPen Pen(const QColor& colour) { return {colour, 0.5 * dotsPerPoint}; }
}  // namespace

PdfWriterClass::PdfWriterClass(const QString& path, const PageOptions& options, const QString& title)
    : path_(path), pointsPerUnit_(options.pointsPerUnit) {
    engineLog.Write("Creating PDF: " + path, LogCode::Software);
    file_.open(QIODevice::WriteOnly);
    device_.setTitle(title);
    device_.setCreator(QString::asprintf(" Software Version %d.%02d.%03d by Meridax", engineVersion.major,
                                         engineVersion.minor, engineVersion.build));
    // 72 points to the inch make 720 dots per inch, the scale that WidthOf and LineHeight divide
    // out again.
    device_.setResolution(72 * dotsPerPoint);
    device_.setPageLayout({QPageSize(options.paper), options.orientation, {}});
    const QMarginsF margins(options.left, options.top, options.right, options.bottom);
    // The layout itself has no margins, so the painter's origin is the corner of the paper and
    // this rectangle has to carry them. They come in the caller's unit: at 72 points per unit, 0.5
    // takes off 36 points.
    printable_ = device_.pageLayout().fullRect(QPageLayout::Point) - margins * pointsPerUnit_;
    painter_.begin(&device_);
    painter_.setPen(Pen(Qt::black));
}

// A height of 0 or less stands for the usual one, which is already in points; a greater one is in
// the caller's unit.
double PdfWriterClass::ReservedHeight(double height) const {
    constexpr double usual = 8;
    return height > 0 ? height * pointsPerUnit_ : usual;
}

void PdfWriterClass::NewPage(double headerHeight, double footerHeight) {
    footerHeight_ = ReservedHeight(footerHeight);
    engineLog.Write("Adding PDF Page", LogCode::Software);
    // The device starts with its first page open, so just the later calls add one.
    if (pageNumber_++ > 0) device_.newPage();
    // Without this, the style of the last cell would carry over to the new page.
    style_ = {"Helvetica", 8};
    ResetPosition();
    // Comes after ResetPosition, so that the room for the header stands.
    y_ = ReservedHeight(headerHeight);
}

bool PdfWriterClass::Close() {
    engineLog.Write("Closing PDF", LogCode::Software);
    // Ending the painter completes the PDF data, so it has to come first. If it fails, ReplaceFile
    // isn't called and the file at the path stays as it was.
    return painter_.end() && ReplaceFile(path_, file_.data());
}

QFont PdfWriterClass::FontOf(const Style& style) const {
    // Tied to the device, so that font metrics come in its dots and not in those of a screen.
    return {QFont(style.family, style.size, style.isBold ? QFont::Bold : QFont::Normal, style.isItalic), &device_};
}

double PdfWriterClass::WidthOf(const Run& run) const {
    return QFontMetricsF(FontOf(run.style)).horizontalAdvance(run.text) / dotsPerPoint;
}

// Follows the style left by the text drawn last, so a size that a cell sets counts for the height
// from the next cell on.
double PdfWriterClass::LineHeight() const { return QFontMetricsF(FontOf(style_)).height() / dotsPerPoint; }

/// Never empty. A command that the end of the text cuts off does nothing.
std::vector<PdfWriterClass::Run> PdfWriterClass::ReadRuns(QStringView text) const {
    static const QMap<QChar, QString> families = {{'C', "Courier"}, {'H', "Helvetica"}, {'T', "Times"}};
    constexpr int largest = 144;
    std::vector<Run> runs = {{style_, 0, {}}};
    while (!text.isEmpty()) {
        const QChar command = text.front() == '\\' && text.size() > 1 ? text[1] : QChar();
        // "\FC12" is a command of five characters, family and size; "\TB", "\U3" and "\D3" have
        // three. "\TBHi" thus prints "Hi" in bold.
        const qsizetype length = command == 'F' ? 5 : QStringView(u"TUD").contains(command) ? 3 : 0;
        if (length == 0) {
            // A backslash before any other character is dropped and the character kept, so two of
            // them print one.
            if (text.front() == '\\') text = text.mid(1);
            runs.back().text += text.left(1);
            text = text.mid(1);
            continue;
        }
        if (text.size() < length) break;
        const QChar letter = text[2];
        // The new run takes style and drop from the one before. It is built as a temporary, so
        // runs.back() is read before the vector can grow and move.
        Run& run = runs.emplace_back(Run{runs.back().style, runs.back().drop, {}});
        if (const int size = text.mid(3, 2).toInt(); command == 'F') {
            // An unknown family or a size out of range changes nothing, but the command is still
            // taken out of the text.
            if (families.contains(letter) && size >= 1 && size <= largest) {
                run.style.family = families[letter];
                run.style.size = size;
            }
        } else if (command != 'T') {
            // Moves add up, so "\U3" after "\D3" returns to the line. digitValue is -1 for
            // anything but a digit, which max turns into no move.
            run.drop += std::max(letter.digitValue(), 0) * (command == 'D' ? 1 : -1);
        } else if (QStringView(u"NBIX").contains(letter)) {
            // N matches neither comparison and so clears both; X sets both.
            run.style.isBold = letter == 'B' || letter == 'X';
            run.style.isItalic = letter == 'I' || letter == 'X';
        }
        text = text.mid(length);
    }
    return runs;
}

/// What doesn't fit into the frame's width is left out.
void PdfWriterClass::DrawText(const QString& text, QChar alignment, const QRectF& frame) {
    constexpr qsizetype mostLetters = 4000;  // more than any paper is wide
    std::vector<Run> runs = ReadRuns(text);
    double width = 0;
    for (auto run = runs.begin(); run != runs.end(); ++run) {
        const auto fits = [&](qsizetype count) {
            return width + WidthOf({run->style, 0, run->text.left(count)}) <= frame.width();
        };
        const qsizetype size = std::min(run->text.size(), mostLetters);
        const auto counts = std::views::iota(1, int(size) + 1);
        // If the whole run is too wide, a binary search finds its longest beginning that fits. The
        // counts start at 1, so the distance to the first that doesn't fit is the number of
        // letters kept: when 1 to 3 fit, it is 3.
        const qsizetype fitting = fits(size) ? size : std::ranges::partition_point(counts, fits) - counts.begin();
        const bool isCut = fitting < run->text.size();
        run->text.truncate(fitting);
        width += WidthOf(*run);
        if (!isCut) continue;
        // Drops the later runs too, so that a short one can't slip into the space left by the cut.
        runs.erase(run + 1, runs.end());
        break;
    }
    // Of a frame 100 wide with 40 of text, "C" leaves 30 on the left and "R" 60; any other letter
    // starts at the left edge.
    double x = frame.left() + (frame.width() - width) * (alignment == 'C' ? 0.5 : alignment == 'R' ? 1 : 0);
    for (const Run& run : runs) {
        painter_.setFont(FontOf(run.style));
        const QPointF corner = QPointF(x, frame.top() + run.drop) * dotsPerPoint;
        // drawText wants the baseline, so the ascent is added to the top. Runs of different sizes
        // therefore line up at their tops.
        painter_.drawText(corner + QPointF(0, QFontMetricsF(painter_.font()).ascent()), run.text);
        x += WidthOf(run);
    }
    // After a cut this is the style at that point; commands in the text left out have no effect.
    style_ = runs.back().style;
}

void PdfWriterClass::PrintCell(const QString& text, const QString& column) {
    // "L30%G1CFF0000Bbt" means left-aligned, 30 percent of the printable width, a grey pen, a red
    // fill and lines at bottom and top. Each part may be missing, so every column matches, even an
    // empty one.
    static const QRegularExpression form(R"(^(?<align>.?)(?<width>[\d.]*)(?<percent>%?)(?<rule>-[\d.]*)?(?<grey>G\d*)?)"
                                         R"((?:C(?<fill>[[:xdigit:]]{6}))?(?:B(?<sides>[blrt]*))?)");
    const auto parts = form.match(column);
    const double unit = parts.captured("percent").isEmpty() ? pointsPerUnit_ : printable_.width() / 100;
    const QRectF frame(printable_.topLeft() + QPointF(x_, y_),
                       QSizeF(parts.captured("width").toDouble() * unit, LineHeight()));
    const QRectF box = InDots(frame);
    // Pen and brush stay as a column sets them.
    if (parts.hasCaptured("grey")) painter_.setPen(Pen(Qt::gray));
    if (parts.hasCaptured("fill")) painter_.setBrush(QColor('#' + parts.captured("fill")));
    QString sides = parts.captured("sides");
    const bool hasAllSides =
        std::ranges::all_of(QStringView(u"blrt"), [&](QChar side) { return sides.contains(side); });
    // A grey pen or a fill draws the whole box even when no side is named.
    if (parts.hasCaptured("grey") || parts.hasCaptured("fill") || hasAllSides) painter_.drawRect(box);
    // A rule is a line along the top in place of the text, which is skipped below.
    if (parts.hasCaptured("rule")) sides += 't';
    if (sides.contains('t')) painter_.drawLine(box.topLeft(), box.topRight());
    if (sides.contains('b')) painter_.drawLine(box.bottomLeft(), box.bottomRight());
    if (sides.contains('l')) painter_.drawLine(box.topLeft(), box.bottomLeft());
    if (sides.contains('r')) painter_.drawLine(box.topRight(), box.bottomRight());
    // Comes after the box, so that a fill doesn't cover the text.
    if (!parts.hasCaptured("rule")) DrawText(text, column.isEmpty() ? 'L' : column.front(), frame);
    x_ += frame.width();
}

void PdfWriterClass::PrintRow(const QStringList& cells, const QStringList& columns, double spaceBefore) {
    y_ += spaceBefore < 0 ? -spaceBefore * LineHeight() : spaceBefore * pointsPerUnit_;
    x_ = 0;
    for (qsizetype i = 0; i < cells.size(); ++i) {
        // Without columns the cells share the width and are centred, so four of them get "C25%"
        // each. When there are fewer columns than cells, the last column serves the rest.
        PrintCell(cells[i], columns.isEmpty() ? QString("C%1%").arg(100.0 / double(cells.size()))
                                              : columns[std::min(i, columns.size() - 1)]);
    }
}

/*
 * Draws cue lists and cues as rounded gradient boxes coloured by their state. Both delegates get
 * the box from drawBox and place their texts by the inner rectangle it returns. The height of a
 * cue and the lines painted in it both follow from its timing parts, so sizeHint and paintRecord
 * have to change together.
 */
#include "tarsel_ui/views/CueDelegates.h"

#include "bramble_ui/widgets/Resources.h"

namespace {
constexpr int partHeight = 30;
constexpr QColor pink(255, 90, 90);

/// Gives the rectangle inside it.
QRect drawBox(QPainter* painter, const QRect& rect, QColor top, QColor bottom, int alpha, const QColor& outline) {
    top.setAlpha(alpha);
    bottom.setAlpha(alpha);
    QLinearGradient gradient(0, rect.top(), 0, rect.bottom());
    gradient.setStops({{0, top}, {1, bottom}});
    painter->setBrush(gradient);
    painter->setPen(roundPen(outline));
    // Half of the three-pixel pen falls outside the path; two pixels of margin keep the outline
    // within the cell.
    const QRect inner = rect.adjusted(2, 2, -2, -2);
    painter->drawRoundedRect(inner, 4, 4);
    return inner;
}

void drawIcon(QPainter* painter, int x, int y, int size, const QString& path) {
    painter->drawPixmap(x, y, ui::icon(path, {size, size}));
}

void drawPartLine(QPainter* painter, QRect line, const QRect& inner, const QString& number, const QString& label,
                  const CuePartProxy& part) {
    drawText(painter, line, Qt::AlignLeft | Qt::AlignVCenter, Qt::lightGray, 16, number);
    // Measured from the box and not from the line, so labels stand in one column although further
    // parts are indented by 10.
    line.setLeft(inner.left() + 100);
    const QString shown = QFontMetrics(cellFont(10)).elidedText(label, Qt::ElideRight, line.width());
    drawText(painter, line, Qt::AlignLeft | Qt::AlignTop, Qt::white, 10, shown);
    // The bits 1, 2, 4, 8, 16 and 32 ask for six times, drawn from left to right in columns of at
    // least a seventh of the box.
    for (unsigned family = 1; family <= 32; family *= 2) {
        const QString text = part.timeText(family);
        drawText(painter, line, Qt::AlignLeft | Qt::AlignBottom, Qt::lightGray, 10, text);
        // In a narrow tile a long time pushes the next one on.
        line.setLeft(line.left() + std::max(inner.width() / 7, painter->fontMetrics().horizontalAdvance(text + "  ")));
    }
}
}  // namespace

void CueListDelegate::paintRecord(QPainter* painter, const QRect& rect, const CueListRecord& list,
                                  bool isSelected) const {
    // Indexed by the state's number, so order and length must match that enum.
    const QColor stateColours[] = {Qt::gray, Qt::yellow, pink, Qt::red};
    const QRect inner =
        drawBox(painter, rect, grey(40), stateColours[int(list.state)], 127, isSelected ? Qt::blue : grey(20));
    const int middle = (inner.width() - 4) / 2;
    const QRect name(inner.left() + 4, inner.top(), middle + 8, inner.height());
    drawText(painter, name, Qt::AlignLeft | Qt::AlignTop | Qt::TextWordWrap, Qt::lightGray, 10, list.displayText());
    int x = middle;
    for (const char* icon : {":/icons/images/play64x64.png", ":/icons/images/pause64x64.png",
                             ":/icons/images/stop64x64.png", ":/icons/images/record64x64.png"}) {
        // x grows before each drawing: the first icon stands at middle + 16, the fourth at middle
        // + 64.
        drawIcon(painter, x += 16, inner.top() + 4, 16, icon);
    }
    drawIcon(painter, rect.right() - 20, rect.top() + 4, 16, ":/icons/images/info64x64.png");
}

QSize CueDelegate::sizeHint(const QStyleOptionViewItem&, const QModelIndex& index) const {
    const CueProxy* const cue = CueListProxy::recordAt(index);
    // Each part takes 30 pixels and the box 10 more, so three parts give 100.
    return {250, cue == nullptr ? partHeight : partHeight * int(cue->parts.size()) + 10};
}

void CueDelegate::paintRecord(QPainter* painter, const QRect& rect, const CueProxy& cue, bool isSelected) const {
    const std::pair<QColor, const char*> looks[] = {
        {grey(20), ":/icons/images/empty64x64.png"},         // no state
        {Qt::red, ":/icons/images/redplay64x64.png"},        // running
        {Qt::yellow, ":/icons/images/yellowstop64x64.png"},  // done
        {Qt::gray, ":/icons/images/greystop64x64.png"},      // released
        {pink, ":/icons/images/pinkpause64x64.png"},         // halted
    };
    const auto& [colour, icon] = looks[int(cue.state)];
    const QRect inner = drawBox(painter, rect, colour, grey(40), 80, isSelected ? Qt::blue : grey(10));
    drawIcon(painter, inner.left() + 3, inner.top() + 2, 32, icon);
    const QRect head(QPoint(inner.left() + 36, inner.top()), QPoint(inner.right(), inner.top() + 35));
    // The first part shares its line with the cue's name, so a cue must have at least one part
    // here.
    drawPartLine(painter, head, inner, cue.numberText(), cue.name, cue.parts.front());
    for (std::size_t i = 1; i < cue.parts.size(); ++i) {
        const CuePartProxy& part = cue.parts[i];
        // Part i lies 30 * i below the head and 6 further in: the second part starts 36 pixels
        // below the top of the box.
        const QRect line = head.adjusted(10, 6, 0, 0).translated(0, partHeight * int(i));
        // Part 1 adds the letter A to the cue's number, part 2 the letter B.
        drawPartLine(painter, line, inner, cue.numberText() + QChar('A' + part.part - 1), part.label, part);
    }
}

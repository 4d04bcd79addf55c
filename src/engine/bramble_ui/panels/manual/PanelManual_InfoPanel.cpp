/*
 * Fills a grid of passive cells with the attributes of one selected light, or covers it with a
 * text view that holds an HTML report, depending on the side tab. A change of tab, light or zoom
 * ends in showTab(), as do activation and the timer; it reads the data anew and hands it to
 * showTable() or the text view. position_ picks the light and firstColumn_ the first attribute in
 * sight, while attributeCount_, set by the last showTab(), bounds the zooming. build() has to run
 * first, since the rest uses the items it makes.
 */
#include "bramble_ui/panels/manual/PanelManual_InfoPanel.h"

#include <QGraphicsTextItem>

#include "bramble_ui/facade/ProgrammerApi.h"
#include "bramble_ui/facade/SelectionApi.h"
#include "bramble_ui/panels/manual/ToolKeys.h"
#include "bramble_ui/widgets/GraphicsButton.h"
#include "bramble_ui/widgets/Resources.h"

namespace {
constexpr int tabWidth = 120;
constexpr int ticksPerRefresh = 5;
/// So many fields of an attribute tell of its present value, and have the colour of its source.
constexpr int valueFields = 6;
}  // namespace

PanelManual_InfoPanel::PanelManual_InfoPanel(const QRectF& rect, QGraphicsItem* parentItem)
    : BaseGridPanel(nullptr, rect, parentItem, 12, 5) {
    setLeftWidth(tabWidth);
    setColumnSpacing(0);
    setRowSpacing(0);
}

// The index of a name becomes its button's value, which buttonDown() casts to a Report, so the
// names must stand in the order of that enum.
void PanelManual_InfoPanel::build() {
    const QStringList names{tr("Selected") + '\n' + tr("Lights"), tr("Show"), tr("Locks"), tr("Media")};
    const qreal pitch = leftRegion()->height() / static_cast<qreal>(names.size());
    for (int tab = 0; tab < names.size(); ++tab) {
        tabs_.append(new GraphicsButton({1, tab * pitch + 1, tabWidth - 2, pitch - 2}, leftRegion(), names[tab], tab));
        connect(tabs_.back(), &GraphicsButton::buttonDown, this, &BasePanel::buttonDown);
    }

    // Cells are stored row by row. relayout() and showTable() work out row and column from the
    // index alone and depend on this order.
    for (int place = 0; place < rows() * columns(); ++place) {
        auto* const cell = new GraphicsButton({}, mainRegion());
        cell->setMode(GraphicsButton::Mode::Passive);
        cell->setPenUp(QPen(theme().bubbleColor));
        cell->setTextFont(place % columns() == 0 ? theme().font10px : theme().font12px);
        cell->setRadius(0);
        cell->setGlossVisible(false);
        cells_.append(cell);
        appendItem(cell);
    }
    BaseGridPanel::build();

    background_ = new GraphicsItemRoundedRect(mainRegion()->geometry(), this);
    background_->setBrush(theme().backgroundColor);
    background_->setGlossVisible(false);
    // The text is a child of the background, so a report longer than the panel is cut off at its
    // edge.
    background_->setFlag(QGraphicsItem::ItemClipsChildrenToShape);
    textView_ = new QGraphicsTextItem(background_);
    textView_->setFont(theme().font14px);
    textView_->setTextWidth(mainWidth());
    textView_->setDefaultTextColor(theme().valueColor);
}

/// The light's type needs two lines, and the names of the fields more room than what they hold.
void PanelManual_InfoPanel::relayout() {
    BaseGridPanel::relayout();
    // The divisors make room for the double first row and the wider first column. With 5 columns
    // and a width of 520 the unit is 100: column 0 is 120 wide, column 1 starts at 120 and column
    // 4 ends at 520.
    const qreal rowHeight = mainHeight() / (rows() + 1.0), columnWidth = mainWidth() / (columns() + 0.2);
    for (int place = 0; place < cells_.size(); ++place) {
        const int row = place / columns(), column = place % columns();
        const QRectF cell(column == 0 ? 0 : (column + 0.2) * columnWidth, row == 0 ? 0 : (row + 1) * rowHeight,
                          column == 0 ? 1.2 * columnWidth : columnWidth, row == 0 ? 2 * rowHeight : rowHeight);
        cells_[place]->setRect(cell);
    }
}

void PanelManual_InfoPanel::activate(QVariant context) {
    BasePanel::activate(context);
    lightToolEncoders(false);
    showTab();
}

// position_ and firstColumn_ stay as they are, so coming back to the lights tab shows the same
// place.
void PanelManual_InfoPanel::buttonDown(QVariant tab) {
    tab_ = static_cast<InfoApi::Report>(tab.toInt());
    showTab();
}

void PanelManual_InfoPanel::timerInterrupt() {
    // The counter is tested before it goes up, so the first call refreshes, then the sixth, the
    // eleventh and so on.
    if (ticks_++ % ticksPerRefresh == 0) showTab();
}

// If firstColumn_ lies past the last attribute, zoomIn(0) clamps it and calls back here. From
// column 9 with 4 attributes it goes to 3, and the second pass draws the table.
void PanelManual_InfoPanel::showTab() {
    for (GraphicsButton* tab : std::as_const(tabs_)) tab->setInverted(tab->buttonValue() == tab_);
    std::optional<CurrentFixtureAttributeDisplayData> light;
    if (tab_ == InfoApi::lights) light = InfoApi::currentFixtureAttributes(position_, firstColumn_, columns() - 1);
    attributeCount_ = light ? static_cast<int>(light->rows.size()) : 0;
    background_->setVisible(!light);
    // A lights tab without a light ends here too, with attributeCount_ at 0, so that zooming in is
    // barred.
    if (!light) return textView_->setHtml(InfoApi::buildInfoReport(tab_));
    // The light before this one may have had more attributes.
    if (firstColumn_ > 0 && firstColumn_ >= attributeCount_) return zoomIn(0);
    showTable(*light);
}

void PanelManual_InfoPanel::showTable(const CurrentFixtureAttributeDisplayData& light) {
    const QStringList heading{tr("Light") + ": " + light.number, light.label, light.manufacturer, light.type,
                              tr("Addr") + ": " + light.addresses};
    const QStringList headers = InfoApi::attributeHeaders();
    const QColor fill = ProgrammerApi::isBlindMode() ? theme().groupColor : theme().backgroundColor;
    for (int place = 0; place < cells_.size(); ++place) {
        // The heading row gives field -1. With 5 columns, place 7 is row 1, column 2: field 0 of
        // the attribute at firstColumn_ + 1.
        const int field = place / columns() - 1, column = place % columns();
        // An index outside the list, -1 included, yields a default entry, which leaves the columns
        // after the last attribute blank.
        const auto attribute = light.rows.value(firstColumn_ + column - 1);
        const bool isOfValue = column > 0 && field >= 0 && field < valueFields && attribute.source != LevelSource::None;
        GraphicsButton& cell = *cells_[place];
        // heading and headers are indexed unchecked: they need an entry for every column and for
        // every row below the heading.
        cell.setText(field < 0 ? heading[column] : column == 0 ? headers[field] : attribute.fields.value(field));
        cell.setTextBrush(isOfValue ? theme().levelTextColors[static_cast<int>(attribute.source)] : theme().valueColor);
        cell.setBrushUp(fill);
    }
}

// --- The side buttons ---

void PanelManual_InfoPanel::pageForward(int lights) {
    // Wraps past the end: from position 4 of 5, one step leads to 0. The lower bound of 1 avoids a
    // division by zero when nothing is selected.
    position_ = (position_ + lights) % std::max(SelectionApi::selectedFixtureCount(), 1);
    showTab();
}

void PanelManual_InfoPanel::pageBack(int lights) {
    // A step past the start lands on the last light, however large it is: from position 1 of 5,
    // three back gives 4.
    position_ = position_ >= lights ? position_ - lights : std::max(SelectionApi::selectedFixtureCount() - 1, 0);
    showTab();
}

bool PanelManual_InfoPanel::canPageForward() const { return position_ < SelectionApi::selectedFixtureCount() - 1; }

void PanelManual_InfoPanel::zoomIn(int attributes) {
    // zoomOut() comes here with a negative count. At least one attribute stays in sight, and the
    // inner max keeps the upper bound from falling below 0 when there are none.
    firstColumn_ = std::clamp(firstColumn_ + attributes, 0, std::max(attributeCount_ - 1, 0));
    showTab();
}

QPixmap PanelManual_InfoPanel::pageForwardIcon() const { return ui::icon(":/images/icons/light_next.png"); }
QPixmap PanelManual_InfoPanel::pageBackIcon() const { return ui::icon(":/images/icons/light_prev.png"); }
QPixmap PanelManual_InfoPanel::zoomInIcon() const { return ui::icon(":/images/icons/page+active.png"); }
QPixmap PanelManual_InfoPanel::zoomOutIcon() const { return ui::icon(":/images/icons/page-active.png"); }

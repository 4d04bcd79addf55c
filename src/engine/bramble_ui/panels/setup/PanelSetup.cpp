/*
 * Builds the set-up screen from a table of pages and switches between them. The table's order
 * gives the order of the buttons and the index of each page in pages_, and currentPage_ is that
 * same index. The pages are made once in build and afterwards only shown, hidden and activated.
 * The calls that reach for the current page therefore need build to have run.
 */
#include "bramble_ui/panels/setup/PanelSetup.h"

#include "bramble_ui/frame/ConsoleDisplay.h"
#include "bramble_ui/panels/setup/PanelSetup_DMX.h"
#include "bramble_ui/panels/setup/PanelSetup_Network.h"
#include "bramble_ui/panels/setup/PanelSetup_QuorlanStations.h"
#include "bramble_ui/panels/setup/PanelSetup_Rooms.h"
#include "bramble_ui/panels/setup/PanelSetup_ShowFile.h"
#include "bramble_ui/panels/setup/PanelSetup_Software.h"
#include "bramble_ui/panels/setup/PanelSetup_System.h"
#include "bramble_ui/panels/setup/PanelSetup_WallStation.h"
#include "bramble_ui/prompts/FormRows.h"

namespace {
template <class Page>
BasePanel* makePage(PanelSetup* setup) {
    auto* const page = new Page(setup, setup->mainRegion()->rect(), setup->mainRegion());
    // Only a page that declares an exitSetup signal is connected. The check is made at compile
    // time, so the other pages need no such signal.
    if constexpr (requires { &Page::exitSetup; }) {
        QObject::connect(page, &Page::exitSetup, setup, &PanelSetup::setupDismissed);
    }
    return page;
}

// The caption is marked for translation in the table and translated by tr in build, when the
// button is made.
struct PageRow {
    const char* caption;
    BasePanel* (*make)(PanelSetup*);
};
constexpr PageRow pageRows[] = {
    {QT_TRANSLATE_NOOP("PanelSetup", "System"), makePage<PanelSetup_System>},
    {QT_TRANSLATE_NOOP("PanelSetup", "Network"), makePage<PanelSetup_Network>},
    {QT_TRANSLATE_NOOP("PanelSetup", "Input/Output"), makePage<PanelSetup_DMX>},
    {QT_TRANSLATE_NOOP("PanelSetup", "Rooms"), makePage<PanelSetup_Rooms>},
    {QT_TRANSLATE_NOOP("PanelSetup", "NSB"), makePage<PanelSetup_QuorlanStations>},
    {QT_TRANSLATE_NOOP("PanelSetup", "Wall Station Mode"), makePage<PanelSetup_WallStation>},
    {QT_TRANSLATE_NOOP("PanelSetup", "Software"), makePage<PanelSetup_Software>},
    {QT_TRANSLATE_NOOP("PanelSetup", "Show File"), makePage<PanelSetup_ShowFile>},
};
}  // namespace

PanelSetup::PanelSetup(const QRectF& rect, QGraphicsItem* parentItem) : BasePanel(nullptr, rect, parentItem) {
    setRightWidth(iconButtonSize);
    setLeftWidth(180);
    mainRegion()->setZValue(1);
}

void PanelSetup::build() {
    // The left column is shared out evenly among the rows, eight at present, so a new row makes
    // each button lower.
    const QSizeF cell(leftRegion()->width(), leftRegion()->height() / std::size(pageRows));
    for (const PageRow& row : pageRows) {
        // Taken before the page is appended, so it is the index that this page is about to get.
        // The button's handler keeps it by value.
        const std::size_t index = pages_.size();
        const QRectF place = QRectF(QPointF(0, index * cell.height()), cell).adjusted(2, 2, -2, -2);
        auto* const button = new GraphicsButton(place, leftRegion(), tr(row.caption));
        button->setMode(GraphicsButton::Mode::Radio);
        // Set before the connection is made, so the initial state can't call showPage while pages_
        // is still incomplete.
        button->setDown(index == currentPage_, true);
        connect(button, &GraphicsButton::buttonDown, this, [this, index] { showPage(index); });

        BasePanel* const page = pages_.emplace_back(row.make(this));
        page->build();
        // Pages start hidden, and activate brings out the current one.
        page->setPanelVisible(false);
    }
    addIconButton(this, rightRegion(), {}, {":/images/icons/lock.png", tr("Lock"), "LOCK", "Setup Lock"});
    addIconButton(this, rightRegion(), QPointF(0, mainHeight() - iconButtonSize),
                  {":/images/icons/cancel.png", tr("Exit"), "EXIT", "Setup Exit"});
}

void PanelSetup::activate(QVariant) {
    currentPage()->setVisible(true);
    currentPage()->activate({});
}

void PanelSetup::setPanelVisible(bool visible) {
    // The page is told only when the screen goes from visible to hidden, and before the base class
    // changes the visibility. Hiding a hidden screen doesn't deactivate the page again.
    if (isVisible() && !visible) currentPage()->deactivate();
    BasePanel::setPanelVisible(visible);
}

void PanelSetup::showOwnButtons(bool shown) {
    for (QGraphicsItem* const button : rightRegion()->childItems()) button->setVisible(shown);
}

void PanelSetup::showPage(std::size_t page) {
    // The old page has to be hidden before currentPage_ changes, since currentPage() finds it
    // through that index. Pressing the button of the page already shown hides it and activates it
    // afresh.
    currentPage()->setPanelVisible(false);
    currentPage_ = page;
    activate({});
}

void PanelSetup::buttonDown(QVariant value) {
    // The power key leaves the screen as Exit does.
    if (value == "EXIT" || value == ConsoleKey::power) emit setupDismissed();
    if (value == "LOCK") consoleDisplay->displayLockPanel();
}

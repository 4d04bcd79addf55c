/*
 * Builds the buttons round the main region once, inside the panel's side and footer regions, and
 * then keeps the side ones in step with whatever panel is shown. follow() asks that panel by
 * dynamic_cast which abilities it has; one that it lacks leaves its button passive and dim. A
 * press on a side button only goes out again as a signal with the button's character, for the
 * receiver to act on. Footer buttons carry key codes and are wired straight to the panel or to the
 * global consoleDisplay, which therefore has to be set before they are built.
 */
#include "bramble_ui/screen/SideButtons.h"

#include "bramble_ui/frame/ConsoleDisplay.h"
#include "bramble_ui/frame/PanelInterfaces.h"
#include "bramble_ui/widgets/GraphicsButton.h"
#include "bramble_ui/widgets/Painting.h"
#include "bramble_ui/widgets/Resources.h"
#include "bramble_ui/widgets/UiTheme.h"

namespace {
using Mode = GraphicsButton::Mode;

// A column is cut into six, of which the table below uses cells 0 to 3, counted from the top. In a
// column 600 high a cell is 100, so cell 2 starts at 200.
constexpr int cellsInColumn = 6;
constexpr int cellsInFooter = 3;
constexpr qreal unusableOpacity = 0.3;
constexpr char zoomInIcon[] = ":/images/icons/zoom_+.png";
constexpr char zoomOutIcon[] = ":/images/icons/zoom_-.png";

// The id serves both as the key into buttons_ and as the value sent with a press. A null icon
// means that no picture is set, as for the selection, which shows text.
struct SideButtonRow {
    char16_t id;
    bool isRight;
    int cell;
    const char* icon;
};
constexpr SideButtonRow sideButtonRows[] = {
    {SideButtons::previous, false, 0, ":/images/icons/pagedown_active.png"},
    {SideButtons::zoomIn, false, 1, zoomInIcon},
    {SideButtons::zoomOut, false, 2, zoomOutIcon},
    {SideButtons::aerial, false, 3, ":/images/icons/airplane.png"},
    {SideButtons::next, true, 0, ":/images/icons/pageup_active.png"},
    {SideButtons::selection, true, 1, nullptr},
    {SideButtons::filter, true, 2, ":/images/icons/filter.png"},
    {SideButtons::info, true, 3, ":/images/icons/info.png"},
};

// The mode is given anew each time, since an earlier panel without the ability has left the button
// passive.
void offer(GraphicsButton* button, bool isUsable, Mode mode) {
    button->setMode(isUsable ? mode : Mode::Passive);
    button->setOpacity(isUsable ? 1 : unusableOpacity);
}

QPixmap iconOr(const QPixmap& icon, const char* standard) { return icon.isNull() ? ui::icon(standard) : icon; }
}  // namespace

SideButtons::SideButtons(BasePanel& screen) {
    for (const SideButtonRow& row : sideButtonRows) {
        GraphicsItemRoundedRect* const column = row.isRight ? screen.rightRegion() : screen.leftRegion();
        const qreal height = column->height() / cellsInColumn;
        const QString id{QChar(row.id)};
        auto* const button =
            new GraphicsButton(ui::inset(QRectF(0, row.cell * height, column->width(), height), 1), column, {}, id);
        button->setId(id);
        if (row.icon != nullptr) button->setPixmap(ui::icon(row.icon));
        connect(button, &GraphicsButton::buttonDown, this, &SideButtons::buttonDown);
        connect(button, &GraphicsButton::buttonUp, this, &SideButtons::buttonUp);
        // An id used with buttons_[] needs a row in the table: QMap's operator[] adds a null
        // pointer for a missing key, and the call through it would crash.
        buttons_[row.id] = button;
    }
}

void SideButtons::follow(BasePanel& shown, bool stepsThroughLights) {
    // Paging goes by what onTop() returns, zoom and views by the panel itself.
    followPaging(*shown.onTop(), stepsThroughLights);
    followZoom(shown);
    followViews(shown);
}

void SideButtons::followPaging(const BasePanel& shown, bool stepsThroughLights) {
    const auto* const pages = dynamic_cast<const PageablePanel*>(&shown);
    // Stepping through lights makes both buttons usable, even where the panel has no pages.
    offer(buttons_[next], stepsThroughLights || (pages && pages->canPageForward()), Mode::Momentary);
    offer(buttons_[previous], stepsThroughLights || (pages && pages->canPageBack()), Mode::Momentary);
    if (stepsThroughLights) {
        buttons_[next]->setPixmap(ui::icon(":/images/icons/light_next.png"));
        buttons_[previous]->setPixmap(ui::icon(":/images/icons/light_prev.png"));
        // Going on would put the page pictures over the light ones just set.
        return;
    }
    // Set on every call, because another panel or the stepping through lights may have left other
    // pictures here.
    buttons_[next]->setPixmap(iconOr(pages ? pages->pageForwardIcon() : QPixmap(), ":/images/icons/page+active.png"));
    buttons_[previous]->setPixmap(iconOr(pages ? pages->pageBackIcon() : QPixmap(), ":/images/icons/page-active.png"));
}

void SideButtons::followZoom(const BasePanel& shown) {
    const auto* const zoom = dynamic_cast<const ZoomablePanel*>(&shown);
    offer(buttons_[zoomIn], zoom && zoom->canZoomIn(), Mode::Momentary);
    offer(buttons_[zoomOut], zoom && zoom->canZoomOut(), Mode::Momentary);
    buttons_[zoomIn]->setPixmap(iconOr(zoom ? zoom->zoomInIcon() : QPixmap(), zoomInIcon));
    buttons_[zoomOut]->setPixmap(iconOr(zoom ? zoom->zoomOutIcon() : QPixmap(), zoomOutIcon));
}

void SideButtons::followViews(const BasePanel& shown) {
    const auto* const report = dynamic_cast<const InfoPanel*>(&shown);
    offer(buttons_[info], report != nullptr, Mode::Toggle);
    if (report && report->isInfoShown()) buttons_[info]->setDown(true, true);

    const auto* const overview = dynamic_cast<const AerialViewPanel*>(&shown);
    offer(buttons_[aerial], overview != nullptr, Mode::Toggle);
    if (overview) buttons_[aerial]->setDown(overview->isAerialViewShown(), true);

    const auto* const filtered = dynamic_cast<const FilterablePanel*>(&shown);
    offer(buttons_[filter], filtered != nullptr, Mode::Toggle);
    // Either one is enough: filter index 0 with fence room 3 still counts as in force.
    if (filtered) showFilter(filtered->currentFilterIndex() != 0 || filtered->currentFenceRoom() != 0);
}

// One light is shown by its number, otherwise the bare count appears: light 12 alone gives #12,
// five lights give 5, none gives 0.
void SideButtons::showSelection(int count, int onlyNumber, bool isCaptured) {
    GraphicsButton* const button = buttons_[selection];
    button->setTopCenterText(count == 1 ? '#' + QString::number(onlyNumber) : QString::number(count));
    button->setBottomCenterText(isCaptured ? QCoreApplication::translate("TabPanel", "CAPT") : QString());
    button->setInverted(isCaptured);
}

// Swaps the middle colours of the two looks, so that a raised button has the pressed colour while
// a filter is in force.
void SideButtons::showFilter(bool isInForce) {
    buttons_[filter]->setBrushUp((isInForce ? theme().downLook : theme().upLook).middle);
    buttons_[filter]->setBrushDown((isInForce ? theme().upLook : theme().downLook).middle);
}

// Moves the button only; the colours from showFilter() stay and still tell of a filter in force.
void SideButtons::raiseFilterButton() { buttons_[filter]->setDown(false, true); }

FooterButtons::FooterButtons(BasePanel& screen) {
    GraphicsItemRoundedRect* const footer = screen.footerRegion();
    const QSizeF cell(screen.leftRegion()->width(), footer->height() / cellsInFooter);
    // Rows count upwards: in a footer 150 high, fromBottom 0 has its top edge at 100 and
    // fromBottom 2 at 0.
    const auto add = [&](qreal x, int fromBottom, ConsoleKeyCode key, const char* icon, const QString& text = {}) {
        const QRectF place({x, footer->height() - (fromBottom + 1) * cell.height()}, cell);
        auto* const button = new GraphicsButton(ui::inset(place, 1), footer, text, key);
        button->setPixmap(ui::icon(icon));
        return button;
    };
    const qreal right = footer->width() - cell.width();
    for (GraphicsButton* button : {add(right, 0, ConsoleKey::edit, ":/images/icons/edit-mono.png"),
                                   add(right, 1, ConsoleKey::help, ":/images/icons/help_blue.png"),
                                   add(right, 2, ConsoleKey::release, ":/images/icons/release_blue.png")}) {
        QObject::connect(button, &GraphicsButton::buttonDown, &screen, &BasePanel::buttonDown);
    }

    shift_ =
        add(0, 0, ConsoleKey::leftShift, ":/images/icons/shift.png", QCoreApplication::translate("TabPanel", "SHIFT"));
    // Toggle keeps Shift down after the finger has left it, so that another button can be touched
    // meanwhile.
    shift_->setMode(Mode::Toggle);
    GraphicsButton* const power =
        add(0, 1, ConsoleKey::power, ":/images/icons/wrench.png", QCoreApplication::translate("TabPanel", "Power"));
    pin_ = add(0, 2, ConsoleKey::hold, ":/images/icons/un_pin.png", QCoreApplication::translate("TabPanel", "Pin"));
    pin_->setPixmapDown(ui::icon(":/images/icons/pin.png"));
    // The main window receives these through consoleDisplay and handles them like keys of the
    // surface model.
    for (GraphicsButton* button : {shift_, power, pin_}) {
        QObject::connect(button, &GraphicsButton::buttonDown, consoleDisplay, &ConsoleDisplay::touchKeyDown);
    }
    // Shift alone reports its release too, because the shift state holds until a key-up arrives.
    QObject::connect(shift_, &GraphicsButton::buttonUp, consoleDisplay, &ConsoleDisplay::touchKeyUp);
}

void FooterButtons::showPinned(bool isPinned) { pin_->setInverted(isPinned); }

void FooterButtons::releaseShift() { shift_->setDown(false); }

/*
 * Shows the filtered fixtures page by page in cells, and turns touches, wheels, keys and faders
 * into selections and levels. Most changes end in updateCells, which works out the pages afresh,
 * keeps the current page in range and refills the cells. Two covers, the aerial view and the info
 * panel, lie hidden over the cells; while one is shown it takes the ticks, and the info panel also
 * takes paging and zooming. Only the instance on the console may touch key lights and the stored
 * zoom level at start.
 */
#include "bramble_ui/panels/manual/PanelManual_FixtureGrid.h"

#include "bramble_ui/facade/FixtureApi.h"
#include "bramble_ui/facade/MemoryApi.h"
#include "bramble_ui/facade/PlaybackStateClass.h"
#include "bramble_ui/facade/ProgrammerApi.h"
#include "bramble_ui/facade/SelectionApi.h"
#include "bramble_ui/facade/SettingsApi.h"
#include "bramble_ui/frame/ConsoleDisplay.h"
#include "bramble_ui/frame/KeyLights.h"
#include "bramble_ui/panels/common/MemoryFaderBank.h"
#include "bramble_ui/panels/manual/PanelManual_AerialView.h"
#include "bramble_ui/panels/manual/PanelManual_InfoPanel.h"
#include "bramble_ui/panels/manual/PreviewCell.h"
#include "bramble_ui/widgets/GridCellLayout.h"
#include "bramble_ui/widgets/LevelControls.h"
#include "bramble_ui/widgets/UiTheme.h"
#include "core/LogFileClass.h"

namespace {
/// Columns and rows.
constexpr std::array<QSize, 5> zoomLevels{{{5, 2}, {10, 2}, {10, 4}, {20, 3}, {20, 5}}};
constexpr int lastZoomLevel = zoomLevels.size() - 1;
constexpr int wheelWidth = 45;
// The covers share the main region with the cells and must lie above them.
constexpr qreal coverZ = 900;

/// -1 for what is no cell's id.
int fixtureOfCell(const QVariant& id) {
    // Cells use the ids from firstId up to just below twice that, so firstId + 7 is fixture 7. Key
    // codes below firstId turn negative here and are refused.
    const int fixture = id.toInt() - GraphicsItemFixtureState::firstId;
    return fixture >= 0 && fixture < GraphicsItemFixtureState::firstId ? fixture : -1;
}

/// A fader takes a light over when it reaches its level, from whichever side it comes.
bool picksUp(int from, int to, int level) {
    constexpr int tolerance = 100;
    // Values run in thousandths, and sharing the same hundred counts as being there: a fader at
    // 430 takes over a light at 480 at once.
    if (level / tolerance == from / tolerance) return true;
    // Otherwise the move must reach or cross the level. From 200 towards a light at 700, 650 is
    // not enough and 710 is.
    return level > from ? to >= level : to <= level;
}

/// The light's colour; at a quarter of its brightness as soon as the light is on at all.
QColor bumpKeyColor(const FixtureCellData& light) {
    // One percent gives 0.2575 and 100 percent gives 1, so a dim light can still be told from one
    // that is off, which gives 0.
    const float level = light.percent > 0 ? static_cast<float>(std::min(light.percent, 100)) * 0.0075f + 0.25f : 0;
    // Black would leave the key dark although the light is on, so white takes its place.
    const QColor color = light.color.isValid() && light.color.value() > 0 ? light.color : QColor(Qt::white);
    // Only the brightness is scaled. The upper bound keeps rounding from pushing it past 1, which
    // fromHsvF would reject.
    return QColor::fromHsvF(color.hsvHueF(), color.hsvSaturationF(), std::min(color.valueF() * level, 1.0f)).toRgb();
}
}  // namespace

PanelManual_FixtureGrid::PanelManual_FixtureGrid(BasePanel* rootPanel, const QRectF& rect, QGraphicsItem* parentItem,
                                                 Instance instance)
    : BaseGridPanel(rootPanel, rect, parentItem, 1, 1), instance_(instance) {
    setRightWidth(wheelWidth);
    // Must run before build, where setZoomLevel looks up the layouts.
    UiTheme::buildCellLayouts(mainWidth(), mainHeight());
    mainRegion()->setId("FixtureGrid:Main");
    setHintControlId(0);
}

void PanelManual_FixtureGrid::build() {
    auto* const wheel = new GraphicsItemLevelWheel(rightRegion()->rect(), rightRegion());
    connect(wheel, &GraphicsItemLevelWheel::mouseWheel, this,
            [](const QVariant&, int ticks) { ProgrammerApi::adjustSelectedAttribute(0, ticks); });
    connect(wheel, &GraphicsItemLevelWheel::full, this, [] { ProgrammerApi::setSelectedIntensity(100, 0); });
    connect(wheel, &GraphicsItemLevelWheel::out, this, [] { ProgrammerApi::setSelectedIntensity(0, 0); });

    aerialView_ = new PanelManual_AerialView(mainRegion()->rect(), mainRegion());
    infoPanel_ = new PanelManual_InfoPanel(mainRegion()->rect(), mainRegion());
    // Both covers are built and hidden before the first zoom level is set, since later code asks
    // them whether they are shown without checking that they exist.
    for (BasePanel* cover : std::initializer_list<BasePanel*>{aerialView_, infoPanel_}) {
        cover->build();
        cover->setZValue(coverZ);
        cover->hide();
    }
    connect(aerialView_, &PanelManual_AerialView::pageSelected, this, [this](int page) {
        hideAerialView();
        showPage(page);
        engineLog.Write("Go to fixture page " + QString::number(page), LogCode::Select);
    });
    // Nothing is saved here, as the level has just been read or is a fixed default. Away from the
    // console the grid starts with the most cells.
    setZoomLevel(isOnConsole() ? SettingsApi::fixtureGridZoomLevel() : lastZoomLevel, false);
}

void PanelManual_FixtureGrid::activate(QVariant context) {
    BasePanel::activate(context);
    updateCells();
    // The cells are refreshed for every instance, but the keys belong to the one on the console.
    if (!isOnConsole()) return;
    lightRestingKeys();
    lightPinKey();
    consoleDisplay->setKeyLight(ConsoleKey::edit, theme().ledBlue, Blink::steady);
    ProgrammerApi::updateRecordKeyLed();
    if (isInfoShown()) infoPanel_->activate(context);
    engineLog.Write("Display fixture grid ", LogCode::Control);
}

void PanelManual_FixtureGrid::deactivate() {
    BasePanel::deactivate();
    infoPanel_->hide();
    // The next showing then starts without addresses or info panel.
    addressesShown_ = false;
}

void PanelManual_FixtureGrid::timerInterrupt() {
    // Covered cells are not refreshed; they catch up at the first tick after the cover has gone.
    if (isAerialViewShown()) {
        aerialView_->timerInterrupt();
    } else if (isInfoShown()) {
        infoPanel_->timerInterrupt();
    } else {
        updateCells();
    }
    if (!isOnConsole()) return;
    lightPinKey();
    if (!ProgrammerApi::isBlindMode()) consoleDisplay->setKeyLight(ConsoleKey::record, theme().ledRed, Blink::steady);
}

// --- The cells ---

void PanelManual_FixtureGrid::setZoomLevel(int index, bool save) {
    // Keeps both a stored level and a zoom past either end within the table.
    zoomLevel_ = std::clamp(index, 0, lastZoomLevel);
    if (save) SettingsApi::setFixtureGridZoomLevel(zoomLevel_);
    // Hint modes count from 1, so zoom level 4 is mode 5.
    changeHintControlMode(zoomLevel_ + 1);
    setColumns(zoomLevels[zoomLevel_].width());
    setRows(zoomLevels[zoomLevel_].height());
    // Cells are added but never removed, up to the 100 of the 20 by 5 level. After zooming in, the
    // surplus ones stay and updateCells hides them.
    while (cells_.size() < cellCount()) {
        auto* const cell = new GraphicsItemFixtureState({}, mainRegion());
        connect(cell, &GraphicsItemFixtureState::buttonPress, this, &BasePanel::buttonDown);
        connect(cell, &GraphicsItemFixtureState::mouseWheel, this, &PanelManual_FixtureGrid::itemWheelEvent);
        connect(cell, &GraphicsItemFixtureState::doubleClick, this, [](const QVariant& id) {
            // The first touch may have taken the light out of the selection that is meant.
            const int fixture = fixtureOfCell(id);
            if (!SelectionApi::isFixtureSelected(fixture)) SelectionApi::setFixtureSelected(fixture, true, false);
            toggleSelectionFullOrOut();
        });
        cells_.append(cell);
        appendItem(cell);
    }
    const GridCellLayout* const layout = GridCellLayout::find(rows(), columns(), !isOnConsole());
    // Surplus cells get the layout too, which keeps them all alike.
    for (GraphicsItemFixtureState* cell : std::as_const(cells_)) cell->setLayout(layout);
    relayout();
}

void PanelManual_FixtureGrid::showPage(int page) {
    // May be out of range for a moment; updateCells brings it back.
    page_ = page;
    updateCells();
}

void PanelManual_FixtureGrid::updateCells() {
    const QList<int> fixtures = FixtureApi::filteredFixtures();
    // Rounds up: 101 fixtures in 50 cells make 3 pages, and no fixtures make 0.
    pageCount_ = static_cast<int>((fixtures.size() + cellCount() - 1) / cellCount());
    // A new filter or zoom level may have left fewer pages. The page has to be corrected before
    // the list is cut below, and stays 0 when there are no pages.
    page_ = std::clamp(page_, 0, std::max(pageCount_ - 1, 0));
    const QList<FixtureCellData> lights = FixtureApi::fixtureCells(fixtures.mid(fixtureOn(0), cellCount()));
    const bool isBlind = ProgrammerApi::isBlindMode();
    mainRegion()->setBrush(isBlind ? theme().groupColor : theme().backgroundColor);
    for (int place = 0; place < cells_.size(); ++place) {
        GraphicsItemFixtureState& cell = *cells_[place];
        cell.setVisible(place < lights.size());
        // The last page may not fill the grid; reading on would run past the end of the lights.
        if (place >= lights.size()) continue;
        cell.setFixture(lights[place]);
        cell.setMarked(isBlind);
        cell.setAddressesShown(addressesShown_);
        if (addressesShown_) cell.setAddressList(FixtureApi::fixtureAddressList(lights[place].fixture));
    }
    // The bump keys are left alone while memories occupy the console.
    if (isOnConsole() && !playbackState().areMemoriesOnConsole()) lightBumpKeys();
}

void PanelManual_FixtureGrid::lightBumpKeys() const {
    QList<int> fixtures(ConsoleKey::bumpCount);
    std::iota(fixtures.begin(), fixtures.end(), fixtureOn(0));
    const QList<FixtureCellData> lights = FixtureApi::fixtureCells(fixtures);
    for (int key = 0; key < ConsoleKey::bumpCount; ++key) {
        // A key without a fixture is dimmed and its text emptied, which clears what an earlier
        // page left there.
        const bool exists = key < lights.size();
        consoleDisplay->setKeyLight(ConsoleKey::bump1 + key, exists ? bumpKeyColor(lights[key]) : theme().ledDim,
                                    Blink::steady);
        consoleDisplay->setKeyText(
            ConsoleFader::memory1 + key,
            exists ? FixtureApi::fixtureTypeName(FixtureApi::fixtureTypeHandle(fixtures[key])) : QString());
    }
}

void PanelManual_FixtureGrid::lightPinKey() const {
    // While the hold key serves the memories, its light is theirs and must not be overwritten.
    if (playbackState().isHoldKeyForMemories()) return lightHoldKey();
    // Blinks when pinned, except in blind mode, where it stays steady.
    const bool blinks = ProgrammerApi::isPinned() && !ProgrammerApi::isBlindMode();
    consoleDisplay->setKeyLight(ConsoleKey::hold, theme().ledRed, blinks ? Blink::even : Blink::steady);
}

// --- Touches, keys and faders ---

void PanelManual_FixtureGrid::buttonDown(QVariant value) {
    const int id = value.toInt();
    // The edit key works as a switch: one press starts copying attributes and the next cancels it.
    if (id == ConsoleKey::edit && SelectionApi::isCopyAttributesActive()) {
        SelectionApi::cancelCopyAttributes();
    } else if (id == ConsoleKey::edit) {
        SelectionApi::startCopyAttributes();
    } else if (id == ConsoleKey::hold) {
        ProgrammerApi::setPinned(!ProgrammerApi::isPinned());
        lightPinKey();
    } else if (ConsoleKey::IsBump(id)) {
        // The fixture is settled when the key goes down. buttonUp passes on just the key's place,
        // so a page turned in between does not change what is released.
        heldBumps_.press(id - ConsoleKey::bump1, MemoryApi::fixturePage, fixtureOn(id - ConsoleKey::bump1));
    } else if (fixtureOfCell(value) >= 0) {
        touchCell(fixtureOfCell(value));
    }
    // Shows the result at once rather than at the next tick.
    updateCells();
}

void PanelManual_FixtureGrid::buttonUp(QVariant value) { heldBumps_.release(value.toInt() - ConsoleKey::bump1); }

/// With Shift, the lights from the one touched before up to this one become as that is.
void PanelManual_FixtureGrid::touchCell(int fixture) {
    // The touched fixture becomes the next anchor in every case, while the old one is kept for the
    // range.
    const int anchor = std::exchange(anchor_, fixture);
    // A touch with Shift on the anchor itself would span no range, so it toggles like a plain
    // touch. With no anchor yet, a touch with Shift merely sets one.
    if (!consoleDisplay->shiftState() || fixture == anchor) {
        const bool selects = !SelectionApi::isFixtureSelected(fixture);
        SelectionApi::setFixtureSelected(fixture, selects);
        engineLog.Write(QString("Fixture %1 %2 (fixture grid)")
                            .arg(FixtureApi::fixtureNumber(fixture))
                            .arg(selects ? "selected" : "deselected"),
                        LogCode::Select);
    } else if (anchor >= 0) {
        SelectionApi::extendSelection(anchor, fixture);
    }
}

void PanelManual_FixtureGrid::itemWheelEvent(const QVariant& id, int ticks) {
    const int fixture = fixtureOfCell(id);
    // Turning the wheel over a cell selects its fixture, but the ticks change that fixture alone
    // and not the rest of the selection.
    if (!SelectionApi::isFixtureSelected(fixture)) SelectionApi::setFixtureSelected(fixture, true);
    ProgrammerApi::adjustFixtureAttribute(fixture, 0, ticks);
}

void PanelManual_FixtureGrid::sliderValue(QVariant fader, int value) {
    const int index = ConsoleFader::Index(fader.toInt());
    // Faders beyond the visible cells do nothing: at 5 by 2 there are 10 cells, so an index of 10
    // or more is refused.
    if (!ConsoleFader::IsMemory(fader.toInt()) || index >= cellCount()) return;
    const int from = consoleDisplay->faderValueBefore(fader.toInt());
    // Brings the light's level to the fader's scale, where 0.5 becomes 500.
    const int level = qRound(FixtureApi::fixtureTargetIntensity(fixtureOn(index)) * 1000);
    // Until the fader has met the light's level its moves are ignored, so the light does not jump.
    if (value != level && picksUp(from, value, level))
        ProgrammerApi::setFixtureIntensity(fixtureOn(index), value / 1000.0);
}

// --- The side buttons ---

void PanelManual_FixtureGrid::pageForward(int pages) {
    // Goes forward whatever the sign of the argument. Overshooting is harmless, since updateCells
    // limits the page.
    isInfoShown() ? infoPanel_->pageForward(pages) : showPage(page_ + std::abs(pages));
}

void PanelManual_FixtureGrid::pageBack(int pages) {
    isInfoShown() ? infoPanel_->pageBack(pages) : showPage(page_ - std::abs(pages));
}

bool PanelManual_FixtureGrid::canPageForward() const {
    // Under the aerial view paging would turn a grid that nobody sees. With no pages the
    // comparison is with -1 and fails, as it should.
    return !isAerialViewShown() && (isInfoShown() ? infoPanel_->canPageForward() : page_ < pageCount_ - 1);
}

bool PanelManual_FixtureGrid::canPageBack() const {
    return !isAerialViewShown() && (isInfoShown() ? infoPanel_->canPageBack() : page_ > 0);
}

void PanelManual_FixtureGrid::zoomIn(int steps) {
    if (isInfoShown()) return infoPanel_->zoomIn(steps);
    // A lower level has fewer and larger cells, hence the minus: one step in from 20 by 3 leads to
    // 10 by 4.
    setZoomLevel(zoomLevel_ - steps, true);
    // A new level changes the number of pages, and the page number is kept only as far as it still
    // exists.
    updateCells();
}

// A negative step reaches the info panel as well when that is shown.
void PanelManual_FixtureGrid::zoomOut(int steps) { zoomIn(-steps); }

bool PanelManual_FixtureGrid::canZoomIn() const {
    return !isAerialViewShown() && (isInfoShown() ? infoPanel_->canZoomIn() : zoomLevel_ > 0);
}

bool PanelManual_FixtureGrid::canZoomOut() const {
    return !isAerialViewShown() && (isInfoShown() ? infoPanel_->canZoomOut() : zoomLevel_ < lastZoomLevel);
}

// The grid has no icons of its own here and returns an empty one unless the info panel is shown.
QPixmap PanelManual_FixtureGrid::pageForwardIcon() const {
    return isInfoShown() ? infoPanel_->pageForwardIcon() : QPixmap();
}
QPixmap PanelManual_FixtureGrid::pageBackIcon() const { return isInfoShown() ? infoPanel_->pageBackIcon() : QPixmap(); }
QPixmap PanelManual_FixtureGrid::zoomInIcon() const { return isInfoShown() ? infoPanel_->zoomInIcon() : QPixmap(); }
QPixmap PanelManual_FixtureGrid::zoomOutIcon() const { return isInfoShown() ? infoPanel_->zoomOutIcon() : QPixmap(); }

void PanelManual_FixtureGrid::showAerialView() {
    // The pages have to be set before activation, which paints them. Count and current page are
    // those of the last updateCells.
    aerialView_->setPages({columns(), rows()}, pageCount_, page_);
    aerialView_->activate({});
    aerialView_->show();
}

void PanelManual_FixtureGrid::hideAerialView() { aerialView_->hide(); }

// Asks relative to this panel, so the answer holds even while the panel itself is hidden, when
// isVisible would give false.
bool PanelManual_FixtureGrid::isAerialViewShown() const { return aerialView_->isVisibleTo(this); }

void PanelManual_FixtureGrid::showInfo() {
    // With nothing selected there is no fixture to describe, so the cells show their addresses and
    // the info panel stays hidden. isInfoShown remains false in that case.
    addressesShown_ = SelectionApi::selectedFixtureCount() == 0;
    if (addressesShown_) return updateCells();
    infoPanel_->show();
    infoPanel_->activate({});
}

void PanelManual_FixtureGrid::hideInfo() {
    // Ends both forms of info, whichever showInfo had chosen.
    addressesShown_ = false;
    infoPanel_->hide();
    updateCells();
}

bool PanelManual_FixtureGrid::isInfoShown() const { return infoPanel_->isVisibleTo(this); }

int PanelManual_FixtureGrid::currentFilterIndex() const { return FixtureApi::fixtureFilterIndex(); }

int PanelManual_FixtureGrid::currentFenceRoom() const {
    return static_cast<int>(FixtureApi::fixtureFenceRoom().value());
}

QStringList PanelManual_FixtureGrid::filterNames() const {
    QStringList names;
    for (int filter = 0; filter < FixtureFilter::count; ++filter) names += FixtureApi::fixtureFilterName(filter);
    return names;
}

void PanelManual_FixtureGrid::setFilter(qint32 fenceRoomHandle, int filterIndex, bool filterFenced) {
    // Handle 0 stands for no fence and is passed whenever filterFenced is false, whatever room was
    // given.
    FixtureApi::setFixtureFilter(Handle(filterFenced ? static_cast<std::uint32_t>(fenceRoomHandle) : 0), filterIndex);
    updateCells();
}

QColor PanelManual_FixtureGrid::editKeyColor() const {
    // Takes the same three cases as editKeyBlinkPattern, and the two must stay matched: idle and
    // steady without a selection, green and even while copying, blue and slow otherwise.
    if (SelectionApi::selectedFixtureCount() == 0) return theme().keyIdleColor;
    return SelectionApi::isCopyAttributesActive() ? theme().ledGreen : theme().ledBlue;
}

quint32 PanelManual_FixtureGrid::editKeyBlinkPattern() const {
    if (SelectionApi::selectedFixtureCount() == 0) return Blink::steady;
    return SelectionApi::isCopyAttributesActive() ? Blink::even : Blink::slow;
}

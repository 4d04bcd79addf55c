/*
 * Shows the first memories of one page as buttons, sliders or both, with an optional master for
 * the page. Buttons and bump keys go through buttonDown and buttonUp to MemoryApi, slider moves go
 * there directly, and timerInterrupt reads names and levels back into the widgets. build must run
 * first, because setLayout and timerInterrupt use the title and master it makes. A memory's number
 * is also its position in buttons_, sliders_ and pageOfPress_.
 */
#include "bramble_ui/panels/utility/PanelUtility_Station.h"

#include "bramble_ui/facade/MemoryApi.h"
#include "bramble_ui/facade/WallStationSettings.h"
#include "bramble_ui/frame/ConsoleDisplay.h"
#include "bramble_ui/panels/common/MemoryLights.h"
#include "bramble_ui/widgets/GraphicsButton.h"
#include "bramble_ui/widgets/GraphicsItemMemorySlider.h"
#include "bramble_ui/widgets/UiTheme.h"
#include "core/Level.h"
#include "core/SettingsStore.h"

namespace {
constexpr double sliderFadeSeconds = 0.2;

// Takes a bump key's code or a plain place: bump1 + 3 and 3 both give 3. toInt answers 0 for what
// is no number, so without isNumber such a value would press the first memory. The range check
// keeps the result a valid index of pageOfPress_.
std::optional<int> memoryOf(const QVariant& value) {
    bool isNumber = false;
    const int code = value.toInt(&isNumber);
    const int memory = ConsoleKey::IsBump(code) ? code - ConsoleKey::bump1 : code;
    return isNumber && memory >= 0 && memory < ConsoleKey::bumpCount ? std::optional(memory) : std::nullopt;
}

QRectF inset(const QRectF& cell) { return cell - QMarginsF(theme().gap, theme().gap, theme().gap, theme().gap); }
}  // namespace

PanelUtility_Station::PanelUtility_Station(BasePanel* rootPanel, const QRectF& rect, QGraphicsItem* parentItem)
    : BasePanel(rootPanel, rect, parentItem) {
    setHeaderHeight(60);
}

void PanelUtility_Station::build() {
    title_ = new GraphicsButton(headerRegion()->rect(), headerRegion());
    title_->setMode(GraphicsButton::Mode::Passive);
    master_ = new GraphicsItemMemorySlider({}, rightRegion());
    master_->setText(false, tr("Master"));
    master_->setAssigned(true);
    // After a power cut the console comes back locked, with its masters where they were.
    masteredPages_ = GetSetting(WallStationKey::masteredPages).toStringList();
    connect(master_, &GraphicsItemMemorySlider::sliderValue, this, [this](int, qreal level) {
        const QString page = QString::number(page_);
        // A page is noted once, before its level is sent, so that endMasters still finds it after
        // a restart.
        if (!masteredPages_.contains(page)) SetSetting(WallStationKey::masteredPages, masteredPages_ << page);
        MemoryApi::setMemoryPageMasterLevel(page_, level);
    });
}

void PanelUtility_Station::endMasters() {
    // The member is already empty while the loop runs over the old list, so the next move of a
    // master notes its page anew.
    for (const QString& page : std::exchange(masteredPages_, {})) MemoryApi::endMemoryPageMaster(page.toInt());
    RemoveSetting(WallStationKey::masteredPages);
}

void PanelUtility_Station::setLayout(const Layout& layout) {
    // An unchanged layout keeps its widgets, so a held button isn't deleted under the finger.
    if (layout == layout_) return;
    layout_ = layout;
    qDeleteAll(std::exchange(buttons_, {}));
    qDeleteAll(std::exchange(sliders_, {}));
    // The right column gets its width before the regions are measured below.
    setRightWidth(layout.hasMaster ? static_cast<int>(rect().width()) / 9 : 0);
    master_->setRect(inset(rightRegion()->rect()));

    const QSizeF area = mainRegion()->rect().size();
    const qreal sliderWidth = area.width() / wallStationSliderLimit;
    // Only a station with sliders uses this height. The button below a slider is as high as the
    // slider's column is wide, but at most a third of the area: 80 for a width of 80 and a height
    // of 900.
    const qreal buttonHeight = layout.hasButtons ? std::min(area.height() / 3, sliderWidth) : 0;
    for (int memory = 0; memory < layout.memoryCount(); ++memory) {
        const QSizeF size(area.width() / layout.columns, area.height() / layout.rows);
        // The integer division comes before the multiplication: with 5 columns, memory 7 lies in
        // column 2 of row 1, both counted from 0. Without columns there are no memories, so the
        // loop never divides by zero.
        QRectF cell(QPointF(memory % layout.columns * size.width(), memory / layout.columns * size.height()), size);
        if (layout.hasSliders) {
            // A slider takes the whole height, whatever the row, and is centred in its column at a
            // fixed width.
            cell = QRectF(cell.center().x() - sliderWidth / 2, 0, sliderWidth, area.height());
            addSlider(inset(cell.adjusted(0, 0, 0, -buttonHeight)), memory);
            cell.setTop(cell.bottom() - buttonHeight);
        }
        if (layout.hasButtons) addButton(inset(cell), memory);
    }
}

void PanelUtility_Station::addButton(const QRectF& place, int memory) {
    auto* const button = buttons_.emplace_back(new GraphicsButton(place, mainRegion(), {}, memory));
    // As large as leaves the name its room.
    button->setCheckIconSize(std::clamp(std::min(place.width(), place.height()) / 3, 24.0, 60.0));
    connect(button, &GraphicsButton::buttonDown, this, &PanelUtility_Station::buttonDown);
    connect(button, &GraphicsButton::buttonUp, this, &PanelUtility_Station::buttonUp);
}

void PanelUtility_Station::addSlider(const QRectF& place, int memory) {
    auto* const slider = sliders_.emplace_back(new GraphicsItemMemorySlider(place, mainRegion(), theme().faderColor));
    slider->setSliderId(memory);
    slider->setMemory(memory);
    // page_ is read when the slider moves, so the same sliders serve the new page after setPage.
    connect(slider, &GraphicsItemMemorySlider::sliderValue, this, [this](int moved, qreal level) {
        MemoryApi::setMemoryLevel(page_, moved, static_cast<int>(level * fullLevel), sliderFadeSeconds);
    });
}

void PanelUtility_Station::setPage(int page) {
    page_ = page;
    timerInterrupt();
}

void PanelUtility_Station::buttonDown(QVariant value) {
    const auto memory = memoryOf(value);
    if (!memory || *memory >= layout_.memoryCount()) return;
    // A finger and a key may meet on one button, with a turn of the page between them.
    if (pageOfPress_[*memory] != page_) buttonUp(value);
    pageOfPress_[*memory] = page_;
    MemoryApi::triggerMemory(page_, *memory, true);
}

void PanelUtility_Station::buttonUp(QVariant value) {
    const auto memory = memoryOf(value);
    if (!memory) return;
    // Takes the page out as it releases, so the second of two releases does nothing. The layout
    // isn't consulted: a memory that a smaller layout has dropped meanwhile is still released.
    if (const auto page = std::exchange(pageOfPress_[*memory], {})) MemoryApi::triggerMemory(*page, *memory, false);
}

void PanelUtility_Station::timerInterrupt() {
    title_->setText(MemoryApi::memoryPageName(page_));
    for (int place = 0; const MemoryData& memory : MemoryApi::memories(page_, 0, layout_.memoryCount())) {
        // The console's bump keys are lit even when the layout has no buttons.
        lightBumpKey(place, memory);
        if (layout_.hasButtons) {
            buttons_[place]->setText(memory.name);
            buttons_[place]->setCornerIcon(bumpModeIcon(memory, 60));
        }
        if (layout_.hasSliders) {
            const qreal level = memory.level / (fullLevel / 100) / 100.0;
            sliders_[place]->showState(level, level, true, memory.isRecorded);
            // With buttons the name stands on the button, and the slider's own text stays empty.
            sliders_[place]->setText(false, layout_.hasButtons ? QString() : memory.name);
            consoleDisplay->setKeyText(ConsoleFader::memory1 + place, memory.name);
        }
        ++place;
    }
    if (!layout_.hasMaster) return;
    const qreal level = MemoryApi::memoryPageMasterLevel(page_);
    master_->showState(level, level, true, true);
}

/*
 * Shows one page of playlist keys at a time on sixteen shared buttons, with the value and the name
 * or clock above them. A static table gives each key its page and cell; another says how encoder
 * D's property is read and written on each page. Turning a page moves the buttons from the old
 * page's keys to the new one's. Nothing of the playlist is stored here: changes go out through
 * PlaylistApi, and each timer tick reads the status again and redraws from it.
 */
#include "bramble_ui/panels/playback/PanelPlayback_PlaylistButtons.h"

#include <QTime>

#include "bramble_ui/facade/PlaybackStateClass.h"
#include "bramble_ui/facade/PlaylistApi.h"
#include "bramble_ui/frame/ConsoleDisplay.h"
#include "bramble_ui/frame/softkeys/PlaybackSoftkey.h"
#include "bramble_ui/frame/strips/StripCode.h"
#include "bramble_ui/prompts/Prompt.h"
#include "bramble_ui/widgets/EditableProperty.h"
#include "bramble_ui/widgets/GraphicsItemEncoderBubble.h"
#include "bramble_ui/widgets/GraphicsItemIconButton.h"
#include "bramble_ui/widgets/Resources.h"
#include "bramble_ui/widgets/UiTheme.h"

namespace {
using Self = PanelPlayback_PlaylistButtons;
using enum PlaybackSoftkey::Function;

constexpr int firstHintControl = 3008;
// Encoders count from 0 at A, so 3 is D. The bubble takes the same number, which lets its wheel
// and the real encoder share encoderTick.
constexpr int valueEncoder = 3;
constexpr qreal lockedOpacity = 0.5;  ///< the values can still be read

/// Rows and columns count from 0.
constexpr struct {
    Self::Page page;
    int row, firstColumn;
    // A row may have fewer than four keys. The first empty entry ends it, so a gap can't be left
    // in the middle; use firstColumn or a second row for that.
    std::array<std::optional<PlaybackSoftkey::Function>, 4> keys;
} keyRows[] = {
    {Self::transport, 2, 1, {StepBack, StepFwd}},
    {Self::transport, 3, 0, {Go, PauseBack, PlaylistRelease, Restart}},
    {Self::options, 2, 0, {ChaseToggle}},
    {Self::options, 3, 0, {EditLock, ResetOnRel, AutoRun, AllowMSC}},
    {Self::timecode, 2, 0, {MTCLearn}},
    {Self::timecode, 3, 0, {TimecodeStart, TimecodeStop, TimecodeReset, TimecodeResetTime}},
    {Self::rate, 2, 1, {TapSync}},
    {Self::rate, 3, 0, {Rate0_5X, Rate1_5X, Rate2X, Rate4X}},
    {Self::chase, 0, 0, {HardChase, SoftChase}},
    {Self::chase, 2, 1, {ChaseBuild, Solo}},
    {Self::chase, 3, 0, {ChaseFwd, ChaseRev, ChaseBounce, ChaseRnd}},
};

/// What encoder D changes, by page.
constexpr struct Property {
    // Entries stand in the order of Page. The one for transport is empty, with null functions, so
    // code must rule that page out before it calls get or set.
    const char* label = nullptr;
    // Null where the value can't be typed, as for the timecode source, which is only turned.
    const char* keypadTitle = nullptr;
    double maximum = 0;
    double (*get)(const PlaylistStatus&) = nullptr;
    void (*set)(int playlist, double value) = nullptr;
} properties[Self::pageCount] = {
    {},
    {QT_TRANSLATE_NOOP("PanelPlayback_PlaylistButtons", "Release Time"), "Release Time",
     std::numeric_limits<double>::max(), [](const PlaylistStatus& status) { return status.releaseTime; },
     PlaylistApi::setPlaylistReleaseTime},
    {QT_TRANSLATE_NOOP("PanelPlayback_PlaylistButtons", "Timecode Source"), nullptr, TimecodeSource::count - 1,
     [](const PlaylistStatus& status) -> double { return status.timecodeSource; },
     [](int playlist, double source) { PlaylistApi::setPlaylistTimecodeSource(playlist, static_cast<int>(source)); }},
    {QT_TRANSLATE_NOOP("PanelPlayback_PlaylistButtons", "Rate (BPM)"),
     QT_TRANSLATE_NOOP("PanelPlayback_PlaylistButtons", "BPM"), 400,
     [](const PlaylistStatus& status) { return std::trunc(status.rate); },
     [](int playlist, double rate) { PlaylistApi::setPlaylistRate(playlist, static_cast<int>(rate)); }},
    {QT_TRANSLATE_NOOP("PanelPlayback_PlaylistButtons", "Crossfade Time (% of BPM)"),
     QT_TRANSLATE_NOOP("PanelPlayback_PlaylistButtons", "Crossfade %"), 100,
     [](const PlaylistStatus& status) { return status.crossfade; }, PlaylistApi::setPlaylistCrossfade},
};

// Counts the milliseconds from midnight: 90000 gives 00:01:30. QTime wraps after a day, so
// 86400000 is 00:00:00 again.
Prompt::DateTimeField timecodeField(int ms) { return {.value = QTime(0, 0).addMSecs(ms), .isTimecode = true}; }
}  // namespace

PanelPlayback_PlaylistButtons::PanelPlayback_PlaylistButtons(int side, BasePanel* rootPanel, const QRectF& rect,
                                                             QGraphicsItem* parentItem)
    : BaseGridPanel(rootPanel, rect, parentItem, gridSize, gridSize), side_(side) {
    setHintControlId(firstHintControl + side);
    setHintControlMode(page_);
}

// Asked anew at each use, because another playlist can come to this side while the panel is shown.
int PanelPlayback_PlaylistButtons::playlist() const { return playbackState().playlistIndex(side_ != 0); }

void PanelPlayback_PlaylistButtons::build() {
    for (const auto& row : keyRows) {
        // Cells count row by row: row 2 from column 1 starts at 2 * 4 + 1 = 9, so StepBack gets
        // cell 9 and StepFwd cell 10.
        for (int cell = row.row * gridSize + row.firstColumn; const auto& function : row.keys) {
            if (!function) break;
            auto* const key = new PlaybackSoftkey(*function, side_, this);
            // This key's time is typed in a pop-up, which the panel opens when the key reports
            // that it is down.
            if (function == TimecodeResetTime) connect(key, &PlaybackSoftkey::keyDown, this, &Self::editResetTime);
            pages_[row.page][cell++] = key;
        }
    }
    // One set of buttons serves all the pages. They start without a function; showPage, which also
    // needs the name button and the bubble, gives them one and so comes last.
    for (GraphicsButton*& cell : cells_) appendItem(cell = new GraphicsItemIconButton({}, mainRegion()));
    relayout();
    buildProperty();
    showPage(page_);
}

// Both items start in the top row and are as wide as the panel. showPage later puts one of them in
// the second row, in an order that depends on the page.
void PanelPlayback_PlaylistButtons::buildProperty() {
    const QRectF row(0, 0, mainWidth(), mainHeight() / gridSize);
    nameButton_ = new GraphicsButton(row, mainRegion(), {}, "name", "Name");
    valueBubble_ = new GraphicsItemEncoderBubble(row, mainRegion(), {}, valueEncoder);
    valueBubble_->setId(valueEncoder);
    valueBubble_->setKnobNumber(valueEncoder);
    nameButton_->setBrushUp(theme().bubbleColor);
    nameButton_->setGlossVisible(false);

    using Bubble = GraphicsItemEncoderBubble;
    connect(nameButton_, &GraphicsButton::buttonDown, this, &Self::editName);
    connect(valueBubble_, &Bubble::buttonDown, this, &Self::editValue);
    connect(valueBubble_, &Bubble::homePressed, this, &Self::editValue);
    connect(valueBubble_, &Bubble::listPressed, this, &Self::editValue);
    // The wheel goes straight to encoderTick, which is virtual, so the override below handles it.
    // The plus and minus buttons instead turn the console's encoder by one tick.
    connect(valueBubble_, &Bubble::mouseWheel, this, &BasePanel::encoderTick);
    connect(valueBubble_, &Bubble::incrementValue, this, [] { consoleDisplay->turnEncoder(valueEncoder, 1); });
    connect(valueBubble_, &Bubble::decrementValue, this, [] { consoleDisplay->turnEncoder(valueEncoder, -1); });
}

// --- Showing ---

void PanelPlayback_PlaylistButtons::buttonDown(QVariant value) {
    // Strip codes for the pages must follow each other in the order of Page, starting at
    // transport. Codes outside these are ignored.
    const int page = value.toInt() - StripCode::transport;
    if (page < 0 || page >= pageCount) return;
    showPage(page);
    activate({});
}

void PanelPlayback_PlaylistButtons::showPage(int page) {
    // The old page's keys must let go of the buttons before page_ changes, since page_ is what
    // finds them. Otherwise they would stay tied to buttons that now belong to other keys.
    for (int cell = 0; cell < cellCount; ++cell) {
        if (Softkey* const key = pages_[page_][cell]) key->detachButton(cells_[cell]);
    }
    page_ = page;
    for (int cell = 0; cell < cellCount; ++cell) {
        Softkey* const key = pages_[page_][cell];
        if (key != nullptr) key->attachButton(cells_[cell]);
        cells_[cell]->setVisible(key != nullptr);
    }

    const bool isClock = page_ == timecode;
    const qreal secondRow = nameButton_->height() + 1;
    // On the timecode page the source is on top and its clock below; elsewhere the value is in the
    // second row. That leaves the top row free on the chase page for HardChase and SoftChase.
    nameButton_->setY(isClock ? secondRow : 0);
    nameButton_->setTopCenterText(isClock ? tr("Clock") : tr("Name"));
    nameButton_->setCornerIcon(ui::icon(isClock ? ":/images/icons/numpad.png" : ":/images/icons/qwerty.png"));
    // The clock stays hidden here even on the timecode page, until showProperty knows whether the
    // playlist has a source.
    nameButton_->setVisible(page_ == options);
    valueBubble_->setY(isClock ? 0 : secondRow);
    valueBubble_->setCornerIcon(isClock ? QPixmap() : ui::icon(":/images/icons/numpad.png"));
    valueBubble_->setListShown(!isClock);
    valueBubble_->setHomeShown(false);
    valueBubble_->setVisible(page_ != transport);
    if (page_ != transport) valueBubble_->setLabel(tr(properties[page_].label));
}

// The hint mode starts as the page number. On the timecode page showProperty refines it by source:
// source 3 gives 3 * 10 + 2 = 32, while source 0 keeps 2.
void PanelPlayback_PlaylistButtons::activate(QVariant context) {
    setHintControlMode(page_);
    BaseGridPanel::activate(context);
    consoleDisplay->setKeyColor(ConsoleKey::encoderA + 1, theme().ledDim, consoleEncoderCount - 1);
    // Fills in the values and encoder colours at once, instead of leaving those of the last page
    // until the next tick.
    timerInterrupt();
}

void PanelPlayback_PlaylistButtons::timerInterrupt() {
    for (Softkey* key : pages_[page_]) {
        if (key != nullptr) key->timerTick();
    }
    // One status serves the whole tick, so the text, the dimming and the lights agree with each
    // other.
    const PlaylistStatus status = PlaylistApi::playlistStatus(playlist());
    showProperty(status);
    // A locked playlist still takes how fast it plays.
    const bool isRefused = status.locked && (page_ == options || page_ == timecode);
    for (GraphicsButton* const button : {nameButton_, static_cast<GraphicsButton*>(valueBubble_)}) {
        button->setOpacity(isRefused ? lockedOpacity : 1);
    }
    const bool isLit = page_ != transport && !isRefused;
    // Encoder A is left alone. Of the others, D alone gets a colour, and the rest are set to
    // black.
    for (int encoder = 1; encoder < consoleEncoderCount; ++encoder) {
        consoleDisplay->setEncoderColor(encoder,
                                        isLit && encoder == valueEncoder ? theme().encoderColors[encoder] : Qt::black);
    }
}

// Returns early for transport, which has no property to read.
void PanelPlayback_PlaylistButtons::showProperty(const PlaylistStatus& status) {
    if (page_ == transport) return;
    valueBubble_->setText(valueText(status));
    if (page_ == options) nameButton_->setText(status.name);
    if (page_ != timecode) return;
    nameButton_->setVisible(status.timecodeSource != TimecodeSource::none);
    nameButton_->setText(PlaylistApi::timecodeTimeText(status.timecodeSource));
    // Each source has hints of its own.
    if (const int mode = status.timecodeSource * 10 + timecode; mode != hintControlMode()) changeHintControlMode(mode);
}

QString PanelPlayback_PlaylistButtons::valueText(const PlaylistStatus& status) const {
    if (page_ == timecode) {
        // An index outside the list gives an empty text, not a crash.
        return QStringList{tr("None"), tr("External"), tr("Internal 1"), tr("Internal 2"), tr("Internal 3")}.value(
            status.timecodeSource);
    }
    // Release times show one decimal, so 2 becomes 2.0. The rate's getter has already cut the
    // fraction: 128.7 shows as 128.
    const double value = properties[page_].get(status);
    return page_ == options ? QString::number(value, 'f', 1) : QString::number(value);
}

// --- Changing ---

void PanelPlayback_PlaylistButtons::encoderTick(QVariant encoder, int ticks) {
    const PlaylistStatus status = PlaylistApi::playlistStatus(playlist());
    if (encoder.toInt() != valueEncoder || page_ == transport || status.locked) return;
    const Property& property = properties[page_];
    const double step = consoleDisplay->shiftState() ? 0.1 : 1;
    // Works from the playlist's present value, not from the text shown. From a release time of 2,
    // three ticks give 5, or 2.3 with Shift; turning below 0 stops at 0.
    property.set(playlist(), std::clamp(property.get(status) + ticks * step, 0.0, property.maximum));
}

void PanelPlayback_PlaylistButtons::editValue() {
    const Property& property = properties[page_];
    const PlaylistStatus status = PlaylistApi::playlistStatus(playlist());
    // The missing title also stops transport here, before its null getter could be called.
    if (property.keypadTitle == nullptr || (page_ == options && status.locked)) return;
    const double value = property.get(status);
    // The lambda may hold a reference to the property because the table is static. It also fixes
    // which property is set, even if the page is turned while the keypad is open.
    prompt().askNumber(this, tr(property.keypadTitle), page_ == rate ? QVariant(static_cast<int>(value)) : value,
                       page_ == rate ? PanelFieldDataFormat::OneTo1000 : PanelFieldDataFormat::Seconds,
                       [this, &property](const QVariant& typed) { property.set(playlist(), typed.toDouble()); });
}

void PanelPlayback_PlaylistButtons::editName() {
    const PlaylistStatus status = PlaylistApi::playlistStatus(playlist());
    if (status.locked) return;
    // The same button is the clock on this page, so pressing it asks for a time and not for a
    // name.
    if (page_ == timecode) return editClock(status.timecodeSource);
    prompt().askText(this, tr("Playlist Name"), status.name, PanelFieldDataFormat::Text,
                     [this](const QString& name) { PlaylistApi::setPlaylistName(playlist(), name); });
}

// The source is copied when the pop-up opens, so the typed time goes to the clock that was shown,
// even if the playlist has since taken another source.
void PanelPlayback_PlaylistButtons::editClock(int source) {
    const auto setClock = [source](const QVariant& value) {
        const QTime time = value.toTime();
        // Read when the time is entered, not when the pop-up opens. A running clock is stopped
        // while its time is set and then started again; a stopped one stays stopped.
        const bool wasRunning = PlaylistApi::isTimecodeRunning(source);
        if (wasRunning) PlaylistApi::setTimecodeRunning(source, false);
        PlaylistApi::setTimecodeTime(source, time.hour(), time.minute(), time.second(), timecodeFrame(time));
        if (wasRunning) PlaylistApi::setTimecodeRunning(source, true);
    };
    prompt().askDateTime(this, tr("Timecode Time"), timecodeField(PlaylistApi::timecodeTime(source)), setClock);
}

void PanelPlayback_PlaylistButtons::editResetTime() {
    prompt().askDateTime(this, tr("Timecode Reset Time"), timecodeField(PlaylistApi::playlistTimecodeTime(playlist())),
                         [this](const QVariant& time) {
                             // Stored as milliseconds from midnight, the form that timecodeField
                             // reads back: 01:00:00 becomes 3600000.
                             PlaylistApi::setPlaylistTimecodeTime(playlist(), time.toTime().msecsSinceStartOfDay());
                         });
}

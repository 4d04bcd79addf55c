/*
 * Shows one of several screens while the console is locked and guards the way out with a password.
 * activate() reads the mode from the settings, shows the logo, the station or the playlist
 * control, and records the lock; deactivate() takes that record back. Unlocking and ending the
 * program both go through askPassword(), which keeps the wanted action in allowed_ until
 * passwordEntered() finds a match. timerInterrupt() drives the visible screen and closes a prompt
 * to end the program that nobody types in.
 */
#include "bramble_ui/panels/utility/PanelUtility_LockPanel.h"

#include <QRegularExpression>

#include "bramble_ui/facade/MemoryApi.h"
#include "bramble_ui/facade/TiedPlaces.h"
#include "bramble_ui/frame/ConsoleDisplay.h"
#include "bramble_ui/panels/common/ConsolePaths.h"
#include "bramble_ui/panels/utility/PanelUtility_SimplePlaylistControl.h"
#include "bramble_ui/panels/utility/PanelUtility_Station.h"
#include "bramble_ui/prompts/FormRows.h"
#include "bramble_ui/prompts/PanelUtility_QWERTY.h"
#include "bramble_ui/widgets/UiTheme.h"
#include "core/Edition.h"
#include "core/EngineState.h"
#include "core/LogFileClass.h"
#include "core/PasswordHash.h"
#include "core/SettingsStore.h"

namespace {
using Layout = PanelUtility_Station::Layout;
using Mode = WallStationMode;

/// By the setting.
constexpr Layout buttonLayouts[] = {{1, 2}, {2, 2}, {2, 4}, {4, 5}};
constexpr Layout sliderLayouts[] = {{1, 4, true, false}, {1, 4, true, true}, {1, 8, true, false}, {1, 8, true, true}};
/// By mode.
constexpr const char* modeNames[] = {"WallStationMode_Logo", "WallStationMode_ButtonStation", "WallStationMode_Slider",
                                     "playlist", "WallStationMode_NSB"};

/// A stranger may have closed the window: whoever comes to unlock the console shall not find that question.
constexpr std::chrono::seconds patience{30};

// An unset key gives the default, but a value that is no number gives 0.
int setting(const char* key, int otherwise = 0) {
    const QVariant value = GetSetting(key);
    return value.isValid() ? value.toInt() : otherwise;
}

// An unknown number falls back to the playlist. The limit is the length of modeNames, which
// therefore needs one entry for each mode, in the order of the enumeration.
Mode storedMode() {
    const int mode = setting(WallStationKey::mode);
    return mode >= 0 && mode < std::ssize(modeNames) ? Mode(mode) : Mode::Playlist;
}

Layout storedLayout(Mode mode) {
    if (mode == Mode::NetworkStation) {
        return {1, std::clamp(setting(WallStationKey::networkSliders, 4), 0, wallStationSliderLimit), true, true};
    }
    // Both tables must have the same number of rows, or they could not be bound to one reference.
    // A setting outside the table takes the first row; for buttons, 2 gives {2, 4}.
    const auto& layouts = mode == Mode::Buttons ? buttonLayouts : sliderLayouts;
    const int chosen = setting(WallStationKey::layout);
    Layout layout = layouts[chosen >= 0 && chosen < std::ssize(layouts) ? chosen : 0];
    // The setting overrides what the table says. A network station has returned before this and
    // keeps its own value.
    layout.hasMaster = setting(WallStationKey::showMaster) != 0;
    return layout;
}

/// Round and round; 0 in a show without pages.
int wrapPage(int page) {
    // At least 1, so that a show without pages causes no division by zero. With 5 pages, -1
    // becomes (-1 + 5) % 5 = 4, and 5 becomes 0.
    const int count = std::max(MemoryApi::memoryPageCount(), 1);
    return (page % count + count) % count;
}
}  // namespace

PanelUtility_LockPanel::PanelUtility_LockPanel(BasePanel* rootPanel, const QRectF& rect, QGraphicsItem* parentItem)
    : BasePanel(rootPanel, rect, parentItem) {
    setFooterHeight(iconButtonSize);
}

void PanelUtility_LockPanel::build() {
    logo_ = new QGraphicsPixmapItem(mainRegion());
    station_ = new PanelUtility_Station(nullptr, mainRegion()->rect(), mainRegion());
    playlistControl_ = new PanelUtility_SimplePlaylistControl(nullptr, mainRegion()->rect(), mainRegion());
    keyboard_ = new PanelUtility_QWERTY(rect(), this);
    for (BasePanel* const screen : std::array<BasePanel*, 3>{station_, playlistControl_, keyboard_}) {
        screen->build();
        screen->setPanelVisible(false);
    }
    connect(keyboard_, &PanelUtility_QWERTY::editingComplete, this, &PanelUtility_LockPanel::passwordEntered);
    // Typing or moving the cursor renews the time, but just while a prompt to end the program is
    // timed. An unlock prompt has no time set, and this must not give it one.
    connect(&std::as_const(*keyboard_).entry(), &GraphicsItemLineEdit::cursorPositionChanged, this, [this] {
        if (lastTypedToEnd_) lastTypedToEnd_ = GetEngineTimeMs();
    });
    connect(keyboard_, &PanelUtility_QWERTY::editingCancelled, this, [this] { keyboard_->setPanelVisible(false); });

    const QPointF right(mainWidth() - iconButtonSize, 0);
    addIconButton(this, footerRegion(), right, {":/images/icons/unlock.png", tr("Unlock"), "unlock", "Panel Unlock"});
    pageDown_ = addIconButton(this, mainRegion(), {}, {":/images/icons/arrow_down.png", {}, "down", "Page Down"});
    pageUp_ = addIconButton(this, mainRegion(), right, {":/images/icons/arrow_up.png", {}, "up", "Page Up"});
}

void PanelUtility_LockPanel::activate(QVariant context) {
    BasePanel::activate(context);
    if (editionFlag) consoleDisplay->setShiftState(false);
    // Written only when the state changes; activating a locked panel again sets up the screen anew
    // without storing the lock again.
    if (!std::exchange(isLocked_, true)) SetSetting(WallStationKey::isLocked, 1);
    mode_ = storedMode();
    const bool hasMemories = mode_ != Mode::Logo && mode_ != Mode::Playlist;
    // A negative place means that the station isn't tied to a page; only then may the operator
    // turn pages.
    const bool turnsPages = (mode_ == Mode::Buttons || mode_ == Mode::Sliders) && tiedPlace(WallStationKey::page) < 0;
    logo_->setVisible(mode_ == Mode::Logo);
    station_->setPanelVisible(hasMemories);
    playlistControl_->setPanelVisible(mode_ == Mode::Playlist);
    pageDown_->setVisible(turnsPages);
    pageUp_->setVisible(turnsPages);

    if (mode_ == Mode::Logo) showLogo();
    if (mode_ != Mode::Logo) consoleDisplay->clearAllLeds();
    // The key that holds the page of a station holds the playlist in this mode.
    if (mode_ == Mode::Playlist) playlistControl_->setPlaylist(tiedPlace(WallStationKey::page));
    if (hasMemories) showStation();
    engineLog.Write(QString("Lock screen - %1 ").arg(modeNames[static_cast<int>(mode_)]), LogCode::Setup);
}

void PanelUtility_LockPanel::deactivate() {
    BasePanel::deactivate();
    // The screen is also hidden once when it has just been made.
    if (std::exchange(isLocked_, false)) {
        // Without the test above, that first hiding would erase the lock that a restart has to
        // find.
        SetSetting(WallStationKey::isLocked, 0);
        station_->endMasters();
    }
    engineLog.Write("Screen unlocked", LogCode::Setup);
}

void PanelUtility_LockPanel::loadLogo() {
    const QString custom = consolePaths.customLogo();
    QPixmap picture;
    if (QFile::exists(custom) && !picture.load(custom)) {
        engineLog.Write("Unable to load custom lock screen image", LogCode::Software);
    }
    // Reached without a picture both when there is no custom file and when it could not be loaded.
    if (picture.isNull()) picture.load(SplashImagePath());
    logo_->setPixmap(picture.scaled(mainWidth(), mainHeight(), Qt::IgnoreAspectRatio, Qt::SmoothTransformation));
}

void PanelUtility_LockPanel::showLogo() {
    loadLogo();  // another may have been imported
    // One less than the count, so the last key is left as it is.
    constexpr int allButPower = ConsoleKey::count - 1;
    consoleDisplay->setKeyColor(ConsoleKey::first, theme().ledDim, allButPower);
    consoleDisplay->setKeyBlink(ConsoleKey::first, Blink::steady, allButPower);
    lightEncoders(0);
}

void PanelUtility_LockPanel::showStation() {
    station_->setLayout(storedLayout(mode_));
    const int page = mode_ == Mode::NetworkStation ? 0 : tiedPlace(WallStationKey::page);
    // A station that isn't tied opens at the page used last. It goes through turnToPage(), which
    // wraps a number the show no longer has and labels the arrows; a tied page is set as it
    // stands.
    page < 0 ? turnToPage(tiedPlace(WallStationKey::lastPage)) : station_->setPage(page);
}

void PanelUtility_LockPanel::turnToPage(int page) {
    station_->setPage(wrapPage(page));
    // The arrows carry the names of the neighbouring pages, so the new page must be set first. On
    // the last of 3 pages, Down names the second and Up the first.
    pageDown_->setText(MemoryApi::memoryPageName(wrapPage(station_->page() - 1)));
    pageUp_->setText(MemoryApi::memoryPageName(wrapPage(station_->page() + 1)));
}

void PanelUtility_LockPanel::buttonDown(QVariant value) {
    // The signal is sent from the stored action, so it goes out only once askPassword() has let it
    // through.
    if (value == "unlock") return askPassword(tr("Enter Password"), [this] { emit dismissPanel(QString("")); });
    if (value == "up" || value == "down") {
        turnToPage(station_->page() + (value == "up" ? 1 : -1));
        // Stores the page after wrapping, so the next lock without a tied page opens there.
        return tieToPlace(WallStationKey::lastPage, station_->page());
    }
    if (mode_ == Mode::Buttons || mode_ == Mode::Sliders) station_->buttonDown(value);
    if (mode_ == Mode::Playlist) playlistControl_->buttonDown(value);
}

void PanelUtility_LockPanel::buttonUp(QVariant value) {
    if (mode_ == Mode::Buttons || mode_ == Mode::Sliders) station_->buttonUp(value);
}

void PanelUtility_LockPanel::timerInterrupt() {
    if (station_->isVisible()) station_->timerInterrupt();
    if (playlistControl_->isVisible()) playlistControl_->timerInterrupt();
    // Empty for an unlock prompt, which therefore stays open however long it takes.
    if (lastTypedToEnd_ && GetEngineTimeMs() - *lastTypedToEnd_ >= patience) {
        lastTypedToEnd_.reset();
        keyboard_->setPanelVisible(false);
    }
}

void PanelUtility_LockPanel::askPasswordToEnd(std::function<void()> allowed) {
    askPassword(tr("Enter Password to End the Program"), std::move(allowed));
    // Must come after askPassword(), which clears the time. If there was no password, the action
    // has already run, and the timeout merely hides a keyboard that is hidden.
    lastTypedToEnd_ = GetEngineTimeMs();
}

void PanelUtility_LockPanel::askPassword(const QString& title, std::function<void()> allowed) {
    // A new request may replace one to end the program; its time limit must not close the new
    // prompt.
    lastTypedToEnd_.reset();
    if (GetSetting(WallStationKey::password).toByteArray().isEmpty()) return allowed();
    // There is room for one action: a later request replaces the one that was waiting.
    allowed_ = std::move(allowed);
    keyboard_->display(title, {}, PanelFieldDataFormat::Password);
    keyboard_->setPanelVisible(true);
    keyboard_->activate({});
}

void PanelUtility_LockPanel::passwordEntered(const QString& password) {
    // Closed whatever was typed. After a wrong password nothing else happens: the console stays
    // locked, and the prompt has to be called up again.
    keyboard_->setPanelVisible(false);
    const QByteArray wanted = GetSetting(WallStationKey::password).toByteArray();
    // Earlier versions dropped capitals when a password was set, and whoever types it types them still.
    const QString withoutCapitals = QString(password).remove(QRegularExpression("[A-Z]"));
    // The setting holds a hash, so each form is hashed before it is compared: "Ab1c" is tried as
    // "ab1c" and then as "b1c". The return keeps the action from running twice when both forms are
    // equal.
    for (const QString& typed : {password.toLower(), withoutCapitals}) {
        if (HashWallStationPassword(typed) == wanted) return allowed_();
    }
}

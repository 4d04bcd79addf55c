/*
 * Edits the wall station settings in a form whose rows depend on the chosen mode. activate() loads
 * the stored settings into the form, a change of mode swaps the rows through showRowsOf(), and
 * applyButton() writes them back. Loading, removing and storing all walk the table storedRows,
 * which ties a row to its setting; mode and password stand outside it and are handled by
 * themselves. The logo buttons work on files at once and do not wait for Apply.
 */
#include "bramble_ui/panels/setup/PanelSetup_WallStation.h"

#include "bramble_ui/facade/PlaylistApi.h"
#include "bramble_ui/facade/RoomApi.h"
#include "bramble_ui/facade/TiedPlaces.h"
#include "bramble_ui/panels/common/ConsolePaths.h"
#include "bramble_ui/panels/utility/PanelUtility_FileChooser.h"
#include "bramble_ui/prompts/FormRows.h"
#include "bramble_ui/prompts/Prompt.h"
#include "core/LogFileClass.h"
#include "core/PasswordHash.h"
#include "core/SafeFile.h"
#include "core/SettingsStore.h"

namespace {
using Mode = WallStationMode;

// These are ids, not positions. pageRow holds a memory page in the button and slider modes and a
// playlist number in playlist mode, under one setting.
constexpr int modeRow = 0, pageRow = 1, layoutRow = 2, passwordRow = 3, masterRow = 4, roomRow = 5, buttonsRow = 6,
              slidersRow = 7;

/// The rows that only some modes have.
struct StoredRow {
    int row;
    const char* key;
    // Shown when the setting has no valid value.
    int otherwise = 0;
};
// A new row that depends on the mode belongs here, or showRowsOf() would not remove it and Apply
// would not store it. The -1 of the room row is its "All" choice.
constexpr StoredRow storedRows[] = {
    {pageRow, WallStationKey::page},
    {layoutRow, WallStationKey::layout},
    {masterRow, WallStationKey::showMaster},
    {roomRow, WallStationKey::networkRoom, -1},
    {buttonsRow, WallStationKey::networkButtons, 4},
    {slidersRow, WallStationKey::networkSliders, 4},
};

QStringList playlistNames() {
    QStringList names;
    for (int list = 0; list < PlaylistApi::playlistCount(); ++list) names += PlaylistApi::playlistName(list);
    return names;
}

// The place of a text in the list is the number stored for the layout, so the order must stay.
// Number 1 means four buttons in one mode and four sliders with buttons in the other.
QStringList layoutNames(Mode mode) {
    const QString buttons = PanelSetup_WallStation::tr("Buttons"), sliders = PanelSetup_WallStation::tr("Sliders");
    if (mode == Mode::Buttons) return {"2 " + buttons, "4 " + buttons, " 8 " + buttons + " ", "20 " + buttons};
    return {"4 " + sliders, "4 " + sliders + " + " + buttons, " 8 " + sliders + " ", "8 " + sliders + " + " + buttons};
}
}  // namespace

void PanelSetup_WallStation::build() {
    setFooterHeight(iconButtonSize);
    SetupFormPage::build();
    offerApplyAlone("Wall Station Apply");
    addRows(form(), {{.id = passwordRow,
                      .section = tr("Password"),
                      .label = tr("Password"),
                      .value = QString(),
                      .format = PanelFieldDataFormat::Password,
                      .entryButton = true,
                      .displayMode = PropertyDisplayMode::Masked}});
    // The place in this list is cast to Mode, so the texts must keep the order of the enum.
    addChoiceRow(modeRow, 0, tr("Mode"), tr("Wall Station Mode"),
                 {tr("Logo"), tr("Button Station"), tr("Slider"), tr("Playlist")});
    // Added under its own enum number, so that the row's value can still be cast straight to Mode.
    form()->addPropertyChoice(modeRow, static_cast<int>(Mode::NetworkStation), "NSB");

    const QRectF half(0, 0, mainWidth() / 2, iconButtonSize);
    import_ = new GraphicsButton(half, footerRegion(), tr("Import Custom Logo"), "add_custom");
    delete_ =
        new GraphicsButton(half.translated(half.width(), 0), footerRegion(), tr("Delete Custom Logo"), "del_custom");
    for (auto* const button : {import_, delete_})
        connect(button, &GraphicsButton::buttonDown, this, &BasePanel::buttonDown);

    chooser_ = new PanelUtility_FileChooser(nullptr, rect(), this);
    chooser_->build();
    chooser_->hide();
    chooser_->setDirectory(PanelUtility_FileChooser::usbStick);
    chooser_->setNameFilters({"*.png"});
    // Cancelling just hides the chooser; a chosen file goes on to logoFileChosen(), which hides it
    // too.
    connect(chooser_, &PanelUtility_FileChooser::fileChosen, this, &PanelSetup_WallStation::logoFileChosen);
    connect(chooser_, &PanelUtility_FileChooser::operationCancelled, this, [this] { chooser_->hide(); });
}

/// Each in a section of its own, in the order of the encoders.
void PanelSetup_WallStation::addChoiceRow(int row, int encoder, const QString& section, const QString& label,
                                          const QStringList& options) {
    // Encoder 0 gives section order 1, encoder 3 gives 4. The value starts at 0, so a caller that
    // wants the stored one must set it afterwards.
    form()->addProperty(
        {.id = row, .section = section, .sectionOrder = encoder + 1, .label = label, .value = 0, .encoder = encoder});
    setOptions(row, options);
}

// Takes out every row of the table before adding those of the mode, since two modes can use the
// same row with other texts. What was set in the removed rows is lost, and the new ones start at
// 0.
void PanelSetup_WallStation::showRowsOf(Mode mode) {
    shownMode_ = mode;
    for (const StoredRow& stored : storedRows) form()->removeProperty(stored.row);
    // A list with one more choice, -1, for none of its names. setOptions() has just set the range
    // from 0, so it must be widened afterwards: eight names give -1 to 7.
    const auto addList = [this](int row, const QString& label, const QStringList& names, const QString& none) {
        addChoiceRow(row, 1, label, label, names);
        form()->setPropertyRange(row, -1, static_cast<int>(names.size()) - 1);
        form()->addPropertyChoice(row, -1, none);
    };
    // Without texts setOptions() leaves a range of 0 to 0, so the real limit has to be set after
    // it.
    const auto addCount = [this](int row, int encoder, const QString& label, int most) {
        addChoiceRow(row, encoder, label, label, {});
        form()->setPropertyRange(row, 0, most);
    };
    if (mode == Mode::Buttons || mode == Mode::Sliders) {
        addList(pageRow, tr("Memory Page"), memoryPageNames(), tr("Allow Paging"));
        addChoiceRow(layoutRow, 2, tr("Layout"), tr("Layout"), layoutNames(mode));
        addChoiceRow(masterRow, 3, tr("Master"), tr("Show Master Slider"), {tr("No"), tr("Yes")});
    } else if (mode == Mode::Playlist) {
        addChoiceRow(pageRow, 1, tr("Playlist"), tr("Playlist"), playlistNames());
    } else if (mode == Mode::NetworkStation) {
        addList(roomRow, tr("Room"), RoomApi::roomNames(), tr("All"));
        addCount(buttonsRow, 2, tr("Buttons"), 16);
        addCount(slidersRow, 3, tr("Sliders"), wallStationSliderLimit);
    }
}

void PanelSetup_WallStation::editFormPropertyEdited(const QVariant& id, const QVariant& value) {
    // Without the comparison, setting the same mode again would rebuild the rows and put their
    // values back to 0. Before the first showRowsOf() shownMode_ is empty and differs from every
    // mode.
    if (id == modeRow && Mode(value.toInt()) != shownMode_) showRowsOf(Mode(value.toInt()));
}

void PanelSetup_WallStation::activate(QVariant) {
    engineLog.Write("Enter PanelSetup_WallStation ", LogCode::Setup);
    showLogoButtons();
    // Coming back to the page must not overwrite edits that wait for Apply, nor change the form
    // under an open question. The logo buttons are brought up to date in either case.
    if (isBeingEdited() || prompt().isAsking(this)) return;
    showPassword();
    form()->setPropertyValue(modeRow, GetSetting(WallStationKey::mode).toInt());
    // The rows must exist before the loop below can fill them, and the mode decides which do.
    showRowsOf(Mode(number(modeRow)));
    for (const auto& [row, key, otherwise] : storedRows) {
        const QVariant stored = GetSetting(key);
        // The fallback is for a missing value, not for zero: a stored 0 sliders stays 0 and does
        // not become 4.
        form()->setPropertyValue(row, stored.isValid() ? stored.toInt() : otherwise);
    }
    // Replaces the plain number from the loop, so that a page or playlist beyond the list can be
    // shown as gone. showPlace() needs the row to exist, and some modes have none.
    if (form()->findProperty(pageRow) != nullptr) showPlace(pageRow, tiedPlace(WallStationKey::page));
}

/// Only whether there is one. The keyboard refuses these signs, and so opens empty.
void PanelSetup_WallStation::showPassword() {
    // The stars are eight whatever was typed; the text is a sign that a password is set, never the
    // password.
    const bool isSet = !GetSetting(WallStationKey::password).toByteArray().isEmpty();
    form()->setPropertyValue(passwordRow, QString(isSet ? "********" : ""));
}

// Rows on show are stored. Of the hidden ones, layout and master are removed, the page only in
// logo mode, and the network settings are kept. So a change to the network station leaves the
// stored page alone, while a change to the logo drops it.
void PanelSetup_WallStation::applyButton() {
    SetSetting(WallStationKey::mode, number(modeRow));
    for (const StoredRow& stored : storedRows) {
        const bool isOfNoUse =
            stored.row == layoutRow || stored.row == masterRow || (stored.row == pageRow && shownMode_ == Mode::Logo);
        if (stored.row == pageRow && form()->findProperty(pageRow) != nullptr) {
            tieToPlace(stored.key, number(pageRow));
        } else if (form()->findProperty(stored.row) != nullptr) {
            SetSetting(stored.key, number(stored.row));
        } else if (isOfNoUse) {
            RemoveSetting(stored.key);
        }
    }
    // An untouched row holds the stars or nothing; applying it would make the stars the password
    // or clear the one that is set.
    if (form()->isPropertyEdited(passwordRow)) applyPassword();
    form()->clearEditedFlags();
    showPassword();
}

void PanelSetup_WallStation::applyPassword() {
    // Lower case before hashing makes "Abc" and "abc" the same password.
    const QString password = form()->propertyValue(passwordRow).toString().toLower();
    // An emptied row clears the password: showPassword() takes an empty setting for none.
    if (password.isEmpty()) return SetSetting(WallStationKey::password, QString(""));
    const QByteArray hash = HashWallStationPassword(password);
    if (!hash.isEmpty()) SetSetting(WallStationKey::password, hash);
    // Reads the setting back, so that a store that did not take the hash is reported just like a
    // failed hash.
    if (hash.isEmpty() || GetSetting(WallStationKey::password).toByteArray() != hash) {
        prompt().showMessage(tr("The new password could not be stored. Nothing about the password has changed."));
    }
}

void PanelSetup_WallStation::encoderTick(QVariant encoder, int ticks) {
    // While the chooser covers the page the encoders move it, and the form behind it keeps its
    // values.
    chooser_->isVisible() ? chooser_->encoderTick(encoder, ticks) : SetupFormPage::encoderTick(encoder, ticks);
}

// --- The logo ---

void PanelSetup_WallStation::timerInterrupt() {
    constexpr int ticksBetweenLooks = 20;
    SetupFormPage::timerInterrupt();
    // Counts 0 to 19 and looks at the files on each return to 0, because a stick or card can come
    // and go while the page is open.
    ticks_ = (ticks_ + 1) % ticksBetweenLooks;
    if (ticks_ == 0) showLogoButtons();
}

/// A PC has no memory card to keep a logo on.
void PanelSetup_WallStation::showLogoButtons() {
    import_->setVisible(QFile::exists(consolePaths.memoryCard) && !consolePaths.usbStickFolder().isEmpty());
    delete_->setVisible(QFile::exists(consolePaths.customLogo()));
}

void PanelSetup_WallStation::buttonDown(QVariant value) {
    SetupFormPage::buttonDown(value);
    if (value == "add_custom") {
        chooser_->activate({});
        chooser_->show();
    } else if (value == "del_custom") {
        // The file is removed in the callback of the question, not here; buttonDown() returns
        // before that.
        prompt().askYesNo(this, tr("Are you sure you want to delete the custom logo?"), [this] {
            QFile::remove(consolePaths.customLogo());
            showLogoButtons();
        });
    }
}

void PanelSetup_WallStation::logoFileChosen(const QString& path) {
    chooser_->hide();
    QString reason;
    if (!CopyFileOver(path, consolePaths.customLogo(), &reason)) {
        prompt().ask(this, MessageBoxMode::Ok, tr("The logo could not be imported: %1").arg(reason), {});
    }
    // Done after a failure as well, so the buttons match the files without waiting for the next
    // look of the timer.
    showLogoButtons();
}

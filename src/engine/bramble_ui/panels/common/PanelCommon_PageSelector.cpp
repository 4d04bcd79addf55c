/*
 * Shows memory pages or playlists fifty at a time in cells that are made once and filled anew for
 * the current page. A cell carries the id of its item, firstId plus its index, and hands it to
 * itemSelected, itemEdited or itemDeleted, which take the index back out of it. A choice goes to
 * the owner as a signal, while copying, renaming and deleting are done here through MemoryApi and
 * PlaylistApi. The form lies over the same region as the grid and has the first claim on Done,
 * Edit and Cancel. buildPropertyForm changes the kind, and the cells follow at the next
 * refreshItems.
 */
#include "bramble_ui/panels/common/PanelCommon_PageSelector.h"

#include "bramble_ui/facade/MemoryApi.h"
#include "bramble_ui/facade/PlaylistApi.h"
#include "bramble_ui/frame/ConsoleDisplay.h"
#include "bramble_ui/frame/strips/StripCode.h"
#include "bramble_ui/prompts/FieldEditor.h"
#include "bramble_ui/prompts/FormRows.h"
#include "bramble_ui/prompts/Prompt.h"
#include "bramble_ui/widgets/Resources.h"
#include "bramble_ui/widgets/UiTheme.h"
#include "core/EngineState.h"
#include "core/LogFileClass.h"

namespace {
// The playlist rows count on from 0x1000, so releaseTime is 0x1001 and locked 0x1004, well apart
// from the page's row 0.
enum Row { pageName = 0, playlistName = 0x1000, releaseTime, autoRun, resetOnRelease, locked };

QPixmap iconOf(int mode) {
    const char* const pageIcon =
        editionFlag ? ":/images/icons/play_buttons.png" : ":/images/icons/play_scenes_no_arrow.png";
    const bool isPage = mode == PanelCommon_PageSelector::memoryPages;
    return ui::icon(isPage ? pageIcon : ":/images/icons/play_cues_no_arrow.png", QSize(40, 40));
}
}  // namespace

PanelCommon_PageSelector::PanelCommon_PageSelector(BasePanel* owner, const QRectF& rect, QGraphicsItem* parentItem,
                                                   int mode)
    : BaseGridPanel(owner->rootPanel(), rect, parentItem, 5, 10) {
    setRightWidth(iconButtonSize);
    // Five rows by ten columns give 50 cells; paging hides or refills them and never makes more.
    while (cells_.size() < rows() * columns()) {
        auto* const cell = new GraphicsItemIconButton({}, mainRegion());
        connect(cell, &GraphicsButton::buttonDown, this, &PanelCommon_PageSelector::itemSelected);
        connect(cell, &GraphicsItemIconButton::editPressed, this, &PanelCommon_PageSelector::itemEdited);
        connect(cell, &GraphicsItemIconButton::deletePressed, this, &PanelCommon_PageSelector::itemDeleted);
        cells_ += cell;
        BaseGridPanel::appendItem(cell);
    }
    BaseGridPanel::relayout();
    editForm_ = new GraphicsItemEditForm(mainRegion()->rect(), mainRegion());
    new FieldEditor(editForm_, this);

    const auto add = [this](qreal y, const IconButtonRow& row) {
        return addIconButton(this, rightRegion(), {0, y}, row);
    };
    const qreal bottom = rightRegion()->height() - iconButtonSize;
    addButton_ = add(0, {":/images/icons/plus_green.png", {}, "add", "Add List"});
    copyButton_ = add(iconButtonSize + 1, {":/images/icons/more.png", tr("Copy"), "Copy", "Copy List"});
    copyButton_->setMode(GraphicsButton::Mode::Toggle);
    cancelButton_ = add(bottom - iconButtonSize, {":/images/icons/cancel.png", tr("Cancel"), "cancel", "Cancel"});
    add(bottom, {":/images/icons/ok.png", tr("Done"), "done", "Done"});
    // The buttons must exist by now, as this sets the text of Add, shows or hides Copy and,
    // through showForm, Cancel.
    buildPropertyForm(mode);
    connect(facadeCore, &FacadeCore::memoryPagesChanged, this, [this] {
        if (mode_ == memoryPages) showForm(false);  // its page may stand elsewhere by now
        showPage(page_);
    });
    hide();
    owner->setCover(this);
}

void PanelCommon_PageSelector::buildPropertyForm(int mode) {
    mode_ = mode;
    // An index of the former kind would name a wrong item in the new one, so none is selected.
    selectedIndex_ = -1;
    addButton_->setText(mode == memoryPages ? tr("Add Page") : tr("Add List"));
    copyButton_->setVisible(mode == memoryPages);
    showForm(false);
    editForm_->clearProperties();
    editForm_->addProperty({.id = mode == memoryPages ? pageName : playlistName,
                            .section = tr("Label"),
                            .label = tr("Name"),
                            .value = QString(),
                            .entryButton = true});
    if (mode == memoryPages) return;
    editForm_->addProperty({.id = releaseTime,
                            .section = tr("Time"),
                            .sectionOrder = 1,
                            .label = tr("Release Time"),
                            .value = 3.0,
                            .format = PanelFieldDataFormat::Seconds,
                            .minimum = 0.0,
                            .maximum = 999999.0,
                            .encoder = 0,
                            .entryButton = true});
    // The encoder number also orders the sections: encoders 1 to 3 give places 2 to 4, behind the
    // release time, which has place 1 and encoder 0.
    const auto addSwitch = [this](int id, int encoder, const QString& label) {
        editForm_->addProperty({.id = id,
                                .section = tr("Properties"),
                                .sectionOrder = encoder + 1,
                                .label = label,
                                .value = 0,
                                .minimum = 0,
                                .maximum = 1,
                                .encoder = encoder,
                                .options = {tr("no"), tr("yes")}});
    };
    addSwitch(locked, 1, tr("Locked for editing"));
    addSwitch(autoRun, 2, tr("Run at Startup"));
    addSwitch(resetOnRelease, 3, tr("Reset to start on release"));
}

// --- The grid ---

int PanelCommon_PageSelector::firstId() const {
    // Left and right playlists share one range of ids, so an id does not tell which of the two was
    // asked for.
    return mode_ == memoryPages ? StripCode::firstMemoryPage : StripCode::firstPlaylist;
}

int PanelCommon_PageSelector::itemCount() const {
    return mode_ == memoryPages ? MemoryApi::memoryPageCount() : PlaylistApi::playlistCount();
}

void PanelCommon_PageSelector::refreshItems() {
    // pageForward and pageBack pass their sums unchecked and rely on this clamp. With 120 items
    // the last page is 120 / 50 = 2; a call for page 5 ends there, starts at index 100, fills 20
    // cells and hides the other 30.
    page_ = std::clamp(page_, 0, lastPage());
    const int count = itemCount();
    int index = page_ * static_cast<int>(cells_.size());
    for (GraphicsItemIconButton* cell : std::as_const(cells_)) {
        cell->setVisible(index < count);
        const bool isLocked = mode_ != memoryPages && PlaylistApi::isPlaylistLocked(index);
        // A locked playlist stays out of edit mode while its neighbours enter it.
        cell->setEditMode(editMode_ && index < count && !isLocked);
        if (index < count) {
            cell->setPixmap(iconOf(mode_));
            cell->setText(mode_ == memoryPages ? MemoryApi::memoryPageName(index) : PlaylistApi::playlistName(index));
            // Ids count over the whole list and not over the page, so the handlers need not know
            // on which page the touch was made.
            cell->setButtonValue(firstId() + index);
        }
        ++index;
    }
}

void PanelCommon_PageSelector::showPage(int page) {
    page_ = page;
    // A "Delete" that is uncovered must not come to stand for another item.
    for (GraphicsItemIconButton* cell : std::as_const(cells_)) cell->setDeleteShown(false, true);
    refreshItems();
}

void PanelCommon_PageSelector::setOpen(bool open) {
    // A call for the state it already has must not throw away an open form or end edit mode.
    if (open == isOpen()) return;
    setPanelVisible(open);
    showForm(false);
    setEditMode(false);
}

void PanelCommon_PageSelector::activate(QVariant) {
    refreshItems();
    copyButton_->setDown(false);
}

void PanelCommon_PageSelector::setEditMode(bool on) {
    editMode_ = on;
    refreshItems();
}

QColor PanelCommon_PageSelector::editKeyColor() const {
    return editMode_ ? theme().keyEditingColor : theme().keyActiveColor;
}

quint32 PanelCommon_PageSelector::editKeyBlinkPattern() const { return editMode_ ? Blink::even : Blink::steady; }

void PanelCommon_PageSelector::itemSelected(const QVariant& id) {
    const int index = id.toInt() - firstId();
    // With Copy down, a touch copies the page instead of choosing it. Copy is then let up, so that
    // the next touch chooses again.
    if (mode_ == memoryPages && copyButton_->isDown()) {
        MemoryApi::copyMemoryPage(index);
        copyButton_->setDown(false, true);
        return refreshItems();
    }
    selectedIndex_ = index;
    emit itemSelect(id);
}

void PanelCommon_PageSelector::itemDeleted(const QVariant& id) {
    const int index = id.toInt() - firstId();
    setEditMode(false);
    if (mode_ == memoryPages) {
        MemoryApi::deleteMemoryPage(index);
        emit itemDelete(id);
        return refreshItems();
    }
    // The list may change while the question stands, so the handle is kept and not the index. If
    // playlist 4 has moved to 3 by the time of the answer, 3 is removed and reported; if it is
    // gone, nothing happens.
    const Handle playlist = PlaylistApi::playlistHandle(index);
    const QString question = tr("Are you sure you want to delete %1 and all its cues?\nThis can not be undone.");
    prompt().askYesNo(this, question.arg(PlaylistApi::playlistName(index)), [=, this] {
        const int place = PlaylistApi::findPlaylistByHandle(playlist);
        if (place < 0) return;
        PlaylistApi::removePlaylist(place);
        emit itemDelete(StripCode::firstPlaylist + place);
        refreshItems();
    });
}

void PanelCommon_PageSelector::buttonDown(QVariant value) {
    const bool isEditKey = sameId(value, ConsoleKey::edit);
    const bool isDone = sameId(value, "done");
    // The form comes first: with it open, Edit means Done, and Cancel closes only the form.
    // Without it, Edit toggles edit mode, and Done or Cancel closes the panel.
    if (isFormShown() && (isDone || isEditKey)) {
        const QString name = editForm_->propertyValue(pageName).toString();
        mode_ == memoryPages ? MemoryApi::renameMemoryPage(selectedIndex_, name) : applyPlaylistForm();
        showForm(false);
    } else if (isFormShown() && sameId(value, "cancel")) {
        showForm(false);
    } else if (isEditKey) {
        setEditMode(!editMode_);
    } else if (sameId(value, "add")) {
        // Nothing is made here. With 7 items the id is firstId() + 7, one behind the last.
        emit itemSelect(firstId() + itemCount());
    } else if (isDone || sameId(value, "cancel")) {
        setOpen(false);
        emit doneOrCancel();
    }
    refreshItems();
}

// --- The form ---

bool PanelCommon_PageSelector::isFormShown() const { return editForm_->isVisibleTo(this); }

void PanelCommon_PageSelector::showForm(bool shown) {
    editForm_->clearEditedFlags();
    editForm_->setVisible(shown);
    cancelButton_->setVisible(shown);
    addButton_->setVisible(!shown);
}

void PanelCommon_PageSelector::itemEdited(const QVariant& id) {
    selectedIndex_ = id.toInt() - firstId();
    // Opened before it is filled, so that the edited flags are cleared ahead of the new values.
    showForm(true);
    if (mode_ == memoryPages) return editForm_->setPropertyValue(pageName, MemoryApi::memoryPageName(selectedIndex_));
    const PlaylistStatus status = PlaylistApi::playlistStatus(selectedIndex_);
    editForm_->setPropertyValue(playlistName, status.name);
    // The switch rows hold the place of an option, so false becomes 0 for no and true becomes 1
    // for yes.
    editForm_->setPropertyValue(autoRun, int{status.autoRun});
    editForm_->setPropertyValue(locked, int{status.locked});
    editForm_->setPropertyValue(releaseTime, status.releaseTime);
    editForm_->setPropertyValue(resetOnRelease, int{status.resetOnRelease});
}

/// A locked playlist refuses all but its lock, so the order counts.
void PanelCommon_PageSelector::applyPlaylistForm() {
    const auto log = [this](const QString& change) {
        engineLog.Write(QString("Playlist %1 set ").arg(selectedIndex_) + change, LogCode::PlayCues);
    };
    // The three yes/no rows share one path: the form's 0 or 1 becomes a bool, goes to the setter
    // that is passed as a function pointer, and is logged as NO or YES.
    const auto applySwitch = [&](int id, void (*set)(int, bool), const QString& words) {
        const bool isOn = editForm_->propertyValue(id).toBool();
        set(selectedIndex_, isOn);
        log(words + (isOn ? "YES" : "NO"));
    };
    const QString name = editForm_->propertyValue(playlistName).toString();
    PlaylistApi::setPlaylistName(selectedIndex_, name);
    log("name as " + name);
    applySwitch(autoRun, PlaylistApi::setPlaylistAutoRun, "Run at startup ");
    applySwitch(locked, PlaylistApi::setPlaylistLocked, "Locked for editing as ");
    applySwitch(resetOnRelease, PlaylistApi::setPlaylistResetOnRelease, "Reset to start on release as ");
    const double seconds = editForm_->propertyValue(releaseTime).toDouble();
    PlaylistApi::setPlaylistReleaseTime(selectedIndex_, seconds);
    log("Release time as " + QString::number(seconds));
}

void PanelCommon_PageSelector::encoderTick(QVariant encoder, int ticks) {
    if (isFormShown()) editForm_->encoderWheel(encoder.toInt(), ticks, false);
}

// Worked out anew on each tick, so showing or hiding the form needs no call for the lights;
// without the form the mask is 0.
void PanelCommon_PageSelector::timerInterrupt() { lightEncoders(isFormShown() ? editForm_->usedEncoderMask() : 0); }

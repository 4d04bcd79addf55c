/*
 * Shows the cues of one playlist in one half of the panel and, in the other, either soft keys or
 * the form for the selected cues. Rows can shift under the panel, so shownCues_ holds the handles
 * of the cues in the form, and rows are looked up from these when needed. The timer and activate
 * run followCues, which moves the selection after those handles. Selection changes go to
 * refreshCueForm, which writes pending edits to the former cues before it loads the new ones.
 * setEditMode drops edits that applyEdits has not yet written.
 */
#include "bramble_ui/panels/playback/PanelPlayback_SinglePlaylist.h"

#include "bramble_ui/facade/CueApi.h"
#include "bramble_ui/facade/PlaybackStateClass.h"
#include "bramble_ui/facade/PlaylistApi.h"
#include "bramble_ui/facade/ProgrammerApi.h"
#include "bramble_ui/frame/ConsoleDisplay.h"
#include "bramble_ui/frame/strips/StripCode.h"
#include "bramble_ui/panels/common/MemoryFaderBank.h"
#include "bramble_ui/panels/common/PanelCommon_PageSelector.h"
#include "bramble_ui/panels/playback/CueForm.h"
#include "bramble_ui/panels/playback/EditorParts.h"
#include "bramble_ui/panels/playback/PanelPlayback_Playlist.h"
#include "bramble_ui/panels/playback/PanelPlayback_PlaylistButtons.h"
#include "bramble_ui/prompts/FieldEditor.h"
#include "bramble_ui/widgets/GraphicsItemPlaylist.h"
#include "bramble_ui/widgets/UiTheme.h"
#include "core/LogFileClass.h"

namespace {
constexpr int leftHintControl = 3001;
}

PanelPlayback_SinglePlaylist::PanelPlayback_SinglePlaylist(BasePanel* rootPanel, const QRectF& rect,
                                                           QGraphicsItem* parentItem)
    : BaseSplitPanel(rootPanel, rect, 2, parentItem, false) {}

// The side must be set before this runs, because the hint control, the halves and the page
// selector all derive from it. Side 0 puts the cues in part 0 with hint control 3001; side 1 puts
// them in part 1 with 3002, and the soft keys and form take the other half.
void PanelPlayback_SinglePlaylist::build() {
    BaseSplitPanel::build();
    setHintControlId(leftHintControl + side_);
    BasePanel* const listHalf = part(side_);
    BasePanel* const formHalf = part(1 - side_);
    playlistButtons_ = new PanelPlayback_PlaylistButtons(side_, rootPanel(), formHalf->rect(), formHalf);
    playlistButtons_->build();
    cues_ = new PanelPlayback_Playlist(rootPanel(), listHalf->rect(), listHalf, side_, false);
    cues_->build();
    buildForm(formHalf);
    pageSelector_ = new PanelCommon_PageSelector(this, rect(), this, PanelCommon_PageSelector::leftPlaylists + side_);

    using Self = PanelPlayback_SinglePlaylist;
    connect(pageSelector_, &PanelCommon_PageSelector::itemSelect, this, &Self::buttonDown);
    connect(cues_, &PanelPlayback_Playlist::selectedItemChanged, this, [this](int, int entry) {
        selectedEntry_ = entry;
        refreshCueForm();
    });
    // After these the selected rows stand for other cues.
    connect(cues_->list(), &ScrollRows::itemsDeleted, this,
            [this] { editMode_ && cues_->list()->itemCount() == 0 ? setEditMode(false) : refreshCueForm(); });
    // Queued, so the form is read again only once control is back in the event loop, after the
    // direct handlers of the same signal.
    connect(cues_->list(), &ScrollRows::itemMoved, this, &Self::refreshCueForm, Qt::QueuedConnection);
    connect(facadeCore, &FacadeCore::showFileOpened, this, [this] {
        // Ends the edit without applyEdits, so nothing typed for the old show reaches the new one.
        if (editMode_) setEditMode(false);
    });
    cues_->refreshList();
    cues_->selectEntry(0);
    refreshCueForm();
}

void PanelPlayback_SinglePlaylist::buildForm(BasePanel* half) {
    form_ = makeEditorForm(half->rect().adjusted(0, 0, -iconButtonSize, 0), half);
    form_->hide();
    editor_ = new FieldEditor(form_, this);
    cueForm_ = new CueForm(*form_, *editor_);
    buttons_ = DoneAndCancel(this, half, "Cue Prop.");
    buttons_.setVisible(false);
    connect(editor_, &FieldEditor::typed, this, [this](const QVariant& id, const QVariant& value) {
        if (value.typeId() == QMetaType::QTime) return;
        engineLog.Write(CueApi::playlistEntryName(playlist(), selectedEntry_) + " " + CueForm::logKey(id.toInt()) +
                            " set to " + value.toString(),
                        LogCode::PlayCues);
    });
}

int PanelPlayback_SinglePlaylist::playlist() const { return cues_->playlist(); }

void PanelPlayback_SinglePlaylist::activate(QVariant context) {
    BaseSplitPanel::activate(context);
    cues_->refreshList();
    followCues();
    if (!editMode_) playlistButtons_->activate(context);
    consoleDisplay->setKeyLight(ConsoleKey::record, theme().ledRed, Blink::steady);
    lightHoldKey();
}

void PanelPlayback_SinglePlaylist::deactivate() {
    BaseSplitPanel::deactivate();
    playlistButtons_->deactivate();
}

void PanelPlayback_SinglePlaylist::timerInterrupt() {
    cues_->timerInterrupt();
    followCues();
    editMode_ ? editor_->lightEncoders() : playlistButtons_->timerInterrupt();
}

// --- Keys, tools and encoders ---

void PanelPlayback_SinglePlaylist::buttonDown(QVariant value) {
    const int code = value.toInt();
    // Done and Cancel are compared as whole values before the number is used, since a value that
    // does not convert to an integer gives code 0.
    if (value == DoneAndCancel::done) {
        applyEdits();
        setEditMode(false);
    } else if (value == DoneAndCancel::cancel) {
        setEditMode(false);
    } else if (code == StripCode::editInBlind) {
        ProgrammerApi::editCueInBlind(playlist(), selectedEntry_);
        // The signal goes out only if blind mode is really on after the call.
        if (ProgrammerApi::isBlindMode()) emit blindModeEntered();
    } else if (code == StripCode::morePlaylists) {
        pageSelector_->toggle();
    } else if (code >= StripCode::firstPlaylist && code < StripCode::morePlaylists) {
        selectPlaylist(code - StripCode::firstPlaylist);
    } else if (code >= StripCode::transport && code <= StripCode::chase) {
        pageSelector_->setOpen(false);
        playlistButtons_->buttonDown(value);
    } else {
        keyPressed(code);
    }
}

void PanelPlayback_SinglePlaylist::keyPressed(int key) {
    if (key == ConsoleKey::edit) {
        // While editing, the key does the same as Done. Otherwise a locked playlist passes false,
        // so the panel stays out of edit mode.
        editMode_ ? buttonDown(DoneAndCancel::done) : setEditMode(!PlaylistApi::isPlaylistLocked(playlist()));
    } else if (key == ConsoleKey::release && onTop() == this) {
        editMode_ ? setEditMode(false) : ProgrammerApi::confirmFullRelease();
    } else if (ConsoleKey::IsEncoder(key) && editMode_) {
        form_->openEditorForEncoder(key - ConsoleKey::encoderA);
    }
}

void PanelPlayback_SinglePlaylist::selectPlaylist(int index) {
    pageSelector_->setOpen(false);
    // The index one past the last playlist asks for a new one: with 4 playlists, index 4 adds
    // "Playlist 5". It has to exist before the playback is set to it.
    if (index == PlaylistApi::playlistCount()) PlaylistApi::addPlaylist(index, tr("Playlist %1").arg(index + 1));
    playbackState().setPlaylist(side_ != 0, index);
    cues_->setCurrentPlaylist(playlist());
    cues_->refreshList();
    // The row number is kept across playlists if the new one is long enough; row 7 in a list of 5
    // falls back to 0.
    if (selectedEntry_ >= cues_->list()->itemCount()) selectedEntry_ = 0;
    cues_->selectEntry(selectedEntry_);
    refreshCueForm();
}

void PanelPlayback_SinglePlaylist::encoderTick(QVariant encoder, int ticks) {
    if (editMode_) return editor_->encoderTick(encoder, ticks);
    playlistButtons_->encoderTick(encoder, ticks);
    cues_->encoderTick(encoder, ticks);
}

QColor PanelPlayback_SinglePlaylist::editKeyColor() const {
    if (cues_->list()->selectedCount() == 0 || PlaylistApi::isPlaylistLocked(playlist())) return theme().keyIdleColor;
    return editMode_ ? theme().keyEditingColor : theme().keyActiveColor;
}

quint32 PanelPlayback_SinglePlaylist::editKeyBlinkPattern() const {
    // Follows from the colour, so a key that is idle for want of a selection or because of a lock
    // stays steady even in edit mode.
    return editKeyColor() == theme().keyEditingColor ? Blink::even : Blink::steady;
}

// --- The form ---

void PanelPlayback_SinglePlaylist::setEditMode(bool on) {
    editMode_ = on;
    cues_->list()->setEditMode(on);
    playlistButtons_->setPanelVisible(!on);
    form_->setVisible(on);
    form_->setLocked(!on);
    // Must come before refreshCueForm, which would otherwise find old flags and write them. Done
    // calls applyEdits before it gets here; Cancel and Release do not, and so lose their edits at
    // this line.
    form_->clearEditedFlags();
    buttons_.setVisible(on);
    refreshCueForm();
    if (on) return cues_->list()->showEditedRow(cues_->list()->nextSelected(0));
    playlistButtons_->activate({});
    consoleDisplay->setKeyLight(ConsoleKey::record, theme().ledDim, Blink::steady);
}

/// Edits belong to the cues that the form showed, wherever these stand by now.
void PanelPlayback_SinglePlaylist::applyEdits() {
    int playlist = -1;
    QList<int> entries;
    // Looks each handle up again. If rows 2 and 3 were shown and row 0 has since been deleted, the
    // edits go to rows 1 and 2; deleted cues are passed over.
    for (const Handle cue : std::as_const(shownCues_)) {
        const auto place = CueApi::findPlaylistEntryByHandle(cue);
        if (!place) continue;
        playlist = place->playlist;
        entries += place->entry;
    }
    // With no cue found, playlist is still -1 and must not reach the form's apply.
    if (form_->hasEdits() && !entries.isEmpty()) cueForm_->apply(playlist, entries);
    form_->clearEditedFlags();
}

void PanelPlayback_SinglePlaylist::refreshCueForm() {
    const QList<int> entries = cues_->list()->selectedRows();
    QList<Handle> cues;
    for (const int entry : entries) cues += CueApi::playlistEntryHandle(playlist(), entry);
    // Further cues may join the selection and take the edits too; another choice ends them.
    const bool isSameChoice = std::ranges::all_of(shownCues_, [&](Handle cue) { return cues.contains(cue); });
    // Has to run before shownCues_ is replaced, as applyEdits writes to the cues listed there.
    // With cue 3 shown, selecting 3 and 4 keeps the edits pending; selecting 4 alone writes them
    // to 3 first.
    if (editMode_ && !isSameChoice) applyEdits();
    shownCues_ = cues;
    cueForm_->show(playlist(), entries);
}

/// Cues come and go by other roads too. The chosen ones stay chosen, wherever they stand by now; when none is left, an
/// edit is over: what is still turned and typed was not meant for their neighbour.
void PanelPlayback_SinglePlaylist::followCues() {
    QList<int> rows;
    bool areDeleted = true;
    for (const Handle cue : std::as_const(shownCues_)) {
        const auto place = CueApi::findPlaylistEntryByHandle(cue);
        if (place && place->playlist == playlist()) rows += place->entry;
        // A cue that went to another playlist adds no row but still counts as existing, so the
        // message below is kept for the case that none is left anywhere.
        if (place) areDeleted = false;
    }
    // The handles keep their old order, so a move can yield rows such as 5, 2, which would not
    // compare equal to the same selection in ascending order.
    std::ranges::sort(rows);
    GraphicsItemPlaylist& list = *cues_->list();
    // Nothing has moved. In edit mode the form is still shown again on each run, so that it keeps
    // up with the cues.
    if (rows == list.selectedRows()) return editMode_ ? cueForm_->show(playlist(), rows) : void();
    if (rows.isEmpty() && !editMode_) return refreshCueForm();
    if (rows.isEmpty()) {
        // Cues that moved to another playlist still get their edits; this must precede
        // setEditMode, which clears the flags.
        applyEdits();
        setEditMode(false);
        if (areDeleted) emit facadeCore->messageRaised(tr("This cue was deleted meanwhile."));
        return;
    }
    for (int row = 0; row < list.itemCount(); ++row) list.itemAt(row)->setSelected(rows.contains(row));
    selectedEntry_ = list.nextSelected(0);
    // If some of several shown cues were deleted, this counts as another choice, and the pending
    // edits are written to the ones that are left.
    refreshCueForm();
}

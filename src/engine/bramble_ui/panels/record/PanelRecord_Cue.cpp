/*
 * Records a cue over an existing one, beside it or at the end of a playlist. The aim consists of
 * playlist_, entry_, insert_ and the handle aimed_, which is null for the end. refreshForm takes
 * the handle; followAim, run by the timer and by confirm, looks it up again so that the aim stays
 * with its cue when rows shift. confirm records at once or, for an existing cue, opens
 * existsDialog_, whose answer comes back through buttonDown. applyRecord then changes the
 * playlist, stores the form and finishes; if the change is refused, it returns early and the panel
 * keeps its state.
 */
#include "bramble_ui/panels/record/PanelRecord_Cue.h"

#include "bramble_ui/facade/CueApi.h"
#include "bramble_ui/facade/PlaybackStateClass.h"
#include "bramble_ui/facade/PlaylistApi.h"
#include "bramble_ui/frame/strips/StripCode.h"
#include "bramble_ui/panels/common/CueRows.h"
#include "bramble_ui/panels/common/PanelCommon_PageSelector.h"
#include "bramble_ui/panels/record/NewCueName.h"
#include "bramble_ui/prompts/FieldEditor.h"
#include "bramble_ui/prompts/FormRows.h"
#include "bramble_ui/widgets/GraphicsItemPlaylist.h"
#include "bramble_ui/widgets/UiTheme.h"

PanelRecord_Cue::PanelRecord_Cue(BasePanel* rootPanel, const QRectF& rect, QGraphicsItem* parentItem)
    : BaseSplitPanel(rootPanel, rect, 2, parentItem, false) {
    setHintControlId(2001);
    setRightWidth(iconButtonSize);
}

void PanelRecord_Cue::build() {
    BaseSplitPanel::build();
    playlistView_ = new GraphicsItemPlaylist(part(0)->rect(), part(0), true);
    playlistView_->setAddCueArrowsVisible(true);
    // Makes one handler for each kind of insertion. insert_ is set before refreshForm, which needs
    // it to tell whether the aim is the end. The row is not passed, so entry_ has to be right
    // already.
    const auto asks = [this](Insert insert) {
        return [this, insert] {
            insert_ = insert;
            refreshForm();
        };
    };
    connect(playlistView_, &GraphicsItemPlaylist::itemAddBefore, this, asks(Insert::Before));
    connect(playlistView_, &GraphicsItemPlaylist::itemAddAfter, this, asks(Insert::After));
    connect(playlistView_, &GraphicsItemPlaylist::itemAddNone, this, asks(Insert::None));
    connect(playlistView_, &ScrollRows::playlistClicked, this, &PanelRecord_Cue::aimBehindLastCue);
    for (const auto touch :
         {&ScrollRows::itemSelected, &ScrollRows::itemDoubleClicked, &ScrollRows::itemTripleClicked}) {
        // A touch moves the aim to the row but leaves insert_ as it is.
        connect(playlistView_, touch, this, [this](int row) {
            entry_ = row;
            refreshForm();
        });
    }

    editForm_ = new GraphicsItemEditForm(part(1)->rect(), part(1));
    editForm_->setBrush(theme().recordModeDark);
    editor_ = new FieldEditor(editForm_, this);
    CueRows::add(*editForm_);
    DoneAndCancel(this, rightRegion(), "Cue Prop.");

    existsDialog_ = new ExistsDialog(this, tr("Cue Exists. What would you like to do?"));
    // Stacks the choices: exchange hands out the present y and moves it on by 60, so the four
    // stand at -120, -60, 0 and 60.
    auto offer = [this, y = -120](const QString& text, const char* value, const char* keyIcon) mutable {
        existsDialog_->addChoice(QRectF(-120, std::exchange(y, y + 60), 240, 60), text, value, keyIcon);
    };
    // The words are those that buttonDown compares with, and the icons a to d have to match the
    // order of the choices in keyDown.
    offer(tr("Update") + '\n' + tr("Existing Cue"), "update", ":/images/encoders/button_b.png");
    offer(tr("Replace") + '\n' + tr("Existing Cue"), "replace", ":/images/encoders/button_a.png");
    offer(tr("Insert New Cue") + '\n' + tr("Before Existing Cue"), "insertbefore", ":/images/encoders/button_d.png");
    offer(tr("Insert New Cue") + '\n' + tr("After Existing Cue"), "insert", ":/images/encoders/button_c.png");

    selector_ = new PanelCommon_PageSelector(this, rect(), this, PanelCommon_PageSelector::leftPlaylists);
    connect(selector_, &PanelCommon_PageSelector::itemSelect, this, &BasePanel::buttonDown);
    // The playlist that was aimed at may be gone, or have another place.
    connect(selector_, &PanelCommon_PageSelector::itemDelete, this,
            [this] { aimAtEndOf(playbackState().recordPlaylist()); });
}

void PanelRecord_Cue::activate(QVariant context) {
    lightRecordKeys(true);
    // The flag is tested and set in one step. A second activate without a deactivate between
    // lights the keys again but keeps the aim and the form.
    if (std::exchange(isActive_, true)) return;  // a pop-up has closed
    BasePanel::activate(context);
    playlist_ = playbackState().recordPlaylist();
    aimBehindLastCue();
}

void PanelRecord_Cue::deactivate() {
    BasePanel::deactivate();
    isActive_ = false;
    // The selector is made last in build, so while it is null the dialog may not exist either.
    if (selector_ == nullptr) return;
    existsDialog_->hide();
    selector_->setOpen(false);
    lightRecordKeys(false);
}

void PanelRecord_Cue::timerInterrupt() {
    // Comes before showAim, so that the form and title are filled for the place where the cue
    // stands now.
    followAim();
    showAim();
    memoryKeys.light();
    editor_->lightEncoders();
}

// --- Where the cue goes ---

void PanelRecord_Cue::showPlaylist() {
    const QList<PlaylistRowData> rows = CueApi::playlistRows(playlist_);
    playlistView_->showPlaylist(playlist_, {rows.constData(), static_cast<std::size_t>(rows.size())});
}

bool PanelRecord_Cue::isAimAtEnd() const {
    // With 5 cues, both entry 5 and "after entry 4" are the end; "before entry 4" is not.
    return entry_ + (insert_ == Insert::After ? 1 : 0) == PlaylistApi::playlistEntryCount(playlist_);
}

void PanelRecord_Cue::followAim() {
    showPlaylist();
    const auto place = CueApi::findPlaylistEntryByHandle(aimed_);
    if (!place) {
        // No cue was found. Either the aimed one was deleted, or the aim is the end and the number
        // of cues has changed; both aim behind the last cue again. An end that has not moved is
        // left alone.
        if (aimed_ || !isAimAtEnd()) aimBehindLastCue();
    } else if (place->playlist != playlist_ || place->entry != entry_) {
        playlist_ = place->playlist;
        entry_ = place->entry;
        // Shown again because the cue may have gone to another playlist, and the view must hold
        // its rows before one is marked.
        showPlaylist();
        if (insert_ == Insert::None) refreshForm();
        if (insert_ == Insert::Before) playlistView_->playlistItemAddBefore(entry_);
        if (insert_ == Insert::After) playlistView_->playlistItemAddAfter(entry_);
    }
}

void PanelRecord_Cue::aimBehindLastCue() {
    showPlaylist();
    const int count = playlistView_->itemCount();
    // With 5 cues the aim is after entry 4. An empty playlist has no row to stand behind, so the
    // entry is 0 with no insertion side.
    entry_ = std::max(count - 1, 0);
    count == 0 ? playlistView_->playlistItemAddNone() : playlistView_->playlistItemAddAfter(entry_);
}

void PanelRecord_Cue::aimAtEndOf(int playlist) {
    existsDialog_->hide();  // it asked about a cue of the playlist before
    playlist_ = playlist;
    showPlaylist();
    // One past the last row, which isAimAtEnd also takes for the end and confirm turns into an
    // append.
    entry_ = playlistView_->itemCount();
    playlistView_->playlistItemAddNone();
}

void PanelRecord_Cue::choosePlaylist(int playlist) {
    // An index equal to the count adds a playlist first, so that there is one to select: with 3
    // playlists, index 3 adds "Playlist 4".
    if (playlist == PlaylistApi::playlistCount()) {
        PlaylistApi::addPlaylist(playlist, QString("Playlist %1").arg(playlist + 1));
    }
    selector_->setOpen(false);
    playbackState().selectRecordPlaylist(playlist);
    aimAtEndOf(playlist);
    emit facadeCore->activeAttributesChanged();
}

void PanelRecord_Cue::showAim() {
    const QStringList names = CueApi::playlistEntryNames(playlist_);
    const QString cue = names.value(entry_);
    const bool isAfter = insert_ == Insert::After;
    QString title;
    // The order of the cases matters. Without a playlist there are no cues to name. The null
    // handle is tested before insert_, because an aim after the last cue also has insert_ at After
    // but should read as the end.
    if (playlist_ >= PlaylistApi::playlistCount()) {
        title = tr("No Playlist");
        CueRows::showNewCue(*editForm_, playlist_, {});
    } else if (!aimed_) {
        title = '<' + tr("New Item at End") + '>';
        CueRows::showNewCue(*editForm_, playlist_, nameForCueAtEnd(names));
    } else if (insert_ == Insert::None) {
        title = cue;
        CueRows::showCue(*editForm_, playlist_, entry_);
    } else {
        title = '<' + (isAfter ? tr("New Item After") : tr("New Item Before")) + ' ' + cue + '>';
        CueRows::showNewCue(*editForm_, playlist_, nameForCueBeside(names, entry_, isAfter));
    }
    editForm_->setTitle(title, PlaylistApi::playlistName(playlist_));
}

void PanelRecord_Cue::refreshForm() {
    // The end gets no handle, so that the aim stays at the end when cues are added, and does not
    // stick to the cue that was last.
    aimed_ = isAimAtEnd() ? Handle() : CueApi::playlistEntryHandle(playlist_, entry_);
    showAim();
    playlistView_->clearSelection();
    playlistView_->selectItem(entry_);
}

// --- Keys and buttons ---

void PanelRecord_Cue::buttonDown(QVariant value) {
    // Strings come from the buttons and the dialog; other values are taken as key codes.
    if (value.typeId() != QMetaType::QString) return keyDown(value.toInt());
    const QString word = value.toString();
    if (word == "done") confirm();
    if (word == "cancel") finish();
    if (word == "back") existsDialog_->hide();
    if (word == "update") applyRecord(Apply::Update);
    if (word == "replace") applyRecord(Apply::Replace);
    if (word == "insert") applyRecord(Apply::InsertAfter);
    if (word == "insertbefore") applyRecord(Apply::InsertBefore);
}

void PanelRecord_Cue::keyDown(int code) {
    if (code >= StripCode::firstPlaylist && code < StripCode::morePlaylists) {
        choosePlaylist(code - StripCode::firstPlaylist);
    } else if (code == StripCode::morePlaylists) {
        existsDialog_->hide();
        selector_->toggle();
    } else if (ConsoleKey::IsEncoder(code)) {
        // Indexed from encoder A, so A replaces, B updates, C inserts after and D inserts before.
        // With the dialog closed, the same keys open the form's fields.
        constexpr Apply choices[] = {Apply::Replace, Apply::Update, Apply::InsertAfter, Apply::InsertBefore};
        const int encoder = code - ConsoleKey::encoderA;
        existsDialog_->isOpen() ? applyRecord(choices[encoder]) : editForm_->openEditorForEncoder(encoder);
    } else if (code == ConsoleKey::leftGo || code == ConsoleKey::rightGo) {
        // A Go key records at the end of the playlist on its own side, whatever was aimed at
        // before.
        aimAtEndOf(playbackState().playlistIndex(code == ConsoleKey::rightGo));
        confirm();
        if (isActive_) aimAtEndOf(playbackState().recordPlaylist());  // it was refused, and this one is framed
    } else if (code == ConsoleKey::record) {
        confirm();
    } else if (code == ConsoleKey::release) {
        finish();
    }
}

void PanelRecord_Cue::encoderTick(QVariant encoder, int ticks) { editor_->encoderTick(encoder, ticks); }

// --- Recording ---

void PanelRecord_Cue::confirm() {
    // The list may have changed since the last timer run, so the aim is corrected before it is
    // acted on.
    followAim();
    if (entry_ >= PlaylistApi::playlistEntryCount(playlist_)) return applyRecord(Apply::Append);
    if (insert_ == Insert::None) {
        // Keeps the cue in question by handle, since rows can shift while the dialog waits for an
        // answer; findAsked turns it back into a row.
        asked_ = CueApi::playlistEntryHandle(playlist_, entry_);
        selector_->setOpen(false);
        return existsDialog_->show();
    }
    applyRecord(insert_ == Insert::After ? Apply::InsertAfter : Apply::InsertBefore);
}

bool PanelRecord_Cue::findAsked() {
    const auto place = CueApi::findPlaylistEntryByHandle(asked_);
    if (place) {
        playlist_ = place->playlist;
        entry_ = place->entry;
    } else {
        emit facadeCore->messageRaised(tr("This cue was deleted meanwhile."));
        // The answer was meant for a cue that no longer exists, so the aim returns to the end and
        // applyRecord stops without recording.
        aimBehindLastCue();
    }
    existsDialog_->hide();
    return place.has_value();
}

void PanelRecord_Cue::applyRecord(Apply how) {
    if (existsDialog_->isOpen() && !findAsked()) return;
    if (how == Apply::Append) entry_ = PlaylistApi::playlistEntryCount(playlist_);
    // The row where the new or changed cue will stand. Inserting after entry 3 gives 4 and passes
    // 3 to insertCueAfter; inserting before entry 3 gives 3 and passes 2, and before entry 0 it
    // passes -1.
    const int entry = how == Apply::InsertAfter ? entry_ + 1 : entry_;
    if (how == Apply::Update) {
        if (!CueApi::updateCue(playlist_, entry)) return;
    } else if (how == Apply::Append || how == Apply::Replace) {
        if (!CueApi::addCueToPlaylist(playlist_, entry, how == Apply::Replace, {}, {})) return;
    } else {
        if (!CueApi::insertCueAfter(playlist_, entry - 1, {}, {})) return;
        // The link was chosen among the cues as they stood before.
        const int link = editForm_->propertyValue(CueRows::link).toInt();
        // With the new cue at 3, a link to 5 has to become 6, while a link to 2 still fits.
        if (link >= entry) editForm_->setPropertyValue(CueRows::link, link + 1, true);
    }
    // Runs after the playlist was changed, because a new cue has to exist at this row before the
    // form is stored in it.
    CueRows::store(*editForm_, playlist_, entry);
    finish();
}

void PanelRecord_Cue::finish() {
    // The panel is reset before the signal, so its receivers find no pending edits and no open
    // dialog.
    resetRecordState();
    emit recordOperationComplete();
}

void PanelRecord_Cue::resetRecordState() {
    editForm_->clearEditedFlags();
    existsDialog_->hide();
    // Go may have aimed at another playlist; the next recording starts again at the end of the
    // selected one.
    playlist_ = playbackState().recordPlaylist();
    aimBehindLastCue();
}

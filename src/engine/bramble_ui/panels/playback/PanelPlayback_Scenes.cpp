/*
 * Puts a window of the current memory page on a bank of faders and edits the memory on the
 * selected one. Page and offset are in the shared playback state, where other panels change them
 * too, so the selection is kept as a fader number and the memory worked out from it. The handle of
 * the memory in the form is kept beside it. When the two no longer match, pending edits go to the
 * memory with that handle before the form moves on. Signals and the timer both lead to this
 * comparison.
 */
#include "bramble_ui/panels/playback/PanelPlayback_Scenes.h"

#include "bramble_ui/facade/PlaybackStateClass.h"
#include "bramble_ui/facade/ProgrammerApi.h"
#include "bramble_ui/frame/ConsoleDisplay.h"
#include "bramble_ui/frame/strips/StripCode.h"
#include "bramble_ui/panels/common/MemoryFaderBank.h"
#include "bramble_ui/panels/common/MemoryLights.h"
#include "bramble_ui/panels/common/PanelCommon_PageSelector.h"
#include "bramble_ui/panels/playback/EditorParts.h"
#include "bramble_ui/panels/playback/MemoryForm.h"
#include "bramble_ui/panels/playback/PanelPlayback_AerialMemoryView.h"
#include "bramble_ui/prompts/FieldEditor.h"
#include "bramble_ui/prompts/Prompt.h"
#include "bramble_ui/widgets/GraphicsItemMemorySlider.h"
#include "bramble_ui/widgets/UiTheme.h"
#include "core/EngineState.h"
#include "core/Level.h"
#include "core/LogFileClass.h"

namespace {
constexpr int hintControl = 3000;
constexpr int aerialRows = 4;
constexpr int aerialColumns = 5;
// High, so that the aerial view lies over the faders and the form.
constexpr qreal aerialZ = 900;

// The values of the buttons.
constexpr const char* blind = "blind";
constexpr const char* addAction = "add_action";
constexpr const char* deleteAction = "del_action";
constexpr const char* deleteMemory = "del_memory";

// Both are read from the shared state at each call. A copy kept here would go stale when another
// panel turns the page.
int currentPage() { return playbackState().memoryPageIndex(); }
int currentOffset() { return playbackState().memoryOffset(); }
}  // namespace

PanelPlayback_Scenes::PanelPlayback_Scenes(BasePanel* rootPanel, const QRectF& rect, QGraphicsItem* parentItem)
    : BaseSplitPanel(rootPanel, rect, editionFlag ? 1 : 2, parentItem, true), isCompact_(editionFlag) {
    setHintControlId(hintControl);
    if (isCompact_) setRightWidth(iconButtonSize);
}

// The faders, form and buttons must exist before the first loadSelectedMemory, which touches all
// three; hence it comes last.
void PanelPlayback_Scenes::build() {
    BaseSplitPanel::build();
    buildFaders();
    // The compact form fills the main region, over the faders, and is hidden until editing starts.
    // The wide one is always shown and leaves two columns of icons free on its right.
    form_ = isCompact_ ? makeEditorForm(mainRegion()->rect(), this)
                       : makeEditorForm(part(1)->rect().adjusted(0, 0, -2 * iconButtonSize, 0), part(1));
    form_->setVisible(!isCompact_);
    editor_ = new FieldEditor(form_, this);
    memoryForm_ = new MemoryForm(*form_, *editor_);
    buildButtons();

    pageSelector_ = new PanelCommon_PageSelector(this, rect(), this, PanelCommon_PageSelector::memoryPages);
    connect(pageSelector_, &PanelCommon_PageSelector::itemSelect, this, &PanelPlayback_Scenes::buttonDown);
    aerialView_ = new PanelPlayback_AerialMemoryView(rootPanel(), rect(), this, aerialRows, aerialColumns);
    aerialView_->build();
    aerialView_->setZValue(aerialZ);
    aerialView_->setPanelVisible(false);
    // Blocks are as large as the bank: with 8 faders, block 3 starts at memory 24.
    connect(aerialView_, &PanelPlayback_AerialMemoryView::pageSelected, this,
            [this](int block) { moveTo(block * bank_->count()); });

    // Other panels change pages too, and deleting a page puts another in its place, while an edit may be waiting here.
    const auto followPage = [this] {
        // A deleted memory is dealt with first, so its edits can't reach its successor. While
        // editing, the form follows even when the panel is hidden, because edits must be applied
        // before it shows another memory; otherwise a hidden panel waits for activate.
        if (!endLostEdit() && (editMode_ || isVisible())) showSelectedMemory();
    };
    connect(&playbackState(), &PlaybackStateClass::memoryPageChanged, this, followPage);
    connect(&playbackState(), &PlaybackStateClass::memoryOffsetChanged, this, followPage);
    connect(facadeCore, &FacadeCore::memoryPagesChanged, this, followPage);
    connect(facadeCore, &FacadeCore::showFileOpened, this, [this] {
        // The old selection means nothing in another show. Leaving edit mode here drops pending
        // edits, and the form stays without a memory until a recorded fader is chosen.
        selectedFader_ = noFader;
        editMode_ ? setEditMode(false) : loadSelectedMemory();
        for (GraphicsItemMemorySlider* fader : bank_->faders()) fader->setHold(playbackState().memoryPin());
    });
    loadSelectedMemory();
}

void PanelPlayback_Scenes::buildFaders() {
    // Taken from the aerial view, so that one of its blocks fills the bank exactly.
    const int count = PanelPlayback_AerialMemoryView::blockSize();
    QRectF area = part(0)->rect();
    if (isCompact_) {
        const qreal pitch = area.width() / count;
        // Bump buttons are about square, but never take more than a third of the height: in an
        // area of 800 by 240 with 8 faders, the pitch is 100 and the height 80.
        const qreal height = std::min(pitch, area.height() / 3);
        area.setHeight(area.height() - height);
        for (int index = 0; index < count; ++index) {
            auto* const button = new GraphicsButton(QRectF(1 + index * pitch, area.bottom() + 1, pitch - 2, height - 1),
                                                    part(0), QString::number(index + 1), index);
            // Touches and console keys are tracked apart, so letting go of a button on the screen
            // is not taken for the release of the key with the same number.
            connect(button, &GraphicsButton::buttonDown, this, [=, this] { bumpTouches_.press(index); });
            connect(button, &GraphicsButton::buttonUp, this, [=, this] { bumpTouches_.release(index); });
            bumpButtons_.append(button);
        }
    }
    bank_ = new MemoryFaderBank(this, part(0), area, count);
    bank_->makeLive();
    for (GraphicsItemMemorySlider* fader : bank_->faders()) fader->setTextVisible(!isCompact_);
    // Touching an empty fader changes neither the selection nor the form.
    const auto selectIfRecorded = [this](int fader) {
        if (MemoryApi::isMemoryRecorded(currentPage(), currentOffset() + fader)) select(fader);
    };
    connect(bank_, &MemoryFaderBank::faderTouched, this, selectIfRecorded);
    connect(bank_, &MemoryFaderBank::memoryDropped, this, selectIfRecorded);
    connect(bank_, &MemoryFaderBank::deletePressed, this,
            [](int fader) { MemoryApi::deleteMemory(currentPage(), currentOffset() + fader); });
}

void PanelPlayback_Scenes::buildButtons() {
    GraphicsItemRoundedRect* const region = isCompact_ ? rightRegion() : part(1)->mainRegion();
    // From the bottom right: in one column in the compact layout, else in two of two.
    const auto place = [&](int slot) {
        // Slots 0 and 1 go up the right column, 2 and 3 down the left one. Slot 2 is one step left
        // and one up, slot 3 one left at the bottom. The extra (1, 1) below turns the corner into
        // the button's top left.
        const QPointF steps = isCompact_ ? QPointF(0, slot) : QPointF(slot / 2, slot < 2 ? slot : 3 - slot);
        return region->rect().bottomRight() - (steps + QPointF(1, 1)) * iconButtonSize;
    };
    const QString trashcan = ":/images/icons/trashcan.png";
    buttons_ = DoneAndCancel(this, region, "Memory Prop.");
    // Done, Cancel and the edit buttons replace the blind button while editing; setEditMode swaps
    // them.
    buttons_.setVisible(false);
    blindButton_ = addIconButton(this, region, place(0),
                                 {":/images/icons/blind.png", tr("Edit in") + "\n" + tr("Blind"), blind, "Blind"});
    editButtons_ = {
        addIconButton(this, region, place(2),
                      {":/images/icons/plus_green.png", tr("Add Action"), addAction, addAction}),
        addIconButton(this, region, place(3), {trashcan, tr("Delete Action"), deleteAction, deleteAction}),
    };
    if (isCompact_)
        editButtons_ +=
            addIconButton(this, region, place(4), {trashcan, tr("Delete Memory"), deleteMemory, deleteMemory});
    for (GraphicsItemIconButton* button : std::as_const(editButtons_)) button->hide();
}

void PanelPlayback_Scenes::activate(QVariant context) {
    BaseSplitPanel::activate(context);
    bank_->takeConsoleFaders();
    // An edit in progress keeps its form; loading it again is for a panel that is not editing.
    if (!editMode_) showSelectedMemory();
    timerInterrupt();
    consoleDisplay->setKeyLight(ConsoleKey::record, theme().ledRed, Blink::steady);
    editor_->lightEncoders();
    lightHoldKey();
}

// The encoders are lit only while this panel is visible, as they may serve another panel when it
// is covered. The rest of the work goes on either way.
void PanelPlayback_Scenes::timerInterrupt() {
    timerWhileCovered();
    if (editMode_ && isVisible()) editor_->lightEncoders();
}

void PanelPlayback_Scenes::timerWhileCovered() {
    if (isAerialViewShown()) aerialView_->timerInterrupt();
    bank_->refresh();
    bank_->lightBumpKeys();
    for (int index = 0; index < bumpButtons_.size(); ++index) {
        // Labels count from 1: at offset 8 the first button reads 9.
        bumpButtons_[index]->setText(QString::number(currentOffset() + index + 1));
        bumpButtons_[index]->setCornerIcon(bumpModeIcon(bank_->memories()[index]));
    }
    followMemory();
}

// --- Which memories are on the faders, and which is selected ---

int PanelPlayback_Scenes::selectedMemory() const {
    // The fader's place plus the window's start: fader 3 at offset 16 is memory 19.
    return selectedFader_ == noFader ? -1 : currentOffset() + selectedFader_;
}

bool PanelPlayback_Scenes::hasMemory() const {
    return selectedFader_ != noFader && MemoryApi::isMemoryRecorded(currentPage(), selectedMemory());
}

// While editing, choosing another fader applies the edits to the old memory and goes on with the
// new one, because showSelectedMemory notices that the handle has changed.
void PanelPlayback_Scenes::select(int fader) {
    selectedFader_ = fader;
    loadSelectedMemory();
}

/// Edits belong to the memory that the form showed, wherever it stands by now.
void PanelPlayback_Scenes::applyEdits() {
    // Found by handle, so a memory that was moved still gets its edits. If it is gone they are
    // dropped, and the flags are cleared in any case. Nothing is written or synced when nothing
    // was edited.
    if (const auto place = MemoryApi::findMemoryByHandle(shownMemory_); place && form_->hasEdits()) {
        memoryForm_->apply(place->page, place->memory);
        MemoryApi::syncRoomMemoryPages(false);
    }
    form_->clearEditedFlags();
}

/// When the memory is deleted, what is still turned and typed was not meant for one that has come into its place.
bool PanelPlayback_Scenes::endLostEdit() {
    // The caller must stop when this returns true, since the form has then been loaded anew
    // without applying anything.
    if (!editMode_ || MemoryApi::findMemoryByHandle(shownMemory_)) return false;
    setEditMode(false);
    return true;
}

/// Others record, rename and move memories, too.
void PanelPlayback_Scenes::followMemory() {
    if (endLostEdit()) return;
    // For the same memory only its properties are shown again. For another, showSelectedMemory
    // applies the edits and loads it; if that place is empty, there is nothing left to edit and
    // edit mode ends.
    if (MemoryApi::memoryHandle(currentPage(), selectedMemory()) == shownMemory_) {
        memoryForm_->showProperties(currentPage(), selectedMemory());
    } else if (!showSelectedMemory() && editMode_) {
        setEditMode(false);
    }
}

bool PanelPlayback_Scenes::showSelectedMemory() {
    const Handle memory = MemoryApi::memoryHandle(currentPage(), selectedMemory());
    // Must come before shownMemory_ changes and the form is refilled: applyEdits finds its target
    // by the old handle and takes the values from the form.
    if (editMode_ && memory != shownMemory_) applyEdits();
    shownMemory_ = memory;
    const bool isRecorded = memoryForm_->show(currentPage(), selectedMemory());
    // An empty place takes the highlight away but keeps the fader number, so the form fills again
    // when a memory is recorded there or the page changes.
    bank_->highlight(isRecorded ? selectedFader_ : noFader);
    blindButton_->setEnabled(isRecorded);
    return isRecorded;
}

// For moments when a memory is expected. Page changes call showSelectedMemory directly, as an
// empty place is normal there and needs no log entry.
void PanelPlayback_Scenes::loadSelectedMemory() {
    if (!showSelectedMemory()) engineLog.Write("no memory selected" + SourcePlace(), LogCode::CriticalSoftware);
}

void PanelPlayback_Scenes::selectPage(int page) {
    pageSelector_->setOpen(false);
    // The number just past the last page asks for a new one. With 4 pages, page 4 is added as
    // "Page 5", before it is made the current page.
    if (page == MemoryApi::memoryPageCount()) MemoryApi::addMemoryPage(page, tr("Page %1").arg(page + 1));
    playbackState().setMemoryPage(page);
    showOtherMemories();
}

// The furthest start at which every fader still has a memory of the page: the last fader then
// stands on the last one.
int PanelPlayback_Scenes::lastOffset() const { return MemoryApi::memoriesOnPage - bank_->count(); }

void PanelPlayback_Scenes::moveTo(int offset) {
    // With 8 faders, going back from offset 5 gives -3, which becomes 0. The clamp needs a page to
    // hold at least as many memories as the bank has faders.
    playbackState().setMemoryOffset(std::clamp(offset, 0, lastOffset()));
    showOtherMemories();
}

void PanelPlayback_Scenes::showOtherMemories() {
    bank_->takeConsoleFaders();
    showSelectedMemory();
    timerInterrupt();
}

void PanelPlayback_Scenes::pageForward(int pages) { moveTo(currentOffset() + pages * bank_->count()); }

// Paging is reported as impossible during an edit. moveTo doesn't check this itself; a page chosen
// on the strip still works then and applies the edits.
bool PanelPlayback_Scenes::canPageForward() const { return currentOffset() < lastOffset() && !editMode_; }

bool PanelPlayback_Scenes::canPageBack() const { return currentOffset() > 0 && !editMode_; }

void PanelPlayback_Scenes::showAerialView() {
    aerialView_->activate(0);
    aerialView_->setPanelVisible(true);
}

void PanelPlayback_Scenes::hideAerialView() {
    aerialView_->setPanelVisible(false);
    aerialView_->deactivate();
}

// Asks about the view relative to this panel, so it still counts as shown while the panel itself
// is hidden, and timerWhileCovered keeps it up to date.
bool PanelPlayback_Scenes::isAerialViewShown() const { return aerialView_->isVisibleTo(this); }

// --- Keys, buttons, encoders and faders ---

void PanelPlayback_Scenes::buttonDown(QVariant value) {
    const int code = value.toInt();
    // The panel's own buttons send strings, the strip and the console send numbers. Strings must
    // be sorted out first, because a word turns into code 0.
    if (value.typeId() == QMetaType::QString) {
        buttonPressed(value.toString());
    } else if (code == StripCode::moreMemoryPages) {
        pageSelector_->toggle();
    } else if (code >= StripCode::firstMemoryPage && code < StripCode::moreMemoryPages) {
        selectPage(code - StripCode::firstMemoryPage);
    } else {
        keyPressed(code);
    }
}

void PanelPlayback_Scenes::keyPressed(int key) {
    if (key == ConsoleKey::hold) {
        toggleHold();
    } else if (ConsoleKey::IsBump(key)) {
        const int fader = key - ConsoleKey::bump1;
        // While editing on the visible panel, a bump key selects a fader instead of bumping its
        // memory. The check below ignores keys beyond the bank.
        if (!editMode_ || !isVisible()) return bumpKeys_.press(fader);
        if (fader < bank_->count()) select(fader);
    } else if (key == ConsoleKey::edit) {
        // Edit starts an edit, or ends it as Done does, with the changes applied. Release, below,
        // ends it without them, and outside an edit asks about a full release.
        editMode_ ? buttonPressed(DoneAndCancel::done) : setEditMode(true);
    } else if (key == ConsoleKey::release && onTop() == this) {
        editMode_ ? setEditMode(false) : ProgrammerApi::confirmFullRelease();
    } else if (ConsoleKey::IsEncoder(key) && editMode_) {
        form_->openEditorForEncoder(key - ConsoleKey::encoderA);
    }
}

void PanelPlayback_Scenes::buttonUp(QVariant value) {
    // Passed on in edit mode as well, so a bump that was held when editing began still ends.
    if (ConsoleKey::IsBump(value.toInt())) bumpKeys_.release(value.toInt() - ConsoleKey::bump1);
}

void PanelPlayback_Scenes::buttonPressed(const QString& button) {
    // Before the check for a memory, so that an edit can be left even when its memory is gone.
    if (button == DoneAndCancel::cancel) return setEditMode(false);
    if (!hasMemory()) return;
    const int page = currentPage();
    const int memory = selectedMemory();
    if (button == DoneAndCancel::done) {
        // Must precede setEditMode, which clears the edited flags and loads the form again.
        applyEdits();
        setEditMode(false);
    } else if (button == blind) {
        ProgrammerApi::editMemoryInBlind(page, memory);
        emit blindModeEntered();
    } else if (button == addAction) {
        memoryForm_->addAction(page, memory);
    } else if (button == deleteAction) {
        memoryForm_->deleteShownAction(page, memory);
    } else if (button == deleteMemory) {
        askToDelete();
    }
}

void PanelPlayback_Scenes::askToDelete() {
    // Memories may move while the question is open, so the answer is matched by handle and not by
    // page and number. If the memory is already gone nothing is deleted, but the edit ends all the
    // same.
    const Handle memory = MemoryApi::memoryHandle(currentPage(), selectedMemory());
    const QString name = MemoryApi::memoryName(currentPage(), selectedMemory());
    prompt().askYesNo(this, tr("Are you sure you want to delete") + " " + name + "?", [=, this] {
        if (const auto place = MemoryApi::findMemoryByHandle(memory))
            MemoryApi::deleteMemory(place->page, place->memory);
        setEditMode(false);
    });
}

void PanelPlayback_Scenes::toggleHold() {
    const bool holds = !playbackState().memoryPin();
    bank_->refresh();
    for (GraphicsItemMemorySlider* fader : bank_->faders()) fader->setHold(holds);
    // Kept in the shared state, from which the faders take it again when a show is opened.
    playbackState().setMemoryPin(holds);
    lightHoldKey();
}

void PanelPlayback_Scenes::encoderTick(QVariant encoder, int ticks) {
    if (editMode_) editor_->encoderTick(encoder, ticks);
}

void PanelPlayback_Scenes::sliderValue(QVariant fader, int value) { bank_->moveConsoleFader(fader.toInt(), value); }

void PanelPlayback_Scenes::syncFaderHandles() {
    // Handles run from 0 to 1, so a console fader at half of fullLevel gives 0.5. The cast keeps
    // the fraction that a division of whole numbers would lose.
    for (GraphicsItemMemorySlider* fader : bank_->faders())
        fader->setHandlePosition(qreal(consoleDisplay->faderValue(ConsoleFader::memory1 + fader->sliderId())) /
                                 fullLevel);
}

// --- Editing ---

QColor PanelPlayback_Scenes::editKeyColor() const {
    // Matches setEditMode, which refuses to start without a recorded memory: the key looks idle
    // when pressing it would do nothing.
    if (!hasMemory()) return theme().keyIdleColor;
    return editMode_ ? theme().keyEditingColor : theme().keyActiveColor;
}

quint32 PanelPlayback_Scenes::editKeyBlinkPattern() const { return editMode_ ? Blink::even : Blink::steady; }

void PanelPlayback_Scenes::setEditMode(bool on) {
    // Only starting needs a memory; ending must work without one.
    if (on && !hasMemory()) return;
    // Set before the form is loaded below. On leaving, showSelectedMemory then sees no edit and
    // applies nothing, which is how Cancel discards what was typed.
    editMode_ = on;
    form_->setVisible(on || !isCompact_);
    form_->setLocked(!on);
    form_->clearEditedFlags();
    // Fills the form from the memory itself, replacing any values left from the edit.
    loadSelectedMemory();
    for (GraphicsItemMemorySlider* fader : bank_->faders()) fader->setEditMode(on);
    buttons_.setVisible(on);
    for (GraphicsItemIconButton* button : std::as_const(editButtons_)) showButton(button, on);
    showButton(blindButton_, !on);
    // Last, so that the lights match the new mode and the newly loaded form.
    editor_->lightEncoders();
}

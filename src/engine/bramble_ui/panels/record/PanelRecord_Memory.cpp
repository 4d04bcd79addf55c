/*
 * Stores the programmer's look as a memory at the place given by page_ and memory_. setPage and
 * selectMemory move this aim, and refreshForm shows what stands there, again on each timer tick.
 * confirm records at once on a free place and otherwise opens the question; applyRecord then
 * stores the look, followed by the form. finish moves the aim to a free fader and reports the end.
 * build has to run before keys, ticks or resets, which use the form, sliders and dialog unchecked.
 */
#include "bramble_ui/panels/record/PanelRecord_Memory.h"

#include "bramble_ui/facade/MemoryApi.h"
#include "bramble_ui/facade/PlaybackStateClass.h"
#include "bramble_ui/frame/ConsoleDisplay.h"
#include "bramble_ui/frame/strips/StripCode.h"
#include "bramble_ui/panels/common/MemoryRows.h"
#include "bramble_ui/panels/common/PanelCommon_PageSelector.h"
#include "bramble_ui/panels/record/RecordPanelParts.h"
#include "bramble_ui/prompts/FieldEditor.h"
#include "bramble_ui/prompts/FormRows.h"
#include "bramble_ui/widgets/GraphicsItemMemorySlider.h"
#include "bramble_ui/widgets/UiTheme.h"
#include "core/EngineState.h"
#include "core/Level.h"

PanelRecord_Memory::PanelRecord_Memory(BasePanel* rootPanel, const QRectF& rect, QGraphicsItem* parentItem)
    : BaseSplitPanel(rootPanel, rect, 2, parentItem, true),
      slotsPerScreen_(editionFlag ? 8 : ConsoleFader::memoryCount) {
    setHintControlId(2000);
}

void PanelRecord_Memory::build() {
    BasePanel::relayout();
    BaseSplitPanel::build();
    buildForm();
    buildSliders();
    selector_ = new PanelCommon_PageSelector(this, rect(), this, PanelCommon_PageSelector::memoryPages);
    connect(selector_, &PanelCommon_PageSelector::itemSelect, this, &BasePanel::buttonDown);
    connect(selector_, &PanelCommon_PageSelector::itemDelete, this,
            [this] { setPage(playbackState().selectedMemoryPage()); });
    existsDialog_ = ExistsDialog::forItem(this);
    connect(facadeCore, &FacadeCore::showFileOpened, this, &PanelRecord_Memory::resetRecordState);
    // Has to come last: it clears the form, hides the dialog and highlights a slider, so all of
    // them must exist by now.
    resetRecordState();
}

void PanelRecord_Memory::buildForm() {
    editForm_ = new GraphicsItemEditForm(part(1)->rect().adjusted(0, 0, -iconButtonSize, 0), part(1));
    editForm_->setBrush(theme().recordModeDark);
    editor_ = new FieldEditor(editForm_, this);
    editor_->convert = MemoryRows::converted;
    MemoryRows::add(*editForm_, MemoryRows::Times::aboveBumpMode);
    DoneAndCancel(this, part(1), "Memory Prop.");
}

void PanelRecord_Memory::buildSliders() {
    // The console's twenty faders stand in two halves.
    const int gap = editionFlag ? 0 : 1;
    // One extra column stays empty between the halves: with twenty faders the width is split by
    // 21, slots 0 to 9 take columns 0 to 9 and slots 10 to 19 take columns 11 to 20.
    const qreal width = part(0)->rect().width() / (slotsPerScreen_ + gap);
    for (int slot = 0; slot < slotsPerScreen_; ++slot) {
        const qreal x = width * (slot < slotsPerScreen_ / 2 ? slot : slot + gap);
        auto* const slider = new GraphicsItemMemorySlider({x, 0, width, part(0)->rect().height()}, part(0));
        slider->setSliderId(slot);
        slider->setMargins({1, 0, 1, 0});
        connect(slider, &GraphicsItemRoundedRect::buttonPress, this, [this, slot] { selectMemory(offset() + slot); });
        sliders_ += slider;
    }
}

// Takes over the page selected by now but keeps the fader number. Only an aim without meant_ moves
// to a free fader; a memory chosen on purpose stays aimed at.
void PanelRecord_Memory::activate(QVariant context) {
    BasePanel::activate(context);
    lightRecordKeys(true);
    setPage(playbackState().selectedMemoryPage());
    // Keys, scripts and drags may have recorded there since it was free.
    if (!meant_ && MemoryApi::isMemoryRecorded(page_, memory_)) selectFirstFree();
}

void PanelRecord_Memory::deactivate() {
    BasePanel::deactivate();
    if (selector_ == nullptr) return;
    existsDialog_->hide();
    selector_->setOpen(false);
    lightRecordKeys(false);
}

void PanelRecord_Memory::timerInterrupt() {
    timerWhileCovered();
    refreshForm();
    editor_->lightEncoders();
}

void PanelRecord_Memory::timerWhileCovered() {
    const QList<MemoryData> memories = MemoryApi::memories(page_, offset(), slotsPerScreen_);
    for (int slot = 0; slot < slotsPerScreen_; ++slot) {
        const MemoryData& memory = memories[slot];
        GraphicsItemMemorySlider& slider = *sliders_[slot];
        slider.setMemory(offset() + slot);
        slider.setPage(page_);
        slider.setText(false, memory.name);
        slider.setDragKind(memory.isRecorded ? "memory" : "");
        slider.setAssigned(memory.isRecorded);
        slider.setLevel(qreal(memory.level) / fullLevel);
        const bool isAstray = memory.isRecorded && !slider.isPickedUp();
        const QColor color = isAstray ? theme().ledRed : memory.isRecorded ? theme().ledBlue : theme().ledDim;
        consoleDisplay->setKeyLight(ConsoleKey::bump1 + slot, color, isAstray ? Blink::even : Blink::steady);
    }
}

// --- Where the memory goes ---

void PanelRecord_Memory::choosePage(int page) {
    // The page just behind the last one is created when chosen: with three pages, index 3 is added
    // as "Page 4".
    if (page == MemoryApi::memoryPageCount()) MemoryApi::addMemoryPage(page, QString("Page %1").arg(page + 1));
    selector_->setOpen(false);
    playbackState().selectRecordMemoryPage(page);
    setPage(page);
    emit facadeCore->activeAttributesChanged();
}

// memory_ and meant_ stay as they were, so the Record key compares the new page's memory with the
// one chosen before and asks if they differ.
void PanelRecord_Memory::setPage(int page) {
    existsDialog_->hide();  // it asked about a memory of the page before
    page_ = page;
    refreshForm();
    emit selectedMemoryPageChanged(page);
}

// memory_ must be set before the highlight loop and the signal, since offset() is derived from it.
// meant_ remembers what stands here now, so that a later change can be noticed.
void PanelRecord_Memory::selectMemory(int memory) {
    existsDialog_->hide();
    memory_ = memory;
    meant_ = MemoryApi::memoryHandle(page_, memory_);
    for (int slot = 0; slot < slotsPerScreen_; ++slot) sliders_[slot]->setHighlighted(offset() + slot == memory);
    refreshForm();
    emit selectedOffsetChanged(offset());
}

void PanelRecord_Memory::turnScreens(int screens) {
    // The position on the screen is kept: with twenty faders, one screen forward from memory 25
    // gives first = 40 and selects 45, if the page reaches that far. The clamp stops at the first
    // and last full screen.
    const int first = std::clamp(offset() + screens * slotsPerScreen_, 0, MemoryApi::memoriesOnPage - slotsPerScreen_);
    selectMemory(first + memory_ % slotsPerScreen_);
}

bool PanelRecord_Memory::canPageForward() const { return offset() + slotsPerScreen_ < MemoryApi::memoriesOnPage; }

void PanelRecord_Memory::refreshForm() {
    MemoryData memory = MemoryApi::memoryData(page_, memory_);
    const bool hasPlace = page_ < MemoryApi::memoryPageCount();
    hasPlace ? MemoryRows::showTitle(*editForm_, page_, memory_) : editForm_->setTitle(tr("No Memory Page"));
    const QString nameOfNew = hasPlace ? QString("Memory %1").arg(memory_ + 1) : QString();
    // A free place shows a fresh record: index 4 becomes "Memory 5" with a momentary bump button,
    // and the fields not named here take their defaults.
    if (!memory.isRecorded) memory = {.name = nameOfNew, .bumpMode = MemoryBump::momentary};
    MemoryRows::show(*editForm_, memory);
}

// --- Keys and buttons ---

void PanelRecord_Memory::buttonDown(QVariant value) {
    if (value.typeId() != QMetaType::QString) return keyDown(value.toInt());
    const QString word = value.toString();
    if (word == "done") confirm();
    if (word == "cancel") finish();
    if (word == "back") existsDialog_->hide();
    if (word != "update" && word != "replace") return;
    updateExisting_ = word == "update";
    applyRecord();
}

void PanelRecord_Memory::keyDown(int code) {
    if (code >= StripCode::firstMemoryPage && code < StripCode::moreMemoryPages) {
        choosePage(code - StripCode::firstMemoryPage);
    } else if (code == StripCode::moreMemoryPages) {
        existsDialog_->hide();
        selector_->toggle();
    } else if (ConsoleKey::IsBump(code)) {
        const int slot = code - ConsoleKey::bump1;
        if (slot < slotsPerScreen_) selectMemory(offset() + slot);
        confirm();
    } else if (ConsoleKey::IsEncoder(code)) {
        editForm_->openEditorForEncoder(code - ConsoleKey::encoderA);
    } else if (code == ConsoleKey::record) {
        // If the place still holds what was chosen, or is still free, recording starts without a
        // question. A memory that came there since, or by a change of page, goes through confirm.
        MemoryApi::memoryHandle(page_, memory_) == meant_ ? applyRecord() : confirm();
    } else if (code == ConsoleKey::release) {
        selector_->isOpen() ? selector_->setOpen(false) : finish();
    }
}

void PanelRecord_Memory::encoderTick(QVariant encoder, int ticks) { editor_->encoderTick(encoder, ticks); }

// --- Recording ---

void PanelRecord_Memory::confirm() {
    // The handle is remembered, not the place, because the memory can move while the question
    // stands open. An empty handle means a free place, where there is nothing to update.
    asked_ = MemoryApi::memoryHandle(page_, memory_);
    if (asked_) {
        selector_->setOpen(false);
        return existsDialog_->show();
    }
    updateExisting_ = false;
    applyRecord();
}

bool PanelRecord_Memory::findAsked() {
    const auto place = MemoryApi::findMemoryByHandle(asked_);
    if (place) {
        page_ = place->page;
        memory_ = place->memory;
    } else {
        emit facadeCore->messageRaised(tr("This memory was deleted meanwhile."));
    }
    existsDialog_->hide();
    return place.has_value();
}

void PanelRecord_Memory::applyRecord() {
    // The answer must be settled first, as findAsked may change the page_ and memory_ used below.
    // If recordMemoryLook fails, the form's values are not stored and the panel stays open.
    if (existsDialog_->isOpen() && !findAsked()) return;
    if (!MemoryApi::recordMemoryLook(page_, memory_, updateExisting_)) return;
    MemoryRows::store(*editForm_, page_, memory_);
    finish();
}

void PanelRecord_Memory::finish() {
    resetRecordState();
    emit recordOperationComplete();
}

void PanelRecord_Memory::resetRecordState() {
    editForm_->clearEditedFlags();
    existsDialog_->hide();
    setPage(playbackState().selectedMemoryPage());
    selectFirstFree();
}

// Takes the first entry whose isRecorded is false: with places 0 and 1 taken that is 2. On a full
// page memory_ stays. meant_ is cleared after selectMemory has set it, so that on a full page the
// Record key sees a memory that was not chosen, and asks.
void PanelRecord_Memory::selectFirstFree() {
    const QList<MemoryData> memories = MemoryApi::memories(page_, 0, MemoryApi::memoriesOnPage);
    const auto free = std::ranges::find(memories, false, &MemoryData::isRecorded);
    selectMemory(free == memories.end() ? memory_ : static_cast<int>(free - memories.begin()));
    meant_ = {};
}

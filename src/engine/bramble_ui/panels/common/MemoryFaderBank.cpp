/*
 * Lays out touch faders, loads the memories they stand for and, once live, ties them to the slider
 * states that the playback state shares. A finger's move goes straight to the engine through
 * `playFader`; a move on the console goes to the slider state, whose signal redraws the touch
 * fader. In the other direction `refresh` reads the engine into `memories_`, then updates the
 * states and the faders from it. `lightBumpKeys` works from that last reading, so it has to come
 * after a refresh to show the present state.
 */
#include "bramble_ui/panels/common/MemoryFaderBank.h"

#include "bramble_ui/facade/PlaybackStateClass.h"
#include "bramble_ui/facade/SettingsApi.h"
#include "bramble_ui/frame/ConsoleDisplay.h"
#include "bramble_ui/panels/common/DragItem.h"
#include "bramble_ui/widgets/GraphicsItemMemorySlider.h"
#include "bramble_ui/widgets/UiTheme.h"
#include "core/Level.h"

namespace {
// From the engine's whole numbers to the share from 0 to 1 that faders use; `playFader` goes back
// with `qRound`.
qreal shareOf(int level) { return qreal(level) / fullLevel; }

// Needs a slider state for the fader's id. Without an active memory the level shows as 0, whatever
// the state still holds.
void showState(GraphicsItemMemorySlider& fader) {
    const MemorySliderStateClass& state = *playbackState().sliderState(fader.sliderId());
    fader.showState(state.faderLevel(), state.isActive() ? state.memoryLevel() : 0, state.isPickedUp(),
                    state.isActive());
}

// Takes the memory's own level, without the bump, which `refresh` shows separately.
void followMemory(MemorySliderStateClass& state, const MemoryData& memory) {
    state.setActive(memory.isRecorded);
    state.setMemoryLevel(shareOf(memory.ownLevel));
}

// Holds the page as a handle, because its index may come to mean another page when pages change
// places.
std::pair<Handle, int> currentPlace() {
    return {MemoryApi::memoryPageHandle(playbackState().memoryPageIndex()), playbackState().memoryOffset()};
}
}  // namespace

// `memories_` starts with `count` blank entries, so it can be indexed before the first reading.
MemoryFaderBank::MemoryFaderBank(QObject* owner, QGraphicsItem* parentItem, const QRectF& area, int count)
    : QObject(owner), memories_(count) {
    const bool hasGap = count == ConsoleFader::memoryCount;
    const qreal pitch = area.width() / (count + hasGap);
    for (int index = 0; index < count; ++index) {
        // With 20 faders the width is split into 21 slots: fader 9 is in slot 9, fader 10 in slot
        // 11, and slot 10 stays empty.
        const int slot = index + (hasGap && index >= count / 2);
        auto* const fader = new GraphicsItemMemorySlider(
            QRectF(area.x() + 1 + slot * pitch, area.y(), pitch - 2, area.height()), parentItem);
        fader->setSliderId(index);
        fader->setMemory(index);
        connect(fader, &GraphicsItemMemorySlider::buttonPress, this, [=, this] { emit faderTouched(index); });
        connect(fader, &GraphicsItemMemorySlider::deletePressed, this, [=, this] { emit deletePressed(index); });
        faders_.append(fader);
    }
}

// To be called once, as a second call would double the connections. `place_` is set before them so
// that the first signal has something to compare with.
void MemoryFaderBank::makeLive() {
    isLive_ = true;
    place_ = currentPlace();
    connect(&playbackState(), &PlaybackStateClass::memoryPageChanged, this, &MemoryFaderBank::followPlace);
    connect(&playbackState(), &PlaybackStateClass::memoryOffsetChanged, this, &MemoryFaderBank::followPlace);
    connect(facadeCore, &FacadeCore::memoryPagesChanged, this, &MemoryFaderBank::followPlace);
    // Without the reset, `followPlace` could find an equal place and return before it refreshes.
    connect(facadeCore, &FacadeCore::showFileOpened, this, [this] {
        place_ = {};  // another show uses the same handles
        followPlace();
    });
    for (GraphicsItemMemorySlider* fader : std::as_const(faders_)) {
        showState(*fader);
        // The fader is the context because it belongs to its parent item and may go before the
        // bank does.
        connect(playbackState().sliderState(fader->sliderId()), &MemorySliderStateClass::sliderChanged, fader,
                [fader] { showState(*fader); });
        connect(fader, &GraphicsItemMemorySlider::sliderValue, this,
                [](int index, qreal level) { playFader(index, level); });
        // The level held back during a hold fades in over the pin's time instead of the usual 0.2
        // seconds.
        connect(fader, &GraphicsItemMemorySlider::holdReleased, this,
                [](int index, qreal level) { playFader(index, level, SettingsApi::pinFadeTime()); });
        connect(fader, &GraphicsItemMemorySlider::itemDropReceived, this, [this](int index, const QMimeData* data) {
            const std::optional<DragItem> item = DragItem::read(data);
            if (!item) return;
            MemoryApi::copyMemory(playbackState().memoryPageIndex(), playbackState().memoryOffset() + index,
                                  item->source, item->name);
            // Comes before the signal, so that its receivers already find the copied memory in
            // `memories()`.
            refresh();
            emit memoryDropped(index);
        });
    }
}

/// A held level or an uncovered "Delete" was meant for the memories before, and must not reach these.
void MemoryFaderBank::followPlace() {
    // `exchange` stores the new place and returns the old one. If one change raises several
    // signals, the first does the work and the rest return here.
    if (const auto place = currentPlace(); std::exchange(place_, place) == place) return;
    for (GraphicsItemMemorySlider* fader : std::as_const(faders_)) fader->forgetMemory();
    refresh();
}

void MemoryFaderBank::playFader(int fader, qreal level, double fadeSeconds) {
    MemoryApi::setMemoryLevel(playbackState().memoryPageIndex(), playbackState().memoryOffset() + fader,
                              qRound(level * fullLevel), fadeSeconds);
}

void MemoryFaderBank::moveConsoleFader(ConsoleFaderId fader, int value) {
    const int index = fader - ConsoleFader::memory1;
    // A fader without a slider state is ignored.
    MemorySliderStateClass* const state = playbackState().sliderState(index);
    if (state == nullptr) return;
    // On other tabs and behind pop-ups both have moved unseen.
    const int memory = playbackState().memoryOffset() + index;
    followMemory(*state, MemoryApi::memories(playbackState().memoryPageIndex(), memory, 1).front());
    const qreal before = shareOf(consoleDisplay->faderValueBefore(fader));
    // The state may have last seen the fader elsewhere. Placing it first makes the step below
    // start where the hand started, which matters for picking up the memory.
    if (before != state->faderLevel()) state->placeFader(before);
    // The console may have more faders than this bank shows; the state is moved for those as well.
    if (index < count()) faders_[index]->presetTo(shareOf(value));
    state->setFaderLevel(shareOf(value));
}

void MemoryFaderBank::read(int page, int firstMemory) {
    memories_ = MemoryApi::memories(page, firstMemory, count());
    for (int index = 0; index < count(); ++index) {
        GraphicsItemMemorySlider& fader = *faders_[index];
        fader.setPage(page);
        fader.setMemory(firstMemory + index);
        fader.setText(false, memories_[index].name);
        // This is the word that `DragItem::read` looks for at the other end; an unrecorded memory
        // gets an empty kind.
        fader.setDragKind(memories_[index].isRecorded ? DragItem::memoryKind : "");
    }
}

void MemoryFaderBank::refresh() {
    read(playbackState().memoryPageIndex(), playbackState().memoryOffset());
    for (int index = 0; index < count(); ++index) {
        const MemoryData& memory = memories_[index];
        // The state has to be up to date before `showState` below reads it.
        followMemory(*playbackState().sliderState(index), memory);
        // If a memory's own level is 40% and a bump takes it to full, the fader stays at 40% and
        // the bump level is 1.
        const bool isBumped = memory.level != memory.ownLevel;
        faders_[index]->setBumpLevel(isBumped ? std::optional(shareOf(memory.level)) : std::nullopt);
        showState(*faders_[index]);  // it missed what changed while a finger was on it
        if (!memory.isRecorded) faders_[index]->setHighlighted(false);
    }
}

void MemoryFaderBank::lightBumpKeys() const {
    for (int index = 0; index < count(); ++index) {
        const ConsoleKeyCode key = ConsoleKey::bump1 + index;
        if (isLive_) consoleDisplay->setKeyText(ConsoleFader::memory1 + index, memories_[index].name);
        // Asked first, because picking up means something only for a recorded memory.
        if (!memories_[index].isRecorded) {
            consoleDisplay->setKeyLight(key, theme().ledDim, Blink::steady);
        } else if (!faders_[index]->isPickedUp()) {
            consoleDisplay->setKeyLight(key, theme().ledRed, Blink::even);
        } else {
            consoleDisplay->setKeyLight(key, theme().ledBlue,
                                        isLive_ && memories_[index].isOn ? Blink::even : Blink::steady);
        }
    }
}

void MemoryFaderBank::takeConsoleFaders() {
    // Has to come first: it puts the levels of the new memories into the states before these are
    // written out and read back.
    refresh();
    playbackState().writeSliders();
    playbackState().readSliders();
}

void MemoryFaderBank::highlight(int fader) {
    for (int index = 0; index < count(); ++index) faders_[index]->setHighlighted(index == fader);
}

void lightHoldKey() {
    consoleDisplay->setKeyLight(ConsoleKey::hold, theme().ledBlue,
                                playbackState().memoryPin() ? Blink::even : Blink::steady);
}

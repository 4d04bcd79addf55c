/*
 * Connects a bank of touch faders with the console's faders and bump keys, and keeps track of
 * whether a memory is selected. Fader numbers count from 0 within the bank; adding the offset from
 * playbackState() gives the memory on the page. Console work is left out where isOnConsole_ is
 * off, which build already reads.
 */
#include "bramble_ui/panels/playback/PanelPlayback_MemorySliders.h"

#include "bramble_ui/facade/PlaybackStateClass.h"
#include "bramble_ui/panels/common/MemoryFaderBank.h"
#include "bramble_ui/widgets/GraphicsItemMemorySlider.h"
#include "core/LogFileClass.h"

void PanelPlayback_MemorySliders::build() {
    bank_ = new MemoryFaderBank(this, mainRegion(), mainRegion()->rect(), ConsoleFader::memoryCount);
    bank_->makeLive();
    connect(bank_, &MemoryFaderBank::faderTouched, this, &PanelPlayback_MemorySliders::select);
    for (GraphicsItemMemorySlider* fader : bank_->faders()) {
        fader->setAlternateLayout(true);
        // The one place where a fader of the console reaches its memory, whichever panel is shown.
        if (!isOnConsole_) continue;
        connect(playbackState().sliderState(fader->sliderId()), &MemorySliderStateClass::sliderValue, this,
                [](int index, qreal level) { MemoryFaderBank::playFader(index, level); });
    }
}

void PanelPlayback_MemorySliders::activate(QVariant context) {
    BasePanel::activate(context);
    if (!isOnConsole_) return;
    showOtherMemories();
    lightHoldKey();
}

// Does not look at isOnConsole_ itself, so it is for the instance on the console.
void PanelPlayback_MemorySliders::showOtherMemories() {
    bank_->takeConsoleFaders();
    bank_->lightBumpKeys();
}

void PanelPlayback_MemorySliders::timerInterrupt() {
    bank_->refresh();
    if (isOnConsole_) bank_->lightBumpKeys();
}

void PanelPlayback_MemorySliders::buttonDown(QVariant value) {
    if (ConsoleKey::IsBump(value.toInt())) bumps_.press(value.toInt() - ConsoleKey::bump1);
}

void PanelPlayback_MemorySliders::buttonUp(QVariant value) {
    if (ConsoleKey::IsBump(value.toInt())) bumps_.release(value.toInt() - ConsoleKey::bump1);
}

// At offset 40, fader 3 selects memory 43. The listeners run before the highlight, so even if one
// of them ends up in clearSelectedMemory, the touched fader is left highlighted and hasSelection_
// true.
void PanelPlayback_MemorySliders::select(int fader) {
    emit selectedMemoryChanged(playbackState().memoryPageIndex(), playbackState().memoryOffset() + fader);
    bank_->highlight(fader);
    hasSelection_ = true;
}

void PanelPlayback_MemorySliders::clearSelectedMemory() {
    // Called for each cue that is chosen, so repeated calls stop here without another log line.
    // hasSelection_ starts out true, which lets the first call through even if nothing was
    // touched.
    if (!std::exchange(hasSelection_, false)) return;
    bank_->highlight(-1);
    engineLog.Write(QString("Memory page %1 deselected").arg(playbackState().memoryPageIndex() + 1),
                    LogCode::PlayMemory);
}

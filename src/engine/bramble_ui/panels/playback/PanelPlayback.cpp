/*
 * Routes the input of the mixed play screen to its two parts and keeps a selection in one from
 * standing beside a selection in the other. The page, the offset and the playlists on show are
 * held in playbackState(), not here. Keys that open the selector or ask for a full release are
 * caught first; the rest go to both parts, which pick out their own. A choice in the selector or a
 * paging step changes playbackState() first and then has the parts show the new state. build
 * creates the parts, so it has to run before any input or tick arrives.
 */
#include "bramble_ui/panels/playback/PanelPlayback.h"

#include "bramble_ui/facade/PlaybackStateClass.h"
#include "bramble_ui/facade/PlaylistApi.h"
#include "bramble_ui/facade/ProgrammerApi.h"
#include "bramble_ui/frame/ConsoleDisplay.h"
#include "bramble_ui/frame/KeyLights.h"
#include "bramble_ui/frame/strips/StripCode.h"
#include "bramble_ui/panels/common/MemoryFaderBank.h"
#include "bramble_ui/panels/common/PanelCommon_PageSelector.h"
#include "bramble_ui/panels/playback/PanelPlayback_LowerView.h"
#include "bramble_ui/panels/playback/PanelPlayback_MemorySliders.h"
#include "bramble_ui/widgets/UiTheme.h"
#include "core/LogFileClass.h"

namespace {
constexpr int hintControl = 3003;
// The highest offset at which the whole bank still lies on the page. std::clamp in pageForward
// needs it to be zero or more, so a page must hold at least as many memories as the console has
// faders.
constexpr int lastOffset = MemoryApi::memoriesOnPage - ConsoleFader::memoryCount;
}  // namespace

PanelPlayback::PanelPlayback(BasePanel* rootPanel, const QRectF& rect, QGraphicsItem* parentItem)
    : BaseSplitPanel(rootPanel, rect, 2, parentItem, true) {
    setHintControlId(hintControl);
}

void PanelPlayback::build() {
    // The parts' rects are read as soon as the base class has built, so the weight has to be set
    // before that.
    setWeight(1, 2);
    BaseSplitPanel::build();
    memorySliders_ = new PanelPlayback_MemorySliders(this, part(0)->rect(), part(0));
    memorySliders_->build();
    lowerView_ = new PanelPlayback_LowerView(this, part(1)->rect(), part(1));
    lowerView_->build();
    pageSelector_ = new PanelCommon_PageSelector(this, rect(), this, PanelCommon_PageSelector::memoryPages);

    connect(memorySliders_, &PanelPlayback_MemorySliders::selectedMemoryChanged, this, [this](int page, int memory) {
        engineLog.Write(QString("Memory %1 in page %2 selected").arg(memory + 1).arg(page + 1), LogCode::PlayMemory);
        lowerView_->clearSelection();
    });
    connect(lowerView_, &PanelPlayback_LowerView::selectedItemChanged, memorySliders_,
            &PanelPlayback_MemorySliders::clearSelectedMemory);
    connect(pageSelector_, &PanelCommon_PageSelector::itemSelect, this, &PanelPlayback::pageSelected);
    connect(pageSelector_, &PanelCommon_PageSelector::doneOrCancel, this, [this] { activate({}); });
}

void PanelPlayback::activate(QVariant context) {
    BaseSplitPanel::activate(context);
    lightKeys();
    lowerView_->activate(context);
    memorySliders_->activate(context);
}

void PanelPlayback::lightKeys() const {
    lightRestingKeys();
    // Set after the resting lights, so that these two keys end up dim whatever lightRestingKeys
    // gave them.
    consoleDisplay->setKeyLight(ConsoleKey::edit, theme().ledDim, Blink::steady);
    consoleDisplay->setKeyLight(ConsoleKey::release, theme().ledDim, Blink::steady);
}

void PanelPlayback::buttonDown(QVariant value) {
    switch (value.toInt()) {
        case ConsoleKey::release:
            return ProgrammerApi::confirmFullRelease();
        // Edit ends here and reaches neither part.
        case ConsoleKey::edit:
            return;
        case StripCode::moreMemoryPages:
            return openSelector(PanelCommon_PageSelector::memoryPages);
        case StripCode::leftPlaylist:
            return openSelector(PanelCommon_PageSelector::leftPlaylists);
        case StripCode::rightPlaylist:
            return openSelector(PanelCommon_PageSelector::rightPlaylists);
        default:
            memorySliders_->buttonDown(value);
            lowerView_->buttonDown(value);
    }
}

// The playlists act on the press alone, so the lower view is not told.
void PanelPlayback::buttonUp(QVariant value) { memorySliders_->buttonUp(value); }

void PanelPlayback::encoderTick(QVariant encoder, int ticks) { lowerView_->encoderTick(encoder, ticks); }

void PanelPlayback::sliderValue(QVariant fader, int value) { lowerView_->sliderValue(fader, value); }

void PanelPlayback::timerInterrupt() {
    memorySliders_->timerInterrupt();
    lowerView_->timerInterrupt();
}

// The playlists' rows are not read while the panel is covered; activate and timerInterrupt catch
// up on them.
void PanelPlayback::timerWhileCovered() { memorySliders_->timerInterrupt(); }

// --- Choosing what is played ---

void PanelPlayback::openSelector(int mode) {
    pageSelector_->buildPropertyForm(mode);
    pageSelector_->setOpen(true);
}

// The id is a strip code; taking off the first code of its kind leaves an index from 0. An index
// equal to the count asks for a new entry: with 3 pages, index 3 adds "Page 4" and then shows it.
// The entry is added first, so that the index put into playbackState() has something behind it.
void PanelPlayback::pageSelected(const QVariant& id) {
    if (pageSelector_->mode() == PanelCommon_PageSelector::memoryPages) {
        const int page = id.toInt() - StripCode::firstMemoryPage;
        if (page == MemoryApi::memoryPageCount()) MemoryApi::addMemoryPage(page, tr("Page %1").arg(page + 1));
        playbackState().setMemoryPage(page);
    } else {
        const int playlist = id.toInt() - StripCode::firstPlaylist;
        if (playlist == PlaylistApi::playlistCount()) {
            PlaylistApi::addPlaylist(playlist, tr("Playlist %1").arg(playlist + 1));
        }
        playbackState().setPlaylist(pageSelector_->mode() == PanelCommon_PageSelector::rightPlaylists, playlist);
    }
    pageSelector_->setOpen(false);
    // Has both parts take up the page or playlist that was just set.
    activate({});
    engineLog.Write(QString("Memory page %1 selected").arg(playbackState().memoryPageIndex() + 1), LogCode::PlayMemory);
}

// Moves by whole banks, backwards for negative pages. From offset 20 with 20 faders, -2 pages give
// -20, which is clamped to 0. The offset is stored before showOtherMemories, which takes the
// faders over for the memories now in place.
void PanelPlayback::pageForward(int pages) {
    const int offset = playbackState().memoryOffset() + pages * ConsoleFader::memoryCount;
    playbackState().setMemoryOffset(std::clamp(offset, 0, lastOffset));
    memorySliders_->showOtherMemories();
}

bool PanelPlayback::canPageForward() const { return playbackState().memoryOffset() < lastOffset; }

bool PanelPlayback::canPageBack() const { return playbackState().memoryOffset() > 0; }

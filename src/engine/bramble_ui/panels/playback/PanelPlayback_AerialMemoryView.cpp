/*
 * Paints a memory page as a grid of small level pictures and reports the block that is touched.
 * build makes the buttons, activate paints all of them at once, and timerInterrupt then keeps them
 * current in turn. The page is looked up in playbackState() at each painting, so a change of page
 * shows without being announced.
 */
#include "bramble_ui/panels/playback/PanelPlayback_AerialMemoryView.h"

#include <QPainter>

#include "bramble_ui/facade/MemoryApi.h"
#include "bramble_ui/facade/PlaybackStateClass.h"
#include "bramble_ui/frame/ConsoleDisplay.h"
#include "bramble_ui/panels/common/Thumbnail.h"
#include "bramble_ui/widgets/GraphicsItemIconButton.h"
#include "bramble_ui/widgets/UiTheme.h"
#include "core/EngineState.h"
#include "core/Level.h"

namespace {
constexpr int compactBlockSize = 8;
}  // namespace

int PanelPlayback_AerialMemoryView::blockSize() { return editionFlag ? compactBlockSize : ConsoleFader::memoryCount; }

void PanelPlayback_AerialMemoryView::build() {
    for (int block = 0; block < rows() * columns(); ++block) {
        // People count from 1: with blocks of 20, block 1 reads "21 to 40". The block number is
        // also the button's value, which comes back in buttonDown.
        const QString label = tr("%1 to %2").arg(block * blockSize() + 1).arg((block + 1) * blockSize());
        auto* const cell = new GraphicsItemIconButton({}, mainRegion(), label, block);
        cell->setMode(GraphicsButton::Mode::Radio);
        cell->setGroupName("A");
        cell->setIconNaturalSize(false);
        connect(cell, &GraphicsButton::buttonDown, this, &BasePanel::buttonDown);
        cells_.append(cell);
        appendItem(cell);
    }
    relayout();
}

/// The pictures may be those of another page.
void PanelPlayback_AerialMemoryView::activate(QVariant context) {
    BaseGridPanel::activate(context);
    for (int block = 0; block < cells_.size(); ++block) {
        cells_[block]->setDown(false, true);
        paintRow(block);
    }
}

void PanelPlayback_AerialMemoryView::buttonDown(QVariant value) {
    emit pageSelected(value.toInt());
    setPanelVisible(false);
}

// With 5 blocks, a changed level may take 5 ticks to show. The remainder needs at least one cell,
// so build has to come first.
void PanelPlayback_AerialMemoryView::timerInterrupt() {
    paintRow(paintCursor_);
    paintCursor_ = (paintCursor_ + 1) % static_cast<int>(cells_.size());
}

void PanelPlayback_AerialMemoryView::paintRow(int block) {
    GraphicsItemIconButton& cell = *cells_[block];
    const QSize size = thumbnailSize(cell);
    QPixmap picture = blankThumbnail(size);
    QPainter painter(&picture);
    // Whole pixels, with the remainder split between both edges: 170 pixels for 20 memories give a
    // pitch of 8, a first track at 6 and tracks 6 wide.
    const int pitch = size.width() / blockSize();
    QRectF track((size.width() - pitch * blockSize()) / 2 + 1, 2, pitch - 2, size.height() - 4);
    for (const MemoryData& memory :
         MemoryApi::memories(playbackState().memoryPageIndex(), block * blockSize(), blockSize())) {
        painter.setPen(memory.isRecorded ? theme().faderColor : theme().aerialCellPen);
        // Half a pixel inwards puts the one-pixel outline on pixel centres.
        painter.drawRect(track.adjusted(0.5, 0.5, -0.5, -0.5));
        // The unlit part above the level: at half level a track 40 high leaves 20 dark and fills
        // the lower 20.
        const qreal dark = track.height() * (fullLevel - memory.level) / fullLevel;
        if (memory.level > 0) painter.fillRect(track.adjusted(0, dark, 0, 0), theme().aerialLevelColor);
        track.translate(pitch, 0);
    }
    // The painter has to let go of the pixmap before it is handed on.
    painter.end();
    cell.setPixmap(picture);
}

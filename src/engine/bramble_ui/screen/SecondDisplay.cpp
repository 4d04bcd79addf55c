/*
 * Shows a view of fixtures, both playlists and the memory sliders on a further screen, for looking
 * at only. The constructor lays the panels out in a scene of fixed size, resizeEvent() scales that
 * scene to the window, and a timer refreshes the panels and the name of the memory page.
 */
#include "bramble_ui/screen/SecondDisplay.h"

#include "bramble_ui/facade/MemoryApi.h"
#include "bramble_ui/facade/PlaybackStateClass.h"
#include "bramble_ui/panels/manual/PanelManual_FixtureGrid.h"
#include "bramble_ui/panels/playback/PanelPlayback_MemorySliders.h"
#include "bramble_ui/panels/playback/PanelPlayback_Playlist.h"
#include "bramble_ui/widgets/GraphicsButton.h"

namespace {
constexpr int firstRefreshMs = 100;
constexpr int refreshMs = 80;
constexpr QRectF middleArea(400, 680, 1120, 400);
constexpr qreal pageNameHeight = 30;
}  // namespace

SecondDisplay::SecondDisplay() : scene_(QRectF({}, screenSize)) {
    // These three settings keep the keyboard focus with the other window, both when this one
    // appears and when it is clicked.
    setAttribute(Qt::WA_ShowWithoutActivating);
    setWindowFlag(Qt::WindowDoesNotAcceptFocus);
    setFocusPolicy(Qt::NoFocus);
    setFrameShape(NoFrame);
    setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    setVerticalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    setBackgroundBrush(Qt::black);
    setScene(&scene_);
    setInteractive(false);  // what plays the show stands on the first display, behind the lock

    auto* const root = new BasePanel(nullptr, scene_.sceneRect(), nullptr);
    // The scene takes ownership of the root, and with it of the items beneath.
    scene_.addItem(root);
    addPanel(new PanelManual_FixtureGrid(root, QRectF(0, 0, screenSize.width(), middleArea.top()), root,
                                         PanelManual_FixtureGrid::Instance::SecondDisplay),
             {});
    for (const int side : {0, 1}) {
        auto* const playlist =
            new PanelPlayback_Playlist(root, QRectF(0, 0, middleArea.left(), middleArea.height()), root, side, false);
        playlist->setEncoderLights(false);
        playlist->setShowTitle(true);
        // The left playlist stands at (0, 680), the right one at (1520, 680), where the middle
        // area ends.
        addPanel(playlist, side == 0 ? QPointF(0, middleArea.top()) : middleArea.topRight());
    }
    auto* const middle = new GraphicsButton(middleArea, root);
    middle->setMode(GraphicsButton::Mode::Passive);
    pageName_ = new GraphicsButton(QRectF(0, 0, middleArea.width(), pageNameHeight), middle, "INFO");
    pageName_->setGlossVisible(false);
    pageName_->setMode(GraphicsButton::Mode::Passive);
    // The page name takes 30 of the 400 units of height, which leaves 370 for the sliders.
    auto* const sliders = new PanelPlayback_MemorySliders(
        root, QRectF(0, 0, middleArea.width(), middleArea.height() - pageNameHeight), middle);
    sliders->setOnConsole(false);
    addPanel(sliders, {0, pageNameHeight});

    timer_.callOnTimeout(this, &SecondDisplay::timerInt);
    timer_.start(firstRefreshMs);
}

void SecondDisplay::addPanel(BasePanel* panel, QPointF place) {
    panel->build();
    panel->activate({});
    // The place is in the coordinates of the panel's parent item: the root, or the middle button
    // for the sliders.
    panel->setPos(place);
    panels_.append(panel);
}

void SecondDisplay::resizeEvent(QResizeEvent* event) {
    QGraphicsView::resizeEvent(event);
    // The smaller ratio wins, so the whole scene fits and keeps its proportions: of 0.67 and 0.95
    // it takes 0.67.
    const qreal scale = std::min(width() / scene_.width(), height() / scene_.height());
    setTransform(QTransform::fromScale(scale, scale));
}

void SecondDisplay::timerInt() {
    // The first refresh comes after 100 ms, the later ones at intervals of 80 ms.
    timer_.setInterval(refreshMs);
    for (BasePanel* panel : std::as_const(panels_)) panel->timerInterrupt();
    // The name is fetched at each refresh, so a change of page shows up here without a signal.
    pageName_->setText(MemoryApi::memoryPageName(playbackState().memoryPageIndex()));
}

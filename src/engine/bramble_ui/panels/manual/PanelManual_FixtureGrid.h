#pragma once

#include "bramble_ui/frame/BaseGridPanel.h"
#include "bramble_ui/frame/PanelInterfaces.h"
#include "bramble_ui/panels/common/HeldBumps.h"

class GraphicsItemFixtureState;
class PanelManual_AerialView;
class PanelManual_InfoPanel;

/// The lights that pass the filter, a page at a time: a touch selects one, the wheel sets their level. Unless the
/// faders run memories, they and their bump keys stand for the page's first twenty of all lights, filtered or not.
class PanelManual_FixtureGrid : public BaseGridPanel,
                                public PageablePanel,
                                public ZoomablePanel,
                                public AerialViewPanel,
                                public FilterablePanel,
                                public InfoPanel,
                                public EditablePanel {
    Q_OBJECT

  public:
    /// The grid of the second display is always the densest, and leaves the console's keys and faders alone.
    enum class Instance { TouchScreen, SecondDisplay };

    PanelManual_FixtureGrid(BasePanel* rootPanel, const QRectF& rect, QGraphicsItem* parentItem,
                            Instance instance = Instance::TouchScreen);

    void build() override;
    void activate(QVariant context) override;
    void deactivate() override;
    void buttonDown(QVariant value) override;
    void buttonUp(QVariant value) override;
    void sliderValue(QVariant fader, int value) override;
    void timerInterrupt() override;

    // While the information view is shown, paging and zooming are its own.
    void pageForward(int pages) override;
    void pageBack(int pages) override;
    bool canPageForward() const override;
    bool canPageBack() const override;
    QPixmap pageForwardIcon() const override;
    QPixmap pageBackIcon() const override;
    void zoomIn(int steps) override;
    void zoomOut(int steps) override;
    bool canZoomIn() const override;
    bool canZoomOut() const override;
    QPixmap zoomInIcon() const override;
    QPixmap zoomOutIcon() const override;

    void showAerialView() override;
    void hideAerialView() override;
    bool isAerialViewShown() const override;
    /// Without a selection the cells show their addresses instead.
    void showInfo() override;
    void hideInfo() override;
    bool isInfoShown() const override;

    int currentFilterIndex() const override;
    int currentFenceRoom() const override;
    QStringList filterNames() const override;
    void setFilter(qint32 fenceRoomHandle, int filterIndex, bool filterFenced) override;

    QColor editKeyColor() const override;
    quint32 editKeyBlinkPattern() const override;

  private:
    bool isOnConsole() const { return instance_ == Instance::TouchScreen; }
    int cellCount() const { return rows() * columns(); }
    /// The light of a fader and its bump key.
    int fixtureOn(int fader) const { return page_ * cellCount() + fader; }
    void setZoomLevel(int index, bool save);
    void showPage(int page);
    void updateCells();
    void lightBumpKeys() const;
    void lightPinKey() const;
    void touchCell(int fixture);
    void itemWheelEvent(const QVariant& id, int ticks);

    const Instance instance_;
    int zoomLevel_ = 0;
    int page_ = 0;
    int pageCount_ = 0;
    int anchor_ = -1;  ///< the light that was touched last: a range begins there
    bool addressesShown_ = false;
    HeldBumps heldBumps_;
    QList<GraphicsItemFixtureState*> cells_;  ///< those beyond the grid's size are hidden
    PanelManual_AerialView* aerialView_ = nullptr;
    PanelManual_InfoPanel* infoPanel_ = nullptr;
};

#pragma once

#include <array>
#include <optional>
#include <vector>

#include "bramble_ui/frame/BasePanel.h"
#include "core/ConsoleControls.h"

class GraphicsButton;
class GraphicsItemMemorySlider;

/// The button station, the slider station and the network station of a locked console: the first memories of one page
/// under its name, and perhaps its master. The bump keys press the same memories. A button is always released on the
/// page on which it was pressed.
class PanelUtility_Station : public BasePanel {
    Q_OBJECT

  public:
    struct Layout {
        int rows = 1;  ///< of a station without sliders
        int columns = 0;
        bool hasSliders = false;
        bool hasButtons = true;
        bool hasMaster = false;

        int memoryCount() const { return rows * columns; }
        bool operator==(const Layout&) const = default;
    };

    PanelUtility_Station(BasePanel* rootPanel, const QRectF& rect, QGraphicsItem* parentItem);

    void build() override;
    void setLayout(const Layout& layout);
    int page() const { return page_; }
    void setPage(int page);
    /// The pages whose master was moved here are again under the master over all pages: no other screen shows theirs.
    void endMasters();

    /// A bump key, or the place of one of the station's own buttons.
    void buttonDown(QVariant value) override;
    void buttonUp(QVariant value) override;
    void timerInterrupt() override;

  private:
    void addButton(const QRectF& place, int memory);
    void addSlider(const QRectF& place, int memory);

    Layout layout_;
    int page_ = 0;
    QStringList masteredPages_;  ///< as the settings keep them
    GraphicsButton* title_ = nullptr;
    GraphicsItemMemorySlider* master_ = nullptr;
    std::vector<GraphicsButton*> buttons_;
    std::vector<GraphicsItemMemorySlider*> sliders_;
    std::array<std::optional<int>, ConsoleKey::bumpCount> pageOfPress_;
};

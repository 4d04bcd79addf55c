#pragma once

#include "bramble_ui/frame/BaseGridPanel.h"

class GraphicsButton;
class GraphicsItemEncoderBubble;
class Softkey;
struct PlaylistStatus;

/// The five pages of soft keys beside a playback's cue list; the playlist tool strip turns them. All but the first also
/// show one property of the playlist on that side, which encoder D or a pop-up changes.
class PanelPlayback_PlaylistButtons : public BaseGridPanel {
    Q_OBJECT

  public:
    /// Side 0 is the left one.
    PanelPlayback_PlaylistButtons(int side, BasePanel* rootPanel, const QRectF& rect, QGraphicsItem* parentItem);

    void build() override;
    void activate(QVariant context) override;
    void buttonDown(QVariant value) override;
    void encoderTick(QVariant encoder, int ticks) override;
    void timerInterrupt() override;

    enum Page : int { transport, options, timecode, rate, chase, pageCount };

  private:
    static constexpr int gridSize = 4;
    static constexpr int cellCount = gridSize * gridSize;

    int playlist() const;
    void buildProperty();
    void showPage(int page);
    void showProperty(const PlaylistStatus& status);
    QString valueText(const PlaylistStatus& status) const;

    void editValue();
    void editName();
    void editClock(int source);
    void editResetTime();

    const int side_;
    int page_ = transport;
    std::array<std::array<Softkey*, cellCount>, pageCount> pages_{};  ///< null for an empty cell
    std::array<GraphicsButton*, cellCount> cells_{};
    GraphicsButton* nameButton_ = nullptr;  ///< the playlist's name, or its clock
    GraphicsItemEncoderBubble* valueBubble_ = nullptr;
};

#pragma once

#include <array>

#include "bramble_ui/widgets/GraphicsItemRoundedRect.h"

/// The line above all panels: the two masters at its ends, then each playback's playlist and cue, and in the middle
/// the time, or in red a state that the operator must not forget. It reads the engine once a second and when a master
/// moves, never while it paints.
class StatusBar : public GraphicsItemRoundedRect {
    Q_OBJECT

  public:
    struct Text {
        QString text{};
        bool isWarning = false;
        QString list{};  ///< follows the text, and gives way where the bar is too short for all
        QString item{};
        bool operator==(const Text&) const = default;
    };
    struct Side {
        Text master{};
        QString playlist{};
        QString cue{};
        bool followsTimecode = false;
        bool isLocked = false;
        bool operator==(const Side&) const = default;
    };
    struct Contents {
        QColor background{};
        Text centre{};
        std::array<Side, 2> sides{};  ///< the left one first
        bool operator==(const Contents&) const = default;
    };

    StatusBar(const QRectF& rect, QGraphicsItem* parent);

    const Contents& contents() const { return contents_; }
    void paint(QPainter* painter, const QStyleOptionGraphicsItem* option, QWidget* widget) override;

  public slots:
    void refresh();
    /// What its timer does.
    void nextSecond();

  protected:
    void timerEvent(QTimerEvent*) override { nextSecond(); }

  private:
    Text centreText() const;
    QColor colorOf(const Text& text) const;
    void paintSide(QPainter* painter, bool isRight, qreal centreWidth) const;

    Contents contents_;
    int second_ = 0;
};

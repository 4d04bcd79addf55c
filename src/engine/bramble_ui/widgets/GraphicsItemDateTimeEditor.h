#pragma once

#include <QDateTime>
#include <vector>

#include "bramble_ui/widgets/GraphicsItemRoundedRect.h"

/// A date, a time of day or timecode, and a set of weekdays, on up to three stacked pages. The encoders step the
/// fields of the active page, which a touch chooses; weekdays are tapped. What it holds is always a valid date and
/// time. It lights no keys itself: its pop-up does, from usedEncoderMask.
class GraphicsItemDateTimeEditor : public GraphicsItemRoundedRect {
    Q_OBJECT

  public:
    GraphicsItemDateTimeEditor(const QRectF& rect, QGraphicsItem* parent);

    QDate date() const { return date_; }
    /// With the frames, if it has any, as milliseconds.
    QTime time() const;
    QDateTime dateTime() const { return {date(), time()}; }
    /// The weekdays, Monday in bit 0.
    int number() const { return dayMask_; }
    void setDate(QDate date);
    /// Without frames.
    void setTime(QTime time);
    void setDateTime(const QDateTime& dateTime);
    void setTimecode(QTime time, double framesPerSecond);
    void setNumber(int dayMask) { change(dayMask_, dayMask); }
    void setTwelveHourMode(bool twelveHour);
    QString timeText() const;

    void setDateEnabled(bool enabled) { enablePage(dateEnabled_, enabled); }
    void setTimeEnabled(bool enabled) { enablePage(timeEnabled_, enabled); }
    void setNumberEnabled(bool enabled) { enablePage(daysEnabled_, enabled); }
    /// Bit n is set if encoder n steps a field of the active page.
    int usedEncoderMask() const;

    void paint(QPainter* painter, const QStyleOptionGraphicsItem* option, QWidget* widget) override;

  public slots:
    void encoderTick(int encoder, int ticks);
    /// In a timecode, the push key of an encoder sets that encoder's field to 0.
    void buttonDown(const QVariant& key);

  signals:
    /// A spinner was tapped; it comes back as encoderTick.
    void encoderEvent(QVariant encoder, int ticks);

  protected:
    void mousePressEvent(QGraphicsSceneMouseEvent* event) override;

  private:
    enum class Page { Date, Time, Weekdays };
    /// Where an encoder's field lies across the page.
    struct Field {
        int encoder;
        qreal x;
    };

    std::vector<Page> pages() const;
    std::optional<Page> activePage() const;
    QRectF pageRect(int index) const;
    void enablePage(bool& flag, bool enabled);
    bool hasFrames() const { return frameRate_ > 0; }
    int frameMs() const { return std::max(1, int(1000 / frameRate_)); }
    std::vector<Field> activeFields() const;
    QRectF spinnerRect(const Field& field, int direction) const;
    void stepDate(int encoder, int ticks);
    void stepTime(int encoder, int ticks);
    void paintDate(QPainter* painter, const QRectF& page) const;
    void paintWeekdays(QPainter* painter, const QRectF& page) const;

    QDate date_{1970, 1, 1};
    std::array<int, 4> clock_{};  ///< hour, minute, second and frame: one for each encoder
    double frameRate_ = 0;        ///< 0: a time of day
    int dayMask_ = 0;
    int currentPage_ = 0;
    bool dateEnabled_ = true;
    bool timeEnabled_ = true;
    bool daysEnabled_ = true;
    bool twelveHour_ = false;
};

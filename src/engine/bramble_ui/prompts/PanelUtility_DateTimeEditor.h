#pragma once

#include "bramble_ui/frame/BasePanel.h"

class GraphicsButton;
class GraphicsItemDateTimeEditor;

/// The pop-up in which the encoders set a date, a time of day or a timecode, or a finger the days of the week. It
/// lights the rings of the encoders that do something. It only signals its end; whoever showed it hides it.
class PanelUtility_DateTimeEditor : public BasePanel {
    Q_OBJECT

  public:
    PanelUtility_DateTimeEditor(BasePanel* rootPanel, const QRectF& rect, QGraphicsItem* parentItem);

    void build() override;
    void buttonDown(QVariant value) override;
    void encoderTick(QVariant encoder, int ticks) override;
    void timerInterrupt() override;

    void setTitle(const QString& title);
    void setTwelveHourMode(bool isTwelveHour);
    /// Prepares one edit, with the pages that the value's type needs: a QDateTime, a QDate, a QTime, or an int for a
    /// mask of weekdays. A timecode has 30 frames a second.
    void edit(const QVariant& value, bool isTimecode);
    /// Of the type that was given to edit.
    QVariant value() const;

  signals:
    void editingComplete();
    void editingCancelled();

  private:
    int type_ = QMetaType::QDateTime;
    GraphicsButton* title_ = nullptr;
    GraphicsItemDateTimeEditor* editor_ = nullptr;
};

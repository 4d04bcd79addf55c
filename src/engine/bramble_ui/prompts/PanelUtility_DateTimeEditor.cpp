/*
 * Wraps a date and time editor in a panel with a title and two answer buttons. build must come
 * first, since the other methods reach into the widgets it makes. Then edit opens the pages for
 * one value and remembers its type, encoder ticks and other button values go on to the editor, and
 * Done or Cancel leaves as a signal. The asker then reads value, which uses the remembered type to
 * choose what to return.
 */
#include "bramble_ui/prompts/PanelUtility_DateTimeEditor.h"

#include "bramble_ui/frame/ConsoleDisplay.h"
#include "bramble_ui/prompts/FormRows.h"
#include "bramble_ui/widgets/GraphicsItemDateTimeEditor.h"
#include "bramble_ui/widgets/UiTheme.h"

PanelUtility_DateTimeEditor::PanelUtility_DateTimeEditor(BasePanel* rootPanel, const QRectF& rect,
                                                         QGraphicsItem* parentItem)
    : BasePanel(rootPanel, rect, parentItem) {
    setHeaderHeight(iconButtonSize);
    setRightWidth(iconButtonSize);
}

void PanelUtility_DateTimeEditor::build() {
    title_ = new GraphicsButton(headerRegion()->rect(), headerRegion(), tr("Title"));
    title_->setMode(GraphicsButton::Mode::Passive);
    title_->setInverted(true);
    editor_ = new GraphicsItemDateTimeEditor(mainRegion()->rect(), mainRegion());
    // Encoder events from the editor itself take the same way as those of the console: through
    // encoderTick and back into the editor.
    connect(editor_, &GraphicsItemDateTimeEditor::encoderEvent, this, &BasePanel::encoderTick);
    // The temporary may go at once, because the buttons belong to the region and nothing here
    // hides them singly.
    DoneAndCancel(this, rightRegion(), "Date/Time Edit", tr("Ok"));
}

void PanelUtility_DateTimeEditor::buttonDown(QVariant value) {
    if (value.toString() == "done") {
        emit editingComplete();
    } else if (value.toString() == "cancel") {
        emit editingCancelled();
    } else {
        editor_->buttonDown(value);
    }
}

void PanelUtility_DateTimeEditor::encoderTick(QVariant encoder, int ticks) {
    editor_->encoderTick(encoder.toInt(), ticks);
}

void PanelUtility_DateTimeEditor::timerInterrupt() { lightEncoders(editor_->usedEncoderMask()); }

void PanelUtility_DateTimeEditor::setTitle(const QString& title) { title_->setText(title); }

void PanelUtility_DateTimeEditor::setTwelveHourMode(bool isTwelveHour) { editor_->setTwelveHourMode(isTwelveHour); }

void PanelUtility_DateTimeEditor::edit(const QVariant& value, bool isTimecode) {
    constexpr double framesPerSecond = 30;
    type_ = value.typeId();
    const bool hasDate = type_ == QMetaType::QDate || type_ == QMetaType::QDateTime;
    const bool hasTime = type_ == QMetaType::QTime || type_ == QMetaType::QDateTime;
    // The present moment goes in first, so that the half a value lacks is still filled: a QTime
    // keeps today's date beside it. The setters below then overwrite what the value does have.
    editor_->setDateTime(QDateTime::currentDateTime());
    editor_->setDateEnabled(hasDate);
    editor_->setTimeEnabled(hasTime);
    editor_->setNumberEnabled(!hasDate && !hasTime);
    // A date or a time does not convert to an int and gives 0 here, on a page that is disabled
    // then anyway.
    editor_->setNumber(value.toInt());
    if (hasDate) editor_->setDate(value.toDate());
    if (!hasTime) return;
    if (!isTimecode) return editor_->setTime(value.toTime());
    editor_->setTimecode(value.toTime(), framesPerSecond);
    // Each sets its field to 0.
    if (consoleDisplay != nullptr)
        consoleDisplay->setKeyColor(ConsoleKey::encoderA, theme().ledBlue, consoleEncoderCount);
}

QVariant PanelUtility_DateTimeEditor::value() const {
    switch (type_) {
        case QMetaType::QDateTime:
            return editor_->dateTime();
        case QMetaType::QDate:
            return editor_->date();
        case QMetaType::QTime:
            return editor_->time();
        default:
            return editor_->number();
    }
}

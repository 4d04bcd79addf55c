#pragma once

#include <QObject>
#include <functional>

#include "bramble_ui/widgets/GraphicsItemEditForm.h"

class BasePanel;

/// Works an edit form for its panel: a row that asks for the keyboard, the keypad or the date editor gets it, and the
/// answer goes back into the row as the operator's edit; a touch or the wheel on a row turns its encoder. It belongs to
/// the form, and ends with it.
class FieldEditor : public QObject {
    Q_OBJECT

  public:
    FieldEditor(GraphicsItemEditForm* form, BasePanel* panel);

    /// For the panel's encoderTick: steps the rows of that encoder, finely while Shift is held.
    void encoderTick(const QVariant& encoder, int ticks);
    /// For the panel's timerInterrupt.
    void lightEncoders() const;
    /// Its pop-up is open or just closing: the panel's activation must not load the form anew.
    bool isOpen() const;

    /// A typed number is brought into the row's own range; off at first.
    bool clampsNumbers = false;
    bool isTwelveHour = false;
    /// May change what was typed before the row gets it, or refuse it with an invalid value.
    std::function<QVariant(const QVariant& id, const QVariant& typed)> convert;

  signals:
    /// The row has its new value, be it typed or stepped.
    void edited(QVariant id, QVariant value);
    /// Before `edited`, and only for a value from a pop-up.
    void typed(QVariant id, QVariant value);

  private:
    void store(const QVariant& id, QVariant value);

    GraphicsItemEditForm& form_;
};

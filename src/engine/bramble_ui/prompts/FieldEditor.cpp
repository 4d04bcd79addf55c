/*
 * Stands between an edit form and the prompts that ask for a value. The form's signals open a
 * keyboard, a keypad or a date editor, and each answer comes back through store, which checks and
 * fits it before it is written to the row. Encoder steps go straight to the form, whose
 * propertyEdited is passed on as edited.
 */
#include "bramble_ui/prompts/FieldEditor.h"

#include "bramble_ui/frame/ConsoleDisplay.h"
#include "bramble_ui/prompts/FormRows.h"
#include "bramble_ui/prompts/Prompt.h"

FieldEditor::FieldEditor(GraphicsItemEditForm* form, BasePanel* panel) : QObject(form), form_(*form) {
    using Form = GraphicsItemEditForm;
    // Makes the callback for one row. It keeps a copy of the id, since the answer may come after
    // the signal handler has returned.
    const auto into = [this](const QVariant& id) { return [this, id](const QVariant& value) { store(id, value); }; };
    connect(form, &Form::showQWERTY, this,
            [=, this](const QVariant& id, const QString& label, const QString& text, PanelFieldDataFormat format) {
                prompt().askText(this, label, text, format, into(id));
            });
    connect(form, &Form::showNumericKeypad, this,
            [=, this](const QVariant& id, const QString& label, const QVariant& value, PanelFieldDataFormat format) {
                prompt().askNumber(this, label, value, format, into(id));
            });
    connect(form, &Form::showDateTimeEditor, this,
            [=, this](const QVariant& id, const QString& label, const QVariant& value, bool isTimecode) {
                prompt().askDateTime(this, label, {value, isTimecode, isTwelveHour && !isTimecode}, into(id));
            });
    connect(form, &Form::wheelEncoder, panel, [panel](int encoder, int ticks) {
        // Rows beyond the console's four encoders have only the touch.
        if (consoleDisplay == nullptr || !consoleDisplay->turnEncoder(encoder, ticks))
            panel->encoderTick(encoder, ticks);
    });
    connect(form, &Form::propertyEdited, this, &FieldEditor::edited);
}

void FieldEditor::encoderTick(const QVariant& encoder, int ticks) {
    form_.encoderWheel(encoder.toInt(), ticks, consoleDisplay != nullptr && consoleDisplay->shiftState());
}

// The leading :: is needed, as the member of the same name hides the free function.
void FieldEditor::lightEncoders() const { ::lightEncoders(form_.usedEncoderMask()); }

bool FieldEditor::isOpen() const { return prompt().isAsking(this); }

void FieldEditor::store(const QVariant& id, QVariant value) {
    if (form_.isLocked()) return;  // what was edited has gone meanwhile
    // The converter runs before the checks, so it can refuse an answer by returning an invalid
    // value.
    if (convert) value = convert(id, value);
    const EditableProperty* const row = form_.findProperty(id);
    if (row == nullptr || !value.isValid()) return;
    // An empty keypad answers with a real number; a row of whole numbers must go on stepping as one.
    if (row->value.typeId() == QMetaType::Int && value.typeId() == QMetaType::Double) value = value.toInt();
    // The other way round, a whole 5 for a row of real numbers becomes 5.0.
    if (row->value.typeId() == QMetaType::Double && value.typeId() == QMetaType::Int) value = value.toDouble();
    if (clampsNumbers) {
        // The limits belong to the row, so a copy of it does the clamping and the row itself stays
        // as it is until setPropertyValue.
        EditableProperty limited = *row;
        limited.value = value;
        limited.clampValue();
        value = limited.value;
    }
    // Written before the signals, so that their receivers find the new value in the form.
    form_.setPropertyValue(id, value, true);
    emit typed(id, value);
    emit edited(id, value);
}

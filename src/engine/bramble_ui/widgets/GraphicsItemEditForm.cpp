/*
 * Keeps the rows of a property sheet by column and turns encoder steps and requests for an editor
 * into signals. An id may stand in several rows: the setters reach all of them through forEachRow,
 * while the single-value readers take the first that findProperty meets. Encoders act on the
 * current column, where encoderWheel changes values and the two openers only emit which editor to
 * show. shownRows and encoderWheel index with currentColumn_ unchecked, so whatever removes
 * columns has to bring it back into range.
 */
#include "bramble_ui/widgets/GraphicsItemEditForm.h"

#include "bramble_ui/widgets/UiTheme.h"

namespace {
bool isDateOrTime(const QVariant& value) {
    const int type = value.typeId();
    return type == QMetaType::QDateTime || type == QMetaType::QDate || type == QMetaType::QTime;
}
}  // namespace

// wide_ is settled here from the first rectangle: 700 by 300 is wide, 600 by 300 is not.
GraphicsItemEditForm::GraphicsItemEditForm(const QRectF& rect, QGraphicsItem* parent)
    : GraphicsItemRoundedRect(rect, parent), wide_(rect.width() > 2 * rect.height()) {
    setRadius(theme().controlRadius);
    setBrush(theme().controlLook.middle);
    setGlossVisible(false);
}

void GraphicsItemEditForm::addProperty(EditableProperty row, int column) {
    if (column < 0) return;
    // Gaps are filled with empty columns: column 2 on an empty form makes three.
    if (column >= columnCount()) columns_.resize(column + 1);
    columns_[column].push_back(std::move(row));
    // Replaces a title given earlier, so setTitle has to come after the rows.
    title_ = tr("Edit Properties");
    update();
}

void GraphicsItemEditForm::removeProperty(const QVariant& id, int column) {
    // Backwards, so that erasing a column doesn't shift those still to be visited.
    for (int index = columnCount() - 1; index >= 0; --index) {
        if (column != allColumns && column != index) continue;
        std::erase_if(columns_[index], [&](const EditableProperty& row) { return sameId(row.id, id); });
        // A visited column that was already empty goes as well, even if it never held the id.
        if (!columns_[index].empty()) continue;
        columns_.erase(columns_.begin() + index);
        // There may be fewer titles than columns; taking out the matching one keeps the rest in
        // step.
        if (index < columnTitles_.size()) columnTitles_.removeAt(index);
    }
    selectColumn(currentColumn_);
    update();
}

void GraphicsItemEditForm::clearProperties() {
    columns_.clear();
    columnTitles_.clear();
    currentColumn_ = 0;
    update();
}

const EditableProperty* GraphicsItemEditForm::findProperty(const QVariant& id) const {
    for (const Column& column : columns_) {
        for (const EditableProperty& row : column) {
            if (sameId(row.id, id)) return &row;
        }
    }
    return nullptr;
}

QList<int> GraphicsItemEditForm::propertyIds() const {
    QList<int> ids;
    for (const Column& column : columns_) {
        for (const EditableProperty& row : column) ids << row.id.toInt();
    }
    return ids;
}

// The action gets a reference into a column's vector, so it must not add or remove rows.
void GraphicsItemEditForm::forEachRow(const QVariant& id, int column,
                                      const std::function<void(EditableProperty&)>& action) {
    for (int index = 0; index < columnCount(); ++index) {
        if (column >= 0 && column != index) continue;
        for (EditableProperty& row : columns_[index]) {
            if (sameId(row.id, id)) action(row);
        }
    }
}

void GraphicsItemEditForm::setPropertyRange(const QVariant& id, const QVariant& minimum, const QVariant& maximum,
                                            int column) {
    forEachRow(id, column, [&](EditableProperty& row) {
        const QVariant before = row.value;
        row.minimum = minimum;
        row.maximum = maximum;
        row.clampValue();
        if (row.value != before) update();
    });
}

// This setter and those down to setPropertyOptions differ only in the member they name, which
// setField passes to change for each matching row.
void GraphicsItemEditForm::setPropertySmpte(const QVariant& id, bool smpte, int column) {
    setField(id, column, &EditableProperty::smpte, smpte);
}

void GraphicsItemEditForm::setPropertyName(const QVariant& id, const QString& label, int column) {
    setField(id, column, &EditableProperty::label, label);
}

void GraphicsItemEditForm::setPropertyDataFormat(const QVariant& id, PanelFieldDataFormat format, int column) {
    setField(id, column, &EditableProperty::format, format);
}

void GraphicsItemEditForm::setPropertyEnabled(const QVariant& id, bool enabled, int column) {
    setField(id, column, &EditableProperty::enabled, enabled);
}

void GraphicsItemEditForm::setPropertyKeypadButton(const QVariant& id, bool entryButton, int column) {
    setField(id, column, &EditableProperty::entryButton, entryButton);
}

void GraphicsItemEditForm::setPropertyEncoder(const QVariant& id, int encoder, int column) {
    setField(id, column, &EditableProperty::encoder, encoder);
}

void GraphicsItemEditForm::setPropertyColorShown(const QVariant& id, bool shown, int column) {
    setField(id, column, &EditableProperty::colorShown, shown);
}

void GraphicsItemEditForm::setPropertyColor(const QVariant& id, const QColor& color, int column) {
    setField(id, column, &EditableProperty::color, color);
}

void GraphicsItemEditForm::setPropertyOptions(const QVariant& id, const QStringList& options, int column) {
    setField(id, column, &EditableProperty::options, options);
}

void GraphicsItemEditForm::addPropertyChoice(const QVariant& id, const QVariant& value, const QString& label,
                                             int column) {
    forEachRow(id, column, [&](EditableProperty& row) {
        row.choices.emplaceBack(value, label);
        update();
    });
}

void GraphicsItemEditForm::setPropertyValue(const QVariant& id, const QVariant& value, bool edited, bool differing) {
    forEachRow(id, allColumns, [&](EditableProperty& row) {
        // Skips this row but goes on to others with the id. After clearEditedFlags the row takes
        // such values again.
        if (row.edited && !edited) return;
        // The integer 1 equals the real 1, yet they show and step differently.
        if (row.value.typeId() != value.typeId() || row.value != value) update();
        // Stored as it comes, without fitting it to the row's range.
        row.value = value;
        change(row.edited, edited);
        change(row.differing, differing);
    });
}

QVariant GraphicsItemEditForm::propertyValue(const QVariant& id) const {
    const EditableProperty* row = findProperty(id);
    return row ? row->value : QVariant();
}

QVariant GraphicsItemEditForm::propertyOptionText(const QVariant& id) const {
    const EditableProperty* row = findProperty(id);
    bool isInteger = false;
    // Without a row isInteger stays false, and the test below stops before it reads the options.
    // With two options, value 1 gives the second and value 2 an invalid QVariant.
    const int index = row ? row->value.toInt(&isInteger) : 0;
    return isInteger && index >= 0 && index < row->options.size() ? row->options[index] : QVariant();
}

bool GraphicsItemEditForm::isPropertyEdited(const QVariant& id) const {
    const EditableProperty* row = findProperty(id);
    return row && row->edited;
}

bool GraphicsItemEditForm::hasEdits() const {
    return std::ranges::any_of(
        columns_, [](const Column& column) { return std::ranges::any_of(column, &EditableProperty::edited); });
}

void GraphicsItemEditForm::clearEditedFlags() {
    for (Column& column : columns_) {
        for (EditableProperty& row : column) change(row.edited, false);
    }
}

const GraphicsItemEditForm::Column& GraphicsItemEditForm::shownRows() const {
    // Gives the returned reference something to refer to when the form has no columns.
    static const Column none;
    return columns_.empty() ? none : columns_[currentColumn_];
}

void GraphicsItemEditForm::encoderWheel(int encoder, int ticks, bool fine) {
    if (columns_.empty() || encoder < 0) return;
    // The signals wait until all rows have stepped, for a slot may rebuild the form.
    QVariantList stepped;
    for (EditableProperty& row : columns_[currentColumn_]) {
        if (row.enabled && row.encoderTick(encoder, ticks, fine)) stepped << row.id;
    }
    // Ids, not pointers: a slot may have moved or removed rows, so each value is looked up again,
    // and is invalid if its row has gone.
    for (const QVariant& id : stepped) {
        update();
        emit propertyEdited(id, propertyValue(id));
    }
}

void GraphicsItemEditForm::openEditorForEncoder(int encoder) {
    using enum PanelFieldDataFormat;
    // Loops over a copy, since a slot of these signals may change the form's rows.
    for (const EditableProperty& row : Column(shownRows())) {
        if (row.encoder != encoder || !row.entryButton || !row.enabled) continue;
        if (row.format == Text || row.format == HiddenText) {
            emit showQWERTY(row.id, row.label, row.value.toString(), row.format);
        } else if (row.format != DateTime) {
            emit showNumericKeypad(row.id, row.label, row.value, row.format);
        } else if (isDateOrTime(row.value)) {
            // A DateTime row whose value is of another type opens nothing.
            emit showDateTimeEditor(row.id, row.label, row.value, row.smpte);
        }
    }
}

// Goes by the type of the value, where openEditorForEncoder goes by the format. The row is a copy,
// so it outlasts a slot that removes the original.
void GraphicsItemEditForm::openEditorByValue(EditableProperty row) {
    const int type = row.value.typeId();
    const bool weekdays = type == QMetaType::Int && row.displayMode == PropertyDisplayMode::Weekdays;
    if (weekdays || isDateOrTime(row.value)) {
        emit showDateTimeEditor(row.id, row.label, row.value, row.smpte);
    } else if (type == QMetaType::QString && !row.numericEntry) {
        emit showQWERTY(row.id, row.label, row.value.toString(), row.format);
    } else if (type == QMetaType::QString || type == QMetaType::Double ||
               (type == QMetaType::Int && isRangedFieldFormat(row.format))) {
        // An integer gets here only with a ranged format; any other, unless it is a weekday mask,
        // opens no editor.
        emit showNumericKeypad(row.id, row.label, row.value, row.format);
    }
}

QVariant GraphicsItemEditForm::propertyForEncoder(int encoder) const {
    for (const EditableProperty& row : shownRows()) {
        // Disabled rows are passed over here, though usedEncoderMask counts them.
        if (row.enabled && row.encoder == encoder) return row.id;
    }
    return {};
}

int GraphicsItemEditForm::usedEncoderMask() const {
    unsigned mask = 0;
    for (const EditableProperty& row : shownRows()) {
        // Encoders 0 and 2 give 5. The mask of 31 keeps the shift within the width of the integer,
        // so 33 would share bit 1.
        if (!locked_ && row.encoder >= 0) mask |= 1u << (row.encoder & 31);
    }
    return int(mask);
}

void GraphicsItemEditForm::selectColumn(int column) {
    // With three columns, 5 becomes 2 and -1 becomes 0. The lower bound is applied last, so that a
    // form without columns gets 0 and not -1.
    change(currentColumn_, std::max(0, std::min(column, columnCount() - 1)));
}

void GraphicsItemEditForm::setColumnTitle(int column, const QString& title) {
    if (column < 0) return;
    if (column >= columnTitles_.size()) columnTitles_.resize(column + 1);
    change(columnTitles_[column], title);
}

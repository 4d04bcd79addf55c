#pragma once

#include <QDateTime>
#include <functional>
#include <vector>

#include "bramble_ui/widgets/EditableProperty.h"
#include "bramble_ui/widgets/GraphicsItemRoundedRect.h"

/// The property sheet of the touch screen: rows in boxed sections, on pages ("columns") of which one is shown. It
/// applies nothing: it keeps the values, marks what the operator changed, and asks its panel for steps and pop-ups.
/// A touch or the wheel on a row leaves as wheelEncoder and comes back as encoderWheel, so that touch, wheel and
/// encoder take one road. Ids and columns that it doesn't have are ignored; a slot may add and remove rows.
class GraphicsItemEditForm : public GraphicsItemRoundedRect {
    Q_OBJECT

  public:
    static constexpr int allColumns = -1;

    GraphicsItemEditForm(const QRectF& rect, QGraphicsItem* parent);

    // --- Rows ---

    /// Appends the row to the column, making columns up to it; the title becomes "Edit Properties".
    void addProperty(EditableProperty row, int column = 0);
    /// A column that is left empty goes, with its title.
    void removeProperty(const QVariant& id, int column = allColumns);
    void clearProperties();
    /// The first row with the id, or null; good until rows are added or removed.
    const EditableProperty* findProperty(const QVariant& id) const;
    QList<int> propertyIds() const;
    /// Where the row is drawn; empty if it is not.
    QRectF propertyRect(const QVariant& id) const;

    void setPropertyRange(const QVariant& id, const QVariant& minimum, const QVariant& maximum,
                          int column = allColumns);
    void setPropertySmpte(const QVariant& id, bool smpte, int column = allColumns);
    void setPropertyName(const QVariant& id, const QString& label, int column = allColumns);
    void setPropertyDataFormat(const QVariant& id, PanelFieldDataFormat format, int column = allColumns);
    void setPropertyEnabled(const QVariant& id, bool enabled, int column = allColumns);
    void setPropertyKeypadButton(const QVariant& id, bool entryButton, int column = allColumns);
    void setPropertyEncoder(const QVariant& id, int encoder, int column = allColumns);
    void setPropertyColorShown(const QVariant& id, bool shown, int column = allColumns);
    void setPropertyColor(const QVariant& id, const QColor& color, int column = allColumns);
    void setPropertyOptions(const QVariant& id, const QStringList& options, int column = allColumns);
    void addPropertyChoice(const QVariant& id, const QVariant& value, const QString& label, int column = allColumns);

    // --- Values ---

    /// Unless `edited`, a row that holds an edit of the operator's keeps it. Emits nothing.
    void setPropertyValue(const QVariant& id, const QVariant& value, bool edited = false, bool differing = false);
    QVariant propertyValue(const QVariant& id) const;
    /// The option that the value selects; invalid if it selects none.
    QVariant propertyOptionText(const QVariant& id) const;
    bool isPropertyEdited(const QVariant& id) const;
    bool hasEdits() const;
    void clearEditedFlags();

    // --- Encoders: they act on the current column ---

    void encoderWheel(int encoder, int ticks, bool fine);
    void openEditorForEncoder(int encoder);
    /// The id of the first enabled row on the encoder; invalid if there is none.
    QVariant propertyForEncoder(int encoder) const;
    /// Bit n for encoder n; none while locked.
    int usedEncoderMask() const;

    // --- Columns and looks ---

    int columnCount() const { return int(columns_.size()); }
    int currentColumn() const { return currentColumn_; }
    void selectColumn(int column);
    QString columnTitle(int column) const { return columnTitles_.value(column); }
    void setColumnTitle(int column, const QString& title);
    QString title() const { return list_.isEmpty() ? title_ : list_ + ' ' + title_; }
    /// The name of the list that holds the item stands before its title, and gives way to it.
    void setTitle(const QString& title, const QString& list = {}) {
        change(title_, title);
        change(list_, list);
    }
    bool isLocked() const { return locked_; }
    /// The rows of a locked form ignore touch and wheel and show no icons; its columns can still be turned.
    void setLocked(bool locked) { change(locked_, locked); }
    void setSectionHeadersVisible(bool visible) { change(sectionHeadersVisible_, visible); }
    void setTwelveHourClock(bool twelveHour) { change(twelveHourClock_, twelveHour); }
    /// How many rows stand side by side; 0 or less: one for every 300 pixels.
    void setSubColumns(int count) { change(subColumns_, count); }

    void paint(QPainter* painter, const QStyleOptionGraphicsItem* option, QWidget* widget) override;

  signals:
    /// After every step of an encoder, also one against a bound.
    void propertyEdited(QVariant id, QVariant value);
    void showNumericKeypad(QVariant id, QString label, QVariant value, PanelFieldDataFormat format);
    void showQWERTY(QVariant id, QString label, QString value, PanelFieldDataFormat format);
    /// `value` is a QDateTime, a QDate, a QTime (with frames if `smpte`), or an int for a mask of weekdays.
    void showDateTimeEditor(QVariant id, QString label, QVariant value, bool smpte);
    void wheelEncoder(int encoder, int ticks);

  protected:
    void mousePressEvent(QGraphicsSceneMouseEvent* event) override;
    void wheelEvent(QGraphicsSceneWheelEvent* event) override;

  private:
    using Column = std::vector<EditableProperty>;
    struct Cell {
        int row;  ///< in the current column
        QRectF rect;
    };
    struct Section {
        QString name;
        QRectF box;
        std::vector<Cell> cells;
        qreal rowHeight;
    };

    void forEachRow(const QVariant& id, int column, const std::function<void(EditableProperty&)>& action);
    template <class T>
    void setField(const QVariant& id, int column, T EditableProperty::*field, const T& value) {
        forEachRow(id, column, [&](EditableProperty& row) { change(row.*field, value); });
    }
    const Column& shownRows() const;
    void openEditorByValue(EditableProperty row);

    // In GraphicsItemEditFormView.cpp.
    bool hasColumnBar() const { return columnCount() > 1; }
    std::vector<Section> layOut() const;
    std::optional<Cell> cellAt(QPointF place) const;
    bool touchRow(QPointF place);
    void paintSection(QPainter* painter, const Section& section) const;
    void paintRow(QPainter* painter, const EditableProperty& row, const QRectF& cell) const;
    QRectF paintRowIcons(QPainter* painter, const EditableProperty& row, const QRectF& cell) const;
    void paintColumnBar(QPainter* painter) const;

    std::vector<Column> columns_;
    QStringList columnTitles_;
    QString title_, list_;
    int currentColumn_ = 0;
    int subColumns_ = -1;
    bool wide_;  ///< the column arrows stand at the right, not at the bottom
    bool locked_ = false;
    bool sectionHeadersVisible_ = false;
    bool twelveHourClock_ = false;
};

/*
 * Holds what painting a record has in common: it finds the record behind an index, prepares the
 * painter and hands over to the derived class's paintRecord, which needs to care only for its own
 * drawing.
 */
#pragma once

#include <QAbstractItemDelegate>

#include "tarsel_ui/models/ListModels.h"
#include "tarsel_ui/views/Painting.h"

/// Paints the rows of a list of records, smoothly and on black; any other row stays unpainted.
template <class Record>
class RecordDelegate : public QAbstractItemDelegate {
  public:
    void paint(QPainter* painter, const QStyleOptionViewItem& option, const QModelIndex& index) const final {
        const Record* const record = RecordListModel<Record>::recordAt(index);
        if (record == nullptr) return;
        // Keeps the pens, brushes and fonts of one cell from carrying over into the next.
        painter->save();
        painter->setRenderHints(QPainter::Antialiasing | QPainter::TextAntialiasing | QPainter::SmoothPixmapTransform);
        painter->fillRect(option.rect, Qt::black);
        paintRecord(painter, option.rect, *record, option.state.testFlag(QStyle::State_Selected));
        painter->restore();
    }

  protected:
    virtual void paintRecord(QPainter* painter, const QRect& rect, const Record& record, bool isSelected) const = 0;
};

#pragma once

#include "tarsel_ui/views/RecordDelegate.h"

/// A cue list as a box whose colour is its state.
class CueListDelegate : public RecordDelegate<CueListRecord> {
  public:
    QSize sizeHint(const QStyleOptionViewItem&, const QModelIndex&) const override { return {250, 40}; }

  private:
    void paintRecord(QPainter* painter, const QRect& rect, const CueListRecord& list, bool isSelected) const override;
};

/// A cue with its state, number, name and times, and a line for each further timing part.
class CueDelegate : public RecordDelegate<CueProxy> {
  public:
    QSize sizeHint(const QStyleOptionViewItem& option, const QModelIndex& index) const override;

  private:
    void paintRecord(QPainter* painter, const QRect& rect, const CueProxy& cue, bool isSelected) const override;
};

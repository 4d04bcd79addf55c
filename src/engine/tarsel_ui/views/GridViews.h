#pragma once

#include <QListView>
#include <QMenu>
#include <bitset>

#include "tarsel_ui/views/RecordDelegate.h"

/// A fixture as a stack of text bands above a picture of its beam; which of them, and so its size, is the operator's.
class FixtureGridDelegate : public RecordDelegate<FixtureProxy> {
  public:
    enum Detail {
        Number,
        Intensity,
        Position,
        Color,
        Gobo,
        Lens,
        Special,
        IntensityImage,
        PositionImage,
        ColorImage,
        LensImage,
        DetailCount,
    };

    bool shows(Detail detail) const { return shown_[detail]; }
    /// Without any other, the number stays.
    void toggle(Detail detail);
    QSize sizeHint(const QStyleOptionViewItem&, const QModelIndex&) const override;

  private:
    bool hasPicture() const { return (shown_ >> IntensityImage).any(); }
    bool isSwatch() const { return shown_ == 1 << ColorImage; }
    void paintRecord(QPainter* painter, const QRect& rect, const FixtureProxy& fixture, bool) const override;
    void paintPicture(QPainter* painter, const QRect& area, const FixtureProxy& fixture) const;

    std::bitset<DetailCount> shown_ = 1 << Number | 1 << Intensity;
};

/// An output: its number, what is patched to it, and its level in the colour of its movement.
class OutputGridDelegate : public RecordDelegate<OutputChannelProxy> {
  public:
    QSize sizeHint(const QStyleOptionViewItem&, const QModelIndex&) const override { return {60, 40}; }

  private:
    void paintRecord(QPainter* painter, const QRect& rect, const OutputChannelProxy& output, bool) const override;
};

/// Cells of one size that wrap at the view's edge. The model outlives it.
class GridView : public QListView {
  protected:
    GridView(QAbstractItemModel* model, QAbstractItemDelegate* delegate);
};

/// Its right-click menu chooses what the cells show.
class FixtureGridView : public GridView {
    Q_OBJECT

  public:
    explicit FixtureGridView(KX_UintFixtureMap* model);
    const QMenu& menu() const { return menu_; }

  protected:
    void mouseReleaseEvent(QMouseEvent* event) override;

  private:
    QMenu menu_;
};

class OutputGridView : public GridView {
  public:
    explicit OutputGridView(KX_OutputChannelMap* model) : GridView(model, new OutputGridDelegate) {}
};

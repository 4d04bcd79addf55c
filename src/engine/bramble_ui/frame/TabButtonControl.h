#pragma once

#include <QPropertyAnimation>
#include <deque>
#include <vector>

#include "bramble_ui/widgets/GraphicsItemRoundedRect.h"

/// A mode tab, with the sub-items that it offers while it is the current one.
struct TabItem {
    struct SubItem {
        QVariant id;
        QString name;
        QString picture;
        QColor color;
        bool enabled = true;
    };

    QString name;
    QString icon;
    /// With Shift or in the alternate mode, a tab that has a key shows these and a tap sends the key.
    int alternateKey = 0;
    QString alternateName{};
    QString alternateIcon{};
    std::vector<SubItem> subItems{};
    int selectedSubItem = 0;
    bool enabled = true;
    bool forcedOff = false;  ///< disabled by its owner, whatever its sub-items are
};

/// The strip of mode tabs. The current tab is wide and shows its sub-items, the others are narrow buttons. An index
/// that names no tab or sub-item changes nothing. A tap that sends a tab's alternate key leaves as buttonPress.
class TabButtonControl : public GraphicsItemRoundedRect {
    Q_OBJECT
    Q_PROPERTY(qreal expand READ expand WRITE setExpand)

  public:
    TabButtonControl(const QRectF& rect, QGraphicsItem* parent);

    /// The tab stays where it is as long as the strip lives.
    TabItem* addTab(const QString& name, const QString& icon);
    void addSubItem(int tab, const QVariant& id, const QString& name, const QString& picture, const QColor& color);
    int tabCount() const { return static_cast<int>(tabs_.size()); }
    const TabItem& tab(int index) const { return tabs_.at(index); }

    int currentIndex() const { return current_; }
    /// Emits tabChanged, also for the current or a disabled tab.
    void setCurrentIndex(int index);
    /// Emits internalItemClicked, also for a disabled sub-item of the current tab.
    void setCurrentSubItem(int index);
    void setTabEnabled(int tab, bool enabled);
    void setSubItemEnabled(int tab, int index, bool enabled);

    /// How far the current tab has opened after a tap, 0 to 1.
    qreal expand() const { return expand_; }
    void setExpand(qreal expand) { change(expand_, expand); }

    QRectF tabRect(int index) const;
    /// Of the current tab.
    QRectF subItemRect(int index) const;

    void paint(QPainter* painter, const QStyleOptionGraphicsItem* option, QWidget* widget) override;

  public slots:
    /// A tab follows its sub-items: without an enabled one it is disabled, and the strip falls back to the first tab.
    void timerInterrupt();
    void altModeEntered() { change(isAltMode_, true); }
    void altModeExited() { change(isAltMode_, false); }

  signals:
    void tabChanged(int index);
    void internalItemClicked(int tabIndex, QVariant itemId);

  protected:
    void mousePressEvent(QGraphicsSceneMouseEvent* event) override;
    /// Who taps a tab twice doesn't mean the sub-item that has come under the finger.
    void mouseDoubleClickEvent(QGraphicsSceneMouseEvent*) override {}

  private:
    bool isTab(int index) const { return index >= 0 && index < tabCount(); }
    int subItemCount(int tab) const { return isTab(tab) ? static_cast<int>(tabs_[tab].subItems.size()) : 0; }
    /// The width of a narrow tab.
    qreal unit() const;
    void tapTab(int index);
    QString shownName(const TabItem& tab) const;
    QString shownIcon(const TabItem& tab) const;
    void paintCurrentTab(QPainter* painter) const;

    std::deque<TabItem> tabs_;
    QPropertyAnimation opening_{this, "expand"};
    const qreal labelWidth_;
    qreal expand_ = 1;
    int current_ = 0;
    bool isAltMode_ = false;
    bool isShifted_ = false;  ///< as the last tick saw it
};

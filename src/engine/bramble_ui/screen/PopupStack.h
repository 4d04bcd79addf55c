#pragma once

#include <QList>

class BasePanel;
class QGraphicsItem;

/// The order of the open pop-ups, and with it their order on the screen. Beneath the top one lies a pane that keeps
/// every touch from all else. It neither shows nor hides a pop-up.
class PopupStack {
  public:
    /// The pop-ups are children of this panel.
    explicit PopupStack(BasePanel& screen);

    bool isEmpty() const { return popups_.isEmpty(); }
    bool contains(const BasePanel* popup) const { return popups_.contains(popup); }
    /// Null when none is open.
    BasePanel* top() const { return popups_.isEmpty() ? nullptr : popups_.last(); }

    void raise(BasePanel* popup);
    void remove(BasePanel* popup);

  private:
    void restack();

    QList<BasePanel*> popups_;
    QGraphicsItem* pane_;
};

#pragma once

class BasePanel;

/// Keeps the open pop-ups in a stack. The top one alone gets the touches, keys, encoders, faders and the tick; those
/// beneath it stay on screen. The host shows and hides pop-ups through setPanelVisible, and owns none of them.
class PopupHost {
  public:
    /// Activates the pop-up and puts it on top, also from further down; one that is on top already stays as it is.
    virtual void showPopup(BasePanel* popup) = 0;
    /// Hides that pop-up wherever it stands; nothing happens when it is not open. What it uncovers is activated again.
    virtual void closePopup(BasePanel* popup) = 0;
    virtual bool isPopupOpen(const BasePanel* popup) const = 0;

  protected:
    ~PopupHost() = default;
};

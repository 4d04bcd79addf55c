#pragma once

#include <QTimer>
#include <vector>

#include "bramble_ui/frame/HintsFile.h"

/// What a top-level panel inherits beside BasePanel: it knows which controls are on screen, and so which hint pictures
/// explain what the operator sees. The list of hints follows the controls once they have been still for 100 ms; while
/// a hint shows, the control that came last brings its own to the front.
class RootPanel {
  public:
    RootPanel();
    virtual ~RootPanel() = default;

    void registerControl(int controlId, int controlMode);
    void unregisterControl(int controlId);
    void setControlMode(int controlId, int controlMode);

    /// The first hint, then each next one in a circle; after hideHints, the same one again.
    void showNextHint();
    void hideHints();
    bool areHintsShowing() const { return isShowing_; }
    /// Loads the hints of that screen of the hints file; without a readable file those loaded before stay.
    void setHintRootId(int rootId);

  protected:
    virtual void hideHintOverlay() = 0;
    virtual void showHintOverlay(const QString& imagePath) = 0;

  private:
    struct Control {
        int id = 0;
        int mode = 0;
        bool operator==(const Control&) const = default;
    };

    void rebuildHintList();

    std::vector<Hint> table_;
    std::vector<Control> controls_;
    std::vector<Hint> hints_;  ///< those that apply now, in their order
    Control lastControl_;
    QTimer rebuildTimer_;
    int hintIndex_ = -1;
    bool isShowing_ = false;
};

#pragma once

#include "bramble_ui/frame/BasePanel.h"

// What the panels of the Record tab have in common.

/// Record and Release blink while a panel waits for one of them, as its OK and Cancel.
void lightRecordKeys(bool isWaiting);

/// The screen of memories that the panel for memories stands on. The other panels show it on the bump keys.
struct RecordedMemoryKeys {
    int page = 0;
    int offset = 0;

    /// Also lights the Go keys.
    void light() const;
};

/// Covers a panel to ask what is to become of the item that is in the way. Its buttons go to the panel's buttonDown.
/// Hidden at first.
class ExistsDialog : public GraphicsItemRoundedRect {
    Q_OBJECT

  public:
    ExistsDialog(BasePanel* panel, const QString& question);
    /// With the choices "update" and "replace".
    static ExistsDialog* forItem(BasePanel* panel);

    /// The place is counted from the dialog's middle.
    void addChoice(const QRectF& place, const QString& text, const char* value, const QString& cornerIcon = {});
    bool isOpen() const { return isVisibleTo(panel_); }

  private:
    BasePanel* panel_;
};

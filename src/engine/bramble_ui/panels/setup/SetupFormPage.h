#pragma once

#include "bramble_ui/prompts/BaseSettingsPanel.h"

/// A set-up page whose form takes its whole width: Apply and Cancel stand beside it, in the right column of the set-up
/// screen. Typed numbers are kept within their row's range.
class SetupFormPage : public BaseSettingsPanel {
    Q_OBJECT

  public:
    using BaseSettingsPanel::BaseSettingsPanel;

    void build() override;

  protected:
    /// With Apply and Cancel.
    void setFormVisible(bool isVisible);
    /// The n-th of a row of buttons in the footer.
    GraphicsItemIconButton* addFooterButton(int place, const struct IconButtonRow& row);
    int number(int row) const { return form()->propertyValue(row).toInt(); }
    /// The row shows these texts for the numbers from 0 on.
    void setOptions(int row, const QStringList& options);
};

QStringList memoryPageNames();

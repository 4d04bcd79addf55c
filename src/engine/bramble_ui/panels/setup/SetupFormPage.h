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
    /// No Cancel, and Apply in its place above Exit; the name is for the log.
    void offerApplyAlone(const QString& name);
    /// Below the rows so far; without a section it gets one of its own.
    void addRow(int column, EditableProperty row);
    void addChoice(int column, int row, const QString& section, const QString& label, int encoder,
                   const QStringList& options);
    /// The n-th of a row of buttons in the footer.
    GraphicsItemIconButton* addFooterButton(int place, const struct IconButtonRow& row);
    int number(int row) const { return form()->propertyValue(row).toInt(); }
    /// The row shows these texts for the numbers from 0 on.
    void setOptions(int row, const QStringList& options);
    /// Shows the text of a memory page or playlist, or that it has gone.
    void showPlace(int row, int place);
};

QStringList memoryPageNames();

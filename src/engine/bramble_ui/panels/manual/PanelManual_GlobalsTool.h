#pragma once

#include "bramble_ui/facade/PaletteApi.h"
#include "bramble_ui/prompts/BaseSettingsPanel.h"

/// The name, the gel and the room of the selected lights. The form shows those of the first; Apply gives all of them
/// what the operator changed, and nothing else. Changes that wait outlive a change of the selection.
class PanelManual_GlobalsTool : public BaseSettingsPanel {
    Q_OBJECT

  public:
    PanelManual_GlobalsTool(BasePanel* rootPanel, const QRectF& rect, QGraphicsItem* parentItem);

    void build() override;
    void activate(QVariant context) override;

  protected:
    void applyButton() override;
    void cancelButton() override;
    void editFormPropertyEdited(const QVariant&, const QVariant&) override { refreshGelRow(); }

  private:
    void addProperties();
    void showSelection();
    void showGel(Handle gel);
    void refreshGelRow();
    bool isGelEdited() const;
    /// Of the maker that the form shows.
    QList<PaletteEntry> gels() const;

    QList<QList<PaletteEntry>> gelLibraries_;
};

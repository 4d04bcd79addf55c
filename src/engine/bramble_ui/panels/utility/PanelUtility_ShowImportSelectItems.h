#pragma once

#include "bramble_ui/facade/ImportApi.h"
#include "bramble_ui/frame/BasePanel.h"

class GraphicsButton;

/// Shows what another show file holds, as groups and their items, and takes the marked ones into the open show. Its
/// root is the set-up screen, whose right column it borrows while it is shown. Its owner shows it and hands it the
/// encoders; it hides itself.
class PanelUtility_ShowImportSelectItems : public BasePanel {
    Q_OBJECT

  public:
    using BasePanel::BasePanel;

    void build() override;
    /// The next activation reads it; later ones keep the operator's marks.
    void setSourceFile(const QString& path);
    void activate(QVariant context) override;
    void buttonDown(QVariant value) override;
    void encoderTick(QVariant /*encoder*/, int ticks) override { moveCurrent(ticks); }

  protected:
    QVariant itemChange(GraphicsItemChange change, const QVariant& value) override;

  private:
    struct ImportListItem : ImportApi::Entry {
        bool hasChildren = false;
        bool expanded = false;
        bool selected = false;
        bool visible = false;
    };

    void loadItems();
    void moveCurrent(int steps);
    /// Sets a flag in the items of the current row.
    void markChildren(bool ImportListItem::*flag, bool value);
    bool isAllSelected() const { return std::ranges::all_of(items_, &ImportListItem::selected); }
    std::vector<int> visibleRows() const;
    void importSelected();
    void updateListText();
    void updateButtons();

    QString sourceFile_ = "/";
    bool isLoaded_ = false;
    std::vector<ImportListItem> items_;
    int current_ = 0;
    QGraphicsTextItem* text_ = nullptr;
    GraphicsButton *expand_ = nullptr, *all_ = nullptr, *select_ = nullptr;
};

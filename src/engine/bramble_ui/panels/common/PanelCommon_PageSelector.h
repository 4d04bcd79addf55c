#pragma once

#include "bramble_ui/frame/BaseGridPanel.h"
#include "bramble_ui/frame/PanelInterfaces.h"

class GraphicsItemEditForm;
class GraphicsItemIconButton;

/// The grid in which a memory page or a playlist is chosen; in edit mode they are renamed, set up and deleted there. It
/// covers the panel that owns it, which decides what a choice means. Items are named by their StripCode; the one behind
/// the last asks for a new item.
class PanelCommon_PageSelector : public BaseGridPanel, public PageablePanel, public EditablePanel {
    Q_OBJECT

  public:
    /// The two kinds of playlists are alike here; they tell the owner what it asked for.
    enum Mode : int { memoryPages, leftPlaylists, rightPlaylists };

    /// Built, and closed.
    PanelCommon_PageSelector(BasePanel* owner, const QRectF& rect, QGraphicsItem* parentItem, int mode);

    int mode() const { return mode_; }
    void buildPropertyForm(int mode);
    bool isOpen() const { return isVisibleTo(parentItem()); }
    void setOpen(bool open);
    void toggle() { setOpen(!isOpen()); }
    void setEditMode(bool on);
    void refreshItems();

    void activate(QVariant context) override;
    void buttonDown(QVariant value) override;
    void encoderTick(QVariant encoder, int ticks) override;
    void timerInterrupt() override;

    void pageForward(int pages) override { showPage(page_ + pages); }
    void pageBack(int pages) override { showPage(page_ - pages); }
    bool canPageForward() const override { return page_ < lastPage(); }
    bool canPageBack() const override { return page_ > 0; }

    QColor editKeyColor() const override;
    quint32 editKeyBlinkPattern() const override;

  signals:
    void itemSelect(QVariant id);
    void itemDelete(QVariant id);
    /// The operator has closed it without a choice.
    void doneOrCancel();

  private:
    int firstId() const;
    int itemCount() const;
    int lastPage() const { return itemCount() / static_cast<int>(cells_.size()); }
    void showPage(int page);

    void itemSelected(const QVariant& id);
    void itemEdited(const QVariant& id);
    void itemDeleted(const QVariant& id);
    bool isFormShown() const;
    void showForm(bool shown);
    void applyPlaylistForm();

    QList<GraphicsItemIconButton*> cells_;
    GraphicsItemEditForm* editForm_;
    GraphicsItemIconButton *addButton_, *copyButton_, *cancelButton_;
    int mode_ = leftPlaylists;
    int page_ = 0;
    int selectedIndex_ = -1;
    bool editMode_ = false;
};

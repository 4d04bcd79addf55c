#pragma once

#include "bramble_ui/frame/BaseSplitPanel.h"
#include "bramble_ui/frame/PanelInterfaces.h"
#include "bramble_ui/prompts/FormRows.h"
#include "core/Handle.h"

class ActionRows;
class FieldEditor;
class GraphicsItemList;
struct TimeEventRow;

/// The show's time events, each with what becomes of it today, and beside them the form of the selected one. Nothing
/// that is edited there reaches the event before Done; deleting and moving rows acts at once.
class PanelPlayback_TimeEvents : public BaseSplitPanel, public EditablePanel {
    Q_OBJECT

  public:
    enum Row : int { name, type, time, days, firstAction };

    PanelPlayback_TimeEvents(BasePanel* rootPanel, const QRectF& rect, QGraphicsItem* parentItem);

    void build() override;
    void activate(QVariant context) override;
    void buttonDown(QVariant value) override;
    void encoderTick(QVariant encoder, int ticks) override;
    void timerInterrupt() override;

    QColor editKeyColor() const override;
    quint32 editKeyBlinkPattern() const override;

  private:
    void buildForm();
    ActionRows actionRows() const;
    static QString statusText(const TimeEventRow& event);
    void refreshList();
    void followShown(const QList<TimeEventRow>& events);
    void choose(int index);
    void select(int index);
    void itemsDeleted(const QList<int>& indexes);
    void itemMoved(int from, int to);

    void setEditMode(bool on);
    void loadForm();
    void followType();
    void applyForm();
    void applyEdits();

    GraphicsItemList* list_ = nullptr;
    GraphicsItemEditForm* form_ = nullptr;
    FieldEditor* editor_ = nullptr;
    DoneAndCancel buttons_;
    int selected_ = 0;
    Handle shown_;  ///< the event in the form; others may come and go before it
    bool editMode_ = false;
};

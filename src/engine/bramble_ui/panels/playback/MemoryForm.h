#pragma once

#include <QObject>

#include "bramble_ui/panels/common/MemoryRows.h"

class ActionRows;
class FieldEditor;
class GraphicsItemEditForm;

/// Fills the memory editor's form from a memory, and writes it back: its properties in the first column, and each of
/// its actions in a further one. Edits of the properties outlast a new filling; the actions' columns are made anew.
class MemoryForm : public QObject {
    Q_OBJECT

  public:
    /// Beside those of MemoryRows.
    enum Row : int { priority = MemoryRows::bumpOff + 1, bumpOffDelay = MemoryRows::radioGroup + 1 };
    /// Counted from firstRowOf an action, behind those of ActionRows.
    enum ActionRow : int { triggerValue = 4, trigger };
    static constexpr int rowsPerAction = 16;
    static constexpr int firstRowOf(int action) { return 0x200 + rowsPerAction * action; }

    /// Adds the rows, and belongs to the form from then on.
    MemoryForm(GraphicsItemEditForm& form, FieldEditor& editor);

    /// False, and an empty form, where no memory is recorded.
    bool show(int page, int memory);
    /// The same, but for the actions: cheap enough to follow what others change.
    bool showProperties(int page, int memory);
    void apply(int page, int memory) const;
    // These two change the memory at once. What was edited in its other actions goes on waiting for apply.
    void addAction(int page, int memory);
    void deleteShownAction(int page, int memory);

  private:
    ActionRows actionRows(int action) const;
    void showKeepingActions(int page, int memory, int gone);
    void showActions(int page, int memory, int count);
    void addActionColumn(int action);
    void propertyEdited(const QVariant& id);

    GraphicsItemEditForm& form_;
    int actionCount_ = 0;
};

#pragma once

#include <QObject>

#include "bramble_ui/panels/common/CueRows.h"

class ActionRows;
class FieldEditor;

/// Fills the cue editor's form from the selected cues of a playlist, and writes what the operator has changed to every
/// one of them. The form shows the first, and marks the rows in which the others differ. An edit outlasts a new
/// filling.
class CueForm : public QObject {
    Q_OBJECT

  public:
    /// Behind those of CueRows.
    enum Row : int { firstAction = CueRows::link + 1, timecode = 19 };

    /// Adds the rows, and belongs to the form from then on.
    CueForm(GraphicsItemEditForm& form, FieldEditor& editor);

    void show(int playlist, const QList<int>& entries);
    void apply(int playlist, const QList<int>& entries) const;
    /// What the log calls a row; empty for one that it doesn't know.
    static QString logKey(int row);

  private:
    ActionRows actionRows() const;
    void markDifferences(int playlist, const QList<int>& entries);
    void applyTimecode(int playlist, const QList<int>& entries) const;

    GraphicsItemEditForm& form_;
};

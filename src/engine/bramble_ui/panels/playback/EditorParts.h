#pragma once

#include <QRectF>
#include <QString>
#include <array>

class BasePanel;
class GraphicsItemEditForm;
class GraphicsItemIconButton;
class QGraphicsItem;

// What the editors of cues, memories and time events have in common.

/// The Done button, and Cancel above it; hidden at first. Their panel's buttonDown gets the two values.
class DoneAndCancel {
  public:
    static constexpr const char* done = "done";
    static constexpr const char* cancel = "cancel";

    /// The log knows them as the name followed by "Done" and "Cancel".
    void build(BasePanel* panel, QGraphicsItem* region, QPointF donePlace, const QString& name);
    void setVisible(bool visible);

  private:
    std::array<GraphicsItemIconButton*, 2> buttons_{};
};

/// Shows or hides a button, and lets it come up if it went away under the finger.
void showButton(GraphicsItemIconButton* button, bool visible);

/// In the colour of the Play tab, and locked.
GraphicsItemEditForm* makeEditorForm(const QRectF& rect, QGraphicsItem* parent);

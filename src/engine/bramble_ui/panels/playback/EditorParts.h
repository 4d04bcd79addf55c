#pragma once

class GraphicsItemEditForm;
class QGraphicsItem;
class QRectF;

/// The form of an editor of cues, memories or time events: in the colour of the Play tab, and locked.
GraphicsItemEditForm* makeEditorForm(const QRectF& rect, QGraphicsItem* parent);

#pragma once

class BasePanel;
class QGraphicsTextItem;
class QString;

// What the panels that let the operator choose from a list of texts are put together from.

/// The rich text that fills the main region.
QGraphicsTextItem* addListText(BasePanel* panel);
/// A text that is too long for one line of it, beside another one, loses its middle.
QString elidedForList(const QGraphicsTextItem* list, const QString& text, const QString& besides);
/// A footer whose buttons send "cancel" and "ok" to the panel; in the editions without wheels also "up" and "down".
void addChoiceFooter(BasePanel* panel);

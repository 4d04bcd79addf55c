#pragma once

class BasePanel;
class QGraphicsTextItem;

// What the panels that let the operator choose from a list of texts are put together from.

/// The rich text that fills the main region.
QGraphicsTextItem* addListText(BasePanel* panel);
/// A footer whose buttons send "cancel" and "ok" to the panel; in the editions without wheels also "up" and "down".
void addChoiceFooter(BasePanel* panel);

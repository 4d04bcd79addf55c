#pragma once

#include "bramble_ui/widgets/GraphicsItemColorControl.h"

/// The colours of so many fixtures in a row, when the picker's colour is spread over them by an amount from 0 to 1.
/// A rainbow is centred on that colour; in the other modes the middle fixture has it, and both ends are furthest off.
QList<QColor> spreadColor(const QColor& color, GraphicsItemColorControl::Mode mode, qreal amount, int count);

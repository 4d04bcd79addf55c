/*
 * Small drawing helpers shared by the delegates: the font, a round pen, coloured text and greys.
 */
#pragma once

#include <QPainter>

/// The bold letters of the lists and grids.
inline QFont cellFont(int points) { return QFont("Helvetica", points, QFont::Bold); }

inline QPen roundPen(const QColor& colour, qreal width = 3) {
    return {colour, width, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin};
}

inline void drawText(QPainter* painter, const QRect& rect, int alignment, const QColor& colour, int points,
                     const QString& text) {
    // Pen and font stay set afterwards; callers measure with fontMetrics() in the font left here.
    painter->setPen(colour);
    painter->setFont(cellFont(points));
    painter->drawText(rect, alignment, text);
}

constexpr QColor grey(int level) { return {level, level, level}; }

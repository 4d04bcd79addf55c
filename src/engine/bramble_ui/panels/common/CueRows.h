#pragma once

#include <QCoreApplication>

#include "bramble_ui/widgets/PanelFieldDataFormat.h"

class GraphicsItemEditForm;

/// The rows of a form for a cue's name, times, follow and link, in four columns.
class CueRows {
    Q_DECLARE_TR_FUNCTIONS(CueRows)

  public:
    enum Id : int {
        name = 1,
        fade,
        delay,
        downFade,
        downDelay,
        positionFade,
        positionDelay,
        colorFade,
        colorDelay,
        shapeFade,
        shapeDelay,
        followTime,
        followMode,
        link,
    };

    /// The format is that of the fades that need not be set.
    static void add(GraphicsItemEditForm& form, PanelFieldDataFormat optionalFade = PanelFieldDataFormat::Seconds);

    // Rows that the operator has changed keep their values in these two.

    static void showCue(GraphicsItemEditForm& form, int playlist, int entry);
    static void showNewCue(GraphicsItemEditForm& form, int playlist, const QString& cueName);

    /// Writes every row. A delay without a fade of its own gets the cue's fade.
    static void store(const GraphicsItemEditForm& form, int playlist, int entry);
};

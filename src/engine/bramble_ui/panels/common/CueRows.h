#pragma once

#include <QCoreApplication>
#include <QMap>
#include <QVariant>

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

    /// By row. With an entry that the playlist lacks, all stands as in a new cue.
    static QMap<int, QVariant> valuesOf(int playlist, int entry);

    // Rows that the operator has changed keep their values in these two.

    static void showCue(GraphicsItemEditForm& form, int playlist, int entry);
    static void showNewCue(GraphicsItemEditForm& form, int playlist, const QString& cueName);

    enum class Scope {
        allRows,
        editsToShownCue,
        editsToOtherCue,  ///< whose times the form doesn't show: it gets no fade unless that or its delay was edited
    };
    /// A delay without a fade of its own gets the cue's fade.
    static void store(const GraphicsItemEditForm& form, int playlist, int entry, Scope scope = Scope::allRows);
};

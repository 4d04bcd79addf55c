#pragma once

#include <QColor>
#include <QList>
#include <QString>

#include "bramble_ui/facade/FacadeCore.h"
#include "core/Handle.h"

struct PaletteEntry {
    Handle look{};  ///< empty for a slot that holds nothing
    QString name{};
    QColor color{};  ///< its own; invalid where the family's stands for it

    bool operator==(const PaletteEntry&) const = default;
};

/// A library of palettes: the operator's own with a place for every slot, or the gels of a maker.
struct PalettePage {
    QString name{};
    bool isUsers = false;
    QList<PaletteEntry> entries{};
};

/// An item that changed values came from, and can go back to.
struct UpdateTargetEntry {
    enum Kind : int {
        currentCue = 0x10000,
        libraryInCurrentCue = 0x20000,
        cueLastChanged = 0x40000,
        libraryInCueLastChanged = 0x80000,
        memoryAtFull = 0x100000,
    };

    Handle handle{};
    int kind = 0;
    QString label{};
};

/// The palettes of the families, where those of the intensity are the groups, and the Update key. Recording is for the
/// operator's own page, which is the first library of each family.
class PaletteApi {
  public:
    /// The colours have thousands of entries: read them when they are shown, not with every refresh.
    static QList<PalettePage> paletteLibraries(int family);
    /// Only the operator's own: whole blocks of 40 slots, and a free one behind the last palette.
    static PalettePage userPalettes(int family);
    static bool isPaletteRecorded(int family, int slot);

    /// Gives the selected fixtures values that follow the palette; a group selects its fixtures.
    static void applyPalette(int family, int library, int palette);

    // False when nothing was stored; the operator learns why.

    /// What the programmer holds of the family, or else what the selected fixtures show; for a group the selection.
    static bool recordPalette(int family, int slot, const QString& name);
    /// Merges that into a palette that is there; without a name it keeps its own.
    static bool updatePalette(int family, int slot, const QString& name);
    static void deletePalette(int family, int slot);

    /// Ordered by their kinds.
    static QList<UpdateTargetEntry> updateSources(int playlist);
    /// Puts each changed value back where it came from, if that is among the targets, and else into the current cue.
    static bool applyUpdate(const QList<UpdateTargetEntry>& targets);
};

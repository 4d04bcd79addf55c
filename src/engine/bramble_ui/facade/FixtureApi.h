#pragma once

#include <QColor>
#include <QList>
#include <QPoint>
#include <optional>

#include "bramble_ui/facade/DisplayValues.h"
#include "bramble_ui/facade/FacadeCore.h"
#include "core/Handle.h"

namespace FixtureFilter {
enum { none, selected, inUse, notInUse, leftPlayback, rightPlayback, memory, count };
}

/// The patched fixtures as the screen shows them. A fixture is named by its place among them. Values are those of the
/// buffer that the operator works in: the stage's, or the session's own while the programmer is blind, and
/// that over the stage's while it is pinned.
class FixtureApi {
  public:
    static int fixtureCount();
    /// Some fixture is lit on stage, whatever lights it, or has something that was set by hand.
    static bool isAnyUp();
    /// What the command line calls it; 0 for none.
    static int fixtureNumber(int fixture);
    static Handle fixtureTypeHandle(int fixture);
    static QString fixtureTypeName(Handle type);
    /// The outputs, from 1, at which its parts begin.
    static QList<int> fixtureAddressList(int fixture);

    // --- Values ---

    /// Of these fixtures, read at once; those that don't exist are left out.
    static QList<FixtureCellData> fixtureCells(const QList<int>& fixtures);
    /// In percent: where it is, and where it is going.
    static double fixtureIntensity(int fixture);
    static double fixtureTargetIntensity(int fixture);
    /// As its cell shows it; invalid for a light without one.
    static QColor fixtureColor(int fixture) { return fixtureCells({fixture}).value(0).color; }
    /// The colour that it is going to mix; white when it can't.
    static QColor fixtureRgbColor(int fixture);
    /// Pan and tilt in degrees.
    static std::optional<QPoint> fixturePosition(int fixture);

    // --- Which fixtures the grid shows ---

    static int fixtureFilterIndex();
    static QString fixtureFilterName(int filter);
    /// The handle of the room that the grid keeps to; empty for the whole venue.
    static Handle fixtureFenceRoom();
    /// Another room ends the selection, whose fixtures would be out of sight.
    static void setFixtureFilter(Handle room, int filter);
    /// Those that pass the filter now.
    static QList<int> filteredFixtures();
};

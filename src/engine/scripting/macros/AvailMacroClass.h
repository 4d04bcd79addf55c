#pragma once

#include <optional>

#include "records/MacroKind.h"
#include "records/StoredMacroClass.h"

/// The catalogue of the kinds of macro steps: one table, of which each edition has its rows. A step of a kind that the
/// edition lacks stays in its show, does nothing and has no text.
class AvailMacroClass {
  public:
    /// From any thread.
    static std::optional<AvailMacroItemClass> FindItem(MacroKind kind);

    // Under the engine lock, while a show is open.

    /// Does nothing, and says nothing, where the arguments don't fit or name no object.
    static void Execute(const StoredMacroClass::Step& step);
    static QString Describe(const StoredMacroClass::Step& step);
};

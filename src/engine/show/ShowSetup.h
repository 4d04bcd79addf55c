#pragma once

#include <QString>
#include <vector>

#include "core/OfShow.h"

struct ConsoleSettings;

/// Told when a show opens and closes, for the parts of the engine that stand on the show. Called with the engine lock
/// held, in the order in which the listeners joined.
class ShowListener {
  public:
    virtual ~ShowListener() = default;
    /// The show is complete; the tick doesn't run it yet.
    virtual void PrepareShow() {}
    /// The show runs from now on; its auto-run lists start after this.
    virtual void ShowStarted() {}
    /// The show still stands, and will be deleted.
    virtual void ShowEnds() {}
    /// The show and its objects are gone.
    virtual void ShowEnded() {}
};
inline std::vector<ShowListener*> showListeners;

/// Set when a copy of the show could not be written to its second folder.
inline OfShow<bool> mirrorDisabled;

/// Draws from the show's objects what files don't keep of how they belong together.
void ConnectShowObjects();

/// Brings the engine into line with a show that was just made or read, and lets the tick run it. The library is what
/// FindFixtureLibrary gives for the show; the path is empty for a new one.
void engineInitSettings(const QByteArray& library, const QString& path, const ConsoleSettings& console);

/// Takes everything down that belongs to the open show, and the show.
void ClearShowData();

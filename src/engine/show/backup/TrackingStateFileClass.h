#pragma once

#include <QString>

#include "core/EngineClock.h"
#include "show/ShowSetup.h"

/// The file "<show>.state" beside the open show, which holds how the playback stood a second ago at most. A show that
/// closes in good order takes it away. When the program starts with a show that has one, that comes back to the state.
///
/// The file is always whole, and written beside the tick. Guarded by the engine lock.
class TrackingStateFileClass : public ShowListener {
  public:
    /// Called by every tick.
    void Update();
    /// The show was saved: the next tick writes the file anew, for it bears the time of the save.
    void UpdateSoon() { nextUpdate_ = EngineTime::min(); }
    /// A crash of that show is long past: it opens dark.
    static void Forget(const QString& showPath);

  private:
    void PrepareShow() override;
    void ShowEnds() override { Close(); }

    /// False when there is no such file, or one that is torn or of another show.
    static bool LoadSavedState(const QString& showPath);
    void Close();

    QString showPath_;  ///< empty while there is no file
    QByteArray lastText_;
    EngineTime nextUpdate_ = EngineTime::min();
};

inline TrackingStateFileClass trackingStateFile;

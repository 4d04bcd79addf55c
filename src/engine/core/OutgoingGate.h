#pragma once

#include <QScopedValueRollback>
#include <atomic>

#include "core/EngineState.h"

/// How machines tell each other of cues.
enum class CueLink { None, ShowControl, CueSync };

/// The one gate for all by which the console acts on the machines around it, light excepted: MIDI and show control, cue
/// sync, slides, serial lines, outputs of I/O modules, lamps of wall stations, and the macros and follows that set such
/// things off. Whoever adds another way out sends it through here.
///
/// It is shut while the console follows another one as its stand-by. That one does it all, and what its macros did to
/// the playback comes with its next state. So it is while a console takes up the playback where it stood before a
/// restart: the machines around it have done their part, and a presentation would turn one slide too many.
class OutgoingGate {
  public:
    bool IsOpen() const { return !backupFollowerFlag && !isRestoring_; }
    /// From every thread.
    template <class Act>
    void Pass(const Act& act) const {
        if (IsOpen()) act();
    }

    // Under the engine lock:

    /// Brings back what the playback did, without telling anybody.
    template <class Act>
    void Restore(const Act& act) {
        isRestoring_ = true;
        act();
        isRestoring_ = false;
    }

    /// Over which link another machine asked for what happens just now.
    CueLink obeyed() const { return obeyed_; }
    /// Carries out what it asked for.
    template <class Act>
    void Obey(CueLink link, const Act& act) {
        const QScopedValueRollback obeying(obeyed_, link);
        act();
    }
    /// Tells others of a cue, unless they began it: two consoles that are linked both ways would answer each other for
    /// ever. A cue that came by show control still leads the lists that follow by cue sync.
    template <class Act>
    void Announce(CueLink link, const Act& act) const {
        if (IsOpen() && obeyed_ != CueLink::CueSync && obeyed_ != link) act();
    }

  private:
    std::atomic<bool> isRestoring_ = false;
    CueLink obeyed_ = CueLink::None;
};
inline OutgoingGate outgoingGate;

#pragma once

#include <vector>

#include "playback/Recording.h"
#include "playback/recording/Recording.h"

/// The items that changed values came from, in the order in which they were found. The operator chooses among them.
class UpdateSources {
  public:
    struct Source {
        Handle item;
        std::uint32_t roles = 0;
    };
    void Add(Handle item, std::uint32_t role);
    bool Has(Handle item, std::uint32_t role) const;
    const std::vector<Source>& all() const { return sources_; }

  private:
    std::vector<Source> sources_;
};

/// The cue itself comes first.
UpdateSources CollectUpdateSources(const SessionState& session, CueClass& cue);
/// The same on stage, where the cue may be missing.
UpdateSources CollectUpdateSources(const SessionState& session, CueClass* cue);

/// Puts what the programmer changed back where it came from, as far as the sources allow, and else into the cue.
void UpdateFromProgrammer(const SessionState& session, const UpdateSources& sources, CueClass& cue,
                          const RecordOptions& options);
/// The command line's update of a cue in its list: only the sources of these roles take values, and the stage shows the
/// result. The session can undo what happened to the cue.
void RecordIntoCue(const SessionState& session, CueClass& cue, std::uint32_t roles, const RecordOptions& options);
/// An update as the touch screen does it: all that was changed on stage, which then leaves the programmer. The cue may
/// be missing.
void UpdateFromScreen(const UpdateSources& sources, CueClass* cue, std::uint32_t families);

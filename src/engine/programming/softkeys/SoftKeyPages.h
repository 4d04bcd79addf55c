#pragma once

#include <span>
#include <vector>

#include "programming/softkeys/SoftKeysClass.h"

/// A page in the making.
struct SoftKeyDraft {
    const SoftKeysClass& softKeys;
    SessionClass& session;
    const CmdLineClass& line;
    SoftKeyPage lower;  ///< the page in the lower row; one of the upper row may wish for another
    std::vector<SoftKeyPair> keys;

    /// Pages grow as they need.
    void Set(SoftKeyPlace place, SoftKey key);
    void Set(std::span<const SoftKeyRow> rows);
    void Append(SoftKey key) { Set(static_cast<int>(keys.size()), std::move(key)); }
};

SoftKeyPage ChooseUpperPage(const CmdLineClass& line);
SoftKeyPage GetCompanionPage(SoftKeyPage page);
void MakePage(SoftKeyPage page, SoftKeyDraft& draft);

/// Types a key and completes the command.
Key TypeThenEnter(const SoftKeyPress& press);
/// A profile is sought for the fade of a cue.
bool IsFadeProfileOpen(const CmdLineClass& line);

// --- The pages that depend on the session or the show. ---

// Programming, in ProgrammingPages.cpp
void MakeMain(SoftKeyDraft& page);
void MakeAttributes(SoftKeyDraft& page);
void MakeSelectedFixtures(SoftKeyDraft& page);
void MakeEffectEncoders(SoftKeyDraft& page);
void MakeEffectPresets(SoftKeyDraft& page);
void MakeCueParts(SoftKeyDraft& page);
void MakeTools(SoftKeyDraft& page);
void MakeReports(SoftKeyDraft& page);

// Cues and looks, in RecordingPages.cpp
void MakeCue(SoftKeyDraft& page);
void MakePalettePages(SoftKeyDraft& page);
void MakeLook(SoftKeyDraft& page);
void MakeRecord(SoftKeyDraft& page);
void MakeUpdate(SoftKeyDraft& page);
void MakeGoto(SoftKeyDraft& page);
void MakeLoad(SoftKeyDraft& page);
void MakeDelete(SoftKeyDraft& page);
void MakeTimes(SoftKeyDraft& page);
void MakeCueLists(SoftKeyDraft& page);
void MakeLookPages(SoftKeyDraft& page);
void MakeSubPages(SoftKeyDraft& page);
void MakePalettes(SoftKeyDraft& page);

// The patch, in PatchPages.cpp
void MakeRouting(SoftKeyDraft& page);
void MakePatchByFixture(SoftKeyDraft& page);
void MakeOutput(SoftKeyDraft& page);
void MakeManufacturers(SoftKeyDraft& page);
void MakeFixtureTypes(SoftKeyDraft& page);
void MakeFixtureChannels(SoftKeyDraft& page);
void MakeOutputGroups(SoftKeyDraft& page);
void MakeAttributeOffsets(SoftKeyDraft& page);
void MakeAttributeInverts(SoftKeyDraft& page);
void MakeAttributeProfiles(SoftKeyDraft& page);
void MakeProfiles(SoftKeyDraft& page);
void MakeDimmerProfiles(SoftKeyDraft& page);
void MakePark(SoftKeyDraft& page);

#pragma once

#include "programming/keys/KeyCode.h"
#include "tarsel_ui/models/Records.h"

struct DataLogSettings;

/// All that the widget windows read of the engine and do to it. Each call holds the engine lock once, for a copy or
/// one action; without a running show the reads are empty and the actions do nothing. While the touch screen is locked,
/// its station alone plays the show: keys and lists do nothing from here.
namespace EngineConnection {

std::vector<CueListRecord> readCueLists();
/// In playing order.
std::vector<CueProxy> readCues(Handle cueList);
/// As the console's session sees them, on stage or blind.
std::vector<FixtureProxy> readFixtureGrid();
/// Brings the levels up to date; the patch only when its stamp is another one.
void readOutputChannels(std::vector<OutputChannelProxy>& outputs, std::optional<int>& patchStampSeen);
/// What is edited blind stands before it, as on the touch screen.
QString readCommandLine();
bool isConsoleLocked();
/// Whether a control panel is there.
bool isHardwareOnline();

struct FadeCounts {
    int all = 0, active = 0;
};
FadeCounts readFadeCounts();

/// As that key on the console itself.
void sendKey(Key key, bool isDown);
void cueListGo(Handle cueList);
void cueListStop(Handle cueList);
void cueListRelease(Handle cueList);

void armDataLog(const DataLogSettings& settings);
void stopDataLog();

}  // namespace EngineConnection

/*
 * Joins the layers at run time: lower ones call through global hooks, and the constructor here
 * fills these with functions and objects of higher ones. Each Connect also records how to put the
 * former value back, and the destructor does so. The connections thus last exactly as long as the
 * LayerConnections object.
 */
#include "Connections.h"

#include <ranges>
#include <utility>

#include "EngineTick.h"
#include "core/LongWork.h"
#include "effects/EffectLinks.h"
#include "library/LibraryAttribute.h"
#include "lua/ApiPeers.h"
#include "lua/LuaSessionClass.h"
#include "outputs/StreamingDevicesClass.h"
#include "playback/PlaybackItems.h"
#include "playback/RunItemWithAttributesClass.h"
#include "playback/cues/CueEffects.h"
#include "programming/EngineSocketClass.h"
#include "programming/SessionClass.h"
#include "programming/SessionFollowsShow.h"
#include "scripting/ScriptsFollowShow.h"
#include "scripting/functions/ScriptSources.h"
#include "scripting/macros/StoredMacroRunner.h"
#include "show/ShowSetup.h"
#include "show/backup/TrackingStateFileClass.h"
#include "show/backup/XferRequests.h"
#include "surfaces/hardware/HardwareLines.h"
#include "surfaces/panel/HardwareLinkClass.h"
#include "surfaces/stations/SystemStateProtocolClass.h"
#include "triggers/QzmLinkClass.h"
#include "triggers/TriggersTick.h"
#include "triggers/VariableClass.h"
#include "triggers/midi/MidiOutput.h"
#include "triggers/midi/ShowControl.h"
#include "triggers/timecode/TimecodeTriggerTableClass.h"
#include "values/EffectRunner.h"
#include "values/FixtureClass.h"

namespace {
// Passes show events on to the free functions of the triggers. The one instance is static, so its
// address stays valid in showListeners.
class TriggersFollowShow : public ShowListener {
    void PrepareShow() override { PrepareTriggers(); }
    void ShowEnded() override { ForgetTriggers(); }
} triggersFollowShow;
}  // namespace

// The exchange runs while the lambda is being made, so the hook changes at once and the lambda
// keeps the old value. Hooks are held by reference and must outlive this object. type_identity_t
// takes the type from the hook alone, so that lambdas, function names and braced lists convert to
// it.
template <class Hook>
void LayerConnections::Connect(Hook& hook, std::type_identity_t<Hook> answer) {
    undo_.push_back([&hook, before = std::exchange(hook, std::move(answer))] { hook = before; });
}

// The screen is kept by address and must outlive the connections. The list of show listeners is
// replaced as a whole, not added to.
LayerConnections::LayerConnections(ScreenLink& screen) {
    // core, records, lua, library
    Connect(screenLink, &screen);
    Connect(keepLightMoving, KeepLightMoving);
    Connect(runStoredMacro, RunStoredMacro);
    Connect(describeScriptSource, ScriptSourceNames());
    Connect(apiPeers.handleQzmFrame, [](std::string_view frame) { qzmLink.HandlePacket(frame); });
    Connect(apiPeers.readSerialInput, ReadSerialLine);
    Connect(apiPeers.sendSerialData, WriteSerialLine);
    Connect(apiPeers.handleXfer, HandleXfer);
    Connect(apiPeers.releaseLentShift, [] {
        // Looked up at each call, as there may be no session; the release is then dropped.
        SessionClass* const session = ConsoleSession();
        if (session != nullptr) session->GetProgrammer().commandLine.ProcessKey({Key::Shift, KeyEvent::Release});
    });
    Connect(nameOfRunItem, NameOfRunItem);

    // values, outputs
    Connect(recordedItems, &GetPlaybackItems());
    Connect(effectRunner, &GetEffectRunner());
    // The devices are tested when the hook is called, so it may be connected before they exist.
    Connect(refreshFixtureOutputMaps, [] {
        if (outputDevices != nullptr) outputDevices->RefreshFixtureOutputMaps();
    });
    Connect(linkFixturesToOutputs, [] {
        if (outputDevices != nullptr) outputDevices->LinkFixtures();
    });

    // playback
    Connect(cueEffects, &GetCueEffects());
    Connect(sendShowControl, SendMsc);
    Connect(learnTimecode, LearnTimecodeOfCue);
    Connect(lookLevelMoved, ReportLookLevel);

    // effects, triggers
    Connect(sendMidiOut, WriteMidiLine);

    // show: its listeners hear in this order
    Connect(showListeners, {
                               &sessionFollowsShow,
                               &scriptsFollowShow,
                               &triggersFollowShow,
                               &panelsFollowShow,
                               &stationStateFollowsShow,
                               &trackingStateFile,
                           });
}

// Undoing runs backwards, so that a hook connected twice would end with its first value.
LayerConnections::~LayerConnections() {
    for (const auto& undo : std::views::reverse(undo_)) undo();
}

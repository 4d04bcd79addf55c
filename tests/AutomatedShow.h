#pragma once

#include <gmock/gmock.h>

#include "RunningConsole.h"
#include "lua/ApiPeers.h"
#include "lua/TelnetServerClass.h"
#include "playback/cues/CueListClass.h"
#include "playback/looks/LookPageClass.h"
#include "triggers/VariableClass.h"
#include "triggers/midi/MidiInputClass.h"
#include "triggers/midi/MidiOutput.h"

/// A running console whose MIDI and serial lines end in the test. The cues 1 to 3 of its first list, "1 Main", set
/// fixture 1 to 10, 20 and 30 % at once; look 3 of the page "Stage" holds fixture 2 at full; the page "Inputs" has
/// four variables, which answer to 1 to 4.
class AutomatedShow : public RunningConsole {
  protected:
    explicit AutomatedShow(ScreenLink& screen = noScreen) : RunningConsole(screen) {
        sendMidiOut = [this](QByteArrayView bytes) { midiOut.push_back(bytes.toByteArray().toHex(' ')); };
        apiPeers.sendSerialData = [this](std::string_view bytes) { serialOut += QByteArrayView(bytes); };
        apiPeers.readSerialInput = [this](std::size_t) { return std::exchange(serialIn, {}).toStdString(); };
        apiServer = std::make_unique<TelnetServerClass>();

        list = cueListPool->CreateList("1 Main", {}, 0);
        list->releaseTimeMs = list->assertTimeMs = list->backTimeMs = 0;
        for (int number = 1; number <= 3; ++number) {
            CueClass& cue = *list->FindOrCreateItem(number * 1000);
            cue.values.AddToRanges(Handle::Attribute(intensityId, 1).value(),
                                   static_cast<std::uint32_t>(number) * 10000);
            cue.parts.front().groups[RunItemPartClass::Up].time = 0;
            cue.SetChangedFlags();
        }
        look = lookPagePool->CreateList("Stage")->FindOrCreateItem(3000);
        look->SetType(LookType::Additive);
        look->values.AddToRanges(Handle::Attribute(intensityId, 2).value(), 100000);
        page = variablePagePool->CreatePage("Inputs");
        for (int count = 0; count < 4; ++count) page->CreateVariable();
    }
    ~AutomatedShow() override {
        apiServer.reset();
        apiPeers = peers_;
        sendMidiOut = midiHook_;
    }

    CueClass& Cue(int number) const { return *list->FindItemByNumber(number * 1000); }
    VariableClass& Variable(int number) const { return *page->GetVariableAt(number - 1); }
    /// Of a fixture, in percent, once it has settled.
    int Level(std::uint32_t fixture = 1) {
        Pass(0ms);
        return Value(fixture) / 1000;
    }
    /// The bytes come in on the MIDI input, in a tick of their own.
    void Midi(const QByteArray& hex) {
        midiInput.Feed(0, QByteArray::fromHex(hex));
        Tick();
        Tick();
    }
    /// Saves the show and opens it again; the pointers into it end there.
    static void ReopenShow(const TestFolder& folder) {
        currentShowPath = folder.path("Tour.tsy");
        ASSERT_EQ(SaveShow(), "");
        ASSERT_EQ(OpenShow(folder.path("Tour.tsy")), "");
    }
    static StoredMacroClass Script(const QString& script) { return {{}, script, {}}; }
    /// How many of the messages to the operator have this text.
    static auto CountMessages(const QString& text) {
        return std::ranges::count(consoleMessageLog->entries(), text, &MessageLogClass::Entry::text);
    }

    CueListClass* list;
    LookClass* look;
    VariablePageClass* page;
    std::vector<QByteArray> midiOut;  ///< in hex
    QByteArray serialOut;
    QByteArray serialIn;

  private:
    const ApiPeers peers_ = apiPeers;
    const decltype(sendMidiOut) midiHook_ = sendMidiOut;
};

#pragma once

#include <map>

#include "Connections.h"
#include "core/EngineState.h"
#include "outputs/StreamingDevicesClass.h"
#include "playback/CueListClass.h"
#include "playback/LookPageClass.h"
#include "programming/EngineSocketClass.h"
#include "records/ShowSettings.h"
#include "values/FixtureSelection.h"
#include "values/Programmer.h"
#include "values/ShowPools.h"

/// A console with a show of some fixtures, and an operator who types.
struct Console : ShowPools {
    const LayerConnections connections;

    explicit Console(int fixtureCount = 20) {
        showSettings = &settings;
        lookPagePool = std::make_unique<MapLookPageClass>();
        lookPool = std::make_unique<MapLooksClass>();
        cueListPool = std::make_unique<MapCueListClass>();
        cuePool = std::make_unique<MapCuesClass>();
        patchStamp = 1;
        outputDevices = std::make_unique<StreamingDevicesClass>();
        outputDevices->SetOutputCount(universeSize);
        outputDevices->ClearAllRoutes();
        for (int number = 1; number <= fixtureCount; ++number) Patch(static_cast<std::uint32_t>(number));
        consoleSessionOwner = std::make_unique<EngineSocketClass>();
        consoleSessionOwner->CreateSession();
        engineReady = true;
    }
    ~Console() {
        engineReady = false;
        consoleSessionOwner.reset();
        outputDevices.reset();
        patchStamp = -1;
        cuePool.reset();
        cueListPool.reset();
        lookPool.reset();
        lookPagePool.reset();
        showSettings = nullptr;
    }

    static SessionClass& session() { return *ConsoleSession(); }
    static CmdLineClass& line() { return session().GetProgrammer().commandLine; }
    static QString text() { return line().GetText(); }
    static QString selection() { return FormatSelectionAsText(session().state.GetOutputBuffer()); }
    static QString lastMessage() {
        const auto& messages = session().messageLog.entries();
        return messages.empty() ? QString() : messages.back().text;
    }

    static void Press(Key key, KeyEvent event = KeyEvent::Press) { line().ProcessKey({key, event}); }
    static void Press(const KeyStroke& stroke) { line().ProcessKey(stroke); }
    static void Press(std::uint32_t key) { Press(Key{key}); }
    /// The keypad: digits, "+-@." as they are, "/" for Thru, "!" for Enter, "<" for Clear; and the letters of some
    /// commands.
    static void Type(const std::string& keys) {
        static const std::map<char, Key> others = {
            {'+', Key::Plus},   {'-', Key::Minus}, {'@', Key::At},   {'.', Key::Point},    {'/', Key::Thru},
            {'!', Key::Enter},  {'<', Key::Clear}, {'L', Key::Look}, {'G', Key::Group},    {'C', Key::Cue},
            {'R', Key::Record}, {'T', Key::Time},  {'U', Key::Undo}, {'P', Key::LookPage},
        };
        for (const char key : keys) Press(key >= '0' && key <= '9' ? Key::Digit0 + (key - '0') : others.at(key));
    }

    ShowSettings settings;
};

/*
 * Patches fixtures, opens one programming session and marks the engine as ready for the length of
 * a test, then feeds keys into that session's command line. The helpers are static and find the
 * session through ConsoleSession(), so they work on a const console, but one has to be alive while
 * they are called.
 */
#pragma once

#include "outputs/StreamingDevicesClass.h"
#include "playback/cues/CueListClass.h"
#include "playback/looks/LookPageClass.h"
#include "programming/EngineSocketClass.h"
#include "programming/SessionClass.h"
#include "programming/TypedWords.h"
#include "values/FixtureSelection.h"
#include "values/Programmer.h"
#include "values/ShowPools.h"

/// A console with a show of some fixtures, and an operator who types.
struct Console : ShowPools {
    explicit Console(int fixtureCount = 20) {
        outputDevices->SetOutputCount(universeSize);
        outputDevices->ClearAllRoutes();
        for (int number = 1; number <= fixtureCount; ++number) Patch(static_cast<std::uint32_t>(number));
        consoleSessionOwner = std::make_unique<EngineSocketClass>();
        consoleSessionOwner->CreateSession();
        engineReady = true;
    }
    // The session goes first, while the ShowPools base still stands, since a base is destroyed
    // after this body has run.
    ~Console() { consoleSessionOwner.reset(); }

    static SessionClass& session() { return *ConsoleSession(); }
    static CmdLineClass& line() { return session().GetProgrammer().commandLine; }
    static QString text() { return line().GetText(); }
    static QString selection() { return FormatSelectionAsText(session().state.GetOutputBuffer()); }
    // Gives an empty text while nothing is logged.
    static QString lastMessage() {
        const auto& messages = session().messageLog.entries();
        return messages.empty() ? QString() : messages.back().text;
    }

    static void Press(Key key, KeyEvent event = KeyEvent::Press) { line().ProcessKey({key, event}); }
    static void Press(const KeyStroke& stroke) { line().ProcessKey(stroke); }
    static void Press(std::uint32_t key) { Press(Key{key}); }
    static void Type(const std::string& words) {
        TypeWords(words, [](Key key) { Press(key); });
    }
};

#pragma once

#include <array>
#include <vector>

#include "programming/keys/KeyCode.h"

/// A key as it was typed, with what was held down.
struct RecordedKey {
    KeyStroke stroke;
    int extra;
    bool isShiftHeld;
    bool isSecondModifierHeld;
};

/// The twelve macros of a command line: keys that were recorded and are typed again at the press of one.
struct CmdLineMacroStore {
    static constexpr int macroCount = 12;
    /// One that runs while it is recorded takes its own keys up again; that must end somewhere.
    static constexpr std::size_t mostKeys = 1000;
    struct Macro {
        std::vector<RecordedKey> keys;
        bool isRunning = false;
    };

    std::array<Macro, macroCount> macros;
    int recording = -1;  ///< the macro that takes the keys; -1: none
};

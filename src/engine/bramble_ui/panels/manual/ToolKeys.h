#pragma once

#include "bramble_ui/frame/ConsoleDisplay.h"
#include "bramble_ui/prompts/FormRows.h"
#include "bramble_ui/widgets/UiTheme.h"

/// For a tool that has no attributes on the encoders: their keys go dim, and the rings all light or all go dark.
inline void lightToolEncoders(bool areRingsLit) {
    lightEncoders(areRingsLit ? (1 << consoleEncoderCount) - 1 : 0);
    consoleDisplay->setKeyColor(ConsoleKey::encoderA, theme().keyIdleColor, consoleEncoderCount);
}

#pragma once

#include "bramble_ui/frame/ConsoleDisplay.h"
#include "bramble_ui/prompts/FormRows.h"
#include "bramble_ui/widgets/UiTheme.h"
#include "core/LogFileClass.h"

/// For a tool that has no attributes on the encoders: their keys go dim, and the rings all light or all go dark.
inline void lightToolEncoders(bool areRingsLit) {
    lightEncoders(areRingsLit ? (1 << consoleEncoderCount) - 1 : 0);
    consoleDisplay->setKeyColor(ConsoleKey::encoderA, theme().keyIdleColor, consoleEncoderCount);
}

/// For a tool that all families have: logs that it was entered, and for which.
inline void logFamilyTool(const QString& tool, int family = consoleDisplay->encoderFamily) {
    const QString name = QStringList{"Intensity", "Color", "Position", "Shape"}.value(family);
    if (!name.isEmpty()) engineLog.Write("Enter " + name + ' ' + tool, LogCode::Control);
}

#pragma once

#include <QString>

#include "core/RowTableClass.h"

// What older shows keep as text.

/// A macro of the older language as a Lua script.
QString ConvertLegacyMacro(QString text);

/// Levels such as "1/4+8@255;10@127.5", channels and their DMX values, as the recorded values of a cue.
RowTableClass ParseLegacyLevels(const QString& text);

/// The number in a title such as "Cue 1.5", in thousandths; 0 for any other text.
int ParseLegacyCueTitle(const QString& title);

#pragma once

#include "programming/commands/ParsedLine.h"

/// When the look is a palette or a group, the programmer on stage refers to it from now on.
void ReferToPalette(SessionState& session, const LookClass& look, bool withUnselected);

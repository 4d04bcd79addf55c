#pragma once

#include "core/Handle.h"

class QString;

// What the objects that start scripts are called before an operator.

/// Teaches the Lua session the names of the show's objects, for its report of scripts that ran too long.
void NameScriptSources();
/// The text of a message box whose script gives none; empty when nothing of the show started the script.
QString DescribeSourceInMessageBox(Handle source);

#pragma once

#include "core/Handle.h"
#include "records/StoredMacroClass.h"

/// Runs a macro at once, on the calling thread: its message, then its script. The source is the object that fired it;
/// its script can ask for it. Nothing while no show runs.
void RunStoredMacro(const StoredMacroClass& macro, Handle source);
/// What the macro does, a line for each of its steps; "Script" stands for its script.
QString DescribeStoredMacro(const StoredMacroClass& macro);

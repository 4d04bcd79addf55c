#pragma once

#include "core/Handle.h"
#include "records/StoredMacroClass.h"

/// Runs a macro at once, on the calling thread and under the engine lock: its message, its steps, then its script. The
/// source is the object that fired it; its script can ask for it. Nothing while no show runs, nor on a stand-by that
/// follows: the main console runs it.
///
/// Macros may start others. Where they do so 16 deep they are going round in a circle: the operator is told, and none
/// starts any more until the first of them has ended.
void RunStoredMacro(const StoredMacroClass& macro, Handle source);
/// What the macro does, a line for each of its steps; "Script" stands for its script. While a show is open.
QString DescribeStoredMacro(const StoredMacroClass& macro);

#pragma once

#include "core/Handle.h"

class FixtureClass;

/// Gives a fixture, as values of the programmer, what another one shows in a buffer. Of another type it takes the
/// nearest colour and the most similar gobos. Guarded by the engine lock.
void CopyFixtureValues(Handle buffer, const FixtureClass& source, const FixtureClass& target);

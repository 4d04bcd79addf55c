#pragma once

/// Records for a fixture in every look and cue what they record for another one, or moves it there. The fixture is made
/// when it is missing, of the same type. Nothing happens when the other one is missing. Guarded by the engine lock.
void CopyFixtureRecordedValues(int source, int target, bool moves);

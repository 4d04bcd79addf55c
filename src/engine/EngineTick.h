#pragma once

/// One pass of the engine, 45 times a second on the loop thread: everything that moves, moves here. It holds the
/// engine lock throughout and hands it over at its end.
/// Without a show that runs, it does nothing but keep the time.
void engineTick();

/// For who holds the engine lock for long: when a tick is due, moves the fades and effects on and sends the light.
/// Nothing comes or goes meanwhile: no cue follows, no macro runs, nothing is purged.
void KeepLightMoving();

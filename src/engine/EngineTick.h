#pragma once

/// One pass of the engine, 45 times a second on the loop thread: everything that moves, moves here. It holds the
/// engine lock throughout and hands it over once in the middle, so that nobody waits longer than half a tick.
/// Without a show that runs, it does nothing but keep the time.
void engineTick();

#pragma once

/// What a presentation computer is told, numbered as its listening program knows it.
enum class SlideCommand { First = 1, Last, Previous, Next, Goto };

/// Broadcasts the command once on every network; the presentation computer with that machine id acts. A failure goes
/// unnoticed.
void SendPowerPointCommand(int machine, SlideCommand command, int slide = 0);

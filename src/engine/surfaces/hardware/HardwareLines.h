#pragma once

#include <QByteArrayView>
#include <string>
#include <string_view>

// The console's MIDI, serial and contact lines, as the engine uses them. Without the link to the hardware nothing comes
// in, and what is written is lost.

/// The tick's row: acts on the MIDI bytes that came in and on the contacts that closed or opened.
void FollowHardware();
/// In its place while no show is open: what came in then, as in a test of the hardware, must not play the next show.
void DropHardwareInput();

void WriteMidiLine(QByteArrayView bytes);
std::string ReadSerialLine(std::size_t most);
void WriteSerialLine(std::string_view bytes);

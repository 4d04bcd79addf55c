#pragma once

#include <QByteArrayView>

#include "playback/PlaybackLinks.h"

// MIDI Show Control: a show controller runs the cue lists that allow it, and those tell what they do. Called under the
// engine lock, while a show is open.

/// Acts on a whole system-exclusive message, if it is a lighting command that the console knows.
void mscParse(QByteArrayView message);

/// A message that would have 128 bytes or more is not sent.
void SendMsc(ShowControl command, int cueNumber, const QString& listName);

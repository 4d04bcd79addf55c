#pragma once

#include <QByteArrayView>
#include <algorithm>
#include <functional>

#include "core/OutgoingGate.h"

/// Takes up to 255 bytes for the console's MIDI output; the hardware link connects here. Called under the engine lock.
inline std::function<void(QByteArrayView)> sendMidiOut = [](QByteArrayView) {};

/// Sends any number of bytes.
inline void SendMidi(QByteArrayView bytes) {
    constexpr qsizetype longestPiece = 255;
    for (qsizetype at = 0; at < bytes.size(); at += longestPiece) {
        outgoingGate.Pass([&] { sendMidiOut(bytes.sliced(at, std::min(longestPiece, bytes.size() - at))); });
    }
}

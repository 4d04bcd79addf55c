#pragma once

#include "core/Handle.h"

// Where values that an operator sets are kept: a buffer. A session's own handle names the buffer of its blind values.
inline constexpr Handle liveBuffer(0x01003003);      ///< what is on stage
inline constexpr Handle blindBuffer(0x01003004);     ///< edited without output
inline constexpr Handle blindBuffer2(0x0100301B);    ///< the same, for looks
inline constexpr Handle lookEditBuffer(0x0100300C);  ///< a look is edited; values go to the stage

/// What the choice of values needs to know of a programming session. The session owns and fills it.
struct SessionState {
    Handle handle;
    Handle currentBuffer = liveBuffer;

    bool IsBlind() const { return currentBuffer == blindBuffer || currentBuffer == blindBuffer2; }
    /// The buffer that the session's values go to.
    Handle GetOutputBuffer() const { return IsBlind() ? handle : liveBuffer; }
};

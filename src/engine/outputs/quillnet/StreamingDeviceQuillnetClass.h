#pragma once

#include <cstdint>

/// The console as a station of a Quillnet network.
class StreamingDeviceQuillnetClass {
  public:
    StreamingDeviceQuillnetClass();

    /// How the other stations know this console. Two stations of one id would ignore each other, so without one from
    /// the settings it is drawn anew each time.
    const std::uint32_t deviceId;
};

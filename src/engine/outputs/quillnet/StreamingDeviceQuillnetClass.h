#pragma once

#include "outputs/StreamingDeviceClass.h"

/// The console as a station of a Quillnet network.
class StreamingDeviceQuillnetClass : public StreamingDeviceClass {
  public:
    explicit StreamingDeviceQuillnetClass(int& routeIds);

    /// How the other stations know this console. Two stations of one id would ignore each other, so without one from
    /// the settings it is drawn anew each time.
    const std::uint32_t deviceId;
};

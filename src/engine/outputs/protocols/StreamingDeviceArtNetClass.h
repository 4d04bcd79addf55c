#pragma once

#include "outputs/protocols/StreamingDeviceClass.h"

/// Art-Net. The device's first universe is universe 1 there.
class StreamingDeviceArtNetClass : public BroadcastDeviceClass {
  public:
    StreamingDeviceArtNetClass();
};

ReceivedLevels ParseArtDmx(QByteArrayView datagram);

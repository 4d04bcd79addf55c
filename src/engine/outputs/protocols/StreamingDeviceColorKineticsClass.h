#pragma once

#include "outputs/protocols/StreamingDeviceClass.h"

/// KiNet, the protocol of the Color Kinetics lights.
class StreamingDeviceColorKineticsClass : public BroadcastDeviceClass {
  public:
    StreamingDeviceColorKineticsClass();
};

/// Takes both kinds of packets that carry levels.
ReceivedLevels ParseKiNet(QByteArrayView datagram);

#pragma once

#include "outputs/protocols/StreamingDeviceClass.h"

/// ShowNet. Two universes that change together share a packet, whose levels are compressed.
class StreamingDeviceShowNetClass : public BroadcastDeviceClass {
  public:
    StreamingDeviceShowNetClass();

  protected:
    void Send(const UniverseFrame& frame) override;

  private:
    std::uint16_t sequence_ = 0;
};

/// Takes compressed packets and the older plain ones.
ReceivedLevels ParseShowNet(QByteArrayView datagram);

// The code is a row of runs and literals. A byte with its top bit set stands before one byte and tells how often it
// comes; without it, it tells how many bytes follow as they are.
QByteArray Compress(QByteArrayView levels);
/// Of a code that says more than was asked for, the beginning.
QByteArray Decompress(QByteArrayView code, qsizetype most);

#pragma once

#include <mutex>

#include "outputs/protocols/StreamingDeviceClass.h"

/// The way to the DMX sockets on the console's back. Called on the network thread.
class DmxPortLink {
  public:
    virtual ~DmxPortLink() = default;
    /// The first channel of port A is 0, that of port B 512.
    virtual void sendDMXData(QByteArrayView levels, int firstChannel) = 0;
    virtual bool isUp() const = 0;
};

/// The console's own DMX ports. They have no socket: levels leave by the link to the console's hardware, which also
/// stores what comes in at the console's DMX input, whenever that changes. Without a link the ports get nothing.
class StreamingDeviceUsbDmxClass : public StreamingDeviceClass {
  public:
    StreamingDeviceUsbDmxClass();

    /// From any thread. The link that was set before is no longer in use when this returns.
    void SetLink(DmxPortLink* link);
    /// The console has such ports, and its hardware answers.
    bool IsUp() const;

    void Configure(const NetworkAdapter&) override {}
    void Receive() override {}
    void AddSockets(std::vector<int>&) const override {}
    EngineTime Service(EngineTime now) override;

  protected:
    void Send(const UniverseFrame& frame) override;

  private:
    mutable std::mutex mutex_;
    DmxPortLink* link_ = nullptr;
};

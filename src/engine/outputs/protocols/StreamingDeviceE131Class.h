#pragma once

#include <atomic>
#include <map>

#include "outputs/protocols/E131Packet.h"
#include "outputs/protocols/StreamingDeviceClass.h"

/// How sACN receivers rank this console among others, 0 to 200.
inline std::atomic<std::uint8_t> sacnPriority = 100;
/// This one has taken over from a main console that is back, and keeps the stage.
inline std::atomic<bool> outranksMainConsole = false;
/// What is sent for a priority, that of the console or of an output.
inline std::uint8_t SentPriority(std::uint8_t priority) {
    return outranksMainConsole && priority < 200 ? static_cast<std::uint8_t>(priority + 1) : priority;
}

/// sACN, also called E1.31: a multicast group for each universe. What arrives comes by StreamingDeviceE131Dispatch.
class StreamingDeviceE131Class : public StreamingDeviceClass {
  public:
    /// The id is how other stations know the console.
    explicit StreamingDeviceE131Class(const QUuid& cid)
        : StreamingDeviceE131Class(cid, ProtocolType::Sacn, E131Vector::Plain) {}

    void Configure(const NetworkAdapter& adapter) override;
    void AddSockets(std::vector<int>&) const override {}
    void Receive() override {}

    /// Sends a universe that is no part of the outputs, under a start code that tells what it holds.
    void SendUniverse(std::uint8_t startCode, std::uint16_t universe, QByteArrayView levels);
    /// Takes a packet that arrived, if it is of this device's kind.
    void Take(const E131Packet& packet);

    const QUuid cid;

  protected:
    StreamingDeviceE131Class(const QUuid& cid, ProtocolType type, E131Vector vector);

    void Send(const UniverseFrame& frame) override;
    /// What goes behind the levels.
    virtual QByteArray MakeTail(QByteArrayView /*header*/, QByteArrayView /*levels*/) { return {}; }
    virtual bool IsGenuine(QByteArrayView /*datagram*/) const { return true; }

  private:
    void Add(std::uint8_t startCode, std::size_t universe, QByteArrayView levels);
    void SendAdded();

    const E131Vector vector_;
    std::map<std::pair<std::uint8_t, std::uint16_t>, E131UniverseClass> universes_;  ///< by start code and number
    /// The last packet's number, by universe. Receivers drop what comes out of order, whatever the start code.
    std::map<std::uint16_t, std::uint8_t> sequences_;
    std::vector<Datagram> datagrams_;
    std::vector<QByteArray> tails_;
    UdpPort port_;
    NetworkAdapter adapter_;
};

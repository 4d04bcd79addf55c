#pragma once

#include <chrono>
#include <map>
#include <unordered_map>
#include <vector>

#include "outputs/DmxInput.h"
#include "outputs/ProtocolType.h"
#include "outputs/UniverseFrame.h"
#include "outputs/protocols/NetworkPartClass.h"
#include "outputs/protocols/UdpPort.h"

/// A protocol that carries DMX over the network. It lives as long as the program, so that the stage keeps its levels
/// while shows close and open. The network thread runs it; with the tick it only exchanges levels.
class StreamingDeviceClass : public NetworkPartClass {
  public:
    struct Traits {
        ProtocolType type;
        std::size_t universes;
        std::chrono::milliseconds refreshInterval;  ///< after which a routed universe is repeated
        bool usesChannelPriority = false;
    };
    explicit StreamingDeviceClass(const Traits& traits);
    const Traits traits;
    FrameExchange frames;  ///< from the tick
    DmxInput input;        ///< for it

    enum class Sending { Off, Changes, Everything };
    /// For the network thread: what the tick has handed over goes out with the next pass.
    void TakeFrame();
    /// For the network thread: sends what the tick changed and what is to be repeated. Returns when it has something to
    /// repeat again.
    EngineTime SendPass(Sending sending);

  protected:
    /// Sends the universes that have changed.
    virtual void Send(const UniverseFrame& frame) = 0;

  private:
    /// What the network knows.
    struct Sent {
        UniverseFrame frame;
        std::vector<std::uint8_t> farewells;  ///< dark packets that a universe is still to get once nothing goes there

        void DarkenAbandoned();
    };
    Sent MakeSent() const;
    void KeepLit(const UniverseFrame& newer);
    void SendChanges(Sent& sent);

    Sent sent_;
    std::vector<Sent> abandoned_;  ///< universes of earlier numbers
    std::vector<EngineTime> levelsSent_;
    std::vector<EngineTime> prioritiesSent_;
};

/// A protocol whose packets go to everyone on the network, by one port.
class BroadcastDeviceClass : public StreamingDeviceClass {
  public:
    struct Packets {
        std::uint16_t port;
        /// The levels of a packet that arrived; none when it holds none.
        ReceivedLevels (*parse)(QByteArrayView datagram);
        /// What stands before the levels of a universe, which counts from 0, and after them.
        QByteArray (*makeHeader)(std::size_t universe) = nullptr;
        QByteArray tail = {};
    };
    BroadcastDeviceClass(const Traits& traits, Packets packets);

    void Configure(const NetworkAdapter& adapter) override;
    void Receive() override;
    void AddSockets(std::vector<int>& sockets) const override;

  protected:
    void Send(const UniverseFrame& frame) override;
    void Broadcast(std::span<const Datagram> datagrams);

  private:
    /// The console hears its own broadcasts, and these protocols don't name their sender.
    bool IsOwn(QByteArrayView datagram) const;
    void ForgetOldPackets(EngineTime now);

    const Packets packets_;
    std::map<std::size_t, QByteArray> headers_;  ///< by universe
    std::vector<Datagram> datagrams_;
    UdpPort port_;
    NetworkAdapter adapter_;
    bool isListening_ = false;
    std::unordered_map<std::size_t, EngineTime> sent_;  ///< packets of late, by their hash
};

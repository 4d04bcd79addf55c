#pragma once

#include <poll.h>

#include <QTest>

#include "EngineTick.h"
#include "core/SettingsStore.h"
#include "outputs/OutputsTest.h"
#include "outputs/protocols/NetworkSupervisorThread.h"

/// A place on the network that hears the console.
class Listener {
  public:
    explicit Listener(std::uint16_t port, std::initializer_list<std::uint32_t> groups = {}) {
        port_.Open(NetworkAdapter(GetMulticastAdapter()), port);
        for (const std::uint32_t group : groups) EXPECT_TRUE(port_.Join(group));
    }

    /// The next packet; none when nothing comes for so long.
    QByteArray Next(int timeoutMs = 2000) {
        while (waiting_.isEmpty()) {
            pollfd socket{port_.descriptor(), POLLIN, 0};
            if (poll(&socket, 1, timeoutMs) <= 0) return {};
            port_.Receive([&](QByteArrayView datagram) { waiting_ += datagram.toByteArray(); });
        }
        return waiting_.takeFirst();
    }
    /// Forgets what has come until now.
    void Clear() {
        while (!Next(30).isEmpty()) continue;
    }

  private:
    UdpPort port_;
    QByteArrayList waiting_;
};

/// Sends as another station does.
inline void SendFromOutside(const QByteArray& packet, std::uint32_t address, std::uint16_t port) {
    UdpPort sender;
    sender.Open(NetworkAdapter(GetMulticastAdapter()));
    sender.Send(std::array{Datagram{address, {packet}}}, port);
}
/// A universe of sACN from another console.
inline QByteArray MakeSacnPacket(std::uint16_t universe, std::uint8_t startCode, QByteArray levels) {
    E131UniverseClass sender(QUuid::createUuid(), universe, startCode, E131Vector::Plain);
    levels.resize(universeSize, '\0');
    return sender.MakeHeader(100, 1).toByteArray() + levels;
}

/// A show with ten dimmers at the first outputs, whose levels reach the network.
struct NetworkTest : OutputsTest {
    NetworkTest() {
        SetSetting("ACNID", "{01234567-89ab-cdef-0123-456789abcdef}");
        SetSettingUInt("BootNonce", 6);
        outputDevices->SetOutputCount(universeSize);
        outputDevices->ClearAllRoutes();
        outputDevices->PatchFixtureRange("1/10", Handle(), 1, 1);
        networkThread = std::make_unique<NetworkSupervisorThread>();
        networkThread->Start();
        outputsEnabled = true;
        engineReady = true;
    }
    ~NetworkTest() override {
        networkThread.reset();
        outputsEnabled = false;
    }

    static void Tick() { engineTick(); }
    /// Brings a dimmer to a level with the next tick.
    static void SetLevel(std::uint32_t fixture, int level) {
        FadeClass& byHand =
            fixturePool->GetFixture(fixture)->GetIntensityAttribute()->FindOrCreateFade(liveBuffer, manualSource);
        byHand.Start({.item = manualSource, .endValue = level});
        byHand.state |= ValueFlag::Held | ValueFlag::Changed;
    }
    /// Ticks until something is so; false when it never is.
    template <class Condition>
    static bool TickUntil(const Condition& condition) {
        for (int i = 0; i < 200; ++i) {
            if (condition()) return true;
            Tick();
            QTest::qSleep(10);
        }
        return false;
    }
    static void Route(ProtocolType type, const RouteEntry& route) { outputDevices->FindDevice(type)->AddRoute(route); }
};

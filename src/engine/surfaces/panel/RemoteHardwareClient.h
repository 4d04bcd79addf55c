#pragma once

#include <QByteArray>
#include <functional>

#include "core/EngineClock.h"
#include "core/Mailbox.h"
#include "lua/TcpSocketClass.h"

/// The line to the main console of a station that only lends it its keys. It logs in at that console's API port, and
/// tries again every 3 s while there is no connection. Keys that are pressed meanwhile are lost: they must not act
/// later. But those that were let go are told then, or a bump would stay on. Nothing here waits for the network.
class RemoteHardwareClient {
  public:
    /// The last is called now and then while keys are pressed, for the computer doesn't notice those.
    RemoteHardwareClient(std::uint32_t address, int stationNumber, std::function<void()> keepDisplayAwake);

    /// From every thread.
    void SendRemoteLine(const QByteArray& line, bool isRelease = false);
    /// Called once a tick, without the engine lock.
    void ServeRemoteLink();

  private:
    struct Line {
        QByteArray text;
        bool isRelease = false;
        EngineTime time{};
    };

    void Connect(EngineTime now);
    void Exchange();
    void Disconnect(const QString& reason);

    const std::uint32_t address_;
    const int stationNumber_;
    const std::function<void()> keepDisplayAwake_;
    Mailbox<Line> lines_{4096};
    TcpSocketClass socket_;
    bool isLoggedIn_ = false;
    QByteArray unsent_;
    std::vector<Line> releases_;  ///< that may not have arrived
    EngineTime nextAttempt_ = EngineTime::min();
    EngineTime lastWakeUp_ = GetEngineTimeMs();
};

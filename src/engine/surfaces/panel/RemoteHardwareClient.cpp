/*
 * Carries key lines from other threads to the main console over one TCP connection. Each tick
 * ServeRemoteLink empties the mailbox into unsent_, then either logs in or exchanges bytes.
 * Presses are dropped while logged out; releases are kept in releases_ and sent again after the
 * next login.
 */
#include "surfaces/panel/RemoteHardwareClient.h"

#include <array>

#include "core/LogFileClass.h"

using namespace std::chrono_literals;

RemoteHardwareClient::RemoteHardwareClient(std::uint32_t address, int stationNumber,
                                           std::function<void()> keepDisplayAwake)
    : address_(address), stationNumber_(stationNumber), keepDisplayAwake_(std::move(keepDisplayAwake)) {}

void RemoteHardwareClient::SendRemoteLine(const QByteArray& line, bool isRelease) {
    if (!line.isEmpty()) lines_.Post({line, isRelease});
}

void RemoteHardwareClient::ServeRemoteLink() {
    constexpr auto wakeUpInterval = 50s;
    constexpr auto surelyArrived = 10s;  // else the connection would have ended
    const EngineTime now = GetEngineTimeMs();
    // Releases age only while logged in, so an outage of whatever length doesn't discard those
    // still to be told.
    if (isLoggedIn_) std::erase_if(releases_, [&](const Line& line) { return now - line.time > surelyArrived; });
    lines_.Drain([&](const Line& line) {
        if (line.isRelease) {
            // A key let go twice is kept once, with the later time.
            std::erase_if(releases_, [&](const Line& other) { return other.text == line.text; });
            releases_.push_back({line.text, true, now});
        }
        // Must come after the release has been stored, or releases made while logged out would be
        // lost like presses.
        if (!isLoggedIn_) return;
        unsent_ += line.text;
        if (now - lastWakeUp_ <= wakeUpInterval) return;
        lastWakeUp_ = now;
        keepDisplayAwake_();
    });
    if (!isLoggedIn_) Connect(now);
    if (isLoggedIn_) Exchange();
}

void RemoteHardwareClient::Connect(EngineTime now) {
    constexpr int apiPort = 11123;
    constexpr auto latestKey = 2s;
    if (!socket_.IsConnected() && now > nextAttempt_) {
        socket_ = TcpSocketClass::Connect(address_, apiPort);
        socket_.EndWhenUnheardFor(latestKey);
        nextAttempt_ = now + 3s;
    }
    isLoggedIn_ = socket_.IsConnected();
    if (!isLoggedIn_) return;
    // Assigned, not appended: the rest of the old connection's bytes may begin in mid-line, and
    // the login has to go first.
    unsent_ =
        QString("remotehw %1\r\nKX.SetLuaSessionID( %1 )\r\nnoecho\r\nnoprompt\r\n").arg(stationNumber_).toLatin1();
    for (const Line& line : releases_) unsent_ += line.text;
}

void RemoteHardwareClient::Exchange() {
    constexpr qsizetype mostUnsent = 1 << 20;
    std::array<char, 10240> unusedReplies;
    if (socket_.Read(unusedReplies) == TcpSocketClass::ended) return Disconnect("TCP Receive Error: connection closed");
    if (unsent_.isEmpty()) return;
    const long count = socket_.Write({unsent_.data(), static_cast<std::size_t>(unsent_.size())});
    if (count == TcpSocketClass::ended) return Disconnect("TCP transmit Error: connection closed");
    // The socket may take just a part; the rest goes out on later ticks, in order.
    unsent_.remove(0, count);
    if (unsent_.size() > mostUnsent) Disconnect("TCP send truncated");
}

void RemoteHardwareClient::Disconnect(const QString& reason) {
    engineLog.Write(reason, LogCode::CriticalHardware);
    socket_.Close();
    isLoggedIn_ = false;
}

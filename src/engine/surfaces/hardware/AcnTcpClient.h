#pragma once

#include <QDeadlineTimer>
#include <QUuid>
#include <atomic>
#include <functional>

#include "core/Mailbox.h"
#include "lua/TcpSocketClass.h"
#include "outputs/protocols/NetworkPartClass.h"
#include "outputs/protocols/UdpPort.h"
#include "surfaces/hardware/DmpPdu.h"

/// The connection to the hardware server, the program that owns the console's keys, lamps and sockets. It logs in,
/// carries messages both ways without knowing what they mean, and tries again every five seconds, quietly, while the
/// server isn't there.
///
/// The network thread owns and runs it. Other threads hand their messages over and never touch the connection; what is
/// sent before the login is complete is lost.
class AcnTcpClient : public NetworkPartClass {
  public:
    /// Hears every message, on the network thread.
    using Receiver = std::function<void(const DmpPdu&)>;

    /// `connectionLost` is called there too, when a server that was logged in to has gone.
    AcnTcpClient(Receiver messageReceived, std::function<void()> connectionLost);

    // --- From every thread ---

    void connectToServer(std::uint32_t address);
    bool isConnected() const { return state_ > State::Connecting; }
    bool isReady() const { return state_ == State::Ready; }
    /// Counts up with every server that becomes ready; 1 for the first.
    int logins() const { return logins_; }
    void sendMessage(const DmpPdu& message);
    /// By UDP and on the caller's thread: for DMX, which must not queue behind anything.
    void sendDatagram(const DmpPdu& message);

    // --- For the network thread ---

    void Configure(const NetworkAdapter&) override {}
    void AddSockets(std::vector<int>& sockets) const override;
    void Receive() override;
    EngineTime Service(EngineTime now) override;

  private:
    enum class State { Idle, Connecting, AwaitingChallenge, Answered, AwaitingPreamble, Ready };

    void AnswerChallenge();
    void TakeMessages();
    void Flush();
    void Disconnect();

    const Receiver messageReceived_;
    const std::function<void()> connectionLost_;
    const QUuid identifier_ = QUuid::createUuid();
    std::atomic<std::uint32_t> address_ = 0;
    std::atomic<State> state_ = State::Idle;
    std::atomic<int> logins_ = 0;
    Mailbox<QByteArray> outbox_{1024};
    UdpPort datagrams_;

    TcpSocketClass socket_;
    QByteArray received_;
    QByteArray unsent_;
    EngineTime nextAttempt_ = EngineTime::min();
    QDeadlineTimer preambleDue_;
};

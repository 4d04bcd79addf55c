#include "surfaces/hardware/AcnTcpClient.h"

#include "core/Bytes.h"
#include "outputs/protocols/NetworkSupervisorThread.h"

using namespace std::chrono_literals;

namespace {
constexpr std::uint16_t serverPort = 11127;
constexpr auto reconnectInterval = 5s;
/// The server reads the answer to its challenge alone, before anything else arrives.
constexpr auto loginStep = 20ms;
constexpr qsizetype mostUnsent = 1 << 20;
constexpr QByteArrayView preamble("\x9BOASC-E1.17\0", 12);

/// The server works out the same.
qint64 AnswerTo(qint64 challenge) { return (challenge * 7919 + 104729) / 13; }
}  // namespace

AcnTcpClient::AcnTcpClient(Receiver messageReceived, std::function<void()> connectionLost)
    : messageReceived_(std::move(messageReceived)), connectionLost_(std::move(connectionLost)) {
    datagrams_.Open({});
}

void AcnTcpClient::connectToServer(std::uint32_t address) {
    address_ = address;
    networkThread->Wake();
}

void AcnTcpClient::sendMessage(const DmpPdu& message) {
    if (isReady() && outbox_.Post(message.toByteArray())) networkThread->Wake();
}

void AcnTcpClient::sendDatagram(const DmpPdu& message) {
    if (!isReady()) return;
    const QByteArray bytes = message.toByteArray();
    datagrams_.Send(std::array{Datagram{address_, {bytes}}}, serverPort);
}

void AcnTcpClient::AddSockets(std::vector<int>& sockets) const {
    if (socket_.IsOpen()) sockets.push_back(socket_.descriptor());
}

EngineTime AcnTcpClient::Service(EngineTime now) {
    if (address_ == 0) return EngineTime::max();
    if (state_ <= State::Connecting && now >= nextAttempt_) {
        nextAttempt_ = now + reconnectInterval;
        socket_ = TcpSocketClass::Connect(address_, serverPort);
        socket_.EndWhenUnheardFor(reconnectInterval);
        state_ = socket_.IsOpen() ? State::Connecting : State::Idle;
    }
    if (state_ == State::Connecting && socket_.IsConnected()) state_ = State::AwaitingChallenge;
    if (state_ == State::Answered && preambleDue_.hasExpired()) {
        unsent_ += preamble;
        state_ = State::AwaitingPreamble;
        TakeMessages();
    }
    Flush();
    if (state_ == State::Idle) return nextAttempt_;
    return isReady() && unsent_.isEmpty() ? EngineTime::max() : now + loginStep;
}

void AcnTcpClient::Receive() {
    if (state_ == State::Idle) return;
    std::array<char, 16384> buffer;
    const long count = socket_.Read(buffer);
    if (count == TcpSocketClass::ended) Disconnect();
    if (count <= 0) return;
    received_.append(buffer.data(), count);
    if (state_ <= State::AwaitingChallenge) {
        AnswerChallenge();
    } else if (state_ != State::Answered) {
        TakeMessages();
    }
}

void AcnTcpClient::AnswerChallenge() {
    const qsizetype preambleAt = received_.indexOf(preamble);
    const qsizetype end = preambleAt < 0 ? received_.size() : preambleAt;
    const int challenge = received_.first(end).trimmed().toInt();
    received_.remove(0, end);
    unsent_ += QByteArray::number(AnswerTo(challenge)) + '\n' + identifier_.toByteArray(QUuid::WithoutBraces) + '\n';
    state_ = State::Answered;
    preambleDue_.setRemainingTime(loginStep, Qt::PreciseTimer);
}

void AcnTcpClient::TakeMessages() {
    if (const qsizetype at = isReady() ? -1 : received_.indexOf(preamble); at >= 0) {
        received_.remove(0, at + preamble.size());
        ++logins_;
        state_ = State::Ready;
    }
    ByteReader reader(received_);
    while (reader.Remaining() > 2) {
        const int length = ByteReader(reader.Ahead()).Big<std::uint16_t>() & DmpPdu::lengthBits;
        // Where the next message begins is lost: whatever follows could press any key.
        if (length == 0) return Disconnect();
        if (length > reader.Remaining()) break;
        if (const auto message = DmpPdu::parse(reader.Take(length))) messageReceived_(*message);
    }
    received_.remove(0, reader.Position());
}

void AcnTcpClient::Flush() {
    outbox_.Drain([this](const QByteArray& message) {
        if (isReady()) unsent_ += message;
    });
    if (unsent_.isEmpty()) return;
    const long count = socket_.Write({unsent_.constData(), static_cast<std::size_t>(unsent_.size())});
    if (count == TcpSocketClass::ended || unsent_.size() > mostUnsent) return Disconnect();
    unsent_.remove(0, count);
}

void AcnTcpClient::Disconnect() {
    if (isReady()) connectionLost_();
    state_ = State::Idle;
    socket_.Close();
    received_.clear();
    unsent_.clear();
}

#pragma once

#include <arpa/inet.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include <QDir>
#include <QFileInfo>
#include <QRegularExpression>
#include <atomic>
#include <mutex>
#include <thread>

#include "Support.h"
#include "WaitFor.h"
#include "core/Edition.h"

/// Stands in for the program that owns a console's keys, faders, lamps and sockets. It speaks the real protocol on the
/// real port of this computer, on a thread of its own, and shares no code with the console's side. Deleting it is the
/// server's death.
///
///     HardwareServer::Announce();       // before the console starts
///     HardwareServer server;
///     ASSERT_TRUE(server.WaitForLogin());
///     server.SetKey(13, true);
///     EXPECT_TRUE(WaitFor([&] { return server.Lamp(13) == QByteArray::fromHex("ff 00ff00"); }));
class HardwareServer {
  public:
    /// Tells the console that will start in this home folder where the server is.
    static void Announce(const QString& home = QDir::homePath(), const QString& product = ProductDisplayName(),
                         const QByteArray& server = "127.0.0.1\n") {
        QDir(home).mkpath(product);
        WriteWholeFile(home + "/" + product + "/hardware_ip", server);
    }

    HardwareServer() : listener_(Bind(SOCK_STREAM)), datagrams_(Bind(SOCK_DGRAM)) {
        listen(listener_, 1);
        thread_ = std::thread([this] { Run(); });
    }
    ~HardwareServer() {
        isStopping_ = true;
        thread_.join();
        for (const int socket : {listener_, datagrams_, client_.load()}) close(socket);
    }

    bool IsLoggedIn() const { return isLoggedIn_; }
    /// Until the console has sent its first message too.
    bool WaitForLogin() const {
        return WaitFor([this] { return isLoggedIn_ && !Messages().isEmpty(); });
    }

    // --- What happens at the console; everything counts from 0 ---

    void MoveFader(int fader, int position) { Report(fader, Byte(position)); }
    void SetEncoderCounter(int encoder, int counter) { Report(24 + encoder, Byte(counter)); }
    void SetKey(int key, bool isDown) { Report(28 + key, Byte(isDown ? 1 : 0)); }
    void SetContact(int contact, bool isClosed) { Report(1821 + contact, Byte(isClosed ? 1 : 0)); }
    void ReceiveDmx(const QByteArray& levels) { Report(1299, levels); }
    void ReceiveMidi(const QByteArray& bytes) { ReportBytes(1814, bytes); }
    void ReceiveSerial(const QByteArray& bytes) { ReportBytes(1819, bytes); }

    /// An event with a byte for each property from the first on.
    void Report(int first, const QByteArray& values) {
        Write(Word(0x7000 + 10 + values.size()) + "\x04\x21" + Word(first) + Word(1) + Word(values.size()) + values);
    }
    /// An event with bytes or a text for one property.
    void ReportBytes(int property, const QByteArray& bytes) {
        Write(Word(0x7000 + 8 + bytes.size()) + "\x04\x01" + Word(property) + Word(bytes.size() + 2) + bytes);
    }
    void Write(const QByteArray& bytes) { send(client_, bytes.data(), bytes.size(), MSG_NOSIGNAL); }

    // --- What the console has sent ---

    /// Level, red, green and blue.
    QByteArray Lamp(int led) const { return Properties(74 + 4 * led, 4); }
    QByteArray Dmx(int port) const { return Properties(272 + 512 * port, 512); }
    QByteArray Midi() const { return Stream(1813); }
    QByteArray Serial() const { return Stream(1818); }
    QByteArray Properties(int first, int count = 1) const {
        const std::lock_guard guard(mutex_);
        return properties_.mid(first, count);
    }
    /// All that came by TCP, as it came.
    QByteArrayList Messages() const {
        const std::lock_guard guard(mutex_);
        return {messages_.begin(), messages_.end()};  // shares nothing with the thread that goes on adding
    }
    /// Those of one property.
    QByteArrayList Messages(int property) const {
        QByteArrayList messages = Messages();
        messages.removeIf([=](const QByteArray& message) { return WordAt(message, 4) != property; });
        return messages;
    }

  private:
    static constexpr qint64 challenge = 48271;
    static QByteArray Preamble() { return QByteArray::fromHex("9b4f 4153432d45312e3137 00"); }
    static QByteArray Byte(qsizetype value) { return QByteArray(1, static_cast<char>(value)); }
    static QByteArray Word(qsizetype value) { return Byte(value >> 8) + Byte(value); }
    static int WordAt(const QByteArray& bytes, int at) { return quint8(bytes[at]) << 8 | quint8(bytes[at + 1]); }

    static int Bind(int type) {
        const int socket = ::socket(AF_INET, type | SOCK_CLOEXEC, 0);
        const int yes = 1;
        setsockopt(socket, SOL_SOCKET, SO_REUSEADDR, &yes, sizeof yes);
        const sockaddr_in address{AF_INET, htons(11127), {htonl(INADDR_ANY)}, {}};
        return bind(socket, reinterpret_cast<const sockaddr*>(&address), sizeof address) == 0 ? socket : -1;
    }
    static QByteArray Read(int socket) {
        QByteArray bytes(65536, Qt::Uninitialized);
        return bytes.left(std::max<ssize_t>(recv(socket, bytes.data(), bytes.size(), 0), 0));
    }

    void Run() {
        while (!isStopping_) {
            pollfd sockets[] = {{client_, POLLIN, 0}, {datagrams_, POLLIN, 0}, {listener_, POLLIN, 0}};
            poll(sockets, 3, 5);
            if (sockets[0].revents != 0) Serve(Read(client_));
            if (sockets[1].revents != 0) Apply(Read(datagrams_));
            if (sockets[2].revents != 0) Greet(accept4(listener_, nullptr, nullptr, SOCK_CLOEXEC));
        }
    }
    void Greet(int client) {
        close(client_.exchange(client));
        isLoggedIn_ = false;
        received_.clear();
        Write("  " + QByteArray::number(challenge) + "\r\n");
    }
    void Serve(const QByteArray& bytes) {
        if (bytes.isEmpty()) return Greet(-1);
        received_ += bytes;
        if (!isLoggedIn_) LogIn();
        while (isLoggedIn_ && received_.size() >= 6 && received_.size() >= (WordAt(received_, 0) & 0xFFF)) {
            const QByteArray message = received_.left(std::max(WordAt(received_, 0) & 0xFFF, 6));
            received_.remove(0, message.size());
            Apply(message);
            const std::lock_guard guard(mutex_);
            messages_ += message;
        }
    }
    void LogIn() {
        const qsizetype end = received_.indexOf(Preamble());
        if (end < 0) return;
        const QString answer = QString::number((challenge * 7919 + 104729) / 13);
        const QRegularExpression login("\\A" + answer + "\n[0-9a-f]{8}(-[0-9a-f]{4}){3}-[0-9a-f]{12}\n\\z");
        if (!login.match(QString::fromLatin1(received_.left(end))).hasMatch()) return Greet(-1);
        received_.remove(0, end + Preamble().size());
        Write(Preamble());
        isLoggedIn_ = true;
    }
    /// Takes nothing but a well-formed "set property".
    void Apply(const QByteArray& message) {
        if (message.size() < 7 || WordAt(message, 0) != 0x7000 + message.size()) return;
        const int property = WordAt(message, 4);
        const bool isRange = WordAt(message, 2) == 0x0221 && message.size() > 10 && WordAt(message, 6) == 1 &&
                             WordAt(message, 8) == message.size() - 10;
        if (!isRange && WordAt(message, 2) != 0x0201) return;
        const QByteArray data = message.mid(isRange ? 10 : 6);
        const std::lock_guard guard(mutex_);
        if (isRange || data.size() == 1) {
            properties_.replace(property, data.size(), data);
        } else if (WordAt(data, 0) == data.size()) {
            streams_[property] += data.mid(2);
        }
    }
    QByteArray Stream(int property) const {
        const std::lock_guard guard(mutex_);
        const QByteArray stream = streams_.value(property);
        return {stream.constData(), stream.size()};  // shares nothing with the thread that goes on adding
    }

    const int listener_;
    const int datagrams_;
    std::atomic<int> client_ = -1;
    std::atomic<bool> isLoggedIn_ = false;
    std::atomic<bool> isStopping_ = false;
    QByteArray received_;

    mutable std::mutex mutex_;
    QByteArray properties_ = QByteArray(2048, '\0');
    QMap<int, QByteArray> streams_;
    QByteArrayList messages_;
    std::thread thread_;
};

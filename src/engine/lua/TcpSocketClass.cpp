#include "lua/TcpSocketClass.h"

#include <netinet/in.h>
#include <netinet/tcp.h>
#include <poll.h>
#include <sys/ioctl.h>
#include <sys/socket.h>
#include <unistd.h>

#include <cerrno>
#include <cstdint>
#include <utility>

namespace {
void SwitchOn(int descriptor, int option) {
    const int on = 1;
    setsockopt(descriptor, SOL_SOCKET, option, &on, sizeof(on));
}

/// Finds out within minutes that the other side has vanished without a word, as a tablet out of reach does. The system
/// alone would take two hours, and who comes back again and again would use up all places. A switch that starts anew
/// must not cost the connections, for the next command of their clients would be lost.
void KeepAsking(int descriptor) {
    SwitchOn(descriptor, SO_KEEPALIVE);
    for (const auto& [option, value] : {std::pair(TCP_KEEPIDLE, 30), {TCP_KEEPINTVL, 30}, {TCP_KEEPCNT, 10}}) {
        setsockopt(descriptor, IPPROTO_TCP, option, &value, sizeof(value));
    }
}

sockaddr_in AddressOf(std::uint32_t address, int port) {
    return {AF_INET, htons(static_cast<std::uint16_t>(port)), {htonl(address)}, {}};
}

long NothingOrEnded() { return errno == EAGAIN || errno == EWOULDBLOCK || errno == EINTR ? 0 : TcpSocketClass::ended; }
}  // namespace

TcpSocketClass::TcpSocketClass(TcpSocketClass&& other) noexcept : descriptor_(std::exchange(other.descriptor_, -1)) {}

TcpSocketClass& TcpSocketClass::operator=(TcpSocketClass&& other) noexcept {
    std::swap(descriptor_, other.descriptor_);
    return *this;
}

TcpSocketClass TcpSocketClass::Listen(int port) {
    TcpSocketClass socket(::socket(AF_INET, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0));
    SwitchOn(socket.descriptor_, SO_REUSEADDR);  // else a restart waits minutes for the port
    const sockaddr_in address = AddressOf(INADDR_ANY, port);
    if (bind(socket.descriptor_, reinterpret_cast<const sockaddr*>(&address), sizeof(address)) != 0 ||
        listen(socket.descriptor_, SOMAXCONN) != 0) {
        socket.Close();
    }
    return socket;
}

TcpSocketClass TcpSocketClass::Accept() const {
    pollfd waiting{descriptor_, POLLIN, 0};
    if (poll(&waiting, 1, 0) <= 0) return {};  // accept4 alone takes ten times as long to find nobody
    TcpSocketClass client(accept4(descriptor_, nullptr, nullptr, SOCK_NONBLOCK | SOCK_CLOEXEC));
    if (client.IsOpen()) KeepAsking(client.descriptor_);
    return client;
}

TcpSocketClass TcpSocketClass::Connect(std::uint32_t address, int port) {
    TcpSocketClass socket(::socket(AF_INET, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0));
    const int on = 1;
    setsockopt(socket.descriptor_, IPPROTO_TCP, TCP_NODELAY, &on, sizeof(on));  // devices get short requests
    const sockaddr_in peer = AddressOf(address, port);
    if (connect(socket.descriptor_, reinterpret_cast<const sockaddr*>(&peer), sizeof(peer)) != 0 &&
        errno != EINPROGRESS) {
        socket.Close();
    }
    return socket;
}

void TcpSocketClass::EndWhenUnheardFor(std::chrono::milliseconds time) {
    const auto limit = static_cast<unsigned>(time.count());
    setsockopt(descriptor_, IPPROTO_TCP, TCP_USER_TIMEOUT, &limit, sizeof(limit));
    KeepAsking(descriptor_);
}

bool TcpSocketClass::IsConnected() const {
    sockaddr_in peer{};
    socklen_t size = sizeof(peer);
    return getpeername(descriptor_, reinterpret_cast<sockaddr*>(&peer), &size) == 0;
}

void TcpSocketClass::Close() {
    if (IsOpen()) ::close(std::exchange(descriptor_, -1));
}

long TcpSocketClass::Read(std::span<char> buffer) {
    const ssize_t count = recv(descriptor_, buffer.data(), buffer.size(), 0);
    if (count == 0) return ended;
    return count > 0 ? count : NothingOrEnded();
}

long TcpSocketClass::Write(std::string_view bytes) {
    const ssize_t count = send(descriptor_, bytes.data(), bytes.size(), MSG_NOSIGNAL);
    return count >= 0 ? count : NothingOrEnded();
}

long TcpSocketClass::CountUnderway() const {
    int count = 0;
    ioctl(descriptor_, TIOCOUTQ, &count);
    return count;
}

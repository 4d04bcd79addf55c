#pragma once

#include <chrono>
#include <cstdint>
#include <span>
#include <string_view>

/// A TCP socket that never makes its caller wait: what cannot be done now is left for the next call. It needs no event
/// loop and belongs to no thread. Programs that the console starts don't inherit it.
class TcpSocketClass {
  public:
    /// What Read and Write return when the connection is over.
    static constexpr long ended = -1;

    TcpSocketClass() = default;
    TcpSocketClass(TcpSocketClass&& other) noexcept;
    TcpSocketClass& operator=(TcpSocketClass&& other) noexcept;
    ~TcpSocketClass() { Close(); }

    /// Listens on a port of every IPv4 address of the computer; the socket is closed when that fails.
    static TcpSocketClass Listen(int port);
    /// The next client that waits at a listening socket; a closed socket when there is none.
    TcpSocketClass Accept() const;
    /// Begins to connect to a port of an IPv4 address; the socket is closed when that fails at once.
    static TcpSocketClass Connect(std::uint32_t address, int port);
    /// The connection is over when nobody has taken in for so long what was written, as with a cable that is out. The
    /// system would go on trying for many minutes, and deliver it then. One that is silent ends within a
    /// minute, before the other side gives it up and the next line is lost.
    void EndWhenUnheardFor(std::chrono::milliseconds time);

    bool IsOpen() const { return descriptor_ >= 0; }
    /// The other side has accepted, and has not broken the connection off.
    bool IsConnected() const;
    int descriptor() const { return descriptor_; }
    void Close();
    /// How many bytes there were, 0 when none wait.
    long Read(std::span<char> buffer);
    /// How many bytes were taken, 0 when the other side has to read first.
    long Write(std::string_view bytes);
    /// How many of the bytes written have not reached the other side, as when it has no room for more.
    long CountUnderway() const;

  private:
    explicit TcpSocketClass(int descriptor) : descriptor_(descriptor) {}

    int descriptor_ = -1;
};

#pragma once

#include <QByteArray>
#include <functional>
#include <optional>

#include "core/EngineClock.h"
#include "lua/TcpSocketClass.h"

/// Reads and writes the memory of a networked I/O module: IEEE 1394 transactions over TCP, one at a time. It never
/// waits: a transaction is begun, and Poll ends it, when its response has come or a second has passed. Belongs to the
/// network thread.
class IoModuleLinkClass {
  public:
    /// Gets the data that were read, none for a write; nothing at all when the transaction failed. May begin the next.
    using Done = std::function<void(std::optional<QByteArray>)>;

    /// Begins to connect to an IPv4 address in dotted form.
    void OpenTcp(const QString& address);
    /// Closes the connection; a transaction under way is forgotten.
    void Reset();
    bool IsConnected() const { return socket_.IsConnected(); }
    bool IsBusy() const { return waiting_.has_value(); }
    void Poll();

    void ReadQuadlet(std::uint32_t address, Done done);
    void WriteQuadlet(std::uint32_t address, std::uint32_t value, Done done);
    void ReadBlock(std::uint32_t address, std::uint16_t length, Done done);
    void WriteBlock(std::uint32_t address, QByteArrayView data, Done done);

  private:
    enum class Request : std::uint8_t { WriteQuadlet = 0, WriteBlock = 1, ReadQuadlet = 4, ReadBlock = 5 };
    struct Transaction {
        Request request;
        std::uint32_t address;
        qsizetype dataLength;  ///< of the response
        EngineTime deadline;
        Done done;
    };

    void Begin(Request request, std::uint32_t address, QByteArrayView body, qsizetype dataLength, Done done);
    void ReceiveBytes();
    void End(QByteArrayView response);

    TcpSocketClass socket_;
    std::uint8_t label_ = 0;
    std::optional<Transaction> waiting_;
    QByteArray received_;
};

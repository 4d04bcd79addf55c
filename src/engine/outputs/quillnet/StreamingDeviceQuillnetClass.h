#pragma once

#include <atomic>
#include <functional>

#include "core/Mailbox.h"
#include "outputs/protocols/StreamingDeviceClass.h"
#include "outputs/quillnet/QuillnetNodeTable.h"
#include "outputs/quillnet/QuillnetProperties.h"

/// The console as a device of a Quillnet network, the maker's own protocol. It sends and hears DMX, announces itself,
/// answers for its properties and keeps a table of the other consoles, the gateways and the wall stations.
///
/// The socket and the keys belong to the network thread. What other threads want sent or changed waits in a mailbox for
/// that thread, so no caller meets a socket. What names a node that isn't known does nothing.
class StreamingDeviceQuillnetClass : public StreamingDeviceClass {
  public:
    explicit StreamingDeviceQuillnetClass(std::uint32_t bootNonce);

    /// How the other devices know this console. Two devices of one id would ignore each other, so without one from the
    /// settings it is drawn anew each time.
    const std::uint32_t deviceId;
    const std::uint32_t deviceType;

    // --- From every thread; QuillnetNodeTable tells what the lists hold ---

    QStringList ListConsoles() const { return nodes_.ListConsoles(deviceType); }
    /// Of the domain that the settings name.
    QStringList ListDomainMembers(std::span<const std::uint32_t> leftOut = {}) const;
    QStringList ListDomainNames() const { return nodes_.ListDomainNames(); }
    /// The console has no key of the domain that it was in before its start.
    bool NeedsPassword() const { return needsPassword_; }
    PortValues GetGatewayPortValues(std::uint32_t node) const { return nodes_.GetGatewayPortValues(node); }
    /// Three bytes for each port. Only those that the node doesn't have yet are sent, unless this is the last time.
    void SetGatewayPortConfig(std::uint32_t node, QByteArrayView config, bool isLast = false);
    void RenameNode(std::uint32_t node, const QString& name);
    /// The node shows where it is.
    void SetNodeIdentify(std::uint32_t node, bool isOn);
    /// Asks whoever has them for the levels of some universes.
    void RequestInput(const UniverseMask& universes);

    /// The hash of the domain's password.
    void SetUserKey(const QByteArray& key);

    // --- For the network thread ---

    void Configure(const NetworkAdapter& adapter) override;
    void AddSockets(std::vector<int>& sockets) const override;
    void Receive() override;
    EngineTime Service(EngineTime now) override;
    /// False when its PDUs are damaged.
    bool TakeDatagram(QByteArrayView datagram);

  protected:
    void Send(const UniverseFrame& frame) override;

  private:
    void Post(std::function<void()> command);

    bool DispatchPdus(QByteArrayView pdus, const quillnet::Origin& origin);
    bool DispatchPdu(const quillnet::Item& pdu, const quillnet::Origin& origin);
    bool OpenSignedEnvelope(QByteArrayView content, const quillnet::Origin& origin);
    void AnswerGetProperties(QByteArrayView ids, const quillnet::Origin& origin);
    void StoreInputBlock(QByteArrayView content);

    QByteArray NextHeader(std::uint32_t destination);
    /// Where nobody is at an address, what is sent there keeps its room for seconds. Light doesn't wait for that, one
    /// message after the other.
    void SendMessages(const QuillnetNodeTable::Messages& messages);
    /// False when nothing was sent.
    bool SendSigned(std::uint32_t node, const QByteArray& pdu);
    void SendAnnounce();

    QuillnetNodeTable nodes_;
    Mailbox<std::function<void()>> commands_{4096};

    QuillnetSecurity security_;
    std::atomic<bool> needsPassword_;
    QuillnetProperties properties_;
    UdpPort port_;
    bool hasRoom_ = true;  ///< for messages, as of the last one
    NetworkAdapter adapter_;
    std::uint16_t sequence_ = 0;
    EngineTime nextAnnounce_ = EngineTime::min();
    EngineTime nextSweep_ = EngineTime::min();
    std::vector<QByteArray> blockHeads_;  ///< for each universe, what stands before its levels
    std::vector<Datagram> datagrams_;
};

/// The console's; null while the network doesn't run.
StreamingDeviceQuillnetClass* FindQuillnet();
/// A random id for a console.
std::uint32_t DrawQuillnetId();

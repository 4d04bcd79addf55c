#pragma once

#include <QStringList>
#include <map>
#include <mutex>
#include <optional>
#include <span>
#include <vector>

#include "core/EngineClock.h"
#include "outputs/quillnet/QuillnetWire.h"

/// Another device on the Quillnet network: a console, or a gateway with ports. A wall station is a gateway whose ports
/// are its controls.
struct QuillnetNode {
    /// The ids that are asked for, each with its last value.
    using Properties = std::map<std::uint16_t, QByteArray>;

    bool IsGateway() const;
    /// Where datagrams for it go.
    std::uint32_t Route() const { return isViaGroup ? quillnet::allDevicesGroup : address; }

    std::uint32_t id = 0;
    std::uint32_t type = 0;  ///< 0 until it has announced itself
    std::uint32_t address = 0;
    EngineTime lastSeen;
    bool isSeen = false;  ///< lately, as of the last sweep
    bool hasInfo = false;
    int unansweredQueries = 0;
    bool isViaGroup = false;  ///< it doesn't answer at its address
    bool isSecured = false;   ///< its last envelope was signed with a key of the domain
    std::uint64_t peerCounter = 0;
    Properties properties;
    std::vector<Properties> ports;
};

/// The values of a gateway's ports. One that has not answered yet has none, which is not the same as 0.
using PortValues = std::vector<std::optional<std::uint8_t>>;

/// PDUs on their way to a node.
struct QuillnetMessage {
    std::uint32_t destination;
    std::uint32_t address;
    QByteArray pdus;
};

/// The devices that the console has heard of, and what they have answered. Anybody on the network can add one, so there
/// is a limit: at it, the node that has been silent for longest makes room, or the new one stays out.
///
/// Every thread may call; each operation holds the table's own lock, for a moment and around no socket. Those that have
/// something to ask of nodes return the messages.
class QuillnetNodeTable {
  public:
    static constexpr std::size_t mostNodes = 1024;
    using Messages = std::vector<QuillnetMessage>;

    // --- What the network tells ---

    /// Of a known node.
    void NoteSeen(std::uint32_t id);
    Messages HandleAnnounce(QByteArrayView content);
    /// The sender's counter of a genuine envelope, nothing for a forged one.
    void NoteEnvelope(std::uint32_t id, std::optional<std::uint64_t> peerCounter);
    /// Port 0 is the node itself. Only what was asked for is kept.
    Messages StoreReply(std::uint32_t id, QByteArrayView properties, int port);
    /// Marks who is still there, and asks everyone again.
    Messages SweepNodes();
    Messages QueryNode(std::uint32_t id);

    struct Peer {
        std::uint32_t route;
        std::uint64_t counter;
    };
    std::optional<Peer> FindPeer(std::uint32_t id) const;
    /// Makes the node when it is new.
    std::uint64_t GetPeerCounter(std::uint32_t id);

    // --- For the console ---

    /// "address,name" of each device of the same family as this type.
    QStringList ListConsoles(std::uint32_t ownType) const;
    /// "id,name,letters of the ports" and perhaps ",GANGS2" of each gateway that has proved to be of that domain.
    QStringList ListDomainMembers(const QString& domain, std::span<const std::uint32_t> leftOut) const;
    QStringList ListDomainNames() const;
    /// Of every port, as far as it has told; empty for a node that is no gateway.
    PortValues GetGatewayPortValues(std::uint32_t id) const;
    /// Three bytes for each port. Returns the ports, from 0, for which they are new, or all of them: what a port said
    /// of itself may be out of date.
    std::vector<int> ChangePortConfig(std::uint32_t id, QByteArrayView config, bool isForAll = false);

  private:
    QuillnetNode* Find(std::uint32_t id);
    const QuillnetNode* Find(std::uint32_t id) const;
    /// Null when there is no room.
    QuillnetNode* FindOrCreateNode(std::uint32_t id);

    mutable std::mutex mutex_;
    std::map<std::uint32_t, QuillnetNode> nodes_;
    std::vector<std::uint32_t> gatewayIds_;  ///< in the order in which they came
};

inline constexpr qsizetype portConfigSize = 3;

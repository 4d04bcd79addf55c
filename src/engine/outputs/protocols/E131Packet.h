#pragma once

#include <QByteArray>
#include <QUuid>
#include <optional>

#include "core/Dmx.h"

/// Which kind of sACN a packet is.
enum class E131Vector : std::uint32_t {
    Plain = 4,
    Secured = 0x42520001,  ///< with a tag behind it by which receivers know the sender
};
/// The length of what stands behind a secured packet.
inline constexpr std::uint16_t securedTailSize = 28;

/// A universe of sACN that arrived. The levels are part of the datagram.
struct E131Packet {
    E131Vector vector{};
    QUuid cid;  ///< of the sender
    std::uint16_t universe = 0;
    std::uint8_t startCode = 0;
    QByteArrayView levels;
    QByteArrayView datagram;
};
/// Nothing for what is no whole packet of DMX.
std::optional<E131Packet> ParseE131(QByteArrayView datagram);

/// What stands before the levels of a universe that the console sends. It is made once; only the priority and the
/// number of the packet change.
class E131UniverseClass {
  public:
    E131UniverseClass(const QUuid& cid, std::uint16_t universe, std::uint8_t startCode, E131Vector vector);

    /// The header of a packet; holds until the next call.
    QByteArrayView MakeHeader(std::uint8_t priority, std::uint8_t sequence);
    std::uint16_t universe() const { return universe_; }

    /// The multicast address of a universe.
    static constexpr std::uint32_t GroupOf(std::uint16_t universe) { return 0xEFFF0000 + universe; }

  private:
    std::uint16_t universe_;
    QByteArray header_;
};

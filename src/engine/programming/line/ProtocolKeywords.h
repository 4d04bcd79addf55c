#pragma once

#include <algorithm>

#include "outputs/ProtocolType.h"
#include "programming/line/CmdLineClass.h"

/// A protocol on the command line. Patches take levels from it, and routes send to it.
struct ProtocolKeyword {
    Key key;
    TokenId token;
    ProtocolType device{};        ///< for routes
    std::uint32_t inputCode = 0;  ///< in input addresses; 0: no input of it can be patched
    const char* name = "";

    /// What levels come in by, also where fixtures and outputs can't follow them.
    ProtocolType GetInput() const { return inputCode == 0 ? device : static_cast<ProtocolType>(inputCode); }
};

inline constexpr ProtocolKeyword protocolKeywords[] = {
    {Key::ShowNet, TokenId::ShowNet, ProtocolType::ShowNet, 3, "Shownet"},
    {Key::Quillnet, TokenId::Quillnet, ProtocolType::Quillnet, 2, "Quillnet"},
    {Key::Sacn, TokenId::Sacn, ProtocolType::Sacn, 0, "E1.31"},
    {Key::KiNet, TokenId::KiNet, ProtocolType::KiNet, 6, "Color Kinetics"},
    {Key::ArtNet, TokenId::ArtNet, ProtocolType::ArtNet, 4, "Artnet"},
    {Key::Dmx, TokenId::Dmx, ProtocolType::ConsoleDmx, 7, "USB DMX"},
    {Key::DmxSparePins, TokenId::DmxSparePins, {}, 8, "USB DMX (pin 4+5)"},
};

/// The protocol that a command names, or null.
inline const ProtocolKeyword* FindProtocolKeyword(const CmdLineClass& line) {
    const auto* const found = std::ranges::find_if(
        protocolKeywords, [&](const ProtocolKeyword& protocol) { return line.HasToken(protocol.token); });
    return found == std::end(protocolKeywords) ? nullptr : found;
}

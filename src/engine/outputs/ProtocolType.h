#pragma once

#include <cstdint>

/// The protocols that carry DMX. Show files and input addresses hold these numbers.
enum class ProtocolType : std::int32_t {
    ConsoleDmx = 1,  ///< the console's own DMX ports
    Quillnet = 2,
    ShowNet = 3,
    ArtNet = 4,
    Sacn = 5,
    KiNet = 6,
    ConsoleDmxInput = 7,  ///< the console's own DMX ports, as input addresses name them
    SecuredSacn = 9,
};

#pragma once

#include "outputs/quillnet/QuillnetSecurity.h"

/// The console's own properties, as other Quillnet devices read and write them. Belongs to the network thread.
struct QuillnetProperties {
    /// The reply to a request for some ids, as it is to be sent; empty when there is nothing to say.
    QByteArray AnswerGetProperties(QByteArrayView ids, const quillnet::Origin& origin, std::uint64_t peerCounter);
    /// Takes those of the properties that may be written with this level. One that is cut short ends it.
    void ApplyProperties(QByteArrayView properties, quillnet::Level level);

    QuillnetSecurity& security;
    const std::uint32_t deviceId;
    std::uint32_t address = quillnet::announceGroup;  ///< that says "none" to the other devices
    std::uint32_t netmask = 0;
    std::uint32_t storedWord = 0;  ///< kept for whoever writes it
};

/// Names and other texts are cut to so many characters.
inline constexpr qsizetype longestQuillnetText = 255;

/*
 * Brings a panel's lamps in line with the show by sending what differs from shown_, and sends raw
 * messages to panels of the Midi type. The first UpdateFeedback builds the image; the second gets
 * the differences from TakeChanges and sends them in pieces behind a header. Everything leaves
 * through send_.
 */
#include "surfaces/panel/HardwarePanelClass.h"

#include <algorithm>
#include <span>

#include "core/Bytes.h"
#include "core/EngineLock.h"

void HardwarePanelClass::UpdateFeedback(SessionClass& session, bool isForced) {
    const auto image = [&] {
        // The guard covers only the building of the image and is released before anything is sent.
        const EngineGuard guard;
        return BuildPanelImage(session, identity_.type, identity_.id);
    }();
    if (image) UpdateFeedback(*image, isForced);
}

void HardwarePanelClass::UpdateFeedback(const LampImage& image, bool isForced) {
    constexpr qsizetype longestList = 50;
    if (identity_.type < PanelType::Programming || identity_.type > PanelType::ButtonWing) return;
    const char header[] = {static_cast<char>(identity_.id), static_cast<char>(identity_.secondId), 0x00, 0x05};
    const QByteArray changes = TakeChanges(image, isForced);
    // A pair takes two bytes, so the even limit never splits one: 60 changed lamps make 120 bytes
    // and go out as 50, 50 and 20.
    for (qsizetype at = 0; at < changes.size(); at += longestList) {
        send_(QByteArray(header, sizeof(header)).append(changes.mid(at, longestList)));
    }
}

/// Pairs of a lamp's number and what it shows.
QByteArray HardwarePanelClass::TakeChanges(const LampImage& image, bool isForced) {
    constexpr std::size_t allLamps = 0x81;
    const auto lamps = std::span(image).first(std::min(identity_.lampCount, image.size()));
    QByteArray changes;
    const auto add = [&](std::size_t number, Lamp lamp) {
        changes.append(static_cast<char>(number)).append(static_cast<char>(lamp));
    };
    for (std::size_t i = 0; i < lamps.size(); ++i) {
        // The exchange must stand before isForced, so that shown_ is updated in a forced run too.
        if (std::exchange(shown_[i], lamps[i]) != lamps[i] || isForced) add(i, lamps[i]);
    }
    // The check for changes also keeps lamps[0] from being read when there are no lamps.
    if (!changes.isEmpty() && std::ranges::count(lamps, lamps[0]) == std::ssize(lamps)) {
        changes.clear();
        add(allLamps, lamps[0]);
    }
    return changes;
}

void HardwarePanelClass::SendRawType1(QByteArrayView bytes) const {
    if (identity_.type == PanelType::Midi) send_(bytes);
}

void HardwarePanelClass::SendValueMessage(std::uint32_t value) const {
    ByteWriter message;
    message.Put(QByteArray::fromHex("F0 7E 00 04 00 00"));
    message.Big(value);
    message.Big<std::uint8_t>(0xF7);
    SendRawType1(message.bytes());
}

void HardwarePanelClass::SendClearMessage() const { SendRawType1(QByteArray::fromHex("F0 7E 00 04 00 00 F7")); }
void HardwarePanelClass::SendResetMessage() const { SendRawType1(QByteArray::fromHex("F0 7E 00 04 04 00 F7")); }

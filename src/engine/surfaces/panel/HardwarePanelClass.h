#pragma once

#include <QByteArray>
#include <functional>

#include "surfaces/panel/LampImage.h"

/// What a control panel is told: it remembers what the lamps show, so that only changes travel. It belongs to the
/// thread that serves the panel, which holds no lock while it sends.
class HardwarePanelClass {
  public:
    struct Identity {
        PanelType type;
        std::uint8_t id;
        std::uint8_t secondId;
        std::size_t lampCount;
    };
    using Send = std::function<void(QByteArrayView frame)>;

    HardwarePanelClass(const Identity& identity, Send send) : identity_(identity), send_(std::move(send)) {}

    /// Waits for the engine lock to read the session's lamps. Forced, all of them are sent, for a panel that may have
    /// lost some.
    void UpdateFeedback(SessionClass& session, bool isForced);
    /// The same with the image that the main console has made.
    void UpdateFeedback(const LampImage& image, bool isForced);

    void SendRaw(QByteArrayView bytes) const { send_(bytes); }
    // Only a MIDI panel hears these.
    void SendRawType1(QByteArrayView bytes) const;
    void SendValueMessage(std::uint32_t value) const;
    void SendClearMessage() const;
    void SendResetMessage() const;

  private:
    QByteArray TakeChanges(const LampImage& image, bool isForced);

    const Identity identity_;
    const Send send_;
    LampImage shown_{};
};

#pragma once

#include <QString>
#include <array>
#include <bitset>
#include <mutex>
#include <optional>

#include "core/Mailbox.h"
#include "outputs/DmxInput.h"
#include "surfaces/hardware/DmpPdu.h"
#include "surfaces/hardware/HardwareProperties.h"

/// Something that the operator did at the console.
struct ControlEvent {
    enum class Kind { Key, Fader, Encoder, Contact };
    Kind kind;
    int index;  ///< among those of its kind, from 0
    int value;  ///< a fader's level, an encoder's steps; else 0 for released or open
};

/// What the hardware server has reported. Its messages are decoded on the network thread, so that DMX, MIDI and
/// contacts reach the show however busy the screen is; every thread may fetch the results.
class HardwareReports {
  public:
    /// The last reports.
    struct State {
        std::array<std::uint8_t, hardware::faders.count> faders{};
        std::array<std::uint8_t, hardware::encoders.count> encoders{};
        std::array<std::uint8_t, hardware::keys.count> keys{};
        std::array<std::uint8_t, hardware::contacts.count> contacts{};
        std::array<std::uint8_t, hardware::dmxInput.count> dmxInput{};
        std::array<QString, hardware::revisions.count> revisions = {"---", "---", "---"};
        std::bitset<hardware::contacts.count> isContactSeen;
        std::bitset<hardware::faders.count> isFaderSeen;
        std::bitset<hardware::encoders.count> isEncoderSeen;
        std::uint8_t indicator = 0;
        std::uint8_t boardRevision = 0;
        std::uint8_t jumpers = 0;
    };

    /// The levels of the console's DMX input are stored there.
    explicit HardwareReports(DmxInput& dmxInput) : dmxInput_(dmxInput) {}

    void Decode(const DmpPdu& message);
    /// The server is gone. Keys that are down come up, for nobody will report their release, and the next server's
    /// encoders may count from anywhere. Faders and contacts stay as they are, and with them the light.
    void LetGo();

    State state() const;
    /// Takes up to so many of the bytes that came in on the serial line.
    QByteArray TakeSerialInput(qsizetype most);
    /// The flavour that the DMX sockets were given elsewhere, once.
    std::optional<std::uint8_t> TakeDmxFlavor();

    Mailbox<ControlEvent> controls{16384};  ///< keys, faders and encoders
    Mailbox<ControlEvent> contacts{256};
    bool havePlayedContacts = false;  ///< for the tick alone: a show has followed them
    Mailbox<QByteArray> midi{1024};
    Mailbox<QString> logLines{64};

  private:
    void TakeProperty(int address, std::uint8_t value, const QByteArray& data);
    void TakeKey(int key, std::uint8_t value);
    void TakeFader(int fader, std::uint8_t position);
    void TakeEncoder(int encoder, std::uint8_t counter);
    void TakeIdentity(int address, std::uint8_t value, const QByteArray& data);

    DmxInput& dmxInput_;
    std::int32_t lastAddress_ = 0;
    bool isDmxReported_ = false;  ///< by the message that is being decoded

    mutable std::mutex mutex_;
    State state_;
    QByteArray serialInput_;
    std::optional<std::uint8_t> dmxFlavor_;
};

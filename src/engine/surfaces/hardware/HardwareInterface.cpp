/*
 * Keeps a local copy of the lamps and settings for the hardware server, and hands the server's
 * reports on as Qt signals. The setters only change a block and mark it; tick, on a 20 ms timer,
 * sends the marked blocks through the network thread's client, and all blocks once the login count
 * has changed. DMX and MIDI go straight to the client, while serial bytes collect under their own
 * mutex for the tick. In the other direction the client's callbacks fill the shared reports, which
 * emitControls empties on the same timer.
 */
#include "surfaces/hardware/HardwareInterface.h"

#include <QDir>
#include <QFile>
#include <QHostInfo>

#include "core/Bytes.h"
#include "core/Edition.h"
#include "core/LogFileClass.h"
#include "core/SettingKeys.h"
#include "outputs/protocols/NetworkSupervisorThread.h"
#include "outputs/protocols/StreamingDeviceUsbDmxClass.h"
#include "outputs/quillnet/StreamingDeviceQuillnetClass.h"
#include "surfaces/hardware/AcnTcpClient.h"
#include "surfaces/hardware/HardwareReports.h"

namespace {
constexpr int tickMs = 20;
constexpr int bytesPerLed = 4;

QByteArray Byte(int value) { return QByteArray(1, static_cast<char>(value)); }

// The text "true" counts as 1; other values go through toInt, so "false" and text that is no
// number give 0. The usual value serves only where nothing is stored.
QByteArray StoredByte(const QString& key, int usual) {
    const QVariant value = GetSetting(key);
    if (!value.isValid()) return Byte(usual);
    return Byte(value.toString() == "true" ? 1 : value.toInt());
}

StreamingDeviceUsbDmxClass& ConsoleDmxDevice() {
    return static_cast<StreamingDeviceUsbDmxClass&>(*networkThread->FindDevice(ProtocolType::ConsoleDmx));
}

class PortsOfInterface : public DmxPortLink {
  public:
    explicit PortsOfInterface(HardwareInterface& hardware) : hardware_(hardware) {}
    void sendDMXData(QByteArrayView levels, int firstChannel) override { hardware_.sendDMXData(levels, firstChannel); }
    bool isUp() const override { return hardware_.isConnected(); }

  private:
    HardwareInterface& hardware_;
};

QString ReadServerName() {
    QFile file(QDir::homePath() + "/" + ProductDisplayName() + "/hardware_ip");
    return file.open(QIODevice::ReadOnly) ? QString::fromUtf8(file.readLine()).trimmed() : QString();
}

/// The first one; this computer's own when there is none.
std::uint32_t ChooseAddress(const QList<QHostAddress>& addresses) {
    // An address without an IPv4 form gives 0 here and is passed over. A failed lookup brings an
    // empty list and so ends at the local address.
    for (const QHostAddress& address : addresses) {
        if (address.toIPv4Address() != 0) return address.toIPv4Address();
    }
    return QHostAddress(QHostAddress::LocalHost).toIPv4Address();
}

DmpPdu SetRange(int property, const QByteArray& bytes) {
    return {.dataType = DmpPdu::RangeWithArray,
            .firstAddress = property,
            .addressCount = static_cast<std::int32_t>(bytes.size()),
            .data = bytes};
}
}  // namespace

HardwareInterface::HardwareInterface()
    : ledImage_{hardware::leds, QByteArray(ledCount * bytesPerLed, '\0'), false},
      backlight_{hardware::backlight, Byte(0), false},
      dmxFlavor_{hardware::dmxFlavor, Byte(ReadSetting(SettingKeys::dmxFlavor))},
      dmxPortEnables_{hardware::dmxPortEnables, StoredByte("DMXAEnable", 1) + StoredByte("DMXBEnable", 1)},
      serialMode_{hardware::serialMode, StoredByte("MPSerialMode", 2)},
      reports_(std::make_shared<HardwareReports>(ConsoleDmxDevice().input)),
      dmxPorts_(std::make_unique<PortsOfInterface>(*this)) {
    // The callbacks share ownership of the reports, because the client belongs to the network
    // thread and may call them after this object is gone.
    auto client =
        std::make_unique<AcnTcpClient>([reports = reports_](const DmpPdu& message) { reports->Decode(message); },
                                       [reports = reports_] { reports->LetGo(); });
    client_ = client.get();
    networkThread->AddPart(std::move(client));
    // A console keeps one id on the Quillnet network from its second start on.
    if (!GetSetting(SettingKeys::quillnetId.name).isValid())
        SetSettingUInt(SettingKeys::quillnetId.name, DrawQuillnetId());
    // Comes after client_ is set, since DMX may arrive from another thread as soon as the link
    // stands, and sendDMXData needs the client.
    ConsoleDmxDevice().SetLink(dmxPorts_.get());
    connectToHardware();
}

HardwareInterface::~HardwareInterface() {
    ConsoleDmxDevice().SetLink(nullptr);
    ledImage_.bytes.fill('\0');
    ledImage_.isMarked = true;
    isHardwareTestActive_ = true;  // keeps the indicators dark too
    // Called directly, as the timer will not fire again. It sends the dark lamps only if the
    // client is ready.
    tick();
}

void HardwareInterface::connectToHardware() {
    const QString server = ReadServerName();
    if (server.isEmpty()) return;
    if (const QHostAddress address(server); !address.isNull()) {
        client_->connectToServer(ChooseAddress({address}));
    } else {
        // The lookup returns at once and answers later on this thread's event loop; with this
        // object as its context, Qt drops the answer if the object has gone.
        QHostInfo::lookupHost(
            server, this, [this](const QHostInfo& host) { client_->connectToServer(ChooseAddress(host.addresses())); });
    }
    connect(&tickTimer_, &QTimer::timeout, this, &HardwareInterface::tick);
    connect(&tickTimer_, &QTimer::timeout, this, &HardwareInterface::emitControls);
    tickTimer_.setTimerType(Qt::PreciseTimer);
    tickTimer_.start(tickMs);
}

// --- What the console sets ---

void HardwareInterface::Block::Change(qsizetype at, QByteArrayView newBytes) {
    // Equal bytes leave the mark alone, so setting the same colour again costs no message. The
    // range must lie within the block, whose size stays the same.
    if (QByteArrayView(bytes).sliced(at, newBytes.size()) == newBytes) return;
    bytes.replace(at, newBytes.size(), newBytes);
    isMarked = true;
}

void HardwareInterface::setLed(int led, const QColor& colour, int level) {
    if (led < 0 || led >= ledCount) return;
    // Four bytes a lamp: led 46 starts at byte 184, with level, red, green and blue in that order.
    ledImage_.Change(led * bytesPerLed, Byte(level) + Byte(colour.red()) + Byte(colour.green()) + Byte(colour.blue()));
}

void HardwareInterface::setIndicatorLed(int indicator, int red, int level) {
    setLed(firstIndicatorLed + indicator, QColor(red, 0, 0), level);
}

void HardwareInterface::setBacklight(int level) { backlight_.Change(0, Byte(level)); }

// The new block is marked by default, so even an unchanged flavour is sent, and the tick will not
// let a waiting report replace it.
void HardwareInterface::setDMXFlavor(int flavor) { dmxFlavor_ = {hardware::dmxFlavor, Byte(flavor)}; }

void HardwareInterface::setDMXPortEnabled(int port, bool isEnabled) {
    if (port >= 0 && port < dmxPortEnables_.bytes.size()) dmxPortEnables_.Change(port, Byte(isEnabled ? 1 : 0));
    dmxPortEnables_.isMarked = true;
}

void HardwareInterface::setSerialMode(int mode) { serialMode_ = {hardware::serialMode, Byte(mode)}; }

void HardwareInterface::tick() {
    constexpr unsigned indicatorTicks = 50;
    constexpr unsigned backlightTicks = 20;
    if (!client_->isReady()) return;
    ++readyTicks_;
    // Counted in ready ticks of 20 ms, the indicators follow once a second and the backlight is
    // repeated every 400 ms. Both are handled before the loop, so that their marks go out in this
    // same tick.
    if (!isHardwareTestActive_ && readyTicks_ % indicatorTicks == 0) refreshIndicators();
    if (readyTicks_ % backlightTicks == 0) backlight_.isMarked = true;
    const std::optional<std::uint8_t> flavor = reports_->TakeDmxFlavor();
    // A flavour chosen here and not yet sent wins. Otherwise the reported one is kept without a
    // mark: it is not echoed, but a later server will be given it.
    if (flavor && !dmxFlavor_.isMarked) dmxFlavor_.bytes = Byte(*flavor);
    const int login = client_->logins();
    const bool isOtherServer = std::exchange(login_, login) != login;  // it knows nothing of what was sent so far
    for (Block* const block : {&ledImage_, &backlight_, &dmxFlavor_, &dmxPortEnables_, &serialMode_}) {
        if (!std::exchange(block->isMarked, false) && !isOtherServer) continue;
        client_->sendMessage(block == &backlight_ ? DmpPdu{.firstAddress = block->property, .data = block->bytes}
                                                  : SetRange(block->property, block->bytes));
    }
    sendSerialOutput();
}

void HardwareInterface::refreshIndicators() {
    // Reading a port's flag also clears it, so its lamp goes out after a period without DMX. The
    // flags are atomic because sendDMXData sets them from other threads.
    const bool isLit[] = {isPortActive_[0].exchange(false), isPortActive_[1].exchange(false),
                          reports_->state().indicator != 0};
    for (int indicator = 0; indicator < std::ssize(isLit); ++indicator) {
        const int level = isLit[indicator] ? 255 : 0;
        setIndicatorLed(indicator, level, level);
    }
}

// --- What leaves by the sockets ---

bool HardwareInterface::isConnected() const { return client_->isConnected(); }

void HardwareInterface::sendDMXData(QByteArrayView levels, int firstChannel) {
    constexpr int channels = 2 * universeSize;
    if (firstChannel < 0 || firstChannel >= channels) return;
    isPortActive_[static_cast<std::size_t>(firstChannel / universeSize)] = true;
    if (!client_->isReady()) return;
    // Cut at the end of port B, because the port enables follow directly: 272 + 1024 = 1296. From
    // channel 600 on, at most 424 levels go out.
    client_->sendDatagram(
        SetRange(hardware::dmxOutput + firstChannel, levels.toByteArray().left(channels - firstChannel)));
}

void HardwareInterface::sendMidiData(QByteArrayView bytes) { sendWithLength(hardware::midiOutput, bytes); }

void HardwareInterface::sendSerialData(QByteArrayView bytes) {
    constexpr qsizetype tooMuch = 65536;
    const std::lock_guard guard(serialMutex_);
    serialOutput_ += bytes;
    // A queue that reaches 65536 bytes is dropped whole, the new bytes included, so it cannot grow
    // without bound while the server is away.
    if (serialOutput_.size() >= tooMuch) serialOutput_.clear();
}

void HardwareInterface::sendSerialOutput() {
    constexpr qsizetype bytesPerTick = 1200;
    const std::lock_guard guard(serialMutex_);
    if (serialOutput_.isEmpty()) return;
    // The rest waits for later ticks: 3000 bytes leave as 1200, 1200 and 600.
    sendWithLength(hardware::serialOutput, serialOutput_.left(bytesPerTick));
    serialOutput_.remove(0, bytesPerTick);
}

void HardwareInterface::sendWithLength(int property, QByteArrayView bytes) {
    ByteWriter data;
    data.Big(static_cast<std::uint16_t>(bytes.size() + 2));  // the length counts itself
    data.Put(bytes);
    client_->sendMessage({.firstAddress = property, .data = data.bytes()});
}

// --- What the server reports ---

void HardwareInterface::emitControls() {
    reports_->logLines.Drain([](const QString& line) { engineLog.Write(line, LogCode::Hardware); });
    reports_->controls.Drain([this](const ControlEvent& event) {
        // Queued, so that the timer and the other keys go on while one of them holds a dialog open.
        const auto tell = [this, event] {
            if (event.kind == ControlEvent::Kind::Key) emit keyChanged(event.index, event.value != 0);
            if (event.kind == ControlEvent::Kind::Fader) emit faderMoved(event.index, event.value);
            if (event.kind == ControlEvent::Kind::Encoder) emit encoderTurned(event.index, event.value);
        };
        QMetaObject::invokeMethod(this, tell, Qt::QueuedConnection);
    });
}

void HardwareInterface::reportFaders() {
    // Works on a copy, so no lock is held while the listeners run. Faders not yet reported are
    // left out, as their stored 0 is no real position.
    const HardwareReports::State state = reports_->state();
    for (std::size_t fader = 0; fader < state.faders.size(); ++fader) {
        if (state.isFaderSeen[fader]) emit faderMoved(static_cast<int>(fader), ByteToLevel(state.faders[fader]));
    }
}

QByteArray HardwareInterface::readSerialInput(qsizetype most) { return reports_->TakeSerialInput(most); }
// The bytes are copied while the temporary state still exists; a view returned in their place
// would dangle.
QByteArray HardwareInterface::dmxInput() const { return QByteArrayView(reports_->state().dmxInput).toByteArray(); }
QByteArray HardwareInterface::contactInputs() const { return QByteArrayView(reports_->state().contacts).toByteArray(); }
QString HardwareInterface::consoleRevision() const { return reports_->state().revisions[0]; }
QString HardwareInterface::satellite0Revision() const { return reports_->state().revisions[1]; }
QString HardwareInterface::satellite1Revision() const { return reports_->state().revisions[2]; }
int HardwareInterface::boardRevision() const { return reports_->state().boardRevision; }
int HardwareInterface::jumpers() const { return reports_->state().jumpers; }

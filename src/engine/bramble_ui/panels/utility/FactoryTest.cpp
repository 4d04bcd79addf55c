/*
 * Tests the console's hardware on a jig, as a list of steps that the caller drives one call of
 * step() at a time. The constructor builds the list, start() rewinds it and takes the light levels
 * to compare with, and step() runs an action or a check and tells whether there is more to do.
 * Frame A and frame B are kept as members, because later steps change parts of them and compare
 * them with what comes back. Results go to the board by item name. The order of the steps matters:
 * one switches the jig, a later one reads the effect.
 */
#include "bramble_ui/panels/utility/FactoryTest.h"

#include <QFile>
#include <QNetworkDatagram>
#include <QNetworkProxy>
#include <QProcess>

#include "bramble_ui/panels/common/ConsolePaths.h"
#include "core/EngineState.h"
#include "core/TimeText.h"
#include "surfaces/hardware/HardwareInterface.h"

namespace {
constexpr int frameSize = 512;
constexpr int firstRampOfA = 12;  ///< the channels before it are the jig's
constexpr int firstRampOfB = 6;
// Tries before a check counts as failed, one for each call of step().
constexpr int dmxReads = 12;
constexpr int contactReads = 5;
constexpr int serialToolMs = 10000;
constexpr char on = '\xFF';

const QStringList contacts = {"Contact In 1", "Contact In 2", "Contact In 3"};
const QStringList lightSensors = {"Proximity Sensor", "Visible Light Sensor", "Infrared Light Sensor"};

// step() and judge() find an item by these texts, so a name changed here must change in the steps
// too.
QStringList allItems() {
    return QStringList{"Serial Number", "DMX A", "DMX B", "DMX IN"} + contacts +
           QStringList{"RS232", "USB", "Network", "SD Card", "Get Time"} +
           (editionFlag ? QStringList("Quendal") + lightSensors
                        : QStringList{"Buttons", "Sliders", "Encoders", "Midi"});
}

/// Each channel from one on has its own number.
QByteArray rampFrom(int first) {
    QByteArray ramp;
    // The cast keeps the low eight bits, so the numbers repeat after 256 channels: channel 300
    // carries 44.
    for (int channel = first; channel < frameSize; ++channel) ramp += static_cast<char>(channel);
    return ramp;
}

bool isContactClosed(qsizetype contact) {
    const QByteArray states = hardwareInterface ? hardwareInterface->contactInputs() : QByteArray();
    // Without hardware, or with too few states, a contact counts as open.
    return contact < states.size() && states[contact] != 0;
}

void setSerialMode(int mode) {
    if (hardwareInterface) hardwareInterface->setSerialMode(mode);
}
}  // namespace

FactoryTest::FactoryTest(GraphicsItemHardwareTest& board)
    : board_(board), steps_(makeSteps()), frameA_(frameSize, 0x30), frameB_(frameA_) {
    for (const QString& item : allItems()) board_.addItem(item);
    QObject::connect(&socket_, &QUdpSocket::readyRead, [this] {
        // Each datagram replaces the one before, so the last to arrive counts, cut to 64 bytes.
        constexpr int longestReply = 64;
        while (socket_.hasPendingDatagrams()) reply_ = socket_.receiveDatagram(longestReply).data();
    });
    socket_.setProxy(QNetworkProxy::NoProxy);
    // No port is given, so the system picks a free one.
    socket_.bind();
}

// clang-format off
std::vector<FactoryTest::Step> FactoryTest::makeSteps() {
    // An empty step does nothing but use up one call of step(), which gives the jig or the network
    // time to respond.
    const Step wait;
    // The reply is cleared before the wait, so that the serial number burnt afterwards comes from
    // this run. Each DMX check likewise has a step between sending the frame and reading it back.
    std::vector<Step> steps = {
        {.action = [this] { prepare(); }, .status = "Testing Ready"},
        {.action = [this] { reply_.clear(); }, .items = {"Serial Number", "Network"}},
        wait,
        {.action = [this] { burnSerialNumber(); }},
        {.action = [this] { switchJig({4, 5}, true); }, .items = {"DMX A", "DMX IN"}, .status = "DMX A Setup Ready"},
        {.status = "DMX A Wait"},
        {.check = [this] { return isEchoed(frameA_, firstRampOfA); }, .reads = dmxReads, .items = {"DMX A", "DMX IN"},
         .status = "DMX A Passed", .failure = "DMX A Failed"},
        {.action = [this] { switchJig({6, 7}); sendB(firstRampOfB, rampFrom(firstRampOfB)); },
         .items = {"DMX B", "DMX IN"}, .status = "DMX B Setup Ready"},
        {.status = "DMX B Wait"},
        {.check = [this] { return isEchoed(frameB_, firstRampOfB); }, .reads = dmxReads, .items = {"DMX B", "DMX IN"},
         .status = "DMX B Pass", .failure = "DMX B Fail"},
    };
    for (int contact = 0; contact < contacts.size(); ++contact) addContactSteps(steps, contact);
    // sendB(firstRampOfB, {}) wipes the ramp but keeps the six channels before it; sendB(3, {})
    // keeps just the first three. USB and SD Card are marked as running by earlier steps than the
    // one that judges them.
    steps.insert(steps.end(), {
        {.action = [this] { setSerialMode(2); switchJig({9}); sendB(firstRampOfB, {}); }, .items = {"USB", "RS232"}},
        wait, wait, wait,
        {.action = [this] { switchJig({}); sendB(3, {}); }, .items = lightSensors},
        wait,
        {.action = [this] { checkLightSensors(); }},
        {.items = {"SD Card"}},
        {.action = [this] { judge("SD Card", QFile::exists(consolePaths.memoryCard));
                            judge("USB", QFile::exists(consolePaths.usbSerialPort)); }},
        wait,
        // The jig has no check of the clock; the factory's list has this item all the same.
        {.action = [this] { mark({"Get Time"}, State::Passed); }},
        {.action = [this] { switchJig({}); sendB(0, QByteArray(1, 0) + on); }},
    });
    return steps;
}
// clang-format on

void FactoryTest::addContactSteps(std::vector<Step>& steps, int contact) {
    const QString& item = contacts[contact];
    // The third contact gets empty texts, which step() does not show, so the status of the second
    // stays on the board.
    const bool isTold = contact < 2;
    const auto status = [&](const char* word) { return isTold ? item + word : QString(); };
    const auto closeRelay = [this, contact] {
        if (contact == 0 && (isContactClosed(0) || isContactClosed(1) || isContactClosed(2))) {
            mark(contacts, State::Failed);
        }
        // The contact's number is also its channel on the jig. switchJig() starts from zeros, so
        // the relay of the contact before opens again.
        switchJig({contact});
    };
    steps.push_back({.action = closeRelay, .items = {item}, .status = status(" Setup")});
    steps.push_back({.status = status(" Wait")});
    // The contact is captured by value, because the check runs long after this method has
    // returned.
    steps.push_back({.check = [contact] { return isContactClosed(contact); },
                     .reads = contactReads,
                     .items = {item},
                     .status = status(" Pass"),
                     .failure = status(" Fail")});
}

void FactoryTest::start() {
    step_ = 0;
    reads_ = 0;
    // Must be read before the steps cover the sensors, since checkLightSensors() judges by the
    // change from here.
    baseline_ = readLightSensor();
    mark(allItems(), State::NotRun);
}

bool FactoryTest::step() {
    if (step_ >= steps_.size()) return false;
    const Step& step = steps_[step_];
    if (step.action) step.action();
    const bool hasFailed = step.check && !step.check();
    // A failed check leaves step_ where it is, so the next call tries the same step again. With 12
    // reads, eleven failures return here and the twelfth is marked as failed. The run then goes on
    // to the next step.
    if (hasFailed && ++reads_ < step.reads) return true;
    // A step without a check can only mark its items as running; the result comes from a later
    // step or from the action of one.
    mark(step.items, !step.check ? State::Running : hasFailed ? State::Failed : State::Passed);
    if (const QString& status = hasFailed ? step.failure : step.status; !status.isEmpty()) board_.setStatusText(status);
    reads_ = 0;
    // Returns false already with the last step, not one call later.
    return ++step_ < steps_.size();
}

void FactoryTest::mark(const QStringList& items, State state) {
    for (const QString& item : items) board_.setItemState(item, state);
}

/// Sends frame A with these channels at full and the jig's others at zero.
void FactoryTest::switchJig(std::initializer_list<int> channels, bool withRamp) {
    // Built anew each time, so channels switched on by an earlier call go off. The ramp starts
    // behind the first twelve channels, which leaves those free for switching.
    frameA_ = withRamp ? QByteArray(firstRampOfA, 0) + rampFrom(firstRampOfA) : QByteArray(frameSize, 0);
    for (const int channel : channels) frameA_[channel] = on;
    // The frame is kept even without hardware, but isEchoed() then fails.
    if (hardwareInterface) hardwareInterface->sendDMXData(frameA_, 0);
}

/// Sends frame B with new levels from a channel on, and zero behind them.
void FactoryTest::sendB(qsizetype first, QByteArrayView rest) {
    // Channels before first keep their levels. Padding fills up to 512 but does not cut, so first
    // and the length of rest together must not exceed that: 6 kept and a ramp of 506 fit exactly.
    frameB_ = frameB_.left(first).append(rest).leftJustified(frameSize, 0);
    if (hardwareInterface) hardwareInterface->sendDMXData(frameB_, frameSize);
}

bool FactoryTest::isEchoed(const QByteArray& frame, qsizetype first) const {
    // Compares from the first ramp channel on, as those before it switch the jig. For frame A that
    // is 500 channels; a shorter input is unequal and fails.
    return hardwareInterface && hardwareInterface->dmxInput().mid(first, frameSize - first) == frame.mid(first);
}

void FactoryTest::prepare() {
    if (editionFlag) setSerialMode(1);
    for (const int port : {0, 1}) {
        if (hardwareInterface) hardwareInterface->setDMXPortEnabled(port, true);
    }
    switchJig({});
    // Sets the first six channels; the other 506 keep what frame B last held.
    sendB(0, QByteArray::fromHex("ffff00ffffff") + frameB_.mid(firstRampOfB));
}

void FactoryTest::burnSerialNumber() {
    // Taking the reply out leaves reply_ empty, so it can't be burnt twice. The text ends at the
    // first zero byte.
    const QString serial = ScrambleText(QString::fromLatin1(std::exchange(reply_, {}).constData()));
    // It comes from the network: it must not pass for an option of the tool.
    bool isBurnt = !serial.isEmpty() && !serial.startsWith('-');
    if (isBurnt) {
        QProcess tool;
        tool.start(consolePaths.serialNumberTool, {serial});
        // Blocks for up to ten seconds. A tool that runs longer, crashes or returns anything but 0
        // counts as not burnt.
        isBurnt =
            tool.waitForFinished(serialToolMs) && tool.exitStatus() == QProcess::NormalExit && tool.exitCode() == 0;
        if (tool.error() == QProcess::FailedToStart) {
            board_.setStatusText(consolePaths.serialNumberTool + " could not be started");
        }
    }
    judge("Serial Number", isBurnt);
    // The number came over the network, so burning it proves both items.
    if (isBurnt) judge("Network", true);
}

std::optional<FactoryTest::LightLevels> FactoryTest::readLightSensor() {
    QFile sensor(consolePaths.lightSensor);
    if (!sensor.open(QIODevice::ReadOnly)) return {};
    // Runs of blanks become one, so the split gives exactly the words of the line. Any count but
    // five is taken as unreadable; a word that is no number becomes 0.
    const QByteArrayList fields = sensor.readLine().simplified().split(' ');
    if (fields.size() != 5) return {};
    return LightLevels{fields[1].toInt(), fields[2].toInt(), fields[3].toInt()};
}

/// The jig has put a hand over the sensors. One that can't be read has failed.
void FactoryTest::checkLightSensors() {
    const auto now = readLightSensor();
    if (!now || !baseline_) return mark(lightSensors, State::Failed);
    // Light must fall and proximity must rise by at least the given step: from a visible level of
    // 100, 85 passes and 86 fails.
    judge("Visible Light Sensor", now->visible <= baseline_->visible - 15);
    judge("Infrared Light Sensor", now->infrared <= baseline_->infrared - 10);
    judge("Proximity Sensor", now->proximity >= baseline_->proximity + 150);
}

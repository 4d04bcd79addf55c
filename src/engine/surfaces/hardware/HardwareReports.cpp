/*
 * Turns the server's property messages into stored state and into events for other threads. Decode
 * works out which addresses a message covers and gives each to TakeProperty, which sorts them by
 * range. Keys, faders, encoders and contacts are posted only when they bring news, while the DMX
 * levels are stored once per message that holds some. One mutex guards the state, the serial bytes
 * and the flavour between Decode and the methods that fetch them.
 */
#include "surfaces/hardware/HardwareReports.h"

#include <algorithm>

using namespace hardware;

namespace {
/// Bytes and texts come behind a word with their length.
QByteArray BehindLength(const QByteArray& data) { return data.mid(2); }

/// Stores what is reported; true when it is news.
bool Update(std::uint8_t& stored, std::uint8_t value) { return std::exchange(stored, value) != value; }

/// The byte of a message for a place in its range.
std::uint8_t ValueAt(const DmpPdu& message, std::int64_t place) {
    // Types that sort below RangeWithArray hold one value for all their addresses. A byte that is
    // missing from the data reads as 0.
    if (message.dataType < DmpPdu::RangeWithArray) place = 0;
    return place < message.data.size() ? static_cast<std::uint8_t>(message.data.at(place)) : 0;
}
}  // namespace

void HardwareReports::Decode(const DmpPdu& message) {
    // A relative address counts from the end of the message before: after address 28 with count 4
    // and increment 1 that is 31, so a relative 1 means 32. The end is noted even for messages
    // that are then ignored, or the next relative one would be misplaced.
    const std::int64_t first = std::int64_t{message.firstAddress} + (message.isRelative ? lastAddress_ : 0);
    const std::int64_t increment = message.addressIncrement;
    lastAddress_ = static_cast<std::int32_t>(first + message.addressCount * increment - 1);
    const int vector = message.vector;
    if (vector != DmpPdu::GetPropertyReply && vector != DmpPdu::Event && vector != DmpPdu::SyncEvent) return;

    const std::int64_t count = increment < 1 ? std::min(message.addressCount, 1) : message.addressCount;
    const std::int64_t step = std::max<std::int64_t>(increment, 1);
    // Addresses past the last reported property would do nothing, so a huge count is cut there and
    // cannot keep the loop busy.
    const std::int64_t end = std::min<std::int64_t>(first + count, lastReported + 1);
    const std::lock_guard guard(mutex_);
    // Skips the places whose address is negative: from -3 with step 2 the first place is 2, at
    // address 1.
    for (std::int64_t place = first < 0 ? (step - 1 - first) / step : 0; first + place * step < end; ++place) {
        TakeProperty(static_cast<int>(first + place * step), ValueAt(message, place), message.data);
    }
    // Also levels that stay as they are: the input would count as silent otherwise.
    if (std::exchange(isDmxReported_, false)) dmxInput_.Store({0, QByteArrayView(state_.dmxInput).toByteArray()});
}

void HardwareReports::LetGo() {
    const std::lock_guard guard(mutex_);
    // Goes through TakeKey, so only the keys that were down post a release.
    for (int key = 0; key < keys.count; ++key) TakeKey(key, 0);
    state_.isEncoderSeen.reset();
    lastAddress_ = 0;
}

void HardwareReports::TakeProperty(int address, std::uint8_t value, const QByteArray& data) {
    constexpr qsizetype mostSerialInput = 32768;
    if (faders.Holds(address)) {
        TakeFader(address - faders.first, value);
    } else if (encoders.Holds(address)) {
        TakeEncoder(address - encoders.first, value);
    } else if (keys.Holds(address)) {
        TakeKey(address - keys.first, value);
    } else if (dmxInput.Holds(address)) {
        state_.dmxInput[address - dmxInput.first] = value;
        isDmxReported_ = true;
    } else if (hardware::contacts.Holds(address)) {
        const int contact = address - hardware::contacts.first;
        // Update stands first because it also stores the value. A first report counts as news even
        // if it equals the initial 0.
        if (!Update(state_.contacts[contact], value) && state_.isContactSeen[contact]) return;
        state_.isContactSeen.set(contact);
        contacts.Post({ControlEvent::Kind::Contact, contact, value});
    } else if (address == dmxFlavor) {
        dmxFlavor_ = value;
    } else if (address == indicator) {
        state_.indicator = value;
    } else if (address == midiInput) {
        midi.Post(BehindLength(data));
    } else if (address == serialInput) {
        serialInput_ += BehindLength(data);
        if (serialInput_.size() > mostSerialInput) serialInput_.clear();
    } else {
        TakeIdentity(address, value, data);
    }
}

void HardwareReports::TakeKey(int key, std::uint8_t value) {
    if (Update(state_.keys[key], value)) controls.Post({ControlEvent::Kind::Key, key, value});
}

void HardwareReports::TakeFader(int fader, std::uint8_t position) {
    if (!Update(state_.faders[fader], position) && state_.isFaderSeen[fader]) return;
    state_.isFaderSeen.set(fader);
    controls.Post({ControlEvent::Kind::Fader, fader, ByteToLevel(position)});
}

void HardwareReports::TakeEncoder(int encoder, std::uint8_t counter) {
    constexpr int halfRound = 128;
    constexpr int round = 255;  // not 256, as the server counts
    // From 250 to 3 the difference is -247, which becomes 8; from 3 to 250 it becomes -8. The
    // first counter after the start or after LetGo only sets the base and posts nothing.
    int steps = counter - std::exchange(state_.encoders[encoder], counter);
    if (std::abs(steps) > halfRound) steps += steps < 0 ? round : -round;
    if (steps != 0 && state_.isEncoderSeen[encoder]) controls.Post({ControlEvent::Kind::Encoder, encoder, steps});
    state_.isEncoderSeen.set(encoder);
}

/// What the hardware says about itself.
void HardwareReports::TakeIdentity(int address, std::uint8_t value, const QByteArray& data) {
    constexpr const char* headings[] = {"Consoled Rev: ", "Satellite 0 Rev: ", "Satellite 1 Rev: "};
    if (revisions.Holds(address)) {
        const int board = address - revisions.first;
        // Read through the plain pointer, the text ends at its first zero byte.
        state_.revisions[board] = QString::fromUtf8(BehindLength(data).constData());
        logLines.Post(headings[board] + state_.revisions[board]);
    } else if (address == boardRevision && !data.isEmpty()) {
        state_.boardRevision = static_cast<std::uint8_t>(value + 1);
        logLines.Post("Board Rev: " + QString::number(state_.boardRevision + 1));
    } else if (address == jumpers && !data.isEmpty()) {
        state_.jumpers = value;
        logLines.Post("Jumpers: " + QString::number(value));
    }
}

HardwareReports::State HardwareReports::state() const {
    const std::lock_guard guard(mutex_);
    return state_;
}

std::optional<std::uint8_t> HardwareReports::TakeDmxFlavor() {
    const std::lock_guard guard(mutex_);
    // A report is handed out once; of several between two calls only the last is seen.
    return std::exchange(dmxFlavor_, std::nullopt);
}

QByteArray HardwareReports::TakeSerialInput(qsizetype most) {
    const std::lock_guard guard(mutex_);
    const QByteArray bytes = serialInput_.left(most);
    serialInput_.remove(0, bytes.size());
    return bytes;
}

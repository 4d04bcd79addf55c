/*
 * Translates between calls or variables of the engine and the framed messages of QZM devices.
 * Outgoing calls put their bytes together and hand them to SendCommand, which frames them and
 * broadcasts them through the API server. Incoming frames go through HandlePacket, which has
 * DecodeFrame restore the zeros, picks the meaning by type and length, and sets variables on the
 * page bound to the device. The bindings serve only this incoming way. What is malformed, unknown
 * or unbound is dropped without a report.
 */
#include "triggers/QzmLinkClass.h"

#include <algorithm>
#include <utility>

#include "lua/TelnetServerClass.h"
#include "records/ShowSettings.h"
#include "triggers/VariableClass.h"

namespace {
// A message is cut at its zeros into blocks, each led by a code: its length and 1 in the low five bits.
constexpr int codeMask = 31;  // as a code: the last block, which no zero follows
// The first code has its upper three bits free for the header.
constexpr int headerShift = 5;
constexpr qsizetype longestFrame = 31;
constexpr qsizetype longestInput = 80;

enum MessageType : std::uint8_t { Scene = 23, Lock = 24, Button = 'D', Extended = '_' };
enum ExtendedType : std::uint8_t {
    Slider = 4,
    Sliders = 6,
    LongSlider = 19,
    SlidersFrom = 20,
    Switch = 23,
    Lamp = 24,
};

bool IsActive() { return showSettings == nullptr || showSettings->console.corlithPort != 0; }
// Rounds down: 255 gives 100, but 254 gives 99.
int Percent(int level) { return level * 100 / 255; }
}  // namespace

void QzmLinkClass::SendCommand(int header, std::uint8_t command, QByteArrayView data) const {
    if (!IsActive() || apiServer == nullptr) return;
    // The start, the first code, the length and the command; each further zero becomes the code of the next block.
    std::string frame{0, 0, 1, static_cast<char>(command)};
    frame.append(data.begin(), data.end());
    // Within this limit no two zeros are more than 29 bytes apart, so a block's code can't be
    // mistaken for the 31 that marks the last one.
    if (std::ssize(frame) > longestFrame) return;
    frame[2] = static_cast<char>(frame.size());
    // Scene 0 for device 5 is 0, 0, 6, 5, 23, 0 before this loop and 0, 4, 6, 5, 23, 31 after it:
    // the next zero is 4 bytes on, and none follows that.
    for (std::size_t code = 1, next; code != std::string::npos; code = next) {
        next = frame.find('\0', code + 1);
        frame[code] = static_cast<char>(next == std::string::npos ? codeMask : next - code);
    }
    // Only now, since the loop overwrites the whole first code.
    frame[1] = static_cast<char>(frame[1] | header << headerShift);
    apiServer->BroadcastQzm(frame);
}

void QzmLinkClass::SendDeviceValue(std::uint8_t device, std::uint8_t value, bool isOn) const {
    const std::uint8_t data[] = {Extended, Lamp, device, value, isOn};
    SendCommand(4, 1, QByteArrayView::fromArray(data));
}

bool QzmLinkClass::SetScene(int device, int scene) const {
    // The range is checked before the casts, which would turn device 256 into 0.
    if (!std::in_range<std::uint8_t>(device) || scene < 0 || scene > 15) return false;
    const std::uint8_t data[] = {Scene, static_cast<std::uint8_t>(scene)};
    // The device number travels in the place of the command.
    SendCommand(0, static_cast<std::uint8_t>(device), QByteArrayView::fromArray(data));
    return true;
}

bool QzmLinkClass::SetLock(int device, int lock) const {
    if (!std::in_range<std::uint8_t>(device) || lock < 0 || lock > 1) return false;
    const std::uint8_t data[] = {Lock, static_cast<std::uint8_t>(lock == 1 ? 3 : 2)};
    SendCommand(0, static_cast<std::uint8_t>(device), QByteArrayView::fromArray(data));
    return true;
}

QByteArray QzmLinkClass::DecodeFrame(QByteArrayView frame) {
    if (frame.startsWith('\0')) frame = frame.sliced(1);
    if (frame.isEmpty()) return {};
    QByteArray message(1, static_cast<char>(frame.front() & ~codeMask));
    while (!frame.isEmpty()) {
        const int code = frame.front() & codeMask;
        // A code of 0 or 1 brings no bytes, and one that points past the end takes what is left.
        // Each round consumes at least the code itself, so the loop ends on any input.
        const qsizetype count = std::clamp<qsizetype>(code - 1, 0, frame.size() - 1);
        message.append(frame.sliced(1, count));
        if (code < codeMask) message += '\0';
        frame = frame.sliced(1 + count);
    }
    return message;
}

void QzmLinkClass::HandlePacket(QByteArrayView frame) const {
    if (!IsActive()) return;
    // Without a leading zero the message can be one byte longer than its frame, because the header
    // byte is added. So it is cut again.
    const QByteArray message = DecodeFrame(frame.first(std::min(frame.size(), longestInput))).left(longestInput);
    const auto length = static_cast<int>(message.size());
    // Bytes 0 to 6 exist from here on. Byte 7 is read only where the length or the loop's
    // condition guarantees it.
    if (length < 7) return;
    const auto byte = [&](int at) { return static_cast<std::uint8_t>(message[at]); };
    if (byte(3) == Button && length == 8 && (byte(4) & 0xE0) == 0x20) {
        // The message counts buttons from 0, the variables from 1.
        SwitchVariable(byte(2), byte(5) + 1, byte(6) != 0);
    }
    if (byte(3) != Extended) return;
    const std::uint8_t type = byte(4);
    const std::uint8_t device = byte(5);
    if (type == Switch && length == 8) {
        // Here 0 means on, while for a button it means off.
        SwitchVariable(device, byte(6), byte(7) == 0);
    } else if ((type == Slider && length == 8) || (type == LongSlider && length == 9)) {
        SetVariable(device, byte(6), Percent(byte(7)));
    } else if (type == Sliders) {
        for (int at = 6; at < length; ++at) SetVariable(device, at - 6, Percent(byte(at)));
    } else if (type == SlidersFrom) {
        // Byte 7 is the number of the first slider. Numbers wrap within a byte: three levels from
        // 254 set 254, 255 and 0.
        for (int at = 8; at < length; ++at) SetVariable(device, (byte(7) + at - 8) % 256, Percent(byte(at)));
    }
}

// Null when the device has no binding, or its page or variable isn't found; both callers then do
// nothing. Device 7 looks for its number under "B7".
VariableClass* QzmLinkClass::FindVariable(std::uint8_t device, int number) const {
    const auto binding = bindings_.find(device);
    if (binding == bindings_.end()) return nullptr;
    const VariablePageClass* const page = PtrMapClass::Find(variablePagePool, binding->second);
    return page == nullptr ? nullptr : page->FindVariableFor("B" + QString::number(device), number);
}

void QzmLinkClass::SetVariable(std::uint8_t device, int number, int value) const {
    VariableClass* const variable = FindVariable(device, number);
    if (variable != nullptr) variable->SetValue(QString::number(value), VariableSource::Button);
}

void QzmLinkClass::SwitchVariable(std::uint8_t device, int number, bool isOn) const {
    if (VariableClass* const variable = FindVariable(device, number)) variable->Switch(isOn, VariableSource::Button);
}

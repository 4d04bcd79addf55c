// What the controls of a wall station do to memories, and what its lamps show of them.

#include "core/Dmx.h"
#include "core/Level.h"
#include "outputs/quillnet/StreamingDeviceQuillnetClass.h"
#include "playback/rooms/MemoryControl.h"
#include "surfaces/stations/SystemNetworkSlidersButtonsClass.h"

using namespace MemoryControl;

namespace {
/// Red, green and blue.
using Lamp = std::array<std::uint8_t, portConfigSize>;
constexpr Lamp dark = {0, 0, 0};
constexpr Lamp masterDown = {127, 64, 5};
constexpr Lamp masterAtFull = {5, 64, 5};
constexpr Lamp faderOff = {0, 0, 20};
constexpr Lamp faderOn = {64, 49, 67};
constexpr Lamp buttonOff = {0, 0, 100};
constexpr Lamp buttonPartlyOn = {0, 127, 0};
constexpr Lamp buttonOn = {200, 170, 205};

constexpr int onePercent = fullLevel / 100;

using Press = NetworkStationClass::Press;

/// One control of a station, with what it plays.
struct Control {
    enum class Kind { Master, Fader, Switch, Button };
    Kind kind;
    int page;
    int memory;
    int room;

    void Apply(std::uint8_t value) const {
        const int level = ByteToLevel(value) / onePercent * onePercent;
        if (kind == Kind::Master) SetPageMasterLevel(page, level, room, true);
        if (kind == Kind::Fader) SetMemoryLevel(page, memory, level, 0, room, true);
        if (kind == Kind::Button) TriggerMemory(page, memory, value != 0, room, true);
    }
    Press GetPress(std::uint8_t value) const {
        const bool isPressed = kind == Kind::Button && value != 0 && room != noRoom;
        return {page, memory, isPressed ? JoinedRooms(room) : std::vector<int>()};
    }

    Lamp GetLamp() const {
        if (kind == Kind::Master) return PageMasterLevel(page, room) == fullLevel ? masterAtFull : masterDown;
        const int level = MemoryLevel(page, memory, room);
        if (kind == Kind::Switch) return level != 0 ? buttonOn : buttonOff;
        if (!IsMemoryRecorded(page, memory, room)) return dark;
        if (kind == Kind::Fader) return level != 0 ? faderOn : faderOff;
        if (level < onePercent) return buttonOff;
        return level < fullLevel ? buttonPartlyOn : buttonOn;
    }
};

/// What the space of its room says goes before a station's own settings. One without a page counts as muted.
StationLayout FindLayout(const NetworkStationClass& station) {
    StationLayout layout{station.page, station.firstButtonMemory, station.firstFaderMemory, station.masterFader,
                         station.mute == NetworkStationClass::muted};
    if (!layout.isMuted && station.room >= 0) layout = RoomStationLayout(station.room).value_or(layout);
    if (FindPage(layout.page) == nullptr) layout.isMuted = true;
    return layout;
}

std::vector<Control> ListControls(const NetworkStationClass& station, const StationLayout& layout, qsizetype count) {
    // A show file may hold any number.
    const auto memory = [](int first, int place) { return std::min(first, memoriesOnPage) + place; };
    std::vector<Control> controls;
    int faders = 0;
    int buttons = 0;
    for (const QChar letter : QStringView(station.layout).left(count)) {
        Control control{Control::Kind::Switch, layout.page, memory(layout.firstFaderMemory, faders), station.room};
        if (letter == 'F') {
            control.kind = ++faders == layout.masterFader ? Control::Kind::Master : Control::Kind::Fader;
        } else if (letter != 'S') {
            control.kind = Control::Kind::Button;
            control.memory = memory(layout.firstButtonMemory, buttons++);
        }
        controls.push_back(control);
    }
    return controls;
}

/// Notes which buttons are held from now on, and gives back which were.
std::vector<Press> NotePresses(std::vector<Press>& presses, const std::vector<Control>& controls,
                               const std::vector<bool>& hasMoved, const PortValues& values) {
    presses.resize(controls.size());
    const std::vector<Press> before = presses;
    for (std::size_t port = 0; port < controls.size(); ++port) {
        if (hasMoved[port]) presses[port] = controls[port].GetPress(*values[port]);
    }
    return before;
}

/// Rooms that have been parted from a button's while it was held are let go too.
void ReleaseParted(const Press& press, int room) {
    const std::vector<int> joined = JoinedRooms(room);
    for (const int other : press.rooms) {
        const bool isParted = std::ranges::find(joined, other) == joined.end();
        if (isParted) TriggerMemory(press.page, press.memory, false, other);
    }
}

/// The ports that are to play now. A port that has just told its first value is one of them; one that hasn't told yet
/// has moved nothing. What moves while the station is muted counts when it is live again; where its controls stood at
/// first doesn't, nor does it in a show that was taken up again without knowing where they stood before.
std::vector<bool> TakeMoves(PortValues& counted, const PortValues& values, bool isMuted) {
    std::vector<bool> hasMoved(values.size());
    if (counted.size() != values.size()) counted.assign(values.size(), {});
    for (std::size_t port = 0; port < values.size(); ++port) {
        if (!values[port] || (isMuted && counted[port])) continue;
        const bool isAtRest = isMuted || (!counted[port] && isTakenUp);
        hasMoved[port] = std::exchange(counted[port], values[port]) != values[port] && !isAtRest;
    }
    return hasMoved;
}
}  // namespace

void SystemNetworkSlidersButtonsClass::Apply() {
    StreamingDeviceQuillnetClass* const quillnet = items.empty() ? nullptr : FindQuillnet();
    // A button's macros may do anything, also to this list: no reference into it is kept across one.
    for (std::size_t i = 0; quillnet != nullptr && i < items.size(); ++i) {
        const auto node = static_cast<std::uint32_t>(items[i].nodeId);
        const PortValues values = quillnet->GetGatewayPortValues(node);
        const StationLayout layout = FindLayout(items[i]);
        if (values.empty()) continue;
        const std::vector<Control> controls = ListControls(items[i], layout, std::ssize(values));
        const std::vector<bool> hasMoved = TakeMoves(lastInputs.stations[node], values, layout.isMuted);
        const std::vector<Press> before = NotePresses(items[i].presses, controls, hasMoved, values);
        QByteArray lamps;
        for (std::size_t port = 0; const Control& control : controls) {
            if (hasMoved[port]) {
                control.Apply(*values[port]);
                ReleaseParted(before[port], control.room);
            }
            lamps += QByteArrayView(layout.isMuted ? dark : control.GetLamp());
            ++port;
        }
        quillnet->SetGatewayPortConfig(node, lamps);
    }
}

void SystemNetworkSlidersButtonsClass::BlankFeedback() const {
    for (const NetworkStationClass& station : items) BlankFeedback(station);
}

void SystemNetworkSlidersButtonsClass::BlankFeedback(const NetworkStationClass& station) {
    StreamingDeviceQuillnetClass* const quillnet = FindQuillnet();
    if (quillnet == nullptr) return;
    quillnet->SetGatewayPortConfig(static_cast<std::uint32_t>(station.nodeId),
                                   QByteArray(portConfigSize * station.layout.size(), '\0'), true);
}

void FollowWallStations() {
    if (networkSlidersButtons != nullptr) networkSlidersButtons->Apply();
}

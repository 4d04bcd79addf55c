/*
 * Passes levels to the console's own DMX ports through a link that can be set or removed at any
 * time. One mutex is held during every call to the link, so SetLink waits until a running call is
 * over. The link must therefore not call SetLink or IsUp from within, which would lock up.
 */
#include "outputs/protocols/StreamingDeviceUsbDmxClass.h"

using namespace std::chrono_literals;

StreamingDeviceUsbDmxClass::StreamingDeviceUsbDmxClass() : StreamingDeviceClass({ProtocolType::ConsoleDmx, 4, 1s}) {}

void StreamingDeviceUsbDmxClass::SetLink(DmxPortLink* link) {
    const std::lock_guard guard(mutex_);
    link_ = link;
}

bool StreamingDeviceUsbDmxClass::IsUp() const {
    const std::lock_guard guard(mutex_);
    return link_ != nullptr && link_->isUp();
}

EngineTime StreamingDeviceUsbDmxClass::Service(EngineTime now) {
    // Input is stored only when it changes, so steady levels are held here each second while the
    // hardware answers.
    if (IsUp()) input.HoldLevels();
    return now + 1s;
}

void StreamingDeviceUsbDmxClass::Send(const UniverseFrame& frame) {
    const std::lock_guard guard(mutex_);
    for (std::size_t port = 0; link_ != nullptr && port < frame.levels.bytes.size(); ++port) {
        if (!frame.levels.isChanged[port]) continue;
        // Port 1 starts at channel 512.
        link_->sendDMXData(frame.levels.bytes[port], static_cast<int>(port) * universeSize);
    }
}

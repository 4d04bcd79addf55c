/*
 * Runs the thread that sends and receives for all the protocols. The constructor makes the
 * devices, AddPart may add more until Start, and then Run repeats its pass: configure when that is
 * due, send, receive, service, and sleep until the next deadline, a packet or a wake. Requests
 * from other threads set an atomic flag or fill a queue before they call Wake, so that the loop
 * finds them when it wakes. The destructor has one last pass sent before it closes the signal.
 */
#include "outputs/protocols/NetworkSupervisorThread.h"

#include <poll.h>
#include <sys/eventfd.h>
#include <unistd.h>

#include <algorithm>
#include <cassert>

#include "core/CrashHandler.h"
#include "core/EngineState.h"
#include "core/LogFileClass.h"
#include "core/OutgoingGate.h"
#include "core/SettingKeys.h"
#include "core/ThreadPriority.h"
#include "outputs/protocols/StreamingDeviceArtNetClass.h"
#include "outputs/protocols/StreamingDeviceColorKineticsClass.h"
#include "outputs/protocols/StreamingDeviceE131Dispatch.h"
#include "outputs/protocols/StreamingDeviceSecuresACN.h"
#include "outputs/protocols/StreamingDeviceShowNetClass.h"
#include "outputs/protocols/StreamingDeviceUsbDmxClass.h"
#include "outputs/quillnet/StreamingDeviceQuillnetClass.h"

using namespace std::chrono_literals;
using std::chrono::steady_clock;

namespace {
/// How other stations know this console.
QUuid GetStationId() {
    QUuid id(GetSetting("ACNID").toString());
    // A missing or unreadable setting gives a null id. The new one is saved, so the console keeps
    // it through restarts.
    if (!id.isNull()) return id;
    id = QUuid::createUuid();
    SetSetting("ACNID", id.toString());
    return id;
}

/// Another number for each start of the program.
std::uint32_t NextBootNonce() {
    unsigned nonce = 0;
    GetSettingUInt("BootNonce", nonce);
    // With 7 stored, 8 is both stored and returned, before a device can use it.
    SetSettingUInt("BootNonce", ++nonce);
    return nonce;
}

/// The interface by whose name and address the operator chose it; empty without a choice.
QString GetChosenNetwork() {
    const bool hasAddress = !GetMachineSetting("BindNicAddress").toString().isEmpty();
    return hasAddress ? GetMachineSetting("BindNicName").toString() : QString();
}
}  // namespace

NetworkSupervisorThread::NetworkSupervisorThread()
    : chosenNetwork_(GetChosenNetwork()), wakeSignal_(eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK)) {
    sacnPriority = static_cast<std::uint8_t>(ReadSetting(SettingKeys::sacnPriority));
    securedSacnKey.Set(GetSetting(SettingKeys::securedSacnPassword.name).toByteArray());

    const QUuid stationId = GetStationId();
    const std::uint32_t bootNonce = NextBootNonce();
    // SendPass serves the devices in the order in which they are added here. Configure uses the
    // device for the console's DMX without a test for null, so it has to be among them.
    AddDevice<StreamingDeviceUsbDmxClass>();
    AddDevice<StreamingDeviceShowNetClass>();
    auto* const e131 = AddDevice<StreamingDeviceE131Class>(stationId);
    auto* const secured = AddDevice<StreamingDeviceSecuresACN>(stationId, bootNonce);
    AddDevice<StreamingDeviceQuillnetClass>(bootNonce);
    AddDevice<StreamingDeviceArtNetClass>();
    AddDevice<StreamingDeviceColorKineticsClass>();
    e131Devices_ = {e131, secured};
    // It is given the two devices, so the list must be filled before. It joins the parts.
    parts_.push_back(std::make_unique<StreamingDeviceE131Dispatch>(e131Devices_));
}

void NetworkSupervisorThread::AddPart(std::unique_ptr<NetworkPartClass> part) {
    // The thread reads both lists without a lock, so they must not change once it runs.
    assert(!thread_.joinable());
    // Only a plain pointer for lookups and sending; parts_ owns the device.
    if (auto* const device = dynamic_cast<StreamingDeviceClass*>(part.get())) devices_.push_back(device);
    parts_.push_back(std::move(part));
}

void NetworkSupervisorThread::Start() { thread_ = std::thread(&NetworkSupervisorThread::Run, this); }

template <class Device, class... Arguments>
Device* NetworkSupervisorThread::AddDevice(Arguments&&... arguments) {
    AddPart(std::make_unique<Device>(std::forward<Arguments>(arguments)...));
    // AddPart has just put the new device at the end. This holds only for types derived from
    // StreamingDeviceClass.
    return static_cast<Device*>(devices_.back());
}

NetworkSupervisorThread::~NetworkSupervisorThread() {
    // The flag must be up before the wake; the other way round the thread could wake, see nothing
    // and sleep again.
    isStopping_ = true;
    Wake();
    if (thread_.joinable()) thread_.join();
    // Only after the join, because Run waits on this descriptor and reads it.
    close(wakeSignal_);
}

StreamingDeviceClass* NetworkSupervisorThread::FindDevice(ProtocolType type) const {
    const auto device = std::ranges::find(devices_, type, [](const auto* candidate) { return candidate->traits.type; });
    return device == devices_.end() ? nullptr : *device;
}

// The signal counts, so a wake that comes while the thread is busy makes its next ppoll return at
// once. Several wakes end in one pass.
void NetworkSupervisorThread::Wake() { eventfd_write(wakeSignal_, 1); }

void NetworkSupervisorThread::RepeatAll() {
    isRepeatDue_ = true;
    Wake();
}

void NetworkSupervisorThread::RequestReconfigure() {
    isReconfigureDue_ = true;
    Wake();
}

void NetworkSupervisorThread::BroadcastCueSync(const CueSync& sync) {
    outgoingGate.Announce(CueLink::CueSync, [&] { cueSyncsToSend_.Add(sync); });
    Wake();
}

void NetworkSupervisorThread::Run() noexcept {
    const CrashStack crashStack;
    NameThread("Network");
    GoFirst(ThreadPriority::Network);
    bool isLast = false;
    while (!isLast) {
        // Read once at the top: if the flag comes up in the middle of a pass, a whole pass still
        // follows, which sends the frames posted before.
        isLast = isStopping_;
        // The request is cleared before the work, so one that arrives during Configure is kept for
        // the next pass. The flag starts as true, so nextConfiguration_ is set before it is first
        // compared.
        if (isReconfigureDue_.exchange(false) || GetEngineTimeMs() >= nextConfiguration_) Configure();
        EngineTime next = SendPass(isLast);
        SendCueSyncs();
        for (const auto& part : parts_) {
            part->Receive();
            next = std::min(next, part->Service(GetEngineTimeMs()));
        }
        if (!isLast) WaitUntil(std::min(next, nextConfiguration_));
    }
}

void NetworkSupervisorThread::Configure() {
    constexpr auto interval = 1s;
    nextConfiguration_ = GetEngineTimeMs() + interval;
    const QNetworkInterface network = ChooseMulticastInterface(chosenNetwork_, usedNetworks_);
    const NetworkAdapter adapter(network);
    // Only a change is logged; otherwise a missing network would fill the log each second.
    if (adapter != adapter_ && !chosenNetwork_.isEmpty() && network.name() != chosenNetwork_) {
        engineLog.Write("Network Interface " + chosenNetwork_ + " Not Found or Invalid", LogCode::Hardware);
    }
    adapter_ = adapter;
    networkIndex = network.index();
    connectedIndex = HasNetwork(network) ? network.index() : 0;
    const auto* const ports = static_cast<StreamingDeviceUsbDmxClass*>(FindDevice(ProtocolType::ConsoleDmx));
    reachesStage = network.flags().testFlag(QNetworkInterface::IsRunning) || ports->IsUp();
    for (const auto& part : parts_) part->Configure(adapter);
}

EngineTime NetworkSupervisorThread::SendPass(bool isLast) {
    using Sending = StreamingDeviceClass::Sending;
    // A console that follows another as its backup stays silent, and on becoming one it skips the
    // complete last pass as well.
    const bool isSending = outputsEnabled && !backupFollowerFlag;
    Sending sending = isSending ? Sending::Changes : Sending::Off;
    // The first levels after the outputs were switched on are complete, and so are the last before they went off.
    if (isSending != wasSending_ && !backupFollowerFlag) sending = Sending::Everything;
    // The request is used up even while nothing is sent, since switching on sends everything
    // anyway.
    if (isRepeatDue_.exchange(false) && isSending) sending = Sending::Everything;
    wasSending_ = isSending;
    EngineTime next = EngineTime::max();
    areFramesWaiting_ = sending == Sending::Changes && !isLast && steady_clock::now() < beat.due();
    for (StreamingDeviceClass* device : devices_) {
        // While frames wait for the beat, the devices still repeat the levels they already have.
        if (!areFramesWaiting_) device->TakeFrame();
        next = std::min(next, device->SendPass(sending));
    }
    return next;
}

void NetworkSupervisorThread::SendCueSyncs() {
    for (const CueSync& sync : cueSyncsToSend_.Take()) {
        for (StreamingDeviceE131Class* device : e131Devices_) {
            device->SendUniverse(cueSyncStartCode, cueSyncUniverse, MakeCueSync(sync));
        }
    }
}

void NetworkSupervisorThread::WaitUntil(EngineTime next) {
    constexpr auto longest = 999ms;  // the nanoseconds of a timeout stay below a second
    // A deadline that has passed gives 0, and EngineTime::max() gives 999 ms. If the next repeat
    // is due in 25 ms but the beat in 3 ms, the wait is 3 ms.
    std::chrono::nanoseconds time = std::clamp(next - GetEngineTimeMs(), 0ms, longest);
    if (areFramesWaiting_) time = std::clamp(beat.due() - steady_clock::now(), 0ns, time);
    std::vector<pollfd> waiting{{wakeSignal_, POLLIN, 0}};
    if (hasInput_) {
        // For a moment only the tick is heard, so that a flood of packets costs little.
        time = std::min<std::chrono::nanoseconds>(time, 1ms);
    } else {
        // Asked anew for each such wait, because Configure may have opened other sockets.
        sockets_.clear();
        for (const auto& part : parts_) part->AddSockets(sockets_);
        for (const int socket : sockets_) waiting.push_back({socket, POLLIN, 0});
    }
    const timespec timeout{.tv_sec = 0, .tv_nsec = time.count()};
    ppoll(waiting.data(), waiting.size(), &timeout, nullptr);
    // The first entry is the wake signal and doesn't count. After a wait without sockets this is
    // false, so the next one hears them again.
    hasInput_ =
        std::any_of(waiting.begin() + 1, waiting.end(), [](const pollfd& socket) { return socket.revents != 0; });
    eventfd_t wakes = 0;
    // Sets the count back to 0; otherwise each later ppoll would return at once. The signal
    // doesn't block, so this is no wait when nobody woke the thread.
    eventfd_read(wakeSignal_, &wakes);
}

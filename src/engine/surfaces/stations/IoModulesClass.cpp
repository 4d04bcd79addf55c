/*
 * Drives each I/O module as a state machine on the network thread and trades its points with
 * variables once a tick. Callbacks carry a module from the acknowledgement through the
 * configuration of its 64 points; from then on Step begins readings and writes. A reading waits in
 * `reading` until the tick takes it, and outputs that must change go back through `wanted`. One
 * mutex guards all of this: Service waits for it, while StepAll gives up its turn.
 */
#include "surfaces/stations/IoModulesClass.h"

#include <algorithm>
#include <utility>

#include "core/Bytes.h"
#include "core/OutgoingGate.h"
#include "triggers/VariableClass.h"

using namespace std::chrono_literals;

namespace {
// The module's memory. Its words of points have point 64 first.
constexpr std::uint32_t conditionAddress = 0xF0300004;
constexpr std::uint32_t acknowledgeAddress = 0xF0380000;
constexpr std::uint32_t statesAddress = 0xF0400000;
constexpr std::uint16_t statesLength = 32;
constexpr std::uint32_t switchAddress = 0xF0500000;
constexpr std::uint32_t configAddress = 0xF0C00000;
constexpr std::uint32_t configSpacing = 64;
constexpr std::uint16_t configLength = 44;
constexpr std::uint32_t outputPointType = 0x180;

constexpr auto pollInterval = 100ms;
constexpr auto longestSilence = 5s;
constexpr auto goodService = 60s;   // after which a module may fail as often as at first
constexpr auto laterRetries = 60s;  // its network may take long to come back
constexpr auto responseLook = 2ms;  // how often an awaited response is looked for
constexpr auto idleLook = 20ms;     // and a wish of the tick's, or a connection

/// Sets the variables of the inputs; returns the outputs that are to be on.
IoPoints ExchangeWithVariables(const std::vector<Handle>& pages, const IoModuleClass::Reading& reading) {
    IoPoints wanted;
    for (const Handle handle : pages) {
        const VariablePageClass* const page = variablePagePool->Find(handle);
        if (page == nullptr) continue;
        for (const auto& [number, variable] : page->GetNumberedVariables(static_cast<int>(wanted.size()))) {
            // Number 1 belongs to bit 0; a 0 would turn into a huge index.
            if (number == 0) continue;
            const auto point = static_cast<std::size_t>(number - 1);
            const bool isOn = variable->numericValue != 0;
            // isOn keeps the value from before the switch; for an input that doesn't matter, as
            // the mask at the end drops it.
            if (!reading.outputs[point] && reading.states[point] != isOn) variable->Switch(!isOn);
            wanted[point] = isOn;
        }
    }
    return wanted & reading.outputs;
}
}  // namespace

// --- One module ---

EngineTime IoModuleClass::Step(EngineTime now) {
    if (state_ == State::Failed) {
        const EngineTime nextTry = lastAnswer_ + laterRetries;
        // The first five retries follow without a pause. Then the wait runs from lastAnswer_,
        // which Restart sets too: a try that began at 0 s and failed at 5 s is followed by one at
        // 60 s.
        if (retryCount_ == mostRetries && now < nextTry) return nextTry;
        retryCount_ = std::min(retryCount_ + 1, mostRetries);
    }
    if (state_ == State::New || state_ == State::Failed) Restart(now);
    // This may run a callback that changes state_ and lastAnswer_ or begins the next transaction,
    // so the checks come after it.
    link_.Poll();
    // Each of the points may take its full second to say nothing.
    if (state_ != State::Configuring && now - lastAnswer_ >= longestSilence) {
        state_ = State::Failed;
        // Forgets the transaction under way, so that no late callback reaches the next attempt.
        link_.Reset();
        return now;
    }
    if (link_.IsBusy()) return now + responseLook;
    if (state_ == State::Running && wanted) {
        WriteDigitalOutputs(*std::exchange(wanted, std::nullopt));
    } else if (now >= nextPoll_ && (state_ == State::Running || link_.IsConnected())) {
        nextPoll_ = now + pollInterval;
        state_ == State::Running ? ReadDigitalStates() : AcknowledgeCondition();
    }
    return now + (link_.IsBusy() ? responseLook : idleLook);
}

void IoModuleClass::Revive() {
    if (retryCount_ == mostRetries) retryCount_ = 0;
}

void IoModuleClass::Restart(EngineTime now) {
    state_ = State::Connecting;
    lastAnswer_ = nextPoll_ = now;
    outputs_.reset();
    wanted.reset();
    link_.OpenTcp(address_);
}

/// A module that has just been switched on wants to hear that this was noticed.
void IoModuleClass::AcknowledgeCondition() {
    // On failure the state stays Connecting, and Step asks again. Holding `this` works because a
    // std::map doesn't move its elements.
    link_.ReadQuadlet(conditionAddress, [this](const std::optional<QByteArray>& condition) {
        if (!condition) return;
        if (ByteReader(*condition).Big<std::uint32_t>() == 0) return ReadPointConfig(0);
        link_.WriteQuadlet(acknowledgeAddress, 1, [this](const std::optional<QByteArray>& written) {
            if (written) ReadPointConfig(0);
        });
    });
}

/// Goes on with the points behind it. One that doesn't tell is an input.
void IoModuleClass::ReadPointConfig(std::uint32_t index) {
    state_ = index < outputs_.size() ? State::Configuring : State::Running;
    if (state_ == State::Running) {
        // Configuring may have taken a minute; with the old lastAnswer_ Step would at once see too
        // long a silence.
        lastAnswer_ = runningSince_ = GetEngineTimeMs();
        return;
    }
    link_.ReadBlock(configAddress + index * configSpacing, configLength, [this, index](const auto& config) {
        outputs_[index] =
            config && ByteReader(QByteArrayView(*config).sliced(4)).Big<std::uint32_t>() == outputPointType;
        ReadPointConfig(index + 1);
    });
}

void IoModuleClass::ReadDigitalStates() {
    link_.ReadBlock(statesAddress, statesLength, [this](const std::optional<QByteArray>& states) {
        if (!states) return;
        // A failed reading doesn't get here, so the silence grows until Step gives up.
        lastAnswer_ = GetEngineTimeMs();
        if (lastAnswer_ - runningSince_ >= goodService) retryCount_ = 0;
        // The first 8 of the 32 bytes, big-endian: point 1 is the lowest bit of the eighth.
        reading = {ByteReader(*states).Big<std::uint64_t>(), outputs_};
    });
}

/// If it fails, the next reading shows it.
void IoModuleClass::WriteDigitalOutputs(IoPoints on) {
    ByteWriter data;
    // First the outputs to switch on, then those to switch off; inputs are in neither. With
    // outputs 0110 and on 0011 the words end in 0010 and 0100.
    data.Big<std::uint64_t>((outputs_ & on).to_ullong());
    data.Big<std::uint64_t>((outputs_ & ~on).to_ullong());
    link_.WriteBlock(switchAddress, data.bytes(), [](const auto&) {});
}

// --- All of them ---

EngineTime IoModulesClass::Service(EngineTime now) {
    const std::scoped_lock guard(mutex_);
    EngineTime next = EngineTime::max();
    for (auto& [address, module] : modules_) next = std::min(next, module.Step(now));
    return next;
}

void IoModulesClass::StepAll() {
    const std::unique_lock guard(mutex_, std::try_to_lock);
    // The newest readings and the new bindings wait for a later tick.
    if (!guard) return;
    if (variablePagePool->newIoBindings) FollowBindings();
    for (auto& [address, module] : modules_) {
        const auto reading = std::exchange(module.reading, std::nullopt);
        if (!reading) continue;
        const IoPoints wanted = ExchangeWithVariables(module.pages, *reading);
        // Compared with what the module reported, not with the last wish, so a write that failed
        // is asked for again after the next reading.
        const bool isNews = wanted != (reading->states & reading->outputs);
        if (isNews && outgoingGate.IsOpen()) module.wanted = wanted;
    }
}

void IoModulesClass::FollowBindings() {
    const auto bindings = *std::exchange(variablePagePool->newIoBindings, std::nullopt);
    // The lists of pages are filled anew, not the modules, so one that is still bound keeps its
    // connection; those left without pages go at the end.
    for (auto& [address, module] : modules_) module.pages.clear();
    for (const auto& [address, page] : bindings) {
        IoModuleClass& module = modules_.try_emplace(address, address).first->second;
        if (std::ranges::find(module.pages, page) == module.pages.end()) module.pages.push_back(page);
        module.Revive();
    }
    std::erase_if(modules_, [](const auto& entry) { return entry.second.pages.empty(); });
}

void FollowIoModules() {
    if (ioModules != nullptr) ioModules->StepAll();
}

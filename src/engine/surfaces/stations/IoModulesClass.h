#pragma once

#include <QString>
#include <bitset>
#include <map>
#include <mutex>

#include "core/Handle.h"
#include "outputs/protocols/NetworkPartClass.h"
#include "surfaces/stations/IoModuleLinkClass.h"

/// The 64 digital points of a module; bit 0 is point 1.
using IoPoints = std::bitset<64>;

/// The conversation with one I/O module: it learns which points are outputs, reads all of them ten times a second and
/// switches the outputs. After five seconds without a reading it connects anew, five times since it last served well
/// for a minute, and then once a minute.
class IoModuleClass {
  public:
    struct Reading {
        IoPoints states;
        IoPoints outputs;  ///< which points are outputs
    };

    explicit IoModuleClass(const QString& address) : address_(address) {}

    /// Goes on as far as it can without waiting, and says when there is more to do.
    EngineTime Step(EngineTime now);
    /// A module that seldom tries any more tries at once.
    void Revive();

    std::vector<Handle> pages;       ///< the variable pages that are bound to it
    std::optional<Reading> reading;  ///< the newest, until it is taken
    std::optional<IoPoints> wanted;  ///< the outputs that are to be on, until they are written

  private:
    enum class State { New, Failed, Connecting, Configuring, Running };
    static constexpr int mostRetries = 5;

    void Restart(EngineTime now);
    void AcknowledgeCondition();
    void ReadPointConfig(std::uint32_t index);
    void ReadDigitalStates();
    void WriteDigitalOutputs(IoPoints on);

    const QString address_;
    IoModuleLinkClass link_;
    State state_ = State::New;
    EngineTime lastAnswer_;
    EngineTime runningSince_;
    EngineTime nextPoll_;
    IoPoints outputs_;
    int retryCount_ = 0;
};

/// Ties the points of networked I/O modules to variables: an input sets the variable of its number, an output follows
/// it. The network thread talks to the modules; the tick only takes their readings and leaves its wishes, and comes
/// back next time rather than wait.
class IoModulesClass : public NetworkPartClass {
  public:
    /// Called once a tick. Modules come and go with the bindings of the show's variable pages.
    void StepAll();

    void Configure(const NetworkAdapter&) override {}
    void AddSockets(std::vector<int>&) const override {}
    void Receive() override {}
    EngineTime Service(EngineTime now) override;

  private:
    void FollowBindings();

    std::mutex mutex_;
    std::map<QString, IoModuleClass> modules_;  ///< by address
};

/// Owned by the network thread; null while there is none.
inline IoModulesClass* ioModules = nullptr;

/// The row of the tick.
void FollowIoModules();

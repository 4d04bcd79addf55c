#pragma once

#include <atomic>
#include <memory>
#include <thread>
#include <vector>

#include "outputs/CueSync.h"
#include "outputs/protocols/FrameBeat.h"
#include "outputs/protocols/NetworkPartClass.h"
#include "outputs/protocols/StreamingDeviceE131Class.h"

/// The one thread that talks to the stage's network. It sends what the tick hands over, on the beat, and repeats the
/// last levels on its own while the engine is busy or between two shows. It takes no lock of the engine's, so it never
/// waits for a tick nor a tick for it. Deleting it waits until the last levels are out.
class NetworkSupervisorThread {
  public:
    /// Reads the console's settings for the network; other ones count after the next start.
    NetworkSupervisorThread();
    ~NetworkSupervisorThread();
    NetworkSupervisorThread(const NetworkSupervisorThread&) = delete;
    NetworkSupervisorThread& operator=(const NetworkSupervisorThread&) = delete;

    /// Before Start: a part of a higher layer joins. A device among them gets the routes of its protocol.
    void AddPart(std::unique_ptr<NetworkPartClass> part);
    void Start();

    /// Null for a protocol that the console doesn't speak.
    StreamingDeviceClass* FindDevice(ProtocolType type) const;
    const std::vector<StreamingDeviceClass*>& devices() const { return devices_; }

    FrameBeat beat;  ///< the tick tells it of its frames before it hands them over

    /// Light can leave this console: the stage's network has its cable in, or there are DMX ports. Looked at each
    /// second.
    std::atomic<bool> reachesStage = true;
    /// The interface by which light leaves; 0 none.
    std::atomic<int> networkIndex = 0;
    /// The same, but 0 also while it has no network.
    std::atomic<int> connectedIndex = 0;

    // From every thread:

    /// There is something new to send.
    void Wake();
    /// Repeats all levels at once: receivers are to hear of another priority.
    void RepeatAll();
    /// The show follows other universes than before.
    void RequestReconfigure();
    /// Under the engine lock.
    void BroadcastCueSync(const CueSync& sync);

  private:
    void Run() noexcept;
    template <class Device, class... Arguments>
    Device* AddDevice(Arguments&&... arguments);
    void Configure();
    EngineTime SendPass(bool isLast);
    void SendCueSyncs();
    void WaitUntil(EngineTime next);

    const QString chosenNetwork_;
    QStringList usedNetworks_ = GetLastingNetworks();
    std::vector<std::unique_ptr<NetworkPartClass>> parts_;
    std::vector<StreamingDeviceClass*> devices_;
    std::vector<StreamingDeviceE131Class*> e131Devices_;
    NetworkAdapter adapter_;
    std::vector<int> sockets_;
    EngineTime nextConfiguration_;
    bool wasSending_ = false;
    bool areFramesWaiting_ = false;  ///< for the beat
    bool hasInput_ = false;          ///< something arrived since the last wait

    std::atomic<bool> isStopping_ = false;
    std::atomic<bool> isReconfigureDue_ = true;
    std::atomic<bool> isRepeatDue_ = false;
    const int wakeSignal_;
    CueSyncQueue cueSyncsToSend_;
    std::thread thread_;
};

/// Null while the program doesn't run, as in most tests.
inline std::unique_ptr<NetworkSupervisorThread> networkThread;

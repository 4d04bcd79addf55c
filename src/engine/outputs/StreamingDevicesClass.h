#pragma once

#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <vector>

#include "outputs/DeviceRouting.h"
#include "outputs/OutputLevels.h"
#include "outputs/OutputPatch.h"
#include "records/FileObjectClass.h"
#include "values/FixtureClass.h"

class RowTableClass;

/// Which patch an operation changes: the one that plays, or the copy of it that is being edited.
enum class PatchCopy { Current, Edit };

/// The list of output devices. It owns the output patch, which says what drives each output, and the protocol devices,
/// whose routes carry the outputs away. Each show has one; others are made only to see what a file holds. Guarded by
/// the engine lock.
///
/// Outputs are numbered from 1. What names an output or a fixture that doesn't exist changes nothing.
class StreamingDevicesClass : public FileObjectClass {
  public:
    StreamingDevicesClass();

    /// Removes all patches and routes.
    void OnRelease() override;
    QString Read(ShowFileStream& stream, int version, ShowObjectList* list) override;
    QString Write(ShowFileStream& stream) override;

    // --- Devices and routes ---

    /// Null for a number that names no protocol.
    DeviceRouting* FindDevice(ProtocolType type) const;
    const std::vector<std::unique_ptr<DeviceRouting>>& devices() const { return devices_; }

    struct RoutePlace {
        DeviceRouting* device = nullptr;  ///< null when there is no such route
        const RouteEntry* route = nullptr;
    };
    RoutePlace FindRoute(std::int32_t id) const;
    /// The routes of all devices count through, from 0.
    RoutePlace GetRouteAt(int index) const;
    void ClearAllRoutes();

    // --- The patch ---

    /// The patch that plays; when there is none it is made, with the usual routes.
    const OutputPatch& GetCurrentPatch() { return GetPatch(PatchCopy::Current); }
    const OutputPatch* FindCurrentPatch() const;
    int GetOutputCount() const;
    /// The output at an index from 0; null when there is none.
    const OutputEntry* GetOutputEntry(int index) const;
    /// Counts whole universes, and no more than maxOutputs.
    void SetOutputCount(int count);

    /// The patch as it is being edited: the one that plays until the first edit makes a copy of it.
    const OutputPatch& GetEditPatch() { return GetPatch(draft_ ? PatchCopy::Edit : PatchCopy::Current); }
    void CommitEditPatch();
    void DiscardEditPatch() { draft_.reset(); }

    // --- Single outputs, in OutputOperations.cpp ---

    /// Lets the caller change what is kept of an output; the stage follows in the next tick.
    void ChangeOutput(int output, const std::function<void(OutputEntry&)>& change, PatchCopy copy = PatchCopy::Current);

    static constexpr std::uint32_t everyParkGroup = 7;
    /// A parked output keeps its level while its group, 1 to 7, is active.
    void ParkOutput(int output, std::int32_t level, std::uint32_t group);
    /// Frees what is parked in a group that has all bits of this one. Output 0 stands for all.
    void UnparkOutput(int output, std::uint32_t group);
    /// Group 7 stands for the first three.
    void SetParkGroupActive(std::uint32_t group, bool isActive);
    bool IsParkGroupActive(std::uint32_t group) const;

    /// A captured output keeps its level whatever else is asked of it.
    void CaptureOutput(int output, std::int32_t level);
    /// Output 0 stands for all.
    void ReleaseOutput(int output);
    /// Blinks, so that somebody finds the lamp; output 0 ends every flash.
    void FlashOutput(int output);
    /// Highlights this output alone; 0 none.
    void SelectOutput(int output);
    /// The one that SelectOutput chose last; -1 none.
    int highlightedOutput() const { return highlightedOutput_; }

    void SetOutputProfile(int output, Handle profile, PatchCopy copy = PatchCopy::Current);
    /// For protocols that know one for each channel, 0 to 255.
    void SetOutputPriority(int output, int priority, PatchCopy copy = PatchCopy::Current);

    // --- Fixtures on outputs, in FixturePatching.cpp ---

    /// Patches a channel of a fixture to an output. A part's channel 1 brings the whole part, on this output and those
    /// behind it, unless it goes alone. A fixture below 1 unpatches the output.
    void PatchOutput(int output, const FixtureChannel& source, bool isAlone = false,
                     PatchCopy copy = PatchCopy::Current);
    void UnpatchOutput(int output, PatchCopy copy = PatchCopy::Current);
    /// Takes one part of a fixture, or all of it with part 0, off every output.
    void UnpatchFixture(int number, int part = 0, PatchCopy copy = PatchCopy::Current);

    /// Null for a number that no fixture can have.
    FixtureClass* GetOrCreateFixture(int number, bool updateIndices);
    void DeleteFixture(int number, bool updateIndices);

    /// For after fixtures got another type.
    static void BindFixtures();

    /// Gives a type to each fixture of a list such as "1/100", making those that are missing, and patches them one
    /// behind the other, at least a step apart. With first output 0 they stay unpatched.
    void PatchFixtureRange(const QString& numbers, Handle libraryType, int firstOutput, int step);

    /// The fixtures patched from one output up to another, which itself counts only when the two are the same;
    /// ascending. Unless all are asked for, only those of a known type.
    std::vector<int> CollectPatchedFixtures(int first, int last, bool all) const;

    /// Brings the fixtures' lists of outputs in line with the patch.
    void RefreshFixtureOutputMaps();
    /// Patches what fixtures have pending, and tells every fixture its outputs.
    void LinkFixtures();

    // --- DMX that comes in, in InputOperations.cpp ---

    /// The level on an input, protocol << 24 | channel; none when the console doesn't listen to that protocol.
    static std::optional<std::uint8_t> ReadInputChannel(std::uint32_t address);
    /// Levels came in before this tick, or have ended.
    bool HasNewInput() const { return hasNewInput_; }
    /// The inputs that looks follow; the looks keep them here.
    std::vector<std::uint32_t> lookInputs;

    /// The protocol whose levels play the show; none with 0.
    void SetInputProtocol(ProtocolType type);
    ProtocolType GetInputProtocol() const { return inputProtocol_; }
    /// Gets values of attributes, a range list of their handles.
    using TakeValues = std::function<void(const RowTableClass&)>;
    /// Hands over what the levels that come in on a protocol, at the outputs where the fixtures are patched, make of
    /// them: at once where they are heard, else as soon as they come, for the console may have to begin listening. When
    /// nobody sends anything for a while, an empty list.
    void SnapshotInput(std::vector<FixtureClass*> fixtures, ProtocolType type, TakeValues take);
    /// Lists the fixtures whose intensity follows an input; after a change of the patch.
    void RebuildInputAttributeTable();
    /// Asks the Quillnet network for the universes that blind routes go to.
    void RequestInput() const;

    // --- In every tick ---

    /// Passes on what came in since the last tick.
    void ApplyInput();
    /// Brings the outputs up to date and hands what changed to the network.
    void SendOutputs();
    /// The DMX byte that an output, from 0, was last sent with; 0 for one that doesn't exist.
    std::uint8_t GetOutputValue(int index) const;
    std::span<const std::uint8_t> GetOutputLevels() const { return levels_.levels(); }

  private:
    OutputPatch& GetPatch(PatchCopy copy);
    OutputEntry* FindEntry(int output, PatchCopy copy);
    /// One output, or with 0 every one that has any of the flags.
    void ChangeFlagged(int output, std::uint32_t flags, const std::function<void(OutputEntry&)>& change);
    /// False for one that only looks into a file; it leaves the show's fixtures and marks alone.
    bool IsOfShow() const;
    void PatchChanged();
    void AddMissingFixtures();
    void PatchPending(FixtureClass& fixture);
    void UnpatchLostChannels();
    void ActivateInputAttributes();
    void ConfigureInputs();
    void StepSnapshots();

    // In DevicesRecord.cpp.
    void Transfer(ShowFileStream& stream);
    void ReadOldBody(ShowFileStream& stream, int version);

    static constexpr std::uint32_t allParkGroups = 0xFFFFFF;

    int routeIds_ = 0x07000001;
    std::vector<std::unique_ptr<DeviceRouting>> devices_;
    std::vector<OutputPatch> patches_;
    std::int32_t currentPatch_ = 0;
    std::optional<PatchDraft> draft_;
    /// Of an old file: the fixtures that begin at an output. They are patched whole once their types are known.
    std::map<int, int> firstOutputs_;
    std::uint32_t activeParkGroups_ = allParkGroups;
    OutputLevels levels_;
    int highlightedOutput_ = -1;

    struct Snapshot {
        std::vector<Handle> fixtures;  ///< those that still wait
        ProtocolType type{};
        TakeValues take;
        EngineTime until;
        bool isAnyTaken = false;
    };
    std::vector<Snapshot> snapshots_;
    ProtocolType inputProtocol_{};
    std::vector<Handle> inputFixtures_;
    std::optional<EngineTime> lastInput_;  ///< until the inputs have been silent for long
    bool hasNewInput_ = false;
    EngineTime nextConfiguration_;

    int mapsStamp_ = -1;  ///< the patch stamp for which the fixtures' lists of outputs are right
};

/// The ticks that send nothing yet, so that what a command does shows at once.
inline int outputSendHold = 0;

/// The open show's; null while no show is open.
inline std::unique_ptr<StreamingDevicesClass> outputDevices;

inline bool StreamingDevicesClass::IsOfShow() const { return this == outputDevices.get(); }

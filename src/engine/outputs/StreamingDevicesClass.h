#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "outputs/OutputPatch.h"
#include "outputs/DeviceRouting.h"
#include "records/FileObjectClass.h"
#include "values/FixtureClass.h"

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

    /// Null for a number that names no protocol.
    DeviceRouting* FindDevice(ProtocolType type) const;
    const std::vector<std::unique_ptr<DeviceRouting>>& devices() const { return devices_; }

    // --- The patch ---

    /// The patch that plays; when there is none it is made, with the usual routes.
    OutputPatch& GetCurrentPatch();
    const OutputPatch* FindCurrentPatch() const;
    int GetOutputCount() const;
    /// The output at an index from 0; null when there is none.
    const OutputEntry* GetOutputEntry(int index) const;
    /// Counts whole universes, and no more than maxOutputs.
    void SetOutputCount(int count);

    /// The copy of the current patch for editing, made when there is none.
    OutputPatch& GetEditPatch();
    void CommitEditPatch();
    void DiscardEditPatch() { draft_.reset(); }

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

    /// Gives a type to each fixture of a list such as "1/100", making those that are missing, and patches them one
    /// behind the other, at least a step apart. With first output 0 they stay unpatched.
    void PatchFixtureRange(const QString& numbers, Handle libraryType, int firstOutput, int step);

    /// The fixtures patched from one output up to another, which itself counts only when the two are the same;
    /// ascending. Unless all are asked for, only those of a known type.
    std::vector<int> CollectPatchedFixtures(int first, int last, bool all) const;

    /// Brings the fixtures' lists of outputs in line with the patch.
    void RefreshFixtureOutputMaps();

  private:
    OutputPatch& GetPatch(PatchCopy copy) { return copy == PatchCopy::Edit ? GetEditPatch() : GetCurrentPatch(); }
    OutputEntry* FindEntry(int output, PatchCopy copy);
    /// False for one that only looks into a file; it leaves the show's fixtures and marks alone.
    bool IsOfShow() const;
    void PatchChanged();
    void AddMissingFixtures();

    // In DevicesRecord.cpp.
    void Transfer(ShowFileStream& stream);
    void ReadOldBody(ShowFileStream& stream, int version);

    static constexpr std::uint32_t allParkGroups = 0xFFFFFF;

    int routeIds_ = 0x07000001;
    std::vector<std::unique_ptr<DeviceRouting>> devices_;
    std::vector<OutputPatch> patches_;
    std::int32_t currentPatch_ = 0;
    std::optional<PatchDraft> draft_;
    std::uint32_t activeParkGroups_ = allParkGroups;
    int mapsStamp_ = -1;  ///< the patch stamp for which the fixtures' lists of outputs are right
};

/// The open show's; null while no show is open.
inline std::unique_ptr<StreamingDevicesClass> outputDevices;

inline bool StreamingDevicesClass::IsOfShow() const { return this == outputDevices.get(); }

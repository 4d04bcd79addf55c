/*
 * Changes single outputs of the patch by number: parking, capture, blinking, highlight, profile
 * and priority. The operations hand a small function to ChangeOutput, which finds the entry, lets
 * the function edit it in place and has levels_ follow that one output, so the others keep what
 * was looked up for them. ChangeFlagged adds a rule that several share: output 0 stands for all
 * outputs that carry a certain flag. Marking the show as modified is left to each operation;
 * captures, flashes and highlights do without it.
 */
#include <algorithm>

#include "core/ShowModified.h"
#include "outputs/StreamingDevicesClass.h"

void StreamingDevicesClass::ChangeOutput(int output, const std::function<void(OutputEntry&)>& change, PatchCopy copy) {
    OutputEntry* const entry = FindEntry(output, copy);
    if (entry == nullptr) return;
    change(*entry);
    // The draft isn't playing and a show that is only being looked at drives nothing, so neither
    // may touch the levels. Outputs count from 1, levels from 0.
    if (copy == PatchCopy::Current && IsOfShow()) levels_.Follow(*entry, output - 1);
}

void StreamingDevicesClass::ChangeFlagged(int output, std::uint32_t flags,
                                          const std::function<void(OutputEntry&)>& change) {
    // A single output is changed whether it has the flags or not, so the change itself must cope
    // with both.
    if (output > 0) return ChangeOutput(output, change);
    for (int i = 0; i < GetOutputCount(); ++i) {
        if ((GetOutputEntry(i)->flags & flags) != 0) ChangeOutput(i + 1, change);
    }
}

void StreamingDevicesClass::ParkOutput(int output, std::int32_t level, std::uint32_t group) {
    ChangeOutput(output, [&](OutputEntry& entry) {
        // Replaces the three group bits and keeps all others: flags 0x0A with group 5 become 0x08
        // | 5 = 0x0D. Group 0 leaves the output unparked.
        const std::uint32_t flags = (entry.flags & ~entry.parkGroup) | (group & entry.parkGroup);
        // Scripts that run at every opening park the same again.
        if (flags != entry.flags || level != entry.parkLevel) SetShowModified(true);
        entry.flags = flags;
        entry.parkLevel = level;
    });
}

void StreamingDevicesClass::UnparkOutput(int output, std::uint32_t group) {
    ChangeFlagged(output, OutputEntry::parkGroup, [&](OutputEntry& entry) {
        const std::uint32_t present = entry.flags & entry.parkGroup;
        // The first test matters for a single output, which comes here even when it isn't parked
        // and would mark the show as modified. Group 7 frees whatever is parked; otherwise an
        // output parked in 3 is freed by 1, but one parked in 1 stays when 3 is asked for.
        if (present == 0 || (group != everyParkGroup && (present & group) != group)) return;
        entry.flags &= ~entry.parkGroup;
        SetShowModified(true);
    });
}

void StreamingDevicesClass::SetParkGroupActive(std::uint32_t group, bool isActive) {
    // Keeps the shifts below within the 32 bits of the mask.
    if (group < 1 || group > 32) return;
    constexpr std::uint32_t firstThree = 7;
    // Group 5 is bit 4, but 7 gives bits 0 to 2 together.
    const std::uint32_t mask = group == everyParkGroup ? firstThree : 1U << (group - 1);
    activeParkGroups_ = isActive ? activeParkGroups_ | mask : activeParkGroups_ & ~mask;
    PatchChanged();
}

bool StreamingDevicesClass::IsParkGroupActive(std::uint32_t group) const {
    return group >= 1 && group <= 32 && (activeParkGroups_ >> (group - 1) & 1) != 0;
}

void StreamingDevicesClass::CaptureOutput(int output, std::int32_t level) {
    ChangeOutput(output, [&](OutputEntry& entry) {
        // The level counts only while this flag is set, so releasing needs to clear nothing else.
        entry.flags |= entry.isCaptured;
        entry.captureLevel = level;
    });
}

void StreamingDevicesClass::ReleaseOutput(int output) {
    ChangeFlagged(output, OutputEntry::isCaptured, [](OutputEntry& entry) { entry.flags &= ~entry.isCaptured; });
}

void StreamingDevicesClass::FlashOutput(int output) {
    if (output > 0) return ChangeOutput(output, [](OutputEntry& entry) { entry.flags |= entry.isFlashing; });
    ChangeFlagged(output, OutputEntry::isFlashing, [](OutputEntry& entry) { entry.flags &= ~entry.isFlashing; });
}

void StreamingDevicesClass::SelectOutput(int output) {
    // Taking the mark off all others first keeps at most one output highlighted, and does all the
    // work when the new one is 0.
    ChangeFlagged(0, OutputEntry::isHighlighted, [](OutputEntry& entry) { entry.flags &= ~entry.isHighlighted; });
    ChangeOutput(output, [](OutputEntry& entry) { entry.flags |= entry.isHighlighted; });
    highlightedOutput_ = output > 0 ? output : -1;
}

void StreamingDevicesClass::SetOutputProfile(int output, Handle profile, PatchCopy copy) {
    const OutputEntry* const entry = FindEntry(output, copy);
    // Leaves early for the same profile, so that setting it again doesn't mark the show as
    // modified.
    if (entry == nullptr || entry->profile == profile) return;
    ChangeOutput(
        output, [&](OutputEntry& changed) { changed.profile = profile; }, copy);
    // A change in the draft waits for CommitEditPatch, which sets the mark then.
    if (copy == PatchCopy::Current) SetShowModified(true);
}

void StreamingDevicesClass::SetOutputPriority(int output, int priority, PatchCopy copy) {
    ChangeOutput(
        output, [&](OutputEntry& entry) { entry.priority = std::clamp(priority, 0, 255); }, copy);
    // Priorities are computed apart from the levels and have to be asked for again.
    if (copy == PatchCopy::Current) levels_.RefreshPriorities();
}

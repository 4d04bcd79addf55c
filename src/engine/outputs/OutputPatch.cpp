/*
 * Merges an edited copy of a patch into the one that plays, by comparing the copy with the state
 * it was taken from.
 */
#include "outputs/OutputPatch.h"

#include <algorithm>

namespace {
void ApplyChanges(const OutputEntry& before, const OutputEntry& edited, OutputEntry& entry) {
    const auto apply = [&](auto field) {
        // A field that was edited and then set back counts as untouched.
        if (edited.*field != before.*field) entry.*field = edited.*field;
    };
    apply(&OutputEntry::source);
    apply(&OutputEntry::profile);
    apply(&OutputEntry::proportion);
    apply(&OutputEntry::parkLevel);
    apply(&OutputEntry::minimumLevel);
    apply(&OutputEntry::maximumLevel);
    apply(&OutputEntry::inputAddress);
    apply(&OutputEntry::priority);
    std::uint32_t changed = edited.flags ^ before.flags;
    // The group is one number in three bits and must go over whole. Edited from 1 to 3 while the
    // playing patch went to 4, single bits would give 6, which nobody chose.
    if ((changed & entry.parkGroup) != 0) changed |= entry.parkGroup;
    entry.flags = (entry.flags & ~changed) | (edited.flags & changed);
}
}  // namespace

void PatchDraft::Resize(std::size_t count) {
    patch.entries.resize(count);
    // Grows alike, so that added outputs compare as unedited.
    before_.resize(count);
}

void PatchDraft::ApplyTo(OutputPatch& original) const {
    const std::size_t count = std::min(patch.entries.size(), original.entries.size());
    for (std::size_t i = 0; i < count; ++i) ApplyChanges(before_[i], patch.entries[i], original.entries[i]);
}

/*
 * Triggers memories on and off for the bump keys. A press notes page and memory in the key's slot
 * of `held_`, and the release acts on that note, not on the current page.
 */
#include "bramble_ui/panels/common/HeldBumps.h"

#include "bramble_ui/facade/MemoryApi.h"
#include "bramble_ui/facade/PlaybackStateClass.h"

namespace {
bool isKey(int key) { return key >= 0 && key < ConsoleKey::bumpCount; }
}  // namespace

void HeldBumps::press(int key) { press(key, playbackState().memoryPageIndex(), playbackState().memoryOffset() + key); }

void HeldBumps::press(int key, int page, int memory) {
    if (!isKey(key)) return;
    // A second press without a release would overwrite the note and leave the first memory on.
    release(key);
    held_[key] =
        Held{page == MemoryApi::fixturePage ? std::nullopt : std::optional(MemoryApi::memoryPageHandle(page)), memory};
    MemoryApi::triggerMemory(page, memory, true);
}

void HeldBumps::release(int key) {
    // Taking the note out makes a repeated release do nothing.
    const std::optional<Held> held = isKey(key) ? std::exchange(held_[key], std::nullopt) : std::nullopt;
    if (!held) return;
    if (!held->page) return MemoryApi::triggerMemory(MemoryApi::fixturePage, held->memory, false);
    if (const int page = MemoryApi::memoryPageIndex(*held->page); page >= 0) {
        MemoryApi::triggerMemory(page, held->memory, false);
    }
}

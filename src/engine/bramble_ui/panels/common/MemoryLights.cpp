/*
 * Shows the bump state of a memory twice: as an icon, found in a table by mode and by whether the
 * memory is on, and as the lamp of a console key. Both work from the MemoryData handed in, so they
 * are as fresh as the caller's reading.
 */
#include "bramble_ui/panels/common/MemoryLights.h"

#include "bramble_ui/facade/MemoryApi.h"
#include "bramble_ui/frame/ConsoleDisplay.h"
#include "bramble_ui/widgets/Resources.h"
#include "bramble_ui/widgets/UiTheme.h"

namespace {
struct BumpIcons {
    int mode;
    const char* on;
    const char* off;
};
// Rows are found by their mode, so their order is free.
constexpr BumpIcons bumpIcons[] = {
    {MemoryBump::momentary, ":/images/icons/mom_active.png", ":/images/icons/mom_inactive.png"},
    {MemoryBump::toggle, ":/images/icons/toggle_active.png", ":/images/icons/toggle_inactive.png"},
    {MemoryBump::radio, ":/images/icons/radio_active.png", ":/images/icons/radio_inactive.png"},
    {MemoryBump::timed, ":/images/icons/timed_momentary_active.png", ":/images/icons/timed_momentary.png"},
};
}  // namespace

QPixmap bumpModeIcon(const MemoryData& memory, int size) {
    const auto* const icons = std::ranges::find(bumpIcons, memory.bumpMode, &BumpIcons::mode);
    // A mode without a row in the table gives a null pixmap.
    return icons == std::end(bumpIcons) ? QPixmap() : ui::icon(memory.isOn ? icons->on : icons->off, QSize(size, size));
}

void lightBumpKey(int fader, const MemoryData& memory) {
    consoleDisplay->setKeyLight(ConsoleKey::bump1 + fader, memory.isRecorded ? theme().ledBlue : theme().ledDim,
                                memory.isOn ? Blink::even : Blink::steady);
}

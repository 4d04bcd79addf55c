/*
 * Turns fader positions or resting levels into fades of the four masters.
 */
#include "programming/panel/PanelMasters.h"

#include "programming/panel/USBDriverClass.h"

void PanelMasters::MoveFader(std::size_t master, int level) {
    faders_[master] = level;
    FadeTo(faders_);
}

void PanelMasters::HoldAtRest() { FadeTo(restLevels); }

void PanelMasters::FadeTo(const Levels& levels) {
    constexpr std::uint32_t firstSource = 0x09000011;
    for (std::uint32_t i = 0; i < count; ++i) {
        // A master already headed for this level is left alone, so a move of one fader doesn't
        // restart fades whose targets stay.
        if (std::exchange(targets_[i], levels[i]) == levels[i]) continue;
        fades_[i]
            .Get(restLevels[i])
            .Start({.item = Handle(firstSource + i), .endValue = levels[i], .fadeMs = faderFadeMs});
    }
}

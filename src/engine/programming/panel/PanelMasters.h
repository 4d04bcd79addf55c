#pragma once

#include <array>

#include "core/Level.h"
#include "playback/OwnFade.h"

/// The four master faders of a panel, counted from 0. Their fades belong to the open show. Guarded by the engine lock.
class PanelMasters {
  public:
    static constexpr std::size_t count = 4;

    /// All four head for where their faders stand.
    void MoveFader(std::size_t master, int level);
    /// All four head for where they stand without a panel.
    void HoldAtRest();
    int GetLevel(std::size_t master) const { return fades_[master] ? fades_[master]->GetValue() : restLevels[master]; }

  private:
    using Levels = std::array<int, count>;
    static constexpr Levels restLevels = {fullLevel, 0, fullLevel, 0};
    void FadeTo(const Levels& levels);

    Levels faders_ = restLevels;
    Levels targets_ = restLevels;
    std::array<OwnFade, count> fades_;
};

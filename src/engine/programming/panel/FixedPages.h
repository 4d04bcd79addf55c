#pragma once

#include "playback/looks/LookPageClass.h"

// The pages that have faders of their own on a panel: the channels, and the scenes A to D.
inline constexpr Handle sceneALookPage = firstSceneLookPage;
inline constexpr Handle sceneBLookPage(firstSceneLookPage.value() + 1);
inline constexpr Handle sceneCLookPage(firstSceneLookPage.value() + 2);
inline constexpr Handle sceneDLookPage = lastSceneLookPage;

/// Panels name them by their place, from 0; none for other numbers.
constexpr Handle FixedLookPageAt(int place) {
    const Handle page(channelLookPage.value() + static_cast<std::uint32_t>(place));
    return place >= 0 && page <= sceneDLookPage ? page : Handle();
}

#pragma once

// What the console shows while it is locked. The set-up page writes these settings, the lock screen reads them.

enum class WallStationMode : int { Logo, Buttons, Sliders, Playlist, NetworkStation };

namespace WallStationKey {
inline constexpr char mode[] = "WallStationMode";
/// A memory page, below 0 for a station that may turn the pages; or the playlist.
inline constexpr char page[] = "WallStationPage";
inline constexpr char lastPage[] = "WallStationLastPage";  ///< of a station that turns them
inline constexpr char layout[] = "WallStationLayout";
inline constexpr char showMaster[] = "WallStationShowMaster";
inline constexpr char password[] = "WallStationPasswordSecure";  ///< the bytes of its hash; none without one
inline constexpr char networkRoom[] = "WallStationNSBRoom";
inline constexpr char networkButtons[] = "WallStationNSBButtons";
inline constexpr char networkSliders[] = "WallStationNSBSliders";
inline constexpr char isLocked[] = "WallStationModeActive";
inline constexpr char masteredPages[] = "WallStationMasteredPages";  ///< whose master was moved since it was locked
}  // namespace WallStationKey

inline constexpr int wallStationSliderLimit = 8;

#pragma once

#include <QString>
#include <cstdint>

// The numbers by which the hardware link, the simulated surface and the touch screen name the console's controls.
// They are plain ints: a QVariant carries them, and the tools of the screen send codes of their own the same way.

using ConsoleKeyCode = int;
using ConsoleFaderId = int;

/// The encoders A to D are known by their index.
inline constexpr int consoleEncoderCount = 4;

namespace ConsoleKey {
inline constexpr ConsoleKeyCode first = 0x1000;
inline constexpr int count = 46;
inline constexpr int familyCount = 4;
inline constexpr int bumpCount = 20;

inline constexpr ConsoleKeyCode encoderA = 0x1000;   ///< the key beside the encoder; B to D follow
inline constexpr ConsoleKeyCode intensity = 0x1004;  ///< plus the number of a family gives its key
inline constexpr ConsoleKeyCode color = 0x1005;
inline constexpr ConsoleKeyCode position = 0x1006;
inline constexpr ConsoleKeyCode shape = 0x1007;
inline constexpr ConsoleKeyCode release = 0x1008;
inline constexpr ConsoleKeyCode help = 0x1009;
inline constexpr ConsoleKeyCode edit = 0x100A;
inline constexpr ConsoleKeyCode record = 0x100B;
inline constexpr ConsoleKeyCode leftShift = 0x100C;
inline constexpr ConsoleKeyCode leftGo = 0x100D;
inline constexpr ConsoleKeyCode rightGo = 0x100E;
inline constexpr ConsoleKeyCode rightShift = 0x100F;
inline constexpr ConsoleKeyCode dbo = 0x1010;
inline constexpr ConsoleKeyCode leftBack = 0x1011;
inline constexpr ConsoleKeyCode rightBack = 0x1012;
inline constexpr ConsoleKeyCode blackout = 0x1013;
inline constexpr ConsoleKeyCode bump1 = 0x1014;   ///< the key under fader 1; 2 to 20 follow
inline constexpr ConsoleKeyCode skirtA = 0x1028;  ///< its lamp is the encoder's ring; B to D follow
inline constexpr ConsoleKeyCode hold = 0x102C;
inline constexpr ConsoleKeyCode power = 0x102D;

constexpr bool IsKey(int code) { return code >= first && code < first + count; }
constexpr bool IsEncoder(int code) { return code >= encoderA && code < encoderA + consoleEncoderCount; }
constexpr bool IsFamily(int code) { return code >= intensity && code < intensity + familyCount; }
constexpr bool IsBump(int code) { return code >= bump1 && code < bump1 + bumpCount; }
constexpr bool IsSkirt(int code) { return code >= skirtA && code < skirtA + consoleEncoderCount; }
constexpr bool IsShift(int code) { return code == leftShift || code == rightShift; }
constexpr bool IsGoOrBack(int code) {
    return code == leftGo || code == rightGo || code == leftBack || code == rightBack;
}
/// For whoever plays, while somebody else may be typing.
constexpr bool IsForPlaying(int code) { return IsGoOrBack(code) || IsBump(code) || code == dbo || code == blackout; }
/// The number of the key's lamp, and of the key itself on the hardware link.
constexpr int Index(ConsoleKeyCode code) { return code - first; }
}  // namespace ConsoleKey

/// Faders run from 0 to `fullLevel`.
namespace ConsoleFader {
inline constexpr ConsoleFaderId first = 0x2100;
inline constexpr int count = 24;
inline constexpr int memoryCount = 20;

inline constexpr ConsoleFaderId memory1 = 0x2100;  ///< 2 to 20 follow
inline constexpr ConsoleFaderId grandMaster = 0x2114;
inline constexpr ConsoleFaderId leftPlayback = 0x2115;
inline constexpr ConsoleFaderId rightPlayback = 0x2116;
inline constexpr ConsoleFaderId memoryMaster = 0x2117;

constexpr bool IsFader(int id) { return id >= first && id < first + count; }
constexpr bool IsMemory(int id) { return id >= memory1 && id < memory1 + memoryCount; }
constexpr int Index(ConsoleFaderId id) { return id - first; }
}  // namespace ConsoleFader

/// How a key's lamp blinks: one bit for each eighth of a second, the lowest first.
namespace Blink {
inline constexpr std::uint32_t off = 0;
inline constexpr std::uint32_t steady = 0xFFFFFFFF;
inline constexpr std::uint32_t even = 0xAAAAAAAA;
inline constexpr std::uint32_t wink = 0xFEFEFEFE;  ///< lit, with one dark step in a second
inline constexpr std::uint32_t slow = 0x0F0F0F0F;
}  // namespace Blink

/// What the log calls a key; "Unknown" for any other code.
QString ConsoleKeyName(ConsoleKeyCode code);
/// The same for a fader, with the blank that parts it from the next word.
QString ConsoleFaderName(ConsoleFaderId id);

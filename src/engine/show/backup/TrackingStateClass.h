#pragma once

#include <QByteArray>
#include <cstdint>
#include <optional>
#include <span>

#include "core/Handle.h"

/// How the show stands, as a text: the cue of every list, the looks that are up or bumped, the variables' values. A
/// stand-by console follows it, and a console that starts again after a failure comes back to it.
///
/// The text is a line with a CRC-32, then in Base64 the items that it covers: a handle and a value each, in 32-bit
/// little-endian words. All need the engine lock and an open show.
class TrackingStateClass {
  public:
    static QByteArray BuildTrackingState();
    /// Of some cue lists, looks and variables only.
    static QByteArray BuildSavedState(std::span<const Handle> objects);

    /// Nothing was torn on its way; the text of a console without a show is none.
    static bool IsWhole(const QByteArray& text);
    /// The IPv4 address of the console that the sender follows; 0 when it follows none.
    static std::uint32_t FindMainConsoleOf(const QByteArray& text);
    /// The cue lists and looks stand here as the text says.
    static bool IsPlayedAlike(const QByteArray& text);

    enum class Result {
        Applied,
        Rejected,      ///< torn, of another show, or no such text; nothing has changed
        OtherVersion,  ///< a stand-by console takes nothing from another version of the program
    };
    static constexpr int usualFadeMs = 1000;
    /// Brings the show to where the text says. Objects that don't exist are passed over; looks that it doesn't name
    /// go out. A text that this console has stored comes with the stamps of the show; one that bears another is
    /// rejected.
    Result Apply(const QByteArray& text, std::span<const std::int32_t> ownStamps = {}, int cueFadeMs = usualFadeMs);

    /// When the sender's show was saved, as the last text said.
    std::optional<std::int32_t> showStamp;
    /// And the `showFileEdition` there.
    std::int32_t showEdition = 0;
};

/// The CRC-32 of some bytes as a signed decimal, filled up with zeros in front to 63 characters.
QByteArray FormatCrc(QByteArrayView bytes);

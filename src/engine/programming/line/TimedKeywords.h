#pragma once

#include <algorithm>

#include "library/AttributeFamily.h"
#include "programming/line/TokenId.h"

/// A keyword for the times, or the values, of some attributes, and what it becomes where the number is added to the
/// present ones or changes them in proportion.
struct TimedKeyword {
    std::uint32_t plain, relative, proportional;
    std::uint32_t families = 0;  ///< 0: the token names what it is for
    bool isTime = true;
};

inline constexpr TimedKeyword timedKeywords[] = {
    // Behind a list of fixtures
    {0x1500010F, 0x1500012C, 0x150001C5, intensityFamily},
    {0x15000110, 0x1500012D, 0x150001C6, positionFamily},
    {0x15000111, 0x1500012E, 0x150001C7, colorFamily},
    {0x15000112, 0x1500012F, 0x150001C8, goboFamily},
    {0x15000113, 0x15000130, 0x150001C9, beamFamily},
    {0x15000114, 0x15000131, 0x150001CA, controlFamily},
    {0x15000123, 0x1500012B, 0x150001C4, everything},
    {0x15000116, 0x15000122, 0x150001C3},            // one attribute
    {0x15000115, 0x15000121, 0x150001C2, 0, false},  // its value
    {0x1500013F, 0x15000140, 0x150001D3, 0, false},  // an effect's parameter
    // For the fixtures that are selected
    {0x15000125, 0x15000133, 0x150001CD, intensityFamily},
    {0x15000126, 0x15000134, 0x150001CE, positionFamily},
    {0x15000127, 0x15000135, 0x150001CF, colorFamily},
    {0x15000128, 0x15000136, 0x150001D0, goboFamily},
    {0x15000129, 0x15000137, 0x150001D1, beamFamily},
    {0x1500012A, 0x15000138, 0x150001D2, controlFamily},
    {0x15000124, 0x15000132, 0x150001CB, everything},
    {0x1500011E, 0x15000120, 0x150001C1},            // one attribute
    {0x1500011D, 0x1500011F, 0x150001C0, 0, false},  // its value
};

/// Null for a keyword that is none of these, or has its other meaning already.
constexpr const TimedKeyword* FindTimedKeyword(TokenId keyword) {
    const auto* const found =
        std::ranges::find(timedKeywords, static_cast<std::uint32_t>(keyword), &TimedKeyword::plain);
    return found == std::end(timedKeywords) ? nullptr : found;
}

#pragma once

#include <algorithm>

#include "library/AttributeFamily.h"
#include "programming/line/TokenId.h"

/// A keyword for the times, or the values, of some attributes, and what it becomes where the number is added to the
/// present ones or changes them in proportion.
struct TimedKeyword {
    TokenId plain, relative, proportional;
    std::uint32_t families = 0;  ///< 0: the token names what it is for
    bool isTime = true;
};

inline constexpr TimedKeyword timedKeywords[] = {
    // Behind a list of fixtures
    {TokenId::IntensityTime, TokenId::IntensityTimeRelative, TokenId::IntensityTimeProportional, intensityFamily},
    {TokenId::PositionTime, TokenId::PositionTimeRelative, TokenId::PositionTimeProportional, positionFamily},
    {TokenId::ColorTime, TokenId::ColorTimeRelative, TokenId::ColorTimeProportional, colorFamily},
    {TokenId::GoboTime, TokenId::GoboTimeRelative, TokenId::GoboTimeProportional, goboFamily},
    {TokenId::LensTime, TokenId::LensTimeRelative, TokenId::LensTimeProportional, beamFamily},
    {TokenId::SpecialTime, TokenId::SpecialTimeRelative, TokenId::SpecialTimeProportional, controlFamily},
    {TokenId::AllTime, TokenId::AllTimeRelative, TokenId::AllTimeProportional, everything},
    {TokenId::AttributeTime, TokenId::AttributeTimeRelative, TokenId::AttributeTimeProportional},  // one attribute
    {TokenId::AttributeValue, TokenId::AttributeValueRelative, TokenId::AttributeValueProportional, 0,
     false},  // its value
    {TokenId::EffectParameter, TokenId::EffectParameterRelative, TokenId::EffectParameterProportional, 0,
     false},  // an effect's parameter
    // For the fixtures that are selected
    {TokenId::SelectionIntensityTime, TokenId::SelectionIntensityTimeRelative,
     TokenId::SelectionIntensityTimeProportional, intensityFamily},
    {TokenId::SelectionPositionTime, TokenId::SelectionPositionTimeRelative, TokenId::SelectionPositionTimeProportional,
     positionFamily},
    {TokenId::SelectionColorTime, TokenId::SelectionColorTimeRelative, TokenId::SelectionColorTimeProportional,
     colorFamily},
    {TokenId::SelectionGoboTime, TokenId::SelectionGoboTimeRelative, TokenId::SelectionGoboTimeProportional,
     goboFamily},
    {TokenId::SelectionLensTime, TokenId::SelectionLensTimeRelative, TokenId::SelectionLensTimeProportional,
     beamFamily},
    {TokenId::SelectionSpecialTime, TokenId::SelectionSpecialTimeRelative, TokenId::SelectionSpecialTimeProportional,
     controlFamily},
    {TokenId::SelectionAllTime, TokenId::SelectionAllTimeRelative, TokenId::SelectionAllTimeProportional, everything},
    {TokenId::SelectionAttributeTime, TokenId::SelectionAttributeTimeRelative,
     TokenId::SelectionAttributeTimeProportional},  // one attribute
    {TokenId::SelectionValue, TokenId::SelectionValueRelative, TokenId::SelectionValueProportional, 0,
     false},  // its value
};

/// Null for a keyword that is none of these, or has its other meaning already.
constexpr const TimedKeyword* FindTimedKeyword(TokenId keyword) {
    const auto* const found = std::ranges::find(timedKeywords, keyword, &TimedKeyword::plain);
    return found == std::end(timedKeywords) ? nullptr : found;
}

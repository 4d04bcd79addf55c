#pragma once

#include <cstdint>
#include <vector>

#include "core/Handle.h"

class SessionClass;

// What the encoders do to one attribute, by its id, of all the selected fixtures. Guarded by the engine lock.

void AdjustSelectedAttribute(SessionClass& session, std::uint32_t attributeId, int steps, bool isFine);
/// Steps through the attribute's home value and the ends of its range.
void ToggleSelectedAttribute(SessionClass& session, std::uint32_t attributeId);

/// How an encoder's movement spreads over the selection.
enum class FanShape : int { None, Falling, FromCentre, Rising, Mirrored, RandomUp, Random, Sine, Tangent };

/// A fan of values that an encoder opens and closes. It begins at the values that the fixtures have, and anew when the
/// selection or the attribute changes.
class EncoderFan {
  public:
    /// Opens the fan further, or makes more groups of it that fan by themselves.
    void Turn(SessionClass& session, std::uint32_t attributeId, int steps, bool changesGroups);
    /// The next turn begins at the values that the fixtures have then.
    void Restart() { attributeId_ = 0; }

    FanShape shape = FanShape::None;

  private:
    struct Member {
        Handle fixture;
        std::int32_t start;
        double random;  ///< -1 to 1
    };
    void Begin(SessionClass& session, std::uint32_t attributeId);
    /// The share of a member, -100 to 100.
    double ShareOf(std::size_t member) const;

    std::vector<Member> members_;  ///< in the order of their selection
    std::uint32_t attributeId_ = 0;
    int selectionStamp_ = -1;
    int offset_ = 0;     ///< how far the fan is open, in thousandths
    int groups_ = 1000;  ///< in thousandths
};

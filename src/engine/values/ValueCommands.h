#pragma once

#include "values/AttributeClass.h"

// What commands do to the values of the selected fixtures, in the buffer that the session works on. Guarded by the
// engine lock.

/// The attributes that a command is for: those of some families or, with an id, that one. What an operator sets only
/// together, as a position or a colour, comes along with the one.
struct ValueTarget {
    std::uint32_t families = 0;
    std::uint32_t attributeId = 0;
};

/// The values go back to what they are without the cue or look that the operator works on, or that plays. What the cue
/// leaves alone stays; recording takes the others out of the item.
void KnockOutValues(SessionState& session, const ValueTarget& target, const ValueTimes& times = {});
/// To the home of each attribute; a colour to the white of its model.
void SetValuesHome(SessionState& session, const ValueTarget& target, const ValueTimes& times = {});
/// The values belong to a timing part of the cue that they are recorded into, 0 to 27.
void AssignTimingPart(SessionState& session, const ValueTarget& target, int part);
/// To those of another fixture, where it has the attribute.
void SetValuesLike(SessionState& session, const FixtureClass& other, const ValueTarget& target,
                   const ValueTimes& times = {});
/// To those of another buffer.
void TakeBufferValues(SessionState& session, Handle source, std::uint32_t families);

/// The values stay as they are, and in the cue that records them even where they only repeat what tracks into it.
void ProtectValues(SessionState& session, const ValueTarget& target);

/// The lamps turn round: the beams come from the other side to the same place.
void FlipPositions(SessionState& session);

/// The values stay on stage as they are there, whatever else wants them; the fixtures are deselected.
void ParkValues(SessionState& session, const ValueTarget& target);
void UnparkValues(SessionState& session, const ValueTarget& target);

/// Recording will take the values as changes, even those that are none; or not as changes, even those that are.
void ForceDelta(SessionState& session, const ValueTarget& target);
void RemoveDelta(SessionState& session, const ValueTarget& target);

/// How the values of a look or cue come into the programmer.
struct ValueRecall {
    Handle item = {};  ///< none: the look through which each fixture was selected
    std::uint32_t families = ~0u;
    bool isLinked = true;  ///< the values refer to the item
    bool isIntensityLinked = true;
    bool withUnselected = false;  ///< also takes the changed values of fixtures that aren't selected
};
/// False when the item has nothing for these fixtures.
bool RecallValues(SessionState& session, const ValueRecall& recall);

#pragma once

#include <QString>

#include "values/ValueCommands.h"

// How a session gives light. Levels are thousandths of a percent. Guarded by the engine lock.

enum class LevelMode { Absolute, Up, Down, Proportional };

/// Takes the selected fixtures to a level, or from where they are by so much. Fixtures that were selected through a
/// look keep its balance: an absolute level stands for full in the look.
void SetSelectedIntensity(SessionState& session, std::int32_t level, LevelMode mode, const ValueTimes& times = {});
/// The same for one fixture, selected or not.
void SetIntensity(SessionState& session, const FixtureClass& fixture, std::int32_t level, LevelMode mode,
                  const ValueTimes& times = {});

/// Selects the fixtures of a selection text and sets their intensity; with an empty one that of those selected already.
/// The level is a DMX value such as "128" or "X80", or a percentage such as "50%"; a sign before it says by how much to
/// change. False when it is none of these.
bool ApplyLevelText(SessionState& session, const QString& selection, const QString& level, std::int32_t fadeMs);

/// Dims what isn't selected and gives light. Selected fixtures that are dark get the show's level for that. With a cue
/// list only the lights that it or the programmer drives are dimmed.
void RemDim(SessionState& session, Handle buffer, Handle cueList = {}, bool keepsLooks = false);

/// The selected fixtures stay at a level on stage, whatever else wants them, and are deselected.
void ParkIntensityAt(const SessionState& session, std::int32_t level);

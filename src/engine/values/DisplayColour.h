#pragma once

#include <QRgb>
#include <optional>

#include "core/Handle.h"

class FixtureClass;

/// The colour that a fixture gives in a buffer, for screens: the one that it mixes, else that of its colour wheel's
/// slot. Nothing for white and for a fixture without either.
std::optional<QRgb> GetDisplayColour(const FixtureClass& fixture, Handle buffer);

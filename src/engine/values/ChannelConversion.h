#pragma once

#include <optional>
#include <span>

#include "core/RowTableClass.h"
#include "values/FixtureClass.h"

// Between the values of a fixture's attributes and the bytes of its DMX channels, as its type says. Called in the tick
// for every output that changed: nothing here allocates or searches.

/// The byte of a channel: the first of its rows that applies to the fixture's values in a buffer gives it. The rows are
/// those of the type that the fixture is bound to (FixtureClass::FindChannelRows). Where no row has a byte, the one
/// before stays.
std::uint8_t ChannelDmxByte(std::span<const LibraryChannel> rows, const FixtureClass& fixture, Handle buffer,
                            std::uint8_t byteBefore);
/// The byte of one row; none when the fixture lacks what the row needs.
std::optional<std::uint8_t> ComputeChannelByte(const LibraryChannel& row, const FixtureClass& fixture, Handle buffer);

/// What the attributes of a fixture must be to send these bytes: a range list of attribute handles and values. The
/// bytes are those of a part's channels from the first on, -1 where none is known; the part counts from 1, and 0 takes
/// the channels of every part.
RowTableClass ConvertDmxToAttributeValues(const LibraryFixtureClass& type, Handle fixture, std::span<const int> dmx,
                                          int part);

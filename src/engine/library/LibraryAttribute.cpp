/*
 * Reads and writes the attributes of fixture types, and tests values against their conditions and
 * ranges. One Transfer serves both directions, so the order of its arguments is the layout of the
 * file.
 */
#include "library/LibraryAttribute.h"

#include <algorithm>

#include "records/ShowFileStream.h"

void LibraryConditionTerm::Transfer(ShowFileStream& stream) { stream(test, operand, isAnd); }

bool LibraryConditionTerm::Holds(std::int32_t value) const {
    switch (test) {
        case Test::Equal:
            return value == operand;
        case Test::AtMost:
            return value <= operand;
        case Test::Below:
            return value < operand;
        case Test::AtLeast:
            return value >= operand;
        case Test::Above:
            return value > operand;
        case Test::NotEqual:
            return value != operand;
    }
    return false;
}

// Terms are read from left to right as alternatives, each a group that must hold as a whole. For
// "at least 5 and at most 10, or equal to 20", the value 20 fails the first group and passes the
// second.
bool LibraryAttributeCondition::Matches(std::int32_t value) const {
    bool holds = true;
    for (const LibraryConditionTerm& term : terms) {
        if (!term.isAnd) {
            if (holds) return true;
            holds = true;
        }
        holds = holds && term.Holds(value);
    }
    return holds;
}

void LibraryValueRange::Transfer(ShowFileStream& stream) { stream(name, flag, fromValue, toValue, number1, number2); }

void LibraryTypeAttribute::Transfer(ShowFileStream& stream) {
    stream(id, groupKey, condition, ranges, name, homeValue, modeIds);
}

void LibraryAttributeCondition::Transfer(ShowFileStream& stream) {
    auto count = static_cast<std::int32_t>(terms.size());
    stream(count);
    // An empty condition is stored as its count alone, without an attribute id.
    if (count < 1) return;
    stream(attributeId);
    if (stream.IsReading()) terms.clear();
    // Terms are added one by one while the stream holds out, so a damaged count cannot claim a
    // huge vector.
    for (std::int32_t i = 0; i < count && !stream.Failed(); ++i) {
        if (stream.IsReading()) terms.emplace_back();
        stream(terms[static_cast<std::size_t>(i)]);
    }
}

bool LibraryValueRange::Contains(std::int32_t value) const {
    const auto [low, high] = std::minmax(fromValue, toValue);
    return value >= low && value <= high;
}

#pragma once

#include <QString>
#include <array>
#include <functional>
#include <vector>

#include "core/Handle.h"

class ProfileClass;
class ShowFileStream;

/// A value that stands for the library's own default of the attribute.
inline constexpr std::int32_t libraryDefault = 0x01002037;

/// Values from here on are no numbers: they refer to entries of the library, to looks and to cues.
constexpr bool IsValueReference(std::int32_t value) { return value >= 0x70000000; }

/// Stands for the place or channel of what a type lacks.
inline constexpr int nowhere = -1;

/// One test of a condition.
struct LibraryConditionTerm {
    enum class Test : std::int32_t { Equal = 1, AtMost, Below, AtLeast, Above, NotEqual };

    Test test = Test::Equal;
    std::int32_t operand = 0;
    bool isAnd = true;  ///< joins the terms before it; otherwise an alternative begins

    bool Holds(std::int32_t value) const;
    void Transfer(ShowFileStream& stream);
};

/// What the value of an attribute must be for an encoder or a row of a channel to apply.
struct LibraryAttributeCondition {
    std::uint32_t attributeId = 0;
    std::vector<LibraryConditionTerm> terms;  ///< none: it always holds
    std::int16_t place = nowhere;             ///< where the fixture keeps the attribute

    bool Matches(std::int32_t value) const;
    void Transfer(ShowFileStream& stream);
};

/// A condition for each of the four encoders, or four that must hold together.
using LibraryConditions = std::array<LibraryAttributeCondition, 4>;

/// A named span of an attribute's values. Values are in thousandths, or references to the library.
struct LibraryValueRange {
    QString name;
    bool flag = false;
    std::int32_t fromValue = 0;
    std::int32_t toValue = 0;
    std::int32_t number1 = 1000;  ///< an encoder's step
    std::int32_t number2 = 1000;  ///< and its fine step

    bool Contains(std::int32_t value) const;
    void Transfer(ShowFileStream& stream);
};

/// What the operator calls the cue or look that a value refers to; empty when it is gone. Start-up connects it to the
/// show's cues and looks.
inline std::function<QString(Handle)> nameOfRunItem = [](Handle) { return QString(); };

/// How the values of an attribute are to be read.
enum class ValueMode : std::uint8_t {
    Plain = 0,
    Wheel = 1,   ///< the number of a slot, in thousands, and the way to the next
    Switch = 2,  ///< the number of a mode, in thousands
};

/// One attribute as a fixture type has it.
struct LibraryTypeAttribute {
    QString name;
    std::uint32_t id = 0;  ///< the low byte is the id of the definition, the next tells wheels and blades apart
    std::int32_t groupKey = 0;
    LibraryAttributeCondition condition;
    std::vector<LibraryValueRange> ranges;
    std::int32_t homeValue = libraryDefault;
    std::vector<std::int32_t> modeIds;  ///< what stands in the slots of a wheel, or the modes of a switch

    // Drawn from the above.
    ValueMode mode = ValueMode::Plain;
    std::int32_t minValue = 10000000;
    std::int32_t maxValue = -10000000;

    void Transfer(ShowFileStream& stream);

    /// The value as the operator reads it. With detail the texts of its neighbours
    /// follow, or of its limits, each behind a character 1. The profile is the attribute's own; it may name the slots
    /// of a wheel.
    QString ValueText(std::int32_t value, const ProfileClass* profile, bool withGel, bool isDetailed) const;
    /// What stands in a slot, counted from 1.
    QString SlotName(int slot, const ProfileClass* profile, bool withGel) const;
};

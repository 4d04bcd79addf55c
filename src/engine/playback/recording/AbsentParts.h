#pragma once

#include <optional>
#include <vector>

#include "playback/recording/TakenValues.h"

class RunItemWithAttributesClass;

/// An item keeps what today's lamps can't do. But a colour is one thing, and so is a place: where the item gives a
/// light another one while this lives, what is left of the old one ends. On the lamp that can do both, they would mix.
/// Of a palette that the light gets, the missing parts come along.
class AbsentParts {
  public:
    /// For an item that is about to store these values.
    AbsentParts(RunItemWithAttributesClass& item, const TakenValues& taken);
    ~AbsentParts();
    AbsentParts(const AbsentParts&) = delete;
    AbsentParts& operator=(const AbsentParts&) = delete;

    using Attributes = std::vector<const AttributeClass*>;
    /// The colour or place of a light, as far as the lamp can do it.
    struct Look {
        std::vector<std::int32_t> values;
        std::optional<std::int32_t> palette;  ///< that it refers to and that has the missing part, too
    };

  private:
    struct Part {
        Handle attribute;
        std::int32_t value;  ///< that the item had
        Attributes others;   ///< of the same colour or place, which the lamp can do
        Look look;
    };

    RunItemWithAttributesClass& item_;
    std::vector<Part> parts_;
};

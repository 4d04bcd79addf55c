#pragma once

#include <vector>

#include "playback/CueTracking.h"

class AttributeClass;
class RunItemWithAttributesClass;

/// An item keeps what today's lamps can't do. But a colour is one thing, and so is a place: where the item gives a
/// light another one while this lives, what is left of the old one ends. On the lamp that can do both, they would mix.
class AbsentParts {
  public:
    explicit AbsentParts(RunItemWithAttributesClass& item);
    ~AbsentParts();
    AbsentParts(const AbsentParts&) = delete;
    AbsentParts& operator=(const AbsentParts&) = delete;

  private:
    struct Part {
        TrackedValue old;
        std::vector<const AttributeClass*> others;  ///< of the same colour or place, which the lamp can do
        std::vector<std::int32_t> shown;            ///< their values
    };

    RunItemWithAttributesClass& item_;
    std::vector<Part> parts_;
};

#pragma once

#include <vector>

#include "core/Handle.h"
#include "core/RowTableClass.h"
#include "core/StartTime.h"

class FadeClass;

/// What a programmer held already at some moment, such as when an item was loaded into it: an update of that item
/// leaves these values out, for as long as nobody sets them anew. Guarded by the engine lock.
class HeldBefore {
  public:
    void Note(Handle buffer);
    /// Whether the programmer still holds any of it as it was.
    bool HasUntouched(Handle buffer) const;
    /// A range list of those attributes.
    RowTableClass FindUntouched(Handle buffer) const;

  private:
    struct Value {
        explicit Value(const FadeClass& manual);
        friend bool operator==(const Value&, const Value&) = default;

        StartTime set;
        std::int32_t value, delayMs, timeMs;
        Handle palette;
        int part;
        bool isKnockedOut;
    };
    const Value* Find(Handle attribute) const;
    bool IsUntouched(Handle attribute, Handle buffer) const;

    std::vector<std::pair<Handle, Value>> values_;  ///< in the order of their attributes
};

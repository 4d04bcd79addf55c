#pragma once

#include <cstddef>
#include <cstdint>

/// Asks the processor for the first cache lines of an object that a long walk is about to reach, so that it doesn't
/// wait for the memory then. Null is allowed.
template <std::size_t lines, class Object>
void Prefetch(const Object* object) {
    const auto address = reinterpret_cast<std::uintptr_t>(object);
    for (std::size_t line = 0; line < lines; ++line)
        __builtin_prefetch(reinterpret_cast<const void*>(address + line * 64));
}

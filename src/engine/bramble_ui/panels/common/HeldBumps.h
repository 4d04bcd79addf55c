#pragma once

#include <array>
#include <optional>

#include "core/ConsoleControls.h"
#include "core/Handle.h"

/// Which memory each bump key is holding, so that letting go releases that one, whatever page is shown by then. Keys
/// count from 0; one that doesn't exist does nothing.
class HeldBumps {
  public:
    /// The memory of the current page that lies on this key.
    void press(int key);
    /// The page may be MemoryApi::fixturePage.
    void press(int key, int page, int memory);
    void release(int key);

  private:
    struct Held {
        std::optional<Handle> page;  ///< pages may change their places meanwhile; none for the fixture page
        int memory;
    };
    std::array<std::optional<Held>, ConsoleKey::bumpCount> held_;
};

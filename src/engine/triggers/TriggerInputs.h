#pragma once

#include <array>
#include <optional>

#include "core/EngineClock.h"
#include "core/Handle.h"

/// The console's two contact-closure inputs, A and B, and the show's macros that they run: one for each press and
/// release, and one for both held together. Guarded by the engine lock.
class TriggerInputs {
  public:
    enum Input { A, B };

    /// Takes over what a contact does; its macro runs at the next housekeeping pass. Nothing without an open show.
    void SetInput(Input input, bool isDown);
    /// Runs the macros of what happened, once the contacts have settled.
    void RunMacros();

  private:
    struct Contact {
        bool isDown = false;
        bool wasDown = false;               ///< as last acted on
        std::optional<EngineTime> changed;  ///< set while a change waits to be acted on
    };
    void Handle(Input input);
    void RunEdge(Input input, bool isDown);

    std::array<Contact, 2> contacts_;
    bool areBothHeld_ = false;  ///< their common macro ran; single presses count again when both are up
    std::optional<EngineTime> lastAction_;
};

inline TriggerInputs triggerInputs;

#pragma once

#include <array>

#include "core/ConsoleControls.h"

class SimulationButton;
class SimulationEncoder;
class SimulationSlider;

/// The widgets that stand for the console's controls, by the numbers of those. They exist also where nobody sees them:
/// the hardware works the same widgets as the mouse. Each look-up gives null for a number that names no control.
struct SimulatedControls {
    SimulationButton* keyButton(ConsoleKeyCode code) const {
        return ConsoleKey::IsKey(code) ? keys[ConsoleKey::Index(code)] : nullptr;
    }
    SimulationSlider* faderSlider(ConsoleFaderId id) const {
        return ConsoleFader::IsFader(id) ? faders[ConsoleFader::Index(id)] : nullptr;
    }
    SimulationEncoder* encoderWidget(int index) const {
        return index >= 0 && index < consoleEncoderCount ? encoders[index] : nullptr;
    }

    std::array<SimulationButton*, ConsoleKey::count> keys{};
    std::array<SimulationSlider*, ConsoleFader::count> faders{};
    std::array<SimulationEncoder*, consoleEncoderCount> encoders{};
};

/*
 * Settles on the release of an effect key whether the screen is asked for effects: a quick second
 * release does it, and so does a single one when none are running yet and the line could run some.
 */
#include "programming/SessionClass.h"
#include "programming/keys/KeyHandlers.h"
#include "programming/line/EnablePredicates.h"

// The keys that start and change effects.

using namespace std::chrono_literals;

KeyStroke ModifyEffects(const KeyPress& press) {
    constexpr auto doublePress = 250ms;
    if (press.isPress) return FinishFirst(press);
    SessionClass& session = press.session;
    ProgrammerBlock& programmer = session.GetProgrammer();
    const EngineTime now = GetEngineTimeMs();
    // The exchange stores this release and yields the one before, so releases 250 ms apart still
    // count as double.
    const bool isDouble = now - std::exchange(programmer.effectKeyReleased, now) <= doublePress;
    const bool isForSelection = press.key == Key::Effects;
    const bool hasNone = CanRunEffects(press.line) && session.state.effects.empty() &&
                         programmer.keys.last.key == press.key &&
                         isForSelection == (session.FindSelectedFixture() != nullptr);
    if (!isDouble && !hasNone) return Key::None;
    // Forgotten once the screen is asked, so a third quick release does not pair with the second.
    programmer.effectKeyReleased = {};
    session.softKeys.AskScreen(isDouble || isForSelection ? ScreenRequest::Effects : ScreenRequest::ChaseEffects);
    return Key::None;
}

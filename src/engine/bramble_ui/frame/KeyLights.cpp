/*
 * Translates the state of playback and of the masters into colours and blink patterns. The display
 * is used without a check, so it must exist before a call. Calling again with an unchanged state
 * sends nothing, because setKeyLight drops equal lights.
 */
#include "bramble_ui/frame/KeyLights.h"

#include "bramble_ui/facade/OutputApi.h"
#include "bramble_ui/facade/PlaylistApi.h"
#include "bramble_ui/frame/ConsoleDisplay.h"
#include "bramble_ui/widgets/UiTheme.h"

// Running: Go blinks green, Back is steady. Halted: Go blinks green and Back orange. Released:
// both are steady in the active colour. In another state Go is steady green.
void lightGoAndBackKeys(bool right, int runState) {
    const bool isHalted = runState == RunState::halted;
    consoleDisplay->setKeyLight(right ? ConsoleKey::rightGo : ConsoleKey::leftGo,
                                runState == RunState::released ? theme().keyActiveColor : theme().ledGreen,
                                isHalted || runState == RunState::running ? Blink::even : Blink::steady);
    consoleDisplay->setKeyLight(right ? ConsoleKey::rightBack : ConsoleKey::leftBack,
                                isHalted ? theme().ledOrange : theme().keyActiveColor,
                                isHalted ? Blink::even : Blink::steady);
}

void lightBlackoutKeys() {
    const auto light = [](ConsoleKeyCode key, bool isDark, double master) {
        // A master at 0.5 shows steady red, at 1 steady blue; a blackout blinks red at either
        // level.
        consoleDisplay->setKeyLight(key, isDark || master < 1 ? theme().ledRed : theme().ledBlue,
                                    isDark ? Blink::even : Blink::steady);
    };
    light(ConsoleKey::dbo, OutputApi::isGrandMasterBlackout(), OutputApi::grandMasterLevel());
    light(ConsoleKey::blackout, OutputApi::isFaderMasterBlackout(), OutputApi::faderMasterLevel());
}

void lightRestingKeys() {
    for (const ConsoleKeyCode key : {ConsoleKey::power, ConsoleKey::leftShift, ConsoleKey::rightShift}) {
        consoleDisplay->setKeyLight(key, theme().ledBlue, Blink::steady);
    }
    // These depend on the masters, which may be down at this moment, so they get no fixed colour.
    lightBlackoutKeys();
    consoleDisplay->setKeyLight(ConsoleKey::record, theme().ledRed, Blink::steady);
    consoleDisplay->setKeyLight(ConsoleKey::help, theme().ledGreen, Blink::steady);
}

/*
 * Gives variables the page's on value when their key goes down and "0" when it comes up.
 * PressVariable serves the variables' own keys, and PressDigit lends the digits to the same
 * variables while a holding key has set areDigitsVariableKeys. The session remembers in
 * heldVariables which ones are down, so that a release reaches its variable even after that flag
 * is gone.
 */
#include "programming/SessionClass.h"
#include "programming/keys/KeyHandlers.h"
#include "triggers/VariableClass.h"

// The keys that are buttons of variables.

namespace {
constexpr int keyCount = 12;

KeyStroke PressVariableAt(const KeyPress& press, int index, bool isHolding) {
    // A digit is one from its press to its release, whatever other keys come up meanwhile.
    if (press.key != Key::Variable1 + index) {
        // One bit for each place: the digit 3 has index 2 and so the bit 4.
        const std::uint32_t digit = 1U << index;
        std::uint32_t& held = press.session.heldVariables;
        held = press.isPress ? held | digit : held & ~digit;
    }
    if (!press.isPress) press.session.areDigitsVariableKeys = false;
    if (variablePagePool == nullptr) return Key::None;
    const VariablePageClass* page = variablePagePool->Find(press.session.currentVariablePage);
    // A current page that isn't found is replaced by the first one.
    if (page == nullptr) page = variablePagePool->Find(variablePagePool->PageHandleAt(0));
    VariableClass* const variable = page == nullptr ? nullptr : page->GetVariableAt(index);
    if (variable == nullptr) return Key::None;
    variable->SetValue(press.isPress ? page->OnValue() : "0", VariableSource::Button);
    if (!press.isPress) return Key::None;
    // Reached only when the place has a variable; a holding key without one leaves the digits to
    // type numbers.
    if (isHolding) press.session.areDigitsVariableKeys = true;
    press.session.messageLog.Post(QString("Macro %1 has run ").arg(index + 1));
    return Key::None;
}
}  // namespace

KeyStroke PressVariable(const KeyPress& press) {
    // A negative index means that the key isn't in that row; only then is the plain row tried.
    const int holding = IndexInRow(press.key, Key::FirstHoldingVariable, keyCount);
    return PressVariableAt(press, holding >= 0 ? holding : IndexInRow(press.key, Key::Variable1, keyCount),
                           holding >= 0);
}

KeyStroke PressDigit(const KeyPress& press) {
    const int index = (DigitOf(press.key) + 9) % 10;  // 1 is the first, 0 the tenth
    const bool isHeldVariable = !press.isPress && (press.session.heldVariables >> index & 1) != 0;
    // A digit that was pressed as a number also goes on as one when it is let go.
    if (!press.session.areDigitsVariableKeys && !isHeldVariable) return press.GoOn();
    return PressVariableAt(press, index, false);
}

/*
 * Turns contact changes into stored macros in two steps. SetInput notes the new state and its
 * time; RunMacros, called later, compares it with the state last acted on and runs what the
 * difference calls for. Between them stand a settling time, which lets a second press join the
 * first, and a hold-off, which postpones changes that follow an action too closely.
 */
#include "triggers/TriggerInputs.h"

#include "core/EngineState.h"
#include "core/LogFileClass.h"
#include "core/MessageLogClass.h"
#include "lua/LuaSessionClass.h"
#include "records/ShowSettings.h"

using namespace std::chrono_literals;

namespace {
constexpr std::array names = {"A", "B"};
constexpr std::array sources = {triggerSourceA, triggerSourceB};
constexpr std::size_t bothMacro = 4;
constexpr auto settlingTime = 100ms;

// The macros lie as A down, B down, A up, B up, then both: a release of B gives 1 + 2 = 3.
std::size_t EdgeMacro(TriggerInputs::Input input, bool isDown) {
    return static_cast<std::size_t>(input) + (isDown ? 0 : 2);
}
}  // namespace

void TriggerInputs::SetInput(Input input, bool isDown) {
    Contact& contact = contacts_[input];
    if (showSettings == nullptr || contact.isDown == isDown) return;
    contact.isDown = isDown;
    // Without a macro for both together there is no need to wait for the other contact.
    const bool waits = !showSettings->triggerMacros[bothMacro].IsEmpty();
    // Dated back by 1000 ms, more than the settling time, the change counts as settled at the next
    // pass.
    contact.changed = GetEngineTimeMs() - (waits ? 0ms : 1000ms);
    engineLog.Write(QString("Trigger %1 %2").arg(names[input], isDown ? "DOWN" : "UP"), LogCode::Hardware);
}

void TriggerInputs::RunMacros() {
    const EngineTime now = GetEngineTimeMs();
    const auto hasSettled = [&](const Contact& contact) {
        return contact.changed && now - *contact.changed >= settlingTime;
    };
    if (showSettings == nullptr || !(hasSettled(contacts_[A]) || hasSettled(contacts_[B]))) return;
    if (lastAction_ && now - *lastAction_ < std::chrono::seconds(showSettings->triggerHoldOffSeconds)) {
        // The changes stay marked and wait for the hold-off to end; a tap in the meantime then
        // finds both states up and runs its down and up macros.
        contacts_[A].wasDown = contacts_[B].wasDown = false;
        return;
    }
    lastAction_ = now;
    for (const Input input : {A, B}) {
        if (!areBothHeld_) Handle(input);
    }
    // After the common macro, releases run nothing until both contacts are up.
    if (areBothHeld_ && !contacts_[A].isDown && !contacts_[B].isDown) {
        areBothHeld_ = false;
        contacts_[A].wasDown = contacts_[B].wasDown = false;
    }
    for (Contact& contact : contacts_) contact.changed.reset();
}

void TriggerInputs::Handle(Input input) {
    Contact& contact = contacts_[input];
    Contact& other = contacts_[input == A ? B : A];
    if (contact.isDown == contact.wasDown) {
        if (!contact.changed) return;
        // It went there and back between two passes.
        RunEdge(input, !contact.isDown);
        RunEdge(input, contact.isDown);
        return;
    }
    contact.wasDown = contact.isDown;
    if (contact.isDown && other.isDown) {
        runStoredMacro(showSettings->triggerMacros[bothMacro], sources[input]);
        PostToConsole("Trigger AB event");
        other.wasDown = other.isDown;
        areBothHeld_ = true;
        return;
    }
    RunEdge(input, contact.isDown);
    // A lone press starts no hold-off, or its release would be held back as well.
    if (contact.isDown) lastAction_.reset();
}

void TriggerInputs::RunEdge(Input input, bool isDown) {
    runStoredMacro(showSettings->triggerMacros[EdgeMacro(input, isDown)], sources[input]);
    PostToConsole(QString("Trigger %1 %2 event").arg(names[input], isDown ? "down" : "up"));
}

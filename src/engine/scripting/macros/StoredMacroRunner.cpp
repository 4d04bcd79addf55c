#include "scripting/macros/StoredMacroRunner.h"

#include <QCoreApplication>
#include <algorithm>
#include <optional>

#include "core/EngineLock.h"
#include "core/EngineState.h"
#include "core/MessageLogClass.h"
#include "core/OutgoingGate.h"
#include "lua/LuaSessionClass.h"
#include "programming/EngineSocketClass.h"
#include "programming/SessionClass.h"
#include "scripting/macros/AvailMacroClass.h"
#include "values/FixtureClass.h"
#include "values/FixtureSelection.h"

namespace {
constexpr int greatestDepth = 16;

// Of the macros that run just now, one within the other. Guarded by the engine lock.
int depth = 0;
bool isCircling = false;

/// Whether keys would not reach the stage: it is edited blind, or something is patched.
bool IsAwayFromStage(const SessionState& state) {
    constexpr Handle patchModes[] = {outputPatchMode, fixturePatchMode, routingMode, variablesMode, timeEventsMode};
    return state.IsBlind() || std::ranges::find(patchModes, state.currentBuffer) != std::end(patchModes);
}

/// What runs by itself acts on the stage, whatever the operator prepares blind, behind the pin or in the patch
/// meanwhile. As long as one of these lives, so does the console's session, with all keys that a script types.
class [[nodiscard]] OnStage {
  public:
    OnStage() {
        SessionClass* const session = ConsoleSession();
        if (session == nullptr) return;
        wasActing_ = std::exchange(session->isMacroActing, true);
        shiftReleased_.emplace(*session);
        if (IsAwayFromStage(session->state)) operatorsMode_ = std::exchange(session->state.currentBuffer, liveBuffer);
    }
    ~OnStage() {
        SessionClass* const session = ConsoleSession();
        if (session == nullptr) return;
        session->isMacroActing = wasActing_;
        if (operatorsMode_) session->state.currentBuffer = operatorsMode_;
        if (!wasActing_) session->live.commandLine.GiveBackToOperator();
    }
    OnStage(const OnStage&) = delete;
    OnStage& operator=(const OnStage&) = delete;

  private:
    bool wasActing_ = false;
    std::optional<ShiftReleased> shiftReleased_;  ///< with Shift its digits would be keys of variables
    Handle operatorsMode_;
};

/// Lights that a macro selects to set them don't mix with those that the operator has selected, and give way to them
/// afterwards. A macro that only selects does so for the operator, and `@50` alone is meant for his lights.
class [[nodiscard]] OperatorsSelection {
  public:
    OperatorsSelection() {
        SessionClass* const session = ConsoleSession();
        if (session == nullptr) return;
        stamp_ = session->state.selectionStamp;
        wasFinished_ = std::exchange(session->GetProgrammer().isSelectionFinished, true);
        for (const FixtureClass* fixture : GetSelectedFixtures(liveBuffer)) selected_.push_back(fixture->handle);
    }
    ~OperatorsSelection() {
        SessionClass* const session = ConsoleSession();
        if (session == nullptr || !session->GetProgrammer().isSelectionFinished) return;
        session->GetProgrammer().isSelectionFinished = wasFinished_;
        if (session->state.selectionStamp == stamp_ || GetSelectedFixtures(liveBuffer).empty()) return;
        DeselectAllFixtures(liveBuffer);
        for (const Handle handle : selected_) {
            if (FixtureClass* const fixture = fixturePool->Find(handle)) fixture->Select(liveBuffer);
        }
    }
    OperatorsSelection(const OperatorsSelection&) = delete;
    OperatorsSelection& operator=(const OperatorsSelection&) = delete;

  private:
    int stamp_ = 0;
    bool wasFinished_ = false;
    std::vector<Handle> selected_;
};

/// On a copy, for what the macro does may delete its owner.
void Run(const StoredMacroClass macro, Handle source) {
    const OnStage onStage;
    const OperatorsSelection operatorsSelection;
    if (!macro.message.isEmpty()) PostToConsole(macro.message);
    for (const StoredMacroClass::Step& step : macro.steps) {
        if (engineReady) AvailMacroClass::Execute(step);
    }
    if (!macro.script.isEmpty() && luaSession != nullptr) luaSession->RunScript(macro.script.toStdString(), source);
}
}  // namespace

void RunStoredMacro(const StoredMacroClass& macro, Handle source) {
    EngineGuard guard;
    if (!engineReady || isCircling || !outgoingGate.IsOpen()) return;
    if (depth == greatestDepth) {
        isCircling = true;
        PostToConsole(QCoreApplication::translate("Macros", "Macros that start each other were stopped"),
                      MessageColour::Red, true);
        return;
    }
    ++depth;
    Run(macro, source);
    if (--depth == 0) isCircling = false;
}

QString DescribeStoredMacro(const StoredMacroClass& macro) {
    EngineGuard guard;
    QString text;
    if (!macro.script.isEmpty()) text = macro.steps.empty() ? "Script" : "Script + ";
    for (const StoredMacroClass::Step& step : macro.steps) text += AvailMacroClass::Describe(step) + "\r\n";
    return text;
}

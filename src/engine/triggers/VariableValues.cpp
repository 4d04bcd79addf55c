// How variables take their values, and what they then do.

#include <algorithm>

#include "core/NumberText.h"
#include "playback/cues/CueListClass.h"
#include "playback/looks/LookPageClass.h"
#include "triggers/QzmLinkClass.h"
#include "triggers/VariableClass.h"

namespace {
// An action's condition is compared with these numbers, so their order must stay: Off is 0,
// Changes is 7.
enum Condition { Off, On, Reaches, Leaves, RisesThrough, FallsThrough, PassesThrough, Changes };

bool IsMet(const MacroEntryClass& action, int before, int value) {
    const int level = action.level;
    // Arriving at the level counts, starting from it doesn't: for level 50, 40 to 50 rises through
    // it and 50 to 60 does not.
    const bool rises = before < level && value >= level;
    const bool falls = before > level && value <= level;
    switch (action.condition) {
        case Off:
            return value == 0;
        case On:
            return value != 0;
        case Reaches:
            return value == level && before != level;
        case Leaves:
            return value != level && before == level;
        case RisesThrough:
            return rises;
        case FallsThrough:
            return falls;
        case PassesThrough:
            return rises || falls;
        default:
            return action.condition == Changes;
    }
}

void RunActions(const VariableClass& variable, int before, int value) {
    // A copy, for an action may edit them.
    for (const MacroEntryClass& action : std::vector(variable.actions)) {
        // Each action is judged by the change that started the run, even if one before it has set
        // the variable again.
        if (IsMet(action, before, value)) runStoredMacro(action.macro, variable.handle);
    }
}

void SwitchRadioGroupsOff(const VariableClass& chosen, const VariablePageClass& page) {
    const QStringList groups = chosen.groupList.split(',', Qt::SkipEmptyParts);
    for (VariableClass* other : page.GetVariables()) {
        if (other == &chosen || other->type != VariableClass::Type::Radio) continue;
        const auto isShared = [&](const QString& group) { return groups.contains(group); };
        // The source is Console because a radio variable ignores a 0 that comes from a button.
        // Applying 0 also ends the chain, for only a value other than 0 switches groups off.
        if (std::ranges::any_of(other->groupList.split(','), isShared)) other->Apply("0", VariableSource::Console);
    }
}

/// Calls back for the item that the variable stands for in each of the lists.
void ForEachItemOf(const VariableClass& variable, std::vector<Handle> lists, const auto& pool, const auto& visit) {
    // The handles are a copy, so a visit that rebuilds the bindings can't pull them away.
    for (const Handle handle : lists) {
        const auto* const list = PtrMapClass::Find(pool, handle);
        const int number = list == nullptr ? 0 : variable.ValueForPrefix(list->name);
        // Items are numbered in thousandths, so 3 looks for 3000; multiplying as a double keeps a
        // great number from overflowing before Saturate.
        if (auto* const item = number > 0 ? list->FindItemByNumber(Saturate(number * 1000.0)) : nullptr) visit(*item);
    }
}
}  // namespace

void VariableClass::SetValue(const QString& text, VariableSource source, int delayMs) {
    const bool followsButton = source == VariableSource::Button && pending.due && pending.source == source;
    // A press "1" still waiting when the release "0" comes is taken off the queue and applied now;
    // the release then waits in its place.
    if (followsButton && (LeadingInteger(text) == 0) != (LeadingInteger(pending.text) == 0)) {
        variablePool->Reschedule(*this, {});
        Apply(pending.text, source);
    }
    pending.text = text;
    pending.source = source;
    if (delayMs == atOnce) return Apply(text, source);
    // nextTick is -1, so the value was due 1 ms ago and the next ProcessPending takes it, even
    // within the same millisecond.
    const EngineTime due = GetEngineTimeMs() + std::chrono::milliseconds(delayMs);
    variablePool->Reschedule(*this, delayMs == never ? std::nullopt : std::optional(due));
}

void VariableClass::Switch(bool isOn, VariableSource source, int delayMs) {
    int on = 1;
    if (const VariablePageClass* const ownPage = PtrMapClass::Find(variablePagePool, page))
        ForEachItemOf(*this, ownPage->bound.lookPages, lookPagePool, [&on](const LookClass&) { on = 100; });
    SetValue(QString::number(isOn ? on : 0), source, delayMs);
}

void VariableClass::Apply(QString text, VariableSource source) {
    VariablePageClass* const ownPage = variablePagePool->Find(page);
    if (ownPage == nullptr) return;
    const int before = numericValue;
    // A release changes nothing for these types. A press turns a toggle that is on to 0, while a
    // radio variable pressed again with the same text stops at the comparison below and stays on.
    if (source == VariableSource::Button && (type == Type::Toggle || type == Type::Radio)) {
        if (LeadingInteger(text) == 0) return;
        if (type == Type::Toggle && before != 0) text = "0";
    }
    if (text == value) return;
    // The value is stored before the actions run, so an action that applies the same text again
    // ends at the test above instead of running them once more.
    value = std::move(text);
    numericValue = LeadingInteger(value);
    // QZM devices are told on or off, so 0 to 50 marks the variable and 50 to 80 does not.
    if ((before == 0) != (numericValue == 0)) changed = true;

    // An action may set the variable again: what follows the actions goes by the value that it has then.
    const bool acts = source != VariableSource::Backup;
    if (acts) RunActions(*this, before, numericValue);
    if (acts && type == Type::Radio && numericValue != 0) SwitchRadioGroupsOff(*this, *ownPage);
    ownPage->SendQzmValues();
    if (!acts) return;
    if (source != VariableSource::Look) {
        // Looks take thousandths of a per cent: 75 becomes 75000, and 250 is held to 100000.
        const int level = std::clamp(numericValue, 0, 100) * 1000;
        ForEachItemOf(*this, ownPage->bound.lookPages, lookPagePool,
                      [&](LookClass& look) { look.FadeLevel(level, 0); });
    }
    ForEachItemOf(*this, ownPage->bound.cueLists, cueListPool, [](CueClass& cue) { cue.Goto(); });
}

void MapVariablesClass::Reschedule(VariableClass& variable, std::optional<EngineTime> due) {
    if (variable.pending.due)
        std::erase_if(queue_, [&](const Waiting& row) { return row.variable == variable.handle; });
    variable.pending.due = due;
    // The new row goes behind those of the same time, which keeps the order of arrival;
    // ProcessPending needs the queue sorted.
    if (due) queue_.insert(std::ranges::upper_bound(queue_, *due, {}, &Waiting::due), {*due, variable.handle});
}

void MapVariablesClass::ProcessPending() {
    const EngineTime now = GetEngineTimeMs();
    const auto firstLater = std::ranges::lower_bound(queue_, now, {}, &Waiting::due);
    // The due rows are copied and taken out first, because actions insert rows while this runs. A
    // row for a variable outside the copy waits for the next call.
    const std::vector<Waiting> due(queue_.begin(), firstLater);
    queue_.erase(queue_.begin(), firstLater);
    for (const Waiting& row : due) {
        VariableClass* const variable = Find(row.variable);
        // The actions of those before it may have put it off.
        if (variable == nullptr || !variable->pending.due || *variable->pending.due >= GetEngineTimeMs()) continue;
        // Cleared before Apply, so that a new time which an action sets for this variable is not
        // wiped afterwards.
        Reschedule(*variable, {});
        variable->Apply(variable->pending.text, variable->pending.source);
    }
}

VariableClass* VariablePageClass::FindVariableFor(const QString& prefix, int number) const {
    VariableClass* const own = FindVariableMatching(prefix + "." + QString::number(number));
    return own != nullptr ? own : FindVariableMatching(QString::number(number));
}

void VariablePageClass::SetVariable(const QString& prefix, int number, int value, VariableSource source) const {
    if (VariableClass* const variable = FindVariableFor(prefix, number)) {
        variable->SetValue(QString::number(value), source);
    }
}

void VariablePageClass::SendQzmValues() const {
    // Without devices the marks stay, so a device bound later still hears of the changes.
    if (bound.qzmDevices.empty()) return;
    std::vector<VariableClass*> news = GetVariables();
    // Chosen before the loop, which clears the marks: a second device must still be told of the
    // same variables.
    std::erase_if(news, [](const VariableClass* variable) { return !variable->changed; });
    for (const std::uint8_t device : bound.qzmDevices) {
        for (VariableClass* variable : news) {
            const std::optional<int> button = variable->QzmValueForDevice(device);
            if (!button) continue;
            variable->changed = false;
            qzmLink.SendDeviceValue(device, static_cast<std::uint8_t>(*button), variable->numericValue != 0);
        }
    }
}

void MapVariablePageClass::ResetToDefaults() {
    ForEach([](const VariablePageClass& page) {
        for (VariableClass* variable : page.GetVariables()) {
            if (!variable->defaultValue.isEmpty()) variable->SetValue(variable->defaultValue, VariableSource::Console);
        }
    });
}

void ReportLookLevel(const LookClass& look) {
    const LookPageClass* const lookPage = look.GetPage();
    if (lookPage == nullptr || !lookPage->variablePage) return;
    if (const VariablePageClass* const page = PtrMapClass::Find(variablePagePool, lookPage->variablePage)) {
        // Look 3000 at level 75000 sets variable 3 to 75; the source keeps Apply from fading the
        // look in return.
        page->SetVariable(lookPage->name, look.number / 1000, look.GetLevel() / 1000, VariableSource::Look);
    }
}

#include "scripting/functions/ScriptSources.h"

#include "core/NumberText.h"
#include "playback/CueListClass.h"
#include "triggers/TimeEventClass.h"
#include "triggers/VariableClass.h"

namespace {
/// "<page>,<name>"; empty when one of them is gone.
QString FullName(const auto& pool, const auto& pagePool, Handle handle) {
    const auto* const item = PtrMapClass::Find(pool, handle);
    const auto* const page = item == nullptr ? nullptr : PtrMapClass::Find(pagePool, item->page);
    return page == nullptr ? QString() : page->name + "," + item->name;
}
}  // namespace

std::map<HandleKind, std::function<QString(Handle)>> ScriptSourceNames() {
    std::map<HandleKind, std::function<QString(Handle)>> names;
    names[HandleKind::Cue] = [](Handle handle) {
        const CueClass* const cue = PtrMapClass::Find(cuePool, handle);
        const CueListClass* const list = cue == nullptr ? nullptr : cue->GetCueList();
        if (list == nullptr) return QString("Cue ");
        return "Cue " + list->name + "," + QString::number(cue->number / 1000.0) +
               (cue->label.isEmpty() ? "" : "[" + cue->label + "]");
    };
    names[HandleKind::Variable] = [](Handle variable) { return FullName(variablePool, variablePagePool, variable); };
    names[HandleKind::TimeEvent] = [](Handle event) { return FullName(timeEventPool, timeEventPagePool, event); };
    return names;
}

QString DescribeSourceInMessageBox(Handle source) {
    if (const CueClass* const cue = PtrMapClass::Find(cuePool, source)) {
        return "Cue " + FormatThousandths(cue->number) + (cue->label.isEmpty() ? "" : " - " + cue->label);
    }
    if (source.kind() == HandleKind::Variable) {
        const VariableClass* const variable = PtrMapClass::Find(variablePool, source);
        if (variable != nullptr) return "Variable " + (variable->name.isEmpty() ? variable->matchList : variable->name);
    }
    if (source.kind() == HandleKind::TimeEvent) {
        const TimeEventClass* const event = PtrMapClass::Find(timeEventPool, source);
        if (event != nullptr) return "Time Event " + event->name;
    }
    return {};
}

/*
 * Describes the object that started a script, for the script itself, for message boxes and for the
 * report of slow scripts. All three ways start from a handle and look the object up at the moment
 * of asking, so one that was deleted meanwhile yields empty or shortened texts and no dangling
 * pointer. For scripts, FactsOf gathers the facts, SourceFacts picks one by its word, and Push
 * turns it into a Lua value.
 */
#include "scripting/functions/ScriptSources.h"

#include <QVariant>

#include "core/NumberText.h"
#include "playback/cues/CueListClass.h"
#include "playback/looks/LookClass.h"
#include "scripting/functions/ScriptArguments.h"
#include "triggers/TimeEventClass.h"
#include "triggers/VariableClass.h"

namespace {
/// "<page>,<name>"; empty when one of them is gone.
QString FullName(const auto& pool, const auto& pagePool, Handle handle) {
    const auto* const item = PtrMapClass::Find(pool, handle);
    const auto* const page = item == nullptr ? nullptr : PtrMapClass::Find(pagePool, item->page);
    return page == nullptr ? QString() : page->name + "," + item->name;
}

/// What a script can learn of the object that started it.
struct SourceFacts {
    QString type;
    // The numbers stay 0 for kinds that have none, so a script can't tell that from a real 0.
    int number = 0;
    int value = 0;
    QString name;
    QString parent;

    /// Invalid for a word that names no fact.
    QVariant Get(const QString& word) const {
        const QVariantHash facts{
            {"type", type}, {"number", number}, {"value", value}, {"name", name}, {"parent", parent}};
        // The keys are in small letters, so "Type" finds "type" as well. An unknown word gets a
        // default QVariant, which is invalid.
        return facts.value(word.toLower());
    }
};

// Null is allowed, for an object whose list or page can't be found.
QString NameOf(const auto* list) { return list == nullptr ? QString() : list->name; }

// Asks the pools in turn; the first one that knows the handle answers.
SourceFacts FactsOf(Handle source) {
    if (const LookClass* const look = PtrMapClass::Find(lookPool, source)) {
        // Rounds to whole percents, a half downwards: 49500 gives 49 and 49501 gives 50.
        return {"look", look->number, (look->GetLevel() + 499) / 1000, look->label, NameOf(look->GetList())};
    }
    if (const VariableClass* const variable = PtrMapClass::Find(variablePool, source)) {
        return {"variable", LeadingInteger(variable->matchList), variable->numericValue, variable->name,
                NameOf(variablePagePool->Find(variable->page))};
    }
    if (const TimeEventClass* const event = PtrMapClass::Find(timeEventPool, source)) {
        return {"time", 0, 0, event->name, NameOf(timeEventPagePool->Find(event->page))};
    }
    if (const CueClass* const cue = PtrMapClass::Find(cuePool, source)) {
        return {"cue", cue->number, 0, cue->label, NameOf(cue->GetList())};
    }
    // Without a known source the facts are empty texts and zeros, but still valid, so they are
    // pushed like others.
    return {};
}

// An invalid value pushes nothing, so an unknown word shortens the list of results and doesn't
// leave a nil in its place.
void Push(lua_State* state, const QVariant& value) {
    if (value.typeId() == QMetaType::QString) {
        ReturnText(state, value.toString());
    } else if (value.isValid()) {
        lua_pushnumber(state, value.toDouble());
    }
}
}  // namespace

std::map<HandleKind, std::function<QString(Handle)>> ScriptSourceNames() {
    std::map<HandleKind, std::function<QString(Handle)>> names;
    names[HandleKind::Cue] = [](Handle handle) {
        const CueClass* const cue = PtrMapClass::Find(cuePool, handle);
        const CueListClass* const list = cue == nullptr ? nullptr : cue->GetCueList();
        if (list == nullptr) return QString("Cue ");
        // For cue 2500 with the label "Blackout" in the list "Main" this gives "Cue
        // Main,2.5[Blackout]".
        return "Cue " + list->name + "," + QString::number(cue->number / 1000.0) +
               (cue->label.isEmpty() ? "" : "[" + cue->label + "]");
    };
    names[HandleKind::Variable] = [](Handle variable) { return FullName(variablePool, variablePagePool, variable); };
    names[HandleKind::TimeEvent] = [](Handle event) { return FullName(timeEventPool, timeEventPagePool, event); };
    return names;
}

// A source of another kind, such as a look, gets the empty text at the end, as does an object that
// is gone.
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

int script::GetScriptSource(lua_State* state) {
    const int count = lua_gettop(state);
    // Up to one result for each argument is pushed on top of the arguments, and Lua promises a
    // function only 20 free slots.
    luaL_checkstack(state, count, nullptr);
    const SourceFacts facts = FactsOf(LuaSessionClass::Of(state).currentSource());
    // A single argument is always a word, even when it starts with a comma.
    const QString last = count >= 2 ? TextArgument(state, count) : QString();
    const bool joins = last.startsWith(',');
    QString joined;
    for (int index = 1; index <= (joins ? count - 1 : count); ++index) {
        const QString word = TextArgument(state, index);
        const QVariant fact = facts.Get(word);
        // A lone "!" or "#" is too short to be a literal and is treated as an unknown word.
        if (word.size() > 1 && word.front() == '!') {
            Push(state, word.sliced(1));
        } else if (word.size() > 1 && word.front() == '#') {
            Push(state, word.sliced(1).toDouble());
        } else if (!joins) {
            Push(state, fact);
        } else if (fact.isValid()) {
            // The separator is the last character of that argument: "," joins with a comma, ",;"
            // with a semicolon. With ",;" the words "type" and "name" give "look;Wash" for a look
            // labelled Wash.
            if (!joined.isEmpty()) joined += last.back();
            joined += fact.typeId() == QMetaType::QString ? fact.toString() : QString::number(fact.toDouble());
        }
    }
    if (joins) Push(state, joined);
    // The arguments still lie below, so the growth of the stack is the number of results.
    return lua_gettop(state) - count;
}

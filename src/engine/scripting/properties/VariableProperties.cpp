/*
 * Lets scripts read variables and the pages that hold them. A page is found by name, handle or
 * place, a variable by handle or by its place in the parent page. The searches return plain
 * numbers, with 0 for nothing, and the getters look these up again as handles in the pools.
 * Neither kind can be set.
 */
#include "scripting/properties/ItemProperties.h"
#include "scripting/properties/ObjectProperties.h"
#include "triggers/VariableClass.h"

namespace {
// The parent reads as the page's handle, a number that FindParentPage accepts when a script passes
// it back.
constexpr Property<VariableClass> variableProperties[] = {
    {"handle", [](const VariableClass& variable) { return QString::number(variable.handle.value()); }},
    {"index", [](const VariableClass& variable) { return QString::number(variable.PositionInPage()); }},
    {"name", [](const VariableClass& variable) { return variable.name; }},
    {"order", [](const VariableClass& variable) { return variable.matchList; }},
    {"parent", [](const VariableClass& variable) { return QString::number(variable.page.value()); }},
    {"type", [](const VariableClass& variable) { return QString::number(static_cast<int>(variable.type)); }},
    {"value", [](const VariableClass& variable) { return variable.value; }},
};

constexpr Property<VariablePageClass> pageProperties[] = {
    {"handle", [](const VariablePageClass& page) { return QString::number(page.handle.value()); }},
    {"index", [](const VariablePageClass& page) { return QString::number(page.PositionInPool() + 1); }},
    {"name", [](const VariablePageClass& page) { return page.name; }},
    {"numitems", [](const VariablePageClass& page) { return QString::number(page.items.size()); }},
};

// Turns a missing object into 0, which GetProperty and SetProperty pass over.
std::uint32_t NumberOf(const HandleObjectClass* object) { return object == nullptr ? 0 : object->handle.value(); }

// Keeps the order of the handles, and with it the order in which "*" answers.
std::vector<std::uint32_t> NumbersOf(const std::vector<Handle>& handles) {
    std::vector<std::uint32_t> numbers;
    std::ranges::transform(handles, std::back_inserter(numbers), &Handle::value);
    return numbers;
}

std::uint32_t FindNamedPage(const QString& name) { return NumberOf(variablePagePool->FindPageByName(name)); }

std::uint32_t FindPageAt(Handle, std::uint32_t value, bool) {
    // A handle wins over a place: the value counts as a place when no page has it for a handle.
    // Thus the handles from "*" and from names can go through the same function as a script's own
    // numbers. The flag isn't used, so "#" makes no difference for a single page.
    if (variablePagePool->Find(Handle(value)) != nullptr) return value;
    return variablePagePool->PageHandleAt(Saturate(value)).value();
}

Handle FindParentPage(lua_State* state, int index) {
    // Text is a page name even when it consists of digits. An unknown name gives the empty handle,
    // as FindNamedPage returns 0.
    if (lua_type(state, index) != LUA_TNUMBER) return Handle(FindNamedPage(TextArgument(state, index)));
    return Handle(FindPageAt({}, static_cast<std::uint32_t>(NumberArgument(state, index)), false));
}

std::vector<std::uint32_t> FindAllVariables(Handle parent) {
    // Without an existing parent, "*" chooses no variables.
    const VariablePageClass* const page = variablePagePool->Find(parent);
    return page == nullptr ? std::vector<std::uint32_t>() : NumbersOf(page->items);
}

std::uint32_t FindVariableAt(Handle parent, std::uint32_t value, bool) {
    const VariablePageClass* const page = variablePagePool->Find(parent);
    // The page has to exist even when the value is a variable's handle, which needs no place to be
    // found.
    if (page == nullptr) return 0;
    return variablePool->Find(Handle(value)) != nullptr ? value : NumberOf(page->GetVariableAt(Saturate(value)));
}
}  // namespace

// With no findNamed, variables are chosen by number or "*"; a name in place of the items chooses
// none.
constinit const ObjectKind variableKind = {
    "variable",
    FindParentPage,
    FindAllVariables,
    nullptr,
    FindVariableAt,
    nullptr,
    [](std::uint32_t variable, const QString& name) {
        return Read(variableProperties, variablePool->Find(Handle(variable)), name);
    },
    nullptr,
    true,
};

// Pages have no parent, so the searches ignore that argument. "*" answers in the order of
// orderedPages.
constinit const ObjectKind variablePageKind = {
    "variablepage",
    nullptr,
    [](Handle) { return NumbersOf(variablePagePool->orderedPages); },
    FindNamedPage,
    FindPageAt,
    nullptr,
    [](std::uint32_t page, const QString& name) {
        return Read(pageProperties, variablePagePool->Find(Handle(page)), name);
    },
    nullptr,
    true,
};

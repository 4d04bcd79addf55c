/*
 * Answers script reads and writes of the properties of looks and their pages. For each of the two
 * kinds a table pairs a property name with a function that formats it, and the ObjectKind records
 * at the end hand these tables to the generic property calls, along with the searches for parents
 * and items. A call first turns the chosen items into handles; each handle then comes back here
 * and is looked up in its pool. Looks can be written as well as read, while look pages have no
 * setter.
 */
#include "core/ShowModified.h"
#include "playback/looks/LookPageClass.h"
#include "scripting/properties/ItemProperties.h"
#include "scripting/properties/ObjectProperties.h"
#include "values/AttributeClass.h"
#include "values/AttributeRows.h"

namespace {
LookClass* FindLook(std::uint32_t handle) { return PtrMapClass::Find(lookPool, Handle(handle)); }
LookPageClass* FindPage(std::uint32_t handle) { return PtrMapClass::Find(lookPagePool, Handle(handle)); }

// --- Reading looks ---

/// The DMX inputs, by the protocol in their top byte: what stands before the channel when they are read, and the letter
/// that sets them.
constexpr struct {
    // Compared with the top byte of inputAddress on reading and shifted back into it on writing,
    // so both directions depend on this one number.
    std::uint32_t protocol;
    const char* label;
    // '\0' marks a protocol that can be shown but not set. SetInput refuses that letter itself,
    // because the search would otherwise find this row.
    char letter;
} inputs[] = {
    {2, "Quillnet ", 'Q'}, {3, "ShowNet ", 'S'}, {4, "ArtNet ", 'A'},   {5, "Ansi E1.31 ", 'E'},
    {6, "KiNet ", 'C'},    {7, "DMX ", 'D'},     {8, "DMX 4/5 ", '\0'},
};

// The place of a name is the numeric value of its BumpMode: FormatBumpMode indexes with the mode,
// and SetBumpMode casts the found place back. Reordering the names would change both what scripts
// read and what they set.
constexpr const char* bumpModes[] = {"Bump Momentary",   "Disabled",      "Bump Toggle",  "Bump Radio",
                                     "Action Momentary", "Action Toggle", "Action Radio", "Timed Momentary"};

QString FormatInput(const LookClass& look) {
    // The low 24 bits are the channel, so 0x0400000C reads as "ArtNet 12". A protocol without a
    // row leaves the bare number, and an address of 0 reads as "0".
    const auto found = std::ranges::find(inputs, look.inputAddress >> 24, [](const auto& i) { return i.protocol; });
    return (found == std::end(inputs) ? "" : found->label) + QString::number(look.inputAddress & 0xFFFFFF);
}

QString FormatBumpMode(const LookClass& look) {
    // Being unsigned, a negative mode would become a huge index, so the one comparison below
    // covers both ends of the table.
    const auto mode = static_cast<std::size_t>(look.bumpMode);
    return mode < std::size(bumpModes) ? bumpModes[mode] : "";
}

// A tab follows every value, the last included, and the line break comes even when there are no
// values, so the text is never empty.
QString FormatLevels(const LookClass& look) {
    QString text;
    ForEachAttributeIn(look.values, [&](AttributeClass& attribute, RowTableClass::Row value) {
        text += FormatRecorded(attribute, static_cast<std::int32_t>(value[0]), true) + "\t";
    });
    return text + "\r\n";
}

// One button macro with steps is enough for the first word. A look with both gives "Macro Effect";
// with macros alone the trailing space stays.
QString FormatAction(const LookClass& look) {
    const auto hasSteps = [](const MacroEntryClass& entry) { return !entry.macro.steps.empty(); };
    return (std::ranges::any_of(look.buttonMacros, hasSteps) ? "Macro " : "") +
           QString(look.effects.IsEmpty() ? "" : "Effect");
}

// The index is one more than the stored position. The times read here as bumpontime and
// bumpofftime are set under other names, those ending in "ms" in the numbers table.
constexpr Property<LookClass> lookProperties[] = {
    {"handle", [](const LookClass& look) { return QString::number(look.handle.value()); }},
    {"index", [](const LookClass& look) { return QString::number(look.position + 1); }},
    {"name", [](const LookClass& look) { return look.label; }},
    {"parent", [](const LookClass& look) { return QString::number(look.parentHandle.value()); }},
    {"number", [](const LookClass& look) { return Decimal(look.number); }},
    {"type", [](const LookClass& look) { return QString::number(static_cast<int>(look.GetType())); }},
    {"value", [](const LookClass& look) { return QString::number(look.GetLevel() / 1000); }},
    {"fixturesin", [](const LookClass& look) { return FormatFixtures(look); }},
    {"printlevels", FormatLevels},
    {"bumpvalue", [](const LookClass& look) { return QString::number(look.bumpLevel / 1000); }},
    {"priority", [](const LookClass& look) { return QString::number(look.priority); }},
    {"input", FormatInput},
    {"bumpmode", FormatBumpMode},
    {"bumpontime", [](const LookClass& look) { return Decimal(look.bumpOnTime); }},
    {"bumpofftime",
     [](const LookClass& look) {
         // A wait goes in front of the time with a slash between them; without one the time stands
         // alone.
         return (look.bumpOffWait > 0 ? Decimal(look.bumpOffWait) + "/" : "") + Decimal(look.bumpOffTime);
     }},
    {"radiogroup", [](const LookClass& look) { return look.groupName; }},
    {"action", FormatAction},
};

// --- Setting them ---

/// "A12" is channel 12 of Art-Net, and 0 none. False when the letter names no protocol.
bool SetInput(LookClass& look, const QString& value) {
    // toLatin1 gives 0 for a letter outside Latin-1, so such a text is refused just like an empty
    // one. Lower case works too: "a12" is read as "A12".
    const char letter = value.isEmpty() ? '\0' : value[0].toUpper().toLatin1();
    const auto found = std::ranges::find(inputs, letter, [](const auto& input) { return input.letter; });
    if (letter == '\0' || found == std::end(inputs)) return false;
    // sliced(1) needs at least one character, which the test above ensures. The clamp keeps the
    // number within 24 bits, so that it can't spill into the protocol byte.
    const auto channel = static_cast<std::uint32_t>(std::clamp(LeadingInteger(value.sliced(1)), 0, 0xFFFFFF));
    // "A12" becomes 4 << 24 | 12, which is 0x0400000C. Channel 0 drops the protocol as well, so
    // that no input has a single form.
    look.inputAddress = channel == 0 ? 0 : found->protocol << 24 | channel;
    lookPool->MarkInputsChanged();
    return true;
}

// Case doesn't matter, and an unknown name leaves the mode as it is.
void SetBumpMode(LookClass& look, const QString& value) {
    const auto found = std::ranges::find_if(
        bumpModes, [&](const char* name) { return value.compare(QLatin1String(name), Qt::CaseInsensitive) == 0; });
    if (found != std::end(bumpModes)) look.SetBumpMode(static_cast<BumpMode>(found - bumpModes));
}

constexpr struct {
    const char* name;
    // The pointer to member lets a single assignment in SetLookProperty serve all these fields, so
    // another whole-number property needs just a row here.
    std::int32_t LookData::*field;
} numbers[] = {
    {"priority", &LookData::priority},         {"bumpontimems", &LookData::bumpOnTime},
    {"bumpofftimems", &LookData::bumpOffTime}, {"bumpoffwaitms", &LookData::bumpOffWait},
    {"ontimems", &LookData::upTime},           {"offtimems", &LookData::downTime},
};

// Expects the handle of an existing look and a name in lower case. The branches that assign
// something fall through to the change marks at the end.
void SetLookProperty(std::uint32_t handle, const QString& name, const QString& value) {
    LookClass& look = *FindLook(handle);
    const auto number = std::ranges::find_if(numbers, [&](const auto& n) { return name == QLatin1String(n.name); });
    if (name == "name") {
        look.label = value;
    } else if (name == "radiogroup") {
        look.groupName = value;
    } else if (name == "bumpmode") {
        SetBumpMode(look, value);
    } else if (number != std::end(numbers)) {
        const bool isTime = name.endsWith("ms");  // a negative one counts as none
        // Priority is the one number of the table that may become negative.
        look.*number->field = isTime ? std::max(LeadingInteger(value), 0) : LeadingInteger(value);
    } else if (name != "input" || !SetInput(look, value)) {
        // Reached for an unknown name and for an input that SetInput refused, so neither marks the
        // show as modified.
        return;
    }
    look.TouchChangeCounters();
    SetShowModified(true);
}

// --- Look pages ---

constexpr Property<LookPageClass> lookPageProperties[] = {
    {"handle", [](const LookPageClass& page) { return QString::number(page.handle.value()); }},
    {"index", [](const LookPageClass& page) { return QString::number(page.index + 1); }},
    {"name", [](const LookPageClass& page) { return page.name; }},
    {"numlooks", [](const LookPageClass& page) { return QString::number(page.GetItemCount()); }},
    {"numitems", [](const LookPageClass& page) { return QString::number(page.GetItemCount()); }},
    {"predefined", [](const LookPageClass& page) { return QString::number(page.systemPage); }},
};

using Pages = ListObjects<lookPagePool, lookPool>;

// lua_type tells a number from a string of digits, so "3" in quotes is looked up as a page name
// and a plain 3 as a place.
Handle FindParentPage(lua_State* state, int index) {
    if (lua_type(state, index) != LUA_TNUMBER) return Handle(Pages::FindNamedList(TextArgument(state, index)));
    return Handle(Pages::FindListAt({}, static_cast<std::uint32_t>(NumberArgument(state, index)), false));
}
}  // namespace

// findNamed is null, so a name given for the items chooses no look. constinit has the record
// filled before any dynamic initialisation, so that tables elsewhere can point to it.
constinit const ObjectKind lookKind = {
    "look",
    FindParentPage,
    Pages::FindAllItems,
    nullptr,
    Pages::FindItemAt,
    nullptr,
    [](std::uint32_t look, const QString& name) { return Read(lookProperties, FindLook(look), name); },
    SetLookProperty,
    false,
};

// Without a findParent, scripts give the items as the second argument.
constinit const ObjectKind lookPageKind = {
    "lookpage",
    nullptr,
    Pages::FindAllLists,
    Pages::FindNamedList,
    Pages::FindListAt,
    nullptr,
    [](std::uint32_t page, const QString& name) { return Read(lookPageProperties, FindPage(page), name); },
    nullptr,
    true,
};

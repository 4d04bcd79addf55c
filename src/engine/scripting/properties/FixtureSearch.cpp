/*
 * Answers a script's search for fixtures with one line of tab-separated properties. The set named
 * by the script is parsed first, then reduced to the fixtures that match a reference fixture and
 * the wanted use, and only then cut into pages, so pages count matches. The properties are read
 * through fixtureKind, with the same names and texts as elsewhere.
 */
#include "scripting/properties/FixtureSearch.h"

#include <algorithm>

#include "scripting/functions/FixtureSets.h"
#include "scripting/functions/ScriptArguments.h"
#include "scripting/properties/AnswerLimit.h"
#include "scripting/properties/ObjectProperties.h"
#include "values/FixtureClass.h"

namespace {
// The place of a letter is the number of its bit in the family mask, so "IPC" gives 1 + 2 + 4 = 7.
// Unknown letters are skipped; if no other is given the mask is 0, and no attribute is compared at
// all.
std::uint32_t ParseFamilies(const QString& text) {
    constexpr std::uint32_t all = 0xFF;
    constexpr QLatin1String letters("IPCGLS");
    if (text.isEmpty() || text.contains('A', Qt::CaseInsensitive)) return all;
    std::uint32_t families = 0;
    for (const QChar letter : text) {
        const qsizetype bit = letters.indexOf(letter, 0, Qt::CaseInsensitive);
        if (bit >= 0) families |= 1u << bit;
    }
    return families;
}

/// Somebody gives light with the fixture, or is about to.
bool IsInUse(const FixtureClass& fixture) {
    // A level of 0 can still count as in use, through the falling state or the manual fade flag. A
    // fixture without intensity is not in use.
    const AttributeClass* const intensity = fixture.GetIntensityAttribute();
    return intensity != nullptr &&
           (intensity->GetCurrentValue(liveBuffer) != 0 || intensity->IsStateCode(ValueFlag::Falling) ||
            intensity->TestManualFadeFlags(liveBuffer, ValueFlag::Selected));
}

/// The attributes of the reference fixture that count; none without one.
std::vector<const AttributeClass*> FindReference(lua_State* state) {
    // Number 0, a negative or an unknown one leaves the list empty, and ShowsTheSame then accepts
    // any fixture.
    const int number = NumberArgument(state, 3);
    const FixtureClass* const fixture =
        number > 0 ? fixturePool->GetFixture(static_cast<std::uint32_t>(number)) : nullptr;
    std::vector<const AttributeClass*> attributes;
    if (fixture == nullptr) return attributes;
    const std::uint32_t families = ParseFamilies(TextArgument(state, 4));
    std::ranges::copy_if(fixture->attributes, std::back_inserter(attributes),
                         [=](const AttributeClass* attribute) { return (attribute->family & families) != 0; });
    return attributes;
}

bool ShowsTheSame(const FixtureClass& fixture, const std::vector<const AttributeClass*>& reference) {
    return std::ranges::all_of(reference, [&](const AttributeClass* wanted) {
        // Attributes belong to one fixture, so the counterpart is found by its index. A fixture
        // that lacks it doesn't match.
        const AttributeClass* const own = fixture.GetAttribute(wanted->GetAttributeIndex());
        return own != nullptr && own->finalValue == wanted->finalValue;
    });
}

std::vector<QString> ReadPropertyNames(lua_State* state) {
    std::vector<QString> names;
    // Lower case is needed because Read compares names exactly.
    for (int index = 7; index <= lua_gettop(state); ++index) names.push_back(TextArgument(state, index).toLower());
    if (names.empty()) names.push_back("number");
    return names;
}
}  // namespace

namespace script {
int SearchFixtureProperties(lua_State* state) {
    if (lua_gettop(state) < 6) return ReturnText(state, "ERROR:Not enough arguments to function. Must be 6");
    // Lua counts numbers as strings here, so only other types are turned away.
    if (!lua_isstring(state, 2)) return ReturnText(state, "ERROR: Incorrect in use specification.");
    if (fixturePool == nullptr) return ReturnText(state, {});
    const AnswerLimit limit;
    const QString use = TextArgument(state, 2);
    // Any other text, such as "", switches the filter off.
    const bool isAnyUse = use != "inuse" && use != "notinuse";
    const auto reference = FindReference(state);
    std::vector<FixtureClass*> found = ParseFixtureSetText(TextArgument(state, 1));
    std::erase_if(found, [&](const FixtureClass* fixture) {
        return !ShowsTheSame(*fixture, reference) || (!isAnyUse && IsInUse(*fixture) != (use == "inuse"));
    });
    // A missing or negative size makes the page as long as the show has fixtures, while 0 gives an
    // empty answer.
    const bool hasSize = lua_isnumber(state, 6) && NumberArgument(state, 6) >= 0;
    const std::int64_t size = hasSize ? NumberArgument(state, 6) : std::ssize(fixturePool->fixtures());
    // Pages count from 0: page 2 of size 10 starts at match 20. The 64-bit size keeps the product
    // from overflowing.
    const std::int64_t first = std::max(NumberArgument(state, 5), 0) * size;
    const std::vector<QString> names = ReadPropertyNames(state);
    QString text;
    for (std::int64_t i = first; i < std::min<std::int64_t>(first + size, std::ssize(found)); ++i) {
        for (const QString& name : names) {
            text += fixtureKind.get(found[static_cast<std::size_t>(i)]->handle.value(), name) + '\t';
            limit.Check(state, text);
        }
    }
    // Drops the tab after the last property; an empty answer stays empty.
    text.chop(1);
    return ReturnText(state, text);
}
}  // namespace script

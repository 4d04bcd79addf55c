/*
 * Carries out GetProperty and SetProperty for scripts, whatever the kind of object. PropertyCall
 * reads the Lua arguments: it finds the kind by its name, resolves a parent if there is one and
 * lets Selection turn the item text into objects. Selection parses the text into choices in its
 * constructor and looks them up through the kind in GetObjects. The two script functions then walk
 * the objects, call the kind's own get or set and join the answers with tabs.
 */
#include "scripting/properties/ObjectProperties.h"

#include <algorithm>
#include <optional>

#include "records/ShowSettings.h"
#include "scripting/functions/ScriptArguments.h"
#include "scripting/properties/AnswerLimit.h"
#include "scripting/properties/ConsoleProperties.h"

namespace {
// Searched by name without regard to case; a kind can be reached from scripts once it stands here.
constexpr const ObjectKind* kinds[] = {&fixtureKind,  &cueKind,    &cueListKind,  &lookKind,
                                       &lookPageKind, &outputKind, &variableKind, &variablePageKind};

// Bounds the single numbers of a span and also, in ReadSpans, how many choices may pile up before
// reading stops.
constexpr int greatestNumber = static_cast<int>(Handle::maxFixtureNumber);

/// A script's choice of objects: "3", "0,2", "1/5+8", "#12", "*" or a name. Single numbers and those between commas
/// count from 0, those of spans from 1; behind "#" they are the objects' own.
class Selection {
  public:
    Selection(const ObjectKind& kind, Handle parent, QString text);

    /// 0 for those that don't exist.
    std::vector<std::uint32_t> GetObjects() const;

  private:
    void ReadCommaList(QStringView text);
    void ReadSpans(QStringView text);
    void AddSpan(int first, int last);

    const ObjectKind& kind_;
    const Handle parent_;
    bool isByNumber_ = false;
    // The value is a place, an object's own number, or an object that findAll, findNamed or
    // findSpan already returned. The last goes through find again with isByNumber false, so a
    // kind's find must accept its own results as well as places.
    struct Choice {
        std::uint32_t value;
        bool isByNumber;
    };
    std::vector<Choice> chosen_;
};

// Takes the ten ASCII digits alone; QChar::isDigit would also let through those of other scripts.
bool IsDigit(QChar character) { return character >= '0' && character <= '9'; }

/// Takes a number off the front of a text; nothing when it begins with something else. A great number ends the text.
std::optional<int> TakeNumber(QStringView& text) {
    if (text.isEmpty() || !IsDigit(text.front())) return {};
    int number = 0;
    while (!text.isEmpty() && IsDigit(text.front())) {
        number = number * 10 + text.front().digitValue();
        text = text.sliced(1);
        // Tested after every digit, so the multiplication starts from a value below the limit
        // however long the text is. Clearing the text makes ReadSpans stop, as it finds no "/" or
        // "+" next.
        if (number >= greatestNumber) {
            text = {};
            return greatestNumber;
        }
    }
    return number;
}

Selection::Selection(const ObjectKind& kind, Handle parent, QString text) : kind_(kind), parent_(parent) {
    if (text.startsWith('#')) {
        isByNumber_ = true;
        text.remove(0, 1);
    }
    const auto choose = [this](std::uint32_t value) { chosen_.push_back({value, false}); };
    // The order of these tests matters. An empty text passes all_of and is read as a list with one
    // empty field, which means item 0. Since commas, slashes and pluses are tested before names, a
    // name that contains one of them doesn't reach findNamed.
    if (std::ranges::all_of(text, IsDigit) || text.contains(',')) {
        ReadCommaList(text);
    } else if (text.contains('/') || text.contains('+')) {
        ReadSpans(text);
    } else if (text == "*") {
        std::ranges::for_each(kind.findAll(parent), choose);
    } else if (kind.findNamed != nullptr) {
        // An unknown name chooses nothing at all, whereas a number without an object still holds a
        // place in the answer.
        if (const std::uint32_t named = kind.findNamed(text)) choose(named);
    }
}

void Selection::ReadCommaList(QStringView text) {
    while (true) {
        const qsizetype comma = text.indexOf(',');
        const QStringView field = comma < 0 ? text : text.first(comma);
        bool fits = true;
        const std::uint32_t value = field.isEmpty() ? 0 : field.toUInt(&fits);
        // toUInt alone would also accept a plus sign or spaces around the number. The first bad
        // field ends the list, but those before it stay chosen; an empty one counts as 0, so
        // "2,,5" gives 2, 0 and 5.
        if (!fits || !std::ranges::all_of(field, IsDigit)) return;
        chosen_.push_back({value, isByNumber_});
        if (comma < 0) return;
        text = text.sliced(comma + 1);
    }
}

// "1/5+8" adds the span from 1 to 5 and then 8 alone; "4/" without an end means just 4. The number
// of choices is checked between spans, so the last one may go past the limit.
void Selection::ReadSpans(QStringView text) {
    if (text.startsWith('+')) text = text.sliced(1);
    while (const std::optional<int> first = TakeNumber(text)) {
        std::optional<int> last = first;
        if (text.startsWith('/')) {
            text = text.sliced(1);
            last = TakeNumber(text);
        }
        AddSpan(*first, last.value_or(*first));
        if (!text.startsWith('+') || std::ssize(chosen_) > greatestNumber) return;
        text = text.sliced(1);
    }
}

void Selection::AddSpan(int first, int last) {
    if (isByNumber_ && parent_ && kind_.findSpan != nullptr) {
        isByNumber_ = false;
        // findSpan gets the ends in rising order, so "#8/5" finds the same objects as "#5/8".
        for (const std::uint32_t object : kind_.findSpan(parent_, std::min(first, last), std::max(first, last))) {
            chosen_.push_back({object, false});
        }
        return;
    }
    const bool isByPlace = !isByNumber_ && &kind_ != &outputKind;  // outputs have numbers alone
    // Turns places counted from 1 into those that find counts from 0: the span "1/3" gives 0, 1
    // and 2.
    const int offset = first <= last && isByPlace ? -1 : 0;
    const int step = first <= last ? 1 : -1;
    // Runs until one step beyond the last number, so both ends are included and a span with equal
    // ends still adds one.
    for (int number = first; number != last + step; number += step) {
        chosen_.push_back({static_cast<std::uint32_t>(number + offset), isByNumber_});
    }
}

std::vector<std::uint32_t> Selection::GetObjects() const {
    std::vector<std::uint32_t> objects;
    for (const Choice& choice : chosen_) objects.push_back(kind_.find(parent_, choice.value, choice.isByNumber));
    return objects;
}

/// What GetProperty and SetProperty are called with.
struct PropertyCall {
    explicit PropertyCall(lua_State* state);

    const AnswerLimit limit;
    const ObjectKind* kind = nullptr;  ///< null: there is nothing to do
    std::vector<std::uint32_t> objects;
    std::vector<QString> texts;  ///< what follows the items
};

// Tells a call with a parent from one without, where the third argument is already a property.
// This relies on property names that aren't empty and begin with neither a digit nor "#".
bool IsItemList(lua_State* state, int index) {
    if (lua_type(state, index) == LUA_TNUMBER) return true;
    if (lua_type(state, index) != LUA_TSTRING) return false;
    const QString text = TextArgument(state, index);
    return text.isEmpty() || text == "*" || text[0] == '#' || IsDigit(text[0]);
}

PropertyCall::PropertyCall(lua_State* state) {
    const QString name = TextArgument(state, 1);
    const auto found = std::ranges::find_if(
        kinds, [&](const ObjectKind* k) { return name.compare(QLatin1String(k->name), Qt::CaseInsensitive) == 0; });
    // Leaving here keeps kind null and the objects empty, so both callers skip their loops and
    // return an empty text.
    if (found == std::end(kinds) || showSettings == nullptr) return;
    const bool canHaveParent = (*found)->findParent != nullptr;
    const int count = lua_gettop(state);
    if (count < (canHaveParent ? 4 : 3)) return;
    kind = *found;
    const bool hasParent = canHaveParent && IsItemList(state, 3);
    const int items = hasParent ? 3 : 2;
    const Handle parent = hasParent ? kind->findParent(state, 2) : Handle();
    objects = Selection(*kind, parent, TextArgument(state, items)).GetObjects();
    for (int index = items + 1; index <= count; ++index) {
        // lua_isstring also holds for numbers, which arrive as their text. Other types are left
        // out, and the texts after them move forward.
        if (lua_isstring(state, index)) texts.push_back(TextArgument(state, index));
    }
}
}  // namespace

namespace script {
int GetProperty(lua_State* state) {
    // Console properties come first; when one answers, the arguments aren't read as an object
    // call.
    if (const std::optional<int> results = GetConsoleProperty(state)) return *results;
    PropertyCall call(state);
    // The kinds get names in lower case, so they can compare them exactly.
    for (QString& name : call.texts) name = name.toLower();
    QString result;
    for (std::size_t i = 0; i < call.objects.size(); ++i) {
        if (i > 0) result += '\t';
        // A missing object is one empty field however many properties were asked for: with two
        // properties, a missing object between two others leaves two tabs in a row.
        if (call.objects[i] == 0) continue;
        for (std::size_t property = 0; property < call.texts.size(); ++property) {
            if (property > 0) result += '\t';
            result += call.kind->get(call.objects[i], call.texts[property]);
            // Called after each addition, so that the limit sees the text while it grows instead
            // of once it is complete.
            call.limit.Check(state, result);
        }
    }
    return ReturnText(state, result);
}

int SetProperty(lua_State* state) {
    const PropertyCall call(state);
    const QString name = call.texts.empty() ? QString() : call.texts[0].toLower();
    QString result;
    for (std::size_t i = 0; i < call.objects.size(); ++i) {
        if (i > 0) result += '\t';
        if (call.objects[i] == 0 || call.texts.empty()) continue;
        // The texts hold the property and then its values, so a property with one value adds one
        // tab. The test above rules out an empty list and thus a negative count.
        if (call.kind->countsValuesWhenSet) result += QString(std::ssize(call.texts) - 1, '\t');
        call.limit.Check(state, result);
        // Tested after the tabs are added, so a kind that can't be set still answers with them.
        if (call.kind->set == nullptr) continue;
        call.kind->set(call.objects[i], name, call.texts.size() > 1 ? call.texts[1] : QString());
    }
    return ReturnText(state, result);
}
}  // namespace script

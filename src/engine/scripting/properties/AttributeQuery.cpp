/*
 * Answers a script's question about attribute values as one tab-separated text. A QueryCall walks
 * the Lua arguments from the front with at_ and trims them from the back with last_: first the
 * source, then the fixtures, then the columns. A cue, if one is asked for, is looked up after
 * that, because a search for changes needs both fixtures and columns. For each selected fixture,
 * FormatCells then turns columns and letters into cells, and FindValue takes the values from a
 * cue's tracking, the live output or a blind buffer, as ValueOrigin says.
 */
#include "scripting/properties/AttributeQuery.h"

#include <algorithm>
#include <cstdlib>

#include "core/ColorModel.h"
#include "playback/FadeSources.h"
#include "playback/cues/CueListClass.h"
#include "programming/EngineSocketClass.h"
#include "programming/SessionClass.h"
#include "scripting/functions/AttributeNames.h"
#include "scripting/properties/AnswerLimit.h"
#include "scripting/properties/ItemProperties.h"
#include "values/BufferValue.h"
#include "values/ColorMixing.h"
#include "values/FixtureClass.h"
#include "values/SelectionText.h"

namespace {
// What one attribute argument asks for; FormatCells runs once for each of the letters, in their
// order.
struct Column {
    std::uint32_t id;
    QString letters;
};

/// The attributes that a column stands for.
std::vector<std::uint32_t> AttributesOf(const Column& column) {
    switch (column.id) {
        case positionPair:
            return {panId, tiltId};
        case colorTriple:
            return {firstColorId, firstColorId + 1, lastColorId};
        default:
            return {column.id};
    }
}

/// Where the values come from.
struct ValueOrigin {
    // Stays live when the call names no source, and when a cue asked for by its number doesn't
    // exist.
    Handle buffer = liveBuffer;
    CueListClass* list = nullptr;  ///< in place of the buffer
    int position = 0;              ///< of the cue in its list
    bool isMissing = false;        ///< there was no such cue
};

/// One attribute as it is there.
struct FoundValue {
    std::int32_t value = 0;
    std::uint32_t state = 0;
    Handle item;  ///< the look or cue that the value refers to
};

// An attribute that nothing has set up to this cue reports its default value and no state. The
// tracked value's bits are also read as a handle, which is kept as the item only if its kind is a
// look or a cue. A direction of 0 becomes Tracked, so that StateLetter answers "t".
FoundValue FindInCue(const AttributeClass& attribute, const ValueOrigin& origin) {
    const auto tracked = origin.list->GetTracking().Find(attribute.handle, origin.position);
    if (!tracked) return {attribute.defaultValue, 0, {}};
    const Handle item(static_cast<std::uint32_t>(tracked->value));
    const bool isItem = item.kind() == HandleKind::Look || item.kind() == HandleKind::Cue;
    const std::uint32_t direction = tracked->direction == 0 ? std::uint32_t(ValueFlag::Tracked) : tracked->direction;
    return {tracked->value, direction, isItem ? item : Handle()};
}

// On stage, value and flags come from the attribute itself, and the fade merely tells which look
// or cue is behind them. In a blind buffer the state comes from the fade too, and is 0 where there
// is none.
FoundValue FindValue(const AttributeClass& attribute, const ValueOrigin& origin) {
    if (origin.list != nullptr) return FindInCue(attribute, origin);
    const bool isLive = IsOnStage(origin.buffer);
    const FadeClass* const fade = isLive ? attribute.outputSource : FindBlindFade(attribute, origin.buffer);
    const Handle item = fade == nullptr ? Handle() : fade->referredItem;
    if (isLive) return {attribute.finalValue, attribute.lastFlags, item};
    return {ValueInBuffer(attribute, origin.buffer), fade == nullptr ? 0 : fade->state, item};
}

// Held and FromLook are tested before the direction, so a held value that is rising gives "C", not
// "u". Up and down are told apart for intensities; other attributes answer "c" for both.
char StateLetter(const AttributeClass& attribute, std::uint32_t state) {
    if ((state & ValueFlag::Held) != 0) return 'C';
    if ((state & ValueFlag::FromLook) != 0) return 'L';
    switch (state & ValueFlag::Direction) {
        case ValueFlag::Rising:
            return attribute.IsIntensity() ? 'u' : 'c';
        case ValueFlag::Falling:
            return attribute.IsIntensity() ? 'd' : 'c';
        case ValueFlag::Tracked:
            return 't';
        case ValueFlag::Unmoved:
            return 'b';
        default:
            return 'D';
    }
}

// Without a text of its own, the value is shown in whole units: the integer division cuts the
// thousandths off, so 50999 gives "50".
QString DisplayText(AttributeClass& attribute, std::int32_t value) {
    const QString text = attribute.GetValueText(MapWheelValue(attribute, value));
    return text.isEmpty() ? QString::number(value / 1000) : text;
}

// An empty result still takes up a cell, since FormatCells adds the tab. A value that refers to
// something else has no number, so "V" leaves it empty. For "~" the model number is the place in
// colorModels: 2 gives "R", while 0 or anything above 6 gives nothing.
QString FormatValue(AttributeClass& attribute, const ValueOrigin& origin, QChar letter) {
    constexpr char colorModels[] = " CRLlVv";
    if (origin.isMissing) return {};
    const FoundValue found = FindValue(attribute, origin);
    const bool isColor = IsColorComponent(attribute.GetAttributeIndex());
    const std::int32_t model = (found.value & colorModelMask) >> 20;
    switch (letter.unicode()) {
        case 'L':
            if (origin.list == nullptr) return DescribeSourceItem(FindRunItem(found.item));
            return found.item ? NameOfRunItem(found.item) : QString();
        case 'S':
            return QChar(StateLetter(attribute, found.state));
        case 'D':
            return DisplayText(attribute, found.value);
        case 'V':
            if (IsValueReference(found.value)) return {};
            return Decimal(isColor ? WithoutColorModel(found.value) : found.value);
        case '~':
            return isColor && model >= 1 && model <= 6 ? QString(colorModels[model]) : QString();
        default:
            return {};
    }
}

/// The cells of a column for one letter.
QString FormatCells(const FixtureClass& fixture, const Column& column, const ValueOrigin& origin, QChar letter) {
    // For letters other than V and D this column adds no cell at all, not even a tab.
    if (column.id == fixtureNumber) {
        return letter == 'V' || letter == 'D' ? QString::number(fixture.number()) + "\t" : QString();
    }
    std::vector<AttributeClass*> attributes;
    for (const std::uint32_t id : AttributesOf(column)) attributes.push_back(fixture.GetAttribute(id));
    const bool areAllWanted = letter == 'V';
    const bool hasModel = areAllWanted && column.id == colorTriple;
    // A fixture that lacks one of the attributes still fills the column's width, so the later
    // cells of its row stay in place. With "V" that is 2 tabs for the position pair and 3 + 1 = 4
    // for the colour triple; with other letters it is 1.
    if (std::ranges::find(attributes, nullptr) != attributes.end()) {
        return QString(areAllWanted ? std::ssize(attributes) + hasModel : 1, '\t');
    }
    QString cells = hasModel ? FormatValue(*attributes[0], origin, '~') + "\t" : QString();
    // Letters other than "V" ask about the first attribute alone: the position pair with "D" tells
    // pan, not tilt.
    if (!areAllWanted) attributes.resize(1);
    for (AttributeClass* attribute : attributes) cells += FormatValue(*attribute, origin, letter) + "\t";
    return cells;
}

// --- The call ---

/// Which cue of a list is meant: so many changes of the attributes from a given one, forwards or backwards.
struct CueChoice {
    // The number is in thousandths. With isSearch unset the cue itself is meant; otherwise the
    // sign of steps gives the direction.
    CueListClass* list = nullptr;
    int number = 0;
    bool isSearch = false;
    int steps = 0;
};

// One object serves one call. The arguments from at_ to last_ are those not read yet, and limit_
// starts its clock when the object is made.
class QueryCall {
  public:
    explicit QueryCall(lua_State* state) : state_(state), last_(lua_gettop(state)) {}
    QString Answer();

  private:
    void ReadSource();
    std::optional<CueChoice> ReadCue(const QString& word);
    void ReadColumns();
    void FindCue();
    /// The nearest cue at a position or beyond it that sets one of the attributes; -1 when there is none.
    int FindChange(int position, bool isForward) const;

    lua_State* const state_;
    const AnswerLimit limit_;
    int last_;
    int at_ = 1;  ///< the next argument
    ValueOrigin origin_;
    std::optional<CueChoice> cue_;
    QString fixtures_;
    std::vector<Column> columns_;
};

// A first argument that isn't a source word is left unread and becomes the fixtures. The test is
// for a true string, so a plain number is taken as a fixture at once.
void QueryCall::ReadSource() {
    if (lua_type(state_, 1) != LUA_TSTRING) return;
    const QString word = TextArgument(state_, 1).toLower();
    const SessionClass* const console = ConsoleSession();
    cue_ = ReadCue(word);
    if (cue_ || word == "live" || word == "blind") ++at_;
    if (word == "blind" && console != nullptr) origin_.buffer = console->state.handle;
    if (!cue_) return;
    // Skips the list and the number: at_ goes from 2 to 4, where the fixtures stand, or the count
    // after "-n".
    at_ += 2;
    constexpr int mostSteps = 1 << 24;  // beyond the end of every list
    // The clamp keeps the product within an int. A negative count turns the direction round:
    // "prev-n" with -2 looks two changes forwards.
    if (word.endsWith("-n") && lua_isnumber(state_, at_))
        cue_->steps *= std::clamp(NumberArgument(state_, at_++), -mostSteps, mostSteps);
}

// Must run before at_ moves past the word, as list and number are read relative to it. An unknown
// list still gives a choice with a null list, so its arguments count as read.
std::optional<CueChoice> QueryCall::ReadCue(const QString& word) {
    constexpr struct {
        const char* word;
        int steps;
    } searches[] = {{"cue number", 0},
                    {"cue number next", 1},
                    {"cue number next-n", 1},
                    {"cue number prev", -1},
                    {"cue number prev-n", -1}};
    const auto search = std::ranges::find_if(searches, [&](const auto& s) { return word == QLatin1String(s.word); });
    if (search == std::end(searches)) return {};
    CueListClass* const list =
        cueListPool == nullptr ? nullptr : cueListPool->FindListByName(TextArgument(state_, at_ + 1));
    return CueChoice{list, ThousandthsArgument(state_, at_ + 2), search->steps != 0, search->steps};
}

void QueryCall::ReadColumns() {
    QString letters = "D";
    const QString format = lua_type(state_, last_) == LUA_TSTRING ? TextArgument(state_, last_) : QString();
    // Common letters are looked for from three arguments on: "1", "pan", "+DV" leaves "DV" as the
    // letters and last_ at 2.
    if (last_ >= 3 && format.size() > 1 && format[0] == '+') {
        letters = format.sliced(1);
        --last_;
    }
    if (last_ == 1) columns_.push_back({intensityId, letters});
    // Attribute names are looked up with the type of the first fixture in the selection, whatever
    // types follow it.
    qsizetype start = 0;
    const std::optional<NumberRange> first = TakeNumberRange(fixtures_, start);
    const FixtureClass* const model =
        first ? fixturePool->GetFixture(static_cast<std::uint32_t>(first->first)) : nullptr;
    for (; at_ <= last_; ++at_) {
        if (!lua_isstring(state_, at_)) continue;
        const QString text = TextArgument(state_, at_);
        // A "+" at the very end belongs to the name; "pan+V" splits into "pan" and "V".
        const qsizetype plus = text.endsWith('+') ? -1 : text.indexOf('+');
        const QString name = plus < 0 ? text : text.first(plus);
        const std::uint32_t id = AttributeKindFromName(name, model == nullptr ? nullptr : model->GetType());
        // An unknown name adds no column, so the cells after it move up.
        if (id != 0) columns_.push_back({id, plus < 0 ? letters : text.sliced(plus + 1)});
    }
}

// Backwards, the latest cue that set one of the values wins: sources 3 and 7 give 7. Forwards it
// is the earliest next change: 12 and 15 give 12.
int QueryCall::FindChange(int position, bool isForward) const {
    const CueTracking& tracking = cue_->list->GetTracking();
    int nearest = -1;
    const auto look = [&](Handle attribute) {
        if (!isForward) {
            if (const auto before = tracking.Find(attribute, position)) nearest = std::max(nearest, before->source);
        } else if (const auto next = tracking.FindNext(attribute, position)) {
            nearest = nearest < 0 ? next->position : std::min(nearest, next->position);
        }
    };
    ForEachFixtureInSelectionText(fixtures_, [&](const FixtureClass& fixture, bool) {
        for (const Column& column : columns_) {
            for (const std::uint32_t id : AttributesOf(column)) look(Handle::Attribute(id & 0x7FF, fixture.number()));
        }
    });
    return nearest;
}

// Leaves origin_ on the buffer unless a cue is found. A failed search sets isMissing, which
// empties the value cells.
void QueryCall::FindCue() {
    const CueClass* const given = cue_->list == nullptr ? nullptr : cue_->list->FindItemByNumber(cue_->number);
    // Without its cue, a question for one tells what is on stage.
    if (cue_->list == nullptr || (given == nullptr && !cue_->isSearch)) {
        origin_.isMissing = cue_->isSearch;
        return;
    }
    const bool isForward = cue_->steps > 0;
    const int step = isForward ? 1 : -1;
    int position = given == nullptr ? -1 : given->position;
    // Where the cue doesn't exist, the search begins with the whole list before it.
    int from = given != nullptr ? position + step : isForward ? 0 : cue_->list->GetItemCount() - 1;
    // Two steps forwards from position 4 search from 5, find perhaps 6, then search from 7. The
    // loop must stop at the first failure: position would be -1 and from 0, and a forward search
    // would start over at the top of the list.
    for (int i = 0; i < std::abs(cue_->steps) && (i == 0 || position >= 0); ++i) {
        position = from < 0 ? -1 : FindChange(from, isForward);
        from = position + step;
    }
    origin_.isMissing = position < 0;
    if (position < 0) return;
    origin_.list = cue_->list;
    origin_.position = position;
}

// For a cue the text opens with the list's name, if the list exists, then the cue's number and
// label, or "-1" and "no_cue". Without fixtures or a fixture pool the answer is empty.
QString QueryCall::Answer() {
    ReadSource();
    if (!lua_isstring(state_, at_) || fixturePool == nullptr) return {};
    fixtures_ = TextArgument(state_, at_++);
    ReadColumns();
    QString text;
    if (cue_) {
        FindCue();
        if (cue_->list != nullptr) text += cue_->list->name + "\t";
        const CueClass* const cue = origin_.list == nullptr ? nullptr : origin_.list->GetItem(origin_.position);
        text += cue == nullptr ? "-1\tno_cue\t" : Decimal(cue->number) + "\t" + cue->label + "\t";
    }
    ForEachFixtureInSelectionText(fixtures_, [&](const FixtureClass& fixture, bool) {
        for (const Column& column : columns_) {
            for (const QChar letter : column.letters) {
                text += FormatCells(fixture, column, origin_, letter);
                // Checked after every cell, since a short selection text can name many fixtures.
                limit_.Check(state_, text);
            }
        }
    });
    return text;
}
}  // namespace

namespace script {
int AttributeGetValue(lua_State* state) { return ReturnText(state, QueryCall(state).Answer()); }
}  // namespace script

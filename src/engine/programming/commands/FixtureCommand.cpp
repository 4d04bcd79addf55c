/*
 * Carries out a line that selects fixtures and changes their values, such as levels, attributes,
 * times, effects and parked values. ExecuteFixture runs after each key; while a keyword still
 * takes keys it only tidies the list of fixtures or enters a finished level. After that,
 * FindAction picks the keyword that says what to do, and Act wraps it in an Order with its
 * numbers, times and target and looks up the handler in the tables. A handler's false means that
 * the line needs more keys, so it stays open until an Enter or FinishValue ends it.
 */
#include <algorithm>
#include <ranges>

#include "core/Dmx.h"
#include "core/Level.h"
#include "core/NumberText.h"
#include "playback/looks/LookPageClass.h"
#include "programming/EffectEditing.h"
#include "programming/SessionClass.h"
#include "programming/commands/Commands.h"
#include "programming/commands/PaletteCommand.h"
#include "programming/line/KeywordTables.h"
#include "programming/line/TimedKeywords.h"
#include "records/ShowSettings.h"
#include "values/FixtureClass.h"
#include "values/ValueFans.h"

// The command that is typed most: fixtures, and what becomes of their values.

namespace {
using How = ValueAdjustment::How;

// The sum of 2, 4, 8, 16 and 32, the families from position to special in ReadFamilies. Effects
// (64) and times (128) are left out as well.
constexpr std::uint32_t attributeFamilies = 62;  ///< all but the intensity

// --- Reading the line ---

/// "5" or "5 to 10" behind a keyword.
std::optional<ValueFan> ReadFan(const TokenLineClass& line, int position) {
    // Typed values are in thousandths: "5" gives {5000, 5000} and "5 to 10" gives {5000, 10000}.
    // Without a value at this position there is no fan, which handlers take as a sign to wait or
    // to use a default.
    if (line.GetTokenId(position) != TokenId::Value) return {};
    const std::int32_t first = line.GetTokenValue(position);
    // "5 to" without a second number still counts as the single value 5.
    const bool isRange =
        line.GetTokenId(position + 1) == TokenId::To && line.GetTokenId(position + 2) == TokenId::Value;
    return ValueFan{first, isRange ? line.GetTokenValue(position + 2) : first};
}
// If the word isn't there, the position lies past the last token, so GetTokenId must accept that
// and not answer Value.
std::optional<ValueFan> ReadFanBehind(const TokenLineClass& line, TokenId word) {
    const auto found = std::ranges::find(line.tokens(), word, &TokenClass::id);
    return ReadFan(line, static_cast<int>(found - line.tokens().begin()) + 1);
}

/// The families whose keywords stand on the line; all when there are none.
std::uint32_t ReadFamilies(const CmdLineClass& line) {
    constexpr struct {
        TokenId token;
        std::uint32_t families;
    } choices[] = {
        {TokenId::FilterAll, 255},     {TokenId::FilterAttributes, 254}, {TokenId::FilterNoAttributes, 1},
        {TokenId::FilterIntensity, 1}, {TokenId::FilterPosition, 2},     {TokenId::FilterColor, 4},
        {TokenId::FilterGobo, 8},      {TokenId::FilterLens, 16},        {TokenId::FilterSpecial, 32},
        {TokenId::FilterEffects, 64},  {TokenId::FilterTimes, 128},
    };
    std::optional<std::uint32_t> families;
    // The first three rows are whole choices and win over single families, so they must stay at
    // the top.
    for (const auto& choice : choices) {
        if (!line.HasToken(choice.token)) continue;
        // Relies on the order of TokenId, in which the three whole choices come before
        // FilterIntensity.
        if (choice.token < TokenId::FilterIntensity) return choice.families;
        // Single families add up: position and colour give 2 | 4 = 6.
        families = families.value_or(0) | choice.families;
    }
    return families.value_or(everything);
}

/// What a line asks for the selected fixtures.
struct Order {
    // Holds references to the line and the keyword, so an Order may not outlive the call to Act
    // that builds it.
    CmdLineClass& line;
    const TokenLineClass& keyword;  ///< says what to do, with its numbers
    ValueTarget target;             ///< what the line restricts itself to
    // These initialisers read the keyword, so it has to stay declared above them.
    std::optional<ValueFan> value = ReadFan(keyword, 1);
    std::optional<ValueFan> time = ReadFanBehind(keyword, TokenId::InTime);
    std::optional<ValueFan> delay = ReadFanBehind(keyword, TokenId::Split);

    SessionClass& session() const { return line.session(); }
    SessionState& state() const { return line.session().state; }
    // Times typed on the line come first; for a missing one the session's manual time is used at
    // both ends of the fan, so every fixture gets the same.
    TimeFans times() const {
        const ValueFan fade{state().manualFadeMs, state().manualFadeMs};
        return {time.value_or(fade), delay.value_or(ValueFan{state().manualDelayMs, state().manualDelayMs})};
    }
    // For actions that take one time for all fixtures: of "5 to 10" only the 5 counts.
    ValueTimes firstTimes() const { return {times().fadeMs.first, times().delayMs.first}; }
    // Narrows the families but keeps the attribute, if the line names one.
    ValueTarget Within(std::uint32_t families) const { return {target.families & families, target.attributeId}; }
    bool isEntered() const { return line.key() == Key::Enter; }
};

// --- What can be done. Each answers false when the line lacks something and waits for more keys. ---

bool SetLevel(const Order& order, const ValueFan& level, LevelMode mode = LevelMode::Absolute) {
    // All the level commands end up here. With only position chosen (2), values are recalled for
    // that family and the intensity stays as it is; with every family chosen, the recall covers 62
    // and the intensity is set afterwards.
    const std::uint32_t families = order.target.families;
    // Fixtures that were selected through a look also get its colour and other values.
    RecallValues(order.state(), {.families = families & attributeFamilies});
    if ((families & intensityFamily) != 0) FanIntensity(order.state(), level, mode, order.times());
    return true;
}

/// 5 means 50 %.
ValueFan ReadLevel(const Order& order) {
    const ValueFan level = order.value.value_or(ValueFan());
    // A single digit counts as tens: 5 arrives as 5000 and becomes 50000. With "to" on the line,
    // both numbers are taken as typed.
    const bool isTens = order.keyword.isSingleDigit && !order.keyword.HasToken(TokenId::To);
    return isTens ? ValueFan{level.first * 10, level.first * 10} : level;
}

bool AtFull(const Order& order) { return SetLevel(order, {fullLevel, fullLevel}); }
bool AtZero(const Order& order) { return SetLevel(order, {}); }
bool AtOnLevel(const Order& order) {
    // The default level is in whole percent, so 80 becomes 80000.
    const std::int32_t level = order.line.GetDefaultLevel() * 1000;
    return SetLevel(order, {level, level});
}
bool AtLevel(const Order& order) { return order.value && SetLevel(order, ReadLevel(order)); }
// Takes a DMX value from 0 to 255 instead of a percentage: 128 arrives as 128000, is divided down
// to 128 and converted to a level. Higher numbers are held at 255, for the cast to a byte would
// otherwise wrap 256 round to 0.
bool AtDecimal(const Order& order) {
    if (!order.value) return false;
    const auto toLevel = [](std::int32_t value) {
        return ByteToLevel(static_cast<std::uint8_t>(std::clamp(value / 1000, 0, 255)));
    };
    return SetLevel(order, {toLevel(order.value->first), toLevel(order.value->last)});
}
bool AtProportional(const Order& order) {
    return order.value && SetLevel(order, *order.value, LevelMode::Proportional);
}

/// By the number that was typed, or by the step that the show sets for these keys.
bool Step(const Order& order, LevelMode mode) {
    // Shift makes the step one percent; otherwise a setting of 10 gives 10000. A number on the
    // line replaces either.
    const std::int32_t step = order.session().isShiftHeld ? 1000 : showSettings->upDownStepPercent * 1000;
    return SetLevel(order, order.value.value_or(ValueFan{step, step}), mode);
}
bool StepUp(const Order& order) { return Step(order, LevelMode::Up); }
bool StepDown(const Order& order) { return Step(order, LevelMode::Down); }

bool Home(const Order& order) {
    // Home never touches the intensity, even when the line chooses all families.
    SetValuesHome(order.state(), order.Within(attributeFamilies), order.firstTimes());
    return true;
}
bool KnockOut(const Order& order) {
    KnockOutValues(order.state(), order.target, order.firstTimes());
    return true;
}
bool AssignPart(const Order& order) {
    const auto& tokens = order.keyword.tokens();
    // The word may be the first or the second on the keyword, so it is searched for. It is found
    // each time, because the table leads here only from these two tokens.
    const auto part = std::ranges::find_if(tokens, [](const TokenClass& token) {
        return token.id == TokenId::AssignPart || token.id == TokenId::SelectionAssignPart;
    });
    AssignTimingPart(order.state(), order.target, part->values[0]);
    return true;
}
bool MarkAsChanged(const Order& order) {
    ForceDelta(order.state(), order.target);
    return true;
}
bool MarkAsUnchanged(const Order& order) {
    RemoveDelta(order.state(), order.target);
    return true;
}
/// "At Protected" is about the intensity.
bool Protect(const Order& order) {
    const ValueTarget intensity{intensityFamily, intensityId};
    // An attribute id of 0 means that the line names no single attribute. "Pan Protected"
    // therefore protects pan alone.
    ProtectValues(order.state(), order.target.attributeId == 0 ? intensity : order.target);
    return true;
}

bool CopyFrom(const Order& order) {
    // Behind another keyword the number is typed as a value.
    const std::optional<ValueFan> typed = ReadFanBehind(order.keyword, TokenId::CopyFrom);
    // Typed as a value, fixture 12 arrives as 12000 and is divided back; as a keyword of its own
    // it already holds the plain number.
    const std::int32_t number = typed ? typed->first / 1000 : order.keyword.GetTokenValue(1);
    const FixtureClass* const other = fixturePool->GetFixture(static_cast<std::uint32_t>(number));
    // An unknown fixture changes nothing, yet the answer is still true, so that the line is
    // finished and doesn't wait for more.
    if (other != nullptr) SetValuesLike(order.state(), *other, order.target, order.firstTimes());
    return true;
}
bool TakeLiveValues(const Order& order) {
    TakeBufferValues(order.state(), liveBuffer, order.target.families);
    return true;
}
bool TakeLiveAttributes(const Order& order) {
    TakeBufferValues(order.state(), liveBuffer, order.target.families & attributeFamilies);
    return true;
}

// Parked lamps ignore everything else, so this needs an Enter.

bool Park(const Order& order) {
    // False keeps the line open until Enter comes, which then calls this again.
    if (!order.isEntered()) return false;
    ParkValues(order.state(), order.target);
    order.session().messageLog.Post("Attributes Parked");
    return true;
}
bool Unpark(const Order& order) {
    if (!order.isEntered()) return false;
    UnparkValues(order.state(), order.target);
    order.session().messageLog.Post("Attributes Unparked");
    return true;
}
bool ParkAtLevel(const Order& order) {
    if (!order.isEntered() || !order.value) return false;
    // Only the first end of a range is used, as all the lamps are parked at one level.
    ParkIntensityAt(order.state(), ReadLevel(order).first);
    order.session().messageLog.Post("Attributes Parked");
    return true;
}

// The keyword's first token carries the handle of a look page, and the typed number picks a look
// on it. The families come from that page's filter and not from the line. A page or look that
// doesn't exist ends the line without a change.
bool RecallPalette(const Order& order) {
    if (!order.value) return false;
    const Handle handle(static_cast<std::uint32_t>(order.keyword.GetTokenValue(0)));
    const LookPageClass* const page = PtrMapClass::Find(lookPagePool, handle);
    const LookClass* const look = page == nullptr ? nullptr : page->FindItemByNumber(order.value->first);
    if (look != nullptr) RecallValues(order.state(), {.item = look->handle, .families = page->filter});
    return true;
}
/// "At Look 12", "At Group 3".
bool RecallLook(const Order& order) {
    if (order.keyword.GetTokenCount() < 2) return false;
    // Groups are found on the current look page, other looks on the page that the session has
    // chosen.
    const bool isGroup = order.keyword.GetTokenId(0) == TokenId::GroupNumber;
    const LookPageClass* const page = isGroup ? GetCurrentLookPage() : order.session().GetLookPage();
    // Looks are numbered in thousandths, so 12 is looked up as 12000. The product is formed as a
    // double and then saturated, so a very long number can't overflow.
    const LookClass* const look =
        page == nullptr ? nullptr : page->FindItemByNumber(Saturate(order.keyword.GetTokenValue(1) * 1000.0));
    if (look != nullptr) RecallValues(order.state(), {.item = look->handle, .families = order.target.families});
    return true;
}

bool Release(const Order& order) {
    TimeFans times = order.times();
    // A number right behind the keyword is the fade time, unless a time was also given by its own
    // word.
    if (!order.time && order.value) times.fadeMs = *order.value;  // "Release 5"
    ReleaseFixtureValues(order.state(), times);
    return true;
}

/// The keywords behind a list of fixtures, and those for the fixtures that are selected.
constexpr struct {
    // Either column leads to the same handler. Where both hold the same token, the keyword has
    // only one form.
    TokenId behindList;
    TokenId forSelection;
    bool (*act)(const Order& order);
} actions[] = {
    {TokenId::At, TokenId::SelectionAt, AtLevel},
    {TokenId::AtFull, TokenId::SelectionAtFull, AtFull},
    {TokenId::AtZero, TokenId::SelectionAtZero, AtZero},
    {TokenId::AtOnLevel, TokenId::SelectionAtOnLevel, AtOnLevel},
    {TokenId::Up, TokenId::SelectionUp, StepUp},
    {TokenId::Down, TokenId::SelectionDown, StepDown},
    {TokenId::AtProportional, TokenId::SelectionAtProportional, AtProportional},
    {TokenId::AtDecimal, TokenId::SelectionAtDecimal, AtDecimal},
    {TokenId::Home, TokenId::SelectionHome, Home},
    {TokenId::Knockout, TokenId::SelectionKnockout, KnockOut},
    {TokenId::AssignPart, TokenId::SelectionAssignPart, AssignPart},
    {TokenId::ForceDelta, TokenId::SelectionForceDelta, MarkAsChanged},
    {TokenId::RemoveDelta, TokenId::SelectionRemoveDelta, MarkAsUnchanged},
    {TokenId::Protected, TokenId::Protected, Protect},
    {TokenId::CopyFrom, TokenId::SelectionCopyFrom, CopyFrom},
    {TokenId::Park, TokenId::SelectionPark, Park},
    {TokenId::Unpark, TokenId::SelectionUnpark, Unpark},
    {TokenId::ParkAtLevel, TokenId::ParkAtLevel, ParkAtLevel},
    {TokenId::AtLive, TokenId::SelectionAtLive, TakeLiveValues},
    {TokenId::AttributesAtLive, TokenId::SelectionAttributesAtLive, TakeLiveAttributes},
    {TokenId::AtPalette, TokenId::SelectionAtPalette, RecallPalette},
    {TokenId::Look, TokenId::Look, RecallLook},
    {TokenId::GroupNumber, TokenId::GroupNumber, RecallLook},
    {TokenId::Release, TokenId::SelectionRelease, Release},
};

/// The values of a family can be changed as a whole, though not to a number.
constexpr struct {
    // A keyword found here replaces the families that were read from the line's filters.
    TokenId behindList;
    TokenId forSelection;
    std::uint32_t families;
} familyKeywords[] = {
    {TokenId::Position, TokenId::SelectionPosition, positionFamily},
    {TokenId::Color, TokenId::SelectionColor, colorFamily},
    {TokenId::Gobo, TokenId::SelectionGobo, goboFamily},
    {TokenId::Lens, TokenId::SelectionLens, beamFamily},
    {TokenId::Special, TokenId::SelectionSpecial, controlFamily},
    {TokenId::AllAttributes, TokenId::SelectionAllAttributes, attributeFamilies},
};

// A template because the two tables have different row types without a name. A null answer means
// that the token is in neither column.
template <class Rows>
const auto* FindRow(const Rows& rows, TokenId keyword) {
    const auto* const found = std::ranges::find_if(
        rows, [keyword](const auto& row) { return row.behindList == keyword || row.forSelection == keyword; });
    return found == std::end(rows) ? nullptr : found;
}

/// The times that an attribute or family has in cues, or the value of one attribute.
How HowOf(const Order& order, const TimedKeyword& keyword) {
    const TokenId id = order.keyword.GetTokenId(0);
    // Callers pass the row that the token was found in, so what is neither plain nor relative must
    // be the proportional form.
    return id == keyword.plain ? How::Absolute : id == keyword.relative ? How::Relative : How::Proportional;
}

/// Options and lists are chosen by their encoder; a number would mean nothing to them.
bool SetEffectParameter(const Order& order, const TimedKeyword& keyword) {
    if (!order.value) return false;
    EffectsClass* const effect = FindEditedEffect(order.session());
    const auto id = static_cast<Fx::Id>(order.keyword.GetTokenValue(0));
    const auto* const parameter = effect == nullptr ? nullptr : effect->GetType()->FindDescriptor(id);
    // With no effect being edited, or a parameter that isn't a number, nothing changes and the
    // line is finished.
    if (parameter == nullptr || parameter->kind != EffectParameterDescriptor::Kind::Numeric) return true;
    std::int64_t value = order.value->first;
    // Relative adds to the present value: 40000 and a typed 5000 give 45000. Proportional below
    // takes the typed number as a level that scales the present value.
    if (HowOf(order, keyword) == How::Relative) value += effect->parameters[id];
    if (HowOf(order, keyword) == How::Proportional) value = ScaleByLevel(effect->parameters[id], order.value->first);
    // The limit is applied last, so that sums and scaled values are kept in range too.
    effect->SetParameter(id, parameter->Limit(value), order.firstTimes().fadeMs, order.firstTimes().delayMs);
    return true;
}

bool SetTimedKeyword(const Order& order, const TimedKeyword& keyword) {
    const How how = HowOf(order, keyword);
    const auto attribute = static_cast<std::uint32_t>(order.keyword.GetTokenValue(0));
    // Attributes without a time of their own kind take a value here and need a number; everything
    // below deals with fade and delay times.
    if (!keyword.isTime) {
        if (!order.value) return false;
        FanAttributeValue(order.state(), attribute, *order.value, how, order.times());
        return true;
    }
    // The value and delay stay unset when they weren't typed. The session's manual times are left
    // out on purpose of the fan, so that only what is on the line gets changed.
    TimingFans timing{order.value, order.delay, how};
    // The word for the cue's own time replaces any typed time with the reset mark at both ends.
    if (order.keyword.HasToken(TokenId::CueTime)) timing.timeMs = ValueFan{ManualTiming::reset, ManualTiming::reset};
    if (!timing.timeMs && !timing.delayMs) return false;
    // The target names either families or one attribute: the id is passed only when the keyword
    // covers no family.
    FanProgrammerTiming(order.state(), {keyword.families, keyword.families == 0 ? attribute : 0}, timing);
    return true;
}

// --- The command ---

/// False while the keyword waits for more keys.
bool Act(CmdLineClass& line, const TokenLineClass& keyword) {
    // Builds the target step by step: first the line's filters, then a family keyword, then a
    // single attribute. Later steps overwrite earlier ones, so their order matters.
    const TokenId id = keyword.GetTokenId(0);
    Order order{line, keyword, {ReadFamilies(line)}};
    const auto* const family = FindRow(familyKeywords, id);
    if (family != nullptr) order.target.families = family->families;

    const auto* const timed = std::ranges::find_if(timedKeywords, [id](const TimedKeyword& row) {
        return id == row.plain || id == row.relative || id == row.proportional;
    });
    const bool isTimed = timed != std::end(timedKeywords);
    if (isTimed && !timed->isTime) {
        const auto attribute = static_cast<std::uint32_t>(keyword.GetTokenValue(0));
        // Naming one attribute narrows the target to it, so that "Pan Knockout" leaves tilt alone.
        order.target = {AttributeFamilyOfId(attribute), attribute};
    }
    // "At Home", "Position Park", "Pan Knockout": the second word says what to do.
    const auto* action = FindRow(actions, keyword.GetTokenId(1));
    // The first word decides only if the second has no row: in "At Home" the second word is found
    // first, and "At" is ignored.
    if (action == nullptr) action = FindRow(actions, id);
    // Checked before the action, because an effect parameter goes to the edited effect and not to
    // the values of the fixtures.
    if (isTimed && timed->plain == TokenId::EffectParameter) return SetEffectParameter(order, *timed);
    if (action != nullptr) return action->act(order);
    // A family keyword alone finds neither an action nor a time, so it waits for the next word.
    return isTimed && SetTimedKeyword(order, *timed);
}

bool IsFixtureList(const TokenLineClass& keyword) {
    // The parser's type alone isn't enough, as it must also be one that selects.
    const auto* const list = std::get_if<PV_FixtureClass>(&keyword.keyword.parser);
    return list != nullptr && list->selects;
}

/// The keyword that says what to do, or null while the line only chooses fixtures and families.
const TokenLineClass* FindAction(const CmdLineClass& line) {
    constexpr int lastActionSlot = 3;
    // Searches from the end, so the last keyword in a slot up to 3 decides, even if others stand
    // before it.
    const auto found = std::ranges::find_if(line.lines() | std::views::reverse, [](const TokenLineClass& keyword) {
        return keyword.keyword.slot <= lastActionSlot && !IsFixtureList(keyword);
    });
    return found == line.lines().rend() ? nullptr : &*found;
}

/// The console can be set to take a level as soon as it has one digit, or two.
bool IsLevelTyped(const TokenLineClass& keyword) {
    const TokenId id = keyword.GetTokenId(0);
    const std::span digits = std::span(keyword.tokens()).subspan(1);
    // Anything but digits, such as "to", turns the automatic Enter off, since the number is then
    // not complete at a fixed length.
    const bool isNumber = std::ranges::all_of(digits, [](const auto& token) { return token.id == TokenId::Digit; });
    if ((id != TokenId::At && id != TokenId::SelectionAt) || digits.empty() || !isNumber) return false;
    switch (showSettings->console.levelEntryMode) {
        case 1:
            // A 5 is entered at once, but a leading 0 waits for three digits.
            return digits.size() == (digits[0].values[0] == 0 ? 3U : 1U);
        case 2:
            return digits.size() == 2;
        default:
            return false;
    }
}

/// While numbers of fixtures are typed they stand on the line as one piece, "<1/5+8>".
void ShowAsWhole(TokenLineClass& list) {
    // The piece from the previous key is taken out and built again from the tokens. If the loop
    // below gives up, the list is left without one.
    if (list.GetTokenId(0) == TokenId::Selection) list.RemoveToken(0);
    QString text;
    text.reserve(6 * list.GetTokenCount());
    for (const TokenClass& token : list.tokens()) {
        const bool isNumber = token.id == TokenId::Digit || (token.id == TokenId::Number && token.values[2] != 1);
        const bool isWord = token.id == TokenId::Thru || token.id == TokenId::Plus || token.id == TokenId::Minus;
        // Looks, and fixtures that count only while they give light, cannot be typed anew from this text.
        if (!isNumber && !isWord && token.id != TokenId::Fixture) return;
        const QStringView shown(token.text);
        // Words lose their spaces here, and "thru" becomes a slash below, so 1 thru 5 plus 8 is
        // shown in the short form.
        text += isWord ? shown.trimmed() : shown;
    }
    text.replace(" thru ", "/").replace("thru", "/");
    if (!text.isEmpty()) list.InsertToken(0, {TokenId::Selection, "<" + text + ">"});
}

bool EndsInFamily(const CmdLineClass& line) {
    // Depends on the family tokens being in one unbroken run in TokenId. Intensity is the
    // exception: no further family is waited for behind it, so the action may run at once.
    const TokenId last = line.GetLastTokenId();
    return last >= TokenId::FilterAll && last <= TokenId::FilterTimes && last != TokenId::FilterIntensity;
}
}  // namespace

// Steps through the states of a line in order: an open palette takes over, an active keyword gets
// its keys, and only then is an action looked for and run.
void ExecuteFixture(CmdLineClass& line, TokenLineClass* active) {
    if (IsPaletteOpen(line)) return ExecutePalette(line, active);
    if (active != nullptr) {
        if (IsLevelTyped(*active)) {
            // Enter is sent as a key, so a level completed by its digits ends like one entered by
            // hand.
            line.HandleKey(Key::Enter);
        } else if (line.lines().size() == 1 && IsFixtureList(*active)) {
            // Done only while the list is alone on the line, before any keyword follows it.
            ShowAsWhole(*active);
        }
        return;
    }
    if (line.GetLastTokenId() == TokenId::ModifyEffect) {
        const bool isTakenBack = line.key() == Key::Clear;
        // Taking the effect back or modifying it finishes the line; if no effect could be
        // modified, the line is emptied instead.
        return isTakenBack || ModifyEffect(line.session()) ? line.MarkExecuted() : line.Clear();
    }
    const TokenLineClass* const keyword = FindAction(line);
    if (keyword == nullptr) {
        if (line.lines().size() == 1) line.MarkExecuted();  // a list selects its fixtures while it is typed
        return;
    }
    // More families may follow. Clear takes one back, and must not run what remains.
    const bool isEnd = line.key() == Key::Enter || line.key() == Key::FinishValue;
    if (line.key() == Key::Clear || (!isEnd && EndsInFamily(line))) return;
    const bool isDone = Act(line, *keyword);
    // Set only when the action was carried out; a line ended without its value doesn't finish the
    // selection.
    if (isDone) line.session().GetProgrammer().isSelectionFinished = true;
    // A keyword that got no value is done with, too: the next command must find the line free.
    if (isDone || isEnd) line.MarkExecuted();
}

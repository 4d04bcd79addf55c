/*
 * Turns calls from Lua into actions on cue lists, looks and the recorder. Each function first
 * resolves its arguments to an object through the helpers at the top, which give null for a wrong
 * type or an unknown name, then acts on it and pushes a result. Wrong calls are thus answered with
 * false, or -1 for a level, and raise no Lua error. Recording collects its options into a
 * RecordRequest, runs it on the console's session and then adjusts the item that comes back.
 */
#include "scripting/functions/PlaybackFunctions.h"

#include "core/LogFileClass.h"
#include "playback/cues/CueListClass.h"
#include "playback/looks/LookPageClass.h"
#include "playback/recording/Recording.h"
#include "programming/EngineSocketClass.h"
#include "programming/SessionClass.h"
#include "scripting/ConsoleActions.h"
#include "scripting/functions/ScriptArguments.h"

namespace {
// A number passes lua_isstring too, so a list can also be named by digits. The pool is checked
// here, and callers need only test the result.
CueListClass* ListArgument(lua_State* state) {
    const bool isText = lua_isstring(state, 1) && cueListPool != nullptr;
    return isText ? cueListPool->FindListByNamePrefix(TextArgument(state, 1)) : nullptr;
}
/// The list of a call that names nothing else.
CueListClass* OnlyListArgument(lua_State* state) { return lua_gettop(state) == 1 ? ListArgument(state) : nullptr; }

// Takes a null list, so callers can pass on the result of ListArgument unchecked. Cue 2.5 is
// looked up as 2500.
CueClass* CueArgument(lua_State* state, const CueListClass* list) {
    return list == nullptr || !lua_isnumber(state, 2) ? nullptr : list->FindItemByNumber(ThousandthsArgument(state, 2));
}

/// The families, and what else there is to record, that a text such as "IPT" names; 0 when it is no such text.
std::uint32_t ParseFamilies(const QString& text) {
    // A letter's place is its bit in the request's families, so the order must not change. "IPT"
    // sets bits 0, 1 and 7, which makes 131.
    constexpr QLatin1String letters("IPCGLSET");
    std::uint32_t families = 0;
    for (const QChar letter : text) {
        const qsizetype bit = letters.indexOf(letter);
        // One foreign letter, a small one included, rejects the whole text, which then becomes the
        // label.
        if (bit < 0) return 0;
        families |= 1u << bit;
    }
    return families;
}

/// What follows the list and the number.
struct RecordArguments {
    RecordArguments(lua_State* state, bool hasTime);

    RecordRequest request{.withMemories = false};
    // Milliseconds; stays empty when the script gives no time.
    std::optional<int> fadeMs;
};

// Options may come in any order, and a later one of the same sort replaces the earlier.
RecordArguments::RecordArguments(lua_State* state, bool hasTime) {
    request.numbers = {ThousandthsArgument(state, 2)};
    for (int index = 3; index <= lua_gettop(state); ++index) {
        if (!lua_isstring(state, index)) continue;
        const QString text = TextArgument(state, index);
        // This test must come before those for texts, because a number is a string to Lua as well.
        // Without hasTime, a 5 goes on to the end and becomes the label "5".
        if (hasTime && lua_isnumber(state, index)) {
            fadeMs = ThousandthsArgument(state, index);
        } else if (text.compare("merge", Qt::CaseInsensitive) == 0) {
            request.merges = true;
        } else if (text.compare("replace", Qt::CaseInsensitive) == 0) {
            request.merges = false;
        } else if (const std::uint32_t families = ParseFamilies(text)) {
            request.families = families;
        } else {
            request.label = text;
        }
    }
}

/// The item, or null: the log then says why.
RunItemWithAttributesClass* RecordByScript(const RecordRequest& request) {
    // Indexed by the outcome's number, so the texts must follow the order of that enum.
    constexpr const char* reasons[] = {"", "nothing to store", "the list is locked", "no such place", "it is gone"};
    const RecordResult result = Record(ConsoleSession()->state, request);
    if (result) return FindRunItem(result.items.front());
    engineLog.Write(QString("Script didn't record: ") + reasons[static_cast<int>(result.outcome)], LogCode::Record);
    return nullptr;
}

// Unlike a cue list, the page must be a real Lua string; a number is refused.
LookClass* LookArgument(lua_State* state) {
    const bool isGiven = lua_type(state, 1) == LUA_TSTRING && lua_isnumber(state, 2) && lookPagePool != nullptr;
    return isGiven ? lookPagePool->FindItemInNamedList(TextArgument(state, 1), ThousandthsArgument(state, 2)) : nullptr;
}

/// Fades a look to the level that a script asks for, in a time that may count for the whole way.
int FadeLook(lua_State* state, bool isForWholeWay) {
    constexpr double full = 100000;
    const int count = lua_gettop(state);
    const bool hasTime = count == 4 && lua_isnumber(state, 4);
    LookClass* const look = LookArgument(state);
    if (look == nullptr || !lua_isnumber(state, 3) || (count != 3 && !hasTime)) return Return(state, false);
    const int level = ThousandthsArgument(state, 3);
    // From 25 to 75 percent is 50000 of 100000, so a rate of 4 seconds gives 2000 ms. Subtracting
    // as doubles keeps a saturated level from overflowing an int. The present level must be read
    // before the fade starts.
    const double way = isForWholeWay ? std::abs(double(level) - look->GetLevel()) / full : 1;
    // A negative time counts as none.
    look->FadeLevel(level, hasTime ? std::max(Saturate(ThousandthsArgument(state, 4) * way), 0) : 0);
    return Return(state, true);
}

/// A number that nobody could type would make an item that nobody could reach.
bool NamesItem(lua_State* state) {
    return lua_type(state, 1) == LUA_TSTRING && lua_isnumber(state, 2) && ThousandthsArgument(state, 2) >= 0;
}
}  // namespace

namespace script {
int CueListGo(lua_State* state) {
    CueListClass* const list = OnlyListArgument(state);
    if (list != nullptr) list->Go(nullptr);
    return Return(state, list != nullptr);
}

int CueListHaltBack(lua_State* state) {
    CueListClass* const list = OnlyListArgument(state);
    if (list != nullptr) list->HaltOrBack();
    return Return(state, list != nullptr);
}

// HaltOrBack also serves CueListHaltBack, so the state is tested first: a list that is halted or
// idle is left alone and the script gets false.
int CueListHalt(lua_State* state) {
    CueListClass* const list = OnlyListArgument(state);
    const bool isRunning = list != nullptr && !list->IsHaltedOrIdle();
    if (isRunning) list->HaltOrBack();
    return Return(state, isRunning);
}

int CueListRelease(lua_State* state) {
    const int count = lua_gettop(state);
    // Only a lone "*" means all lists. With a time after it, it is looked up like the beginning of
    // a name.
    if (count == 1 && cueListPool != nullptr && TextArgument(state, 1) == "*") {
        ReleaseAllPlaylists();
        return Return(state, true);
    }
    CueListClass* const list = ListArgument(state);
    const bool hasTime = count == 2 && lua_isnumber(state, 2);
    // A second argument that is no number refuses the call before anything is released.
    if (list == nullptr || (count != 1 && !hasTime)) return Return(state, false);
    list->Release(hasTime ? ThousandthsArgument(state, 2) : CueTime::Release, true);
    return Return(state, true);
}

int CueListAssert(lua_State* state) {
    CueListClass* const list = OnlyListArgument(state);
    if (list != nullptr) list->AssertCurrentCue(CueTime::Assert, CueTime::Assert);
    return Return(state, list != nullptr);
}

int CueListGotoAndHalt(lua_State* state) {
    CueClass* const cue = lua_gettop(state) == 2 ? CueArgument(state, ListArgument(state)) : nullptr;
    if (cue != nullptr) cue->Run(CueTime::Assert, CueTime::Own);
    return Return(state, cue != nullptr);
}

int CueListGotoAndExecuteFollows(lua_State* state) {
    CueListClass* const list = ListArgument(state);
    if (list == nullptr || lua_gettop(state) != 2 || !lua_isnumber(state, 2)) return Return(state, false);
    // The cue is looked up first, so 0 releases the list only when it has no cue with that number.
    if (CueClass* const cue = CueArgument(state, list)) {
        cue->Goto();
    } else if (ThousandthsArgument(state, 2) == 0) {
        list->Release();
    } else {
        return Return(state, false);
    }
    return Return(state, true);
}

// With an argument the second operand isn't evaluated, so the programmer stays as it is.
int ReleaseAll(lua_State* state) { return Return(state, lua_gettop(state) == 0 && ReleaseProgrammer()); }

int RecordCue(lua_State* state) {
    const CueListClass* const list = NamesItem(state) ? ListArgument(state) : nullptr;
    if (ConsoleSession() == nullptr || list == nullptr) return Return(state, false);
    RecordArguments arguments(state, true);
    arguments.request.list = list->handle;
    arguments.request.from = RecordFrom::Changes;
    // The request names a cue list, so the item that comes back is a cue.
    auto* const cue = static_cast<CueClass*>(RecordByScript(arguments.request));
    // A missing time and a negative one both leave the recorded times as they are.
    if (cue != nullptr && arguments.fadeMs.value_or(-1) >= 0) {
        cue->parts.front().groups[RunItemPartClass::Up].time = *arguments.fadeMs;
        // Has to follow the change of the time, which the total depends on.
        cue->UpdateTotalTime();
    }
    return Return(state, cue != nullptr);
}

int RecordLook(lua_State* state) {
    const bool isNamed = NamesItem(state) && lookPagePool != nullptr;
    const LookPageClass* const page = isNamed ? lookPagePool->FindListByName(TextArgument(state, 1)) : nullptr;
    if (ConsoleSession() == nullptr || page == nullptr) return Return(state, false);
    RecordArguments arguments(state, false);
    arguments.request.list = page->handle;
    // A group takes the levels that were set.
    if ((page->filter & allFamilies) == intensityFamily) arguments.request.from = RecordFrom::Changes;
    auto* const look = static_cast<LookClass*>(RecordByScript(arguments.request));
    if (look == nullptr) return Return(state, false);
    // Set after each successful recording, so recording an existing look again gives it this type
    // and the full bump level, 100 percent, too.
    look->SetType(LookType::Additive);
    look->bumpLevel = 100000;
    return Return(state, true);
}

int LookFade(lua_State* state) { return FadeLook(state, false); }
int LookFadeRate(lua_State* state) { return FadeLook(state, true); }

int LookFadeStop(lua_State* state) {
    LookClass* const look = lua_gettop(state) == 2 ? LookArgument(state) : nullptr;
    // Stops by asking for the level that the look has at this moment, without any time.
    if (look != nullptr) look->FadeLevel(look->GetLevel(), 0);
    return Return(state, look != nullptr);
}

int LookGetValue(lua_State* state) {
    const LookClass* const look = lua_gettop(state) == 2 ? LookArgument(state) : nullptr;
    // The division cuts off: 49900 gives 49.
    lua_pushnumber(state, look == nullptr ? -1 : look->GetLevel() / 1000);
    return 1;
}

int Bump(lua_State* state) {
    const int count = lua_gettop(state);
    if (count < 2 || !lua_isnumber(state, 2) || lookPagePool == nullptr) return Return(state, false);
    // The Lua type decides here: 3 is a place, while "3" is a page's name.
    const LookPageClass* const page = lua_type(state, 1) == LUA_TNUMBER
                                          ? lookPagePool->GetListByIndex(NumberArgument(state, 1))
                                          : lookPagePool->FindListByName(TextArgument(state, 1));
    LookClass* const look = page == nullptr ? nullptr : page->FindItemByNumber(ThousandthsArgument(state, 2));
    if (look == nullptr) return Return(state, false);
    if (count == 2) {
        look->Bump(true);
    } else {
        // Only a plain false as the third of exactly three arguments lets the button go. Anything
        // else there, even nil or 0, counts as pressed.
        look->HandleBumpButton(count > 3 || !lua_isboolean(state, 3) || lua_toboolean(state, 3));
    }
    return Return(state, true);
}
}  // namespace script

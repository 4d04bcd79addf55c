#include "lua/PatternFunctions.h"

#include <lauxlib.h>

#include <algorithm>
#include <array>
#include <cctype>
#include <cstring>
#include <string_view>

namespace {
constexpr char escape = '%';
constexpr std::ptrdiff_t unfinished = -1, position = -2;  // in place of a capture's length
constexpr int deepest = 200;                              // calls of Match within each other
constexpr int mostCaptures = 32;
constexpr int stepsBetweenLooks = 1000;

int Code(char character) { return static_cast<unsigned char>(character); }

bool IsInClass(int character, int name) {
    bool is = false;
    switch (std::tolower(name)) {
        case 'a':
            is = std::isalpha(character);
            break;
        case 'c':
            is = std::iscntrl(character);
            break;
        case 'd':
            is = std::isdigit(character);
            break;
        case 'g':
            is = std::isgraph(character);
            break;
        case 'l':
            is = std::islower(character);
            break;
        case 'p':
            is = std::ispunct(character);
            break;
        case 's':
            is = std::isspace(character);
            break;
        case 'u':
            is = std::isupper(character);
            break;
        case 'w':
            is = std::isalnum(character);
            break;
        case 'x':
            is = std::isxdigit(character);
            break;
        case 'z':
            is = character == 0;
            break;
        default:
            return name == character;
    }
    return std::islower(name) ? is : !is;
}

/// The set stands from its "[" to its "]".
bool IsInSet(int character, const char* set, const char* end) {
    const bool isNamed = set[1] != '^';
    if (!isNamed) ++set;
    while (++set < end) {
        if (*set == escape) {
            if (IsInClass(character, Code(*++set))) return isNamed;
        } else if (set[1] == '-' && set + 2 < end) {
            set += 2;
            if (Code(set[-2]) <= character && character <= Code(*set)) return isNamed;
        } else if (Code(*set) == character) {
            return isNamed;
        }
    }
    return !isNamed;
}

/// A pattern at work on a text. Both end in a zero byte, as all texts of the interpreter do.
class Matcher {
  public:
    Matcher(lua_State* state, std::string_view text, std::string_view pattern)
        : state_(state),
          text_(text.data()),
          textEnd_(text.data() + text.size()),
          pattern_(pattern.data()),
          patternEnd_(pattern.data() + pattern.size()) {}

    /// Where the match that begins at this place ends, or null.
    const char* MatchAt(const char* at) {
        captureCount_ = 0;
        return Match(at, pattern_);
    }

    /// Without any captures the whole match counts as the first.
    void PushCapture(int index, const char* begin, const char* end) {
        if (index >= captureCount_) {
            if (index != 0) luaL_error(state_, "invalid capture index");
            lua_pushlstring(state_, begin, end - begin);
            return;
        }
        const Capture& capture = captures_[index];
        if (capture.length == unfinished) luaL_error(state_, "unfinished capture");
        if (capture.length == position)
            lua_pushinteger(state_, capture.begin - text_ + 1);
        else
            lua_pushlstring(state_, capture.begin, capture.length);
    }
    int PushCaptures() {
        luaL_checkstack(state_, captureCount_, "too many captures");
        for (int i = 0; i < captureCount_; ++i) PushCapture(i, nullptr, nullptr);
        return captureCount_;
    }
    int PushCapturesOrMatch(const char* begin, const char* end) {
        if (captureCount_ > 0) return PushCaptures();
        PushCapture(0, begin, end);
        return 1;
    }

  private:
    struct Capture {
        const char* begin;
        std::ptrdiff_t length;
    };

    void Step() {
        if (--stepsLeft_ > 0) return;
        stepsLeft_ = stepsBetweenLooks;
        if (const lua_Hook look = lua_gethook(state_)) look(state_, nullptr);
    }

    const char* Match(const char* at, const char* item) {
        if (depth_++ == deepest) luaL_error(state_, "pattern too complex");
        const char* const end = MatchItems(at, item);
        --depth_;
        return end;
    }

    const char* MatchItems(const char* at, const char* item) {
        while (item != patternEnd_) {
            Step();
            if (*item == '(') {
                return item[1] == ')' ? BeginCapture(at, item + 2, position) : BeginCapture(at, item + 1, unfinished);
            }
            if (*item == ')') return EndCapture(at, item + 1);
            if (*item == '$' && item + 1 == patternEnd_) return at == textEnd_ ? at : nullptr;
            if (*item == escape && item[1] == 'b') {
                at = MatchBalance(at, item + 2);
                item += 4;
            } else if (*item == escape && item[1] == 'f') {
                item = MatchFrontier(at, item + 2);
                if (item == nullptr) return nullptr;
            } else if (*item == escape && std::isdigit(Code(item[1]))) {
                at = MatchCapture(at, item[1]);
                item += 2;
            } else {
                const char* const end = ItemEnd(item);
                const bool canLack = *end == '*' || *end == '-' || *end == '?';
                if (!MatchOne(at, item, end)) {
                    if (!canLack) return nullptr;
                    item = end + 1;
                    continue;
                }
                if (*end == '*') return MatchMost(at, item, end);
                if (*end == '+') return MatchMost(at + 1, item, end);
                if (*end == '-') return MatchLeast(at, item, end);
                if (*end == '?') {
                    if (const char* const withIt = Match(at + 1, end + 1)) return withIt;
                    item = end + 1;
                } else {
                    ++at;
                    item = end;
                }
            }
            if (at == nullptr) return nullptr;
        }
        return at;
    }

    /// Behind a character, class or set; there may stand how often it is wanted.
    const char* ItemEnd(const char* item) {
        const char first = *item++;
        if (first == escape) {
            if (item == patternEnd_) luaL_error(state_, "malformed pattern (ends with '%%')");
            return item + 1;
        }
        if (first != '[') return item;
        if (*item == '^') ++item;
        do {  // a "]" that comes first belongs to the set
            if (item == patternEnd_) luaL_error(state_, "malformed pattern (missing ']')");
            if (*item++ == escape && item < patternEnd_) ++item;
        } while (*item != ']');
        return item + 1;
    }

    bool MatchOne(const char* at, const char* item, const char* itemEnd) {
        Step();
        if (at >= textEnd_) return false;
        if (*item == '.') return true;
        if (*item == escape) return IsInClass(Code(*at), Code(item[1]));
        if (*item == '[') return IsInSet(Code(*at), item, itemEnd - 1);
        return *item == *at;
    }

    const char* MatchMost(const char* at, const char* item, const char* itemEnd) {
        std::ptrdiff_t count = 0;
        while (MatchOne(at + count, item, itemEnd)) ++count;
        for (; count >= 0; --count) {
            if (const char* const end = Match(at + count, itemEnd + 1)) return end;
        }
        return nullptr;
    }

    const char* MatchLeast(const char* at, const char* item, const char* itemEnd) {
        for (;; ++at) {
            if (const char* const end = Match(at, itemEnd + 1)) return end;
            if (!MatchOne(at, item, itemEnd)) return nullptr;
        }
    }

    const char* MatchBalance(const char* at, const char* pair) {
        if (pair >= patternEnd_ - 1) luaL_error(state_, "malformed pattern (missing arguments to '%%b')");
        if (*at != pair[0]) return nullptr;
        for (int open = 1; ++at < textEnd_;) {
            Step();
            if (*at == pair[1]) {
                if (--open == 0) return at + 1;
            } else if (*at == pair[0]) {
                ++open;
            }
        }
        return nullptr;
    }

    /// Behind the set, if the text enters it here.
    const char* MatchFrontier(const char* at, const char* set) {
        if (*set != '[') luaL_error(state_, "missing '[' after '%%f' in pattern");
        const char* const end = ItemEnd(set);
        const int before = at == text_ ? 0 : Code(at[-1]);
        return !IsInSet(before, set, end - 1) && IsInSet(Code(*at), set, end - 1) ? end : nullptr;
    }

    const char* MatchCapture(const char* at, char digit) {
        const int index = digit - '1';
        if (index < 0 || index >= captureCount_ || captures_[index].length == unfinished)
            luaL_error(state_, "invalid capture index %%%d", index + 1);
        const auto [begin, length] = captures_[index];
        const bool fits = length >= 0 && textEnd_ - at >= length && std::memcmp(begin, at, length) == 0;
        return fits ? at + length : nullptr;
    }

    const char* BeginCapture(const char* at, const char* next, std::ptrdiff_t length) {
        if (captureCount_ == mostCaptures) luaL_error(state_, "too many captures");
        captures_[captureCount_++] = {at, length};
        const char* const end = Match(at, next);
        if (end == nullptr) --captureCount_;
        return end;
    }

    const char* EndCapture(const char* at, const char* next) {
        int index = captureCount_ - 1;
        while (index >= 0 && captures_[index].length != unfinished) --index;
        if (index < 0) luaL_error(state_, "invalid pattern capture");
        captures_[index].length = at - captures_[index].begin;
        const char* const end = Match(at, next);
        if (end == nullptr) captures_[index].length = unfinished;
        return end;
    }

    lua_State* const state_;
    const char* const text_;
    const char* const textEnd_;
    const char* const pattern_;
    const char* const patternEnd_;
    int depth_ = 0;
    int stepsLeft_ = stepsBetweenLooks;
    int captureCount_ = 0;
    std::array<Capture, mostCaptures> captures_;
};

std::string_view TextArgument(lua_State* state, int index) {
    std::size_t length = 0;
    const char* const text = luaL_checklstring(state, index, &length);
    return {text, length};
}

/// True for a pattern that holds at the text's beginning only; takes its mark off.
bool TakeAnchor(std::string_view& pattern) {
    const bool isAnchored = pattern.starts_with('^');
    if (isAnchored) pattern.remove_prefix(1);
    return isAnchored;
}

/// Where the third argument says that the search begins; beyond the text's end there is nothing to find.
std::ptrdiff_t StartOfSearch(lua_State* state, std::string_view text) {
    const std::ptrdiff_t start = luaL_optinteger(state, 3, 1);
    const std::ptrdiff_t length = std::ssize(text);
    return std::max<std::ptrdiff_t>(start < 0 ? length + start : start - 1, 0);
}

int Search(lua_State* state, bool wantsPlace) {
    const std::string_view text = TextArgument(state, 1);
    std::string_view pattern = TextArgument(state, 2);
    const std::ptrdiff_t start = StartOfSearch(state, text);
    const char* const textEnd = text.data() + text.size();
    if (start > std::ssize(text)) {
        lua_pushnil(state);
        return 1;
    }
    const char* at = text.data() + start;
    const auto pushPlace = [&](const char* end) {
        lua_pushinteger(state, at - text.data() + 1);
        lua_pushinteger(state, end - text.data());
    };
    if (wantsPlace && (lua_toboolean(state, 4) || pattern.find_first_of("^$*+?.([%-") == std::string_view::npos)) {
        at = static_cast<const char*>(memmem(at, textEnd - at, pattern.data(), pattern.size()));
        if (at != nullptr) {
            pushPlace(at + pattern.size());
            return 2;
        }
    } else {
        const bool isAnchored = TakeAnchor(pattern);
        Matcher matcher(state, text, pattern);
        do {
            const char* const end = matcher.MatchAt(at);
            if (end == nullptr) continue;
            if (!wantsPlace) return matcher.PushCapturesOrMatch(at, end);
            pushPlace(end);
            return 2 + matcher.PushCaptures();
        } while (at++ < textEnd && !isAnchored);
    }
    lua_pushnil(state);
    return 1;
}

int Find(lua_State* state) { return Search(state, true); }
int MatchText(lua_State* state) { return Search(state, false); }

/// The iterator of gmatch, which keeps text, pattern and the place where it goes on.
int NextMatch(lua_State* state) {
    const std::string_view text = TextArgument(state, lua_upvalueindex(1));
    Matcher matcher(state, text, TextArgument(state, lua_upvalueindex(2)));
    const char* const textEnd = text.data() + text.size();
    for (const char* at = text.data() + lua_tointeger(state, lua_upvalueindex(3)); at <= textEnd; ++at) {
        const char* const end = matcher.MatchAt(at);
        if (end == nullptr) continue;
        lua_pushinteger(state, end - text.data() + (end == at ? 1 : 0));
        lua_replace(state, lua_upvalueindex(3));
        return matcher.PushCapturesOrMatch(at, end);
    }
    return 0;
}

int MatchAll(lua_State* state) {
    TextArgument(state, 1);
    TextArgument(state, 2);
    lua_settop(state, 2);
    lua_pushinteger(state, 0);
    lua_pushcclosure(state, NextMatch, 3);
    return 1;
}

/// Adds a replacement text, in which %1 to %9 stand for captures and %0 for the match.
void AddText(luaL_Buffer& result, Matcher& matcher, const char* begin, const char* end) {
    const std::string_view text = TextArgument(result.L, 3);
    for (std::size_t i = 0; i < text.size(); ++i) {
        if (text[i] != escape) {
            luaL_addchar(&result, text[i]);
            continue;
        }
        const char next = text.data()[++i];
        if (next == '0') {
            luaL_addlstring(&result, begin, end - begin);
        } else if (std::isdigit(Code(next))) {
            matcher.PushCapture(next - '1', begin, end);
            luaL_addvalue(&result);
        } else {
            if (next != escape) luaL_error(result.L, "invalid use of '%c' in replacement string", escape);
            luaL_addchar(&result, next);
        }
    }
}

void AddReplacement(luaL_Buffer& result, Matcher& matcher, const char* begin, const char* end) {
    lua_State* const state = result.L;
    if (lua_isfunction(state, 3)) {
        lua_pushvalue(state, 3);
        lua_call(state, matcher.PushCapturesOrMatch(begin, end), 1);
    } else if (lua_istable(state, 3)) {
        matcher.PushCapture(0, begin, end);
        lua_gettable(state, 3);
    } else {
        AddText(result, matcher, begin, end);
        return;
    }
    if (!lua_toboolean(state, -1)) {
        lua_pop(state, 1);
        lua_pushlstring(state, begin, end - begin);
    } else if (!lua_isstring(state, -1)) {
        luaL_error(state, "invalid replacement value (a %s)", luaL_typename(state, -1));
    }
    luaL_addvalue(&result);
}

int Replace(lua_State* state) {
    const std::string_view text = TextArgument(state, 1);
    std::string_view pattern = TextArgument(state, 2);
    const bool canReplace = lua_isstring(state, 3) || lua_isfunction(state, 3) || lua_istable(state, 3);
    luaL_argcheck(state, canReplace, 3, "string/function/table expected");
    const std::size_t most = luaL_optinteger(state, 4, std::ssize(text) + 1);  // below 0 is without limit
    const bool isAnchored = TakeAnchor(pattern);
    Matcher matcher(state, text, pattern);
    luaL_Buffer result;
    luaL_buffinit(state, &result);
    const char* at = text.data();
    const char* const textEnd = at + text.size();
    std::size_t count = 0;
    while (count < most) {
        const char* const end = matcher.MatchAt(at);
        if (end != nullptr) {
            ++count;
            AddReplacement(result, matcher, at, end);
        }
        if (end != nullptr && end > at)
            at = end;
        else if (at < textEnd)
            luaL_addchar(&result, *at++);
        else
            break;
        if (isAnchored) break;
    }
    luaL_addlstring(&result, at, textEnd - at);
    luaL_pushresult(&result);
    lua_pushinteger(state, count);
    return 2;
}
}  // namespace

void RegisterPatternFunctions(lua_State* state) {
    static constexpr luaL_Reg functions[] = {
        {"find", Find}, {"match", MatchText}, {"gmatch", MatchAll}, {"gsub", Replace}, {nullptr, nullptr}};
    lua_getglobal(state, "string");
    luaL_setfuncs(state, functions, 0);
    lua_pop(state, 1);
}

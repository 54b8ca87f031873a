#include "engine/lua/Patterns.h"

#include "engine/lua/LoopGuard.h"

#include <array>
#include <cctype>
#include <cstring>
#include <string_view>

#include <lua.hpp>

namespace
{
constexpr int c_maxDepth = 200; ///< of alternatives within each other
constexpr int c_maxCaptures = 32;
constexpr std::ptrdiff_t c_unclosed = -1; ///< length of a capture that has only begun
constexpr std::ptrdiff_t c_position = -2; ///< and of one that gives its position
constexpr char c_escape = '%';

using Byte = unsigned char;

/// One pattern and one text, matched with backtracking as the manual describes it.
struct Matcher
{
    struct Capture
    {
        const char* start;
        std::ptrdiff_t length;
    };

    lua_State* L;
    std::string_view text, pattern;
    std::array<Capture, c_maxCaptures> captures;
    int count = 0;
    int depth = 0;
    unsigned steps = 0;

    Matcher(lua_State* state, std::string_view subject, std::string_view wanted)
        : L(state)
        , text(subject)
        , pattern(wanted)
    {
    }

    const char* textEnd() const { return text.data() + text.size(); }
    const char* patternEnd() const { return pattern.data() + pattern.size(); }

    /// The end of the match that begins there, or null.
    const char* MatchAt(const char* s)
    {
        count = 0;
        return Match(s, pattern.data());
    }

    const char* Match(const char* s, const char* p)
    {
        if (++depth > c_maxDepth)
            luaL_error(L, "pattern too complex");
        const char* end = MatchHere(s, p);
        --depth;
        return end;
    }

    const char* MatchHere(const char* s, const char* p)
    {
        while (p != patternEnd())
        {
            if (*p == '(')
                return p + 1 < patternEnd() && p[1] == ')' ? Begin(s, p + 2, c_position)
                                                           : Begin(s, p + 1, c_unclosed);
            if (*p == ')')
                return End(s, p + 1);
            if (*p == '$' && p + 1 == patternEnd())
                return s == textEnd() ? s : nullptr;
            if (*p == c_escape && p + 1 < patternEnd())
            {
                if (p[1] == 'b')
                {
                    if (!(s = MatchBalance(s, p + 2)))
                        return nullptr;
                    p += 4;
                    continue;
                }
                if (p[1] == 'f')
                {
                    p += 2;
                    if (p == patternEnd() || *p != '[')
                        luaL_error(L, "missing '[' after '%%f' in pattern");
                    const char* next = ItemEnd(p);
                    const Byte before = s == text.data() ? 0 : s[-1], here = s == textEnd() ? 0 : *s;
                    if (IsInSet(before, p, next - 1) || !IsInSet(here, p, next - 1))
                        return nullptr;
                    p = next;
                    continue;
                }
                if (std::isdigit(static_cast<Byte>(p[1])))
                {
                    if (!(s = MatchAgain(s, static_cast<Byte>(p[1]))))
                        return nullptr;
                    p += 2;
                    continue;
                }
            }
            const char* next = ItemEnd(p);
            const char repeat = next == patternEnd() ? '\0' : *next;
            if (repeat == '*')
                return MatchMost(s, p, next, 0);
            if (repeat == '+')
                return MatchMost(s, p, next, 1);
            if (repeat == '-')
                return MatchFewest(s, p, next);
            const bool fits = Fits(s, p, next);
            if (repeat == '?')
            {
                if (fits)
                    if (const char* end = Match(s + 1, next + 1))
                        return end;
                p = next + 1;
                continue;
            }
            if (!fits)
                return nullptr;
            ++s;
            p = next;
        }
        return s;
    }

    const char* MatchMost(const char* s, const char* p, const char* next, std::ptrdiff_t least)
    {
        std::ptrdiff_t most = 0;
        while (Fits(s + most, p, next))
            ++most;
        for (; most >= least; --most)
            if (const char* end = Match(s + most, next + 1))
                return end;
        return nullptr;
    }

    const char* MatchFewest(const char* s, const char* p, const char* next)
    {
        for (;; ++s)
        {
            if (const char* end = Match(s, next + 1))
                return end;
            if (!Fits(s, p, next))
                return nullptr;
        }
    }

    const char* Begin(const char* s, const char* p, std::ptrdiff_t length)
    {
        if (count >= c_maxCaptures)
            luaL_error(L, "too many captures");
        captures[count++] = {s, length};
        const char* end = Match(s, p);
        if (!end)
            --count;
        return end;
    }

    const char* End(const char* s, const char* p)
    {
        int open = count - 1;
        while (open >= 0 && captures[open].length != c_unclosed)
            --open;
        if (open < 0)
            luaL_error(L, "invalid pattern capture");
        captures[open].length = s - captures[open].start;
        const char* end = Match(s, p);
        if (!end)
            captures[open].length = c_unclosed;
        return end;
    }

    const char* MatchBalance(const char* s, const char* p)
    {
        if (patternEnd() - p < 2)
            luaL_error(L, "malformed pattern (missing arguments to '%%b')");
        if (s == textEnd() || *s != p[0])
            return nullptr;
        for (int open = 1; ++s < textEnd();)
            if (*s == p[1])
            {
                if (--open == 0)
                    return s + 1;
            }
            else if (*s == p[0])
                ++open;
        return nullptr;
    }

    const char* MatchAgain(const char* s, Byte digit)
    {
        const int index = digit - '1';
        if (index < 0 || index >= count || captures[index].length == c_unclosed)
            luaL_error(L, "invalid capture index %%%d", index + 1);
        const auto length = static_cast<std::size_t>(captures[index].length);
        const bool same = static_cast<std::size_t>(textEnd() - s) >= length &&
                          std::memcmp(captures[index].start, s, length) == 0;
        return same ? s + length : nullptr;
    }

    /// What follows the single character or set at `p`.
    const char* ItemEnd(const char* p)
    {
        const char first = *p++;
        if (first == c_escape)
        {
            if (p == patternEnd())
                luaL_error(L, "malformed pattern (ends with '%%')");
            return p + 1;
        }
        if (first != '[')
            return p;
        if (p != patternEnd() && *p == '^')
            ++p;
        do
        {
            if (p == patternEnd())
                luaL_error(L, "malformed pattern (missing ']')");
            if (*p++ == c_escape && p != patternEnd())
                ++p;
        } while (p == patternEnd() || *p != ']');
        return p + 1;
    }

    bool Fits(const char* s, const char* p, const char* next)
    {
        if (++steps % 0x10000 == 0)
            LoopGuard::Look(L);
        if (s >= textEnd())
            return false;
        const Byte c = *s;
        switch (*p)
        {
        case '.':
            return true;
        case c_escape:
            return IsOfClass(c, p[1]);
        case '[':
            return IsInSet(c, p, next - 1);
        default:
            return static_cast<Byte>(*p) == c;
        }
    }

    static bool IsOfClass(Byte c, Byte letter)
    {
        bool is = false;
        switch (std::tolower(letter))
        {
        case 'a':
            is = std::isalpha(c);
            break;
        case 'c':
            is = std::iscntrl(c);
            break;
        case 'd':
            is = std::isdigit(c);
            break;
        case 'g':
            is = std::isgraph(c);
            break;
        case 'l':
            is = std::islower(c);
            break;
        case 'p':
            is = std::ispunct(c);
            break;
        case 's':
            is = std::isspace(c);
            break;
        case 'u':
            is = std::isupper(c);
            break;
        case 'w':
            is = std::isalnum(c);
            break;
        case 'x':
            is = std::isxdigit(c);
            break;
        case 'z':
            is = c == 0;
            break;
        default:
            return letter == c;
        }
        return is != (std::isupper(letter) != 0);
    }

    /// `p` is at the opening bracket, `last` at the closing one.
    static bool IsInSet(Byte c, const char* p, const char* last)
    {
        bool found = true;
        if (p[1] == '^')
        {
            found = false;
            ++p;
        }
        while (++p < last)
            if (*p == c_escape)
            {
                if (IsOfClass(c, *++p))
                    return found;
            }
            else if (p[1] == '-' && p + 2 < last)
            {
                if (static_cast<Byte>(p[0]) <= c && c <= static_cast<Byte>(p[2]))
                    return found;
                p += 2;
            }
            else if (static_cast<Byte>(*p) == c)
                return found;
        return !found;
    }

    /// Without captures, the first one is all that matched.
    void PushCapture(int index, const char* s, const char* end)
    {
        if (index >= count)
        {
            if (index != 0)
                luaL_error(L, "invalid capture index %%%d", index + 1);
            lua_pushlstring(L, s, static_cast<std::size_t>(end - s));
            return;
        }
        const Capture& capture = captures[index];
        if (capture.length == c_unclosed)
            luaL_error(L, "unfinished capture");
        if (capture.length == c_position)
            lua_pushinteger(L, capture.start - text.data() + 1);
        else
            lua_pushlstring(L, capture.start, static_cast<std::size_t>(capture.length));
    }

    int PushCaptures(const char* s, const char* end)
    {
        const int pushed = count == 0 && s ? 1 : count;
        luaL_checkstack(L, pushed, "too many captures");
        for (int i = 0; i < pushed; ++i)
            PushCapture(i, s, end);
        return pushed;
    }
};

std::string_view CheckText(lua_State* L, int index)
{
    std::size_t length = 0;
    const char* text = luaL_checklstring(L, index, &length);
    return {text, length};
}

int FindOrMatch(lua_State* L, bool isFind)
{
    const std::string_view text = CheckText(L, 1);
    std::string_view pattern = CheckText(L, 2);
    const auto length = static_cast<lua_Integer>(text.size());
    lua_Integer from = luaL_optinteger(L, 3, 1);
    if (from < 0)
        from = from < -length ? 1 : length + from + 1;
    from = std::max<lua_Integer>(from, 1);
    if (from > length + 1)
    {
        lua_pushnil(L);
        return 1;
    }
    const char* s = text.data() + from - 1;
    if (isFind && (lua_toboolean(L, 4) || pattern.find_first_of("^$*+?.([%-") == pattern.npos))
    {
        const auto* found = static_cast<const char*>(
            memmem(s, text.size() - static_cast<std::size_t>(from - 1), pattern.data(), pattern.size()));
        if (!found)
        {
            lua_pushnil(L);
            return 1;
        }
        lua_pushinteger(L, found - text.data() + 1);
        lua_pushinteger(L, found - text.data() + static_cast<lua_Integer>(pattern.size()));
        return 2;
    }
    const bool isAnchored = !pattern.empty() && pattern[0] == '^';
    pattern.remove_prefix(isAnchored);
    Matcher matcher(L, text, pattern);
    do
        if (const char* end = matcher.MatchAt(s))
        {
            if (!isFind)
                return matcher.PushCaptures(s, end);
            lua_pushinteger(L, s - text.data() + 1);
            lua_pushinteger(L, end - text.data());
            return matcher.PushCaptures(nullptr, nullptr) + 2;
        }
    while (s++ < matcher.textEnd() && !isAnchored);
    lua_pushnil(L);
    return 1;
}

int Find(lua_State* L)
{
    return FindOrMatch(L, true);
}

int Match(lua_State* L)
{
    return FindOrMatch(L, false);
}

/// Holds text, pattern, where to go on, and where the last match ended: there, nothing is no match.
int NextMatch(lua_State* L)
{
    Matcher matcher(L, CheckText(L, lua_upvalueindex(1)), CheckText(L, lua_upvalueindex(2)));
    const char* begin = matcher.text.data();
    const lua_Integer last = lua_tointeger(L, lua_upvalueindex(4));
    for (const char* s = begin + lua_tointeger(L, lua_upvalueindex(3)); s <= matcher.textEnd(); ++s)
        if (const char* end = matcher.MatchAt(s); end && end - begin != last)
        {
            lua_pushinteger(L, end - begin);
            lua_copy(L, -1, lua_upvalueindex(3));
            lua_replace(L, lua_upvalueindex(4));
            return matcher.PushCaptures(s, end);
        }
    return 0;
}

int EachMatch(lua_State* L)
{
    CheckText(L, 1);
    CheckText(L, 2);
    lua_settop(L, 2);
    lua_pushinteger(L, 0);
    lua_pushinteger(L, -1);
    lua_pushcclosure(L, &NextMatch, 4);
    return 1;
}

/// `%0` to `%9` in the text stand for captures.
void AddText(Matcher& matcher, luaL_Buffer& result, const char* s, const char* end)
{
    lua_State* L = matcher.L;
    const std::string_view text = CheckText(L, 3);
    for (std::size_t i = 0; i < text.size(); ++i)
    {
        if (text[i] != c_escape)
        {
            luaL_addchar(&result, text[i]);
            continue;
        }
        const Byte next = ++i < text.size() ? text[i] : 0;
        if (next == c_escape)
            luaL_addchar(&result, c_escape);
        else if (!std::isdigit(next))
            luaL_error(L, "invalid use of '%c' in replacement string", c_escape);
        else if (next == '0')
            luaL_addlstring(&result, s, static_cast<std::size_t>(end - s));
        else
        {
            matcher.PushCapture(next - '1', s, end);
            luaL_tolstring(L, -1, nullptr); // a position
            lua_remove(L, -2);
            luaL_addvalue(&result);
        }
    }
}

void AddReplacement(Matcher& matcher, luaL_Buffer& result, const char* s, const char* end)
{
    lua_State* L = matcher.L;
    switch (lua_type(L, 3))
    {
    case LUA_TFUNCTION:
        lua_pushvalue(L, 3);
        lua_call(L, matcher.PushCaptures(s, end), 1);
        break;
    case LUA_TTABLE:
        matcher.PushCapture(0, s, end);
        lua_gettable(L, 3);
        break;
    default:
        return AddText(matcher, result, s, end);
    }
    if (!lua_toboolean(L, -1))
    {
        lua_pop(L, 1);
        lua_pushlstring(L, s, static_cast<std::size_t>(end - s));
    }
    else if (!lua_isstring(L, -1))
        luaL_error(L, "invalid replacement value (a %s)", luaL_typename(L, -1));
    luaL_addvalue(&result);
}

int Replace(lua_State* L)
{
    const std::string_view text = CheckText(L, 1);
    std::string_view pattern = CheckText(L, 2);
    const int type = lua_type(L, 3);
    luaL_argcheck(L,
                  type == LUA_TNUMBER || type == LUA_TSTRING || type == LUA_TFUNCTION || type == LUA_TTABLE,
                  3, "string/function/table expected");
    const lua_Integer most = luaL_optinteger(L, 4, static_cast<lua_Integer>(text.size()) + 1);
    const bool isAnchored = !pattern.empty() && pattern[0] == '^';
    pattern.remove_prefix(isAnchored);

    Matcher matcher(L, text, pattern);
    luaL_Buffer result;
    luaL_buffinit(L, &result);
    lua_Integer replaced = 0;
    const char* s = text.data();
    const char* last = nullptr;
    while (replaced < most)
    {
        if (const char* end = matcher.MatchAt(s); end && end != last)
        {
            ++replaced;
            AddReplacement(matcher, result, s, end);
            s = last = end;
        }
        else if (s < matcher.textEnd())
            luaL_addchar(&result, *s++);
        else
            break;
        if (isAnchored)
            break;
    }
    luaL_addlstring(&result, s, static_cast<std::size_t>(matcher.textEnd() - s));
    luaL_pushresult(&result);
    lua_pushinteger(L, replaced);
    return 2;
}

constexpr luaL_Reg c_functions[] = {
    {"find", &Find}, {"match", &Match}, {"gmatch", &EachMatch}, {"gsub", &Replace}, {nullptr, nullptr}};
} // namespace

void lua::OpenPatterns(lua_State* L)
{
    lua_getglobal(L, "string");
    luaL_setfuncs(L, c_functions, 0);
    lua_pop(L, 1);
}

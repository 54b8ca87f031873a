#include "engine/lua/Patterns.h"

#include "engine/lua/LoopGuard.h"

#include <algorithm>
#include <cctype>
#include <cstring>
#include <string_view>

#include <lua.hpp>

namespace
{
constexpr char c_escape = '%';
constexpr int c_maxCaptures = 32;
constexpr int c_maxDepth = 200; ///< nested attempts, which take room on the program's own stack
constexpr std::ptrdiff_t c_open = -1, c_position = -2; ///< in place of a capture's length

constexpr unsigned char c_smallBit = 'a' ^ 'A';

bool IsOfClass(unsigned char character, unsigned char letter)
{
    const auto answer = [&](bool isIn) { return isIn == ((letter & c_smallBit) != 0); };
    switch (letter | c_smallBit) // a capital letter stands for all that is not of the class
    {
    case 'a':
        return answer(std::isalpha(character));
    case 'c':
        return answer(std::iscntrl(character));
    case 'd':
        return answer(std::isdigit(character));
    case 'g':
        return answer(std::isgraph(character));
    case 'l':
        return answer(std::islower(character));
    case 'p':
        return answer(std::ispunct(character));
    case 's':
        return answer(std::isspace(character));
    case 'u':
        return answer(std::isupper(character));
    case 'w':
        return answer(std::isalnum(character));
    case 'x':
        return answer(std::isxdigit(character));
    case 'z':
        return answer(!character);
    default:
        return letter == character;
    }
}

/// Backtracking matcher of one pattern against one subject. Both end with a zero, as all script strings do.
class Matcher
{
public:
    Matcher(lua_State* L, std::string_view subject, std::string_view pattern)
        : L(L)
        , m_begin(subject.data())
        , m_end(subject.data() + subject.size())
        , m_patternEnd(pattern.data() + pattern.size())
    {
    }

    /// The end of the match that begins at `at`; null without one.
    const char* MatchAt(const char* at, const char* pattern)
    {
        m_count = m_depth = 0;
        return Match(at, pattern);
    }

    /// Pushes what was captured; the whole match when there is no capture and `from` is given.
    int PushCaptures(const char* from, const char* to)
    {
        const int count = m_count == 0 && from ? 1 : m_count;
        luaL_checkstack(L, count, "too many captures");
        for (int i = 0; i < count; ++i)
            PushCapture(i, from, to);
        return count;
    }

    void PushCapture(int index, const char* from, const char* to)
    {
        if (index >= m_count)
        {
            if (index > 0)
                luaL_error(L, "invalid capture index %%%d", index + 1);
            lua_pushlstring(L, from, static_cast<std::size_t>(to - from));
            return;
        }
        const Capture& capture = m_captures[index];
        if (capture.length == c_open)
            luaL_error(L, "unfinished capture");
        if (capture.length == c_position)
            lua_pushinteger(L, capture.at - m_begin + 1);
        else
            lua_pushlstring(L, capture.at, static_cast<std::size_t>(capture.length));
    }

private:
    struct Capture
    {
        const char* at;
        std::ptrdiff_t length;
    };

    const char* Match(const char* at, const char* pattern)
    {
        LoopGuard::Look(L);
        if (m_depth++ == c_maxDepth)
            luaL_error(L, "pattern too complex");
        const char* end = Follow(at, pattern);
        --m_depth;
        return end;
    }

    /// Goes on without another call for as long as there is just one way.
    const char* Follow(const char* at, const char* pattern)
    {
        while (pattern != m_patternEnd)
        {
            switch (*pattern)
            {
            case '(':
                return pattern[1] == ')' ? Open(at, pattern + 2, c_position) : Open(at, pattern + 1, c_open);
            case ')':
                return Close(at, pattern + 1);
            case '$':
                if (pattern + 1 == m_patternEnd)
                    return at == m_end ? at : nullptr;
                break;
            case c_escape:
                if (pattern[1] == 'b')
                {
                    if (!(at = SkipBalanced(at, pattern + 2)))
                        return nullptr;
                    pattern += 4;
                    continue;
                }
                if (pattern[1] == 'f')
                {
                    if (*(pattern += 2) != '[')
                        luaL_error(L, "missing '[' after '%%f' in pattern");
                    const char* after = ItemEnd(pattern);
                    const char before = at == m_begin ? '\0' : at[-1];
                    if (IsInSet(before, pattern, after - 1) || !IsInSet(*at, pattern, after - 1))
                        return nullptr;
                    pattern = after;
                    continue;
                }
                if (std::isdigit(static_cast<unsigned char>(pattern[1])))
                {
                    if (!(at = SkipRepeated(at, pattern[1])))
                        return nullptr;
                    pattern += 2;
                    continue;
                }
                break;
            default:
                break;
            }
            const char* after = ItemEnd(pattern);
            const bool fits = Fits(at, pattern, after);
            if (!fits && (*after == '?' || *after == '*' || *after == '-'))
            {
                pattern = after + 1;
                continue;
            }
            switch (*after)
            {
            case '?':
                if (const char* end = Match(at + 1, after + 1))
                    return end;
                pattern = after + 1;
                continue;
            case '+':
                return fits ? Longest(at + 1, pattern, after) : nullptr;
            case '*':
                return Longest(at, pattern, after);
            case '-':
                return Shortest(at, pattern, after);
            default:
                if (!fits)
                    return nullptr;
                ++at;
                pattern = after;
            }
        }
        return at;
    }

    /// Behind the character, escape or set at the pattern's place.
    const char* ItemEnd(const char* pattern) const
    {
        const char first = *pattern++;
        if (first == c_escape)
        {
            if (pattern == m_patternEnd)
                luaL_error(L, "malformed pattern (ends with '%%')");
            return pattern + 1;
        }
        if (first != '[')
            return pattern;
        if (*pattern == '^')
            ++pattern;
        do // a bracket that comes first belongs to the set
        {
            if (pattern == m_patternEnd)
                luaL_error(L, "malformed pattern (missing ']')");
            if (*pattern++ == c_escape && pattern < m_patternEnd)
                ++pattern;
        } while (*pattern != ']');
        return pattern + 1;
    }

    /// `last` is the closing bracket.
    static bool IsInSet(char character, const char* set, const char* last)
    {
        const auto code = static_cast<unsigned char>(character);
        const bool isListed = set[1] != '^';
        if (!isListed)
            ++set;
        while (++set < last)
        {
            if (*set == c_escape)
            {
                if (IsOfClass(code, static_cast<unsigned char>(*++set)))
                    return isListed;
            }
            else if (set[1] == '-' && set + 2 < last)
            {
                set += 2;
                if (static_cast<unsigned char>(set[-2]) <= code && code <= static_cast<unsigned char>(*set))
                    return isListed;
            }
            else if (*set == character)
                return isListed;
        }
        return !isListed;
    }

    bool Fits(const char* at, const char* item, const char* after) const
    {
        if (at >= m_end)
            return false;
        switch (*item)
        {
        case '.':
            return true;
        case c_escape:
            return IsOfClass(static_cast<unsigned char>(*at), static_cast<unsigned char>(item[1]));
        case '[':
            return IsInSet(*at, item, after - 1);
        default:
            return *item == *at;
        }
    }

    const char* Longest(const char* at, const char* item, const char* after)
    {
        const char* last = at;
        for (; Fits(last, item, after); ++last)
            LoopGuard::Look(L); // a set may be long
        for (; last >= at; --last)
            if (const char* end = Match(last, after + 1))
                return end;
        return nullptr;
    }

    const char* Shortest(const char* at, const char* item, const char* after)
    {
        while (true)
        {
            if (const char* end = Match(at, after + 1))
                return end;
            if (!Fits(at, item, after))
                return nullptr;
            ++at;
        }
    }

    const char* Open(const char* at, const char* pattern, std::ptrdiff_t length)
    {
        if (m_count >= c_maxCaptures)
            luaL_error(L, "too many captures");
        m_captures[m_count++] = {at, length};
        const char* end = Match(at, pattern);
        if (!end)
            --m_count;
        return end;
    }

    const char* Close(const char* at, const char* pattern)
    {
        int index = m_count - 1;
        while (index >= 0 && m_captures[index].length != c_open)
            --index;
        if (index < 0)
            luaL_error(L, "invalid pattern capture");
        m_captures[index].length = at - m_captures[index].at;
        const char* end = Match(at, pattern);
        if (!end)
            m_captures[index].length = c_open;
        return end;
    }

    const char* SkipBalanced(const char* at, const char* pair) const
    {
        if (pair >= m_patternEnd - 1)
            luaL_error(L, "malformed pattern (missing arguments to '%%b')");
        if (*at != pair[0])
            return nullptr;
        int open = 1;
        while (++at < m_end)
            if (*at == pair[1])
            {
                if (--open == 0)
                    return at + 1;
            }
            else if (*at == pair[0])
                ++open;
        return nullptr;
    }

    const char* SkipRepeated(const char* at, char digit) const
    {
        const int index = digit - '1';
        if (index < 0 || index >= m_count || m_captures[index].length == c_open)
            luaL_error(L, "invalid capture index %%%d", index + 1);
        const Capture& capture = m_captures[index];
        return capture.length >= 0 && m_end - at >= capture.length &&
                       std::memcmp(capture.at, at, static_cast<std::size_t>(capture.length)) == 0
                   ? at + capture.length
                   : nullptr;
    }

    lua_State* L;
    const char* m_begin;
    const char* m_end;
    const char* m_patternEnd;
    int m_depth = 0, m_count = 0;
    Capture m_captures[c_maxCaptures];
};

std::string_view CheckText(lua_State* L, int index)
{
    std::size_t length = 0;
    const char* text = luaL_checklstring(L, index, &length);
    return {text, length};
}

/// Search for a plain text. Takes time in proportion to both lengths, whatever they hold.
int FindPlain(lua_State* L, std::string_view subject, std::size_t start, std::string_view text)
{
    const void* found = memmem(subject.data() + start, subject.size() - start, text.data(), text.size());
    if (!found)
        return lua_pushnil(L), 1;
    const auto first = static_cast<const char*>(found) - subject.data() + 1;
    lua_pushinteger(L, first);
    lua_pushinteger(L, first + static_cast<std::ptrdiff_t>(text.size()) - 1);
    return 2;
}

template <bool tellsPlace>
int Search(lua_State* L)
{
    const std::string_view subject = CheckText(L, 1);
    std::string_view pattern = CheckText(L, 2);
    const auto size = static_cast<lua_Integer>(subject.size());
    lua_Integer start = luaL_optinteger(L, 3, 1);
    start = std::max<lua_Integer>(start >= 0 ? start : start < -size ? 0 : size + start + 1, 1) - 1;
    if (start > size)
        return lua_pushnil(L), 1;
    if (tellsPlace && (lua_toboolean(L, 4) || pattern.find_first_of("^$*+?.([%-") == std::string_view::npos))
        return FindPlain(L, subject, static_cast<std::size_t>(start), pattern);
    const bool isAnchored = pattern.starts_with('^');
    if (isAnchored)
        pattern.remove_prefix(1);
    Matcher matcher(L, subject, pattern);
    const char *at = subject.data() + start, *last = isAnchored ? at : subject.data() + size;
    for (; at <= last; ++at)
        if (const char* end = matcher.MatchAt(at, pattern.data()))
        {
            if (!tellsPlace)
                return matcher.PushCaptures(at, end);
            lua_pushinteger(L, at - subject.data() + 1);
            lua_pushinteger(L, end - subject.data());
            return matcher.PushCaptures(nullptr, nullptr) + 2;
        }
    lua_pushnil(L);
    return 1;
}

/// Goes on behind the last match, whose end and the place to look from are in the upvalues after subject and pattern.
int NextMatch(lua_State* L)
{
    const std::string_view subject = CheckText(L, lua_upvalueindex(1)),
                           pattern = CheckText(L, lua_upvalueindex(2));
    const lua_Integer lastEnd = lua_tointeger(L, lua_upvalueindex(3));
    Matcher matcher(L, subject, pattern);
    for (const char *at = subject.data() + std::max<lua_Integer>(lastEnd, 0), *last = subject.end();
         at <= last; ++at)
        if (const char* end = matcher.MatchAt(at, pattern.data()); end && end - subject.data() != lastEnd)
        {
            lua_pushinteger(L, end - subject.data());
            lua_replace(L, lua_upvalueindex(3));
            return matcher.PushCaptures(at, end);
        }
    return 0;
}

int EachMatch(lua_State* L)
{
    CheckText(L, 1);
    CheckText(L, 2);
    lua_settop(L, 2);
    lua_pushinteger(L, -1); // no match has ended yet
    lua_pushcclosure(L, &NextMatch, 3);
    return 1;
}

/// Adds the text at 3 with its "%1" and the like filled in.
void AddFilled(lua_State* L, Matcher& matcher, luaL_Buffer& to, const char* from, const char* end)
{
    const std::string_view text = CheckText(L, 3);
    for (const char* at = text.begin(); at < text.end(); ++at)
    {
        if (*at != c_escape)
            luaL_addchar(&to, *at);
        else if (*++at == c_escape)
            luaL_addchar(&to, *at);
        else if (!std::isdigit(static_cast<unsigned char>(*at)))
            luaL_error(L, "invalid use of '%%' in replacement string");
        else if (*at == '0')
            luaL_addlstring(&to, from, static_cast<std::size_t>(end - from));
        else
        {
            matcher.PushCapture(*at - '1', from, end);
            luaL_tolstring(L, -1, nullptr);
            lua_remove(L, -2);
            luaL_addvalue(&to);
        }
    }
}

/// Adds what the function or table at 3 gives for the match; the match itself for nil and false.
void AddAnswer(lua_State* L, Matcher& matcher, luaL_Buffer& to, const char* from, const char* end)
{
    if (lua_isfunction(L, 3))
    {
        lua_pushvalue(L, 3);
        lua_call(L, matcher.PushCaptures(from, end), 1);
    }
    else
    {
        matcher.PushCapture(0, from, end);
        lua_gettable(L, 3);
    }
    if (!lua_toboolean(L, -1))
    {
        lua_pop(L, 1);
        lua_pushlstring(L, from, static_cast<std::size_t>(end - from));
    }
    else if (!lua_isstring(L, -1))
        luaL_error(L, "invalid replacement value (a %s)", luaL_typename(L, -1));
    luaL_addvalue(&to);
}

int Replace(lua_State* L)
{
    const std::string_view subject = CheckText(L, 1);
    std::string_view pattern = CheckText(L, 2);
    const int kind = lua_type(L, 3);
    const bool isText = kind == LUA_TSTRING || kind == LUA_TNUMBER;
    luaL_argcheck(L, isText || kind == LUA_TFUNCTION || kind == LUA_TTABLE, 3,
                  "string/function/table expected");
    const lua_Integer most = luaL_optinteger(L, 4, static_cast<lua_Integer>(subject.size()) + 1);
    const bool isAnchored = pattern.starts_with('^');
    if (isAnchored)
        pattern.remove_prefix(1);
    Matcher matcher(L, subject, pattern);
    luaL_Buffer result;
    luaL_buffinit(L, &result);
    const char *at = subject.begin(), *lastEnd = nullptr;
    lua_Integer count = 0;
    while (count < most)
    {
        if (const char* end = matcher.MatchAt(at, pattern.data()); end && end != lastEnd)
        {
            ++count;
            (isText ? AddFilled : AddAnswer)(L, matcher, result, at, end);
            at = lastEnd = end;
        }
        else if (at < subject.end())
            luaL_addchar(&result, *at++);
        else
            break;
        if (isAnchored)
            break;
    }
    luaL_addlstring(&result, at, static_cast<std::size_t>(subject.end() - at));
    luaL_pushresult(&result);
    lua_pushinteger(L, count);
    return 2;
}

constexpr luaL_Reg c_functions[] = {{"find", &Search<true>},
                                    {"match", &Search<false>},
                                    {"gmatch", &EachMatch},
                                    {"gsub", &Replace},
                                    {nullptr, nullptr}};
} // namespace

void lua::OpenPatterns(lua_State* L)
{
    lua_getglobal(L, LUA_STRLIBNAME);
    luaL_setfuncs(L, c_functions, 0);
    lua_pop(L, 1);
}

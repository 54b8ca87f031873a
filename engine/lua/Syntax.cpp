#include "engine/lua/Syntax.h"

#include "engine/io/Utf8.h"

#include <algorithm>
#include <cstdint>
#include <cstring>
#include <memory>
#include <optional>

#include <lua.hpp>

namespace
{
using State = std::unique_ptr<lua_State, decltype(&lua_close)>;

/// Compiles into a state of its own, whose top then holds the function or the error.
State Compile(std::string_view source, const std::string& name, bool& isFine)
{
    source = Utf8::WithoutMark(source);
    State state(luaL_newstate(), &lua_close);
    const std::string chunk = "=" + name;
    isFine = luaL_loadbufferx(state.get(), source.data(), source.size(), chunk.c_str(), "t") == LUA_OK;
    return state;
}

/// Reads the compiled form of Lua 5.3, as this machine's own compiler has just written it.
class CompiledScript
{
public:
    explicit CompiledScript(std::string_view bytes) : m_rest(bytes)
    {
        constexpr std::size_t c_header = 4 + 1 + 1 + 6 + 5 + sizeof(lua_Integer) + sizeof(lua_Number);
        m_rest.remove_prefix(c_header + 1); // and the count of upvalues
        ReadFunction();
    }

    std::vector<GlobalUse> uses;

private:
    using Instruction = std::uint32_t;
    enum Code
    {
        LoadConstant = 1,
        GetUpvalueField = 6,
        GetField = 7,
        SetUpvalueField = 8,
        SetField = 10,
        GetMethod = 12,
        Call = 36,
        ReturnCall = 37
    };

    template <class T>
    T Read()
    {
        T value;
        std::memcpy(&value, m_rest.data(), sizeof(T));
        m_rest.remove_prefix(sizeof(T));
        return value;
    }

    std::string ReadText()
    {
        std::size_t size = Read<std::uint8_t>();
        if (size == 0xff)
            size = Read<std::size_t>();
        if (size == 0)
            return {};
        std::string text(m_rest.substr(0, size - 1));
        m_rest.remove_prefix(size - 1);
        return text;
    }

    std::string ReadConstant()
    {
        switch (Read<std::uint8_t>())
        {
        case LUA_TBOOLEAN:
            Read<std::uint8_t>();
            return {};
        case LUA_TNUMBER:
        case LUA_TNUMBER | 16: // an integer
            Read<std::uint64_t>();
            return {};
        case LUA_TSTRING:
        case LUA_TSTRING | 16: // a long one
            return ReadText();
        }
        return {};
    }

    template <class F>
    auto ReadList(F&& readOne)
    {
        std::vector<decltype(readOne())> list(static_cast<std::size_t>(Read<int>()));
        for (auto& one : list)
            one = readOne();
        return list;
    }

    void ReadFunction()
    {
        ReadText(); // the source's name
        m_rest.remove_prefix(2 * sizeof(int) + 3);
        const auto code = ReadList([this] { return Read<Instruction>(); });
        const auto constants = ReadList([this] { return ReadConstant(); });
        ReadList([this] { return Read<std::uint16_t>(); }); // where upvalues come from
        for (int inner = Read<int>(); inner > 0; --inner)
            ReadFunction();
        const auto lines = ReadList([this] { return Read<int>(); });
        const auto locals = ReadList(
            [this]
            {
                ReadText();
                const int begin = Read<int>();
                return std::pair(begin, Read<int>());
            });
        const auto upvalues = ReadList([this] { return ReadText(); });
        FindUses(code, constants, lines, locals, upvalues);
    }

    void FindUses(const std::vector<Instruction>& code, const std::vector<std::string>& constants,
                  const std::vector<int>& lines, const std::vector<std::pair<int, int>>& locals,
                  const std::vector<std::string>& upvalues)
    {
        const auto kindOf = [](Instruction one) { return one & 0x3f; };
        const auto registerOf = [](Instruction one) { return one >> 6 & 0xff; };
        const auto nameOf = [&](unsigned key, std::size_t at) -> std::string
        {
            if (key & 0x100)
                return constants[key & 0xff];
            // In a large function the name comes by way of a register.
            while (at-- > 0)
                if (kindOf(code[at]) == LoadConstant && registerOf(code[at]) == key)
                    return constants[code[at] >> 14];
            return {};
        };
        /// The members that the following instructions ask of what is in the register, one of the other.
        const auto membersOf = [&](unsigned place, std::size_t at)
        {
            std::string members;
            while (++at < code.size())
            {
                const Instruction one = code[at];
                if (kindOf(one) == LoadConstant)
                    continue;
                if ((kindOf(one) != GetField && kindOf(one) != GetMethod) || one >> 23 != place)
                    break;
                const std::string member = nameOf(one >> 14 & 0x1ff, at);
                if (member.empty())
                    break;
                members += (members.empty() ? "" : ".") + member;
                if (registerOf(one) != place)
                    break;
            }
            return members;
        };

        /// The instruction that has put a field into the register; none for anything else that is there.
        const auto readerOf = [&](unsigned place, std::size_t at) -> std::optional<std::size_t>
        {
            while (at-- > 0)
                if (registerOf(code[at]) == place && kindOf(code[at]) != SetField)
                    return kindOf(code[at]) == GetField || kindOf(code[at]) == GetUpvalueField
                               ? std::optional(at)
                               : std::nullopt;
            return std::nullopt;
        };
        const auto isLocal = [&](unsigned place, std::size_t at)
        {
            const int now = static_cast<int>(at);
            return place < std::ranges::count_if(
                               locals, [&](const auto& one) { return one.first <= now && now < one.second; });
        };
        /// What an assignment to a field of the register changes, if that is a part of x.transform.y.
        const auto partOf = [&](unsigned place, const std::string& field, std::size_t at) -> std::string
        {
            const auto value = isLocal(place, at) ? std::nullopt : readerOf(place, at);
            if (!value || kindOf(code[*value]) != GetField)
                return {};
            const auto owner = readerOf(code[*value] >> 23, *value);
            if (!owner || nameOf(code[*owner] >> 14 & 0x1ff, *owner) != "transform")
                return {};
            return nameOf(code[*value] >> 14 & 0x1ff, *value) + '.' + field;
        };

        bool hasTable = false; // of all globals, which may be set as its fields
        for (std::size_t i = 0; i < code.size(); ++i)
        {
            const Instruction one = code[i];
            const unsigned kind = kindOf(one), a = registerOf(one), b = one >> 23, c = one >> 14 & 0x1ff;
            const auto add = [&](std::string name, GlobalUse::Kind use)
            {
                if (!name.empty())
                    uses.push_back({std::move(name), lines[i], use});
            };
            std::string name;
            if (kind == GetUpvalueField && upvalues[b] == "_ENV")
            {
                name = nameOf(c, i);
                add(name, GlobalUse::Read);
                if (name == "native")
                    add(membersOf(a, i), GlobalUse::Native);
                else if (const Instruction text = code[i + 1];
                         name == "require" && kindOf(text) == LoadConstant && registerOf(text) == a + 1 &&
                         (kindOf(code[i + 2]) == Call || kindOf(code[i + 2]) == ReturnCall))
                    add(constants[text >> 14], GlobalUse::Module);
            }
            else if ((kind == SetUpvalueField && upvalues[a] == "_ENV") || (kind == SetField && hasTable))
                add(name = nameOf(b, i), GlobalUse::Set);
            if (kind == SetField)
                add(partOf(a, nameOf(b, i), i), GlobalUse::Part);
            hasTable = hasTable || name == "_G";
        }
    }

    std::string_view m_rest;
};
} // namespace

std::string SyntaxError(std::string_view source, const std::string& name)
{
    bool isFine = false;
    const State state = Compile(source, name, isFine);
    return isFine ? std::string() : lua_tostring(state.get(), -1);
}

std::vector<GlobalUse> FindGlobals(std::string_view source)
{
    bool isFine = false;
    const State state = Compile(source, "", isFine);
    if (!isFine)
        return {};
    std::string bytes;
    lua_dump(
        state.get(),
        [](lua_State*, const void* part, std::size_t size, void* to)
        {
            static_cast<std::string*>(to)->append(static_cast<const char*>(part), size);
            return 0;
        },
        &bytes, false);
    std::vector<GlobalUse> uses = CompiledScript(bytes).uses;
    std::ranges::stable_sort(uses, {}, &GlobalUse::line); // inner functions come first
    return uses;
}

#include "engine/lua/Syntax.h"

#include "engine/io/Utf8.h"

#include <algorithm>
#include <cstdint>
#include <cstring>
#include <memory>

#include <lua.hpp>

static_assert(LUA_VERSION_NUM == 503, "other versions have other instructions");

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

/// Instructions of Lua 5.3 that names come in.
enum Code
{
    LoadConstant = 1,
    GetUpvalueField = 6,
    GetField = 7,
    SetUpvalueField = 8,
    SetField = 10,
    NewTable = 11,
    GetMethod = 12,
    Call = 36,
    ReturnCall = 37,
    SetItems = 43
};

struct Instruction
{
    std::uint32_t word;

    unsigned code() const { return word & 0x3f; }
    // Its operands. B and C are registers or, with a bit set, constants.
    unsigned a() const { return word >> 6 & 0xff; }
    unsigned b() const { return word >> 23; }
    unsigned c() const { return word >> 14 & 0x1ff; }
    unsigned constant() const { return word >> 14; }
};

struct CompiledFunction
{
    struct Local
    {
        int begin, end; ///< instructions between which it exists
    };

    std::vector<Instruction> code;
    std::vector<std::string> constants; ///< empty for those that are no text
    std::vector<int> lines;             ///< by instruction
    std::vector<Local> locals;
    std::vector<std::string> upvalues;

    void FindUses(std::vector<GlobalUse>& uses) const;

private:
    /// Name of a field that the instruction at that index gives as `key`.
    std::string NameOf(unsigned key, std::size_t at) const
    {
        if (key & 0x100)
            return constants[key & 0xff];
        // In a large function the name comes by way of a register.
        while (at-- > 0)
            if (code[at].code() == LoadConstant && code[at].a() == key)
                return constants[code[at].constant()];
        return {};
    }

    /// "Key.Space": the members that the following instructions read from what is in the register.
    std::string MembersOf(unsigned place, std::size_t at) const
    {
        std::string members;
        while (++at < code.size())
        {
            const Instruction one = code[at];
            if (one.code() == LoadConstant)
                continue;
            if ((one.code() != GetField && one.code() != GetMethod) || one.b() != place)
                break;
            const std::string member = NameOf(one.c(), at);
            if (member.empty())
                break;
            members += (members.empty() ? "" : ".") + member;
            if (one.a() != place)
                break;
        }
        return members;
    }

    /// The instruction that has read a field into the register. Null for anything else that is there.
    const Instruction* ReaderOf(unsigned place, std::size_t at) const
    {
        while (at-- > 0)
            if (code[at].a() == place)
                return code[at].code() == GetField || code[at].code() == GetUpvalueField ? &code[at]
                                                                                         : nullptr;
        return nullptr;
    }

    bool IsLocal(unsigned place, std::size_t at) const
    {
        const int now = static_cast<int>(at);
        return place < std::ranges::count_if(
                           locals, [&](const Local& local) { return local.begin <= now && now < local.end; });
    }

    /// Whether the register is a variable that begins as a table of the script's own.
    bool IsOwnTable(unsigned place, std::size_t at) const
    {
        const int now = static_cast<int>(at);
        unsigned variable = 0;
        for (const Local& local : locals)
            if (local.begin <= now && now < local.end && variable++ == place)
                for (auto before = static_cast<std::size_t>(local.begin); before-- > 0;)
                    if (const Instruction one = code[before]; one.a() == place)
                        return one.code() == NewTable || one.code() == SetField || one.code() == SetItems;
        return false;
    }

    /// "position.x", when the field that is assigned is a part of x.transform.position.
    std::string PartOf(unsigned place, const std::string& field, std::size_t at) const
    {
        const auto indexOf = [this](const Instruction* one) { return std::size_t(one - code.data()); };
        const Instruction* value = IsLocal(place, at) ? nullptr : ReaderOf(place, at);
        if (!value || value->code() != GetField)
            return {};
        const Instruction* owner = ReaderOf(value->b(), indexOf(value));
        if (!owner || NameOf(owner->c(), indexOf(owner)) != "transform" ||
            (owner->code() == GetField && IsOwnTable(owner->b(), indexOf(owner))))
            return {};
        return NameOf(value->c(), indexOf(value)) + '.' + field;
    }
};

void CompiledFunction::FindUses(std::vector<GlobalUse>& uses) const
{
    bool hasTable = false; // of all globals, which may be set as its fields
    for (std::size_t i = 0; i < code.size(); ++i)
    {
        const Instruction one = code[i];
        const auto add = [&](std::string name, GlobalUse::Kind use)
        {
            if (!name.empty())
                uses.push_back({std::move(name), lines[i], use});
        };
        std::string name;
        if (one.code() == GetUpvalueField && upvalues[one.b()] == "_ENV")
        {
            name = NameOf(one.c(), i);
            add(name, GlobalUse::Read);
            if (name == "native")
                add(MembersOf(one.a(), i), GlobalUse::Native);
            else if (const Instruction text = code[i + 1];
                     name == "require" && text.code() == LoadConstant && text.a() == one.a() + 1 &&
                     (code[i + 2].code() == Call || code[i + 2].code() == ReturnCall))
                add(constants[text.constant()], GlobalUse::Module);
        }
        else if ((one.code() == SetUpvalueField && upvalues[one.a()] == "_ENV") ||
                 (one.code() == SetField && hasTable))
            add(name = NameOf(one.b(), i), GlobalUse::Set);
        if (one.code() == SetField)
            add(PartOf(one.a(), NameOf(one.b(), i), i), GlobalUse::Part);
        hasTable = hasTable || name == "_G";
    }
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
        CompiledFunction function;
        ReadText(); // the source's name
        m_rest.remove_prefix(2 * sizeof(int) + 3);
        function.code = ReadList([this] { return Read<Instruction>(); });
        function.constants = ReadList([this] { return ReadConstant(); });
        ReadList([this] { return Read<std::uint16_t>(); }); // where upvalues come from
        for (int inner = Read<int>(); inner > 0; --inner)
            ReadFunction();
        function.lines = ReadList([this] { return Read<int>(); });
        function.locals = ReadList(
            [this]
            {
                ReadText(); // its name
                return Read<CompiledFunction::Local>();
            });
        function.upvalues = ReadList([this] { return ReadText(); });
        function.FindUses(uses);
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

#include "engine/lua/Convert.h"
#include "engine/lua/Held.h"
#include "engine/lua/LuaState.h"

using namespace lua;

struct LuaValue::Hold : Counted
{
    Hold(int number, int state) : number(number), state(state) {}
    ~Hold() override
    {
        if (state == LuaState::generation())
            UnholdLater(number);
    }

    const int number;
    const int state;
};

const ScriptOps TypeInfo<LuaValue>::ops{
    [](lua_State* L, const void* value) { static_cast<const LuaValue*>(value)->Push(L); },
    [](lua_State* L, int index, void* value) { *static_cast<LuaValue*>(value) = LuaValue::At(L, index); },
    [](lua_State*, int) { return true; }};

const ScriptOps TypeInfo<LuaTable>::ops{[](lua_State* L, const void* value)
                                        { static_cast<const LuaTable*>(value)->Push(L); },
                                        [](lua_State* L, int index, void* value)
                                        {
                                            LuaTable& table = *static_cast<LuaTable*>(value) = {};
                                            if (lua_istable(L, index))
                                                static_cast<LuaValue&>(table) = LuaValue::At(L, index);
                                        },
                                        [](lua_State* L, int index) { return lua_istable(L, index); }};

namespace
{
struct Reading
{
    const Type& type;
    void* to;
};

int ReadFirst(lua_State* L)
{
    auto* reading = static_cast<Reading*>(lua_touserdata(L, 2));
    lua::Read(L, 1, reading->type, reading->to);
    return 0;
}

int IndexFirst(lua_State* L)
{
    lua_gettable(L, 1);
    return 1;
}

int SetFirst(lua_State* L)
{
    lua_settable(L, 1);
    return 0;
}

void PushKey(lua_State* L, const LuaTable::Key& key)
{
    if (auto* whole = std::get_if<std::int64_t>(&key))
        lua_pushinteger(L, *whole);
    else if (auto* number = std::get_if<double>(&key))
        lua_pushnumber(L, *number);
    else
    {
        auto text = std::get<std::string_view>(key);
        lua_pushlstring(L, text.data(), text.size());
    }
}

/// Replaces the key on top with the table's value under it. Never raises: what fails reads as nil.
void Index(lua_State* L, int table)
{
    table = lua_absindex(L, table);
    if (!lua_istable(L, table) && !HeadAt(L, table))
    {
        lua_pop(L, 1);
        return lua_pushnil(L);
    }
    if (lua_istable(L, table))
    {
        lua_pushvalue(L, -1);
        if (lua_rawget(L, table) != LUA_TNIL || !lua_getmetatable(L, table))
        {
            lua_remove(L, -2);
            return;
        }
        lua_pop(L, 2);
    }
    // An inherited or computed member may run script code.
    lua_pushcfunction(L, &IndexFirst);
    lua_insert(L, -2);
    lua_pushvalue(L, table);
    lua_insert(L, -2);
    if (lua_pcall(L, 2, 1, 0) != LUA_OK)
    {
        lua_pop(L, 1);
        lua_pushnil(L);
    }
}

/// Pushes the value at the path's end, starting from the table on top, which stays below it.
void FollowPath(lua_State* L, std::string_view path)
{
    lua_pushvalue(L, -1);
    while (true)
    {
        std::size_t dot = path.find('.');
        std::string_view name = path.substr(0, dot);
        lua_pushlstring(L, name.data(), name.size());
        Index(L, -2);
        lua_remove(L, -2);
        if (dot == std::string_view::npos)
            return;
        path.remove_prefix(dot + 1);
    }
}

/// table[key] = value, all three on top.
void Assign(lua_State* L)
{
    lua_pushcfunction(L, &SetFirst);
    lua_insert(L, -4);
    ProtectedCall(L, 3, 0);
}
} // namespace

bool lua::TryRead(lua_State* L, int index, const Type& type, void* to)
{
    if (ConversionRank(L, index, type) < 0)
        return false;
    if (type.kind < Kind::Enum) // cannot fail any more
    {
        Read(L, index, type, to);
        return true;
    }
    index = lua_absindex(L, index);
    Reading reading{type, to};
    lua_pushcfunction(L, &ReadFirst);
    lua_pushvalue(L, index);
    lua_pushlightuserdata(L, &reading);
    bool read = lua_pcall(L, 2, 0, 0) == LUA_OK;
    if (!read)
        lua_pop(L, 1);
    return read;
}

LuaValue LuaValue::At(lua_State* L, int index)
{
    LuaValue value;
    if (lua_isnoneornil(L, index))
        return value;
    index = lua_absindex(L, index);
    lua_rawgetp(L, LUA_REGISTRYINDEX, &Keys::held);
    lua_pushvalue(L, index);
    int number = luaL_ref(L, -2);
    lua_pop(L, 1);
    value.m_hold = ::New<Hold>(number, LuaState::generation());
    return value;
}

void LuaValue::Push(lua_State* L) const
{
    if (!m_hold || m_hold->state != LuaState::generation())
        return lua_pushnil(L);
    lua_rawgetp(L, LUA_REGISTRYINDEX, &Keys::held);
    lua_rawgeti(L, -1, m_hold->number);
    lua_remove(L, -2);
}

bool LuaValue::isNil() const
{
    return !m_hold || m_hold->state != LuaState::generation();
}

namespace
{
/// Asks about the value on the stack.
template <class Test>
bool Is(const LuaValue& value, Test test)
{
    if (value.isNil())
        return false;
    lua_State* L = LuaState::running();
    StackGuard guard(L);
    value.Push(L);
    return test(L);
}
} // namespace

bool LuaValue::isTable() const
{
    return Is(*this, [](lua_State* L) { return lua_istable(L, -1); });
}
bool LuaValue::isFunction() const
{
    return Is(*this, [](lua_State* L) { return lua_isfunction(L, -1); });
}
bool LuaValue::isNumber() const
{
    return Is(*this, [](lua_State* L) { return lua_type(L, -1) == LUA_TNUMBER; });
}
bool LuaValue::isInteger() const
{
    return Is(*this, [](lua_State* L) { return lua_isinteger(L, -1) != 0; });
}

bool LuaValue::ReadAs(const Type& type, void* to) const
{
    if (isNil())
        return false;
    StackGuard guard(LuaState::running());
    Push(LuaState::running());
    return TryRead(LuaState::running(), -1, type, to);
}

void LuaValue::CallWith(const Type* const* types, int count, void* const* arguments, void* result) const
{
    if (isNil())
        return;
    lua_State* L = LuaState::running();
    StackGuard guard(L, count + 8);
    Push(L);
    for (int i = 0; i < count; ++i)
        lua::Push(L, *types[i + 1], arguments[i]);
    bool wantsResult = types[0]->kind != Kind::None;
    ProtectedCall(L, count, wantsResult ? 1 : 0);
    if (wantsResult)
        TryRead(L, -1, *types[0], result);
}

LuaTable::LuaTable(const LuaValue& value)
{
    if (value.isTable())
        static_cast<LuaValue&>(*this) = value;
}

LuaTable LuaTable::New()
{
    lua_State* L = LuaState::running();
    StackGuard guard(L);
    lua_newtable(L);
    return LuaTable(LuaValue::At(L, -1));
}

bool LuaTable::GetAs(const Key& key, const Type& type, void* to) const
{
    if (isNil())
        return false;
    lua_State* L = LuaState::running();
    StackGuard guard(L);
    Push(L);
    PushKey(L, key);
    Index(L, -2);
    return TryRead(L, -1, type, to);
}

void LuaTable::SetFrom(const Key& key, const Type& type, const void* from) const
{
    if (isNil())
        return;
    lua_State* L = LuaState::running();
    StackGuard guard(L);
    Push(L);
    PushKey(L, key);
    lua::Push(L, type, from);
    Assign(L);
}

bool LuaTable::GetPathAs(std::string_view path, const Type& type, void* to) const
{
    if (isNil())
        return false;
    lua_State* L = LuaState::running();
    StackGuard guard(L);
    Push(L);
    FollowPath(L, path);
    return TryRead(L, -1, type, to);
}

void LuaTable::SetPathFrom(std::string_view path, const Type& type, const void* from) const
{
    if (isNil())
        return;
    lua_State* L = LuaState::running();
    StackGuard guard(L);
    Push(L);
    std::size_t dot;
    while ((dot = path.find('.')) != std::string_view::npos)
    {
        lua_pushlstring(L, path.data(), dot);
        Index(L, -2);
        if (!lua_istable(L, -1) && !HeadAt(L, -1))
        {
            lua_pop(L, 1);
            lua_pushvalue(L, -1);
            lua_pushlstring(L, path.data(), dot);
            lua_newtable(L);
            lua_pushvalue(L, -1);
            lua_insert(L, -4);
            Assign(L);
        }
        lua_remove(L, -2);
        path.remove_prefix(dot + 1);
    }
    lua_pushlstring(L, path.data(), path.size());
    lua::Push(L, type, from);
    Assign(L);
}

int LuaTable::length() const
{
    if (isNil())
        return 0;
    StackGuard guard(LuaState::running());
    Push(LuaState::running());
    return static_cast<int>(lua_rawlen(LuaState::running(), -1));
}

bool LuaTable::Contains(const Key& key) const
{
    if (isNil())
        return false;
    lua_State* L = LuaState::running();
    StackGuard guard(L);
    Push(L);
    PushKey(L, key);
    Index(L, -2);
    return !lua_isnil(L, -1);
}

void LuaTable::Walk(const std::function<void(lua_State*)>& visit) const
{
    if (isNil())
        return;
    lua_State* L = LuaState::running();
    StackGuard guard(L);
    // The visitor may change the table, which a walk by `next` does not survive: it goes by a list of keys.
    Push(L);
    lua_newtable(L);
    lua_Integer count = 0;
    for (lua_pushnil(L); lua_next(L, -3); lua_pop(L, 1))
    {
        lua_pushvalue(L, -2);
        lua_rawseti(L, -4, ++count);
    }
    for (lua_Integer i = 1; i <= count; ++i)
    {
        lua_rawgeti(L, -1, i);
        lua_pushvalue(L, -1);
        if (lua_rawget(L, -4) != LUA_TNIL)
            visit(L);
        lua_pop(L, 2);
    }
}

void LuaTable::ForEach(const std::function<void(const LuaValue& key, const LuaValue& value)>& visit) const
{
    Walk([&](lua_State* L) { visit(At(L, -2), At(L, -1)); });
}

void LuaTable::WalkAs(const Type& keyType, const Type& valueType,
                      const std::function<void(const void* key, const void* value)>& visit) const
{
    Walk(
        [&](lua_State* L)
        {
            ArgumentBuffer store;
            void* key = store.Make(keyType);
            void* value = store.Make(valueType);
            if (TryRead(L, -2, keyType, key) && TryRead(L, -1, valueType, value))
                visit(key, value);
        });
}

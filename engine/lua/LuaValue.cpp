#include "engine/lua/Convert.h"
#include "engine/lua/Held.h"
#include "engine/lua/Protected.h"

using namespace lua;

struct LuaValue::Hold : Counted
{
    Hold(int number, int state, int kind, bool isInteger)
        : number(number)
        , state(state)
        , kind(kind)
        , isInteger(isInteger)
    {
    }
    ~Hold() override
    {
        if (state == LuaState::generation())
            UnholdLater(number);
    }

    const int number;
    const int state;
    const int kind; ///< as `lua_type` tells it
    const bool isInteger;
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
int IndexFirst(lua_State* L)
{
    lua_gettable(L, 1);
    return 1;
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
} // namespace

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
    value.m_hold =
        ::New<Hold>(number, LuaState::generation(), lua_type(L, index), lua_isinteger(L, index) != 0);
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

bool LuaValue::isTable() const
{
    return !isNil() && m_hold->kind == LUA_TTABLE;
}
bool LuaValue::isFunction() const
{
    return !isNil() && m_hold->kind == LUA_TFUNCTION;
}
bool LuaValue::isNumber() const
{
    return !isNil() && m_hold->kind == LUA_TNUMBER;
}
bool LuaValue::isInteger() const
{
    return !isNil() && m_hold->isInteger;
}

/// Calls a function with the value alone on the script stack, unless it is nil.
template <class F>
static void Use(const LuaValue& value, F&& act)
{
    if (!value.isNil())
        Protected(
            [&](lua_State* L)
            {
                value.Push(L);
                act(L);
            });
}

bool LuaValue::ReadAs(const Type& type, void* to) const
{
    bool isRead = false;
    Use(*this, [&](lua_State* L) { isRead = TryRead(L, 1, type, to); });
    return isRead;
}

void LuaValue::CallWith(const Type* const* types, int count, void* const* arguments, void* result) const
{
    Use(*this,
        [&](lua_State* L)
        {
            if (CallPushed(L, types, count, arguments))
                TryRead(L, -1, *types[0], result);
        });
}

LuaTable::LuaTable(const LuaValue& value)
{
    if (value.isTable())
        static_cast<LuaValue&>(*this) = value;
}

LuaTable LuaTable::New()
{
    LuaTable table;
    Protected(
        [&](lua_State* L)
        {
            lua_newtable(L);
            table = LuaTable(LuaValue::At(L, -1));
        });
    return table;
}

bool LuaTable::GetAs(const Key& key, const Type& type, void* to) const
{
    bool isRead = false;
    Use(*this,
        [&](lua_State* L)
        {
            PushKey(L, key);
            Index(L, 1);
            isRead = TryRead(L, -1, type, to);
        });
    return isRead;
}

void LuaTable::SetFrom(const Key& key, const Type& type, const void* from) const
{
    Use(*this,
        [&](lua_State* L)
        {
            PushKey(L, key);
            lua::Push(L, type, from);
            lua_settable(L, 1);
        });
}

bool LuaTable::GetPathAs(std::string_view path, const Type& type, void* to) const
{
    bool isRead = false;
    Use(*this,
        [&](lua_State* L)
        {
            FollowPath(L, path);
            isRead = TryRead(L, -1, type, to);
        });
    return isRead;
}

void LuaTable::SetPathFrom(std::string_view path, const Type& type, const void* from) const
{
    Use(*this,
        [&](lua_State* L)
        {
            std::string_view rest = path;
            for (std::size_t dot; (dot = rest.find('.')) != std::string_view::npos;
                 rest.remove_prefix(dot + 1))
            {
                lua_pushlstring(L, rest.data(), dot);
                Index(L, -2);
                if (!lua_istable(L, -1) && !HeadAt(L, -1))
                {
                    lua_pop(L, 1);
                    lua_newtable(L);
                    lua_pushlstring(L, rest.data(), dot);
                    lua_pushvalue(L, -2);
                    lua_settable(L, -4);
                }
                lua_remove(L, -2);
            }
            lua_pushlstring(L, rest.data(), rest.size());
            lua::Push(L, type, from);
            lua_settable(L, -3);
        });
}

int LuaTable::length() const
{
    int count = 0;
    Use(*this, [&](lua_State* L) { count = static_cast<int>(lua_rawlen(L, 1)); });
    return count;
}

bool LuaTable::Contains(const Key& key) const
{
    bool isThere = false;
    Use(*this,
        [&](lua_State* L)
        {
            PushKey(L, key);
            Index(L, 1);
            isThere = !lua_isnil(L, -1);
        });
    return isThere;
}

void LuaTable::Walk(const std::function<void(lua_State*)>& visit) const
{
    Use(*this,
        [&](lua_State* L)
        {
            // The visitor may change the table, which a walk by `next` does not survive: it goes by a list of keys.
            lua_newtable(L);
            lua_Integer count = 0;
            for (lua_pushnil(L); lua_next(L, 1); lua_pop(L, 1))
            {
                lua_pushvalue(L, -2);
                lua_rawseti(L, 2, ++count);
            }
            for (lua_Integer i = 1; i <= count; ++i)
            {
                lua_rawgeti(L, 2, i);
                lua_pushvalue(L, -1);
                if (lua_rawget(L, 1) != LUA_TNIL)
                    visit(L);
                lua_settop(L, 2);
            }
        });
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

#include "engine/lua/Held.h"

#include "engine/lua/Convert.h"
#include "engine/lua/Protected.h"

namespace lua
{

namespace
{
/// What waits for the next tick. Main thread only, as all ends of objects.
struct Dropped
{
    std::vector<Handle*> handles;
    std::vector<std::pair<const Type*, void*>> values;
    std::vector<std::pair<int, int>> held; ///< number and state
};
constexpr std::size_t c_manyDropped = 10'000;

Dropped& TheDropped()
{
    // Never ended itself: statics may drop more while the program ends.
    static Dropped& dropped = *new Dropped;
    return dropped;
}

template <class T>
void Drop(std::vector<T>& list, T dropped)
{
    list.push_back(std::move(dropped));
    if (list.size() >= c_manyDropped)
        s_hasDroppedMany = true;
}
} // namespace

void ReleaseLater(Handle* handle)
{
    Drop(TheDropped().handles, handle);
}

void DestroyLater(const Type& type, void* data)
{
    Drop(TheDropped().values, {&type, data});
}

void UnholdLater(int number)
{
    Drop(TheDropped().held, {number, LuaState::generation()});
}

void Unhold(lua_State* L, int number)
{
    lua_settop(L, 0);
    lua_rawgetp(L, LUA_REGISTRYINDEX, &Keys::held);
    lua_rawgetp(L, LUA_REGISTRYINDEX, &Keys::functions);
    // The function may have been handed over anew meanwhile; then the new holder keeps its entry.
    lua_rawgeti(L, 1, number);
    lua_pushvalue(L, 3);
    lua_rawget(L, 2);
    if (lua_tointeger(L, -1) == number)
    {
        lua_pushvalue(L, 3);
        lua_pushnil(L);
        lua_rawset(L, 2);
    }
    luaL_unref(L, 1, number);
}

void ReleaseDropped()
{
    std::vector<Handle*> handles = std::exchange(TheDropped().handles, {});
    std::vector<std::pair<const Type*, void*>> values = std::exchange(TheDropped().values, {});
    s_hasDroppedMany = false;
    for (Handle* handle : handles)
        handle->Release();
    for (auto [type, data] : values)
    {
        type->Destroy(data);
        ::operator delete(data);
    }
    auto& held = TheDropped().held;
    if (!LuaState::generation())
        held.clear();
    if (held.empty())
        return;
    Protected(
        [&](lua_State* L)
        {
            while (!held.empty())
            {
                const auto [number, state] = held.back();
                held.pop_back();
                if (state == LuaState::generation())
                    Unhold(L, number);
            }
        });
}

Ref<HeldFunction> HeldFunction::At(lua_State* L, int index)
{
    if (!lua_isfunction(L, index))
        return nullptr;
    index = lua_absindex(L, index);
    static std::unordered_map<int, Weak<HeldFunction>> s_alive; // by number; main thread only
    static int s_state = 0;
    if (std::exchange(s_state, LuaState::generation()) != LuaState::generation())
        s_alive.clear();

    lua_rawgetp(L, LUA_REGISTRYINDEX, &Keys::functions);
    lua_pushvalue(L, index);
    lua_rawget(L, -2);
    int number = static_cast<int>(lua_tointeger(L, -1));
    lua_pop(L, 1);
    if (number)
        if (auto known = s_alive.find(number); known != s_alive.end())
            if (Ref<HeldFunction> function = known->second.Lock())
            {
                lua_pop(L, 1);
                return function;
            }

    lua_rawgetp(L, LUA_REGISTRYINDEX, &Keys::held);
    lua_pushvalue(L, index);
    number = luaL_ref(L, -2);
    lua_pop(L, 1);
    lua_pushvalue(L, index);
    lua_pushinteger(L, number);
    lua_rawset(L, -3);
    lua_pop(L, 1);
    auto function = Ref<HeldFunction>::Adopt((new HeldFunction(number, LuaState::generation()))->handle());
    s_alive[number] = function;
    return function;
}

HeldFunction::~HeldFunction()
{
    if (!closed())
        UnholdLater(m_number);
}

bool HeldFunction::closed() const
{
    // 0 while a state closes, when its last functions may still hand over others.
    return m_state == 0 || m_state != LuaState::generation();
}

void HeldFunction::Push(lua_State* L) const
{
    if (closed())
        return lua_pushnil(L);
    lua_rawgetp(L, LUA_REGISTRYINDEX, &Keys::held);
    lua_rawgeti(L, -1, m_number);
    lua_remove(L, -2);
}

bool CallPushed(lua_State* L, const Type* const* types, int count, void* const* arguments)
{
    luaL_checkstack(L, count + 8, nullptr);
    for (int i = 0; i < count; ++i)
        Push(L, *types[i + 1], arguments[i]);
    const bool wantsResult = types[0]->kind != Kind::None;
    lua_call(L, count, wantsResult);
    return wantsResult;
}

void HeldFunction::Call(const Type* const* types, int count, void* const* arguments, void* result)
{
    if (closed())
        return;
    Protected(
        [&](lua_State* L)
        {
            Push(L);
            const bool wantsResult = CallPushed(L, types, count, arguments);
            if (wantsResult && !lua_isnil(L, -1) && !TryRead(L, -1, *types[0], result))
                throw LuaError(std::string("A script function returned a ") + luaL_typename(L, -1) +
                               " where another kind of value is expected");
        });
}

OwnedContainer::OwnedContainer(const Type& type, const void* value)
    : m_type(type)
    , m_data(::operator new(type.size))
{
    type.Construct(m_data);
    type.Assign(m_data, value);
}

OwnedContainer::~OwnedContainer()
{
    m_type.Destroy(m_data);
    ::operator delete(m_data);
}

} // namespace lua

#include "engine/lua/Operators.h"

#include "engine/lua/Convert.h"
#include "engine/objects/Math.h"

#include <functional>

#include <lua.hpp>

namespace lua
{

namespace
{
template <class Join>
int JoinEnums(lua_State* L)
{
    const Class* kind = nullptr;
    const auto value = [&](int index)
    {
        const auto* item = At<EnumItem>(L, index, Holds::Enum);
        if (!item)
            return static_cast<std::int64_t>(luaL_checkinteger(L, index));
        kind = item->kind;
        return item->value;
    };
    const std::int64_t first = value(1), second = value(2);
    PushEnum(L, *kind, Join()(first, second));
    return 1;
}

ValueBox* VectorAt(lua_State* L, int index)
{
    auto* box = At<ValueBox>(L, index, Holds::Value);
    return box && box->type->kind == Kind::Vector ? box : nullptr;
}

template <class Operator>
int Arithmetic(lua_State* L, Operator apply)
{
    ValueBox *left = VectorAt(L, 1), *right = VectorAt(L, 2);
    if ((!left && !lua_isnumber(L, 1)) || (!right && !lua_isnumber(L, 2)) ||
        (left && right && left->type != right->type))
        return luaL_error(L, "These values have no common arithmetic");
    const Type& type = left ? *left->type : *right->type;
    float result[4];
    for (std::size_t i = 0; i < type.size / sizeof(float); ++i)
    {
        float a = left ? static_cast<float*>(left->data())[i] : static_cast<float>(lua_tonumber(L, 1));
        float b = right ? static_cast<float*>(right->data())[i] : static_cast<float>(lua_tonumber(L, 2));
        result[i] = apply(a, b);
    }
    PushCopy(L, type, result);
    return 1;
}

int Add(lua_State* L)
{
    return Arithmetic(L, [](float a, float b) { return a + b; });
}
int Subtract(lua_State* L)
{
    return Arithmetic(L, [](float a, float b) { return a - b; });
}
int Divide(lua_State* L)
{
    return Arithmetic(L, [](float a, float b) { return a / b; });
}
int Multiply(lua_State* L)
{
    ValueBox *left = VectorAt(L, 1), *right = VectorAt(L, 2);
    if (!left || left->kind != &ClassOf<Quaternion>() || !right)
        return Arithmetic(L, [](float a, float b) { return a * b; });
    Quaternion rotation = *static_cast<Quaternion*>(left->data());
    if (right->kind == &ClassOf<Quaternion>())
    {
        Quaternion both = rotation * *static_cast<Quaternion*>(right->data());
        PushCopy(L, *left->type, &both);
    }
    else if (right->kind == &ClassOf<Vector3>())
    {
        Vector3 turned = rotation * *static_cast<Vector3*>(right->data());
        PushCopy(L, *right->type, &turned);
    }
    else
        return luaL_error(L, "A rotation turns rotations and vectors of three");
    return 1;
}
int Negate(lua_State* L)
{
    float result[4];
    ValueBox* box = VectorAt(L, 1);
    if (!box)
        return luaL_error(L, "This value has no arithmetic");
    for (std::size_t i = 0; i < box->type->size / sizeof(float); ++i)
        result[i] = -static_cast<float*>(box->data())[i];
    PushCopy(L, *box->type, result);
    return 1;
}
int Equal(lua_State* L)
{
    ValueBox *left = VectorAt(L, 1), *right = VectorAt(L, 2);
    bool same = left && right && left->type == right->type;
    float difference = 0;
    for (std::size_t i = 0; same && i < left->type->size / sizeof(float); ++i)
    {
        float delta = static_cast<float*>(left->data())[i] - static_cast<float*>(right->data())[i];
        difference += delta * delta;
    }
    lua_pushboolean(L, same && difference < 1e-10f);
    return 1;
}

constexpr luaL_Reg c_arithmetic[] = {{"__add", &Add},    {"__sub", &Subtract}, {"__mul", &Multiply},
                                     {"__div", &Divide}, {"__unm", &Negate},   {"__eq", &Equal},
                                     {nullptr, nullptr}};
constexpr luaL_Reg c_bitOperators[] = {
    {"__bor", &JoinEnums<std::bit_or<>>}, {"__band", &JoinEnums<std::bit_and<>>}, {nullptr, nullptr}};
} // namespace

void SetArithmetic(lua_State* L)
{
    luaL_setfuncs(L, c_arithmetic, 0);
}

void SetBitOperators(lua_State* L)
{
    luaL_setfuncs(L, c_bitOperators, 0);
}

} // namespace lua

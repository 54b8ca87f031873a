#include "engine/lua/Classes.h"

#include "engine/lua/Convert.h"
#include "engine/lua/Held.h"
#include "engine/lua/LuaState.h"
#include "engine/objects/Event.h"
#include "engine/objects/Math.h"
#include "engine/objects/Object.h"

namespace lua
{

namespace
{
/// The operations of one name in one class. Lives as long as the program, like the class records.
struct Overloads
{
    const Class* kind;
    std::vector<const Operation*> operations;
};

/// Numbers, flags and objects need no end and lie in a few bytes each: most calls take nothing else.
bool IsSimple(const Type& type)
{
    return type.kind == Kind::None || type.kind < Kind::Text || type.kind == Kind::Pointer;
}
bool IsSimple(const Operation& operation)
{
    return operation.parameters.size() <= 8 && operation.defaults.empty() && IsSimple(*operation.result) &&
           std::all_of(operation.parameters.begin(), operation.parameters.end(),
                       [](const Parameter& parameter)
                       { return parameter.passing == Passing::In && IsSimple(*parameter.type); });
}

/// Runs what may throw, and turns the exception into a script error once the frames are gone.
template <class F>
int Guarded(lua_State* L, F&& call)
{
    try
    {
        LuaState::Running running(L);
        return call();
    }
    catch (const std::exception& error)
    {
        luaL_where(L, 1);
        lua_pushstring(L, error.what());
        lua_concat(L, 2);
    }
    return lua_error(L);
}

/// Calls an operation with the arguments from `first` on, and pushes its results.
int CallOperation(lua_State* L, const Operation& operation, void* self, Handle* owner, int first)
{
    CallStore store;
    void* pointers[24];
    int given = lua_gettop(L) - first + 1;
    int index = first;
    std::size_t count = operation.parameters.size();
    int firstDefault = operation.inputs() - static_cast<int>(operation.defaults.size());
    for (std::size_t i = 0; i < count; ++i)
    {
        const Parameter& parameter = operation.parameters[i];
        void* at = pointers[i] = store.Make(*parameter.type);
        if (parameter.passing == Passing::Out)
            continue;
        int input = index - first;
        if (input >= given && input >= firstDefault)
            Convert(operation.defaults[input - firstDefault], *parameter.type, at);
        else
            Read(L, index, *parameter.type, at, index);
        ++index;
    }

    void* result = operation.result->size ? store.Make(*operation.result, false) : nullptr;
    operation.invoke(self, pointers, result);
    int results = 0;
    if (result)
    {
        store.MarkConstructed(result);
        Push(L, *operation.result, result, owner);
        ++results;
    }
    for (std::size_t i = 0; i < count; ++i)
        if (operation.parameters[i].passing != Passing::In)
        {
            Push(L, *operation.parameters[i].type, pointers[i]);
            ++results;
        }
    return results;
}

const Operation* Choose(lua_State* L, const Overloads& overloads, int argumentsAfterSelf)
{
    const Operation* best = nullptr;
    int bestFit = std::numeric_limits<int>::max();
    for (const Operation* candidate : overloads.operations)
    {
        int first = candidate->isStatic || argumentsAfterSelf ? argumentsAfterSelf + 1 : 2;
        int given = lua_gettop(L) - first + 1;
        // Trailing nils count as left out.
        while (given > candidate->inputs() && lua_isnil(L, first + given - 1))
            --given;
        if (given > candidate->inputs() || given < candidate->required())
            continue;
        int total = 0, index = first;
        for (const Parameter& parameter : candidate->parameters)
        {
            if (parameter.passing == Passing::Out)
                continue;
            if (index - first >= given)
                break;
            int fit = Fit(L, index++, *parameter.type);
            if (fit < 0)
            {
                total = -1;
                break;
            }
            total += fit;
        }
        if (total >= 0 && total < bestFit)
        {
            best = candidate;
            bestFit = total;
        }
    }
    return best;
}

[[noreturn]] void NoFit(lua_State* L, const Overloads& overloads)
{
    std::string given;
    for (int i = 1, top = lua_gettop(L); i <= top; ++i)
    {
        const Head* head = HeadAt(L, i);
        given += i > 1 ? ", " : "";
        given += head && head->kind ? std::string(head->kind->name()) : std::string(luaL_typename(L, i));
    }
    throw std::invalid_argument("No form of " + std::string(overloads.kind->name()) + "." +
                                std::string(overloads.operations.front()->name) + " takes (" + given + ")");
}

Handle* OwnerAt(lua_State* L, int index)
{
    auto* proxy = At<ObjectProxy>(L, index, Holds::Object);
    return proxy ? proxy->handle : nullptr;
}

int CallOnly(lua_State* L)
{
    auto& overloads = *static_cast<const Overloads*>(lua_touserdata(L, lua_upvalueindex(1)));
    const Operation& operation = *overloads.operations.front();
    return Guarded(L,
                   [&]
                   {
                       if (operation.isStatic)
                           return CallOperation(L, operation, nullptr, nullptr, 1);
                       void* self = CheckSelf(L, *overloads.kind);
                       return CallOperation(L, operation, self, OwnerAt(L, 1), 2);
                   });
}

/// The shortest way for operations that are simple and have one form.
int CallSimple(lua_State* L)
{
    auto& overloads = *static_cast<const Overloads*>(lua_touserdata(L, lua_upvalueindex(1)));
    const Operation& operation = *overloads.operations.front();
    std::uint64_t values[9];
    void* pointers[8];
    int index = 1;
    void* self = operation.isStatic ? nullptr : (++index, CheckSelf(L, *overloads.kind));
    for (std::size_t i = 0; i < operation.parameters.size(); ++i, ++index)
    {
        pointers[i] = &values[i];
        const Type& type = *operation.parameters[i].type;
        if (int isNumber = 0; type.kind == Kind::Float)
        {
            auto number = static_cast<float>(lua_tonumberx(L, index, &isNumber));
            std::memcpy(&values[i], &number, sizeof number);
            if (isNumber)
                continue;
        }
        Read(L, index, type, &values[i], index);
    }
    return Guarded(L,
                   [&]
                   {
                       operation.invoke(self, pointers, &values[8]);
                       if (operation.result->kind == Kind::None)
                           return 0;
                       Push(L, *operation.result, &values[8]);
                       return 1;
                   });
}

int CallBest(lua_State* L)
{
    auto& overloads = *static_cast<const Overloads*>(lua_touserdata(L, lua_upvalueindex(1)));
    return Guarded(L,
                   [&]
                   {
                       const Operation* operation = Choose(L, overloads, 0);
                       if (!operation)
                           NoFit(L, overloads);
                       if (operation->isStatic)
                           return CallOperation(L, *operation, nullptr, nullptr, 1);
                       void* self = CheckSelf(L, *overloads.kind);
                       return CallOperation(L, *operation, self, OwnerAt(L, 1), 2);
                   });
}

/// native.X(...)
int Construct(lua_State* L)
{
    const Class* kind = ClassAt(L, 1);
    return Guarded(L,
                   [&]
                   {
                       auto constructors = kind->constructors();
                       if (!constructors.empty())
                       {
                           Overloads all{kind, {}};
                           for (const Operation& constructor : constructors)
                               all.operations.push_back(&constructor);
                           if (const Operation* chosen = Choose(L, all, 1))
                               return CallOperation(L, *chosen, nullptr, nullptr, 2);
                           if (lua_gettop(L) > 1 || kind->isAbstract())
                               NoFit(L, all);
                       }
                       if (kind->valueType())
                       {
                           const Type& type = *kind->valueType();
                           CallStore store;
                           PushCopy(L, type, store.Make(type));
                           return 1;
                       }
                       Counted* made = kind->Create();
                       if (!made)
                           throw std::invalid_argument(std::string(kind->name()) +
                                                       " cannot be made by scripts");
                       PushObject(L, made);
                       made->handle()->Release(); // from now on its proxy holds it
                       return 1;
                   });
}

void PushProperty(lua_State* L, const Property& property, void* self, Handle* owner)
{
    if (!(property.marks & Marks::Read))
        throw std::invalid_argument(std::string(property.name) + " can only be written");
    if (property.isField())
        return Push(L, *property.type, property.At(self), owner);
    CallStore store;
    void* result = store.Make(*property.type, false);
    property.get(self, result);
    store.MarkConstructed(result);
    Push(L, *property.type, result, owner);
}

void WriteProperty(lua_State* L, const Property& property, void* self, int index)
{
    if (!(property.marks & Marks::Write))
        throw std::invalid_argument(std::string(property.name) + " can only be read");
    if (property.isField())
        return Read(L, index, *property.type, property.At(self));
    CallStore store;
    void* value = store.Make(*property.written);
    Read(L, index, *property.written, value);
    property.set(self, value);
}

/// object.key; the members are the first upvalue: functions, and properties as light userdata.
int IndexObject(lua_State* L)
{
    lua_pushvalue(L, 2);
    int found = lua_rawget(L, lua_upvalueindex(1));
    if (found != LUA_TLIGHTUSERDATA)
        return 1;
    auto& property = *static_cast<const Property*>(lua_touserdata(L, -1));
    auto* kind = static_cast<const Class*>(lua_touserdata(L, lua_upvalueindex(2)));
    // A plain number needs no guard: nothing in it can throw.
    if (property.isField() && property.marks & Marks::Read && property.type->kind < Kind::Text)
    {
        Push(L, *property.type, property.At(CheckSelf(L, *kind)));
        return 1;
    }
    return Guarded(L,
                   [&]
                   {
                       PushProperty(L, property, property.isStatic ? nullptr : CheckSelf(L, *kind),
                                    OwnerAt(L, 1));
                       return 1;
                   });
}

int SetObject(lua_State* L)
{
    lua_pushvalue(L, 2);
    int found = lua_rawget(L, lua_upvalueindex(1));
    auto* kind = static_cast<const Class*>(lua_touserdata(L, lua_upvalueindex(2)));
    auto* property = static_cast<const Property*>(lua_touserdata(L, -1));
    return Guarded(L,
                   [&]
                   {
                       if (found != LUA_TLIGHTUSERDATA)
                           throw std::invalid_argument(std::string(kind->name()) + " has no member " +
                                                       luaL_tolstring(L, 2, nullptr) + " to write");
                       WriteProperty(L, *property, property->isStatic ? nullptr : CheckSelf(L, *kind), 3);
                       return 0;
                   });
}

int ObjectToText(lua_State* L)
{
    const Head* head = HeadAt(L, 1);
    std::string text(head->kind->name());
    if (head->holds == Holds::Object)
    {
        Counted* object = static_cast<const ObjectProxy*>(head)->handle->object;
        if (!object)
            text = "null";
        else if (auto* named = dynamic_cast<Object*>(object))
            text = named->name() + " (" + text + ")";
    }
    else if (head->holds == Holds::Enum)
    {
        auto* value = head->kind->FindValue(static_cast<const EnumItem*>(head)->value);
        text = value ? std::string(value->name) : std::to_string(static_cast<const EnumItem*>(head)->value);
    }
    else if (auto* box = static_cast<const ValueBox*>(head); box->type->kind == Kind::Vector)
    {
        text = "(";
        for (std::size_t i = 0; i < box->type->size / sizeof(float); ++i)
        {
            lua_pushnumber(L, static_cast<const float*>(box->data)[i]);
            text.append(i ? ", " : "").append(lua_tostring(L, -1));
        }
        text += ")";
    }
    lua_pushlstring(L, text.data(), text.size());
    return 1;
}

int CollectObject(lua_State* L)
{
    auto* head = static_cast<Head*>(lua_touserdata(L, 1));
    if (head->holds == Holds::Object)
        ReleaseLater(static_cast<ObjectProxy*>(head)->handle);
    else if (auto* box = static_cast<ValueBox*>(head); box->onHeap)
        DestroyLater(*box->type, box->data);
    return 0;
}

int IndexEnum(lua_State* L)
{
    auto* item = At<EnumItem>(L, 1, Holds::Enum);
    std::string_view key = luaL_checkstring(L, 2);
    if (key == "value")
        lua_pushinteger(L, item->value);
    else if (key == "name")
        ObjectToText(L);
    else
        lua_pushnil(L);
    return 1;
}

// Arithmetic of vectors goes component by component, but for rotations.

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
        float a = left ? static_cast<float*>(left->data)[i] : static_cast<float>(lua_tonumber(L, 1));
        float b = right ? static_cast<float*>(right->data)[i] : static_cast<float>(lua_tonumber(L, 2));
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
    Quaternion rotation = *static_cast<Quaternion*>(left->data);
    if (right->kind == &ClassOf<Quaternion>())
    {
        Quaternion both = rotation * *static_cast<Quaternion*>(right->data);
        PushCopy(L, *left->type, &both);
    }
    else if (right->kind == &ClassOf<Vector3>())
    {
        Vector3 turned = rotation * *static_cast<Vector3*>(right->data);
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
    for (std::size_t i = 0; i < box->type->size / sizeof(float); ++i)
        result[i] = -static_cast<float*>(box->data)[i];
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
        float delta = static_cast<float*>(left->data)[i] - static_cast<float*>(right->data)[i];
        difference += delta * delta;
    }
    lua_pushboolean(L, same && difference < 1e-10f);
    return 1;
}

void PushFunction(lua_State* L, const Class& kind, std::vector<const Operation*> operations)
{
    // One for each name and class, made at the class's first use.
    auto* overloads = new Overloads{&kind, std::move(operations)};
    lua_pushlightuserdata(L, overloads);
    bool isOnly = overloads->operations.size() == 1;
    lua_pushcclosure(L,
                     !isOnly                               ? &CallBest
                     : IsSimple(*overloads->operations[0]) ? &CallSimple
                                                           : &CallOnly,
                     1);
}

/// Raises the event as a script does: event:Invoke(...)
int InvokeEvent(lua_State* L)
{
    return Guarded(L,
                   [&]
                   {
                       auto* event = static_cast<EventBase*>(CheckObject(L, 1, ClassOf<EventBase>(), 1));
                       const CallbackOps& ops = event->callbackOps();
                       CallStore store;
                       void* arguments[16];
                       for (int i = 0; i < ops.count; ++i)
                       {
                           arguments[i] = store.Make(*ops.types[i + 1]);
                           Read(L, i + 2, *ops.types[i + 1], arguments[i], i + 2);
                       }
                       event->InvokeWith(arguments);
                       return 0;
                   });
}

/// Fills the table on top with what instances have: those of the bases too, the nearest class winning.
void AddMembers(lua_State* L, const Class& kind)
{
    if (kind.base())
        AddMembers(L, *kind.base());
    for (const Property& property : kind.properties())
    {
        if (!(property.marks & Marks::ReadWrite))
            continue;
        lua_pushlstring(L, property.name.data(), property.name.size());
        lua_pushlightuserdata(L, const_cast<Property*>(&property));
        lua_rawset(L, -3);
    }
    std::map<std::string_view, std::vector<const Operation*>> byName;
    for (const Operation& operation : kind.operations())
        byName[operation.name].push_back(&operation);
    for (auto& [name, operations] : byName)
    {
        lua_pushlstring(L, name.data(), name.size());
        PushFunction(L, kind, std::move(operations));
        lua_rawset(L, -3);
    }
    if (&kind == &ClassOf<EventBase>())
    {
        lua_pushcfunction(L, &InvokeEvent);
        lua_setfield(L, -2, "Invoke");
    }
}

void SetFunctions(lua_State* L, std::initializer_list<std::pair<const char*, lua_CFunction>> functions)
{
    for (auto [name, function] : functions)
    {
        lua_pushcfunction(L, function);
        lua_setfield(L, -2, name);
    }
}

/// Pushes native's value for a full name: a class, or the names inside a namespace; nil for neither.
void PushNamed(lua_State* L, const std::string& name);

/// Class.key: a static property or a nested class. Operations and enumeration members are in the table.
int IndexClass(lua_State* L)
{
    const Class* kind = ClassAt(L, 1);
    std::string_view key = luaL_checkstring(L, 2);
    return Guarded(L,
                   [&]
                   {
                       for (const Class* at = kind; at; at = at->base())
                           for (const Property& property : at->properties())
                               if (property.isStatic && property.name == key &&
                                   property.marks & Marks::ReadWrite)
                               {
                                   PushProperty(L, property, nullptr, nullptr);
                                   return 1;
                               }
                       PushNamed(L, std::string(kind->name()) + "::" + std::string(key));
                       return 1;
                   });
}

int SetClass(lua_State* L)
{
    const Class* kind = ClassAt(L, 1);
    std::string_view key = luaL_checkstring(L, 2);
    return Guarded(L,
                   [&]
                   {
                       for (const Class* at = kind; at; at = at->base())
                           for (const Property& property : at->properties())
                               if (property.isStatic && property.name == key &&
                                   property.marks & Marks::ReadWrite)
                               {
                                   WriteProperty(L, property, nullptr, 3);
                                   return 0;
                               }
                       throw std::invalid_argument(std::string(kind->name()) + " has no static member " +
                                                   std::string(key) + " to write");
                   });
}

int ClassToText(lua_State* L)
{
    std::string_view name = ClassAt(L, 1)->name();
    lua_pushlstring(L, name.data(), name.size());
    return 1;
}

int IndexNamespace(lua_State* L)
{
    std::string prefix = lua_tostring(L, lua_upvalueindex(1));
    std::string name = prefix + luaL_checkstring(L, 2);
    PushNamed(L, name);
    // Found once, it is a plain field.
    lua_pushvalue(L, 2);
    lua_pushvalue(L, -2);
    lua_rawset(L, 1);
    return 1;
}

void PushNamespace(lua_State* L, const std::string& prefix)
{
    lua_newtable(L);
    lua_newtable(L);
    lua_pushlstring(L, prefix.data(), prefix.size());
    lua_pushcclosure(L, &IndexNamespace, 1);
    lua_setfield(L, -2, "__index");
    lua_setmetatable(L, -2);
}

void PushNamed(lua_State* L, const std::string& name)
{
    if (const Class* kind = Class::Find(name))
        return PushClass(L, *kind);
    std::string prefix = name + "::";
    for (const Class* kind : Class::All())
        if (kind->name().starts_with(prefix))
            return PushNamespace(L, prefix);
    lua_pushnil(L);
}
} // namespace

void PushMetatable(lua_State* L, const Class& kind)
{
    // Beside the class's own address, which finds its table or its enumeration members.
    const void* key = reinterpret_cast<const char*>(&kind) + 1;
    if (lua_rawgetp(L, LUA_REGISTRYINDEX, key) == LUA_TTABLE)
        return;
    lua_pop(L, 1);
    lua_newtable(L);
    bool isEnum = !kind.values().empty();
    if (isEnum)
        SetFunctions(L, {{"__index", &IndexEnum}, {"__tostring", &ObjectToText}});
    else
    {
        lua_newtable(L);
        AddMembers(L, kind);
        for (auto [name, function] :
             {std::pair{"__index", &IndexObject}, std::pair{"__newindex", &SetObject}})
        {
            lua_pushvalue(L, -1);
            lua_pushlightuserdata(L, const_cast<Class*>(&kind));
            lua_pushcclosure(L, function, 2);
            lua_setfield(L, -3, name);
        }
        lua_pop(L, 1);
        SetFunctions(L, {{"__tostring", &ObjectToText}, {"__gc", &CollectObject}});
        if (kind.isValue())
            SetFunctions(L, {{"__add", &Add},
                             {"__sub", &Subtract},
                             {"__mul", &Multiply},
                             {"__div", &Divide},
                             {"__unm", &Negate},
                             {"__eq", &Equal}});
    }
    lua_pushstring(L, "native");
    lua_setfield(L, -2, "__metatable"); // scripts cannot take it apart
    lua_pushvalue(L, -1);
    lua_rawsetp(L, LUA_REGISTRYINDEX, key);
}

void PushClass(lua_State* L, const Class& kind)
{
    const void* key = reinterpret_cast<const char*>(&kind) + 2;
    if (lua_rawgetp(L, LUA_REGISTRYINDEX, key) == LUA_TTABLE)
        return;
    lua_pop(L, 1);
    lua_newtable(L);
    lua_pushvalue(L, -1);
    lua_rawsetp(L, LUA_REGISTRYINDEX, key);

    std::map<std::string_view, std::vector<const Operation*>> byName;
    std::map<std::string_view, const Class*> ownerOf;
    for (const Class* at = &kind; at; at = at->base())
        for (const Operation& operation : at->operations())
            if (ownerOf.emplace(operation.name, at).first->second == at)
                byName[operation.name].push_back(&operation);
    for (auto& [name, operations] : byName)
    {
        lua_pushlstring(L, name.data(), name.size());
        PushFunction(L, *ownerOf[name], std::move(operations));
        lua_rawset(L, -3);
    }
    for (const EnumValue& value : kind.values())
    {
        lua_pushlstring(L, value.name.data(), value.name.size());
        PushEnum(L, kind, value.value);
        lua_rawset(L, -3);
    }
    for (const auto& [name, value] : kind.constants())
    {
        lua_pushlstring(L, name.data(), name.size());
        if (auto* whole = std::get_if<std::int64_t>(&value))
            lua_pushinteger(L, *whole);
        else if (auto* number = std::get_if<double>(&value))
            lua_pushnumber(L, *number);
        else if (auto* flag = std::get_if<bool>(&value))
            lua_pushboolean(L, *flag);
        else
            lua_pushstring(L, std::get<std::string>(value).c_str());
        lua_rawset(L, -3);
    }
    lua_pushlightuserdata(L, const_cast<Class*>(&kind));
    lua_rawsetp(L, -2, &Keys::classOf);

    lua_newtable(L);
    SetFunctions(L, {{"__index", &IndexClass},
                     {"__newindex", &SetClass},
                     {"__call", &Construct},
                     {"__tostring", &ClassToText}});
    lua_setmetatable(L, -2);
}

void OpenNative(lua_State* L)
{
    PushNamespace(L, "");
    lua_getglobal(L, "package");
    lua_getfield(L, -1, "preload");
    lua_getfield(L, -1, "native.util");
    lua_call(L, 0, 1);
    lua_setfield(L, -4, "util");
    lua_pop(L, 2);
    lua_setglobal(L, "native");
}

} // namespace lua

#include "engine/lua/Classes.h"

#include "engine/lua/Convert.h"
#include "engine/lua/Guarded.h"
#include "engine/lua/Held.h"
#include "engine/lua/TypeName.h"
#include "engine/objects/Event.h"
#include "engine/objects/Math.h"
#include "engine/objects/SceneObject.h"

#include <set>

namespace lua
{

namespace
{
/// The forms of one operation, those of the nearest class first.
struct Overloads
{
    const Class* kind;
    std::span<const Operation* const> operations;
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

int FirstDefault(const Operation& operation)
{
    return operation.inputs() - static_cast<int>(operation.defaults.size());
}

/// Calls an operation with the arguments from `first` on, and pushes its results.
int CallOperation(lua_State* L, const Operation& operation, void* self, int first)
{
    ArgumentBuffer store;
    void* pointers[ArgumentBuffer::c_max];
    int given = lua_gettop(L) - first + 1;
    int index = first;
    std::size_t count = operation.parameters.size();
    int firstDefault = FirstDefault(operation);
    for (std::size_t i = 0; i < count; ++i)
    {
        const Parameter& parameter = operation.parameters[i];
        int input = index - first;
        if (parameter.passing == Passing::Out)
        {
            pointers[i] = store.Make(*parameter.type);
            continue;
        }
        if (input >= firstDefault && (input >= given || IsLeftOut(L, index, *parameter.type)))
            Convert(operation.defaults[input - firstDefault], *parameter.type,
                    pointers[i] = store.MakeParameter(*parameter.type));
        else
            pointers[i] = ReadArgument(L, index, *parameter.type, store);
        ++index;
    }

    void* result = operation.result->size ? store.Make(*operation.result, false) : nullptr;
    operation.invoke(self, pointers, result);
    luaL_checkstack(L, static_cast<int>(count) + 8, nullptr);
    int results = 0;
    if (result)
    {
        store.MarkConstructed(result);
        Push(L, *operation.result, result, self ? 1 : 0);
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
        if (!candidate->Takes(given))
            continue;
        int total = 0, index = first;
        for (const Parameter& parameter : candidate->parameters)
        {
            if (parameter.passing == Passing::Out)
                continue;
            if (index - first >= given)
                break;
            const bool isLeftOut =
                index - first >= FirstDefault(*candidate) && IsLeftOut(L, index, *parameter.type);
            int fit = isLeftOut ? c_nilRank : ConversionRank(L, index, *parameter.type);
            ++index;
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

/// `first` is the index of the first argument.
[[noreturn]] void NoFit(lua_State* L, const Overloads& overloads, int first = 1)
{
    std::string given;
    for (int i = first, top = lua_gettop(L); i <= top; ++i)
    {
        const Head* head = HeadAt(L, i);
        given += i > first ? ", " : "";
        given += head && head->kind ? std::string(head->kind->name()) : std::string(luaL_typename(L, i));
    }
    throw std::invalid_argument("No form of " + std::string(overloads.kind->name()) + "." +
                                std::string(overloads.operations.front()->name) + " takes (" + given + ")");
}

const Overloads& OverloadsOf(lua_State* L)
{
    return *static_cast<const Overloads*>(lua_touserdata(L, lua_upvalueindex(1)));
}

int CallChosen(lua_State* L, const Operation& operation, const Class& kind)
{
    if (operation.isStatic)
        return CallOperation(L, operation, nullptr, 1);
    return CallOperation(L, operation, CheckSelf(L, kind), 2);
}

int CallOnly(lua_State* L)
{
    const Overloads& overloads = OverloadsOf(L);
    return Guarded(L, [&] { return CallChosen(L, *overloads.operations.front(), *overloads.kind); });
}

/// The shortest way for operations that are simple and have one form.
int CallSimple(lua_State* L)
{
    const Overloads& overloads = OverloadsOf(L);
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
            auto number = static_cast<float>(NumberOrZero(lua_tonumberx(L, index, &isNumber)));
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
    const Overloads& overloads = OverloadsOf(L);
    return Guarded(L,
                   [&]
                   {
                       const Operation* operation = Choose(L, overloads, 0);
                       if (!operation)
                           NoFit(L, overloads);
                       return CallChosen(L, *operation, *overloads.kind);
                   });
}

/// A component that a script makes gets an object of its own, outside all scenes, so that its members find one.
/// Both go with the component's proxy.
void PushLoneComponent(lua_State* L, const Class& kind)
{
    Ref<SceneObject> owner = SceneObject::MakeTemplate(std::string(kind.name()));
    PushObject(L, owner->AddComponent(kind));
    PushObject(L, owner);
    lua_setuservalue(L, -2);
}

/// Vectors are made by the thousand, and nearly always out of as many numbers as they have. False for other calls.
bool MakeVector(lua_State* L, const Operation& constructor)
{
    if (constructor.result->kind != Kind::Vector)
        return false;
    const std::span<const Parameter> parameters = constructor.parameters;
    float numbers[4];
    void* pointers[4];
    const std::size_t count = parameters.size();
    if (count > std::size(numbers) || lua_gettop(L) != static_cast<int>(count) + 1)
        return false;
    for (std::size_t i = 0; i < count; ++i)
    {
        const int index = static_cast<int>(i) + 2;
        if (parameters[i].type->kind != Kind::Float || lua_type(L, index) != LUA_TNUMBER)
            return false;
        numbers[i] = static_cast<float>(NumberOrZero(lua_tonumber(L, index)));
        pointers[i] = &numbers[i];
    }
    Vector4 made;
    constructor.invoke(nullptr, pointers, &made);
    PushCopy(L, *constructor.result, &made);
    return true;
}

/// native.X(...)
int Construct(lua_State* L)
{
    const Class* kind = ClassAt(L, 1);
    if (kind->constructors().size() == 1 && MakeVector(L, kind->constructors().front()))
        return 1;
    return Guarded(L,
                   [&]
                   {
                       bool isComponent = kind->Is(ClassOf<Component>()) && !kind->isAbstract();
                       if (isComponent && lua_gettop(L) == 1)
                           return PushLoneComponent(L, *kind), 1;
                       if (!kind->constructors().empty())
                       {
                           std::vector<const Operation*> constructors;
                           for (const Operation& constructor : kind->constructors())
                               constructors.push_back(&constructor);
                           Overloads all{kind, constructors};
                           if (const Operation* chosen = Choose(L, all, 1))
                               return CallOperation(L, *chosen, nullptr, 2);
                           if (lua_gettop(L) > 1 || kind->isAbstract())
                               NoFit(L, all, 2);
                       }
                       if (kind->valueType())
                       {
                           const Type& type = *kind->valueType();
                           ArgumentBuffer store;
                           PushCopy(L, type, store.Make(type));
                           return 1;
                       }
                       if (isComponent)
                           return PushLoneComponent(L, *kind), 1;
                       Counted* made = kind->Create();
                       if (!made)
                           throw std::invalid_argument(std::string(kind->name()) +
                                                       " cannot be made by scripts");
                       PushObject(L, made);
                       made->handle()->Release(); // from now on its proxy holds it
                       return 1;
                   });
}

/// `self` is the value at 1, or none for a static one.
int PushProperty(lua_State* L, const Property& property, void* self)
{
    if (!(property.marks & Marks::Read))
        throw std::invalid_argument(std::string(property.name) + " can only be written");
    if (property.isField())
        return PushInPlace(L, *property.type, property.At(self), self ? 1 : 0), 1;
    ArgumentBuffer store;
    void* result = store.Make(*property.type, false);
    property.get(self, result);
    store.MarkConstructed(result);
    Push(L, *property.type, result, self ? 1 : 0);
    return 1;
}

int WriteProperty(lua_State* L, const Property& property, void* self, int index)
{
    if (!(property.marks & Marks::Write))
        throw std::invalid_argument(std::string(property.name) + " can only be read");
    if (property.isField())
    {
        PropertyContext context(property.name);
        return Write(L, index, *property.type, property.At(self)), 0;
    }
    ArgumentBuffer store;
    Vector4 vector;
    void* value = &vector;
    {
        PropertyContext context(property.name);
        if (property.written->kind == Kind::Vector && At<ValueBox>(L, index, Holds::Value))
            Read(L, index, *property.written, value);
        else
            value = ReadArgument(L, index, *property.written, store);
    }
    property.set(self, value);
    return 0;
}

/// The property under the key at 2, out of the members in the first upvalue. Pushes what it finds; none for an
/// operation or nothing.
const Property* FindMember(lua_State* L)
{
    lua_pushvalue(L, 2);
    bool isProperty = lua_rawget(L, lua_upvalueindex(1)) == LUA_TLIGHTUSERDATA;
    return isProperty ? static_cast<const Property*>(lua_touserdata(L, -1)) : nullptr;
}

const Class& KindOf(lua_State* L)
{
    return *static_cast<const Class*>(lua_touserdata(L, lua_upvalueindex(2)));
}

[[noreturn]] void NothingToWrite(lua_State* L, const Class& kind)
{
    throw std::invalid_argument(std::string(kind.name()) + " has no member " + luaL_tolstring(L, 2, nullptr) +
                                " to write");
}

/// object[position], where a list of its own, registered as "[]", stands for the whole. Pushes the list, or nil.
bool PushItems(lua_State* L)
{
    lua_pushliteral(L, "[]");
    if (lua_rawget(L, lua_upvalueindex(1)) != LUA_TLIGHTUSERDATA)
        return false;
    const auto& items = *static_cast<const Property*>(lua_touserdata(L, -1));
    return Guarded(L, [&] { return PushProperty(L, items, CheckSelf(L, KindOf(L))); }) > 0;
}

/// object.key
int IndexObject(lua_State* L)
{
    const Property* property = FindMember(L);
    if (!property && lua_type(L, 2) == LUA_TNUMBER && PushItems(L))
    {
        lua_pushvalue(L, 2);
        lua_gettable(L, -2);
    }
    if (!property)
        return 1;
    // A plain number needs no guard: nothing in it can throw.
    if (property->isField() && property->marks & Marks::Read && property->type->kind < Kind::Text)
    {
        Push(L, *property->type, property->At(property->isStatic ? nullptr : CheckSelf(L, KindOf(L))));
        return 1;
    }
    return Guarded(
        L,
        [&] { return PushProperty(L, *property, property->isStatic ? nullptr : CheckSelf(L, KindOf(L))); });
}

int SetObject(lua_State* L)
{
    const Property* property = FindMember(L);
    if (!property && lua_type(L, 2) == LUA_TNUMBER && PushItems(L))
    {
        lua_pushvalue(L, 2);
        lua_pushvalue(L, 3);
        lua_settable(L, -3);
        return 0;
    }
    return Guarded(L,
                   [&]
                   {
                       if (!property)
                           NothingToWrite(L, KindOf(L));
                       return WriteProperty(L, *property,
                                            property->isStatic ? nullptr : CheckSelf(L, KindOf(L)), 3);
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
            text = named->name();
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
            lua_pushnumber(L, static_cast<const float*>(box->data())[i]);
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
    else if (auto* box = static_cast<ValueBox*>(head); box->onHeap())
        DestroyLater(*box->type, box->data());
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

/// Members of enumerations whose values are bits go together, with numbers too.
template <class Join>
int JoinEnums(lua_State* L)
{
    const Class* kind = nullptr;
    const auto value = [&](int index)
    {
        const auto* item = static_cast<const EnumItem*>(lua_touserdata(L, index));
        if (!item)
            return static_cast<std::int64_t>(luaL_checkinteger(L, index));
        item = At<EnumItem>(L, index, Holds::Enum);
        kind = item->kind;
        return item->value;
    };
    const std::int64_t first = value(1), second = value(2);
    PushEnum(L, *kind, Join()(first, second));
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

/// Hidden by a form with the same parameters in a nearer class.
bool IsHidden(const Operation& operation, const std::vector<const Operation*>& nearer)
{
    auto same = [](const Parameter& a, const Parameter& b)
    { return a.type == b.type && a.passing == b.passing; };
    return std::any_of(nearer.begin(), nearer.end(),
                       [&](const Operation* other)
                       { return std::ranges::equal(operation.parameters, other->parameters, same); });
}

/// All forms of the operation that instances of the class have.
void PushFunction(lua_State* L, const Class& kind, std::string_view name)
{
    std::vector<const Operation*> forms;
    for (const Class* at = &kind; at; at = at->base())
    {
        std::size_t nearer = forms.size();
        for (const Operation& operation : at->operations())
            if (operation.name == name && !IsHidden(operation, {forms.begin(), forms.begin() + nearer}))
                forms.push_back(&operation);
    }
    // The list lies behind the record, in one block that goes with the function.
    auto* overloads =
        static_cast<Overloads*>(lua_newuserdata(L, sizeof(Overloads) + forms.size() * sizeof(void*)));
    auto* list = reinterpret_cast<const Operation**>(overloads + 1);
    std::copy(forms.begin(), forms.end(), list);
    *overloads = {&kind, {list, forms.size()}};
    lua_pushcclosure(L, forms.size() > 1 ? &CallBest : IsSimple(*forms[0]) ? &CallSimple : &CallOnly, 1);
}

/// Raises the event as a script does: event:Invoke(...)
int InvokeEvent(lua_State* L)
{
    return Guarded(L,
                   [&]
                   {
                       auto* event = static_cast<EventBase*>(CheckSelf(L, ClassOf<EventBase>()));
                       const CallbackOps& ops = event->callbackOps();
                       ArgumentBuffer store;
                       void* arguments[ArgumentBuffer::c_max];
                       for (int i = 0; i < ops.count; ++i)
                           arguments[i] = ReadArgument(L, i + 2, *ops.types[i + 1], store);
                       event->InvokeWith(arguments);
                       return 0;
                   });
}

/// Pushes the table of what instances have: operations as functions, properties as light userdata. The nearest
/// class wins, but an operation keeps the forms that it has in the bases.
void PushMembers(lua_State* L, const Class& kind)
{
    const void* key = reinterpret_cast<const char*>(&kind) + 3;
    if (lua_rawgetp(L, LUA_REGISTRYINDEX, key) == LUA_TTABLE)
        return;
    lua_pop(L, 1);
    lua_newtable(L);
    if (kind.base())
    {
        PushMembers(L, *kind.base());
        for (lua_pushnil(L); lua_next(L, -2);)
        {
            lua_pushvalue(L, -2);
            lua_insert(L, -2);
            lua_rawset(L, -5);
        }
        lua_pop(L, 1);
    }
    std::set<std::string_view> own;
    for (const Property& property : kind.properties())
    {
        if (!(property.marks & Marks::ReadWrite))
            continue;
        lua_pushlstring(L, property.name.data(), property.name.size());
        lua_pushlightuserdata(L, const_cast<Property*>(&property));
        lua_rawset(L, -3);
    }
    for (const Operation& operation : kind.operations())
    {
        if (!own.insert(operation.name).second)
            continue;
        lua_pushlstring(L, operation.name.data(), operation.name.size());
        PushFunction(L, kind, operation.name);
        lua_rawset(L, -3);
    }
    if (&kind == &ClassOf<EventBase>())
    {
        lua_pushcfunction(L, &InvokeEvent);
        lua_setfield(L, -2, "Invoke");
    }
    lua_pushvalue(L, -1);
    lua_rawsetp(L, LUA_REGISTRYINDEX, key);
}

/// Sets functions of the metatable on top that look for members, over the members and the class.
void SetLookUps(lua_State* L, const Class& kind, lua_CFunction index, lua_CFunction set)
{
    for (auto [name, function] : {std::pair{"__index", index}, std::pair{"__newindex", set}})
    {
        PushMembers(L, kind);
        lua_pushlightuserdata(L, const_cast<Class*>(&kind));
        lua_pushcclosure(L, function, 2);
        lua_setfield(L, -2, name);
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

/// Sets the value on top as a plain field of the table at 1, under the key at 2, so that it is found at once.
void Remember(lua_State* L)
{
    lua_pushvalue(L, 2);
    lua_pushvalue(L, -2);
    lua_rawset(L, 1);
}

/// Class.key: a static property or a nested class. Operations and enumeration members are in the table.
int IndexClass(lua_State* L)
{
    const Property* property = FindMember(L);
    const Class& kind = KindOf(L);
    return Guarded(L,
                   [&]
                   {
                       if (property && property->isStatic)
                           return PushProperty(L, *property, nullptr);
                       std::string name = luaL_checkstring(L, 2);
                       lua_pushnil(L);
                       for (const Class* at = &kind; at && lua_isnil(L, -1); at = at->base())
                       {
                           lua_pop(L, 1);
                           PushNamed(L, std::string(at->name()) + "::" + name);
                       }
                       Remember(L);
                       return 1;
                   });
}

int SetClass(lua_State* L)
{
    const Property* property = FindMember(L);
    return Guarded(L,
                   [&]
                   {
                       if (!property || !property->isStatic)
                           NothingToWrite(L, KindOf(L));
                       return WriteProperty(L, *property, nullptr, 3);
                   });
}

/// Adds what stands under the prefix to the table on top: classes, and tables of further names.
void AddNamed(lua_State* L, const std::string& prefix)
{
    for (const Class* kind : Class::All())
    {
        if (!kind->name().starts_with(prefix))
            continue;
        std::string_view name = kind->name().substr(prefix.size());
        name = name.substr(0, name.find("::"));
        lua_pushlstring(L, name.data(), name.size());
        PushNamed(L, prefix + std::string(name));
        lua_rawset(L, -3);
    }
}

/// Adds the fields that the table at 1 has itself.
void AddOwn(lua_State* L)
{
    for (lua_pushnil(L); lua_next(L, 1); lua_pop(L, 1))
        if (lua_type(L, -2) == LUA_TSTRING)
        {
            lua_pushvalue(L, -2);
            lua_pushvalue(L, -2);
            lua_rawset(L, -5);
        }
}

/// Walks the table on top.
int PushWalk(lua_State* L)
{
    lua_getglobal(L, "next");
    lua_insert(L, -2);
    return 2;
}

/// pairs(Class): all that the reference lists. A property goes with its type as text, since it has no value without
/// an object.
int PairsOfClass(lua_State* L)
{
    const Class& kind = *ClassAt(L, 1);
    return Guarded(L,
                   [&]
                   {
                       lua_newtable(L);
                       AddNamed(L, std::string(kind.name()) + "::");
                       AddOwn(L);
                       for (const Class* at = &kind; at; at = at->base())
                           for (const Property& property : at->properties())
                           {
                               if (!(property.marks & Marks::ReadWrite))
                                   continue;
                               std::string type =
                                   TypeName(property.type ? *property.type : *property.written);
                               lua_pushlstring(L, property.name.data(), property.name.size());
                               lua_pushlstring(L, type.data(), type.size());
                               lua_rawset(L, -3);
                           }
                       return PushWalk(L);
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
    Remember(L);
    return 1;
}

int PairsOfNamespace(lua_State* L)
{
    std::string prefix = lua_tostring(L, lua_upvalueindex(1));
    lua_newtable(L);
    AddNamed(L, prefix);
    AddOwn(L);
    return PushWalk(L);
}

void PushNamespace(lua_State* L, const std::string& prefix)
{
    lua_newtable(L);
    lua_newtable(L);
    for (auto [name, function] :
         {std::pair{"__index", &IndexNamespace}, std::pair{"__pairs", &PairsOfNamespace}})
    {
        lua_pushlstring(L, prefix.data(), prefix.size());
        lua_pushcclosure(L, function, 1);
        lua_setfield(L, -2, name);
    }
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

/// The metatable itself has its place in the registry, under 1.
static void FindMetatable(lua_State* L, const Class& kind)
{
    // Beside the class's own address, which finds its table or its enumeration members.
    const void* key = reinterpret_cast<const char*>(&kind) + 1;
    if (lua_rawgetp(L, LUA_REGISTRYINDEX, key) == LUA_TTABLE)
        return;
    lua_pop(L, 1);
    lua_newtable(L);
    bool isEnum = !kind.values().empty();
    if (isEnum)
        SetFunctions(L, {{"__index", &IndexEnum},
                         {"__tostring", &ObjectToText},
                         {"__bor", &JoinEnums<std::bit_or<>>},
                         {"__band", &JoinEnums<std::bit_and<>>}});
    else
    {
        SetLookUps(L, kind, &IndexObject, &SetObject);
        SetFunctions(L, {{"__tostring", &ObjectToText}});
        // Vectors come by the thousand, and each with a finalizer costs the collector a second round.
        if (const Type* value = kind.valueType(); !value || value->destroy)
            SetFunctions(L, {{"__gc", &CollectObject}});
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
    lua_pushvalue(L, -1);
    lua_pushinteger(L, luaL_ref(L, LUA_REGISTRYINDEX));
    lua_rawseti(L, -2, 1);
}

void PushMetatable(lua_State* L, const Class& kind)
{
    /// The places of those that were asked for last: the registry finds a number much faster than an address.
    struct Known
    {
        const Class* kind;
        int state; ///< which of the states opened one after another
        int place;
    };
    static Known s_known[256];
    Known& known = s_known[reinterpret_cast<std::uintptr_t>(&kind) / sizeof(Class) % std::size(s_known)];
    const int state = LuaState::generation();
    if (known.kind == &kind && known.state == state)
    {
        lua_rawgeti(L, LUA_REGISTRYINDEX, known.place);
        return;
    }
    FindMetatable(L, kind);
    if (!state) // it is closing
        return;
    lua_rawgeti(L, -1, 1);
    known = {&kind, state, static_cast<int>(lua_tointeger(L, -1))};
    lua_pop(L, 1);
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

    PushMembers(L, kind);
    for (lua_pushnil(L); lua_next(L, -2); lua_pop(L, 1))
        if (lua_isfunction(L, -1))
        {
            lua_pushvalue(L, -2);
            lua_pushvalue(L, -2);
            lua_rawset(L, -6);
        }
    lua_pop(L, 1);
    for (const EnumValue& value : kind.values())
    {
        lua_pushlstring(L, value.name.data(), value.name.size());
        PushEnum(L, kind, value.value);
        lua_rawset(L, -3);
    }
    for (const Class* at = &kind; at; at = at->base())
        for (const auto& [name, value] : at->constants())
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
    SetLookUps(L, kind, &IndexClass, &SetClass);
    SetFunctions(L, {{"__call", &Construct}, {"__tostring", &ClassToText}, {"__pairs", &PairsOfClass}});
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

/*
 * Builds the tables and metatables through which scripts see the registered classes, and answers
 * their lookups. A namespace is a table whose __index resolves the full name by PushNamed and
 * keeps the result as a plain field, so a class table comes into being when a script first asks
 * for it. PushMembers collects once per class what instances offer; the class functions of a
 * metatable carry that table and the class as upvalues 1 and 2, which FindMember and
 * ClassOfMetatable read. The results are cached in the registry under addresses inside the Class,
 * so a Class must not move while a state is open.
 */
#include "engine/lua/Classes.h"

#include "engine/lua/Calls.h"
#include "engine/lua/Convert.h"
#include "engine/lua/Guarded.h"
#include "engine/lua/Held.h"
#include "engine/lua/Operators.h"
#include "engine/lua/TypeName.h"
#include "engine/objects/Event.h"
#include "engine/objects/Math.h"
#include "engine/objects/Object.h"
#include "engine/objects/ScriptLine.h"

#include <set>

namespace lua
{

namespace
{
/// `self` is the value at 1, or none for a static one.
int PushProperty(lua_State* L, const Property& property, void* self)
{
    if (!(property.marks & Marks::Read))
        throw std::invalid_argument(std::string(property.name) + " can only be written");
    // A container comes back as a view of the field itself, with the value at 1 as its owner to
    // keep that memory alive; other kinds are copied. A static field has no owner, hence 0.
    if (property.isField())
        return PushInPlace(L, *property.type, property.At(self), self ? 1 : 0), 1;
    // The getter builds its result in the store's memory. It is marked as constructed once the
    // getter has returned, so that one that throws leaves nothing marked for destruction.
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
        // The name counts for the reading alone: the context ends before the setter runs, so
        // messages of the setter do not get it.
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
    // A raw lookup: light userdata marks a property, a function an operation. What was found stays
    // on the stack, so a caller that gets null can return the top as its result.
    bool isProperty = lua_rawget(L, lua_upvalueindex(1)) == LUA_TLIGHTUSERDATA;
    return isProperty ? static_cast<const Property*>(lua_touserdata(L, -1)) : nullptr;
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
    return Guarded(L, [&] { return PushProperty(L, items, CheckSelf(L, ClassOfMetatable(L))); }) > 0;
}

/// object.key
int IndexObject(lua_State* L)
{
    const Property* property = FindMember(L);
    // A number is tried against the members first, then against the list. The lookup there honours
    // metamethods, since the list is pushed as a view and not as a table.
    if (!property && lua_type(L, 2) == LUA_TNUMBER && PushItems(L))
    {
        lua_pushvalue(L, 2);
        lua_gettable(L, -2);
    }
    // Three cases meet here: an operation's function, an element of the list, or nil. The wanted
    // value is on top in all three.
    if (!property)
        return 1;
    // A plain number needs no guard: nothing in it can throw.
    if (property->isField() && property->marks & Marks::Read && property->type->kind < Kind::Text)
    {
        // The test above relies on the order of Kind: a kind whose push can throw must not be
        // placed before Text.
        Push(L, *property->type,
             property->At(property->isStatic ? nullptr : CheckSelf(L, ClassOfMetatable(L))));
        return 1;
    }
    return Guarded(L,
                   [&] {
                       return PushProperty(L, *property,
                                           property->isStatic ? nullptr : CheckSelf(L, ClassOfMetatable(L)));
                   });
}

// Operations cannot be replaced by a script: FindMember gives null for them as for unknown names,
// and NothingToWrite refuses both.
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
                           NothingToWrite(L, ClassOfMetatable(L));
                       return WriteProperty(
                           L, *property, property->isStatic ? nullptr : CheckSelf(L, ClassOfMetatable(L)), 3);
                   });
}

int ObjectToText(lua_State* L)
{
    const Head* head = HeadAt(L, 1);
    if (!head)
        return lua_pushliteral(L, "collected"), 1;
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
        // A number without a member, such as a combination of flags, shows as the number.
        auto* value = head->kind->FindValue(static_cast<const EnumItem*>(head)->value);
        text = value ? std::string(value->name) : std::to_string(static_cast<const EnumItem*>(head)->value);
    }
    else if (auto* box = static_cast<const ValueBox*>(head); box->type->kind == Kind::Vector)
    {
        text = "(";
        // A vector is taken as floats in a row: 12 bytes make three components, shown as (1.0,
        // 2.0, 3.0).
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

// Runs as __gc. The mark changes first, so that another finalizer that still reaches this userdata
// is told that the collector has ended it, instead of using what is about to be released.
int CollectObject(lua_State* L)
{
    auto* head = static_cast<Head*>(lua_touserdata(L, 1));
    MarkCollected(L);
    // A proxy gives back the reference that PushObject retained. Of the values, those on the heap
    // need an end; the rest lie inside the userdata, which Lua frees.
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

/// Pushes the table of what instances have: operations as functions, properties as light userdata. The nearest
/// class wins, but an operation keeps the forms that it has in the bases.
void PushMembers(lua_State* L, const Class& kind)
{
    // Four registry entries belong to a class, told apart by address: +0 for its enumeration
    // members, +1 for its metatable, +2 for its class table and +3 for these members.
    const void* key = reinterpret_cast<const char*>(&kind) + 3;
    if (lua_rawgetp(L, LUA_REGISTRYINDEX, key) == LUA_TTABLE)
        return;
    lua_pop(L, 1);
    lua_newtable(L);
    if (kind.base())
    {
        // The base's finished table is copied, not linked, so that one raw lookup finds inherited
        // members too.
        PushMembers(L, *kind.base());
        for (lua_pushnil(L); lua_next(L, -2);)
        {
            // The two steps turn table, base, key, value into table, base, key, key, value. rawset
            // takes the last pair and leaves the key for lua_next.
            lua_pushvalue(L, -2);
            lua_insert(L, -2);
            lua_rawset(L, -5);
        }
        lua_pop(L, 1);
    }
    // Several forms of an operation share a name; PushFunction takes them together, so the name is
    // handled once.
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
    // Classes derived from this one get Invoke by the copying above.
    if (&kind == &ClassOf<EventBase>())
    {
        lua_pushcfunction(L, &InvokeEvent);
        lua_setfield(L, -2, "Invoke");
    }
    lua_pushvalue(L, -1);
    lua_rawsetp(L, LUA_REGISTRYINDEX, key);
}

/// Sets functions of the metatable on top, over the members and the class.
void SetClassFunctions(lua_State* L, const Class& kind,
                       std::initializer_list<std::pair<const char*, lua_CFunction>> functions)
{
    for (auto [name, function] : functions)
    {
        // Upvalue 1 is for FindMember, upvalue 2 for ClassOfMetatable, so the order of the two
        // pushes is fixed.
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
    // Raw, since __newindex of a class table would refuse a plain field. The value stays on top as
    // the caller's result. A nil leaves no field, so the next lookup of that key is made anew.
    lua_pushvalue(L, 2);
    lua_pushvalue(L, -2);
    lua_rawset(L, 1);
}

/// Class.key: a static property or a nested class. Operations and enumeration members are in the table.
int IndexClass(lua_State* L)
{
    const Property* property = FindMember(L);
    const Class& kind = ClassOfMetatable(L);
    return Guarded(L,
                   [&]
                   {
                       // Read anew each time and not remembered, as the value may change.
                       if (property && property->isStatic)
                           return PushProperty(L, *property, nullptr);
                       std::string name = luaL_checkstring(L, 2);
                       lua_pushnil(L);
                       // Nested names are inherited: for the key Mode in A::B with the base C,
                       // first A::B::Mode is tried, then C::Mode. The nil pushed before is what
                       // the first round pops.
                       for (const Class* at = &kind; at && lua_isnil(L, -1); at = at->base())
                       {
                           lua_pop(L, 1);
                           PushNamed(L, std::string(at->name()) + "::" + name);
                       }
                       // Nothing ever equals it, which scripts would not notice.
                       if (lua_isnil(L, -1) && !kind.values().empty())
                           ScriptLine::Warn(Dotted(kind.name()) + " has no member \"" + name + '"');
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
                       // A property of instances is refused like an unknown name, as there is no
                       // object to write to.
                       if (!property || !property->isStatic)
                           NothingToWrite(L, ClassOfMetatable(L));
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
        // Just the next part of the name counts: under the prefix A:: the class A::B::C gives B.
        // Several classes may give the same part; the later entry then replaces the earlier.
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
    // Runs after AddNamed, so that a table remembered here wins over the fresh one made for the
    // same namespace.
    for (lua_pushnil(L); lua_next(L, 1); lua_pop(L, 1))
        if (lua_type(L, -2) == LUA_TSTRING)
        {
            lua_pushvalue(L, -2);
            lua_pushvalue(L, -2);
            lua_rawset(L, -5);
        }
}

int Next(lua_State* L)
{
    luaL_checktype(L, 1, LUA_TTABLE);
    lua_settop(L, 2);
    return lua_next(L, 1) ? 2 : 0;
}

/// Walks the table on top.
int PushWalk(lua_State* L)
{
    // Returns the iterator and the table; Lua fills the missing third value, the first key, with
    // nil.
    lua_pushcfunction(L, &Next);
    lua_insert(L, -2);
    return 2;
}

/// pairs(Class): all that the reference lists. A property goes with its type as text, since it has no value without
/// an object.
int PairsOfClass(lua_State* L)
{
    const Class& kind = ClassOfMetatable(L);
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
                               // Where there is no type to read, the one for writing stands in.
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
    std::string_view name = ClassOfMetatable(L).name();
    lua_pushlstring(L, name.data(), name.size());
    return 1;
}

int IndexNamespace(lua_State* L)
{
    // The prefix ends in "::", or is empty for native itself, so the key can simply be appended.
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
    // First the namespace, then its metatable. The namespace starts empty; Remember fills it name
    // by name.
    lua_newtable(L);
    lua_newtable(L);
    for (auto [name, function] :
         {std::pair{"__index", &IndexNamespace}, std::pair{"__pairs", &PairsOfNamespace}})
    {
        lua_pushlstring(L, prefix.data(), prefix.size());
        lua_pushcclosure(L, function, 1);
        lua_setfield(L, -2, name);
    }
    CloseMetatable(L);
    lua_setmetatable(L, -2);
}

void PushNamed(lua_State* L, const std::string& name)
{
    // A class comes before a namespace of the same name; what is nested in it is then found by
    // IndexClass.
    if (const Class* kind = Class::Find(name))
        return PushClass(L, *kind);
    // With the separator, so that Foo is not taken for a namespace because of a class FooBar.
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
    {
        SetFunctions(L, {{"__index", &IndexEnum}, {"__tostring", &ObjectToText}});
        SetBitOperators(L);
    }
    else
    {
        SetClassFunctions(L, kind, {{"__index", &IndexObject}, {"__newindex", &SetObject}});
        SetFunctions(L, {{"__tostring", &ObjectToText}});
        // Vectors come by the thousand, and each with a finalizer costs the collector a second round.
        if (const Type* value = kind.valueType(); !value || value->destroy)
            SetFunctions(L, {{"__gc", &CollectObject}});
        if (kind.isValue())
            SetArithmetic(L);
    }
    CloseMetatable(L);
    lua_pushvalue(L, -1);
    lua_rawsetp(L, LUA_REGISTRYINDEX, key);
    // luaL_ref gives a number under which the registry holds the metatable as well. It is kept in
    // the metatable at 1, where PushMetatable reads it.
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
    // The address picks the slot. Classes that fall into the same one push each other out, which
    // costs time but gives no wrong result, since the entry names its class.
    Known& known = s_known[reinterpret_cast<std::uintptr_t>(&kind) / sizeof(Class) % std::size(s_known)];
    const int state = LuaState::generation();
    // A place is valid in the state that gave it out, so a new state must not use one from before.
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
    // Functions alone are copied. Properties must stay out of the table, or __index and __newindex
    // would not be called for static ones.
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
    // Notes which class the table stands for. ClassAt looks here, which is how a class is told
    // from an ordinary table.
    lua_rawgetp(L, LUA_REGISTRYINDEX, &Keys::classes);
    lua_pushvalue(L, -2);
    lua_pushlightuserdata(L, const_cast<Class*>(&kind));
    lua_rawset(L, -3);
    lua_pop(L, 1);

    lua_newtable(L);
    SetClassFunctions(L, kind,
                      {{"__index", &IndexClass},
                       {"__newindex", &SetClass},
                       {"__call", &Construct},
                       {"__tostring", &ClassToText},
                       {"__pairs", &PairsOfClass}});
    CloseMetatable(L);
    lua_setmetatable(L, -2);
    lua_pushvalue(L, -1);
    lua_rawsetp(L, LUA_REGISTRYINDEX, key);
}

void CloseMetatable(lua_State* L)
{
    // With this field getmetatable gives the text instead of the table, and setmetatable raises an
    // error.
    lua_pushliteral(L, "native");
    lua_setfield(L, -2, "__metatable");
}

void OpenNative(lua_State* L)
{
    PushNamespace(L, "");
    lua_getglobal(L, "package");
    lua_getfield(L, -1, "preload");
    // The loader must be in package.preload by now. Its result becomes a plain field of native, so
    // IndexNamespace is not asked for it.
    lua_getfield(L, -1, "native.util");
    lua_call(L, 0, 1);
    lua_setfield(L, -4, "util");
    lua_pop(L, 2);
    lua_setglobal(L, "native");
}

} // namespace lua

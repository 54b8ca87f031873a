/*
 * Converts values between the Lua stack and native memory as a Type describes them. Push and Read
 * switch on the kind and come back to themselves for nested values; ReadArgument and Write wrap
 * Read for call arguments and for properties, and ConversionRank tells how well a value fits
 * without converting it. Userdata made here begins with a Head, whose mark and Holds tell the
 * readers what follows. A value that does not fit leaves through Mismatch and Refuse as a Lua
 * error, worded by the argument number or by the property name that PropertyContext sets while a
 * property is being written.
 */
#include "engine/lua/Convert.h"

#include "engine/lua/Classes.h"
#include "engine/lua/Held.h"
#include "engine/lua/LuaState.h"
#include "engine/objects/Event.h"
#include "engine/objects/Math.h"
#include "engine/objects/Object.h"
#include "engine/objects/Routine.h"
#include "engine/objects/ScriptLine.h"
#include "engine/objects/Walk.h"

namespace lua
{

// What counts is the address, not the content: the marks identify userdata made here, and the keys
// name entries of the registry.
const char c_mark = 0;
const char c_collectedMark = 0;
const char Keys::proxies = 0;
const char Keys::classes = 0;
const char Keys::functions = 0;
const char Keys::held = 0;

namespace
{
std::string_view s_written; ///< the property that is being written, for messages

constexpr int c_self = -1; ///< the argument before the colon

/// What to do when the dot and the colon were mixed up.
const char* Advice(lua_State* L, int argument)
{
    lua_Debug call{};
    // Level 0 is the native function being called. The colon matters for its first value alone, as
    // that is the one it fills.
    if ((argument != c_self && argument != 1) || !lua_getstack(L, 0, &call) || !lua_getinfo(L, "n", &call))
        return "";
    const bool hasColon = std::string_view(call.namewhat) == "method";
    if (argument == c_self)
        return hasColon ? "" : "; call it with a colon";
    // Class:Create(x) hands over the class itself as the first argument and moves x to the second,
    // hence the test for a class at 1.
    return hasColon && ClassAt(L, 1) ? "; call it with a dot" : "";
}

[[noreturn]] void Refuse(lua_State* L, int argument, const char* message)
{
    if (!s_written.empty())
        luaL_error(L, "%s: %s", std::string(s_written).c_str(), message);
    // c_self is reported as argument 1. With 0 there is no argument to name, and the message goes
    // out as it is.
    if (argument)
        luaL_argerror(L, std::abs(argument), message);
    luaL_error(L, "%s", message);
    std::abort(); // not reached: the call above leaves with an error
}

[[noreturn]] void Mismatch(lua_State* L, int index, int argument, std::string_view expected)
{
    const char *got = luaL_typename(L, index), *advice = Advice(L, argument);
    // Userdata that was ended is looked for by its own mark, as the usual one no longer finds it.
    // Views and callbacks have no class and keep Lua's type name.
    if (HeadAt(L, index, c_collectedMark))
    {
        got = "what the garbage collector has ended";
        advice = "";
    }
    else if (const Head* head = HeadAt(L, index); head && head->kind)
        got = lua_pushlstring(L, head->kind->name().data(), head->kind->name().size());
    Refuse(L, argument,
           lua_pushfstring(L, "%s expected, got %s%s", std::string(expected).c_str(), got, advice));
}

/// The fraction is cut off. Types with fewer bits keep the low ones, as colours and name hashes need it.
lua_Integer ReadInteger(lua_State* L, int index, int argument)
{
    int isNumber = 0;
    // Takes integers, whole floats such as 3.0, and texts that spell them. A number such as 2.7
    // fails here and goes on to the next step.
    if (lua_Integer whole = lua_tointegerx(L, index, &isNumber); isNumber)
        return whole;
    if (lua_Number number = lua_tonumberx(L, index, &isNumber); isNumber)
        return ToInteger(number);
    if (auto* item = At<EnumItem>(L, index, Holds::Enum))
        return item->value;
    Mismatch(L, index, argument, "number");
}

lua_Number ReadNumber(lua_State* L, int index, int argument)
{
    int isNumber = 0;
    lua_Number number = lua_tonumberx(L, index, &isNumber);
    if (!isNumber)
        Mismatch(L, index, argument, "number");
    return NumberOrZero(number);
}

std::string_view ReadText(lua_State* L, int index, int argument)
{
    if (!lua_isstring(L, index)) // numbers count as text
        Mismatch(L, index, argument, "string");
    // A whole number has no decimal point as text, whichever kind of number it is.
    lua_Integer whole = 0;
    // The float 3.0 would read as "3.0", so it is exchanged for the integer 3. The comparison
    // leaves 2.5 alone, which the conversion cuts to 2; numbers beyond the range of an integer
    // stay floats too.
    if (lua_type(L, index) == LUA_TNUMBER && !lua_isinteger(L, index) &&
        lua_numbertointeger(lua_tonumber(L, index), &whole) &&
        static_cast<lua_Number>(whole) == lua_tonumber(L, index))
    {
        // Made absolute first, since the push below shifts what a negative index means.
        index = lua_absindex(L, index);
        lua_pushinteger(L, whole);
        lua_replace(L, index);
    }
    std::size_t length = 0;
    // A number in the slot becomes a string there. The view points into Lua's string and holds as
    // long as that stays on the stack.
    const char* text = lua_tolstring(L, index, &length);
    return {text, length};
}

/// Makes room for one more table inside those that are being read.
void GoDeeper(lua_State* L)
{
    constexpr int c_maxRead = 500; ///< values on the stack, a few for each table
    // Reads nest as the tables do, so a table that contains itself would go on until the native
    // stack ran out. Counting the values on Lua's stack ends this early.
    if (lua_gettop(L) > c_maxRead)
        luaL_error(L, "The table is nested too deep, or contains itself");
    luaL_checkstack(L, 8, nullptr);
}

/// Every text and number counts as true.
void WarnOfTruth(lua_State* L, int index)
{
    const std::string text = luaL_tolstring(L, index, nullptr);
    lua_pop(L, 1);
    if (text == "0" || text == "0.0" || text == "false")
        ScriptLine::Warn(text + " counts as true");
}

/// Fills a new value's fields from a table that has them by name. Others in it are not for the value, unless there is
/// nothing else.
void ReadFields(lua_State* L, int index, const Class& kind, void* to, int argument)
{
    GoDeeper(L);
    index = lua_absindex(L, index);
    bool hasAny = false;
    // Goes by the fields, not by the keys of the table: a field that the table does not have keeps
    // the value it has in `to`.
    for (const Class* at = &kind; at; at = at->base())
        for (const Property& property : at->properties())
        {
            if (!property.isField() || property.isStatic)
                continue;
            lua_pushlstring(L, property.name.data(), property.name.size());
            if (lua_gettable(L, index) != LUA_TNIL)
            {
                Read(L, -1, *property.type, property.At(to), argument);
                hasAny = true;
            }
            lua_pop(L, 1);
        }
    if (hasAny)
        return;
    // An empty table leaves the value as it was made. One with keys, none of them a field, is
    // refused: if x is a field, {x = 1, foo = 2} passes, but {foo = 2} does not.
    lua_pushnil(L);
    if (lua_next(L, index))
        Refuse(L, argument,
               lua_pushfstring(L, "%s has no field %s", std::string(kind.name()).c_str(),
                               luaL_tolstring(L, -2, nullptr)));
}

/// Whether there is a table in the place of a new record.
bool StandsForRecord(lua_State* L, int index, const Class& kind)
{
    // Class tables are tables too, and must not be read as a set of fields.
    return lua_istable(L, index) && !ClassAt(L, index) && kind.isRecord();
}

void ReadList(lua_State* L, int index, const Type& type, void* to, int argument)
{
    GoDeeper(L);
    index = lua_absindex(L, index);
    std::size_t count = lua_rawlen(L, index);
    if (type.list->erase)
        while (std::size_t size = type.list->size(to))
            type.list->erase(to, size - 1);
    for (std::size_t i = 0; i < count; ++i)
    {
        // A list that can grow gets a place per element. One of fixed size keeps its places: with
        // four, a table of six fills them and drops the last two, and a table of three leaves the
        // fourth as it was.
        if (type.list->insert)
            type.list->insert(to, i);
        else if (i >= type.list->size(to))
            break;
        lua_rawgeti(L, index, static_cast<lua_Integer>(i) + 1);
        Read(L, -1, *type.element, type.list->at(to, i), argument);
        lua_pop(L, 1);
    }
}

void ReadMap(lua_State* L, int index, const Type& type, void* to, int argument)
{
    GoDeeper(L);
    index = lua_absindex(L, index);
    for (lua_pushnil(L); lua_next(L, index); lua_pop(L, 1))
    {
        // The key needs storage of its own for each pair. Nothing is cleared before, so entries
        // that `to` already has stay; Write and ReadShared therefore hand in a new map.
        ArgumentBuffer store;
        void* key = store.Make(*type.key);
        lua_pushvalue(L, -2); // reading a key as text must not change the one that the walk stands on
        Read(L, -1, *type.key, key, argument);
        lua_pop(L, 1);
        Read(L, -1, *type.element, type.map->obtain(to, key), argument);
    }
}

int Distance(const Class* from, const Class& to)
{
    int steps = 0;
    // Gives 0 for the class itself and 2 for a grandchild. `to` must be among the bases, or the
    // whole chain is counted.
    for (; from && from != &to; from = from->base())
        ++steps;
    return steps;
}

void PushView(lua_State* L, const Type& type, void* at, Handle* owner)
{
    auto* view = static_cast<ViewProxy*>(lua_newuserdata(L, sizeof(ViewProxy)));
    PushViewMetatable(L); // first what needs memory: from here on nothing fails
    // The reference keeps the owner of the memory for as long as the view has it. A static field
    // has no owner, and a boxed record is kept by PushInPlace instead.
    if (owner)
        owner->Retain();
    *view = {{&c_mark, Holds::View, nullptr}, &type, owner, at, false};
    // Set last, so that no finalizer can meet a view whose fields are not filled.
    lua_setmetatable(L, -2);
}
void ReadCallback(lua_State* L, int index, const Type& type, CallbackBase& to, int argument)
{
    std::vector<Ref<ScriptFunction>> functions;
    if (auto* box = At<ValueBox>(L, index, Holds::Callback))
    {
        const auto& from = *static_cast<const CallbackBase*>(box->data());
        // With the same arguments the callback is copied whole, including listeners that are not
        // script functions.
        if (box->type->callback == type.callback)
        {
            to = from;
            return;
        }
        // Script functions that were joined on their own fit any callback.
        if (!from.ScriptFunctions(functions))
            Mismatch(L, index, argument, "a callback with other arguments");
    }
    else if (lua_isfunction(L, index))
        functions.push_back(HeldFunction::At(L, index));
    else if (!lua_isnoneornil(L, index))
        Mismatch(L, index, argument, "function");
    // Cleared after the checks, so a refused value leaves the callback as it was. For nil there
    // are no functions to add, and it ends up empty.
    to.Clear();
    for (Ref<ScriptFunction>& function : functions)
        to.Add(type.callback->listener(std::move(function)));
}

void ReadEnum(lua_State* L, int index, const Type& type, void* to, int argument)
{
    const Class& kind = type.classRecord();
    auto* item = At<EnumItem>(L, index, Holds::Enum);
    if (item && item->kind != &kind)
        Mismatch(L, index, argument, kind.name());
    if (!item && !lua_isnumber(L, index))
        Mismatch(L, index, argument, std::string(kind.name()) + " or number");
    // A member of the right enumeration needs no further check. A plain number does in a type of
    // one byte: with the members 0 to 2, 7 is refused there, while a larger type takes it.
    const lua_Integer value = item ? item->value : ReadInteger(L, index, argument);
    // The engine's own are places in its tables; those of the client may be any number, such as a mask.
    if (!item && type.size == 1 && !kind.FindValue(value))
        Refuse(L, argument,
               lua_pushfstring(L, "%s has no member %I", std::string(kind.name()).c_str(), value));
    StoreInteger(type, to, value);
}

Ref<Counted> ReadReference(lua_State* L, int index, const Type& type, int argument)
{
    const Class& kind = type.classRecord();
    // Scripts hold functions as plain Lua functions, not as proxies, so ReadObject could not find
    // them.
    if (&kind == &ClassOf<ScriptFunction>())
    {
        if (!lua_isnoneornil(L, index) && !lua_isfunction(L, index))
            Mismatch(L, index, argument, "function");
        return HeldFunction::At(L, index);
    }
    if (type.callback && lua_isfunction(L, index))
        Mismatch(L, index, argument, "an event (a function joins it with AddListener)");
    if (&kind == &ClassOf<Routine>() && (lua_isfunction(L, index) || lua_isthread(L, index)))
        Mismatch(L, index, argument, "a routine (native.util.routine makes one of a function)");
    if (StandsForRecord(L, index, kind))
    {
        auto made = Ref<Counted>::Adopt(kind.Create()->handle());
        ReadFields(L, index, kind, made.get(), argument);
        return made;
    }
    Counted* object = ReadObject(L, index, kind, argument);
    // The class alone does not settle the arguments of an event, so the callback operations are
    // compared by address as well.
    if (object && type.callback && &static_cast<EventBase*>(object)->callbackOps() != type.callback)
        Mismatch(L, index, argument, "an event with other arguments");
    return object;
}

void ReadShared(lua_State* L, int index, const Type& type, Ref<SharedContainer>& to, int argument)
{
    to = nullptr;
    if (lua_isnoneornil(L, index))
        return;
    // A view of a shared container hands on that container, so that both sides go on using the
    // same one. For an owner of another kind the cast gives null, and the content is copied into a
    // new container below.
    if (auto* view = At<ViewProxy>(L, index, Holds::View); view && view->type == type.element && view->owner)
        to = dynamic_cast<SharedContainer*>(view->owner->object);
    if (to)
        return;
    to = Ref<SharedContainer>::Adopt(type.makeShared()->handle());
    Read(L, index, *type.element, to->data(), argument);
}
} // namespace

void WarnOfNaN()
{
    ScriptLine::Warn("NaN, such as 0 / 0 gives, counts as 0");
}

void PushEnum(lua_State* L, const Class& kind, std::int64_t value)
{
    // Each member is one value, so that it equals itself and works as a key.
    if (lua_rawgetp(L, LUA_REGISTRYINDEX, &kind) != LUA_TTABLE)
    {
        lua_pop(L, 1);
        lua_newtable(L);
        lua_pushvalue(L, -1);
        lua_rawsetp(L, LUA_REGISTRYINDEX, &kind);
    }
    // Numbers without a member get a userdata too, kept in the same table, so that two equal masks
    // are one value.
    if (lua_rawgeti(L, -1, value) == LUA_TNIL)
    {
        lua_pop(L, 1);
        auto* item = static_cast<EnumItem*>(lua_newuserdata(L, sizeof(EnumItem)));
        *item = {{&c_mark, Holds::Enum, &kind}, value};
        PushMetatable(L, kind);
        lua_setmetatable(L, -2);
        lua_pushvalue(L, -1);
        lua_rawseti(L, -3, value);
    }
    lua_remove(L, -2);
}

void PushObject(lua_State* L, Counted* object)
{
    // A state that closes would not end a new proxy any more.
    if (!object || object->destroyed() || !LuaState::generation())
        return lua_pushnil(L);
    Handle* handle = object->handle();
    // The class is that of the object, not of the type it was declared with, so scripts see the
    // members of a derived class.
    const Class& kind = object->classRecord();
    lua_rawgetp(L, LUA_REGISTRYINDEX, &Keys::proxies);
    // Looked up by handle, so that an object that still has its proxy gives the same userdata,
    // which makes == and table keys work.
    if (lua_rawgetp(L, -1, handle) == LUA_TNIL)
    {
        lua_pop(L, 1);
        auto* proxy = static_cast<ObjectProxy*>(lua_newuserdata(L, sizeof(ObjectProxy)));
        PushMetatable(L, kind); // first what needs memory
        handle->Retain();
        *proxy = {{&c_mark, Holds::Object, &kind}, handle};
        lua_setmetatable(L, -2);
        if (kind.Is(ClassOf<Object>())) // for messages once it is gone
        {
            const std::string& name = static_cast<Object*>(object)->name();
            lua_pushlstring(L, name.data(), name.size());
            lua_setuservalue(L, -2);
        }
        lua_pushvalue(L, -1);
        lua_rawsetp(L, -3, handle);
    }
    else if (auto* proxy = static_cast<ObjectProxy*>(lua_touserdata(L, -1)); proxy->kind != &kind)
    {
        // Another kind of transform has taken its place.
        proxy->kind = &kind;
        PushMetatable(L, kind);
        lua_setmetatable(L, -2);
    }
    lua_remove(L, -2);
}

void PushCopy(lua_State* L, const Type& type, const void* value)
{
    if (type.isContainer())
    {
        // The copy lives in a counted container. PushView takes a reference of its own, so the
        // container stays when `made` goes at the end of the block.
        Ref<OwnedContainer> made = New<OwnedContainer>(type, value);
        return PushView(L, type, made->data(), made->handle());
    }
    // For a type that needs destroying, the box is followed by a pointer to the heap; other values
    // lie right behind the box. A plain vector of 12 bytes thus adds 12 to the userdata and needs
    // no finalizer.
    const std::size_t room = type.destroy ? sizeof(void*) : type.size;
    auto* box = static_cast<ValueBox*>(lua_newuserdata(L, sizeof(ValueBox) + room));
    const bool isCallback = type.kind == Kind::Callback;
    const Class* kind = isCallback ? nullptr : &type.classRecord();
    // The metatable comes before the allocation below: if Lua runs out of memory here, there is
    // nothing yet that would be lost.
    if (isCallback)
        PushCallbackMetatable(L);
    else
        PushMetatable(L, *kind);
    *box = {{&c_mark, isCallback ? Holds::Callback : Holds::Value, kind}, &type};
    if (box->onHeap())
        *reinterpret_cast<void**>(box + 1) = ::operator new(type.size);
    // Assign writes over an existing value, so a type with a copy function must be constructed
    // first.
    if (type.copy)
        type.Construct(box->data());
    type.Assign(box->data(), value);
    lua_setmetatable(L, -2);
}

void PushInPlace(lua_State* L, const Type& type, void* at, int owner)
{
    // Containers are shown in place, but a vector or a record is copied: writing to a part of it
    // changes the copy, and the whole has to be assigned back.
    if (!type.isContainer())
        return Push(L, type, at);
    owner = owner ? lua_absindex(L, owner) : 0;
    // There are two ways to keep the memory alive: a counted object through its handle, a boxed
    // record through the user value of the view.
    auto* object = owner ? At<ObjectProxy>(L, owner, Holds::Object) : nullptr;
    PushView(L, type, at, object ? object->handle : nullptr);
    if (!owner || object)
        return;
    lua_pushvalue(L, owner); // a copy of a record, which must live as long as the view of its part
    lua_setuservalue(L, -2);
}

void Push(lua_State* L, const Type& type, const void* value, int owner)
{
    switch (type.kind)
    {
    case Kind::None:
        return lua_pushnil(L);
    case Kind::Bool:
        return lua_pushboolean(L, *static_cast<const bool*>(value));
    case Kind::Integer:
        return lua_pushinteger(L, LoadInteger(type, value));
    case Kind::Float:
        return lua_pushnumber(L, *static_cast<const float*>(value));
    case Kind::Double:
        return lua_pushnumber(L, *static_cast<const double*>(value));
    case Kind::Text:
    {
        const auto& text = *static_cast<const std::string*>(value);
        lua_pushlstring(L, text.data(), text.size());
        return;
    }
    case Kind::TextView:
    {
        auto text = *static_cast<const std::string_view*>(value);
        lua_pushlstring(L, text.data(), text.size());
        return;
    }
    case Kind::OptionalText:
    {
        const auto& text = *static_cast<const std::optional<std::string>*>(value);
        if (text)
            lua_pushlstring(L, text->data(), text->size());
        else
            lua_pushnil(L);
        return;
    }
    case Kind::Enum:
        return PushEnum(L, type.classRecord(), LoadInteger(type, value));
    case Kind::Vector:
    case Kind::Record:
    case Kind::List:
    case Kind::Map:
        return PushCopy(L, type, value);
    case Kind::Reference:
    case Kind::Backward:
    {
        Counted* object = static_cast<const Ref<Counted>*>(value)->get();
        // A script function goes back through its own Push, not as a proxy. Null passes on to
        // PushObject, which makes it nil.
        if (auto* function = type.classRecord().Is(ClassOf<ScriptFunction>())
                                 ? static_cast<HeldFunction*>(object)
                                 : nullptr)
            return function->Push(L);
        return PushObject(L, object);
    }
    case Kind::Pointer:
        return PushObject(L, *static_cast<Counted* const*>(value));
    case Kind::Shared:
    {
        const auto& shared = *static_cast<const Ref<SharedContainer>*>(value);
        if (!shared)
            return lua_pushnil(L);
        // The view shares the container instead of copying it, so changes by scripts are seen by
        // its other holders.
        return PushView(L, *type.element, shared->data(), shared->handle());
    }
    case Kind::InPlace:
        return PushInPlace(L, *type.element, *static_cast<void* const*>(value), owner);
    case Kind::Callback:
    {
        const auto& callback = *static_cast<const CallbackBase*>(value);
        // Empty reads as nil, so that scripts can test for it. A single script function reads as a
        // function, not as a callback that holds one.
        if (callback.empty())
            return lua_pushnil(L);
        if (Ref<ScriptFunction> single = callback.single())
            return static_cast<HeldFunction*>(single.get())->Push(L);
        return PushCopy(L, type, value);
    }
    case Kind::ClassName:
        if (const Class* kind = *static_cast<const Class* const*>(value))
            return PushClass(L, *kind);
        return lua_pushnil(L);
    case Kind::Script:
        return type.script->push(L, value);
    }
}

void Read(lua_State* L, int index, const Type& type, void* to, int argument)
{
    switch (type.kind)
    {
    case Kind::None:
        return;
    case Kind::Bool:
        // Any value may stand for true, as in scripts, but neither a callback nor a class is meant to.
        if (!lua_isboolean(L, index) && (lua_isfunction(L, index) || ClassAt(L, index)))
            Mismatch(L, index, argument, "boolean");
        if (lua_isstring(L, index)) // a server's answer, for example
            WarnOfTruth(L, index);
        *static_cast<bool*>(to) = lua_toboolean(L, index);
        return;
    case Kind::Integer:
        return StoreInteger(type, to, ReadInteger(L, index, argument));
    case Kind::Float:
        *static_cast<float*>(to) = static_cast<float>(ReadNumber(L, index, argument));
        return;
    case Kind::Double:
        *static_cast<double*>(to) = ReadNumber(L, index, argument);
        return;
    case Kind::Text:
        // nil stands for an empty text here, while OptionalText keeps the two apart.
        if (lua_isnoneornil(L, index))
            static_cast<std::string*>(to)->clear();
        else
            *static_cast<std::string*>(to) = ReadText(L, index, argument);
        return;
    // The view borrows Lua's string, so the value must stay on the stack as long as the view is
    // used.
    case Kind::TextView:
        *static_cast<std::string_view*>(to) =
            lua_isnoneornil(L, index) ? std::string_view() : ReadText(L, index, argument);
        return;
    case Kind::OptionalText:
        if (lua_isnoneornil(L, index))
            static_cast<std::optional<std::string>*>(to)->reset();
        else
            *static_cast<std::optional<std::string>*>(to) = ReadText(L, index, argument);
        return;
    case Kind::Enum:
        return ReadEnum(L, index, type, to, argument);
    case Kind::Vector:
    case Kind::Record:
    {
        const Class& kind = type.classRecord();
        auto* box = At<ValueBox>(L, index, Holds::Value);
        // A box of the same class is copied whole. One of another class is refused even when its
        // fields would match, and a table is read by name.
        if (box && box->kind == &kind)
        {
            type.Assign(to, box->data());
            // The components may not have come through ReadNumber, so they pass the same filter
            // here.
            if (type.kind == Kind::Vector)
                for (std::size_t i = 0; i < type.size / sizeof(float); ++i)
                    static_cast<float*>(to)[i] = NumberOrZero(static_cast<float*>(to)[i]);
            return;
        }
        if (box || !lua_istable(L, index))
            Mismatch(L, index, argument, kind.name());
        return ReadFields(L, index, kind, to, argument);
    }
    case Kind::Reference:
        *static_cast<Ref<Counted>*>(to) = ReadReference(L, index, type, argument);
        return;
    case Kind::Backward:
        *static_cast<Weak<Counted>*>(to) = Weak<Counted>(ReadObject(L, index, type.classRecord(), argument));
        return;
    case Kind::Pointer:
        *static_cast<Counted**>(to) = ReadObject(L, index, type.classRecord(), argument);
        return;
    case Kind::List:
    case Kind::Map:
        // A view of exactly this type is copied whole. Any other view is not a table and ends in
        // the mismatch below.
        if (auto* view = At<ViewProxy>(L, index, Holds::View); view && view->type == &type)
            return type.Assign(to, Resolve(L, index, *view));
        if (lua_isnoneornil(L, index)) // as a text: none is an empty one
        {
            ArgumentBuffer store;
            return type.Assign(to, store.Make(type));
        }
        if (!lua_istable(L, index))
            Mismatch(L, index, argument, "table");
        return type.kind == Kind::List ? ReadList(L, index, type, to, argument)
                                       : ReadMap(L, index, type, to, argument);
    case Kind::Shared:
        return ReadShared(L, index, type, *static_cast<Ref<SharedContainer>*>(to), argument);
    case Kind::InPlace:
    {
        // Gives out the address of the script's own container, so that what the callee changes is
        // seen by the script. A table has no such address; ReadArgument deals with it before
        // coming here.
        auto* view = At<ViewProxy>(L, index, Holds::View);
        if (!view || view->type != type.element)
            Mismatch(L, index, argument, "a list or map of this kind");
        *static_cast<void**>(to) = Resolve(L, index, *view);
        return;
    }
    case Kind::Callback:
        return ReadCallback(L, index, type, *static_cast<CallbackBase*>(to), argument);
    case Kind::ClassName:
    {
        // Takes the class table or the full name as text. A name that is not found ends in the
        // mismatch, whereas nil gives null.
        const Class* kind = ClassAt(L, index);
        if (!kind && lua_type(L, index) == LUA_TSTRING)
            kind = Class::Find(ReadText(L, index, argument));
        if (!kind && !lua_isnoneornil(L, index))
            Mismatch(L, index, argument, "class");
        *static_cast<const Class**>(to) = kind;
        return;
    }
    case Kind::Script:
        return type.script->read(L, index, to);
    }
}

// The former name is kept and put back, so that contexts can be nested: after an inner write the
// outer name is in force again.
PropertyContext::PropertyContext(std::string_view property) : m_before(std::exchange(s_written, property)) {}

PropertyContext::~PropertyContext()
{
    s_written = m_before;
}

void Write(lua_State* L, int index, const Type& type, void* to)
{
    if (type.kind <= Kind::Enum) // nothing is written before the value is known to fit
        return Read(L, index, type, to);
    // Larger values are built apart and assigned when complete. If {1, 2, "x"} is written to a
    // list of numbers, the third element raises the error and the old list is still whole.
    ArgumentBuffer store;
    void* value = store.Make(type);
    Read(L, index, type, value);
    type.Assign(to, value);
}

void* ReadArgument(lua_State* L, int index, const Type& type, ArgumentBuffer& store)
{
    void* at = store.MakeParameter(type);
    // A container in place can come in three ways: a view gives its own address, a table is read
    // into the container that the store has prepared, and nil leaves that one as it is.
    if (type.kind != Kind::InPlace || At<ViewProxy>(L, index, Holds::View))
        Read(L, index, type, at, index);
    else if (!lua_isnoneornil(L, index))
        Read(L, index, *type.element, *static_cast<void**>(at), index);
    return at;
}

/// Which of several lists a table is tells its first element. An empty one may be any.
static bool FitsFirst(lua_State* L, int index, const Type& element)
{
    // A text such as "a" does not fit a list of numbers, so {"a"} is left to a list of texts.
    // Further elements are not looked at, and Read may still refuse them.
    const bool fits = lua_rawgeti(L, index, 1) == LUA_TNIL || ConversionRank(L, -1, element) >= 0;
    lua_pop(L, 1);
    return fits;
}

// Gives -1 for no fit, 0 for an exact one, and more the farther the value is from the type. The
// integer 3 ranks 0 for an integer, 32 for a float and 128 for a text; 2.5 ranks 64 for an integer
// and 0 for a float.
int ConversionRank(lua_State* L, int index, const Type& type)
{
    // Small steps: a derived class for its base, a whole number for a float.
    constexpr int c_no = -1, c_number = 32, c_none = c_nilRank, c_converted = 128;
    int found = lua_type(L, index);
    bool none = found == LUA_TNIL || found == LUA_TNONE;
    const Head* head = found == LUA_TUSERDATA ? HeadAt(L, index) : nullptr;
    bool isEnum = head && head->holds == Holds::Enum;
    switch (type.kind)
    {
    case Kind::Bool:
        return found == LUA_TBOOLEAN ? 0 : none ? c_none : c_no;
    case Kind::Integer:
        if (found == LUA_TNUMBER)
            return lua_isinteger(L, index) ? 0 : 2 * c_number;
        return isEnum || (found == LUA_TSTRING && lua_isnumber(L, index)) ? c_converted : c_no;
    case Kind::Float:
    case Kind::Double:
        if (found == LUA_TNUMBER)
            return lua_isinteger(L, index) ? c_number : 0;
        return found == LUA_TSTRING && lua_isnumber(L, index) ? c_converted : c_no;
    case Kind::Text:
    case Kind::TextView:
    case Kind::OptionalText:
        return found == LUA_TSTRING ? 0 : found == LUA_TNUMBER ? c_converted : none ? c_none : c_no;
    case Kind::Enum:
        if (isEnum)
            return head->kind == &type.classRecord() ? 0 : c_no;
        return found == LUA_TNUMBER ? c_converted : c_no;
    case Kind::Vector:
    case Kind::Record:
        if (head && head->holds == Holds::Value)
            return head->kind == &type.classRecord() ? 0 : c_no;
        return found == LUA_TTABLE && !ClassAt(L, index) ? 1 : c_no;
    case Kind::Reference:
    case Kind::Backward:
    case Kind::Pointer:
    {
        if (none)
            return c_none;
        const Class& kind = type.classRecord();
        if (&kind == &ClassOf<ScriptFunction>())
            return found == LUA_TFUNCTION ? 0 : c_no;
        // A Reference can hold the new object that is made from a table; the other two go through
        // ReadObject, which takes no tables.
        if (type.kind == Kind::Reference && StandsForRecord(L, index, kind))
            return c_converted;
        if (!head || head->holds != Holds::Object || !head->kind->Is(kind))
            return c_no;
        // A step to the base costs 1, capped at 31, so that even a distant base ranks before a
        // whole number given for a float.
        return std::min(Distance(head->kind, kind), c_number - 1);
    }
    case Kind::List:
    case Kind::Map:
        if (head && head->holds == Holds::View)
            return static_cast<const ViewProxy*>(head)->type == &type ? 0 : c_no;
        // A list is judged by its first element, a map by being a table at all.
        if (found == LUA_TTABLE && !ClassAt(L, index))
            return type.kind == Kind::Map || FitsFirst(L, index, *type.element) ? 1 : c_no;
        return none ? c_none : c_no;
    case Kind::Shared:
    case Kind::InPlace:
        return none ? c_none : ConversionRank(L, index, *type.element);
    case Kind::Callback:
        if (head && head->holds == Holds::Callback)
            return static_cast<const ValueBox*>(head)->type->callback == type.callback ? 0 : c_no;
        return found == LUA_TFUNCTION ? 0 : none ? c_none : c_no;
    case Kind::ClassName:
        return ClassAt(L, index) ? 0 : none ? c_none : c_no;
    case Kind::Script:
        return type.script->fits(L, index) ? 1 : none ? c_none : c_no;
    case Kind::None:
        break;
    }
    return c_no;
}

Counted* ReadObject(lua_State* L, int index, const Class& kind, int argument)
{
    if (lua_isnoneornil(L, index))
        return nullptr;
    auto* proxy = At<ObjectProxy>(L, index, Holds::Object);
    if (!proxy || !proxy->kind->Is(kind))
        Mismatch(L, index, argument, kind.name());
    // The handle may have lost its object. As an argument a destroyed one thus arrives as null and
    // not as an error, whereas CheckSelf refuses it.
    return proxy->handle->object;
}

void* CheckSelf(lua_State* L, const Class& kind)
{
    const Head* head = HeadAt(L, 1);
    const bool fits = head && head->kind && head->kind->Is(kind);
    // A boxed value is given by its address, so a member that changes it changes the script's own
    // value.
    if (fits && head->holds == Holds::Value)
        return static_cast<const ValueBox*>(head)->data();
    // c_self lets the message advise the colon, since a call with a dot leaves the object out.
    if (!fits || head->holds != Holds::Object)
        Mismatch(L, 1, c_self, kind.name());
    Counted* object = static_cast<const ObjectProxy*>(head)->handle->object;
    if (!object)
    {
        // This is the name that PushObject stored for classes derived from Object; for others
        // there is none, and the quotes stay empty.
        lua_getuservalue(L, 1);
        const char* name = lua_tostring(L, -1);
        luaL_error(L, "The %s \"%s\" has been destroyed", std::string(head->kind->name()).c_str(),
                   name ? name : "");
    }
    return object;
}

const Class* ClassAt(lua_State* L, int index)
{
    if (!lua_istable(L, index))
        return nullptr;
    index = lua_absindex(L, index);
    lua_rawgetp(L, LUA_REGISTRYINDEX, &Keys::classes);
    // A raw lookup with the table itself as the key. For a table that is no class it gives nil,
    // which lua_touserdata turns into null.
    lua_pushvalue(L, index);
    lua_rawget(L, -2);
    auto* kind = static_cast<const Class*>(lua_touserdata(L, -1));
    lua_pop(L, 2);
    return kind;
}

} // namespace lua

/*
 * Lets scripts work on a native list or map in place, through a userdata whose metamethods reach
 * the container itself instead of a copy. An access first resolves the view to its container: a
 * top-level view stores the address, while a view of a nested container stores its outer view and
 * its key and is looked up through them. The order of steps matters throughout, since reading or
 * comparing a script value may run a script that changes the container. The functions expect the
 * view at stack index 1. Callbacks get their metatable here too, which makes them callable.
 */
#include "engine/lua/Classes.h"
#include "engine/lua/Convert.h"
#include "engine/lua/Guarded.h"
#include "engine/lua/Held.h"

// Live views of the program's lists and maps. Lists count from 0.
namespace lua
{

namespace
{
// The addresses of these two are the registry keys of the cached metatables; their values do not
// matter.
const char c_viewMetatable = 0;
const char c_callbackMetatable = 0;

ViewProxy& CheckView(lua_State* L)
{
    auto* view = At<ViewProxy>(L, 1, Holds::View);
    if (!view)
        luaL_argerror(L, 1, "a list or map of the program expected");
    return *view;
}

/// The element at a script index; none when there is none.
void* Find(lua_State* L, const Type& type, void* container, int index)
{
    if (type.kind == Kind::List)
    {
        int isInteger = 0;
        // A string that converts to an integer counts as an index too: "2" finds element 2, while
        // 2.5 or "Count" finds nothing.
        lua_Integer at = lua_tointegerx(L, index, &isInteger);
        bool inside = isInteger && at >= 0 && static_cast<std::size_t>(at) < type.list->size(container);
        return inside ? type.list->at(container, static_cast<std::size_t>(at)) : nullptr;
    }
    // Tested before Read, so that a value which cannot become a key means a missing element and
    // not an error.
    if (ConversionRank(L, index, *type.key) < 0)
        return nullptr;
    ArgumentBuffer store;
    void* key = store.Make(*type.key);
    // Read gets a copy, so the slot at `index` stays as it was. The copy is popped after `find`,
    // when the key is no longer needed.
    lua_pushvalue(L, index);
    Read(L, -1, *type.key, key);
    void* found = type.map->find(container, key);
    lua_pop(L, 1);
    return found;
}

/// Raises an error for the index at 2. `ipairs` brings about many of them: it counts from 1, and goes on until nil.
int IsOutside(lua_State* L, std::size_t count)
{
    PushWhere(L);
    const char* index = luaL_tolstring(L, 2, nullptr);
    lua_pushfstring(L, "Index %s is outside the list, which counts from 0 and has %d", index,
                    static_cast<int>(count));
    // The index text is part of the message by now; without it, lua_concat joins the message to
    // what PushWhere left.
    lua_remove(L, -2);
    lua_concat(L, 2);
    return lua_error(L);
}

// Leaves one value on the stack: a plain element is pushed by its type, a nested container becomes
// an inner view that remembers the view at `viewIndex` and the key at `keyIndex`.
void PushElement(lua_State* L, const Type& type, void* element, int viewIndex, int keyIndex)
{
    if (!type.isContainer())
        return Push(L, type, element);
    // Where it lies may change, so it is looked up by its key at each use.
    viewIndex = lua_absindex(L, viewIndex);
    // Made absolute before the pushes below, which would shift a relative index.
    keyIndex = lua_absindex(L, keyIndex);
    PushInPlace(L, type, element, 0);
    static_cast<ViewProxy*>(lua_touserdata(L, -1))->inner = true;
    // Slot 1 holds the outer view and slot 2 the key, as Resolve expects them. The reference also
    // keeps the outer view from being collected.
    lua_createtable(L, 2, 0);
    lua_pushvalue(L, viewIndex);
    lua_rawseti(L, -2, 1);
    lua_pushvalue(L, keyIndex);
    lua_rawseti(L, -2, 2);
    lua_setuservalue(L, -2);
}

// Serves `#view` as well as the names Count and Length, for which Index calls it directly.
int Count(lua_State* L)
{
    ViewProxy& view = CheckView(L);
    void* container = Resolve(L, 1, view);
    std::size_t count =
        view.type->kind == Kind::List ? view.type->list->size(container) : view.type->map->size(container);
    lua_pushinteger(L, static_cast<lua_Integer>(count));
    return 1;
}

// Handles `view[key] = value`. Nil erases the key of a map; for a list it is read like another
// value of the element type.
int NewIndex(lua_State* L)
{
    ViewProxy& view = CheckView(L);
    const Type& type = *view.type;
    // The value first: when it does not fit, all stays as it is. Reading it may even change the container.
    ArgumentBuffer store;
    bool erases = type.kind == Kind::Map && lua_isnil(L, 3);
    void* value = erases ? nullptr : store.Make(*type.element);
    if (value)
        Read(L, 3, *type.element, value, 3);
    // Resolved after the value was read, since an address taken earlier might no longer hold.
    void* container = Resolve(L, 1, view);
    if (type.kind == Kind::Map)
    {
        void* key = store.Make(*type.key);
        Read(L, 2, *type.key, key);
        if (value)
            type.element->Assign(type.map->obtain(container, key), value);
        else
            type.map->erase(container, key);
        return 0;
    }
    // Assignment does not extend a list: with 3 elements, index 3 raises the error, and Add or
    // Insert has to append.
    void* element = Find(L, type, container, 2);
    if (!element)
        return IsOutside(L, type.list->size(container));
    type.element->Assign(element, value);
    return 0;
}

/// Inserts the script value at `value`; at the end when `at` is none.
void Insert(lua_State* L, ViewProxy& view, std::optional<lua_Integer> at, int value)
{
    const ListOps& list = *view.type->list;
    if (!list.insert)
        luaL_error(L, "This list has a fixed length");
    ArgumentBuffer store; // first, as above
    void* element = store.Make(*view.type->element);
    Read(L, value, *view.type->element, element, value);
    void* container = Resolve(L, 1, view);
    // A list of 3 takes 0 to 3, where 3 appends. -1 becomes a huge unsigned number, so one
    // comparison covers both ends.
    std::size_t count = list.size(container), index = at ? static_cast<std::size_t>(*at) : count;
    luaL_argcheck(L, index <= count, 2, "outside the list"); // a negative one too
    // The address of the new element is asked for after this call, which may move the elements.
    list.insert(container, index);
    view.type->element->Assign(list.at(container, index), element);
}

ViewProxy& CheckList(lua_State* L)
{
    ViewProxy& view = CheckView(L);
    if (view.type->kind != Kind::List)
        luaL_argerror(L, 1, "a list expected");
    return view;
}

// The stack of map:Add(key, value) is that of an assignment, so NewIndex can take over: an
// existing key gets the new value, and nil erases it.
int AddItem(lua_State* L)
{
    ViewProxy& view = CheckView(L);
    if (view.type->kind == Kind::Map) // map:Add(key, value)
        return NewIndex(L);
    Insert(L, view, std::nullopt, 2);
    return 0;
}

int InsertItem(lua_State* L)
{
    Insert(L, CheckList(L), luaL_checkinteger(L, 2), 3);
    return 0;
}

/// -1 when no element equals the script value.
lua_Integer Position(lua_State* L, ViewProxy& view, int value)
{
    // Compares from 0 up and stops at the first match. The equality is that of Lua, with `__eq`
    // where it is defined.
    const ListOps& list = *view.type->list;
    for (std::size_t i = 0;; ++i)
    {
        // Looked up each time: the comparison may run a script that changes the list.
        void* container = Resolve(L, 1, view);
        // The size is read in each pass too, so a list that has shrunk meanwhile ends the search.
        if (i >= list.size(container))
            return -1;
        PushElement(L, *view.type->element, list.at(container, i), 1, value);
        bool same = lua_compare(L, -1, value, LUA_OPEQ);
        lua_pop(L, 1);
        if (same)
            return static_cast<lua_Integer>(i);
    }
}

int IndexOf(lua_State* L)
{
    ViewProxy& view = CheckList(L);
    lua_pushinteger(L, Position(L, view, 2));
    return 1;
}

// Lists are searched by value and maps by key, which is why ContainsKey can share this function.
int Contains(lua_State* L)
{
    ViewProxy& view = CheckView(L);
    lua_pushboolean(L, view.type->kind == Kind::List
                           ? Position(L, view, 2) >= 0
                           : Find(L, *view.type, Resolve(L, 1, view), 2) != nullptr);
    return 1;
}

int RemoveItem(lua_State* L)
{
    ViewProxy& view = CheckView(L);
    const Type& type = *view.type;
    if (type.kind == Kind::Map)
    {
        void* container = Resolve(L, 1, view);
        // Find comes first because it tolerates a key of the wrong type; the answer is then false
        // and Read is not reached.
        bool found = Find(L, type, container, 2) != nullptr;
        if (found)
        {
            ArgumentBuffer store;
            void* key = store.Make(*type.key);
            Read(L, 2, *type.key, key);
            type.map->erase(container, key);
        }
        lua_pushboolean(L, found);
        return 1;
    }
    const lua_Integer at = Position(L, view, 2);
    // Position may have run a script, so the container and its size are asked for again before the
    // index is used.
    void* container = Resolve(L, 1, view);
    if (at >= 0 && static_cast<std::size_t>(at) < type.list->size(container) && type.list->erase)
        type.list->erase(container, static_cast<std::size_t>(at));
    lua_pushboolean(L, at >= 0);
    return 1;
}

// Unlike Remove, this takes a position and raises an error outside the list: with 3 elements, 0 to
// 2 are valid.
int RemoveAt(lua_State* L)
{
    ViewProxy& view = CheckList(L);
    void* container = Resolve(L, 1, view);
    lua_Integer at = luaL_checkinteger(L, 2);
    luaL_argcheck(L, at >= 0 && static_cast<std::size_t>(at) < view.type->list->size(container), 2,
                  "outside the list");
    luaL_argcheck(L, view.type->list->erase, 1, "this list has a fixed length");
    view.type->list->erase(container, static_cast<std::size_t>(at));
    return 0;
}

/// All keys of a map, as a table.
void PushKeys(lua_State* L, const Type& type, void* container)
{
    // The function given to `each` captures nothing, so its state travels through the context
    // pointer.
    struct Walk
    {
        lua_State* L;
        const Type* key;
        lua_Integer count = 0;
    } walk{L, type.key};
    lua_newtable(L);
    type.map->each(container, &walk,
                   [](void* context, const void* key, void*)
                   {
                       auto& walk = *static_cast<Walk*>(context);
                       Push(walk.L, *walk.key, key);
                       // The table lies just below the key. Counting up first puts the keys at 1,
                       // 2, 3 and so on.
                       lua_rawseti(walk.L, -2, ++walk.count);
                   });
}

int Clear(lua_State* L)
{
    ViewProxy& view = CheckView(L);
    void* container = Resolve(L, 1, view);
    const Type& type = *view.type;
    if (type.kind == Kind::List)
    {
        luaL_argcheck(L, type.list->erase, 1, "this list has a fixed length");
        // Erases from the end, so that no element has to move up: 3 elements go in the order 2, 1,
        // 0.
        while (std::size_t count = type.list->size(container))
            type.list->erase(container, count - 1);
        return 0;
    }
    // The keys are copied before the first one is erased, as erasing within `each` would change
    // the map during its walk.
    PushKeys(L, type, container);
    for (lua_Integer i = 1, count = static_cast<lua_Integer>(lua_rawlen(L, -1)); i <= count; ++i)
    {
        ArgumentBuffer store;
        void* key = store.Make(*type.key);
        lua_rawgeti(L, -1, i);
        Read(L, -1, *type.key, key);
        lua_pop(L, 1);
        type.map->erase(container, key);
    }
    return 0;
}

/// Lists may have no room for another element.
template <lua_CFunction function>
int Safe(lua_State* L)
{
    // The function is a template argument, so each wrapper is a plain lua_CFunction and needs no
    // upvalue to know its target.
    return Guarded(L, [&] { return function(L); });
}

// Index pushes these unbound; `view:Add(x)` passes the view as argument 1, where they expect it.
constexpr std::pair<std::string_view, lua_CFunction> c_methods[] = {
    {"Add", &Safe<&AddItem>},       {"Insert", &Safe<&InsertItem>},   {"IndexOf", &Safe<&IndexOf>},
    {"Contains", &Safe<&Contains>}, {"Remove", &Safe<&RemoveItem>},   {"RemoveAt", &Safe<&RemoveAt>},
    {"Clear", &Safe<&Clear>},       {"ContainsKey", &Safe<&Contains>}};

int Index(lua_State* L)
{
    ViewProxy& view = CheckView(L);
    void* container = Resolve(L, 1, view);
    // Elements come before methods, so a map with the key "Count" or "Add" yields that element
    // instead.
    if (void* element = Find(L, *view.type, container, 2))
    {
        PushElement(L, *view.type->element, element, 1, 2);
        return 1;
    }
    // lua_isstring would not do here, because it accepts numbers as well.
    if (lua_type(L, 2) == LUA_TSTRING)
    {
        std::string_view key = lua_tostring(L, 2);
        if (key == "Count" || key == "Length")
            return Count(L);
        for (auto [name, method] : c_methods)
            if (name == key)
            {
                lua_pushcfunction(L, method);
                return 1;
            }
    }
    else if (view.type->kind == Kind::List && lua_isinteger(L, 2))
        return IsOutside(L, view.type->list->size(container));
    // A missing key of a map, an unknown name, or a fraction such as 2.5 on a list reads as nil.
    lua_pushnil(L);
    return 1;
}

/// Steps through the keys that were there when the walk began, and passes over those gone since. The view is in the third
/// upvalue, whatever the script calls this with.
int Next(lua_State* L)
{
    // CheckView, Resolve and PushElement below use the view at index 1, so the stack is emptied
    // for it.
    lua_settop(L, 0);
    lua_pushvalue(L, lua_upvalueindex(3));
    ViewProxy& view = CheckView(L);
    void* container = Resolve(L, 1, view);
    lua_Integer position = lua_tointeger(L, lua_upvalueindex(2));
    while (true)
    {
        // A list is walked by its live positions, so elements appended meanwhile are visited too.
        // A map follows the copied keys, which start at 1, hence `position + 1`.
        if (view.type->kind == Kind::List)
            lua_pushinteger(L, position);
        else
            lua_rawgeti(L, lua_upvalueindex(1), position + 1);
        // Past the last copied key: the nil itself is returned and ends the loop.
        if (lua_isnil(L, -1))
            return 1;
        // The upvalue advances before the lookup, so a key that is gone is not tried again.
        lua_pushinteger(L, ++position);
        lua_copy(L, -1, lua_upvalueindex(2));
        lua_pop(L, 1);
        if (void* element = Find(L, *view.type, container, lua_gettop(L)))
        {
            PushElement(L, *view.type->element, element, 1, lua_gettop(L));
            return 2;
        }
        // A list of 2 yields 0 and 1; at 2 nothing is found, and returning no value ends the loop.
        if (view.type->kind == Kind::List)
            return 0;
        lua_pop(L, 1);
    }
}

// Returns one closure that carries the whole state: the keys of a map or nil for a list, the
// position, and the view.
int Pairs(lua_State* L)
{
    ViewProxy& view = CheckView(L);
    if (view.type->kind == Kind::Map)
        PushKeys(L, *view.type, Resolve(L, 1, view));
    else
        lua_pushnil(L);
    lua_pushinteger(L, 0);
    lua_pushvalue(L, 1);
    lua_pushcclosure(L, &Next, 3);
    return 1;
}

int CollectView(lua_State* L)
{
    auto* view = static_cast<ViewProxy*>(lua_touserdata(L, 1));
    MarkCollected(L);
    if (view->owner)
        ReleaseLater(view->owner);
    return 0;
}

// Works in two ways: a callback made of script functions passes them the script's own values,
// while another one has its arguments converted for the native call.
int CallCallback(lua_State* L)
{
    auto* box = At<ValueBox>(L, 1, Holds::Callback);
    luaL_argcheck(L, box, 1, "a callback expected");
    return Guarded(L,
                   [&]
                   {
                       const auto& callback = *static_cast<const CallbackBase*>(box->data());
                       const CallbackOps& ops = *box->type->callback;
                       if (std::vector<Ref<ScriptFunction>> functions; callback.ScriptFunctions(functions))
                       {
                           // These can take the arguments as they are.
                           int count = lua_gettop(L) - 1;
                           // The vector is local, so a function that changes the callback does not
                           // disturb this round.
                           for (const Ref<ScriptFunction>& function : functions)
                           {
                               // Drops the result of the previous function and keeps the callback
                               // and the arguments. The caller thus gets the result of the last
                               // function.
                               lua_settop(L, count + 1);
                               luaL_checkstack(L, count + 2, nullptr);
                               static_cast<HeldFunction*>(function.get())->Push(L);
                               for (int i = 0; i < count; ++i)
                                   lua_pushvalue(L, i + 2);
                               lua_call(L, count, 1);
                           }
                           return functions.empty() ? 0 : 1;
                       }
                       ArgumentBuffer store;
                       void* arguments[ArgumentBuffer::c_max];
                       // `types[0]` belongs to the result, so argument i has type i + 1. It lies
                       // at stack index i + 2, behind the callback.
                       for (int i = 0; i < ops.count; ++i)
                           arguments[i] = ReadArgument(L, i + 2, *ops.types[i + 1], store);
                       // A second pass, because reading a later argument may change a container
                       // that an earlier one refers to.
                       for (int i = 0; i < ops.count; ++i)
                           LookUpList(L, i + 2, *ops.types[i + 1], arguments[i]);
                       // A size of 0 means no result. Otherwise the memory stays unconstructed
                       // until the call fills it, and is marked afterwards: if the call throws,
                       // there is no result to destroy.
                       void* result = ops.types[0]->size ? store.Make(*ops.types[0], false) : nullptr;
                       ops.call(callback, arguments, result);
                       if (!result)
                           return 0;
                       store.MarkConstructed(result);
                       Push(L, *ops.types[0], result);
                       return 1;
                   });
}

int CollectCallback(lua_State* L)
{
    auto* box = static_cast<ValueBox*>(lua_touserdata(L, 1));
    MarkCollected(L);
    DestroyLater(*box->type, box->data());
    return 0;
}

// Leaves a table on the stack: the one cached under the address of `key`, or a new one when there
// is none yet.
void PushShared(lua_State* L, const char& key,
                std::initializer_list<std::pair<const char*, lua_CFunction>> functions)
{
    if (lua_rawgetp(L, LUA_REGISTRYINDEX, &key) == LUA_TTABLE)
        return;
    lua_pop(L, 1);
    lua_newtable(L);
    for (auto [name, function] : functions)
    {
        lua_pushcfunction(L, function);
        lua_setfield(L, -2, name);
    }
    CloseMetatable(L);
    // lua_rawsetp pops what it stores, so a second reference is pushed and the first stays for the
    // caller.
    lua_pushvalue(L, -1);
    lua_rawsetp(L, LUA_REGISTRYINDEX, &key);
}
} // namespace

// Gives the present address of the container. For a view of list[2]["a"] it goes out to the list,
// then to element 2, then to key "a". Since the key is stored and not the element, a view of
// list[2] shows the former element 3 once element 0 is removed.
void* Resolve(lua_State* L, int index, ViewProxy& view)
{
    if (!view.inner)
    {
        // The stored address holds only as long as the owner's object exists. A view without an
        // owner is not checked.
        if (view.owner && !view.owner->object)
            luaL_error(L, "The object that this list belongs to has been destroyed");
        return view.at;
    }
    lua_getuservalue(L, index);
    lua_rawgeti(L, -1, 1);
    lua_rawgeti(L, -2, 2);
    auto* outer = static_cast<ViewProxy*>(lua_touserdata(L, -2));
    // -2 is the outer view. The nested call uses this relative index before it pushes anything,
    // and pops what it pushed, so the key is on top again.
    void* found = Find(L, *outer->type, Resolve(L, -2, *outer), lua_gettop(L));
    lua_pop(L, 3);
    if (!found)
        luaL_error(L, "This list is no longer in the one that held it");
    return found;
}

void PushViewMetatable(lua_State* L)
{
    PushShared(L, c_viewMetatable,
               {{"__index", &Safe<&Index>},
                {"__newindex", &Safe<&NewIndex>},
                {"__len", &Count},
                {"__pairs", &Pairs},
                {"__gc", &CollectView}});
}

void PushCallbackMetatable(lua_State* L)
{
    // CallCallback enters Guarded itself and needs no Safe around it.
    PushShared(L, c_callbackMetatable, {{"__call", &CallCallback}, {"__gc", &CollectCallback}});
}

} // namespace lua

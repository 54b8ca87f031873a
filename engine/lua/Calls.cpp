/*
 * Lets Lua scripts call C++ operations, make objects and fire events. PushFunction() gathers the
 * forms of a name from a class and its bases, keeps them in the closure's upvalue and picks the
 * entry point: CallSimple for one plain form, CallOnly for one other form, CallBest for several.
 * CallBest and Construct() let Choose() rank the forms; CallOperation() then turns stack slots
 * into C++ pointers, invokes and pushes the results. The exceptions thrown here arise inside
 * Guarded(), and new throwing code belongs there too.
 */
#include "engine/lua/Calls.h"

#include "engine/lua/Classes.h"
#include "engine/lua/Convert.h"
#include "engine/lua/Guarded.h"
#include "engine/lua/Held.h"
#include "engine/lua/TypeName.h"
#include "engine/objects/Event.h"
#include "engine/objects/SceneObject.h"

namespace lua
{

namespace
{
/// The forms of one operation, those of the nearest class first.
struct Overloads
{
    // The class at which the search began. A form found in a base is still checked and reported
    // against this one.
    const Class* kind;
    // Not owned: the list lies behind the record in PushFunction() and in a local vector in
    // Construct(). NoFit() and the callers read front(), so it must have an entry.
    std::span<const Operation* const> operations;
};

/// Numbers, flags and objects need no end and lie in a few bytes each: most calls take nothing else.
bool IsSimple(const Type& type)
{
    // Relies on the order of Kind: whatever is declared before Text counts as simple and must fit
    // one 8-byte slot of CallSimple().
    return type.kind == Kind::None || type.kind < Kind::Text || type.kind == Kind::Pointer;
}
bool IsSimple(const Operation& operation)
{
    // These limits mirror CallSimple(), which has eight argument slots, fills in no defaults and
    // pushes at most one result. Widen them only together with it.
    return operation.parameters.size() <= 8 && operation.defaults.empty() && IsSimple(*operation.result) &&
           std::all_of(operation.parameters.begin(), operation.parameters.end(),
                       [](const Parameter& parameter)
                       { return parameter.passing == Passing::In && IsSimple(*parameter.type); });
}

int FirstDefault(const Operation& operation)
{
    // Counted from 0 among the inputs: with three inputs and one default it is 2, so only the
    // third may be left out.
    return operation.inputs() - static_cast<int>(operation.defaults.size());
}

/// Calls an operation with the arguments from `first` on, and pushes its results.
int CallOperation(lua_State* L, const Operation& operation, void* self, int first)
{
    ArgumentBuffer store;
    void* pointers[ArgumentBuffer::c_max];
    // For a member, first is 2; with four values on the stack, three were given.
    int given = lua_gettop(L) - first + 1;
    int index = first;
    std::size_t count = operation.parameters.size();
    int firstDefault = FirstDefault(operation);
    for (std::size_t i = 0; i < count; ++i)
    {
        const Parameter& parameter = operation.parameters[i];
        int input = index - first;
        // An output takes no Lua argument, so index stays put while i moves on. For (in, out, in)
        // the third parameter reads input 1, not 2.
        if (parameter.passing == Passing::Out)
        {
            pointers[i] = store.Make(*parameter.type);
            continue;
        }
        // Defaults belong to the last inputs: with three inputs and one default, input 2 takes
        // defaults[0]. It applies when the slot lies past the given arguments or IsLeftOut() says
        // so.
        if (input >= firstDefault && (input >= given || IsLeftOut(L, index, *parameter.type)))
            Convert(operation.defaults[input - firstDefault], *parameter.type,
                    pointers[i] = store.MakeParameter(*parameter.type));
        else
            pointers[i] = ReadArgument(L, index, *parameter.type, store);
        ++index;
    }
    index = first;
    for (std::size_t i = 0; i < count; ++i)
        if (operation.parameters[i].passing != Passing::Out)
            LookUpList(L, index++, *operation.parameters[i].type, pointers[i]);

    // The result's room is made raw and marked as constructed only after invoke() has filled it,
    // so an exception in between leaves no unbuilt object marked. A result type of size 0 means
    // that nothing is returned.
    void* result = operation.result->size ? store.Make(*operation.result, false) : nullptr;
    operation.invoke(self, pointers, result);
    // Every parameter may come back as a result, beside the return value, which can exceed the
    // free slots that Lua grants a C function.
    luaL_checkstack(L, static_cast<int>(count) + 8, nullptr);
    int results = 0;
    if (result)
    {
        store.MarkConstructed(result);
        Push(L, *operation.result, result, self ? 1 : 0);
        ++results;
    }
    // Outputs follow the return value in the order of their declaration: a form that returns a
    // flag and has (in, out, in-out) gives Lua three values.
    for (std::size_t i = 0; i < count; ++i)
        if (operation.parameters[i].passing != Passing::In)
        {
            Push(L, *operation.parameters[i].type, pointers[i]);
            ++results;
        }
    return results;
}

// Returns the form with the lowest sum of conversion ranks, or null if none fits. Ranks of 0 and 2
// lose to 1 and 0, as 2 is more than 1.
const Operation* Choose(lua_State* L, const Overloads& overloads, int argumentsAfterSelf)
{
    const Operation* best = nullptr;
    int bestFit = std::numeric_limits<int>::max();
    for (const Operation* candidate : overloads.operations)
    {
        // CallBest() passes 0: the arguments of a static form start at 1, those of a member at 2,
        // behind the object. Construct() passes 1, since the class lies in slot 1 whatever the
        // form.
        int first = candidate->isStatic || argumentsAfterSelf ? argumentsAfterSelf + 1 : 2;
        int given = lua_gettop(L) - first + 1;
        // Trailing nils count as left out.
        while (given > candidate->inputs() && lua_isnil(L, first + given - 1))
            --given;
        // Nils are trimmed only down to the number of inputs: for two inputs, (1, nil, nil) counts
        // as two arguments, while (1, 2, 3) stays at three.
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
                // One argument that can't be converted rules out the form, however well the others
                // fit.
                total = -1;
                break;
            }
            total += fit;
        }
        // Strictly less, so that the earlier form wins a tie: the list starts with the nearest
        // class.
        if (total >= 0 && total < bestFit)
        {
            best = candidate;
            bestFit = total;
        }
    }
    return best;
}

/// `first` is the index of the first argument.
[[noreturn]] void NoFit(lua_State* L, const Overloads& overloads, int first)
{
    std::string given, forms;
    for (int i = first, top = lua_gettop(L); i <= top; ++i)
    {
        // Objects are named by their C++ class, other values by their Lua type, as in "(number,
        // string)".
        const Head* head = HeadAt(L, i);
        given += i > first ? ", " : "";
        given += head && head->kind ? std::string(head->kind->name()) : std::string(luaL_typename(L, i));
    }
    for (const Operation* form : overloads.operations)
    {
        std::string parameters;
        for (const Parameter& parameter : form->parameters)
            if (parameter.passing != Passing::Out)
                parameters += (parameters.empty() ? "" : ", ") + TypeName(*parameter.type);
        forms += (forms.empty() ? "" : " or ") + ('(' + parameters + ')');
    }
    throw std::invalid_argument("No form of " + std::string(overloads.kind->name()) + "." +
                                std::string(overloads.operations.front()->name) + " takes (" + given +
                                "), but " + forms);
}

[[noreturn]] void NeedsDot(const Operation& operation)
{
    throw std::invalid_argument("'" + std::string(operation.name) + "' is static; call it with a dot");
}

const Overloads& OverloadsOf(lua_State* L)
{
    // The running closure keeps its upvalue alive, so the reference holds for the whole call.
    return *static_cast<const Overloads*>(lua_touserdata(L, lua_upvalueindex(1)));
}

int CallChosen(lua_State* L, const Operation& operation, const Class& kind)
{
    // Take a static form with one parameter for any value, called with a colon and 5: the stack
    // holds the class and 5, two values for one input. Unchecked, the class itself would be passed
    // and the 5 dropped.
    if (operation.isStatic)
    {
        // A parameter for any value takes the class, too, that a colon passes.
        if (lua_gettop(L) > operation.inputs() && operation.inputs() > 0 &&
            operation.parameters.front().type->kind == Kind::Script && ClassAt(L, 1) == &kind)
            NeedsDot(operation);
        return CallOperation(L, operation, nullptr, 1);
    }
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
    // Slots 0 to 7 hold the arguments and slot 8 the result. IsSimple() guarantees that they
    // suffice.
    std::uint64_t values[9];
    void* pointers[8];
    int index = 1;
    // The comma moves index to 2 for a member, past the object in slot 1.
    void* self = operation.isStatic ? nullptr : (++index, CheckSelf(L, *overloads.kind));
    for (std::size_t i = 0; i < operation.parameters.size(); ++i, ++index)
    {
        pointers[i] = &values[i];
        const Type& type = *operation.parameters[i].type;
        // Shortcut for the commonest case. If the slot holds no number, the flag stays 0 and
        // Read() below handles the same slot, as it does for the other kinds.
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
                       // Before the general message, a mix-up of dot and colon is looked for: a
                       // member needs a fitting object in slot 1, and a static form must not find
                       // the class there.
                       if (!operation)
                       {
                           const bool isStatic = overloads.operations.front()->isStatic;
                           if (!isStatic)
                               CheckSelf(L, *overloads.kind); // there may be a dot in place of the colon
                           else if (ClassAt(L, 1) == overloads.kind)
                               NeedsDot(*overloads.operations.front());
                           NoFit(L, overloads, isStatic ? 1 : 2);
                       }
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
    // Pops the owner and ties it to the component's proxy, which stays on top as the result. Once
    // the local Ref has ended, this tie keeps the owner alive.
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
    // Slot 1 holds the class, so three numbers make a stack of four. Any other count is left to
    // the general way.
    if (count > std::size(numbers) || lua_gettop(L) != static_cast<int>(count) + 1)
        return false;
    for (std::size_t i = 0; i < count; ++i)
    {
        const int index = static_cast<int>(i) + 2;
        // Strings that look like numbers are refused here, too. Nothing has been pushed yet, so
        // the caller can go on with the stack as it was.
        if (parameters[i].type->kind != Kind::Float || lua_type(L, index) != LUA_TNUMBER)
            return false;
        numbers[i] = static_cast<float>(NumberOrZero(lua_tonumber(L, index)));
        pointers[i] = &numbers[i];
    }
    // Serves as room for vectors of up to four numbers; PushCopy() reads it as the constructor's
    // own result type.
    Vector4 made;
    constructor.invoke(nullptr, pointers, &made);
    PushCopy(L, *constructor.result, &made);
    return true;
}

/// Hidden by a form with the same parameters in a nearer class.
bool IsHidden(const Operation& operation, const std::vector<const Operation*>& nearer)
{
    // The result type isn't compared: a nearer form hides a farther one even if it returns
    // something else.
    auto same = [](const Parameter& a, const Parameter& b)
    { return a.type == b.type && a.passing == b.passing; };
    return std::any_of(nearer.begin(), nearer.end(),
                       [&](const Operation* other)
                       { return std::ranges::equal(operation.parameters, other->parameters, same); });
}
} // namespace

int Construct(lua_State* L)
{
    const Class* kind = &ClassOfMetatable(L);
    if (kind->constructors().size() == 1 && MakeVector(L, kind->constructors().front()))
        return 1;
    return Guarded(L,
                   [&]
                   {
                       // Asked before the constructors, since a component has to be added to an
                       // owner and can't be built by itself.
                       if (kind->Is(ClassOf<Component>()) && !kind->isAbstract())
                           return PushLoneComponent(L, *kind), 1;
                       if (!kind->constructors().empty())
                       {
                           std::vector<const Operation*> constructors;
                           for (const Operation& constructor : kind->constructors())
                               constructors.push_back(&constructor);
                           Overloads all{kind, constructors};
                           if (const Operation* chosen = Choose(L, all, 1))
                               return CallOperation(L, *chosen, nullptr, 2);
                           // A call without arguments goes on when no constructor fits and the
                           // class isn't abstract: it may still yield a default value or an object
                           // from Create().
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
                       Counted* made = kind->Create();
                       if (!made)
                           throw std::invalid_argument(std::string(kind->name()) +
                                                       " cannot be made by scripts");
                       // Pushing must come before the release: the proxy takes its hold first, so
                       // the count can't drop to zero in between.
                       PushObject(L, made);
                       made->handle()->Release(); // from now on its proxy holds it
                       return 1;
                   });
}

void PushFunction(lua_State* L, const Class& kind, std::string_view name)
{
    std::vector<const Operation*> forms;
    for (const Class* at = &kind; at; at = at->base())
    {
        // Marks where the forms of nearer classes end. Only those can hide a form, so forms of the
        // same class aren't compared with each other.
        std::size_t nearer = forms.size();
        for (const Operation& operation : at->operations())
            if (operation.name == name && !IsHidden(operation, {forms.begin(), forms.begin() + nearer}))
                forms.push_back(&operation);
    }
    // The list lies behind the record, in one block that goes with the function.
    auto* overloads =
        static_cast<Overloads*>(lua_newuserdata(L, sizeof(Overloads) + forms.size() * sizeof(void*)));
    auto* list = reinterpret_cast<const Operation**>(overloads + 1);
    // The vector ends with this function, so the pointers are copied into the block that Lua owns.
    std::copy(forms.begin(), forms.end(), list);
    *overloads = {&kind, {list, forms.size()}};
    // The name must belong to an operation of the class or a base, as forms[0] is needed here. The
    // closure takes the block off the stack as its upvalue.
    lua_pushcclosure(L, forms.size() > 1 ? &CallBest : IsSimple(*forms[0]) ? &CallSimple : &CallOnly, 1);
}

int InvokeEvent(lua_State* L)
{
    return Guarded(L,
                   [&]
                   {
                       auto* event = static_cast<EventBase*>(CheckSelf(L, ClassOf<EventBase>()));
                       const CallbackOps& ops = event->callbackOps();
                       ArgumentBuffer store;
                       void* arguments[ArgumentBuffer::c_max];
                       // The event lies in slot 1, so argument i is read from slot i + 2. Its type
                       // is at i + 1, as the first entry of types is not an argument.
                       for (int i = 0; i < ops.count; ++i)
                           arguments[i] = ReadArgument(L, i + 2, *ops.types[i + 1], store);
                       for (int i = 0; i < ops.count; ++i)
                           LookUpList(L, i + 2, *ops.types[i + 1], arguments[i]);
                       event->InvokeWith(arguments);
                       return 0;
                   });
}

} // namespace lua

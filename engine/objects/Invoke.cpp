/*
 * Calls registered operations by name with loosely typed values. InvokeByName looks for candidates
 * from the object's own class up through its bases; Invoke converts the arguments into an
 * ArgumentBuffer, fills in defaults and makes the call. An argument that Convert refuses ends the
 * attempt before anything is called, so the search can go on with the next overload. Recast serves
 * another path, from a getter's result to a setter's argument.
 */
#include "engine/objects/Invoke.h"

#include "engine/objects/Walk.h"

namespace
{
bool IsNumber(const Value& value)
{
    return std::holds_alternative<std::int64_t>(value) || std::holds_alternative<double>(value);
}

double RealOf(const Value& number)
{
    auto* real = std::get_if<double>(&number);
    return real ? *real : static_cast<double>(std::get<std::int64_t>(number));
}

std::int64_t WholeOf(const Value& number)
{
    // A whole number is returned as it is, without a detour through double, which cannot hold
    // every 64-bit value exactly.
    auto* whole = std::get_if<std::int64_t>(&number);
    return whole ? *whole : ToInteger(std::get<double>(number));
}
} // namespace

// The target must be constructed already, since it is assigned to. Where null is accepted for a
// text or an object, the target stays untouched and keeps its default.
bool Convert(const Value& from, const Type& type, void* to)
{
    const auto* text = std::get_if<std::string>(&from);
    const auto* object = std::get_if<Ref<Counted>>(&from);
    bool none = std::holds_alternative<std::nullptr_t>(from) || (object && !*object);
    switch (type.kind)
    {
    case Kind::Bool:
        if (auto* flag = std::get_if<bool>(&from))
            *static_cast<bool*>(to) = *flag;
        else if (auto* number = std::get_if<double>(&from)) // as content stores it
            *static_cast<bool*>(to) = *number != 0;
        else
            return false;
        return true;
    case Kind::Integer:
    case Kind::Enum:
        if (IsNumber(from))
            StoreInteger(type, to, WholeOf(from));
        return IsNumber(from);
    case Kind::Float:
        if (IsNumber(from))
            *static_cast<float*>(to) = static_cast<float>(RealOf(from));
        return IsNumber(from);
    case Kind::Double:
        if (IsNumber(from))
            *static_cast<double*>(to) = RealOf(from);
        return IsNumber(from);
    case Kind::Text:
        if (text)
            *static_cast<std::string*>(to) = *text;
        return text || none;
    // The view points into the string held by from, which must therefore outlive it.
    case Kind::TextView:
        if (text)
            *static_cast<std::string_view*>(to) = *text;
        return text || none;
    case Kind::OptionalText:
        if (text)
            *static_cast<std::optional<std::string>*>(to) = *text;
        return text || none;
    case Kind::Reference:
    case Kind::Backward:
    case Kind::Pointer:
        if (none)
            return true;
        if (!object || !(*object)->classRecord().Is(type.classRecord()))
            return false;
        if (type.kind == Kind::Pointer)
            *static_cast<Counted**>(to) = object->get();
        else if (type.kind == Kind::Reference)
            *static_cast<Ref<Counted>*>(to) = *object;
        else
            *static_cast<Weak<Counted>*>(to) = Weak<Counted>(*object);
        return true;
    default:
        return none; // the default value stands
    }
}

// The result must be constructed already. A text view made here points into the string at value,
// which has to live on. An InPlace value is a pointer to a container, and the container itself is
// copied.
bool Recast(const Type& from, const void* value, const Type& to, void* result)
{
    if (&from == &to)
        return to.Assign(result, value), true;
    auto object = [&]() -> Counted*
    {
        return from.kind == Kind::Pointer ? *static_cast<Counted* const*>(value)
                                          : static_cast<const Ref<Counted>*>(value)->get();
    };
    bool isObject = from.kind == Kind::Pointer || from.kind == Kind::Reference;
    if (from.kind == Kind::TextView && to.kind == Kind::Text)
        *static_cast<std::string*>(result) = *static_cast<const std::string_view*>(value);
    else if (from.kind == Kind::Text && to.kind == Kind::TextView)
        *static_cast<std::string_view*>(result) = *static_cast<const std::string*>(value);
    else if (isObject && to.kind == Kind::Reference)
        *static_cast<Ref<Counted>*>(result) = object();
    else if (isObject && to.kind == Kind::Pointer)
        *static_cast<Counted**>(result) = object();
    else if (from.kind == Kind::InPlace && from.element == &to)
        to.Assign(result, *static_cast<void* const*>(value));
    else
        return false;
    return true;
}

namespace
{
/// False when an argument does not fit; then nothing was called.
bool Invoke(const Operation& operation, Counted& self, std::span<const Value> arguments)
{
    ArgumentBuffer store;
    void* pointers[ArgumentBuffer::c_max];
    std::size_t given = 0, index = 0;
    // Defaults belong to the last inputs. With 3 inputs, 2 defaults and 1 argument, firstDefault
    // is 1 and the second input takes defaults[0]. Fewer arguments than firstDefault would index
    // out of range, so the caller asks Takes first.
    std::size_t firstDefault = operation.inputs() - operation.defaults.size();
    for (const Parameter& parameter : operation.parameters)
    {
        void* at = pointers[index++] = store.MakeParameter(*parameter.type);
        // An out parameter gets a default value for the call to write to, but uses up no argument.
        if (parameter.passing == Passing::Out)
            continue;
        const Value& value =
            given < arguments.size() ? arguments[given] : operation.defaults[given - firstDefault];
        ++given;
        if (!Convert(value, *parameter.type, at))
            return false;
    }
    void* result = operation.result->size ? store.Make(*operation.result, false) : nullptr;
    operation.invoke(SelfOf(self), pointers, result);
    // Marked only after the call: if that throws, the buffer does not destroy a result that was
    // never made.
    if (result)
        store.MarkConstructed(result);
    return true;
}
} // namespace

bool InvokeByName(Counted& self, std::string_view name, std::span<const Value> arguments)
{
    CallInProgress call;
    // Starting at the object's own class lets its operations win over those of the bases. Given a
    // text and overloads for a float and a string, the float one fails in Convert and the string
    // one is called.
    for (const Class* at = &self.classRecord(); at; at = at->base())
        for (const Operation& operation : at->operations())
            if (operation.name == name && operation.Takes(static_cast<int>(arguments.size())) &&
                Invoke(operation, self, arguments))
                return true;
    return false;
}

/*
 * Runs scripted classes in place of the phone's runtime. On, Returns and Field fill a
 * SimulatedClass, and a SimulatedObject looks its operations up there at each call, so scripting
 * done later also reaches objects that exist already. New and Call first write the call to the
 * phone's list, then run the entry they find. Static values live in the class, those of an
 * instance in the object itself.
 */
#include "engine/device/SimulatedObject.h"

#include "engine/device/SimulatedPhone.h"
#include "engine/io/Text.h"

namespace
{
// Keeps the types apart in the text: the 32-bit 7 gives 7, the 64-bit one 7L, and the string "7"
// keeps its quotes.
std::string TextOf(const MobileValue& value)
{
    struct Writer
    {
        std::string operator()(std::monostate) const { return "none"; }
        std::string operator()(bool flag) const { return flag ? "true" : "false"; }
        std::string operator()(std::int32_t number) const { return ToText(number); }
        std::string operator()(std::int64_t number) const { return ToText(number) + "L"; }
        std::string operator()(float number) const { return ToText(number) + "f"; }
        std::string operator()(const std::string& text) const { return '"' + text + '"'; }
        std::string operator()(const std::vector<std::string>& texts) const
        {
            std::string list;
            for (const std::string& text : texts)
                list += (list.empty() ? "" : ", ") + (*this)(text);
            return "[" + list + "]";
        }
        std::string operator()(const std::shared_ptr<MobileObject>& object) const
        {
            // The pointer must not be null here; a missing object is passed as the empty
            // alternative.
            return object->className();
        }
    };
    return std::visit(Writer(), value);
}
} // namespace

SimulatedClass& SimulatedClass::On(std::string operation, Operation run, std::string signature,
                                   std::optional<bool> isStatic)
{
    // Replaces an earlier entry of that name as a whole, signature and static flag included. There
    // is one entry per name, so its function has to handle all forms of the arguments.
    operations[std::move(operation)] = {std::move(run), std::move(signature), isStatic};
    return *this;
}

SimulatedClass& SimulatedClass::Returns(std::string operation, MobileValue value)
{
    // Each call returns a copy of the value, but a copied object pointer still leads to the same
    // object.
    return On(std::move(operation),
              [value = std::move(value)](SimulatedObject&, MobileArguments) { return value; });
}

SimulatedClass& SimulatedClass::Field(std::string field, MobileValue value)
{
    fields[std::move(field)] = std::move(value);
    return *this;
}

SimulatedObject::SimulatedObject(SimulatedPhone& phone, SimulatedClass& of, bool isClass)
    : m_phone(phone)
    , m_class(of)
    , m_isClass(isClass)
{
}

void SimulatedObject::Record(std::string_view operation, MobileArguments arguments) const
{
    std::string list;
    for (const MobileValue& argument : arguments)
        list += (list.empty() ? "" : ", ") + TextOf(argument);
    m_phone.calls.push_back(m_class.name + "." + std::string(operation) + "(" + list + ")");
}

std::shared_ptr<MobileObject> SimulatedObject::New(MobileArguments arguments)
{
    Record("new", arguments);
    auto object = std::make_shared<SimulatedObject>(m_phone, m_class, false);
    // The constructor's result is dropped; it sets the new object up through its first parameter.
    if (auto constructor = m_class.operations.find("new"); constructor != m_class.operations.end())
        constructor->second.run(*object, arguments);
    return object;
}

MobileValue SimulatedObject::Call(std::string_view operation, MobileArguments arguments)
{
    // Recorded before the lookup, so that calls which end in an error are listed too.
    Record(operation, arguments);
    auto entry = m_class.operations.find(operation);
    // An unset flag takes the value of m_isClass and so passes for both. An entry marked as static
    // is found on the class only.
    if (entry == m_class.operations.end() || entry->second.isStatic.value_or(m_isClass) != m_isClass)
        throw MobileError("no such method: " + m_class.name + "." + std::string(operation));
    // Replacing the entry would destroy the function while it runs, together with its captures;
    // the copy survives that.
    SimulatedClass::Operation run = entry->second.run; // it may script itself anew
    try
    {
        return run(*this, arguments);
    }
    catch (const std::bad_variant_access&)
    {
        // A missing argument or one of another type ends up here, so the caller sees the same kind
        // of error as for an unknown method.
        throw MobileError("no form of " + m_class.name + "." + std::string(operation) +
                          " takes these arguments");
    }
}

MobileValue SimulatedObject::Get(std::string_view field)
{
    // The two sets are separate: an instance does not find static fields, nor the class those of
    // an instance. Unlike Set, which adds a missing field, this fails for unknown names.
    auto& values = m_isClass ? m_class.fields : fields;
    if (auto value = values.find(field); value != values.end())
        return value->second;
    throw MobileError("no such field: " + m_class.name + "." + std::string(field));
}

void SimulatedObject::Set(std::string_view field, MobileValue value)
{
    (m_isClass ? m_class.fields : fields).insert_or_assign(std::string(field), std::move(value));
}

bool SimulatedObject::Has(std::string_view operation, std::string_view signature, bool isStatic) const
{
    auto entry = m_class.operations.find(operation);
    // With the signature "()V" and no static flag in the entry, asking for "()V" succeeds for both
    // kinds, while "(I)V" fails.
    return entry != m_class.operations.end() && entry->second.isStatic.value_or(isStatic) == isStatic &&
           (signature.empty() || entry->second.signature.empty() || entry->second.signature == signature);
}

#include "engine/objects/Class.h"

namespace
{
/// A list through the records themselves, since they register before any container may exist.
struct Registry
{
    std::vector<const Class*> classes;
    std::unordered_map<std::string, const Class*> byName;
    std::recursive_mutex mutex; ///< describing one class may ask for another
};

Registry& TheRegistry()
{
    static Registry registry;
    return registry;
}

std::string WithColons(std::string_view name)
{
    std::string result;
    for (char c : name)
        c == '.' ? result += "::" : result += c;
    return result;
}

bool SameInputs(const Operation& operation, int inputs)
{
    return inputs < 0 || (inputs >= operation.required() && inputs <= operation.inputs());
}
} // namespace

int Operation::inputs() const
{
    int count = 0;
    for (const Parameter& parameter : parameters)
        count += parameter.passing != Passing::Out;
    return count;
}

Class::Class(const Setup& setup) : m_setup(setup)
{
    if (m_setup.base)
    {
        m_base = &m_setup.base();
        m_ancestors = m_base->m_ancestors;
    }
    m_depth = m_ancestors.size();
    m_ancestors.push_back(this);

    std::lock_guard lock(TheRegistry().mutex);
    TheRegistry().classes.push_back(this);
    TheRegistry().byName.emplace(m_setup.name, this);
}

const Class& Class::Described() const
{
    if (m_described.load(std::memory_order_acquire))
        return *this;
    std::lock_guard lock(TheRegistry().mutex);
    if (!m_described.load(std::memory_order_relaxed))
    {
        auto& self = const_cast<Class&>(*this);
        if (m_base)
            self.m_executionOrder = m_base->executionOrder();
        m_setup.describe(self);
        for (auto more : m_extensions)
            more(self);
        m_described.store(true, std::memory_order_release);
    }
    return *this;
}

void Class::Extend(const Class& record, void (*more)(Class&))
{
    const_cast<Class&>(record).m_extensions.push_back(more);
}

const Class* Class::Find(std::string_view name)
{
    Registry& registry = TheRegistry();
    std::lock_guard lock(registry.mutex);
    std::string wanted = WithColons(name);
    if (auto at = registry.byName.find(wanted); at != registry.byName.end())
        return at->second;
    // Second names are rare; they come to light when the classes are described.
    for (const Class* candidate : registry.classes)
        for (std::string_view alias : candidate->aliases())
            if (WithColons(alias) == wanted)
            {
                registry.byName.emplace(wanted, candidate);
                return candidate;
            }
    return nullptr;
}

std::vector<const Class*> Class::All()
{
    std::lock_guard lock(TheRegistry().mutex);
    return TheRegistry().classes;
}

bool Class::HasInterface(const Class& other) const
{
    for (const Class* at = this; at; at = at->m_base)
        for (auto interface : at->Described().m_interfaces)
            if (interface().Is(other))
                return true;
    return false;
}

const Property* Class::FindProperty(std::string_view name) const
{
    for (const Class* at = this; at; at = at->m_base)
        for (const Property& property : at->properties())
            if (property.name == name)
                return &property;
    return nullptr;
}

const Operation* Class::FindOperation(std::string_view name, int inputs) const
{
    for (const Class* at = this; at; at = at->m_base)
        for (const Operation& operation : at->operations())
            if (operation.name == name && SameInputs(operation, inputs))
                return &operation;
    return nullptr;
}

const EnumValue* Class::FindValue(std::string_view name) const
{
    for (const EnumValue& value : values())
        if (value.name == name)
            return &value;
    return nullptr;
}

const EnumValue* Class::FindValue(std::int64_t number) const
{
    for (const EnumValue& value : values())
        if (value.value == number)
            return &value;
    return nullptr;
}

const std::vector<const Property*>& Class::contentFields() const
{
    std::lock_guard lock(TheRegistry().mutex);
    if (m_contentFields.empty())
    {
        if (m_base)
            m_contentFields = m_base->contentFields();
        for (const Property& property : properties())
            if (property.marks & Marks::Content)
                m_contentFields.push_back(&property);
    }
    return m_contentFields;
}

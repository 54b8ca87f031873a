/*
 * Builds the records that describe classes and answers look-ups by name. Making a record only
 * links it to its base and enters it in a registry; its members are filled in when an accessor
 * first goes through `Described`, so extensions must arrive between these two moments. One
 * recursive mutex guards the registry and the filling. Searches for properties and operations
 * start at the class itself and climb through its bases, so the nearest match counts.
 */
#include "engine/objects/Class.h"

namespace
{
/// Made at first use, since the records register before main runs, and never ended, like them.
struct Registry
{
    std::vector<const Class*> classes;
    std::unordered_map<std::string_view, const Class*> byName; ///< second names too, once they are known
    // Owns the converted names, since the map's keys are only views. A deque leaves its strings in
    // place as it grows; a vector would move them and the views would dangle.
    std::deque<std::string> secondNames;
    std::size_t searched = 0;   ///< classes whose second names are known
    std::recursive_mutex mutex; ///< describing one class may ask for another
};

Registry& TheRegistry()
{
    static Registry& registry = *new Registry;
    return registry;
}

std::string WithColons(std::string_view name)
{
    std::string result;
    for (char c : name)
        c == '.' ? result += "::" : result += c;
    return result;
}
} // namespace

Defaults::Defaults(std::initializer_list<Value> values)
{
    // Only points into the array behind the braces, which ends with the full expression. The
    // values must be copied before that, as `Class::Add` does.
    first = values.begin();
    last = values.end();
}

Defaults::Defaults(const std::vector<Value>& values) : first(values.data()), last(first + values.size()) {}

int Operation::inputs() const
{
    int count = 0;
    for (const Parameter& parameter : parameters)
        count += parameter.passing != Passing::Out;
    return count;
}

bool Operation::Takes(int count) const
{
    // With 3 inputs and 1 default, counts 2 and 3 are taken. The cast keeps the subtraction
    // signed, so more defaults than inputs give a negative lower limit instead of a huge one.
    int most = inputs();
    return count <= most && count >= most - static_cast<int>(defaults.size());
}

const Class& Class::Make(const Setup& setup)
{
    return *new Class(setup);
}

Class::Class(const Setup& setup) : m_setup(setup)
{
    // Checked before the record enters the registry, so that a refused one leaves no pointer
    // there.
    if (!m_setup.startsWithBase)
        throw std::logic_error(std::string(m_setup.name) + " must name its interfaces after its engine base");
    if (m_setup.base)
    {
        m_base = &m_setup.base();
        m_ancestors = m_base->m_ancestors;
    }
    // The depth is the class's own index among its ancestors: 0 for a root, 2 for a grandchild of
    // one. `Is` relies on this to test for a base class with one comparison.
    m_depth = m_ancestors.size();
    m_ancestors.push_back(this);

    std::lock_guard lock(TheRegistry().mutex);
    TheRegistry().classes.push_back(this);
    // If the name is taken, the first class keeps it, though both are in `classes`. The key is a
    // view, so its characters must outlive the registry.
    TheRegistry().byName.emplace(m_setup.name, this);
}

void Class::Add(const Property& property)
{
    m_properties.push_back(property);
}

void Class::AddField(std::string_view name, const Type& type, int marks, std::ptrdiff_t offset)
{
    m_properties.push_back(
        {name, &type, static_cast<std::uint8_t>(marks), false, static_cast<std::int32_t>(offset)});
}

void Class::Add(std::vector<Operation>& to, std::string_view name, Invoker invoke, const Type& result,
                const Parameter* parameters, int count, bool isStatic, Defaults defaults)
{
    // The parameters are kept as a span and must outlive the record, while the defaults are
    // copied.
    to.push_back({name,
                  invoke,
                  &result,
                  {parameters, static_cast<std::size_t>(count)},
                  isStatic,
                  {defaults.first, defaults.last}});
}

void Class::Add(std::string_view name, Value constant)
{
    m_constants.emplace_back(name, std::move(constant));
}

void Class::Add(std::string_view name, std::int64_t value)
{
    m_values.push_back({name, value});
}

const Class& Class::Described() const
{
    // Pairs with the release store below: a thread that sees true also sees all members written
    // before it, without taking the mutex.
    if (m_described.load(std::memory_order_acquire))
        return *this;
    std::lock_guard lock(TheRegistry().mutex);
    if (!m_described.load(std::memory_order_relaxed))
    {
        auto& self = const_cast<Class&>(*this);
        // Comes before `describe`, which can then replace the inherited order.
        if (m_base)
            self.m_executionOrder = m_base->executionOrder();
        // The flag is still false here, so a describer must not use the accessors of its own
        // record: they would start the description again.
        m_setup.describe(self);
        for (auto more : m_extensions)
            more(self);
        if (m_base)
            self.m_contentFields = m_base->contentFields();
        // Runs after the extensions, because the list points into `m_properties`, and a property
        // added later could move them all.
        for (const Property& property : m_properties)
            if (property.marks & Marks::Content)
                self.m_contentFields.push_back(&property);
        m_described.store(true, std::memory_order_release);
    }
    return *this;
}

void Class::Extend(const Class& record, void (*more)(Class&))
{
    // An extension added after the description would never run, so it is refused rather than lost.
    if (record.m_described)
        throw std::logic_error(std::string(record.name()) + " is in use already and cannot get more members");
    const_cast<Class&>(record).m_extensions.push_back(more);
}

const Class* Class::Find(std::string_view name)
{
    // Declared outside the `if`, since `name` may point into it until the function returns.
    std::string converted;
    if (name.find('.') != std::string_view::npos)
        name = converted = WithColons(name);

    Registry& registry = TheRegistry();
    std::lock_guard lock(registry.mutex);
    if (auto at = registry.byName.find(name); at != registry.byName.end())
        return at->second;
    if (registry.searched == registry.classes.size())
        return nullptr;
    // Second names are rare; they come to light when the classes are described.
    for (; registry.searched < registry.classes.size(); ++registry.searched)
        for (std::string_view alias : registry.classes[registry.searched]->aliases())
            registry.byName.emplace(registry.secondNames.emplace_back(WithColons(alias)),
                                    registry.classes[registry.searched]);
    // The mutex is recursive, so the repeat can lock it again. It finds the name among the new
    // ones or, with no class left to search, returns null.
    return Find(name);
}

std::vector<const Class*> Class::All()
{
    std::lock_guard lock(TheRegistry().mutex);
    return TheRegistry().classes;
}

bool Class::HasInterface(const Class& other) const
{
    // An interface also counts when it derives from the one asked for or lists it itself, since
    // `Is` leads back here.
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

bool Class::isRecord() const
{
    // The class must derive directly from a root. Having no operations at all is fine, but a
    // single one that is not static rules it out.
    return m_base && !m_base->m_base && !isValue() && !isAbstract() && !contentFields().empty() &&
           std::ranges::all_of(operations(), &Operation::isStatic) &&
           std::ranges::any_of(contentFields(),
                               [](const Property* field) { return field->marks & Marks::Write; });
}

bool Class::IsUnused(std::string_view field) const
{
    for (const Class* at = this; at; at = at->m_base)
        if (const auto& names = at->Described().m_unused;
            std::find(names.begin(), names.end(), field) != names.end())
            return true;
    return false;
}

const Operation* Class::FindOperation(std::string_view name, int inputs) const
{
    // A negative count takes the first operation of that name. Otherwise one that does not fit is
    // passed over: for 1 argument, a nearer operation that needs 2 does not hide a base's that
    // takes 1.
    for (const Class* at = this; at; at = at->m_base)
        for (const Operation& operation : at->operations())
            if (operation.name == name && (inputs < 0 || operation.Takes(inputs)))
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
    // When several names share a number, the one registered first is returned.
    for (const EnumValue& value : values())
        if (value.value == number)
            return &value;
    return nullptr;
}

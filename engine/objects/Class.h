#pragma once

#include "engine/objects/Type.h"

#include <span>
#include <variant>

class Component;
/// Variant for values of no fixed type: default arguments, and fixed arguments of listeners in content.
using Value = std::variant<std::nullptr_t, bool, std::int64_t, double, std::string, Ref<Counted>>;

/// Access of content and scripts to a member.
namespace Marks
{
enum : std::uint8_t
{
    Content = 1, ///< set by templates, copied with the object
    Read = 2,    ///< read by scripts
    Write = 4,   ///< written by scripts
    ReadWrite = Read | Write,
    All = Content | ReadWrite
};
}

/// Field, or a getter and setter that look like one.
struct Property
{
    std::string_view name;
    const Type* type;
    std::uint8_t marks;
    bool isStatic = false;
    std::int32_t offset = -1; ///< of a field in the object; a static one has its address in `address`
    void* address = nullptr;
    void (*get)(void* self, void* result) = nullptr; ///< constructs the result
    void (*set)(void* self, void* value) = nullptr;  ///< may move the value away
    const Type* written = nullptr;                   ///< what `set` takes; may differ from what `get` returns

    bool isField() const { return !get && !set; }
    /// Address of the stored value; only for fields.
    void* At(void* self) const { return address ? address : static_cast<char*>(self) + offset; }
};

/// Calls the operation with the addresses of its arguments, in order. Constructs the result.
using Invoker = void (*)(void* self, void* const* arguments, void* result);

enum class Passing : std::uint8_t
{
    In,
    Out,  ///< not passed by scripts, returned after the result
    InOut ///< both
};

struct Parameter
{
    const Type* type;
    Passing passing;
};

/// Default arguments for a registration: {1.0, true}, or a list that several operations share.
struct Defaults
{
    Defaults() = default;
    Defaults(std::initializer_list<Value> values);
    Defaults(const std::vector<Value>& values);

    const Value* first = nullptr;
    const Value* last = nullptr;
};

struct Operation
{
    std::string_view name;
    Invoker invoke;
    const Type* result;
    std::span<const Parameter> parameters;
    bool isStatic = false;
    std::vector<Value> defaults; ///< for the last parameters

    /// Maximum number of arguments that a script passes; trailing ones with a default can be left out.
    int inputs() const;
    bool Takes(int count) const;
};

struct EnumValue
{
    std::string_view name;
    std::int64_t value;
};

/// Frame steps that a component class may override.
enum Steps : std::uint32_t
{
    StepCreate = 1 << 0,
    StepEnable = 1 << 1,
    StepDisable = 1 << 2,
    StepStart = 1 << 3,
    StepFixedUpdate = 1 << 4,
    StepUpdate = 1 << 5,
    StepLateUpdate = 1 << 6,
    StepDestroy = 1 << 7,
    StepPause = 1 << 8,
    StepFocus = 1 << 9,
    StepQuit = 1 << 10,
    StepMoved = 1 << 11,
    StepParentChanged = 1 << 12
};

/// Reflection data of a registered class, for all access by name. It is filled at its first use and
/// never changes afterwards, so any thread may read it.
class Class
{
public:
    enum Nature : std::uint8_t
    {
        Objects,
        Values,
        Interface
    };
    struct Setup
    {
        std::string_view name;
        const Class& (*base)();
        void (*describe)(Class&);
        std::uint32_t size;
        Nature nature;
        bool startsWithBase = true;
    };
    /// Registers a class. The record is never freed, so that objects may end at any time.
    static const Class& Make(const Setup& setup);

    /// Adds members from another layer. Only before the record's first use, at program start.
    static void Extend(const Class& record, void (*more)(Class&));

    /// Finds a class by name, with "::" or "."; null when there is none.
    static const Class* Find(std::string_view name);
    static std::vector<const Class*> All();

    std::string_view name() const { return m_setup.name; }
    const Class* base() const { return m_base; }
    std::uint32_t size() const { return m_setup.size; }
    std::uint32_t steps() const { return Described().m_steps; }
    int executionOrder() const { return Described().m_executionOrder; }
    /// Other names of the same class.
    const std::vector<std::string_view>& aliases() const { return Described().m_aliases; }

    bool Is(const Class& other) const
    {
        return (other.m_depth < m_ancestors.size() && m_ancestors[other.m_depth] == &other) ||
               (other.isInterface() && HasInterface(other));
    }

    /// Members of the class itself, in the order registered.
    const std::vector<Property>& properties() const { return Described().m_properties; }
    const std::vector<Operation>& operations() const { return Described().m_operations; }
    const std::vector<std::pair<std::string_view, Value>>& constants() const
    {
        return Described().m_constants;
    }
    const std::vector<EnumValue>& values() const { return Described().m_values; }
    const std::vector<Operation>& constructors() const { return Described().m_constructors; }

    /// Finds a member of the class or its bases; the nearest class wins.
    const Property* FindProperty(std::string_view name) const;
    const Operation* FindOperation(std::string_view name, int inputs = -1) const;
    const EnumValue* FindValue(std::string_view name) const;
    const EnumValue* FindValue(std::int64_t value) const;
    /// All content fields, those of the bases first.
    const std::vector<const Property*>& contentFields() const { return Described().m_contentFields; }
    /// Whether old content may still hold a field of this name, which is ignored.
    bool IsUnused(std::string_view field) const;

    bool isAbstract() const { return !Described().m_create; }
    /// Creates an object without an owner; null when the class is abstract.
    Counted* Create() const { return isAbstract() ? nullptr : m_create(); }
    bool isInterface() const { return m_setup.nature == Interface; }
    /// Whether values are copied like numbers. Objects are passed by reference.
    bool isValue() const { return m_setup.nature == Values; }
    /// Whether the class has nothing but fields that scripts may write. They may pass a table with these instead.
    bool isRecord() const;
    /// For a value class whose default value scripts can create.
    const Type* valueType() const { return Described().m_valueType; }

private:
    template <class T>
    friend class ClassBuilder;

    explicit Class(const Setup& setup);

    // Called by every registration; not inline, to keep registrations quick to compile.
    void Add(const Property& property);
    void AddField(std::string_view name, const Type& type, int marks, std::ptrdiff_t offset);
    static void Add(std::vector<Operation>& to, std::string_view name, Invoker invoke, const Type& result,
                    const Parameter* parameters, int count, bool isStatic, Defaults defaults);
    void Add(std::string_view name, Value constant);
    void Add(std::string_view name, std::int64_t value);

    const Class& Described() const;
    bool HasInterface(const Class& other) const;

    Setup m_setup;
    const Class* m_base = nullptr;
    std::size_t m_depth = 0;
    std::vector<const Class*> m_ancestors; ///< from the root to the class itself
    mutable std::atomic<bool> m_described = false;

    std::vector<void (*)(Class&)> m_extensions;
    std::vector<const Class& (*)()> m_interfaces;
    std::vector<Property> m_properties;
    std::vector<Operation> m_operations;
    std::vector<Operation> m_constructors;
    std::vector<EnumValue> m_values;
    std::vector<std::pair<std::string_view, Value>> m_constants;
    std::vector<std::string_view> m_aliases;
    std::vector<const Property*> m_contentFields;
    std::vector<std::string_view> m_unused;
    Counted* (*m_create)() = nullptr;
    const Type* m_valueType = nullptr;
    std::uint32_t m_steps = 0;
    int m_executionOrder = 0;
};

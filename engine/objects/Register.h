#pragma once

// Included by the .cpp files that register a class; see REGISTER below. Kept thin: every class of the
// client compiles it.

#include "engine/objects/Class.h"

#include <tuple>

#define REGISTER_JOIN2(a, b) a##b
#define REGISTER_JOIN(a, b) REGISTER_JOIN2(a, b)
/// Registers the class at program start, since content may name a class that no code has used yet.
#define REGISTER_AT_START(Type)                                                                              \
    [[maybe_unused]] static const Class& REGISTER_JOIN(s_registered, __LINE__) = ClassOf<Type>();

/// In the .cpp: REGISTER(XBlink, Component) { c.Field<&XBlink::interval>("interval"); }
/// The second name is the base, left out for value types. The class gets its full name, with namespaces.
#define REGISTER(Type, ...)                                                                                  \
    const Class& Type::StaticClass()                                                                         \
    {                                                                                                        \
        static const Class& record = Class::Make(ClassBuilder<Type>::template Setup<__VA_ARGS__>());         \
        return record;                                                                                       \
    }                                                                                                        \
    REGISTER_AT_START(Type)                                                                                  \
    void Type::DescribeClass([[maybe_unused]] ClassBuilder<Type>& c)

/// REGISTER_ENUM(Weather) { c.Value("Sunny", Weather::Sunny); }
#define REGISTER_ENUM(Type) REGISTER_FOREIGN(Type, detail::FullName<Type>())

/// Adds members to a class of another layer: EXTEND(Transform) { c.Operation<&SetLayer>("SetLayer"); }
#define EXTEND(Type)                                                                                         \
    static void REGISTER_JOIN(Extend, __LINE__)(ClassBuilder<Type> & c);                                     \
    [[maybe_unused]] static const bool REGISTER_JOIN(s_extended, __LINE__) =                                 \
        ClassBuilder<Type>::template Extend<&REGISTER_JOIN(Extend, __LINE__)>();                             \
    static void REGISTER_JOIN(Extend, __LINE__)(ClassBuilder<Type> & c)

/// For types that cannot declare their own record.
#define REGISTER_FOREIGN(Type, name)                                                                         \
    static void REGISTER_JOIN(Describe, __LINE__)(ClassBuilder<Type> & c);                                   \
    template <>                                                                                              \
    const Class& ClassOf<Type>()                                                                             \
    {                                                                                                        \
        static const Class& record = Class::Make(                                                            \
            ClassBuilder<Type>::template ForeignSetup<&REGISTER_JOIN(Describe, __LINE__)>(name));            \
        return record;                                                                                       \
    }                                                                                                        \
    REGISTER_AT_START(Type)                                                                                  \
    static void REGISTER_JOIN(Describe, __LINE__)(ClassBuilder<Type> & c)

/// Argument that scripts pass and get back changed.
template <class T>
struct InOut
{
    T& value;
    operator T&() const { return value; }
};

namespace detail
{
/// Full name such as "RirUdero::XAvatar", from the compiler's name of this function.
template <class T>
consteval std::string_view FullName()
{
    std::string_view text = __PRETTY_FUNCTION__;
    std::size_t start = text.find("T = ") + 4;
    text = text.substr(start, text.find_first_of(";]", start) - start);
    // Classes of one file are known by their plain name.
    constexpr std::string_view c_unnamed = "{anonymous}::";
    return text.starts_with(c_unnamed) ? text.substr(c_unnamed.size()) : text;
}

template <class T>
constexpr bool c_isCounted = std::is_base_of_v<Counted, T>;
template <class T>
constexpr bool c_isContainer = false;
template <class T, class... Rest>
constexpr bool c_isContainer<std::vector<T, Rest...>> = true;
template <class K, class... Rest>
constexpr bool c_isContainer<std::map<K, Rest...>> = true;
template <class K, class... Rest>
constexpr bool c_isContainer<std::unordered_map<K, Rest...>> = true;

/// How a parameter lies in memory between the script and the call, and how the call gets it.
template <class P>
struct Argument
{
    using Stored = std::remove_cvref_t<P>;
    static constexpr Passing passing =
        std::is_lvalue_reference_v<P> && !std::is_const_v<std::remove_reference_t<P>> ? Passing::Out
                                                                                      : Passing::In;
    static constexpr const Type* type = &TypeOf<Stored>();
    static P Get(void* at)
    {
        if constexpr (std::is_lvalue_reference_v<P>)
            return *static_cast<Stored*>(at);
        else
            return std::move(*static_cast<Stored*>(at));
    }
};

template <class T>
struct Argument<T*>
{
    static constexpr Passing passing = Passing::In;
    static constexpr const Type* type = &TypeOf<T*>();
    static T* Get(void* at)
    {
        Counted* object = *static_cast<Counted**>(at);
        if constexpr (c_isCounted<T>)
            return static_cast<T*>(object);
        else
            return dynamic_cast<T*>(object);
    }
};

/// Lists and maps are passed by reference: to a view's own container, or to one made from a table.
template <class T>
requires c_isContainer<std::remove_const_t<T>>
struct Argument<T&>
{
    using Container = std::remove_const_t<T>;
    static constexpr Passing passing = Passing::In;
    static constexpr const Type* type = &TypeOf<InPlace<Container>>();
    static T& Get(void* at) { return *static_cast<InPlace<Container>*>(at)->container; }
};

template <>
struct Argument<const Class*>
{
    static constexpr Passing passing = Passing::In;
    static constexpr const Type* type = &TypeOf<const Class*>();
    static const Class* Get(void* at) { return *static_cast<const Class**>(at); }
};

template <>
struct Argument<const Class&>
{
    static constexpr Passing passing = Passing::In;
    static constexpr const Type* type = &TypeOf<const Class*>();
    static const Class& Get(void* at)
    {
        if (const Class* kind = *static_cast<const Class**>(at))
            return *kind;
        throw std::invalid_argument("a class is expected");
    }
};

[[noreturn]] void ThrowNone(const Class& wanted);

template <class T>
requires c_isCounted<std::remove_const_t<T>>
struct Argument<T&>
{
    static constexpr Passing passing = Passing::In;
    static constexpr const Type* type = &TypeOf<T*>();
    static T& Get(void* at)
    {
        if (T* object = Argument<T*>::Get(at))
            return *object;
        ThrowNone(ClassOf<std::remove_const_t<T>>());
    }
};

template <class T>
struct Argument<InOut<T>>
{
    static constexpr Passing passing = Passing::InOut;
    static constexpr const Type* type = &TypeOf<T>();
    static InOut<T> Get(void* at) { return {*static_cast<T*>(at)}; }
};

/// Result as scripts get it. A string or container returned by reference is not copied: it must be part
/// of the object that was asked, or last as long as the program.
template <class R>
auto ToStored(R&& value)
{
    using Plain = std::remove_cvref_t<R>;
    if constexpr (std::is_pointer_v<Plain> && !std::is_same_v<Plain, const Class*>)
        return dynamic_cast<Counted*>(const_cast<std::remove_const_t<std::remove_pointer_t<Plain>>*>(value));
    else if constexpr (c_isCounted<Plain>)
        return static_cast<Counted*>(const_cast<Plain*>(&value));
    else if constexpr (std::is_lvalue_reference_v<R> && std::is_same_v<Plain, std::string>)
        return std::string_view(value);
    else if constexpr (std::is_lvalue_reference_v<R> && c_isContainer<Plain>)
        return InPlace<Plain>{const_cast<Plain*>(&value)};
    else
        return Plain(std::forward<R>(value));
}

template <class R>
constexpr const Type* ResultType()
{
    using Plain = std::remove_cvref_t<R>;
    if constexpr (std::is_void_v<R>)
        return &TypeOf<void>();
    else if constexpr (c_isCounted<Plain>)
        return &TypeOf<Plain*>();
    else if constexpr (std::is_lvalue_reference_v<R> && std::is_same_v<Plain, std::string>)
        return &TypeOf<std::string_view>();
    else if constexpr (std::is_lvalue_reference_v<R> && c_isContainer<Plain>)
        return &TypeOf<InPlace<Plain>>();
    else
        return &TypeOf<Plain>();
}

template <class T>
T& Self(void* self)
{
    if constexpr (c_isCounted<T>)
        return *static_cast<T*>(static_cast<Counted*>(self));
    else if constexpr (std::is_polymorphic_v<T>) // an interface: its address is not the object's
        return dynamic_cast<T&>(*static_cast<Counted*>(self));
    else
        return *static_cast<T*>(self);
}

// The compiler takes a member of a second base for another object's.
#pragma GCC diagnostic push
#pragma GCC diagnostic ignored "-Wstrict-aliasing"

/// Calls a function with the addresses of its arguments. A non-static one is a member, or a plain function
/// that takes the object first.
template <bool IsStatic, class R, class Indices, class... P>
struct Call;
template <bool IsStatic, class R, std::size_t... I, class... P>
struct Call<IsStatic, R, std::index_sequence<I...>, P...>
{
    using Result = R;
    static constexpr bool isStatic = IsStatic;
    static constexpr int count = sizeof...(P);
    static constexpr Parameter parameters[]{{Argument<P>::type, Argument<P>::passing}..., {}};

    template <class Owner, auto F>
    static R Run([[maybe_unused]] void* self, [[maybe_unused]] void* const* arguments)
    {
        if constexpr (isStatic)
            return F(Argument<P>::Get(arguments[I])...);
        else if constexpr (std::is_member_function_pointer_v<decltype(F)>)
            return (Self<Owner>(self).*F)(Argument<P>::Get(arguments[I])...);
        else
            return F(Self<Owner>(self), Argument<P>::Get(arguments[I])...);
    }

    template <class Owner, auto F>
    static void Invoke(void* self, void* const* arguments, [[maybe_unused]] void* result)
    {
        if constexpr (std::is_void_v<R>)
            Run<Owner, F>(self, arguments);
        else
            new (result) auto(ToStored<R>(Run<Owner, F>(self, arguments)));
    }
};

#pragma GCC diagnostic pop

template <class R, class... P>
using MemberCall = Call<false, R, std::index_sequence_for<P...>, P...>;
template <class R, class... P>
using FreeCall = Call<true, R, std::index_sequence_for<P...>, P...>;

template <class Owner, class C, class R, class... P>
MemberCall<R, P...> CallOf(R (C::*)(P...));
template <class Owner, class C, class R, class... P>
MemberCall<R, P...> CallOf(R (C::*)(P...) const);
template <class Owner, class R, class... P>
FreeCall<R, P...> CallOf(R (*)(P...));
template <class Owner, class First, class R, class... P>
requires std::is_base_of_v<std::remove_const_t<First>, Owner> MemberCall<R, P...> CallOf(R (*)(First&, P...));

template <class Owner, auto F>
auto CallFor()
{
    if constexpr (std::is_class_v<decltype(F)>)
        return decltype(CallOf<Owner>(+F))();
    else
        return decltype(CallOf<Owner>(F))();
}

/// Whether T and its `Counted` base have the same address, which the binding relies on.
template <class T>
bool StartsWithBase()
{
    if constexpr (std::is_base_of_v<Counted, T>)
    {
        auto* anywhere = reinterpret_cast<T*>(std::uintptr_t(4096));
        return static_cast<void*>(static_cast<Counted*>(anywhere)) == anywhere;
    }
    return true;
}

template <class M>
struct FieldOf;
template <class C, class F>
struct FieldOf<F C::*>
{
    using Type = F;
};

} // namespace detail

namespace detail
{
template <class... P>
struct OverloadPicker
{
    template <class R, class C>
    constexpr auto operator()(R (C::*member)(P...)) const
    {
        return member;
    }
    template <class R, class C>
    constexpr auto operator()(R (C::*member)(P...) const) const
    {
        return member;
    }
    template <class R>
    constexpr auto operator()(R (*function)(P...)) const
    {
        return function;
    }
};
} // namespace detail

/// Selects an overload: c.Operation<Overload<int, float>(&X::Play)>("Play").
template <class... P>
constexpr detail::OverloadPicker<P...> Overload{};

/// Registers what scripts, content and tools see of T. Names are exactly those that scripts write.
template <class T>
class ClassBuilder
{
public:
    explicit ClassBuilder(Class& record) : m_record(record)
    {
        if constexpr (std::is_base_of_v<Counted, T>)
        {
            if constexpr (requires { new T(); })
                record.m_create = []() -> Counted* { return new T(); };
            if constexpr (std::is_base_of_v<Component, T>)
                record.m_steps = FindSteps();
        }
        else if constexpr (std::is_copy_constructible_v<T> && std::is_default_constructible_v<T> &&
                           !std::is_enum_v<T> && !std::is_empty_v<T>)
            record.m_valueType = &TypeOf<T>();
    }

    /// Registers a data member. Content sets and copies it, scripts read and write it, unless marks say less.
    template <auto Member>
    void Field(std::string_view name, int marks = Marks::All)
    {
        using Type = typename detail::FieldOf<decltype(Member)>::Type;
        // A pointer to a data member is its distance from the object's start.
        auto offset = std::bit_cast<std::ptrdiff_t>(static_cast<Type T::*>(Member));
        if constexpr (requires { typename Type::Overridden; })
        {
            using Value = typename Type::Overridden;
            // Assigning the value that was read has to change nothing.
            Property<[](const T& self) { return (self.*Member).beneath(); },
                     [](T& self, Value value) { self.*Member = std::move(value); }>(name, marks);
        }
        else
            m_record.AddField(name, TypeOf<Type>(), marks, offset);
    }

    /// Registers a data member with different names for content and for scripts.
    template <auto Member>
    void Field(std::string_view contentName, std::string_view scriptName)
    {
        Field<Member>(contentName, Marks::Content);
        Field<Member>(scriptName, Marks::ReadWrite);
    }

    /// Field names that old content may still have: accepted and ignored.
    void Unused(std::initializer_list<std::string_view> names)
    {
        m_record.m_unused.insert(m_record.m_unused.end(), names.begin(), names.end());
    }

    /// Registers a callback that scripts assign. It is never copied with the object.
    template <auto Member>
    void Callback(std::string_view name)
    {
        Field<Member>(name, Marks::ReadWrite);
    }

    /// Registers a getter, and a setter if scripts may write; content uses it too when marked so.
    template <auto Get, auto Set = nullptr>
    void Property(std::string_view name, int marks = Marks::ReadWrite)
    {
        using Getter = decltype(detail::CallFor<T, Get>());
        ::Property property{name, detail::ResultType<typename Getter::Result>(), Marks::Read,
                            Getter::isStatic};
        property.get = [](void* self, void* result)
        { Getter::template Invoke<T, Get>(self, nullptr, result); };
        if constexpr (!std::is_null_pointer_v<decltype(Set)>)
            SetWith<Set>(property, marks);
        m_record.Add(property);
    }

    /// Registers a property that scripts can write, but not read.
    template <auto Set>
    void WriteOnly(std::string_view name)
    {
        ::Property property{name, nullptr, Marks::Write};
        SetWith<Set>(property, Marks::Write);
        m_record.Add(property);
    }

    /// Registers a member function, a static one, or a plain function that takes the object first. The
    /// defaults belong to the last parameters. Several of one name are overloads.
    template <auto F>
    void Operation(std::string_view name, Defaults defaults = {})
    {
        AddCall<T, F, decltype(detail::CallFor<T, F>())>(m_record.m_operations, name, defaults);
    }

    /// Registers a static variable.
    template <auto Address>
    void Static(std::string_view name, int marks = Marks::ReadWrite)
    {
        auto* address = Address;
        if constexpr (requires { address->stored(); }) // a `State`
            AddStatic(name, address->stored(), marks);
        else
            AddStatic(name, *address, marks);
    }

    /// Registers a named constant: a string or a number.
    void Constant(std::string_view name, ::Value value) { m_record.Add(name, std::move(value)); }

    /// Lets scripts create an instance from these arguments; one without arguments is found automatically.
    template <class... P>
    void Constructor(Defaults defaults = {})
    {
        constexpr auto make = [](P... arguments)
        {
            if constexpr (std::is_base_of_v<Counted, T>)
                return New<T>(std::forward<P>(arguments)...);
            else
                return T{std::forward<P>(arguments)...};
        };
        AddCall<void, make, decltype(detail::CallOf<void>(+make))>(m_record.m_constructors, "new", defaults);
    }

    /// Lets scripts create instances with a function of the class.
    template <auto F>
    void Factory(Defaults defaults = {})
    {
        AddCall<void, F, decltype(detail::CallFor<void, F>())>(m_record.m_constructors, "new", defaults);
        m_record.m_create = nullptr;
    }

    template <class I>
    void Interface()
    {
        m_record.m_interfaces.push_back(&ClassOf<I>);
    }

    void Value(std::string_view name, T value) requires std::is_enum_v<T>
    {
        m_record.Add(name, static_cast<std::int64_t>(value));
    }

    /// Registers another name of the class.
    void Alias(std::string_view name) { m_record.m_aliases.push_back(name); }
    /// Order in `LateUpdate`: lower runs earlier; 0 by default.
    void ExecutionOrder(int order) { m_record.m_executionOrder = order; }

    template <class Base = void>
    static Class::Setup Setup()
    {
        Class::Setup setup{detail::FullName<T>(),
                           nullptr,
                           [](Class& record)
                           {
                               ClassBuilder builder(record);
                               T::DescribeClass(builder);
                           },
                           sizeof(T),
                           std::is_base_of_v<Counted, T> ? Class::Objects
                           : std::is_polymorphic_v<T>    ? Class::Interface
                                                         : Class::Values,
                           detail::StartsWithBase<T>()};
        if constexpr (!std::is_void_v<Base>)
            setup.base = &ClassOf<Base>;
        return setup;
    }

    template <void (*Describe)(ClassBuilder&)>
    static Class::Setup ForeignSetup(std::string_view name)
    {
        return {name, nullptr,
                [](Class& record)
                {
                    ClassBuilder builder(record);
                    Describe(builder);
                },
                sizeof(T), Class::Values};
    }

    template <void (*More)(ClassBuilder&)>
    static bool Extend()
    {
        Class::Extend(ClassOf<T>(),
                      [](Class& record)
                      {
                          ClassBuilder builder(record);
                          More(builder);
                      });
        return true;
    }

private:
    template <class V>
    void AddStatic(std::string_view name, V& variable, int marks)
    {
        using Plain = std::remove_cv_t<V>;
        m_record.Add({name, &TypeOf<Plain>(), static_cast<std::uint8_t>(marks), true, 0,
                      const_cast<Plain*>(&variable)});
    }

    template <class Owner, auto F, class Call>
    static void AddCall(std::vector<::Operation>& to, std::string_view name, Defaults defaults)
    {
        Class::Add(to, name, &Call::template Invoke<Owner, F>, *detail::ResultType<typename Call::Result>(),
                   Call::parameters, Call::count, Call::isStatic, defaults);
    }

    template <auto Set>
    void SetWith(::Property& property, int marks)
    {
        using Setter = decltype(detail::CallFor<T, Set>());
        static_assert(Setter::count == 1, "a setter takes the value");
        property.written = Setter::parameters[0].type;
        property.marks = static_cast<std::uint8_t>(property.marks | marks);
        property.set = [](void* self, void* value) { Setter::template Run<T, Set>(self, &value); };
    }

    // A step counts as overridden when its name leads to another class than Component. One that the class
    // overloads has no single type, and counts too.
    static constexpr std::uint32_t FindSteps()
    {
        std::uint32_t steps = 0;
#define VIRAD_STEP(name, step, ...)                                                                          \
    if constexpr (requires { &T::name; })                                                                    \
    {                                                                                                        \
        if constexpr (!std::is_same_v<decltype(&T::name), void (Component::*)(__VA_ARGS__)>)                 \
            steps |= step;                                                                                   \
    }                                                                                                        \
    else                                                                                                     \
        steps |= step;
        VIRAD_STEP(OnCreate, StepCreate)
        VIRAD_STEP(OnEnable, StepEnable)
        VIRAD_STEP(OnDisable, StepDisable)
        VIRAD_STEP(Start, StepStart)
        VIRAD_STEP(FixedUpdate, StepFixedUpdate)
        VIRAD_STEP(Update, StepUpdate)
        VIRAD_STEP(LateUpdate, StepLateUpdate)
        VIRAD_STEP(OnDestroy, StepDestroy)
        VIRAD_STEP(OnPause, StepPause, bool)
        VIRAD_STEP(OnFocus, StepFocus, bool)
        VIRAD_STEP(OnQuit, StepQuit)
        VIRAD_STEP(OnMoved, StepMoved)
        VIRAD_STEP(OnParentChanged, StepParentChanged)
#undef VIRAD_STEP
        return steps;
    }

    Class& m_record;
};

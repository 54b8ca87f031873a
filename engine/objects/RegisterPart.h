#pragma once

// Beside Register.h, which every class of the client compiles: few have parts.

#include "engine/objects/Register.h"

namespace detail
{
template <class M>
struct MemberOf;
template <class C, class F>
struct MemberOf<F C::*>
{
    using Owner = C;
    using Type = F;
};

/// A pointer to a data member is its distance from the object's start.
template <class C, class F>
std::ptrdiff_t OffsetOf(F C::*member)
{
    return std::bit_cast<std::ptrdiff_t>(member);
}

/// From an object to a part of it, or to a part of that.
template <auto First, auto... Rest>
struct WayTo
{
    using Owner = typename MemberOf<decltype(First)>::Owner;

    static auto& In(Owner& owner)
    {
        if constexpr (sizeof...(Rest) == 0)
            return owner.*First;
        else
            return WayTo<Rest...>::In(owner.*First);
    }
    static std::ptrdiff_t Offset()
    {
        if constexpr (sizeof...(Rest) == 0)
            return OffsetOf(First);
        else
            return OffsetOf(First) + WayTo<Rest...>::Offset();
    }
};

/// An operation of the part, as one that takes the owner first.
template <class Way, auto F>
struct PartCall;
template <class Way, class P, class R, class... A, R (P::*F)(A...)>
struct PartCall<Way, F>
{
    static R Run(typename Way::Owner& owner, A... arguments)
    {
        return (Way::In(owner).*F)(std::forward<A>(arguments)...);
    }
};
template <class Way, class P, class R, class... A, R (P::*F)(A...) const>
struct PartCall<Way, F>
{
    static R Run(typename Way::Owner& owner, A... arguments)
    {
        return (Way::In(owner).*F)(std::forward<A>(arguments)...);
    }
};
} // namespace detail

/// Registers members of a part that an object holds by value. Scripts know them as the object's own:
///
///     Through<&Ship::engine> engine(c);
///     engine.Field<&Engine::power>("power");
///
/// For a part of a part name both: Through<&Ship::engine, &Engine::pump>.
template <auto... Parts>
struct PartOf;
template <auto... Parts>
using Through = ClassBuilder<PartOf<Parts...>>;

template <auto... Parts>
class ClassBuilder<PartOf<Parts...>>
{
    using Way = detail::WayTo<Parts...>;
    using Owner = typename Way::Owner;

public:
    explicit ClassBuilder(ClassBuilder<Owner>& owner) : m_owner(owner) {}

    template <auto Member>
    void Field(std::string_view name, int marks = Marks::All)
    {
        using Type = typename detail::MemberOf<decltype(Member)>::Type;
        using Part = std::remove_reference_t<decltype(Way::In(std::declval<Owner&>()))>;
        // The record is being filled, and belongs to nobody else until then.
        const_cast<Class&>(ClassOf<Owner>())
            .AddField(name, TypeOf<Type>(), marks,
                      Way::Offset() + detail::OffsetOf(static_cast<Type Part::*>(Member)));
    }

    template <auto Member>
    void Callback(std::string_view name)
    {
        Field<Member>(name, Marks::ReadWrite);
    }

    template <auto Get, auto Set = nullptr>
    void Property(std::string_view name)
    {
        if constexpr (std::is_null_pointer_v<decltype(Set)>)
            m_owner.template Property<&detail::PartCall<Way, Get>::Run>(name);
        else
            m_owner.template Property<&detail::PartCall<Way, Get>::Run, &detail::PartCall<Way, Set>::Run>(
                name);
    }

    template <auto F>
    void Operation(std::string_view name, Defaults defaults = {})
    {
        m_owner.template Operation<&detail::PartCall<Way, F>::Run>(name, defaults);
    }

private:
    ClassBuilder<Owner>& m_owner;
};

#pragma once

#include "engine/objects/Ref.h"

#include <array>
#include <cstdint>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

/// Kind of a registered value, by which scripts, content, copies and JSON handle all types alike.
enum class Kind : std::uint8_t
{
    None,
    Bool,
    Integer, ///< of any size, signed or not
    Float,
    Double,
    Text,
    TextView,     ///< argument that is only read during the call
    OptionalText, ///< null and "" differ
    Enum,
    Vector,    ///< up to four named floats: vectors, rotations, colours, rectangles
    Record,    ///< any other value type, copied as a whole
    Reference, ///< Ref<T>
    Backward,  ///< Weak<T>
    Pointer,   ///< T*, as argument or result only
    List,
    Map,
    Shared,    ///< Ref<Shared<C>>: a list or map with several owners
    InPlace,   ///< list or map that a getter returned by reference; holds its address
    Callback,  ///< Action
    ClassName, ///< const Class*: a class as an argument
    Script     ///< script value of any type: a table, a function, ...
};

struct Type;

struct ListOps
{
    std::size_t (*size)(const void* list);
    void* (*at)(void* list, std::size_t index);
    void (*insert)(void* list, std::size_t index); ///< inserts a default value; null for fixed lengths
    void (*erase)(void* list, std::size_t index);
};

struct MapOps
{
    using Visit = void (*)(void* context, const void* key, void* value);

    std::size_t (*size)(const void* map);
    void* (*find)(void* map, const void* key);
    void* (*obtain)(void* map, const void* key); ///< returns the value, inserted if it is missing
    void (*erase)(void* map, const void* key);
    void (*each)(void* map, void* context, Visit visit); ///< the map must not change meanwhile
};

class CallbackBase;
class CallbackListener;
class ScriptFunction;
class SharedContainer;
struct lua_State;

struct ScriptOps
{
    void (*push)(lua_State* state, const void* value);
    void (*read)(lua_State* state, int index, void* value); ///< assigns
    bool (*fits)(lua_State* state, int index);
};

/// Type information of a callback; for everything else see `CallbackBase`.
struct CallbackOps
{
    const Type* const* types;                                        ///< of the result, then of the arguments
    int count;                                                       ///< number of arguments
    Ref<CallbackListener> (*listener)(Ref<ScriptFunction> function); ///< null for a null function
    void (*call)(const CallbackBase& callback, void* const* arguments,
                 void* result); ///< constructs the result
};

/// Type record, one for each C++ type that scripts or content can use.
struct Type
{
    Kind kind;
    std::uint32_t size;
    std::uint32_t alignment;
    void (*construct)(void* to);              ///< null when zero bytes are a valid value
    void (*copy)(void* to, const void* from); ///< assigns; null when the bytes can be copied
    void (*destroy)(void* at);                ///< null when there is nothing to do

    bool isSigned = false; ///< for integers and enumerations

    const Class& (*classRecord)() = nullptr; ///< for enumerations, vectors, records and references
    const Type* key = nullptr;
    const Type* element = nullptr;
    const ListOps* list = nullptr;
    const MapOps* map = nullptr;
    const CallbackOps* callback = nullptr;
    const ScriptOps* script = nullptr;
    SharedContainer* (*makeShared)() = nullptr; ///< an empty one, with its birth reference

    void Construct(void* to) const;
    void Assign(void* to, const void* from) const;
    void Destroy(void* at) const;
    bool isContainer() const { return kind == Kind::List || kind == Kind::Map; }
};

/// Class record of T. Types that cannot have a member for it specialise this.
template <class T>
const Class& ClassOf()
{
    return T::StaticClass();
}

namespace detail
{
template <class T>
constexpr Type MakeType(Kind kind)
{
    Type type{kind, sizeof(T), alignof(T), nullptr, nullptr, nullptr};
    if constexpr (std::is_enum_v<T>)
        type.isSigned = std::is_signed_v<std::underlying_type_t<T>>;
    else
        type.isSigned = std::is_signed_v<T>;
    if constexpr (!std::is_trivially_default_constructible_v<T>)
        type.construct = [](void* to) { new (to) T(); };
    if constexpr (!std::is_trivially_copyable_v<T>)
        type.copy = [](void* to, const void* from) { *static_cast<T*>(to) = *static_cast<const T*>(from); };
    if constexpr (!std::is_trivially_destructible_v<T>)
        type.destroy = [](void* at) { static_cast<T*>(at)->~T(); };
    return type;
}

template <class T>
constexpr Type MakeType(Kind kind, const Class& (*classRecord)())
{
    Type type = MakeType<T>(kind);
    type.classRecord = classRecord;
    return type;
}

template <class T>
constexpr Kind c_plainKind = std::is_same_v<T, bool>     ? Kind::Bool
                             : std::is_same_v<T, float>  ? Kind::Float
                             : std::is_same_v<T, double> ? Kind::Double
                                                         : Kind::Integer;
} // namespace detail

/// Types without a more special record are value types.
template <class T>
struct TypeInfo
{
    static constexpr Type type = detail::MakeType<T>(Kind::Record, &ClassOf<T>);
};

template <class T>
constexpr const Type& TypeOf()
{
    return TypeInfo<std::remove_cvref_t<T>>::type;
}

template <>
struct TypeInfo<void>
{
    static constexpr Type type{Kind::None, 0, 1, nullptr, nullptr, nullptr};
};

template <class T>
requires std::is_arithmetic_v<T>
struct TypeInfo<T>
{
    static constexpr Type type = detail::MakeType<T>(detail::c_plainKind<T>);
};

template <class T>
requires std::is_enum_v<T>
struct TypeInfo<T>
{
    static constexpr Type type = detail::MakeType<T>(Kind::Enum, &ClassOf<T>);
};

template <>
struct TypeInfo<std::string>
{
    static constexpr Type type = detail::MakeType<std::string>(Kind::Text);
};

template <>
struct TypeInfo<std::string_view>
{
    static constexpr Type type = detail::MakeType<std::string_view>(Kind::TextView);
};

template <>
struct TypeInfo<std::optional<std::string>>
{
    static constexpr Type type = detail::MakeType<std::optional<std::string>>(Kind::OptionalText);
};

template <>
struct TypeInfo<const Class*>
{
    static constexpr Type type = detail::MakeType<const Class*>(Kind::ClassName);
};

template <class T>
struct TypeInfo<Ref<T>>
{
    static constexpr Type type = detail::MakeType<Ref<T>>(Kind::Reference, &ClassOf<std::remove_const_t<T>>);
};

template <class T>
struct TypeInfo<Weak<T>>
{
    static constexpr Type type = detail::MakeType<Weak<T>>(Kind::Backward, &ClassOf<T>);
};

template <class T>
struct TypeInfo<T*>
{
    static constexpr Type type = detail::MakeType<T*>(Kind::Pointer, &ClassOf<std::remove_const_t<T>>);
};

template <class T>
struct TypeInfo<std::vector<T>>
{
    static_assert(!std::is_same_v<T, bool>, "its elements have no address; use std::uint8_t");
    using List = std::vector<T>;
    static constexpr ListOps ops{[](const void* list) { return static_cast<const List*>(list)->size(); },
                                 [](void* list, std::size_t index) -> void*
                                 { return &(*static_cast<List*>(list))[index]; },
                                 [](void* list, std::size_t index)
                                 {
                                     auto& values = *static_cast<List*>(list);
                                     values.emplace(values.begin() + index);
                                 },
                                 [](void* list, std::size_t index)
                                 {
                                     auto& values = *static_cast<List*>(list);
                                     values.erase(values.begin() + index);
                                 }};
    static constexpr Type type = []
    {
        Type made = detail::MakeType<List>(Kind::List);
        made.element = &TypeInfo<T>::type;
        made.list = &ops;
        return made;
    }();
};

template <class T, std::size_t N>
struct TypeInfo<std::array<T, N>>
{
    static constexpr ListOps ops{[](const void*) { return N; },
                                 [](void* list, std::size_t index) -> void*
                                 { return static_cast<T*>(list) + index; },
                                 nullptr, nullptr};
    static constexpr Type type = []
    {
        Type made = detail::MakeType<std::array<T, N>>(Kind::List);
        made.element = &TypeInfo<T>::type;
        made.list = &ops;
        return made;
    }();
};

/// List or map with several owners.
class SharedContainer : public Counted
{
public:
    virtual void* data() = 0;
    virtual const Type& type() const = 0;
};

template <class Container>
class Shared final : public SharedContainer
{
public:
    Container items;

    Shared() = default;
    explicit Shared(Container from) : items(std::move(from)) {}

    void* data() override { return &items; }
    const Type& type() const override { return TypeOf<Container>(); }
};

template <class Container>
struct TypeInfo<Ref<Shared<Container>>>
{
    static constexpr Type type = []
    {
        Type made = detail::MakeType<Ref<Shared<Container>>>(Kind::Shared);
        made.element = &TypeInfo<Container>::type;
        made.makeShared = []() -> SharedContainer* { return new Shared<Container>(); };
        return made;
    }();
};

/// Address of a container that is passed by reference.
template <class Container>
struct InPlace
{
    Container* container;
};

template <class Container>
struct TypeInfo<InPlace<Container>>
{
    static constexpr Type type = []
    {
        Type made = detail::MakeType<InPlace<Container>>(Kind::InPlace);
        made.element = &TypeInfo<std::remove_const_t<Container>>::type;
        return made;
    }();
};

/// Record for every map with find, operator[], erase and iteration over pairs.
template <class Map, class K, class V>
struct MapTypeInfo
{
    static constexpr MapOps ops{[](const void* map) { return static_cast<const Map*>(map)->size(); },
                                [](void* map, const void* key) -> void*
                                {
                                    auto& values = *static_cast<Map*>(map);
                                    auto at = values.find(*static_cast<const K*>(key));
                                    return at == values.end() ? nullptr : &at->second;
                                },
                                [](void* map, const void* key) -> void*
                                { return &(*static_cast<Map*>(map))[*static_cast<const K*>(key)]; },
                                [](void* map, const void* key)
                                { static_cast<Map*>(map)->erase(*static_cast<const K*>(key)); },
                                [](void* map, void* context, MapOps::Visit visit)
                                {
                                    for (auto& [key, value] : *static_cast<Map*>(map))
                                        visit(context, &key, &value);
                                }};
    static constexpr Type type = []
    {
        Type made = detail::MakeType<Map>(Kind::Map);
        made.key = &TypeInfo<K>::type;
        made.element = &TypeInfo<V>::type;
        made.map = &ops;
        return made;
    }();
};

template <class K, class V, class... Rest>
struct TypeInfo<std::map<K, V, Rest...>> : MapTypeInfo<std::map<K, V, Rest...>, K, V>
{
};

template <class K, class V, class... Rest>
struct TypeInfo<std::unordered_map<K, V, Rest...>> : MapTypeInfo<std::unordered_map<K, V, Rest...>, K, V>
{
};

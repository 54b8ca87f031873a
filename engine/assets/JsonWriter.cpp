/*
 * Builds a JSON tree from registered values by walking their type descriptions. Write picks the
 * form by the kind of the type and calls itself for elements, while records and objects go through
 * WriteFields, which comes back to Write for each field. A referenced object becomes what
 * m_references says of it or its own nested fields. Enumerations also depend on m_references, and
 * m_depth counts nested objects so that a cycle ends in an exception.
 */
#include "engine/assets/JsonWriter.h"

#include "engine/objects/Component.h"
#include "engine/objects/Curve.h"
#include "engine/objects/Event.h"
#include "engine/objects/Invoke.h"
#include "engine/objects/Math.h"
#include "engine/objects/Walk.h"

#include <charconv>

#include <nlohmann/json.hpp>

using nlohmann::ordered_json;

namespace
{
/// JSON knows doubles only. This one shows the few digits that the float needs and reads back as the same.
double WithFewDigits(float value)
{
    // Widened to double, 0.1f would print as 0.10000000149011612. to_chars gives the shortest
    // text, "0.1", and parsing that as a double gives 0.1, which casts back to the same float.
    char digits[32];
    auto [end, error] = std::to_chars(digits, digits + sizeof digits, value);
    double same = value;
    std::from_chars(digits, end, same);
    return static_cast<float>(same) == value ? same : value;
}

ordered_json FromReal(double value)
{
    // JSON has no numbers for these, and the library would print them as null.
    if (std::isnan(value))
        return "NaN";
    if (std::isinf(value))
        return value > 0 ? "Infinity" : "-Infinity";
    return value;
}

ordered_json FromFloat(float value)
{
    return FromReal(std::isfinite(value) ? WithFewDigits(value) : value);
}

/// Adds a member without looking for an earlier one of that name.
void Append(ordered_json& object, std::string_view name, ordered_json value)
{
    auto& members = object.get_ref<ordered_json::object_t&>();
    // The container's own emplace_back skips the linear search that ordered_map does on each
    // insertion. Names must therefore be unique beforehand, or the key appears twice.
    members.ordered_json::object_t::Container::emplace_back(std::string(name), std::move(value));
}
} // namespace

ordered_json JsonWriter::Write(const Type& type, const void* from)
{
    switch (type.kind)
    {
    case Kind::Bool:
        return *static_cast<const bool*>(from);
    case Kind::Integer:
        if (type.isSigned)
            return LoadInteger(type, from);
        // The cast selects the unsigned JSON number, so 64 set bits give 18446744073709551615 and
        // not -1.
        return static_cast<std::uint64_t>(LoadInteger(type, from));
    case Kind::Float:
        return FromFloat(*static_cast<const float*>(from));
    case Kind::Double:
        return FromReal(*static_cast<const double*>(from));
    case Kind::Text:
        return *static_cast<const std::string*>(from);
    case Kind::TextView:
        return *static_cast<const std::string_view*>(from);
    case Kind::OptionalText:
    {
        const auto& text = *static_cast<const std::optional<std::string>*>(from);
        return text ? ordered_json(*text) : ordered_json();
    }
    case Kind::Enum:
        return WriteEnum(type, from);
    case Kind::Vector:
    {
        ordered_json numbers = ordered_json::array();
        // Parts go by position, without names. Each is read as a float, so a type of this kind
        // must have no other instance fields.
        for (const Property& part : type.classRecord().properties())
            if (part.isField() && !part.isStatic)
                numbers.push_back(FromFloat(*static_cast<const float*>(part.At(const_cast<void*>(from)))));
        return numbers;
    }
    case Kind::Record:
        return WriteRecord(type, from);
    case Kind::List:
    {
        ordered_json items = ordered_json::array();
        for (std::size_t i = 0, count = type.list->size(from); i < count; ++i)
            items.push_back(Write(*type.element, type.list->at(const_cast<void*>(from), i)));
        return items;
    }
    case Kind::Map:
        return WriteMap(type, from);
    case Kind::InPlace:
        return Write(*type.element, *static_cast<void* const*>(from));
    case Kind::Shared:
    {
        auto* shared = static_cast<SharedContainer*>(static_cast<const Ref<Counted>*>(from)->get());
        // The content is written out at each place that refers to it, so the sharing itself is not
        // recorded.
        return shared ? Write(*type.element, shared->data()) : ordered_json();
    }
    case Kind::Reference:
        if (type.callback)
        {
            const auto& event = *static_cast<const Ref<EventBase>*>(from);
            return event ? Write(TypeOf<std::vector<ContentListener>>(), &event->contentListeners)
                         : ordered_json();
        }
        return WriteObject(static_cast<const Ref<Counted>*>(from)->get(), type.classRecord());
    case Kind::Backward:
        return WriteObject(static_cast<const Weak<Counted>*>(from)->get(), type.classRecord());
    case Kind::Pointer:
        return WriteObject(*static_cast<Counted* const*>(from), type.classRecord());
    case Kind::ClassName:
    {
        const Class* named = *static_cast<const Class* const*>(from);
        return named ? ordered_json(named->name()) : ordered_json();
    }
    default:
        return nullptr;
    }
}

ordered_json JsonWriter::WriteEnum(const Type& type, const void* from)
{
    std::int64_t number = LoadInteger(type, from);
    const Class& record = type.classRecord();
    if (!m_references)
        return number;
    if (const EnumValue* value = record.FindValue(number))
        return value->name;
    ordered_json flags = ordered_json::array();
    // With single-bit values A = 1 and B = 4, a 5 without a name of its own becomes ["A", "B"]. A
    // 7 leaves 2 over, so the whole number is written and no bit is lost. Zero without a name
    // gives an empty array.
    for (const EnumValue& value : record.values())
        if (std::has_single_bit(static_cast<std::uint64_t>(value.value)) && number & value.value)
        {
            flags.push_back(value.name);
            number &= ~value.value;
        }
    return number == 0 ? flags : ordered_json(LoadInteger(type, from));
}

ordered_json JsonWriter::WriteRecord(const Type& type, const void* from)
{
    if (&type != &TypeOf<Curve>())
        return WriteFields(type.classRecord(), from);
    const auto& curve = *static_cast<const Curve*>(from);
    ordered_json keys = ordered_json::array();
    for (const CurveKey& key : curve.keys)
    {
        ordered_json values = {FromFloat(key.time), FromFloat(key.value), FromFloat(key.inSlope),
                               FromFloat(key.outSlope)};
        // Both weights are added if either differs from the default, so a key has four or six
        // entries and position alone tells them apart.
        if (key.inWeight != CurveKey().inWeight || key.outWeight != CurveKey().outWeight)
            values.insert(values.end(), {FromFloat(key.inWeight), FromFloat(key.outWeight)});
        keys.push_back(std::move(values));
    }
    // Clamping at both ends allows the short form, a bare array of keys.
    if (curve.preWrap == CurveWrap::Clamp && curve.postWrap == CurveWrap::Clamp)
        return keys;
    return {{"keys", keys},
            {"preWrap", Write(TypeOf<CurveWrap>(), &curve.preWrap)},
            {"postWrap", Write(TypeOf<CurveWrap>(), &curve.postWrap)}};
}

ordered_json JsonWriter::WriteMap(const Type& type, const void* from)
{
    struct Context
    {
        JsonWriter& writer;
        const Type& type;
        std::map<std::string, ordered_json> members; // sorted: equal maps give equal texts
    } context{*this, type, {}};
    type.map->each(const_cast<void*>(from), &context,
                   [](void* at, const void* key, void* value)
                   {
                       auto& to = *static_cast<Context*>(at);
                       ordered_json name = to.writer.Write(*to.type.key, key);
                       // Member names must be strings: a text key is used as it is, an integer key
                       // 5 becomes "5" through dump. Of keys that give the same name, the last one
                       // visited wins.
                       to.members[name.is_string() ? name.get<std::string>() : name.dump()] =
                           to.writer.Write(*to.type.element, value);
                   });
    ordered_json object = ordered_json::object();
    for (auto& [name, value] : context.members)
        Append(object, name, std::move(value));
    return object;
}

ordered_json JsonWriter::WriteObject(const Counted* object, const Class& declared)
{
    if (!object)
        return nullptr;
    bool isPlain = !object->classRecord().Is(ClassOf<Object>());
    if (m_references)
    {
        ordered_json reference = m_references->Describe(*object, declared);
        // A null description is final for an Object, while a plain record goes on to be written in
        // place.
        if (!reference.is_null() || !isPlain)
            return reference;
    }
    if (object->classRecord().Is(ClassOf<Component>()) || object->classRecord().isAbstract())
        return nullptr;
    // The count starts at 0, so 101 nested objects pass and the next one throws before the
    // recursion can exhaust the stack.
    if (m_depth > 100)
        throw std::invalid_argument("The record contains itself and cannot be written as JSON");
    ++m_depth;
    ordered_json fields = WriteFields(*object);
    --m_depth;
    // The type is left out when it is the declared one, which JsonReader::Make assumes by default.
    // Another class has to be named.
    if (&object->classRecord() == &declared)
        return fields;
    return {{"type", object->classRecord().name()}, {"fields", std::move(fields)}};
}

ordered_json JsonWriter::WriteFields(const Counted& from)
{
    // The hook must run before the fields are read and is not const, hence the cast. It also runs
    // for nested assets, since WriteObject comes through here.
    if (const auto* asset = dynamic_cast<const Asset*>(&from))
        const_cast<Asset*>(asset)->OnBeforeWrite();
    return WriteFields(from.classRecord(), &from);
}

ordered_json JsonWriter::WriteFields(const Class& record, const void* self)
{
    ordered_json object = ordered_json::object();
    for (const Property* property : record.contentFields())
        if (property->isField() || property->get)
            Append(object, property->name, WriteField(*property, const_cast<void*>(self)));
    return object;
}

ordered_json JsonWriter::WriteField(const Property& property, void* self)
{
    if (property.isField())
        return Write(*property.type, property.At(self));
    ArgumentBuffer store;
    void* value = store.Make(*property.type, false);
    // The getter puts its result into the local store. Only after it returns is the value marked
    // as constructed, so a getter that throws leaves it unmarked.
    property.get(self, value);
    store.MarkConstructed(value);
    return Write(*property.type, value);
}

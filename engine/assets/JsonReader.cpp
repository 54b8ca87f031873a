/*
 * Reads JSON into values whose layout is described at run time. Read chooses by the kind of the
 * type and comes back to itself for elements, fields and keys; ReadNamed finds the property for a
 * JSON name, and ReadField stores straight into a field or goes through a setter. Faults are
 * JsonErrors that gain a piece of the path on their way out. With `checkOnly` the same way is
 * taken, but the values for the outer object go to temporaries and are dropped. References are
 * left to `m_references`; without it they are refused.
 */
#include "engine/assets/JsonReader.h"

#include "engine/assets/TemporaryValue.h"
#include "engine/objects/Component.h"
#include "engine/objects/Curve.h"
#include "engine/objects/Event.h"
#include "engine/objects/Layers.h"
#include "engine/objects/Math.h"
#include "engine/objects/Walk.h"

#include <charconv>

#include <nlohmann/json.hpp>

using nlohmann::json;

namespace
{
// Joins two parts of a path: "keys" and "[2]" give "keys[2]", "[2]" and "time" give "[2].time".
std::string Joined(std::string_view place, std::string_view inner)
{
    std::string joined(place);
    if (!inner.empty() && inner[0] != '[')
        joined += '.';
    return joined.append(inner);
}

[[noreturn]] void Refuse(const json& from, std::string_view wanted)
{
    throw JsonError(std::string(wanted) + " expected, got " + from.type_name());
}

std::string Quoted(std::string_view text)
{
    return '"' + std::string(text) + '"';
}

/// Whether the number is an integer within the limits of the type.
bool Fits(const json& number, const Type& type)
{
    // The largest value of the type. For one byte the shift is 56, which leaves 255; a sign makes
    // it 57, which leaves 127.
    const std::uint64_t max = ~std::uint64_t(0) >> (64 - 8 * type.size + type.isSigned);
    if (number.is_number_unsigned())
        return number.get<std::uint64_t>() <= max;
    const double real = number.get<double>();
    // 3.0 is accepted and 3.5 is not. Somewhat above 9e15 a double no longer tells neighbouring
    // integers apart, so numbers from there on are refused.
    if (number.is_number_float() && (real != std::trunc(real) || std::abs(real) >= 9e15))
        return false;
    const std::int64_t value = number.get<std::int64_t>();
    // The negative side reaches one further, so the complement is compared: for a signed byte -128
    // becomes 127 and fits, -129 becomes 128 and does not.
    return value < 0 ? type.isSigned && std::uint64_t(~value) <= max : std::uint64_t(value) <= max;
}

/// The value's bits, for an integer of that type.
std::int64_t ToInteger(const json& from, const Type& type)
{
    if (!from.is_number())
        Refuse(from, "a whole number");
    if (!Fits(from, type))
        throw JsonError("the number " + from.dump() + " does not fit");
    // An unsigned number above the signed limit wraps to a negative one with the same bits.
    return from.get<std::int64_t>();
}

double ToReal(const json& from)
{
    if (from.is_number())
        return from.get<double>();
    // JSON has no numbers for these; a step in a curve has an infinite slope.
    if (from == "Infinity")
        return INFINITY;
    if (from == "-Infinity")
        return -INFINITY;
    if (from == "NaN")
        return NAN;
    Refuse(from, "a number");
}

/// In content a layer goes by its name, and a mask by a list of them.
json LayersByName(const json& from)
{
    auto find = [](const json& name)
    {
        // Anything but a text becomes -1, so a number within a list of layer names is refused like
        // an unknown name.
        int layer = name.is_string() ? Layers::Find(name.get_ref<const std::string&>()) : -1;
        if (layer < 0)
            throw JsonError("no layer " + name.dump());
        return layer;
    };
    if (from.is_string())
        return find(from);
    if (!from.is_array())
        return from;
    std::int32_t mask = 0;
    for (const json& name : from)
        mask |= Layers::Bit(find(name));
    return mask;
}

/// Whether a field holds a layer or a mask of them; all others take numbers only.
bool IsForLayers(std::string_view field)
{
    return field.find("ayer") != std::string_view::npos || field.find("ask") != std::string_view::npos;
}

void SetInteger(const json& from, const Type& type, bool isForLayers, void* to)
{
    if (from.is_boolean() && type.size == 1 && !type.isSigned) // stands for flags in lists
        return StoreInteger(type, to, from.get<bool>());
    // Fields that are not for layers go on to ToInteger with their text or list, and are refused
    // there.
    if (!isForLayers || !(from.is_string() || from.is_array()))
        return StoreInteger(type, to, ToInteger(from, type));
    // The last layer's bit is the sign of a mask.
    StoreInteger(type, to, ToInteger(LayersByName(from), type.size == 4 ? TypeOf<std::int32_t>() : type));
}

// A list is joined into flags: two names with the values 1 and 4 give 5. Whether the result fits
// the field is left to SetEnum.
std::int64_t ToEnumValue(const json& from, const Class& record)
{
    if (from.is_number())
        return ToInteger(from, TypeOf<std::int64_t>());
    if (from.is_array()) // flags
    {
        std::int64_t flags = 0;
        for (const json& flag : from)
            flags |= ToEnumValue(flag, record);
        return flags;
    }
    if (!from.is_string())
        Refuse(from, "a name or a number");
    if (const EnumValue* value = record.FindValue(from.get_ref<const std::string&>()))
        return value->value;
    throw JsonError(std::string(record.name()) + " has no value " + from.dump());
}

void SetEnum(const json& from, const Type& type, void* to)
{
    std::int64_t value = ToEnumValue(from, type.classRecord());
    const bool isPlace = type.size == 1; // in a table of the engine
    // A single value of a one-byte enum must be one that the enum lists, even when given as a
    // number. A list is exempt, because joined flags need not have a name of their own.
    if (!FitsInteger(type, value) || (isPlace && !from.is_array() && !type.classRecord().FindValue(value)))
        throw JsonError("the number " + from.dump() + " does not fit");
    StoreInteger(type, to, value);
}

/// Map keys are texts in JSON, whatever they are in the map.
json KeyFromText(const std::string& text, const Type& type)
{
    if (type.kind == Kind::Text || type.kind == Kind::OptionalText)
        return text;
    std::int64_t number = 0;
    auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    // The whole text must be a number: "12" becomes 12, while "12a" stays a text, as does the name
    // of an enum value.
    if (error == std::errc() && end == text.data() + text.size())
        return number;
    return text;
}

const Property* FindContentField(const Class& record, std::string_view name)
{
    const auto& fields = record.contentFields();
    for (auto at = fields.rbegin(); at != fields.rend(); ++at) // the nearest class wins
        if ((*at)->name == name)
            return *at;
    return nullptr;
}

bool IsReference(const json& from)
{
    // Exactly one key, so that an object with further fields is not taken for a reference.
    return from.is_object() && from.size() == 1 &&
           (from.contains("ref") || from.contains("asset") || from.contains("builtin"));
}
} // namespace

// Builds the message from the inner reason, not from the inner message, which would repeat the
// inner place.
JsonError::JsonError(std::string_view place, const JsonError& inner)
    : runtime_error(Joined(place, inner.m_place) + ": " + inner.m_reason)
    , m_place(Joined(place, inner.m_place))
    , m_reason(inner.m_reason)
{
}

void JsonReader::Read(const json& from, const Type& type, void* to)
{
    switch (type.kind)
    {
    case Kind::Bool:
        if (!from.is_boolean())
            Refuse(from, "true or false");
        *static_cast<bool*>(to) = from.get<bool>();
        return;
    case Kind::Integer:
        // Layer names are accepted only when there are references, that is, for content; a plain
        // record takes numbers.
        return SetInteger(from, type, m_references && m_isForLayers, to);
    case Kind::Float:
        *static_cast<float*>(to) = static_cast<float>(ToReal(from));
        return;
    case Kind::Double:
        *static_cast<double*>(to) = ToReal(from);
        return;
    case Kind::Text:
        CheckText(from);
        *static_cast<std::string*>(to) = from.is_null() ? "" : from.get_ref<const std::string&>();
        return;
    case Kind::OptionalText:
        CheckText(from);
        // Cleared first, so null leaves no text at all, while a plain text becomes empty.
        static_cast<std::optional<std::string>*>(to)->reset();
        if (from.is_string())
            *static_cast<std::optional<std::string>*>(to) = from.get_ref<const std::string&>();
        return;
    case Kind::Enum:
        return SetEnum(from, type, to);
    case Kind::Vector:
        return ReadVector(from, type, to);
    case Kind::Record:
        return ReadRecord(from, type, to);
    case Kind::List:
        return ReadList(from, type, to);
    case Kind::Map:
        return ReadMap(from, type, to);
    case Kind::Shared:
    {
        // A new container is filled before it is put in place, so a fault leaves the field with
        // the old one.
        auto made = Ref<SharedContainer>::Adopt(type.makeShared()->handle());
        Read(from, *type.element, made->data());
        *static_cast<Ref<Counted>*>(to) = made;
        return;
    }
    case Kind::Reference:
        if (type.callback)
            return ReadEvent(from, to);
        *static_cast<Ref<Counted>*>(to) = ReadReference(from, type.classRecord());
        return;
    case Kind::Backward:
    case Kind::Pointer:
    {
        // Such a field does not own what it points to. An object written in place would have no
        // owner once `found` is gone, so a reference is demanded.
        if (!from.is_null() && !IsReference(from))
            Refuse(from, "a reference");
        Ref<Counted> found = ReadReference(from, type.classRecord());
        if (type.kind == Kind::Pointer)
            *static_cast<Counted**>(to) = found;
        else
            *static_cast<Weak<Counted>*>(to) = Weak<Counted>(found);
        return;
    }
    case Kind::ClassName:
        *static_cast<const Class**>(to) =
            from.is_string() ? Class::Find(from.get_ref<const std::string&>()) : nullptr;
        if (!*static_cast<const Class**>(to) && !from.is_null())
            throw JsonError("no class " + from.dump());
        return;
    default:
        throw JsonError("content cannot set this");
    }
}

void JsonReader::CheckText(const json& from) const
{
    if (!from.is_string() && !from.is_null())
        Refuse(from, "a text");
    // Asked only in a check, and after the type of the value is known to be right, since null has
    // no text to look up.
    if (checkOnly && m_references && from.is_string() &&
        !m_references->MayStand(from.get_ref<const std::string&>()))
        throw JsonError("there is no asset " + from.dump());
}

void JsonReader::ReadVector(const json& from, const Type& type, void* to)
{
    const Class& record = type.classRecord();
    // The object form sets the parts that it names and leaves the others as they were.
    if (from.is_object())
        return ReadFields(from, record, to);
    if (!from.is_array())
        Refuse(from, "a list of numbers");
    // The parts are floats, so the size gives their number: 12 bytes make 3.
    std::size_t count = type.size / sizeof(float);
    if (&type == &TypeOf<Quaternion>() && from.size() == 3)
    {
        *static_cast<Quaternion*>(to) =
            FromEuler({ToReal(from[0]), ToReal(from[1]), ToReal(from[2])}); // degrees, as in a transform
        return;
    }
    // Three numbers leave out alpha, which is set to 1 here; the loop below ends after the third
    // and does not touch it.
    if (&type == &TypeOf<Color>() && from.size() == 3)
        static_cast<Color*>(to)->a = 1;
    else if (from.size() != count)
        throw JsonError(std::to_string(count) + " numbers expected, got " + std::to_string(from.size()));
    std::size_t index = 0;
    for (const Property& part : record.properties())
        if (part.isField() && !part.isStatic && index < from.size())
            *static_cast<float*>(part.At(to)) = static_cast<float>(ToReal(from[index++]));
}

void JsonReader::ReadRecord(const json& from, const Type& type, void* to)
{
    if (&type == &TypeOf<Curve>() && from.is_array())
    {
        auto& curve = *static_cast<Curve*>(to);
        curve = {};
        ReadList(from, TypeOf<std::vector<CurveKey>>(), &curve.keys);
        // A stable sort, so that two keys at the same time keep the order in which they were
        // written.
        std::stable_sort(curve.keys.begin(), curve.keys.end(),
                         [](const CurveKey& a, const CurveKey& b) { return a.time < b.time; });
        return;
    }
    if (from.is_object())
        return ReadFields(from, type.classRecord(), to);
    if (!from.is_array())
        Refuse(from, "an object");
    // Short form: the first fields in their order, such as a key's time, value and slopes.
    const auto& fields = type.classRecord().contentFields();
    // A shorter list is accepted and leaves the remaining fields as they were.
    if (from.size() > fields.size())
        throw JsonError("at most " + std::to_string(fields.size()) + " values expected");
    for (std::size_t i = 0; i < from.size(); ++i)
        Within(i, [&] { ReadField(from[i], *fields[i], to); });
}

void JsonReader::ReadList(const json& from, const Type& type, void* to)
{
    if (!from.is_array() && !from.is_null())
        Refuse(from, "a list");
    const ListOps& list = *type.list;
    // Without `insert` the list has a fixed size, and the number of values must match it. Null
    // counts as no values.
    if (!list.insert && list.size(to) != from.size())
        throw JsonError(std::to_string(list.size(to)) + " values expected, got " +
                        std::to_string(from.size()));
    // Old elements are removed first, or they would remain beside the new ones.
    if (list.insert)
        type.Assign(to, TemporaryValue(type).get());
    for (std::size_t i = 0; i < from.size(); ++i)
    {
        if (list.insert)
            list.insert(to, i);
        Within(i, [&] { Read(from[i], *type.element, list.at(to, i)); });
    }
}

void JsonReader::ReadMap(const json& from, const Type& type, void* to)
{
    if (!from.is_object() && !from.is_null())
        Refuse(from, "an object");
    // Starts from an empty map, so entries from before do not survive; null leaves it empty.
    type.Assign(to, TemporaryValue(type).get());
    for (const auto& [name, value] : from.items())
        Within(name,
               [&]
               {
                   TemporaryValue key(*type.key);
                   // The key goes through Read like other values, so an enum key may be a name,
                   // and a wrong one is refused.
                   Read(KeyFromText(name, *type.key), *type.key, key.get());
                   Read(value, *type.element, type.map->obtain(to, key.get()));
               });
}

// Reads into a whole object. Without `onFault` the first fault is thrown. With it a fault ends
// just the field it is in and the next ones are still read, so one pass can report several.
void JsonReader::ReadFields(const json& from, Counted& to)
{
    // A null `self` makes ReadField read the values and set nothing.
    void* self = checkOnly ? nullptr : &to;
    if (!onFault)
        return ReadFields(from, to.classRecord(), self);
    if (!from.is_object())
        return onFault(JsonError("an object expected"));
    for (const auto& [name, value] : from.items())
        try
        {
            ReadNamed(name, value, to.classRecord(), self);
        }
        catch (const JsonError& error)
        {
            onFault(error);
        }
}

void JsonReader::ReadFields(const json& from, const Class& record, void* self)
{
    if (!from.is_object())
        Refuse(from, "an object");
    for (const auto& [name, value] : from.items())
        ReadNamed(name, value, record, self);
}

// A content field comes first, then the names that the class declares unused, which are skipped
// silently. Other names throw with `refuseUnknown`, are reported with `onUnknown`, and are ignored
// if neither is set.
void JsonReader::ReadNamed(const std::string& name, const json& from, const Class& record, void* self)
{
    Within(name,
           [&]
           {
               // Kept in a member because the integers may lie deeper, in a list or map under this
               // name. It is set anew for the next name before that value is read.
               m_isForLayers = IsForLayers(name);
               if (const Property* property = FindContentField(record, name))
                   ReadField(from, *property, self);
               else if (record.IsUnused(name))
                   return;
               else if (refuseUnknown)
                   throw JsonError(std::string(record.name()) + " has no such field");
               else if (onUnknown)
                   onUnknown(record, name);
           });
}

// With an object, a plain field is read in place. Otherwise the value goes to a temporary of the
// field's type, or of the type that the setter takes, so it is checked even when there is nothing
// to set.
void JsonReader::ReadField(const json& from, const Property& property, void* self)
{
    if (property.isField() && self)
        return Read(from, *property.type, property.At(self));
    const Type& type = property.isField() ? *property.type : *property.written;
    TemporaryValue value(type);
    if (type.kind == Kind::TextView)
    {
        // The view points into the JSON text, so it holds no longer than `from` does.
        if (!from.is_string())
            Refuse(from, "a text");
        *static_cast<std::string_view*>(value.get()) = from.get_ref<const std::string&>();
    }
    else if (type.kind == Kind::InPlace)
    {
        // The setter takes the address of a container, so one is built here and lives until the
        // setter has returned.
        TemporaryValue container(*type.element);
        Read(from, *type.element, container.get());
        void* where = container.get();
        if (self)
            property.set(self, &where);
        return;
    }
    else
        Read(from, type, value.get());
    if (self)
        property.set(self, value.get());
}

void JsonReader::ReadEvent(const json& from, void* event)
{
    TemporaryValue listeners(TypeOf<std::vector<ContentListener>>());
    Read(from, TypeOf<std::vector<ContentListener>>(), listeners.get());
    const auto& read = *static_cast<std::vector<ContentListener>*>(listeners.get());
    // A listener may call an operation with one argument or with none. Listeners without a target
    // are passed over, as there is no class to ask.
    for (std::size_t i = 0; i < read.size(); ++i)
        if (read[i].target && !read[i].target->classRecord().FindOperation(read[i].operation, 1) &&
            !read[i].target->classRecord().FindOperation(read[i].operation, 0))
            Within(i,
                   [&]
                   {
                       throw JsonError(std::string(read[i].target->classRecord().name()) +
                                       " has no operation " + Quoted(read[i].operation) +
                                       " with at most one argument");
                   });
    // Listeners need an event in the field to hold them. An empty list does without one, and so
    // does a check.
    if (auto& field = *static_cast<Ref<EventBase>*>(event))
        field->contentListeners = read;
    else if (!checkOnly && !read.empty())
        throw JsonError("there is no event to listen to");
}

Ref<Counted> JsonReader::ReadReference(const json& from, const Class& wanted)
{
    if (from.is_null())
        return nullptr;
    // An object with the single key "asset" is normally a reference, but if the wanted class has a
    // content field of that name, it is an object written in place.
    if (!IsReference(from) || FindContentField(wanted, from.begin().key()))
        return Make(from, wanted);
    if (!m_references)
        throw JsonError("a plain record cannot refer to content");
    Ref<Counted> found = m_references->Find(from, wanted);
    // Null from Find is passed on as it is; a check relies on that, as its references confirm that
    // an asset exists without giving it.
    if (found && !found->classRecord().Is(wanted))
        throw JsonError("a " + std::string(wanted.name()) + " expected, got a " +
                        std::string(found->classRecord().name()));
    return found;
}

// Creates an object written in place: either its fields directly, for the wanted class, or "type"
// with "fields", which can name a derived class.
Ref<Counted> JsonReader::Make(const json& from, const Class& wanted)
{
    if (!from.is_object())
        Refuse(from, "an object");
    const Class* made = &wanted;
    const json* fields = &from;
    auto type = from.find("type");
    auto inner = from.find("fields");
    // "type" counts as the name of a class if it stands alone or beside "fields". If the wanted
    // class has its own field "type", it belongs to that.
    bool isTyped = type != from.end() && type->is_string() && (from.size() == 1 || inner != from.end()) &&
                   !FindContentField(wanted, "type");
    if (isTyped)
    {
        made = Class::Find(type->get_ref<const std::string&>());
        if (!made || !made->Is(wanted))
            throw JsonError("no " + std::string(wanted.name()) + " is called " + type->dump());
        static const json s_none = json::object();
        fields = inner == from.end() ? &s_none : &*inner;
    }
    // Scene objects and components belong to a tree and are referred to.
    if (made->isAbstract() || made->Is(ClassOf<Component>()))
        throw JsonError("a " + std::string(made->name()) + " cannot stand here");
    auto object = Ref<Counted>::Adopt(made->Create()->handle());
    // Filled even in a check, which reaches nested faults; the object is new, so nothing existing
    // changes.
    ReadFields(*fields, *made, object.get());
    // Runs after the fields are set, so that the asset sees its complete data.
    if (auto* asset = dynamic_cast<Asset*>(object.get()); asset && !checkOnly)
        asset->OnAfterRead();
    return object;
}

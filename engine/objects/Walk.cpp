/*
 * Moves integers of any size through 64 bits and finds the references inside registered values,
 * guided by their type records. The two forms of VisitReferences call each other: a record leads
 * to its fields, and a field to its elements or to a nested record. The visitor gets the address
 * of the reference, so it can replace it in place.
 */
#include "engine/objects/Walk.h"

#include "engine/objects/Class.h"

std::int64_t LoadInteger(const Type& type, const void* at)
{
    std::uint64_t bits = 0;
    std::memcpy(&bits, at, type.size); // the low bytes come first
    // Moves the sign bit to the top, so that the shift back fills with it: a signed byte 0xFF
    // becomes -1, an unsigned one stays 255.
    int above = type.isSigned ? 64 - 8 * static_cast<int>(type.size) : 0;
    return static_cast<std::int64_t>(bits << above) >> above;
}

bool FitsInteger(const Type& type, std::int64_t value)
{
    const int bits = 8 * static_cast<int>(type.size);
    // Joins the signed minimum to the unsigned maximum, so one byte takes -128 to 255. The size
    // test comes first because shifting by 64 bits is undefined.
    return bits >= 64 || (value >= -(std::int64_t(1) << (bits - 1)) && value < std::int64_t(1) << bits);
}

void StoreInteger(const Type& type, void* at, std::int64_t value)
{
    // Higher bytes are lost without notice: 300 stored in one byte leaves 44. Ask FitsInteger
    // first where that matters.
    std::memcpy(at, &value, type.size);
}

std::int64_t ToInteger(double number)
{
    // The upper bound is exclusive because 2^63 itself does not fit, and casting it would be
    // undefined. NaN fails both comparisons.
    bool fits = number >= -9.2233720368547758e18 && number < 9.2233720368547758e18;
    return fits ? static_cast<std::int64_t>(number) : 0;
}

void VisitReferences(const Type& type, void* at, const ReferenceVisitor& visit)
{
    switch (type.kind)
    {
    case Kind::Reference:
    case Kind::Backward:
    case Kind::Pointer:
    case Kind::Shared:
        return visit(type, at);
    case Kind::Record:
        return VisitReferences(type.classRecord(), at, visit);
    case Kind::List:
        // Relies on the order of Kind: one that can hold references must come after Record. The
        // count is read once, so the visitor must not resize the list.
        if (type.element->kind >= Kind::Record) // plain values refer to nothing
            for (std::size_t i = 0, count = type.list->size(at); i < count; ++i)
                VisitReferences(*type.element, type.list->at(at, i), visit);
        return;
    case Kind::Map:
        if (type.element->kind >= Kind::Record)
        {
            // A lambda with captures cannot become a plain function pointer, so the element type
            // and visitor travel through the context. Keys are not visited.
            std::pair<const Type&, const ReferenceVisitor&> context(*type.element, visit);
            type.map->each(at, &context,
                           [](void* with, const void*, void* value)
                           {
                               auto& [element, visit] = *static_cast<decltype(context)*>(with);
                               VisitReferences(element, value, visit);
                           });
        }
        return;
    default:
        return;
    }
}

void VisitReferences(const Class& record, void* self, const ReferenceVisitor& visit)
{
    // Properties made of accessors have no address to visit.
    for (const Property* field : record.contentFields())
        if (field->isField())
            VisitReferences(*field->type, field->At(self), visit);
}

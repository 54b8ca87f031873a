/*
 * Answers what value a property had for a recorded step. The getters ask `Find` for an entry of
 * their kind and give zero or null if no place has one.
 */
#include "engine/rendering/device/RenderRecord.h"

const PropertyValues::Entry* RecordedStep::Find(PropertyId id, PropertyValues::Place place) const
{
    // The order decides: the first place with an entry wins. Places that are null, such as the
    // defaults of a step without a shader, are skipped.
    const PropertyValues* places[] = {&m_block, &m_material, m_globals,
                                      shader ? &shader->defaults() : nullptr};
    for (const PropertyValues* values : places)
        if (const PropertyValues::Entry* entry = values ? values->Find(id, place) : nullptr)
            return entry;
    return nullptr;
}

float RecordedStep::GetFloat(PropertyId id) const
{
    auto* entry = Find(id, PropertyValues::Place::Number);
    return entry ? entry->value.x : 0;
}

Vector4 RecordedStep::GetVector(PropertyId id) const
{
    auto* entry = Find(id, PropertyValues::Place::Vector);
    return entry ? entry->value : Vector4(0);
}

Color RecordedStep::GetColor(PropertyId id) const
{
    Vector4 value = GetVector(id);
    return {value.x, value.y, value.z, value.w};
}

Texture* RecordedStep::GetTexture(PropertyId id) const
{
    auto* entry = Find(id, PropertyValues::Place::Texture);
    return entry ? entry->texture.get() : nullptr;
}

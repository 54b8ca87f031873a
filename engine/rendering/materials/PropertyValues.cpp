/*
 * Stores property values in one vector sorted by id and place, so that reads are binary searches.
 * Writes compare first and go to Obtain only when something changes, which gives the set a new
 * stamp; users can thus compare stamps instead of values. Set also asks PropertyOverrides, so that
 * a write to an overridden property changes the value beneath while the result of the override is
 * what gets stored.
 */
#include "engine/rendering/materials/PropertyOverrides.h"

namespace
{
// Shared by all sets, so a stamp above 0 is never given out twice; only copies share one.
std::uint64_t s_lastStamp = 0;

bool Before(const PropertyValues::Entry& entry, std::pair<int, PropertyValues::Place> key)
{
    return std::pair(entry.id.value, entry.place) < key;
}
} // namespace

const PropertyValues::Entry* PropertyValues::Find(PropertyId id, Place place) const
{
    auto at = std::lower_bound(m_entries.begin(), m_entries.end(), std::pair(id.value, place), Before);
    return at != m_entries.end() && at->id == id && at->place == place ? &*at : nullptr;
}

void PropertyValues::Touch()
{
    m_stamp = ++s_lastStamp;
}

PropertyValues::Entry& PropertyValues::Obtain(PropertyId id, Place place)
{
    Touch();
    auto at = std::lower_bound(m_entries.begin(), m_entries.end(), std::pair(id.value, place), Before);
    if (at == m_entries.end() || at->id != id || at->place != place)
        at = m_entries.insert(at, {id, place});
    return *at;
}

void PropertyValues::Set(PropertyId id, Place place, Vector4 value)
{
    // What is no number would spread from one pixel over the whole picture.
    for (int i = 0; i < 4; ++i)
        if (!std::isfinite(value[i]))
            value[i] = 0;
    if (Overridable<Color>* shown = PropertyOverrides::Find(*this, id, place))
    {
        *shown = Color{value.x, value.y, value.z, value.w};
        const Color color = *shown;
        value = {color.r, color.g, color.b, color.a};
    }
    const Entry* old = Find(id, place);
    if (!old || old->value != value)
        Obtain(id, place).value = value;
}

void PropertyValues::SetTexture(PropertyId id, Ref<Texture> texture)
{
    const Entry* old = Find(id, Place::Texture);
    // Null for a missing entry changes nothing and adds none, while null for an existing entry is
    // stored in it.
    if (old ? old->texture != texture : texture != nullptr)
        Obtain(id, Place::Texture).texture = std::move(texture);
}

float PropertyValues::GetFloat(PropertyId id) const
{
    const Entry* entry = Find(id, Place::Number);
    return entry ? entry->value.x : 0;
}

Vector4 PropertyValues::GetVector(PropertyId id) const
{
    const Entry* entry = Find(id, Place::Vector);
    return entry ? entry->value : Vector4(0);
}

Color PropertyValues::GetColor(PropertyId id) const
{
    Vector4 value = GetVector(id);
    return {value.x, value.y, value.z, value.w};
}

Texture* PropertyValues::GetTexture(PropertyId id) const
{
    const Entry* entry = Find(id, Place::Texture);
    return entry ? entry->texture.get() : nullptr;
}

void PropertyValues::Clear()
{
    m_entries.clear();
    // Cleared sets are all empty, so they may share stamp 0.
    m_stamp = 0;
}

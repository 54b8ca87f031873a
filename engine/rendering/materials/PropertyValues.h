#pragma once

#include "engine/objects/Math.h"
#include "engine/rendering/materials/PropertyId.h"
#include "engine/rendering/textures/Texture.h"

#include <span>

/// Values of shader properties. Integers and floats share their storage, and so do vectors and colours.
/// Missing values read 0 or null. Copies are independent.
class PropertyValues
{
public:
    enum class Place : std::uint8_t
    {
        Number,
        Vector,
        Texture
    };
    struct Entry
    {
        PropertyId id;
        Place place;
        Vector4 value{0}; ///< numbers are in x
        Ref<Texture> texture;
    };

    void SetFloat(PropertyId id, float value) { Set(id, Place::Number, {value, 0, 0, 0}); }
    void SetInt(PropertyId id, int value) { SetFloat(id, static_cast<float>(value)); }
    void SetVector(PropertyId id, Vector4 value) { Set(id, Place::Vector, value); }
    void SetColor(PropertyId id, Color value) { SetVector(id, {value.r, value.g, value.b, value.a}); }
    void SetTexture(PropertyId id, Ref<Texture> texture);

    bool Has(PropertyId number) const { return Find(number, Place::Number); }
    float GetFloat(PropertyId id) const;
    int GetInt(PropertyId id) const { return static_cast<int>(GetFloat(id)); }
    Vector4 GetVector(PropertyId id) const;
    Color GetColor(PropertyId id) const;
    Texture* GetTexture(PropertyId id) const;

    /// Null when the value is not set.
    const Entry* Find(PropertyId id, Place place) const;
    std::span<const Entry> entries() const { return m_entries; }
    void Clear();

    /// Version: sets with equal stamps have equal values; every change gives a new one.
    std::uint64_t stamp() const { return m_stamp; }
    /// Call it after changes of related data that is stored elsewhere.
    void Touch();

private:
    Entry& Obtain(PropertyId id, Place place);
    void Set(PropertyId id, Place place, Vector4 value);

    std::vector<Entry> m_entries; ///< sorted by id, then by place
    std::uint64_t m_stamp = 0;
};

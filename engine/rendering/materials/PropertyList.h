#pragma once

#include "engine/rendering/materials/PropertyValues.h"

/// Properties that are always looked up together, in one pass.
class PropertyList
{
public:
    struct Key
    {
        PropertyId id;
        PropertyValues::Place place;
    };
    PropertyList() = default;
    explicit PropertyList(std::span<const Key> keys);

    /// Writes each value that is set to its index in the list, and leaves the others.
    void Take(const PropertyValues& from, std::span<Vector4> into) const;

private:
    struct Sorted
    {
        Key key;
        std::size_t index;
    };
    std::vector<Sorted> m_keys; ///< sorted like the values
};

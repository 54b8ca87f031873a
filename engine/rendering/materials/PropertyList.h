#pragma once

#include "engine/rendering/materials/PropertyValues.h"

/// Properties that are always looked up together, in one pass instead of one by one.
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

    /// Writes each value that is set there to the place that its key had in the list, and leaves the others.
    void Take(const PropertyValues& from, std::span<Vector4> into) const;

private:
    struct Sorted
    {
        Key key;
        std::size_t index;
    };
    std::vector<Sorted> m_keys; ///< in the order of the values
};

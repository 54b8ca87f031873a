#pragma once

#include "engine/objects/Overridable.h"
#include "engine/rendering/materials/Material.h"

/// Shader properties that several change for a time, as `Overridable` does: setting a property changes the value beneath.
/// Few materials have any, so they stand beside them.
class PropertyOverrides
{
public:
    using Place = PropertyValues::Place;

    /// Without a material, overrides the global value.
    static void Set(Counted& owner, Material* material, PropertyId id, float value, float weight = 1)
    {
        Set(owner, material, id, Place::Number, {value, 0, 0, 0}, weight);
    }
    static void Set(Counted& owner, Material* material, PropertyId id, Color value, float weight = 1)
    {
        Set(owner, material, id, Place::Vector, value, weight);
    }
    /// Ends whatever the owner overrides.
    static void Release(const Counted& owner) { End(owner, &Overridable<Color>::Release); }
    /// The same, but leaves the values.
    static void Keep(const Counted& owner) { End(owner, &Overridable<Color>::Keep); }
    /// Value without any override; a number is the first part of the colour.
    static Color Beneath(const Material& material, PropertyId id, Place place);
    /// The same of the global value.
    static Color Beneath(PropertyId id, Place place);

    // For the values themselves

    /// Null when nobody has overridden the property.
    static Overridable<Color>* Find(const PropertyValues& values, PropertyId id, Place place);
    /// Values that were copied become those beneath.
    static void OnCopied(const Material& from, Material& to);

private:
    static void Set(Counted& owner, Material* material, PropertyId id, Place place, Color value,
                    float weight);
    static void End(const Counted& owner, void (Overridable<Color>::*end)(const Counted&));
};

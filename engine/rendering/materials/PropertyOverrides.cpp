/*
 * Lets several owners change a shader property for a time while the value beneath is remembered.
 * The list here holds one record per overridden property, and the set of values holds the result
 * that is shown. The two meet in PropertyValues::Set: it takes each written value as the one
 * beneath and stores the result of the override, so code here refreshes a property by writing its
 * beneath value again.
 */
#include "engine/rendering/materials/PropertyOverrides.h"

#include "engine/objects/State.h"
#include "engine/rendering/materials/ShaderGlobals.h"

#include <list>

namespace
{
struct Overridden
{
    PropertyValues* owned; ///< by the material, or global
    Weak<Material> material;
    PropertyId id;
    PropertyValues::Place place;
    Overridable<Color> value;

    /// Null when the material has ended.
    PropertyValues* values() const { return material.isGone() ? nullptr : owned; }
    /// Global ones stay, since cameras override them in each frame.
    bool isNeeded() const
    {
        return value.isOverridden() ? values() != nullptr : owned == &ShaderGlobals::values();
    }
};
State<std::list<Overridden>> s_all;

/// Returns a number as the first part of a colour. An unset value of a material reads as the shader's default.
template <class T>
Color Read(const T& values, PropertyId id, PropertyValues::Place place)
{
    return place == PropertyValues::Place::Number ? Color{values.GetFloat(id), 0, 0, 0} : values.GetColor(id);
}

void Write(PropertyValues& values, PropertyId id, PropertyValues::Place place, Color value)
{
    place == PropertyValues::Place::Number ? values.SetFloat(id, value.r) : values.SetColor(id, value);
}
} // namespace

Overridable<Color>* PropertyOverrides::Find(const PropertyValues& values, PropertyId id, Place place)
{
    for (Overridden& one : s_all.stored())
        if (one.id == id && one.place == place && one.values() == &values)
            return &one.value;
    return nullptr;
}

Color PropertyOverrides::Beneath(const Material& material, PropertyId id, Place place)
{
    const Overridable<Color>* shown = Find(material, id, place);
    return shown ? shown->beneath() : Read(material, id, place);
}

Color PropertyOverrides::Beneath(PropertyId id, Place place)
{
    const Overridable<Color>* shown = Find(ShaderGlobals::values(), id, place);
    return shown ? shown->beneath() : Read(ShaderGlobals::values(), id, place);
}

void PropertyOverrides::Set(Counted& owner, Material* material, PropertyId id, Place place, Color value,
                            float weight)
{
    PropertyValues& values = material ? *material : ShaderGlobals::s_values;
    Overridable<Color>* shown = Find(values, id, place);
    if (!shown)
    {
        // Becomes the value beneath. A material is read by its own type, as the base class getters
        // would give 0 for an unset value.
        const Color present = material ? Read(*material, id, place) : Read(values, id, place);
        // A list keeps its elements in place, so pointers from Find outlast later additions.
        shown = &s_all.stored().emplace_back(&values, material, id, place, present).value;
    }
    shown->Set(owner, value, weight);
    Write(values, id, place, shown->beneath()); // shows the override
}

void PropertyOverrides::End(const Counted& owner, void (Overridable<Color>::*end)(const Counted&))
{
    std::erase_if(s_all.stored(),
                  [&](Overridden& one)
                  {
                      (one.value.*end)(owner);
                      // The record is still in the list during this write, so Set can find it and
                      // store what remains of other owners' overrides.
                      if (PropertyValues* values = one.values())
                          Write(*values, one.id, one.place, one.value.beneath());
                      return !one.isNeeded();
                  });
}

void PropertyOverrides::OnCopied(const Material& from, Material& to)
{
    // The copy replaced what was shown here, so the copied values go beneath this material's own
    // overrides.
    for (const Overridden& one : s_all.stored())
        if (one.values() == &to)
            Write(to, one.id, one.place, Read(to, one.id, one.place));
    // Must come last. If the source shows 1 over 0.2, the copy got 1, and this puts 0.2 beneath
    // instead.
    for (const Overridden& one : s_all.stored())
        if (one.values() == &from)
            Write(to, one.id, one.place, one.value.beneath());
}

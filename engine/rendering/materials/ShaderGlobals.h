/*
 * Gives the whole program one set of shader values through static functions that pass straight on
 * to a PropertyValues, and a list of enabled keywords beside it. Writes thus follow the rules of
 * PropertyValues::Set, overrides included.
 */
#pragma once

#include "engine/rendering/materials/PropertyValues.h"

/// Global property values and keywords, which materials and property blocks can override. They
/// outlive scenes.
class ShaderGlobals
{
public:
    REGISTERED_VALUE(ShaderGlobals)

    static void SetFloat(PropertyId id, float value) { s_values.SetFloat(id, value); }
    static void SetInt(PropertyId id, int value) { s_values.SetInt(id, value); }
    static void SetVector(PropertyId id, Vector4 value) { s_values.SetVector(id, value); }
    static void SetColor(PropertyId id, Color value) { s_values.SetColor(id, value); }
    static void SetTexture(PropertyId id, Ref<Texture> texture)
    {
        s_values.SetTexture(id, std::move(texture));
    }
    // Reads what is shown, overrides included; PropertyOverrides::Beneath gives the value without
    // them.
    static float GetFloat(PropertyId id) { return s_values.GetFloat(id); }
    static int GetInt(PropertyId id) { return s_values.GetInt(id); }
    static Vector4 GetVector(PropertyId id) { return s_values.GetVector(id); }
    static Color GetColor(PropertyId id) { return s_values.GetColor(id); }
    static Texture* GetTexture(PropertyId id) { return s_values.GetTexture(id); }
    static const PropertyValues& values() { return s_values; }

    static void Clear();

    static void EnableKeyword(PropertyId keyword);
    static void DisableKeyword(PropertyId keyword);
    static bool IsKeywordEnabled(PropertyId keyword);

private:
    // Needs to write s_values, which others get only as const.
    friend class PropertyOverrides;

    // Its address marks the records of global overrides.
    static PropertyValues s_values;
    static std::vector<PropertyId> s_keywords;
};

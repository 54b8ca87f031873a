/*
 * Keeps the global values and keywords and registers them for scripts, whose number, vector and
 * colour getters read the values beneath overrides. Keywords stand outside the values, so changes
 * to them touch the values' stamp by hand.
 */
#include "engine/rendering/materials/ShaderGlobals.h"

#include "engine/rendering/materials/RegisterValues.h"

REGISTER(ShaderGlobals)
{
    RegisterValues(c);
    RegisterOverriddenValues(c);
    c.Operation<&ShaderGlobals::EnableKeyword>("EnableKeyword");
    c.Operation<&ShaderGlobals::DisableKeyword>("DisableKeyword");
    c.Operation<&ShaderGlobals::IsKeywordEnabled>("IsKeywordEnabled");
}

PropertyValues ShaderGlobals::s_values;
std::vector<PropertyId> ShaderGlobals::s_keywords;

void ShaderGlobals::EnableKeyword(PropertyId keyword)
{
    // Keeps each keyword in the list once, and the stamp unchanged when nothing changes.
    if (IsKeywordEnabled(keyword))
        return;
    s_keywords.push_back(keyword);
    s_values.Touch();
}

void ShaderGlobals::DisableKeyword(PropertyId keyword)
{
    if (std::erase(s_keywords, keyword))
        s_values.Touch();
}

bool ShaderGlobals::IsKeywordEnabled(PropertyId keyword)
{
    return std::find(s_keywords.begin(), s_keywords.end(), keyword) != s_keywords.end();
}

void ShaderGlobals::Clear()
{
    s_values.Clear();
    s_keywords.clear();
}

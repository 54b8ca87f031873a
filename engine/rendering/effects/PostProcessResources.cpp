/*
 * Looks up effect shaders by name; an unknown name gives null and adds no entry to the map.
 */
#include "engine/rendering/effects/PostProcessResources.h"

#include "engine/objects/Register.h"

REGISTER(PostProcessResources, Asset)
{
    c.Field<&PostProcessResources::shaders>("shaders");
    c.Field<&PostProcessResources::textures>("textures");
}

Shader* PostProcessResources::GetShader(const std::string& name) const
{
    auto at = shaders.find(name);
    return at == shaders.end() ? nullptr : at->second.get();
}

/*
 * Turns an index within the scene into one among all loaded lightmaps and writes it to the
 * renderer once, in Start.
 */
#include "client/scene/look/RendererLightmapData.h"

#include "engine/objects/Register.h"
#include "engine/rendering/light/Lightmaps.h"
#include "engine/rendering/renderers/Renderer.h"

REGISTER(RendererLightmapData, Component)
{
    c.Field<&RendererLightmapData::lightmapIndex>("lightmapIndex");
    c.Field<&RendererLightmapData::lightmapScaleOffset>("lightmapScaleOffset");
}

void RendererLightmapData::Start()
{
    auto* renderer = GetComponent<Renderer>();
    if (!renderer)
        return;
    // If the scene's lightmaps begin at 4, index 2 becomes 6. A negative index names no place in
    // the list and is passed on unchanged.
    const int index =
        lightmapIndex < 0 ? lightmapIndex : Lightmaps::FirstOf(*sceneObject()->scene()) + lightmapIndex;
    renderer->lightmapIndex = renderer->realtimeLightmapIndex = index;
    renderer->lightmapScaleOffset = renderer->realtimeLightmapScaleOffset = lightmapScaleOffset;
}

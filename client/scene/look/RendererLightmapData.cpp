#include "client/scene/look/RendererLightmapData.h"

#include "engine/objects/Register.h"
#include "engine/rendering/renderers/Renderer.h"

REGISTER(RendererLightmapData, Component)
{
    c.Field<&RendererLightmapData::lightmapIndex>("lightmapIndex");
    c.Field<&RendererLightmapData::lightmapScaleOffset>("lightmapScaleOffset");
}

void RendererLightmapData::ShiftIndex(std::int32_t offset)
{
    if (!std::exchange(m_isShifted, true) && lightmapIndex >= 0)
        lightmapIndex += offset;
}

void RendererLightmapData::Start()
{
    auto* renderer = GetComponent<Renderer>();
    if (!renderer)
        return;
    renderer->lightmapIndex = renderer->realtimeLightmapIndex = lightmapIndex;
    renderer->lightmapScaleOffset = renderer->realtimeLightmapScaleOffset = lightmapScaleOffset;
}

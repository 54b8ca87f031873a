/*
 * Shifts the lightmap index stored with each renderer, which counts within its own scene, to that
 * scene's first slot among the loaded lightmaps once the object starts.
 */
#include "client/scene/scenes/XStreamSceneObject.h"

#include "engine/objects/Register.h"
#include "engine/rendering/light/Lightmaps.h"

REGISTER(XStreamSceneObject::ObjectInfo, Counted)
{
    using Info = XStreamSceneObject::ObjectInfo;
    c.Field<&Info::renderer>("renderer");
    c.Field<&Info::lightmapIndex>("lightmapIndex");
    c.Field<&Info::lightmapScaleOffset>("lightmapScaleOffset");
}

REGISTER(XStreamSceneObject, Component)
{
    c.Field<&XStreamSceneObject::lodGroup>("lodGroup");
    c.Field<&XStreamSceneObject::infos>("infos");
}

void XStreamSceneObject::Start()
{
    const int first = Lightmaps::FirstOf(*sceneObject()->scene());
    for (const Ref<ObjectInfo>& info : infos)
        if (info && info->renderer && info->lightmapIndex != -1)
        {
            // With first 3 and a stored index 2, the renderer gets 5; entries with -1 are left
            // alone.
            info->renderer->lightmapIndex = first + info->lightmapIndex;
            info->renderer->lightmapScaleOffset = info->lightmapScaleOffset;
        }
}

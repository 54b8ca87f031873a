/*
 * Registers the component that names a renderer's mesh and materials, the group and index pairs it
 * uses for that, and the fieldless marker for templates.
 */
#include "client/scene/scenes/XStreamingRendererHandle.h"

#include "engine/objects/Register.h"

using ReferenceInfo = XStreamingRendererHandle::ReferenceInfo;

REGISTER(XStreamingRendererHandle::ReferenceInfo, Counted)
{
    c.Constructor<>();
    c.Constructor<std::int16_t, std::int16_t>();
    // Each read makes a new object with -1 for both numbers, so changing one result does not
    // affect another.
    c.Property<&ReferenceInfo::Empty>("Empty");
    c.Field<&ReferenceInfo::referenceGroupId>("referenceGroupId");
    c.Field<&ReferenceInfo::referenceIndex>("referenceIndex");
    c.Operation<&ReferenceInfo::IsNullOrEmpty>("IsNullOrEmpty");
}

REGISTER(XStreamingRendererHandle, Component)
{
    c.Field<&XStreamingRendererHandle::meshId>("meshId");
    c.Field<&XStreamingRendererHandle::materialIds>("materialIds");
    c.Field<&XStreamingRendererHandle::boundSize>("boundSize");
}

REGISTER(XStreamingPrefabHandle, Component) {}

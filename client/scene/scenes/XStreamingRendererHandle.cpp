#include "client/scene/scenes/XStreamingRendererHandle.h"

#include "engine/lua/LuaState.h"
#include "engine/objects/Register.h"

using ReferenceInfo = XStreamingRendererHandle::ReferenceInfo;

const ReferenceInfo ReferenceInfo::Empty{-1, -1};

REGISTER(XStreamingRendererHandle::ReferenceInfo)
{
    c.Constructor<std::int16_t, std::int16_t>();
    c.Static<&ReferenceInfo::Empty>("Empty", Marks::Read);
    c.Field<&ReferenceInfo::referenceGroupId>("referenceGroupId");
    c.Field<&ReferenceInfo::referenceIndex>("referenceIndex");
    c.Operation<[](LuaValue info) { return info.isNil() || info.As<ReferenceInfo>().isEmpty(); }>(
        "IsNullOrEmpty");
}

REGISTER(XStreamingRendererHandle, Component)
{
    c.Field<&XStreamingRendererHandle::meshId>("meshId");
    c.Field<&XStreamingRendererHandle::materialIds>("materialIds");
    c.Field<&XStreamingRendererHandle::boundSize>("boundSize");
}

REGISTER(XStreamingPrefabHandle, Component) {}

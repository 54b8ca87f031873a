/*
 * Collects points and hands the whole list to a line renderer. AddPos only stores, so a new point
 * shows after UpdateLinePos, whereas Clean shows the empty list at once.
 */
#include "client/scene/lines/UVLineLink.h"

#include "client/core/EngineExtension.h"
#include "engine/objects/Register.h"

REGISTER(UVLineLink, Component)
{
    c.Field<&UVLineLink::yOffset>("yOffset");
    c.Operation<&UVLineLink::AddPos>("AddPos");
    c.Operation<&UVLineLink::UpdateLinePos>("UpdateLinePos");
    c.Operation<&UVLineLink::Clean>("Clean");
}

void UVLineLink::OnCreate()
{
    _lineRender = EngineExtension::TryAddComponent<LineRenderer>(*sceneObject());
}

void UVLineLink::AddPos(float x, float y, float z)
{
    _linePosList.emplace_back(x, y + yOffset, z);
}

void UVLineLink::UpdateLinePos()
{
    // The list is kept after drawing, so points added later extend the same line.
    if (_lineRender)
        _lineRender->SetPositions(_linePosList);
}

void UVLineLink::Clean()
{
    _linePosList.clear();
    UpdateLinePos();
}

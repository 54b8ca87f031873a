/*
 * Makes a jagged line by splitting it again and again at randomly moved middles, then hands the
 * points to a line renderer. Each update discards the old points and starts from the two ends.
 */
#include "client/scene/lines/UVChainLightning.h"

#include "client/core/EngineExtension.h"
#include "engine/objects/Random.h"
#include "engine/objects/Register.h"

REGISTER(UVChainLightning, Component)
{
    c.Field<&UVChainLightning::detail>("detail");
    c.Field<&UVChainLightning::displacement>("displacement");
    c.Field<&UVChainLightning::yOffset>("yOffset");
    c.Operation<&UVChainLightning::UpdateLinePos>("UpdateLinePos");
    c.Operation<&UVChainLightning::Clean>("Clean");
}

void UVChainLightning::OnCreate()
{
    _lineRender = EngineExtension::TryAddComponent<LineRenderer>(*sceneObject());
}

void UVChainLightning::UpdateLinePos(float startx, float starty, float startz, float endx, float endy,
                                     float endz)
{
    constexpr float c_maxPieces = 1024;
    const Vector3 up = c_up * yOffset, start = Vector3(startx, starty, startz) + up;
    _linePosList.clear();
    // Without a sound limit it would be bent for ever.
    const float least = std::max(detail > 0 ? detail : 0, displacement / c_maxPieces);
    AddLine(Vector3(endx, endy, endz) + up, start, displacement, least);
    // AddLine leaves out its last point, so the start is added here. The list therefore runs from
    // the end to the start.
    _linePosList.push_back(start);
    if (_lineRender)
        _lineRender->SetPositions(_linePosList);
}

void UVChainLightning::AddLine(Vector3 from, Vector3 to, float stray, float least)
{
    // Half of infinity is still infinity, so such a value must stop here or the calls would never
    // end. With displacement 2 and detail 1, strays of 2 and 1 split and 0.5 stops, which gives
    // four pieces.
    if (!std::isfinite(stray) || stray <= 0 || stray < least)
        return _linePosList.push_back(from);
    const auto way = [] { return Random::Value() - 0.5f; };
    const Vector3 middle = (from + to) / 2.0f + Vector3(way(), way(), way()) * stray;
    // Each half adds only its own first point, so the middle appears once and the points stay in
    // order.
    AddLine(from, middle, stray / 2, least);
    AddLine(middle, to, stray / 2, least);
}

void UVChainLightning::Clean()
{
    _linePosList.clear();
    if (_lineRender)
        _lineRender->setPositionCount(0);
}

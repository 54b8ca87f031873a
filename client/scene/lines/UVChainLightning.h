#pragma once

#include "engine/rendering/renderers/LineRenderer.h"

/// Draws lightning between two points: the middle of the line is moved at random, then the middles of its halves, half
/// as far.
class UVChainLightning : public Component
{
    REGISTERED(UVChainLightning)

public:
    float detail = 1;       ///< smallest offset of a middle point
    float displacement = 2; ///< largest offset of the middle, in both directions together
    float yOffset = 0;      ///< raises both ends

    /// Draws a new random line in each call.
    void UpdateLinePos(float startx, float starty, float startz, float endx, float endy, float endz);
    void Clean();

protected:
    void OnCreate() override;

private:
    void AddLine(Vector3 from, Vector3 to, float stray, float least);

    Ref<LineRenderer> _lineRender;
    std::vector<Vector3> _linePosList;
};

#pragma once

#include "engine/rendering/renderers/LineRenderer.h"

/// Draws lightning between two points: a line whose middle strays, and the middles of its halves half as far, and so on.
class UVChainLightning : public Component
{
    REGISTERED(UVChainLightning)

public:
    float detail = 1;       ///< the line is not bent by less than this
    float displacement = 2; ///< how far its middle strays at most, in both directions together
    float yOffset = 0;      ///< raises both ends

    /// Each call draws another one.
    void UpdateLinePos(float startx, float starty, float startz, float endx, float endy, float endz);
    void Clean();

protected:
    void OnCreate() override;

private:
    void AddLine(Vector3 from, Vector3 to, float stray, float least);

    Ref<LineRenderer> _lineRender;
    std::vector<Vector3> _linePosList;
};

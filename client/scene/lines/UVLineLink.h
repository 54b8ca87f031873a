#pragma once

#include "engine/rendering/renderers/LineRenderer.h"

/// Draws a line through points that are added one by one.
class UVLineLink : public Component
{
    REGISTERED(UVLineLink)

public:
    float yOffset = 0; ///< raises the following points

    void AddPos(float x, float y, float z);
    /// Draws the added points.
    void UpdateLinePos();
    void Clean();

protected:
    void OnCreate() override;

private:
    Ref<LineRenderer> _lineRender;
    std::vector<Vector3> _linePosList;
};

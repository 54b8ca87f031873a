#pragma once

#include "engine/rendering/renderers/Renderer.h"

/// The trail behind a moving object. Only its switch is kept.
class TrailRenderer : public Renderer
{
    REGISTERED(TrailRenderer)

public:
    bool emitting = true;

    void AddDraws(const View&, DrawList&) override {}
};

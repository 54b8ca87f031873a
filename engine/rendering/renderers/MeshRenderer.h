#pragma once

#include "engine/rendering/renderers/MeshFilter.h"
#include "engine/rendering/renderers/Renderer.h"

/// Draws the mesh of the filter on the same object.
class MeshRenderer : public Renderer
{
    REGISTERED(MeshRenderer)

public:
    Mesh* mesh() const;
    Bounds bounds() const override;
    void AddDraws(const View& view, DrawList& list) override;

private:
    mutable Ref<MeshFilter> m_filter;
};

#pragma once

#include "engine/rendering/renderers/ParticleSystem.h"
#include "engine/rendering/renderers/Renderer.h"

/// Draws the particles of the system on the same object as billboards.
class ParticleRenderer : public Renderer
{
    REGISTERED(ParticleRenderer)

public:
    MaskInteraction maskInteraction = MaskInteraction::None;

    Bounds bounds() const override;
    void AddDraws(const View& view, DrawList& list) override;

private:
    std::vector<ParticleSystem::Particle> m_particles;
    std::vector<Vertex> m_quads; ///< referenced by the draws
};

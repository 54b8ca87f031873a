#pragma once

#include "engine/rendering/renderers/Renderer.h"

/// Stack of materials over those of a body's renderer, which draws the last one. Removing one uncovers the others.
class BodyMaterials : public Component
{
    REGISTERED(BodyMaterials)

public:
    using Materials = std::vector<Ref<Material>>;

    /// Materials of the body itself, below all others.
    static const Materials& Of(Renderer& body);
    /// Copies the pattern for each material of the body, with that material's texture. The owner must live until `TakeOff`.
    static Materials PutOn(Renderer& body, Counted& owner, Material& pattern);
    static void TakeOff(Renderer& body, const Counted& owner);

private:
    struct Layer
    {
        Ref<Counted> owner;
        Materials materials;
    };

    /// False once the body has got other materials of its own.
    bool Lasts(const Renderer& body) const
    {
        return !m_layers.empty() && m_layers.back().materials == body.sharedMaterials();
    }

    Materials m_own;
    std::vector<Layer> m_layers;
};

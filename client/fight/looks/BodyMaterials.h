#pragma once

#include "engine/rendering/renderers/Renderer.h"

/// On a body's renderer: the materials that lie over its own, of which the last one is seen. Each may come off at any
/// time; what is left is seen again.
class BodyMaterials : public Component
{
    REGISTERED(BodyMaterials)

public:
    using Materials = std::vector<Ref<Material>>;

    /// What the body itself wears, whatever lies over it.
    static const Materials& Of(Renderer& body);
    /// A copy of the pattern for each piece of the body, with that piece's picture. Whoever puts them on lives until they
    /// come off.
    static Materials PutOn(Renderer& body, Counted& owner, Material& pattern);
    static void TakeOff(Renderer& body, const Counted& owner);

private:
    struct Layer
    {
        Ref<Counted> owner;
        Materials materials;
    };

    /// False once somebody else has dressed the body anew.
    bool Lasts(const Renderer& body) const
    {
        return !m_layers.empty() && m_layers.back().materials == body.sharedMaterials();
    }

    Materials m_own;
    std::vector<Layer> m_layers;
};

#pragma once

#include "engine/objects/Component.h"
#include "engine/rendering/textures/RenderTexture.h"

class Camera;

/// Planar reflection: base of level surfaces that mirror the scene. Some refract what lies below. Each camera that
/// sees one renders the textures for it first.
class Mirror : public Component
{
    REGISTERED(Mirror)

public:
    /// What its pictures are to be; without layers there is none.
    struct Wanted
    {
        int layersAbove = 0;
        int layersBelow = 0;
        int size = 512;                 ///< of the picture's longer side, in pixels
        const Camera* camera = nullptr; ///< the only one that draws them; none for all
        bool isInFog = true;
    };
    virtual Wanted wanted() const = 0;

    /// Hands the pictures to the materials on its object and below, as "_ReflectionTex" and "_RefractionTex"; none
    /// takes them away.
    void Show(const Ref<RenderTexture>& above, const Ref<RenderTexture>& below);
    /// Around all that shows it.
    Bounds bounds() const;

    static const std::vector<Mirror*>& active();

protected:
    void OnEnable() override;
    void OnDisable() override;
};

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
    /// Textures that it needs; none without layers.
    struct Wanted
    {
        int layersAbove = 0;
        int layersBelow = 0;
        int size = 512;                 ///< of the texture's longer side, in pixels
        const Camera* camera = nullptr; ///< only this camera renders them; null for all
        bool isInFog = true;
        float shareAbove = 1; ///< of each texture in what the surface shows
        float shareBelow = 1;
    };
    virtual Wanted wanted() const = 0;

    /// Sets the textures for the renderers of its object and all below, as "_ReflectionTex" and "_RefractionTex";
    /// null removes them. Other surfaces of the same material have their own.
    void Show(const Ref<RenderTexture>& above, const Ref<RenderTexture>& below);
    /// Bounding box of all renderers that show the reflection.
    Bounds bounds() const;

    static const std::vector<Mirror*>& active();

protected:
    void OnEnable() override;
    void OnDisable() override;
};

#pragma once

#include "engine/rendering/camera/Camera.h"
#include "engine/rendering/renderers/Mirror.h"

/// Water surface that reflects the scene. While it is shown, what another `renderMode` adds or removes comes and goes
/// within a second.
class ReflectiveWater : public Mirror
{
    REGISTERED(ReflectiveWater)

public:
    int renderMode = 2; ///< 0 reflects only the sky, 1 the scene, 2 also refracts what lies below the surface
    bool fog = true;
    int textureSize = 512;
    int reflectedLayers = -1;
    int refractedLayers = -1;
    Ref<Camera> firstCamera; ///< the only camera that sees the reflection

    Wanted wanted() const override;

protected:
    void OnDisable() override;
    void Update() override;

private:
    struct Shares
    {
        float reflection, refraction;
    };
    Shares Settled() const { return {float(renderMode > 0), float(renderMode > 1)}; }

    std::optional<Shares> m_shares; ///< unset until it was shown for a frame
};

#pragma once

#include "engine/rendering/effects/PostProcessVolume.h"

/// Gives a volume the effects of the scene's present look.
class EnvPPV2 : public Component
{
    REGISTERED(EnvPPV2)

public:
    Ref<PostProcessVolume> ppv; ///< by default, the volume on the same object

    void SetPPV(PostProcessVolume* volume) { ppv = volume; }

protected:
    void Start() override;
    void Update() override;
};

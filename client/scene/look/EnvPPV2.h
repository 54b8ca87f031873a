#pragma once

#include "engine/rendering/effects/PostProcessVolume.h"

/// Gives a volume the effects that belong to the scene's present look.
class EnvPPV2 : public Component
{
    REGISTERED(EnvPPV2)

public:
    Ref<PostProcessVolume> ppv; ///< the one on its own object unless set

    void SetPPV(PostProcessVolume* volume) { ppv = volume; }

protected:
    void Start() override;
    void Update() override;
};

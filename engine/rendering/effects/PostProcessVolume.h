#pragma once

#include "engine/objects/SceneObject.h"
#include "engine/rendering/effects/PostProcessProfile.h"

/// Applies a profile to the cameras whose PostProcessLayer includes this object's layer.
class PostProcessVolume : public Component
{
    REGISTERED(PostProcessVolume)

public:
    bool isGlobal = false; ///< stored, but not used: every volume is global
    float priority = 0;    ///< higher ones override lower ones
    Ref<PostProcessProfile> sharedProfile;
    Ref<PostProcessProfile> profile; ///< replaces the shared one

    PostProcessProfile* profileInForce() const { return profile ? profile : sharedProfile; }

    static const std::vector<PostProcessVolume*>& active();

protected:
    void OnEnable() override;
    void OnDisable() override;
};

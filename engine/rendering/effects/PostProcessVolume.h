#pragma once

#include "engine/objects/SceneObject.h"
#include "engine/rendering/effects/PostProcessProfile.h"

/// Puts a profile in force for the cameras whose layer looks at this object's layer.
class PostProcessVolume : public Component
{
    REGISTERED(PostProcessVolume)

public:
    bool isGlobal = false; ///< stored only: every volume reaches everywhere
    float priority = 0;    ///< higher ones have the last word
    Ref<PostProcessProfile> sharedProfile;
    Ref<PostProcessProfile> profile; ///< its own, in place of the shared one

    PostProcessProfile* profileInForce() const { return profile ? profile : sharedProfile; }

    static const std::vector<PostProcessVolume*>& active();

protected:
    void OnEnable() override;
    void OnDisable() override;
};

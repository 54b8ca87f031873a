#pragma once

#include "client/scene/quality/EffectAgent.h"
#include "engine/objects/SceneObject.h"

/// Fits effects to the quality level when they are loaded.
class QualityCtrlUtilty
{
public:
    REGISTERED_VALUE(QualityCtrlUtilty)

    /// Shows those particles below the object whose layer suits the level.
    static void EffectQualityHandle(SceneObject* go, std::int32_t qualityLevel);
    /// For the child "eff" or "effect" of a story's object.
    static void CGEffectQualityCtrl(SceneObject* cgObj);
    static void AvatarEffectQualityCtrl(EffectOwner* xAvatar, SceneObject* targetobj, bool ctrlParticle);
    static void MyEffectCtrl(SceneObject* obj);
};

#pragma once

#include "engine/animation/AnimationController.h"
#include "engine/animation/ClipPlayer.h"

// Changes of a story to the world's scene, each time its object is activated. Paths start at the scene's root.

/// Switches an object of the scene.
class XSSceneObjectActive : public Component
{
    REGISTERED(XSSceneObjectActive)

public:
    enum class ActiveType : std::int32_t
    {
        Active = 0,
        Inactive = 1,
        Revert = 2 ///< switches it off and on again, to restart it
    };

    std::string objectRelative;
    ActiveType type = ActiveType::Revert;
    bool m_Revert = false; ///< afterwards it is as it was

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    void Switch(bool active);

    Ref<SceneObject> target;
    bool onFirst = false; ///< whether it was active
    bool m_isEnabling = false;
};

/// Plays an animation of an object of the scene.
class XSScenePlayAnimation : public Component
{
    REGISTERED(XSScenePlayAnimation)

public:
    std::string animClipName;
    std::string objectRelative;
    bool revert = false; ///< afterwards it stands as the clip begins

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    Ref<ClipPlayer> anim;
    Ref<AnimationController> animator;
    bool m_isEnabling = false;
};

ENUMERATION(XSSceneObjectActive::ActiveType)

#pragma once

#include "engine/rendering/camera/Camera.h"
#include "engine/ui/RectTransform.h"

/// Keeps an element of the screen where an object of the world is seen.
class UIParentConstraint : public Component
{
    REGISTERED(UIParentConstraint)

public:
    Ref<Transform> target;
    Ref<Camera> SceneCamera;      ///< sees the target
    Ref<Camera> UICamera;         ///< sees the element
    Vector3 offsetRef{0};         ///< from the target, on the screen
    Vector3 defualtV{0, 1000, 0}; ///< where the element is while it has no place on the screen
    Ref<Transform> targetRef;     ///< for scripts
    Vector3 positionRef{0};       ///< of the target, at the last step
    Ref<RectTransform> rectTransform;

    RectTransform* GetParentRTS();
    Vector3 GetScreenPos(Vector3 pos, Vector3 offset);
    void UpdatePos();

protected:
    void OnCreate() override;
    void FixedUpdate() override { UpdatePos(); }

private:
    Ref<RectTransform> m_ParentRts;
};

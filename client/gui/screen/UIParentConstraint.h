#pragma once

#include "engine/rendering/camera/Camera.h"
#include "engine/ui/RectTransform.h"

/// Keeps an element of the user interface at the screen position of an object in the scene.
class UIParentConstraint : public Component
{
    REGISTERED(UIParentConstraint)

public:
    Ref<Transform> target;
    Ref<Camera> SceneCamera;      ///< camera that shows the target
    Ref<Camera> UICamera;         ///< camera that shows the element
    Vector3 offsetRef{0};         ///< offset from the target, on the screen
    Vector3 defualtV{0, 1000, 0}; ///< position of the element when it has none on the screen
    Ref<Transform> targetRef;     ///< for use by scripts
    Vector3 positionRef{0};       ///< last position of the target
    Ref<RectTransform> rectTransform;

    RectTransform* GetParentRTS();
    Vector3 GetScreenPos(Vector3 pos, Vector3 offset);
    void UpdatePos();

protected:
    void OnCreate() override;
    void LateUpdate() override { UpdatePos(); }
};

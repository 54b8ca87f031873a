#pragma once

#include "engine/ui/RectTransform.h"

/// Folds a part of the screen away, or back in, when the button on its object is clicked.
class SkillTopButtonHelper : public Component
{
    REGISTERED(SkillTopButtonHelper)

public:
    void OnClick();
    void Refresh();

protected:
    void Start() override;

private:
    bool m_Hide = false;
    Ref<RectTransform> m_Arrow;

    // Either a rectangle slides and the arrow rotates, or an object is shown and hidden.
    bool isTween = false;
    Ref<RectTransform> tweenRect;
    Vector2 hidePos{0}, showPos{0};
    Vector3 arrowHideAngle{0}, arrowShowAngle{0};
    Ref<SceneObject> m_ActiveObject;
};

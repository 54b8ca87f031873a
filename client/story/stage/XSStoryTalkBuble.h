#pragma once

#include "engine/ui/CanvasGroup.h"

/// A speech bubble above a character. It faces the camera, keeps its size on the screen when near, and fades far away.
class XSStoryTalkBuble : public Component
{
    REGISTERED(XSStoryTalkBuble)

public:
    Ref<Transform> camera;
    Ref<Transform> target; ///< whose bubble it is
    float alpha = 1;       ///< at most
    float fadeSpeed = 7;   ///< fraction per second; 0 fades at once
    Ref<CanvasGroup> canvasGroup;
    float FADE_DISTANCE = 30.6f; ///< from there on it fades
    float FADE_THRESHOLD = 0.1f; ///< by so much for each unit
    float m_sizeMax = 1.8f;
    float SIZE_THRESHOLD = 0.12f;         ///< size for each unit of distance
    Vector3 m_TargetNullOffeset{0, 2, 0}; ///< in the character's space

protected:
    void Update() override;
};

#pragma once

#include "engine/objects/Action.h"
#include "engine/objects/SceneObject.h"

class CanvasGroup;

namespace XGUI
{

class XTextMesh;

/// Counts up an increase of the combat power, then moves a marker to the power's display.
class XFightPromote : public Component
{
    REGISTERED(XFightPromote)

public:
    Ref<Transform> rootTrans;   ///< stored, but not used
    Ref<CanvasGroup> rootGroup; ///< fades the whole display
    Ref<XTextMesh> tweenText;
    Ref<Transform> point;      ///< destination of the marker
    Ref<Transform> startTans;  ///< marker
    Ref<SceneObject> baoGuang; ///< flash
    Ref<SceneObject> border;
    // In seconds:
    float m_FadeInDelayTime = 0.2f;
    float m_FadeInTime = 0.05f;
    float m_TextTime = 0.75f;
    float m_FadeOutDelayTime = 0.6f;
    float m_FadeOutTime = 0.2f;
    float m_moveTime = 0.45f;

    /// Starts the animation for an increase, and calls back at its end.
    void PromoteAnim(std::int32_t target, Action<> callback = {});

protected:
    void OnDestroy() override { Stop(); }

private:
    void Stop();
    void ShowDecoration(bool shown);
    void Fly(Action<> callback);
};

} // namespace XGUI

#pragma once

#include "engine/objects/Action.h"
#include "engine/objects/SceneObject.h"

class CanvasGroup;

namespace XGUI
{

class XTextMesh;

/// Counts up what the fighting power has gained, then lets a marker fly to where the power is shown.
class XFightPromote : public Component
{
    REGISTERED(XFightPromote)

public:
    Ref<Transform> rootTrans;   ///< content sets it; nothing reads it
    Ref<CanvasGroup> rootGroup; ///< the whole display
    Ref<XTextMesh> tweenText;
    Ref<Transform> point;      ///< where the marker flies to
    Ref<Transform> startTans;  ///< the marker
    Ref<SceneObject> baoGuang; ///< a flash
    Ref<SceneObject> border;
    // Seconds.
    float m_FadeInDelayTime = 0.2f;
    float m_FadeInTime = 0.05f;
    float m_TextTime = 0.75f;
    float m_FadeOutDelayTime = 0.6f;
    float m_FadeOutTime = 0.2f;
    float m_moveTime = 0.45f;

    void PromoteAnim(std::int32_t target, Action<> callback = {});

protected:
    void OnDestroy() override { Stop(); }

private:
    void Stop();
    void ShowDecoration(bool shown);
    void Fly(Action<> callback);
};

} // namespace XGUI

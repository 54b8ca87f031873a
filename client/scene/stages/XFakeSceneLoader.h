#pragma once

#include "engine/objects/Action.h"
#include "engine/objects/SceneObject.h"
#include "engine/objects/State.h"
#include "engine/rendering/camera/Camera.h"
#include "engine/rendering/light/Environment.h"
#include "engine/rendering/materials/Material.h"

class XVideoPlayer;

/// On a view: shows a little scene behind it, which may be a video or scroll by.
class XFakeSceneLoader : public Component
{
    REGISTERED(XFakeSceneLoader)

public:
    bool m_IsXiuLian = false; ///< a video plays in the scene
    bool m_IsTianQi = false;  ///< the world's tint does not reach it

    // Scrolling: a place that goes round in a period, in units and seconds.
    bool isMoveScence = false;
    bool m_IsMove = false; ///< it moves, and the video plays
    float PointX = 0;
    float Speed = 0;
    float Length = 1000;
    float StopPointX = 0;   ///< stored only
    float StopRefreshX = 0; ///< near this place the event comes
    Vector2 Xoffest{0};
    bool m_IsRefreh = false; ///< has come in this run
    Action<float /*place*/> onRefreshEvent;

    bool isDestroy = false;  ///< is being closed
    bool m_IsCaozuo = false; ///< stored for scripts, until it closes

    // Stored for content and scripts.
    bool isPool = false;
    Ref<Texture> defaultTexture;
    float skySpeed = 0, MovePos1 = -250, MovePos2 = 361;
    Action<> onMoveStateEvent;

    /// Shows the scene, and calls with it as soon as it stands.
    void GetMirrorScence(Action<SceneObject*> complete);
    /// Hides it, unless another view shows it by now. It stays for the next one.
    void PushMirrorScence();
    void LoadXiuLianScene();
    void LoadIsTianQi();
    void StartMoveX(float StopPos, float RefreshPos);
    void SetSceneMove(bool isMove);
    void UpdatePos();
    /// Takes all even light away from the active scene.
    void LightDown();
    /// Gives it back to that scene.
    void LightRevert();

protected:
    void LateUpdate() override;
    void OnDestroy() override;

private:
    void Show(const Action<SceneObject*>& complete);

    std::string m_AssetName;
    Ref<SceneObject> m_Prefab;
    Ref<XVideoPlayer> m_XVieoPlayer;
    Ref<Camera> m_Camera;
    Ref<Environment> m_darkened;
    Color m_AmbientLight; ///< that it had
    /// Views that have taken the light from a scene, the latest one last.
    static inline State<std::vector<Ref<XFakeSceneLoader>>> s_darkening;
};

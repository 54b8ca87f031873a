#pragma once

#include "engine/objects/Action.h"
#include "engine/objects/SceneObject.h"
#include "engine/objects/State.h"
#include "engine/rendering/camera/Camera.h"
#include "engine/rendering/light/Environment.h"
#include "engine/rendering/materials/Material.h"

class XVideoPlayer;

/// Component of a view: shows a small scene behind it, which may contain a video or scroll.
class XFakeSceneLoader : public Component
{
    REGISTERED(XFakeSceneLoader)

public:
    bool m_IsXiuLian = false; ///< the scene contains a video
    bool m_IsTianQi = false;  ///< the world's tint doesn't apply

    // Scrolling: a position that repeats after a period, in units and seconds
    bool isMoveScence = false;
    bool m_IsMove = false; ///< moves the scene, and plays the video
    float PointX = 0;
    float Speed = 0;
    float Length = 1000;
    float StopPointX = 0;   ///< stored only
    float StopRefreshX = 0; ///< position at which the event is raised
    Vector2 Xoffest{0};
    bool m_IsRefreh = false; ///< the event was raised in this run
    Action<float /*place*/> onRefreshEvent;

    bool isDestroy = false;  ///< the scene is closing
    bool m_IsCaozuo = false; ///< stored for scripts, until it closes

    // Stored for content and scripts
    bool isPool = false;
    Ref<Texture> defaultTexture;
    float skySpeed = 0, MovePos1 = -250, MovePos2 = 361;
    Action<> onMoveStateEvent;

    /// Shows the scene, and calls back when it is loaded.
    void GetMirrorScence(Action<SceneObject*> complete);
    /// Hides the scene, unless another view shows it already. The scene stays loaded for the next view.
    void PushMirrorScence();
    void LoadXiuLianScene();
    void LoadIsTianQi();
    void StartMoveX(float StopPos, float RefreshPos);
    void SetSceneMove(bool isMove);
    void UpdatePos();
    /// Removes the ambient light of the active scene.
    void LightDown();
    /// Restores the ambient light of that scene.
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
    Ref<Environment> m_darkened; ///< of the scene whose ambient light is removed
};

/*
 * Shows a scene held by the shared XFakeManager behind a view, scrolls its position and hides it
 * again. GetMirrorScence claims the manager through shownBy, then shows the present scene or waits
 * for a load; both ways lead to Show, which resets the scroll and prepares the video or camera.
 * PushMirrorScence gives the scene up, but leaves it visible if another view has claimed it since.
 * LightDown and LightRevert work as a pair on one remembered environment.
 */
#include "client/scene/stages/XFakeSceneLoader.h"

#include "client/core/EngineExtension.h"
#include "client/gui/views/XVideoPlayer.h"
#include "client/scene/look/CameraFakeEnvControll.h"
#include "client/scene/stages/XFakeManager.h"
#include "engine/objects/Clock.h"
#include "engine/objects/Register.h"

REGISTER(XFakeSceneLoader, Component)
{
    using T = XFakeSceneLoader;
    c.Field<&T::m_AssetName>("m_AssetName");
    c.Field<&T::m_IsXiuLian>("m_IsXiuLian");
    c.Field<&T::m_IsTianQi>("m_IsTianQi");
    c.Field<&T::isMoveScence>("isMoveScence");
    c.Field<&T::m_IsMove>("m_IsMove");
    c.Field<&T::PointX>("PointX");
    c.Field<&T::Speed>("Speed");
    c.Field<&T::Length>("Length");
    c.Field<&T::StopPointX>("StopPointX");
    c.Field<&T::StopRefreshX>("StopRefreshX");
    c.Field<&T::Xoffest>("Xoffest", Marks::ReadWrite);
    c.Field<&T::m_IsRefreh>("m_IsRefreh");
    c.Callback<&T::onRefreshEvent>("onRefreshEvent");
    c.Field<&T::isDestroy>("isDestroy");
    c.Field<&T::m_IsCaozuo>("m_IsCaozuo");
    c.Field<&T::isPool>("isPool");
    c.Field<&T::defaultTexture>("defaultTexture");
    c.Field<&T::skySpeed>("skySpeed");
    c.Field<&T::MovePos1>("MovePos1");
    c.Field<&T::MovePos2>("MovePos2");
    c.Callback<&T::onMoveStateEvent>("onMoveStateEvent");
    c.Operation<&T::GetMirrorScence>("GetMirrorScence");
    c.Operation<&T::PushMirrorScence>("PushMirrorScence");
    c.Operation<&T::LoadXiuLianScene>("LoadXiuLianScene");
    c.Operation<&T::LoadIsTianQi>("LoadIsTianQi");
    c.Operation<&T::StartMoveX>("StartMoveX");
    c.Operation<&T::SetSceneMove>("SetSceneMove");
    c.Operation<&T::UpdatePos>("UpdatePos");
    c.Operation<&T::LightDown>("LightDown");
    c.Operation<&T::LightRevert>("LightRevert");
    c.Operation<[](T&) {}>("LoadObjects");
}

void XFakeSceneLoader::GetMirrorScence(Action<SceneObject*> complete)
{
    XFakeManager& manager = *XFakeManager::Instance();
    // Has to be false before the load ends, as the manager ignores a load that ends while it is
    // true.
    XFakeManager::isGuanbi = false;
    XFakeManager::shownBy = this;
    isDestroy = false;
    if (manager.FakeSceneName != m_AssetName)
    {
        manager.UnloadFakeScene();
        manager.FakeSceneName = m_AssetName;
    }
    if (manager.FakeScene())
        return Show(complete);
    // Set before the load starts, so it is in place however soon the load ends. The manager holds
    // one callback, so a newer request replaces this one.
    manager.onCompleteFun = [self = Ref<XFakeSceneLoader>(this), complete]
    {
        if (self)
            self->Show(complete);
    };
    manager.CreateFakeScene(m_AssetName);
}

void XFakeSceneLoader::Show(const Action<SceneObject*>& complete)
{
    PointX = 0;
    StopPointX = 9999;
    Xoffest = Vector2(0);
    m_IsRefreh = false;
    m_Prefab = XFakeManager::Instance()->FakeScene();
    m_Prefab->SetActive(true);
    if (m_IsXiuLian)
        LoadXiuLianScene();
    if (m_IsTianQi)
        LoadIsTianQi();
    complete.Raise(m_Prefab);
}

void XFakeSceneLoader::LoadXiuLianScene()
{
    const Transform* place = m_Prefab ? m_Prefab->transform()->Find("GameObject/Canvas/Video") : nullptr;
    if (!place)
        return;
    m_XVieoPlayer = EngineExtension::TryAddComponent<XVideoPlayer>(*place->sceneObject());
    m_XVieoPlayer->isLoop = true;
    m_XVieoPlayer->setFileName("ui_xl02.mp4");
    m_IsMove = true;
}

void XFakeSceneLoader::LoadIsTianQi()
{
    const Transform* place = m_Prefab ? m_Prefab->transform()->Find("Camera") : nullptr;
    m_Camera = place ? place->GetComponent<Camera>() : nullptr;
    if (m_Camera)
        EngineExtension::TryAddComponent<CameraFakeEnvControll>(*m_Camera->sceneObject());
}

void XFakeSceneLoader::PushMirrorScence()
{
    m_XVieoPlayer = nullptr;
    isDestroy = true;
    m_IsCaozuo = m_IsMove = false;
    if (XFakeManager::shownBy &&
        XFakeManager::shownBy != this) // the next view was opened before this one closes
        return;
    // Also makes the manager ignore a load that is still running, in which case there is no
    // m_Prefab to hide yet.
    XFakeManager::isGuanbi = true;
    if (m_Prefab)
        m_Prefab->SetActive(false);
}

void XFakeSceneLoader::StartMoveX(float StopPos, float RefreshPos)
{
    StopPointX = StopPos;
    StopRefreshX = RefreshPos;
    // Lets the event be raised again, as UpdatePos raises it once after each reset.
    m_IsRefreh = false;
    SetSceneMove(true);
}

void XFakeSceneLoader::SetSceneMove(bool isMove)
{
    m_IsMove = isMove;
    if (m_XVieoPlayer && isMove)
        m_XVieoPlayer->PlayerPlay();
    else if (m_XVieoPlayer)
        m_XVieoPlayer->PlayerPause();
}

void XFakeSceneLoader::UpdatePos()
{
    constexpr float c_near = 5;
    // Replaces a length of 0, by which the lines below would divide.
    const float period = Length != 0 ? Length : 1;
    const float way = Speed * static_cast<float>(Clock::deltaTime());
    // With a length of 1000, a step of 10 from 995 ends at 5, while Xoffest.x grows by 0.01 and
    // isn't wrapped. A negative Speed gives positions between 0 and -1000, as fmod keeps the sign.
    PointX = std::fmod(PointX + way, period);
    Xoffest.x += way / period;
    // The order matters: the flag is set only if the position is near, because && stops at a false
    // left side.
    if (std::abs(PointX - StopRefreshX) < c_near && !std::exchange(m_IsRefreh, true))
        onRefreshEvent.Raise(PointX);
}

void XFakeSceneLoader::LateUpdate()
{
    if (!m_IsXiuLian || Clock::frameCount() % 2 != 0)
        return;
    if (isMoveScence && m_IsMove && !isDestroy)
        UpdatePos();
    if (isDestroy && m_Prefab)
    {
        // PushMirrorScence sets isDestroy itself, so the flag has to be cleared after the call.
        PushMirrorScence();
        isDestroy = false;
    }
}

void XFakeSceneLoader::LightDown()
{
    LightRevert(); // in case the light was removed before
    // Remembered because another environment may be current by the time LightRevert runs.
    m_darkened = &Environment::current();
    m_darkened->ambientLight.Set(*this, c_clear);
}

void XFakeSceneLoader::LightRevert()
{
    if (m_darkened)
        m_darkened->Release(*this);
}

void XFakeSceneLoader::OnDestroy()
{
    LightRevert();
    if (XFakeManager::shownBy == this)
        PushMirrorScence();
}

#include "client/platform/GameSdkProxy.h"

#include "engine/objects/Register.h"
#include "engine/objects/SceneObject.h"

REGISTER(GameSdkProxy, Component)
{
    c.Callback<&GameSdkProxy::onAdapterEvent>("onAdapterEvent");
    c.Callback<&GameSdkProxy::onAppEixtEvent>("onAppEixtEvent");
}

static Ref<GameSdkProxy> m_instance;

GameSdkProxy* GameSdkProxy::instance()
{
    if (!m_instance)
        m_instance = SceneObject::Make("SDKGameObject")->AddComponent<GameSdkProxy>();
    return m_instance;
}

std::optional<std::string> GameSdkProxy::GetUID() const
{
    return {};
}

bool GameSdkProxy::IsScreenAdapt()
{
    return false;
}

void GameSdkProxy::StartScreenAdaptation() {}

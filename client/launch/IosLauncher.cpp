/*
 * Shows a start view and asks for the version over the network before handing over to the launcher
 * or to a minigame scene. A reply leads from DoGetPHP to EnterGame; a failure leads through
 * GetPHPFaild and a pause or a question back to DoGetPHP. Without a configuration the query is
 * left out.
 */
#include "client/launch/IosLauncher.h"

#include "client/core/GameSdkData.h"
#include "client/core/UpdateConst.h"
#include "client/core/XConfig.h"
#include "client/launch/Launcher.h"
#include "client/launch/UpdateUtility.h"
#include "client/launch/VersionQuery.h"
#include "engine/assets/Resources.h"
#include "engine/objects/Register.h"
#include "engine/objects/Scene.h"

#include <nlohmann/json.hpp>

REGISTER(IosLauncher, Component)
{
    c.Constructor();
    c.Field<&IosLauncher::m_previewMini>("m_previewMini");
    c.Field<&IosLauncher::m_minigameScene>("m_minigameScene");
}

namespace
{
constexpr std::int32_t c_quietFailures = 5; ///< after these the player is asked
}

void IosLauncher::Start()
{
    if (auto* view = Resources::Load<SceneObject>(m_ViewPath))
        m_ViewGameObject = Instantiate(view, transform());
    const Ref<XConfig> config = XConfig::ReadConfigAtFile();
    // The preview goes first and needs neither configuration nor network.
    if (m_previewMini && !m_minigameScene.empty())
        Scenes::Load(m_minigameScene);
    else if (config)
        StartRoutine(DoGetPHP());
    else
        EnterGame(); // the launcher tells the player
}

Ref<Routine> IosLauncher::DoGetPHP()
{
    co_await UpdateUtility::WaitForNetwork();
    const XConfig& config = *XConfig::s_DefaultConfig;
    // The reply may come after this component is gone, so both callbacks test the reference before
    // using it.
    const Ref<IosLauncher> self(this);
    VersionQuery::Send(
        VersionQuery::Describe(config, config.m_ResourceCode.value_or("")),
        [self](const nlohmann::json&)
        {
            if (self)
                self->EnterGame();
            return true;
        },
        [self]
        {
            if (self)
                self->GetPHPFaild();
        });
}

void IosLauncher::GetPHPFaild()
{
    ++getReaptNum;
    // Failures one to five lead to a quiet new try after a second. The sixth and all later ones
    // ask the player, as the count is not set back.
    StartRoutine(getReaptNum > c_quietFailures ? ShowAlert() : NextFrameCall());
}

Ref<Routine> IosLauncher::NextFrameCall()
{
    co_await Seconds(1);
    StartRoutine(DoGetPHP());
}

Ref<Routine> IosLauncher::ShowAlert()
{
    co_await UpdateUtility::Ask(UpdateConst::GetLanguage(11307), 11305);
    StartRoutine(DoGetPHP());
}

void IosLauncher::EnterGame()
{
    if (m_ViewGameObject)
        Destroy(m_ViewGameObject);
    if (!GameSdkData::IsIosVerify())
        AddComponent<Launcher>();
    else if (!m_minigameScene.empty())
        Scenes::Load(m_minigameScene);
    // Removes this component alone; the scene object stays and carries the Launcher added above.
    Destroy(this);
}

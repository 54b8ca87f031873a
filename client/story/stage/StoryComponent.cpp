/*
 * Loads one story at a time in a routine, prepares the instance while it stands outside the
 * scenes, and hangs it, still inactive, below this component. LoadAsset first ends the running
 * load and the present story, then starts Load, which takes a preloaded asset or polls a loader
 * once per frame. m_loading tells which load is current, so a routine whose listener has asked for
 * something else stops before it reports completion. Scripts wait for onComplete, read error, and
 * then activate the story.
 */
#include "client/story/stage/StoryComponent.h"

#include "client/assets/AssetUtility.h"
#include "client/core/EngineExtension.h"
#include "client/core/QualityManager.h"
#include "client/scene/quality/QualityCtrlUtilty.h"
#include "client/scene/sound/AudioManager.h"
#include "client/story/stage/XStoryAvatarSimpleControl.h"
#include "client/story/tracks/XStoryActionTrack.h"
#include "client/world/entities/GMEntity.h"
#include "client/world/entities/GMEntityManager.h"
#include "engine/io/Text.h"
#include "engine/media/AudioSource.h"
#include "engine/objects/Log.h"
#include "engine/objects/Register.h"
#include "engine/objects/Scene.h"

#include <filesystem>

using namespace AssetManagement;

REGISTER(StoryComponent, Component)
{
    using S = StoryComponent;
    c.Field<&S::error>("error", Marks::ReadWrite);
    c.Callback<&S::onComplete>("onComplete");
    c.Callback<&S::onProgress>("onProgress");
    c.Field<&S::bloomParams>("bloomParams", Marks::ReadWrite);
    c.Property<&S::curObj>("curObj");
    c.Property<&S::assetLoader>("assetLoader");
    c.Operation<&S::LoadAsset>("LoadAsset");
    c.Operation<&S::SetAttachTarget>("SetAttachTarget", {""});
    c.Operation<&S::ActiveStoryGameObject>("ActiveStoryGameObject");
    c.Operation<&S::SetParameter>("SetParameter");
    c.Operation<&S::Destory>("Destory");
}

void StoryComponent::OnCreate()
{
    Scenes::Persist(sceneObject());
}

void StoryComponent::Fail(std::string reason)
{
    error = std::move(reason);
    onComplete();
}

void StoryComponent::EndStory()
{
    // Each member is emptied before what it held is stopped or destroyed, so a call that comes
    // back here during the destruction finds nothing to end twice.
    if (const Ref<Routine> loading = std::exchange(m_loading, nullptr))
        StopRoutine(loading);
    const Ref<SceneObject> story = std::exchange(m_GameObject, nullptr);
    if (!story.handle()) // one that a script has destroyed ends as well
        return;
    if (AssetCache::ContainsInstanceObject(story))
        AssetUtility::DestroyAsset(story);
    DestroyNow(story);
    if (RirUdero::GMEntity* player = RirUdero::GMEntityManager::localEntity())
        player->movement.LeaveLostSeat(); // last, since the story may have hidden the ground
}

void StoryComponent::LoadAsset(const std::string& assetName)
{
    EndStory();    // another one takes its place
    // EndStory has just emptied m_loading. A value here comes from a nested LoadAsset, whose
    // request is newer and must not be overwritten.
    if (m_loading) // a listener has requested the next one
        return;
    m_AssetName = assetName;
    error.clear();
    if (assetName.empty())
        return Fail(Format("m_AssetName is null {0}", assetName));
    // Stored before it starts, since Load later reads m_loading as its own identity and may get
    // that far without waiting when the asset is preloaded.
    m_loading = Load(assetName);
    StartRoutine(m_loading);
}

// The name is taken by value because the routine goes on after the caller's string may be gone.
Ref<Routine> StoryComponent::Load(std::string name)
{
    // Outside all scenes nothing in it acts.
    const Ref<SceneObject> backstage = SceneObject::MakeTemplate("Backstage");
    if (AssetCache::ContainsRawObject(name))
    {
        Log::Info("剧情已经被预加载了assetName" + name);
        m_GameObject = AssetCache::InstantiateObject<SceneObject>(name, backstage->transform());
    }
    else
    {
        m_loader = AssetUtility::LoadAsset<SceneObject>(name);
        if (!m_loader)
        {
            Fail(Format("asset is null {0}", name));
            co_return;
        }
        // The routine's own reference keeps the loader alive through the loop, even if a listener
        // of onProgress starts a load that replaces m_loader.
        const Ref<AssetInternalLoader> loader = m_loader;
        while (!loader->IsDone())
        {
            onProgress(loader->GetProgress());
            co_await NextFrame();
        }
        // An empty error means success. If instantiating still gives nothing, the last branch
        // supplies a reason, so error is filled whenever there is no story.
        error = loader->Error();
        if (error.empty())
            m_GameObject = loader->Instantiate<SceneObject>(backstage->transform());
    }
    if (m_GameObject)
    {
        // "stories/Intro_01.prefab" becomes "Intro_01".
        m_GameObject->setName(std::filesystem::path(name).stem().string());
        // Prepare deactivates the story, so it must run before SetParent takes the story out of
        // the backstage. Otherwise its components would start to act in the scene.
        Prepare(*m_GameObject);
        m_GameObject->transform()->SetParent(transform(), false);
        const Routine* self = m_loading;
        onProgress(1);
        if (m_loading != self) // a listener has requested another story, or none
            co_return;
    }
    else if (error.empty())
        error = Format("asset is null {0}", name);
    onComplete();
}

/// A sound called "Voice_01" plays in the mixer's group "Voice".
static MixerGroup* GroupFor(const std::string& name)
{
    // Without an underscore find gives npos, and the whole name is the prefix. "_Door" has an
    // empty prefix and, like a prefix without a group, ends in "CGEffect".
    const std::string prefix = name.substr(0, name.find('_'));
    MixerGroup* group = prefix.empty() ? nullptr : AudioManager::GetMixerGroup(prefix);
    return group ? group : AudioManager::GetMixerGroup("CGEffect");
}

void StoryComponent::Prepare(SceneObject& story) const
{
    QualityCtrlUtilty::EffectQualityHandle(&story,
                                           QualityManager::currentLevelInt()); // ignores inactive objects
    story.SetActive(false);                                                    // until the scripts want it
    story.ForEachInChildren<StoryControl>(true, [](StoryControl& control) { control.Prepare(); });
    story.ForEachInChildren<TimelinePlayer>(true, &XStoryActionTrack::AddControls);
    story.ForEachInChildren<AudioSource>(true,
                                         [](AudioSource& source)
                                         {
                                             if (!source.group)
                                                 source.group = GroupFor(source.name());
                                         });
    auto* water = story.GetComponentInChildren<ReflectiveWater>(true);
    if (const auto* control = story.GetComponentInChildren<XStoryAvatarSimpleControl>(true))
        for (const Ref<Camera>& camera : control->m_camera)
        {
            if (!camera)
                continue;
            EngineExtension::CloseMask(*camera, std::vector<std::string>{"GUI3DX"});
            auto* look = EngineExtension::TryAddComponent<StoryCameraEnv>(*camera->sceneObject());
            if (bloomParams)
                look->SetBloomParameter(bloomParams);
            if (water)
                look->SetWater(water);
        }
}

void StoryComponent::ActiveStoryGameObject() const
{
    if (m_GameObject)
        m_GameObject->SetActive(true);
}

void StoryComponent::SetAttachTarget(const std::string& relative) const
{
    // Without a story even the empty path changes nothing.
    if (RirUdero::GMEntity* player = RirUdero::GMEntityManager::localEntity(); player && m_GameObject)
        player->movement.Move_SetAttachTarget(relative.empty() ? nullptr
                                                               : m_GameObject->transform()->Find(relative));
}

void StoryComponent::SetParameter(float threshold, float intensity, float blursize, Vector3 tonemapping)
{
    // A new object for each call leaves the one given to an earlier story's cameras unchanged.
    // Prepare reads bloomParams once the asset is there, so a call during the loading still
    // counts.
    bloomParams = New<BloomParams>();
    bloomParams->threshold = threshold;
    bloomParams->intensity = intensity;
    bloomParams->blursize = blursize;
    bloomParams->tonemapping = tonemapping;
}

void StoryComponent::Destory()
{
    EndStory();
    ::Destroy(sceneObject());
}

void StoryComponent::OnDisable()
{
    m_AssetName.clear();
    onProgress = nullptr;
    onComplete = nullptr;
    bloomParams = nullptr;
    EndStory();
}

/*
 * Loads an animation controller for a body and fills its named slots with clips, singly or out of
 * a pack. SetControllerAsync or InsteadController has to come first: Install puts the override
 * controller on the animator and opens PreLoad. A request for a slot writes the wanted clip into
 * m_wanted before its load starts, and a load that ends leaves the slot alone if another clip has
 * been asked for meanwhile. EtAnimAgent adds requests for single slots with a result code, and
 * EtAnimAgentAtOnce passes script calls on to a loader of its own.
 */
#include "client/fight/agents/EtAnimAgent.h"

#include "client/core/EngineExtension.h"
#include "client/core/Split.h"
#include "engine/animation/AnimationClip.h"
#include "engine/objects/Log.h"
#include "engine/objects/Register.h"

#include <filesystem>

using namespace VIrad::Scene;
using AssetManagement::HeldAsset;

using Lists = std::vector<std::vector<std::string>>;

REGISTER(EtAnimAgentLoader, Counted)
{
    using A = EtAnimAgentLoader;
    c.Operation<&A::CanNotUse>("CanNotUse");
    c.Operation<&A::InitAnimator>("InitAnimator");
    c.Operation<[](A&) {}>("Update"); // loads go on by themselves
    c.Operation<&A::SetControllerAsync>("SetControllerAsync", {nullptr, nullptr});
    c.Operation<&A::InsteadController>("InsteadController");
    c.Operation<Overload<const std::string&, const std::string&, Action<>>(&A::PreLoadAnims)>("PreLoadAnims",
                                                                                              {nullptr});
    c.Operation<Overload<const Lists&, Action<>>(&A::PreLoadAnims)>("PreLoadAnims");
    c.Operation<&A::Reset>("Reset");
    c.Operation<&A::Clean>("Clean");
}

/// The file's name alone.
static std::string NameOf(const std::string& path)
{
    return std::filesystem::path(path).stem().string();
}

void EtAnimAgentLoader::InitAnimator(SceneObject* target)
{
    if (target)
        m_animator = EngineExtension::TryAddComponent<AnimationController>(*target);
}

// Animation controller

void EtAnimAgentLoader::SetControllerAsync(const std::string& contrpath, Action<> completefun,
                                           Action<> failedfun)
{
    // A load still on its way must not install its controller over the one asked for now.
    m_controllerLoad.Drop();
    if (!m_animator)
        return failedfun.Raise();
    // The same controller, judged by file name without folder or extension, is taken as it stands,
    // with its filled slots. This also makes the loader ready again after Reset.
    if (overrideController && m_animator->controller() == overrideController &&
        overrideController->name() == NameOf(contrpath))
    {
        m_isReady = true;
        return completefun.Raise();
    }
    m_controllerLoad.Run(LoadController(contrpath, std::move(completefun), std::move(failedfun)));
}

Ref<Routine> EtAnimAgentLoader::LoadController(std::string path, Action<> completefun, Action<> failedfun)
{
    HeldAsset<ControllerAsset> base;
    co_await base.Load(path);
    if (!base || !m_animator)
    {
        failedfun.Raise();
        co_return;
    }
    Install(*base, NameOf(path));
    // The base of an earlier load is let go only here, when the new one is already installed.
    m_base = std::move(base);
    completefun.Raise();
}

void EtAnimAgentLoader::InsteadController(ControllerAsset* newContrl, const std::string& contrlName)
{
    if (!newContrl || !m_animator)
        return;
    m_controllerLoad.Drop();
    Install(*newContrl, contrlName);
    m_base = nullptr;
}

// One override controller serves for all bases in turn. Its name is what SetControllerAsync
// compares later.
void EtAnimAgentLoader::Install(ControllerAsset& base, const std::string& name)
{
    if (!overrideController)
        overrideController = New<OverrideController>();
    overrideController->setName(name);
    overrideController->setBase(&base);
    m_animator->setController(overrideController);
    m_animator->Rebind();
    m_isReady = true;
}

// Loading of clips

void EtAnimAgentLoader::SetCacheAnim(AnimationClip* clip, const std::string& path)
{
    if (clip && !path.empty())
        animCache[path] = clip;
}

// A clip that is already loaded elsewhere is taken into animCache, so that it stays held here. No
// load is started.
AnimationClip* EtAnimAgentLoader::GetAnimClip(const std::string& path)
{
    if (const auto known = animCache.find(path); known != animCache.end())
        return known->second;
    if (Clip loaded = Clip::Find(path))
        return animCache[path] = std::move(loaded);
    return nullptr;
}

void EtAnimAgentLoader::PreLoadAnims(const std::string& anims, const std::string& animaPaths,
                                     Action<> completefun)
{
    Pairs pairs;
    for (const std::string_view entry : Split(animaPaths, '+'))
        if (const std::vector<std::string_view> pieces = Split(entry, ';'); pieces.size() >= 2)
            pairs.emplace_back(pieces[0], pieces[1]);
    PreLoad(anims, std::move(pairs), std::move(completefun));
}

void EtAnimAgentLoader::PreLoadAnims(const Lists& paths, Action<> completefun)
{
    Pairs pairs;
    for (const std::vector<std::string>& entry : paths)
        if (entry.size() >= 2)
            pairs.emplace_back(entry[0], entry[1]);
    PreLoad("", std::move(pairs), std::move(completefun));
}

// Without a ready controller nothing is loaded and completefun is not called.
void EtAnimAgentLoader::PreLoad(const std::string& pack, Pairs pairs, Action<> completefun)
{
    if (!m_isReady)
        return;
    for (const auto& [path, slot] : pairs)
        m_wanted[slot] = path;
    m_loads.Run(LoadClips(pack, std::move(pairs), std::move(completefun)));
}

// The arguments are copies because the routine runs on after its caller has returned. Without a
// pack, or with one of fewer than two clips, the clips load one after another. In both cases
// completefun is raised at the end, even if some clips were not found.
Ref<Routine> EtAnimAgentLoader::LoadClips(std::string pack, Pairs pairs, Action<> completefun)
{
    constexpr int c_minInPack = 2;
    HeldAsset<AnimationPack> together;
    if (!pack.empty())
        co_await together.Load(std::move(pack));
    if (together && together->Count() >= c_minInPack)
    {
        for (const auto& [path, slot] : pairs)
        {
            // A clip hero_run.anim is looked up in the pack, and then cached, as hero_run.
            const std::string key = path.substr(0, path.find('.'));
            AnimationClip* clip = together->GetClip(key);
            // The wish may have changed during the load. The clip is cached all the same, but the
            // slot is not touched.
            if (m_wanted[slot] == path)
                overrideController->SetClip(slot, clip);
            SetCacheAnim(clip, key);
        }
        // A pack that is already held is not added a second time.
        if (std::ranges::find(animPrepack, together.get(), &HeldAsset<AnimationPack>::get) ==
            animPrepack.end())
            animPrepack.push_back(std::move(together));
    }
    else
        for (const auto& [path, slot] : pairs)
        {
            Clip clip;
            co_await clip.Load(path);
            // One clip that fails does not stop the rest.
            if (!clip || !overrideController)
                continue;
            if (m_wanted[slot] == path)
                overrideController->SetClip(slot, clip.get());
            animCache[path] = std::move(clip);
        }
    completefun.Raise();
}

void EtAnimAgentLoader::StopLoads()
{
    m_controllerLoad.Drop();
    m_loads.Drop();
}

// Animator, controller and cached clips stay. SetControllerAsync with the same controller is
// enough to open PreLoad again.
void EtAnimAgentLoader::Reset()
{
    StopLoads();
    m_isReady = false;
}

// The animator gives up the controller first, before the controller, its base and the clips are
// let go. InitAnimator has to be called again before further use.
void EtAnimAgentLoader::Clean()
{
    Reset();
    if (m_animator)
        m_animator->setController(nullptr);
    m_animator = nullptr;
    overrideController = nullptr;
    m_base = nullptr;
    animPrepack.clear();
    animCache.clear();
}

// Agent with one controller

REGISTER(EtAnimAgent, EtAnimAgentLoader)
{
    using A = EtAnimAgent;
    c.Property<&A::animator>("animator");
    c.Operation<&A::SetSpeed>("SetSpeed");
    c.Operation<&A::LuaSetController>("LuaSetController");
    c.Operation<&A::LuaSetAnimtion>("LuaSetAnimtion");
    c.Operation<&A::NeedLodAnim>("NeedLodAnim");
    c.Operation<&A::AssembleAnimation>("AssembleAnimation", {nullptr, nullptr});
    c.Operation<&A::HasController>("HasController");
}

void EtAnimAgent::SetSpeed(float speed)
{
    if (m_animator)
        m_animator->speed = speed;
}

void EtAnimAgent::LuaSetController(ControllerAsset* controller)
{
    if (controller)
        InsteadController(controller, controller->name());
}

void EtAnimAgent::LuaSetAnimtion(AnimationClip* clip, const std::string& emptyKey)
{
    if (CanNotUse() || !clip || !overrideController->GetClip(emptyKey))
        return;
    // An empty wish matches no path, so a clip still loading for this slot cannot replace this
    // one.
    m_wanted[emptyKey].clear();
    overrideController->SetClip(emptyKey, clip);
}

// loadFinish is raised only after a result of 3. With 1 or 2 the clip is there at once, and the
// caller has to go on by itself.
std::int32_t EtAnimAgent::AssembleAnimation(const std::string& animaPath, const std::string& emptyKey,
                                            Action<> loadFinish, Action<> loadFailed)
{
    if (CanNotUse() || emptyKey.empty() || animaPath.empty())
        return 0;
    const AnimationClip* present = overrideController->GetClip(emptyKey);
    if (!present)
    {
        loadFailed.Raise();
        Log::Info("动画控制器无" + emptyKey + "原始动画\n  attempt get " + animaPath);
        return 0;
    }
    // Noted even if the slot turns out to have the clip, so that an older load still on its way
    // does not replace it.
    m_wanted[emptyKey] = animaPath;
    // Compared by file name: body/hero_run.anim matches a clip named hero_run.
    if (present->name() == NameOf(animaPath))
        return 1;
    AnimationClip* loaded = GetAnimClip(animaPath);
    overrideController->SetClip(emptyKey, loaded); // null plays the slot's own clip
    if (loaded)
        return 2;
    m_loads.Run(LoadClip(animaPath, emptyKey, std::move(loadFinish), std::move(loadFailed)));
    return 3;
}

Ref<Routine> EtAnimAgent::LoadClip(std::string path, std::string slot, Action<> finish, Action<> failed)
{
    Clip clip;
    co_await clip.Load(path);
    // A load that was overtaken by another wish ends without either callback.
    if (m_wanted[slot] != path)
        co_return;
    if (!clip || !overrideController)
    {
        failed.Raise();
        co_return;
    }
    overrideController->SetClip(slot, clip.get());
    animCache[path] = std::move(clip);
    finish.Raise();
}

// Component that loads and plays by itself

REGISTER(EtAnimAgentAtOnce, Component)
{
    using A = EtAnimAgentAtOnce;
    using S = const std::string&;
    c.Property<[](A& a) { return a.loader().animator(); }>("animator");
    c.Operation<[](A& a, SceneObject* target) { a.loader().InitAnimator(target); }>("InitAnimator");
    c.Operation<[](A& a, S path, Action<> done)
                { a.loader().SetControllerAsync(path, std::move(done), {}); }>("LoadController", {nullptr});
    c.Operation<[](A& a, ControllerAsset* controller, S name)
                { a.loader().InsteadController(controller, name); }>("InsteadController");
    // With an empty pack name the clips load one by one.
    c.Operation<[](A& a, S paths, Action<> done) { a.loader().PreLoadAnims("", paths, std::move(done)); }>(
        "PreLoadAnims", {nullptr});
    c.Operation<[](A& a, const Lists& paths, Action<> done)
                { a.loader().PreLoadAnims(paths, std::move(done)); }>("LoadAnims");
    c.Operation<[](A& a, AnimationClip* clip, S path) { a.loader().SetCacheAnim(clip, path); }>(
        "SetCacheAnim");
    // For this component a reset only stops the loads, so the controller stays ready for more
    // clips.
    c.Operation<[](A& a) { a.loader().StopLoads(); }>("Reset");
    c.Operation<[](A& a) { a.loader().Clean(); }>("Clean");
}

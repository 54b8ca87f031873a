#pragma once

#include "client/assets/HeldAsset.h"
#include "client/gui/views/XView.h"
#include "engine/ui/RectTransform.h"

#include <deque>

namespace XGUI
{

class XListView;

/// Plays effects on the items of a list, one after another. They scroll with the list.
class XListViewEffect : public XView
{
    REGISTERED(XListViewEffect)

public:
    /// Copy of an effect.
    class EffectItem : public Counted
    {
        REGISTERED(EffectItem)

    public:
        float TimeLife = 0; ///< duration in seconds of real time
        SceneObject* go() const { return m_GameObject; }
        RectTransform* trans() const { return m_Transform; }

        void Init(SceneObject& copy);
        void PlayAnim(float life, const RectTransform& item, const Transform& root,
                      Action<EffectItem*> onRecycle);
        /// Hides it for reuse.
        void Recycle();
        void Stop();
        void Destroy();

    private:
        Ref<SceneObject> m_GameObject;
        Ref<RectTransform> m_Transform;
        Action<EffectItem*> m_OnDelayRecycle;
        std::int32_t m_TimeId = -1; ///< timer of its end
    };

    /// Plays an effect on the items with these indices, if they are in view. `lifeStep` is the duration of each copy
    /// in seconds of real time, `timeStep` the delay between two items in seconds of game time. Replaces the current
    /// animation; visible copies stay until their end.
    void PlayAnim(const std::string& effectName, const LuaTable& indexes, float lifeStep, float timeStep);
    void PlayAnimEffect(const std::string& effectName, const LuaTable& indexes, float lifeStep,
                        float timeStep);
    void CreateItemAndPlay(const std::string& effectName, int index, float lifeStep);
    /// Hides all copies.
    void StopAnim();
    void LoadTemplateAsset(const std::string& effectName, Action<> onLoaded = {});
    /// Destroys all copies and releases all effects.
    void ClearAll();
    void Initialized();

    XListView* ListView();
    /// Parent of all copies, in the list's content.
    RectTransform* EffectRoot();

    void Start() override;
    void OnDestroy() override;

protected:
    void OnEnable() override;

private:
    struct Effect
    {
        AssetManagement::HeldAsset<SceneObject> templateObject;
        std::vector<Ref<EffectItem>> playing;
        std::deque<Ref<EffectItem>> idle;
    };

    Ref<Routine> Load(std::string effectName, Action<> onLoaded);
    Ref<Routine> Play(std::string effectName, std::vector<int> indexes, float lifeStep, float timeStep);
    Ref<EffectItem> Take(Effect& effect); ///< takes an unused copy, or creates one

    Ref<XListView> m_ListView;
    Ref<RectTransform> m_EffectRoot;
    std::vector<std::string> m_EffectNameList; ///< loaded at the start
    bool isPrestrain = false;                  ///< whether only those are played
    std::map<std::string, Effect> m_DicEffect; ///< loaded effects
    Ref<SceneObject> m_Template;               ///< destroyed with this component
    Ref<Routine> playCoroutine;
    int m_stops = 0; ///< ends the loads that began before
};

} // namespace XGUI

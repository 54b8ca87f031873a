#pragma once

#include "client/assets/HeldAsset.h"
#include "client/gui/views/XView.h"
#include "engine/ui/RectTransform.h"

#include <deque>

namespace XGUI
{

class XListView;

/// Plays effects over items of the list beside it, one item after another. They scroll with the list.
class XListViewEffect : public XView
{
    REGISTERED(XListViewEffect)

public:
    /// A copy of an effect, at rest or over an item.
    class EffectItem : public Counted
    {
        REGISTERED(EffectItem)

    public:
        float TimeLife = 0; ///< seconds of real time
        SceneObject* go() const { return m_GameObject; }
        RectTransform* trans() const { return m_Transform; }

        void Init(SceneObject& copy);
        void PlayAnim(float life, const RectTransform& item, const Transform& root,
                      Action<EffectItem*> onRecycle);
        /// Hands itself back and disappears.
        void Recycle();
        void Stop();
        void Destroy();

    private:
        Ref<SceneObject> m_GameObject;
        Ref<RectTransform> m_Transform;
        Action<EffectItem*> m_OnDelayRecycle;
        std::int32_t m_TimeId = -1; ///< ends its life
    };

    /// Over the items with those indexes, as far as they are in view. `lifeStep` are the seconds of real time that
    /// each copy shows, `timeStep` those of game time between two items. It takes the place of one that is still
    /// going on; copies that show already stay for their time.
    void PlayAnim(const std::string& effectName, const LuaTable& indexes, float lifeStep, float timeStep);
    void PlayAnimEffect(const std::string& effectName, const LuaTable& indexes, float lifeStep,
                        float timeStep);
    void CreateItemAndPlay(const std::string& effectName, int index, float lifeStep);
    /// All copies disappear.
    void StopAnim();
    void LoadTemplateAsset(const std::string& effectName, Action<> onLoaded = {});
    /// Ends all copies and lets go of all effects.
    void ClearAll();
    void Initialized();

    XListView* ListView();
    /// Parent of all copies, in the list's content.
    RectTransform* EffectRoot();

    void Start() override;
    void OnDestroy() override;

private:
    struct Effect
    {
        AssetManagement::HeldAsset<SceneObject> templateObject;
        std::vector<Ref<EffectItem>> playing;
        std::deque<Ref<EffectItem>> idle;
    };

    Ref<Routine> Load(std::string effectName, Action<> onLoaded);
    Ref<Routine> Play(std::string effectName, std::vector<int> indexes, float lifeStep, float timeStep);
    Ref<EffectItem> Take(Effect& effect); ///< the one that has rested longest, or a new one

    Ref<XListView> m_ListView;
    Ref<RectTransform> m_EffectRoot;
    std::vector<std::string> m_EffectNameList; ///< to load at the start
    bool isPrestrain = false;                  ///< plays those alone
    std::map<std::string, Effect> m_DicEffect; ///< those that have been loaded
    Ref<SceneObject> m_Template;               ///< ends with the rest
    Ref<Routine> playCoroutine;
    int m_stops = 0; ///< loads that began before the last one are over
};

} // namespace XGUI

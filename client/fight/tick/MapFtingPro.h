#pragma once

#include "client/fight/tick/FightProgram.h"

namespace VIrad::Mapfting
{

/// The root of everything that fights show. It outlives the scenes; scripts wake it when a fight begins.
class MapFtingPro : public Counted
{
    REGISTERED(MapFtingPro)

public:
    /// Made at the first use.
    static MapFtingPro* instance();

    void AwakeFight();
    void AwakeEntity();
    Transform* transform() const { return m_root; }
    /// Runs what takes several frames. It never ends.
    Component* host() const { return m_host; }

    Ref<Fight::FightProgram> fightProgram;

    // Below it. Those for entities, effects and buffs are there once it was woken.
    Transform* entityParent() const { return mentityParent; }
    Transform* entityDead() const { return poolentityParent; }
    Transform* entityFllowPart(); ///< for parts that follow their character by themselves
    Transform* effectParent() const { return mEffectParent; }
    Transform* effectDead() const { return mEffectDead; }
    Transform* buffParent();
    Transform* buffDead() const { return mBuffDead; }

    /// Puts an object below a parent, where that stands. Without a parent it stands at the scene's root.
    static void Place(SceneObject* object, Transform* parent);

private:
    Ref<Transform> Make(const char* name) const;

    static State<Ref<MapFtingPro>> _instance;

    Ref<Transform> m_root;
    Ref<Component> m_host;
    Ref<Fight::FightProgram> m_ticking; ///< also when scripts have forgotten it
    Ref<Transform> mentityParent, mentityFlloPartParent, poolentityParent;
    Ref<Transform> mEffectParent, mEffectDead, mBuffParent, mBuffDead;
};

} // namespace VIrad::Mapfting

/*
 * Shows pooled effect copies below holder objects of their own and gives the copies back when they
 * are replaced or disposed of. LoadRes makes the holder at once, so it can be placed and moved
 * while the copy still loads; OnLoadDone then fits the copy to the quality level, and a single
 * effect notifies its listener through a later frame call. Flying effects also walk along a
 * sampled curve, one UpdateBz call at a time. Groups hand out ids for effects whose scripts come
 * from alonePool. Dead only hides an effect and keeps its copy, while Dispose gives the copy up.
 */
#include "client/fight/effects/EffectLoader.h"

#include "client/assets/GopManager.h"
#include "client/core/EngineExtension.h"
#include "client/core/QualityManager.h"
#include "client/fight/effects/BezierUtil.h"
#include "client/fight/effects/ETQualityAgent.h"
#include "client/fight/tick/MapFtingPro.h"
#include "engine/objects/Clock.h"
#include "engine/objects/Log.h"
#include "engine/objects/Register.h"

using namespace VIrad::Fight;
using AssetManagement::ObjectLoad;
using Util::FightFrameUtil;
using VIrad::Mapfting::MapFtingPro;
using VIrad::Mapfting::MPObject;

State<ScriptPool<AloneEffect>> FtEffectScriptPools::alonePool;
State<ScriptPool<BezierFlyEffect>> FtEffectScriptPools::flyPool;

// Common parts of all effects

REGISTER(EffectLoader, MPObject)
{
    c.Operation<&EffectLoader::LoadRes>("LoadRes");
    c.Operation<&EffectLoader::Reset>("Reset");
}

EffectLoader::~EffectLoader()
{
    // The copy belongs to a pool, so it goes back even if the effect is dropped without Dispose.
    // This also drops a running load, whose callback holds a bare pointer to this object.
    RcoverEffectObj();
}

const char* EffectLoader::GetPoolName() const
{
    return m_belongType == 0 ? GopManager::RoleEffect : GopManager::Effect;
}

void EffectLoader::LoadRes(const std::string& path, Transform* parent)
{
    if (path.empty())
        return;
    // Another path gives up the old copy or the running load. The same path keeps both, and the
    // call then only moves and shows the holder.
    if (path != curpath)
        RcoverEffectObj();
    if (!m_object)
        m_object = SceneObject::Make("effect_empty");
    MapFtingPro::Place(m_object, parent);
    m_object->SetActive(true);
    SetShown(true);
    if (m_effect)
        return OnLoadDone();
    // The load that is already running will report for this request too.
    if (m_load.isLoading())
        return;
    // Set after RcoverEffectObj, which clears it. After a failed load it stays, but with no copy
    // and no running load the same path is simply tried again.
    curpath = path;
    // Remembered because the kind of owner may change before the copy goes back, and it must
    // return to the pool it was taken from.
    m_pool = GetPoolName();
    m_load.Start({.name = path, .pool = m_pool, .parent = transform(), .atOnce = true},
                 [this](SceneObject* effect)
                 {
                     if (!effect && m_load.error().empty())
                         Log::Info("[Effect Loader] 实例化错误 " + curpath);
                     if (!effect)
                         return;
                     PutIn(*effect);
                     OnLoadDone();
                 });
}

void EffectLoader::PutIn(SceneObject& effect)
{
    m_effect = &effect;
    MapFtingPro::Place(m_effect, transform());
    effect.SetActive(true);
    EngineExtension::SetLayer(*transform(), "FightEffect", true);
}

void EffectLoader::Renew()
{
    if (!m_effect)
        return;
    // A copy of the string, since RcoverEffectObj clears curpath.
    const std::string path = curpath;
    RcoverEffectObj();
    m_object = SceneObject::Make("effect_empty");
    // Parks the new, still empty holder, so the fresh copy is put below a hidden object.
    // OnLoadDone is not called here: the next LoadRes of this path finds the copy and reports it.
    Dead();
    if (SceneObject* fresh =
            ObjectLoad::Take({.name = path, .pool = m_pool, .parent = transform(), .atOnce = true}))
    {
        // Without a fresh copy curpath stays empty, so the next LoadRes starts from the beginning.
        curpath = path;
        PutIn(*fresh);
    }
}

void EffectLoader::RcoverEffectObj()
{
    m_load.Drop();
    // The copy goes back first, because it stands below the holder that is destroyed next, and
    // because the pool needs curpath, which is cleared last.
    if (m_effect)
        ObjectLoad::GiveBack(m_effect, m_pool, curpath);
    m_effect = nullptr;
    if (m_object)
        ::Destroy(m_object);
    m_object = nullptr;
    curpath.clear();
}

void EffectLoader::Dead()
{
    // A running load is not dropped. Its copy may arrive while the effect is parked and is then
    // put below the hidden holder.
    Park(MapFtingPro::instance()->effectDead());
}

void EffectLoader::Park(Transform* parent)
{
    RemoveFrame();
    if (!m_object)
        return;
    MapFtingPro::Place(m_object, parent);
    m_object->SetActive(false);
    SetShown(false);
}

void EffectLoader::Dispose()
{
    RemoveFrame();
    RcoverEffectObj();
    Reset();
}

// Effect quality

REGISTER(EffectQuality, EffectLoader)
{
    c.Operation<&EffectQuality::GetShowLevel>("GetShowLevel");
    c.Operation<&EffectQuality::FreshQuality>("FreshQuality");
    c.Property<&EffectQuality::belongType, &EffectQuality::setBelongType>("belongType");
}

std::int32_t EffectQuality::GetShowLevel(std::int32_t beType, std::int32_t curQuleve)
{
    // Kind 1 gets at most 2: level 4 gives 2 and level 1 stays 1. Kind 2 goes one lower up to
    // level 3, so 3 gives 2 and 2 gives 1, while 4 stays 4. Other kinds get the level unchanged.
    if (beType == 1)
        return curQuleve >= 2 ? 2 : 1;
    if (beType != 2 || curQuleve > 3)
        return curQuleve;
    return curQuleve >= 1 ? curQuleve - 1 : 1;
}

void EffectQuality::FreshQuality()
{
    if (effect())
        ETQualityAgent::Show(*effect(), m_belongType,
                             GetShowLevel(m_belongType, QualityManager::currentLevelInt()));
}

// Single effects

REGISTER(AloneEffect, EffectQuality)
{
    c.Property<&AloneEffect::transform>("transfrom");
    c.Field<&AloneEffect::inPool>("inPool");
    c.Field<&AloneEffect::disposeTime>("disposeTime");
    c.Callback<&AloneEffect::loadFunLua>("loadFunLua");
    c.Field<&AloneEffect::id>("id");
}

void AloneEffect::OnLoadDone()
{
    EffectQuality::OnLoadDone();
    // Two loads before the next frame lead to one notification, as the earlier call is taken back.
    FightFrameUtil.Remove(frameNum);
    frameNum = FightFrameUtil.NextFrameCall(
        [self = Ref(this)](float, float)
        {
            // Cleared before the listener runs. It may load again and so store a new number, which
            // clearing afterwards would lose.
            self->frameNum = 0;
            self->loadFunLua.Raise();
        });
}

void AloneEffect::Reset()
{
    // Takes back a call that is still due, so that the next user of this script is not told about
    // the previous user's effect.
    FightFrameUtil.Remove(std::exchange(frameNum, 0));
    loadFunLua = nullptr;
}

// Flying effects

REGISTER(BezierFlyEffect, AloneEffect)
{
    using E = BezierFlyEffect;
    c.Field<&E::speed>("speed");
    c.Field<&E::accelerat>("accelerat");
    c.Field<&E::lookAtDir>("lookAtDir");
    c.Field<&E::totalCorners>("totalCorners");
    c.Operation<&E::SetBezierOffsetPos>("SetBezierOffsetPos");
    c.Operation<&E::SetBezierCorner>("SetBezierCorner");
    c.Operation<&E::SetBezierCorner2>("SetBezierCorner2");
    c.Operation<&E::TargetDisappear>("TargetDisappear");
    c.Operation<&E::SwithLogin>("SwithLogin");
    c.Operation<&E::UpdateBz>("UpdateBz");
    c.Operation<&E::ResetMove>("ResetMove");
}

void BezierFlyEffect::SetBezierOffsetPos(std::vector<Vector3> startOff, std::vector<Vector3> centerOff)
{
    startOffset = std::move(startOff);
    centerOffset = std::move(centerOff);
    // A length of 0 makes the next Rebuild start at the first place of the curve. The curve itself
    // is not rebuilt until then.
    length = curIndex = 0;
}

void BezierFlyEffect::SetBezierCorner(Vector3 start, Transform* end)
{
    if (!end)
        return;
    endTans = end;
    startPoint = start;
    logicType = 1;
    Rebuild();
}

void BezierFlyEffect::SetBezierCorner2(Vector3 startPos, Vector3 endPos)
{
    startPoint = startPos;
    endPoint = endPos;
    logicType = 2;
    Rebuild();
}

void BezierFlyEffect::SwithLogin(std::int32_t logtype)
{
    // Mode 2 is not rebuilt during the flight, so the switch takes the target's position one last
    // time. Repeating the mode changes nothing.
    if (std::exchange(logicType, logtype) != logtype && logtype == 2)
        Rebuild();
}

void BezierFlyEffect::Rebuild()
{
    // Once the target is gone, endPoint keeps the last position that was read, and the flight ends
    // there.
    if (endTans)
        endPoint = endTans->position();
    std::vector<Vector3> keyPoints{startPoint};
    keyPoints.insert(keyPoints.end(), startOffset.begin(), startOffset.end());
    Vector3 center = (startPoint + endPoint) / 2.0f;
    // The middle stays at the height of the start. From (0, 1, 0) to (10, 5, 0) it is (5, 1, 0),
    // and an offset of (0, 3, 0) gives the control point (5, 4, 0).
    center.y = startPoint.y;
    for (const Vector3 offset : centerOffset)
        keyPoints.push_back(center + offset);
    keyPoints.push_back(endPoint);
    // If the old curve had 30 places and the flight was at index 10, a new one with 60 goes on at
    // index 20. The index stays below the number of places, even if the old curve had been
    // finished.
    corners = Util::BezierUtil::Bezier(keyPoints, totalCorners);
    // Keeps the fraction of the path that has been flown.
    curIndex = length > 0 ? std::min(curIndex * corners.size() / length, corners.size() - 1) : 0;
    // Changed last, because the fraction above needs the old length.
    length = corners.size();
}

bool BezierFlyEffect::UpdateBz(float deltaTime, float)
{
    if (logicType == 0 || !transform())
        return false;
    // Aims anew at a moving target, but only on every fifth frame.
    if (logicType == 1 && Clock::frameCount() % 5 == 0)
        Rebuild();
    return !corners.empty() && Fly(deltaTime);
}

bool BezierFlyEffect::Fly(float deltaTime)
{
    // After arrival curIndex equals the number of places, so a further call is held at the last
    // one.
    const Vector3 place = transform()->position(), to = corners[std::min(curIndex, corners.size() - 1)];
    speed += accelerat * deltaTime;
    const float step = speed * deltaTime, left = glm::distance(place, to);
    // Written as a negation so that a distance that is not a number counts as reached. A distance
    // of 0 with a step of 0 or more does too, which avoids dividing by it.
    const bool isReached = !(step < left);
    const Vector3 next = isReached ? to : place + (to - place) / left * step;
    if (!IsFinite(next))
        return false;
    // At most one place is passed per call and the rest of the step is dropped: with a step of 3
    // and the place 1 away, it moves by 1.
    const bool isThere = isReached && ++curIndex >= corners.size();
    if (lookAtDir && isThere)
        transform()->setLocalRotation(c_identity);
    else if (lookAtDir)
        transform()->LookAt(next);
    // Moves only after LookAt, which needs the old position to have a direction to look in.
    transform()->setPosition(next);
    return isThere;
}

void BezierFlyEffect::ResetMove()
{
    logicType = 0;
    length = curIndex = 0;
    corners.clear();
    endTans = nullptr;
    startOffset.clear();
    centerOffset.clear();
}

void BezierFlyEffect::Reset()
{
    AloneEffect::Reset();
    ResetMove();
}

// Groups of effects

namespace
{
/// Passes a call on to the effect with that number. Without one, all that it gives back is 0.
template <auto Call, class R, class... P>
constexpr auto Pass(R (MPObject::*)(P...))
{
    return [](MoreEffect& group, std::int32_t id, P... values) -> R
    {
        if (AloneEffect* effect = group.GetRes(id))
            return (effect->*Call)(values...);
        (
            [&]
            {
                // Without an effect, a parameter passed by reference is cleared, so the caller
                // does not read back its own old value.
                if constexpr (std::is_lvalue_reference_v<P>)
                    values = {};
            }(),
            ...);
        return R();
    };
}
template <auto Call, class R, class... P>
constexpr auto Pass(R (MPObject::*)(P...) const)
{
    // The pointer serves only to deduce the result and parameter types, so null will do. The call
    // itself uses the template argument.
    return Pass<Call>(static_cast<R (MPObject::*)(P...)>(nullptr));
}
template <auto Call>
void Add(ClassBuilder<MoreEffect>& c, std::string_view name, Defaults defaults = {})
{
    c.Operation<Pass<Call>(Call)>(name, defaults);
}
} // namespace

REGISTER(MoreEffect, Counted)
{
    using E = MoreEffect;
    using O = MPObject;
    c.Callback<&E::loadFunLua>("loadFunLua");
    c.Field<&E::belongType>("belongType");
    c.Operation<[](E& e, std::int32_t belType) { e.belongType = belType; }>("InitByLua");
    c.Operation<&E::LoadRes>("LoadRes");
    c.Operation<&E::ReleaseRes>("ReleaseRes");
    c.Operation<&E::SetParent>("SetParent");
    c.Operation<&E::SetActive>("SetActive");
    c.Operation<&E::Reset>("Reset");
    c.Operation<&E::Dead>("Dead");
    c.Operation<&E::Dispose>("Dispose");
    Add<&O::transform>(c, "GetTransform");
    Add<&O::GetPosition>(c, "GetPosition");
    Add<&O::SetPosition>(c, "SetPosition", {false});
    Add<&O::GetRotation>(c, "GetRotation");
    Add<&O::EulerAnglesY>(c, "EulerAnglesY");
    Add<&O::GetForward>(c, "GetForward");
    Add<&O::SetRotation>(c, "SetRotation", {false});
    Add<&O::SlerpRotation>(c, "SlerpRotation");
    Add<&O::LookAt>(c, "LookAt", {true});
    Add<&O::LookAtDir>(c, "LookAtDir");
    Add<&O::LookAtForward>(c, "LookAtForward");
    Add<&O::SetScale>(c, "SetScale");
    Add<&O::OffSetPos>(c, "OffSetPos");
}

AloneEffect* MoreEffect::GetRes(std::int32_t id) const
{
    const auto found = totalRes.find(id);
    return found == totalRes.end() ? nullptr : found->second.get();
}

std::int32_t MoreEffect::LoadRes(const std::string& path, Transform* parent)
{
    // Ids start at 1 and go on counting after Reset, so an old id never finds a newer effect. An
    // empty path also uses up an id, but gets no object and no notification.
    const std::int32_t id = ++m_id;
    const Ref<AloneEffect> effect = FtEffectScriptPools::alonePool.Pop();
    // Must come before LoadRes, which chooses the pool by it, and the quality level follows it as
    // well.
    effect->setBelongType(belongType);
    effect->id = id;
    // The group owns the effect and the effect owns this callback. A strong reference to the group
    // would close the circle and keep them all alive.
    effect->loadFunLua = [group = Weak<MoreEffect>(this), id]
    {
        if (group)
            group->loadFunLua.Raise(id);
    };
    totalRes.emplace(id, effect);
    effect->LoadRes(path, parent);
    return id;
}

void MoreEffect::ReleaseRes(std::int32_t id)
{
    // Taken out of the map before it is pushed, so a second release of the same id, like an
    // unknown one, does nothing.
    if (const auto released = totalRes.extract(id))
        FtEffectScriptPools::alonePool.Push(released.mapped());
}

void MoreEffect::SetParent(std::int32_t id, Transform* parent)
{
    if (const AloneEffect* effect = GetRes(id))
        MapFtingPro::Place(effect->gameObject(), parent);
}

void MoreEffect::SetActive(std::int32_t id, bool visible)
{
    if (const AloneEffect* effect = GetRes(id); effect && effect->gameObject())
        effect->gameObject()->SetActive(visible);
}

void MoreEffect::Reset()
{
    loadFunLua = nullptr;
    // The map is emptied before the loop, so the ids are invalid before the first script goes back
    // to the pool.
    for (const auto& [id, effect] : std::exchange(totalRes, {}))
        FtEffectScriptPools::alonePool.Push(effect);
}

void MoreEffect::Dead()
{
    // The entries stay, so the ids remain valid for parked effects.
    for (const auto& [id, effect] : totalRes)
        effect->Dead();
}

void MoreEffect::Dispose()
{
    loadFunLua = nullptr;
    // Unlike Reset, this does not return the scripts to alonePool.
    for (const auto& [id, effect] : std::exchange(totalRes, {}))
        effect->Dispose();
}

// Effects of buffs

REGISTER(BaseBuff, EffectQuality)
{
    c.Operation<&EffectQuality::setBelongType>("InitByLua");
    c.Property<&BaseBuff::transform>("transfrom");
}

const char* BaseBuff::GetPoolName() const
{
    return GopManager::Effect;
}

void BaseBuff::Live(bool)
{
    if (m_object)
        m_object->SetActive(true);
    SetShown(true);
    // The quality level may have changed while the buff was parked.
    FreshQuality();
}

void BaseBuff::Dead()
{
    Park(MapFtingPro::instance()->buffDead());
}

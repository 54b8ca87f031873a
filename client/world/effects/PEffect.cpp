/*
 * Runs one effect through its uses. SetBaseData gives it ids and an object, Init starts its clock
 * and, if it is visible, places it and loads the template, and Update moves it and notes when its
 * lifetime has passed. ReleaseCache ends a use but keeps the copy of the template for the next
 * one, Release also gives the copy back, and Dispose destroys the object as well. EndUse holds the
 * reset that these ends share, so state that belongs to a single use should be cleared there.
 */
#include "client/world/effects/PEffect.h"

#include "client/avatar/looks/MeshRendererOutline.h"
#include "client/avatar/parts/XAvatar.h"
#include "client/world/entities/GMEntityManager.h"
#include "engine/animation/AnimationController.h"
#include "engine/objects/Clock.h"
#include "engine/objects/Register.h"

using namespace RirUdero;

State<std::int32_t> PEffect::defaultBonePart{0};

REGISTER_ENUM(PEffect::CurveType)
{
    c.Value("Normal", PEffect::CurveType::Normal);
    c.Value("D3", PEffect::CurveType::D3);
}

REGISTER(PEffect, Counted)
{
    using E = PEffect;
    c.Static<&E::defaultBonePart>("defaultBonePart");
    c.Field<&E::lifeTime>("lifeTime");
    c.Field<&E::integerTime>("integerTime");
    c.Field<&E::destroyTime>("destroyTime");
    c.Field<&E::isCullingVisible>("isCullingVisible");
    c.Field<&E::layer>("layer");
    c.Field<&E::useSplitPrefab>("useSplitPrefab");
    c.Field<&E::effectQualityIdx>("effectQualityIdx");
    c.Field<&E::effectQualityCullingIndex>("effectQualityCullingIndex");
    c.Field<&E::effectQualityCullingQuality>("effectQualityCullingQuality");
    c.Field<&E::isBoneEffect>("isBoneEffect", Marks::Read);
    c.Field<&E::isFollowEffect>("isFollowEffect", Marks::Read);
    c.Property<&E::isLineEffect>("isLineEffect");
    // No flag of its own: it reads and writes `destroyTime`. Setting it to false replaces any
    // planned time with 1, the value that EndUse also sets.
    c.Property<[](E& e) { return e.destroyTime == -1; },
               [](E& e, bool keep) { e.destroyTime = keep ? -1 : 1; }>("isDontDestroy");
    c.Property<&E::effectId>("effectId");
    c.Property<&E::entityId>("entityId");
    c.Property<&E::boneName>("boneName");
    c.Property<&E::assetName>("assetName");
    c.Property<&E::ownerTarget>("ownerTarget");
    c.Property<&E::gameObject>("gameObject");
    c.Property<&E::transform>("transform");
    c.Property<&E::stime>("stime");
    c.Property<&E::isEnd>("isEnd");
    c.Property<[](E& e) { return e.m_outline.get(); }>("m_MeshRendererOutline");
    c.Operation<&E::SetBaseData>("SetBaseData");
    c.Operation<&E::Init>("Init");
    c.Operation<&E::Update>("Update");
    c.Operation<&E::DelayDestroy>("DelayDestroy");
    c.Operation<&E::ReStart>("ReStart");
    c.Operation<&E::ReleaseCache>("ReleaseCache");
    c.Operation<&E::Release>("Release");
    c.Operation<&E::Dispose>("Dispose");
    c.Operation<&E::GetGMEntity>("GetGMEntity");

    // The parts of `ReleaseCache` and `Release`.
    c.Operation<[](E& e) { e.m_place = {}; }>("Location_ReleaseCache");
    c.Operation<[](E& e) { e.m_place = {}; }>("Location_Release");
    c.Operation<[](E& e) { e.glide = {.speed = 1}; }>("Tween_ReleaseCache");
    c.Operation<[](E& e) { e.glide = {.speed = 1}; }>("Tween_Release");
    c.Operation<[](E& e) { e.m_load.Drop(); }>("Loader_ReleaseCache");
    c.Operation<&E::Loader_Release>("Loader_Release");
    c.Operation<[](E& e) { e.m_hasComponents = false; }>("Property_Release");
    c.Operation<[](E& e) { e.m_hasBones = false; }>("Bone_ReleaseCache");
    c.Operation<[](E& e) { e.m_hasBones = false; }>("Bone_Release");
    c.Operation<[](E& e) { e.m_line = {}; }>("Line_ReleaseCache");
    c.Operation<[](E& e) { e.m_line = {}; }>("Line_Release");
    c.Operation<&E::EndFlight>("Following_ReleaseCache");
    c.Operation<[](E&) {}>("Following_Release");
    c.Operation<[](E& e)
                {
                    e.effectQualityIdx = -1;
                    e.useSplitPrefab = false;
                }>("Quality_ReleaseCache");
    c.Operation<&E::Quality_Release>("Quality_Release");
    c.Operation<[](E&) {}>("ParticleAnimation_ReleaseCache");
    c.Operation<[](E& e) { e.m_AnimatorParticle = nullptr; }>("ParticleAnimation_Release");
}

// A null `go` keeps the object from before, so a cached effect can get new ids without losing its
// object.
void PEffect::SetBaseData(std::int32_t id, std::int32_t entityid, const std::string& name, SceneObject* go)
{
    m_effectId = id;
    m_entityId = entityid;
    m_assetName = name;
    if (go)
        m_gameObject = go;
}

GMEntity* PEffect::GetGMEntity() const
{
    return m_entityId == -1 ? nullptr : GMEntityManager::GetEntity(m_entityId);
}

void PEffect::Init()
{
    // The clock starts even when the effect is not visible, so its lifetime also runs out unseen.
    m_started = Clock::gameTime();
    if (!isCullingVisible || !m_gameObject)
        return;
    m_gameObject->SetActive(true);
    // Both marks must be set before the placement below, which then applies offset, angles and
    // size in full, whatever the constraints keep.
    m_place.isDirty = m_place.isFirst = true;
    m_place.isOnFloor = false;
    Location_Update_Position();
    Load();
    glide.progress = 0;
}

void PEffect::Update(float deltaTime)
{
    const double age = Clock::gameTime() - m_started;
    if (lifeTime > 0)
    {
        // Once set, `m_isEnd` stays set until EndUse clears it, and from then on nothing below
        // runs, not even after ReStart.
        m_isEnd |= Clock::HasCome(lifeTime, age);
        if (m_isEnd)
            return;
    }
    // Waits for the copy, since the animator is part of it. The mark is cleared even if no
    // animator is found, so this is tried once per use or ReStart.
    if (m_isNeedInteger && m_asset && Clock::HasCome(integerTime, age))
    {
        if (AnimationController* controller = ParticleAnimation_GetAnimator())
            controller->Set("stateInt", 1);
        m_isNeedInteger = false;
    }

    if (isBoneEffect)
        Bone_Update_Position();
    else if (isFollowEffect)
    {
        // Bones take precedence over flight. With `seconds` 2 and 0.5 travelled the flight is at
        // 0.25; beyond 2 it stays at 1. Zero seconds would divide by zero and gives 0 instead.
        flight.travelled += deltaTime;
        Following_Update_Position(flight.seconds > 0 ? Clamp01(flight.travelled / flight.seconds) : 0);
    }
    else if (m_place.keepsPosition || m_place.keepsRotation || m_place.keepsScale || m_place.isDirty ||
             m_place.isFirst)
        Location_Update_Position();
    if (m_line.isOn)
        UpdateLine();
    UpdateGlide();
    if (stream.isOn)
        ApplyStream();
}

void PEffect::DelayDestroy(float time)
{
    // Written as a negation so that NaN is refused too. The clock restarts, so a call with 2 at
    // age 5 ends the effect 2 seconds from now, not at once. A time of 0 is accepted and means no
    // end, as Update looks only at lifetimes above 0.
    if (!(time > -1))
        return;
    m_started = Clock::gameTime();
    lifeTime = time;
}

void PEffect::ReStart()
{
    m_started = Clock::gameTime();
    m_isNeedInteger = true;
    if (!m_gameObject)
        return;
    m_gameObject->SetActive(false);
    m_gameObject->SetActive(true);
}

// End of a use

void PEffect::EndUse()
{
    // The copy, its component lists, the names and the quality settings are left alone here.
    // Dropping the load belongs to the reset: its callback would otherwise work on an effect
    // without ids. Clearing the choice makes the next Load choose the template again.
    m_effectId = m_entityId = -1;
    lifeTime = integerTime = -1;
    m_started = 0;
    m_isNeedInteger = true;
    destroyTime = 1;
    isCullingVisible = m_isEnd = isBoneEffect = false;
    stream.isOn = false;
    layer = 0;
    m_ownerTarget = nullptr;
    m_isOwned = false;
    m_place = {};
    glide = {.speed = 1};
    m_line = {};
    m_hasBones = false;
    m_load.Drop();
    m_chosen.clear();
    m_chosenFor = -1;
}

void PEffect::EndFlight()
{
    // Duration, step and curve remain; they describe the flight, not its current run.
    flight.travelled = 0;
    flight.isHideWhenNoTarget = false;
    flight.way.startPos = flight.way.targetPos = c_zero;
}

void PEffect::ReleaseCache()
{
    // Must come before EndUse, which resets `m_line` and with it the answer to `isOn`.
    if (m_gameObject && m_line.isOn)
        m_gameObject->SetActive(false);
    EndUse();
    EndFlight();
    isFollowEffect = false;
    // Undoes a stop or pause from this use. It also fills `m_particles` if nothing has done so
    // yet, which the loop over the speeds relies on.
    ParticleProperty_Play();
    AnimationProperty_Play();
    if (std::exchange(m_isSpeedChanged, false))
        for (const Ref<ParticleSystem>& particles : m_particles)
            if (particles)
                particles->setSimulationSpeed(1);
    if (m_outline)
        m_outline->isOn = false;
    m_outline = nullptr;
}

void PEffect::Release()
{
    DropAsset();
    EndUse();
    m_boneName.clear();
    m_assetName.clear();
}

void PEffect::Dispose()
{
    // The copy hangs under the object, so it has to be given back before the object is destroyed.
    Release();
    if (m_gameObject)
        ::Destroy(m_gameObject);
    m_gameObject = nullptr;
}

// Call it before ReleaseCache or Release, because both clear `m_chosen`, the name that the
// template is found by. The new effect has no object and no entity yet; -1 is set explicitly
// because the ids start as 0, which GetGMEntity would look up.
Ref<PEffect> PEffect::Successor() const
{
    Ref<PEffect> next = New<PEffect>();
    next->m_effectId = next->m_entityId = -1;
    next->m_assetName = m_assetName;
    next->m_template = AssetManagement::HeldAsset<SceneObject>::Find(m_chosen);
    return next;
}

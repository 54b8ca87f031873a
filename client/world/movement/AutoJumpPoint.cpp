#include "client/world/movement/AutoJumpPoint.h"

#include "client/world/entities/GMEntityDefine.h"
#include "client/world/entities/GMEntityManager.h"
#include "engine/objects/Layers.h"
#include "engine/objects/RegisterPart.h"
#include "engine/objects/SceneObject.h"
#include "engine/physics/NavMeshAreas.h"
#include "engine/rendering/device/DebugDraw.h"

using namespace RirUdero;

REGISTER_ENUM(AutoJumpPoint::CurveType)
{
    c.Value("Normal", AutoJumpPoint::CurveType::Normal);
    c.Value("D3", AutoJumpPoint::CurveType::D3);
}

REGISTER(AutoJumpPoint, Component)
{
    using P = AutoJumpPoint;
    using Curves = MotionCurves::Curves;
    c.Static<&P::JumpPoints>("JumpPoints", Marks::Read);
    c.Field<&P::nvOffLink>("nvOffLink");
    c.Field<&P::m_ConfigCode>("m_ConfigCode", Marks::Content);
    c.Property<&P::configCode, &P::setConfigCode>("configCode");
    c.Field<&P::m_IsUseCurve>("m_IsUseCurve", "isUseCurve");
    c.Field<&P::m_StartPos>("m_StartPos", "startPos");
    c.Field<&P::m_TargetPos>("m_TargetPos", "targetPos");
    c.Field<&P::m_CurveType>("m_CurveType", "curveType");
    c.Field<&P::m_IsRecordCurve>("m_IsRecordCurve", "isRecordCurve");
    c.Field<&P::m_CurveId>("m_CurveId", "curveId");
    RegisterCurve<&P::curves, &Curves::curveFoward>(c, "curveForward");
    RegisterCurve<&P::curves, &Curves::curveRight>(c, "curveRight");
    RegisterCurve<&P::curves, &Curves::curveUp>(c, "curveUp");
    RegisterCurve<&P::curves, &Curves::curve3DPosX>(c, "curve3DPosX");
    RegisterCurve<&P::curves, &Curves::curve3DPosY>(c, "curve3DPosY");
    RegisterCurve<&P::curves, &Curves::curve3DPosZ>(c, "curve3DPosZ");
    c.Field<&P::mirror>("mirror");
    c.Field<&P::drawGizmos>("drawGizmos");
    c.Field<&P::m_collider>("m_collider");
    c.Unused({"isPlayerEnter"});
    c.Operation<&P::SetSportData>("SetSportData");
    c.Operation<&P::CurveMove>("CurveMove");
    c.Operation<&P::GetMotionPos>("GetMotionPos");
    c.Operation<&P::GetMotionPos3DCurve>("GetMotionPos3DCurve");
    c.Operation<&P::Resert>("Resert");
    c.Operation<&P::DetectionInAABB>("DetectionInAABB");
}

EXTEND(GMEntity)
{
    c.Static<&EntityMovement::onContactJumpTrigger>("onContactJumpTrigger");
    Through<&GMEntity::movement> movement(c);
    movement.Operation<&EntityMovement::InitJumpGateEnterEvent>("InitJumpGateEnterEvent");
}

void AutoJumpPoint::OnCreate()
{
    JumpPoints[m_ConfigCode] = this;
    if (!nvOffLink)
        nvOffLink = GetComponent<OffMeshLink>();
    if (nvOffLink)
    {
        nvOffLink->setArea(std::max(NavMeshAreas::Find("Walkable"), 0));
        nvOffLink->setBiDirectional(false);
        nvOffLink->UpdatePositions();
    }
    sceneObject()->tag = GMEntityDefine::skipJumpTag;
    sceneObject()->setLayer(Layers::Find("JumpPoint"));
    if (auto* own = GetComponent<Collider>())
        m_collider = own;
}

void AutoJumpPoint::OnEnable()
{
    if (m_CurveId != -1)
        SetSportData(m_CurveId);
}

void AutoJumpPoint::OnDestroy()
{
    Unlist();
}

bool AutoJumpPoint::Unlist() const
{
    const auto known = JumpPoints.find(m_ConfigCode);
    if (known == JumpPoints.end() || known->second != this)
        return false;
    JumpPoints.erase(known);
    return true;
}

void AutoJumpPoint::setConfigCode(std::int32_t code)
{
    const bool wasListed = Unlist();
    m_ConfigCode = code;
    if (wasListed)
        JumpPoints[code] = this;
}

void AutoJumpPoint::SetSportData(std::int32_t curveId)
{
    curves.Take(curveId);
}

void AutoJumpPoint::Resert()
{
    curves = {};
}

Vector3 AutoJumpPoint::CurveMove(float time) const
{
    return m_CurveType == CurveType::Normal ? GetMotionPos(time) : GetMotionPos3DCurve(time);
}

Vector3 AutoJumpPoint::GetMotionPos(float v) const
{
    return curves.PlaceBetween(m_StartPos, m_TargetPos, mirror, v);
}

Vector3 AutoJumpPoint::GetMotionPos3DCurve(float v) const
{
    return curves.PlaceOnPath(v).value_or(c_zero) * mirror;
}

void AutoJumpPoint::Draw() const
{
    constexpr int c_steps = 30;
    for (int i = 0; i < c_steps; ++i)
        DebugDraw::Line(CurveMove(float(i) / c_steps), CurveMove(float(i + 1) / c_steps));
}

void AutoJumpPoint::Update()
{
    if (DebugDraw::isShown && drawGizmos && m_IsUseCurve)
        Draw();
    const Ref<AutoJumpPoint> guard(this);
    // Cached entities are notified again when they come back inside.
    std::erase_if(m_inside, [](std::int32_t id) { return !GMEntityManager::GetEntity(id); });
    DetectionInAABB(GMEntityManager::localEntity());
    if (!guard)
        return;
    const auto& entities = GMEntityManager::entityMap();
    for (std::size_t i = 0; guard && i < entities.size(); ++i)
        if (const Ref<GMEntity> entity = entities[entities.mList[i]]; entity->IsAutoTaskRobot())
            DetectionInAABB(entity);
}

void AutoJumpPoint::DetectionInAABB(GMEntity* entity)
{
    if (!entity || !m_collider)
        return;
    const std::int32_t id = entity->entityId();
    const bool isWithin = m_collider->bounds().Contains(entity->worldPosition());
    const bool wasWithin = std::ranges::find(m_inside, id) != m_inside.end();
    if (isWithin == wasWithin)
        return;
    if (!isWithin)
    {
        std::erase(m_inside, id);
        return;
    }
    m_inside.push_back(id);
    if (auto* host = entity->gameObject() ? entity->gameObject()->GetComponent<GMEntityHost>() : nullptr)
        host->onControllerColliderTriggerEnter.Raise(m_collider);
}

// Members of GMEntity

void EntityMovement::InitJumpGateEnterEvent()
{
    if (!(m_entity.IsLocalPlayer() || m_entity.IsAutoTaskRobot()) || !m_entity.entityHost())
        return;
    m_entity.entityHost()->onControllerColliderTriggerEnter =
        Action<Collider*>(&m_entity, [this](Collider* gate) { OnTrigger(gate); });
}

void EntityMovement::OnTrigger(Collider* gate)
{
    const bool isGate = gate && gate->tag() == GMEntityDefine::skipJumpTag;
    auto* point = isGate ? gate->GetComponent<AutoJumpPoint>() : nullptr;
    if (!point)
        return;
    m_gate = point;
    onContactJumpTrigger.Raise(m_entity.entityId(), point->m_ConfigCode, point->m_IsUseCurve);
}

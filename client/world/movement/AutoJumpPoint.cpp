#include "client/world/movement/AutoJumpPoint.h"

#include "client/core/CurveMotionUlitity.h"
#include "client/world/entities/GMEntityDefine.h"
#include "client/world/entities/GMEntityManager.h"
#include "engine/objects/Layers.h"
#include "engine/objects/Register.h"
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
    c.Static<&P::JumpPoints>("JumpPoints", Marks::Read);
    c.Field<&P::nvOffLink>("nvOffLink");
    c.Field<&P::m_ConfigCode>("m_ConfigCode", "configCode");
    c.Field<&P::m_IsUseCurve>("m_IsUseCurve", "isUseCurve");
    c.Field<&P::m_StartPos>("m_StartPos", "startPos");
    c.Field<&P::m_TargetPos>("m_TargetPos", "targetPos");
    c.Field<&P::m_CurveType>("m_CurveType", "curveType");
    c.Field<&P::m_IsRecordCurve>("m_IsRecordCurve", "isRecordCurve");
    c.Field<&P::m_CurveId>("m_CurveId", "curveId");
    c.Field<&P::curveForward>("curveForward");
    c.Field<&P::curveRight>("curveRight");
    c.Field<&P::curveUp>("curveUp");
    c.Field<&P::curve3DPosX>("curve3DPosX");
    c.Field<&P::curve3DPosY>("curve3DPosY");
    c.Field<&P::curve3DPosZ>("curve3DPosZ");
    c.Field<&P::mirror>("mirror");
    c.Field<&P::drawGizmos>("drawGizmos");
    c.Field<&P::m_collider>("m_collider");
    c.Operation<&P::SetSportData>("SetSportData");
    c.Operation<&P::CurveMove>("CurveMove");
    c.Operation<&P::GetMotionPos>("GetMotionPos");
    c.Operation<&P::GetMotionPos3DCurve>("GetMotionPos3DCurve");
    c.Operation<&P::Resert>("Resert");
    c.Operation<&P::DetectionInAABB>("DetectionInAABB");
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
    m_collider = GetComponent<Collider>();
}

void AutoJumpPoint::OnEnable()
{
    if (m_CurveId != -1)
        SetSportData(m_CurveId);
}

void AutoJumpPoint::OnDestroy()
{
    if (const auto known = JumpPoints.find(m_ConfigCode); known != JumpPoints.end() && known->second == this)
        JumpPoints.erase(known);
}

void AutoJumpPoint::SetSportData(std::int32_t curveId)
{
    const Ref<CurveMotionData> data = CurveMotionUlitity::GetSportData(curveId);
    if (!data)
        return;
    curveForward = data->curveForward;
    curveRight = data->curveRight;
    curveUp = data->curveUp;
    curve3DPosX = data->curve3DPosX;
    curve3DPosY = data->curve3DPosY;
    curve3DPosZ = data->curve3DPosZ;
}

void AutoJumpPoint::Resert()
{
    curveForward = curveRight = curveUp = curve3DPosX = curve3DPosY = curve3DPosZ = {};
}

Vector3 AutoJumpPoint::CurveMove(float time) const
{
    return m_CurveType == CurveType::Normal ? GetMotionPos(time) : GetMotionPos3DCurve(time);
}

Vector3 AutoJumpPoint::GetMotionPos(float v) const
{
    const Vector3 way = m_TargetPos - m_StartPos;
    Vector3 place(0);
    if (curveForward.length() > 0)
        place = m_StartPos + way * curveForward.Evaluate(v);
    if (curveRight.length() > 0)
        place += LookRotation(way) * Vector3(mirror.x, 0, 0) * curveRight.Evaluate(v);
    if (curveUp.length() > 0)
        place.y += mirror.y * curveUp.Evaluate(v);
    return place;
}

Vector3 AutoJumpPoint::GetMotionPos3DCurve(float v) const
{
    if (curve3DPosX.length() == 0 || curve3DPosY.length() == 0 || curve3DPosZ.length() == 0)
        return c_zero;
    return Vector3(curve3DPosX.Evaluate(v), curve3DPosY.Evaluate(v), curve3DPosZ.Evaluate(v)) * mirror;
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
    // One that was put away within is told again once it is back.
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

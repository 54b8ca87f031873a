// Ties between entities: looking at the player, and riding on another entity's mount.

#include "client/avatar/parts/XAvatarPart.h"
#include "client/core/EngineExtension.h"
#include "client/world/entities/GMEntity.h"
#include "client/world/entities/GMEntityManager.h"
#include "client/world/looks/Riders.h"
#include "client/world/looks/XAvatarHeadLook.h"
#include "engine/animation/Constraint.h"
#include "engine/objects/Register.h"

using namespace RirUdero;

EXTEND(GMEntity)
{
    using E = GMEntity;
    c.Property<&E::isUseHeadLook, &E::setIsUseHeadLook>("isUseHeadLook");
    c.Property<&E::headLookCompelte>("headLookCompelte");
    c.Field<&E::doubleMountBoneName>("doubleMountBoneName");
    c.Field<&E::constraintPartType>("constraintPartType");
    c.Operation<&E::try_on_doubleMountEnter>("try_on_doubleMountEnter");
    c.Operation<&E::set_doubleMountExit>("set_doubleMountExit");
}

// Looking at the player

XAvatarHeadLook* GMEntity::headLookCompelte() const
{
    return m_headLook;
}

void GMEntity::setIsUseHeadLook(bool use)
{
    m_isUseHeadLook = use;
    if (m_headLook)
        m_headLook->setEnabled(use);
    else if (XAvatarPart* body = Utility_GetPartByType(-1, true))
        HeadLook_InitController(*body);
}

static XAvatarHeadLook* MakeHeadLook(XAvatarPart& part)
{
    Transform& root = *part.transform();
    auto* made = root.sceneObject()->AddComponent<XAvatarHeadLook>();
    made->overrideAnimation = true;
    made->angleRange = -40;
    made->offset = {0, 2, 0};
    Transform* neck = part.GetBone("Bip001 Neck");
    Transform* head = part.GetBone("Bip001 Head");
    if (!neck || !head)
        return made;

    made->defaultPos = root.InverseTransformPoint(root.position() + root.forward());
    made->defaultPos.y = head->position().y - root.position().y;
    auto chain = New<XAvatarHeadLook::BendingSegment>();
    chain->firstTransform = neck;
    chain->lastTransform = head;
    chain->responsiveness = 4;
    chain->bendingMultiplier = 1;
    chain->maxAngleDifference = 40;
    chain->maxVerticalAngle = 10;
    made->segments.push_back(std::move(chain));

    Transform* left = part.GetBone("Bip001 L UpperArm");
    Transform* right = part.GetBone("Bip001 R UpperArm");
    if (left && right)
        for (Transform* arm : {left, right})
            made->nonAffectedJoints.emplace_back(New<XAvatarHeadLook::NonAffectedJoints>())->joint = arm;
    return made;
}

void GMEntity::HeadLook_InitController(XAvatarPart& part)
{
    if (!m_isUseHeadLook || !part.transform())
        return;
    m_headLook = part.transform()->sceneObject()->GetComponent<XAvatarHeadLook>();
    if (!m_headLook)
        m_headLook = MakeHeadLook(part);
    m_headLook->setEnabled(!m_headLook->segments.empty());
    if (m_headLook->segments.empty()) // model without a neck
        return;
    m_headLook->lookTarget = m_lookedAt = nullptr;
    HeadLook_Update();
}

/// Updates the target, since the player may appear later than this entity, and change the body.
void GMEntity::HeadLook_Update()
{
    if (!m_headLook || m_headLook->lookTarget.handle() != m_lookedAt.handle())
        return;
    const GMEntity* player = GMEntityManager::localEntity();
    Transform* at = player ? player->Utility_GetBoneByPart(XAvatar::bodyType, "talk_ui", true) : nullptr;
    m_headLook->lookTarget = m_lookedAt = at || !player ? at : player->transform();
}

void GMEntity::HeadLook_Clear()
{
    if (const Ref<XAvatarHeadLook> ended = std::exchange(m_headLook, nullptr))
    {
        ended->lookTarget = nullptr;
        ended->setEnabled(false);
    }
}

// Riding along

namespace
{
struct Ride
{
    std::int32_t carrier = -1;
    std::optional<ConstraintSource> seat; ///< source that is put back once there is a seat again
};
State<std::unordered_map<std::int32_t, Ride>> s_rides; ///< by rider
} // namespace

static void Seat(GMEntity& rider, Ride& ride, const GMEntity& carrier)
{
    auto* constraint = rider.gameObject()->GetComponent<ParentConstraint>();
    if (!constraint || constraint->sourceCount() == 0)
        return;
    const bool isOver = !carrier.skinInitialized(); // the carrier ends or is cached
    // Hidden bodies are far away.
    Transform* bone =
        isOver || carrier.visibleTag() != 0
            ? nullptr
            : carrier.Utility_GetBoneByPart(rider.constraintPartType, rider.doubleMountBoneName, true);
    ConstraintSource source = constraint->GetSource(0);
    if (bone || isOver)
    {
        source = std::exchange(ride.seat, std::nullopt).value_or(source);
        source.transform = bone;
    }
    else if (!ride.seat)
    {
        ride.seat = source;
        source = {carrier.transform(), source.weight,
                  carrier.transform()->InverseTransformPoint(rider.worldPosition())};
    }
    constraint->SetSource(0, source);
    if (!isOver)
        return;
    ride.carrier = -1;
    constraint->active = false;
    rider.movement.Alight();
}

void RirUdero::SeatRiders(const GMEntity& carrier)
{
    for (auto& [id, ride] : s_rides.stored())
        if (ride.carrier == carrier.entityId())
            if (GMEntity* rider = GMEntityManager::GetEntity(id))
                Seat(*rider, ride, carrier);
}

bool GMEntity::try_on_doubleMountEnter(std::int32_t eid)
{
    const GMEntity* other = GMEntityManager::GetEntity(eid);
    if (!other || !other->m_mainAvatar || !m_gameObject)
        return false;
    Transform* seat = nullptr;
    if (!doubleMountBoneName.empty())
    {
        const XAvatarPart* mount = other->m_mainAvatar->GetPart(constraintPartType);
        seat = mount ? mount->GetBone(doubleMountBoneName) : nullptr;
        if (!seat || seat->IsChildOf(transform()))
            return false;
    }
    auto* constraint = EngineExtension::TryAddComponent<ParentConstraint>(*m_gameObject);
    const auto last = s_rides.stored().extract(m_entityId); // no longer on the seat that it had
    if (last && last.mapped().seat && constraint->sourceCount() > 0)
        constraint->SetSource(0, *last.mapped().seat);
    constraint->SetTarget(seat);
    if (!seat)
    {
        transform()->setLocalPosition(c_zero);
        transform()->setLocalRotation(c_identity);
        return true;
    }
    s_rides.stored()[m_entityId] = {eid, std::nullopt};
    if (other->m_visibleTag != 0)
        transform()->setPosition(other->worldPosition());
    SeatRiders(*other);
    return true;
}

void GMEntity::set_doubleMountExit()
{
    const auto ride = s_rides.stored().extract(m_entityId);
    const bool wasRiding = ride && ride.mapped().carrier != -1; // else it has alighted already
    ParentConstraint* constraint = m_gameObject ? m_gameObject->GetComponent<ParentConstraint>() : nullptr;
    if (!constraint)
        return;
    constraint->active = false;
    if (constraint->sourceCount() > 0)
        constraint->RemoveSource(0);
    if (wasRiding && !movement.surroundings.useAxisYMove) // else it has a height of its own
        movement.Alight();
}

// Position of an effect, at an anchor or in the world.

#include "client/world/effects/PEffect.h"
#include "client/world/queries/Ground.h"
#include "engine/objects/Register.h"

using namespace RirUdero;

EXTEND(PEffect)
{
    using E = PEffect;
    c.Operation<&E::SetBoneName>("SetBoneName");
    c.Operation<&E::SetOwnerTarget>("SetOwnerTarget");
    c.Operation<&E::Location_SetRTS>("Location_SetRTS");
    c.Operation<&E::Location_SetPosition>("Location_SetPosition");
    c.Operation<&E::Location_SetAngle>("Location_SetAngle");
    c.Operation<&E::Location_SetScale>("Location_SetScale");
    c.Operation<&E::Location_SetConstraint>("Location_SetConstraint");
    c.Operation<&E::Location_SetWorldSpace>("Location_SetWorldSpace");
    c.Operation<&E::Location_SetSyncTargetVolumeRadius>("Location_SetSyncTargetVolumeRadius");
    c.Operation<&E::Localtion_SetTouchFloor>("Localtion_SetTouchFloor");
    c.Operation<&E::Location_Update_Position>("Location_Update_Position");
    c.Operation<&E::Location_Dirt>("Location_Dirt");
}

void PEffect::SetBoneName(const std::string& name)
{
    if (std::exchange(m_boneName, name) != name)
        Location_Dirt();
}

void PEffect::SetOwnerTarget(Transform* target)
{
    m_ownerTarget = target;
    // Records that a target was given. Location_Update_Position can then tell a target that has
    // since gone from one that was never set.
    m_isOwned = target;
    Location_Dirt();
}

void PEffect::Location_SetRTS(float x, float y, float z, float anglex, float angley, float anglez,
                              float scalex, float scaley, float scalez)
{
    m_place.offset = {x, y, z};
    m_place.angle = {anglex, angley, anglez};
    m_place.scale = {scalex, scaley, scalez};
    Location_Dirt();
}

void PEffect::Location_SetPosition(float x, float y, float z)
{
    m_place.offset = {x, y, z};
    // The update applies the new offset at once and clears isDirty, so Location_Dirt has to follow
    // it; in the other order its mark would be lost.
    Location_Update_Position();
    Location_Dirt();
}

void PEffect::Location_SetAngle(float x, float y, float z)
{
    m_place.angle = {x, y, z};
    Location_Dirt();
}

void PEffect::Location_SetScale(float x, float y, float z)
{
    m_place.scale = {x, y, z};
    Location_Dirt();
}

// For position and rotation, true means that the effect goes on following its anchor. With false,
// it takes them over only at its first placement, unless it is in world space.
void PEffect::Location_SetConstraint(bool pos, bool rotation, bool scale)
{
    m_place.keepsPosition = pos;
    m_place.keepsRotation = rotation;
    m_place.keepsScale = scale;
    Location_Dirt();
}

void PEffect::Location_SetWorldSpace(bool world)
{
    m_place.isWorldSpace = world;
    Location_Update_Position();
    Location_Dirt();
}

void PEffect::Location_SetSyncTargetVolumeRadius(float factor)
{
    // A factor above zero replaces the scale from the script by a size taken from the entity's
    // volume; zero or less brings the scale back.
    m_place.volumeFactor = factor;
    Location_Dirt();
}

void PEffect::Localtion_SetTouchFloor(bool touch)
{
    m_place.isOnFloor = touch;
    // Counts as a first placement again, so that the new height is applied even if the effect does
    // not follow its anchor's position.
    m_place.isFirst = true;
    Location_Dirt();
}

// The result is null if there is neither an entity nor a target, or if the entity lacks the named
// bone. The caller has to handle that.
Transform* PEffect::Anchor(const GMEntity* owner) const
{
    if (!owner)
        return m_ownerTarget;
    return m_boneName.empty() ? owner->transform()
                              : owner->Utility_GetBoneByPart(defaultBonePart, m_boneName, true);
}

void PEffect::Location_Update_Position()
{
    if (!m_gameObject)
        return;
    const bool isNew = m_place.isFirst || m_place.isDirty;
    const GMEntity* owner = GetGMEntity();
    const Quaternion turn = FromEuler(m_place.angle);
    // With a factor of 2, an entity of radius 1.5 gives a size of 3 on each axis. Without an
    // entity, the radius counts as 1.
    const float volume =
        m_place.volumeFactor > 0 ? (owner ? owner->volumeRadius() : 1) * m_place.volumeFactor : 0;
    const Vector3 size = volume > 0 ? Vector3(volume) : m_place.scale;

    Vector3 at = m_place.offset, anchorScale(1);
    Quaternion rotation = turn;
    if (!m_place.isWorldSpace)
    {
        const Transform* anchor = Anchor(owner);
        // The marks stay set on this return, so a full placement follows once the anchor is found.
        if (!anchor && (m_entityId != -1 || m_isOwned))
            return; // the effect stays where its anchor was
        Vector3 origin = m_place.offset;
        Vector3 stretch = m_place.scale;
        if (anchor)
        {
            origin = anchor->position();
            // Only the height comes from the floor. If none is found below, the anchor's own
            // height is used.
            if (const auto floor = m_place.isOnFloor ? Ground::Below(origin) : std::nullopt)
                origin.y = floor->point.y;
            rotation = anchor->rotation();
            stretch = anchorScale = anchor->lossyScale();
        }
        // The offset is meant in the anchor's space: for an unrotated anchor at (10, 0, 0) with
        // scale 2, an offset of (0, 1, 0) leads to (10, 2, 0).
        at = origin + rotation * (stretch * m_place.offset);
        // Without an angle, the anchor's rotation is taken over whole; rebuilding it from a
        // direction alone would lose its roll.
        if (!IsNone(m_place.angle))
            rotation = LookRotation(rotation * (stretch * (turn * c_forward)));
    }
    const bool isFree = m_place.isWorldSpace || m_place.isFirst;
    // Tested before the transform is touched, so bad input leaves the effect as it was.
    if (!IsPlace(at) || !IsPlace(m_place.angle) || !IsPlace(size))
        return; // invalid numbers from a script
    if (isFree || m_place.keepsPosition)
        transform()->setPosition(at);
    if (isFree || m_place.keepsRotation)
        transform()->setRotation(rotation);

    // Particles in flight would jump to the new size.
    if (isNew && !m_place.isWorldSpace)
        ParticleProperty_Stop(true);
    // The effect is not a child of its anchor, so the anchor's scale has to be multiplied in here:
    // scale 2 and size 0.5 give 1.
    transform()->setLocalScale(m_place.isWorldSpace ? m_place.scale : anchorScale * size);
    if (isNew && !m_place.isWorldSpace)
        ParticleProperty_Play();
    // Cleared only here, so that each early return above leaves the placement pending.
    m_place.isDirty = m_place.isFirst = false;
}

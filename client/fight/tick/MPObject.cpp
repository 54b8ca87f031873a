/*
 * Places a fight's scene object for scripts through plain floats and runs its step in each frame.
 * The getters answer with zeros or the identity rotation while `m_object` is null, and the setters
 * then do nothing. `Live` registers one frame event and keeps its number in `updateNum`;
 * `RemoveFrame`, which the base `Dead` and `Dispose` call, takes it out again. `SetShown` ties
 * this object's lifetime to the scene object instead.
 */
#include "client/fight/tick/MPObject.h"

#include "client/core/Coordinates.h"
#include "client/core/OnStage.h"
#include "engine/objects/Register.h"

using namespace VIrad::Mapfting;
using namespace VIrad::Fight::Util;

REGISTER(MPObject, Counted)
{
    using O = MPObject;
    c.Property<&O::gameObject>("gameObject");
    c.Operation<&O::GetPosition>("GetPosition");
    c.Operation<&O::SetPosition>("SetPosition", {false});
    c.Operation<&O::GetRotation>("GetRotation");
    c.Operation<&O::EulerAnglesY>("EulerAnglesY");
    c.Operation<&O::GetForward>("GetForward");
    c.Operation<&O::SetRotationV>("SetRotationV", {false});
    c.Operation<&O::SetRotation>("SetRotation", {false});
    c.Operation<&O::SlerpRotation>("SlerpRotation");
    c.Operation<&O::LookAt>("LookAt", {true});
    c.Operation<&O::LookAtDir>("LookAtDir");
    c.Operation<&O::LookAtForward>("LookAtForward");
    c.Operation<&O::TransformPoint>("TransformPoint");
    c.Operation<&O::SetScale>("SetScale");
    c.Operation<&O::OffSetPos>("OffSetPos");
    c.Operation<&O::Live>("Live", {true});
    c.Operation<&O::Dead>("Dead");
    c.Operation<&O::Dispose>("Dispose");
}

// Values from scripts that are not finite change nothing.

float MPObject::GetPosition(float& y, float& z) const
{
    return Coordinates(m_object ? transform()->position() : c_zero, y, z);
}

void MPObject::SetPosition(float x, float y, float z, bool isLocal)
{
    if (!m_object || !IsFinite({x, y, z}))
        return;
    if (isLocal)
        transform()->setLocalPosition({x, y, z});
    else
        transform()->setPosition({x, y, z});
}

float MPObject::GetRotation(float& y, float& z, float& w) const
{
    // Reads the local rotation, so under a turned parent it matches `SetRotation` only with
    // `isLocal` set. Without an object the four results are 0, 0, 0 and 1.
    const Quaternion rotation = m_object ? transform()->localRotation() : c_identity;
    y = rotation.y;
    z = rotation.z;
    w = rotation.w;
    return rotation.x;
}

float MPObject::EulerAnglesY() const
{
    return m_object ? transform()->localEulerAngles().y : 0;
}

float MPObject::GetForward(float& y, float& z) const
{
    return Coordinates(m_object ? transform()->forward() : c_zero, y, z);
}

void MPObject::SetRotationV(float x, float y, float z, bool isLocal)
{
    if (!m_object || !IsFinite({x, y, z}))
        return;
    if (isLocal)
        transform()->setLocalEulerAngles({x, y, z});
    else
        transform()->setEulerAngles({x, y, z});
}

/// Null for values that make no rotation.
static std::optional<Quaternion> RotationOf(float x, float y, float z, float w)
{
    // The constructor takes `w` first, while scripts pass it last.
    const Quaternion rotation(w, x, y, z);
    const float length = glm::length(rotation);
    // Scripts may pass a quaternion of another length: (0, 0, 0, 2) becomes (0, 0, 0, 1). A length
    // near 0 would blow up in the division. NaN fails the first comparison and infinity the
    // second.
    return length > 1e-5f && std::isfinite(length) ? std::optional(rotation / length) : std::nullopt;
}

void MPObject::SetRotation(float x, float y, float z, float w, bool isLocal)
{
    const std::optional<Quaternion> rotation = RotationOf(x, y, z, w);
    if (!m_object || !rotation)
        return;
    if (isLocal)
        transform()->setLocalRotation(*rotation);
    else
        transform()->setRotation(*rotation);
}

void MPObject::SlerpRotation(float x, float y, float z, float w, float speed)
{
    // The clamped product is the share of the remaining turn made in this frame: speed 5 at 0.02 s
    // gives 0.1, a tenth of it. So the turn slows down near its end, and a share of 1 lands
    // exactly on the target.
    if (const std::optional<Quaternion> to = RotationOf(x, y, z, w); m_object && to)
        transform()->setRotation(Slerp(transform()->rotation(), *to, Clamp01(FtTime::deltaTime * speed)));
}

void MPObject::LookAt(float x, float y, float z, bool isLocal)
{
    // `isLocal` does not mean the parent's space here. It replaces the target's height by the
    // object's own: from height 2, a target of (5, 9, 0) becomes (5, 2, 0), and the object does
    // not tilt.
    if (m_object && IsFinite({x, y, z}))
        transform()->LookAt({x, isLocal ? transform()->position().y : y, z});
}

void MPObject::LookAtDir(float x, float y, float z)
{
    // `LookAt` takes a point, so the direction is added to the object's own position.
    if (m_object && IsFinite({x, y, z}))
        transform()->LookAt(transform()->position() + Vector3(x, y, z));
}

void MPObject::LookAtForward()
{
    if (m_object)
        transform()->LookAt(transform()->forward());
}

float MPObject::TransformPoint(float x, float y, float z, float& wy, float& wz) const
{
    return Coordinates(m_object ? transform()->TransformPoint({x, y, z}) : c_zero, wy, wz);
}

void MPObject::SetScale(float x, float y, float z)
{
    if (m_object && IsFinite({x, y, z}))
        transform()->setLocalScale({x, y, z});
}

void MPObject::OffSetPos(float x, float y, float z)
{
    if (m_object && IsFinite({x, y, z}))
        transform()->Translate({x, y, z}, true);
}

void MPObject::Live(bool lanuchUpdate)
{
    // A number other than 0 means that the step is already registered, so a second `Live` does not
    // make `Update` run twice per frame. The event holds a `Ref`, which keeps this object alive
    // until `RemoveFrame`.
    if (updateNum == 0 && lanuchUpdate)
        updateNum = FightFrameUtil.AddEvent(
            [self = Ref(this)](float deltaTime, float time)
            {
                // An override of `Dispose` must still reach `RemoveFrame`, or this event would
                // stay registered and call it again in the next frame.
                if (self->m_object)
                    self->Update(deltaTime, time);
                else
                    self->Dispose(); // its object was destroyed
            },
            false);
}

void MPObject::RemoveFrame()
{
    // The number is cleared before the call, so `Live` can register again later. Removing the
    // event may give up the last reference to this object, so no member should be used after it.
    FightFrameUtil.Remove(std::exchange(updateNum, 0));
}

void MPObject::SetShown(bool shown)
{
    // Releasing needs `m_object` too: call this with false before that reference is cleared.
    if (m_object && shown)
        OnStage::Hold(*m_object, *this);
    else if (m_object)
        OnStage::Release(*m_object, *this);
}

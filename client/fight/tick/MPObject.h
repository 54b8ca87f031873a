#pragma once

#include "client/fight/tick/FightCallUtil.h"
#include "engine/objects/SceneObject.h"

namespace VIrad::Mapfting
{

/// Something that fights show: an entity, an effect. Scripts place it with plain numbers; vectors come back as several
/// results.
class MPObject : public Counted
{
    REGISTERED(MPObject)

public:
    SceneObject* gameObject() const { return m_object; }
    Transform* transform() const { return m_object ? m_object->transform() : nullptr; }

    float GetPosition(float& y, float& z) const;
    void SetPosition(float x, float y, float z, bool isLocal);
    /// Relative to its parent.
    float GetRotation(float& y, float& z, float& w) const;
    float EulerAnglesY() const;
    float GetForward(float& y, float& z) const;
    void SetRotationV(float x, float y, float z, bool isLocal); ///< degrees
    void SetRotation(float x, float y, float z, float w, bool isLocal);
    /// A step towards that rotation in the world.
    void SlerpRotation(float x, float y, float z, float w, float speed);
    /// Upright, unless `isLocal` is not set.
    void LookAt(float x, float y, float z, bool isLocal);
    void LookAtDir(float x, float y, float z);
    void LookAtForward();
    float TransformPoint(float x, float y, float z, float& wy, float& wz) const;
    void SetScale(float x, float y, float z);
    void OffSetPos(float x, float y, float z);

    /// Runs `Update` in each frame, if `lanuchUpdate` is set.
    virtual void Live(bool lanuchUpdate);
    virtual void Dead() { RemoveFrame(); }
    virtual void Dispose() { RemoveFrame(); }
    virtual void Update(float /*deltaTime*/, float /*time*/) {}

protected:
    void RemoveFrame();
    /// A shown object keeps this one alive, even if no script refers to it.
    void SetShown(bool shown);

    Ref<SceneObject> m_object;

private:
    std::int32_t updateNum = 0; ///< of its step
};

} // namespace VIrad::Mapfting

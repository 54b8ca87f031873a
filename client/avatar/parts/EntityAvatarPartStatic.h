#pragma once

#include "engine/objects/Component.h"
#include "engine/objects/Transform.h"

namespace RirUdero
{

/// Pins a part, in the world or in a frame that moves, to the place where its bone has it in the frame after it was told
/// to, or once it is shown.
class EntityAvatarPartStatic : public Component
{
    REGISTERED(EntityAvatarPartStatic)

public:
    void SetStatic(bool b);
    Ref<Transform> frame; ///< none for the world
    void SetStaticPos(Vector3 position);
    void SetStaticAngles(Vector3 degrees);

protected:
    void LateUpdate() override;

private:
    void Record();

    // In the frame. None before it was recorded.
    std::optional<Vector3> staticPos;
    std::optional<Vector3> staticAngles; ///< degrees
    std::optional<bool> m_ConstraintsOn; ///< whether its bone is to move it once its place is recorded
    bool m_HasWaited = false;            ///< the frame until then
};

} // namespace RirUdero

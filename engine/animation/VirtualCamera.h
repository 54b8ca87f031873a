#pragma once

#include "engine/objects/Math.h"
#include "engine/objects/Transform.h"

class Camera;

/// Position and view that the engine camera can take.
class VirtualCamera : public Component
{
    REGISTERED(VirtualCamera)

public:
    Ref<Transform> follow;
    Vector3 offset{0}; ///< from the followed object, in world space

    // View of the camera.
    float fieldOfView = 60;
    float orthographicSize = 5;
    float nearPlane = 0.3f;
    float farPlane = 1000;

    int priority() const { return m_priority; }
    void setPriority(int priority);

    /// The enabled one with the highest priority; among equals the one raised last.
    static VirtualCamera* Highest();

    /// Follows its target, and copies its position and view to the camera.
    void Aim(Camera& camera);

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    int m_priority = 10;
    std::int64_t m_raised = 0;
};

/// Moves the engine camera of its object to the virtual cameras. When disabled, the camera stays as it is.
class CameraBrain : public Component
{
    REGISTERED(CameraBrain)

public:
    VirtualCamera* activeCamera() const { return m_active; }

    static void RunFrame();

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    Ref<VirtualCamera> m_active;
};

/// Path through points, stored for level data.
class SmoothPath : public Component
{
    REGISTERED(SmoothPath)

public:
    std::vector<Vector3> points;
    bool isLooped = false;
};

#pragma once

#include "engine/objects/Math.h"
#include "engine/objects/Transform.h"

class Camera;

/// A place and a view that the engine camera can take.
class VirtualCamera : public Component
{
    REGISTERED(VirtualCamera)

public:
    Ref<Transform> follow;
    Vector3 offset{0}; ///< from what it follows, in the world

    // The view.
    float fieldOfView = 60;
    float orthographicSize = 5;
    float nearPlane = 0.3f;
    float farPlane = 1000;

    int priority() const { return m_priority; }
    void setPriority(int priority);

    /// The enabled one with the highest priority, on a tie the one raised last.
    static VirtualCamera* Highest();

    /// Goes to what it follows, and gives the camera its place and view.
    void Aim(Camera& camera);

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    int m_priority = 10;
    std::int64_t m_raised = 0;
};

/// Drives the engine camera on its object from the virtual cameras. Disabled, it leaves it as it stands.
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

/// A way through points, kept for the level data.
class SmoothPath : public Component
{
    REGISTERED(SmoothPath)

public:
    std::vector<Vector3> points;
    bool isLooped = false;
};

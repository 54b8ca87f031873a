#pragma once

#include "engine/objects/Action.h"
#include "engine/objects/SceneObject.h"
#include "engine/rendering/camera/Camera.h"

struct BoundingSphere
{
    Vector3 position{0};
    float radius = 0;

    REGISTERED_VALUE(BoundingSphere)
};

/// Change of one sphere since the last evaluation.
struct CullingEvent
{
    int index = 0;
    bool isVisible = false;
    bool wasVisible = false;
    int currentDistance = 0; ///< index of the distance band
    int previousDistance = 0;

    REGISTERED_VALUE(CullingEvent)

    bool hasBecomeVisible() const { return isVisible && !wasVisible; }
    bool hasBecomeInvisible() const { return wasVisible && !isVisible; }
};

/// Visibility and distance bands of a list of bounding spheres for one camera.
/// Evaluated once a frame, before the cameras render.
class CullingGroup : public Counted
{
    REGISTERED(CullingGroup)

public:
    using Spheres = Shared<std::vector<BoundingSphere>>;

    CullingGroup();
    ~CullingGroup() override;

    bool enabled = true;
    Ref<Camera> camera; ///< without one there are no events
    Action<CullingEvent> onStateChanged;

    /// Shares the caller's list: it is read again at each evaluation.
    void SetBoundingSpheres(Ref<Spheres> spheres) { m_spheres = std::move(spheres); }
    /// Sets how many spheres of the list are used.
    void SetBoundingSphereCount(int count) { m_count = count; }
    /// Band i ends at limit i; spheres beyond the last limit are in an additional band.
    void SetBoundingDistances(std::vector<float> limits) { m_limits = std::move(limits); }
    void SetDistanceReferencePoint(Ref<Transform> reference) { m_reference = std::move(reference); }
    void SetDistanceReferencePoint(Vector3 point);

    // Results of the last evaluation:
    bool IsVisible(int index) const;
    int GetDistance(int index) const;
    /// Writes the indices of matching spheres into the list from `first` on. Returns their number.
    int QueryIndices(bool visible, std::vector<int>& result, int first) const;

    /// Resets a sphere to invisible and beyond the last band, for an index that is used again.
    void ResetIndex(int index);
    void Dispose();

    static void EvaluateAll();

private:
    struct State
    {
        bool visible = false;
        int band = c_beyond;
    };
    static constexpr int c_beyond = std::numeric_limits<int>::max();

    void Evaluate();
    int BandOf(const State& state) const;

    Ref<Spheres> m_spheres;
    int m_count = 0;
    std::vector<float> m_limits;
    Ref<Transform> m_reference;
    Vector3 m_point{0};
    std::vector<State> m_states;
    std::vector<CullingEvent> m_events;
};

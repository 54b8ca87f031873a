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

/// What changed for one sphere since the group last looked.
struct CullingEvent
{
    int index = 0;
    bool isVisible = false;
    bool wasVisible = false;
    int currentDistance = 0; ///< the band
    int previousDistance = 0;

    REGISTERED_VALUE(CullingEvent)

    bool hasBecomeVisible() const { return isVisible && !wasVisible; }
    bool hasBecomeInvisible() const { return wasVisible && !isVisible; }
};

/// Watches spheres for someone: which of them a camera has in view, and in which band of distance they lie.
/// It looks once a frame, just before the cameras draw.
class CullingGroup : public Counted
{
    REGISTERED(CullingGroup)

public:
    using Spheres = Shared<std::vector<BoundingSphere>>;

    CullingGroup();
    ~CullingGroup() override;

    bool enabled = true;
    Ref<Camera> camera; ///< none raises no event
    Action<CullingEvent> onStateChanged;

    /// The caller's own list: the group reads it whenever it looks.
    void SetBoundingSpheres(Ref<Spheres> spheres) { m_spheres = std::move(spheres); }
    /// How many of them count.
    void SetBoundingSphereCount(int count) { m_count = count; }
    /// Band i ends before limit i; what lies beyond the last one is in the band after.
    void SetBoundingDistances(std::vector<float> limits) { m_limits = std::move(limits); }
    void SetDistanceReferencePoint(Ref<Transform> reference) { m_reference = std::move(reference); }
    void SetDistanceReferencePoint(Vector3 point);

    // These answer from the last look.
    bool IsVisible(int index) const;
    int GetDistance(int index) const;
    /// Fills in the numbers from `first` on, as many as the list has room for; gives how many.
    int QueryIndices(bool visible, std::vector<int>& result, int first) const;

    /// Back to the start: invisible and beyond the last band. For a place that someone else takes over.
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

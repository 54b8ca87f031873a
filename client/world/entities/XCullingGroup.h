#pragma once

#include "engine/objects/Transform.h"
#include "engine/rendering/camera/CullingGroup.h"

/// Shares one culling group among many objects. Each object has a sphere in the group, and is notified when a camera's
/// view or another distance band begins or ends for it.
class XCullingGroup : public Component
{
    REGISTERED(XCullingGroup)

public:
    class ICulling
    {
    public:
        REGISTERED_VALUE(ICulling)

        virtual ~ICulling() = default;
        virtual XCullingGroup* cullingGroup() const = 0;
        virtual void setCullingGroup(XCullingGroup* group) = 0;
        virtual void OnXCullingVisible(bool visible) = 0;
        /// `lod` is the distance band, `lodMax` the number of limits between bands.
        virtual void OnXCullingDistance(std::int32_t lod, std::int32_t lodMax) = 0;
    };

    static constexpr std::int32_t m_CapacitySize = 512;

    bool gizmoDraw = true; ///< used by tools
    // Raised after the object itself was notified. Scripts receive the object by its class, not by its interface.
    Action<Counted* /*object*/, bool /*isVisible*/> onVisibleEvent;
    Action<Counted* /*object*/, std::int32_t /*band*/, std::int32_t /*bands*/>
        onDistanceEvent; ///< distance band, and number of limits between bands

    void AddCullingObject(ICulling* object);
    void RemoveCullingObject(ICulling* object);
    void UpdateBoundingSphere(ICulling* object, Vector3 position, float radius);
    bool IsVisible(ICulling* object) const;
    std::int32_t GetDistance(ICulling* object) const;
    ICulling* GetCullingObjectByIndex(std::int32_t idx) const;
    /// Fills the shared list with the slots that are visible, or invisible, and returns their number.
    std::int32_t QueryIndices(bool visible, std::vector<std::int32_t>*& result, std::int32_t firstIndex);
    bool isFull() const { return std::ssize(m_ObjectToIndexDic) >= m_CapacitySize; }
    void Clear();
    void Dispose();

    CullingGroup* cullingGroup() const { return m_CullingGroup; }
    const std::vector<float>& distances() const { return m_Distances; }
    void setDistances(std::vector<float> distances);
    Camera* targetCamera() const { return m_TargetCamera; }
    /// Also measures distances from the camera, unless a reference transform is set.
    void setTargetCamera(Camera* camera);
    Transform* referenceTransform() const { return m_ReferenceTransform; }
    void setReferenceTransform(Transform* reference);

protected:
    void OnCreate() override;
    void Update() override;
    void OnDestroy() override { Dispose(); }

private:
    /// Returns -1 for an object outside the group.
    std::int32_t IndexOf(ICulling* object) const;
    void OnStateChanged(CullingEvent event);
    BoundingSphere& sphere(std::int32_t index)
    {
        return m_BoundingSpheres->items[static_cast<std::size_t>(index)];
    }

    std::int32_t m_CullinWpos = 0; ///< slot that was filled last
    Ref<CullingGroup> m_CullingGroup;
    Ref<CullingGroup::Spheres> m_BoundingSpheres;
    std::vector<Ref<ICulling>> m_ICullings; ///< by slot
    std::vector<std::int32_t> m_QueryResult;
    std::vector<float> m_Distances{2, 5, 10};
    Ref<Camera> m_TargetCamera;
    Ref<Transform> m_ReferenceTransform;
    std::unordered_map<ICulling*, std::int32_t> m_ObjectToIndexDic;
};

/// Takes part in a culling group with any object of a scene, and tints it from green, when near, to red.
class XCullingBehaviour : public Component, public XCullingGroup::ICulling
{
    REGISTERED(XCullingBehaviour)

public:
    float radius = 1;
    Ref<XCullingGroup> group;

    XCullingGroup* cullingGroup() const override { return m_cullingGroup; }
    void setCullingGroup(XCullingGroup* joined) override { m_cullingGroup = joined; }
    void OnXCullingVisible(bool) override {}
    void OnXCullingDistance(std::int32_t lod, std::int32_t lodMax) override;

protected:
    void Start() override;
    void Update() override;
    void OnDestroy() override;

private:
    Ref<XCullingGroup> m_cullingGroup;
};

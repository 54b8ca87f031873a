#pragma once

#include "engine/objects/Transform.h"

/// Leads paths from one place of the navigation mesh to another, over a gap or up to a roof.
class OffMeshLink : public Component
{
    REGISTERED(OffMeshLink)

public:
    Transform* startTransform() const { return m_start; }
    void setStartTransform(Ref<Transform> start);
    Transform* endTransform() const { return m_end; }
    void setEndTransform(Ref<Transform> end);
    /// Both ways, or from the start to the end only.
    bool biDirectional() const { return m_biDirectional; }
    void setBiDirectional(bool both);
    int area() const { return m_area; }
    void setArea(int area);

    /// The ends stay where they were until this call.
    void UpdatePositions();

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    Ref<Transform> m_start, m_end;
    bool m_biDirectional = true;
    int m_area = 0;
};

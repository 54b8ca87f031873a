#pragma once

#include "engine/objects/Transform.h"

/// Link between two points of the navigation mesh, over a gap or up to a roof.
class OffMeshLink : public Component
{
    REGISTERED(OffMeshLink)

public:
    Transform* startTransform() const { return m_start; }
    void setStartTransform(Ref<Transform> start);
    Transform* endTransform() const { return m_end; }
    void setEndTransform(Ref<Transform> end);
    /// Whether paths may use it in both directions, or only from start to end.
    bool biDirectional() const { return m_biDirectional; }
    void setBiDirectional(bool both);
    int area() const { return m_area; }
    void setArea(int area);

    /// Moves the ends to the current positions of their objects.
    void UpdatePositions();

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    Ref<Transform> m_start, m_end;
    bool m_biDirectional = true;
    int m_area = 0;
};

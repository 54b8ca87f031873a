#pragma once

#include "engine/ui/MeshEffect.h"

/// Adds a mirrored copy of the graphic that fades with the distance from its axis.
class ReflectionEffect : public MeshEffect
{
    REGISTERED(ReflectionEffect)

public:
    /// At the height of the axis. Only local positions count on the way there, and its parent must lie above the
    /// graphic.
    Ref<Transform> axisTransform;
    float fadeDistance = 200;

    void ModifyMesh(GraphicMesh& mesh) override;

    /// Mirrors all graphics of the tree at an axis made beside it.
    static void SetChildrenReflected(Transform& transform, Vector3 axisPoint, float fadeDistance);
    static void AddReflection(Transform& transform, Transform* axisTransform, float fadeDistance);
    static bool IsUi(Transform& transform);

private:
    float GetAxisPos() const;
    Vertex GetReflectVert(const Vertex& source, float axis) const;
};

#pragma once

#include "engine/ui/MeshEffect.h"

/// Adds a mirrored copy of the graphic that fades with the distance from the mirror axis.
class ReflectionEffect : public MeshEffect
{
    REGISTERED(ReflectionEffect)

public:
    /// Object at the height of the mirror axis. Its parent must be above the graphic in the hierarchy.
    Ref<Transform> axisTransform;
    float fadeDistance = 200;

    void ModifyMesh(GraphicMesh& mesh) override;

    /// Mirrors all graphics below the transform at an axis that is created next to it.
    static void SetChildrenReflected(Transform& transform, Vector3 axisPoint, float fadeDistance);
    static void AddReflection(Transform& transform, Transform* axisTransform, float fadeDistance);
    static bool IsUi(Transform& transform);

private:
    float GetAxisPos() const;
    Vertex GetReflectVert(const Vertex& source, float axis) const;
};

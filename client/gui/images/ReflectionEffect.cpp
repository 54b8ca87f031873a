/*
 * Doubles the triangles of a graphic with copies mirrored at a horizontal axis, whose alpha falls
 * with their distance from it. `AddReflection` walks down a hierarchy and lets the effects of all
 * graphics in it refer to one axis object. For each mesh, `ModifyMesh` gets the height of that
 * axis in the graphic's own space and appends a mirrored copy of each corner.
 */
#include "client/gui/images/ReflectionEffect.h"

#include "engine/objects/LiveField.h"
#include "engine/objects/SceneObject.h"

REGISTER(ReflectionEffect, MeshEffect)
{
    LiveField<&ReflectionEffect::axisTransform, &MeshEffect::Refresh>(c, "axisTransform");
    LiveField<&ReflectionEffect::fadeDistance, &MeshEffect::Refresh>(c, "fadeDistance");
    c.Operation<&ReflectionEffect::SetChildrenReflected>("SetChildrenReflected");
    c.Operation<&ReflectionEffect::AddReflection>("AddReflection");
    c.Operation<&ReflectionEffect::IsUi>("IsUi");
}

void ReflectionEffect::SetChildrenReflected(Transform& transform, Vector3 axisPoint, float fadeDistance)
{
    Transform* axis = SceneObject::Make("Axis", transform.parent())->transform();
    axis->setLocalPosition(axisPoint);
    AddReflection(transform, axis, fadeDistance);
}

void ReflectionEffect::AddReflection(Transform& transform, Transform* axisTransform, float fadeDistance)
{
    // An effect that is already there is reused, so a repeated call changes its axis and distance
    // instead of mirroring twice.
    auto* effect = transform.GetComponent<ReflectionEffect>();
    if (!effect && IsUi(transform))
        effect = transform.AddComponent<ReflectionEffect>();
    if (effect)
    {
        effect->axisTransform = axisTransform;
        effect->fadeDistance = fadeDistance;
    }
    for (Transform* child : transform.children())
        AddReflection(*child, axisTransform, fadeDistance);
}

bool ReflectionEffect::IsUi(Transform& transform)
{
    return transform.GetComponent<Graphic>() != nullptr;
}

float ReflectionEffect::GetAxisPos() const
{
    float height = axisTransform->localPosition().y;
    // Subtracts the heights of all transforms up to the axis's parent. With the axis at -100, a
    // panel at 20 and the graphic in it at 30, the result is -150. Only positions count, not scale
    // or rotation.
    for (const Transform* at = transform(); at && at != axisTransform->parent(); at = at->parent())
        height -= at->localPosition().y;
    return height;
}

Vertex ReflectionEffect::GetReflectVert(const Vertex& source, float axis) const
{
    Vertex copy;
    copy.position = {source.position.x, 2 * axis - source.position.y, source.position.z};
    copy.uv0 = source.uv0;
    copy.color = source.color;
    // With the axis at 0 and a distance of 200, a vertex at 50 is mirrored to -50 and gets alpha
    // 0.75 * 255, cut to 191. From 200 on it is 0.
    float left = 1 - (source.position.y - axis) / fadeDistance;
    copy.color.a = left > 0 ? static_cast<std::uint8_t>(std::min(left, 1.0f) * 255) : 0;
    return copy;
}

void ReflectionEffect::ModifyMesh(GraphicMesh& mesh)
{
    if (!axisTransform)
        return;
    float axis = GetAxisPos();
    std::vector<Vertex> corners = mesh.GetTriangleList();
    // Taken before copies are appended, so that the loop ends with the originals.
    std::size_t count = corners.size();
    corners.reserve(count * 2);
    for (std::size_t i = 0; i < count; ++i)
        corners.push_back(GetReflectVert(corners[i], axis));
    mesh.SetTriangleList(corners);
}

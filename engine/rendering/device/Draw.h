#pragma once

#include "engine/rendering/materials/Material.h"
#include "engine/rendering/materials/Mesh.h"
#include "engine/rendering/textures/Vertex.h"

class Projector;
class Renderer;
class SceneObject;
class SkinnedMeshRenderer;

/// Whether something is visible only inside or only outside the sprite masks that reach it.
enum class MaskInteraction : std::uint8_t
{
    None,
    VisibleInside,
    VisibleOutside
};

/// Intersection; without width or height when the rectangles do not overlap.
inline Rect Common(const Rect& a, const Rect& b)
{
    Vector2 low = glm::max(a.min(), b.min()), high = glm::max(glm::min(a.max(), b.max()), low);
    return {low.x, low.y, high.x - low.x, high.y - low.y};
}

/// Clipping rectangle in the space of a canvas.
struct Clip
{
    Rect rect;
    Matrix4 worldToCanvas{1};
};

/// Draw call: one shape with one material. Everything it points to must live until the camera has finished.
struct Draw
{
    /// Shape: a part of a mesh, or vertices and indices made for this frame.
    const Mesh* mesh = nullptr;
    int subMesh = 0;
    std::span<const Vertex> vertices;
    std::span<const std::uint16_t> triangles;
    Matrix4 localToWorld{1};

    Material* material = nullptr;
    const PropertyValues* block = nullptr; ///< overrides the material's values
    Texture* texture = nullptr;            ///< replaces the material's main texture
    Color color = c_white;                 ///< multiplies the vertices' colours
    const Clip* clip = nullptr;

    /// Drawing order: queues up to 2500, then the rest; in each range by sorting order, then queue, then
    /// distance, near to far in the first range and far to near in the second; then in the order added.
    int sortingOrder = 0;
    int queue = -1;     ///< overrides the material's queue
    float distance = 0; ///< from the camera along its view direction; the same for all of a canvas
    /// Part of a canvas: in the second range it keeps its order there, whatever its material's queue.
    bool inCanvas = false;

    const Object* source = nullptr; ///< renderer or graphic, for RecordedStep

    // For renderers only:
    int layer = 0; ///< selects its directional light
    const Renderer* renderer = nullptr;
    SceneObject* staticBatch = nullptr;        ///< root of its static batch, for RecordedStep
    const SkinnedMeshRenderer* skin = nullptr; ///< provides the bones
    MaskInteraction mask = MaskInteraction::None;
    const Projector* projector = nullptr; ///< projects the material onto the mesh

    int queueInForce() const { return queue >= 0 ? queue : material->renderQueue(); }
};

/// Shape of a sprite mask, with the range of sorting orders that it affects: above the back, up to the front.
struct MaskShape
{
    Draw draw;
    float alphaCutoff;
    std::int64_t back;
    std::int64_t front;

    bool Reaches(int sortingOrder) const { return sortingOrder > back && sortingOrder <= front; }
};

ENUMERATION(MaskInteraction)

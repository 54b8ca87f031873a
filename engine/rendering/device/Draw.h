#pragma once

#include "engine/rendering/materials/Material.h"
#include "engine/rendering/materials/Mesh.h"
#include "engine/rendering/textures/Vertex.h"

class Projector;
class Renderer;
class SceneObject;
class SkinnedMeshRenderer;

/// Whether something shows itself only inside or only outside the sprite masks that reach it.
enum class MaskInteraction : std::uint8_t
{
    None,
    VisibleInside,
    VisibleOutside
};

/// What both cover; without width or height when that is nothing.
inline Rect Common(const Rect& a, const Rect& b)
{
    Vector2 low = glm::max(a.min(), b.min()), high = glm::max(glm::min(a.max(), b.max()), low);
    return {low.x, low.y, high.x - low.x, high.y - low.y};
}

/// A rectangle in some canvas's own space, outside of which nothing shows.
struct Clip
{
    Rect rect;
    Matrix4 worldToCanvas{1};
};

/// A draw call: one shape with one material. It borrows all that it points to until the camera is done.
struct Draw
{
    /// The shape: a part of a mesh, or vertices with triangles made for this frame.
    const Mesh* mesh = nullptr;
    int subMesh = 0;
    std::span<const Vertex> vertices;
    std::span<const std::uint16_t> triangles;
    Matrix4 localToWorld{1};

    Material* material = nullptr;
    const PropertyValues* block = nullptr; ///< its values go before the material's
    Texture* texture = nullptr;            ///< shown in place of the material's main texture
    Color color = c_white;                 ///< multiplies the vertices' colours
    const Clip* clip = nullptr;

    /// What is drawn first: queues up to 2500, then the rest; in each range by sorting order, then queue, then
    /// distance, the near ones first in the first range and the far ones in the second; then as added.
    int sortingOrder = 0;
    int queue = -1;     ///< in place of the material's
    float distance = 0; ///< from the camera along its view; a canvas gives one for all that it holds
    /// Part of a canvas: in the second range it keeps its place there, whatever its material's queue.
    bool inCanvas = false;

    const Object* source = nullptr; ///< the renderer or graphic, for the record

    // Of renderers only.
    int layer = 0; ///< decides which light reaches it
    const Renderer* renderer = nullptr;
    SceneObject* staticBatch = nullptr; ///< under which it was put together with others, for the record
    const SkinnedMeshRenderer* skin = nullptr; ///< whose bones move the mesh
    MaskInteraction mask = MaskInteraction::None;
    const Projector* projector = nullptr; ///< throws the material onto the mesh

    int queueInForce() const { return queue >= 0 ? queue : material->renderQueue(); }
};

/// The shape of a sprite mask, and what it reaches: sorting orders above the back and up to the front.
struct MaskShape
{
    Draw draw;
    float alphaCutoff;
    std::int64_t back;
    std::int64_t front;

    bool Reaches(int sortingOrder) const { return sortingOrder > back && sortingOrder <= front; }
};

ENUMERATION(MaskInteraction)

/*
 * Lights up surfaces by drawing them again with a projector's material. Enabled projectors enter
 * themselves in a list, and `AddAll` pairs each of them with the active renderers that both its
 * own frustum and the view's touch. The renderers add their usual draws, which are then altered in
 * place to use the projector.
 */
#include "engine/rendering/renderers/Projector.h"

#include "engine/objects/Register.h"
#include "engine/rendering/renderers/Renderer.h"

#include <glm/gtc/matrix_transform.hpp>

REGISTER(Projector, Component)
{
    c.Field<&Projector::orthographic>("orthographic");
    c.Field<&Projector::orthographicSize>("orthographicSize");
    c.Field<&Projector::fieldOfView>("fieldOfView");
    c.Field<&Projector::aspect>("aspect");
    c.Field<&Projector::nearPlane>("nearPlane");
    c.Field<&Projector::farPlane>("farPlane");
    c.Field<&Projector::ignoredLayers>("ignoredLayers");
    c.Field<&Projector::material>("material");
}

namespace
{
std::vector<Projector*> s_active;
}

void Projector::OnEnable()
{
    s_active.push_back(this);
}

void Projector::OnDisable()
{
    std::erase(s_active, this);
}

Matrix4 Projector::worldToPicture() const
{
    // Undoes the position first and the rotation second; `glm::translate` multiplies on the right.
    // The object's scale has no part in it.
    Matrix4 turned = glm::mat4_cast(glm::inverse(transform()->rotation()));
    Matrix4 toLocal = glm::translate(turned, -transform()->position());
    // Keeps the depth range from being empty, which would divide by zero in the projection.
    float far = std::max(farPlane, nearPlane + 1e-3f);
    // Half the extent: a size of 10 with an aspect of 1.5 covers 30 by 20 units.
    float height = std::max(orthographicSize, 1e-6f), width = height * aspect;
    return (orthographic
                ? glm::orthoLH_NO(-width, width, -height, height, nearPlane, far)
                : glm::perspectiveLH_NO(glm::radians(fieldOfView), aspect, std::max(nearPlane, 1e-3f), far)) *
           toLocal;
}

void Projector::AddAll(const View& view, DrawList& list)
{
    for (const Projector* projector : s_active)
    {
        if (!projector->material)
            continue;
        Frustum reach = FrustumOf(projector->worldToPicture());
        for (Renderer* renderer : Renderer::active())
        {
            // The list of active renderers has null entries where some were disabled.
            if (!renderer || renderer->isTooSmall())
                continue;
            int layer = renderer->sceneObject()->layer();
            // Each bit stands for a layer, so layer 4 is ignored when bit 16 is set.
            if (projector->ignoredLayers & static_cast<int>(1u << layer) || !view.Shows(layer))
                continue;
            Bounds bounds = renderer->bounds();
            if (!Overlaps(reach, bounds) || !Overlaps(view.frustum, bounds))
                continue;
            // Marks where this renderer's draws begin, so that only those are altered.
            std::size_t before = list.size();
            renderer->AddDraws(view, list);
            for (Draw& draw : list.AddedSince(before))
            {
                // Only what is solid catches the light, and it must be there first.
                bool solid = draw.mesh && draw.queueInForce() <= DrawList::c_lastOfFirstRange;
                draw.material = solid ? projector->material.get() : nullptr;
                // The renderer's own property values would otherwise override those of the
                // projector's material.
                draw.block = nullptr;
                draw.queue = DrawList::c_lastOfFirstRange;
                draw.projector = projector;
            }
        }
    }
}

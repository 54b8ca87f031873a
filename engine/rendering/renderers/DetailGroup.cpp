#include "engine/rendering/renderers/DetailGroup.h"

#include "engine/objects/Register.h"
#include "engine/rendering/camera/Camera.h"
#include "engine/rendering/light/RenderQuality.h"

REGISTER(DetailGroup, Component)
{
    c.Field<&DetailGroup::threshold>("threshold");
    c.Field<&DetailGroup::renderers>("renderers");
    c.Field<&DetailGroup::m_bounds>("bounds", Marks::Content);
    c.Property<&DetailGroup::bounds>("bounds");
    c.Operation<&DetailGroup::RecalculateBounds>("RecalculateBounds");
}

namespace
{
std::vector<DetailGroup*> s_active;
}

void DetailGroup::OnEnable()
{
    s_active.push_back(this);
    if (m_bounds == Bounds())
        RecalculateBounds();
}

void DetailGroup::OnDisable()
{
    std::erase(s_active, this);
    for (const Ref<Renderer>& renderer : renderers)
        if (renderer)
            renderer->m_tooSmall = false;
}

void DetailGroup::RecalculateBounds()
{
    std::optional<Bounds> all;
    for (const Ref<Renderer>& renderer : renderers)
    {
        if (!renderer)
            continue;
        Bounds box = renderer->bounds();
        if (all)
            all->Encapsulate(box);
        else
            all = box;
    }
    m_bounds = {};
    if (!all)
        return;
    Vector3 scale = glm::max(glm::abs(transform()->lossyScale()), Vector3(1e-6f));
    m_bounds = {transform()->InverseTransformPoint(all->center), all->extents / scale};
}

float DetailGroup::ShareOf(const View& view) const
{
    Vector3 size = glm::abs(m_bounds.size() * transform()->lossyScale());
    Vector3 center = transform()->TransformPoint(m_bounds.center);
    float largest = std::max({size.x, size.y, size.z});
    Matrix4 projection = view.camera->projection();
    float distance =
        view.camera->orthographic ? 1 : glm::distance(center, view.camera->transform()->position());
    return largest * projection[1][1] / 2 / std::max(distance, 1e-6f);
}

void DetailGroup::Choose(const View& view)
{
    // A picture of bare shapes, such as those that throw shadows, is not what the player looks at.
    const bool isHelper = view.camera && view.camera->replacementShader();
    for (const DetailGroup* group : s_active)
    {
        const bool tooSmall =
            !isHelper && group->ShareOf(view) * RenderQuality::settings.detailBias < group->threshold;
        for (const Ref<Renderer>& renderer : group->renderers)
            if (renderer)
                renderer->m_tooSmall = tooSmall;
    }
}

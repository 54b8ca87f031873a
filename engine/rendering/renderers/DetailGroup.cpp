#include "engine/rendering/renderers/DetailGroup.h"

#include "engine/objects/Clock.h"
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

/// What a view has in common for all groups: a crowd has hundreds, and each picture of a frame asks all of them.
class Seer
{
public:
    explicit Seer(const View& view)
        : m_eye(view.camera->transform()->position())
        , m_height(view.camera->projection()[1][1] / 2)
        , m_isFlat(view.camera->orthographic)
    {
    }

    /// How much of the view's height a box in that space takes.
    float ShareOf(const Bounds& box, const Matrix4& toWorld) const
    {
        float largest = 0; // the square of its longest side
        for (int axis = 0; axis < 3; ++axis)
        {
            const Vector3 side = Vector3(toWorld[axis]) * box.extents[axis] * 2.0f;
            largest = std::max(largest, glm::dot(side, side));
        }
        const float distance = m_isFlat ? 1 : glm::distance(Vector3(toWorld * Vector4(box.center, 1)), m_eye);
        return std::sqrt(largest) * m_height / std::max(distance, 1e-6f);
    }

private:
    Vector3 m_eye;
    float m_height;
    bool m_isFlat;
};
} // namespace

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
    return Seer(view).ShareOf(m_bounds, transform()->localToWorld());
}

void DetailGroup::Choose(const View& view)
{
    // Cameras that take shadows are far away from the bodies, and draw first: a shadow goes with what was seen last.
    const bool takesShadows = view.camera && view.camera->replacementShader();
    const std::int64_t now = Clock::frameCount();
    const Seer seer(view);
    for (DetailGroup* group : s_active)
    {
        bool isShown = now - group->m_shown <= 1;
        if (!takesShadows)
        {
            isShown = seer.ShareOf(group->m_bounds, group->transform()->localToWorld()) *
                          RenderQuality::settings.detailBias >=
                      group->threshold;
            if (isShown && view.Shows(group->sceneObject()->layer()))
                group->m_shown = now;
        }
        for (const Ref<Renderer>& renderer : group->renderers)
            if (renderer)
                renderer->m_tooSmall = !isShown;
    }
}

/*
 * Collects debug shapes in one list and draws them as lines. Ray and Ring are stored through Line,
 * while boxes are kept whole and split into edges by Draw. Draw removes nothing, so the same
 * shapes can be drawn for several cameras; EndFrame drops the expired ones. Shapes are collected
 * even while isShown is off.
 */
#include "engine/rendering/device/DebugDraw.h"

#include "engine/objects/Clock.h"
#include "engine/objects/Register.h"
#include "engine/rendering/device/Graphics.h"

REGISTER(DebugDraw)
{
    c.Operation<&DebugDraw::Line>("Line", {0.0});
    c.Operation<&DebugDraw::Ray>("Ray", {0.0});
    c.Operation<&DebugDraw::Box>("Box", {0.0});
    c.Operation<&DebugDraw::Ring>("Ring", {0.0});
    c.Static<&DebugDraw::isShown>("isShown");
}

namespace
{
std::vector<DebugDraw::Shape> s_shapes;
}

void DebugDraw::Line(Vector3 from, Vector3 to, Color color, float duration)
{
    s_shapes.push_back({from, to, color, Clock::gameTime() + duration});
}

void DebugDraw::Ray(Vector3 from, Vector3 direction, Color color, float duration)
{
    Line(from, from + direction, color, duration);
}

void DebugDraw::Box(Vector3 center, Vector3 size, Color color, float duration)
{
    s_shapes.push_back({center, size, color, Clock::gameTime() + duration, true});
}

void DebugDraw::Ring(Vector3 center, float radius, Color color, float duration)
{
    constexpr int c_corners = 24;
    const auto corner = [&](int i)
    {
        const float angle = glm::two_pi<float>() * static_cast<float>(i) / c_corners;
        return center + radius * Vector3(std::cos(angle), 0, std::sin(angle));
    };
    // Each step is 15 degrees, and corner(24) is the full turn that closes the ring.
    for (int i = 0; i < c_corners; ++i)
        Line(corner(i), corner(i + 1), color, duration);
}

std::span<const DebugDraw::Shape> DebugDraw::shapes()
{
    // The span holds only until a shape is added or removed.
    return s_shapes;
}

void DebugDraw::EndFrame()
{
    // A duration of 0 expires at the time of the call, and <= removes it at the next EndFrame even
    // if the clock has not moved.
    std::erase_if(s_shapes, [](const Shape& shape) { return shape.until <= Clock::gameTime(); });
}

void DebugDraw::Draw()
{
    if (!isShown || s_shapes.empty())
        return;
    static const Ref<Material> s_material = New<Material>(Shader::Find("Hidden/Internal-Colored"));
    std::vector<LinePoint> points;
    auto line = [&](Vector3 from, Vector3 to, Color color)
    {
        points.push_back({from, color});
        points.push_back({to, color});
    };
    for (const Shape& shape : s_shapes)
    {
        if (!shape.isBox)
        {
            line(shape.from, shape.to, shape.color);
            continue;
        }
        // From each corner along those axes on whose lower side it lies.
        Vector3 low = shape.from - shape.to / 2.0f;
        // The bits of `corner` choose the high side in x, y and z. Corner 0 starts three edges,
        // corner 5 (high in x and z) only the one along y, and corner 7 none, so each of the 12
        // edges is drawn once.
        for (int corner = 0; corner < 8; ++corner)
            for (int axis = 0; axis < 3; ++axis)
                if (!(corner >> axis & 1))
                {
                    Vector3 at = low + Vector3(corner & 1, corner >> 1 & 1, corner >> 2) * shape.to;
                    Vector3 end = at;
                    end[axis] += shape.to[axis];
                    line(at, end, shape.color);
                }
    }
    // The points are in world space already, hence the identity.
    Graphics::DrawLines(*s_material, 0, Matrix4(1), points);
}

void DebugDraw::Clear()
{
    s_shapes.clear();
    isShown = false;
}

/*
 * Draws a grid of coloured lines into the picture of a camera. The hook in the base class decides
 * whether the grid is seen, makes the material on first use, asks the derived class for the end
 * points and draws them. The points are in the object's own space, one unit between lines, so the
 * object's transform moves, turns and scales the grid.
 */
#include "client/devtools/editor/LineGrid.h"

#include "engine/objects/Layers.h"
#include "engine/objects/Register.h"
#include "engine/rendering/device/Graphics.h"

REGISTER(LineGrid, Component)
{
    c.Field<&LineGrid::color>("color");
    c.Field<&LineGrid::size>("size");
}
REGISTER(XEditorGroundGrid, LineGrid) {}
REGISTER(XEditorGridAssistLine, LineGrid)
{
    c.Field<&XEditorGridAssistLine::focusTs>("focusTs");
    c.Field<&XEditorGridAssistLine::focusPos>("focusPos");
}

void LineGrid::OnCameraRendered(Camera& camera)
{
    const bool isSeen = camera.cullingMask & Layers::Bit(sceneObject()->layer());
    if (!isActiveAndEnabled() || size <= 0 || !isSeen)
        return;
    if (!lineMaterial)
    {
        constexpr int c_sourceAlpha = 5, c_oneMinusSourceAlpha = 10;
        lineMaterial = New<Material>(Shader::Find("Hidden/Internal-Colored"));
        // Alpha blending is what lets the assist lines fade. With depth writes off, the lines hide
        // nothing that is drawn after them.
        lineMaterial->SetInt("_SrcBlend", c_sourceAlpha);
        lineMaterial->SetInt("_DstBlend", c_oneMinusSourceAlpha);
        lineMaterial->SetInt("_Cull", 0);
        lineMaterial->SetInt("_ZWrite", 0);
    }
    // Clearing keeps the memory, so the next camera can reuse it.
    m_points.clear();
    AddLines(m_points);
    Graphics::DrawLines(*lineMaterial, 0, transform()->localToWorld(), m_points);
}

void XEditorGroundGrid::AddLines(std::vector<LinePoint>& points) const
{
    // Halved as a whole number: a count of 5 gives 2, so the lines lie at -2, -1, 0, 1 and 2.
    const auto half = static_cast<float>(count() / 2);
    for (std::int32_t i = 0; i < count(); ++i)
    {
        const float at = static_cast<float>(i) - half;
        points.insert(points.end(), {{{-half, 0, at}, color}, {{half, 0, at}, color}});
        points.insert(points.end(), {{{at, 0, -half}, color}, {{at, 0, half}, color}});
    }
    // The axes come last, so that they are drawn over the grid lines in the same place.
    constexpr Color c_red(1, 0, 0, 1), c_blue(0, 0, 1, 1);
    points.insert(points.end(), {{{-half, 0, 0}, c_red}, {{half, 0, 0}, c_red}});
    points.insert(points.end(), {{{0, 0, -half}, c_blue}, {{0, 0, half}, c_blue}});
}

void XEditorGridAssistLine::AddLines(std::vector<LinePoint>& points) const
{
    const std::int32_t half = count() / 2;
    const auto whole = static_cast<float>(count()), middle = static_cast<float>(half);
    for (std::int32_t i = 0; i < count(); ++i)
    {
        const auto at = static_cast<float>(i);
        Color clear = color, seen = color;
        clear.a = 0;
        seen.a = std::clamp((i <= half ? at : whole - at) / whole, 0.0f, 1.0f);
        auto add = [&](auto place)
        {
            // Colour runs evenly between two points, so a line that fades at both ends needs two
            // segments that meet in the middle.
            points.insert(
                points.end(),
                {{place(0), clear}, {place(middle), seen}, {place(middle), seen}, {place(whole), clear}});
        };
        add([&](float along) { return Vector3(along, 0, at); });
        add([&](float along) { return Vector3(at, 0, along); });
    }
}

/*
 * Builds a strip of quads through a row of points, turned towards the camera wherever a point sets
 * no direction of its own. Neighbouring quads share the same edge, so no gaps open at bends.
 */
#include "engine/rendering/renderers/Ribbon.h"

#include "engine/rendering/camera/Camera.h"

void MakeRibbon(std::span<const RibbonPoint> points, const Camera& camera, std::vector<Vertex>& corners)
{
    // Four corners for each stretch between points: three points make 8. A single point makes
    // none, and old contents are replaced.
    corners.resize(points.size() < 2 ? 0 : (points.size() - 1) * 4);
    Vector3 eye = camera.transform()->position(), ahead = camera.transform()->forward();
    Vertex before[2];
    for (std::size_t i = 0; i < points.size() && !corners.empty(); ++i)
    {
        const RibbonPoint& point = points[i];
        Vector3 half = point.across;
        if (half == Vector3(0))
        {
            // At a bend the ribbon turns half way on each side.
            Vector3 along =
                Normalized(i + 1 < points.size() ? points[i + 1].position - point.position : Vector3(0)) +
                Normalized(i > 0 ? point.position - points[i - 1].position : Vector3(0));
            // At right angles to both the line of sight and the ribbon. Orthographic cameras look
            // the same way everywhere, others differently at each point.
            half = Normalized(glm::cross(camera.orthographic ? ahead : point.position - eye, along)) *
                   (point.width / 2);
        }
        Vertex now[2];
        for (int edge = 0; edge < 2; ++edge)
        {
            now[edge].position = point.position + (edge ? half : -half);
            now[edge].color = point.color;
            now[edge].uv0 = {point.u, float(edge), 0, 0};
        }
        if (i > 0)
        {
            Vertex* quad = &corners[(i - 1) * 4];
            // Goes around the quad, back along the other edge, so that its sides do not cross.
            quad[0] = before[0];
            quad[1] = before[1];
            quad[2] = now[1];
            quad[3] = now[0];
        }
        std::copy_n(now, 2, before);
    }
}

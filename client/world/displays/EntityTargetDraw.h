#pragma once

#include "client/world/entities/GMEntity.h"
#include "client/world/queries/RirUderoAreaUtility.h"
#include "engine/rendering/renderers/LineRenderer.h"

namespace RirUdero
{

/// Shows the last area that was searched for entities, and the entities that were found, for a few seconds. With a
/// query of its own, it searches from its own position in each frame.
class EntityTargetDraw : public Component
{
    REGISTERED(EntityTargetDraw)

public:
    using AreaType = RirUderoAreaUtility::AreaType;

    bool simulate = false;
    Ref<Transform> target; ///< origin of the query; the component's own transform by default
    // Area. Angles are in degrees.
    AreaType areaType = AreaType::Rect;
    float circleRadius = 1;
    float circleOffsetDis = 0;
    float circleOffsetAngle = 0;
    float rectWidth = 1;
    float rectHeight = 4;
    float rectOffsetAngle = 0;
    float fanRadius = 1;
    float fanAngle = 5;
    float fanOffsetAngle = 0;

    float alpha = 0.5f; ///< opacity of the discs

    void Draw();
    void TestDraw();
    // Draw only the outline of an area.
    void DrawRectangle();
    void DrawCircle();
    void Drawfan();
    LineRenderer* lineRenderer();
    /// Returns the material of all lines and discs; null when the shader is missing.
    static Material* GetMaterial();
    static Mesh* GetCircleMesh();

protected:
    void Update() override;

private:
    const Transform& Stand() const;
    void Search() const;
    void Outline(AreaType area);
    void ShowLine(float opacity);
    static void DrawDisc(Vector3 at, Quaternion rotation, float opacity);

    Ref<LineRenderer> m_LineRenderer;
    std::vector<Vector3> m_DrawEntityPos;
};

} // namespace RirUdero

#pragma once

#include "client/world/entities/GMEntity.h"
#include "client/world/queries/RirUderoAreaUtility.h"
#include "engine/rendering/renderers/LineRenderer.h"

namespace RirUdero
{

/// Shows the last area that was searched for entities, and whom it hit, for a few seconds. Or it searches by itself in
/// each frame, from where it stands.
class EntityTargetDraw : public Component
{
    REGISTERED(EntityTargetDraw)

public:
    using AreaType = RirUderoAreaUtility::AreaType;

    bool simulate = false;
    Ref<Transform> target; ///< from where, unless from its own place
    // The area. Angles are in degrees.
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

    float alpha = 0.5f; ///< of the discs

    void Draw();
    void TestDraw();
    // Only the line, in one of the shapes.
    void DrawRectangle();
    void DrawCircle();
    void Drawfan();
    LineRenderer* lineRenderer();
    /// All lines and discs share these. No material without its shader.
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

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

    void Draw();
    void TestDraw();
    LineRenderer* lineRenderer();
    /// All lines and discs share these. No material without its shader.
    static Material* GetMaterial();
    static Mesh* GetCircleMesh();

protected:
    void Update() override;

private:
    /// The area as it is drawn: where it lies, and where it points.
    struct View
    {
        Vector3 at;
        float angle;
    };

    void CopyQuery();
    void Search() const;
    void Outline(View view);
    void DrawRectangle(View view);
    void DrawCircle(View view);
    void Drawfan(View view);
    void ShowLine(float opacity);
    static void DrawDisc(Vector3 at, Quaternion rotation, float opacity);

    Ref<LineRenderer> m_LineRenderer;
    std::vector<Vector3> m_DrawEntityPos;
    float alpha = 0.5f;
};

} // namespace RirUdero

#include "client/core/CurveMotionUlitity.h"
#include "tests/support/Fixture.h"

using CurveMotionTest = FrameTest;

TEST_F(CurveMotionTest, LeadsAlongTheWayFromStartToTarget)
{
    Ref<CurveMotionData> data = New<CurveMotionData>();
    data->targetPos = {10, 0, 0};
    EXPECT_EQ(CurveMotionUlitity::GetMotionPos3DCurve(*data, 0.5f), c_zero) << "without curves";
    data->curveForward = Curve::Linear(0, 0, 1, 1);
    data->curveRight = Curve::Linear(0, 2, 1, 2);
    data->curveUp = Curve::Linear(0, 0, 1, 4);
    data->curve3DPosX = data->curveRight;
    data->curve3DPosY = data->curveUp;
    data->curve3DPosZ = Curve::Linear(0, 0, 1, 6);
    struct
    {
        Vector3 mirror, flat, path;
    } cases[] = {{{1, 1, 1}, {5, 2, -2}, {3, 2, -2}}, {{-1, 1, 1}, {5, 2, 2}, {3, 2, 2}}};
    for (auto& [mirror, flat, path] : cases)
    {
        data->mirror = mirror;
        EXPECT_LT(glm::distance(CurveMotionUlitity::GetMotionPos(*data, 0.5f), flat), 1e-4f);
        EXPECT_LT(glm::distance(CurveMotionUlitity::GetMotionPos3DCurve(*data, 0.5f), path), 1e-4f);
    }
}

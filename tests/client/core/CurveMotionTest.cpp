/*
 * Checks the points that motion curves give between a start and a target, and how curves are
 * shared. The first test sets the curves of one motion by hand and compares its points halfway.
 * The second takes the same library entry twice and changes one of the two, which must leave the
 * other and the library as they were.
 */
#include "client/core/CurveMotionUlitity.h"
#include "tests/support/Fixture.h"

using CurveMotionTest = FrameTest;

TEST_F(CurveMotionTest, LeadsAlongTheWayFromStartToTarget)
{
    Ref<CurveMotionData> data = New<CurveMotionData>();
    data->targetPos = {10, 0, 0};
    EXPECT_EQ(CurveMotionUlitity::GetMotionPos3DCurve(*data, 0.5f), c_zero) << "without curves";
    MotionCurves::Curves& curves = data->curves.Own();
    curves.curveFoward = Curve::Linear(0, 0, 1, 1);
    curves.curveRight = curves.curve3DPosX = Curve::Linear(0, 2, 1, 2);
    curves.curveUp = curves.curve3DPosY = Curve::Linear(0, 0, 1, 4);
    curves.curve3DPosZ = Curve::Linear(0, 0, 1, 6);
    struct
    {
        // The start is the origin, the way leads along x and halfway all curves are read at 0.5.
        // The flat form goes 0.5 of the distance 10, so x is 5, while the path takes its 3 from
        // the z curve as it is. Both rise by 2. Sideways 2 to the right of +x is -z, and a mirror
        // of -1 in x turns that to +z.
        Vector3 mirror, flat, path;
    } cases[] = {{{1, 1, 1}, {5, 2, -2}, {3, 2, -2}}, {{-1, 1, 1}, {5, 2, 2}, {3, 2, 2}}};
    for (auto& [mirror, flat, path] : cases)
    {
        data->mirror = mirror;
        EXPECT_LT(glm::distance(CurveMotionUlitity::GetMotionPos(*data, 0.5f), flat), 1e-4f);
        EXPECT_LT(glm::distance(CurveMotionUlitity::GetMotionPos3DCurve(*data, 0.5f), path), 1e-4f);
    }
}

TEST_F(CurveMotionTest, SharesTheLibrarysCurvesUntilOneIsSet)
{
    SportLibrary::sl = New<SportLibrary>();
    // The curve is changed before anybody takes it, so both takers start with its two keys.
    const Ref<MotionCurves::Curves> library = SportLibrary::sl->AddCurve(false)->sportCurve;
    library->curveUp = Curve::Linear(0, 0, 1, 4);
    MotionCurves first, second;
    ASSERT_TRUE(first.Take(1) && second.Take(1));
    EXPECT_EQ(first.operator->(), library.get());

    // `Own` gives the first its own copy before the change. If it handed out the shared curves,
    // the second motion and the library would lose their keys too.
    first.Own().curveUp = {};
    EXPECT_EQ(first->curveUp.length(), 0);
    EXPECT_EQ(second->curveUp.length(), 2);
    EXPECT_EQ(second.operator->(), library.get());
}

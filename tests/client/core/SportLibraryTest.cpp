/*
 * Checks the library of motion curves: finding them by number, adding, copying and deleting. The
 * library is loaded from a bundle written as JSON, and the steps build on each other, so the
 * numbers and the count at the end follow from all the calls before.
 */
#include "client/core/SportLibrary.h"

#include "tests/support/Bundles.h"
#include "tests/support/Fixture.h"

namespace
{
class SportLibraryTest : public FrameTest
{
};

TEST_F(SportLibraryTest, GivesItsCurvesByNumber)
{
    // Two entries share the number 3, and the first one answers for it.
    Ref<Bundle> bundle = OpenBundle({{"SportLibrary.asset", R"({"type": "SportLibrary", "fields": {"list": [
        {"curveId": 3, "sportCurve": {"curveFoward": {"keys": [{"time": 0}, {"time": 1, "value": 5}]}}},
        {"curveId": 3, "desc": "hidden by the first"},
        {"curveId": 8, "desc": "kept", "isBuilding": true}]}})"}});
    Ref<SportLibrary> library = bundle->Load<SportLibrary>("SportLibrary");
    ASSERT_TRUE(library);
    EXPECT_EQ(library->GetCurve(3)->sportCurve->curveFoward.Evaluate(1), 5);
    EXPECT_EQ(library->GetCurve(4), nullptr);

    Curve path = Curve::Linear(0, 0, 1, 2);
    // The new number is one above 8, the highest so far. The copy gets the next one, 10. Number
    // 100 is not there, so nothing is copied and the list has 3 + 1 + 1 entries.
    EXPECT_EQ(library->AddCurve(path, path, path)->curveId, 9);
    library->CopyData(9, false);
    library->CopyData(100, false);
    EXPECT_EQ(library->GetCurve(10)->sportCurve->curve3DPosZ.Evaluate(0.5f), 1);
    EXPECT_EQ(library->list.size(), 5u);

    // A curve that is still being built is returned but stays in the library. A finished one is
    // returned and gone, and deleting it again gives null.
    EXPECT_EQ(library->DelCurve(8), library->GetCurve(8)); // still being authored
    EXPECT_EQ(library->DelCurve(9)->curveId, 9);
    EXPECT_EQ(library->GetCurve(9), nullptr);
    EXPECT_EQ(library->DelCurve(9), nullptr);
}
} // namespace

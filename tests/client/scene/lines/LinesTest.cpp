/*
 * Drives line and sector components and inspects the points or mesh they produce. The line
 * components bring their own LineRenderer, which the tests fetch from the same object, while the
 * sector is given a MeshFilter first. Lines change when a script asks for an update, whereas the
 * sector is compared after a frame step.
 */
#include "client/scene/lines/LineRenersCtrl.h"
#include "client/scene/lines/SectorProgressBar.h"
#include "client/scene/lines/UVChainLightning.h"
#include "client/scene/lines/UVLineLink.h"
#include "tests/support/Fixture.h"

namespace
{
class LinesTest : public FrameTest
{
};
} // namespace

TEST_F(LinesTest, LightningStraysBetweenItsEnds)
{
    auto* lightning = SceneObject::Make("sky")->AddComponent<UVChainLightning>();
    const auto* line = lightning->GetComponent<LineRenderer>();
    LuaState::Set("sky", Ref<UVChainLightning>(lightning));
    Lua("sky.yOffset = 1 sky:UpdateLinePos(0, 0, 0, 10, 0, 0)");
    ASSERT_EQ(line->positionCount(), 5);
    // The points run from the second position given back to the first, both raised by yOffset; the
    // middle one may stray from x 5 by up to 1.
    EXPECT_EQ(line->GetPosition(0), Vector3(10, 1, 0));
    EXPECT_EQ(line->GetPosition(4), Vector3(0, 1, 0));
    EXPECT_LE(std::abs(line->GetPosition(2).x - 5), 1);
    Lua("sky.detail = 5 sky:UpdateLinePos(0, 0, 0, 10, 0, 0)");
    // A detail this coarse leaves just the two ends.
    EXPECT_EQ(line->positionCount(), 2);
    // Zero, not-a-number and huge settings must still finish with a bounded number of points; 4097
    // points make 4096 segments.
    for (const char* absurd :
         {"sky.detail = 0", "sky.detail = 0/0", "sky.displacement = 1e38", "sky.displacement = 0/0"})
    {
        Lua(std::string(absurd) + " sky:UpdateLinePos(0, 0, 0, 10, 0, 0)");
        EXPECT_LE(line->positionCount(), 4097) << absurd;
    }
    Lua("sky:Clean()");
    EXPECT_EQ(line->positionCount(), 0);
}

TEST_F(LinesTest, ALineGoesThroughWhatWasAdded)
{
    SceneObject* object = SceneObject::Make("rope");
    LuaState::Set("rope", Ref<UVLineLink>(object->AddComponent<UVLineLink>()));
    const auto* line = object->GetComponent<LineRenderer>();
    Lua("rope:AddPos(1, 2, 3) rope:AddPos(4, 5, 6)");
    // Added points are held back until UpdateLinePos hands them to the renderer.
    EXPECT_EQ(line->positionCount(), 0);
    Lua("rope:UpdateLinePos()");
    EXPECT_EQ(line->positions(), (std::vector<Vector3>{{1, 2, 3}, {4, 5, 6}}));
    auto* all = object->AddComponent<LineRenersCtrl>();
    all->SetPosition(1, 7, 8, 9);
    // Index 5 is past the two points, so the call has to leave the line usable and point 1 as it
    // was set.
    all->SetPosition(5, 0, 0, 0);
    EXPECT_EQ(line->GetPosition(1), Vector3(7, 8, 9));
}

TEST_F(LinesTest, ASectorIsMadeAnewOnlyWhenItLooksDifferent)
{
    auto* sector = SceneObject::Make("range")->AddComponent<MeshFilter>()->AddComponent<SectorProgressBar>();
    const auto mesh = [&]
    {
        Step();
        return Ref<Mesh>(sector->GetComponent<MeshFilter>()->sharedMesh());
    };
    const Ref<Mesh> first = mesh();
    EXPECT_EQ(first->vertices().size(), 12u);
    sector->startAngleDegree += 0.5f;
    // The same mesh object means no rebuild: half a degree of start angle does not count as a
    // change, nor does a radius that is not a number.
    EXPECT_EQ(mesh(), first);
    sector->radius = NAN;
    EXPECT_EQ(mesh(), first);
    sector->radius = 5;
    sector->angleDegree += 0.01f;
    const Ref<Mesh> second = mesh();
    EXPECT_NE(second, first);
    sector->segments = 0;
    // With no segments asked for, one triangle's three indices still come out.
    EXPECT_EQ(mesh()->triangles().size(), 3u);
}

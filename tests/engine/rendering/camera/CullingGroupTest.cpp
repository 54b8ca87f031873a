/*
 * Lets one camera watch three spheres and checks which events a culling group raises as they move,
 * and what its queries answer. SetUp wires the group to the camera and collects events in a list
 * that tests clear between steps.
 */
#include "engine/rendering/camera/CullingGroup.h"

#include "tests/engine/rendering/RenderFixture.h"

class CullingGroupTest : public RenderTest
{
protected:
    void SetUp() override
    {
        RenderTest::SetUp();
        camera = AddCamera("camera", 0, Vector3(0));
        spheres = New<CullingGroup::Spheres>();
        spheres->items = {{{0, 0, 15}, 1}, {{0, 0, -15}, 1}, {{0, 0, 500}, 1}};
        group = New<CullingGroup>();
        group->SetBoundingSpheres(spheres);
        group->SetBoundingSphereCount(3);
        // Five limits make the bands 0 to 5: distance 15 lies between 10 and 20, so band 1; 500
        // lies past 70, so band 5.
        group->SetBoundingDistances({10, 20, 30, 40, 70});
        group->SetDistanceReferencePoint(camera->transform());
        group->camera = camera;
        group->onStateChanged = [this](CullingEvent event) { events.push_back(event); };
    }

    Camera* camera;
    Ref<CullingGroup::Spheres> spheres;
    Ref<CullingGroup> group;
    std::vector<CullingEvent> events;
};

TEST_F(CullingGroupTest, RaisesOneEventForEachChangedSphereWithOldAndNew)
{
    Step();
    ASSERT_EQ(events.size(), 3u); // each starts invisible and beyond the last band
    EXPECT_TRUE(events[0].hasBecomeVisible());
    EXPECT_EQ(events[0].currentDistance, 1);
    EXPECT_EQ(events[0].previousDistance, 5);
    // The sphere behind the camera reports its new band although it stays unseen.
    EXPECT_FALSE(events[1].isVisible);
    EXPECT_EQ(events[1].currentDistance, 1);
    EXPECT_EQ(events[2].index, 2);
    EXPECT_EQ(events[2].currentDistance, 5);

    events.clear();
    // 35 lies between 30 and 40, so the sphere goes from band 1 straight to 3 in a single event.
    spheres->items[0].position.z = 35; // past a whole band at once; the list is the caller's own
    spheres->items[1].position.z = -10;
    Step();
    ASSERT_EQ(events.size(), 1u) << "10 still lies in band 1";
    EXPECT_EQ(events[0].previousDistance, 1);
    EXPECT_EQ(events[0].currentDistance, 3);
    EXPECT_FALSE(events[0].hasBecomeVisible());

    std::vector<int> found(8);
    EXPECT_EQ(group->QueryIndices(true, found, 0), 2);
    // The last argument is the index to begin at: from 1 on, sphere 2 is the one visible sphere
    // left.
    EXPECT_EQ(group->QueryIndices(true, found, 1), 1);
    EXPECT_EQ(found[0], 2);
    spheres->items[0].position.z = -35;
    EXPECT_TRUE(group->IsVisible(0)) << "queries answer from the last look";
}

TEST_F(CullingGroupTest, AResetSphereStartsAnewAndADisabledGroupIsSilent)
{
    Step();
    events.clear();
    group->ResetIndex(0);
    EXPECT_FALSE(group->IsVisible(0));
    EXPECT_EQ(group->GetDistance(0), 5);
    group->enabled = false;
    Step();
    EXPECT_TRUE(events.empty());
    group->enabled = true;
    group->camera = nullptr;
    Step();
    EXPECT_TRUE(events.empty());
    group->camera = camera;
    Step();
    // Sphere 0 alone has something new to tell; the others kept their state while the group was
    // idle.
    ASSERT_EQ(events.size(), 1u);
    EXPECT_TRUE(events[0].hasBecomeVisible());
}

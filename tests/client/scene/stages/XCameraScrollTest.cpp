/*
 * Checks how an XCameraScroll moves the root of a camera over the ground by drags, by gliding
 * after a drag and by scrolling to a place. The handlers are called directly with pointer events,
 * and frames run in between where movement takes time. The root stands at height 7, which no
 * movement may change, and each test compares its x and z with the bounds. A counter of the move
 * events shows whether the camera has moved or come to rest.
 */
#include "client/scene/stages/XCameraScroll.h"

#include "engine/ui/PointerEvent.h"
#include "tests/support/Fixture.h"

using namespace XGUI;

namespace
{
class XCameraScrollTest : public FrameTest
{
protected:
    void SetUp() override
    {
        FrameTest::SetUp();
        root = SceneObject::Make("root")->transform();
        root->setLocalPosition({0, 7, 0});
        scroll = SceneObject::Make("map")->AddComponent<XCameraScroll>();
        scroll->setCameraRoot(root);
        // The order is greatest x, least x, greatest z, least z.
        scroll->dragBound = {100, -100, 50, -50};
        scroll->onCameraMove()->AddListener([this] { ++moves; });
    }
    // Passes on only the distance moved. Ten pixels move the root by one unit.
    void Drag(Vector2 pixels)
    {
        PointerEvent event;
        event.delta = pixels;
        scroll->OnDrag(event);
    }

    Transform* root = nullptr;
    XCameraScroll* scroll = nullptr;
    int moves = 0;
    PointerEvent event;
};
} // namespace

TEST_F(XCameraScrollTest, ADragStaysWithinTheBounds)
{
    scroll->setCamera(SceneObject::Make("camera", root)->AddComponent<Camera>());
    // Setting the camera counts as a move already.
    EXPECT_EQ(moves, 1);
    // The camera looks along positive z from the root: a box ahead is in view, one behind is not.
    EXPECT_TRUE(Overlaps(scroll->cameraPlane(), Vector3(0, 7, 10), 1));
    EXPECT_FALSE(Overlaps(scroll->cameraPlane(), Vector3(0, 7, -10), 1));
    scroll->OnBeginDrag(event);
    Drag({100, -50});
    EXPECT_EQ(root->localPosition(), Vector3(10, 7, -5));
    // Would move the root by 500 units, but it stops at the bound of 100.
    Drag({5000, 0});
    EXPECT_EQ(root->localPosition(), Vector3(100, 7, -5));
    EXPECT_TRUE(scroll->dragging());
    EXPECT_EQ(moves, 3);

    scroll->enableDrag = false;
    Drag({-100, 0});
    Steps(5);
    EXPECT_EQ(root->localPosition(), Vector3(100, 7, -5));
    scroll->OnEndDrag(event);
    scroll->enableDrag = true;
    scroll->dragBound = {20, -20, 50, -50}; // outside now: back at once
    Step();
    EXPECT_EQ(root->localPosition(), Vector3(20, 7, -5));
}

TEST_F(XCameraScrollTest, GlidesOnAndComesToRest)
{
    for (bool inertia : {true, false})
    {
        root->setLocalPosition({-90, 7, 0});
        scroll->inertia = inertia;
        scroll->OnBeginDrag(event);
        // Twenty drags of 10 pixels make 20 units, from -90 to -70.
        for (int i = 0; i < 20; ++i)
        {
            Drag({10, 0});
            Step();
        }
        scroll->OnEndDrag(event);
        const float start = root->localPosition().x;
        EXPECT_NEAR(start, -70, 1e-3f);
        Steps(25);
        const float middle = root->localPosition().x;
        Steps(100);
        const float end = root->localPosition().x;
        Steps(10);
        EXPECT_EQ(root->localPosition().x, end);
        // The glide has to go more than 5 units beyond the release and continue after the first 25
        // frames, and only with inertia on.
        EXPECT_EQ(middle > start + 5 && end > middle, inertia);
    }
}

TEST_F(XCameraScrollTest, ScrollsToAPlaceAtAnyFrameRate)
{
    // Each wish is tried at 60 and at 20 frames a second. A place beyond the bounds, such as x =
    // 500, ends at the bound of 100.
    for (double frame : {1 / 60.0, 1 / 20.0})
        for (const auto& [wanted, found] :
             {std::pair(Vector2(5, 0), Vector2(5, 0)), std::pair(Vector2(500, -30), Vector2(100, -30))})
        {
            root->setLocalPosition({0, 7, 0});
            scroll->ScrollToPosition(wanted, 0.3f);
            // Three seconds at either rate: 180 short frames or 60 long ones.
            Steps(static_cast<int>(3 / frame), frame);
            EXPECT_NEAR(root->localPosition().x, found.x, 0.1f);
            EXPECT_NEAR(root->localPosition().z, found.y, 0.1f);
            // At rest a further frame must raise no move event either.
            const int before = moves;
            Step(frame);
            EXPECT_EQ(moves, before) << "it rests";
        }
    Step(0); // says nothing about the speed
    EXPECT_TRUE(IsFinite(root->localPosition()));
}

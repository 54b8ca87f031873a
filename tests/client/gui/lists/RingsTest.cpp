/*
 * Drives a swiped ring, a slotted wheel and a knob on an arc through simulated drags, taps and
 * touches, then checks angles, positions and notifications. The ring and wheel get their drag
 * calls directly with one shared pointer event, while the knob gets posted touches that must find
 * it through the canvas. Handlers write into fields or locals, and steps between input and check
 * let the turns play out. The timing figures rest on a step of 0.02 seconds.
 */
#include "client/core/TimerManager.h"
#include "client/gui/lists/XSlideRotate.h"
#include "client/gui/lists/XSlipTurn.h"
#include "client/gui/lists/XSlipTurnCell.h"
#include "client/gui/touch/CircleDraw.h"
#include "engine/device/Input.h"
#include "engine/ui/Button.h"
#include "engine/ui/GraphicRaycaster.h"
#include "tests/engine/ui/UIFixture.h"

namespace
{
class RingsTest : public UITest
{
protected:
    // Position and delta survive from one call to the next, so a test sets what it needs before
    // handing the event on.
    PointerEvent event;
};
} // namespace

TEST_F(RingsTest, ASwipeTurnsTheRingByAQuarter)
{
    auto& ring = Add<XSlideRotate>("ring");
    std::vector<int> turns;
    int ended = 0;
    ring.onBeginTurnHandler.Add([&](int direction) { turns.push_back(direction); });
    ring.onEndDragHandler.Add([&] { ++ended; });
    auto& cell = Add<RectTransform>("cell");
    for (int i = 0; i < 3; ++i)
    {
        // The same transform is added three times, so whatever the ring does to its cells shows in
        // this one position.
        ring.AddCell(&cell);
        ring.AddAngles(0);
    }
    auto swipe = [&](float pixels)
    {
        // The start is reset for each swipe, so the distance is exactly the argument.
        event.position.x = 300;
        ring.OnBeginDrag(event);
        event.position.x += pixels;
        ring.OnEndDrag(event);
        Steps(52);
    };
    swipe(6);
    EXPECT_EQ(cell.anchoredPosition(), Vector2(0)) << "one cell is missing";
    // The first swipe was told and turned the ring, but with count unset the cell stayed put; from
    // here on cells move too.
    ring.count = 3;
    swipe(100);
    // Two swipes in direction 1 give -90 each.
    EXPECT_EQ(ring.rotateAngles, -180);
    EXPECT_TRUE(NearlyEqual(cell.anchoredPosition(), {-100, 0}));
    swipe(5);
    swipe(4);
    swipe(-50);
    // Of the last three swipes one is too short to count; the other two go in direction 2 and
    // bring -180 back to 0.
    EXPECT_EQ(turns, (std::vector<int>{1, 1, 2, 2}));
    EXPECT_EQ(ring.rotateAngles, 0);
    EXPECT_EQ(ended, 4);
}

namespace
{
/// A wheel in the middle of a long list.
class WheelTest : public RingsTest
{
protected:
    void SetUp() override
    {
        RingsTest::SetUp();
        wheel = &Add<XSlipTurn>("wheel");
        wheel->_turn = &Add<RectTransform>("turn");
        wheel->UpValue = 10;
        wheel->maxValue = 30;
        wheel->cell4 = Add<Button>("cell4").transform();
        Step();
        // Added after the first step, so middle holds only what is told later; 0 means nothing has
        // been told yet.
        wheel->onMiddleIndex.Add([this](int cell) { middle = cell; });
    }
    void SetAngle(float degrees)
    {
        wheel->_turn->setLocalEulerAngles({0, 0, degrees});
        Step();
    }
    float angle() const { return wheel->_turn->eulerAngles().z; }

    XSlipTurn* wheel = nullptr;
    int middle = 0;
};
} // namespace

TEST_F(WheelTest, ItSettlesInTheNearestSlot)
{
    struct Case
    {
        float angle;
        int slot;
        float settled, seconds;
        int middle;
    };
    // Slots are 45 degrees apart and a half goes up: 22.5 is slot 1, 22.4 slot 0, and 350 wraps
    // round to 0. Settling takes 0.03 seconds a degree, so 40 needs 5 * 0.03 = 0.15. The middle
    // cell is 3 in slot 0, 4 in slot 1 and 2 in slot 7.
    for (const Case& each :
         {Case{10, 0, 0, 0.3f, 3}, Case{40, 1, 45, 0.15f, 4}, Case{22.5f, 1, 45, 0.675f, 4},
          Case{22.4f, 0, 0, 0.672f, 3}, Case{350, 0, 0, 0.3f, 3}, Case{316, 7, 315, 0.03f, 2}})
    {
        SetAngle(each.angle);
        EXPECT_EQ(wheel->GetIndex(), each.slot) << each.angle;
        middle = 0;
        wheel->onEndTurn = [](int, int) {};
        wheel->OnEndDrag(event);
        // Stops just short of the end: 0.675 seconds give 33 - 1 = 32 steps, or 0.64 seconds. Four
        // more pass it.
        Steps(static_cast<int>(each.seconds / 0.02f) - 1);
        EXPECT_EQ(middle, 0) << each.angle;
        Steps(4);
        EXPECT_EQ(middle, each.middle) << each.angle;
        // DeltaAngle measures across the wrap at 360, so 359.99 is close to 0.
        EXPECT_NEAR(std::abs(DeltaAngle(angle(), each.settled)), 0, 0.01f) << each.angle;
    }
}

TEST_F(WheelTest, TapsBringACellToTheMiddle)
{
    struct Case
    {
        int cell, upValue, maxValue;
        float turn;
    };
    // Cells 1 to 5 ask for (cell - 3) * 45 degrees. Backwards, UpValue - 1 slots are left, so cell
    // 1 at 2 turns only -45. Forwards, maxValue - UpValue - 4 are left, so 15 allows one slot and
    // 14 none. Cells 6 and 8 turn a single slot.
    for (const Case& each :
         {Case{1, 10, 30, -90}, Case{1, 2, 30, -45}, Case{1, 1, 30, 0}, Case{2, 10, 30, -45},
          Case{2, 1, 30, 0}, Case{3, 10, 30, 0}, Case{4, 10, 30, 45}, Case{4, 10, 14, 0}, Case{5, 10, 30, 90},
          Case{5, 10, 15, 45}, Case{6, 10, 30, 45}, Case{8, 10, 30, -45}})
    {
        SetAngle(0);
        wheel->UpValue = each.upValue;
        wheel->maxValue = each.maxValue;
        wheel->btnTween(each.cell);
        Steps(27);
        // The tapped cell is told even when the limits stop the wheel from turning.
        EXPECT_EQ(middle, each.cell);
        EXPECT_NEAR(DeltaAngle(0, angle()), each.turn, 0.01f) << each.cell << " at " << each.upValue;
    }

    // Two quick taps still end in a slot.
    SetAngle(0);
    wheel->UpValue = 10;
    wheel->maxValue = 30;
    wheel->cell4->GetComponent<Button>()->onClick->Invoke();
    Steps(3);
    // The second tap comes 0.06 seconds into the first turn, and both count in full: 45 + 45 = 90.
    wheel->btnTween(4);
    Steps(27);
    EXPECT_NEAR(angle(), 90, 0.01f);
}

TEST_F(WheelTest, ADragTurnsItUntilItLeavesItsBand)
{
    std::vector<std::pair<int, int>> told;
    wheel->onEndTurn.Add([&](int slot, int direction) { told.emplace_back(slot, direction); });
    event.position = {740, 360};
    wheel->OnBeginDrag(event);
    // From 100 right of the screen's middle, 10 up is a swing of about 5.7 degrees; the wheel
    // turns roughly twice that.
    event.delta = {0, 10};
    event.position += event.delta;
    wheel->OnDrag(event);
    EXPECT_EQ(told, (std::vector<std::pair<int, int>>{{0, 1}}));
    const float turned = DeltaAngle(0, angle());
    EXPECT_NEAR(std::abs(turned), 2 * 5.5f, 0.5f);
    // With UpValue 10 this leaves no slot ahead, so the next drag call sends the wheel back to
    // slot 0 without any release.
    wheel->maxValue = 14; // no more data
    wheel->OnDrag(event);
    Steps(40);
    EXPECT_NEAR(DeltaAngle(0, angle()), 0, 0.01f);
    EXPECT_EQ(middle, 3);

    auto& cell = *SceneObject::Make("cell")->AddComponent<XSlipTurnCell>();
    cell._Turn = wheel->_turn;
    cell._CenterPos = {10, 20, 5};
    cell.radius = 100;
    cell.initAngles = 45;
    // The turn of 45 and the cell's own 45 put it straight above the centre, at 20 + 100 = 120.
    // The centre's depth of 5 is not taken over.
    SetAngle(45);
    EXPECT_NEAR(cell.transform()->localPosition().x, 10, 0.1f);
    EXPECT_NEAR(cell.transform()->localPosition().y, 120, 0.1f);
    EXPECT_EQ(cell.transform()->localPosition().z, 0);
}

namespace
{
class CircleDrawTest : public UITest
{
protected:
    void SetUp() override
    {
        UITest::SetUp();
        // Posted touches reach the knob through this raycaster.
        canvas->AddComponent<GraphicRaycaster>();
        circle = &Add<CircleDraw>("circle");
        circle->distance = 200;
        circle->baseRect = circle->rectTransform();
        auto& knob = Add<Graphic>("knob", {40, 40}, {0, 0}, circle->transform());
        circle->target = knob.sceneObject();
        // Handlers go in before the first step, because that step already raises one onDragUp,
        // which the test counts.
        circle->onValueChanged.Add([this](float value) { values.push_back(value); });
        circle->onDragDown.Add([this] { ++downs; });
        circle->onDragUp.Add([this] { ++ups; });
        circle->onEnd.Add([this] { ++ends; });
        Step();
    }
    void Touch(TouchPhase phase, Vector2 place)
    {
        // Places are given from the middle of the screen; the step lets the touch be handled
        // before the caller checks.
        Input::PostTouch(0, phase, Vector2(640, 360) + place);
        Step();
    }
    Vector3 knob() const { return circle->target->transform()->localPosition(); }

    CircleDraw* circle = nullptr;
    std::vector<float> values;
    int downs = 0, ups = 0, ends = 0;
};
} // namespace

TEST_F(CircleDrawTest, TheKnobFollowsTheFingerAlongTheArc)
{
    EXPECT_EQ(knob(), Vector3(-200, 0, 0));
    EXPECT_EQ(ups, 1);
    Touch(TouchPhase::Began, {0, 0});
    Touch(TouchPhase::Ended, {0, 0});
    EXPECT_EQ(downs, 0) << "beside the knob";

    Touch(TouchPhase::Began, {-200, 0});
    EXPECT_EQ(downs, 1);
    // The finger is above the middle, yet the knob keeps to the lower arc: halfway across it is at
    // (0, -200), with value 0.5.
    Touch(TouchPhase::Moved, {0, 50});
    EXPECT_TRUE(NearlyEqual(knob(), Vector3(0, -200, 0)));
    Touch(TouchPhase::Moved, {1, 50});
    EXPECT_EQ(values, (std::vector<float>{0.5f})) << "small steps are not told";
    Touch(TouchPhase::Ended, {1, 50});
    Steps(2);
    EXPECT_EQ(knob(), Vector3(-200, 0, 0)) << "let go on the way";

    Touch(TouchPhase::Began, {-200, 0});
    // Far beyond the arc the knob stops at its right end, which raises onEnd; a release there no
    // longer sends it back.
    Touch(TouchPhase::Moved, {500, 0});
    EXPECT_EQ(knob(), Vector3(200, 0, 0));
    EXPECT_EQ(ends, 1);
    EXPECT_EQ(values.back(), 1);
    Touch(TouchPhase::Ended, {500, 0});
    Steps(2);
    EXPECT_EQ(knob(), Vector3(200, 0, 0));
    circle->Reset();
    EXPECT_EQ(knob(), Vector3(-200, 0, 0));

    circle->PlayAutoMove(1000, 90);
    // 1000 units a second are 20 a step, so five steps lead from -200 to -100. Ten more would
    // reach 100, but the move stops at 90 degrees, where x is 0.
    Steps(5);
    EXPECT_FLOAT_EQ(knob().x, -100);
    Steps(10);
    EXPECT_NEAR(knob().x, 0, 3);
    EXPECT_EQ(ends, 2);

    circle->Reset();
    circle->PlayAutoMove(3000, 90); // 60 units a frame
    // The steps would go -140, -80, -20, 40 and jump over 0, so the end must be noticed when it is
    // passed.
    Steps(10);
    EXPECT_NEAR(knob().x, 0, 3);
    EXPECT_EQ(ends, 3) << "no frame ended at that angle";
}

TEST_F(CircleDrawTest, TheGlowFadesAgainAfterAReset)
{
    circle->circleImage = &Add<Image>("image");
    circle->m_AdditiveMaterial = New<Material>();
    circle->InitCircleMat();
    // The second round shows that the fade can start again after Reset.
    for (int round = 0; round < 2; ++round)
    {
        circle->DragCircleUV(0.5f);
        EXPECT_GT(circle->circleValue, 0);
        EXPECT_EQ(circle->circleImage->material()->GetFloat("_Range"), 0.5f);
        Steps(60);
        EXPECT_EQ(circle->circleValue, 0);
        EXPECT_EQ(circle->m_AdditiveMaterial->GetFloat("_ShowRange"), 0);
        circle->Reset();
    }
}

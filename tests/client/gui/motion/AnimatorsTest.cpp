/*
 * Runs small animations frame by frame and compares angle, alpha, place, sprite or colour with
 * values worked out by hand. Each test puts the component on a new object, sets its fields and
 * lets frames of a chosen length pass. The lengths matter, because many checks sit inside or just
 * beyond one phase of the motion.
 */
#include "client/gui/images/XImageColorFollowFillAmount.h"
#include "client/gui/images/XImageFrameAnimator.h"
#include "client/gui/motion/XAlphaBreath.h"
#include "client/gui/motion/XFlickerTween.h"
#include "client/gui/motion/XRotationMove.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Image.h"
#include "tests/support/Bundles.h"
#include "tests/support/Fixture.h"

using namespace XGUI;

namespace
{
class AnimatorsTest : public FrameTest
{
};
} // namespace

TEST_F(AnimatorsTest, AnIconSwingsAndRests)
{
    auto& flicker = *SceneObject::Make("icon")->AddComponent<XFlickerTween>();
    // An Euler angle may come back as 335 instead of -25; the signed difference to 0 makes both
    // sides comparable.
    auto angle = [&] { return DeltaAngle(0, flicker.transform()->eulerAngles().z); };
    float low = 0, high = 0;
    for (int i = 0; i < 100; ++i)
    {
        Step(0.01);
        low = std::min(low, angle());
        high = std::max(high, angle());
    }
    EXPECT_NEAR(low, -25, 0.1);
    EXPECT_NEAR(high, 25, 5.1);
    // Leads past the end of the one-second swing, so that the 90 checks fall into the second of
    // rest and the 15 steps after them reach the next swing.
    Steps(5, 0.01);
    for (int i = 0; i < 90; ++i)
    {
        Step(0.01);
        ASSERT_NEAR(angle(), 0, 1e-4) << "rests";
    }
    Steps(15, 0.01);
    EXPECT_NE(angle(), 0);

    flicker.autoPlay = false;
    flicker.transform()->setEulerAngles({0, 0, 50});
    flicker.Reset(false);
    Steps(30, 0.01);
    EXPECT_NEAR(angle(), 0, 1e-4);
    flicker.animCurve = Curve::Linear(0, 0, 1, 1);
    flicker.Reset(true);
    // The way back to rest comes first and the curve begins after it. Then 0.5 seconds give 0.5 *
    // 25 = 12.5, and 0.6 more wrap round to 0.1 * 25 = 2.5.
    Steps(20, 0.01);
    Steps(50, 0.01);
    EXPECT_NEAR(angle(), 12.5, 0.5) << "half way along the curve";
    Steps(60, 0.01);
    EXPECT_NEAR(angle(), 2.5, 0.6) << "and again from the start";
    flicker.setEnabled(false);
    Steps(10);
    EXPECT_NEAR(angle(), 0, 1e-4) << "back where it began, or the next swing would be shorter";
}

TEST_F(AnimatorsTest, AlphaBreathesWithPauses)
{
    // One way takes a second, 0.6 in four quarters of 0.15, with a pause of 0.5 at either end. The
    // component brings its CanvasGroup along.
    SceneObject* object = ObjectFromJson(R"({"components": [{"type": "XAlphaBreath",
        "fields": {"alphaTween": [0.3, 0.9], "speed": 1, "delay": 0.5}}]})");
    const CanvasGroup& group = *object->GetComponent<CanvasGroup>();
    // At the end of each quarter of a second; 1/16 is exact.
    const float expected[] = {0.9f, 0.9f,  0.75f, 0.6f,  0.45f, 0.3f, 0.3f,
                              0.3f, 0.45f, 0.6f,  0.75f, 0.9f,  0.9f};
    for (float alpha : expected)
    {
        Steps(4, 1.0 / 16);
        EXPECT_FLOAT_EQ(group.alpha, alpha);
    }
}

TEST_F(AnimatorsTest, AnObjectCirclesAnother)
{
    SceneObject* middle = SceneObject::Make("middle");
    middle->transform()->setLocalPosition({10, 20, 30});
    SceneObject* moon = SceneObject::Make("moon");
    auto& move = *SceneObject::Make("mover")->AddComponent<XRotationMove>();
    move.obj = moon;
    move.Point = middle;
    move.Circular_R = 5;
    move.Ellipse_a = 8;
    move.Ellipse_b = 3;
    Step();
    EXPECT_EQ(moon->transform()->localPosition(), c_zero);
    // The z of the middle is left out: the moon keeps its own 0, or the distance below would not
    // be 5.
    auto place = [&] { return moon->transform()->localPosition() - Vector3(10, 20, 0); };

    move.motiontype_m = XRotationMove::motiontype::Circle;
    for (int i = 0; i < 20; ++i)
    {
        Step(0.1);
        EXPECT_NEAR(glm::length(place()), 5, 1e-4);
    }
    // Twenty steps make 2 seconds, so the cosine gets about 5.73 and x is about 4.25.
    EXPECT_NEAR(place().x, 5 * std::cos(2 * 0.05 * 57.29578), 1e-3);

    // Over the top to the other side and back, never below.
    move.motiontype_m = XRotationMove::motiontype::HalfEllipse;
    move.angle = 0;
    float left = 0, low = 0;
    int turns = 0;
    // A turn is counted when x changes against the current direction, so three turns cover the way
    // over, back and over again.
    for (float before = 8, way = -1; turns < 3;)
    {
        Step();
        left = std::min(left, place().x);
        low = std::min(low, place().y);
        if ((place().x - before) * way < 0)
        {
            ++turns;
            way = -way;
        }
        before = place().x;
    }
    EXPECT_NEAR(left, -8, 0.1);
    EXPECT_GT(low, -0.3);

    // Destroying the mover has to take the moved object along, by the next frame at the latest.
    Ref<SceneObject> gone(moon);
    DestroyNow(move.sceneObject());
    Step();
    EXPECT_FALSE(gone);
}

TEST_F(AnimatorsTest, AFlipBookStopsOnItsLastPageOrBeginsAgain)
{
    auto& image = *SceneObject::Make("book")->AddComponent<Image>();
    auto& book = *image.AddComponent<XImageFrameAnimator>();
    book.Rewind();
    Steps(20);
    book.Stop(); // there is nothing to show
    for (const char* name : {"0", "1", "2", "3"})
        book.SpriteFrames.emplace_back(New<Sprite>())->setName(name);
    auto pages = [&](int count)
    {
        std::string shown;
        for (int i = 0; i < count; ++i)
        {
            Steps(2, 0.11); // a fifth of a second has passed
            shown += image.sprite()->name();
        }
        return shown;
    };
    book.Rewind();
    EXPECT_EQ(image.sprite()->name(), "0");
    EXPECT_EQ(pages(5), "12333");
    EXPECT_FALSE(book.IsPlaying);
    book.PlayReverse();
    EXPECT_EQ(pages(2), "21");
    book.Loop = true;
    EXPECT_EQ(pages(3), "032");
    book.Pause();
    EXPECT_EQ(pages(2), "22");
    // Play goes forwards again, although the run that was paused went backwards.
    book.Play();
    EXPECT_EQ(pages(3), "301");
}

TEST_F(AnimatorsTest, ABarsColourFollowsItsFill)
{
    auto& image = *SceneObject::Make("bar")->AddComponent<Image>();
    auto& follow = *image.AddComponent<XImageColorFollowFillAmount>();
    follow.color0 = {1, 0, 0, 1};
    follow.color1 = {0, 1, 0, 0};
    image.setFillAmount(0.5f);
    Step();
    // At half fill a quarter of the way between the colours is covered: red falls from 1 to 0.75,
    // green rises from 0 to 0.25.
    EXPECT_EQ(image.color(), (Color{0.75f, 0.25f, 0, 0.75f}));
}

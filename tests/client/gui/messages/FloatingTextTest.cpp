/*
 * Checks the arithmetic of floating texts and trailing bars by calling their step methods directly
 * with chosen times, so no frame has to pass. A text is begun once, then moved, faded and asked
 * for its origin, and the style handed to each call may change in between. A bar is given its
 * share first and lets the trail catch up in later calls.
 */
#include "client/gui/messages/FloatingText.h"

#include "client/gui/controls/TrailingBar.h"
#include "tests/engine/ui/UIFixture.h"

using namespace XGUI;

class FloatingTextTest : public UITest
{
protected:
    /// Where a text has come after a second of ten frames, at a speed of 4 units a second.
    static Vector2 WayOf(FloatDirection direction, FloatStyle style, float furtherAside = 0)
    {
        style.speedCurve = Curve::Linear(0, 1, 10, 1);
        style.floatSpeed = 16; // a quarter of it counts
        FloatingText text;
        text.Begin(style, nullptr, direction, 0);
        // The steps add up to one second, so the full way is 4 units.
        for (int frame = 1; frame <= 10; ++frame)
            text.Move(text.StepOf(style, 0.1f, frame * 0.1), furtherAside);
        return text.way;
    }
};

TEST_F(FloatingTextTest, TextsFloatInEightDirections)
{
    FloatStyle style;
    style.quickness = 0.5f; // up and down alone
    const struct
    {
        FloatDirection direction;
        Vector2 way;
    } cases[] = {{FloatDirection::Up, {0, 2}},         {FloatDirection::Down, {0, -2}},
                 {FloatDirection::Left, {-4, 0}},      {FloatDirection::Right, {4, 0}},
                 {FloatDirection::LeftUp, {-4, 2}},    {FloatDirection::RightUp, {4, 2}},
                 {FloatDirection::LeftDown, {-4, -2}}, {FloatDirection::RightDown, {4, -2}},
                 {FloatDirection(9), {0, 0}}};
    // Up and down are halved by the quickness, so 4 becomes 2, while the sideways part keeps its
    // 4. A value outside the eight directions leaves the text in place.
    for (const auto& one : cases)
        EXPECT_LT(glm::distance(WayOf(one.direction, style), one.way), 1e-4f) << int(one.direction);
    EXPECT_NEAR(WayOf(FloatDirection::Left, style, 1).x, -14, 1e-4f); // a unit more in each frame
    // The quickness is now 0.5 plus the time. Ten steps of 0.4 are weighted 0.6, 0.7 and so on up
    // to 1.5, which makes 0.4 * 10.5 = 4.2.
    style.quicknessGrowth = 1;
    EXPECT_NEAR(WayOf(FloatDirection::Up, style).y, 4.2f, 1e-4f); // from 0.6 to 1.5
}

TEST_F(FloatingTextTest, TextsFadeAfterTheirDelayAndFollowTheirAnchor)
{
    FloatStyle style;
    style.fadeDelay = 1;
    style.fadeSpeed = 50;
    style.offsetFrom = style.offsetTo = {0, 2, 0};
    Transform& head = *SceneObject::Make("head")->transform();
    head.setPosition({1, 0, 0});
    FloatingText text;
    text.Begin(style, &head, FloatDirection::Up, 10);
    EXPECT_EQ(text.offset, Vector3(0, 2, 0));
    // Begun at 10 with a delay of 1, the text has lost nothing at 11, however long the frame.
    EXPECT_TRUE(text.Fade(style, 0.5f, 11));
    EXPECT_EQ(text.alpha, 1);
    int frames = 0;
    while (text.Fade(style, 0.1f, 12))
        ++frames;
    EXPECT_NEAR(frames, 18, 1); // from 1 to 0.1, half a unit a second

    head.setPosition({5, 0, 0});
    style.followsAnchor = false;
    EXPECT_EQ(text.Origin(style).x, 1);
    style.followsAnchor = true;
    EXPECT_EQ(text.Origin(style).x, 5);
    DestroyNow(head.sceneObject());
    EXPECT_EQ(text.Origin(style).x, 5) << "it stays where it was last";
    EXPECT_EQ(style.SizeOf(0.25f), 12); // halves to even
    EXPECT_EQ(style.SizeOf(0.75f), 38);
}

TEST_F(FloatingTextTest, ABarTrails)
{
    TrailingBar bar;
    for (Ref<Image>* image : {&bar.fill, &bar.trail, &bar.marker})
    {
        *image = &Add<Image>("part", {200, 10});
        (*image)->setType(Image::Type::Filled);
    }
    bar.SetShare(0.5f, true);
    EXPECT_EQ(bar.fill->fillAmount(), 0.5f);
    EXPECT_EQ(bar.trail->fillAmount(), 1);
    EXPECT_TRUE(bar.marker->enabled());
    EXPECT_EQ(bar.marker->rectTransform()->anchoredPosition(), Vector2(100, 0));
    // The gap of 0.5 shrinks by 5 * 0.1 of itself, from 1 to 0.75. Such steps alone would only
    // come ever closer, so the exact 0.5 below needs a last jump.
    bar.Follow(5, 0.1f);
    EXPECT_EQ(bar.trail->fillAmount(), 0.75f);
    for (int frame = 0; frame < 60; ++frame)
        bar.Follow(5, 0.02f);
    EXPECT_EQ(bar.trail->fillAmount(), 0.5f) << "it arrives";
    bar.SetShare(0.25f, true);
    bar.Follow(5, 10); // a long frame does not take it further
    EXPECT_EQ(bar.trail->fillAmount(), 0.25f);
    // Without trailing, the trail goes down together with the fill.
    bar.SetShare(0, false);
    EXPECT_EQ(bar.trail->fillAmount(), 0);
    EXPECT_FALSE(bar.marker->enabled());
    bar.SetShare(NAN, false);
    EXPECT_EQ(bar.share, 0);
    TrailingBar().SetShare(0.3f, false); // any part may be missing
}

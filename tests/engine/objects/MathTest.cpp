/*
 * Checks the math helpers and curves with values that can be worked out by hand. Angles are in
 * degrees, y points up, and results are compared within a tolerance where rounding matters. Much
 * of it concerns the edges: opposite or zero directions, views straight up and down, infinite or
 * broken starting values, and time steps longer than the smoothing time. The curve test covers
 * wrapping, inserted keys and steps.
 */
#include "engine/objects/Math.h"

#include "engine/objects/Curve.h"

#include <gtest/gtest.h>

namespace
{
void ExpectNear(Vector3 value, Vector3 expected, float tolerance, const std::string& what)
{
    for (int i = 0; i < 3; ++i)
        EXPECT_NEAR(value[i], expected[i], tolerance) << what << ", component " << i;
}
} // namespace

TEST(MathTest, RotationsTurnAboutTheirOwnAxes)
{
    struct Case
    {
        Vector3 euler, from, to;
    };
    // The mixed cases fix the order z, x, y. With {90, 90, 0}, x turns forward to down and y
    // leaves it there; the other way round it would end at the right. With {-90, 0, 90}, z turns
    // right to up and x then takes it backwards.
    for (auto [euler, from, to] : {Case{{90, 0, 0}, c_forward, {0, -1, 0}},
                                   {{0, 90, 0}, c_forward, c_right},
                                   {{0, 0, 90}, c_right, c_up},
                                   {{90, 90, 0}, c_forward, {0, -1, 0}},
                                   {{0, 90, 90}, c_right, c_up},
                                   {{-90, 0, 90}, c_right, {0, 0, -1}}})
        ExpectNear(FromEuler(euler) * from, to, 1e-6f, "turned");
}

TEST(MathTest, EulerAnglesReadBack)
{
    ExpectNear(ToEuler(FromEuler(0, 22.5f, 0)), {0, 22.5f, 0}, 1e-4f, "an eighth");
    // Angles come back between 0 and 360: -10 reads as 350, 370 as 10 and -90 as 270.
    ExpectNear(ToEuler(FromEuler(-10, 370, -90)), {350, 10, 270}, 1e-3f, "wrapped");
    // Near straight up and down the angles may differ, but never the rotation.
    for (float x : {-90.0f, -89.95f, -89.5f, -45.0f, 0.0f, 30.0f, 89.0f, 89.9f, 89.99f, 90.0f})
        for (float y = 0; y < 360; y += 45)
            for (float z = 0; z < 360; z += 45)
            {
                Vector3 euler = ToEuler(FromEuler(x, y, z));
                // At the poles many angles describe one rotation, so the rotations are compared by
                // what they do to two axes, which together determine them.
                Quaternion a = FromEuler(x, y, z), b = FromEuler(euler);
                for (Vector3 axis : {c_forward, c_right})
                    EXPECT_LT(glm::distance(a * axis, b * axis), 5e-4f) << x << " " << y << " " << z;
                for (int i = 0; i < 3; ++i)
                    EXPECT_TRUE(euler[i] >= 0 && euler[i] < 360);
            }
}

TEST(MathTest, RotationsBetweenDirections)
{
    // The list holds the awkward pairs: exact opposites, which have no single axis to turn about,
    // directions straight or almost straight up, and vectors that are not of unit length.
    const Vector3 directions[] = {c_forward, -c_forward,  c_up,          -c_up,      c_right,
                                  {1, 2, 3}, {-3, 1, -2}, {0, 1, 1e-4f}, {0, -1, 1}, {1, 1e-3f, 0}};
    for (Vector3 from : directions)
        for (Vector3 to : directions)
            ExpectNear(FromToRotation(from, to) * Normalized(from), Normalized(to), 1e-3f,
                       "from one to another");
    for (Vector3 to : directions)
        ExpectNear(LookRotation(to) * c_forward, Normalized(to), 1e-3f, "look");
    ExpectNear(LookRotation({1, 0, 0}, c_up) * c_up, c_up, 1e-6f, "upright");
    // Without a direction there is nothing to look at, so the result is no rotation at all.
    EXPECT_EQ(LookRotation(c_zero), c_identity);
}

TEST(MathTest, Angles)
{
    EXPECT_FLOAT_EQ(SignedAngle(c_forward, c_right, c_up), 90);
    EXPECT_FLOAT_EQ(SignedAngle(c_right, c_forward, c_up), -90);
    EXPECT_FLOAT_EQ(SignedAngle(c_forward, -c_forward, c_up), 180);
    // A half turn counts as positive in either direction.
    EXPECT_FLOAT_EQ(SignedAngle(-c_forward, c_forward, c_up), 180);
    EXPECT_FLOAT_EQ(Angle(c_forward, c_zero), 0);
    EXPECT_NEAR(Angle(FromEuler(0, 10, 0), FromEuler(0, 350, 0)), 20, 1e-3f);
    struct Case
    {
        float from, to, delta;
    };
    // The shorter way wins, so 350 to 10 is 20 and not -340. Exactly half a turn is +180, even for
    // a target of -180, and the extra full turn in 540 drops out.
    for (auto [from, to, delta] :
         {Case{350, 10, 20}, {10, 350, -20}, {0, 180, 180}, {0, -180, 180}, {0, 540, 180}, {30, 30, 0}})
        EXPECT_FLOAT_EQ(DeltaAngle(from, to), delta) << from << " to " << to;
    // The way across zero is 20 long, and a quarter of it added to 350 gives 355.
    EXPECT_FLOAT_EQ(LerpAngle(350, 10, 0.25f), 355);
    EXPECT_FLOAT_EQ(Repeat(-1, 3), 2);
    // In float, 3 - 1e-9 rounds to 3, which lies outside the range, so the result must be 0.
    EXPECT_FLOAT_EQ(Repeat(-1e-9f, 3), 0);
    // After reaching 3 it runs back by the remaining 1.
    EXPECT_FLOAT_EQ(PingPong(4, 3), 2);
}

TEST(MathTest, BlendsFindTheirWayBackFromInfinity)
{
    const Quaternion turned = FromEuler(0, 30, 0);
    // The usual from + (to - from) * t would turn these into infinity or NaN and never recover, so
    // the blend jumps to its target instead.
    for (const float from : {INFINITY, -INFINITY, NAN})
    {
        EXPECT_EQ(Lerp(from, 5, 0.1f), 5) << from;
        EXPECT_EQ(MoveTowards(from, 5, 0.1f), 5) << from;
        // Only the broken component jumps; the others go half way from 1 to 2.
        EXPECT_EQ(Lerp(Vector3(1, from, 1), {2, 2, 2}, 0.5f), Vector3(1.5f, 2, 1.5f)) << from;
        EXPECT_EQ(MoveTowards(Vector3(1, from, 1), c_one, 0.5f), c_one) << from;
        EXPECT_EQ(Angle(Lerp(Quaternion(from, 0, 0, 0), turned, 0.1f), turned), 0) << from;
        EXPECT_EQ(Angle(Slerp(Quaternion(from, 0, 0, 0), turned, 0.1f), turned), 0) << from;
    }
    // Infinity times 0 is NaN, so a share of 0 must give the start without multiplying.
    EXPECT_EQ(Lerp(5, INFINITY, 0), 5);
    EXPECT_EQ(Lerp(5, INFINITY, 0.1f), INFINITY);
}

TEST(MathTest, BlendsOfDirections)
{
    ExpectNear(Slerp(c_forward, c_right, 0.5f), Normalized(Vector3(1, 0, 1)), 1e-6f, "half way");
    // Direction and length are blended apart: half way between the lengths 2 and 4 is 3.
    ExpectNear(Slerp(c_forward * 2.0f, c_right * 4.0f, 0.5f), Normalized(Vector3(1, 0, 1)) * 3.0f, 1e-5f,
               "longer");
    ExpectNear(Slerp(c_zero, c_right, 0.25f), {0.25f, 0, 0}, 1e-6f, "from nothing");
    // A vector this short counts as zero, while one twice as long is still brought to length 1.
    EXPECT_EQ(Normalized(Vector3(1e-5f, 0, 0)), c_zero);
    EXPECT_EQ(Normalized(Vector3(2e-5f, 0, 0)), c_right);
}

TEST(MathTest, SmoothingArrivesWithoutPassing)
{
    for (float time : {0.0f, 0.07f, 0.2f, 1.0f})
        for (float step : {0.001f, 0.02f, 0.5f})
        {
            float value = 10, velocity = 0, last = value;
            // Eight times the smoothing time and a second more is enough to arrive, even where one
            // step is longer than the smoothing time.
            for (float passed = 0; passed < time * 8 + 1; passed += step)
            {
                value = SmoothDamp(value, 2, velocity, time, step);
                // The value may neither pass its target nor turn back on the way.
                EXPECT_TRUE(value >= 2 && value <= last) << time << " in steps of " << step;
                last = value;
            }
            EXPECT_NEAR(value, 2, 1e-2f) << time << " in steps of " << step;
        }
    // One step by the formula: omega 10, x 0.2.
    float velocity = 0;
    // Omega is 2 / 0.2 = 10 and x is 10 * 0.02 = 0.2, so the divisor is 1.22108, the value about
    // 0.9827 and the velocity about -1.638.
    EXPECT_NEAR(SmoothDamp(1, 0, velocity, 0.2f, 0.02f), 1.2 / (1 + 0.2 + 0.48 * 0.04 + 0.235 * 0.008), 1e-6);
    EXPECT_NEAR(velocity, -10 * 0.2 / (1 + 0.2 + 0.48 * 0.04 + 0.235 * 0.008), 1e-5);
    // With a limit it moves no faster.
    velocity = 0;
    float from = 0;
    for (int i = 0; i < 20; ++i)
    {
        float next = SmoothDamp(from, 1000, velocity, 0.1f, 0.02f, 5);
        // A speed of 5 allows 0.1 in a step of 0.02; the rest is room for rounding.
        EXPECT_LE(next - from, 5 * 0.02f + 1e-4f);
        from = next;
    }
    // An infinite target leaves nothing behind.
    SmoothDamp(0, INFINITY, velocity, 0.2f, 0.02f);
    // The velocity is carried over from the call with the infinite target, so this reaches 0 only
    // if that call left a finite one.
    EXPECT_NEAR(SmoothDamp(1, 0, velocity, 0.0001f, 0.5f), 0, 1e-3f);
}

TEST(CurveTest, RunsThroughItsKeys)
{
    Curve curve = Curve::Linear({{1, 10}, {2, 20}, {4, 0}});
    struct Case
    {
        CurveWrap wrap;
        float time, value;
    };
    // The keys span 1 to 4, a length of 3. Looping takes 4.5 to 1.5 and 0.5 to 3.5; PingPong
    // mirrors at the ends, taking 5 to 3 and 0.5 to 1.5.
    for (auto [wrap, time, value] : {Case{CurveWrap::Clamp, 1, 10},
                                     {CurveWrap::Clamp, 1.5f, 15},
                                     {CurveWrap::Clamp, 3, 10},
                                     {CurveWrap::Clamp, 0, 10},
                                     {CurveWrap::Clamp, 9, 0},
                                     {CurveWrap::Loop, 4.5f, 15},
                                     {CurveWrap::Loop, 0.5f, 5},
                                     {CurveWrap::PingPong, 5, 10},
                                     {CurveWrap::PingPong, 0.5f, 15}})
    {
        curve.preWrap = curve.postWrap = wrap;
        EXPECT_NEAR(curve.Evaluate(time), value, 1e-4f) << static_cast<int>(wrap) << " at " << time;
    }
    EXPECT_EQ(Curve().Evaluate(3), 0);

    Curve ease = Curve::EaseInOut(0, 0, 1, 1);
    // With flat ends this is 3t² - 2t³: 0.1875 - 0.03125 at a quarter.
    EXPECT_NEAR(ease.Evaluate(0.25f), 0.15625f, 1e-6f);
    // A time that already has a key is refused with -1, and the old value stays, as the last check
    // shows. Otherwise the index of the new key is returned.
    EXPECT_EQ(ease.AddKey(1, 5), -1);
    EXPECT_EQ(ease.AddKey(0.5f, 3), 1);
    EXPECT_FLOAT_EQ(ease.Evaluate(0.5f), 3);
    ease.keys[1].outSlope = INFINITY; // a step
    // An infinite slope holds the value of its key until the next key is reached.
    EXPECT_FLOAT_EQ(ease.Evaluate(0.99f), 3);
    EXPECT_FLOAT_EQ(ease.Evaluate(1), 1);
}

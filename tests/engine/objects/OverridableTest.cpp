/*
 * Checks values that several owners may override for a while. The latest override that still
 * stands is shown, possibly blended with what lies below, and it goes when it is released or its
 * owner ends. The same rule is then tried on an object's active flag and on the time scale, where
 * the plain setters change only what lies underneath.
 */
#include "engine/objects/Overridable.h"

#include "engine/objects/ActiveOverride.h"
#include "engine/objects/Clock.h"
#include "engine/objects/SceneObject.h"
#include "tests/support/Fixture.h"

namespace
{
using OverridableTest = FrameTest;

TEST_F(OverridableTest, ShowsTheLatestOverrideThatStillStands)
{
    auto first = New<Counted>(), second = New<Counted>();
    Overridable<float> fog = 100;
    fog.Set(*first, 40);
    fog.Set(*second, 20);
    EXPECT_EQ(fog, 20);
    fog.Set(*first, 30); // keeps its place
    EXPECT_EQ(fog, 20);
    fog = 200;
    EXPECT_EQ(fog, 20);
    fog.Release(*second);
    EXPECT_EQ(fog, 30);
    first = nullptr; // its end ends its override
    EXPECT_EQ(fog, 200);
}

TEST_F(OverridableTest, BlendsWithWhatLiesBelow)
{
    const auto owner = New<Counted>(), other = New<Counted>();
    Overridable<float> fog = 100;
    fog.Set(*owner, 0, 0.25f);
    // An override of 0 with a weight of 0.25 takes a quarter off 100. It is worked out anew when
    // the base changes, so 200 gives 150.
    EXPECT_FLOAT_EQ(fog, 75);
    fog = 200;
    EXPECT_FLOAT_EQ(fog, 150);
    fog.Set(*other, 10);
    // This does not lift owner above other: 10 is still shown, and the blend returns only after
    // the release.
    fog.Keep(*owner);
    EXPECT_FLOAT_EQ(fog, 10);
    fog.Release(*other);
    EXPECT_FLOAT_EQ(fog, 150);
}

TEST_F(OverridableTest, AnObjectShowsAsItsLatestOwnerWants)
{
    const auto first = New<Counted>(), second = New<Counted>();
    SceneObject* lamp = SceneObject::Make("lamp");
    ActiveOverride::Set(*lamp, *first, false);
    EXPECT_FALSE(lamp->activeInHierarchy());
    lamp->SetActive(false);
    lamp->SetActive(true);
    EXPECT_FALSE(lamp->activeSelf()) << "the owner has the last word";
    ActiveOverride::Set(*lamp, *second, true);
    EXPECT_TRUE(lamp->activeInHierarchy());
    ActiveOverride::Release(*lamp, *first);
    // Hidden while second wants the lamp on, this is remembered and shows after the last release.
    lamp->SetActive(false);
    EXPECT_TRUE(lamp->activeSelf());
    ActiveOverride::Release(*lamp, *second);
    EXPECT_FALSE(lamp->activeInHierarchy());
    lamp->SetActive(true);
    EXPECT_TRUE(lamp->activeInHierarchy());
}

TEST_F(OverridableTest, ACopyOfAHiddenObjectIsNotHiddenForEver)
{
    const auto owner = New<Counted>();
    SceneObject* lamp = SceneObject::Make("lamp");
    ActiveOverride::Set(*lamp, *owner, false);
    // The copy takes the lamp's own flag and not the override, whose owner knows nothing of the
    // copy and could never release it.
    EXPECT_TRUE(Instantiate(lamp)->activeSelf());
    lamp->SetActive(false);
    ActiveOverride::Set(*lamp, *owner, true);
    EXPECT_FALSE(Instantiate(lamp)->activeSelf());
}

TEST_F(OverridableTest, SlowMotionEndsWithWhoeverBeganIt)
{
    Clock::setTimeScale(0.5);
    auto first = New<Counted>(), second = New<Counted>();
    Clock::OverrideTimeScale(*first, 0.1);
    Clock::OverrideTimeScale(*second, 1000);
    // The requested 1000 is limited to 100.
    EXPECT_EQ(Clock::timeScale(), 100);
    second = nullptr;
    EXPECT_EQ(Clock::timeScale(), 0.1);
    Clock::setTimeScale(0);
    EXPECT_EQ(Clock::timeScale(), 0) << "a pause is one, whatever plays";
    Clock::setTimeScale(0.5);
    EXPECT_EQ(Clock::timeScale(), 0.1);
    Clock::ReleaseTimeScale(*first);
    EXPECT_EQ(Clock::timeScale(), 0.5);
}
} // namespace

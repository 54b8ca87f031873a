#include "engine/objects/Overridable.h"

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
    EXPECT_EQ(fog.Below(second), 30);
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
    EXPECT_FLOAT_EQ(fog, 75);
    fog = 200;
    EXPECT_FLOAT_EQ(fog, 150);
    fog.Set(*other, 10);
    fog.Keep(*owner);
    EXPECT_FLOAT_EQ(fog, 10);
    fog.Release(*other);
    EXPECT_FLOAT_EQ(fog, 150);
}
} // namespace

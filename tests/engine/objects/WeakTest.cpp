/*
 * Checks that a Weak reference can tell a destroyed target from one that was never set.
 */
#include "tests/support/Fixture.h"

using WeakTest = FrameTest;

TEST_F(WeakTest, GoneIsNotTheSameAsNeverSet)
{
    SceneObject* object = SceneObject::Make();
    Weak<SceneObject> none, back(object);
    EXPECT_FALSE(back.isGone());
    DestroyNow(object);
    EXPECT_TRUE(back.isGone());
    EXPECT_FALSE(none.isGone());
    // Both give the same pointer, so only isGone() tells them apart.
    EXPECT_EQ(back.get(), none.get());
}

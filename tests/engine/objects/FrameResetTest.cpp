#include "tests/support/Fixture.h"

using FrameResetTest = FrameTest;

TEST_F(FrameResetTest, LayersForgetAfterTheScenesHaveClosed)
{
    static Ref<SceneObject> s_kept;
    static int s_resets;
    static bool s_closedBefore;
    // Steps stay for good, and the test may run again.
    static const bool s_added [[maybe_unused]] = (Frame::Add(Phase::Reset,
                                                             []
                                                             {
                                                                 ++s_resets;
                                                                 s_closedBefore = !s_kept;
                                                             }),
                                                  true);
    s_resets = 0;
    s_kept = SceneObject::Make("kept");
    Step();
    EXPECT_EQ(s_resets, 0);
    Frame::Reset();
    EXPECT_EQ(s_resets, 1);
    EXPECT_TRUE(s_closedBefore);
}

#include "tests/support/Fixture.h"

TEST(CallbackTest, ACopyOfALambdaIsFoundAgain)
{
    int calls = 0;
    Action<> once([&] { ++calls; }), other([&] { calls += 10; }), all;
    all.Add(once);
    all.Add(other);
    all.Remove(once);
    all();
    EXPECT_EQ(calls, 10);
}

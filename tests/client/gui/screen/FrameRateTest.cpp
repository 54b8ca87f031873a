/*
 * Drives the frame rate meter, its listeners and the keeper of the target rate with frames of
 * chosen length. Run steps the clock and hands the delta of each frame to the meter, so no test
 * waits for real time. The meter is one shared instance, and its last value and its count carry
 * over from one Run to the next.
 */
#include "client/core/FDeltaFPS.h"
#include "client/gui/screen/FDeltaFPS2.h"
#include "client/gui/screen/XFPSListener.h"
#include "engine/objects/SceneObject.h"
#include "tests/support/Fixture.h"

namespace
{
class FrameRateTest : public FrameTest
{
protected:
    /// Runs frames of one length and feeds the meter, as the timer service does.
    void Run(double seconds, double frame)
    {
        // Rounded, since a quotient such as 1 / (1.0 / rate) may come out just under a whole
        // number, and a plain cast would then drop a frame.
        for (int count = static_cast<int>(std::lround(seconds / frame)); count > 0; --count)
        {
            Step(frame);
            FDeltaFPS::Instance()->UpdateEx(static_cast<float>(Clock::deltaTime()));
        }
    }
};

TEST_F(FrameRateTest, MeasuresRealFramesAtAnyTimeScale)
{
    for (double scale : {1.0, 0.5, 2.0})
    {
        Clock::setTimeScale(scale);
        Run(1, 1.0 / 64);
        EXPECT_EQ(FDeltaFPS::Instance()->Fps, 64) << scale;
    }
    Clock::setTimeScale(1);
    // 64 comes last because the check at time scale 0 expects that value to stay.
    for (int rate : {15, 30, 60, 120, 64})
    {
        Run(1, 1.0 / rate);
        EXPECT_EQ(FDeltaFPS::Instance()->Fps, rate);
    }
    Clock::setTimeScale(0); // nothing to measure
    Run(1, 1.0 / 8);
    EXPECT_EQ(FDeltaFPS::Instance()->Fps, 64);
    Clock::setTimeScale(1);
}

TEST_F(FrameRateTest, TellsOfEachLongLowStretch)
{
    int events = 0;
    Lua("native.FDeltaFPS.Instance.LowFrame = 15");
    FDeltaFPS::Instance()->OnEvent = [&] { ++events; };
    Run(20, 1.0 / 8);
    EXPECT_EQ(events, 2);
    Run(7, 1.0 / 8);
    Run(0.5, 1.0 / 32); // begins the count anew
    Run(7, 1.0 / 8);
    EXPECT_EQ(events, 3);
}

TEST_F(FrameRateTest, ListenersTellOnceUntilStartedAgain)
{
    auto* listener = SceneObject::Make()->AddComponent<XFPSListener>();
    int reports = 0;
    listener->onLowFrame = [&]
    {
        if (++reports == 1)
            listener->StartListen();
    };
    // A sample spans 11 frames but counts 10 of them, 10 / 16 = 0.625 seconds, so the 17th brings
    // the sum to 10.625. Sixteenths are exact in binary, and rounding cannot blur the limit.
    constexpr double c_frame = 1.0 / 16, c_sample = 11 * c_frame;
    Run(30, c_frame);
    EXPECT_EQ(reports, 0);
    listener->StartListen();
    Run(16 * c_sample, c_frame);
    EXPECT_EQ(reports, 0); // 16 samples of 10 frames make 10 seconds, which is not more than that
    Run(c_sample, c_frame);
    EXPECT_EQ(reports, 1);
    // A minute has room for several reports, but the callback restarts the listener only at the
    // first one, so just one more comes.
    Run(60, c_frame);
    EXPECT_EQ(reports, 2);
    listener->StartListen();
    Run(30, 1.0 / 32);
    EXPECT_EQ(reports, 2);
}

TEST_F(FrameRateTest, KeepsTheTargetRate)
{
    auto* keeper = SceneObject::Make()->AddComponent<FDeltaFPS2>();
    keeper->Fps = 45;
    Steps(10);
    EXPECT_EQ(Clock::targetFrameRate(), 45);
    keeper->Switch = false;
    Clock::setTargetFrameRate(30);
    Steps(10);
    EXPECT_EQ(Clock::targetFrameRate(), 30);
}
} // namespace

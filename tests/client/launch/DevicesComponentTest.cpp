/*
 * Tests the component that watches the device and the player, reporting idleness, network changes,
 * low memory, lost focus and the frame rate. It works frame by frame and tells its findings
 * through static callbacks and values, so the tests feed in events and step time by known amounts.
 * A short test of CheckFrame's lifetime is at the end.
 */
#include "client/launch/DevicesComponent.h"

#include "client/launch/CheckFrame.h"
#include "engine/device/Application.h"
#include "engine/device/Input.h"
#include "tests/client/ClientFixture.h"

using testing::ElementsAre;

namespace
{
class DevicesComponentTest : public ClientTest
{
protected:
    void SetUp() override
    {
        ClientTest::SetUp();
        monitor = SceneObject::Make("device")->AddComponent<DevicesComponent>();
    }
    void TearDown() override
    {
        // The device facts are static, and one test changes this one; the next test must find the
        // usual network.
        Device::facts.reachability = Reachability::LocalNetwork;
        ClientTest::TearDown();
    }
    void Listen()
    {
        // States are kept as numbers: 1 after more than ten idle seconds, 2 after more than
        // twenty, 0 when the player is back.
        DevicesComponent::onDoAction = [this](DevicesState state) { states.push_back(int(state)); };
    }

    DevicesComponent* monitor = nullptr;
    std::vector<int> states;
};

TEST_F(DevicesComponentTest, TellsHowLongThePlayerIsAway)
{
    Listen();
    Steps(10, 1);
    EXPECT_THAT(states, ElementsAre()) << "ten seconds are not more than ten";
    Step(0.5);
    EXPECT_THAT(states, ElementsAre(1));
    Steps(10, 1);
    EXPECT_THAT(states, ElementsAre(1, 2));
    Input::PostKey(Key::Space, true);
    Steps(2);
    Input::PostKey(Key::Space, false);
    Steps(2);
    EXPECT_THAT(states, ElementsAre(1, 2, 0));
}

TEST_F(DevicesComponentTest, WhoListensLateHearsBothLevelsAtOnce)
{
    Steps(21, 1);
    Listen();
    Step();
    EXPECT_THAT(states, ElementsAre(1, 2));
    // Disabling must clear the static callback, which holds a pointer to this fixture.
    monitor->setEnabled(false);
    EXPECT_FALSE(DevicesComponent::onDoAction);
}

TEST_F(DevicesComponentTest, MeasuresTheFrameRate)
{
    Steps(20, 0.02);
    EXPECT_EQ(DevicesComponent::currentFPS, 0);
    Clock::setTimeScale(0); // a halted game says nothing of it
    Steps(20, 0.02);
    Clock::setTimeScale(0.5);
    Steps(20, 0.02);
    // 1 / 0.02 is 50 in real time; the halved time scale must not alter it.
    EXPECT_NEAR(DevicesComponent::currentFPS, 50, 0.1);
    Clock::setTimeScale(1);
}

TEST_F(DevicesComponentTest, PassesOnWhatTheDeviceTells)
{
    int changes = 0, warnings = 0;
    DevicesComponent::onNetworkReachability = [&] { ++changes; };
    DevicesComponent::onLowMemory = [&] { ++warnings; };
    Steps(2);
    Device::facts.reachability = Reachability::Carrier;
    Steps(60);
    // Sixty frames on the new network count as one change.
    EXPECT_EQ(changes, 1);
    Application::ReportLowMemory();
    Application::SetFocused(false);
    Steps(2, 1);
    Steps(3, 1);
    Application::SetFocused(true);
    Step(1);
    EXPECT_EQ(warnings, 1);
    // Away for 2 + 3 steps of one second.
    EXPECT_NEAR(DevicesComponent::leaveFocusTime, 5, 0.1);
}

TEST_F(DevicesComponentTest, ACheckLastsTwoFrames)
{
    Ref<CheckFrame> check = monitor->AddComponent<CheckFrame>();
    Step();
    EXPECT_TRUE(check);
    Step();
    EXPECT_FALSE(check);
}
} // namespace

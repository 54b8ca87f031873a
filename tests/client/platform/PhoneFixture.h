#pragma once

#include "client/core/XConfig.h"
#include "client/platform/GameSdkProxy.h"
#include "client/platform/SimulatedSdk.h"
#include "engine/device/SimulatedPhone.h"
#include "tests/client/ClientFixture.h"

/// A client on a simulated phone with a channel's SDK. No reference to the phone's objects may be left.
class PhoneTest : public ClientTest
{
protected:
    void SetUp() override
    {
        ClientTest::SetUp();
        config = New<XConfig>();
        config->m_SDKPattern = true;
        config->m_ResourceCode = "code";
        config->m_ChannelName = "channel name";
        config->m_ChannelId = "own channel";
        config->m_XXGameId = "own game";
        XConfig::s_DefaultConfig = config;
        phone.emplace();
        sdk.emplace(*phone);
        bridge = GameSdkProxy::instance();
    }
    void TearDown() override
    {
        ClientTest::TearDown();
        sdk.reset();
        phone.reset();
        EXPECT_EQ(Mobile::openReferences(), 0);
    }

    /// The calls to the channel's activity so far, without its name; forgets them.
    std::vector<std::string> TakeSdkCalls()
    {
        std::vector<std::string> found;
        const std::string start = std::string(GameSdkProxy::ClassName) + ".";
        for (const std::string& call : std::exchange(phone->calls, {}))
            if (call.starts_with(start))
                found.push_back(call.substr(start.size()));
        return found;
    }

    Ref<XConfig> config;
    std::optional<SimulatedPhone> phone;
    std::optional<SimulatedSdk> sdk;
    Ref<GameSdkProxy> bridge;
};

#pragma once

#include "client/core/XConfig.h"
#include "client/platform/GameSdkProxy.h"
#include "client/platform/SimulatedSdk.h"
#include "engine/device/SimulatedPhone.h"
#include "tests/client/ClientFixture.h"
#include "tests/support/Bundles.h"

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
        WritePackage("gui_default_alert", BundleBytes({{"gui_default_alert.prefab", c_alert}}));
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
        const std::string start = std::string(ChannelSdk::ClassName) + ".";
        for (const std::string& call : std::exchange(phone->calls, {}))
            if (call.starts_with(start))
                found.push_back(call.substr(start.size()));
        return found;
    }

    /// No more than the alert needs.
    static constexpr const char* c_alert = R"({"rect": {}, "children": [{"name": "child", "children": [{
        "name": "Bg", "children": [
            {"name": "Text", "components": [{"type": "Text"}]},
            {"name": "context", "components": [{"type": "Text"}]},
            {"name": "closeBtn"},
            {"name": "layout", "children": [{"name": "canel"}, {"name": "sure"}]}]}]}]})";

    Ref<XConfig> config;
    std::optional<SimulatedPhone> phone;
    std::optional<SimulatedSdk> sdk;
    Ref<GameSdkProxy> bridge;
};

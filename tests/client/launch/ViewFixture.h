#pragma once

#include "engine/device/Input.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/StandaloneInputModule.h"
#include "tests/client/ClientFixture.h"
#include "tests/support/Bundles.h"

/// A client with the start-up views in its package, and a player who can press what they show.
class ViewTest : public ClientTest
{
protected:
    void SetUp() override
    {
        ClientTest::SetUp();
        for (const char* view : {"gui_default_alert", "load_background"})
            WritePackage(view, View(view));
    }

    static const std::string& View(const std::string& name)
    {
        static std::map<std::string, std::string> packed;
        std::string& bundle = packed[name];
        if (bundle.empty())
            bundle = DemoBundle(name);
        return bundle;
    }

    /// A click on the middle of an object that lies over the screen.
    void Press(const Component& target)
    {
        if (!EventSystem::current())
            SceneObject::Make("events")->AddComponent<StandaloneInputModule>();
        Step();
        const auto corners = RectTransform::Of(target.transform())->worldCorners();
        Input::PostMousePosition(Vector2(corners[0] + corners[2]) * 0.5f);
        Input::PostMouseButton(0, true);
        Input::PostMouseButton(0, false);
        Steps(4);
    }
};

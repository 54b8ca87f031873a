#pragma once

#include "engine/device/Input.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/StandaloneInputModule.h"
#include "tests/client/ClientFixture.h"
#include "tests/support/Bundles.h"
#include "tests/support/ScratchFolder.h"
#include "tools/pack/Packer.h"

/// A client with the start-up views in its package, and a player who can press what they show.
class ViewTest : public ClientTest
{
protected:
    void SetUp() override
    {
        ClientTest::SetUp();
        for (const char* view : {"gui_default_alert", "load_background"})
            WritePackage(view, Packed(view));
    }

    /// A file of the demo, out of its package or as its content server has it.
    static std::string Packed(const std::string& name)
    {
        static const ScratchFolder folder;
        static const Result<void> packed =
            Pack({.content = "content", .output = folder / "server", .package = folder / "package"});
        EXPECT_TRUE(packed) << packed.error();
        const std::string shipped = folder / "package/" + name;
        return Files::ReadBytes(Files::Exists(shipped) ? shipped : folder / "server/" + name).ValueOr({});
    }

    /// A line in the log.
    void WaitFor(std::string_view part)
    {
        WaitUntil(
            [&]
            {
                const std::vector<std::string> lines = log();
                return std::ranges::any_of(lines, [&](const std::string& line)
                                           { return line.find(part) != line.npos; });
            });
        TakeLog(part);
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

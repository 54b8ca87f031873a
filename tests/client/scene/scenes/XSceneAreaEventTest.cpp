/*
 * Checks the boxes that tell a listener when the target enters or leaves them. XSceneAreaEvent
 * looks once in s_TickFrameCount frames, so Go moves the player and then runs just enough frames
 * for one look. What the listeners hear is noted as "+name" or "-name", and a test may set a
 * further reaction to change the boxes in the middle of a look.
 */
#include "client/scene/scenes/XSceneAreaEvent.h"

#include "engine/objects/Clock.h"
#include "tests/support/Fixture.h"

using testing::ElementsAre;

namespace
{
class XSceneAreaEventTest : public FrameTest
{
protected:
    void SetUp() override
    {
        FrameTest::SetUp();
        player = SceneObject::Make("player")->transform();
        XSceneAreaEvent::s_TickFrameCount = 5;
        events().setTarget(player);
    }

    static XSceneAreaEvent& events() { return *XSceneAreaEvent::instance(); }
    /// A box two wide around a place on the x axis.
    Ref<XSceneAreaEvent::XSceneArea> Add(const std::string& name, float x, float rate = 0)
    {
        // A box reaches one to each side: at 1 it spans 0 to 2. The name is captured by copy, as
        // the listener outlives this call.
        return events().Add(
            name, x, 0, 0, 2, 2, 2, [=, this](bool isInside) { Hear(name, isInside); }, rate);
    }
    void Hear(const std::string& name, bool isInside)
    {
        // Noted before the reaction runs, so the list keeps its order even when that reaction
        // causes further calls.
        heard.push_back((isInside ? "+" : "-") + name);
        if (on)
            on(name, isInside);
    }
    void Go(float x, int frames = 5)
    {
        player->setPosition({x, 0, 0});
        Steps(frames, 0.1);
    }

    Ref<Transform> player;
    std::vector<std::string> heard;
    std::function<void(const std::string&, bool)> on;
};

TEST_F(XSceneAreaEventTest, TellsOfEveryBoxInTheOrderAdded)
{
    Add("a", 0);
    Add("b", 1);
    Ref<XSceneAreaEvent::XSceneArea> never = Add("never", 0);
    events().Remove(never);
    Go(1, 4); // on the faces of the first
    EXPECT_TRUE(heard.empty()) << "it looks in every fifth frame";
    Step();
    EXPECT_THAT(heard, ElementsAre("+a", "+b"));
    // At 2 the player has left "a" but stands on the face of "b", which still counts as inside;
    // "b" is left at 5.
    Go(2);
    Go(5);
    Go(1);
    EXPECT_THAT(heard, ElementsAre("+a", "+b", "-a", "-b", "+a", "+b"));
    events().setTarget(nullptr);
    Go(9);
    EXPECT_EQ(heard.size(), 6u);
    // Without a target nothing is told, but clearing still tells the boxes that hold the player
    // that he has left.
    events().Clear();
    EXPECT_THAT(std::vector(heard.end() - 2, heard.end()), ElementsAre("-a", "-b"));
}

TEST_F(XSceneAreaEventTest, ALimitedBoxIsSilentUntilItHasCountedEnough)
{
    Add("slow", 0, 0.25f);
    Go(0);
    EXPECT_TRUE(heard.empty()) << "the player was there already";
    Go(5); // counts 0.1 s in each look
    Go(0);
    EXPECT_THAT(heard, ElementsAre("+slow"));
    Go(5);
    Go(0);
    EXPECT_THAT(heard, ElementsAre("+slow", "-slow"));
    // Fifteen frames hold three looks. At 0.1 s each they count 0.3, which is past the limit of
    // 0.25, so the next entry is told.
    Go(5, 15);
    Go(0);
    EXPECT_THAT(heard, ElementsAre("+slow", "-slow", "+slow"));
}

TEST_F(XSceneAreaEventTest, ListenersMayChangeEverything)
{
    Ref<XSceneAreaEvent::XSceneArea> gone = Add("gone", 0);
    Add("next", 0);
    on = [&](const std::string& name, bool)
    {
        if (name == "gone")
            events().Remove(gone);
    };
    Go(0);
    EXPECT_THAT(heard, ElementsAre("+gone", "+next"));
    Go(5);
    EXPECT_THAT(heard, ElementsAre("+gone", "+next", "-next")) << "what is removed does not tell of leaving";

    // Clearing from within "+next" tells "-next" at once, and that call adds "last" while the look
    // is still going on. The new box stays silent until the following look.
    on = [&](const std::string& name, bool isInside)
    {
        if (name == "next" && isInside)
            events().Clear();
        if (name == "next" && !isInside)
            Add("last", 0);
    };
    heard.clear();
    Go(0);
    EXPECT_THAT(heard, ElementsAre("+next", "-next"));
    on = nullptr;
    Go(0);
    EXPECT_THAT(heard, ElementsAre("+next", "-next", "+last"));
    // The target disappears while its leaving is being told, and the look has to get through that.
    on = [&](const std::string&, bool) { DestroyNow(player->sceneObject()); };
    Go(5);
    EXPECT_EQ(heard.back(), "-last");
}

TEST_F(XSceneAreaEventTest, ScriptsAddBoxes)
{
    XSceneAreaEvent::s_TickFrameCount = 0; // as good as every frame
    Lua(R"(
        areas = native.XSceneAreaEvent.instance
        area = areas:Add("home", 0, 0, 0, 2, 2, 2, function(isInside) home = isInside end, 0)
        areas.target = native.SceneObject.Find("player").transform)");
    Step();
    EXPECT_EQ(Lua("return home and area.name"), "home");
    Lua("areas:Remove(area)");
    // The player leaves, but the box has been removed, so the script's value stays as it was.
    Go(5, 2);
    EXPECT_EQ(Lua("return home"), "true");
}
} // namespace

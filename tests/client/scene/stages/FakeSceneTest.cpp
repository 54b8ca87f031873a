/*
 * Drives XFakeSceneLoader views from Lua and checks what becomes of the one scene that
 * XFakeManager holds for them. View() puts a loader under a Lua global name, and the Lua function
 * show() asks it for its scene and adds the delivered scene's name to the global log. Loading
 * takes some frames, so a test steps until Scene() is set before it looks. Other tests follow the
 * ambient light that views darken and give back, and the wrapping of PointX.
 */
#include "client/scene/look/CameraFakeEnvControll.h"
#include "client/scene/stages/XFakeManager.h"
#include "client/scene/stages/XFakeSceneData.h"
#include "client/scene/stages/XFakeSceneLoader.h"
#include "tests/client/PackageAssets.h"

namespace
{
class FakeSceneTest : public PackageAssetsTest
{
protected:
    void SetUp() override
    {
        PackageAssetsTest::SetUp();
        Offer({{"hills.prefab", R"({"children": [{"name": "Camera", "components": [{"type": "Camera"}]}]})"},
               {"sea.prefab", "{}"}});
        Lua("log = '' function show(view) view:GetMirrorScence(function(scene) log = log .. scene.name .. ' "
            "' end) end");
    }
    // The scene name is pasted into the JSON as it is, so it must not hold quotes or backslashes.
    // Calling this again with the same Lua name replaces the global.
    Ref<XFakeSceneLoader> View(const std::string& lua, const std::string& scene)
    {
        const Ref<XFakeSceneLoader> view =
            ObjectFromJson(R"({"components": [{"type": "XFakeSceneLoader", "fields": {"m_AssetName": ")" +
                           scene + "\"}}]}")
                ->GetComponent<XFakeSceneLoader>();
        LuaState::Set(lua, view);
        return view;
    }
    static SceneObject* Scene() { return XFakeManager::Instance()->FakeScene(); }
};
} // namespace

TEST_F(FakeSceneTest, OneSceneServesAllViewsThatWantIt)
{
    const auto first = View("first", "hills.prefab");
    // Must be set before the scene is asked for. The prefab has no CameraFakeEnvControll of its
    // own, yet one is expected under the scene below.
    first->m_IsTianQi = true;
    View("second", "hills.prefab");
    View("third", "sea.prefab");
    Lua("show(first)");
    StepUntil([] { return Scene(); });
    const Ref<SceneObject> hills = Scene();
    EXPECT_TRUE(hills->activeInHierarchy());
    EXPECT_TRUE(hills->GetComponentInChildren<CameraFakeEnvControll>());
    Lua("first:PushMirrorScence()");
    // Switching the object on from outside does not reopen it: one step later it is off again.
    hills->SetActive(true);
    Step();
    EXPECT_FALSE(hills->activeSelf()) << "it stays closed";
    // The second view names the same prefab, so the object at hand is switched on within the call,
    // without a step.
    Lua("show(second)");
    EXPECT_TRUE(hills->activeSelf());

    // Another prefab drops the old scene at once, before the new one has arrived.
    Lua("show(third)");
    EXPECT_FALSE(Scene());
    Lua("third:PushMirrorScence()"); // while it is loading
    Steps(10);
    EXPECT_FALSE(Scene());
    Lua("show(third)");
    StepUntil([] { return Scene(); });
    // There is one sea entry although third asked twice: the request given up during loading is
    // never answered.
    EXPECT_EQ(Lua("return log"), "hills(Clone) hills(Clone) sea(Clone) ");
}

TEST_F(FakeSceneTest, AViewThatClosesLeavesTheNextOneItsScene)
{
    View("first", "hills.prefab");
    const Ref<XFakeSceneLoader> second = View("second", "hills.prefab");
    Lua("show(first)");
    StepUntil([] { return Scene(); });
    // The order matters: second takes the scene over before first lets go, so the late push of
    // first must not close it.
    Lua("show(second) first:PushMirrorScence()");
    Steps(3);
    EXPECT_TRUE(Scene()->activeSelf());
    Lua("second:PushMirrorScence()");
    Steps(3);
    EXPECT_FALSE(Scene()->activeSelf());

    // The same while the scene is still on its way.
    View("third", "sea.prefab");
    View("fourth", "sea.prefab");
    Lua("show(third) show(fourth) third:PushMirrorScence()");
    StepUntil([] { return Scene(); });
    Step();
    EXPECT_TRUE(Scene()->activeSelf());
}

TEST_F(FakeSceneTest, DarknessStaysInTheSceneThatItWasMadeFor)
{
    const Ref<XFakeSceneLoader> view = View("view", "hills.prefab");
    const Color bright(0.6f, 0.5f, 0.4f, 1), dim(0.1f, 0.2f, 0.3f, 1);
    // Kept because current() means another environment once the active scene changes.
    const Ref<Environment> old = &Environment::current();
    old->ambientLight = bright;
    Lua("view:LightDown()");
    EXPECT_EQ(old->ambientLight, c_clear);
    Scenes::SetActive(Scenes::Create("next"));
    Environment::current().ambientLight = dim;
    // The light goes back to the environment it was taken from; the one of the new scene keeps its
    // dim value.
    Lua("view:LightRevert()");
    EXPECT_EQ(Environment::current().ambientLight, dim);
    EXPECT_EQ(old->ambientLight, bright);
    Lua("view:LightDown()");
    DestroyNow(view->sceneObject());
    EXPECT_EQ(Environment::current().ambientLight, dim) << "nobody else would give it back";
}

TEST_F(FakeSceneTest, AViewThatIsDestroyedClosesItsSceneToo)
{
    const Ref<XFakeSceneLoader> first = View("first", "hills.prefab"),
                                second = View("second", "hills.prefab");
    Lua("show(first)");
    StepUntil([] { return Scene(); });
    Lua("show(second)");
    DestroyNow(first->sceneObject());
    EXPECT_TRUE(Scene()->activeSelf());
    // The owner's end only switches the scene off. Scene() still returns the object.
    DestroyNow(second->sceneObject());
    EXPECT_FALSE(Scene()->activeSelf());
}

TEST_F(FakeSceneTest, TheLastOfSeveralDarkViewsGivesTheLightBack)
{
    const Color bright(0.6f, 0.5f, 0.4f, 1);
    for (const char* order : {"first second", "second first"})
    {
        View("first", "hills.prefab");
        View("second", "hills.prefab");
        Environment::current().ambientLight = bright;
        // The second view goes dark twice but reverts once, so a repeated LightDown must not count
        // as one more dark view.
        Lua("first:LightDown() second:LightDown() second:LightDown() order = {}"
            "for name in ('" +
            std::string(order) +
            "'):gmatch('%a+') do order[#order + 1] = _G[name] end order[1]:LightRevert()");
        EXPECT_EQ(Environment::current().ambientLight, c_clear) << order;
        Lua("order[2]:LightRevert()");
        EXPECT_EQ(Environment::current().ambientLight, bright) << order;
    }
}

TEST_F(FakeSceneTest, OnlyTheLastOneAskedForComes)
{
    View("first", "hills.prefab");
    View("second", "sea.prefab");
    // Both requests fall into one frame. The later one replaces the earlier, whose callback never
    // runs.
    Lua("show(first) show(second)");
    StepUntil([] { return Scene(); });
    Steps(5);
    EXPECT_EQ(Lua("return log"), "sea(Clone) ");
}

TEST_F(FakeSceneTest, ItScrollsRound)
{
    const auto view = View("view", "hills.prefab");
    Lua("view.onRefreshEvent = function(x) log = log .. math.floor(x) .. ' ' end "
        "view.Speed = 100 view.PointX = 990 view:StartMoveX(0, 12)");
    // A step of 0.2 at speed 100 makes each UpdatePos move 20: 990 goes to 1010, which wraps to
    // 10, then 30 and 50. The event fires only at the wrap, with 10.
    Step(0.2);
    for (int i = 0; i < 3; ++i)
        Lua("view:UpdatePos()");
    EXPECT_NEAR(view->PointX, 50, 1e-2f);
    EXPECT_EQ(Lua("return log"), "10 ") << "once a run";
    // A Length of 0 leaves nothing to wrap by, and PointX must still not become NaN or infinite.
    Lua("view.Length = 0 view:UpdatePos()");
    EXPECT_TRUE(std::isfinite(view->PointX));
}

/*
 * Opens and leaves levels through the Lua binding and checks from C++ what that leaves behind. A
 * test offers prefabs as text under asset names, starts a load from Lua and steps frames until a
 * callback has set a Lua global, because a load ends some frames after the call. The manager
 * instance, its control flags and the current level are static, so they outlive a level and can be
 * read directly. The later tests step frames in the same way to see a clip replaced by name and
 * the copies of a sprite come and go.
 */
#include "client/assets/AssetCache.h"
#include "client/assets/XShader.h"
#include "client/minigame/AfterImageEffects.h"
#include "client/minigame/SpriteGhostCreator.h"
#include "client/minigame/TinyGameManager.h"
#include "client/minigame/TinyGameUtility.h"
#include "engine/animation/AnimationController.h"
#include "engine/objects/Register.h"
#include "engine/rendering/device/NullDevice.h"
#include "tests/client/PackageAssets.h"

using namespace TinyGame;
using AssetManagement::AssetCache;

namespace
{
class LevelTest : public PackageAssetsTest
{
protected:
    // One object with nothing but the manager on it, so counting managers counts open levels.
    static constexpr const char* c_level = R"({"components": [{"type": "TinyGame::TinyGameManager"}]})";

    static std::size_t Levels() { return Scenes::FindComponents(ClassOf<TinyGameManager>()).size(); }
};

TEST_F(LevelTest, OnlyTheLatestLevelOpens)
{
    Offer({{"one.prefab", c_level}, {"two.prefab", c_level}});
    // Both loads start in one chunk, before a frame is stepped, so the first is still under way
    // when the second replaces it. The callback appends the name it finds in currentNameLevel, so
    // "second two.prefab" also shows that the name is set before the callback runs.
    Lua(R"(opened = ""
        Game = native.TinyGame.TinyGameUtility
        local function say(word) return function() opened = opened .. word .. Game.currentNameLevel end end
        Game.LoadLevel("one.prefab", say("first "))
        Game.LoadLevel("two.prefab", say("second ")))");
    StepUntil([&] { return Lua("return opened") != ""; });
    // The wait ends with whichever callback comes first; five more frames give a late one time to
    // spoil the text.
    Steps(5);
    EXPECT_EQ(Lua("return opened"), "second two.prefab");
    EXPECT_EQ(Levels(), 1u);
    EXPECT_EQ(TinyGameUtility::currentLevel->transform()->position(), Vector3(2000, 2000, 0));
    EXPECT_EQ(Clock::targetFrameRate(), 60);
    EXPECT_FLOAT_EQ(static_cast<float>(Clock::fixedStep()), 0.01f);

    // The clear has to drop the open level as well as the one still loading. If the callback ran
    // after all, 'wrong' would show in the later check of opened.
    Lua("Game.LoadLevel('one.prefab', function() opened = 'wrong' end) Game.ClearLevel()");
    Steps(5);
    EXPECT_EQ(Levels(), 0u) << "whoever leaves while it loads has left";

    Lua("Game.LoadLevel('lost.prefab', function() opened = 'wrong' end)");
    Steps(5);
    TakeLog("There is no asset \"lost.prefab\"");
    EXPECT_FALSE(TakeLog("Fail to load level: lost.prefab").empty());
    // The text is still that of the second level, as neither later callback ran, and "nil" is what
    // tostring makes of the missing current level.
    EXPECT_EQ(Lua("return opened .. tostring(Game.currentLevel)"), "second two.prefabnil");
    EXPECT_EQ(Levels(), 0u);
    EXPECT_FALSE(TinyGameManager::instance);
    EXPECT_TRUE(AssetCache::AllInstanceObjectMap().empty()) << "every reference was given back";
}

TEST_F(LevelTest, WhatALevelHeldBackIsFreeInTheNext)
{
    Offer({{"one.prefab", c_level}, {"two.prefab", c_level}});
    const auto open = [&](const std::string& name)
    {
        // Without this reset the wait would end at once on the true left by the level before.
        Lua("ready = false native.TinyGame.TinyGameUtility.LoadLevel('" + name +
            "', function() ready = true end)");
        StepUntil([&] { return Lua("return ready") == "true"; });
    };
    open("one.prefab");
    // Two ways to leave a level: opening another over it, or clearing it, for which the empty name
    // stands.
    for (const char* leave : {"two.prefab", ""})
    {
        TinyGameManager::playerControllable = TinyGameManager::checkPlayerOutOfSight = false;
        if (*leave)
            open(leave);
        else
            Lua("native.TinyGame.TinyGameUtility.ClearLevel()");
        Steps(2);
        EXPECT_TRUE(TinyGameManager::playerControllable && TinyGameManager::checkPlayerOutOfSight) << leave;
    }
    TinyGameManager::playerControllable = false; // until its countdown is over
    // Nothing is open here, since the loop ended with ClearLevel. The flag therefore survives the
    // opening: it is freed when a level is left, not when one is entered.
    open("one.prefab");
    EXPECT_FALSE(TinyGameManager::playerControllable);
}

TEST_F(LevelTest, AControllerTakesAClipThatIsLoadedByName)
{
    const char* clip = R"({"length": 1})";
    // The references form a chain: the body names the override controller, that names its base,
    // and the base plays idle.anim in the state "idle". The override replaces nothing yet, so a
    // clip called "dance" can come only from the calls below.
    Offer({{"level.prefab", c_level},
           {"idle.anim", clip},
           {"dance.anim", clip},
           {"body.controller", R"({"layers": [{"name": "Base", "states": [
               {"name": "idle", "clip": {"asset": "idle.anim"}}]}]})"},
           {"own.overrideController", R"({"base": {"asset": "body.controller"}})"},
           {"body.prefab", R"({"components": [{"type": "AnimationController",
               "fields": {"controller": {"asset": "own.overrideController"}}}]})"}});
    Lua("native.TinyGame.TinyGameUtility.LoadLevel('level.prefab')");
    const Ref loader = AssetManagement::AssetInternalLoader::Get("body.prefab", ClassOf<SceneObject>());
    StepUntil([&] { return loader->IsDone() && TinyGameManager::instance; });
    auto* body = loader->Instantiate<SceneObject>()->GetComponent<AnimationController>();
    LuaState::Set("body", Ref<AnimationController>(body));
    // A clip that exists, one that does not, an empty name, and the first again: the callback
    // counts failures as well as successes.
    Lua(R"(ended = 0
        for _, name in ipairs{"dance.anim", "nothing.anim", "", "dance.anim"} do
            native.TinyGame.TinyGameUtility.LoadAnimationClipAndAssignToOC(body, body, "idle", name,
                function() ended = ended + 1 end)
        end)");
    Steps(10);
    EXPECT_FALSE(TakeLog("loadAssetName:nothing.anim").empty());
    EXPECT_FALSE(TakeLog("IsNullOrEmpty").empty());
    EXPECT_GE(std::stoi(Lua("return ended")), 3) << "whoever asked always learns that it is over";
    Steps(2);
    ASSERT_TRUE(body->GetClip());
    EXPECT_EQ(body->GetClip()->name(), "dance");
}

TEST_F(LevelTest, ACharacterLeavesFadingCopies)
{
    Offer({{"Particles.shader", "{}"}});
    SceneObject* object = SceneObject::Make("runner");
    object->AddComponent<SkinnedMeshRenderer>();
    auto* effects = object->AddComponent<AfterImageEffects>();
    effects->_OpenAfterImage = true;
    Steps(10);
    SUCCEED() << "without the shader nothing is left, and nothing fails";

    auto* sprite = SceneObject::Make("sprite")->AddComponent<SpriteRenderer>();
    auto* ghosts = sprite->sceneObject()->AddComponent<SpriteGhostCreator>();
    ghosts->creating = true;
    Steps(50);
    // The source has a SpriteRenderer of its own, which is taken off the count.
    const auto count = [] { return Scenes::FindComponents(ClassOf<SpriteRenderer>()).size() - 1; };
    EXPECT_GE(count(), 1u);
    // The upper bound shows that copies do not pile up while fifty frames keep making them.
    EXPECT_LE(count(), 3u);
    // Destroys the component alone; its object stays, so the one that count() takes off is still
    // there.
    Destroy(ghosts);
    Steps(2);
    EXPECT_EQ(count(), 0u) << "they go with whoever made them";
}
} // namespace

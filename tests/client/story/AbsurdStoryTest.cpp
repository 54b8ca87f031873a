/*
 * Gives the story code input that refers to itself, is far too long or removes the ground under a
 * running callback. The tests build objects by hand or from timeline text, let some frames pass
 * and check that the work came to an end in a sensible state.
 */
#include "client/story/graphs/BehaviourNodes.h"
#include "client/story/stage/StoryComponent.h"
#include "client/story/stage/XSCreatePrefab.h"
#include "client/story/stage/XSQte.h"
#include "client/story/stage/XSSceneObject.h"
#include "client/story/stage/XStoryAvatarChangeControl.h"
#include "tests/client/story/StoryFixture.h"

namespace
{
using AbsurdStoryTest = StoryTest;

TEST_F(AbsurdStoryTest, ATemplateThatShowsItselfIsShownOnce)
{
    SceneObject* outer = SceneObject::Make("outer");
    auto* shown = SceneObject::Make("inner", outer->transform())->AddComponent<XSCreatePrefab>();
    // The template contains the object that shows it, so every copy could make another without
    // end. The copied inner object must have no children.
    shown->m_RawGameObject = outer;
    auto* tapped = shown->AddComponent<XSQteStory>();
    TakeLog("m_KuangAnim is null");
    tapped->m_QteUIEffect = outer;
    const SceneObject* copy = Instantiate(outer);
    TakeLog("m_KuangAnim is null");
    EXPECT_EQ(copy->transform()->GetChild(0)->childCount(), 0);
}

TEST_F(AbsurdStoryTest, WhatSwitchesItsOwnObjectDoesItOnce)
{
    XSInterface::gameInterface = nullptr;
    SceneObject* lamp = SceneObject::Make("lamp", SceneObject::Make("XScene")->transform());
    // The lamp is off while its components get their fields; SetActive(true) then wakes them, and
    // both aim at the lamp that is just being switched.
    lamp->SetActive(false);
    lamp->AddComponent<XSSceneObjectActive>()->objectRelative = "lamp";
    auto* showcase = lamp->AddComponent<XStoryAvatarChangeControl>();
    showcase->scale1timeline = showcase->water = lamp;
    lamp->SetActive(true);
    EXPECT_TRUE(lamp->activeSelf());
}

TEST_F(AbsurdStoryTest, LongAndTangledGraphsAreExportedWhole)
{
    constexpr int c_nodes = 10000;
    const auto graph = New<EntityNodeGraph>();
    graph->nodes.push_back(New<RootNode>());
    while (graph->nodes.size() < c_nodes)
    {
        const auto next = New<LogNode>();
        // These four characters would break a Lua text if written as they are. Running the export
        // has to give them back unchanged.
        next->log = "\"\n\r\\";
        next->parents.emplace_back(graph->nodes.back().get());
        graph->nodes.back()->children.emplace_back(next.get());
        graph->nodes.push_back(next);
    }
    // The last node leads back to the first, so a walk must remember where it has been; with 10000
    // nodes in a chain, one nested call for each could also exhaust the stack.
    graph->nodes.back()->children.emplace_back(graph->nodes[0].get());
    graph->ExportLua();
    const auto text = Files::ReadText(EntityNodeGraph::Outpath() + ".lua");
    ASSERT_TRUE(text);
    LuaState::Set("tab", LuaTable(LuaState::Run(*text, "bt").at(0)));
    // Lua counts from 1, so nodes[2] is the first LogNode, right after the root.
    EXPECT_EQ(Lua("return #tab.nodes .. tab.nodes[2].log"), "10000\"\n\r\\");
}

TEST_F(AbsurdStoryTest, ClipsOfAnyLengthAndAThousandTracksPlay)
{
    std::string tracks =
        Actions(Action(0, R"("luaActionCode": "1")", 0) + "," + Action(0, R"("luaActionCode": "nan")", 1) +
                "," + Action(0.5, R"("storyAction": "JumpToTime", "timeToJumpTo": -1e38)", 1));
    // Takes off the closing bracket so that more tracks can follow; it is put back when the player
    // is made.
    tracks.pop_back();
    for (int i = 0; i < 1000; ++i)
        tracks += R"(, {"type": "XSTransformTweenTrack", "fields": {"name": "tween", "clips": [
            {"start": 0, "duration": 0, "asset": {"type": "XSTransformTweenClip"}},
            {"start": 0, "duration": 1e-30, "asset": {"type": "XSTransformTweenClip"}},
            {"start": 0, "duration": 2}]}})";
    TimelinePlayer& player = Player(tracks + "]");
    Use(player);
    player.Play();
    Steps(60);
    EXPECT_TRUE(std::isfinite(player.time()));
    // Messages are expected but not the subject here, so they are taken without a look at their
    // text.
    while (!log().empty())
        TakeLog("");
}

TEST_F(AbsurdStoryTest, ACallbackMayLoadTheNextStoryOrEndEverything)
{
    files.push_back({"one.prefab", "{}"});
    files.push_back({"two.prefab", "{}"});
    Offer(files);
    auto* story = SceneObject::Make("story")->AddComponent<StoryComponent>();
    int completed = 0;
    story->onProgress.Add(
        [&](float part)
        {
            // The next load begins inside the progress call of the first, which is thereby given
            // up and must not complete.
            if (part == 1 && story->curObj() && story->curObj()->name() == "one")
                story->LoadAsset("two.prefab");
        });
    story->onComplete.Add(
        [&]
        {
            ++completed;
            EXPECT_TRUE(story->curObj());
        });
    story->LoadAsset("one.prefab");
    StepUntil([&] { return story->curObj() && story->curObj()->name() == "two"; });
    Steps(3);
    EXPECT_EQ(completed, 1) << "the story that was given up does not count";
    // The handler destroys the object whose component is just calling it.
    story->onComplete = [&] { DestroyNow(story->sceneObject()); };
    story->LoadAsset("");
    Steps(3);
}
} // namespace

#include "client/gui/texts/FontTest.h"
#include "client/gui/texts/XSimpleTypeEffect.h"
#include "engine/ui/Shadow.h"
#include "tests/engine/ui/UIFixture.h"

using XGUI::XTextMesh;

namespace
{
class TypingTest : public UITest
{
protected:
    void SetUp() override
    {
        UITest::SetUp();
        text = &Add<XTextMesh>("text");
        typing = text->AddComponent<XSimpleTypeEffect>();
        typing->secondPerChar = 0;
        typing->onComplete.Add([this] { ++completed; });
    }
    /// What shows after each of the next frames, up to the end.
    std::vector<std::string> Typed(const std::string& content)
    {
        typing->Play(content);
        std::vector<std::string> shown;
        while (!typing->isDone() && shown.size() < 100)
        {
            Step();
            shown.push_back(text->text());
        }
        return shown;
    }

    XTextMesh* text = nullptr;
    XSimpleTypeEffect* typing = nullptr;
    int completed = 0;
};
} // namespace

TEST_F(TypingTest, ColouredPartsShowInTheirColourWhileTheyAreTyped)
{
    using testing::ElementsAre;
    EXPECT_THAT(Typed("你<i>"), ElementsAre("你", "你<", "你<i", "你<i>"));
    typing->UseColorCode = true;
    const std::string tag = "<Color=#ff0000>", end = "</color>";
    EXPECT_THAT(Typed("ab" + tag + "cd</color>e"),
                ElementsAre("a", "ab", "ab" + tag + "c" + end, "ab" + tag + "cd" + end,
                            "ab" + tag + "cd" + end, "ab" + tag + "cd" + end + "e"));
    EXPECT_THAT(Typed("<color=red>a</color>"), ElementsAre("<color=red>a</color>", "<color=red>a</color>"));
    EXPECT_THAT(Typed("1<2"), ElementsAre("1", "1<", "1<2"));
    EXPECT_EQ(completed, 0) << "told in the frame after";
}

TEST_F(TypingTest, ItTakesItsTimeAndTellsOnceWhenItIsDone)
{
    Clock::setTimeScale(0); // real time counts
    typing->secondPerChar = 0.1f;
    typing->Play("abc");
    Steps(9);
    EXPECT_EQ(text->text(), "a");
    typing->Finish();
    EXPECT_EQ(text->text(), "abc");
    EXPECT_EQ(completed, 0);
    Steps(3);
    EXPECT_EQ(completed, 1);

    typing->onComplete = [] { throw std::runtime_error("no listener"); };
    typing->Play();
    EXPECT_EQ(text->text(), "");
    typing->Finish();
    Step();
    TakeLog("no listener");
    Clock::setTimeScale(1);
}

TEST_F(TypingTest, SamplesOfEffectsStackInColumns)
{
    auto& bench = *SceneObject::Make("bench")->AddComponent<FontTest>();
    bench.outlineTrans = Add<RectTransform>("outlines").transform();
    bench.mixrans = Add<RectTransform>("both").transform();
    bench.template1 = bench.template2 = bench.template3 = text->sceneObject();
    auto look = New<Material>();
    look->SetFloat("_OutlineWidth", 0.5f);
    bench.outline1 = bench.mix2 = look;

    bench.AddOutline(true);
    bench.AddDefault1();
    bench.AddMix(false);
    bench.AddDefault3();
    ASSERT_EQ(bench.oulineCount, 2);
    auto sample = [](Transform* column, int index)
    { return column->GetChild(index)->GetComponent<XTextMesh>(); };
    const Material& outline = *sample(bench.outlineTrans, 0)->fontMaterial();
    EXPECT_TRUE(outline.IsKeywordEnabled("OUTLINE_ON") && !outline.IsKeywordEnabled("UNDERLAY_ON"));
    EXPECT_EQ(outline.GetFloat("_OutlineWidth") + outline.GetFloat("_OutlineWidthEX"), 2);
    EXPECT_EQ(look->GetFloat("_OutlineWidth"), 0.5f);
    EXPECT_EQ(sample(bench.outlineTrans, 1)->rectTransform()->anchoredPosition(), Vector2(0, -20));
    const Material& both = *sample(bench.mixrans, 0)->fontMaterial();
    EXPECT_TRUE(both.IsKeywordEnabled("OUTLINE_ON") && both.IsKeywordEnabled("UNDERLAY_ON"));
    EXPECT_EQ(sample(bench.mixrans, 1)->sceneObject()->GetComponents(ClassOf<Shadow>()).size(), 2u);

    bench.Clear1();
    EXPECT_EQ(bench.outlineTrans->childCount() + bench.oulineCount, 0);
    EXPECT_EQ(bench.mixCount, 2);
}

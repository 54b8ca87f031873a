/*
 * Fills the two columns of a text sample bench and looks at how each sample was made. Samples with
 * an outline or a shadow get them from a material with keywords, or from components on the object.
 * The columns have their own counters, which also belong to the placing and clearing of samples.
 * Everything is checked right after the calls, without a frame in between.
 */
#include "client/devtools/FontTest.h"
#include "client/gui/texts/XTextMesh.h"
#include "engine/ui/Shadow.h"
#include "tests/engine/ui/UIFixture.h"

using XGUI::XTextMesh;
using TextSamplesTest = UITest;

TEST_F(TextSamplesTest, StackInColumns)
{
    XTextMesh* text = &Add<XTextMesh>("text");
    auto& bench = *SceneObject::Make("bench")->AddComponent<FontTest>();
    bench.outlineTrans = Add<RectTransform>("outlines").transform();
    bench.mixrans = Add<RectTransform>("both").transform();
    // One text serves as the template for all three kinds, so differences between samples come
    // from the bench.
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
    // The width may be divided between the two properties, so their sum is what counts.
    EXPECT_EQ(outline.GetFloat("_OutlineWidth") + outline.GetFloat("_OutlineWidthEX"), 2);
    // The given material keeps its 0.5: a sample must change a copy, because this one is shared by
    // both columns.
    EXPECT_EQ(look->GetFloat("_OutlineWidth"), 0.5f);
    // Samples go downwards, and the one at index 1 lies 20 below the start.
    EXPECT_EQ(sample(bench.outlineTrans, 1)->rectTransform()->anchoredPosition(), Vector2(0, -20));
    const Material& both = *sample(bench.mixrans, 0)->fontMaterial();
    EXPECT_TRUE(both.IsKeywordEnabled("OUTLINE_ON") && both.IsKeywordEnabled("UNDERLAY_ON"));
    EXPECT_EQ(sample(bench.mixrans, 1)->sceneObject()->GetComponents(ClassOf<Shadow>()).size(), 2u);

    bench.Clear1();
    // Neither number can be negative, so a sum of zero means that both are zero. The other column
    // keeps its two samples.
    EXPECT_EQ(bench.outlineTrans->childCount() + bench.oulineCount, 0);
    EXPECT_EQ(bench.mixCount, 2);
}

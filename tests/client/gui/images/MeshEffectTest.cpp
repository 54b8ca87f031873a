/*
 * Checks components that rewrite a graphic's vertices after it has built them: a colour gradient,
 * a faded reflection and extra letter spacing. Each test lays out one graphic, steps so that the
 * mesh is built, and compares single corners by index. The indices depend on the vertex order,
 * which differs between text and images. Changes made later need another Step before they show in
 * the mesh.
 */
#include "client/gui/images/GradientEffect.h"
#include "client/gui/images/ReflectionEffect.h"
#include "client/gui/texts/TextSpacing.h"
#include "engine/ui/Image.h"
#include "tests/engine/ui/UIFixture.h"
#include "tests/support/Bundles.h"

namespace
{
class MeshEffectTest : public UITest
{
protected:
    // Returns a copy, so corners taken earlier can be compared after the mesh is rebuilt.
    static std::vector<Vertex> Corners(const Graphic& graphic) { return graphic.mesh().vertices; }
};
} // namespace

TEST_F(MeshEffectTest, AGradientSpansTheWholeGraphicAndHidesItsOwnColour)
{
    auto& text = Add<Text>("text", {200, 100});
    text.setFont(Font::Packaged());
    text.setText("A\nB");
    text.setColor({0, 1, 0, 0.5f});
    auto& gradient = *text.AddComponent<GradientEffect>();
    gradient.setTopColor({1, 0, 0, 1});
    gradient.setBottomColor({0, 0, 1, 1});
    Step();
    const Color32 red{255, 0, 0, 255}, blue{0, 0, 255, 255};
    // Glyphs run from the upper left clockwise; the line feed has a quad too.
    EXPECT_EQ(Corners(text)[0].color, red);
    // The gradient runs over both lines, so the foot of the A is not yet at the bottom colour. The
    // B is the third quad, and its lower right corner is vertex 10.
    EXPECT_NE(Corners(text)[2].color, blue);
    EXPECT_EQ(Corners(text)[2 * 4 + 2].color, blue);

    gradient.SetGray(true);
    Step();
    EXPECT_EQ(Corners(text)[0].color, (Color32{225, 225, 225, 255}));
    // Set while grey: the new colour must be kept and appear once grey is off.
    gradient.setBottomColor({0, 1, 0, 1});
    EXPECT_EQ(ToColor32(gradient.topColor()), (Color32{225, 225, 225, 255})) << "the other one stays grey";
    gradient.SetGray(false);
    Step();
    EXPECT_EQ(Corners(text)[0].color, red);
    EXPECT_EQ(Corners(text)[2 * 4 + 2].color, (Color32{0, 255, 0, 255}));

    SceneObject* object = ObjectFromJson(R"({"rect": {}, "components": [{"type": "Image"},
        {"type": "GradientEffect", "fields": {"m_Direction": "Horizontal", "_topColor": [1, 0, 0, 1]}}]})");
    object->transform()->SetParent(canvas->transform(), false);
    Step();
    auto corners = Corners(*object->GetComponent<Image>());
    // An image starts at its lower left corner, so corner 0 is on the left and corner 2 on the
    // right. The second colour is not given and defaults to opaque black.
    EXPECT_EQ(corners[0].color, red);
    EXPECT_EQ(corners[2].color, (Color32{0, 0, 0, 255}));
}

TEST_F(MeshEffectTest, AReflectionFadesWithTheDistanceFromItsAxis)
{
    auto& box = Add<RectTransform>("box", {500, 500}, {0, 7});
    auto& image = Add<Image>("image", {100, 200}, {0, 150}, &box);
    // 150 above the axis: from 50 to 250.
    ReflectionEffect::SetChildrenReflected(box, {0, 7, 0}, 200);
    Step();
    auto corners = Corners(image);
    ASSERT_EQ(corners.size(), 12u);
    // The lower left corner is 50 above the axis, so its reflection is 50 below, at -50 - 150 =
    // -200 in the image's own space. Its alpha is 1 - 50 / 200 = 0.75, or 191 of 255. The upper
    // corner is 250 away, beyond the fading distance of 200, so its alpha stops at 0.
    EXPECT_EQ(corners[6].position, Vector3(-50, -200, 0)); // of the lower left corner at -100
    EXPECT_EQ(corners[6].color.a, 191);
    EXPECT_EQ(corners[7].position, Vector3(-50, -400, 0));
    EXPECT_EQ(corners[7].color.a, 0);
    // The effect goes to the children, not to the object that was passed.
    EXPECT_EQ(box.GetComponent<ReflectionEffect>(), nullptr);
}

TEST_F(MeshEffectTest, SpacingCountsAnewInEachLine)
{
    auto& text = Add<Text>("text", {200, 100});
    text.setFont(Font::Packaged());
    text.setText("天bc\nde");
    Step();
    auto before = Corners(text);
    LuaState::Set("spacing", Ref<TextSpacing>(text.AddComponent<TextSpacing>()));
    Step();
    // The component has already run once, so the script's change must by itself cause the rebuild.
    Lua("spacing._textSpacing = 2");
    Step();
    auto after = Corners(text);
    // Each character moves by 2 for every one before it in its line. The line feed counts as the
    // fourth, and then d starts again at 0. The first character takes several bytes but counts
    // once.
    const float moved[] = {0, 2, 4, 6, 0, 2};
    ASSERT_EQ(after.size(), std::size(moved) * 4);
    for (std::size_t i = 0; i < after.size(); ++i)
        EXPECT_FLOAT_EQ(after[i].position.x - before[i].position.x, moved[i / 4]) << i;

    Add<Image>("image").AddComponent<TextSpacing>();
    Step();
    TakeLog("Missing Text component");
}

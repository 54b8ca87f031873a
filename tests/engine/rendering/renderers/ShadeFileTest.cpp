/*
 * Packs a small scene together with a recipe for a shade texture, and checks the light that the
 * packing bakes for the ground. One test opens the written bytes as a bundle and reads single
 * pixels; the other expects the packing to fail with a message. Both use one helper, and only the
 * recipe differs.
 */
#include "engine/assets/Bundle.h"
#include "engine/assets/BundleWriter.h"
#include "engine/rendering/textures/Texture.h"
#include "tests/engine/rendering/RenderFixture.h"

namespace
{
/// A board over a yard of ten metres, in the light of an afternoon.
constexpr std::string_view c_yard = R"({"objects": [
    {"name": "Sun", "rotation": [45, 0, 0], "components": [{"type": "Light", "fields": {"type": "Directional"}}]},
    {"name": "Yard", "scale": [5, 1, 5], "components": [
        {"type": "MeshFilter", "fields": {"mesh": {"asset": "plate.mesh"}}},
        {"type": "MeshRenderer", "fields": {"materials": [{"asset": "yard.mat"}]}}]},
    {"name": "Board", "position": [0, 2, 0], "components": [
        {"type": "MeshFilter", "fields": {"mesh": {"asset": "plate.mesh"}}}, {"type": "MeshRenderer"}]},
    {"name": "Glass", "position": [-3, 2, 0], "components": [
        {"type": "MeshFilter", "fields": {"mesh": {"asset": "plate.mesh"}}},
        {"type": "MeshRenderer", "fields": {"castsShadows": false}}]}
]})";
constexpr std::string_view c_plate = R"({
    "vertices": [[-1, 0, -1], [-1, 0, 1], [1, 0, 1], [1, 0, -1]], "uv2": [[0, 0], [0, 1], [1, 1], [1, 0]],
    "subMeshes": [{"triangles": [0, 1, 2, 0, 2, 3]}]})";

class ShadeFileTest : public RenderTest
{
protected:
    // The scene goes into a bundle of its own, so a recipe in "maps" has to find it across
    // bundles. A fault in the baking comes back as the error of Write.
    static Result<std::string> Pack(const std::string& recipe)
    {
        BundleWriter writer;
        writer.Add("maps", "plate.mesh", std::string(c_plate));
        writer.Add("maps", "land.shader", R"({"shaderName": "X_Shader/B_Scene/Terrain-Full-PBR"})");
        writer.Add(
            "maps", "yard.mat",
            R"({"shader": {"asset": "land.shader"}, "textures": {"_ShadeTex": {"asset": "yard.shade"}}})");
        writer.Add("maps", "yard.shade", recipe);
        writer.Add("scenes", "yard.scene", std::string(c_yard));
        return writer.Write("maps");
    }
};
} // namespace

TEST_F(ShadeFileTest, PackingBakesWhereTheSunDoesNotComeThrough)
{
    const Result<std::string> maps = Pack(R"({"scene": "yard.scene", "ground": "Yard", "size": 100})");
    ASSERT_TRUE(maps) << maps.error();
    const Ref<Bundle> bundle = *Bundle::OpenBytes(*maps);
    const auto* shade = bundle->Load<Texture>("yard.shade");
    ASSERT_TRUE(shade);
    // 100 pixels over 10 metres make 10 for each metre, counted from the corner at -5, so x 0 and
    // z 2 fall on pixel 50, 70.
    const auto lightAt = [&](float x, float z)
    { return shade->GetPixel(static_cast<int>((x + 5) * 10), static_cast<int>((z + 5) * 10)).r; };
    // At 45 degrees the shadow of a board 2 metres up moves 2 metres along z. It covers x from -1
    // to 1 and z from 1 to 3, which puts x = 1 right on its edge.
    EXPECT_EQ(lightAt(0, 2), 0) << "as far behind the board as that is high";
    EXPECT_EQ(lightAt(0, 0), 1) << "right below it";
    EXPECT_EQ(lightAt(-3, 2), 1) << "behind glass";
    EXPECT_NEAR(lightAt(1, 2), 0.5f, 0.3f) << "edges are soft";
}

TEST_F(ShadeFileTest, ARecipeThatCannotBeBakedIsAFault)
{
    // In turn: a ground that the scene lacks, a scene that no bundle has, a size without pixels,
    // and JSON that is not an object.
    for (const char* recipe :
         {R"({"scene": "yard.scene", "ground": "Street"})", R"({"scene": "town.scene", "ground": "Yard"})",
          R"({"scene": "yard.scene", "ground": "Yard", "size": 0})", "[]"})
    {
        const Result<std::string> maps = Pack(recipe);
        ASSERT_FALSE(maps) << recipe;
        EXPECT_THAT(maps.error(), testing::HasSubstr("yard.shade: ")) << recipe;
    }
}

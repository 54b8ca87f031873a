/*
 * Packs small content files into a bundle, loads them by name and compares the objects with the
 * values in their JSON. The prefab is then instantiated and drawn for one frame, which shows that
 * its references to other files hold as far as the draw record.
 */
#include "engine/rendering/Font.h"
#include "engine/rendering/MeshRenderer.h"
#include "engine/rendering/Picture.h"
#include "engine/rendering/PostBloom.h"
#include "engine/rendering/PostProcessProfile.h"
#include "engine/rendering/Sprite.h"
#include "tests/engine/rendering/RenderFixture.h"
#include "tests/support/Bundles.h"

class RenderingAssetsTest : public RenderTest
{
};

TEST_F(RenderingAssetsTest, ContentBringsShadersMaterialsMeshesAndLooks)
{
    // The files refer to one another by full file name: the prefab to mesh and material, the
    // material to shader and picture. The loads below leave the extension out.
    Ref<Bundle> bundle = OpenBundle(
        {{"charactar-pbr-standard.shader", R"({"shaderName": "X_Shader/C_Charactar/PBR/Standard"})"},
         {"body.mat", R"({"shader": {"asset": "charactar-pbr-standard.shader"}, "renderQueue": 2100,
                          "vectors": {"_Color": [1, 0.5, 0.25, 1]}, "numbers": {"_Cutoff": 0.3},
                          "textures": {"_MainTex": {"asset": "skin.png"}}, "keywords": ["_ALPHATEST_ON"],
                          "tags": {"RenderType": "TransparentCutout"}})"},
         {"skin.png", Pictures::EncodePng(2, 1, std::vector<Color32>(2)), R"({"filterMode": "Point"})"},
         {"leaf.mesh", R"({"vertices": [[0, 0, 0], [0, 2, 0], [1, 0, 0]], "uv": [[0, 0], [0, 1], [1, 0]],
                           "subMeshes": [{"triangles": [0, 1, 2]}]})"},
         {"dusk.asset", R"({"type": "PostProcessProfile", "fields": {"settings": [{"type": "PostBloom",
                            "fields": {"enabled": {"value": true, "isOverridden": true}}}]}})"},
         {"leaf.prefab", R"({"components": [
             {"type": "MeshFilter", "fields": {"mesh": {"asset": "leaf.mesh"}}},
             {"type": "MeshRenderer", "fields": {"materials": [{"asset": "body.mat"}], "sortingOrder": 4}}]})"}});
    auto* material = bundle->Load<Material>("body");
    ASSERT_TRUE(material);
    EXPECT_EQ(material->shader(), Shader::Find("X_Shader/C_Charactar/PBR/Standard"));
    EXPECT_EQ(material->color(), (Color{1, 0.5f, 0.25f, 1}));
    EXPECT_EQ(material->GetFloat("_Cutoff"), 0.3f);
    EXPECT_EQ(material->mainTexture()->filterMode, FilterMode::Point);
    EXPECT_TRUE(material->IsKeywordEnabled("_ALPHATEST_ON"));
    EXPECT_EQ(material->renderQueue(), 2100);
    EXPECT_EQ(material->GetTag("RenderType"), "TransparentCutout");
    EXPECT_TRUE(bundle->Load<PostProcessProfile>("dusk")->Get<PostBloom>()->enabled.value);

    AddCamera("camera");
    // "leaf" names both a prefab and a mesh, so the requested type decides which one is loaded.
    Instantiate(bundle->Load<SceneObject>("leaf"));
    Step();
    // The instance is recorded under the prefab's name with "(Clone)" added.
    const RecordedStep& draw = Find(RecordedStep::Draw, "leaf(Clone)");
    EXPECT_EQ(draw.material, material);
    EXPECT_EQ(draw.sortingOrder, 4);
    // The vertices reach from 0 to 1 in x and from 0 to 2 in y and lie flat in z, hence (1, 2, 0).
    EXPECT_EQ(bundle->Load<Mesh>("leaf")->bounds().size(), Vector3(1, 2, 0));
}

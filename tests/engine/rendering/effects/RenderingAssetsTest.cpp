/*
 * Checks that content files turn into working rendering assets. Small bundles written in the tests
 * show that values and references arrive, and that faulty content is named in the log while
 * drawing goes on. The game's own shader folder is packed as well and compared with the engine's
 * shader table.
 */
#include "engine/assets/ContentFiles.h"
#include "engine/io/Files.h"
#include "engine/rendering/effects/PostBloom.h"
#include "engine/rendering/effects/PostProcessProfile.h"
#include "engine/rendering/effects/PostProcessResources.h"
#include "engine/rendering/materials/ShaderTable.h"
#include "engine/rendering/renderers/MeshRenderer.h"
#include "engine/rendering/text/Font.h"
#include "engine/rendering/textures/Picture.h"
#include "engine/rendering/textures/Sprite.h"
#include "tests/engine/rendering/RenderFixture.h"
#include "tests/support/Bundles.h"
#include "tools/studio/Sketch.h"

class RenderingAssetsTest : public RenderTest
{
};

TEST_F(RenderingAssetsTest, ContentBringsShadersMaterialsMeshesAndLooks)
{
    // Each entry is a file name and its content; the picture also carries settings as a third
    // part. Material, prefab and mesh find one another through the "asset" names, so renaming a
    // file here means changing its references too.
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
    // The profile is asked by type for its effect, so this also shows that the "type" text in the
    // JSON led to the right class.
    EXPECT_TRUE(bundle->Load<PostProcessProfile>("dusk")->Get<PostBloom>()->enabled.value);

    AddCamera("camera");
    // The object is loaded by the name "leaf", which the mesh shares; the type asked for keeps
    // them apart. Its copy draws as "leaf(Clone)".
    Instantiate(bundle->Load<SceneObject>("leaf"));
    Step();
    const RecordedStep& draw = Find(RecordedStep::Draw, "leaf(Clone)");
    // The same material object is expected, not an equal one: the prefab's reference and the load
    // by name must lead to one asset.
    EXPECT_EQ(draw.material, material);
    EXPECT_EQ(draw.sortingOrder, 4);
    EXPECT_EQ(bundle->Load<Mesh>("leaf")->bounds().size(), Vector3(1, 2, 0));
}

TEST_F(RenderingAssetsTest, TheShaderBundleHoldsAllThatTheGameAsksForByName)
{
    std::vector<ContentFile> files;
    const Result<std::vector<ContentFileName>> found = ContentFiles::Find("content", "shaders/");
    for (const ContentFileName& name : *found)
    {
        const std::string path = "content/" + name.path;
        // The settings beside a file are optional: without a ".json" the text is empty. The file
        // itself must be readable.
        ContentFile& file = files.emplace_back(name.name, *Files::ReadText(path),
                                               Files::ReadText(path + ".json").ValueOr(""));
        if (!file.name.ends_with(Sketch::c_extension))
            continue;
        // A sketch is the source of an asset, not the asset. Its extension is cut off first, since
        // Draw is given the final name, and then the drawn result takes the place of the source.
        file.name.resize(file.name.size() - Sketch::c_extension.size());
        file.content = *Sketch::Draw(file.content, file.name);
    }
    Ref<Bundle> bundle = OpenBundle(files);
    std::set<std::string> shaders;
    // Loading as Shader yields null for names of other types, which skips them. Each shader found
    // must be in the engine's table, and the set refuses a second one of the same name.
    for (const std::string& name : bundle->names())
        if (auto* shader = bundle->Load<Shader>(name))
        {
            EXPECT_TRUE(FindShaderEntry(shader->name())) << name;
            EXPECT_TRUE(shaders.insert(shader->name()).second) << name << " repeats another one";
        }
    // The other direction: an entry in the table must be found by its name.
    for (const ShaderEntry& entry : ShaderEntries())
        EXPECT_TRUE(Shader::Find(entry.name)) << entry.name;

    // Only the first pair names its type, from which that of the whole list is deduced. Each
    // property is one that the material's shader has to offer.
    for (auto [name, property] : {std::pair("FastShadowsProj", "_ShadowTex"),
                                  {"DissolveEffect", "_DissolveParameter"},
                                  {"InvisibleEffect", "_MainTex"},
                                  {"GUIAvatarSoft", "_MainTex"},
                                  {"ModelStencilMat", "_StencilComp"},
                                  {"GUIDistort", "_MainTex"},
                                  {"FadeAnimeViaTexture", "_FadeParam"}})
    {
        auto* material = bundle->Load<Material>(name);
        EXPECT_TRUE(material && material->name() == name && material->HasProperty(property)) << name;
    }
    auto* resources = bundle->Load<PostProcessResources>("PostProcessResources");
    ASSERT_TRUE(resources);
    EXPECT_EQ(resources->GetShader("grayScale"), Shader::Find("Hidden/Custom/Grayscale"));
    EXPECT_EQ(resources->GetShader("radiaBlur"), Shader::Find("Hidden/Custom/RadialBlur"));

    // Counts different red values, so a blank or flat picture fails. An 8 by 8 dither pattern has
    // 64 cells, and 64 shades mean that no two of them are alike.
    for (auto [name, leastShades] : {std::pair("BayerDither8x8", 64u), {"PerlinNoise", 100u}})
    {
        auto* texture = bundle->Load<Texture>(name);
        ASSERT_TRUE(texture) << name;
        std::set<int> shades;
        for (Color32 pixel : texture->pixels())
            shades.insert(pixel.r);
        EXPECT_GE(shades.size(), leastShades) << name;
    }
}

TEST_F(RenderingAssetsTest, FaultsOfContentAreNamed)
{
    // Three faults: a shader name the engine does not know, a material without a shader and a mesh
    // without vertices. Each is put on a cube and drawn, and each has to leave a message with the
    // asset's name.
    Ref<Bundle> bundle = OpenBundle({{"odd.shader", R"({"shaderName": "X_Shader/None"})"},
                                     {"odd.mat", R"({"shader": {"asset": "odd.shader"}})"},
                                     {"bare.mat", "{}"},
                                     {"empty.mesh", "{}"}});
    AddCamera("camera");
    AddCube("odd", {0, 0, 0}, bundle->Load<Material>("odd"));
    AddCube("bare", {0, 0, 0}, bundle->Load<Material>("bare"));
    AddCube("empty")->GetComponent<MeshFilter>()->setSharedMesh(bundle->Load<Mesh>("empty"));
    Steps(2);
    // The unknown shader does not make the cube vanish: it is still recorded, and as the first
    // draw.
    EXPECT_EQ(Drawn()[0], "odd") << "in a plain shader";
    EXPECT_NE(TakeLog("\"odd\" asks for the shader \"X_Shader/None\""), "");
    EXPECT_NE(TakeLog("The mesh \"empty\" has no vertices"), "");
    EXPECT_NE(TakeLog("The material \"bare\" has no shader"), "");
}

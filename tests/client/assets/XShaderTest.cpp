/*
 * Checks how shaders, materials and other assets of one bundle become available by name once an
 * XShader component has started. The bundle is written to the package folder first, since the
 * component begins to load it when it is added. Results are then read through static functions,
 * from C++ and from Lua. A second test leaves the bundle out and expects logged errors and no
 * success.
 */
#include "client/assets/XShader.h"

#include "client/assets/AssetBundleManager.h"
#include "client/assets/AssetManager.h"
#include "client/assets/DefaultAssetLoaderOptions.h"
#include "engine/rendering/materials/ShaderGlobals.h"
#include "tests/client/ClientFixture.h"
#include "tests/support/Bundles.h"

using namespace AssetManagement;

namespace
{
class ShaderBundle : public DefaultAssetLoaderOptions
{
public:
    // All asset names lead to one bundle, so no manifest is needed to find it.
    std::string GetAssetBundleName(const std::string&) const override { return "shaders"; }
    bool IsEditorLoad(const std::string&) const override { return false; }
};

class XShaderTest : public ClientTest
{
protected:
    void SetUp() override
    {
        ClientTest::SetUp();
        options = New<ShaderBundle>();
        AssetManager::Instance()->Initialize(options);
    }

    Ref<ShaderBundle> options;
};

TEST_F(XShaderTest, AllOfTheBundleIsFoundByName)
{
    const std::string deferred = "X_Shader/C_Charactar/PBR/Standard";
    // Shaders are looked up by the shaderName inside them, not by file name, while the material
    // and the text are found by file name without its ending. The material with a blank in its
    // name is packed to show that GetMaterial does not give it out.
    WriteFile(options->GetBuildinAssetPath("shaders"),
              BundleBytes({{"default-texture.shader", R"({"shaderName": "X_Shader/C_Charactar/Grey"})"},
                           {"charactar-pbr-standard-xray.shader", R"({"shaderName": ")" + deferred + "\"}"},
                           {"body.mat", R"({"shader": {"asset": "default-texture.shader"}})"},
                           {"x_shader_b_scene_light blinnphong.mat", "{}"},
                           {"notes.txt", "text"}},
                          "shaders"));
    int finished = 0;
    XShader::onShaderInitFinish.Add([&] { ++finished; });
    EXPECT_FALSE(XShader::GetShader(deferred));
    Ref<XShader> shaders = SceneObject::Make("shaders")->AddComponent<XShader>();
    WaitUntil([] { return XShader::isInitSuccessful.stored(); });
    EXPECT_EQ(finished, 1);
    EXPECT_EQ(shaders->progress, 1);
    EXPECT_TRUE(XShader::GetShader(XShader::SHADER_NAME_GREY));
    EXPECT_TRUE(XShader::GetMaterial("body"));
    EXPECT_TRUE(XShader::GetOther("notes"));
    EXPECT_FALSE(XShader::GetMaterial("x_shader_b_scene_light blinnphong"));
    EXPECT_FALSE(XShader::GetShader("x"));

    Ref<Shader> late = XShader::GetShader(deferred);
    EXPECT_TRUE(late);
    EXPECT_EQ(Lua("return native.XShader.GetShader('" + deferred + "') ~= nil"), "true");
    // 160 seconds pass without a holder giving anything back. An ordinary bundle that nobody holds
    // goes after five.
    Steps(4, 40);
    EXPECT_TRUE(late); // the bundle stays
    EXPECT_EQ(AssetBundleManager::Instance()->XAssetBundleMap().size(), 1u);

    const auto time = static_cast<float>(Clock::realTime());
    // The time is read after the last step and no frame may come in between, or the values would
    // differ. At 200 seconds the vector is (10, 200, 400, 600).
    EXPECT_EQ(ShaderGlobals::GetVector(PropertyId("_XTime")), Vector4(time / 20, time, 2 * time, 3 * time));
}

TEST_F(XShaderTest, AMissingBundleLeavesItUnfinished)
{
    SceneObject::Make("shaders")->AddComponent<XShader>();
    WaitUntil([] { return AssetBundleManager::Instance()->Error().contains("shaders"); });
    // The manager knows of the error first. The component gets a few frames to notice it and write
    // its own message.
    Steps(3);
    TakeLog("本地文件异常修复");
    TakeLog("XShader::InitShaders  AssetBundleDownloader error");
    EXPECT_FALSE(XShader::isInitSuccessful);
}
} // namespace

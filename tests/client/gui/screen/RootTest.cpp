/*
 * Checks how the root of the interface is built, scaled and cleared. Initialize makes the camera
 * and the event system at once, and later frames add one layer after another, so the tests choose
 * how many steps to run before they look. Scripts claim layers by number with LuaInitLayer, and
 * Clearunnecessary drops the unclaimed ones.
 */
#include "client/core/XCamera.h"
#include "client/core/XConfig.h"
#include "client/gui/base/XDefine.h"
#include "client/gui/screen/XGUICamera.h"
#include "client/gui/screen/XGUIManager.h"
#include "engine/assets/Resources.h"
#include "engine/device/Screen.h"
#include "engine/objects/Layers.h"
#include "engine/rendering/camera/Camera.h"
#include "engine/rendering/light/Environment.h"
#include "engine/rendering/materials/ShaderGlobals.h"
#include "tests/support/Bundles.h"
#include "tests/support/Fixture.h"

namespace
{
class RootTest : public FrameTest
{
protected:
    XGUIManager& Root() { return *XGUIManager::Instance(); }
    // Needs root3d, which is still null right after Initialize, so at least one step has to come
    // first.
    int LayerCount() { return Root().root3d->childCount(); }
};

TEST_F(RootTest, BuildsItselfLayerByLayer)
{
    Root().Initialize();
    EXPECT_TRUE(Root().eventSystem && Root().camera3d && !Root().root3d);
    EXPECT_EQ(XCamera::guiCamera(), Root().camera3d);
    Step();
    EXPECT_EQ(LayerCount(), 1);
    Step();
    EXPECT_EQ(LayerCount(), 2);
    Steps(40);
    EXPECT_EQ(LayerCount(), 25);
    auto* last = Root().root3d->GetChild(24)->GetComponent<Canvas>();
    EXPECT_EQ(last->sortingOrder(), 24);
    EXPECT_EQ(last->rectTransform()->size(), Vector2(1280, 720));
    EXPECT_EQ(last->sceneObject()->layer(), Layers::c_ui);

    // Number 70 lies beyond the 25 layers and is made on demand. After the clearing, numbers count
    // from 0 again: mail was claimed as 3 and is what number 0 finds below.
    Lua("local root = native.XGUIManager.Instance "
        "mail = root:LuaInitLayer(3, 'mail', 10, 1) shop = root:LuaInitLayer(70, 'shop', 90, 1) "
        "root:Clearunnecessary()");
    Step();
    EXPECT_EQ(LayerCount(), 2);
    EXPECT_EQ(Lua("return mail.name .. mail.sortingOrder .. shop.name .. shop.sortingOrder"), "mail10shop90");
    EXPECT_EQ(Lua("return native.XGUIManager.Instance:LuaInitLayer(-1, 'x', 1, 1)"), "nil");
    TakeLog("No layer -1");
    // The chunk opens with a line break, so the call stands on its second line, and the warning
    // has to name that place.
    Lua("\nnative.XGUIManager.Instance:LuaInitLayer(0, 'post', 10, 1)");
    EXPECT_THAT(TakeLog("Layer 0"), testing::HasSubstr("test:2: Layer 0 is \"mail\" already"));
}

TEST_F(RootTest, CanStopBeforeAllLayersStand)
{
    Root().Initialize();
    Steps(3);
    Root().LuaInitLayer(1, "kept", 5, 1);
    // Building is still under way here, so clearing has to stop it too; otherwise the next five
    // steps would add layers to the claimed one.
    Root().Clearunnecessary();
    Steps(5);
    EXPECT_EQ(LayerCount(), 1);
}

TEST_F(RootTest, LayersCanScaleByThemselves)
{
    // Set before Initialize, as it decides whether root3d gets a canvas or each layer is a root
    // canvas with its own scaler.
    Root().scaleModeFree = true;
    Root().Initialize();
    Steps(2);
    EXPECT_EQ(Root().root3d->GetComponent<Canvas>(), nullptr);
    Canvas* layer = Root().LuaInitLayer(0, "free", 4, 0);
    EXPECT_TRUE(layer->isRootCanvas());
    EXPECT_EQ(layer->GetComponent<CanvasScaler>()->scaleMode(), ScaleMode::Constant);
    EXPECT_EQ(layer->worldCamera(), Root().camera3d);
}

TEST_F(RootTest, FitsNarrowScreensByTheirWidth)
{
    // 1760 x 1000 is 1.76, just narrower than 16:9 (1.778), and gives 0, which fits the width;
    // 1920 x 1080 gives 1, which fits the height.
    const std::tuple<int, int, float> cases[] = {
        {1760, 1000, 0}, {1920, 1080, 1}, {1024, 768, 0}, {2400, 1080, 1}};
    for (auto [width, height, match] : cases)
    {
        Screen::SetActual(width, height);
        EXPECT_EQ(XGUIManager::MatchWidthOrHeight(), match) << width << " x " << height;
    }
}

TEST_F(RootTest, ShowsTheSplashPictureUntilToldOtherwise)
{
    XConfig::s_DefaultConfig = New<XConfig>();
    XConfig::s_DefaultConfig->m_SDKPattern = true;
    Resources::Use(OpenBundle({{"splashImg.prefab", "{}"}}));
    Root().Initialize();
    Root().destorySplashImg(false);
    Step();
    EXPECT_EQ(Root().viewGameObject->transform()->parent(), Root().transform());
    // Told twice within one frame, since a repeat must do no harm.
    Root().destorySplashImg(true);
    Root().destorySplashImg(true);
    Step();
    EXPECT_FALSE(Root().viewGameObject);
    Resources::Use(nullptr);
}

TEST_F(RootTest, TheInterfaceHasNoFogAndNoRimLight)
{
    Root().Initialize();
    Environment::current().fog = true;
    ShaderGlobals::SetColor("_GlobalRimColor", c_white);
    auto* hook = Root().camera3d->GetComponent<XGUICamera>();
    // Called by hand, so no frame has to be drawn. The hook has to remember the fog and the rim
    // colour it finds, or AfterRender could not give them back.
    hook->BeforeRender();
    EXPECT_FALSE(Environment::current().fog);
    EXPECT_EQ(ShaderGlobals::GetColor("_GlobalRimColor"), c_clear);
    hook->AfterRender();
    EXPECT_TRUE(Environment::current().fog);
    EXPECT_EQ(ShaderGlobals::GetColor("_GlobalRimColor"), c_white);
}

TEST_F(RootTest, ScriptsKnowTheLayersOfPages)
{
    EXPECT_EQ(XDefine::s_UILayer, Layers::Find("UI"));
    EXPECT_EQ(XDefine::s_HideLayer, Layers::Find("UIHide"));
    EXPECT_EQ(Lua("native.XDefine() return native.XDefine.s_HideLayer"),
              std::to_string(Layers::Find("UIHide")));
}
} // namespace

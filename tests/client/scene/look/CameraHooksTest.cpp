/*
 * Checks components that change shader globals, ambient light, fog or shadows for the camera they
 * sit on. Each test puts a hook and a Probe on a new camera, steps a frame and compares two views:
 * what the Probe noted while the camera drew, and what the global state holds once the frame is
 * over. A difference between the two shows that the hook put its change back.
 */
#include "client/scene/look/CameraEnvColor.h"
#include "client/scene/look/CameraFakeEnvControll.h"
#include "client/scene/look/CameraGIParameter.h"
#include "client/scene/look/CameraNotFlash.h"
#include "client/scene/look/CameraRendererAmbient.h"
#include "client/scene/look/XEnvironmentSetting.h"
#include "engine/objects/Register.h"
#include "engine/rendering/camera/Camera.h"
#include "engine/rendering/materials/ShaderGlobals.h"
#include "tests/support/Bundles.h"
#include "tests/support/Fixture.h"

namespace
{
/// What holds while its camera draws.
class Probe : public Component, public CameraHook
{
    REGISTERED(Probe)

public:
    void BeforeRender() override
    {
        const Environment& environment = Environment::current();
        ambientLight = environment.ambientLight;
        fogEnd = environment.fogEnd;
        ambientMode = environment.ambientMode;
        shadows = RenderQuality::settings.shadows;
        rim = ShaderGlobals::GetColor("_GlobalRimColor");
        tint = ShaderGlobals::GetColor("_XEnvColor");
        isUntinted = ShaderGlobals::GetFloat("_DisabledXEnvColor") == 1;
    }

    Color ambientLight;
    float fogEnd = 0;
    AmbientMode ambientMode{};
    ShadowQuality shadows{};
    Color rim, tint;
    bool isUntinted = false;
};
REGISTER(Probe, Component) {}

class CameraHooksTest : public FrameTest
{
protected:
    template <class Hook>
    Hook* Add()
    {
        auto* camera = SceneObject::Make("camera")->AddComponent<Camera>();
        auto* hook = camera->AddComponent<Hook>();
        // The probe goes on after the hook, because it has to read the values once the hook has
        // changed them. The member then points to the newest camera's probe, while cameras from
        // earlier calls stay in the scene.
        probe = camera->AddComponent<Probe>();
        return hook;
    }

    static constexpr Color c_red{1, 0, 0, 1};
    Probe* probe = nullptr;
};

TEST_F(CameraHooksTest, EachChangesItsOwnPictureAlone)
{
    ShaderGlobals::SetColor("_GlobalRimColor", c_red);
    const Color light = Environment::current().ambientLight;

    Add<CameraNotFlash>();
    Step();
    EXPECT_EQ(probe->rim, c_clear);
    EXPECT_EQ(ShaderGlobals::GetColor("_GlobalRimColor"), c_red);

    Add<CameraFakeEnvControll>();
    Step();
    EXPECT_TRUE(probe->isUntinted);
    EXPECT_EQ(ShaderGlobals::GetFloat("_DisabledXEnvColor"), 0);

    Add<CameraGIParameter>()->shadowsEnabled = true;
    Step();
    EXPECT_EQ(probe->ambientMode, AmbientMode::Flat);
    EXPECT_EQ(probe->ambientLight, c_white);
    // The ambient light is back after the frame, unlike the shadow quality, which remains at
    // HardOnly.
    EXPECT_EQ(Environment::current().ambientLight, light);
    EXPECT_EQ(RenderQuality::settings.shadows, ShadowQuality::HardOnly) << "for those that follow, too";

    auto* model = Add<CameraRendererAmbient>();
    LuaState::Set("model", Ref<CameraRendererAmbient>(model));
    Lua("model.fogEnabled = true model.fogEnd = 7");
    Step();
    EXPECT_EQ(probe->fogEnd, 7);
    EXPECT_EQ(probe->shadows, ShadowQuality::Disabled);
    EXPECT_EQ(probe->rim, c_clear);
    EXPECT_EQ(Environment::current().fogEnd, 300);
    // The shadow setting was left changed and is shared by the whole process, so later tests need
    // the defaults again.
    RenderQuality::settings = {};
}

TEST_F(CameraHooksTest, ATintFadesInAndStaysForAll)
{
    ShaderGlobals::SetColor("_XEnvColor", c_white);
    auto* fade = Add<CameraEnvColor>();
    LuaState::Set("fade", Ref<CameraEnvColor>(fade));
    Step();
    EXPECT_EQ(probe->tint, c_white) << "nothing was asked for";
    Lua("fade:ToColor(0x00FF0000, 1)"); // its alpha does not count
    Steps(10);
    // Green falls from 1 to 0 within the second asked for, so 0.6 is about four tenths of the way.
    // Until the fade ends only the camera's own picture has the tint. Then the global colour takes
    // it over and the component switches itself off.
    EXPECT_NEAR(probe->tint.g, 0.6f, 0.05f);
    EXPECT_EQ(ShaderGlobals::GetColor("_XEnvColor"), c_white);
    Steps(20);
    EXPECT_EQ(ShaderGlobals::GetColor("_XEnvColor"), c_red);
    EXPECT_FALSE(fade->enabled());

    auto* setting = SceneObject::Make("scene")->AddComponent<XEnvironmentSetting>();
    setting->envColor = {0, 1, 0, 1};
    // The form that takes a Color ignores alpha too: 0 goes in and toColor holds 1.
    Lua("fade:ToColor(native.Color(0, 0, 1, 0), 0.2, 0, 1, 0)");
    EXPECT_EQ(fade->envSystemColor, setting->GetCurColor());
    EXPECT_EQ(fade->toColor, (Color{0, 0, 1, 1}));
}
} // namespace

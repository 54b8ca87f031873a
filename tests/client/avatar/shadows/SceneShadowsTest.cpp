/*
 * Raises the scene's shadow light event with a light turned to 40, 30, 0 and expects the shadow
 * rig to tilt by 40 degrees too, then hides and shows the shadows through ProjectedShadows, whose
 * SetVisible returns the state before the call.
 */
#include "client/avatar/shadows/XProjShadow.h"
#include "client/scene/look/ProjectedShadows.h"
#include "client/scene/scenes/XScene.h"
#include "tests/client/ClientFixture.h"

using SceneShadowsTest = ClientTest;

TEST_F(SceneShadowsTest, ScenesLightAndHideThem)
{
    auto* sun = SceneObject::Make("sun")->AddComponent<Light>();
    sun->transform()->setEulerAngles({40, 30, 0});
    XScene::onShadowLight().Raise(sun);
    XProjShadow* shadows = XProjShadow::Made(false);
    ASSERT_TRUE(shadows);
    EXPECT_NEAR(shadows->transform()->eulerAngles().x, 40, 0.01);

    EXPECT_TRUE(ProjectedShadows::SetVisible(false)) << "as they were";
    EXPECT_FALSE(shadows->shadowVisible());
    EXPECT_FALSE(ProjectedShadows::SetVisible(true));
}

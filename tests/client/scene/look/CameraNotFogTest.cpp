/*
 * Checks that CameraNotFog removes the fog for its own camera and leaves another camera and the
 * global setting alone. A meter on each camera notes the fog flag just before that camera draws.
 */
#include "client/scene/look/CameraNotFog.h"

#include "engine/objects/Register.h"
#include "engine/rendering/camera/Camera.h"
#include "engine/rendering/light/Environment.h"
#include "tests/support/Fixture.h"

namespace
{
class FogMeter : public Component, public CameraHook
{
    REGISTERED(FogMeter)

public:
    void BeforeRender() override { hasFog = Environment::current().fog; }
    bool hasFog = false;
};
REGISTER(FogMeter, Component) {}

using CameraNotFogTest = FrameTest;

TEST_F(CameraNotFogTest, OnlyItsCameraDrawsWithoutFog)
{
    SceneObject *clear = SceneObject::Make("clear"), *plain = SceneObject::Make("plain");
    for (SceneObject* object : {clear, plain})
        object->AddComponent<Camera>();
    for (int i = 0; i < 2; ++i) // as two screens may do that share the camera
        clear->AddComponent("CameraNotFog");
    // The meters follow the CameraNotFog components, so they read the flag after those have acted.
    // With two on one camera the second may find the fog already off, yet the last check wants it
    // on again after the frame.
    auto *inClear = clear->AddComponent<FogMeter>(), *inPlain = plain->AddComponent<FogMeter>();
    Environment::current().fog = true;
    Step();
    EXPECT_FALSE(inClear->hasFog);
    EXPECT_TRUE(inPlain->hasFog);
    EXPECT_TRUE(Environment::current().fog);
}
} // namespace

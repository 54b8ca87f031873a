/*
 * Moves a camera to random places around the position it had on enabling. It ends when the time is
 * up or the component is disabled, and either way EndShake puts the camera back.
 */
#include "client/story/stage/XStoryShakeCamera.h"

#include "engine/objects/Clock.h"
#include "engine/objects/Random.h"
#include "engine/objects/Register.h"

REGISTER(XStoryShakeCamera, Component)
{
    using S = XStoryShakeCamera;
    c.Field<&S::shakeLevel>("shakeLevel");
    c.Field<&S::setShakeTime>("setShakeTime");
    c.Field<&S::shakeFps>("shakeFps");
    c.Field<&S::selfCamera>("selfCamera");
    c.Unused({"isshakeCamera", "fps", "shakeTime", "frameTime", "shakeDelta", "orignalPos"});
}

void XStoryShakeCamera::OnEnable()
{
    isshakeCamera = true;
    shakeTime = setShakeTime;
    // Already more than 1/45 second, so at the default rate the first Update moves the camera.
    frameTime = 0.03f;
    if (selfCamera)
        orignalPos = selfCamera->transform()->localPosition();
}

void XStoryShakeCamera::Update()
{
    if (!selfCamera || !isshakeCamera)
        return;
    const auto seconds = static_cast<float>(Clock::deltaTime());
    shakeTime -= seconds;
    if (shakeTime <= 0)
        return EndShake();
    frameTime += seconds;
    if (frameTime * shakeFps <= 1)
        return;
    frameTime = 0;
    // At level 3, random values of 0 and 1 give -0.005 and 0.01. The offset is added to the
    // remembered position, so steps do not add up.
    const auto offset = [this] { return 0.005f * (shakeLevel * Random::Value() - 1); };
    selfCamera->transform()->setLocalPosition(orignalPos + Vector3(offset(), offset(), 0));
}

void XStoryShakeCamera::EndShake()
{
    isshakeCamera = false;
    if (selfCamera)
        selfCamera->transform()->setLocalPosition(orignalPos);
}

/*
 * Links a story's components to the world's scene: it finds objects, copies templates, sets up
 * cameras and runs timed changes. Find asks the game interface when there is one and otherwise
 * searches below the object "XScene". Blend returns a routine that its caller has to run.
 */
#include "client/story/stage/StoryScene.h"

#include "client/core/EngineExtension.h"
#include "client/core/XSInterface.h"
#include "engine/media/AudioListener.h"
#include "engine/objects/Clock.h"
#include "engine/objects/Scene.h"
#include "engine/rendering/camera/Camera.h"

Object* StoryScene::Find(const Class* kind, const std::string& relative)
{
    if (XSInterface::gameInterface)
        return XSInterface::gameInterface->FindXSceneObject(kind, relative);
    const SceneObject* root = Scenes::FindObject("XScene");
    Transform* found = root ? root->transform()->Find(relative) : nullptr;
    if (!found || !kind)
        return found;
    if (kind == &ClassOf<SceneObject>())
        return found->sceneObject();
    return found->sceneObject()->GetComponent(*kind);
}

SceneObject* StoryScene::Show(const Component& host, const SceneObject* shown, Transform* parent)
{
    const bool isInIt = shown && host.transform()->IsChildOf(shown->transform());
    return shown && !isInIt ? Instantiate(shown, parent) : nullptr;
}

void StoryScene::SetUpCamera(Camera& camera, const std::vector<std::string>& hiddenLayers)
{
    EngineExtension::CloseMask(camera, hiddenLayers);
    camera.farPlane = 10000;
    for (const Ref<Component>& listener : camera.sceneObject()->GetComponents(ClassOf<AudioListener>()))
        ::Destroy(listener);
}

Ref<Routine> StoryScene::Blend(Ref<Component> host, Curve curve, float seconds,
                               void (*step)(Component&, float))
{
    const double start = Clock::gameTime();
    for (;;)
    {
        const double passed = Clock::gameTime() - start;
        // With seconds at 2 and 0.5 passed, the curve is read at 0.25. With seconds at 0 it is
        // read at 1 immediately.
        const float value = curve.Evaluate(seconds > 0 ? static_cast<float>(passed / seconds) : 1);
        step(*host, Clamp01(value));
        // The unclamped value decides: a curve that reaches 1.1 early gives step a 1 and ends
        // there. The host is tested after step, which may have destroyed it.
        if (!(value < 1) || !host)
            co_return;
        co_await NextFrame();
    }
}

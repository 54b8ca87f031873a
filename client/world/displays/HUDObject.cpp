/*
 * Builds, loads, fades and ends a single display. Its own object exists from construction on, and
 * a copy of the template hangs below it once loaded. The registry calls Load when it is the
 * display's turn; a finished load sets the view and its canvas group, then hands over to
 * OnLoadComplete. Derived classes call Fade and Place for the current frame. Dispose is final,
 * since it destroys the object that a new load would need.
 */
#include "client/world/displays/HUDObject.h"

#include "client/core/EngineExtension.h"
#include "client/core/XCamera.h"
#include "client/world/entities/GMEntityManager.h"
#include "engine/objects/Clock.h"
#include "engine/objects/Register.h"
#include "engine/tweening/Tweens.h"

using namespace RirUdero;
using AssetManagement::ObjectLoad;

REGISTER(HUDObject, Counted)
{
    using H = HUDObject;
    c.Field<&H::container>("container");
    c.Field<&H::target>("target");
    c.Field<&H::type>("type", Marks::Read);
    c.Field<&H::guid>("guid", Marks::Read);
    c.Field<&H::cameraIdx>("cameraIdx");
    c.Field<&H::delayShowTime>("delayShowTime", Marks::Read);
    c.Field<&H::fadeSpeed>("fadeSpeed");
    c.Field<&H::alpha>("alpha");
    c.Field<&H::enabledNullOffset>("enabledNullOffset", Marks::Read);
    c.Field<&H::assetName>("assetName", Marks::Read);
    c.Property<&H::gameObject>("gameObject");
    c.Property<&H::transform>("transform");
    c.Property<&H::viewGameObject>("viewGameObject");
    c.Property<&H::viewTransform>("viewTransform");
    c.Property<&H::canvasGroup>("canvasGroup");
    c.Field<&H::isNeedLoad>("isNeedLoad", Marks::Read);
    c.Operation<&H::LoadAsset>("LoadAsset");
    c.Operation<&H::Update>("Update");
    c.Operation<&H::Dispose>("Dispose");
    c.Operation<&H::SetOffset>("SetOffset");
    c.Operation<&H::SetTargetNullOffset>("SetTargetNullOffset");
    c.Operation<&H::SetDelayShowTime>("SetDelayShowTime");
    c.Operation<[](H& self, std::int32_t idx) { self.cameraIdx = idx; }>("SetCameraIdx");
}

HUDObject::HUDObject(std::string name, std::string templateAsset, std::int32_t kind, std::int32_t slot,
                     std::int32_t number)
    : assetName(std::move(templateAsset))
    , type(kind)
    , guid(number)
    , cameraIdx(slot)
    , m_gameObject(SceneObject::Make(std::move(name)))
{
}

// Turns a duration into a point in time: at real time 10, a value of 2 stores 12. Fade compares it
// with the same clock.
void HUDObject::SetDelayShowTime(float value)
{
    delayShowTime = static_cast<float>(Clock::realTime()) + value;
}

void HUDObject::LoadAsset()
{
    if (!IsLoadDue())
        return;
    // Cleared before the checks below, so that a display with nothing to load does not claim the
    // registry's single load turn again and again.
    isNeedLoad = false;
    if (assetName.empty() || m_view || !m_gameObject)
        return;
    m_load.Start({.name = assetName, .parent = transform(), .atOnce = true},
                 [this](SceneObject* view)
                 {
                     if (!view)
                         return;
                     m_view = view;
                     view->transform()->setLocalPosition(c_zero);
                     m_canvasGroup = EngineExtension::TryAddComponent<CanvasGroup>(*view);
                     // A fading display has to start transparent, since Fade just raises the
                     // opacity.
                     if (fadeSpeed > 0)
                         m_canvasGroup->alpha = 0;
                     OnLoadComplete();
                 });
}

void HUDObject::DropLoad()
{
    // Read before Drop ends the load. The combination keeps a request that was still waiting.
    isNeedLoad |= m_load.isLoading();
    m_load.Drop();
}

void HUDObject::Dispose()
{
    m_load.Drop();
    Tweens::Kill(m_canvasGroup);
    m_canvasGroup = nullptr;
    // The view goes back before its parent is destroyed, which would take the view along.
    if (m_view)
        ObjectLoad::GiveBack(m_view);
    m_view = nullptr;
    if (m_gameObject)
        ::Destroy(m_gameObject);
    m_gameObject = nullptr;
}

Camera* HUDObject::CameraOf(std::int32_t slot)
{
    const std::vector<Ref<Camera>>& cameras = GMEntityManager::camerasHUD;
    return slot >= 0 && slot < std::ssize(cameras) ? cameras[std::size_t(slot)].get() : nullptr;
}

Camera* HUDObject::camera() const
{
    Camera* own = CameraOf(cameraIdx);
    return own ? own : XCamera::mainCamera();
}

void HUDObject::Fade()
{
    if (!m_canvasGroup)
        return;
    const auto deltaTime = static_cast<float>(Clock::deltaTime());
    float& shown = m_canvasGroup->alpha;
    // Approaches 1 in shrinking steps: with a fadeSpeed of 2 and frames of 0.1 seconds, 0 becomes
    // 0.2, then 0.36.
    shown = fadeSpeed > 0 ? Lerp(shown, 1, fadeSpeed * deltaTime) : 1;
    // Holds the opacity at 0 until the time is reached, so a fade starts from there.
    if (delayShowTime > 0 && Clock::realTime() < delayShowTime)
        shown = 0;
}

void HUDObject::Place(const Transform& at, Vector3 offset, const Camera& camera)
{
    transform()->setPosition(at.TransformPoint(offset));
    // Uses the camera's viewing direction and not the direction towards the camera, so displays at
    // the edge of the picture are turned like those in the middle.
    transform()->setRotation(LookRotation(camera.transform()->forward()));
}

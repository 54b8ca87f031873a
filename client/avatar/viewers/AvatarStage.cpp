/*
 * Builds and runs the stages on which characters are shown in the interface: scenery with a
 * camera, a light, a background and optional water. Make creates a viewer, setSceneAssetName loads
 * its scenery, and BindScenery swaps it in, finds its parts by name, applies the settings and
 * reports through onSceneLoadFinish. ClearScenery undoes this and returns the scenery for reuse,
 * so what was changed in it has to be put back first. Viewers of a kind share a list, from which
 * PlaceViewers sets them in a row far from the world. The virtual-like hooks in between, such as
 * OnCameraBound or OnLight, let a kind of viewer add its part.
 */
#include "client/avatar/viewers/AvatarStage.h"

#include "client/assets/GopManager.h"
#include "client/avatar/shadows/XProjShadow.h"
#include "client/avatar/viewers/Figure.h"
#include "client/avatar/viewers/UIWaterQuality.h"
#include "client/core/CurveMotion.h"
#include "client/core/EngineExtension.h"
#include "client/core/PersistentObject.h"
#include "client/core/XLogger.h"
#include "client/gui/touch/XTouchClick.h"
#include "client/scene/look/CameraNotFog.h"
#include "client/scene/look/CameraRendererAmbient.h"
#include "client/scene/posteffects/BloomQuality.h"
#include "engine/device/Screen.h"
#include "engine/objects/Layers.h"
#include "engine/objects/Register.h"
#include "engine/physics/Physics.h"
#include "engine/rendering/renderers/MirrorFloor.h"

using namespace XGUI;
using AssetManagement::ObjectLoad;

REGISTER_FOREIGN(BloomParameter, "XGUI::XGUIAvatar::BloomParameter")
{
    c.Field<&BloomParameter::bloomIntensity>("bloomIntensity");
    c.Field<&BloomParameter::bloomThreshold>("bloomThreshold");
    c.Field<&BloomParameter::bloomBlurIterations>("bloomBlurIterations");
    c.Field<&BloomParameter::sepBlurSpread>("sepBlurSpread");
}

REGISTER(AvatarStage, Component)
{
    c.Static<&AvatarStage::lightDirction>("lightDirction");
    c.Property<&AvatarStage::sceneAssetName, &AvatarStage::setSceneAssetName>("sceneAssetName");
    c.Property<&AvatarStage::SceneGameObject>("SceneGameObject");
    c.Property<&AvatarStage::sceneRoot>("sceneRoot");
    c.Property<&AvatarStage::uiCamera>("uiCamera");
    c.Property<&AvatarStage::rawImage, &AvatarStage::setRawImage>("rawImage");
    c.Property<&AvatarStage::renderTexture>("renderTexture");
    c.Property<&AvatarStage::xTouchRotTarget>("xTouchRotTarget");
    c.Property<&AvatarStage::cameraActive, &AvatarStage::setCameraActive>("cameraActive");
    c.Property<&AvatarStage::cameraActiveEx, &AvatarStage::setCameraActiveEx>("cameraActiveEx");
    c.Property<&AvatarStage::isShadows, &AvatarStage::setIsShadows>("isShadows");
    c.Property<&AvatarStage::activeBloomQuality, &AvatarStage::setActiveBloomQuality>("activeBloomQuality");
    c.Property<&AvatarStage::backgroundSprite, &AvatarStage::setBackgroundSprite>("backgroundSprite");
    c.Property<&AvatarStage::backgroundXImage, &AvatarStage::setBackgroundXImage>("backgroundXImage");
    c.Callback<&AvatarStage::onSceneLoadFinish>("onSceneLoadFinish");
    // Plain fields take effect only when their reader runs next: bloomParameter in
    // UpdateUIBloomQuality, useMirror in UpdateWater, avatarLightDir in UpdateAvatarCustomLight,
    // and useHdr when the next scenery is bound.
    c.Field<&AvatarStage::isSceneLoadComplete>("isSceneLoadComplete", Marks::ReadWrite);
    c.Field<&AvatarStage::texDescriptor>("texDescriptor", Marks::ReadWrite);
    c.Field<&AvatarStage::textureScaleBar>("textureScaleBar", Marks::ReadWrite);
    c.Field<&AvatarStage::isRealScene>("isRealScene", Marks::ReadWrite);
    c.Field<&AvatarStage::DelayRotateSecond>("DelayRotateSecond", Marks::ReadWrite);
    c.Field<&AvatarStage::useHdr>("useHdr", Marks::ReadWrite);
    c.Field<&AvatarStage::useWater>("useWater", Marks::ReadWrite);
    c.Field<&AvatarStage::useMirror>("useMirror", Marks::ReadWrite);
    c.Field<&AvatarStage::bloomParameter>("bloomParameter", Marks::ReadWrite);
    c.Field<&AvatarStage::avatarLightDir>("avatarLightDir", Marks::ReadWrite);
    c.Field<&AvatarStage::uiCfgName>("uiCfgName", Marks::ReadWrite);
    c.Operation<&AvatarStage::SetSceneState>("SetSceneState");
    c.Operation<&AvatarStage::UpdateWater>("UpdateWater");
    c.Operation<&AvatarStage::UpdateUIBloomQuality>("UpdateUIBloomQuality");
    c.Operation<&AvatarStage::UpdateAvatarCustomLight>("UpdateAvatarCustomLight");
    c.Operation<&AvatarStage::UpdateCameraCurveMotion>("UpdateCameraCurveMotion");
    c.Operation<&AvatarStage::SetClickAvatar>("SetClickAvatar");
}

namespace
{
/// Above all viewers of a kind; scene changes leave them alone.
State<std::map<std::string, Ref<SceneObject>>> s_roots;
constexpr float c_outside = -5000; ///< where no world reaches
} // namespace

// The type has to derive from AvatarStage, as the cast does not check it. OnEnable copes with a
// viewer that has no scenery yet, and the viewer joins the list only after SetUp.
AvatarStage* AvatarStage::Make(const Class& type, const Kind& kind)
{
    Ref<SceneObject>& root = s_roots[kind.name];
    if (!root)
        root = MakePersistentObject(kind.name);
    auto* viewer = static_cast<AvatarStage*>(SceneObject::Make({}, root->transform())->AddComponent(type));
    viewer->transform()->setRotation(FromEuler(0, 180, 0));
    viewer->m_SceneRoot = SceneObject::Make("SceneRoot", viewer->transform())->transform();
    viewer->SetUp();
    viewer->viewers().emplace_back(viewer);
    return viewer;
}

// The image goes first, while the viewer is still whole, so that an earlier viewer can take it
// over. PlaceViewers comes last and closes the gap in the row.
void AvatarStage::End()
{
    setRawImage(nullptr);
    DropPicture();
    ClearScenery(true);
    ClearFigures();
    std::erase(viewers(), this);
    sceneObject()->SetActive(false);
    Destroy(sceneObject());
    PlaceViewers();
}

void AvatarStage::OnEnable()
{
    RecordCameraPose();
}

// Forgets the camera's pose, so that the next OnEnable records the one it finds then.
void AvatarStage::OnDisable()
{
    m_CameraPosition.reset();
    m_CameraAngles.reset();
}

// Covers a viewer destroyed without End; after End there is nothing left for these steps to do.
void AvatarStage::OnDestroy()
{
    std::erase(viewers(), this);
    onSceneLoadFinish = nullptr;
    // The load's callback holds this viewer, so it must not outlive it.
    m_Load.Drop();
    // Precedes TakeImage, which may make an earlier viewer put its own picture into the image.
    DropPicture();
    TakeImage(false);
}

// Lines up the viewers that have scenery, each after the extent of the one before plus the gap.
// Starting at 0 with a gap of 10 and scenery 20 long, the second stands at 30. Viewers without
// scenery take no room.
void AvatarStage::PlaceViewers()
{
    float way = firstPlace();
    for (const Ref<AvatarStage>& viewer : viewers())
    {
        if (!viewer || !viewer->m_SceneGameObject)
            continue;
        viewer->transform()->setPosition(Vector3(c_outside, 0, 0) + kind().axis * way);
        way += kind().gap + glm::dot(viewer->scenerySize(), kind().axis);
    }
}

// Scenery of the stage

void AvatarStage::setSceneAssetName(const std::string& name)
{
    m_CameraPosition.reset();
    m_CameraAngles.reset();
    const bool isSame = std::exchange(m_SceneAssetName, name) == name;
    // The scenery is there already, but the caller still waits for its event.
    if (isSame && isSceneLoadComplete)
        return onSceneLoadFinish();
    // The load under way will report when it is done. A repeated name that is neither loaded nor
    // loading starts anew below.
    if (isSame && m_Load.isLoading())
        return;
    isSceneLoadComplete = false;
    m_Load.Drop();
    // An empty name only stops the load; scenery already bound stays until it is replaced or the
    // viewer ends.
    if (name.empty() || !m_SceneRoot)
        return;
    // The callback keeps its own copy of the name, since the caller's string may be gone when the
    // load finishes.
    m_Load.Start({.name = name, .pool = GopManager::GUIAvatarScene, .parent = m_SceneRoot},
                 [this, name](SceneObject* scenery)
                 {
                     if (scenery)
                         BindScenery(scenery, name);
                     else
                         XLogger::WARNING_Format("XGUIAvatarExScene::LoadSceneCoroutine {0}", m_Load.error());
                 });
}

void AvatarStage::SetSceneState(bool active)
{
    if (m_SceneGameObject)
        m_SceneGameObject->SetActive(active);
}

// Runs when the load is done, so the old scenery stays in view until the new one can replace it.
// The order matters: the parts are found under m_SceneGameObject, and light, water and bloom work
// on what was found. The event comes last, so listeners meet a finished stage.
void AvatarStage::BindScenery(SceneObject* scenery, const std::string& name)
{
    ClearScenery(false);
    isSceneLoadComplete = true;
    m_SceneGameObject = scenery;
    // Kept apart from m_SceneAssetName, which may already name the next scenery when this one is
    // given back.
    m_SceneryName = name;
    scenery->transform()->setLocalPosition(c_zero);
    scenery->SetActive(true);

    m_Bounds = scenery->GetComponent<BoundsObject>();
    if (!m_Bounds)
    {
        XLogger::ERROR("XGUIAvatar::OnSceneLoadComplete  BoundsObject is null  展示包围盒是空的！");
        // An empty one stands in, so that m_Bounds is set for any scenery that was bound.
        m_Bounds = scenery->AddComponent<BoundsObject>();
    }
    FindCamera();
    FindLight();
    const Transform* background = scenery->transform()->Find("BackgroundRenderer");
    m_Background = background ? background->GetComponent<SpriteRenderer>() : nullptr;
    UpdateUIBloomQuality();
    UpdateWater();

    UpdateAvatarCustomLight();
    PlaceViewers();
    RefreshPicture();
    RefreshBackground();
    OnSceneryBound();
    onSceneLoadFinish();
}

// Without a camera the scenery stays bound but has no picture; the callers that follow check
// m_UICamera or look for its transform themselves.
void AvatarStage::FindCamera()
{
    const Transform* place = cameraTransform();
    m_UICamera = place ? place->GetComponent<Camera>() : nullptr;
    if (!m_UICamera)
        return XLogger::ERROR("XGUIAvatar::OnSceneLoadComplete  Camera is null  展示相机是空的！");
    SceneObject& object = *m_UICamera->sceneObject();
    // Keeps a search by tag from taking it for the world's main camera.
    object.tag = "Untagged";
    m_UICamera->useOcclusionCulling = false;
    m_UICamera->allowHdr = useHdr;
    // Components are added only where missing, since scenery that was used before may come back
    // with them.
    if (!EngineExtension::TryAddComponent<CameraRendererAmbient>(object)->fogEnabled)
        EngineExtension::TryAddComponent<CameraNotFog>(object);
    object.SetActive(m_CameraActive);
    OnCameraBound();
}

// Uses the scenery's own light or makes one, which later searches find by the same name.
void AvatarStage::FindLight()
{
    Transform& scenery = *m_SceneGameObject->transform();
    Transform* place = scenery.Find("ShadowsLight");
    if (!place)
    {
        place = SceneObject::Make("ShadowsLight", &scenery)->transform();
        place->setLocalRotation(FromEuler(lightDirction));
    }
    m_Light = EngineExtension::TryAddComponent<Light>(*place->sceneObject());
    m_Light->type = LightType::Directional;
    m_Light->cullingMask = Layers::Bit(Layers::Find("ShadowsCast"));
    // The shadows come from the projector rig, not from the light.
    m_Light->shadows = LightShadows::None;
    const Transform* direction = scenery.Find("ShadowsDir");
    if (XProjShadow* shadow = XProjShadow::gui())
    {
        // SetLight turns the rig as well, so the direction that counts is set after it. The
        // interface has one rig for all viewers, and the scenery bound last decides how its
        // shadows fall.
        shadow->SetLight(m_Light);
        shadow->SetDiraction((direction ? direction : place)->eulerAngles());
    }
}

// Releases the scenery. With all unset, the load, the requested name and the background images
// survive, as BindScenery needs them for the scenery that follows.
void AvatarStage::ClearScenery(bool all)
{
    m_Light = nullptr;
    // Scenery is handed on for reuse and should not carry this viewer's sprite along.
    if (m_Background)
        m_Background->setSprite(nullptr);
    m_Background = nullptr;
    m_OnClickAvatar = nullptr;
    // Needs m_UICamera, so it comes before the reference is cleared below.
    ReleaseCamera();
    if (m_UICamera)
        OnSceneryLeaves();
    // Undoes camera movements before the scenery goes back, provided a pose was recorded. It needs
    // m_SceneGameObject, which is given away further down.
    if (Transform* camera = cameraTransform(); camera && m_CameraPosition && m_CameraAngles)
        camera->SetLocal(*m_CameraPosition, FromEuler(*m_CameraAngles), camera->localScale());
    m_UICamera = nullptr;
    m_Bounds = nullptr;
    ObjectLoad::GiveBack(std::exchange(m_SceneGameObject, nullptr), GopManager::GUIAvatarScene,
                         std::exchange(m_SceneryName, {}));
    if (!all)
        return;
    m_Load.Drop();
    isSceneLoadComplete = false;
    m_SceneAssetName.clear();
    m_BackgroundSprite = nullptr;
    // Otherwise the image would go on calling RefreshBackground for a viewer that has let go of
    // it.
    if (const Ref<XImage> image = std::exchange(m_BackgroundXImage, nullptr))
        image->onComplete.Remove(this, &AvatarStage::RefreshBackground);
}

// The sprite is kept even if there is no scenery; BindScenery applies it later.
void AvatarStage::setBackgroundSprite(Sprite* sprite)
{
    m_BackgroundSprite = sprite;
    RefreshBackground();
}

void AvatarStage::setBackgroundXImage(XImage* image)
{
    if (m_BackgroundXImage == image)
        return;
    if (m_BackgroundXImage)
        m_BackgroundXImage->onComplete.Remove(this, &AvatarStage::RefreshBackground);
    m_BackgroundXImage = image;
    // The image's sprite may arrive only later, and onComplete then brings it to the stage. Each
    // Add has its Remove when the image is replaced or everything is cleared.
    if (image)
        image->onComplete.Add(this, &AvatarStage::RefreshBackground);
    RefreshBackground();
}

void AvatarStage::RefreshBackground()
{
    // An XImage goes before a plain sprite for as long as one is set.
    if (m_Background)
        m_Background->setSprite(m_BackgroundXImage ? m_BackgroundXImage->sprite() : m_BackgroundSprite.get());
}

// Light, water and bloom

void AvatarStage::setIsShadows(bool shadows)
{
    if (std::exchange(m_IsShadows, shadows) != shadows && m_Light)
        m_Light->shadows = LightShadows::None; // a picture of their own throws them
}

// Turns the light relative to the camera, replacing the rotation from FindLight. Without a camera
// that earlier rotation stays.
void AvatarStage::UpdateAvatarCustomLight()
{
    if (!m_UICamera)
        return;
    const Quaternion rotation = LightBefore(*m_UICamera, avatarLightDir);
    if (m_Light)
        m_Light->transform()->setRotation(rotation);
    OnLight(ToEuler(rotation));
}

void AvatarStage::setActiveBloomQuality(bool active)
{
    m_ActiveBloomQuality = active;
    UpdateUIBloomQuality();
}

void AvatarStage::UpdateUIBloomQuality()
{
    const Transform* place = cameraTransform();
    if (!place)
        return;
    auto& quality = *EngineExtension::TryAddComponent<BloomQuality>(*place->sceneObject());
    quality.isUI = true;
    quality.setBloomActive(m_ActiveBloomQuality);
    // Runs before the values below are written, so for those fields the values here have the last
    // word.
    OnBloom(quality);
    if (XImageEffects::BloomPlus* bloom = quality.bloomPlus())
    {
        bloom->bloomIntensity = bloomParameter.bloomIntensity;
        bloom->bloomThreshold = bloomParameter.bloomThreshold;
        bloom->bloomBlurIterations = bloomParameter.bloomBlurIterations;
        bloom->sepBlurSpread = bloomParameter.sepBlurSpread;
    }
    // This effect has fixed values and takes nothing from bloomParameter.
    if (FastBloom* bloom = quality.bloom())
    {
        bloom->threshold = 0.5f;
        bloom->intensity = 0.2f;
        bloom->blurSize = 1;
        bloom->blurIterations = 1;
        bloom->tonemapping = {1, 1, 0.33f};
    }
}

void AvatarStage::UpdateWater()
{
    if (!m_SceneGameObject)
        return;
    const int models = Layers::Find("UIModel");
    // Has to come before the water gets its layer, which this would overwrite.
    m_SceneGameObject->SetLayer(models, true);
    if (auto* water = m_SceneGameObject->GetComponentInChildren<ReflectiveWater>(true))
    {
        OnWater(*water);
        water->fog = false;
        water->sceneObject()->setLayer(Layers::Find("Water"));
        // Casters change between these two layers while their shadows are taken, so the water
        // looks at both.
        water->reflectedLayers = water->refractedLayers =
            Layers::Bit(models) | Layers::Bit(Layers::Find("ShadowsCast"));
        auto* quality = EngineExtension::TryAddComponent<UIWaterQuality>(*water->sceneObject());
        quality->water = water;
        quality->RefreshQuality();
    }
    const Transform* floor = m_SceneGameObject->transform()->Find("ShadowPlane");
    if (auto* mirror = floor ? floor->GetComponent<MirrorFloor>() : nullptr)
        mirror->setEnabled(useMirror);
}

// Camera movement

Transform* AvatarStage::cameraTransform() const
{
    return m_SceneGameObject ? m_SceneGameObject->transform()->Find("Camera") : nullptr;
}

// Fills only what is empty, so the first pose lasts through later movements until it is reset.
void AvatarStage::RecordCameraPose()
{
    const Transform* camera = cameraTransform();
    if (!camera)
        return;
    if (!m_CameraPosition)
        m_CameraPosition = camera->localPosition();
    if (!m_CameraAngles)
        m_CameraAngles = camera->localEulerAngles();
}

// Each motion starts from the recorded pose, so one cut short does not shift the next. With a
// camera present, RecordCameraPose leaves both values set and they can be read without a check.
void AvatarStage::UpdateCameraCurveMotion(std::int32_t curveId, bool isBack, float time)
{
    Transform* camera = cameraTransform();
    if (!camera)
        return;
    RecordCameraPose();
    camera->setLocalPosition(*m_CameraPosition);
    camera->setLocalEulerAngles(*m_CameraAngles);
    auto& motion = *EngineExtension::TryAddComponent<CurveMotion>(*camera->sceneObject());
    motion.m_CurveType = CurveMotion::CurveType::D3;
    motion.m_IsResetPosWhenDisable = true;
    motion.m_EnableRotate = true;
    motion.SetSportData(curveId);
    motion.m_IsBack = isBack;
    motion.m_TotalTime = time;
    // Comes after all settings, which the motion needs when it starts.
    motion.Play();
}

// Picking a character by touch

void AvatarStage::SetClickAvatar(Action<std::string> callback, Graphic* raycastGraphic)
{
    // ClearScenery drops the callback, so it has to be set again after new scenery is bound.
    m_OnClickAvatar = std::move(callback);
    Graphic* graphic = raycastGraphic ? raycastGraphic : m_RawImage.get();
    if (!graphic)
        return;
    // Without a callback the touch component is taken off, but only from this graphic. One that
    // was set on a graphic of its own must be cleared with the same graphic.
    if (!m_OnClickAvatar)
        return EngineExtension::RemoveComponentIfExists(*graphic->sceneObject(), ClassOf<XTouchClick>());
    EngineExtension::TryAddComponent<XTouchClick>(*graphic->sceneObject())->onClick =
        Action<Ref<PointerEvent>>(this, &AvatarStage::OnClick);
}

void AvatarStage::OnClick(Ref<PointerEvent> event)
{
    if (!m_CameraActive || !m_UICamera || !event)
        return;
    RaycastHit hit;
    // Position as a share of the whole screen, not of the image: (960, 270) on 1920 by 1080 gives
    // (0.5, 0.25).
    const Vector2 place = event->position / Screen::size();
    // A touch that hits no collider reports nothing; otherwise the callback gets the name of the
    // object that was hit.
    if (Physics::Raycast(m_UICamera->ViewportPointToRay(Vector3(place, 0)), hit))
        m_OnClickAvatar(hit.transform()->name());
}

/*
 * Builds the object tree of the user interface and hands out its layers. Instance only creates a
 * persistent object; Initialize must be called on it to start SetUp, which adds the event system,
 * camera and splash first, the two roots a frame later, and then the layers one by one. Until the
 * roots exist, LuaInitLayer returns null. Afterwards it claims prepared layers by their index in
 * m_Layers, and Clearunnecessary drops the unclaimed ones. scaleModeFree moves the screen canvas
 * from the root to the single layers, so it must be set before the roots are added.
 */
#include "client/gui/screen/XGUIManager.h"

#include "client/core/EngineExtension.h"
#include "client/core/XConfig.h"
#include "client/core/XLogger.h"
#include "client/gui/base/XDefine.h"
#include "client/gui/screen/XGUICamera.h"
#include "engine/assets/Resources.h"
#include "engine/device/Screen.h"
#include "engine/objects/Register.h"
#include "engine/objects/Scene.h"
#include "engine/objects/ScriptLine.h"
#include "engine/rendering/camera/Camera.h"
#include "engine/ui/GraphicRaycaster.h"
#include "engine/ui/Image.h"
#include "engine/ui/StandaloneInputModule.h"

REGISTER(XGUIManager, Component)
{
    c.Property<&XGUIManager::Instance>("Instance");
    c.Field<&XGUIManager::eventSystem>("eventSystem", Marks::ReadWrite);
    c.Field<&XGUIManager::camera3d>("camera3d", Marks::ReadWrite);
    c.Field<&XGUIManager::root3d>("root3d", Marks::ReadWrite);
    c.Field<&XGUIManager::root3dX>("root3dX", Marks::ReadWrite);
    c.Field<&XGUIManager::viewGameObject>("viewGameObject", Marks::ReadWrite);
    c.Field<&XGUIManager::scaleModeFree>("scaleModeFree", Marks::ReadWrite);
    c.Operation<&XGUIManager::Initialize>("Initialize");
    c.Operation<&XGUIManager::GenGUILayer>("GenGUILayer");
    c.Operation<&XGUIManager::LuaInitLayer>("LuaInitLayer");
    c.Operation<&XGUIManager::Clearunnecessary>("Clearunnecessary");
    c.Operation<&XGUIManager::destorySplashImg>("destorySplashImg");
    c.Operation<&XGUIManager::TestCreateImage>("TestCreateImage");
}

static constexpr int c_layerCount = 25;
static constexpr Vector2 c_referenceResolution{1280, 720};

XGUIManager* XGUIManager::Instance()
{
    if (!s_Instance)
    {
        s_Instance = SceneObject::Make("GUI")->AddComponent<XGUIManager>();
        Scenes::Persist(s_Instance->sceneObject());
    }
    return s_Instance;
}

void XGUIManager::Initialize()
{
    StartRoutine(SetUp());
}

Ref<Routine> XGUIManager::SetUp()
{
    // The order matters: AddScreenCanvas assigns camera3d to its canvas, so the camera comes
    // before the roots, and the loop dereferences root3d, so the roots come before the layers.
    AddEventSystem();
    AddCamera();
    ShowSplash();
    co_await NextFrame();
    AddRoots();
    for (int order = 0; order < c_layerCount; ++order)
    {
        // The name "temp" marks a layer as unclaimed; LuaInitLayer and Clearunnecessary both test
        // for it. Sorting orders start out equal to the indexes, 0 to 24.
        m_Layers.emplace_back(GenGUILayer(*root3d, "temp", order, 1));
        co_await NextFrame();
    }
}

void XGUIManager::AddEventSystem()
{
    SceneObject& object = *SceneObject::Make("EventSystem", transform());
    object.AddComponent<StandaloneInputModule>();
    eventSystem = EngineExtension::TryAddComponent<EventSystem>(object);
}

void XGUIManager::AddCamera()
{
    SceneObject& object = *SceneObject::Make("GUICamera_3D", transform());
    object.tag = "GUICamera";
    camera3d = object.AddComponent<Camera>();
    camera3d->depth = 2;
    camera3d->clearMode = CameraClear::Depth;
    camera3d->backgroundColor = c_black;
    camera3d->farPlane = 50;
    camera3d->fieldOfView = 20;
    camera3d->orthographic = true;
    camera3d->allowHdr = false;
    camera3d->allowMsaa = false;
    camera3d->useOcclusionCulling = false;
    EngineExtension::SetMask(*camera3d, {"UI", "UIModel"});
    object.AddComponent<XGUICamera>();
}

void XGUIManager::ShowSplash()
{
    // Without a configuration, or with m_SDKPattern off, viewGameObject stays empty. A picture
    // that can't be loaded is only logged, and the setup goes on.
    if (!XConfig::s_DefaultConfig || !XConfig::s_DefaultConfig->m_SDKPattern)
        return;
    if (auto* splash = Resources::Load<SceneObject>(m_ViewPath))
        viewGameObject = Instantiate(splash, transform());
    else
        XLogger::ERROR_Format("The package has no splash picture {0}", m_ViewPath);
}

void XGUIManager::AddRoots()
{
    SceneObject& screen = *SceneObject::Make("Canvas_3D", transform());
    screen.setLayer(XDefine::s_UILayer);
    // With scaleModeFree this object remains a plain parent, and GenGUILayer calls AddScreenCanvas
    // for each layer instead.
    if (!scaleModeFree)
    {
        AddScreenCanvas(screen, ScaleMode::WithScreenSize, MatchWidthOrHeight());
        screen.AddComponent<GraphicRaycaster>();
    }
    root3d = screen.transform();

    SceneObject& world = *SceneObject::Make("Canvas_3DX", transform());
    world.setLayer(XDefine::s_UILayer);
    auto* canvas = world.AddComponent<Canvas>();
    canvas->setRenderMode(RenderMode::World);
    canvas->setSortingOrder(100);
    world.AddComponent<CanvasScaler>()->dynamicPixelsPerUnit = 2;
    root3dX = world.transform();
    // At a scale of 0.02, an element 100 units wide on this canvas measures 2 units in the
    // parent's space.
    root3dX->SetLocal({-100, 0, 0}, c_identity, Vector3(0.02f));
}

Canvas* XGUIManager::AddScreenCanvas(SceneObject& object, ScaleMode mode, float match)
{
    auto* canvas = object.AddComponent<Canvas>();
    canvas->setRenderMode(RenderMode::ScreenCamera);
    canvas->setWorldCamera(camera3d);
    canvas->setPlaneDistance(10);
    auto* scaler = object.AddComponent<CanvasScaler>();
    scaler->setScaleMode(mode);
    scaler->setReferenceResolution(c_referenceResolution);
    scaler->setMatchWidthOrHeight(match);
    return canvas;
}

float XGUIManager::MatchWidthOrHeight()
{
    // In single precision 1760 x 1000 falls short of 1.76.
    float ratio = static_cast<float>(Screen::width()) / static_cast<float>(Screen::height());
    // 1024 x 768 gives 1.33 and therefore 0; 1280 x 720 gives 1.78 and therefore 1. The literal is
    // a double, so the ratio is widened before it is compared.
    return ratio < 1.76 ? 0 : 1;
}

Canvas* XGUIManager::GenGUILayer(Transform& root, const std::string& layerName, int order, int scaleMode)
{
    SceneObject& object = *SceneObject::Make(layerName, &root);
    object.setLayer(XDefine::s_UILayer);
    auto* rect = object.AddComponent<RectTransform>();
    // Anchors in opposite corners and no size delta stretch the layer over its whole parent,
    // whatever size that has.
    rect->setAnchorMin(Vector2(0));
    rect->setAnchorMax(Vector2(1));
    rect->setSizeDelta(Vector2(0));
    // scaleMode counts only when layers scale separately, and then they match the height.
    // Otherwise the canvas is nested in that of the root and follows its scaling.
    auto* canvas = scaleModeFree ? AddScreenCanvas(object, static_cast<ScaleMode>(scaleMode), 1)
                                 : object.AddComponent<Canvas>();
    // A nested canvas would otherwise be sorted with its parent, and the order set next would have
    // no effect.
    canvas->setOverrideSorting(true);
    canvas->setSortingOrder(order);
    object.AddComponent<GraphicRaycaster>();
    return canvas;
}

Canvas* XGUIManager::LuaInitLayer(int idx, const std::string& layerName, int order, int scaleMode)
{
    if (idx < 0 || !root3d)
    {
        XLogger::ERROR_Format("No layer {0} for {1}", idx, layerName);
        return nullptr;
    }
    // Past the end, idx is no position: the layer goes directly behind the last one. With 25
    // layers, index 30 creates the layer at index 25.
    if (idx >= static_cast<int>(m_Layers.size()))
        return m_Layers.emplace_back(GenGUILayer(*root3d, layerName, order, scaleMode));

    Ref<Canvas>& canvas = m_Layers[idx];
    // An entry whose canvas is gone is refilled in place, so the indexes of the other layers stay
    // as they are.
    if (!canvas)
        return canvas = GenGUILayer(*root3d, layerName, order, scaleMode);
    if (scaleModeFree)
        EngineExtension::TryAddComponent<CanvasScaler>(*canvas->sceneObject())
            ->setScaleMode(static_cast<ScaleMode>(scaleMode));
    // A second name only causes a warning. The new name and order are applied all the same, and
    // both users then hold the same canvas.
    if (canvas->name() != "temp" && canvas->name() != layerName)
        ScriptLine::Warn(
            Format("Layer {0} is \"{1}\" already, and now \"{2}\" too", idx, canvas->name(), layerName));
    canvas->setName(layerName);
    canvas->setSortingOrder(order);
    return canvas;
}

void XGUIManager::Clearunnecessary()
{
    // Erasing closes the gaps, so named layers can move to lower indexes: if only 0, 1 and 5 are
    // named, layer 5 is found at index 2 afterwards. Entries whose canvas is gone are dropped as
    // well.
    std::erase_if(m_Layers,
                  [](const Ref<Canvas>& canvas)
                  {
                      if (canvas && canvas->name() != "temp")
                          return false;
                      Destroy(canvas ? canvas->sceneObject() : nullptr);
                      return true;
                  });
    // Ends SetUp if it is still running; it would go on to append "temp" layers after this
    // removal.
    StopAllRoutines();
}

void XGUIManager::destorySplashImg(bool destory)
{
    if (destory)
        Destroy(viewGameObject);
}

void XGUIManager::TestCreateImage()
{
    SceneObject& object = *SceneObject::Make("SafeAreaImage", root3d);
    object.setLayer(XDefine::s_UILayer);
    auto* rect = object.AddComponent<Image>()->rectTransform();
    // With the pivot and both anchors on the left edge, the strip extends 78 units to the right
    // from there, over the full height of the root.
    rect->setPivot({0, 0.5f});
    rect->setAnchorMin({0, 0});
    rect->setAnchorMax({0, 1});
    rect->setSizeDelta({78, 0});
    rect->setAnchoredPosition({0, 0});
}

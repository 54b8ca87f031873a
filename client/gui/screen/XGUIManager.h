#pragma once

#include "engine/objects/Routine.h"
#include "engine/objects/State.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/CanvasScaler.h"
#include "engine/ui/EventSystem.h"

/// The root of the whole interface: its events, its camera, its canvases and their layers. Laid out for a
/// screen of 1280 x 720.
class XGUIManager : public Component
{
    REGISTERED(XGUIManager)

public:
    /// Made on first use; lives for the whole run.
    static XGUIManager* Instance();

    Ref<EventSystem> eventSystem;
    Ref<Camera> camera3d;            ///< of the interface
    Ref<Transform> root3d;           ///< the screen's canvas, above the layers
    Ref<Transform> root3dX;          ///< for what stands in the scene
    Ref<SceneObject> viewGameObject; ///< the splash picture
    bool scaleModeFree = false;      ///< each layer is a canvas of the screen by itself, with its own scaling

    /// Builds everything over the next frames: one layer in each, all called "temp".
    void Initialize();
    /// Names a layer and gives it its order. An index behind the last one adds a layer.
    Canvas* LuaInitLayer(int idx, const std::string& layerName, int order, int scaleMode);
    /// Drops the layers that nobody has named.
    void Clearunnecessary();
    Canvas* GenGUILayer(Transform& root, const std::string& layerName, int order, int scaleMode);
    void destorySplashImg(bool destory);
    /// A strip along the left edge, to see where a notch would cut.
    void TestCreateImage();

    /// For scalers of the present screen: a narrow one fits by its width (0), a wide one by its height (1).
    static float MatchWidthOrHeight();

private:
    Ref<Routine> SetUp();
    void AddEventSystem();
    void AddCamera();
    void ShowSplash();
    void AddRoots();
    Canvas* AddScreenCanvas(SceneObject& object, ScaleMode mode, float match);

    std::vector<Ref<Canvas>> m_Layers;
    std::string m_ViewPath = "splashImg";

    static inline State<Ref<XGUIManager>> s_Instance;
};

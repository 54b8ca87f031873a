#pragma once

#include "engine/objects/Routine.h"
#include "engine/objects/State.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/CanvasScaler.h"
#include "engine/ui/EventSystem.h"

/// Root of the user interface: event system, camera, canvases and layers. The design size is 1280 x 720.
class XGUIManager : public Component
{
    REGISTERED(XGUIManager)

public:
    /// Created at the first use; never destroyed.
    static XGUIManager* Instance();

    Ref<EventSystem> eventSystem;
    Ref<Camera> camera3d;            ///< camera of the user interface
    Ref<Transform> root3d;           ///< canvas of the screen, parent of the layers
    Ref<Transform> root3dX;          ///< parent of elements in the scene
    Ref<SceneObject> viewGameObject; ///< splash image
    bool scaleModeFree = false;      ///< whether each layer is a separate canvas with its own scaling

    /// Creates everything within the next frames, one layer per frame, all named "temp".
    void Initialize();
    /// Sets name and sorting order of a layer. Whoever takes the same index shares it. One after the last adds a layer.
    Canvas* LuaInitLayer(int idx, const std::string& layerName, int order, int scaleMode);
    /// Removes the layers that were not named.
    void Clearunnecessary();
    Canvas* GenGUILayer(Transform& root, const std::string& layerName, int order, int scaleMode);
    void destorySplashImg(bool destory);
    /// Draws a strip at the left edge, to test notches.
    void TestCreateImage();

    /// For canvas scalers: narrow screens scale with their width (0), wide ones with their height (1).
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

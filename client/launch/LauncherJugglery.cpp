#include "client/launch/LauncherJugglery.h"

#include "client/core/EngineExtension.h"
#include "client/core/XConfig.h"
#include "client/core/XFileUtility.h"
#include "client/launch/UpdateUtility.h"
#include "engine/objects/Layers.h"
#include "engine/objects/Register.h"
#include "engine/rendering/camera/Camera.h"
#include "engine/tweening/Tweens.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"

REGISTER(LauncherJugglery, Component) {}

namespace
{
constexpr Vector3 c_place{-5000, -5000, -5000}; ///< out of every scene's sight
constexpr Color color_1{1, 1, 1, 0};            ///< from which a picture fades in
constexpr float c_depth = 90;                   ///< above the interface, below the loading screen
} // namespace

void LauncherJugglery::Open()
{
    m_Jugglery = SceneObject::Make("ScreenImage")->AddComponent<LauncherJugglery>();
    m_Jugglery->transform()->setLocalPosition(c_place);
    m_Jugglery->StartJugglery();
}

void LauncherJugglery::Destroy()
{
    ContinueFun = nullptr;
    if (m_Jugglery)
        ::Destroy(m_Jugglery->sceneObject());
}

void LauncherJugglery::StartJugglery()
{
    StartRoutine(Show());
}

Ref<Routine> LauncherJugglery::Show()
{
    const XConfig* config = XConfig::s_DefaultConfig;
    if (config && !config->m_startScreenImgs.empty())
    {
        MakeCanvas();
        co_await ShowPictures();
    }
    Action<> next = ContinueFun; // it ends this show
    next();
}

void LauncherJugglery::MakeCanvas()
{
    // Not a child: the canvas follows its camera.
    SceneObject* eye = SceneObject::Make("Camera");
    eye->transform()->setLocalPosition(c_place);
    m_camera = eye->AddComponent<Camera>();
    m_camera->depth = c_depth;
    m_camera->cullingMask = Layers::Bit(Layers::c_ui);
    m_camera->clearMode = CameraClear::Color;
    m_camera->backgroundColor = c_black;

    EngineExtension::AddCanvas(*sceneObject(), 0);
    auto* canvas = GetComponent<Canvas>();
    canvas->setRenderMode(RenderMode::ScreenCamera);
    canvas->setWorldCamera(m_camera);
    m_image = AddImage("Image1");
    m_imagePre = AddImage("Image2");
    sceneObject()->SetLayer(Layers::c_ui, true);
}

Image* LauncherJugglery::AddImage(const char* name)
{
    auto* image = SceneObject::Make(name, transform())->AddComponent<Image>();
    RectTransform& rect = *image->rectTransform();
    rect.setAnchorMin(Vector2(0));
    rect.setAnchorMax(Vector2(1));
    rect.setSizeDelta(Vector2(0));
    rect.setAnchoredPosition(Vector2(0));
    image->setColor(color_1);
    return image;
}

Ref<Routine> LauncherJugglery::ShowPictures()
{
    UpdateUtility::SetMonitorInfo(3);
    const std::vector<std::string> names = XConfig::s_DefaultConfig->m_startScreenImgs;
    for (const std::string& name : names)
    {
        std::string error;
        Ref<Sprite> picture = XFileUtility::ReadStreamingImgEx(name, error);
        if (!picture)
            continue;
        m_image->setSprite(picture);
        if (&name == &names.front())
            m_image->setColor(c_white);
        else
        {
            Tweens::Alpha(*m_imagePre, 0, 0.1f);
            m_image->setColor(color_1);
            Tweens::Alpha(*m_image, 1, 0.5f);
        }
        co_await Seconds(2);
        m_imagePre->setSprite(picture);
        m_imagePre->setColor(c_white);
    }
}

void LauncherJugglery::OnDestroy()
{
    if (m_camera)
        ::Destroy(m_camera->sceneObject());
}

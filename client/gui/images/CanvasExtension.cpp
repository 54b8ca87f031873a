/*
 * Collects helpers for GUI objects that scripts and controls share: click listeners, conversion
 * between world, screen and local positions, gray, dimmed and coloured graphics, and two ways of
 * hiding. The conversions go through the GUI camera and fall back to unconverted coordinates
 * without one. The gray functions for whole controls and subtrees end in SetGray for a single
 * graphic, which tries the registered looks, then the mask shader, and then a shared gray
 * material.
 */
#include "client/gui/images/CanvasExtension.h"

#include "client/core/EngineExtension.h"
#include "client/core/XCamera.h"
#include "client/gui/images/XImage.h"
#include "client/gui/images/XImageSequence.h"
#include "engine/objects/Log.h"
#include "engine/objects/Register.h"
#include "engine/rendering/camera/Camera.h"
#include "engine/rendering/materials/Material.h"
#include "engine/rendering/text/RichText.h"
#include "engine/ui/Button.h"
#include "engine/ui/LayoutElement.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/ScreenPoints.h"
#include "engine/ui/Text.h"
#include "engine/ui/TextMeshSubMesh.h"
#include "engine/ui/TextMeshText.h"

/// Created from the shader at the first use; null until a bundle with the shader is loaded.
static Material* SharedMaterial(Ref<Material>& material, std::string_view shaderName)
{
    if (!material)
        if (Shader* shader = Shader::Find(shaderName))
            material = New<Material>(shader);
    return material;
}

static Material* GrayMaterial()
{
    // Read before SharedMaterial fills the reference, so the starting saturation is set once for
    // each created material and doesn't overwrite a later one.
    const bool isNew = !CanvasExtension::s_GrayMaterial;
    Material* gray = SharedMaterial(CanvasExtension::s_GrayMaterial, "X_Shader/G_GUI/Gray");
    if (gray && isNew)
        gray->SetFloat("_Saturation", 0);
    return gray;
}

REGISTER(CanvasExtension)
{
    // Reading the property creates the material if needed. After a script has set it to null, the
    // next use creates a new one.
    c.Property<[] { return GrayMaterial(); }, [](Ref<Material> material)
               { CanvasExtension::s_GrayMaterial = std::move(material); }>("s_GrayMaterial");
    c.Operation<&CanvasExtension::IsMaskGray>("IsMaskGray");
}

EXTEND(SceneObject)
{
    c.Operation<&CanvasExtension::SetVisibleByScale>("SetVisibleByScale");
    c.Operation<&CanvasExtension::SetVisibleByLayout>("SetVisibleByLayout");
}

EXTEND(Component)
{
    c.Operation<[](Component& self, bool visible)
                { CanvasExtension::SetVisibleByLayout(*self.sceneObject(), visible); }>("SetVisibleByLayout");
}

namespace
{
std::vector<CanvasExtension::GrayLook>& GrayLooks()
{
    // Created at the first call, so looks can also be added while other static objects are being
    // initialized.
    static std::vector<CanvasExtension::GrayLook> s_looks;
    return s_looks;
}

bool IsText(const Graphic& graphic)
{
    return dynamic_cast<const Text*>(&graphic) || dynamic_cast<const TextMeshText*>(&graphic);
}

std::optional<Color> Parsed(const std::string& html)
{
    Color32 color;
    if (!ParseColor(html, color))
        return std::nullopt;
    return color.ToColor();
}

Vector3 OnGuiScreen(Vector3 world)
{
    Camera* camera = XCamera::guiCamera();
    return camera ? camera->WorldToScreenPoint(world) : world;
}
} // namespace

// Buttons have no events after they were cleared.

void CanvasExtension::AddClickEvent(Button& button, Action<> action)
{
    if (button.onClick)
        button.onClick->listeners.Add(action);
}

void CanvasExtension::RemoveClickEvent(Button& button, const Action<>& action)
{
    if (button.onClick)
        button.onClick->listeners.Remove(action);
}

void CanvasExtension::ClearClickEvent(Button& button)
{
    if (button.onClick)
        button.onClick->RemoveAllListeners();
}

Vector3 CanvasExtension::GetScreenPointCorner(RectTransform& rect, int idx)
{
    // An index outside the range takes the nearest corner: -1 gives corner 0 and 7 gives corner 3.
    return OnGuiScreen(rect.worldCorners()[static_cast<std::size_t>(std::clamp(idx, 0, 3))]);
}

Vector3 CanvasExtension::GetLocalToScreenPoint(RectTransform& rect, Vector3 local)
{
    return OnGuiScreen(rect.TransformPoint(local));
}

Vector3 CanvasExtension::GetScreenToLocalPoint(RectTransform& rect, Vector3 screen)
{
    // Keeps the screen's x and y as the result if there is no GUI camera.
    Vector2 local(screen);
    if (Camera* camera = XCamera::guiCamera())
        ScreenPoints::ToLocal(rect, Vector2(screen), camera, local);
    return {local, 0};
}

Vector3 CanvasExtension::GetWorldPointToLocalPoint(RectTransform& rect, Vector3 world, Camera* camera)
{
    Camera* gui = XCamera::guiCamera();
    // Null stands for the main camera, which usually draws the world that the position comes from.
    if (!camera)
        camera = XCamera::mainCamera();
    if (!gui || !camera)
        return {world.x, world.y, 0};
    // The render targets of the two cameras may differ in size, so the position is converted by the viewport.
    Vector3 viewport = camera->ScreenToViewportPoint(camera->WorldToScreenPoint(world));
    // For example, x = 480 on a target 1920 wide is 0.25 in the viewport, and 240 on a GUI target
    // 960 wide.
    return GetScreenToLocalPoint(rect, gui->ViewportToScreenPoint(viewport));
}

void CanvasExtension::SetAnchorCenterSize(RectTransform& rect, float x, float y, float width, float height)
{
    // With both anchors at the parent's centre, x and y count from there, and the size delta is
    // the size itself.
    rect.setAnchorMin(Vector2(0.5f));
    rect.setAnchorMax(Vector2(0.5f));
    rect.setAnchoredPosition({x, y});
    rect.setSizeDelta({width, height});
}

void CanvasExtension::SetSize(RectTransform& rect, float width, float height)
{
    rect.setSize({width, height});
}

void CanvasExtension::AddGrayLook(GrayLook look)
{
    GrayLooks().push_back(look);
}

void CanvasExtension::SetGray(Graphic& graphic, bool isGary, float saturation)
{
    if (dynamic_cast<TextMeshSubMesh*>(&graphic)) // it follows its text
        return;
    // Looks are asked in the order in which they were added. The first one that returns true has
    // handled the graphic, also when gray is being switched off.
    for (GrayLook look : GrayLooks())
        if (look(graphic, isGary, saturation))
            return;
    if (IsMaskGray(graphic, isGary))
        return;
    // Null gives the graphic back its default material; one that was set before the graying is not
    // remembered.
    Material* gray = isGary ? GrayMaterial() : nullptr;
    graphic.setMaterial(gray);
    // The value belongs to the shared material, not to this graphic alone.
    if (gray)
        gray->SetFloat("_Saturation", saturation);
}

bool CanvasExtension::IsMaskGray(Graphic& graphic, bool isGary)
{
    Material* material = graphic.material();
    if (!material || !material->shader() || material->shader()->name() != "X_Shader/G_GUI/MaskGray")
        return false;
    // These graphics keep their material and only change its saturation, to 0 or 1; the saturation
    // given to SetGray doesn't reach them. True is returned in both cases, so that SetGray doesn't
    // replace the material.
    material->SetFloat("_Saturation", isGary ? 0.0f : 1.0f);
    return true;
}

void CanvasExtension::SetGray(Selectable& control, bool isGary, bool isInCludeText)
{
    control.sceneObject()->ForEachInChildren<Graphic>(true,
                                                      [&](Graphic& graphic)
                                                      {
                                                          // Animations keep their colours.
                                                          if (dynamic_cast<XGUI::XImageSequence*>(&graphic) ||
                                                              (!isInCludeText && IsText(graphic)))
                                                              return;
                                                          SetGray(graphic, isGary);
                                                      });
}

void CanvasExtension::SetChildrenGray(RectTransform& rect, bool isGary, float saturation, bool containsSelf)
{
    rect.sceneObject()->ForEachInChildren<Graphic>(true,
                                                   [&](Graphic& graphic)
                                                   {
                                                       // A graphic on the rectangle's own object is skipped
                                                       // unless the caller includes it.
                                                       if (containsSelf || graphic.transform() != &rect)
                                                           SetGray(graphic, isGary, saturation);
                                                   });
}

void CanvasExtension::SetDim(Graphic& graphic, bool dim)
{
    // As long as the shader can't be found, dimming sets null as well, and the graphic looks as if
    // it were not dimmed.
    graphic.setMaterial(dim ? SharedMaterial(s_DimMaterial, "X_Shader/G_GUI/GaussianBlur") : nullptr);
}

void CanvasExtension::SetColor(RectTransform& rect, const std::string& html, bool includeChild)
{
    std::optional<Color> color = Parsed(html);
    // A text that is no colour changes nothing. This overload logs it, while the one for a single
    // graphic ignores it silently.
    if (!color)
        return Log::Warning("html值无法转化为颜色值 ：" + html);
    if (includeChild)
        rect.sceneObject()->ForEachInChildren<Graphic>(true,
                                                       [&](Graphic& graphic)
                                                       {
                                                           // Without a sprite it must stay transparent.
                                                           auto* image =
                                                               dynamic_cast<XGUI::XImage*>(&graphic);
                                                           if (!image || image->sprite())
                                                               graphic.setColor(*color);
                                                       });
    else if (auto* graphic = rect.GetComponent<Graphic>())
        graphic->setColor(*color);
}

void CanvasExtension::SetColor(Graphic& graphic, const std::string& html)
{
    if (std::optional<Color> color = Parsed(html))
        graphic.setColor(*color);
}

void CanvasExtension::SetVisibleByScale(SceneObject& object, bool visible)
{
    // The object stays active while it is hidden. Showing it sets the scale to c_one, whatever it
    // was before.
    object.transform()->setLocalScale(visible ? c_one : c_zero);
}

void CanvasExtension::SetVisibleByLayout(SceneObject& object, bool visible)
{
    // A hidden object is left out of its parent's layout, so the others can close the gap, and is
    // moved to s_visiblePos.
    EngineExtension::TryAddComponent<LayoutElement>(object)->setIgnoreLayout(!visible);
    object.transform()->setLocalPosition(visible ? c_zero : s_visiblePos);
    // Showing also activates an object that was inactive, but hiding never deactivates one.
    if (visible)
        object.SetActive(true);
}

Transform* CanvasExtension::GetUITransformRoot(Transform* transform)
{
    // Checks the transform itself and up to 19 ancestors, and returns the nearest one with "GUI_"
    // anywhere in its name. Null as input gives null.
    for (int steps = 0; transform && steps < 20; ++steps, transform = transform->parent())
        if (transform->name().find("GUI_") != std::string::npos)
            return transform;
    return nullptr;
}

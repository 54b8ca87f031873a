/*
 * Fits outermost canvases to the screen or their camera and keeps the canvas hierarchy known to
 * the elements below. `Follow` does the fitting: it runs in the resize phase for the canvases in
 * `roots` and again after setters that affect the fit, and it returns early for a nested or
 * inactive canvas. Enabling, disabling and destroying go through `TellHierarchy`, which raises the
 * change counter of `CanvasContent` and clears cached canvases, so that `rootCanvas` and `roots`
 * look them up again when next asked.
 */
#include "engine/ui/Canvas.h"

#include "engine/device/Screen.h"
#include "engine/objects/AtStart.h"
#include "engine/objects/Frame.h"
#include "engine/objects/Layers.h"
#include "engine/objects/Register.h"
#include "engine/rendering/camera/Camera.h"
#include "engine/ui/CanvasContent.h"
#include "engine/ui/CanvasScaler.h"
#include "engine/ui/Graphic.h"

REGISTER_ENUM(RenderMode)
{
    c.Value("ScreenOverlay", RenderMode::ScreenOverlay);
    c.Value("ScreenCamera", RenderMode::ScreenCamera);
    c.Value("World", RenderMode::World);
}

REGISTER(Canvas, UIElement)
{
    c.Field<&Canvas::m_renderMode>("renderMode", Marks::Content);
    c.Field<&Canvas::m_worldCamera>("worldCamera", Marks::Content);
    c.Field<&Canvas::m_planeDistance>("planeDistance", Marks::Content);
    c.Field<&Canvas::m_scaleFactor>("scaleFactor", Marks::Content);
    c.Field<&Canvas::m_overrideSorting>("overrideSorting", Marks::Content);
    c.Field<&Canvas::m_sortingOrder>("sortingOrder", Marks::Content);
    c.Field<&Canvas::m_shaderChannels>("shaderChannels", Marks::Content);
    // Same names as the fields above, but these go through the accessors, so a write to the mode,
    // camera, distance or factor also calls `Follow`.
    c.Property<&Canvas::renderMode, &Canvas::setRenderMode>("renderMode");
    c.Property<&Canvas::worldCamera, &Canvas::setWorldCamera>("worldCamera");
    c.Property<&Canvas::planeDistance, &Canvas::setPlaneDistance>("planeDistance");
    c.Property<&Canvas::scaleFactor, &Canvas::setScaleFactor>("scaleFactor");
    c.Property<&Canvas::overrideSorting, &Canvas::setOverrideSorting>("overrideSorting");
    c.Property<&Canvas::sortingOrder, &Canvas::setSortingOrder>("sortingOrder");
    c.Property<&Canvas::shaderChannels, &Canvas::AddShaderChannels>("shaderChannels");
    c.Field<&Canvas::pixelPerfect>("pixelPerfect");
    c.Property<[](Canvas& self) { return self.rootCanvas(); }>("rootCanvas");
    c.Property<&Canvas::isRootCanvas>("isRootCanvas");
    c.Property<&Canvas::pixelRect>("pixelRect");
}

namespace
{
std::vector<Canvas*> s_enabled;

const AtStart s_following = []
{
    Frame::Add(Phase::Resize,
               []
               {
                   // The list is walked by index, which stays valid if `roots` refills the same
                   // vector while a canvas follows.
                   const auto& roots = Canvas::roots();
                   for (std::size_t i = 0; i < roots.size(); ++i)
                       roots[i]->Follow();
               });
};
} // namespace

Canvas::Canvas() : UIElement(Part::Canvas) {}

Canvas::~Canvas()
{
    CanvasContent::Change(); // others may have looked it up while it ended
}

const std::vector<Canvas*>& Canvas::roots()
{
    static std::vector<Canvas*> s_roots;
    static std::uint32_t s_known = 0;
    // Stores the current counter and compares the former one, so the list is filtered again only
    // after a change. The counter starts at 1 and `s_known` at 0, so the first call fills it.
    if (std::exchange(s_known, CanvasContent::changes()) != CanvasContent::changes())
    {
        s_roots.clear();
        std::copy_if(s_enabled.begin(), s_enabled.end(), std::back_inserter(s_roots),
                     [](Canvas* canvas) { return canvas->isRootCanvas(); });
    }
    return s_roots;
}

Canvas* Canvas::parentCanvas() const
{
    // Starts at the parent, so that a canvas cannot find itself.
    Transform* parent = transform() ? transform()->parent() : nullptr;
    return parent ? parent->sceneObject()->GetComponentInParent<Canvas>(true) : nullptr;
}

Canvas* Canvas::rootCanvas()
{
    // Each canvas on the way up keeps its own result. A null `m_root` means that it must be looked
    // up again, so whatever moves a canvas has to clear it.
    if (!m_root)
    {
        Canvas* above = parentCanvas();
        m_root = above ? above->rootCanvas() : this;
    }
    return m_root;
}

CanvasContent& Canvas::content()
{
    if (!m_content)
        m_content = std::make_unique<CanvasContent>(*this);
    return *m_content;
}

void Canvas::setRenderMode(RenderMode mode)
{
    // Stored here even for a nested canvas, but the getter reads the outermost one, so it has no
    // effect until this canvas is outermost itself.
    m_renderMode = mode;
    Follow();
}

Camera* Canvas::worldCamera() const
{
    return rootCanvas()->m_worldCamera;
}

void Canvas::setWorldCamera(Ref<Camera> camera)
{
    m_worldCamera = std::move(camera);
    Follow();
}

void Canvas::setPlaneDistance(float distance)
{
    m_planeDistance = distance;
    Follow();
}

void Canvas::setScaleFactor(float factor)
{
    m_scaleFactor = factor;
    Follow();
}

void Canvas::setOverrideSorting(bool overrides)
{
    if (std::exchange(m_overrideSorting, overrides) != overrides && isActiveAndEnabled())
        TellHierarchy();
}

int Canvas::sortingOrder() const
{
    // Climbs until a canvas overrides or none is above. With 5 on the root and 3 on a nested
    // canvas, the nested one sorts at 5, or at 3 if it overrides; canvases inside it then get 3 as
    // well.
    const Canvas* above = m_overrideSorting ? nullptr : parentCanvas();
    return above ? above->sortingOrder() : m_sortingOrder;
}

Camera* Canvas::eventCamera() const
{
    const Canvas& root = *rootCanvas();
    // A null result means that no camera is involved. A `ScreenCamera` canvas without a camera
    // also ends with null below and is then treated like an overlay.
    if (root.m_renderMode == RenderMode::ScreenOverlay)
        return nullptr;
    if (root.m_renderMode == RenderMode::World && !root.m_worldCamera)
        return Camera::main();
    return root.m_worldCamera;
}

bool Canvas::isDrawnBy(const Camera& camera) const
{
    // Tests the layer of this canvas, not of the outermost one, so a nested canvas can be left out
    // by a camera that draws the rest.
    if (!(camera.cullingMask & Layers::Bit(sceneObject()->layer())))
        return false;
    const Canvas& root = *rootCanvas();
    return root.m_renderMode == RenderMode::World || root.m_worldCamera == &camera;
}

bool Canvas::isShown() const
{
    const Canvas& root = *rootCanvas();
    if (root.m_renderMode != RenderMode::World && !eventCamera())
        return true;
    const auto& cameras = Camera::all();
    return std::any_of(cameras.begin(), cameras.end(), [this](Camera* camera) { return isDrawnBy(*camera); });
}

Vector2 Canvas::pixelSize() const
{
    // Reads its own mode and camera, so it has to be called on the outermost canvas.
    if (const Camera* camera = m_renderMode == RenderMode::ScreenCamera ? m_worldCamera.get() : nullptr)
        return {camera->pixelWidth(), camera->pixelHeight()};
    return {Screen::width(), Screen::height()};
}

Rect Canvas::pixelRect() const
{
    const Canvas& root = *rootCanvas();
    Vector2 size = root.m_renderMode == RenderMode::World ? root.rectTransform()->size() : root.pixelSize();
    return {0, 0, size.x, size.y};
}

void Canvas::Follow()
{
    if (!isActiveAndEnabled() || !isRootCanvas())
        return;
    bool inWorld = m_renderMode == RenderMode::World;
    Vector2 pixels = pixelSize();
    // An active scaler overwrites the factor at each call, so a value from `setScaleFactor` lasts
    // only without one.
    if (const auto* scaler = GetComponent<CanvasScaler>(); scaler && scaler->isActiveAndEnabled())
        m_scaleFactor = inWorld ? scaler->dynamicPixelsPerUnit : scaler->FactorFor(pixels);
    // The factor divides the size below, so zero or less counts as 1. The graphics are marked from
    // a copy of the list, which stays whole if marking them changes the original.
    float factor = m_scaleFactor > 0 ? m_scaleFactor : 1;
    // Texts draw their glyphs in the size that they have on the screen.
    if (std::exchange(m_shownFactor, factor) != factor)
        for (const CanvasContent::Item& item : std::vector(content().items()))
            item.graphic->SetAllDirty();
    // In the scene, the transform belongs to the scene; only the factor was needed.
    if (inWorld)
        return;

    RectTransform& rect = *rectTransform();
    // These values serve an overlay, where a world unit is a pixel: 1920 x 1080 pixels put the
    // centre at (960, 540), and a factor of 2 gives scale 2 and size 960 x 540.
    Vector3 place(pixels / 2.0f, 0), unit(1); // of the world, for one pixel
    Quaternion rotation = c_identity;
    if (Camera* camera = eventCamera())
    {
        const Transform& eye = *camera->transform();
        // Height of the view at the plane distance, in world units. An orthographic size of 5
        // gives 10; a field of view of 90 degrees at distance 10 gives 20.
        float height = camera->orthographic
                           ? 2 * camera->orthographicSize
                           : 2 * m_planeDistance * std::tan(glm::radians(camera->fieldOfView) / 2);
        place = eye.position() + eye.forward() * m_planeDistance;
        rotation = eye.rotation();
        unit = {height * camera->aspect() / pixels.x, height / pixels.y, height / pixels.y};
    }
    // Scale and size cancel out, so the canvas fills the view at any factor. With a view 10 units
    // and 1000 pixels high and factor 2, the scale is 0.02 and the height 500, again 10 units.
    Vector3 scale = unit * factor, size(pixels / factor, 0);
    // The values so far are in world space, but `SetLocal` needs them relative to the parent.
    if (const Transform* parent = rect.parent())
    {
        place = parent->InverseTransformPoint(place);
        rotation = glm::inverse(parent->rotation()) * rotation;
        Vector3 around = parent->lossyScale();
        // A parent flattened to zero on an axis cannot be undone, so the scale becomes 0 there
        // instead of dividing by zero.
        for (int i = 0; i < 3; ++i)
            scale[i] = around[i] == 0 ? 0 : scale[i] / around[i];
    }
    // Most frames change nothing, and then nothing below needs to look at its place again.
    if (rect.localPosition() != place || rect.localRotation() != rotation || rect.localScale() != scale)
        rect.SetLocal(place, rotation, scale);
    if (rect.size() != Vector2(size))
        rect.setSize(size);
}

void Canvas::TellHierarchy()
{
    CanvasContent::Change();
    sceneObject()->ForEachInChildren<UIElement>(true,
                                                [](UIElement& element)
                                                {
                                                    // Inactive elements lose their cached canvas too,
                                                    // but are not called; otherwise they would come back
                                                    // with an outdated one.
                                                    element.m_canvas = nullptr;
                                                    if (element.m_part == Part::Canvas)
                                                        static_cast<Canvas&>(element).m_root = nullptr;
                                                    if (element.isActiveAndEnabled())
                                                        element.OnCanvasHierarchyChanged();
                                                });
}

void Canvas::OnCreate()
{
    // A disabled canvas hides its whole branch, since `CanvasContent` stops collecting at this
    // flag.
    rectTransform()->m_hidesContent = !enabled();
    TellHierarchy();
}

void Canvas::OnEnable()
{
    UIElement::OnEnable();
    rectTransform()->m_hidesContent = false;
    // Inserts before the first higher id, so enabling a canvas again does not change its place:
    // between 3 and 8, id 5 goes in the middle.
    auto later = std::find_if(s_enabled.begin(), s_enabled.end(),
                              [this](Canvas* other) { return other->id() > id(); });
    s_enabled.insert(later, this);
    Follow();
    TellHierarchy();
}

void Canvas::OnDisable()
{
    UIElement::OnDisable();
    // If only the object became inactive, `enabled` is still true and the flag stays off;
    // collecting stops at the inactive object anyway.
    rectTransform()->m_hidesContent = !enabled();
    std::erase(s_enabled, this);
    TellHierarchy();
}

void Canvas::OnDestroy()
{
    // The object may outlive the component, and its content must not stay hidden by a canvas that
    // is gone.
    rectTransform()->m_hidesContent = false;
    TellHierarchy();
}

void Canvas::OnParentChanged()
{
    UIElement::OnParentChanged();
    // Must come before `Follow`, which would otherwise judge by the former root whether this
    // canvas is outermost.
    m_root = nullptr;
    Follow();
}

#pragma once

#include "engine/ui/UIElement.h"

class Camera;
class CanvasContent;

enum class RenderMode : std::uint8_t
{
    ScreenOverlay, ///< over everything; world units are pixels
    ScreenCamera,  ///< fills the view of its camera at the plane distance
    World          ///< stands in the scene where its transform says
};

/// Vertex parts beyond position, colour and first coordinates that a canvas hands to shaders.
namespace ShaderChannels
{
enum : std::uint8_t
{
    Uv1 = 1,
    Uv2 = 2,
    Uv3 = 4,
    Normal = 8,
    Tangent = 16,
    All = 31
};
}

/// Draws all graphics below it. One inside another takes everything from the outermost, but may sort by itself.
class Canvas : public UIElement
{
    REGISTERED(Canvas)

public:
    Canvas();
    ~Canvas() override;

    RenderMode renderMode() const { return rootCanvas()->m_renderMode; }
    void setRenderMode(RenderMode mode);
    Camera* worldCamera() const;
    void setWorldCamera(Ref<Camera> camera);
    float planeDistance() const { return rootCanvas()->m_planeDistance; }
    void setPlaneDistance(float distance);
    /// Canvas units become so many pixels. A scaler on the object sets it.
    float scaleFactor() const { return rootCanvas()->m_scaleFactor; }
    void setScaleFactor(float factor);

    /// Inside another canvas: has an order of its own instead of drawing in its place there.
    bool overrideSorting() const { return m_overrideSorting; }
    void setOverrideSorting(bool overrides);
    /// The order in force, shared with what else its cameras draw.
    int sortingOrder() const;
    void setSortingOrder(int order) { m_sortingOrder = order; }

    /// The outermost canvas above, or itself.
    const Canvas* rootCanvas() const { return const_cast<Canvas*>(this)->rootCanvas(); }
    Canvas* rootCanvas();
    bool isRootCanvas() const { return rootCanvas() == this; }
    /// Of the screen or the camera's picture; its own size when it stands in the scene.
    Rect pixelRect() const;
    /// Through which pointers see it; none for an overlay.
    Camera* eventCamera() const;
    /// Whether some camera draws it now, or it is an overlay.
    bool isShown() const;

    bool pixelPerfect = false;
    int shaderChannels() const { return m_shaderChannels; }
    /// Channels are only ever added.
    void AddShaderChannels(int channels) { m_shaderChannels |= channels; }

    /// Brings the outermost canvas in line with its screen or camera. Happens at the frame's start and before
    /// it is drawn.
    void Follow();
    /// Enabled ones that are outermost, in the order of creation.
    static const std::vector<Canvas*>& roots();

    CanvasContent& content();

protected:
    void OnCreate() override;
    void OnEnable() override;
    void OnDisable() override;
    void OnDestroy() override;
    void OnParentChanged() override;

private:
    friend class CanvasContent;

    Canvas* parentCanvas() const;
    bool isDrawnBy(const Camera& camera) const;
    Vector2 pixelSize() const;
    void TellHierarchy();

    RenderMode m_renderMode = RenderMode::ScreenOverlay;
    Ref<Camera> m_worldCamera;
    float m_planeDistance = 10;
    float m_scaleFactor = 1;
    float m_shownFactor = 1;
    bool m_overrideSorting = false;
    int m_sortingOrder = 0;
    int m_shaderChannels = 0;
    Ref<Canvas> m_root; ///< as last looked up
    std::unique_ptr<CanvasContent> m_content;
};

ENUMERATION(RenderMode)

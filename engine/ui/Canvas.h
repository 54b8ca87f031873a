#pragma once

#include "engine/ui/UIElement.h"

class Camera;
class CanvasContent;

enum class RenderMode : std::uint8_t
{
    ScreenOverlay, ///< over everything; world units are pixels
    ScreenCamera,  ///< fills the view of its camera at the plane distance
    World          ///< positioned in the scene by its transform
};

/// Vertex attributes in addition to position, colour and first texture coordinates.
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

/// Draws all graphics below it. A nested canvas has the settings of the outermost, but may sort by itself.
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
    /// Pixels per canvas unit, set by the scaler on the object.
    float scaleFactor() const { return rootCanvas()->m_scaleFactor; }
    void setScaleFactor(float factor);

    /// For a nested canvas: uses its own sorting order instead of its position in the hierarchy.
    bool overrideSorting() const { return m_overrideSorting; }
    void setOverrideSorting(bool overrides);
    /// Sorting order in effect, shared with the renderers that its cameras draw.
    int sortingOrder() const;
    void setSortingOrder(int order) { m_sortingOrder = order; }

    /// Outermost canvas above it, or itself.
    const Canvas* rootCanvas() const { return const_cast<Canvas*>(this)->rootCanvas(); }
    Canvas* rootCanvas();
    bool isRootCanvas() const { return rootCanvas() == this; }
    /// Rectangle of the screen or of the camera's image; its own size in a scene.
    Rect pixelRect() const;
    /// Camera for pointer events; null for an overlay.
    Camera* eventCamera() const;
    /// Whether a camera draws it now, or it is an overlay.
    bool isShown() const;

    bool pixelPerfect = false;
    int shaderChannels() const { return m_shaderChannels; }
    /// Enables attributes; they are never disabled.
    void AddShaderChannels(int channels) { m_shaderChannels |= channels; }

    /// Updates the outermost canvas to its screen or camera. Called at the start of the frame and before
    /// it is drawn.
    void Follow();
    /// Enabled outermost canvases, in the order of creation.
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
    Ref<Canvas> m_root; ///< from the last look-up
    std::unique_ptr<CanvasContent> m_content;
};

ENUMERATION(RenderMode)

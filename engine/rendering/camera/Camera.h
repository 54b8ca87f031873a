#pragma once

#include "engine/objects/Action.h"
#include "engine/objects/SceneObject.h"
#include "engine/rendering/camera/Frustum.h"
#include "engine/rendering/materials/Shader.h"
#include "engine/rendering/textures/RenderTexture.h"

/// What a camera does to its target before it draws.
enum class CameraClear : std::uint8_t
{
    Skybox = 1,
    Color,
    Depth,
    Nothing
};

enum class CameraType : std::uint8_t
{
    Game = 1,
    SceneView = 2,
    Preview = 4,
    Editor = 8,
    Reflection = 16
};

/// Looks at the scene along its object's forward axis and draws it to the screen or into a texture.
class Camera : public Component
{
    REGISTERED(Camera)

public:
    float depth = 0; ///< lower ones draw first
    int cullingMask = -1;
    CameraClear clearMode = CameraClear::Skybox;
    Color backgroundColor{0.19f, 0.3f, 0.47f, 0};
    float nearPlane = 0.3f;
    float farPlane = 1000;
    float fieldOfView = 60; ///< vertical, in degrees
    bool orthographic = false;
    float orthographicSize = 5; ///< half the height
    CameraType type = CameraType::Game;

    bool clearsColor() const { return clearMode == CameraClear::Skybox || clearMode == CameraClear::Color; }

    RenderTexture* target() const { return m_target; }
    void setTarget(Ref<RenderTexture> target) { m_target = std::move(target); }

    /// Stretched over the picture behind everything that the camera draws, as a video is.
    Ref<Texture> backdrop;

    /// Follows the target until it is set.
    float aspect() const;
    void setAspect(float aspect) { m_aspect = aspect; }
    void ResetAspect() { m_aspect = 0; }
    int pixelWidth() const;
    int pixelHeight() const;

    // Stored for content and scripts.
    bool allowHdr = true;
    bool allowMsaa = true;
    bool allowDynamicResolution = false;
    bool useOcclusionCulling = true;
    int depthTextureMode = 0;
    int eventMask = -1;

    /// Only materials that carry the tag are drawn, all with this shader. An empty tag draws everything.
    void SetReplacementShader(Ref<Shader> shader, std::string tag);
    void ResetReplacementShader();
    Shader* replacementShader() const { return m_replacement; }
    const std::string& replacementTag() const { return m_replacementTag; }

    Matrix4 worldToCamera() const; ///< z grows along the view direction
    Matrix4 projection() const;
    /// Set by hand it stays until it is reset.
    void setProjection(const Matrix4& projection);
    void ResetProjection() { m_projection.reset(); }
    Frustum frustum() const;

    // Viewport points go from 0 to 1 from the lower left, screen points count the target's pixels. Both have
    // the distance along the view direction in z.
    Vector3 WorldToViewportPoint(Vector3 world) const;
    Vector3 WorldToScreenPoint(Vector3 world) const;
    Vector3 ViewportToWorldPoint(Vector3 viewport) const;
    Vector3 ScreenToWorldPoint(Vector3 screen) const;
    Vector3 ScreenToViewportPoint(Vector3 screen) const;
    Vector3 ViewportToScreenPoint(Vector3 viewport) const;
    Ray ViewportPointToRay(Vector3 viewport) const;
    Ray ScreenPointToRay(Vector3 screen) const;

    /// Takes the settings, not what else is on the other's object.
    void CopyFrom(const Camera& other);

    /// Draws at once, with all hooks, also while disabled.
    void Render();
    /// The one that is drawing.
    static Camera* current() { return s_current; }

    /// A camera, of any kind, is about to draw.
    static Action<Camera*> onPreRender;

    /// All that are enabled, in the order in which they were.
    static const std::vector<Camera*>& all();
    /// The first enabled one tagged "MainCamera".
    static Camera* main();

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    friend class FrameRenderer;
    static Camera* s_current;

    Ref<RenderTexture> m_target;
    float m_aspect = 0; ///< 0 follows the target
    std::optional<Matrix4> m_projection;
    Ref<Shader> m_replacement;
    std::string m_replacementTag;
};

ENUMERATION(CameraClear)
ENUMERATION(CameraType)

#pragma once

#include "engine/objects/Action.h"
#include "engine/objects/Overridable.h"
#include "engine/objects/SceneObject.h"
#include "engine/rendering/camera/Frustum.h"
#include "engine/rendering/materials/Shader.h"
#include "engine/rendering/textures/RenderTexture.h"

/// How a camera clears its target before it draws.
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

/// Renders the scene along its object's forward axis, to the screen or into a texture.
class Camera : public Component
{
    REGISTERED(Camera)

public:
    float depth = 0; ///< lower ones render first
    Overridable<int> cullingMask = -1;
    CameraClear clearMode = CameraClear::Skybox;
    Color backgroundColor{0.19f, 0.3f, 0.47f, 0};
    float nearPlane = 0.3f;
    float farPlane = 1000;
    float fieldOfView = 60; ///< vertical, in degrees
    bool orthographic = false;
    float orthographicSize = 5; ///< half the view's height
    CameraType type = CameraType::Game;

    bool clearsColor() const { return clearMode == CameraClear::Skybox || clearMode == CameraClear::Color; }

    RenderTexture* target() const { return m_target; }
    void setTarget(Ref<RenderTexture> target) { m_target = std::move(target); }

    /// Stretched over the background, behind everything that the camera draws, as for a video.
    Ref<Texture> backdrop;

    /// Aspect ratio of the target, until it is set.
    float aspect() const;
    void setAspect(float aspect) { m_aspect = aspect; }
    void ResetAspect() { m_aspect = 0; }
    int pixelWidth() const;
    int pixelHeight() const;

    // Stored for content and scripts, but not used.
    bool allowHdr = true;
    bool allowMsaa = true;
    bool allowDynamicResolution = false;
    bool useOcclusionCulling = true;
    int depthTextureMode = 0;
    int eventMask = -1;

    /// Draws only materials that have the tag, all with this shader. An empty tag draws everything.
    void SetReplacementShader(Ref<Shader> shader, std::string tag);
    void ResetReplacementShader();
    Shader* replacementShader() const { return m_replacement; }
    const std::string& replacementTag() const { return m_replacementTag; }

    Matrix4 worldToCamera() const; ///< z increases along the view direction
    Matrix4 projection() const;
    Frustum frustum() const;

    // Viewport points go from 0 to 1 from the lower left, screen points are pixels of the target. Both have
    // the distance along the view direction in z.
    Vector3 WorldToViewportPoint(Vector3 world) const;
    Vector3 WorldToScreenPoint(Vector3 world) const;
    Vector3 ViewportToWorldPoint(Vector3 viewport) const;
    Vector3 ScreenToWorldPoint(Vector3 screen) const;
    Vector3 ScreenToViewportPoint(Vector3 screen) const;
    Vector3 ViewportToScreenPoint(Vector3 viewport) const;
    Ray ViewportPointToRay(Vector3 viewport) const;
    Ray ScreenPointToRay(Vector3 screen) const;

    /// Copies the settings, but not what else is on the other's object.
    void CopyFrom(const Camera& other);

    /// Renders now, with all hooks, even while disabled.
    void Render();
    /// The camera that is rendering; null between cameras.
    static Camera* current() { return s_current; }

    /// Raised before each camera renders.
    static Action<Camera*> onPreRender;

    void setEnabled(bool enabled) override;
    bool isSwitchedOn() const override { return m_isResting ? m_isOn : enabled(); }
    /// Switches it off for a time, whatever `setEnabled` says meanwhile.
    void setResting(bool resting);
    bool isResting() const { return m_isResting; }

    /// All enabled cameras, in the order in which they were enabled.
    static const std::vector<Camera*>& all();
    /// First enabled camera with the tag "MainCamera".
    static Camera* main();

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    friend class FrameRenderer;
    static Camera* s_current;

    Ref<RenderTexture> m_target;
    float m_aspect = 0; ///< 0 for that of the target
    Ref<Shader> m_replacement;
    std::string m_replacementTag;
    bool m_isResting = false;
    bool m_isOn = true; ///< while it rests: whether it is enabled afterwards
};

ENUMERATION(CameraClear)
ENUMERATION(CameraType)

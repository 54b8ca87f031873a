/*
 * Registers cameras, keeps the list of enabled ones and converts points between world, viewport
 * and screen. Enabling and disabling maintain the list that main() searches, while setEnabled()
 * and setResting() together decide the state that the base class gets. World conversions rest on
 * worldToCamera() and projection(), and the screen variants go through viewport points. In all of
 * them z stays the distance along the view direction, not a depth buffer value.
 */
#include "engine/rendering/camera/Camera.h"

#include "engine/device/Screen.h"
#include "engine/objects/Register.h"

#include <glm/gtc/matrix_transform.hpp>

REGISTER_ENUM(CameraClear)
{
    c.Value("Skybox", CameraClear::Skybox);
    c.Value("Color", CameraClear::Color);
    c.Value("Depth", CameraClear::Depth);
    c.Value("Nothing", CameraClear::Nothing);
}

REGISTER_ENUM(CameraType)
{
    c.Value("Game", CameraType::Game);
    c.Value("SceneView", CameraType::SceneView);
    c.Value("Preview", CameraType::Preview);
    c.Value("Editor", CameraType::Editor);
    c.Value("Reflection", CameraType::Reflection);
}

REGISTER(Camera, Component)
{
    c.Field<&Camera::depth>("depth");
    c.Field<&Camera::cullingMask>("cullingMask");
    c.Field<&Camera::clearMode>("clearMode");
    c.Field<&Camera::backgroundColor>("backgroundColor");
    c.Field<&Camera::nearPlane>("nearPlane");
    c.Field<&Camera::farPlane>("farPlane");
    c.Field<&Camera::fieldOfView>("fieldOfView");
    c.Field<&Camera::orthographic>("orthographic");
    c.Field<&Camera::orthographicSize>("orthographicSize");
    c.Field<&Camera::type>("type");
    c.Field<&Camera::m_target>("target", Marks::Content);
    // Holds the raw value, where 0 stands for the target's ratio; the property of the same name
    // below gives the computed one.
    c.Field<&Camera::m_aspect>("aspect", Marks::Content);
    c.Field<&Camera::allowHdr>("allowHdr");
    c.Field<&Camera::allowMsaa>("allowMsaa");
    c.Field<&Camera::allowDynamicResolution>("allowDynamicResolution");
    c.Field<&Camera::useOcclusionCulling>("useOcclusionCulling");
    c.Field<&Camera::depthTextureMode>("depthTextureMode");
    c.Field<&Camera::eventMask>("eventMask");

    c.Property<&Camera::target, &Camera::setTarget>("target");
    c.Property<&Camera::aspect, &Camera::setAspect>("aspect");
    c.Property<&Camera::pixelWidth>("pixelWidth");
    c.Property<&Camera::pixelHeight>("pixelHeight");
    c.Operation<&Camera::ResetAspect>("ResetAspect");
    c.Operation<&Camera::SetReplacementShader>("SetReplacementShader");
    c.Operation<&Camera::ResetReplacementShader>("ResetReplacementShader");
    c.Operation<&Camera::WorldToViewportPoint>("WorldToViewportPoint");
    c.Operation<&Camera::WorldToScreenPoint>("WorldToScreenPoint");
    c.Operation<&Camera::ViewportToWorldPoint>("ViewportToWorldPoint");
    c.Operation<&Camera::ScreenToWorldPoint>("ScreenToWorldPoint");
    c.Operation<&Camera::ScreenToViewportPoint>("ScreenToViewportPoint");
    c.Operation<&Camera::ViewportToScreenPoint>("ViewportToScreenPoint");
    c.Operation<&Camera::ViewportPointToRay>("ViewportPointToRay");
    c.Operation<&Camera::ScreenPointToRay>("ScreenPointToRay");
    c.Operation<&Camera::CopyFrom>("CopyFrom");
    c.Operation<&Camera::Render>("Render");
    c.Property<&Camera::main>("main");
    c.Property<&Camera::current>("current");
    c.Static<&Camera::onPreRender>("onPreRender");
    // Hands out a copy, so the result does not change when cameras are enabled or disabled while
    // it is being walked.
    c.Operation<[] { return std::vector<Ref<Camera>>(Camera::all().begin(), Camera::all().end()); }>("All");
}

namespace
{
std::vector<Camera*> s_all;

/// Keeps a divisor away from 0, so that every point has a finite image.
float AwayFromZero(float value)
{
    constexpr float c_min = 1e-6f;
    // The sign survives: -1e-9 becomes -1e-6, and 0 becomes 1e-6.
    return std::abs(value) >= c_min ? value : value < 0 ? -c_min : c_min;
}
} // namespace

Action<Camera*> Camera::onPreRender;
Camera* Camera::s_current = nullptr;

const std::vector<Camera*>& Camera::all()
{
    return s_all;
}

Camera* Camera::main()
{
    for (Camera* camera : s_all)
        if (camera->tag() == "MainCamera")
            return camera;
    return nullptr;
}

void Camera::OnEnable()
{
    // Goes to the end, so a camera that is disabled and enabled again loses its place, and main()
    // may then find another one first.
    s_all.push_back(this);
}

void Camera::OnDisable()
{
    std::erase(s_all, this);
}

void Camera::setEnabled(bool enabled)
{
    // The wish is noted even while the camera rests, but takes effect only when the rest ends.
    m_isOn = enabled;
    Component::setEnabled(enabled && !m_isResting);
}

void Camera::setResting(bool resting)
{
    // A repeated call must stop here: a second `true` would read the camera as disabled below and
    // forget that it was on.
    if (std::exchange(m_isResting, resting) == resting)
        return;
    // Read before the base is switched off. If an enabled camera rests and setEnabled(false) comes
    // meanwhile, m_isOn turns false and the camera stays off afterwards.
    if (resting)
        m_isOn = enabled();
    Component::setEnabled(m_isOn && !resting);
}

int Camera::pixelWidth() const
{
    return m_target ? m_target->width() : Screen::width();
}

int Camera::pixelHeight() const
{
    return m_target ? m_target->height() : Screen::height();
}

float Camera::aspect() const
{
    // The cast comes before the division, which would otherwise cut 1280 / 720 down to 1.
    return m_aspect > 0 ? m_aspect : float(pixelWidth()) / pixelHeight();
}

void Camera::SetReplacementShader(Ref<Shader> shader, std::string tag)
{
    m_replacement = std::move(shader);
    m_replacementTag = std::move(tag);
}

void Camera::ResetReplacementShader()
{
    SetReplacementShader(nullptr, {});
}

Matrix4 Camera::worldToCamera() const
{
    // Inverts the object's rotation and position; its scale plays no part. The translation is
    // applied to a point first, then the rotation, so an unturned camera at (0, 0, -10) sees the
    // world's origin at z 10.
    Matrix4 turned = glm::mat4_cast(glm::inverse(transform()->rotation()));
    return glm::translate(turned, -transform()->position());
}

Matrix4 Camera::projection() const
{
    float near = nearPlane, far = farPlane;
    // A perspective needs a near plane in front of the eye, while an orthographic view also works
    // with 0 or a negative one.
    if (!orthographic)
        near = std::max(near, 1e-3f);
    // Equal planes would make the projection divide by 0.
    far = std::max(far, near + 1e-3f);
    if (orthographic)
    {
        // Size 5 with aspect 2 shows 10 to either side and 5 up and down.
        float height = AwayFromZero(orthographicSize), width = height * aspect();
        return glm::orthoLH_NO(-width, width, -height, height, near, far);
    }
    // The clamp keeps out angles near 0 and 180 degrees, where the tangent of the half angle
    // reaches 0 or grows without bound.
    return glm::perspectiveLH_NO(glm::radians(std::clamp(fieldOfView, 1e-3f, 179.0f)), aspect(), near, far);
}

Frustum Camera::frustum() const
{
    // The product takes world points to clip space, so the frustum is in world space.
    return FrustumOf(projection() * worldToCamera());
}

Vector3 Camera::WorldToViewportPoint(Vector3 world) const
{
    Vector4 seen = worldToCamera() * Vector4(world, 1);
    Vector4 clip = projection() * seen;
    // With a perspective, w is the distance in front of the camera. Behind it w is negative, so x
    // and y come out mirrored; callers can tell such points by their negative z.
    float w = AwayFromZero(clip.w);
    // Maps -1 to 1 onto 0 to 1: a quotient of 0.5 becomes 0.75.
    return {clip.x / w / 2 + 0.5f, clip.y / w / 2 + 0.5f, seen.z};
}

Vector3 Camera::ViewportToWorldPoint(Vector3 viewport) const
{
    Matrix4 p = projection();
    // Undoes WorldToViewportPoint() without inverting a matrix. The w that the projection would
    // give follows from z alone: z itself for a perspective, 1 for an orthographic view.
    float z = viewport.z, w = p[2][3] * z + p[3][3];
    // Solves the projection's rows for x and y. With 90 degrees, aspect 1 and viewport (1, 0.5,
    // 10), w is 10, which gives x 10 and y 0 in camera space.
    Vector3 seen((viewport.x * 2 - 1) * w - p[2][0] * z - p[3][0],
                 (viewport.y * 2 - 1) * w - p[2][1] * z - p[3][1], z);
    seen.x /= AwayFromZero(p[0][0]);
    seen.y /= AwayFromZero(p[1][1]);
    return transform()->position() + transform()->rotation() * seen;
}

Vector3 Camera::ScreenToViewportPoint(Vector3 screen) const
{
    // Pixels count from the lower left of the target: 640 of 1280 becomes 0.5.
    return {screen.x / pixelWidth(), screen.y / pixelHeight(), screen.z};
}

Vector3 Camera::ViewportToScreenPoint(Vector3 viewport) const
{
    return {viewport.x * pixelWidth(), viewport.y * pixelHeight(), viewport.z};
}

Vector3 Camera::WorldToScreenPoint(Vector3 world) const
{
    return ViewportToScreenPoint(WorldToViewportPoint(world));
}

Vector3 Camera::ScreenToWorldPoint(Vector3 screen) const
{
    return ViewportToWorldPoint(ScreenToViewportPoint(screen));
}

Ray Camera::ViewportPointToRay(Vector3 viewport) const
{
    // Two points at the same viewport position, one unit of depth apart, give the direction. This
    // serves both projections: perspective rays fan out, orthographic ones run parallel. The ray
    // starts at the near plane, not at the camera.
    Vector3 start = ViewportToWorldPoint({viewport.x, viewport.y, nearPlane});
    Vector3 beyond = ViewportToWorldPoint({viewport.x, viewport.y, nearPlane + 1});
    return {start, Normalized(beyond - start)};
}

Ray Camera::ScreenPointToRay(Vector3 screen) const
{
    return ViewportPointToRay(ScreenToViewportPoint(screen));
}

void Camera::CopyFrom(const Camera& other)
{
    // Fields are listed by hand, so a new setting must be added here to be copied. The target and
    // the replacement shader are then shared by both cameras. Whether this camera is enabled or
    // rests stays its own.
    depth = other.depth;
    cullingMask = other.cullingMask;
    clearMode = other.clearMode;
    backgroundColor = other.backgroundColor;
    nearPlane = other.nearPlane;
    farPlane = other.farPlane;
    fieldOfView = other.fieldOfView;
    orthographic = other.orthographic;
    orthographicSize = other.orthographicSize;
    type = other.type;
    allowHdr = other.allowHdr;
    allowMsaa = other.allowMsaa;
    allowDynamicResolution = other.allowDynamicResolution;
    useOcclusionCulling = other.useOcclusionCulling;
    depthTextureMode = other.depthTextureMode;
    eventMask = other.eventMask;
    m_target = other.m_target;
    m_aspect = other.m_aspect;
    m_replacement = other.m_replacement;
    m_replacementTag = other.m_replacementTag;
}

#pragma once

#include "engine/objects/State.h"
#include "engine/rendering/camera/Camera.h"
#include "engine/rendering/camera/CameraHooks.h"
#include "engine/rendering/light/Light.h"
#include "engine/rendering/renderers/Projector.h"

/// Shadows of characters. A camera takes a picture of those near the centre as the light sees them, and a projector
/// throws it onto the ground. Characters of lower quality have a round blob beneath them instead.
class XProjShadow : public Component, public CameraHook
{
    REGISTERED(XProjShadow)

public:
    // One for the world, one for characters in the interface. Made at the first use; none once the program ends.
    static XProjShadow* scene();
    static XProjShadow* gui();
    /// The same as far as it was made.
    static XProjShadow* Made(bool gui) { return gui ? m_gui : m_scene; }

    /// Casts with the group of that id, or as a group of its own. Level 0 removes it, 1 is a blob under the owner, 2 its
    /// own shape.
    void AddCast(std::int32_t id, Renderer* renderer, std::int32_t level, Transform* owner);
    void AddCast(Renderer* renderer);
    void AddCast(SceneObject* object);
    void RemoveCast(std::int32_t id, Renderer* renderer);
    void RemoveCast(std::int32_t id);
    void RemoveCast(Renderer* renderer);
    void RemoveCast(SceneObject* object);
    bool Contains(Renderer*) const { return false; }
    /// Nobody casts any more.
    void Clear();

    /// Shines as the light does. Nothing changes without one.
    void SetLight(Light* light);
    void SetDiraction(Transform* target);
    void SetDiraction(Vector3 degrees);
    void SetStrength(float v);
    /// Places the rig so that it has all casters of this frame in view.
    void CalcShadowBounds(Vector3 center);

    bool shadowVisible() const { return m_ShadowVisible; }
    void setShadowVisible(bool visible);

    Ref<Transform> centerTransform; ///< whose surroundings have shadows
    float shadowDistance = 30;      ///< from the centre to where shadows end
    std::int32_t textureSize = 512; ///< pixels of the picture's edge; twice that on Windows
    bool onlyShowMain = false;      ///< for scripts
    static inline State<float> simpleShadowSize = 2.3f; ///< scale of new blobs

    void AfterRender() override;

protected:
    void OnCreate() override;
    void OnEnable() override;
    void OnDisable() override;
    void LateUpdate() override;
    void OnDestroy() override;

private:
    struct ShadowObjectInfo
    {
        Ref<Renderer> renderer;
        std::int32_t layer = -1; ///< to go back to after the picture; -1 when it is there
    };
    struct ShadowObject
    {
        std::int32_t level = 0;
        Ref<Transform> simpleShadow; ///< the blob
        Ref<Transform> target;       ///< the owner
        std::vector<ShadowObjectInfo> renderers;
    };

    static XProjShadow* Make(State<Ref<XProjShadow>>& instance, const char* name);
    void InitShader();
    void CheckRenderTexture();
    /// Draws the shadows; else the last ones would stay.
    void Show(bool shown);
    /// Among those near the place; false when there is nobody.
    bool CalcCenter(Vector3 from);
    Vector3 AnyPlace() const;
    bool IsNear(const Transform* target, Vector3 from) const;
    void PlaceBlob(ShadowObject& caster);
    static void CacheSimpleShadow(Ref<Transform>& blob);
    static void RestoreLayer(ShadowObjectInfo& info);
    void RestoreLayers();

    static inline State<Ref<XProjShadow>> m_scene, m_gui;

    std::unordered_map<std::int32_t, ShadowObject> m_CastShadowRenderers;
    Ref<Camera> m_Camera;
    Ref<Projector> m_Projector;
    Ref<RenderTexture> m_RenderTexture;
    Ref<Material> m_ProjMaterial;
    Bounds m_Bounds;
    Vector3 m_Center{0}; ///< of the last shadows
    bool m_ShadowVisible = true;
    bool m_HasMovedLayers = false; ///< casters are in the layer of its camera
};

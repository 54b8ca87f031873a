#pragma once

#include "client/gui/controls/TrailingBar.h"
#include "client/gui/images/XImage.h"
#include "client/gui/texts/XTextMesh.h"
#include "client/world/displays/HUDObject.h"
#include "client/world/entities/GMEntity.h"

namespace RirUdero
{

/// Display over an entity's head: name, health, speech bubble. The display stands in the world, turned to the camera,
/// or lies on the screen over that position.
class EntityHUDObject : public HUDObject
{
    REGISTERED(EntityHUDObject)

public:
    static inline State<std::int32_t> s_GUID{0};
    static inline State<float> SIZE_THRESHOLD{0.12f}; ///< scale for each unit of distance
    static inline State<float> sizeMax{3.24f};
    // Used by the scripts
    static inline State<float> FADE_DISTANCE{30.6f}, FADE_THRESHOLD{0.0f};
    bool autoSize = true;
    float minSize = 0.3f;

    EntityHUDObject(std::string templateAsset, std::int32_t type, std::int32_t cameraIdx);

    std::int32_t entityId = -1;  ///< -1 while the display is cached
    std::int32_t cacheTime = -1; ///< time at which it was cached, in whole seconds
    bool is2DHUD = false;
    Ref<Camera> UICamera;
    Ref<Camera> SceneCamera;
    float progressTweenSpeed = 5;

    bool IsLoadDue() const override { return isNeedLoad && IsVisible(); }
    void Update() override;
    void Dispose() override;
    void ReleasePool();

    bool IsVisible() const { return m_isVisible && m_isCullingVisible; }
    bool isVisible() const { return m_isVisible; }
    bool isCullingVisible() const { return m_isCullingVisible; }
    void SetVisible(bool visible);
    /// Returns whether the limit for the entity's type leaves room for the display.
    void SetCullingVisible(bool visible);

    /// Follows a bone of the entity's part, or the entity itself without a bone. A part of -1 is the body.
    void SetTargetBoneName(std::optional<std::string> boneName, std::int32_t partType);
    void SetTargetBoneName2(std::int32_t otherId, std::optional<std::string> boneName, std::int32_t partType);
    /// Finds the bone again, after the body has changed.
    void FindBone();
    static Transform* TryGetVaildHUDBone(GMEntity* entity, std::int32_t partType,
                                         const std::string& boneName);

    float hpValue() const { return m_bar.share; }
    /// From 0 to 1. With a tween, the second bar follows slowly.
    void SethpBarValue(float value, bool isTween);
    void SethpBarAsset(const std::string& assetName, const std::string& assetName2);
    void SetDistancetxt(const std::string& txtpath);
    void SetNodeAlpha(const std::string& path, float alpha);
    void SetNodeFade(const std::string& path, float alpha, float time);
    RectTransform* GetParentRTS() const;

    XGUI::XImage* progressImg() const { return static_cast<XGUI::XImage*>(m_bar.fill.get()); }
    XGUI::XImage* progressTweenImg() const { return static_cast<XGUI::XImage*>(m_bar.trail.get()); }
    Image* progressHitImg() const { return m_bar.marker; }
    XGUI::XTextMesh* distanceTxt() const { return m_distanceTxt; }
    RectTransform* progressHitTs() const { return m_bar.marker ? m_bar.marker->rectTransform() : nullptr; }
    float progressWidth() const { return m_bar.width(); }

protected:
    void OnLoadComplete() override;

private:
    struct Anchor
    {
        std::int32_t entityId = -1;
        std::int32_t partType = -1;
        std::string bone;
    };

    void RefreshVisible();
    bool isTargetThere() const;
    void Update_3D(const GMEntity* entity, float hiddenHeight);
    void Update_2D(const GMEntity* entity, float hiddenHeight);
    Vector3 GetScreenPos(Vector3 pos) const;
    void UpdateProgress();
    void CalculateDistance(const GMEntity* entity);
    Transform* Node(const std::string& path) const;

    Anchor m_anchor; ///< last one that was set
    bool m_isVisible = true;
    bool m_isCullingVisible = false;
    XGUI::TrailingBar m_bar; ///< sprites by name
    Ref<XGUI::XTextMesh> m_distanceTxt;
};

} // namespace RirUdero

#pragma once

#include "client/assets/HeldAsset.h"
#include "client/core/LatestRequest.h"
#include "engine/ui/Image.h"

namespace XGUI
{

/// The image of every view. Its sprite comes by asset name, from a web address or out of a list; as long as there
/// is none, the image is transparent.
class XImage : public Image
{
    REGISTERED(XImage)

public:
    static constexpr Color s_DefulatColor{1, 1, 1, 0}; ///< of an image without a sprite

    /// Loads the sprite, at once or when the image is next enabled. An empty name clears it.
    void setSpriteAssetName(const std::string& name);
    const std::string& spriteAssetName() const { return m_SpriteAssetName; }
    /// Downloads a picture, also while the image is hidden. What was shown before stays until it comes.
    void setImageUrl(const std::string& url);
    const std::string& imageUrl() const { return m_ImageUrl; }
    /// Out of the image's own list.
    void SetSpriteByIndex(int idx);
    void ClearSprite();

    Action<> onComplete;           ///< a load or download has ended with a sprite or without one
    bool changeClearOld = true;    ///< the old sprite goes when a new one is asked for, not when that arrives
    bool autoSetNativeSize = true; ///< takes the size of each new sprite

    /// Without a mesh, but still hit by pointers.
    virtual bool visible() const { return m_Visible; }
    virtual void setVisible(bool visible);

    void setColor(Color color) override;
    /// Takes effect while the image is visible, or else when it becomes so.
    void setRaycastTarget(bool target) override;

    void RecalculateClipping() override;
    bool IsRaycastLocationValid(Vector2 screenPoint, Camera* camera) override;

protected:
    void OnCreate() override;
    void OnEnable() override;
    void Start() override;
    void OnDisable() override;
    void OnDestroy() override;
    void OnParentChanged() override;
    void OnCanvasHierarchyChanged() override;
    void OnPopulateMesh(GraphicMesh& mesh) override;

private:
    Ref<Routine> LoadByName();
    Ref<Routine> Download();
    void ForgetUrl();
    void DropSprite();
    void SetSprite(AssetManagement::HeldAsset<Sprite> sprite);
    void ShowSprite(Ref<Sprite> sprite);
    void RegisterWithMasks();
    /// A sprite with borders, filled from the left or from below. The borders keep their size.
    void AddSlicedClip(GraphicMesh& mesh) const;

    std::string m_SpriteAssetName;
    std::string m_ImageUrl;
    LatestRequest m_Download;
    AssetManagement::HeldAsset<Sprite> m_RawSprite; ///< that the last load or download brought
    Ref<Sprite> m_ErrorSprite;                      ///< for a name that cannot be loaded
    std::vector<Ref<Sprite>> m_Sprites;

    Color m_CacheColor = c_white; ///< that it has while there is a sprite
    bool m_HasCacheColor = false; ///< false until it was set or taken from the content
    std::optional<bool> m_DefRaycastTarget;
    bool m_Visible = true;
    bool m_IsColliderRaycast = false; ///< hit inside the polygon collider on its object alone
    bool m_SlicedClipMode = false;

    bool m_IsCanSortingMask = false; ///< clipped by `m_xParentMask`, whatever canvases lie between
    Ref<RectMask> m_xParentMask;
    bool m_IgnoreAttachingCanvas = false; ///< looks for its mask beyond canvases with an order of their own
    Ref<RectMask> m_ParentMask;           ///< that it found by itself
};

} // namespace XGUI

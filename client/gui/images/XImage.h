#pragma once

#include "client/assets/HeldAsset.h"
#include "client/core/LatestRequest.h"
#include "engine/ui/Image.h"

namespace XGUI
{

/// Image of all views. Loads its sprite by asset name or web address, or takes it from a list. Without one, its start
/// hides an opaque colour, as does the end of a sprite: an `Image` is a plain box.
class XImage : public Image
{
    REGISTERED(XImage)

public:
    static constexpr Color s_DefulatColor{1, 1, 1, 0}; ///< colour of an image without a sprite

    /// Loads the sprite, at once or when the image is enabled. An empty name hides the image; a colour that is set
    /// afterwards shows.
    void setSpriteAssetName(const std::string& name);
    const std::string& spriteAssetName() const { return m_SpriteAssetName; }
    /// Downloads an image, even while hidden. The old sprite stays until the download is complete. When that fails, or
    /// the address is empty, a sprite that was downloaded before is removed.
    void setImageUrl(const std::string& url);
    const std::string& imageUrl() const { return m_ImageUrl; }
    /// Shows a sprite from the image's own list.
    void SetSpriteByIndex(int idx);
    void ClearSprite();

    /// Called after each load by name, successful or not, and after each download that was successful.
    Action<> onComplete;
    bool changeClearOld = true;    ///< clears the old sprite when a new one is requested, not when it arrives
    bool autoSetNativeSize = true; ///< takes over the size of each new sprite

    /// Whether it is drawn. Invisible images still take pointers.
    virtual bool visible() const { return m_Visible; }
    virtual void setVisible(bool visible);

    void setSprite(Ref<Sprite> sprite) override;
    void setColor(Color color) override;
    /// Takes effect when the image is visible.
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

    /// Shows the sprite of the asset name, while the image is enabled: at once when it is loaded already.
    void LoadSprite();

private:
    Ref<Routine> LoadByName();
    Ref<Routine> Download();
    void ForgetUrl();
    /// Remembers the colour of the content, before the image turns transparent for the first time.
    void KeepColor();
    /// Hides an opaque colour while there is no sprite.
    void HideBox();
    void DropSprite();
    void SetSprite(AssetManagement::HeldAsset<Sprite> sprite, bool isDownloaded = false);
    void DropDownloaded();
    void ShowSprite(Ref<Sprite> sprite);
    void RegisterWithMasks();
    /// Sprite with borders, filled from the left or from below. The borders keep their size.
    void AddSlicedClip(GraphicMesh& mesh) const;

    std::string m_SpriteAssetName;
    std::string m_ImageUrl;
    Ref<Routine> m_load; ///< last one by name
    LatestRequest m_Download;
    AssetManagement::HeldAsset<Sprite> m_RawSprite; ///< from the last load or download
    bool m_IsDownloaded = false;                    ///< whether that came by address
    Ref<Sprite> m_ErrorSprite;                      ///< shown for a name that cannot be loaded
    std::vector<Ref<Sprite>> m_Sprites;

    Color m_CacheColor = c_white; ///< colour while there is a sprite
    bool m_HasCacheColor = false; ///< false until the colour was set or read from the content
    std::optional<bool> m_DefRaycastTarget;
    bool m_Visible = true;
    bool m_IsColliderRaycast = false; ///< takes pointers only inside the polygon collider on its object
    bool m_SlicedClipMode = false;

    bool m_IsCanSortingMask = false; ///< clipped by `m_xParentMask`, whatever canvases lie between
    Ref<RectMask> m_xParentMask;
    bool m_IgnoreAttachingCanvas = false; ///< also finds masks beyond canvases with their own sorting order
    Ref<RectMask> m_ParentMask;           ///< found automatically
};

} // namespace XGUI

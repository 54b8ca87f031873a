#pragma once

#include "client/assets/HeldAsset.h"
#include "client/core/LatestRequest.h"
#include "client/gui/texts/XTextMeshHrefEvent.h"
#include "engine/objects/State.h"
#include "engine/ui/TextMeshText.h"

namespace XGUI
{

/// Text of almost all views.
class XTextMesh : public TextMeshText
{
    REGISTERED(XTextMesh)

public:
    static inline State<Color> grayColor =
        Color{58 / 255.0f, 69 / 255.0f, 92 / 255.0f, 1}; ///< for grey texts without an outline
    static inline State<Color> grayOutlineColor =
        Color{0.43f, 0.43f, 0.43f, 1}; ///< outline of grey texts, which have a white face

    void setText(const std::string& text) override;
    void setColor(Color color) override;
    void SetOutlineColor(Color color);

    void SetGray(bool gray);

    /// Sets a gradient from top to bottom, or from left to right in other modes. Only has an effect while the
    /// gradient is enabled.
    void SetGradientColor(Color one, Color two);
    void SetGradientColor(Color one, Color two, GradientMode colorMode);

    /// Reads three to eight hex digits without "#"; transparent for other texts.
    static Color ToColor(const std::string& colorName);

    /// Raised with id and text of a clicked link.
    Ref<XTextMeshHrefEvent::HrefClickEvent> OnHrefClick();

    /// Reading returns the name of the font. Setting loads the sprites for use in the text.
    std::string fontAssetName() const;
    void setFontAssetName(const std::string& name);

    void RecalculateClipping() override;

protected:
    void OnCreate() override;
    void OnEnable() override;
    void OnParentChanged() override;
    void OnCanvasHierarchyChanged() override;
    void OnDestroy() override;
    void MeasureLayout(int axis) override;

private:
    void Localize();
    Ref<Routine> LoadSprites(std::string name);

    bool m_isGrey = false;
    std::optional<Color> m_CacheColor; ///< colour while not grey
    Color32 m_CacheOutlineColor;       ///< outline while not grey
    Ref<XTextMeshHrefEvent> hrefEvent; ///< created with the first listener

    bool m_isCreated = false;
    bool m_HasOwnText = false; ///< set by code before it was shown; the language table does not replace it
    LatestRequest m_load;
    AssetManagement::HeldAsset<TextMeshSprites> m_loadedSprites;

    bool m_IgnoreAttachingCanvas = false; ///< also finds masks beyond canvases with their own sorting order
    Ref<RectMask> m_ParentMask;           ///< found automatically
};

} // namespace XGUI

#pragma once

#include "client/assets/HeldAsset.h"
#include "client/core/LatestRequest.h"
#include "client/gui/texts/XTextMeshHrefEvent.h"
#include "engine/objects/State.h"
#include "engine/ui/TextMeshText.h"

namespace XGUI
{

/// The text of nearly every view.
class XTextMesh : public TextMeshText
{
    REGISTERED(XTextMesh)

public:
    static inline State<Color> grayColor =
        Color{58 / 255.0f, 69 / 255.0f, 92 / 255.0f, 1}; ///< of grey texts without an outline
    static inline State<Color> grayOutlineColor =
        Color{0.43f, 0.43f, 0.43f, 1}; ///< of grey texts with an outline, which are white inside

    void setText(const std::string& text) override;
    void setColor(Color color) override;
    void SetOutlineColor(Color color);

    void SetGray(bool gray);

    /// From the upper colour to the lower one, or in any other mode from left to right. Only for a text that shows
    /// a gradient.
    void SetGradientColor(Color one, Color two);
    void SetGradientColor(Color one, Color two, GradientMode colorMode);

    /// Three to eight hex digits, without the "#"; clear for anything else.
    static Color ToColor(const std::string& colorName);

    /// Id and text of a link that was clicked.
    Ref<XTextMeshHrefEvent::HrefClickEvent> OnHrefClick();

    /// Reads the font's name, but loads the pictures that the text can show.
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
    std::optional<Color> m_CacheColor; ///< shown while it is not grey
    std::optional<Color32> m_CacheOutlineColor;
    Ref<XTextMeshHrefEvent> hrefEvent; ///< made when someone listens

    bool m_isCreated = false;
    bool m_HasOwnText = false; ///< given before it was shown; the language table does not replace it
    LatestRequest m_load;
    AssetManagement::HeldAsset<TextMeshSprites> m_loadedSprites;

    bool m_IgnoreAttachingCanvas = false; ///< looks for its mask beyond canvases with an order of their own
    Ref<RectMask> m_ParentMask;           ///< that it found by itself
};

} // namespace XGUI

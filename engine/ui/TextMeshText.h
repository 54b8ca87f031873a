#pragma once

#include "engine/ui/TextLayout.h"
#include "engine/ui/TextMeshAssets.h"
#include "engine/ui/TextMeshSubMesh.h"

/// Colours of a character's corners.
struct VertexGradient
{
    Color topLeft = c_white, topRight = c_white, bottomLeft = c_white, bottomRight = c_white;

    REGISTERED_VALUE(VertexGradient)
    friend bool operator==(const VertexGradient&, const VertexGradient&) = default;
};

enum class GradientMode : std::uint8_t
{
    Single,     ///< upper left colour for all corners
    Horizontal, ///< upper left and upper right colour
    Vertical,   ///< upper left and lower left colour
    FourCorners
};

/// Text with distance fields: sharp at any size, with outline, shadow, links and sprites.
class TextMeshText : public Graphic
{
    REGISTERED(TextMeshText)

public:
    ~TextMeshText() override;

    virtual const std::string& text() const { return m_text; }
    virtual void setText(const std::string& text);

    float fontSize() const { return m_fontSize; }
    void setFontSize(float size) { Set(m_fontSize, size); }
    FontStyle fontStyle() const { return m_fontStyle; }
    void setFontStyle(FontStyle style) { Set(m_fontStyle, style); }
    TextMeshFont* fontAsset() const { return m_fontAsset; }
    void setFontAsset(Ref<TextMeshFont> font);
    /// Replaces the font's material.
    Material* fontMaterial() const { return m_fontMaterial; }
    void setFontMaterial(Ref<Material> material);
    Anchor alignment() const { return m_alignment; }
    void setAlignment(Anchor alignment) { Set(m_alignment, alignment); }
    bool enableWordWrapping() const { return m_wraps; }
    void setEnableWordWrapping(bool wrap) { Set(m_wraps, wrap); }
    float lineSpacing() const { return m_lineSpacing; }
    void setLineSpacing(float spacing) { Set(m_lineSpacing, spacing); }
    bool richText() const { return m_richText; }
    void setRichText(bool rich) { Set(m_richText, rich); }
    float alpha() const { return color().a; }
    void setAlpha(float alpha);

    // The gradient is multiplied with the text's colour.
    bool enableVertexGradient() const { return m_usesGradient; }
    void setEnableVertexGradient(bool enable) { Set(m_usesGradient, enable); }
    const VertexGradient& colorGradient() const { return m_gradient; }
    void setColorGradient(const VertexGradient& gradient) { Set(m_gradient, gradient); }
    GradientMode colorMode() const { return m_gradientMode; }
    void setColorMode(GradientMode mode) { Set(m_gradientMode, mode); }

    // Sprites in the text.
    TextMeshSprites* spriteAsset() const { return m_spriteAsset; }
    void setSpriteAsset(Ref<TextMeshSprites> sprites);
    bool tintAllSprites() const { return m_tintsSprites; }
    void setTintAllSprites(bool tint) { Set(m_tintsSprites, tint); }
    bool useSpriteGradient() const { return m_usesSpriteGradient; }
    void setUseSpriteGradient(bool use) { Set(m_usesSpriteGradient, use); }
    Color spriteTopColor() const { return m_spriteTopColor; }
    void setSpriteTopColor(Color color) { Set(m_spriteTopColor, color); }
    Color spriteBottomColor() const { return m_spriteBottomColor; }
    void setSpriteBottomColor(Color color) { Set(m_spriteBottomColor, color); }

    // Style of face, outline and underlay. All except the outline's colour take effect at the next rebuild.
    float faceSoftness = 0;
    float faceDilate = 0;
    bool useOutline = false;
    Color32 outlineColor() const { return m_outlineColor; }
    void setOutlineColor(Color32 color);
    float outlineThickness = 0;
    float outlineWidth = 0;
    float outlineBrightness = 1.5f;
    bool useUnderlay = false;
    Color32 underlayColor{0, 0, 0, 255};
    float underlayOffsetX = 0;
    float underlayOffsetY = 0;
    float underlayDilate = 0;
    float underlaySoftness = 0;

    // For texts from the language table, and for the handler of links.
    bool isStatic() const { return m_isStatic; }
    void setIsStatic(bool isStatic);
    int languageId() const { return m_languageId; }
    void setLanguageId(int id) { Set(m_languageId, id); }
    bool notlinkIdCallEvent() const { return m_notlinkIdCallEvent; }
    void setNotlinkIdCallEvent(bool call);

    /// Finds the link under a screen point; false when there is none.
    bool FindLink(Vector2 screenPoint, Camera* camera, std::string& id, std::string& text) const;

    /// Caret positions before each character and after the last, in the rectangle's space.
    void GetPens(std::vector<Vector2>& pens) const;

    /// Size without line breaks, or for a width.
    Vector2 GetPreferredSize(float width = INFINITY) const;
    float preferredWidth() const { return GetPreferredSize().x; }
    float preferredHeight() const;
    LayoutSize GetLayoutSize(int axis) const override;

    Material* material() const override;
    Texture* mainTexture() const override;

protected:
    void OnEnable() override;
    void OnDisable() override;
    void OnPopulateMesh(GraphicMesh& mesh) override;
    Material* defaultMaterial() const override;

private:
    template <class T>
    void Set(T& field, const T& value)
    {
        if (field == value)
            return;
        field = value;
        SetAllDirty();
    }
    Font* font() const;

    // Defined in TextMeshGeometry.cpp.
    struct Style;
    Vector2 Flow(std::string_view text, std::vector<TextCharacter>& characters, std::vector<TextLine>& lines,
                 std::vector<TextLink>* links, Vector2 room, bool wraps) const;
    Style PackStyle() const;
    Color CornerColor(int corner) const;
    void AddGlyph(GraphicMesh& mesh, const TextCharacter& character, Vector2 pen, const Style& style) const;
    void AddSprite(GraphicMesh& mesh, const TextCharacter& character, Vector2 pen) const;
    void AddStrokes(GraphicMesh& mesh, Vector2 corner, const Style& style) const;
    void ShowSprites(const GraphicMesh& sprites);

    std::string m_text;
    float m_fontSize = 36;
    FontStyle m_fontStyle = FontStyle::Normal;
    Ref<TextMeshFont> m_fontAsset;
    Ref<Material> m_fontMaterial;
    Anchor m_alignment = Anchor::UpperLeft;
    bool m_wraps = true;
    float m_lineSpacing = 1;
    bool m_richText = true;
    bool m_usesGradient = false;
    VertexGradient m_gradient;
    GradientMode m_gradientMode = GradientMode::FourCorners;
    Ref<TextMeshSprites> m_spriteAsset;
    bool m_tintsSprites = false;
    bool m_usesSpriteGradient = false;
    Color m_spriteTopColor = c_white;
    Color m_spriteBottomColor = c_white;
    Color32 m_outlineColor{0, 0, 0, 255};
    bool m_isStatic = false;
    int m_languageId = 0;
    bool m_notlinkIdCallEvent = false;

    Ref<TextMeshSubMesh> m_subMesh;          ///< shows the sprites; created with the first one
    std::vector<TextCharacter> m_characters; ///< from the last rebuild
    std::vector<TextLine> m_lines;
    std::vector<TextLink> m_links;
};

ENUMERATION(GradientMode)

/*
 * Holds the settings of a distance-field text, chooses its font, material and texture, and finds
 * the link under a screen point. Most setters compare with the old value and mark the graphic
 * dirty only on a change. The rebuild leaves behind the characters and links that FindLink
 * searches, so a text set since then is not found until the next one. While enabled, the text is
 * also entered in FontUse.
 */
#include "engine/ui/TextMeshText.h"

#include "engine/objects/Register.h"
#include "engine/rendering/camera/Camera.h"
#include "engine/rendering/materials/BuiltIn.h"
#include "engine/ui/FontUse.h"
#include "engine/ui/ScreenPoints.h"

REGISTER_ENUM(GradientMode)
{
    c.Value("Single", GradientMode::Single);
    c.Value("Horizontal", GradientMode::Horizontal);
    c.Value("Vertical", GradientMode::Vertical);
    c.Value("FourCorners", GradientMode::FourCorners);
}

REGISTER(VertexGradient)
{
    c.Constructor<Color, Color, Color, Color>();
    c.Field<&VertexGradient::topLeft>("topLeft");
    c.Field<&VertexGradient::topRight>("topRight");
    c.Field<&VertexGradient::bottomLeft>("bottomLeft");
    c.Field<&VertexGradient::bottomRight>("bottomRight");
}

REGISTER(TextMeshText, Graphic)
{
    using T = TextMeshText;
    // The field entry carries the content mark, while the property of the same name goes through
    // the setter and so marks the text dirty on a change. Other pairs below work the same way.
    c.Field<&T::m_text>("text", Marks::Content);
    c.Property<&T::text, &T::setText>("text");
    c.Property<&T::fontSize, &T::setFontSize>("fontSize", Marks::All);
    c.Property<&T::fontStyle, &T::setFontStyle>("fontStyle", Marks::All);
    c.Field<&T::m_fontAsset>("fontAsset", Marks::Content);
    c.Property<&T::fontAsset, &T::setFontAsset>("fontAsset");
    c.Field<&T::m_fontMaterial>("fontMaterial", Marks::Content);
    c.Property<&T::fontMaterial, &T::setFontMaterial>("fontMaterial");
    c.Property<&T::alignment, &T::setAlignment>("alignment", Marks::All);
    c.Property<&T::enableWordWrapping, &T::setEnableWordWrapping>("enableWordWrapping", Marks::All);
    c.Property<&T::lineSpacing, &T::setLineSpacing>("lineSpacing", Marks::All);
    c.Property<&T::richText, &T::setRichText>("richText", Marks::All);
    c.Property<&T::alpha, &T::setAlpha>("alpha");
    c.Property<&T::enableVertexGradient, &T::setEnableVertexGradient>("enableVertexGradient", Marks::All);
    c.Property<&T::colorGradient, &T::setColorGradient>("colorGradient", Marks::All);
    c.Property<&T::colorMode, &T::setColorMode>("colorMode", Marks::All);
    c.Field<&T::m_spriteAsset>("spriteAsset", Marks::Content);
    c.Property<&T::spriteAsset, &T::setSpriteAsset>("spriteAsset");
    c.Property<&T::tintAllSprites, &T::setTintAllSprites>("tintAllSprites", Marks::All);
    c.Property<&T::useSpriteGradient, &T::setUseSpriteGradient>("useSpriteGradient", Marks::All);
    c.Property<&T::spriteTopColor, &T::setSpriteTopColor>("spriteTopColor", Marks::All);
    c.Property<&T::spriteBottomColor, &T::setSpriteBottomColor>("spriteBottomColor", Marks::All);
    c.Field<&T::faceSoftness>("m_faceSoftness", "faceSoftness");
    c.Field<&T::faceDilate>("m_faceDilate", "faceDilate");
    c.Field<&T::useOutline>("m_useOutline", "useOutline");
    c.Field<&T::m_outlineColor>("m_outlineColor", Marks::Content);
    c.Property<&T::outlineColor, &T::setOutlineColor>("outlineColor");
    c.Field<&T::outlineThickness>("m_outlineThickness", "outlineThickness");
    c.Field<&T::outlineWidth>("m_outlineWidth", "outlineWidth");
    c.Field<&T::outlineBrightness>("m_outlineBrightness", "outlineBrightness");
    c.Field<&T::useUnderlay>("m_useUnderlay", "useUnderlay");
    c.Field<&T::underlayColor>("m_underlayColor", "underlayColor");
    c.Field<&T::underlayOffsetX>("m_underlayOffsetX", "underlayOffsetX");
    c.Field<&T::underlayOffsetY>("m_underlayOffsetY", "underlayOffsetY");
    c.Field<&T::underlayDilate>("m_underlayDilate", "underlayDilate");
    c.Field<&T::underlaySoftness>("m_underlaySoftness", "underlaySoftness");
    c.Field<&T::m_isStatic>("m_isStatic", Marks::Content);
    c.Property<&T::isStatic, &T::setIsStatic>("isStatic");
    c.Field<&T::m_languageId>("m_languageId", Marks::Content);
    c.Property<&T::languageId, &T::setLanguageId>("languageId");
    c.Field<&T::m_notlinkIdCallEvent>("m_notlinkIdCallEvent", Marks::Content);
    c.Property<&T::notlinkIdCallEvent, &T::setNotlinkIdCallEvent>("notlinkIdCallEvent");
    // A copy takes its own sub-mesh along instead of making another.
    c.Field<&T::m_subMesh>("subMesh", Marks::Content);
    c.Property<&T::preferredWidth>("preferredWidth");
    c.Property<&T::preferredHeight>("preferredHeight");
    // The infinite width matches the default in the declaration: without an argument, the text is
    // measured without line breaks.
    c.Operation<&T::GetPreferredSize>("GetPreferredSize", {HUGE_VAL});
    c.Operation<&T::FindLink>("FindLink");
}

TextMeshText::~TextMeshText() = default;

void TextMeshText::setText(const std::string& text)
{
    Set(m_text, text);
}

void TextMeshText::setFontAsset(Ref<TextMeshFont> font)
{
    Set(m_fontAsset, font);
}

void TextMeshText::setFontMaterial(Ref<Material> material)
{
    // Unlike Set, this neither compares nor marks everything: setting the same material again
    // still marks the material dirty.
    m_fontMaterial = std::move(material);
    SetMaterialDirty();
}

void TextMeshText::setSpriteAsset(Ref<TextMeshSprites> sprites)
{
    Set(m_spriteAsset, sprites);
}

void TextMeshText::setAlpha(float alpha)
{
    Color now = color();
    // The exchange puts the new alpha into the copy and returns the old one. Going from 1 to 0.5
    // compares 1 with 0.5 and sets the colour; setting 0.5 again does nothing.
    if (std::exchange(now.a, alpha) != alpha)
        setColor(now);
}

void TextMeshText::setOutlineColor(Color32 color)
{
    // Marks only the vertices, where Set would mark everything.
    if (std::exchange(m_outlineColor, color) != color)
        SetVerticesDirty();
}

void TextMeshText::setIsStatic(bool isStatic)
{
    if (std::exchange(m_isStatic, isStatic) != isStatic)
        SetVerticesDirty();
}

void TextMeshText::setNotlinkIdCallEvent(bool call)
{
    if (std::exchange(m_notlinkIdCallEvent, call) != call)
        SetVerticesDirty();
}

Font* TextMeshText::font() const
{
    // Covers both a missing asset and an asset without a font, because mainTexture and FindLink
    // use the result without a null check.
    return m_fontAsset && m_fontAsset->font ? m_fontAsset->font.get() : Font::Packaged();
}

Material* TextMeshText::material() const
{
    // Order of precedence: the text's own font material, then a material other than the default
    // from the base, then the font asset's, then whatever the base returns.
    if (m_fontMaterial)
        return m_fontMaterial;
    // The asset's material replaces only the default, so a material set on the graphic itself is
    // kept.
    if (m_fontAsset && m_fontAsset->material && Graphic::material() == defaultMaterial())
        return m_fontAsset->material;
    return Graphic::material();
}

Material* TextMeshText::defaultMaterial() const
{
    return BuiltIn::textMesh();
}

Texture* TextMeshText::mainTexture() const
{
    return font()->distanceTexture();
}

void TextMeshText::OnEnable()
{
    Graphic::OnEnable();
    // Entered after the base is enabled and removed before it is disabled, so FontUse lists the
    // text only between those two steps.
    FontUse::Add(*this);
}

void TextMeshText::OnDisable()
{
    FontUse::Remove(*this);
    Graphic::OnDisable();
}

float TextMeshText::preferredHeight() const
{
    // With wrapping, the height depends on the rectangle's current width, so that width must be
    // final before the height is asked for. Otherwise the infinite width prevents line breaks.
    return GetPreferredSize(m_wraps ? rectTransform()->size().x : INFINITY).y;
}

LayoutSize TextMeshText::GetLayoutSize(int axis) const
{
    // The minimum of 0 lets a layout shrink the text, and -1 leaves the flexible size undefined.
    // The preferred width ignores wrapping, the height does not.
    return {0, axis ? preferredHeight() : preferredWidth(), -1};
}

bool TextMeshText::FindLink(Vector2 screenPoint, Camera* camera, std::string& id, std::string& text) const
{
    const RectTransform& rect = *rectTransform();
    Vector2 local;
    // On this and the other failing path, id and text keep the caller's values.
    if (!ScreenPoints::ToLocal(rect, screenPoint, camera, local))
        return false;
    // Pens are measured from the rectangle's upper left corner with y pointing up, so places
    // inside have a negative y. If the rectangle starts at x -100 and its top is at 50, the local
    // point (-80, 30) becomes (20, -20).
    Vector2 place = local - Vector2(rect.rect().x, rect.rect().max().y);
    // A negative link index means the character belongs to no link. The box spans the advance
    // horizontally and descent to ascent, scaled by the character's size, vertically. Its upper
    // bounds are exclusive, so neighbours don't both claim a shared edge: pen x 10 with advance 8
    // covers 10 up to, but not including, 18.
    for (const TextCharacter& character : m_characters)
        if (character.link >= 0 && place.x >= character.pen.x &&
            place.x < character.pen.x + character.advance &&
            place.y >= character.pen.y + character.size * font()->descent() &&
            place.y < character.pen.y + character.size * font()->ascent())
        {
            id = m_links[character.link].id;
            text = m_links[character.link].text;
            return true;
        }
    return false;
}

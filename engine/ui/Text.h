/*
 * Keeps the settings of a plain text and tells the graphic when one of them changes. The setters
 * with a body here all go through Set, which stores a new value and then marks everything dirty.
 * GetSettings hands the state on as TextSettings, the form in which a TextMeasurer takes it, and
 * the overrides supply texture, layout size and mesh to the Graphic base.
 */
#pragma once

#include "engine/ui/Graphic.h"
#include "engine/ui/TextMeasurer.h"

/// Plain text with simple markup.
class Text : public Graphic
{
    REGISTERED(Text)

public:
    enum class HorizontalOverflow : std::uint8_t
    {
        Wrap,
        Overflow
    };
    enum class VerticalOverflow : std::uint8_t
    {
        Truncate,
        Overflow
    };

    virtual const std::string& text() const { return m_text; }
    virtual void setText(const std::string& text);

    /// The packaged one until another is set. Null: shows nothing.
    Font* font() const { return m_font; }
    // The reference is taken by value and moved twice, here and in Set, so the text ends up
    // sharing ownership of the font.
    void setFont(Ref<Font> font) { Set(m_font, std::move(font)); }
    int fontSize() const { return m_fontSize; }
    // The number is stored as it is, zero and negative ones included; no range is enforced here.
    void setFontSize(int size) { Set(m_fontSize, size); }
    FontStyle fontStyle() const { return m_fontStyle; }
    void setFontStyle(FontStyle style) { Set(m_fontStyle, style); }
    Anchor alignment() const { return m_alignment; }
    void setAlignment(Anchor alignment) { Set(m_alignment, alignment); }
    bool alignByGeometry() const { return m_alignByGeometry; }
    void setAlignByGeometry(bool align) { Set(m_alignByGeometry, align); }
    float lineSpacing() const { return m_lineSpacing; }
    void setLineSpacing(float spacing) { Set(m_lineSpacing, spacing); }
    HorizontalOverflow horizontalOverflow() const { return m_horizontalOverflow; }
    void setHorizontalOverflow(HorizontalOverflow overflow) { Set(m_horizontalOverflow, overflow); }
    VerticalOverflow verticalOverflow() const { return m_verticalOverflow; }
    void setVerticalOverflow(VerticalOverflow overflow) { Set(m_verticalOverflow, overflow); }
    /// Whether it interprets markup.
    bool supportRichText() const { return m_supportRichText; }
    void setSupportRichText(bool support) { Set(m_supportRichText, support); }

    virtual float preferredWidth() const;
    virtual float preferredHeight() const;
    /// Screen pixels per unit: glyphs are rendered in that size.
    float pixelsPerUnit() const;
    /// Settings for a TextMeasurer that lays out texts like this one.
    TextSettings GetSettings(Vector2 extents) const;

    /// Caret positions before each character and after the last, in the rectangle's space.
    void GetPens(std::vector<Vector2>& pens) const;

    Texture* mainTexture() const override;
    LayoutSize GetLayoutSize(int axis) const override;

protected:
    void OnEnable() override;
    void OnDisable() override;
    void OnPopulateMesh(GraphicMesh& mesh) override;

private:
    // Both arguments deduce T, so a setter must pass exactly the type of its field. A new setting
    // that affects the look belongs here too, or the old mesh would stay.
    template <class T>
    void Set(T& field, T value)
    {
        // Setting the same value again, as code that runs every frame may do, causes no rebuild.
        if (field == value)
            return;
        field = std::move(value);
        SetAllDirty();
    }

    std::string m_text;
    Ref<Font> m_font;
    // The defaults from here on match those of TextSettings: size 14, upper left, wrapping,
    // cutting and rich text on.
    int m_fontSize = 14;
    FontStyle m_fontStyle = FontStyle::Normal;
    Anchor m_alignment = Anchor::UpperLeft;
    bool m_alignByGeometry = false;
    float m_lineSpacing = 1;
    HorizontalOverflow m_horizontalOverflow = HorizontalOverflow::Wrap;
    VerticalOverflow m_verticalOverflow = VerticalOverflow::Truncate;
    bool m_supportRichText = true;
};

ENUMERATION(Text::HorizontalOverflow)
ENUMERATION(Text::VerticalOverflow)

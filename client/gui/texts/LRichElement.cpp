/*
 * Registers the types of rich text for scripts and decides whether two pieces of text look and
 * behave alike enough to be shown as one.
 */
#include "client/gui/texts/LRichElement.h"

#include "engine/objects/Register.h"

using namespace XGUI;

REGISTER_ENUM(XGUI::RichType)
{
    c.Value("TEXT", RichType::TEXT);
    c.Value("IMAGE", RichType::IMAGE);
    c.Value("ANIM", RichType::ANIM);
    c.Value("NEWLINE", RichType::NEWLINE);
}

REGISTER_ENUM(XGUI::RichAlignType)
{
    c.Value("DESIGN_CENTER", RichAlignType::DESIGN_CENTER);
    c.Value("LEFT_TOP", RichAlignType::LEFT_TOP);
}

REGISTER(LRichCacheElement)
{
    c.Field<&LRichCacheElement::isUse>("isUse");
    c.Field<&LRichCacheElement::node>("node");
    c.Field<&LRichCacheElement::data>("data");
}

static bool IsSame(Color a, Color b)
{
    // Compares the squared distance, so colours less than 0.00001 apart are equal, while one step
    // of 1/255 in a channel makes them differ.
    const Vector4 difference(a.r - b.r, a.g - b.g, a.b - b.b, a.a - b.a);
    return !(glm::dot(difference, difference) >= 1e-10f); // infinity is itself, too
}

bool LRichElementText::isSameStyle(const LRichElementText& other) const
{
    // The click data counts as well, because one text can carry only one; txt is left out, since
    // it is content and not style.
    return fontSize == other.fontSize && isUnderLine == other.isUnderLine && isOutLine == other.isOutLine &&
           isGradient == other.isGradient && data == other.data && IsSame(color, other.color) &&
           IsSame(outLineColor, other.outLineColor) && IsSame(topColor, other.topColor) &&
           IsSame(bottomColor, other.bottomColor);
}

/*
 * Extends the text with localisation, unbreakable spaces and a grey state that can be undone.
 * Localize fetches a static text by its language id until some text has been set. KeepTogether
 * replaces plain spaces whenever the text is measured or its vertices become dirty. SetGray swaps
 * the colours of text and outline, while m_CacheColor and _outlineCacheColor remember the ones to
 * return to.
 */
#include "client/gui/texts/XText.h"

#include "client/gui/base/OwnColor.h"
#include "client/gui/images/GradientEffect.h"
#include "client/scripts/CorecodeLuaInterface.h"
#include "engine/objects/Register.h"
#include "engine/objects/SceneObject.h"

using namespace XGUI;

REGISTER(XText, Text)
{
    c.Property<[] { return c_clear; }>("VoidColor"); // stands for no colour
    c.Static<&XText::grayColor>("grayColor");
    c.Static<&XText::grayOutlineColor>("grayOutlineColor");
    c.Field<&XText::isStatic>("isStatic");
    c.Field<&XText::languageId>("languageId");
    c.Field<&XText::m_hasOwnText>("hasOwnText", Marks::Content);
    // The original may be grey at the moment.
    c.Property<[](const XText& self) { return self.m_CacheColor.value_or(self.color()); },
               [](XText& self, Color color) { self.m_CacheColor = color; }>("ownColor", Marks::Content);
    c.Property<[](XText& self) {
        return self._outlineCacheColor.value_or(self.OutLine() ? self._outline->effectColor() : c_clear);
    },
               [](XText& self, Color color)
               {
                   if (self.OutLine())
                       self._outlineCacheColor = color;
               }>("ownOutlineColor", Marks::Content);
    c.Property<&XText::OutLine>("OutLine");
    c.Property<&XText::GradientEffect>("GradientEffect");
    c.Operation<&XText::SetGray>("SetGray");
}

// Goes through setText, which sets m_hasOwnText, so the text is fetched only once and never
// replaces one set before.
void XText::Localize()
{
    if (isStatic && languageId != 0 && !m_hasOwnText)
        setText(CSharpLuaInterface::GetLanguage(languageId));
}

// Uses the base setText, so m_hasOwnText stays as it is. After the replacement no plain space is
// left, so a further call changes nothing.
void XText::KeepTogether()
{
    if (text().find(' ') != std::string::npos)
        Text::setText(Unbroken(text()));
}

void XText::MeasureLayout(int axis)
{
    if (!m_isCreated) // it may be measured before it is ever shown
        Localize();
    KeepTogether();
    Text::MeasureLayout(axis);
}

void XText::OnCreate()
{
    m_isCreated = true;
    Localize();
    // A text may have turned grey before it was ever shown.
    if (!m_CacheColor)
        m_CacheColor = color();
    if (!_outlineCacheColor && OutLine())
        _outlineCacheColor = _outline->effectColor();
}

void XText::setText(const std::string& text)
{
    // Set even for an empty text, so a text emptied on purpose is not localised later.
    m_hasOwnText = true;
    if (text.empty() && Text::text().empty())
        return;
    // Setting the same text again updates the layout, too.
    Text::setText(text);
    SetVerticesDirty();
    SetLayoutDirty();
}

void XText::setColor(Color color)
{
    m_CacheColor = OwnColor(m_CacheColor, this->color(), color);
    Text::setColor(color);
}

void XText::SetVerticesDirty()
{
    Text::SetVerticesDirty();
    if (isActiveAndEnabled())
        KeepTogether();
}

// Each space becomes one no-break space, so the number of characters stays the same while the
// number of bytes grows.
std::string XText::Unbroken(std::string_view text)
{
    std::string unbroken;
    for (char character : text)
        if (character == ' ')
            unbroken += "\u00A0";
        else
            unbroken += character;
    return unbroken;
}

// The search is repeated while nothing is found, so an outline added later is still noticed.
Outline* XText::OutLine()
{
    if (!_outline)
        _outline = GetComponent<Outline>();
    return _outline;
}

::GradientEffect* XText::GradientEffect()
{
    if (!m_gradientEffect)
        m_gradientEffect = GetComponent<::GradientEffect>();
    return m_gradientEffect;
}

void XText::SetGray(bool res)
{
    if (Outline* outline = OutLine())
    {
        Color now = outline->effectColor();
        // On a second SetGray(true) the outline already has grayOutlineColor, so the remembered
        // colour is kept instead of being overwritten with grey.
        if (!_outlineCacheColor || now != grayOutlineColor) // also one that was set since
            _outlineCacheColor = now;
        outline->setEffectColor(res ? grayOutlineColor : *_outlineCacheColor);
    }
    if (::GradientEffect* gradient = GradientEffect())
        gradient->SetGray(res);
    if (!m_CacheColor)
        m_CacheColor = color();
    // Calls the base method, since the override would also update m_CacheColor, which has to keep
    // the colour for SetGray(false).
    Text::setColor(res ? grayColor : *m_CacheColor);
}

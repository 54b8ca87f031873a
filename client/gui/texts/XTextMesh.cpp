/*
 * Text that fills itself from the language table, can turn grey and back, reports clicks on links
 * and shows sprites loaded by name. While it is grey, its own face and outline colours live in
 * `m_CacheColor` and `m_CacheOutlineColor`, and `SetGray` brings them back. `OnCreate` and early
 * calls of `MeasureLayout` both lead to `Localize`, whichever comes first. The mask is looked up
 * again whenever the text is enabled or its place in the hierarchy changes.
 */
#include "client/gui/texts/XTextMesh.h"

#include "client/assets/AssetUtility.h"
#include "client/core/EngineExtension.h"
#include "client/gui/base/OwnColor.h"
#include "client/gui/base/XMaskUtilities.h"
#include "client/scripts/CorecodeLuaInterface.h"
#include "engine/objects/Register.h"
#include "engine/objects/SceneObject.h"
#include "engine/rendering/text/RichText.h"
#include "engine/ui/RectMask.h"

using namespace AssetManagement;
using namespace XGUI;

REGISTER(XTextMesh, TextMeshText)
{
    c.Field<&XTextMesh::m_IgnoreAttachingCanvas>("m_IgnoreAttachingCanvas", Marks::Content);
    c.Field<&XTextMesh::m_loadedSprites>("loadedSprites", Marks::Content); // copies hold them, too
    c.Field<&XTextMesh::m_HasOwnText>("hasOwnText", Marks::Content);
    // The original may be grey at the moment.
    c.Field<&XTextMesh::m_isGrey>("isGrey", Marks::Content);
    // Copies must receive the own colour, since the one shown may be grey. The setter only fills
    // the cache and leaves the shown colour alone.
    c.Property<[](const XTextMesh& self) { return self.m_CacheColor.value_or(self.color()); },
               [](XTextMesh& self, Color color) { self.m_CacheColor = color; }>("ownColor", Marks::Content);
    // The outline cache is only up to date while the text is grey, so otherwise the shown outline
    // is read.
    c.Property<[](const XTextMesh& self)
               { return self.m_isGrey ? self.m_CacheOutlineColor : self.outlineColor(); },
               [](XTextMesh& self, Color32 color) { self.m_CacheOutlineColor = color; }>("ownOutlineColor",
                                                                                         Marks::Content);
    c.Property<[] { return c_clear; }>("VoidColor"); // stands for no colour
    c.Static<&XTextMesh::grayColor>("grayColor");
    c.Static<&XTextMesh::grayOutlineColor>("grayOutlineColor");
    c.Property<&XTextMesh::OnHrefClick>("OnHrefClick");
    c.Property<&XTextMesh::fontAssetName, &XTextMesh::setFontAssetName>("fontAssetName");
    c.Operation<&XTextMesh::SetOutlineColor>("SetOutlineColor");
    c.Operation<&XTextMesh::SetGray>("SetGray");
    c.Operation<Overload<Color, Color>(&XTextMesh::SetGradientColor)>("SetGradientColor");
    c.Operation<Overload<Color, Color, GradientMode>(&XTextMesh::SetGradientColor)>("SetGradientColor");
    c.Operation<&XTextMesh::ToColor>("ToColor");
}

void XTextMesh::Localize()
{
    // `setText` sets `m_HasOwnText`, so the table is read at most once, even if both axes are
    // measured before `OnCreate`.
    if (isStatic() && languageId() != 0 && !m_HasOwnText)
        setText(CSharpLuaInterface::GetLanguage(languageId()));
}

void XTextMesh::MeasureLayout(int axis)
{
    // This must come before the base class measures, or the size would belong to the text before
    // translation.
    if (!m_isCreated) // it may be measured before it is ever shown
        Localize();
    TextMeshText::MeasureLayout(axis);
}

void XTextMesh::OnCreate()
{
    m_isCreated = true;
    Localize();
    // A text may have turned grey before it was ever shown.
    if (!m_CacheColor)
        m_CacheColor = color();
}

void XTextMesh::OnEnable()
{
    TextMeshText::OnEnable();
    RecalculateClipping();
}

void XTextMesh::OnParentChanged()
{
    TextMeshText::OnParentChanged();
    RecalculateClipping();
}

void XTextMesh::OnCanvasHierarchyChanged()
{
    TextMeshText::OnCanvasHierarchyChanged();
    RecalculateClipping();
}

void XTextMesh::OnDestroy()
{
    TextMeshText::OnDestroy();
    m_load.Drop();
    m_loadedSprites = nullptr;
}

void XTextMesh::setText(const std::string& text)
{
    m_HasOwnText = true;
    TextMeshText::setText(text);
}

void XTextMesh::setColor(Color color)
{
    // Comes before the base call because it needs the old shown colour next to the new one.
    m_CacheColor = OwnColor(m_CacheColor, this->color(), color); // also when it is the grey one that is shown
    if (color != this->color())
        TextMeshText::setColor(color);
}

void XTextMesh::SetOutlineColor(Color color)
{
    setOutlineColor(ToColor32(color));
}

void XTextMesh::SetGray(bool gray)
{
    // Converted first, so that it is compared with the shown outline in the same rounded form.
    const Color32 greyOutline = ToColor32(grayOutlineColor);
    if (!m_isGrey || outlineColor() != greyOutline) // a script may have set another one on a grey text
        m_CacheOutlineColor = outlineColor();
    // Only on the change to grey: on a text that is already grey, `color()` is the grey face and
    // would overwrite the own colour.
    if (gray && !m_isGrey)
        m_CacheColor = color();
    m_isGrey = gray;
    // Rows are filled again with their colour first, so grey texts may have to turn grey again.
    const Color face = !gray ? m_CacheColor.value_or(color()) : useOutline ? c_white : grayColor;
    // With an outline, grey means a white face and a grey outline; without one, the face turns
    // grey and the outline keeps its own colour.
    const Color32 outline = gray && useOutline ? greyOutline : m_CacheOutlineColor;
    if (face == color() && outline == outlineColor())
        return;
    // Calls the base class directly, because the override would treat the grey face as a colour
    // set by a script.
    TextMeshText::setColor(face);
    setOutlineColor(outline);
    SetAllDirty();
}

void XTextMesh::SetGradientColor(Color one, Color two)
{
    if (!enableVertexGradient())
        return;
    // The corners are top left, top right, bottom left and bottom right. Vertical gives one, one,
    // two, two; other modes give one, two, one, two.
    bool down = colorMode() == GradientMode::Vertical;
    setColorGradient({one, down ? one : two, down ? two : one, two});
}

void XTextMesh::SetGradientColor(Color one, Color two, GradientMode colorMode)
{
    // The mode must be set first, as the other overload reads it to place the colours. It changes
    // even while the gradient is disabled.
    setColorMode(colorMode);
    SetGradientColor(one, two);
}

Color XTextMesh::ToColor(const std::string& colorName)
{
    Color32 color;
    return ParseColor("#" + colorName, color) ? color.ToColor() : c_clear;
}

Ref<XTextMeshHrefEvent::HrefClickEvent> XTextMesh::OnHrefClick()
{
    if (!hrefEvent)
    {
        // Copies of a text contain it.
        hrefEvent = EngineExtension::TryAddComponent<XTextMeshHrefEvent>(*sceneObject());
        // A copied component may still refer to the text it was copied from, so it is pointed at
        // this one.
        hrefEvent->xtext = this;
        hrefEvent->notlinkIdCallEvent = notlinkIdCallEvent();
    }
    return hrefEvent->onHrefClick;
}

std::string XTextMesh::fontAssetName() const
{
    return fontAsset() ? fontAsset()->name() : std::string();
}

void XTextMesh::setFontAssetName(const std::string& name)
{
    // An empty name and the name of the sheet already in use start no load, and the current
    // sprites stay.
    if (name.empty() || (spriteAsset() && spriteAsset()->name() == name))
        m_load.Drop();
    else
        m_load.Run(LoadSprites(name));
}

// Takes the name by value, because a coroutine keeps its own copy while it waits; a reference
// could dangle.
Ref<Routine> XTextMesh::LoadSprites(std::string name)
{
    Ref<AssetInternalLoader> loader = AssetUtility::LoadAsset<TextMeshSprites>(name);
    if (!loader)
        co_return;
    co_await loader;
    // The text may be destroyed during the wait, so this is checked before its members are used.
    if (destroyed())
        co_return;
    // If the load yields no sprites, the text keeps those it has.
    if (const auto sprites = HeldAsset<TextMeshSprites>::Of(*loader))
    {
        m_loadedSprites = sprites;
        setSpriteAsset(sprites.get());
    }
}

void XTextMesh::RecalculateClipping()
{
    XMaskUtilities::Update(*this, m_IgnoreAttachingCanvas, m_ParentMask);
}

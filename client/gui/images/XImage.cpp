/*
 * Shows a sprite requested by asset name, web address or list index, or set directly, and hides
 * its colour while there is none. A new request of one kind forgets the name or address of the
 * others, so that an old one cannot come back. Results of both kinds of load go through
 * `SetSprite`, which drops the previous sprite, holds the new one and raises `onComplete`.
 * Meanwhile `m_CacheColor` keeps the colour to restore. The image also registers with masks when
 * its state or place in the hierarchy changes, and builds its own mesh for partly filled sprites
 * with borders.
 */
#include "client/gui/images/XImage.h"

#include "client/assets/AssetUtility.h"
#include "client/assets/AssetWanted.h"
#include "client/core/XLogger.h"
#include "client/gui/base/XMaskUtilities.h"
#include "engine/assets/WebRequest.h"
#include "engine/io/Threads.h"
#include "engine/objects/Register.h"
#include "engine/objects/SceneObject.h"
#include "engine/physics/PolygonCollider2D.h"
#include "engine/rendering/textures/Picture.h"
#include "engine/ui/RectMask.h"
#include "engine/ui/ScreenPoints.h"

using namespace AssetManagement;
using namespace XGUI;

REGISTER(XImage, Image)
{
    c.Field<&XImage::m_SpriteAssetName>("m_SpriteAssetName", Marks::Content);
    c.Field<&XImage::m_Visible>("m_Visible", Marks::Content);
    // The original may have no sprite at the moment.
    c.Field<&XImage::m_CacheColor>("m_CacheColor", Marks::Content);
    c.Field<&XImage::m_HasCacheColor>("m_HasCacheColor", Marks::Content);
    c.Field<&XImage::m_RawSprite>("loadedSprite", Marks::Content); // copies hold it, too
    c.Field<&XImage::m_IsDownloaded>("isDownloaded", Marks::Content);
    c.Field<&XImage::m_Sprites>("m_Sprites", Marks::Content);
    c.Field<&XImage::m_ErrorSprite>("m_ErrorSprite", Marks::Content);
    c.Field<&XImage::m_IsColliderRaycast>("m_IsColliderRaycast", Marks::Content);
    c.Field<&XImage::m_SlicedClipMode>("m_SlicedClipMode", Marks::Content);
    c.Field<&XImage::m_xParentMask>("m_xParentMask", Marks::Content);
    c.Field<&XImage::m_IsCanSortingMask>("m_IsCanSortingMask", Marks::Content);
    c.Field<&XImage::m_IgnoreAttachingCanvas>("m_IgnoreAttachingCanvas", Marks::Content);
    c.Field<&XImage::changeClearOld>("m_ChangeClearOld", "changeClearOld");
    c.Field<&XImage::autoSetNativeSize>("m_SetNativeSize", "autoSetNativeSize");
    c.Callback<&XImage::onComplete>("onComplete");
    c.Property<&XImage::spriteAssetName, &XImage::setSpriteAssetName>("spriteAssetName");
    c.Property<&XImage::imageUrl, &XImage::setImageUrl>("imageUrl");
    c.Property<&XImage::visible, &XImage::setVisible>("visible");
    c.Operation<&XImage::ClearSprite>("ClearSprite");
    c.Operation<&XImage::SetSpriteByIndex>("SetSpriteByIndex");
}

void XImage::setSpriteAssetName(const std::string& name)
{
    if (name.empty())
        return ClearSprite();
    if (name == m_SpriteAssetName)
    {
        // The error sprite does not count as a result, so setting the same name again gives the
        // asset another chance.
        if (sprite() && sprite() != m_ErrorSprite)
            return;
        if (changeClearOld) // it may have got a colour since
            Image::setColor(s_DefulatColor);
        if (!m_load || m_load->done()) // one that failed is tried again
            LoadSprite();
        return;
    }
    if (changeClearOld)
        ClearSprite();
    // Needed here as well, because `ClearSprite` is skipped when `changeClearOld` is off.
    ForgetUrl();
    m_SpriteAssetName = name;
    LoadSprite();
}

void XImage::LoadSprite()
{
    // While the image is disabled only the name is kept, and `OnEnable` comes back here.
    if (m_SpriteAssetName.empty() || !isActiveAndEnabled())
        return;
    StopAllRoutines();
    StartRoutine(m_load = LoadByName());
}

void XImage::setImageUrl(const std::string& url)
{
    if (url.empty())
    {
        ForgetUrl();
        return DropDownloaded();
    }
    if (url == m_ImageUrl && (m_Download.isRunning() || m_IsDownloaded)) // one that failed is tried again
        return;
    // The name is outdated: it must neither return with the page nor block setting it again.
    m_SpriteAssetName.clear();
    StopAllRoutines();
    m_ImageUrl = url;
    m_Download.Run(Download());
}

/// Cancels the download, so that the same address can be set again.
void XImage::ForgetUrl()
{
    m_Download.Drop();
    m_ImageUrl.clear();
}

Ref<Routine> XImage::LoadByName()
{
    // A copy, because the field can change while this routine waits. The comparison after the wait
    // depends on it.
    const std::string name = m_SpriteAssetName;
    if (auto loaded = HeldAsset<Sprite>::Find(name))
    {
        // `loaded` holds the asset while `SetSprite` drops the old sprite, which may be the same
        // one when the image is enabled again.
        SetSprite(std::move(loaded));
        co_return;
    }
    Ref<AssetInternalLoader> loader;
    if (FindsAsset(name))
        loader = AssetUtility::LoadAsset<Sprite>(name);
    if (!loader)
    {
        SetSprite(m_ErrorSprite);
        co_return;
    }
    if (!loader->IsDone())
        co_await loader;
    if (m_SpriteAssetName != name) // set while the image was disabled
    {
        // If "a" was loaded but the name is now "b", the result is discarded and "b" is loaded.
        // With an empty name it ends without a sprite and without `onComplete`.
        if (!m_SpriteAssetName.empty())
            co_await LoadByName();
    }
    else if (loader->Error().empty())
        SetSprite(HeldAsset<Sprite>::Of(*loader));
    else
        SetSprite(m_ErrorSprite);
}

Ref<Routine> XImage::Download()
{
    // The limits are 33,554,432 bytes and 16,777,216 pixels, which is as many as 4096 by 4096.
    constexpr std::int64_t c_maxBytes = 32 << 20, c_maxPixels = 16 << 20;
    Ref<WebRequest> request = WebRequest::Get(m_ImageUrl)->Send();
    // Checked in each frame, so that a file that is too large is stopped during the transfer and
    // not after it.
    while (!request->isDone())
    {
        if (request->downloadedBytes() > c_maxBytes)
            request->Abort();
        co_await NextFrame();
    }
    if (!request->error().empty())
        co_return DropDownloaded();
    // Small files can contain huge images.
    const auto picture = std::make_shared<Result<Picture>>(Failure{});
    // The job shares ownership of the result, so it can still write it when this routine is
    // dropped in the meantime.
    const Threads::Job decoding =
        Threads::Run([picture, file = request->data()] { *picture = Pictures::Decode(file, c_maxPixels); });
    while (!decoding.done())
        co_await NextFrame();
    if (!*picture)
        co_return DropDownloaded();
    Ref<Texture> texture = New<Texture>();
    texture->Replace((*picture)->width, (*picture)->height, std::move((*picture)->pixels),
                     (*picture)->format);
    texture->Compress();
    texture->setName("ximage www texture");
    Ref<Sprite> sprite = New<Sprite>(texture);
    sprite->setName("ximage www texture");
    // The image may have been destroyed during the waits, and `OnDestroy` has then already
    // released its sprite.
    if (!destroyed())
        SetSprite(sprite, true);
}

/// Somebody else's portrait must not stay. A picture that came in another way may be the stand-in.
void XImage::DropDownloaded()
{
    if (m_IsDownloaded)
        DropSprite();
}

void XImage::SetSprite(HeldAsset<Sprite> sprite, bool isDownloaded)
{
    // The name is kept, even without a result, so that the image tries again when it is enabled.
    DropSprite();
    if (sprite)
    {
        // Both are set after `DropSprite`, which resets them.
        m_RawSprite = std::move(sprite);
        m_IsDownloaded = isDownloaded;
        ShowSprite(m_RawSprite.get());
    }
    // Comes last, so that listeners find the new sprite, or its absence, in place.
    onComplete.Raise();
}

void XImage::ShowSprite(Ref<Sprite> sprite)
{
    // Calls the base class, since the image's own `setSprite` would forget the name or address
    // that this sprite came from.
    Image::setSprite(std::move(sprite));
    if (autoSetNativeSize)
        SetNativeSize();
    // Undoes the transparency from `DropSprite`. Callers must have run that first, as it also
    // makes sure that a colour is remembered.
    Image::setColor(m_CacheColor);
}

void XImage::ClearSprite()
{
    ForgetUrl();
    m_SpriteAssetName.clear();
    DropSprite();
}

void XImage::KeepColor()
{
    // Only the first call reads the colour. Later ones could find the transparent colour and would
    // lose the real one.
    if (!std::exchange(m_HasCacheColor, true))
        m_CacheColor = color();
}

void XImage::DropSprite()
{
    KeepColor(); // it may never have been shown
    // Only a held sprite is taken out. One from the list or set directly stays assigned, hidden by
    // the transparent colour.
    if (m_RawSprite)
    {
        m_RawSprite = nullptr;
        Image::setSprite(nullptr);
    }
    m_IsDownloaded = false;
    Image::setColor(s_DefulatColor);
}

void XImage::SetSpriteByIndex(int idx)
{
    ClearSprite();
    // Checked after clearing, so a wrong index, such as 3 in a list of three, leaves the image
    // hidden. An empty entry does the same without an error.
    if (idx < 0 || idx >= static_cast<int>(m_Sprites.size()))
        return XLogger::ERROR_Format("XImage.SetSpriteByIndex  idx out range ({0})", idx);
    if (Ref<Sprite> sprite = m_Sprites[static_cast<std::size_t>(idx)])
        ShowSprite(sprite);
}

void XImage::setSprite(Ref<Sprite> sprite)
{
    // What was asked for before must neither return with the page nor block asking for it again.
    ForgetUrl();
    m_SpriteAssetName.clear();
    m_IsDownloaded = false;
    // Both must be read before the base class replaces the sprite. Setting the held sprite once
    // more keeps the hold on its asset, while any other one releases it.
    const bool isHeld = sprite && sprite.get() == m_RawSprite.get(), hadSprite = bool(this->sprite());
    Image::setSprite(std::move(sprite));
    if (!isHeld)
        m_RawSprite = nullptr;
    if (!this->sprite() && hadSprite) // else it may be a plain box
        HideBox();
    else if (this->sprite() && m_HasCacheColor && color() == s_DefulatColor)
        Image::setColor(m_CacheColor);
}

void XImage::HideBox()
{
    KeepColor();
    // Only full opacity is hidden. A box with alpha 0.5, for instance, stays visible without a
    // sprite.
    if (!sprite() && color().a == 1)
        Image::setColor(s_DefulatColor);
}

void XImage::setColor(Color color)
{
    m_CacheColor = color;
    m_HasCacheColor = true;
    Image::setColor(color);
}

void XImage::setRaycastTarget(bool target)
{
    m_DefRaycastTarget = target;
    if (m_Visible)
        Image::setRaycastTarget(target);
}

void XImage::setVisible(bool visible)
{
    if (std::exchange(m_Visible, visible) == visible)
        return;
    // Applies a value that was set while the image was invisible and only stored then.
    if (m_DefRaycastTarget)
        Image::setRaycastTarget(*m_DefRaycastTarget);
    // The mesh has to be built again, because `OnPopulateMesh` leaves it empty for an invisible
    // image.
    SetAllDirty();
}

void XImage::OnCreate()
{
    // Reads the colour before a load or `HideBox` can make the image transparent.
    KeepColor();
}

void XImage::Start()
{
    HideBox();
}

void XImage::OnEnable()
{
    Image::OnEnable();
    RegisterWithMasks();
    // Runs at each enabling, even when the sprite is still shown, so `onComplete` can be raised
    // again for the same name.
    LoadSprite();
}

void XImage::OnDisable()
{
    Image::OnDisable();
    RegisterWithMasks();
}

void XImage::OnDestroy()
{
    // The download goes first, so that it cannot deliver a sprite to an image that is being taken
    // apart.
    ForgetUrl();
    onComplete.Clear();
    m_RawSprite = nullptr;
    Image::OnDestroy();
}

void XImage::OnParentChanged()
{
    Image::OnParentChanged();
    RegisterWithMasks();
}

void XImage::OnCanvasHierarchyChanged()
{
    Image::OnCanvasHierarchyChanged();
    RegisterWithMasks();
}

void XImage::RegisterWithMasks()
{
    // An image that is to use a fixed mask but has none is left as it is, without a search for
    // another.
    if (m_IsCanSortingMask && !m_xParentMask)
        return;
    RecalculateClipping();
    if (!m_IsCanSortingMask)
        return;
    // After the search, which may have unregistered it from the same mask.
    if (isActiveAndEnabled() && m_xParentMask->isActiveAndEnabled())
        return m_xParentMask->AddClippable(*this);
    m_xParentMask->RemoveClippable(*this);
    // A mask that no longer knows the image cannot make it visible again, so culling is lifted
    // here.
    setCulled(false);
}

void XImage::RecalculateClipping()
{
    XMaskUtilities::Update(*this, m_IgnoreAttachingCanvas, m_ParentMask);
}

bool XImage::IsRaycastLocationValid(Vector2 screenPoint, Camera* camera)
{
    if (!m_IsColliderRaycast)
        return Image::IsRaycastLocationValid(screenPoint, camera);
    Vector3 point(0);
    // The collider is tested in world space, so the pointer is first projected onto the rectangle.
    ScreenPoints::ToWorld(*rectTransform(), screenPoint, camera, point);
    auto* area = GetComponent<PolygonCollider2D>();
    if (!area)
        area = AddComponent<PolygonCollider2D>();
    return area->OverlapPoint(Vector2(point));
}

void XImage::OnPopulateMesh(GraphicMesh& mesh)
{
    if (!m_Visible)
        return;
    const Sprite* shown = activeSprite();
    // The comparison lets through `Vertical` and the values before it. Other fill methods, and
    // sprites without borders, use the mesh of the base class.
    if (m_SlicedClipMode && type() == Type::Filled && fillMethod() <= FillMethod::Vertical && shown &&
        shown->border() != Vector4(0))
        AddSlicedClip(mesh);
    else
        Image::OnPopulateMesh(mesh);
}

void XImage::AddSlicedClip(GraphicMesh& mesh) const
{
    // Four lines on each axis, 0 to 3, enclose three cells: the low border, the middle and the
    // high border.
    Slices slices = SlicesOf(pixelAdjustedRect());
    int axis = fillMethod() == FillMethod::Vertical;
    auto place = [&](int line) -> float& { return slices.places[line][axis]; };
    auto uv = [&](int line) -> float& { return slices.uvs[line][axis]; };

    // The cell in which the fill ends is reduced, and those after it are omitted.
    float end = glm::mix(place(0), place(3), fillAmount());
    // With lines at 0, 20, 80 and 100, a fill of 0.9 ends at 90 in cell 2, and one of 0.5 ends at
    // 50 in cell 1.
    int last = end >= place(2) ? 2 : end >= place(1) ? 1 : 0;
    float size = place(last + 1) - place(last);
    // In the first case half of the border remains, so its texture coordinate also moves halfway.
    // In the second the middle shrinks to 20 to 50 with its whole texture. The check of the size
    // avoids a division by zero for a missing border.
    if (last != 1 && size > 0) // the middle is compressed, not cut
        uv(last + 1) = glm::mix(uv(last), uv(last + 1), (end - place(last)) / size);
    place(last + 1) = end;

    // The other axis keeps its three cells. A horizontal fill that ends in the middle gives 2 by
    // 3.
    int counts[] = {3, 3};
    counts[axis] = last + 1;
    AddSlices(mesh, slices, counts[0], counts[1]);
}

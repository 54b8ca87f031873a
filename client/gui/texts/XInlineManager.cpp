/*
 * Collects the sprite quads of many texts and merges them into one mesh per sheet. ReadSheets
 * indexes the sprites by sheet and tag, and Find looks them up while a text parses its markup.
 * Once a text has built its mesh, it hands its quads in local space to UpdateTextInfo, which
 * stores them in m_sheets and marks the sheet as changed. LateUpdate then moves the stored corners
 * into the space of the sheet's graphic and replaces the graphic's mesh if the result differs.
 */
#include "client/gui/texts/XInlineManager.h"

#include "client/core/LateOrder.h"
#include "client/gui/texts/XInlineText.h"
#include "engine/objects/Register.h"

using namespace XGUI::EmojiText;

REGISTER(SpriteTagInfo)
{
    c.Field<&SpriteTagInfo::Index>("Index");
    c.Field<&SpriteTagInfo::Id>("Id");
    c.Field<&SpriteTagInfo::Tag>("Tag");
    c.Field<&SpriteTagInfo::Size>("Size");
    c.Field<&SpriteTagInfo::Pos>("Pos");
    c.Field<&SpriteTagInfo::UVs>("UVs");
}

REGISTER(XInlineManager, Component)
{
    using T = XInlineManager;
    c.ExecutionOrder(LateOrder::c_cameraRig); // after lists have scrolled
    c.Field<&T::_spriteGraphics>("_spriteGraphics", Marks::Content);
    c.Property<&T::IndexSpriteInfo>("IndexSpriteInfo");
    c.Operation<&T::UpdateTextInfo>("UpdateTextInfo");
    // Scripts may leave out the sprites; the empty default then removes the text from the sheet.
    c.Operation<[](T& self, const XInlineText& text, std::int32_t id) { self.UpdateTextInfo(text, id); }>(
        "UpdateTextInfo");
    c.Operation<&T::ClearAll>("ClearAll");
    c.Operation<&T::OnDestroy>("OnDestroy");
}

void XInlineManager::OnCreate()
{
    ReadSheets();
}

// Among graphics with the same sheet number the first one wins. Groups without sprites are left
// out, so AddPicture can take the front of ListSpriteInfor without a check.
void XInlineManager::ReadSheets()
{
    m_indexSpriteInfo.clear();
    for (const Ref<SpriteGraphic>& graphic : _spriteGraphics)
    {
        const SpriteAsset* sheet = graphic ? graphic->m_spriteAsset.get() : nullptr;
        if (!sheet || m_indexSpriteInfo.contains(sheet->Id))
            continue;
        Groups& groups = m_indexSpriteInfo[sheet->Id];
        for (const SpriteInforGroup& group : sheet->ListSpriteGroup)
            if (!group.ListSpriteInfor.empty())
                groups.emplace(group.Tag, group); // the first group with a tag is used
    }
}

void XInlineManager::OnDestroy()
{
    // Has to come first, since ClearAll empties the meshes through _spriteGraphics.
    ClearAll();
    _spriteGraphics.clear();
}

SpriteGraphic* XInlineManager::GraphicOf(std::int32_t sheet) const
{
    for (const Ref<SpriteGraphic>& graphic : _spriteGraphics)
        if (graphic && graphic->m_spriteAsset && graphic->m_spriteAsset->Id == sheet)
            return graphic;
    return nullptr;
}

// The pointer leads into m_indexSpriteInfo and is valid until ReadSheets clears it.
const SpriteInforGroup* XInlineManager::Find(std::int32_t sheet, const std::string& tag)
{
    if (m_indexSpriteInfo.empty()) // a text may be measured before the first showing
        ReadSheets();
    const auto groups = m_indexSpriteInfo.find(sheet);
    if (groups == m_indexSpriteInfo.end())
        return nullptr;
    const auto group = groups->second.find(tag);
    return group == groups->second.end() ? nullptr : &group->second;
}

void XInlineManager::UpdateTextInfo(const XInlineText& text, std::int32_t id,
                                    const std::vector<SpriteTagInfo>& pictures)
{
    Sheet& sheet = m_sheets[id];
    sheet.changed = true;
    if (pictures.empty())
    {
        sheet.texts.erase(text.id());
        return;
    }
    TextPictures& shown = sheet.texts[text.id()];
    shown.text = &text;
    shown.pictures.Clear();
    for (const SpriteTagInfo& picture : pictures)
    {
        // A text passes its whole list for each sheet it uses, so with sheets 1 and 2 it comes
        // here twice and leaves only the matching sprites each time.
        if (picture.Id != id)
            continue;
        MeshInfo& all = shown.pictures;
        all.Vertices.insert(all.Vertices.end(), picture.Pos.begin(), picture.Pos.end());
        all.UVs.insert(all.UVs.end(), picture.UVs.begin(), picture.UVs.end());
    }
}

/// World-to-local matrix.
static Matrix4 Into(const Transform& space)
{
    // Directions get w = 0, while the origin gets w = 1 and becomes the translation.
    const auto axis = [&](Vector3 way) { return Vector4(space.InverseTransformVector(way), 0); };
    return {axis({1, 0, 0}), axis({0, 1, 0}), axis({0, 0, 1}),
            Vector4(space.InverseTransformPoint(c_zero), 1)};
}

void XInlineManager::LateUpdate()
{
    for (auto& [id, sheet] : m_sheets)
    {
        SpriteGraphic* graphic = GraphicOf(id);
        // A sheet without a graphic keeps its mark and is tried again in the next frame. A moved
        // graphic needs new corners too, because they are relative to it.
        if (!graphic || (!sheet.changed && sheet.place == graphic->transform()->localToWorld()))
            continue;
        sheet.changed = false;
        sheet.place = graphic->transform()->localToWorld();
        const Matrix4 intoSheet = Into(*graphic->transform());
        tempMeshInfo.Clear();
        for (const auto& [textId, shown] : sheet.texts)
        {
            if (!shown.text)
                continue;
            const Matrix4 way = intoSheet * shown.text->transform()->localToWorld();
            for (Vector3 corner : shown.pictures.Vertices)
                tempMeshInfo.Vertices.emplace_back(way * Vector4(corner, 1));
            tempMeshInfo.UVs.insert(tempMeshInfo.UVs.end(), shown.pictures.UVs.begin(),
                                    shown.pictures.UVs.end());
        }
        if (tempMeshInfo != graphic->meshInfo())
            graphic->setMeshInfo(tempMeshInfo);
    }
}

// Forgets the sprites of all texts at once. They return only through UpdateTextInfo, since
// TextMoved just marks a sheet.
void XInlineManager::ClearAll()
{
    m_sheets.clear();
    for (const Ref<SpriteGraphic>& graphic : _spriteGraphics)
        if (graphic)
            graphic->setMeshInfo({});
}

#pragma once

#include "client/gui/texts/SpriteGraphic.h"

namespace XGUI::EmojiText
{

class XInlineText;

/// A picture in a text.
struct SpriteTagInfo
{
    std::int32_t Index = 0; ///< of its first vertex in the text's mesh
    std::int32_t Id = 0;    ///< of the sheet
    std::string Tag;
    Vector2 Size{0};
    std::array<Vector3, 4> Pos{}; ///< its corners in the text's own space, as last built
    std::array<Vector2, 4> UVs{};

    REGISTERED_VALUE(SpriteTagInfo)
};

/// Knows the pictures that the texts below it can show, and has all of one sheet drawn at once.
class XInlineManager : public Component
{
    REGISTERED(XInlineManager)

public:
    using Groups = std::map<std::string, SpriteInforGroup>; ///< by tag

    std::vector<Ref<SpriteGraphic>>
        _spriteGraphics; ///< one a sheet; read when it is created, or first asked for one

    /// By sheet.
    const std::map<std::int32_t, Groups>& IndexSpriteInfo() const { return m_indexSpriteInfo; }
    /// None for an unknown one.
    const SpriteInforGroup* Find(std::int32_t sheet, const std::string& tag);

    /// What the text shows of that sheet from now on. Pictures of other sheets are passed over.
    void UpdateTextInfo(const XInlineText& text, std::int32_t id,
                        const std::vector<SpriteTagInfo>& pictures = {});
    /// The text stands elsewhere, and so do its pictures of that sheet.
    void TextMoved(std::int32_t id) { m_sheets[id].changed = true; }
    void ClearAll();
    void OnDestroy() override;

protected:
    void OnCreate() override;
    void LateUpdate() override;

private:
    struct TextPictures
    {
        Ref<const XInlineText> text;
        MeshInfo pictures; ///< in the text's own space
    };
    struct Sheet
    {
        std::map<int, TextPictures> texts; ///< by id
        Matrix4 place{1};                  ///< of its graphic, when that got its pictures
        bool changed = false;              ///< since then
    };

    void ReadSheets();
    SpriteGraphic* GraphicOf(std::int32_t sheet) const;

    std::map<std::int32_t, Groups> m_indexSpriteInfo;
    std::map<std::int32_t, Sheet> m_sheets;
    MeshInfo tempMeshInfo;
};

} // namespace XGUI::EmojiText

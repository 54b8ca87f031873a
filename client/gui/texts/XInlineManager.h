#pragma once

#include "client/gui/texts/SpriteGraphic.h"

namespace XGUI::EmojiText
{

class XInlineText;

/// Sprite in a text.
struct SpriteTagInfo
{
    std::int32_t Index = 0; ///< index of its first vertex in the text's mesh
    std::int32_t Id = 0;    ///< number of the sheet
    std::string Tag;
    Vector2 Size{0};
    std::array<Vector3, 4> Pos{}; ///< corners in the text's local space, from the last rebuild
    std::array<Vector2, 4> UVs{};

    REGISTERED_VALUE(SpriteTagInfo)
};

/// Finds the sprites for the texts below it, and draws all sprites of a sheet together.
class XInlineManager : public Component
{
    REGISTERED(XInlineManager)

public:
    using Groups = std::map<std::string, SpriteInforGroup>; ///< by tag

    std::vector<Ref<SpriteGraphic>>
        _spriteGraphics; ///< one per sheet; read when the manager is created or first used

    /// By number of the sheet.
    const std::map<std::int32_t, Groups>& IndexSpriteInfo() const { return m_indexSpriteInfo; }
    /// Null for an unknown sprite.
    const SpriteInforGroup* Find(std::int32_t sheet, const std::string& tag);

    /// Replaces the sprites of a text. Those of other sheets are ignored.
    void UpdateTextInfo(const XInlineText& text, std::int32_t id,
                        const std::vector<SpriteTagInfo>& pictures = {});
    /// Call it after a text with sprites of that sheet has moved.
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
        MeshInfo pictures; ///< in the text's local space
    };
    struct Sheet
    {
        std::map<int, TextPictures> texts; ///< by id
        Matrix4 place{1};                  ///< transform of its graphic at the last update
        bool changed = false;              ///< since the last update
    };

    void ReadSheets();
    SpriteGraphic* GraphicOf(std::int32_t sheet) const;

    std::map<std::int32_t, Groups> m_indexSpriteInfo;
    std::map<std::int32_t, Sheet> m_sheets;
    MeshInfo tempMeshInfo;
};

} // namespace XGUI::EmojiText

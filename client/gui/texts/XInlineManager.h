#pragma once

#include "client/gui/texts/SpriteGraphic.h"

#include <set>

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
    std::array<Vector3, 4> Pos{}; ///< its corners in the world, as last built
    std::array<Vector2, 4> UVs{};

    REGISTERED_VALUE(SpriteTagInfo)
};

/// Knows the pictures that the texts below it can show, and has all of one sheet drawn at once.
class XInlineManager : public Component
{
    REGISTERED(XInlineManager)

public:
    using Groups = std::map<std::string, SpriteInforGroup>; ///< by tag

    std::vector<Ref<SpriteGraphic>> _spriteGraphics; ///< one a sheet; read when it is created

    /// By sheet.
    const std::map<std::int32_t, Groups>& IndexSpriteInfo() const { return m_indexSpriteInfo; }
    /// None for an unknown one.
    const SpriteInforGroup* Find(std::int32_t sheet, const std::string& tag) const;

    /// What the text shows of that sheet from now on. Pictures of other sheets are passed over.
    void UpdateTextInfo(const XInlineText& text, std::int32_t id,
                        const std::vector<SpriteTagInfo>& pictures = {});
    void ClearAll();
    void OnDestroy() override;

protected:
    void OnCreate() override;
    void Update() override;

private:
    SpriteGraphic* GraphicOf(std::int32_t sheet) const;

    std::map<std::int32_t, Groups> m_indexSpriteInfo;
    std::map<std::int32_t, std::map<int, MeshInfo>> _graphicMeshInfo; ///< by sheet, then by the text's id
    std::set<std::int32_t> _renderIndexs; ///< sheets that changed since the last frame
    MeshInfo tempMeshInfo;
};

} // namespace XGUI::EmojiText

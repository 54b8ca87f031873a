#pragma once

#include "client/gui/texts/SpriteAsset.h"
#include "engine/ui/Graphic.h"

namespace XGUI::EmojiText
{

/// Vertices of sprites, four each.
struct MeshInfo
{
    std::vector<Vector3> Vertices;
    std::vector<Vector2> UVs;

    REGISTERED_VALUE(MeshInfo)

    void Clear()
    {
        Vertices.clear();
        UVs.clear();
    }
    friend bool operator==(const MeshInfo&, const MeshInfo&) = default;
};

/// Draws all sprites of one sheet for the texts of a manager.
class SpriteGraphic : public Graphic
{
    REGISTERED(SpriteGraphic)

public:
    Ref<SpriteAsset> m_spriteAsset;

    const MeshInfo& meshInfo() const { return _meshInfo; }
    void setMeshInfo(const MeshInfo& pictures);

    Texture* mainTexture() const override;

protected:
    void OnPopulateMesh(GraphicMesh& mesh) override;
    Material* defaultMaterial() const override;

private:
    static constexpr const char* _defaultShader = "X_Shader/G_GUI/Emoji";

    std::int32_t _cellAmount = 1; ///< frames per sprite
    float _speed = 0;             ///< frames per second
    MeshInfo _meshInfo;
    mutable Ref<Material> _defaultMater; ///< created at the first use
};

} // namespace XGUI::EmojiText

/*
 * Draws the pictures of a MeshInfo as quads that share one texture and one material. setMeshInfo
 * copies the vertices and marks the graphic as dirty, and OnPopulateMesh turns them into quads in
 * the colour of the graphic. The material takes its settings from the sheet when it is first asked
 * for and is then kept, so the sheet and the animation values have to be set before that.
 */
#include "client/gui/texts/SpriteGraphic.h"

#include "client/assets/XShader.h"
#include "engine/objects/Register.h"
#include "engine/rendering/materials/BuiltIn.h"

using namespace XGUI::EmojiText;

REGISTER(MeshInfo)
{
    c.Field<&MeshInfo::Vertices>("Vertices");
    c.Field<&MeshInfo::UVs>("UVs");
    c.Operation<&MeshInfo::Clear>("Clear");
}

REGISTER(SpriteGraphic, Graphic)
{
    c.Property<&SpriteGraphic::meshInfo, &SpriteGraphic::setMeshInfo>("MeshInfo");
    c.Field<&SpriteGraphic::m_spriteAsset>("m_spriteAsset");
    c.Field<&SpriteGraphic::_cellAmount>("_cellAmount", Marks::Content);
    c.Field<&SpriteGraphic::_speed>("_speed", Marks::Content);
}

void SpriteGraphic::setMeshInfo(const MeshInfo& pictures)
{
    _meshInfo = pictures;
    SetAllDirty();
}

Texture* SpriteGraphic::mainTexture() const
{
    return m_spriteAsset && m_spriteAsset->TexSource ? m_spriteAsset->TexSource.get() : BuiltIn::white();
}

Material* SpriteGraphic::defaultMaterial() const
{
    if (_defaultMater)
        return _defaultMater;
    Shader* shader = XShader::GetShader(_defaultShader);
    // The fallback is not stored, so the next call looks for the shader again.
    if (!shader)
        return Graphic::defaultMaterial();
    _defaultMater = New<Material>(shader);
    _defaultMater->SetFloat("_CellAmount", static_cast<float>(_cellAmount));
    _defaultMater->SetFloat("_Speed", _speed);
    if (m_spriteAsset)
        _defaultMater->SetFloat("_MaxUVX", m_spriteAsset->maxUVX);
    if (m_spriteAsset && !m_spriteAsset->IsStatic)
        _defaultMater->EnableKeyword("EMOJI_ANIMATION");
    return _defaultMater;
}

void SpriteGraphic::OnPopulateMesh(GraphicMesh& mesh)
{
    std::array<Vertex, 4> corners;
    for (Vertex& corner : corners)
        corner.color = ToColor32(color());
    // Vertices without a partner in the other list are ignored, and so is an incomplete quad at
    // the end: 10 positions and 7 texture coordinates give 7 pairs, hence one quad.
    const std::size_t whole = std::min(_meshInfo.Vertices.size(), _meshInfo.UVs.size());
    for (std::size_t first = 0; first + 4 <= whole; first += 4)
    {
        for (std::size_t i = 0; i < 4; ++i)
        {
            corners[i].position = _meshInfo.Vertices[first + i];
            corners[i].uv0 = {_meshInfo.UVs[first + i], 0, 0};
        }
        mesh.AddQuad(corners);
    }
}

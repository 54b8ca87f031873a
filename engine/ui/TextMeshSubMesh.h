#pragma once

#include "engine/ui/Graphic.h"

/// What a text-mesh text draws with a second material. It belongs to that text.
class TextMeshSubMesh : public Graphic
{
    REGISTERED(TextMeshSubMesh)

public:
    TextMeshSubMesh() { Graphic::setRaycastTarget(false); }

    /// Takes the place of what it showed, at once.
    void Show(const GraphicMesh& mesh, Ref<Texture> texture, Ref<Material> material);

    Texture* mainTexture() const override { return m_texture; }

protected:
    void OnPopulateMesh(GraphicMesh& mesh) override;

private:
    GraphicMesh m_shown;
    Ref<Texture> m_texture;
};

#pragma once

#include "engine/ui/Graphic.h"

/// Part of a text-mesh text with a second material. Created and owned by that text.
class TextMeshSubMesh : public Graphic
{
    REGISTERED(TextMeshSubMesh)

public:
    TextMeshSubMesh() { Graphic::setRaycastTarget(false); }

    /// Replaces mesh, texture and material at once.
    void Show(const GraphicMesh& mesh, Ref<Texture> texture, Ref<Material> material);

    Texture* mainTexture() const override { return m_texture; }

protected:
    void OnPopulateMesh(GraphicMesh& mesh) override;

private:
    GraphicMesh m_shown;
    Ref<Texture> m_texture;
};

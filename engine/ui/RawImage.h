#pragma once

#include "engine/ui/Graphic.h"

/// Shows a texture, or a rectangle of it that may reach beyond its edges.
class RawImage : public Graphic
{
    REGISTERED(RawImage)

public:
    Texture* texture() const { return m_texture; }
    void setTexture(Ref<Texture> texture);
    Rect uvRect() const { return m_uvRect; }
    void setUvRect(Rect rect);
    void SetNativeSize();

    Texture* mainTexture() const override { return m_texture; }

protected:
    void OnPopulateMesh(GraphicMesh& mesh) override;

private:
    Ref<Texture> m_texture;
    Rect m_uvRect{0, 0, 1, 1};
};

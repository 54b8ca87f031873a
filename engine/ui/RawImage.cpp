/*
 * Draws a texture as a single quad over the pixel-adjusted rectangle. The setters only mark what
 * has become outdated, and `OnPopulateMesh` puts color and `m_uvRect` into the mesh when it is
 * built.
 */
#include "engine/ui/RawImage.h"

#include "engine/objects/Register.h"

REGISTER(RawImage, Graphic)
{
    c.Field<&RawImage::m_texture>("texture", Marks::Content);
    c.Field<&RawImage::m_uvRect>("uvRect", Marks::Content);
    c.Property<&RawImage::texture, &RawImage::setTexture>("texture");
    c.Property<&RawImage::uvRect, &RawImage::setUvRect>("uvRect");
    c.Operation<&RawImage::SetNativeSize>("SetNativeSize");
}

void RawImage::setTexture(Ref<Texture> texture)
{
    if (m_texture == texture)
        return;
    m_texture = std::move(texture);
    SetVerticesDirty();
    // The material is affected too, as the texture is also the `mainTexture`; a new `m_uvRect`
    // only changes vertices.
    SetMaterialDirty();
}

void RawImage::setUvRect(Rect rect)
{
    if (std::exchange(m_uvRect, rect) != rect)
        SetVerticesDirty();
}

void RawImage::SetNativeSize()
{
    // Counts only the part shown: a texture of 256 x 128 with a `m_uvRect` size of 0.5 x 1 gives
    // 128 x 128.
    if (m_texture)
        rectTransform()->setSize(Vector2(m_texture->width(), m_texture->height()) * m_uvRect.size());
}

void RawImage::OnPopulateMesh(GraphicMesh& mesh)
{
    Rect rect = pixelAdjustedRect();
    mesh.AddQuad(rect.min(), rect.max(), ToColor32(color()), m_uvRect.min(), m_uvRect.max());
}

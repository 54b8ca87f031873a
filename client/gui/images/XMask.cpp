/*
 * Gives the graphic a mask material of its own and writes the second texture coordinates for it.
 * Start picks the shader by the rotation speed, fills the material and assigns it. ModifyMesh
 * writes either the mask sprite's rectangle or each vertex's place within the image's sprite.
 * SetBlendMode works on whatever material the graphic shows at that moment.
 */
#include "client/gui/images/XMask.h"

#include "client/assets/XShader.h"
#include "client/gui/base/Uv1.h"
#include "engine/objects/Register.h"
#include "engine/rendering/materials/BuiltIn.h"
#include "engine/ui/Image.h"

REGISTER(XMask, MeshEffect)
{
    c.Field<&XMask::sprite>("sprite");
    c.Field<&XMask::maskRotateSpeed>("maskRotateSpeed");
    c.Field<&XMask::srcFactor>("srcFactor");
    c.Field<&XMask::dstFactor>("dstFactor");
    c.Field<&XMask::material>("material", Marks::Read);
    c.Operation<&XMask::SetBlendMode>("SetBlendMode");
    c.Operation<&XMask::SetBlendModeEx>("SetBlendModeEx");
}

void XMask::Start()
{
    const bool turns = maskRotateSpeed > 0;
    Shader* shader = XShader::GetShader(turns ? "X_Shader/G_GUI/MaskRotate" : "X_Shader/G_GUI/MaskGray");
    if (!shader)
        return;
    material = New<Material>(shader);
    if (sprite)
        material->SetTexture("_MaskTex", sprite->texture());
    if (sprite && turns)
        material->SetFloat("_RotateSpeed", maskRotateSpeed);
    SetBlendFactors(*material);
    Graphic* masked = graphic();
    if (!masked)
        return;
    // Read before the material is replaced below: a graphic that used the Gray shader gets a
    // saturation of 0 on the new one.
    const Material* before = masked->material();
    if (before && before->shader() && before->shader()->name() == "X_Shader/G_GUI/Gray")
        material->SetFloat("_Saturation", 0);
    masked->setMaterial(material);
}

void XMask::OnDestroy()
{
    DestroyNow(material);
}

void XMask::SetBlendFactors(Material& shown) const
{
    // The material may come from elsewhere when SetBlendMode calls this, so each property is set
    // only if its shader has it.
    if (shown.HasProperty("_SrcBlend"))
        shown.SetInt("_SrcBlend", srcFactor);
    if (shown.HasProperty("_DstBlend"))
        shown.SetInt("_DstBlend", dstFactor);
}

void XMask::SetBlendMode(std::int32_t src, std::int32_t dst)
{
    // Stored before any check, so a Start that runs later still applies them.
    srcFactor = src;
    dstFactor = dst;
    Material* shown = graphic() ? graphic()->material() : nullptr;
    if (!shown || shown == BuiltIn::interface()) // the default material of all graphics
        return;
    SetBlendFactors(*shown);
    if (!shown->HasProperty("_UseUIAlphaClip"))
        return;
    shown->SetInt("_UseUIAlphaClip", 1);
    shown->EnableKeyword("UI_ALPHACLIP");
}

void XMask::ModifyMesh(GraphicMesh& mesh)
{
    UseUv1(*this);
    // A mask that does not rotate is read by its own rectangle in the texture, so a sprite within
    // a larger texture shows only its part.
    if (maskRotateSpeed == 0)
        return SetQuadUv1(mesh, sprite ? sprite->outerUv() : Vector4(0));
    auto* image = dynamic_cast<Image*>(graphic());
    const Sprite* shown = image ? image->activeSprite() : nullptr;
    if (!shown)
        return;
    // Position of each vertex in its sprite: the shader rotates the mask around the centre.
    const Vector4 uv = shown->outerUv();
    // For a rectangle from (0.25, 0.5) to (0.75, 1) the size is (0.5, 0.5), so a vertex with uv0
    // (0.5, 0.75) gets the place (0.5, 0.5), the centre.
    const Vector2 low(uv.x, uv.y), size(uv.z - uv.x, uv.w - uv.y);
    // An empty rectangle would lead to a division by zero below.
    if (size.x == 0 || size.y == 0)
        return;
    for (Vertex& vertex : mesh.vertices)
    {
        const Vector2 place = (Vector2(vertex.uv0) - low) / size;
        vertex.uv1.x = place.x;
        vertex.uv1.y = place.y;
    }
}

/*
 * Plays a dissolve by running a shader value from 0 to 1 with a tween. Each setter stores its
 * value and passes it to the material if there is one, so settings made before `Start` are not
 * lost. `Start` creates the material, sends the stored values through the same setters and calls
 * `ShowState`, which puts the material on the graphic and starts the tween, or takes it off.
 * `ModifyMesh` adds the position of the pattern in its texture to the vertices.
 */
#include "client/gui/images/XDissovle.h"

#include "client/assets/XShader.h"
#include "engine/objects/Register.h"
#include "engine/tweening/Tweens.h"
#include "engine/ui/Canvas.h"

using namespace XGUI;

REGISTER(XDissovle, MeshEffect)
{
    c.Field<&XDissovle::sprite>("sprite", Marks::Content);
    c.Field<&XDissovle::DissolvEdgeColor>("DissolvEdgeColor", Marks::Content);
    c.Field<&XDissovle::EdgeColor>("EdgeColor", Marks::Content);
    c.Field<&XDissovle::DissolveFactor1>("DissolveFactor1", Marks::Content);
    c.Field<&XDissovle::DissolveFactor2>("DissolveFactor2", Marks::Content);
    c.Field<&XDissovle::m_IsOn>("m_IsOn", Marks::Content);
    c.Field<&XDissovle::duration>("m_Duration", "duration");
    c.Property<&XDissovle::pSprite, &XDissovle::setPSprite>("pSprite");
    c.Property<&XDissovle::pDissolvEdgeColor, &XDissovle::setPDissolvEdgeColor>("pDissolvEdgeColor");
    c.Property<&XDissovle::pEdgeColor, &XDissovle::setPEdgeColor>("pEdgeColor");
    c.Property<&XDissovle::pDissolveFactor1, &XDissovle::setPDissolveFactor1>("pDissolveFactor1");
    c.Property<&XDissovle::pDissolveFactor2, &XDissovle::setPDissolveFactor2>("pDissolveFactor2");
    c.Property<&XDissovle::isOn, &XDissovle::setIsOn>("isOn");
}

void XDissovle::Start()
{
    // `ModifyMesh` writes the pattern's coordinates to `uv1`, so the canvas has to supply this
    // channel.
    if (Canvas* drawnBy = canvas())
        drawnBy->AddShaderChannels(ShaderChannels::Uv1);
    Shader* shader = XShader::GetShader("X_Shader/G_GUI/Dissovle");
    if (!shader)
        return;
    material = New<Material>(shader);
    setPSprite(sprite);
    setPDissolvEdgeColor(DissolvEdgeColor);
    setPEdgeColor(EdgeColor);
    setPDissolveFactor1(DissolveFactor1);
    setPDissolveFactor2(DissolveFactor2);
    // Comes last, since an effect that was switched on earlier had no material to show yet.
    ShowState();
}

void XDissovle::setPSprite(Ref<Sprite> pattern)
{
    sprite = std::move(pattern);
    if (material)
        material->SetTexture("_DissolveTex", sprite ? sprite->texture() : nullptr);
    Refresh(); // the vertices contain the pattern's position in its texture
}

void XDissovle::setPDissolvEdgeColor(Color color)
{
    DissolvEdgeColor = color;
    if (material)
        material->SetColor("_DissolvEdgeColor", color);
}

void XDissovle::setPEdgeColor(Color color)
{
    EdgeColor = color;
    if (material)
        material->SetColor("_EdgeColor", color);
}

void XDissovle::setPDissolveFactor1(float factor)
{
    DissolveFactor1 = factor;
    if (material)
        material->SetFloat("_DissolveFactor1", factor);
}

void XDissovle::setPDissolveFactor2(float factor)
{
    DissolveFactor2 = factor;
    if (material)
        material->SetFloat("_DissolveFactor2", factor);
}

void XDissovle::setIsOn(bool on)
{
    m_IsOn = on;
    ShowState();
}

void XDissovle::ShowState()
{
    // Comes before everything else, so that two tweens never write the same shader value, and none
    // goes on after switching off.
    StopTween();
    Graphic* shown = graphic();
    if (!shown)
        return;
    shown->setMaterial(m_IsOn ? material : nullptr);
    if (m_IsOn && material)
        tween = Tweens::Number(
            this, [] { return 0.0; },
            [this](double power) { material->SetFloat("_DissolvePower", static_cast<float>(power)); }, 1,
            duration);
}

// Also called on destruction, because the tween's function captures `this` and must not run
// afterwards.
void XDissovle::StopTween()
{
    if (tween)
        tween->Kill();
}

void XDissovle::ModifyMesh(GraphicMesh& mesh)
{
    // `x` and `y` are the low edges of the pattern in its texture, `z` and `w` the high ones. The
    // corners follow the order low left, high left, high right, low right, which has to match the
    // first four vertices. Further vertices keep their `uv1`, and without a pattern the four get
    // zeros.
    const Vector4 uv = sprite ? sprite->outerUv() : Vector4(0);
    const Vector4 corners[] = {
        {uv.x, uv.y, 0, 0}, {uv.x, uv.w, 0, 0}, {uv.z, uv.w, 0, 0}, {uv.z, uv.y, 0, 0}};
    for (std::size_t i = 0; i < std::min(std::size(corners), mesh.vertices.size()); ++i)
        mesh.vertices[i].uv1 = corners[i];
}

/*
 * Draws copies of a character's skinned meshes that stay where they were made and fade. `Init`
 * collects the renderers, and must be called again when the child renderers change. `Update`
 * measures the interval, lets `MakeBatch` freeze the current pose of each renderer into a mesh
 * with its own material, and then has `Show` draw the copies, dropping those whose time is over.
 * `SetMaterialRenderingMode` sets up the blending of a new material and can also be called from
 * scripts.
 */
#include "client/minigame/AfterImageEffects.h"

#include "client/assets/XShader.h"
#include "engine/objects/Clock.h"
#include "engine/objects/Register.h"
#include "engine/rendering/device/Graphics.h"

REGISTER_ENUM(RenderingMode)
{
    c.Value("Opaque", RenderingMode::Opaque);
    c.Value("Cutout", RenderingMode::Cutout);
    c.Value("Fade", RenderingMode::Fade);
    c.Value("Transparent", RenderingMode::Transparent);
}

REGISTER(AfterImageEffects, Component)
{
    using Effects = AfterImageEffects;
    c.Field<&Effects::_OpenAfterImage>("_OpenAfterImage");
    c.Field<&Effects::renderMode>("renderMode");
    c.Field<&Effects::_AfterImageColor>("_AfterImageColor");
    c.Field<&Effects::_SurvivalTime>("_SurvivalTime");
    c.Field<&Effects::_IntervalTime>("_IntervalTime");
    c.Field<&Effects::_InitialAlpha>("_InitialAlpha");
    c.Field<&Effects::shaderName>("shaderName");
    c.Operation<&Effects::Init>("Init");
    // The wrapper takes an instance that it doesn't use, so that the static method can be called
    // like the other operations.
    c.Operation<[](Effects&, Material& material, RenderingMode mode)
                { Effects::SetMaterialRenderingMode(material, mode); }>("SetMaterialRenderingMode");
}

void AfterImageEffects::Init()
{
    _AfterImageList.clear();
    _SkinnedMeshRenderers.clear();
    sceneObject()->ForEachInChildren<SkinnedMeshRenderer>(false, [&](SkinnedMeshRenderer& renderer)
                                                          { _SkinnedMeshRenderers.emplace_back(&renderer); });
}

void AfterImageEffects::Update()
{
    // Time also counts while no copies are made, so switching the effect on after a pause gives a
    // batch at the next update. What exceeds the interval is dropped: at 0.02 seconds a frame and
    // an interval of 0.05, a batch comes every third frame.
    _Time += static_cast<float>(Clock::deltaTime());
    if (_OpenAfterImage && _Time >= _IntervalTime)
    {
        _Time = 0;
        MakeBatch();
    }
    // The drawing happens inside this test, once for each copy. It runs with the effect switched
    // off too, so that copies already made can fade out.
    std::erase_if(_AfterImageList, [this](AfterImage& image) { return !Show(image); });
}

void AfterImageEffects::MakeBatch()
{
    // Above this, an interval of 0 has been set: the oldest ones are hardly to be seen.
    constexpr std::size_t c_max = 1000;
    Shader* shader = XShader::GetShader(shaderName);
    if (!shader)
        return;
    for (const Ref<SkinnedMeshRenderer>& renderer : _SkinnedMeshRenderers)
    {
        // A renderer may have been destroyed since `Init`. The limit is tested for each renderer,
        // so a batch can end partway.
        if (!renderer || _AfterImageList.size() >= c_max)
            continue;
        const Ref<Mesh> mesh = New<Mesh>();
        renderer->BakeMesh(*mesh);
        // Each copy needs a material of its own, because `Show` writes the copy's colour into it;
        // a shared one would give them all the same fade.
        const Ref<Material> material = New<Material>(shader);
        SetMaterialRenderingMode(*material, renderMode);
        const Transform& at = *renderer->transform();
        // Colour and alpha are fixed at this moment, so later changes of these settings affect new
        // copies only. The survival time is not stored, and a change of it affects existing copies
        // as well.
        _AfterImageList.push_back({mesh, material, at.position(), at.rotation(), _AfterImageColor,
                                   _InitialAlpha, Clock::realTime()});
    }
}

bool AfterImageEffects::Show(AfterImage& image) const
{
    static const PropertyId c_tint("_TintColor"), c_fresnel("_FresnelColor");
    const auto elapsed = static_cast<float>(Clock::realTime() - image.start);
    // Written as a negation so that a survival time that is not a number also ends the copy.
    if (!(elapsed <= _SurvivalTime))
        return false;
    if (image.material->HasProperty(c_tint))
    {
        // The factor is applied to the alpha of the previous frame, so the fade builds up. With a
        // survival time of 1 and an alpha of 1, frames at 0.25 and 0.5 seconds give 0.75 and then
        // 0.375. The test avoids a division by zero.
        image.alpha *= _SurvivalTime > 0 ? 1 - elapsed / _SurvivalTime : 1;
        image.color.a = image.alpha;
        image.material->SetColor(c_tint, image.color);
        if (image.material->HasProperty(c_fresnel))
            image.material->SetColor(c_fresnel, image.color);
    }
    Graphics::DrawMesh(image.mesh, image.wpos, image.rot, image.material, sceneObject()->layer());
    return true;
}

void AfterImageEffects::SetMaterialRenderingMode(Material& material, RenderingMode mode)
{
    // Factors of the blend: zero, one, the source's alpha, and what that leaves.
    enum
    {
        Zero = 0,
        One = 1,
        Alpha = 5,
        Rest = 10
    };
    struct Look
    {
        int source, destination, writesDepth;
        const char* keyword; ///< the one that is on
        int queue;
    };
    // The rows must keep the order of the `RenderingMode` values, which index them. At an alpha of
    // 0.25, `Fade` adds a quarter of the source to three quarters of what is behind, while
    // `Transparent` adds the source in full.
    static constexpr Look c_looks[] = {{One, Zero, 1, "", -1},
                                       {One, Zero, 1, "_ALPHATEST_ON", 2450},
                                       {Alpha, Rest, 0, "_ALPHABLEND_ON", 3000},
                                       {One, Rest, 0, "_ALPHAPREMULTIPLY_ON", 3000}};
    const auto index = static_cast<std::size_t>(mode);
    // A negative mode becomes a very large index, so this one comparison catches both ends of the
    // range.
    if (index >= std::size(c_looks))
        return;
    const Look& look = c_looks[index];
    material.SetFloat("_SrcBlend", static_cast<float>(look.source));
    material.SetFloat("_DstBlend", static_cast<float>(look.destination));
    material.SetFloat("_ZWrite", static_cast<float>(look.writesDepth));
    // Goes through all three keywords, so that one left on by an earlier mode is switched off.
    for (const char* keyword : {"_ALPHATEST_ON", "_ALPHABLEND_ON", "_ALPHAPREMULTIPLY_ON"})
    {
        // The `string_view` makes this compare the text; two plain pointers would compare
        // addresses.
        if (keyword == std::string_view(look.keyword))
            material.EnableKeyword(keyword);
        else
            material.DisableKeyword(keyword);
    }
    material.setRenderQueue(look.queue);
}

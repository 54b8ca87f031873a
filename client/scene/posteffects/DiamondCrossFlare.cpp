/*
 * Draws chosen layers with a second camera into a texture, filters that into a small light image,
 * smears it along two perpendicular directions and blends both streaks with the main image. Start
 * has to succeed first, since it creates the camera and the texture that RenderImage reads.
 * Without that texture or one of the three materials the image is passed on unchanged.
 */
#include "client/scene/posteffects/DiamondCrossFlare.h"

#include "client/core/XCamera.h"
#include "client/scene/posteffects/TemporaryTexture.h"
#include "engine/device/Device.h"
#include "engine/objects/Register.h"
#include "engine/rendering/device/Graphics.h"

REGISTER(DiamondCrossFlare, Component)
{
    using T = DiamondCrossFlare;
    c.Field<&T::m_blurShader>("m_blurShader");
    c.Field<&T::m_cutoffShader>("m_cutoffShader");
    c.Field<&T::m_blendShader>("m_blendShader");
    c.Field<&T::m_layerMask>("m_layerMask");
    c.Field<&T::m_blurSize>("m_blurSize");
    c.Field<&T::BlurOffset>("BlurOffset");
    c.Field<&T::BlurDir>("BlurDir");
    c.Field<&T::m_lum>("m_lum");
    c.Field<&T::m_lumCutoff>("m_lumCutoff");
    c.Field<&T::m_intensity>("m_intensity");
    c.Property<&T::BlendMat>("BlendMat");
    c.Property<&T::BlurMat>("BlurMat");
    c.Property<&T::CutoffMat>("CutoffMat");
    c.Operation<&T::CopyCamera>("CopyCamera");
}

static constexpr float c_share = 0.0625f; ///< of the screen's width and height

Material* DiamondCrossFlare::Obtain(Ref<Material>& material, const Ref<Shader>& shader)
{
    // Tried again on later calls while the shader is missing. A material once made is kept, even
    // if the shader field changes.
    if (!material && shader)
        material = New<Material>(shader);
    return material;
}

void DiamondCrossFlare::Start()
{
    // Checked before anything is created, so an unsupported device gets no second camera and no
    // texture.
    for (const Ref<Shader>& shader : {m_blurShader, m_cutoffShader, m_blendShader})
        if (!Device::facts.imageEffects || !shader || !shader->isSupported)
            return setEnabled(false);
    CopyCamera();
    if (!m_maskCamera)
        return setEnabled(false);
    m_renderTex =
        New<RenderTexture>(m_maskCamera->pixelWidth(), m_maskCamera->pixelHeight(), 24, RenderFormat::Rgb565);
    m_renderTex->setName("DiamondCrossFlare.m_renderTex");
    m_renderTex->filterMode = FilterMode::Point;
    m_maskCamera->setTarget(m_renderTex);
}

void DiamondCrossFlare::CopyCamera()
{
    const Camera* main = XCamera::mainCamera();
    if (!main)
        return;
    // Made once; later calls only take over the main camera's settings again.
    if (!m_maskCamera)
        m_maskCamera = SceneObject::Make("BlurMaskCamera", main->transform())->AddComponent<Camera>();
    m_maskCamera->CopyFrom(*main);
    // These overrides have to follow CopyFrom, which would otherwise replace them with the main
    // camera's values. The black background leaves pixels black where no object of these layers is
    // drawn.
    m_maskCamera->clearMode = CameraClear::Color;
    m_maskCamera->backgroundColor = c_black;
    m_maskCamera->cullingMask = m_layerMask;
}

void DiamondCrossFlare::RenderImage(RenderTexture& source, RenderTexture* destination)
{
    static const PropertyId c_cutoff("_LumCutoff"), c_lum("_Lum"), c_intensity("_Intensity"),
        c_first("_BlurTexH"), c_second("_BlurTexV");
    Material *cutoff = CutoffMat(), *blend = BlendMat();
    // BlurMat is called here for its side effect too: it creates `m_blurMat`, which DrawStreak
    // uses without a check.
    if (!cutoff || !blend || !BlurMat() || !m_renderTex)
        return Graphics::Blit(&source, destination);
    // This bound keeps the quotient below from exceeding 1, so the light texture is at most as
    // large as the source, and it rules out a division by zero.
    m_blurSize = m_blurSize >= c_share ? m_blurSize : c_share;
    const auto part = [&](float share) -> RenderDescription
    {
        return {.width = static_cast<int>(static_cast<float>(source.width()) * share),
                .height = static_cast<int>(static_cast<float>(source.height()) * share)};
    };
    // Size 1 gives a share of 0.0625, so a source of 1920 x 1080 has a light texture of 120 x 67;
    // size 2 gives 60 x 33. Fractions are cut off.
    TemporaryTexture light("DiamondCrossFlare.lightTex", part(c_share / m_blurSize));
    TemporaryTexture first("DiamondCrossFlare.blurTexH", part(0.5f));
    TemporaryTexture second("DiamondCrossFlare.blurTexV", part(0.5f));

    cutoff->SetFloat(c_cutoff, m_lumCutoff);
    cutoff->SetFloat(c_lum, m_lum);
    cutoff->SetFloat(c_intensity, m_intensity);
    Graphics::Blit(m_renderTex, light, cutoff);
    const Vector2 way = Normalized(BlurDir);
    DrawStreak(way, light, first);
    // A quarter turn of the first direction: (0.89, 0.45) becomes (-0.45, 0.89).
    DrawStreak({-way.y, way.x}, light, second);
    blend->SetTexture(c_first, static_cast<RenderTexture*>(first));
    blend->SetTexture(c_second, static_cast<RenderTexture*>(second));
    Graphics::Blit(&source, destination, blend);
    // The material outlives this call but the streak textures are local to it, so it must not keep
    // pointing to them.
    blend->SetTexture(c_first, nullptr);
    blend->SetTexture(c_second, nullptr);
}

void DiamondCrossFlare::DrawStreak(Vector2 way, RenderTexture* light, RenderTexture* to)
{
    static const PropertyId c_places[] = {"_Off1", "_Off2", "_Off3", "_Off4"};
    static const PropertyId c_offset("_BlurOffset"), c_near("_Weight1"), c_far("_Weight2");
    for (int i = 0; i < 4; ++i)
    {
        // Runs through 1, 3, 5 and 7. Each vector holds two neighbouring offsets, so the four
        // together cover the distances 1 to 8 along the direction.
        const auto step = static_cast<float>(2 * i + 1);
        m_blurMat->SetVector(c_places[i], {way * step, way * (step + 1)});
    }
    m_blurMat->SetVector(c_offset, {BlurOffset, 0, 0});
    // The eight weights fall evenly by 0.05, from 0.4 down to 0.05 in the second vector, and add
    // up to 1.8.
    m_blurMat->SetVector(c_near, {0.4f, 0.35f, 0.3f, 0.25f});
    m_blurMat->SetVector(c_far, {0.2f, 0.15f, 0.1f, 0.05f});
    Graphics::Blit(light, to, m_blurMat);
}

void DiamondCrossFlare::OnDestroy()
{
    // Destroys the whole object that CopyCamera made, not just its camera component.
    if (m_maskCamera)
        Destroy(m_maskCamera->sceneObject());
}

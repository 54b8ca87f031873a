#include "engine/rendering/gl/GlDevice.h"

#include "engine/device/Device.h"
#include "engine/device/Drawing.h"
#include "engine/io/LocalRead.h"
#include "engine/objects/Clock.h"
#include "engine/objects/Log.h"
#include "engine/rendering/camera/PointLights.h"
#include "engine/rendering/gl/GlMesh.h"
#include "engine/rendering/gl/GlSources.h"
#include "engine/rendering/gl/GlTexture.h"
#include "engine/rendering/light/Environment.h"
#include "engine/rendering/light/FogAndWeather.h"
#include "engine/rendering/light/RenderQuality.h"
#include "engine/rendering/materials/BuiltIn.h"
#include "engine/rendering/materials/ShaderGlobals.h"

GlState GlDevice::s_state;

namespace
{
/// In the order and the sizes of the programs' block.
struct ViewBlock
{
    Matrix4 worldToClip;
    Vector4 eye;
    Vector4 fogColor;
    Vector4 fogRange;
    Vector4 heightFogColor;
    Vector4 heightFogRange;
    Vector4 ambient;
    Vector4 weather;
    PointLight pointLights[GlProgram::c_maxPointLights];
};

const PropertyId c_reflection("_ReflectionTex"), c_characterEffect("_USE_CHARACTER_EFFECT"),
    c_dyed("_MULTICOLOR");

/// What a thing can do without for a moment.
constexpr int c_later = ShaderFeature::Wet | ShaderFeature::Snowy | ShaderFeature::PlanarReflection |
                        ShaderFeature::Affected | ShaderFeature::PointLit;

// Attributes of most meshes.
constexpr std::uint32_t c_usualMesh =
    1u << VertexAttribute::Position | 1u << VertexAttribute::Normal | 1u << VertexAttribute::Color;
constexpr std::uint32_t c_usualGround = c_usualMesh | 1u << VertexAttribute::Uv1; // of its lightmap
constexpr std::uint32_t c_usualBody =
    c_usualMesh | 1u << VertexAttribute::Uv0 | 1u << VertexAttribute::Bones | 1u << VertexAttribute::Weights;

bool HasExtension(std::string_view name)
{
    GLint count = 0;
    glGetIntegerv(GL_NUM_EXTENSIONS, &count);
    for (GLint i = 0; i < count; ++i)
        if (name == reinterpret_cast<const char*>(glGetStringi(GL_EXTENSIONS, i)))
            return true;
    return false;
}

/// What the rest of the program may ask of the device.
void FillFacts()
{
    Device::facts.graphicsDevice = reinterpret_cast<const char*>(glGetString(GL_RENDERER));
    bool halfFloat =
        HasExtension("GL_EXT_color_buffer_half_float") || HasExtension("GL_EXT_color_buffer_float");
    Device::facts.highDynamicRange = halfFloat;
    RenderTexture::SetSupported(RenderFormat::HalfFloat, halfFloat);
    if (!HasExtension("GL_KHR_texture_compression_astc_ldr"))
        Device::facts.textureFormats.clear();
}

/// Adds the duration of a block to a sum.
struct Stopwatch
{
    explicit Stopwatch(std::chrono::steady_clock::duration& sum) : m_sum(sum) {}
    ~Stopwatch() { m_sum += std::chrono::steady_clock::now() - m_start; }

private:
    std::chrono::steady_clock::duration& m_sum;
    const std::chrono::steady_clock::time_point m_start = std::chrono::steady_clock::now();
};

Vector4 ToVector(Color color)
{
    return {color.r, color.g, color.b, color.a};
}
} // namespace

GlDevice::GlDevice(std::unique_ptr<GlContext> context) : m_context(std::move(context))
{
    FillFacts();
    glVertexAttrib4f(VertexAttribute::Color, 1, 1, 1, 1);
    glBindBuffer(GL_UNIFORM_BUFFER, m_viewBuffer.id());
    glBufferData(GL_UNIFORM_BUFFER, sizeof(ViewBlock), nullptr, GL_DYNAMIC_DRAW);
    glBindBufferBase(GL_UNIFORM_BUFFER, GlProgram::c_viewBlock, m_viewBuffer.id());
    glBindBuffer(GL_UNIFORM_BUFFER, m_boneBuffer.id());
    glBufferData(GL_UNIFORM_BUFFER, GlProgram::c_maxBones * 3 * sizeof(Vector4), nullptr, GL_DYNAMIC_DRAW);
    glBindBufferBase(GL_UNIFORM_BUFFER, GlProgram::c_boneBlock, m_boneBuffer.id());
}

GlDevice::~GlDevice()
{
    // Textures and meshes that live on must not touch what the next context makes.
    m_programs.clear();
    GlObject::ForgetAll();
    s_state.Forget();
}

void GlDevice::BeginFrame()
{
    (Drawing::layer.isSeen ? glDisable : glEnable)(GL_RASTERIZER_DISCARD);
    GlObject::DeleteDropped();
    s_state.Forget(); // a new object may get the number of one that was bound
    m_program = nullptr;
    m_hasNewProgram = false;
    m_compiling = {};
}

void GlDevice::EndFrame(RenderTexture& screen)
{
    auto [width, height] = m_context->size();
    if (width > 0)
    {
        glBindFramebuffer(GL_READ_FRAMEBUFFER, GlTexture::ReadableFramebufferOf(screen));
        glBindFramebuffer(GL_DRAW_FRAMEBUFFER, 0);
        glBlitFramebuffer(0, 0, screen.width(), screen.height(), 0, 0, width, height, GL_COLOR_BUFFER_BIT,
                          GL_LINEAR);
        s_state.Forget();
    }
    m_context->Show();
    m_target = nullptr;
}

void GlDevice::Clear(RenderTexture& target, std::optional<Color> color, bool depth)
{
    s_state.BindTarget(GlTexture::FramebufferOf(target), target.width(), target.height());
    s_state.Set({.writesDepth = true});
    GLbitfield what = depth ? GL_DEPTH_BUFFER_BIT | GL_STENCIL_BUFFER_BIT : 0;
    if (color)
    {
        glClearColor(color->r, color->g, color->b, color->a);
        what |= GL_COLOR_BUFFER_BIT;
    }
    if (what)
        glClear(what);
}

void GlDevice::FindLights()
{
    const std::array lights = Environment::LightsFor(m_view.camera ? m_view.camera->transform() : nullptr);
    for (std::size_t layer = 0; layer < lights.size(); ++layer)
        if (const Light* light = lights[layer])
            m_lights[layer] = {Vector4(-light->transform()->forward(), 1),
                               ToVector(light->color) * light->intensity};
        else
            m_lights[layer] = {};
}

void GlDevice::UploadView(const View& view)
{
    const Environment& look = Environment::current();
    const FogAndWeather air = FogAndWeather::Now();
    ViewBlock block{
        view.worldToClip,
        Vector4(view.eye, static_cast<float>(Clock::realTime())),
        ToVector(look.fogColor),
        Vector4(look.fogStart, 1 / std::max(look.fogEnd - look.fogStart, 1e-3f), look.fog, air.fogPower),
        air.heightFogColor,
        air.heightFogRange,
        ToVector(look.ambientLight),
        Vector4(air.wetness, air.snow, 0, 0)};
    const std::size_t pointLights = FindPointLights(view, block.pointLights);
    block.weather.z = static_cast<float>(pointLights);
    m_viewFeatures = (air.wetness > 0 ? ShaderFeature::Wet : 0) | (air.snow > 0 ? ShaderFeature::Snowy : 0) |
                     (pointLights > 0 ? ShaderFeature::PointLit : 0);
    glBindBuffer(GL_UNIFORM_BUFFER, m_viewBuffer.id());
    glBufferSubData(GL_UNIFORM_BUFFER, 0, sizeof block, &block);
}

void GlDevice::BeginDraws(const View& view, RenderTexture& target)
{
    m_view = view;
    m_target = &target;
    m_masks = {};
    m_markedMasks.reset();
    m_waiting.clear();
    m_skin = nullptr; // the bones may have moved since
    UploadView(view);
    FindLights();
}

void GlDevice::EndDraws()
{
    FlushBatch();
    m_masks = {};
}

struct GlDevice::Programs : GpuResource
{
    int generation = GlObject::generation();
    int features; ///< that make a difference
    std::optional<GlProgram*> variants[ShaderFeature::c_variants];

    /// The known variant that comes nearest; none when one lacks more than a thing can do without for a moment.
    GlProgram* FallbackFor(int wanted) const
    {
        for (int some = wanted & c_later; some > 0;)
        {
            some = (some - 1) & wanted & c_later;
            if (const auto& variant = variants[(wanted & ~c_later) | some]; variant && *variant)
                return *variant;
        }
        return nullptr;
    }
};

GlProgram* GlDevice::ProgramOf(const ::Draw& draw, const Shader& shader, int features)
{
    auto* known = static_cast<Programs*>(shader.device.resource.get());
    if (!known || known->generation != GlObject::generation())
    {
        known = new Programs();
        known->features = ShaderFeaturesOf(shader.program);
        shader.device.resource.reset(known);
    }
    auto hasKeyword = [&](PropertyId keyword)
    { return draw.material->IsKeywordEnabled(keyword) || ShaderGlobals::IsKeywordEnabled(keyword); };
    features |= m_viewFeatures;
    if (draw.skin && !draw.mesh->bindPoses().empty() && !draw.mesh->boneWeights().empty())
        features |= ShaderFeature::Skinned;
    if (known->features & ShaderFeature::PlanarReflection && draw.material->GetTexture(c_reflection))
        features |= ShaderFeature::PlanarReflection;
    if (known->features & ShaderFeature::Affected && hasKeyword(c_characterEffect))
        features |= ShaderFeature::Affected;
    if (known->features & ShaderFeature::Dyed && hasKeyword(c_dyed))
        features |= ShaderFeature::Dyed;
    features &= known->features;
    std::optional<GlProgram*>& variant = known->variants[features];
    if (!variant)
    {
        // The first rain or lamp asks for many, which would stop the game: it reaches one variant after the other.
        if (m_hasNewProgram && !drawsOnce && !LocalRead::isDeterministic())
            if (GlProgram* simpler = known->FallbackFor(features))
                return simpler;
        if (IsPostponed(draw.mesh))
            return nullptr;
        variant = ProgramOf(shader.program, features);
    }
    return *variant;
}

/// Like the target that cameras draw the scene to.
static RenderTexture* SceneTarget()
{
    static Ref<RenderTexture> s_target;
    const int samples = std::clamp(RenderQuality::settings.antiAliasing, 1, 8);
    if (!s_target || s_target->samples() != samples)
        s_target =
            New<RenderTexture>(RenderDescription{.width = 1, .height = 1, .depth = 24, .samples = samples});
    return s_target;
}

void GlDevice::Prepare(Material& material)
{
    const Shader* shader = material.shader();
    if (!shader || !shader->isSupported)
        return;
    ::Draw draw;
    draw.material = &material;
    const int possible = ShaderFeaturesOf(shader->program);
    const int usual = possible & ShaderFeature::Dyed ? ShaderFeature::Skinned : 0;
    // People dye their clothes, the same thing often stands in several places, and water mirrors.
    const int other = possible & ShaderFeature::Dyed       ? ShaderFeature::Dyed
                      : possible & ShaderFeature::PointLit ? ShaderFeature::Instanced
                                                           : possible & ShaderFeature::PlanarReflection;
    const std::uint32_t attributes = usual & ShaderFeature::Skinned            ? c_usualBody
                                     : shader->program.starts_with("lit/land") ? c_usualGround
                                                                               : c_usualMesh;
    for (int variant : {usual, usual | other})
    {
        m_hasNewProgram = false;
        GlProgram* program = ProgramOf(draw, *shader, variant);
        const bool isForMeshes = possible & (ShaderFeature::PointLit | ShaderFeature::PlanarReflection);
        if (program && isForMeshes && !LocalRead::isDeterministic())
            WarmUpAhead(draw, *program, *shader, attributes);
    }
}

void GlDevice::WarmUpAhead(const ::Draw& draw, GlProgram& program, const Shader& shader,
                           std::uint32_t attributes)
{
    const View view = std::exchange(m_view, {});
    m_view.camera = Camera::all().empty() ? nullptr : Camera::all().front();
    const Ref<RenderTexture> target = std::exchange(m_target, SceneTarget());
    const GlState::PipelineState pipeline = Prepare(draw, program, shader, 0);
    WarmUp(HashOfUse(pipeline, attributes), pipeline, attributes);
    m_view = view;
    m_target = target;
}

void GlDevice::Prepare(Texture& texture)
{
    GlTexture::Of(texture);
}

GlProgram* GlDevice::ProgramOf(const std::string& variant, int features)
{
    auto [at, isNew] = m_programs.try_emplace({variant, features});
    if (isNew)
        Log::Guard(
            [&]
            {
                m_program = nullptr;
                m_hasNewProgram = true;
                const Stopwatch watch(m_compiling);
                at->second = std::make_unique<GlProgram>(variant, features);
            });
    return at->second.get();
}

bool GlDevice::IsPostponed(const Mesh* mesh) const
{
    return m_compiling > std::chrono::milliseconds(10) && MayWait(mesh);
}

int GlDevice::ViewNumber() const
{
    // Mirrors have smaller pictures.
    return ((m_view.camera ? m_view.camera->id() : 0) << 14 | (m_target->width() & 0x1FFF)) * 2 +
           m_view.isMirrored;
}

bool GlDevice::MayWait(const Mesh* mesh) const
{
    return mesh && !drawsOnce && !LocalRead::isDeterministic() && !GlMesh::IsShown(*mesh, ViewNumber());
}

int GlDevice::SamplesFor(int wanted)
{
    if (!m_hasShownMeshes || drawsOnce || LocalRead::isDeterministic() || wanted == m_samples ||
        m_warmUp.IsDoneFor(m_samples, wanted))
        m_samples = wanted;
    return m_samples;
}

std::uint64_t GlDevice::WarmUp(std::uint64_t use, const GlState::PipelineState& pipeline,
                               std::uint32_t attributes)
{
    const std::uint64_t hash = use ^ std::hash<const GlProgram*>()(m_program);
    m_warmUp.Start(
        hash,
        [&]
        {
            ProgramUse described{
                m_program->name,     m_program->features,   pipeline, attributes, m_target->renderFormat(),
                m_target->samples(), m_target->depth() > 0, {}};
            m_program->ForEachTextureUnit(
                [&](int unit)
                { described.textures.emplace_back(unit, GlTexture::KindOf(s_state.textures()[unit])); });
            return described;
        });
    return hash;
}

std::vector<GlProgram*> GlDevice::FindStandIns(const GlState::PipelineState& pipeline, const Mesh& mesh)
{
    const std::uint32_t attributes = GlMesh::Of(mesh).attributes();
    const std::uint64_t use = HashOfUse(pipeline, attributes);
    if (drawsOnce || LocalRead::isDeterministic() || m_program->HasUse(use) ||
        m_warmUp.IsDone(WarmUp(use, pipeline, attributes)))
        return {};
    std::vector<GlProgram*> found;
    const std::string family = m_program->name.substr(0, m_program->name.find('/'));
    for (const std::string& name : {m_program->name, family})
        for (int features : {m_program->features, m_program->features & ~c_later})
            if (const auto known = m_programs.find({name, features});
                known != m_programs.end() && known->second && known->second.get() != m_program &&
                known->second->isDrawn())
                found.push_back(known->second.get());
    return found;
}

std::uint64_t GlDevice::HashOfUse(const GlState::PipelineState& pipeline, std::uint32_t attributes) const
{
    std::uint64_t hash = attributes;
    const auto add = [&](std::uint64_t part) { hash = hash * 1099511628211u + part; };
    for (GLenum part : {pipeline.source, pipeline.destination, pipeline.depthTest})
        add(part);
    add(pipeline.writesDepth | pipeline.stencil.on << 1 | pipeline.colorMask << 2);
    add(static_cast<std::uint64_t>(m_target->renderFormat()) << 1 | (m_target->depth() > 0));
    m_program->ForEachTextureUnit([&](int unit) { add(GlTexture::KindOf(s_state.textures()[unit]).code()); });
    return hash ^ GlWarmUp::HashOfSamples(m_target->samples());
}

void GlDevice::Use(GlProgram& program)
{
    if (m_program != &program)
        program.Use();
    m_program = &program;
}

void GlDevice::DrawVertices(const GlState::PipelineState& pipeline, GLuint vertexArray, GLsizei count,
                            GLenum type, std::size_t offset, GLsizei places, const Mesh* mesh)
{
    std::optional<Stopwatch> watch;
    const std::uint64_t use = HashOfUse(pipeline, mesh ? GlMesh::Of(*mesh).attributes() : 0);
    if (!m_program->HasUse(use))
    {
        if (MayWait(mesh) &&
            (IsPostponed(mesh) || !m_warmUp.IsDone(WarmUp(use, pipeline, GlMesh::Of(*mesh).attributes()))))
            return;
        m_program->AddUse(use);
        watch.emplace(m_compiling);
    }
    if (mesh)
    {
        GlMesh::Of(*mesh).MarkShown(ViewNumber());
        m_hasShownMeshes = true;
    }
    s_state.BindTarget(GlTexture::FramebufferOf(*m_target), m_target->width(), m_target->height());
    s_state.Set(pipeline);
    s_state.BindArray(vertexArray);
    if (type && places > 1)
        glDrawElementsInstanced(GL_TRIANGLES, count, type, reinterpret_cast<const void*>(offset), places);
    else if (type)
        glDrawElements(GL_TRIANGLES, count, type, reinterpret_cast<const void*>(offset));
    else
        glDrawArrays(GL_TRIANGLES, 0, count);
}

void GlDevice::DrawSkybox(Material& material)
{
    FlushBatch();
    GlProgram* program = ProgramOf("skybox");
    if (!program)
        return;
    Use(*program);
    program->Set({nullptr, &material, material.shader(), nullptr});
    program->Upload(GlProgram::ClipToWorld, glm::inverse(m_view.camera->projection() * m_view.worldToCamera));
    DrawVertices({.depthTest = GL_LEQUAL}, m_emptyArray.id(), 3, 0, 0);
}

void GlDevice::CopyDepth(RenderTexture& from, RenderTexture& to)
{
    FlushBatch();
    GlTexture::Copy(from, to, GL_DEPTH_BUFFER_BIT | GL_STENCIL_BUFFER_BIT);
}

void GlDevice::DrawFullScreen(const FullScreenDraw& draw)
{
    FlushBatch();
    auto* from = dynamic_cast<const RenderTexture*>(draw.source);
    if (!draw.material && from && from->width() == draw.destination.width() &&
        from->height() == draw.destination.height() &&
        from->renderFormat() == draw.destination.renderFormat() && draw.destination.samples() == 1)
        return GlTexture::Copy(*from, draw.destination, GL_COLOR_BUFFER_BIT);
    const Shader* shader = draw.material ? draw.material->shader() : nullptr;
    std::string variant = shader && shader->program.starts_with("image") ? shader->program : "image";
    GlProgram* program = ProgramOf(variant);
    if (!program)
        return;
    Use(*program);
    program->Set({nullptr, draw.material, shader, draw.source ? draw.source : BuiltIn::white()});
    program->Upload(GlProgram::Pass, Vector4(draw.pass));
    if (program->Reads(GlProgram::DepthToDistance))
    {
        // Without a scene, everything is equally far away.
        const Matrix4 p = draw.scene ? draw.scene->projection : Matrix4(1);
        s_state.Bind(GlProgram::c_depthUnit, draw.scene ? GlTexture::DepthOf(*draw.scene->picture)
                                                        : GlTexture::Of(*BuiltIn::white()).id());
        program->Upload(GlProgram::DepthToDistance, Vector4(p[2][2], p[3][2], p[2][3], p[3][3]));
    }

    GlState::PipelineState pipeline;
    bool adds =
        variant == "image/flares" || (variant == "image/blend" && (draw.pass == 9 || draw.pass == 10));
    if (adds)
        pipeline.destination = GL_ONE;
    if (variant == "image/opaque")
        pipeline.colorMask = 1;
    if (variant == "image/blend" && draw.pass == 7) // darkens what is there
        std::tie(pipeline.source, pipeline.destination) = std::pair(GL_ZERO, GL_SRC_COLOR);
    Ref<RenderTexture> before = std::exchange(m_target, &draw.destination);
    DrawVertices(pipeline, m_emptyArray.id(), 3, 0, 0);
    m_target = before;
}

void GlDevice::ReadPixels(RenderTexture& from, int x, int y, int width, int height, std::span<Color32> into)
{
    FlushBatch();
    s_state.BindTarget(GlTexture::ReadableFramebufferOf(from), from.width(), from.height());
    glReadPixels(x, y, width, height, GL_RGBA, GL_UNSIGNED_BYTE, into.data());
}

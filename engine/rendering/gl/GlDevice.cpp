/*
 * Draws through OpenGL ES: it picks a program variant for each draw and spreads the costly linking
 * of programs over several frames. A frame runs from BeginFrame through BeginDraws, the draws and
 * EndDraws for each view to EndFrame, which copies the picture to the window. Shapes wait in a
 * batch, which the sky, full-screen, copy and read calls flush first to keep the order. Where
 * waiting is allowed, a draw may get a simpler variant or be left out for now while m_warmUp
 * prepares what it needs; deterministic runs do not wait.
 */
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
    // The w component carries the time, not a part of the position.
    Vector4 eye;
    Vector4 fogColor;
    // Holds the start, one over the length, the strength and the power. Fog from 10 to 60 gives 10
    // and 0.02; if both ends are equal, the least length of 0.001 gives 1000 instead of a division
    // by zero.
    Vector4 fogRange;
    Vector4 heightFogColor;
    Vector4 heightFogRange;
    Vector4 ambient;
    // Holds wetness, snow and the number of entries of pointLights in use; w stays 0.
    Vector4 weather;
    PointLight pointLights[GlProgram::c_maxPointLights];
};

const PropertyId c_reflection("_ReflectionTex"), c_refraction("_RefractionTex"),
    c_characterEffect("_USE_CHARACTER_EFFECT"), c_dyed("_MULTICOLOR");

constexpr auto c_share = std::chrono::milliseconds(3); // of a frame, to link programs

// Attributes of most meshes.
constexpr std::uint32_t c_usualMesh =
    1u << VertexAttribute::Position | 1u << VertexAttribute::Normal | 1u << VertexAttribute::Color;
constexpr std::uint32_t c_usualGround = c_usualMesh | 1u << VertexAttribute::Uv1; // of its lightmap
constexpr std::uint32_t c_usualBody =
    c_usualMesh | 1u << VertexAttribute::Uv0 | 1u << VertexAttribute::Bones | 1u << VertexAttribute::Weights;

constexpr GlState::PipelineState c_sky{.depthTest = GL_LEQUAL};
/// Of most pictures and texts.
constexpr GlState::PipelineState c_shapes{
    .source = GL_SRC_ALPHA, .destination = GL_ONE_MINUS_SRC_ALPHA, .depthTest = GL_LEQUAL};

// OpenGL ES 3 lists extensions one by one. Whole names are compared, so a longer name with the
// same beginning does not match.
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
    // Runs however the block is left, so a link that ends in an exception counts as well.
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
    // This constant applies wherever a vertex array supplies no colour, so such vertices count as
    // white.
    glVertexAttrib4f(VertexAttribute::Color, 1, 1, 1, 1);
    glBindBuffer(GL_UNIFORM_BUFFER, m_viewBuffer.id());
    glBufferData(GL_UNIFORM_BUFFER, sizeof(ViewBlock), nullptr, GL_DYNAMIC_DRAW);
    // Binding points belong to the context, not to a program, so programs share this buffer and
    // UploadView fills it once per view.
    glBindBufferBase(GL_UNIFORM_BUFFER, GlProgram::c_viewBlock, m_viewBuffer.id());
    glBindBuffer(GL_UNIFORM_BUFFER, m_boneBuffer.id());
    glBufferData(GL_UNIFORM_BUFFER, GlProgram::c_maxBones * 3 * sizeof(Vector4), nullptr, GL_DYNAMIC_DRAW);
    glBindBufferBase(GL_UNIFORM_BUFFER, GlProgram::c_boneBlock, m_boneBuffer.id());
    if (!LocalRead::isDeterministic())
        WarmUpInterface();
}

GlDevice::~GlDevice()
{
    // Textures and meshes that live on must not touch what the next context makes.
    m_programs.clear();
    // Follows the clearing of the programs, which still delete their own objects.
    GlObject::ForgetAll();
    // The state is static and outlives the device, so it must not keep what was bound in this
    // context.
    s_state.Forget();
}

void GlDevice::BeginFrame()
{
    (Drawing::layer.isSeen ? glDisable : glEnable)(GL_RASTERIZER_DISCARD);
    GlObject::DeleteDropped();
    s_state.Forget(); // a new object may get the number of one that was bound
    PrepareNext();
    // Makes Use bind the next program again, as m_program only notes the last one bound.
    m_program = nullptr;
    // Starts the time budget of the frame. It comes after PrepareNext, so programs linked there do
    // not use up the share of the draws.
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
        // The blit bound framebuffers without telling s_state, which would otherwise skip a
        // binding that is needed.
        s_state.Forget();
    }
    m_context->Show();
    m_target = nullptr;
}

void GlDevice::Clear(RenderTexture& target, std::optional<Color> color, bool depth)
{
    s_state.BindTarget(GlTexture::FramebufferOf(target), target.width(), target.height());
    // glClear obeys the write masks, so writing depth must be on, even if the last draw had turned
    // it off.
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
    // The direction is the opposite of the light's forward axis, so it points back towards the
    // light. Its fourth component is 1, while a layer without a light gets an empty entry.
    for (std::size_t layer = 0; layer < lights.size(); ++layer)
        if (const Light* light = lights[layer])
            m_lights[layer] = {Vector4(-light->transform()->forward(), 1),
                               ToVector(light->color) * light->intensity.Get()};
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
    // The number is known only after FindPointLights has filled the array inside the block.
    block.weather.z = static_cast<float>(pointLights);
    // FeaturesOf adds these to each draw of the view, so a dry scene without lamps keeps to
    // simpler variants.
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
    // Reads the camera from m_view, so the view must be stored by now.
    FindLights();
}

void GlDevice::EndDraws()
{
    // Shapes still waiting belong to this view and target, and must be drawn before the next
    // BeginDraws replaces both.
    FlushBatch();
    m_masks = {};
}

// Variants of one shader, kept at the shader itself and indexed by feature bits, so that a draw
// finds its program without a search by name.
struct GlDevice::Programs : GpuResource
{
    int generation = GlObject::generation();
    int features; ///< that make a difference
    // No value means that the variant was not settled yet, null that linking it failed. The
    // programs themselves belong to m_programs.
    std::optional<GlProgram*> variants[ShaderFeature::c_variants];

    /// The known variant that comes nearest; none when one lacks more than a thing can do without for a moment.
    GlProgram* FallbackFor(int wanted) const
    {
        for (int simpler : SimplerFeatures(wanted))
            if (const auto& variant = variants[simpler]; variant && *variant)
                return *variant;
        return nullptr;
    }
};

GlDevice::Programs& GlDevice::ProgramsOf(const Shader& shader)
{
    auto* known = static_cast<Programs*>(shader.device.resource.get());
    // The record holds plain pointers into m_programs, which are void once the objects of their
    // generation are forgotten. Such a record is replaced instead of read.
    if (!known || known->generation != GlObject::generation())
    {
        known = new Programs();
        known->features = ShaderFeaturesOf(shader.program);
        shader.device.resource.reset(known);
    }
    return *known;
}

int GlDevice::FeaturesOf(const ::Draw& draw, const Shader& shader, int features)
{
    // Bits outside this set are dropped at the end, so draws that differ only in something the
    // shader ignores share a variant.
    const int possible = ProgramsOf(shader).features;
    auto hasKeyword = [&](PropertyId keyword)
    { return draw.material->IsKeywordEnabled(keyword) || ShaderGlobals::IsKeywordEnabled(keyword); };
    features |= m_viewFeatures;
    // Skinning needs bones, bind poses and weights together. A draw with a skin must also have a
    // mesh, which is read here without a check.
    if (draw.skin && !draw.mesh->bindPoses().empty() && !draw.mesh->boneWeights().empty())
        features |= ShaderFeature::Skinned;
    if (possible & ShaderFeature::PlanarReflection &&
        ((draw.block && draw.block->GetTexture(c_reflection)) || draw.material->GetTexture(c_reflection)))
        features |= ShaderFeature::PlanarReflection;
    if (possible & ShaderFeature::Affected && hasKeyword(c_characterEffect))
        features |= ShaderFeature::Affected;
    if (possible & ShaderFeature::Dyed && hasKeyword(c_dyed))
        features |= ShaderFeature::Dyed;
    return features & possible;
}

bool GlDevice::IsLinked(const std::string& variant, int features)
{
    // With waiting ruled out, the answer is true even for an unknown variant: the caller then
    // links it on the spot.
    return m_programs.contains({variant, features}) || !canWait() || m_warmUp.IsLinked(variant, features);
}

GlProgram* GlDevice::ProgramOf(const ::Draw& draw, const Shader& shader, int features)
{
    Programs& known = ProgramsOf(shader);
    features = FeaturesOf(draw, shader, features);
    std::optional<GlProgram*>& variant = known.variants[features];
    // Only an unsettled variant can cost time. A simpler program or null is returned without being
    // stored, so the next draw asks again; only the outcome of real linking is kept.
    if (!variant)
    {
        const bool isLinked = IsLinked(shader.program, features);
        // The first rain or lamp asks for many, which would stop the game: it reaches only some in each frame.
        if (!isLinked || (m_compiling > c_share && canWait()))
            if (GlProgram* simpler = known.FallbackFor(features))
                return simpler;
        // A linked variant is put off too once the frame has spent over 10 ms. Draws without a
        // mesh do not wait here, because MayWait is false for them.
        if ((!isLinked && MayWait(draw.mesh)) || IsPostponed(draw.mesh))
            return nullptr;
        variant = ProgramOf(shader.program, features);
    }
    return *variant;
}

/// Like the target that cameras draw the scene to.
static RenderTexture* SceneTarget(int samples)
{
    // One pixel is enough, because warming up looks at format, depth and samples, not at size. The
    // texture is kept until another number of samples is wanted.
    static Ref<RenderTexture> s_target;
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
    const int possible = ShaderFeaturesOf(shader->program);
    const int usual = possible & ShaderFeature::Dyed ? ShaderFeature::Skinned : 0;
    // People dye their clothes, the same thing often stands in several places, and water mirrors.
    const int other = possible & ShaderFeature::Dyed       ? ShaderFeature::Dyed
                      : possible & ShaderFeature::PointLit ? ShaderFeature::Instanced
                                                           : possible & ShaderFeature::PlanarReflection;
    // A shader with PointLit but without Dyed is queued twice, with 0 and with Instanced.
    // FeaturesOf later removes what the shader cannot do, so both entries may end at the same
    // variant.
    m_unprepared.push_back({&material, usual});
    if (other)
        m_unprepared.push_back({&material, usual | other});
    PrepareNext();
}

void GlDevice::PrepareNext()
{
    std::chrono::steady_clock::duration taken{0};
    // Entries leave the list once handled, or when their material or a supported shader is
    // missing. The others stay for the next call.
    std::erase_if(m_unprepared,
                  [&](const Unprepared& next)
                  {
                      const Shader* shader = next.material ? next.material->shader() : nullptr;
                      if (!shader || !shader->isSupported)
                          return true;
                      ::Draw draw;
                      draw.material = next.material;
                      const int features = FeaturesOf(draw, *shader, next.features);
                      // The first linked entry is handled whatever it costs, since the time taken
                      // is still 0; after more than 3 ms the rest wait. Deterministic runs ignore
                      // the time and work through the whole list.
                      if (!IsLinked(shader->program, features) ||
                          (taken > c_share && !LocalRead::isDeterministic()))
                          return false;
                      const Stopwatch watch(taken);
                      GlProgram* program = ProgramOf(shader->program, features);
                      if (program && !LocalRead::isDeterministic())
                          WarmUpAhead(draw, *program, *shader);
                      return true;
                  });
}

bool GlDevice::isWarm()
{
    // Asking also does a share of the work, so a caller that repeats the question moves the queue
    // forward.
    PrepareNext();
    return m_unprepared.empty() && m_warmUp.IsIdle();
}

void GlDevice::WarmUpAhead(const ::Draw& draw, GlProgram& program, const Shader& shader)
{
    const bool isForMeshes =
        ShaderFeaturesOf(shader.program) & (ShaderFeature::PointLit | ShaderFeature::PlanarReflection);
    const bool isForShapes = shader.program.starts_with("particle") || shader.program.starts_with("sprite");
    const bool isForSky = shader.program == "skybox";
    if (!isForMeshes && !isForShapes && !isForSky)
        return;
    // Zero and no value differ: zero says that the vertex array supplies no attributes, as for the
    // sky, while shapes leave the matter open.
    std::optional<std::uint32_t> attributes;
    if (isForMeshes)
        attributes = program.features & ShaderFeature::Skinned ? c_usualBody
                     : shader.program.starts_with("lit/land")  ? c_usualGround
                                                               : c_usualMesh;
    else if (isForSky)
        attributes = 0;
    // Prepare and WarmUp work on the view and target of the device, so both are replaced here and
    // put back at the end. An early return in between would leave the wrong ones in place.
    const View view = std::exchange(m_view, {});
    m_view.camera = Camera::all().empty() ? nullptr : Camera::all().front();
    const int samples = std::clamp(RenderQuality::settings.antiAliasing, 1, 8);
    const Ref<RenderTexture> target = std::exchange(m_target, SceneTarget(samples));
    ::Draw drawn = draw;
    const auto warmUp = [&]
    {
        // The sky gets c_sky instead of the pipeline from Prepare, as DrawSkybox draws with it and
        // both must arrive at the same hash.
        const GlState::PipelineState own = Prepare(drawn, program, shader, 0),
                                     pipeline = isForSky ? c_sky : own;
        WarmUp(HashOfUse(pipeline, attributes.value_or(0)), pipeline, attributes);
    };
    if (program.features & ShaderFeature::PlanarReflection)
    {
        // Mirrors show what stands around, and perhaps what lies under them.
        static const Ref<RenderTexture> s_mirrored = New<RenderTexture>(16, 9);
        PropertyValues block;
        drawn.block = &block;
        // The block keeps what was set before, so the first round covers a reflection alone and
        // the second a reflection with a refraction.
        for (PropertyId picture : {c_reflection, c_refraction})
        {
            block.SetTexture(picture, s_mirrored);
            warmUp();
        }
    }
    else
        warmUp();
    if (isForSky && samples > 1)
    {
        m_target = SceneTarget(1); // of a mirror
        warmUp();
    }
    m_view = view;
    m_target = target;
}

void GlDevice::WarmUpInterface()
{
    // Pictures of any size and of usual sizes, texts, and the pixels of a plain colour.
    constexpr GlTexture::Kind c_picture{.filter = FilterMode::Bilinear, .wrap = TextureWrap::Clamp};
    GlTexture::Kind usual = c_picture;
    usual.isWidthPower = usual.isHeightPower = true;
    GlTexture::Kind text = usual, plain = usual;
    text.isAtlas = true;
    plain.wrap = TextureWrap::Repeat;
    ProgramUse use{.variant = "interface", .pipeline = c_shapes, .samples = 1, .hasDepth = true};
    std::uint64_t number = 0;
    // Reads the use by reference, so the changes to variant, pipeline and attributes below apply
    // to the calls after them.
    const auto start = [&](GlTexture::Kind kind)
    {
        use.textures = {{0, kind}};
        m_warmUp.StartEarly(++number, use);
    };
    for (GlTexture::Kind kind : {plain, c_picture, text, usual})
        start(kind);
    use.variant = "interface/textmesh";
    start(text);
    use.variant = "image";
    use.pipeline = {};
    // Full-screen images are drawn from an empty vertex array, as in DrawFullScreen.
    use.attributes = 0;
    start(c_picture);

    // How to make mipmaps may not be in the driver's cache: it finds out before anything moves.
    GLuint texture = 0;
    glGenTextures(1, &texture);
    s_state.BindForUpload(texture);
    // A picture of 4 x 4 has two smaller levels to make, 2 x 2 and 1 x 1.
    GlTexture::Allocate(RenderFormat::Default, 4, 4);
    glGenerateMipmap(GL_TEXTURE_2D);
    glDeleteTextures(1, &texture);
}

void GlDevice::Prepare(Texture& texture)
{
    GlTexture::Of(texture);
}

GlProgram* GlDevice::ProgramOf(const std::string& variant, int features)
{
    // The entry exists before linking starts, so a failure leaves a null program behind, which
    // later calls return without trying again.
    auto [at, isNew] = m_programs.try_emplace({variant, features});
    if (isNew)
        Log::Guard(
            [&]
            {
                // Lets Use bind again afterwards, whatever program is current after the
                // construction.
                m_program = nullptr;
                const Stopwatch watch(m_compiling);
                at->second = std::make_unique<GlProgram>(variant, features);
            });
    return at->second.get();
}

bool GlDevice::canWait() const
{
    // A picture that is drawn once has no later frame to fill in what was left out.
    return !drawsOnce && !LocalRead::isDeterministic();
}

bool GlDevice::IsPostponed(const Mesh* mesh) const
{
    return m_compiling > std::chrono::milliseconds(10) && MayWait(mesh);
}

// Packs the view into one number: mirroring in bit 0, m_isAddition in bit 1, the width of the
// target in bits 2 to 14, and the camera's id above. A width of 1280 adds 5120; widths count
// modulo 8192.
int GlDevice::ViewNumber() const
{
    // Mirrors have smaller pictures.
    return ((m_view.camera ? m_view.camera->id() : 0) << 15 | (m_target->width() & 0x1FFF) << 2) +
           m_isAddition * 2 + m_view.isMirrored;
}

bool GlDevice::MayWait(const Mesh* mesh) const
{
    // Only a mesh that this view has not shown yet may be left out, so that things appear late but
    // do not vanish again.
    return mesh && canWait() && !GlMesh::IsShown(*mesh, ViewNumber());
}

int GlDevice::SamplesFor(int wanted)
{
    // The old number stays in force until m_warmUp is done for the new one, so a changed setting
    // does not stop the game. Without waiting it changes at once.
    if (!canWait() || wanted == m_samples || m_warmUp.IsDoneFor(m_samples, wanted))
        m_samples = wanted;
    return m_samples;
}

bool GlDevice::IsReady(RenderTexture& target)
{
    std::chrono::steady_clock::duration taken{0};
    // Each round adds one buffer, until AddBuffer reports that none was missing. The time is
    // checked only between rounds, so one slow buffer may exceed the 10 ms. After a false answer
    // the caller asks again, and the work goes on from there.
    for (bool isWhole = false; !isWhole;)
    {
        if (taken > std::chrono::milliseconds(10) && canWait())
            return false;
        const Stopwatch watch(taken);
        isWhole = !GlTexture::AddBuffer(target);
    }
    return true;
}

std::uint64_t GlDevice::WarmUp(std::uint64_t use, const GlState::PipelineState& pipeline,
                               std::optional<std::uint32_t> attributes)
{
    // The same use with another program is a separate job, so the program's address becomes part
    // of the hash.
    const std::uint64_t hash = use ^ std::hash<const GlProgram*>()(m_program);
    m_warmUp.Start(
        hash,
        [&]
        {
            // Describes the current program, target and bound textures, so all of them must be in
            // place before WarmUp is called.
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

std::uint64_t GlDevice::HashOfUse(const GlState::PipelineState& pipeline, std::uint32_t attributes) const
{
    std::uint64_t hash = attributes;
    // Multiplying before adding makes the order count: swapping source and destination gives
    // another hash.
    const auto add = [&](std::uint64_t part) { hash = hash * 1099511628211u + part; };
    for (GLenum part : {pipeline.source, pipeline.destination, pipeline.depthTest})
        add(part);
    // Of the stencil, only whether it is on counts, so draws that differ in its other values share
    // a use.
    add(pipeline.writesDepth | pipeline.stencil.on << 1 | pipeline.colorMask << 2);
    add(static_cast<std::uint64_t>(m_target->renderFormat()) << 1 | (m_target->depth() > 0));
    // The kind of a texture counts, not the texture itself, so another picture of the same kind
    // needs no new warm-up.
    m_program->ForEachTextureUnit([&](int unit) { add(GlTexture::KindOf(s_state.textures()[unit]).code()); });
    // With xor, the part for the samples can be exchanged for that of another number without
    // hashing the rest again.
    return hash ^ GlWarmUp::HashOfSamples(m_target->samples());
}

void GlDevice::Use(GlProgram& program)
{
    if (m_program != &program)
        program.Use();
    m_program = &program;
}

void GlDevice::DrawVertices(const GlState::PipelineState& pipeline, std::uint64_t use, GLuint vertexArray,
                            GLsizei count, GLenum type, std::size_t offset, GLsizei places, const Mesh* mesh)
{
    std::optional<Stopwatch> watch;
    // A combination new to the program may make the driver stop and compile. A mesh that may wait
    // starts its warm-up, unless the frame is over its budget, and is skipped without noting the
    // use, so a later frame tries again. Other draws go ahead, and the watch adds their time to
    // m_compiling.
    if (!m_program->HasUse(use))
    {
        if (MayWait(mesh) &&
            (IsPostponed(mesh) || !m_warmUp.IsDone(WarmUp(use, pipeline, GlMesh::Of(*mesh).attributes()))))
            return;
        m_program->AddUse(use);
        watch.emplace(m_compiling);
    }
    // Marked only when it is really drawn; from then on MayWait is false for this mesh in this
    // view.
    if (mesh)
        GlMesh::Of(*mesh).MarkShown(ViewNumber());
    s_state.BindTarget(GlTexture::FramebufferOf(*m_target), m_target->width(), m_target->height());
    s_state.Set(pipeline);
    s_state.BindArray(vertexArray);
    // A type of 0 means vertices without indices, as the sky and the full-screen draws use.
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
    // Leads from clip space back to the world by undoing projection and camera. The view must have
    // a camera here.
    program->Upload(GlProgram::ClipToWorld, glm::inverse(m_view.camera->projection() * m_view.worldToCamera));
    DrawVertices(c_sky, HashOfUse(c_sky, 0), m_emptyArray.id(), 3, 0, 0);
}

void GlDevice::CopyDepth(RenderTexture& from, RenderTexture& to)
{
    // Waiting shapes may still change the depth and stencil that are copied.
    FlushBatch();
    GlTexture::Copy(from, to, GL_DEPTH_BUFFER_BIT | GL_STENCIL_BUFFER_BIT);
}

void GlDevice::DrawFullScreen(const FullScreenDraw& draw)
{
    FlushBatch();
    auto* from = dynamic_cast<const RenderTexture*>(draw.source);
    // Without a material, a target of the same size and format and with a single sample can take a
    // plain copy, which needs no program.
    if (!draw.material && from && from->width() == draw.destination.width() &&
        from->height() == draw.destination.height() &&
        from->renderFormat() == draw.destination.renderFormat() && draw.destination.samples() == 1)
        return GlTexture::Copy(*from, draw.destination, GL_COLOR_BUFFER_BIT);
    const Shader* shader = draw.material ? draw.material->shader() : nullptr;
    // A shader from outside the image family is replaced by the plain image program, though its
    // material is still set.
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
        // These four entries of the projection turn a distance into depth before and after the
        // division by w. The identity used without a scene gives 1, 0, 0, 1.
        program->Upload(GlProgram::DepthToDistance, Vector4(p[2][2], p[3][2], p[2][3], p[3][3]));
    }

    GlState::PipelineState pipeline;
    bool adds =
        variant == "image/flares" || (variant == "image/blend" && (draw.pass == 9 || draw.pass == 10));
    if (adds)
        pipeline.destination = GL_ONE;
    if (variant == "image/opaque")
        pipeline.colorMask = 1;
    // The target is multiplied by the source: 0.8 in the target under 0.5 in the source becomes
    // 0.4.
    if (variant == "image/blend" && draw.pass == 7) // darkens what is there
        std::tie(pipeline.source, pipeline.destination) = std::pair(GL_ZERO, GL_SRC_COLOR);
    // HashOfUse and DrawVertices read m_target, so the destination takes its place for this draw.
    // The reference keeps the former target alive meanwhile.
    Ref<RenderTexture> before = std::exchange(m_target, &draw.destination);
    DrawVertices(pipeline, HashOfUse(pipeline, 0), m_emptyArray.id(), 3, 0, 0);
    m_target = before;
}

void GlDevice::ReadPixels(RenderTexture& from, int x, int y, int width, int height, std::span<Color32> into)
{
    // Brings shapes that still wait into the picture before it is read.
    FlushBatch();
    s_state.BindTarget(GlTexture::ReadableFramebufferOf(from), from.width(), from.height());
    // The span must have room for width * height colours. Rows come from the bottom up, as usual
    // in OpenGL.
    glReadPixels(x, y, width, height, GL_RGBA, GL_UNSIGNED_BYTE, into.data());
}

// Draw calls of the device: meshes, dynamic batches, lines and masks.

#include "engine/rendering/gl/GlDevice.h"
#include "engine/rendering/gl/GlMesh.h"
#include "engine/rendering/gl/GlSources.h"
#include "engine/rendering/gl/GlTexture.h"
#include "engine/rendering/light/Lightmaps.h"
#include "engine/rendering/materials/BuiltIn.h"
#include "engine/rendering/renderers/Projector.h"
#include "engine/rendering/renderers/SkinnedMeshRenderer.h"

namespace
{
constexpr GLuint c_maskBit = 0x80; ///< of the stencil; materials have the rest

/// The numbers that materials use for blending, from 0 on.
constexpr GLenum c_blends[] = {GL_ZERO,
                               GL_ONE,
                               GL_DST_COLOR,
                               GL_SRC_COLOR,
                               GL_ONE_MINUS_DST_COLOR,
                               GL_SRC_ALPHA,
                               GL_ONE_MINUS_SRC_COLOR,
                               GL_DST_ALPHA,
                               GL_ONE_MINUS_DST_ALPHA,
                               GL_SRC_ALPHA_SATURATE,
                               GL_ONE_MINUS_SRC_ALPHA};
// Entry 0 means no comparison, and `Pick` falls back to it too. A number outside 1 to 8 therefore
// keeps the material's stencil out of `PipelineStateOf`.
constexpr GLenum c_comparisons[] = {0,          GL_NEVER,    GL_LESS,   GL_EQUAL, GL_LEQUAL,
                                    GL_GREATER, GL_NOTEQUAL, GL_GEQUAL, GL_ALWAYS};
constexpr GLenum c_operations[] = {GL_KEEP, GL_ZERO,   GL_REPLACE,   GL_INCR,
                                   GL_DECR, GL_INVERT, GL_INCR_WRAP, GL_DECR_WRAP};

// Turns a material's number into a GL code by cutting it to an integer index. What lies outside
// the table gets the first entry: in `c_blends` 5 gives GL_SRC_ALPHA, while 11 and -3 give
// GL_ZERO.
template <std::size_t N>
GLenum Pick(const GLenum (&codes)[N], float code)
{
    int index = static_cast<int>(code);
    return codes[index >= 0 && index < static_cast<int>(N) ? index : 0];
}

/// The numbers of materials that say how pixels get into the target.
enum Number : std::uint8_t
{
    SourceBlend,
    DestinationBlend,
    Cull,
    WritesDepth,
    WritesDepthOfOutline,
    DepthTest,
    ColorMask,
    OffsetFactor,
    OffsetUnit,
    OffsetUnits,
    Stencil,
    StencilComparison,
    StencilOperation,
    c_numbers
};
// In the order of `Number`, since values are looked up by that index. A new number needs its name
// at the same position; a name left out would leave a null pointer at the end.
constexpr const char* c_numberNames[c_numbers] = {
    "_SrcBlend",     "_DstBlend",   "_Cull",        "_ZWrite",  "ZWrite",       "_ZTest",    "_ColorMask",
    "_OffsetFactor", "_OffsetUnit", "_OffsetUnits", "_Stencil", "_StencilComp", "_StencilOp"};

PropertyList ListOfNumbers()
{
    std::vector<PropertyList::Key> keys;
    for (const char* name : c_numberNames)
        keys.push_back({name, PropertyValues::Place::Number});
    return PropertyList(keys);
}
} // namespace

// Works out the state without touching GL, so that `IsOpaque` can ask for it before anything is
// drawn. Projectors and the later passes of a glowing shader have fixed states; the rest comes
// from the numbers of the shader and the material. Which side is the front is left to the callers,
// who know about mirroring.
GlState::PipelineState GlDevice::PipelineStateOf(const ::Draw& draw, const Shader& shader, int pass) const
{
    GlState::PipelineState pipeline;
    if (draw.projector)
    {
        // Darkens what is there already, just above its surface.
        pipeline.source = GL_ZERO;
        // The result is what is there times what is drawn: 0.8 under a projected 0.5 becomes 0.4,
        // and white changes nothing.
        pipeline.destination = GL_SRC_COLOR;
        pipeline.depthTest = GL_LEQUAL;
        pipeline.offsetFactor = pipeline.offsetUnits = -1;
        return pipeline;
    }
    if (shader.glowsBehindWalls && pass > 0)
    {
        pipeline.source = GL_SRC_ALPHA;
        pipeline.destination = GL_ONE_MINUS_SRC_ALPHA;
        pipeline.cull = GL_BACK;
        // Passes where something nearer is in the depth buffer already, so this pass colours just
        // the hidden part of the shape.
        pipeline.depthTest = GL_GREATER;
        return pipeline;
    }
    // Blocks have no say here: the blending that a fade leaves in one must not outlive it.
    static const PropertyList s_numbers = ListOfNumbers();
    // The material is taken second, so that its values win over the shader's defaults.
    std::array<Vector4, c_numbers> found{};
    s_numbers.Take(shader.defaults(), found);
    s_numbers.Take(*draw.material, found);
    auto number = [&](Number which) { return found[which].x; };

    pipeline.source = Pick(c_blends, number(SourceBlend));
    pipeline.destination = Pick(c_blends, number(DestinationBlend));
    int cull = static_cast<int>(number(Cull));
    pipeline.cull = cull == 0 ? 0 : cull == 1 ? GL_FRONT : GL_BACK;
    // Without a camera the material's test is ignored.
    pipeline.depthTest = m_view.camera ? Pick(c_comparisons, number(DepthTest)) : 0;
    pipeline.writesDepth = number(shader.program == "outline" ? WritesDepthOfOutline : WritesDepth) > 0;
    pipeline.colorMask = static_cast<std::uint8_t>(number(ColorMask));
    pipeline.offsetFactor = number(OffsetFactor);
    // Two names for one offset. They are added, so a material that sets either of them gets its
    // value as long as the other is 0.
    pipeline.offsetUnits = number(OffsetUnit) + number(OffsetUnits);
    // The material reads and writes through 0x7F, the seven bits below the masks' one, so its
    // stencil cannot disturb the marks of `MarkMasks`.
    if (GLenum comparison = Pick(c_comparisons, number(StencilComparison)))
        pipeline.stencil = {
            comparison,        static_cast<GLint>(number(Stencil)),          ~c_maskBit & 0xFF,
            ~c_maskBit & 0xFF, Pick(c_operations, number(StencilOperation)), true};
    // Replaces the material's own stencil as a whole. The test looks at the masks' bit alone, and
    // a write mask of 0 leaves the marks as they are for the next shapes.
    if (draw.mask != MaskInteraction::None)
        pipeline.stencil = {GLenum(draw.mask == MaskInteraction::VisibleInside ? GL_EQUAL : GL_NOTEQUAL),
                            static_cast<GLint>(c_maskBit),
                            c_maskBit,
                            0,
                            GL_KEEP,
                            true};
    return pipeline;
}

// Puts the program in use and loads the values of one draw, then returns the pipeline state
// without setting it. `Use` has to come first, because uniforms go into the program in use.
GlState::PipelineState GlDevice::Prepare(const ::Draw& draw, GlProgram& program, const Shader& shader,
                                         int pass)
{
    Use(program);
    program.Set({draw.block, draw.material, &shader, draw.texture});
    program.Upload(GlProgram::LocalToWorld, draw.localToWorld);
    program.Upload(GlProgram::Color, Vector4(draw.color.r, draw.color.g, draw.color.b, draw.color.a));
    const Texture* texture = draw.texture;
    // For a texture of 256 by 128 pixels the scale is 1/256 and 1/128, which takes the pixel (64,
    // 64) to (0.25, 0.5).
    program.Upload(GlProgram::TexelScale,
                   texture && texture->coordinatesInPixels
                       ? Vector4(1.0f / texture->width(), 1.0f / texture->height(), 0, 0)
                       : Vector4(1, 1, 0, 0));
    program.Upload(GlProgram::TargetSize, Vector4(m_target->width(), m_target->height(), 0, 0));
    program.Upload(GlProgram::Pass, Vector4(pass));
    // Without a clip the rectangle is so large that everything lies inside, so the matrix of an
    // earlier draw may stay loaded.
    if (program.Reads(GlProgram::ClipRect))
    {
        constexpr float c_far = 1e30f;
        program.Upload(GlProgram::ClipRect, draw.clip ? Vector4(draw.clip->rect.min(), draw.clip->rect.max())
                                                      : Vector4(-c_far, -c_far, c_far, c_far));
        if (draw.clip)
            program.Upload(GlProgram::WorldToCanvas, draw.clip->worldToCanvas);
    }
    if (program.Reads(GlProgram::Light))
    {
        // The mask keeps the index from 0 to 31: layer 33 would take the light of layer 1.
        const DirectionalLight& shine = m_lights[draw.layer & 31];
        program.Upload(GlProgram::Light, shine.towards);
        program.Upload(GlProgram::LightColor, shine.color);
        // A negative index stands for no lightmap. A null lightmap then switches `HasLightmap` to
        // 0, with the white texture in its unit.
        Texture* lightmap = draw.renderer && draw.renderer->lightmapIndex >= 0
                                ? Lightmaps::At(draw.renderer->lightmapIndex)
                                : nullptr;
        program.Upload(GlProgram::HasLightmap, Vector4(lightmap != nullptr));
        // What is bound from before would have drivers finish the program once more.
        s_state.Bind(GlProgram::c_lightmapUnit, GlTexture::Of(lightmap ? *lightmap : *BuiltIn::white()).id());
        if (lightmap)
            program.Upload(GlProgram::LightmapScaleOffset, draw.renderer->lightmapScaleOffset);
    }
    if (draw.projector)
        program.Upload(GlProgram::WorldToPicture, draw.projector->worldToPicture());
    return PipelineStateOf(draw, shader, pass);
}

// Prepares the wanted program or, while its first draw would make the frame wait, a similar one
// that has drawn with the same state before. The program left in use is the one that the result
// belongs to, which need not be `program`, so callers must not upload to `program` afterwards.
GlDevice::MeshUse GlDevice::PrepareMesh(const ::Draw& draw, GlProgram& program, const Shader& shader,
                                        int pass)
{
    const std::uint32_t attributes = GlMesh::Of(*draw.mesh).attributes();
    // The hash is taken before callers change `front`, so mirrored draws share it with the others.
    const auto prepare = [&](GlProgram& by)
    {
        const GlState::PipelineState pipeline = Prepare(draw, by, shader, pass);
        return MeshUse{pipeline, HashOfUse(pipeline, attributes)};
    };
    const MeshUse wanted = prepare(program);
    if (program.HasUse(wanted.hash) || !canWait() ||
        m_warmUp.IsDone(WarmUp(wanted.hash, wanted.pipeline, attributes)))
        return wanted;
    // "character/fur/xray" has the family "character". A name without a slash is its own family,
    // and the second round then just repeats the first.
    const std::string family = program.name.substr(0, program.name.find('/'));
    std::vector<int> nearest = SimplerFeatures(program.features);
    // The full features go first, so that the family's program with all of them is tried before
    // any that lacks some.
    nearest.insert(nearest.begin(), program.features);
    // The variant itself comes before its family. `isDrawn` spares preparing programs that cannot
    // have a matching use, and `HasUse` can be asked only after preparing, since the state depends
    // on the draw.
    for (const std::string& name : {program.name, family})
        for (int features : nearest)
            if (const auto known = m_programs.find({name, features});
                known != m_programs.end() && known->second && known->second->isDrawn())
                if (const MeshUse other = prepare(*known->second); known->second->HasUse(other.hash))
                    return other;
    // Nothing similar was found, but the attempts may have left another program in use, so the
    // wanted one is prepared again.
    return prepare(program);
}

// Whether the shape fully replaces the pixels it covers and hides what is behind it. The depth
// buffer then gives the same picture in any order, which lets `Draw` hold such shapes back and
// `FlushInstances` sort them.
bool GlDevice::IsOpaque(const ::Draw& draw, const Shader& shader, int pass) const
{
    if (!draw.mesh || draw.projector || pass > 0 || draw.mask != MaskInteraction::None ||
        shader.passCount > 1)
        return false;
    const GlState::PipelineState pipeline = PipelineStateOf(draw, shader, pass);
    return pipeline.source == GL_ONE && pipeline.destination == GL_ZERO && pipeline.writesDepth &&
           pipeline.depthTest == GL_LEQUAL && !pipeline.stencil.on && pipeline.colorMask == 15;
}

/// Whether shapes may differ from it in nothing but their place.
static bool CanBeInstanced(const ::Draw& draw, const Shader& shader)
{
    // One call shares the uniforms of its first shape, so whatever is set per draw rules a shape
    // out. The determinant must be positive because the winding is also set once per call.
    // Character programs have no instanced feature in `ShaderFeaturesOf`.
    return !draw.skin && !draw.block && !draw.texture && !draw.clip && draw.color == c_white &&
           !(draw.renderer && draw.renderer->lightmapIndex >= 0) &&
           !shader.program.starts_with("character") && glm::determinant(glm::mat3(draw.localToWorld)) > 0;
}

// Draws the waiting opaque meshes, putting those with the same likeness into one instanced call.
// It sorts by likeness to find the runs, then by where each run began.
void GlDevice::FlushInstances()
{
    if (m_waiting.empty())
        return;
    // Projectors and later passes are not queued, so this holds whatever the last draw had set.
    m_isAddition = false;
    static std::vector<Waiting> s_drawn;
    // Empties `m_waiting` before drawing starts, and both lists keep their memory for the next
    // time.
    std::swap(s_drawn, m_waiting);
    // Those alike come together, where the first of them stood: near things still hide the far ones early.
    std::ranges::sort(s_drawn, {}, [](const Waiting& one) { return std::pair(one.likeness(), one.order); });
    // Each shape takes over the first position of its run. With A0 B1 A2 C3 B4, where the numbers
    // are the order of arrival, both A get 0, both B get 1 and C gets 3; the next sort gives A0 A2
    // B1 B4 C3.
    for (std::size_t i = 1; i < s_drawn.size(); ++i)
        if (s_drawn[i].likeness() == s_drawn[i - 1].likeness())
            s_drawn[i].firstOfRun = s_drawn[i - 1].firstOfRun;
    std::ranges::sort(s_drawn, {}, [](const Waiting& one) { return std::pair(one.firstOfRun, one.order); });

    static std::vector<Matrix4> s_places;
    for (std::size_t i = 0; i < s_drawn.size();)
    {
        const Waiting& first = s_drawn[i];
        s_places.clear();
        // Takes at least one shape each round, so the loop moves on even where a `continue`
        // follows. A run of 600 is split into 256, 256 and 88, as the buffer has room for
        // `c_maxBones` matrices.
        while (i < s_drawn.size() && s_drawn[i].firstOfRun == first.firstOfRun &&
               s_places.size() < GlProgram::c_maxBones)
            s_places.push_back(s_drawn[i++].draw->localToWorld);
        GlProgram* program =
            ProgramOf(*first.draw, *first.shader, s_places.size() > 1 ? ShaderFeature::Instanced : 0);
        if (!program)
            continue;
        if (s_places.size() == 1)
        {
            DrawMesh(*first.draw, *program, *first.shader, 0);
            continue;
        }
        GlMesh& mesh = GlMesh::Of(*first.draw->mesh);
        const GlMesh::Part& part = mesh.part(first.draw->subMesh);
        if (part.count == 0)
            continue;
        auto [pipeline, use] = PrepareMesh(*first.draw, *program, *first.shader, 0);
        // All shapes here have a positive determinant, so the view alone decides the winding.
        pipeline.front = m_view.isMirrored ? GL_CCW : GL_CW;
        UploadMatrices(s_places);
        // The places have overwritten the bones in the shared buffer. Without this, `DrawMesh`
        // would take the last skin's bones to be still loaded.
        m_skin = nullptr;
        DrawVertices(pipeline, use, mesh.vertexArray(), part.count, mesh.indexType(), part.offset,
                     static_cast<GLsizei>(s_places.size()), first.draw->mesh);
    }
    // Needed for the next swap, which would otherwise put these shapes back into `m_waiting`.
    s_drawn.clear();
}

// Packs each matrix into its three upper rows, leaving out the last one, which is 0, 0, 0, 1 for a
// placement. The matrices are stored by columns, hence the swapped indices: a shift by 5 along x
// gives the first row (1, 0, 0, 5). Matrices beyond `c_maxBones` are left out.
void GlDevice::UploadMatrices(std::span<const Matrix4> matrices)
{
    m_boneRows.clear();
    for (std::size_t i = 0; i < matrices.size() && i < GlProgram::c_maxBones; ++i)
        for (int row = 0; row < 3; ++row)
            m_boneRows.emplace_back(matrices[i][0][row], matrices[i][1][row], matrices[i][2][row],
                                    matrices[i][3][row]);
    glBindBuffer(GL_UNIFORM_BUFFER, m_boneBuffer.id());
    glBufferSubData(GL_UNIFORM_BUFFER, 0, m_boneRows.size() * sizeof(Vector4), m_boneRows.data());
}

void GlDevice::Draw(const ::Draw& draw, Shader& shader, int pass)
{
    if (draw.mask != MaskInteraction::None)
    {
        // Marking changes the stencil at once, so a batch that cannot take this draw goes out
        // first, under the marks it was gathered with.
        if (!m_batch.Takes(draw, shader, pass))
            FlushBatch();
        MarkMasks(draw.sortingOrder);
    }
    if (!draw.mesh)
    {
        if (!m_batch.Takes(draw, shader, pass))
        {
            FlushBatch();
            m_batch.Start(draw, shader, pass);
        }
        return m_batch.Add(draw);
    }
    const bool isOpaque = IsOpaque(draw, shader, pass);
    if (isOpaque && CanBeInstanced(draw, shader))
    {
        FlushShapes(); // they came before
        // Keeps the addresses, so the draw and the shader must live until `FlushInstances`. Both
        // numbers start as the position in the queue.
        m_waiting.push_back({&draw, &shader, m_waiting.size(), m_waiting.size()});
        return;
    }
    // An opaque mesh may overtake the waiting ones, as depth sorts them out. Anything else may
    // blend with what is behind it and needs them drawn before.
    isOpaque ? FlushShapes() : FlushBatch();
    m_isAddition = draw.projector || pass > 0;
    if (GlProgram* program = ProgramOf(draw, shader))
        DrawMesh(draw, *program, shader, pass);
}

void GlDevice::DrawMesh(const ::Draw& draw, GlProgram& program, const Shader& shader, int pass)
{
    GlMesh& mesh = GlMesh::Of(*draw.mesh);
    const GlMesh::Part& part = mesh.part(draw.subMesh);
    if (part.count == 0)
        return;
    auto [pipeline, use] = PrepareMesh(draw, program, shader, pass);
    // A mirrored object turns its triangles round, and so does a mirrored view.
    if ((glm::determinant(glm::mat3(draw.localToWorld)) < 0) != m_view.isMirrored)
        pipeline.front = GL_CCW;
    // Bones are loaded again only when the skin changes, so several parts or passes of one
    // character share an upload.
    if (draw.skin && draw.skin != m_skin)
    {
        m_skin = draw.skin;
        draw.skin->FillBoneMatrices(m_bones);
        UploadMatrices(m_bones);
    }
    DrawVertices(pipeline, use, mesh.vertexArray(), part.count, mesh.indexType(), part.offset, 1, draw.mesh);
}

void GlDevice::FlushBatch()
{
    FlushInstances();
    FlushShapes();
}

// Draws the batch with the look it was started with. Without a program its shapes are dropped, so
// that they do not wait for ever.
void GlDevice::FlushShapes()
{
    if (m_batch.empty())
        return;
    GlProgram* program = ProgramOf(m_batch.look(), m_batch.shader());
    if (!program)
        return m_batch.Clear();
    const GlState::PipelineState pipeline =
        Prepare(m_batch.look(), *program, m_batch.shader(), m_batch.pass());
    const auto [vertexArray, count] = m_batch.Upload(program->attributes());
    DrawVertices(pipeline, HashOfUse(pipeline, 0), vertexArray, count, GL_UNSIGNED_INT, 0);
}

// Marks in the stencil where the masks reaching this sorting order are. The set is kept as bits,
// masks 0 and 2 giving 5, and while it stays the same the marks are reused. The bits have room for
// the first 64 masks.
void GlDevice::MarkMasks(int sortingOrder)
{
    std::uint64_t wanted = 0;
    for (std::size_t i = 0; i < m_masks.size() && i < 64; ++i)
        if (m_masks[i].Reaches(sortingOrder))
            wanted |= std::uint64_t(1) << i;
    if (m_markedMasks == wanted)
        return;
    m_markedMasks = wanted;
    GlProgram* program = ProgramOf("mask");
    if (!program)
        return;

    GlState::PipelineState pipeline;
    pipeline.colorMask = 0;
    pipeline.stencil = {GL_ALWAYS, static_cast<GLint>(c_maskBit), c_maskBit, c_maskBit, GL_REPLACE, true};
    s_state.BindTarget(GlTexture::FramebufferOf(*m_target), m_target->width(), m_target->height());
    // Must come before the clear, because glClear obeys the stencil's write mask; the materials'
    // seven bits survive.
    s_state.Set(pipeline);
    glClear(GL_STENCIL_BUFFER_BIT); // the masks' own bit alone
    for (std::size_t i = 0; i < m_masks.size() && i < 64; ++i)
    {
        if (!(wanted >> i & 1))
            continue;
        const MaskShape& mask = m_masks[i];
        // A batch of its own, since `m_batch` may still hold shapes that wait for these marks.
        GlBatch shape;
        shape.Start(mask.draw, *mask.draw.material->shader(), 0);
        shape.Add(mask.draw);
        // Called for the program and its values; the returned state is ignored in favour of the
        // marking one, which writes no colour. Overlapping masks set the same bit, so their areas
        // add up.
        Prepare(shape.look(), *program, shape.shader(), 0);
        program->Upload(GlProgram::Cutoff, Vector4(mask.alphaCutoff));
        const auto [vertexArray, count] = shape.Upload(program->attributes());
        DrawVertices(pipeline, HashOfUse(pipeline, 0), vertexArray, count, GL_UNSIGNED_INT, 0);
    }
}

// Draws at once, with a vertex array and a buffer made for this call. A material without a shader
// draws nothing.
void GlDevice::DrawLines(Material& material, int pass, const Matrix4& localToWorld,
                         std::span<const LinePoint> points)
{
    ::Draw draw;
    draw.material = &material;
    GlProgram* program = material.shader() ? ProgramOf(draw, *material.shader()) : nullptr;
    if (!program)
        return;
    draw.localToWorld = localToWorld;
    GlState::PipelineState pipeline = Prepare(draw, *program, *material.shader(), pass);
    GlObject array(GlObject::VertexArray), buffer(GlObject::Buffer);
    // Bound before the attributes are described, because the vertex array records them together
    // with the buffer bound at that time.
    s_state.BindArray(array.id());
    glBindBuffer(GL_ARRAY_BUFFER, buffer.id());
    glBufferData(GL_ARRAY_BUFFER, points.size_bytes(), points.data(), GL_STREAM_DRAW);
    glEnableVertexAttribArray(VertexAttribute::Position);
    glVertexAttribPointer(VertexAttribute::Position, 3, GL_FLOAT, false, sizeof(LinePoint), nullptr);
    glEnableVertexAttribArray(VertexAttribute::Color);
    glVertexAttribPointer(VertexAttribute::Color, 4, GL_FLOAT, false, sizeof(LinePoint),
                          reinterpret_cast<const void*>(offsetof(LinePoint, color)));
    s_state.BindTarget(GlTexture::FramebufferOf(*m_target), m_target->width(), m_target->height());
    s_state.Set(pipeline);
    // Each line takes two points, so an odd last one is dropped: 5 points give 2 lines.
    glDrawArrays(GL_LINES, 0, static_cast<GLsizei>(points.size() & ~std::size_t(1)));
}

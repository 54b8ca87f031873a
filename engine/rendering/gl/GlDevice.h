#pragma once

#include "engine/rendering/device/RenderDevice.h"
#include "engine/rendering/gl/GlBatch.h"
#include "engine/rendering/gl/GlContext.h"
#include "engine/rendering/gl/GlProgram.h"
#include "engine/rendering/gl/GlState.h"
#include "engine/rendering/gl/GlWarmUp.h"

/// Draws with OpenGL ES 3.
class GlDevice final : public RenderDevice
{
public:
    explicit GlDevice(std::unique_ptr<GlContext> context);
    ~GlDevice() override;

    static GlState& state() { return s_state; }
    bool isWarm(); ///< has ready what it prepared

    void BeginFrame() override;
    void EndFrame(RenderTexture& screen) override;
    void Prepare(Material& material) override;
    void Prepare(Texture& texture) override;
    int SamplesFor(int wanted) override;
    bool IsReady(RenderTexture& target) override;
    void Clear(RenderTexture& target, std::optional<Color> color, bool depth) override;
    void BeginDraws(const View& view, RenderTexture& target) override;
    void EndDraws() override;
    void SetMasks(std::span<const MaskShape> masks) override { m_masks = masks; }
    void DrawSkybox(Material& material) override;
    void Draw(const ::Draw& draw, Shader& shader, int pass) override;
    void DrawLines(Material& material, int pass, const Matrix4& localToWorld,
                   std::span<const LinePoint> points) override;
    void DrawFullScreen(const FullScreenDraw& draw) override;
    void CopyDepth(RenderTexture& from, RenderTexture& to) override;
    void ReadPixels(RenderTexture& from, int x, int y, int width, int height,
                    std::span<Color32> into) override;

private:
    struct Programs; ///< variants of a shader

    /// Directional light of a layer; all zero without one.
    struct DirectionalLight
    {
        Vector4 towards{0};
        Vector4 color{0};
    };

    /// Null, with an error in the log, when the program does not compile.
    GlProgram* ProgramOf(const ::Draw& draw, const Shader& shader, int features = 0);
    GlProgram* ProgramOf(const std::string& variant, int features = 0);
    Programs& ProgramsOf(const Shader& shader);
    int FeaturesOf(const ::Draw& draw, const Shader& shader, int features);
    /// Whether the program is there, or will be without a long frame.
    bool IsLinked(const std::string& variant, int features);
    /// Prepares some of the waiting materials.
    void PrepareNext();
    void Use(GlProgram& program);
    bool canWait() const; ///< what is missing in this frame may come in a later one
    /// Whether a mesh that needs a new program must wait for the next frame, so that the picture keeps moving when a place
    /// opens. One that the last frame showed never waits.
    bool IsPostponed(const Mesh* mesh) const;
    bool MayWait(const Mesh* mesh) const;
    int ViewNumber() const; ///< of the current view, among those of a frame
    /// Has the driver finish the current program for a use by a mesh, or by shapes; gives the hash by which `m_warmUp`
    /// knows it.
    std::uint64_t WarmUp(std::uint64_t use, const GlState::PipelineState& pipeline,
                         std::optional<std::uint32_t> attributes);
    /// The same before the first draw with a material, as most cameras and meshes will need it.
    void WarmUpAhead(const ::Draw& draw, GlProgram& program, const Shader& shader);
    /// The same for what the first pictures and texts need.
    void WarmUpInterface();
    /// Hash of all for which drivers finish the current program: pipeline state, vertex layout, target and textures.
    std::uint64_t HashOfUse(const GlState::PipelineState& pipeline, std::uint32_t attributes) const;
    void UploadView(const View& view);
    void FindLights();

    void DrawMesh(const ::Draw& draw, GlProgram& program, const Shader& shader, int pass);
    void FlushBatch();
    void FlushShapes();
    /// Whether the result does not depend on the order among other opaque draws.
    bool IsOpaque(const ::Draw& draw, const Shader& shader, int pass) const;
    /// Draws the waiting meshes: those that differ only in their matrices as instances.
    void FlushInstances();
    void UploadMatrices(std::span<const Matrix4> matrices);
    /// Uploads the uniforms of a draw and returns its pipeline state.
    GlState::PipelineState Prepare(const ::Draw& draw, GlProgram& program, const Shader& shader, int pass);
    /// How a mesh is drawn: the current program's pipeline state, and the hash of this use.
    struct MeshUse
    {
        GlState::PipelineState pipeline;
        std::uint64_t hash;
    };
    /// The same for a mesh, with a plainer program while the driver finishes a new one.
    MeshUse PrepareMesh(const ::Draw& draw, GlProgram& program, const Shader& shader, int pass);
    GlState::PipelineState PipelineStateOf(const ::Draw& draw, const Shader& shader, int pass) const;
    void DrawVertices(const GlState::PipelineState& pipeline, std::uint64_t use, GLuint vertexArray,
                      GLsizei count, GLenum type, std::size_t offset, GLsizei places = 1,
                      const Mesh* mesh = nullptr);
    /// Marks in the target where the masks that reach the sorting order are.
    void MarkMasks(int sortingOrder);

    std::unique_ptr<GlContext> m_context;
    std::map<std::pair<std::string, int>, std::unique_ptr<GlProgram>> m_programs;
    GlWarmUp m_warmUp;
    /// Material that waits for its program, with features that it will be drawn with.
    struct Unprepared
    {
        Ref<Material> material;
        int features;
    };
    std::vector<Unprepared> m_unprepared;
    int m_samples = 1;         ///< of the targets that cameras draw to
    bool m_isAddition = false; ///< the current draw adds to a mesh that is there, such as a shadow
    GlProgram* m_program = nullptr;
    /// Time that the driver took in this frame to compile programs, and to finish them at their first draws.
    std::chrono::steady_clock::duration m_compiling{0};
    GlObject m_viewBuffer{GlObject::Buffer};
    GlObject m_boneBuffer{GlObject::Buffer};
    GlObject m_emptyArray{GlObject::VertexArray};
    GlBatch m_batch;

    /// Opaque draw that waits for others with the same mesh and material.
    struct Waiting
    {
        const ::Draw* draw;
        const Shader* shader;
        std::size_t order;      ///< in which it was added
        std::size_t firstOfRun; ///< order of the first one with the same mesh and material

        auto likeness() const
        {
            return std::tuple(draw->material->id(), draw->mesh->id(), draw->subMesh, draw->layer);
        }
    };
    std::vector<Waiting> m_waiting;

    View m_view;
    Ref<RenderTexture> m_target;
    std::array<DirectionalLight, 32> m_lights;
    int m_viewFeatures = 0; ///< features that weather and point lights require
    std::span<const MaskShape> m_masks;
    std::optional<std::uint64_t> m_markedMasks;  ///< one bit for each mask in the stencil buffer
    const SkinnedMeshRenderer* m_skin = nullptr; ///< its bones are in the buffer
    std::vector<Matrix4> m_bones;
    std::vector<Vector4> m_boneRows;

    static GlState s_state;
};

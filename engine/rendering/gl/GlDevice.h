#pragma once

#include "engine/rendering/device/RenderDevice.h"
#include "engine/rendering/gl/GlBatch.h"
#include "engine/rendering/gl/GlContext.h"
#include "engine/rendering/gl/GlProgram.h"
#include "engine/rendering/gl/GlState.h"

/// Draws with OpenGL ES 3.
class GlDevice final : public RenderDevice
{
public:
    explicit GlDevice(std::unique_ptr<GlContext> context);
    ~GlDevice() override;

    static GlState& state() { return s_state; }

    void BeginFrame() override;
    void EndFrame(RenderTexture& screen) override;
    void Prepare(Material& material) override;
    void Prepare(Texture& texture) override;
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
    struct Programs; ///< those of a shader

    /// The light that reaches a layer; all zero for none.
    struct DirectionalLight
    {
        Vector4 towards{0};
        Vector4 color{0};
    };

    /// None when the program does not work; that is logged once.
    GlProgram* ProgramOf(const ::Draw& draw, const Shader& shader, int features = 0);
    GlProgram* ProgramOf(const std::string& variant, int features = 0);
    void Use(GlProgram& program);
    /// Whether a mesh that needs a new program must wait for the next frame, so that the picture keeps moving when a place
    /// opens. One that the last frame showed never waits.
    bool IsPostponed(const Mesh* mesh) const;
    /// Hash of all for which drivers finish the current program: pipeline state, vertex layout, target and textures.
    std::uint64_t HashOfUse(const GlState::PipelineState& pipeline, std::uint32_t attributes) const;
    void UploadView(const View& view);
    void FindLights();

    void DrawMesh(const ::Draw& draw, GlProgram& program, const Shader& shader, int pass);
    void FlushBatch();
    void FlushShapes();
    /// Whether the picture is the same whatever other solid things come before or after it.
    bool IsOpaque(const ::Draw& draw, const Shader& shader, int pass) const;
    /// Draws what waits: shapes that differ in nothing but their place together.
    void FlushInstances();
    void UploadMatrices(std::span<const Matrix4> matrices);
    /// Loads all that a shape's program wants to know; gives how it is to be written.
    GlState::PipelineState Prepare(const ::Draw& draw, GlProgram& program, const Shader& shader, int pass);
    GlState::PipelineState PipelineStateOf(const ::Draw& draw, const Shader& shader, int pass) const;
    void DrawVertices(const GlState::PipelineState& pipeline, GLuint vertexArray, GLsizei count, GLenum type,
                      std::size_t offset, GLsizei places = 1, const Mesh* mesh = nullptr);
    /// Marks in the target where the masks that reach the sorting order are.
    void MarkMasks(int sortingOrder);

    std::unique_ptr<GlContext> m_context;
    std::map<std::pair<std::string, int>, std::unique_ptr<GlProgram>> m_programs;
    GlProgram* m_program = nullptr;
    bool m_hasNewProgram = false; ///< compiled in this frame
    /// Time that the driver took in this frame to compile programs, and to finish them at their first draws.
    std::chrono::steady_clock::duration m_compiling{0};
    GlObject m_viewBuffer{GlObject::Buffer};
    GlObject m_boneBuffer{GlObject::Buffer};
    GlObject m_emptyArray{GlObject::VertexArray};
    GlBatch m_batch;

    /// A solid thing that waits for others like it.
    struct Waiting
    {
        const ::Draw* draw;
        const Shader* shader;
        std::size_t order;      ///< as it came
        std::size_t firstOfRun; ///< the order of the first one like it

        auto likeness() const
        {
            return std::tuple(draw->material->id(), draw->mesh->id(), draw->subMesh, draw->layer);
        }
    };
    std::vector<Waiting> m_waiting;

    View m_view;
    Ref<RenderTexture> m_target;
    std::array<DirectionalLight, 32> m_lights;
    int m_viewFeatures = 0; ///< what all draws need because of weather and lamps
    std::span<const MaskShape> m_masks;
    std::optional<std::uint64_t> m_markedMasks;  ///< a bit for each one that is marked now
    const SkinnedMeshRenderer* m_skin = nullptr; ///< whose bones are loaded
    std::vector<Matrix4> m_bones;
    std::vector<Vector4> m_boneRows;

    static GlState s_state;
};

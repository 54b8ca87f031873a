#pragma once

#include "engine/rendering/device/RenderRecord.h"

#include <deque>

/// Records all calls instead of drawing, for tests and for running without a window; nothing of a frame that is not
/// seen. A frame that repeats an earlier one allocates nothing.
class NullDevice final : public RenderDevice
{
public:
    /// The current device. Throws when the program uses another kind.
    static NullDevice& Current();

    std::span<const RecordedStep> thisFrame() const { return m_frames[m_now].All(); }

    /// Sets the result of reading the screen, until it is cleared. Row 0 is the lowest.
    void SetScreen(std::vector<Color32> pixels) { m_screenPixels = std::move(pixels); }

    void BeginFrame() override;
    void EndFrame(RenderTexture& screen) override;
    void BeginCamera(Camera& camera) override;
    void EndCamera(Camera* camera) override;
    void Clear(RenderTexture& target, std::optional<Color> color, bool depth) override;
    void BeginDraws(const View& view, RenderTexture& target) override;
    void DrawSkybox(Material& material) override;
    void Draw(const ::Draw& draw, Shader& shader, int pass) override;
    void DrawLines(Material& material, int pass, const Matrix4& localToWorld,
                   std::span<const LinePoint> points) override;
    void DrawFullScreen(const FullScreenDraw& draw) override;
    void NoteGui(const GuiElement& element) override;
    void ReadPixels(RenderTexture& from, int x, int y, int width, int height,
                    std::span<Color32> into) override;

private:
    struct Frame
    {
        std::span<const RecordedStep> All() const { return {steps.data(), count}; }

        std::vector<RecordedStep> steps; ///< reused; those beyond `count` are old
        std::size_t count = 0;
        std::deque<PropertyValues> globals; ///< snapshots for the steps, also reused
        std::size_t globalsCount = 0;
    };

    RecordedStep& Add(RecordedStep::Kind kind);
    void SetTarget(RenderTexture& target);
    void NoteMaterial(RecordedStep& step, Material* material, Shader* shader, int pass,
                      const PropertyValues* block);

    Frame m_frames[2];
    int m_now = 0;
    bool m_isRecording = true; ///< in this frame
    Ref<RenderTexture> m_target;
    std::vector<Ref<Camera>> m_cameras; ///< rendering now, nested ones last
    std::vector<Color32> m_screenPixels;
};

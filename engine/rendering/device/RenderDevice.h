#pragma once

#include "engine/rendering/camera/View.h"
#include "engine/rendering/device/Draw.h"

/// Vertex of a line.
struct LinePoint
{
    Vector3 position{0};
    Color color = c_white;
};

/// Image of a camera before its effects, for those that need the depth.
struct SceneTexture
{
    Ref<RenderTexture> picture; ///< with its depth buffer
    Matrix4 projection{1};
};

/// Full-screen pass: covers the whole target, with one pass of a material.
struct FullScreenDraw
{
    Texture* source = nullptr;
    RenderTexture& destination;
    Material* material = nullptr; ///< null copies the source
    int pass = 0;
    const SceneTexture* scene = nullptr; ///< only for a camera's effects
};

/// An element of the immediate-mode GUI, in pixels from the upper left corner.
struct GuiElement
{
    std::string_view kind; ///< "Label", "Button" and so on
    std::string_view text;
    Rect rect;
    Texture* image = nullptr;
    Color color = c_white;
};

/// Rendering back end: one draws with OpenGL ES, the other only records the calls.
/// All targets are render textures; the screen is one of them.
class RenderDevice
{
public:
    virtual ~RenderDevice() = default;

    virtual void BeginFrame() {}
    /// Presents the screen.
    virtual void EndFrame(RenderTexture& /*screen*/) {}

    /// Compiles the programs for a material, so that its first draw does not wait for them.
    virtual void Prepare(Material& /*material*/) {}
    virtual void Prepare(Texture& /*texture*/) {}

    /// Samples a pixel for the cameras' targets: the wanted number as soon as the programs are ready for it.
    virtual int SamplesFor(int wanted) { return wanted; }

    /// Whether a camera can draw to its own target. A large one is allocated over some frames.
    virtual bool IsReady(RenderTexture& /*target*/) { return true; }

    bool drawsOnce = false; ///< the target is not drawn again in the next frame, so no draw may be postponed

    virtual void BeginCamera(Camera& /*camera*/) {}
    virtual void EndCamera(Camera* /*none when it ended meanwhile*/) {}

    virtual void Clear(RenderTexture& target, std::optional<Color> color, bool depth) = 0;
    /// Sets the view and target of the following draws. Fog, light and shader globals are read now.
    virtual void BeginDraws(const View& view, RenderTexture& target) = 0;
    /// Sets the sprite masks for the draws until the next `BeginDraws`.
    virtual void SetMasks(std::span<const MaskShape> /*masks*/) {}
    virtual void DrawSkybox(Material& material) = 0;
    virtual void Draw(const ::Draw& draw, Shader& shader, int pass) = 0;
    virtual void EndDraws() {}
    virtual void DrawLines(Material& material, int pass, const Matrix4& localToWorld,
                           std::span<const LinePoint> points) = 0;
    virtual void DrawFullScreen(const FullScreenDraw& draw) = 0;
    /// Copies the depth buffer between textures of the same size.
    virtual void CopyDepth(RenderTexture& /*from*/, RenderTexture& /*to*/) {}
    virtual void NoteGui(const GuiElement& /*element*/) {}

    /// Row 0 is the lowest. `into` must hold the whole rectangle.
    virtual void ReadPixels(RenderTexture& from, int x, int y, int width, int height,
                            std::span<Color32> into) = 0;
};

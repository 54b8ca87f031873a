#pragma once

#include "engine/rendering/camera/View.h"
#include "engine/rendering/device/Draw.h"

/// A corner of a line that is drawn at once.
struct LinePoint
{
    Vector3 position{0};
    Color color = c_white;
};

/// What a camera drew before its effects began, for those that ask how far away things are.
struct SceneTexture
{
    Ref<RenderTexture> picture; ///< with its depth
    Matrix4 projection{1};
};

/// A picture over the whole of its target, drawn with one pass of a material.
struct FullScreenDraw
{
    Texture* source = nullptr;
    RenderTexture& destination;
    Material* material = nullptr; ///< none copies the source
    int pass = 0;
    const SceneTexture* scene = nullptr; ///< only while a camera's effects run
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

/// What carries out the drawing: one draws with OpenGL ES, the other only writes down what it was told.
/// Everything goes into render textures; the screen is one of them.
class RenderDevice
{
public:
    virtual ~RenderDevice() = default;

    virtual void BeginFrame() {}
    /// Shows the screen.
    virtual void EndFrame(RenderTexture& /*screen*/) {}

    /// Makes ready what things of the material need, so that their first picture does not wait for it.
    virtual void Prepare(Material& /*material*/) {}
    virtual void Prepare(Texture& /*texture*/) {}

    bool drawsOnce = false; ///< the next frame does not draw it again, so nothing in it may wait for that

    virtual void BeginCamera(Camera& /*camera*/) {}
    virtual void EndCamera(Camera* /*none when it ended meanwhile*/) {}

    virtual void Clear(RenderTexture& target, std::optional<Color> color, bool depth) = 0;
    /// Tells what the following draws have in common. Fog, light and shader globals are read now.
    virtual void BeginDraws(const View& view, RenderTexture& target) = 0;
    /// The sprite masks that draws until the next `BeginDraws` may ask for.
    virtual void SetMasks(std::span<const MaskShape> /*masks*/) {}
    virtual void DrawSkybox(Material& material) = 0;
    virtual void Draw(const ::Draw& draw, Shader& shader, int pass) = 0;
    virtual void EndDraws() {}
    virtual void DrawLines(Material& material, int pass, const Matrix4& localToWorld,
                           std::span<const LinePoint> points) = 0;
    virtual void DrawFullScreen(const FullScreenDraw& draw) = 0;
    /// Between textures of the same size that both have depth.
    virtual void CopyDepth(RenderTexture& /*from*/, RenderTexture& /*to*/) {}
    virtual void NoteGui(const GuiElement& /*element*/) {}

    /// Row 0 is the lowest. `into` has room for the rectangle.
    virtual void ReadPixels(RenderTexture& from, int x, int y, int width, int height,
                            std::span<Color32> into) = 0;
};

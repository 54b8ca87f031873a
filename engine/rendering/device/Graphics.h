#pragma once

#include "engine/rendering/device/RenderDevice.h"
#include "engine/rendering/materials/PropertyBlock.h"

/// Drawing on request, in addition to the renderers in the scenes.
class Graphics
{
public:
    REGISTERED_VALUE(Graphics)

    /// Draws the source over the whole destination; null is the target of the current camera, or the
    /// screen. With a material, uses one of its passes or, for -1, all in turn; the source is its "_MainTex".
    static void Blit(Texture* source, RenderTexture* destination, Material* material = nullptr,
                     int pass = -1);
    static void Clear(RenderTexture* target, Color color);
    /// Draws lines with the current camera: two points for each line.
    static void DrawLines(Material& material, int pass, const Matrix4& localToWorld,
                          std::span<const LinePoint> points);

    /// Draws the mesh with this frame's cameras that render the layer. The block is copied.
    static void DrawMesh(Ref<Mesh> mesh, Vector3 position, Quaternion rotation, Ref<Material> material,
                         int layer = 0, const PropertyBlock* block = nullptr);
    static void DrawMesh(Ref<Mesh> mesh, const Matrix4& localToWorld, Ref<Material> material, int layer = 0,
                         const PropertyBlock* block = nullptr);

    /// Copies a rectangle of the screen into the texture. At the end of the frame that is the finished image,
    /// user interface included.
    static void ReadScreen(Texture& into, Rect from, int x = 0, int y = 0);
    /// Copies the whole screen.
    static Ref<Texture> Capture();

    /// The null device, unless the program has set another.
    static RenderDevice& device();
    static void SetDevice(std::unique_ptr<RenderDevice> device);
    /// Target of cameras without a texture; it has the size of `Screen`.
    static RenderTexture& screen();

private:
    friend class FrameRenderer;

    /// Mesh drawn for this frame only. Entries are reused in the next frame.
    struct OneFrameMesh
    {
        Ref<Mesh> mesh;
        Ref<Material> material;
        Matrix4 localToWorld;
        int layer;
        PropertyValues block;
    };
    static std::vector<OneFrameMesh> s_meshes;
    static std::size_t s_meshCount;
    /// Image of the current camera before its effects; null while none run.
    static const SceneTexture* s_scene;
};

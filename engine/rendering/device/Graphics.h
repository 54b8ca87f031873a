#pragma once

#include "engine/rendering/device/RenderDevice.h"
#include "engine/rendering/materials/PropertyBlock.h"

/// Drawing that code asks for itself, beside what the cameras find in the scenes.
class Graphics
{
public:
    REGISTERED_VALUE(Graphics)

    /// Draws the source over the whole destination; none is the target of the camera that is drawing, or the
    /// screen. With a material, one of its passes or, for -1, all in turn; it finds the source as "_MainTex".
    static void Blit(Texture* source, RenderTexture* destination, Material* material = nullptr,
                     int pass = -1);
    static void Clear(RenderTexture* target, Color color);
    /// Into the picture of the camera that is drawing: two points for each line.
    static void DrawLines(Material& material, int pass, const Matrix4& localToWorld,
                          std::span<const LinePoint> points);

    /// Shows the mesh in this frame's cameras that draw the layer. The block is copied.
    static void DrawMesh(Ref<Mesh> mesh, Vector3 position, Quaternion rotation, Ref<Material> material,
                         int layer = 0, const PropertyBlock* block = nullptr);
    static void DrawMesh(Ref<Mesh> mesh, const Matrix4& localToWorld, Ref<Material> material, int layer = 0,
                         const PropertyBlock* block = nullptr);

    /// Copies a part of the screen into the texture. At the frame's end that is the finished picture, interface
    /// included.
    static void ReadScreen(Texture& into, Rect from, int x = 0, int y = 0);
    /// The whole screen.
    static Ref<Texture> Capture();

    /// The null device unless the program has set another.
    static RenderDevice& device();
    static void SetDevice(std::unique_ptr<RenderDevice> device);
    /// What cameras without a target draw into; it has the size of `Screen`.
    static RenderTexture& screen();

private:
    friend class FrameRenderer;

    /// Meshes drawn for this frame only. The entries are used again in the next one.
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
    /// What the camera drew whose effects run now.
    static const SceneTexture* s_scene;
};

/*
 * Passes drawing requests to the render device and settles which target they go to. Blit, Clear
 * and DrawLines act at once on the target that TargetOf finds and raise its count of writes.
 * DrawMesh only stores its request in s_meshes. ReadScreen and Capture copy pixels back from the
 * screen's texture. The device and that texture are made when first asked for.
 */
#include "engine/rendering/device/Graphics.h"

#include "engine/assets/AssetPreparation.h"
#include "engine/device/Screen.h"
#include "engine/objects/AtStart.h"
#include "engine/objects/Register.h"
#include "engine/rendering/camera/Camera.h"
#include "engine/rendering/device/NullDevice.h"
#include "engine/rendering/materials/ShaderTable.h"
#include "engine/rendering/textures/Sprite.h"

#include <glm/gtc/matrix_transform.hpp>

REGISTER(Graphics)
{
    c.Operation<&Graphics::Blit>("Blit", {nullptr, std::int64_t(-1)});
    c.Operation<&Graphics::Clear>("Clear");
    c.Operation<Overload<Ref<Mesh>, Vector3, Quaternion, Ref<Material>, int, const PropertyBlock*>(
        &Graphics::DrawMesh)>("DrawMesh", {std::int64_t(0), nullptr});
    c.Operation<&Graphics::ReadScreen>("ReadScreen", {std::int64_t(0), std::int64_t(0)});
    c.Operation<&Graphics::Capture>("Capture");
}

// The first s_meshCount entries are in use; the others are kept to be filled again.
std::vector<Graphics::OneFrameMesh> Graphics::s_meshes;
std::size_t Graphics::s_meshCount = 0;
const SceneTexture* Graphics::s_scene = nullptr;

namespace
{
std::unique_ptr<RenderDevice> s_device;
Ref<RenderTexture> s_screen;

void Prepare(Object& asset)
{
    // A sprite is prepared through its texture. A sprite without one, or an asset of another kind,
    // is passed over.
    auto* sprite = dynamic_cast<Sprite*>(&asset);
    if (auto* material = dynamic_cast<Material*>(&asset))
        Graphics::device().Prepare(*material);
    else if (auto* texture = sprite ? sprite->texture() : dynamic_cast<Texture*>(&asset))
        Graphics::device().Prepare(*texture);
}
const AtStart s_prepares = [] { AssetPreparation::Add(&Prepare); };

RenderTexture& TargetOf(RenderTexture* wanted)
{
    // A null target means that of the current camera, or else the screen.
    if (wanted)
        return *wanted;
    Camera* camera = Camera::current();
    return camera && camera->target() ? *camera->target() : Graphics::screen();
}
} // namespace

RenderDevice& Graphics::device()
{
    // Lets callers draw before SetDevice, or without it.
    if (!s_device)
        s_device = std::make_unique<NullDevice>();
    return *s_device;
}

void Graphics::SetDevice(std::unique_ptr<RenderDevice> device)
{
    // Destroys the old device, so a reference from device() must not be kept across this call.
    // After a null device, device() makes a NullDevice.
    s_device = std::move(device);
}

RenderTexture& Graphics::screen()
{
    // A change of the screen's size replaces the texture, so callers should ask again instead of
    // keeping the reference.
    if (!s_screen || s_screen->width() != Screen::width() || s_screen->height() != Screen::height())
    {
        s_screen = New<RenderTexture>(Screen::width(), Screen::height(), 24);
        s_screen->setName("Screen");
    }
    return *s_screen;
}

void Graphics::Blit(Texture* source, RenderTexture* destination, Material* material, int pass)
{
    RenderTexture& target = TargetOf(destination);
    if (source == &target)
    {
        // No device can read what it is drawing to.
        Ref<RenderTexture> copy = RenderTexture::GetTemporary(target.description());
        // The copy is another texture than either end, so the two inner calls do not come back
        // into this branch.
        Blit(source, copy);
        Blit(copy, &target, material, pass);
        RenderTexture::ReleaseTemporary(copy);
        return;
    }
    if (material && !material->shader())
        return;
    // Counts once, however many passes follow.
    ++target.writes;
    // A negative pass means all passes of the material; without a material it becomes 0.
    if (!material || pass >= 0)
        return device().DrawFullScreen({source, target, material, std::max(pass, 0), s_scene});
    // Each pass gets the same source, not the result of the pass before.
    for (int i = 0; i < PassesOf(*material->shader()); ++i)
        device().DrawFullScreen({source, target, material, i, s_scene});
}

void Graphics::Clear(RenderTexture* target, Color color)
{
    RenderTexture& cleared = TargetOf(target);
    ++cleared.writes;
    device().Clear(cleared, color, true);
}

void Graphics::DrawLines(Material& material, int pass, const Matrix4& localToWorld,
                         std::span<const LinePoint> points)
{
    Camera* camera = Camera::current();
    // A line takes two points, and without a current camera there is no view to draw with.
    if (!camera || points.size() < 2)
        return;
    RenderTexture& target = TargetOf(nullptr);
    ++target.writes;
    // DrawLines is given neither view nor target, so both must be handed over first.
    device().BeginDraws(View(*camera), target);
    device().DrawLines(material, pass, localToWorld, points);
}

void Graphics::DrawMesh(Ref<Mesh> mesh, Vector3 position, Quaternion rotation, Ref<Material> material,
                        int layer, const PropertyBlock* block)
{
    // The mesh turns about its own origin before it is moved.
    DrawMesh(std::move(mesh), glm::translate(Matrix4(1), position) * glm::mat4_cast(rotation),
             std::move(material), layer, block);
}

void Graphics::DrawMesh(Ref<Mesh> mesh, const Matrix4& localToWorld, Ref<Material> material, int layer,
                        const PropertyBlock* block)
{
    if (s_meshCount == s_meshes.size())
        s_meshes.emplace_back();
    // The entry may still hold an older request, so each field is set anew, and the block is
    // cleared when none is given.
    OneFrameMesh& shown = s_meshes[s_meshCount++];
    shown.mesh = std::move(mesh);
    shown.material = std::move(material);
    shown.localToWorld = localToWorld;
    shown.layer = layer;
    if (block)
        shown.block = *block;
    else
        shown.block.Clear();
}

void Graphics::ReadScreen(Texture& into, Rect from, int x, int y)
{
    RenderTexture& picture = screen();
    if (x < 0 || y < 0)
        return;
    int left = std::clamp(int(from.x), 0, picture.width());
    int low = std::clamp(int(from.y), 0, picture.height());
    // Cuts the width to what both sides have. On a screen 800 wide, 200 pixels from x = 700 into a
    // texture 256 wide at x = 0 become min(200, 100, 256) = 100.
    int width = std::min({int(from.width), picture.width() - left, into.width() - x});
    int height = std::min({int(from.height), picture.height() - low, into.height() - y});
    if (width <= 0 || height <= 0)
        return;
    std::vector<Color32> pixels(std::size_t(width) * height);
    device().ReadPixels(picture, left, low, width, height, pixels);
    std::span<Color32> all = into.writablePixels();
    // Rows lie `width` apart in `pixels` but into.width() apart in the texture, so they are copied
    // one by one.
    for (int row = 0; row < height; ++row)
        std::copy_n(&pixels[std::size_t(row) * width], width, &all[std::size_t(y + row) * into.width() + x]);
}

Ref<Texture> Graphics::Capture()
{
    Ref<Texture> texture = New<Texture>(Screen::width(), Screen::height(), TextureFormat::Rgb24);
    // The texture is as large as the screen, so nothing is cut off. ReadScreen leaves Apply to its
    // caller.
    ReadScreen(*texture, {0, 0, float(texture->width()), float(texture->height())});
    texture->Apply();
    return texture;
}

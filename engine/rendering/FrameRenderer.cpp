/*
 * Draws a frame: the cameras by depth, then the overlay of the draw sources, then the Gui.
 * DrawCamera runs the hooks around DrawPicture, which chooses the texture to draw into and leads
 * the picture through effects and image hooks. DrawScene fills that texture, with the mirrors'
 * pictures made first. Every view is gathered into the one s_list and handed to the device by
 * Submit before the next is gathered. Hooks may render further cameras or end the current one, so
 * state is put back on the way out and references are tested again after each call.
 */
#include "engine/rendering/FrameRenderer.h"

#include "engine/device/Screen.h"
#include "engine/device/Window.h"
#include "engine/objects/AtStart.h"
#include "engine/objects/Frame.h"
#include "engine/objects/Log.h"
#include "engine/rendering/camera/CameraHooks.h"
#include "engine/rendering/camera/HookList.h"
#include "engine/rendering/camera/RefractionView.h"
#include "engine/rendering/camera/ViewHistory.h"
#include "engine/rendering/device/DebugDraw.h"
#include "engine/rendering/device/Graphics.h"
#include "engine/rendering/effects/PostProcessLayer.h"
#include "engine/rendering/gui/Gui.h"
#include "engine/rendering/light/Environment.h"
#include "engine/rendering/light/RenderQuality.h"
#include "engine/rendering/materials/ShaderGlobals.h"
#include "engine/rendering/materials/ShaderTable.h"
#include "engine/rendering/renderers/DetailGroup.h"
#include "engine/rendering/renderers/Mirror.h"
#include "engine/rendering/renderers/Projector.h"
#include "engine/rendering/renderers/Renderer.h"

#include <unordered_set>

namespace
{
// What is drawn before the cameras' turn belongs to the frame too.
const AtStart s_joined = []
{
    Frame::Add(Phase::Drawing, [] { Graphics::device().BeginFrame(); });
    Frame::Add(Phase::Render, &FrameRenderer::DrawFrame);
    Frame::Add(Phase::Reset, &FrameRenderer::Reset);
};

int s_nested = 0; ///< cameras that are being drawn, one inside a hook of the other
// Shared by all views, so a view must be submitted before another one is collected.
DrawList s_list;

const PropertyId c_writesDepth("_ZWrite");

/// Renderers as they are while one camera's scene is drawn, with its reflections.
struct Seen
{
    Renderer* renderer;
    int layer;
    std::optional<Bounds> bounds = {}; ///< calculated for the first view that shows the layer
};
// Filled for a camera's own view and used again by its mirrored ones, so bounds are calculated at
// most once for all of them.
std::vector<Seen> s_scene;

/// Mirrors that show pictures now, for the camera that is being drawn.
struct Mirrored
{
    Ref<Mirror> mirror;
    Ref<RenderTexture> above;
    Ref<RenderTexture> below;
};
std::vector<Mirrored> s_mirrored;

// Takes the pictures from the mirrors before they are released, since a later GetTemporary may
// hand them to someone else.
void ReturnMirrors()
{
    for (Mirrored& shown : s_mirrored)
    {
        if (shown.mirror)
            shown.mirror->Show(nullptr, nullptr);
        RenderTexture::ReleaseTemporary(std::move(shown.above));
        RenderTexture::ReleaseTemporary(std::move(shown.below));
    }
    s_mirrored.clear();
}

/// Whatever wears a material without a shader can't be seen, which its author should know.
void WarnOnce(const Material& material)
{
    static std::unordered_set<int> s_told;
    // insert tells whether the id is new, so a material that is drawn in every frame is reported
    // only the first time.
    if (s_told.insert(material.id()).second)
        Log::Warning("The material \"" + material.name() + "\" has no shader, so it shows nothing");
}

/// Leaves the colours and makes the whole picture opaque.
Material* OpaqueMaterial()
{
    static const Ref<Material> s_material = New<Material>(Shader::Find("Hidden/Opaque"));
    return s_material;
}

/// Hooks of the cameras that are being drawn, the innermost last. Kept here so that a frame allocates nothing.
std::vector<Ref<Component>> s_hooks;

/// The hooks of one kind on a camera's object, as they were when its turn came.
template <class Hook>
class HooksOf
{
public:
    // Takes a stretch at the end of s_hooks. It is remembered by index, not by pointer, because a
    // nested camera may make the vector grow and move.
    explicit HooksOf(const Camera& camera) : m_first(s_hooks.size())
    {
        for (Component* component : camera.sceneObject()->components())
            if (component->isActiveAndEnabled() && dynamic_cast<Hook*>(component))
                s_hooks.emplace_back(component);
        m_count = s_hooks.size() - m_first;
    }
    // Cuts off everything from its own start, so these objects must end in the reverse order of
    // their making, as local variables do.
    ~HooksOf() { s_hooks.resize(m_first); }
    HooksOf(const HooksOf&) = delete;

    std::size_t size() const { return m_count; }
    /// None once the component has ended, and beyond the last.
    Hook* operator[](std::size_t index) const
    {
        // The index counts from m_first. The test against m_count keeps it out of the stretch of
        // another kind or camera, and lets layers[0] be asked for when there are none.
        return index < m_count ? dynamic_cast<Hook*>(s_hooks[m_first + index].get()) : nullptr;
    }
    template <class Call>
    void Run(Call&& call) const
    {
        for (std::size_t i = 0; i < m_count; ++i)
            RunOne(i, call);
    }
    template <class Call>
    void RunBackwards(Call&& call) const
    {
        // Tests before it counts down, so the unsigned index never wraps inside the loop, even
        // with no hooks.
        for (std::size_t i = m_count; i-- > 0;)
            RunOne(i, call);
    }

private:
    template <class Call>
    void RunOne(std::size_t index, Call& call) const
    {
        // Looked up only when its turn comes, as an earlier hook may have ended this one.
        if (Hook* hook = (*this)[index])
            Log::Guard([&] { call(*hook); });
    }

    std::size_t m_first;
    std::size_t m_count;
};
} // namespace

void Camera::Render()
{
    // The old value comes back afterwards, since this may be called from a hook while another
    // camera is drawn.
    const bool outer = std::exchange(Graphics::device().drawsOnce, true);
    FrameRenderer::DrawCamera(*this);
    Graphics::device().drawsOnce = outer;
}

// A hidden window still calls EndFrame; otherwise the meshes meant for one frame would pile up
// until it is shown again.
void FrameRenderer::DrawFrame()
{
    // What was in view stays so until the player looks again.
    if (Window::isHidden())
        return EndFrame();
    // Chosen before the first one draws, since hooks may change the list.
    static std::vector<std::pair<float, Ref<Camera>>> s_cameras;
    s_cameras.clear();
    for (Camera* camera : Camera::all())
    {
        // upper_bound puts a camera behind those of equal depth, so they keep the order of
        // Camera::all(): depths 0, -1, 0 are drawn as second, first, third.
        auto after = std::upper_bound(s_cameras.begin(), s_cameras.end(), camera->depth,
                                      [](float depth, const auto& other) { return depth < other.first; });
        s_cameras.emplace(after, camera->depth, camera);
    }
    // Where nobody clears the screen, the last frame would shine through.
    auto first = std::find_if(s_cameras.begin(), s_cameras.end(),
                              [](const auto& entry) { return !entry.second->target(); });
    if (first == s_cameras.end() || !first->second->clearsColor())
        Graphics::Clear(&Graphics::screen(), c_black);
    // Tested again here, because the hooks of an earlier camera may have ended or disabled this
    // one.
    for (std::size_t i = 0; i < s_cameras.size(); ++i)
        if (Camera* camera = s_cameras[i].second; camera && camera->isActiveAndEnabled())
            DrawCamera(*camera);
    s_cameras.clear();

    DrawOverlay(
        [](const View& view, DrawList& list)
        {
            for (const DrawSource& source : DrawSources())
                Log::Guard([&] { source(view, list); });
        });
    // Comes after the sources' overlay has been submitted, so the Gui lies above it.
    Gui::RunHooks();
    DrawOverlay([](const View& view, DrawList& list) { Gui::AddDraws(view, list); });
    Graphics::device().EndFrame(Graphics::screen());
    ViewHistory::EndFrame();
    EndFrame();
}

void FrameRenderer::EndFrame()
{
    DebugDraw::EndFrame();
    // Only the count goes back; the entries stay, and Collect reads no further than the count. It
    // must wait until all cameras are drawn, as each of them shows these meshes.
    Graphics::s_meshCount = 0;
}

void FrameRenderer::Reset()
{
    ViewHistory::Clear();
    ShaderGlobals::Clear();
    RenderTexture::Reset();
    DebugDraw::Clear();
    Graphics::s_meshes.clear();
    Graphics::s_meshCount = 0;
    Camera::onPreRender.Clear();
    RenderQuality::settings = {};
}

// Takes a plain function pointer, so the callbacks can't capture anything.
void FrameRenderer::DrawOverlay(void (*add)(const View& view, DrawList& list))
{
    View view = View::Overlay();
    s_list.Clear();
    add(view, s_list);
    Submit(view, Graphics::screen(), nullptr);
}

void FrameRenderer::DrawCamera(Camera& camera)
{
    if (!camera.sceneObject())
        return;
    constexpr int c_maxNested = 8;
    // Leaves before any state is changed. A camera whose hook renders itself is drawn eight deep,
    // and the ninth is refused.
    if (s_nested == c_maxNested)
        return Log::Error("The camera \"" + camera.name() +
                          "\" is not drawn: hooks keep rendering each other");
    ++s_nested;
    RenderDevice& device = Graphics::device();
    // Tells after each round of hooks whether the camera still exists; `camera` must not be
    // touched once this is empty.
    Ref<Camera> guard(&camera);
    Camera* outer = std::exchange(Camera::s_current, &camera);
    device.BeginCamera(camera);
    Camera::onPreRender.Raise(&camera);
    if (guard)
    {
        // Each hook that came before also comes after, whatever happened to it in between. The last one comes first
        // then: two that change the same setting would else leave it changed.
        HooksOf<CameraHook> hooks(camera);
        hooks.Run([](CameraHook& hook) { hook.BeforeRender(); });
        // If BeforeRender ended the camera, only the picture is left out. AfterRender still runs,
        // as the hooks are held apart from the camera.
        if (guard)
            DrawPicture(camera);
        hooks.RunBackwards([](CameraHook& hook) { hook.AfterRender(); });
    }
    if (guard)
        DebugDraw::Draw();
    if (guard)
        HookList<CameraRenderedHook>::Run([&](CameraRenderedHook& hook)
                                          { guard ? hook.OnCameraRendered(*guard) : void(); });
    // Reached with or without the camera, so that every BeginCamera is matched; it gets null if
    // the camera has ended.
    device.EndCamera(guard);
    Camera::s_current = outer;
    --s_nested;
}

void FrameRenderer::DrawPicture(Camera& camera)
{
    View view(camera);
    RenderTexture* wanted = camera.target();
    // `wanted` stays null for the screen, and image hooks are given that null; `target` always
    // names the real texture.
    Ref<RenderTexture> target = wanted ? wanted : &Graphics::screen();
    if (wanted && !Graphics::device().IsReady(*wanted))
        return;
    HooksOf<ImageHook> hooks(camera);
    HooksOf<PostProcessLayer> layers(camera);
    Ref<PostProcessLayer> layer = layers[0];
    // Steps are numbered with the effects of the first layer before the image hooks: with 2
    // effects and 1 hook, step 2 is hooks[0].
    std::size_t effects = layer ? layer->Prepare() : 0, count = effects + hooks.size();
    const Vector2 scale = camera.allowDynamicResolution ? Screen::settings.bufferScale : Vector2(1);
    const bool isScaled = scale != Vector2(1);
    // Several samples a pixel can't go on from the single depth that is there, nor change their number of pixels.
    const int samples =
        camera.allowMsaa && camera.clearMode != CameraClear::Nothing && !isScaled
            ? Graphics::device().SamplesFor(std::clamp(RenderQuality::settings.antiAliasing, 1, 8))
            : 1;
    // Draws straight into the target if nothing needs the picture in between. A target with one
    // sample can't take this way when the camera wants four.
    if (count == 0 && samples <= target->samples() && !isScaled)
        return DrawScene(view, *target);

    RenderDescription description = target->description();
    // Never below one pixel nor above the full size: 1080 by 0.5 gives 540, by 0 gives 1 and by
    // 1.5 still 1080.
    const auto scaled = [](int size, float by)
    { return std::clamp(static_cast<int>(std::lround(static_cast<float>(size) * Clamp01(by))), 1, size); };
    description.width = scaled(description.width, scale.x);
    description.height = scaled(description.height, scale.y);
    description.depth = 24;
    description.samples = samples;
    description.mipmaps = false;
    Ref<RenderTexture> picture = RenderTexture::GetTemporary(description);
    if (samples > 1 && !Graphics::device().IsReady(*picture))
    {
        // It goes on in the next frame. Until then one sample a pixel does.
        RenderTexture::ReleaseTemporary(std::move(picture));
        // Several samples are used only without scaling, so the target has the right size to be
        // drawn into directly.
        if (count == 0)
            return DrawScene(view, *target);
        description.samples = 1;
        picture = RenderTexture::GetTemporary(description);
    }
    // Without clearing, the camera draws over what is there.
    if (!camera.clearsColor())
        Graphics::Blit(target, picture);
    if (camera.clearMode == CameraClear::Nothing && target->depth() > 0)
        Graphics::device().CopyDepth(*target, *picture);
    DrawScene(view, *picture);
    // What later cameras add to the target is hidden by this scene.
    if (target->depth() > 0)
        Graphics::device().CopyDepth(*picture, *target);
    if (count == 0)
    {
        Graphics::Blit(picture, target);
        return RenderTexture::ReleaseTemporary(std::move(picture));
    }

    // Effects can reach the scene's picture through this while they run. It is a local, so s_scene
    // must be put back before the function returns.
    const SceneTexture scene{picture, camera.projection()};
    const SceneTexture* outer = std::exchange(Graphics::s_scene, &scene);
    // The later pictures carry colour only; the depth stays with the scene's picture.
    description.depth = 0;
    description.samples = 1;
    // With three steps the way is scene, A, B, target. A is released after the second step and B
    // after the third, while the scene's picture is kept to the end because s_scene still refers
    // to it.
    for (std::size_t i = 0; i < count; ++i)
    {
        bool last = i + 1 == count;
        Ref<RenderTexture> next = last ? target : RenderTexture::GetTemporary(description);
        RenderTexture* destination = last ? wanted : next.get();
        std::uint32_t before = next->writes;
        Log::Guard(
            [&]
            {
                if (i >= effects)
                {
                    if (ImageHook* hook = hooks[i - effects])
                        hook->RenderImage(*picture, destination);
                }
                else if (layer)
                    layer->Render(i, camera, *picture, destination);
            });
        // A step that wrote nothing, because its hook has ended or failed early, passes the
        // picture on unchanged. Without the copy the next step would read whatever the texture
        // held before.
        if (next->writes == before)
            Graphics::Blit(picture, next);
        // Done after the layer's last effect only, so that image hooks behind it can still set the
        // alpha.
        if (i + 1 == effects && wanted && layer && !layer->keepsAlpha)
            Graphics::Blit(picture, next, OpaqueMaterial());
        if (i > 0)
            RenderTexture::ReleaseTemporary(std::move(picture));
        picture = last ? nullptr : next;
    }
    Graphics::s_scene = outer;
    RenderTexture::ReleaseTemporary(scene.picture);
}

void FrameRenderer::DrawReflections(const View& view)
{
    // Goes by index and asks for the size each time, as drawing a reflection may change the list.
    for (std::size_t i = 0; i < Mirror::active().size(); ++i)
    {
        Mirror& mirror = *Mirror::active()[i];
        const Mirror::Wanted wanted = mirror.wanted();
        const Bounds bounds = mirror.bounds();
        const Vector3 up = mirror.transform()->up();
        // The dot product is half the box's size along `up`: with `up` as (0, 1, 0) and extents of
        // (5, 1, 5) the point lies 1 above the center.
        const Vector3 middle =
            bounds.center + up * glm::dot(glm::abs(up), bounds.extents); // of its upper side
        if (!view.Shows(mirror.sceneObject()->layer()) || !Overlaps(view.frustum, bounds))
            continue;
        // The longer side gets the wanted size, at least 16 and never more than the view's own:
        // 480 for a view of 1920 x 1080 gives 480 x 270.
        const float scale =
            std::min(float(std::max(wanted.size, 16)) / std::max(view.width, view.height), 1.0f);
        // From below its surface, or for another camera than the wanted one, the mirror is shown
        // without pictures.
        const bool isSeen =
            (!wanted.camera || wanted.camera == view.camera) && glm::dot(view.eye - middle, up) > 0;
        const RenderDescription size{int(view.width * scale), int(view.height * scale), 24};
        Ref<RenderTexture> above, below;
        if (isSeen && wanted.layersAbove)
        {
            above = RenderTexture::GetTemporary(size);
            // A mirrored view makes no reflections of its own, so this goes only one level deep.
            DrawScene(view.Mirrored(middle, up, wanted.layersAbove), *above);
        }
        if (isSeen && wanted.layersBelow)
        {
            below = RenderTexture::GetTemporary(size);
            Graphics::Clear(below, {0, 0, 0, 0}); // clear where nothing lies
            const View bed = RefractionView(view, middle, up, wanted.layersBelow);
            // Doesn't go through DrawScene, which would clear to the camera's background colour;
            // here empty places must keep their zero alpha.
            Collect(bed);
            Submit(bed, *below, nullptr, true);
        }
        mirror.Show(above, below);
        s_mirrored.push_back({&mirror, std::move(above), std::move(below)});
    }
}

void FrameRenderer::DrawScene(const View& view, RenderTexture& target)
{
    RenderDevice& device = Graphics::device();
    Camera& camera = *view.camera;
    if (!view.isMirrored)
    {
        ViewHistory::Add(view);
        s_scene.clear();
        for (Renderer* renderer : Renderer::active())
            if (renderer)
                s_scene.push_back({renderer, renderer->sceneObject()->layer()});
        // Needs s_scene to be filled, and must come before this view's Collect, since the
        // reflections use s_list too.
        DrawReflections(view);
    }
    bool showsSky =
        camera.clearMode == CameraClear::Skybox && !camera.backdrop; // it would cover the backdrop
    Material* sky = showsSky ? Environment::current().skybox.get() : nullptr;
    // A mirrored view is cleared in any mode, as its temporary texture may hold an old picture.
    if (camera.clearMode != CameraClear::Nothing || view.isMirrored)
    {
        bool clears = camera.clearsColor() || view.isMirrored;
        device.Clear(target, clears ? std::optional(camera.backgroundColor) : std::nullopt, true);
        target.writes += clears;
    }
    if (camera.backdrop && !view.isMirrored)
        Graphics::Blit(camera.backdrop, &target);
    Collect(view);
    Submit(view, target, sky && sky->shader() ? sky : nullptr);
    // Only after Submit, which draws the mirrors with these pictures.
    if (!view.isMirrored)
        ReturnMirrors();
}

void FrameRenderer::Collect(const View& view)
{
    s_list.Clear();
    DetailGroup::Choose(view);
    for (Seen& one : s_scene)
    {
        if (!view.Shows(one.layer))
            continue;
        if (!one.bounds)
            one.bounds = one.renderer->bounds();
        if (Overlaps(view.frustum, *one.bounds) && !one.renderer->isTooSmall())
            one.renderer->AddDraws(view, s_list);
    }
    Projector::AddAll(view, s_list);
    for (std::size_t i = 0; i < Graphics::s_meshCount; ++i)
    {
        const Graphics::OneFrameMesh& shown = Graphics::s_meshes[i];
        if (!shown.mesh || !shown.material || !view.Shows(shown.layer) ||
            !Overlaps(view.frustum, Transformed(shown.mesh->bounds(), shown.localToWorld)))
            continue;
        Draw draw;
        draw.mesh = shown.mesh;
        draw.localToWorld = shown.localToWorld;
        draw.material = shown.material;
        // Points into s_meshes, so the entry must stay in place until Submit is done.
        draw.block = &shown.block;
        draw.layer = shown.layer;
        draw.source = shown.mesh;
        // The fourth column is the position of the mesh's origin, which counts for sorting even if
        // its middle lies elsewhere.
        draw.distance = view.DepthOf(Vector3(shown.localToWorld[3]));
        // Add stores a copy, so the same draw can be changed and added for each part of the mesh.
        for (draw.subMesh = 0; draw.subMesh < shown.mesh->subMeshCount(); ++draw.subMesh)
            s_list.Add(draw);
    }
    for (const DrawSource& source : DrawSources())
        Log::Guard([&] { source(view, s_list); });
}

void FrameRenderer::Submit(const View& view, RenderTexture& target, Material* sky, bool isOpaqueOnly)
{
    std::span<const Draw* const> draws = s_list.Sorted();
    // Leaves `writes` as it is, so the target doesn't count as changed.
    if (draws.empty() && !sky)
        return;
    RenderDevice& device = Graphics::device();
    device.BeginDraws(view, target);
    device.SetMasks(s_list.masks());
    ++target.writes;

    Shader* replacement = view.camera ? view.camera->replacementShader() : nullptr;
    auto shaderOf = [&](const Draw& draw) -> Shader*
    {
        Shader* shader = draw.material->shader();
        if (!shader)
            WarnOnce(*draw.material);
        // A replacement without a tag takes every draw, even one whose material has no shader.
        // With a tag, draws whose material lacks it are left out.
        if (replacement)
        {
            const std::string& tag = view.camera->replacementTag();
            shader = tag.empty() || !draw.material->GetTag(tag).empty() ? replacement : nullptr;
        }
        return shader && shader->isSupported ? shader : nullptr;
    };
    auto drawAll = [&](std::span<const Draw* const> some)
    {
        for (const Draw* draw : some)
        {
            Shader* shader = shaderOf(*draw);
            // Without depth in the target the sky comes before the first draw, as it would cover
            // everything later. The exchange empties `sky`, so it is drawn once.
            if (!shader)
                continue;
            // The sky fills what solid things leave free, so it waits for as long as they write their depth.
            if (sky && !(target.depth() > 0 && draw->mesh && draw->material->GetFloat(c_writesDepth) > 0))
                device.DrawSkybox(*std::exchange(sky, nullptr));
            // A shader that glows behind walls has its last pass held back: of three passes, 0 and
            // 1 are drawn here and 2 in the loop further down.
            for (int pass = 0; pass < PassesOf(*shader) - shader->glowsBehindWalls; ++pass)
                device.Draw(*draw, *shader, pass);
        }
    };
    // The range is the highest part of the sorting key, so one cut separates the two.
    auto clear = std::ranges::find_if(draws, [](const Draw* draw)
                                      { return draw->queueInForce() > DrawList::c_lastOfFirstRange; });
    drawAll({draws.begin(), clear});
    // Still set if every draw so far wrote its depth, or if there was none.
    if (sky)
        device.DrawSkybox(*std::exchange(sky, nullptr));
    // Waits until all of the first range is drawn, so that the depth of the walls is complete.
    // Draws of the second range get this pass before their others.
    for (const Draw* draw : isOpaqueOnly ? std::span<const Draw* const>() : draws)
        if (Shader* shader = shaderOf(*draw); shader && shader->glowsBehindWalls)
            device.Draw(*draw, *shader, PassesOf(*shader) - 1);
    if (!isOpaqueOnly)
        drawAll({clear, draws.end()});
    device.EndDraws();
}

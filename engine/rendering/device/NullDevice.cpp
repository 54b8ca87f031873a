/*
 * Turns the calls of a frame into a list of steps, kept in one of two frame buffers that take
 * turns. `BeginFrame` picks the buffer and decides whether this frame is recorded. After that,
 * each recorded call takes a step from `Add`, which fills in what all kinds share, and steps with
 * a material go on to `NoteMaterial`, which keeps the property values of that moment. The current
 * target and the stack of cameras are shared by these calls, so `BeginCamera` and `EndCamera` must
 * come in pairs.
 */
#include "engine/rendering/device/NullDevice.h"

#include "engine/device/Drawing.h"
#include "engine/rendering/camera/Camera.h"
#include "engine/rendering/device/Graphics.h"
#include "engine/rendering/materials/ShaderGlobals.h"

namespace
{
const PropertyId c_mainTexture("_MainTex");

/// Most steps have what they had two frames ago.
void Note(PropertyValues& into, const PropertyValues* values)
{
    // Null has to empty the slot, as a reused step may still hold the values of an older draw.
    // Equal stamps count as equal values and save the copy.
    if (!values)
        into.Clear();
    else if (into.stamp() != values->stamp())
        into = *values;
}
} // namespace

NullDevice& NullDevice::Current()
{
    if (auto* device = dynamic_cast<NullDevice*>(&Graphics::device()))
        return *device;
    throw std::logic_error("There is no record while the program draws for real");
}

// Hands out the next slot of the current frame and grows the vector only when all slots are in
// use. Growing may move the steps, so the reference is good only until the next `Add`.
RecordedStep& NullDevice::Add(RecordedStep::Kind kind)
{
    Frame& frame = m_frames[m_now];
    if (frame.count == frame.steps.size())
        frame.steps.emplace_back();
    RecordedStep& step = frame.steps[frame.count++];
    step.kind = kind;
    step.camera = m_cameras.empty() ? nullptr : m_cameras.back().get();
    // No target and the screen itself are both recorded as null, but the size is still that of the
    // real screen.
    bool toScreen = !m_target || m_target.get() == &Graphics::screen();
    step.target = toScreen ? nullptr : m_target.get();
    const RenderTexture& target = toScreen ? Graphics::screen() : *m_target;
    step.targetSize = {target.width(), target.height()};
    step.text.clear();
    step.points.clear();
    step.source = nullptr;
    step.sourceSize = Vector2(0);
    step.element = {};
    step.queue = step.sortingOrder = 0;
    // For these kinds the caller must call `NoteMaterial` itself. The others do it here with
    // nulls, which drops the material of the slot's earlier use and still gives the step its
    // globals.
    const bool hasMaterial = kind == RecordedStep::Draw || kind == RecordedStep::Skybox ||
                             kind == RecordedStep::Lines || kind == RecordedStep::FullScreen;
    if (!hasMaterial)
        NoteMaterial(step, nullptr, nullptr, 0, nullptr);
    return step;
}

void NullDevice::NoteMaterial(RecordedStep& step, Material* material, Shader* shader, int pass,
                              const PropertyValues* block)
{
    step.material = material;
    step.shader = shader;
    step.pass = pass;
    Note(step.m_block, block);
    // The values are copied because a material may change between two draws, as in the blur rounds
    // of `DrawBloom`.
    Note(step.m_material, material);

    // One copy serves all steps until a global changes.
    Frame& frame = m_frames[m_now];
    // Three steps that find globals with the stamps 7, 7 and 8 make two snapshots, and the first
    // two steps share one.
    if (frame.globalsCount == 0 ||
        frame.globals[frame.globalsCount - 1].stamp() != ShaderGlobals::values().stamp())
    {
        if (frame.globalsCount == frame.globals.size())
            frame.globals.emplace_back();
        frame.globals[frame.globalsCount++] = ShaderGlobals::values();
    }
    // The pointer stays good while more snapshots are added, because a deque does not move its
    // elements when it grows at the end. A vector would.
    step.m_globals = &frame.globals[frame.globalsCount - 1];
}

void NullDevice::BeginFrame()
{
    m_isRecording = Drawing::layer.isSeen;
    // Switches between 0 and 1, so the steps of the frame before stay intact in the other buffer.
    // Only the counts return to zero; the elements keep their memory.
    m_now = 1 - m_now;
    m_frames[m_now].count = m_frames[m_now].globalsCount = 0;
    m_target = nullptr;
}

void NullDevice::EndFrame(RenderTexture&)
{
    m_target = nullptr;
}

void NullDevice::BeginCamera(Camera& camera)
{
    // Also done when nothing is recorded, because `EndCamera` pops in either case. It comes before
    // `Add`, so that the step already belongs to this camera.
    m_cameras.emplace_back(&camera);
    if (m_isRecording)
        Add(RecordedStep::CameraBegin).text = camera.name();
}

void NullDevice::EndCamera(Camera* camera)
{
    if (m_isRecording)
    {
        RecordedStep& step = Add(RecordedStep::CameraEnd);
        if (camera)
            step.text = camera->name();
    }
    // Popped last, so that the end step still belongs to the camera that ends.
    m_cameras.pop_back();
}

void NullDevice::SetTarget(RenderTexture& target)
{
    // Repeating the current target adds no step. `BeginFrame` resets it to null, so the first
    // target of a frame is recorded even if it is the screen.
    if (!m_isRecording || m_target.get() == &target)
        return;
    m_target = &target;
    Add(RecordedStep::Target).text = target.name();
}

void NullDevice::Clear(RenderTexture& target, std::optional<Color> color, bool depth)
{
    // Comes before the check for recording, so that `ReadPixels` gives the new colour in an unseen
    // frame too. A single pixel stands for the whole screen.
    if (color && &target == &Graphics::screen())
        m_screenPixels.assign(1, ToColor32(*color));
    if (!m_isRecording)
        return;
    SetTarget(target);
    RecordedStep& step = Add(RecordedStep::Clear);
    step.clearsColor = color.has_value();
    step.clearsDepth = depth;
    step.color = color.value_or(c_clear);
}

void NullDevice::BeginDraws(const View&, RenderTexture& target)
{
    SetTarget(target);
}

void NullDevice::DrawSkybox(Material& material)
{
    if (m_isRecording)
        NoteMaterial(Add(RecordedStep::Skybox), &material, material.shader(), 0, nullptr);
}

void NullDevice::Draw(const ::Draw& draw, Shader& shader, int pass)
{
    if (!m_isRecording)
        return;
    RecordedStep& step = Add(RecordedStep::Draw);
    NoteMaterial(step, draw.material, &shader, pass, draw.block);
    // Must follow `NoteMaterial`, which replaces the block. As lookups begin with the block, this
    // texture wins over a "_MainTex" of the material.
    if (draw.texture)
        step.m_block.SetTexture(c_mainTexture, draw.texture);
    step.source = draw.source;
    if (draw.source)
        step.text = draw.source->name();
    step.queue = draw.queueInForce();
    step.sortingOrder = draw.sortingOrder;
    step.localToWorld = draw.localToWorld;
    step.staticBatch = draw.staticBatch;
}

void NullDevice::DrawLines(Material& material, int pass, const Matrix4& localToWorld,
                           std::span<const LinePoint> points)
{
    if (!m_isRecording)
        return;
    RecordedStep& step = Add(RecordedStep::Lines);
    NoteMaterial(step, &material, material.shader(), pass, nullptr);
    step.localToWorld = localToWorld;
    step.points.assign(points.begin(), points.end());
}

void NullDevice::DrawFullScreen(const FullScreenDraw& draw)
{
    if (!m_isRecording)
        return;
    SetTarget(draw.destination);
    RecordedStep& step = Add(RecordedStep::FullScreen);
    NoteMaterial(step, draw.material, draw.material ? draw.material->shader() : nullptr, draw.pass, nullptr);
    step.source = draw.source;
    if (!draw.source)
        return;
    step.m_block.SetTexture(c_mainTexture, draw.source);
    step.text = draw.source->name();
    step.sourceSize = {draw.source->width(), draw.source->height()};
}

void NullDevice::NoteGui(const GuiElement& element)
{
    if (!m_isRecording)
        return;
    RecordedStep& step = Add(RecordedStep::Gui);
    // This is a view, not a copy, so the characters must outlive the step, as those of a string
    // literal do. The text below is copied.
    step.element = element.kind;
    step.text = element.text;
    step.rect = element.rect;
    step.source = element.image;
    step.color = element.color;
}

void NullDevice::ReadPixels(RenderTexture& from, int x, int y, int width, int height, std::span<Color32> into)
{
    bool known = &from == &Graphics::screen() && !m_screenPixels.empty();
    for (int row = 0; row < height; ++row)
        for (int column = 0; column < width; ++column)
        {
            // For a screen 4 wide, the pixel at x = 1, y = 2 has the index 2 * 4 + 1 = 9. Past the
            // end the last pixel is used, which is how the single one from `Clear` fills the whole
            // rectangle.
            std::size_t at = std::size_t(y + row) * from.width() + x + column;
            into[std::size_t(row) * width + column] =
                known ? m_screenPixels[std::min(at, m_screenPixels.size() - 1)] : Color32{0, 0, 0, 0};
        }
}

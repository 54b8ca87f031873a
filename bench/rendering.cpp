// uses engine/rendering
// Drawing against the bare calls of OpenGL's and of the picture libraries that it needs.

#include "bench/Measure.h"
#include "engine/device/Drawing.h"
#include "engine/objects/Frame.h"
#include "engine/rendering/camera/Camera.h"
#include "engine/rendering/light/Environment.h"
#include "engine/rendering/materials/ShaderGlobals.h"
#include "engine/rendering/pictures/Picture.h"
#include "engine/rendering/renderers/MeshRenderer.h"

#include <EGL/egl.h>
#include <GLES3/gl3.h>
#include <png.h>
#include <turbojpeg.h>

namespace
{
/// What the frame told OpenGL, to be told again without the frame.
std::vector<std::function<void()>> s_calls;
bool s_writesDown = false;

template <class F>
void Call(F call)
{
    if (s_writesDown)
        s_calls.emplace_back(call);
    call();
}
} // namespace

// The program's own functions go before those of the library. They keep a copy of what they are pointed to.
#define WRITTEN_DOWN(name, parameters, arguments)                                                            \
    extern "C" void name parameters                                                                          \
    {                                                                                                        \
        static auto real = reinterpret_cast<decltype(&name)>(eglGetProcAddress(#name));                      \
        Call([=] { real arguments; });                                                                       \
    }
#define WRITTEN_DOWN_WITH_DATA(name, parameters, size, arguments)                                            \
    extern "C" void name parameters                                                                          \
    {                                                                                                        \
        static auto real = reinterpret_cast<decltype(&name)>(eglGetProcAddress(#name));                      \
        std::array<float, 64> copy;                                                                          \
        std::memcpy(copy.data(), data, size);                                                                \
        Call([=] { real arguments; });                                                                       \
    }

WRITTEN_DOWN(glUseProgram, (GLuint program), (program))
WRITTEN_DOWN(glUniform1f, (GLint place, GLfloat value), (place, value))
WRITTEN_DOWN(glUniform1i, (GLint place, GLint value), (place, value))
WRITTEN_DOWN_WITH_DATA(glUniform2fv, (GLint place, GLsizei count, const GLfloat* data), 8,
                       (place, count, copy.data()))
WRITTEN_DOWN_WITH_DATA(glUniform4fv, (GLint place, GLsizei count, const GLfloat* data), 16,
                       (place, count, copy.data()))
WRITTEN_DOWN_WITH_DATA(glUniformMatrix4fv,
                       (GLint place, GLsizei count, GLboolean turned, const GLfloat* data), 64,
                       (place, count, turned, copy.data()))
WRITTEN_DOWN_WITH_DATA(glBufferSubData, (GLenum kind, GLintptr offset, GLsizeiptr size, const void* data),
                       size, (kind, offset, size, copy.data()))
WRITTEN_DOWN(glBindBuffer, (GLenum kind, GLuint buffer), (kind, buffer))
WRITTEN_DOWN(glBindVertexArray, (GLuint array), (array))
WRITTEN_DOWN(glBindFramebuffer, (GLenum kind, GLuint target), (kind, target))
WRITTEN_DOWN(glActiveTexture, (GLenum unit), (unit))
WRITTEN_DOWN(glBindTexture, (GLenum kind, GLuint texture), (kind, texture))
WRITTEN_DOWN(glEnable, (GLenum what), (what))
WRITTEN_DOWN(glDisable, (GLenum what), (what))
WRITTEN_DOWN(glDepthMask, (GLboolean writes), (writes))
WRITTEN_DOWN(glDepthFunc, (GLenum test), (test))
WRITTEN_DOWN(glFrontFace, (GLenum way), (way))
WRITTEN_DOWN(glCullFace, (GLenum side), (side))
WRITTEN_DOWN(glClear, (GLbitfield what), (what))
WRITTEN_DOWN(glClearColor, (GLfloat r, GLfloat g, GLfloat b, GLfloat a), (r, g, b, a))
WRITTEN_DOWN(glDrawElements, (GLenum kind, GLsizei count, GLenum type, const void* first),
             (kind, count, type, first))

namespace
{
constexpr int c_meshes = 2000, c_materials = 20;

Ref<Mesh> Cube()
{
    Ref<Mesh> mesh = New<Mesh>();
    std::vector<Vector3> corners;
    for (int i = 0; i < 8; ++i)
        corners.emplace_back((i & 1) - 0.5f, (i >> 1 & 1) - 0.5f, (i >> 2) - 0.5f);
    mesh->setVertices(corners);
    mesh->setTriangles({0, 2, 3, 0, 3, 1, 4, 5, 7, 4, 7, 6, 0, 4, 6, 0, 6, 2,
                        1, 3, 7, 1, 7, 5, 2, 6, 7, 2, 7, 3, 0, 1, 5, 0, 5, 4});
    mesh->RecalculateNormals();
    return mesh;
}

void MakeScene()
{
    auto* camera = SceneObject::Make("camera")->AddComponent<Camera>();
    camera->clearMode = CameraClear::Color;
    auto* sun = SceneObject::Make("sun")->AddComponent<Light>();
    sun->type = LightType::Directional;
    Ref<Mesh> mesh = Cube();
    std::vector<Ref<Material>> materials;
    for (int i = 0; i < c_materials; ++i)
    {
        materials.push_back(New<Material>(Shader::Find("Hidden/Lit")));
        materials.back()->setColor({i / float(c_materials), 0.5f, 0.5f, 1});
    }
    for (int i = 0; i < c_meshes; ++i)
    {
        SceneObject* object = SceneObject::Make();
        object->transform()->setPosition({i % 50 - 25, i / 50 - 20, 60 + i * 7 % 13});
        object->AddComponent<MeshFilter>()->setSharedMesh(mesh);
        object->AddComponent<MeshRenderer>()->setSharedMaterial(materials[i % c_materials]);
    }
}

void Frames()
{
    MakeScene();
    auto frame = []
    {
        ShaderGlobals::SetVector("_XTime", Vector4(static_cast<float>(Clock::frameCount())));
        Frame::Run(0.01);
    };
    for (int i = 0; i < 4; ++i)
        frame();
    ReportAllocations("a frame of 2,000 meshes on the null device", AllocationsOf(frame));
    std::printf("  it takes %.2f ms\n", SecondsFor(frame) * 1000);

    if (Result<void> opened = Drawing::layer.open(nullptr); !opened)
        throw std::runtime_error(opened.error());
    glEnable(GL_RASTERIZER_DISCARD);
    auto drawn = [&]
    {
        frame();
        glFinish();
    };
    drawn();
    s_writesDown = true;
    drawn();
    s_writesDown = false;
    std::printf("  it makes %zu calls\n", s_calls.size());
    auto bare = []
    {
        for (const auto& call : s_calls)
            call();
        glFinish();
    };
    Report("a frame of 2,000 meshes in 20 materials against its bare calls", Ratio(drawn, bare), 2);
    Frame::Reset();
    Drawing::layer.close();
}

/// A photo-like picture: soft shapes with some noise.
std::vector<Color32> Photo(int width, int height)
{
    std::vector<Color32> pixels;
    std::uint32_t chance = 1;
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x)
        {
            chance = chance * 1664525 + 1013904223;
            auto part = [&](float period) {
                return std::uint8_t(120 + 100 * std::sin(x / period) * std::cos(y / period) + (chance >> 28));
            };
            pixels.push_back({part(70), part(110), part(40), 255});
        }
    return pixels;
}

void DecodePictures()
{
    constexpr int c_width = 1280, c_height = 720;
    std::vector<Color32> photo = Photo(c_width, c_height);
    std::string png = Pictures::EncodePng(c_width, c_height, photo);
    std::string jpg = Pictures::EncodeJpg(c_width, c_height, photo);
    auto decode = [](const std::string& file)
    {
        if (!Pictures::Decode(file))
            std::abort();
    };
    auto plainPng = [&]
    {
        png_image image{};
        image.version = PNG_IMAGE_VERSION;
        png_image_begin_read_from_memory(&image, png.data(), png.size());
        image.format = PNG_FORMAT_RGBA;
        std::vector<std::uint8_t> pixels(PNG_IMAGE_SIZE(image));
        png_image_finish_read(&image, nullptr, pixels.data(), 0, nullptr);
    };
    auto plainJpg = [&]
    {
        tjhandle handle = tjInitDecompress();
        int width, height, sampling, space;
        auto* data = reinterpret_cast<const unsigned char*>(jpg.data());
        tjDecompressHeader3(handle, data, jpg.size(), &width, &height, &sampling, &space);
        std::vector<std::uint8_t> pixels(std::size_t(width) * height * 4);
        tjDecompress2(handle, data, jpg.size(), pixels.data(), width, 0, height, TJPF_RGBA, 0);
        tjDestroy(handle);
    };
    Report("decoding a PNG against the library's call", Ratio([&] { decode(png); }, plainPng), 1.1);
    Report("decoding a JPG against the library's call", Ratio([&] { decode(jpg); }, plainJpg), 1.1);
}
} // namespace

int main()
{
    Frames();
    DecodePictures();
    return Verdict();
}

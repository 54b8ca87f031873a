// uses engine/rendering
// Drawing against the fewest calls of OpenGL's that show the same, and pictures against their libraries' calls.

#include "bench/Measure.h"
#include "engine/device/Drawing.h"
#include "engine/objects/Frame.h"
#include "engine/rendering/camera/Camera.h"
#include "engine/rendering/light/Environment.h"
#include "engine/rendering/materials/ShaderGlobals.h"
#include "engine/rendering/renderers/MeshRenderer.h"
#include "engine/rendering/textures/Picture.h"

#include <GLES3/gl3.h>
#include <glm/gtc/matrix_transform.hpp>
#include <png.h>
#include <turbojpeg.h>

namespace
{
// Measures the engine's drawing and its picture decoding against direct library calls that reach
// the same result. Frames builds one scene of cubes, counts allocations before the drawing layer
// is opened, then opens it and times engine frames against BareCubes, which takes shape, places
// and camera from the same sources. That order matters: BareCubes compiles and uploads in its
// constructor and needs the opened layer, and its Draw reads the camera that MakeScene added.
// DecodePictures encodes one generated photo as PNG and JPG and decodes each by both ways.
constexpr int c_meshes = 2000, c_materials = 20;

Ref<Mesh> Cube()
{
    Ref<Mesh> mesh = New<Mesh>();
    std::vector<Vector3> corners;
    // The bits of i pick the corner: bit 0 is x, bit 1 is y, bit 2 is z. Corner 5 is (0.5, -0.5,
    // 0.5).
    for (int i = 0; i < 8; ++i)
        corners.emplace_back((i & 1) - 0.5f, (i >> 1 & 1) - 0.5f, (i >> 2) - 0.5f);
    mesh->setVertices(corners);
    mesh->setTriangles({0, 2, 3, 0, 3, 1, 4, 5, 7, 4, 7, 6, 0, 4, 6, 0, 6, 2,
                        1, 3, 7, 1, 7, 5, 2, 6, 7, 2, 7, 3, 0, 1, 5, 0, 5, 4});
    // Has to follow the corners and triangles it is computed from. BareCubes uploads these normals
    // as well, one for each of the eight shared corners.
    mesh->RecalculateNormals();
    return mesh;
}

// A grid of 50 columns and 40 rows, with depths from 60 to 72. Cube 123 lands at (-2, -18, 63):
// column 23, row 2, and 861 % 13 = 3.
Vector3 PlaceOf(int cube)
{
    return {cube % 50 - 25, cube / 50 - 20, 60 + cube * 7 % 13};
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
        object->transform()->setPosition(PlaceOf(i));
        object->AddComponent<MeshFilter>()->setSharedMesh(mesh);
        // Deals the materials out in turn, so neighbours in creation order differ and each
        // material ends up on 100 cubes. BareCubes has to deal them in the same way to show the
        // same picture.
        object->AddComponent<MeshRenderer>()->setSharedMaterial(materials[i % c_materials]);
    }
}

/// The same cubes as a program draws them that shows nothing else: everything lies ready, sorted by colour, and a
/// cube takes two calls.
class BareCubes
{
public:
    BareCubes()
    {
        m_program = glCreateProgram();
        for (auto [kind, source] : {std::pair(GL_VERTEX_SHADER, c_vertex), {GL_FRAGMENT_SHADER, c_fragment}})
        {
            GLuint shader = glCreateShader(kind);
            glShaderSource(shader, 1, &source, nullptr);
            glCompileShader(shader);
            glAttachShader(m_program, shader);
        }
        // Uniform locations can be asked for only once the program is linked.
        glLinkProgram(m_program);
        m_toWorld = glGetUniformLocation(m_program, "toWorld");
        m_toClip = glGetUniformLocation(m_program, "toClip");
        m_color = glGetUniformLocation(m_program, "color");

        Ref<Mesh> mesh = Cube();
        std::vector<std::uint16_t> triangles;
        // Sixteen bits are enough for eight corners, and Draw has to name the same type,
        // GL_UNSIGNED_SHORT.
        for (std::uint32_t corner : mesh->triangles())
            triangles.push_back(static_cast<std::uint16_t>(corner));
        GLuint buffers[3];
        glGenVertexArrays(1, &m_array);
        glBindVertexArray(m_array);
        glGenBuffers(3, buffers);
        // Place 0 is the position and place 1 the normal, as the layout numbers in the vertex
        // shader say.
        for (GLuint place : {0u, 1u})
        {
            const std::vector<Vector3>& list = place ? mesh->normals() : mesh->vertices();
            glBindBuffer(GL_ARRAY_BUFFER, buffers[place]);
            glBufferData(GL_ARRAY_BUFFER, list.size() * sizeof(Vector3), list.data(), GL_STATIC_DRAW);
            glEnableVertexAttribArray(place);
            glVertexAttribPointer(place, 3, GL_FLOAT, false, 0, nullptr);
        }
        // The vertex array records this binding, so it must still be bound here. That is why Draw
        // binds the array alone and no buffers.
        glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, buffers[2]);
        glBufferData(GL_ELEMENT_ARRAY_BUFFER, triangles.size() * 2, triangles.data(), GL_STATIC_DRAW);
        m_corners = static_cast<GLsizei>(triangles.size());

        // Sorts the cubes by material once, ahead of the timing: cube 45 goes to list 5, whose
        // colour is the one MakeScene gives material 5.
        for (int i = 0; i < c_meshes; ++i)
            m_places[i % c_materials].push_back(glm::translate(Matrix4(1), PlaceOf(i)));
    }

    void Draw() const
    {
        glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT);
        glUseProgram(m_program);
        glBindVertexArray(m_array);
        const Matrix4 toClip = Camera::all()[0]->projection() * Camera::all()[0]->worldToCamera();
        glUniformMatrix4fv(m_toClip, 1, false, &toClip[0][0]);
        for (int material = 0; material < c_materials; ++material)
        {
            glUniform4f(m_color, material / float(c_materials), 0.5f, 0.5f, 1);
            for (const Matrix4& place : m_places[material])
            {
                glUniformMatrix4fv(m_toWorld, 1, false, &place[0][0]);
                glDrawElements(GL_TRIANGLES, m_corners, GL_UNSIGNED_SHORT, nullptr);
            }
        }
        // Waits until the commands are done, as the engine's side does after its frame, so both
        // timings cover the same span.
        glFinish();
    }

private:
    // The cubes are only shifted, never scaled or turned, so the upper 3x3 of toWorld serves for
    // the normals without an inverse.
    static constexpr const char* c_vertex = R"(#version 300 es
layout(location = 0) in vec3 place;
layout(location = 1) in vec3 normal;
uniform mat4 toWorld, toClip;
out vec3 vNormal;
void main()
{
    vNormal = mat3(toWorld) * normal;
    gl_Position = toClip * toWorld * vec4(place, 1.0);
})";
    static constexpr const char* c_fragment = R"(#version 300 es
precision highp float;
in vec3 vNormal;
uniform vec4 color;
out vec4 shown;
void main()
{
    shown = vec4(color.rgb * max(dot(normalize(vNormal), vec3(0.0, 0.0, -1.0)), 0.2), 1.0);
})";

    GLuint m_program = 0, m_array = 0;
    GLint m_toWorld = 0, m_toClip = 0, m_color = 0;
    GLsizei m_corners = 0;
    // The index is the material's number, from which Draw also computes the colour.
    std::vector<Matrix4> m_places[c_materials];
};

void Frames()
{
    MakeScene();
    auto frame = []
    {
        // A global value that changes with the frame count, so successive frames do not carry
        // identical shader input.
        ShaderGlobals::SetVector("_XTime", Vector4(static_cast<float>(Clock::frameCount())));
        Frame::Run(0.01);
    };
    // The first frames may fill lists and caches that later ones reuse; they run before
    // allocations are counted.
    for (int i = 0; i < 4; ++i)
        frame();
    ReportAllocations("a frame of 2,000 meshes on the null device", AllocationsOf(frame));
    std::printf("  it takes %.2f ms\n", SecondsFor(frame) * 1000);

    if (Result<void> opened = Drawing::layer.open(nullptr); !opened)
        throw std::runtime_error(opened.error());
    Drawing::layer.isSeen = false; // both run, but neither paints
    glEnable(GL_RASTERIZER_DISCARD);
    auto drawn = [&]
    {
        frame();
        glFinish();
    };
    // One frame ahead of the timing, so that work done only at the first drawing stays out of the
    // ratio.
    drawn();
    // Made after the layer is open, because the constructor calls OpenGL at once.
    const BareCubes cubes;
    Report("a frame of 2,000 meshes in 20 materials against a program for them alone",
           Ratio(drawn, [&] { cubes.Draw(); }), 3);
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
            // The shapes span 20 to 220 and the noise adds 0 to 15, so the sum stays at or below
            // 235 and fits a byte. The noise is drawn once for a pixel and shared by its three
            // channels.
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
        // A failed decode would return early and look fast, so it ends the program instead.
        if (!Pictures::Decode(file))
            std::abort();
    };
    auto plainPng = [&]
    {
        png_image image{};
        image.version = PNG_IMAGE_VERSION;
        png_image_begin_read_from_memory(&image, png.data(), png.size());
        // Set between the two reads: the header read fills in the format of the file, and both the
        // buffer size and the final read go by the one asked for here. With four bytes a pixel the
        // buffer takes 1280 * 720 * 4 = 3,686,400 bytes.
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
        // The size comes from the header, and the cast makes the product a std::size_t before it
        // can overflow an int.
        std::vector<std::uint8_t> pixels(std::size_t(width) * height * 4);
        // A pitch of 0 means rows without padding, which matches the buffer's size.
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

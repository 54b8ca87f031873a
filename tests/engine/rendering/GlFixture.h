/*
 * Draws scenes for real and compares single pixels of the result. SetUp opens a drawing surface of
 * 320 by 200 and adds a camera with a dark blue background. A test then adds walls and lights,
 * calls Look to run a frame and keep its picture, and asks Shows or ShowsAt about colours in it.
 * Look has to come first, since there is no picture before it.
 */
#pragma once

#include "engine/device/Screen.h"
#include "engine/io/Files.h"
#include "engine/rendering/light/Environment.h"
#include "tests/engine/rendering/RenderFixture.h"
#include "tests/support/RealDrawing.h"

/// Draws for real, into a texture.
class GlTest : public RenderTest
{
protected:
    void SetUp() override
    {
        RenderTest::SetUp();
        // A failure here leaves SetUp at once, with camera still null; the body of the test is
        // then not run.
        ASSERT_TRUE(OpenDrawing(320, 200));
        camera = AddCamera("camera");
        camera->clearMode = CameraClear::Color;
        camera->backgroundColor = {0, 0, 0.5f, 1};
    }
    void TearDown() override
    {
        // The base class takes its things down while the drawing layer is still open.
        RenderTest::TearDown();
        Drawing::layer.close();
        Screen::Reset();
    }

    void Look(const char* name)
    {
        Step();
        picture = KeepPicture(name);
    }

    /// Within a small tolerance, since drivers round in their own way.
    testing::AssertionResult Shows(int x, int y, Color32 wanted, int tolerance = 6)
    {
        // Pixels lie row after row: in a picture 320 wide, (10, 2) is at 2 * 320 + 10 = 650. The
        // position is not checked, so it must lie inside the picture. Alpha is not compared.
        Color32 is = picture->pixels()[std::size_t(y) * picture->width() + x];
        if (std::abs(is.r - wanted.r) <= tolerance && std::abs(is.g - wanted.g) <= tolerance &&
            std::abs(is.b - wanted.b) <= tolerance)
            return testing::AssertionSuccess();
        return testing::AssertionFailure()
               << "at " << x << ", " << y << " is " << int(is.r) << " " << int(is.g) << " " << int(is.b);
    }

    testing::AssertionResult ShowsAt(Vector3 world, Color32 wanted, int tolerance = 6)
    {
        // Fractions of a pixel are cut off, and the point must be in view of the camera.
        Vector3 at = camera->WorldToScreenPoint(world);
        return Shows(int(at.x), int(at.y), wanted, tolerance);
    }

    static Ref<Texture> Checkers()
    {
        Ref<Texture> texture = New<Texture>(4, 4);
        // Without blending between texels a pixel shows one of the two colours exactly.
        texture->filterMode = FilterMode::Point;
        for (int y = 0; y < 4; ++y)
            for (int x = 0; x < 4; ++x)
                texture->SetPixel(x, y, (x + y) % 2 ? Color{1, 0.8f, 0.2f} : Color{0.8f, 0.1f, 0.1f});
        return texture;
    }

    static Ref<Mesh> Quad()
    {
        Ref<Mesh> mesh = New<Mesh>();
        mesh->setVertices({{-0.5f, -0.5f, 0}, {-0.5f, 0.5f, 0}, {0.5f, 0.5f, 0}, {0.5f, -0.5f, 0}});
        mesh->setUv({{0, 0}, {0, 1}, {1, 1}, {1, 0}});
        mesh->setTriangles({0, 1, 2, 2, 3, 0});
        // Has to follow the triangles, as the normals are worked out from them.
        mesh->RecalculateNormals();
        return mesh;
    }

    /// Of a shader that only bundles bring.
    static Ref<Material> MaterialOf(const std::string& name)
    {
        Ref<Shader> shader = New<Shader>();
        shader->setName(name);
        shader->OnAfterRead();
        return New<Material>(shader);
    }

    /// Two units wide, facing the camera.
    MeshRenderer* AddWall(Vector3 position, Ref<Material> material)
    {
        auto* renderer = AddCube("wall", position, material);
        // Swaps the cube's mesh for a flat quad one unit wide, which the scale below doubles.
        renderer->GetComponent<MeshFilter>()->setSharedMesh(Quad());
        renderer->transform()->setLocalScale(Vector3(2));
        return renderer;
    }

    Light* AddSun(Vector3 degrees = {0, 0, 0})
    {
        auto* light = SceneObject::Make("sun")->AddComponent<Light>();
        light->type = LightType::Directional;
        light->transform()->setEulerAngles(degrees);
        return light;
    }

    Camera* camera = nullptr;
    Ref<Texture> picture;
};

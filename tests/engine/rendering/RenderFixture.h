/*
 * Builds cameras, cubes and materials in a few calls and reads back what the null device recorded
 * for the frame, so tests can judge drawing without a graphics card. A test adds its objects, runs
 * a frame, then asks Drawn or Find, which both filter what Record returns.
 */
#pragma once

#include "engine/rendering/camera/Camera.h"
#include "engine/rendering/device/Graphics.h"
#include "engine/rendering/device/NullDevice.h"
#include "engine/rendering/renderers/MeshRenderer.h"
#include "tests/support/Fixture.h"

/// Small scenes, and what the null device wrote down about them.
class RenderTest : public FrameTest
{
protected:
    Camera* AddCamera(const char* name, float depth = 0, Vector3 position = Vector3(0, 0, -10))
    {
        auto* camera = SceneObject::Make(name)->AddComponent<Camera>();
        camera->depth = depth;
        camera->transform()->setPosition(position);
        return camera;
    }

    static Ref<Mesh> Cube()
    {
        Ref<Mesh> mesh = New<Mesh>();
        std::vector<Vector3> corners;
        // Each bit of i picks a side of one axis: i = 5, binary 101, gives (0.5, -0.5, 0.5). The
        // triangles below name corners by this number, so the loop's order must stay.
        for (int i = 0; i < 8; ++i)
            corners.emplace_back((i & 1) - 0.5f, (i >> 1 & 1) - 0.5f, (i >> 2) - 0.5f);
        mesh->setVertices(corners);
        mesh->setTriangles({0, 2, 3, 0, 3, 1, 4, 5, 7, 4, 7, 6, 0, 4, 6, 0, 6, 2,
                            1, 3, 7, 1, 7, 5, 2, 6, 7, 2, 7, 3, 0, 1, 5, 0, 5, 4});
        mesh->RecalculateNormals();
        return mesh;
    }

    static Ref<Material> Lit(int queue = -1)
    {
        Ref<Material> material = New<Material>(Shader::Find("Hidden/Lit"));
        material->setRenderQueue(queue);
        return material;
    }

    // The default material is made anew at each call, so changing the material of one such cube
    // leaves the others alone.
    MeshRenderer* AddCube(const char* name, Vector3 position = Vector3(0), Ref<Material> material = Lit())
    {
        SceneObject* object = SceneObject::Make(name);
        object->transform()->setPosition(position);
        object->AddComponent<MeshFilter>()->setSharedMesh(Cube());
        auto* renderer = object->AddComponent<MeshRenderer>();
        renderer->setSharedMaterial(material);
        return renderer;
    }

    static std::span<const RecordedStep> Record() { return NullDevice::Current().thisFrame(); }

    /// The names of what one camera drew, in order; all cameras' when none is given.
    static std::vector<std::string> Drawn(const Camera* camera = nullptr)
    {
        std::vector<std::string> names;
        for (const RecordedStep& step : Record())
            if (step.kind == RecordedStep::Draw && (!camera || step.camera == camera))
                names.push_back(step.text);
        return names;
    }

    // Counts `which` down on matching steps alone, so 0 gives the first match and 1 the second; an
    // empty text matches any. Throws when the record holds no such step.
    static const RecordedStep& Find(RecordedStep::Kind kind, std::string_view text = {}, int which = 0)
    {
        for (const RecordedStep& step : Record())
            if (step.kind == kind && (text.empty() || step.text == text) && which-- == 0)
                return step;
        throw std::runtime_error("Not in the record: " + std::string(text));
    }
};

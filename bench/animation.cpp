// uses engine/animation
// A crowd of skeletons in one frame.

#include "bench/Measure.h"
#include "engine/animation/AnimationController.h"
#include "engine/objects/Frame.h"
#include "engine/objects/Scene.h"
#include "engine/rendering/camera/Camera.h"
#include "engine/rendering/renderers/SkinnedMeshRenderer.h"

#include <cstdio>

namespace
{
// Together 12'000 bones to pose in each frame.
constexpr int c_characters = 200;
constexpr int c_bones = 60;

/// Every bone turns and shifts, by four keys for each part.
Ref<AnimationClip> MakeClip(float turn)
{
    auto clip = New<AnimationClip>();
    std::string path;
    for (int bone = 0; bone < c_bones; ++bone)
    {
        // The path grows with each bone: "b0", "b0/b1", "b0/b1/b2". The bones are thus one long
        // chain, and main has to build its characters with the same names and nesting for the
        // curves to find them. Four curves a bone make 240 in a clip.
        path += (bone ? "/b" : "b") + std::to_string(bone);
        for (const char* property :
             {"localRotation.x", "localRotation.w", "localPosition.x", "localPosition.y"})
        {
            // First and last key are equal, so the loop closes without a jump. The clips differ
            // only in the key at 0.3.
            Curve curve = Curve::Linear({{0, 0.5f}, {0.3f, turn}, {0.6f, 0.2f}, {1, 0.5f}});
            clip->curves.push_back({path, "", property, curve, {}});
        }
    }
    clip->loop = true;
    // Comes last, when the curves and the loop flag are in place; the clip is built here and not
    // read from a file.
    clip->OnAfterRead();
    return clip;
}

/// How much longer a frame takes with three times as many figures behind the camera as before it.
double CostOfThoseOutOfSight(const std::vector<SceneObject*>& characters)
{
    SceneObject::Make("Camera")->AddComponent<Camera>()->transform()->setPosition({0, 0, -20});
    Ref<Mesh> mesh = New<Mesh>();
    mesh->setVertices({{-0.5f, 0, 0}, {0, 2, 0}, {0.5f, 0, 0}});
    mesh->setTriangles({0, 1, 2});
    std::vector<SceneObject*> hidden;
    for (std::size_t i = 0; i < characters.size(); ++i)
    {
        characters[i]->AddComponent<SkinnedMeshRenderer>()->setSharedMesh(mesh);
        characters[i]->GetComponent<AnimationController>()->cullingMode = AnimationCulling::SkipTransforms;
        // Every fourth one stays in view: of 200 characters 50 are seen and 150 go behind the
        // camera.
        if (i % 4 == 0)
            continue;
        characters[i]->transform()->setPosition({0, 0, -60});
        hidden.push_back(characters[i]);
    }
    auto frames = []
    {
        for (int i = 0; i < 3; ++i)
            Frame::Run(1.0 / 60);
    };
    double all = INFINITY, seen = INFINITY;
    for (int round = 0; round < 8; ++round)
        for (bool isThere : {true, false})
        {
            for (SceneObject* one : hidden)
                one->SetActive(isThere);
            // These frames are not timed, so that the work of switching figures on or off stays
            // out of the measurement.
            frames();
            double& best = isThere ? all : seen;
            best = std::min(best, SecondsFor(frames));
        }
    // 1 would mean that hidden figures cost nothing; if each cost as much as a visible one, it
    // would be near 200 / 50 = 4.
    return all / seen;
}
} // namespace

int main()
{
    Scenes::Create("Crowd");
    auto machine = New<StateMachine>();
    machine->layers.push_back({"Base", 1, "", {{"stand", MakeClip(0.7f)}, {"run", MakeClip(0.9f)}}});
    machine->layers[0].states[0].transitions.push_back({"run", {}, 0.5f, 1e6f}); // both blend from then on
    machine->OnAfterRead();
    std::vector<SceneObject*> characters;
    for (int i = 0; i < c_characters; ++i)
    {
        SceneObject* root = characters.emplace_back(SceneObject::Make("Character"));
        Transform* at = root->transform();
        // Each bone becomes the parent of the next, as the paths in MakeClip expect.
        for (int bone = 0; bone < c_bones; ++bone)
            at = SceneObject::Make("b" + std::to_string(bone), at)->transform();
        root->AddComponent<AnimationController>()->setController(machine);
    }
    // A second of frames brings the crowd into the transition before anything is measured.
    for (int i = 0; i < 60; ++i)
        Frame::Run(1.0 / 60);
    auto frame = [] { Frame::Run(1.0 / 60); };
    // Guards against measuring a crowd that does nothing. The curves run between 0.2 and 0.9, so a
    // position of 0 means that no clip has reached the bone.
    auto* last = Scenes::FindComponent<AnimationController>();
    if (!last->IsInTransition() || last->transform()->Find("b0/b1")->localPosition().x == 0)
        throw std::logic_error("The crowd stands still");
    std::printf("%d characters of %d bones, two clips each: %.2f ms a frame\n", c_characters, c_bones,
                SecondsFor(frame) * 1000);
    // No limit is given, so the default of 0 holds: a frame may not allocate at all on this
    // thread.
    ReportAllocations("posing them", AllocationsOf(frame));
    // Has to come last: it gives the characters renderers, moves 150 of them away and leaves those
    // inactive.
    Report("200 figures, 150 of them out of sight, beside the 50 alone", CostOfThoseOutOfSight(characters),
           1.3);
    return Verdict();
}

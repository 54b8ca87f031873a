// uses client/devtools client/launch client/minigame client/story tools/pack
// A whole frame of the demo's valley with 50 people in view who run and cast shadows, and with 150 more behind the
// camera. Drawing is left out.

#include "bench/Measure.h"
#include "client/avatar/shadows/XProjShadow.h"
#include "client/core/SportLibrary.h"
#include "engine/animation/AnimationController.h"
#include "engine/assets/Bundle.h"
#include "engine/objects/Frame.h"
#include "engine/objects/Layers.h"
#include "engine/objects/Scene.h"
#include "engine/physics/Physics.h"
#include "engine/rendering/camera/Camera.h"
#include "engine/rendering/renderers/SkinnedMeshRenderer.h"
#include "tests/support/ScratchFolder.h"
#include "tools/pack/Packer.h"

#include <cstdio>

namespace
{
constexpr double c_frame = 1.0 / 30;
constexpr int c_inView = 50, c_all = 200;

// The ray starts at a height of 60 and ends at -40, and hits nothing but the floor's layer. Where
// there is no floor, the height is 10.
Vector3 Ground(float x, float z)
{
    RaycastHit hit;
    const int floor = Layers::Bit(Layers::Find("Floor"));
    return Physics::Raycast({x, 60, z}, {0, -1, 0}, hit, 100, floor) ? hit.point : Vector3(x, 10, z);
}

// The walk does not stop at a match, so the last object of that name wins. Null if there is none.
Transform* FindBelow(SceneObject& root, std::string_view name)
{
    Transform* found = nullptr;
    root.ForEachInChildren<Transform>(true,
                                      [&](Transform& one) { found = one.name() == name ? &one : found; });
    return found;
}

void OpenScene()
{
    // Loading goes on while frames run, so they are run until it is done. A failed load is done as
    // well, but has no scene.
    const Ref<SceneOperation> loading = Scenes::Load("valley");
    while (!loading->done())
        Frame::Run(c_frame);
    if (!loading->scene())
        throw std::runtime_error(loading->error());
    Scenes::SetActive(loading->scene());
}
} // namespace

int main()
{
    // Declared before the bundles and so destroyed after them: they are opened from files in this
    // folder.
    const ScratchFolder folder;
    if (const Result<void> packed = Pack({.content = "content", .output = folder / "out"}); !packed)
        throw std::runtime_error(packed.error());
    std::vector<Ref<Bundle>> bundles;
    // The order matters: the figures are taken from bundles[3] below.
    for (const char* name : {"01/shaders", "04/valley", "04/valley_scene", "05/figures", "06/effects"})
        bundles.push_back(*Bundle::Open(folder / "out/" + name + ".asset"));
    const Ref<Bundle> scripts = *Bundle::Open(folder / "out/00/00000000000000000000000000000000.asset");
    SportLibrary::sl = scripts->Load<SportLibrary>("SportLibrary"); // for the gates
    OpenScene();
    auto* camera = SceneObject::Make("eye")->AddComponent<Camera>();
    camera->transform()->setPosition({40, 22, 0});
    camera->transform()->setEulerAngles({20, -90, 0});

    std::vector<SceneObject*> hidden;
    SceneObject* moved = nullptr;
    for (int i = 0; i < c_all; ++i)
    {
        constexpr const char* c_kinds[]{"z_zs", "n_ce", "n_bh", "n_blxr"};
        auto* figure = Instantiate(
            bundles[3]->Load<SceneObject>(std::string(c_kinds[i % std::size(c_kinds)]) + "_tpose.prefab"));
        const bool isSeen = i < c_inView;
        moved = moved ? moved : figure;
        // Those in view stand in five rows of ten, at x from 10 to 22, before the eye at 40:
        // number 23 gets x = 16 and z = -2.5. The others get x from 45 to 54, on the far side of
        // the eye; number 57 gets x = 52 and z = 3.5.
        figure->transform()->setPosition(Ground(isSeen ? 10 + i / 10 * 3 : 45 + i % 10, i % 10 * 1.5f - 7));
        auto* controller = figure->GetComponent<AnimationController>();
        controller->cullingMode = AnimationCulling::SkipTransforms;
        // Each starts 0.13 further into the run than the one before, so they are not all in the
        // same pose.
        controller->Play("base_run", 0, i * 0.13f);
        if (isSeen) // as entities have it
            XProjShadow::scene()->AddCast(figure);
        else
            hidden.push_back(figure);
    }
    const auto frame = [] { Frame::Run(c_frame); };
    // The five frames take up the cost of switching 150 figures on or off, which would otherwise
    // fall into the timing that follows.
    const auto show = [&](bool isThere)
    {
        for (SceneObject* one : hidden)
            one->SetActive(isThere);
        for (int i = 0; i < 5; ++i)
            frame();
    };
    show(false);
    int seen = 0;
    for (const Ref<SceneObject>& root : Scenes::active()->rootObjects())
        root->ForEachInChildren<SkinnedMeshRenderer>(false, [&](SkinnedMeshRenderer& skin)
                                                     { seen += skin.isVisible(); });
    std::printf("  %d skins in view\n", seen);

    // The first figure is in view, so a bone of it has to move from one frame to the next. Without
    // this check the benchmark could time people who stand still.
    const Transform* hand = FindBelow(*moved, "Bip001 R Hand");
    const Vector3 before = hand->position();
    frame();
    if (glm::distance(before, hand->position()) < 1e-4f)
        throw std::logic_error("Nobody moves");

    // The two cases take turns, so that a slow spell of the machine does not hit just one of them,
    // and the best of six rounds counts.
    double few = INFINITY, many = INFINITY;
    for (int round = 0; round < 6; ++round)
    {
        show(false);
        few = std::min(few, SecondsFor(frame));
        show(true);
        many = std::min(many, SecondsFor(frame));
    }
    std::printf("  %.2f ms a frame, %.2f ms with those out of view\n", few * 1000, many * 1000);
    // A tenth of a frame is 3.33 ms: 2 ms would be reported as 0.6, and the limit of 1 is reached
    // at 3.33 ms.
    Report("50 people in view in the valley, against a tenth of a frame", few / c_frame * 10, 1);
    Report("the same with 150 more out of view", many / c_frame * 10, 1);
    return Verdict();
}

#include "engine/animation/AnimationController.h"
#include "engine/animation/Constraint.h"
#include "engine/objects/Layers.h"
#include "engine/physics/NavMesh.h"
#include "engine/physics/Physics.h"
#include "engine/rendering/materials/ShaderGlobals.h"
#include "engine/rendering/renderers/SkinnedMeshRenderer.h"
#include "tests/engine/rendering/GlFixture.h"
#include "tests/support/Bundles.h"
#include "tests/support/ScratchFolder.h"
#include "tools/pack/Packer.h"

/// The demo's valley with people in it, drawn for real.
class ValleyTest : public GlTest
{
protected:
    void SetUp() override
    {
        GlTest::SetUp();
        Screen::SetActual(1280, 720);
        ASSERT_TRUE(Pack({.content = "content", .output = m_folder / "out"}));
        for (const char* bundle : {"01/shaders", "04/valley", "04/valley_scene", "05/figures", "06/effects"})
            m_bundles.push_back(*Bundle::Open(m_folder / "out/" + bundle + ".asset"));
        const Ref<SceneOperation> loading = Scenes::Load("valley");
        StepUntil([&] { return loading->done(); });
        ASSERT_TRUE(loading->scene()) << loading->error();
        Scenes::SetActive(loading->scene());
        camera = AddCamera("world");
        camera->clearMode = CameraClear::Skybox;
        camera->fieldOfView = 40;
    }

    static Vector3 Ground(float x, float z)
    {
        RaycastHit hit;
        const int floor = Layers::Bit(Layers::Find("Floor"));
        return Physics::Raycast({x, 60, z}, {0, -1, 0}, hit, 100, floor) ? hit.point : c_zero;
    }

    SceneObject* Place(const char* figure, Vector3 at, float turn, const char* motion, float moment)
    {
        auto* made = Instantiate(m_bundles[3]->Load<SceneObject>(std::string(figure) + "_tpose.prefab"));
        made->transform()->setPosition(at);
        made->transform()->setEulerAngles({0, turn, 0});
        if (auto* controller = made->GetComponent<AnimationController>())
        {
            controller->Play(motion, 0, moment);
            controller->speed = 0;
        }
        return made;
    }

    static void Hang(SceneObject* thing, SceneObject* on, const std::string& name)
    {
        on->ForEachInChildren<Transform>(true,
                                         [&](Transform& bone)
                                         {
                                             if (bone.sceneObject()->name() != name)
                                                 return;
                                             auto* constraint = thing->AddComponent<ParentConstraint>();
                                             constraint->AddSource({&bone});
                                             constraint->active = true;
                                         });
    }

    ScratchFolder m_folder;
    std::vector<Ref<Bundle>> m_bundles;
};

TEST_F(ValleyTest, PeopleStandRunAndStrikeByTheLake)
{
    const Vector3 shore = Ground(0, -22);
    EXPECT_GT(shore.y, 10);
    Place("n_ce", Ground(0.8f, -22.4f), 200, "base_stand", 0.2f);
    Place("z_zs", Ground(-1.4f, -21.6f), 120, "base_run", 0.1f);
    SceneObject* fighter = Place("z_zs", Ground(2.9f, -21.2f), 250, "attack_1", 0.42f);
    Hang(Place("w_jian", c_zero, 0, "", 0), fighter, "Bip001 Prop1");
    Hang(Place("p_pifeng", c_zero, 0, "base_run", 0.3f), fighter, "Bip001 Spine2");
    SceneObject* mount = Place("m_1jzq", Ground(-4.2f, -19.5f), 70, "base_run", 0.1f);
    Hang(Place("n_bh", c_zero, 0, "base_ride", 0.2f), mount, "zuoqidian1");
    camera->transform()->setPosition(shore + Vector3(0.3f, 1.9f, -7));
    camera->transform()->setEulerAngles({5, -2, 0});
    Look("valley_people");
}

TEST_F(ValleyTest, AWayLeadsRoundTheLakeAndOverIt)
{
    Ref<NavMeshPath> path = New<NavMeshPath>();
    ASSERT_TRUE(
        NavMesh::CalculatePath(Ground(0, -24), Ground(24, 6), 1 << NavMeshAreas::Find("Walkable"), *path));
    EXPECT_EQ(path->status, NavMeshPathStatus::Complete);
    NavMeshHit hit;
    ASSERT_TRUE(NavMesh::SamplePosition({0, 10.1f, 0}, hit, 1));
    EXPECT_EQ(hit.mask, 1 << NavMeshAreas::Find("Water"));
}

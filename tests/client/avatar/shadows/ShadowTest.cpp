/*
 * Checks which renderers are drawn into the shadow picture, and when the rig's camera, projector
 * and blobs are switched off. A CasterList on the camera's object collects names while a frame is
 * drawn, and Casters() runs one frame and hands them over. Casts are added by hand or through an
 * avatar's shadow quality. Because the results belong to a single frame, a change made to a cast,
 * the centre or the visibility shows in the next call of Casters().
 */
#include "client/avatar/shadows/XProjShadow.h"
#include "engine/assets/Resources.h"
#include "engine/objects/Layers.h"
#include "engine/objects/Register.h"
#include "engine/objects/Scene.h"
#include "tests/client/avatar/AvatarFixture.h"

using testing::ElementsAre;
using testing::IsEmpty;

namespace
{
/// Notes who is in the shadows' picture.
class CasterList : public Component, public CameraHook
{
    REGISTERED(CasterList)

public:
    // The layer has to be read at this moment: a caster is on ShadowsCast while the picture is
    // drawn, and the first test finds it on the default layer again once the frame is over.
    void BeforeRender() override
    {
        for (const Renderer* renderer : Renderer::active())
            if (renderer && renderer->sceneObject()->layer() == Layers::Find("ShadowsCast"))
                names.insert(renderer->name());
    }
    std::set<std::string> names;
};

class ShadowTest : public AvatarTest
{
protected:
    void SetUp() override
    {
        AvatarTest::SetUp();
        shadow = XProjShadow::scene();
        camera = shadow->GetComponent<Camera>();
        // The list must sit on the same object as the camera, since it takes part in that camera's
        // rendering as a hook.
        list = shadow->AddComponent<CasterList>();
    }
    static Renderer& Caster(const char* name, Vector3 place)
    {
        SceneObject* object = SceneObject::Make(name);
        object->transform()->setPosition(place);
        return *object->AddComponent<SkinnedMeshRenderer>();
    }
    /// In the next frame's picture.
    std::set<std::string> Casters()
    {
        // Emptied before the frame, so that a camera that does not draw yields an empty set and
        // not the names of an earlier frame.
        list->names.clear();
        Step();
        return list->names;
    }

    Ref<XProjShadow> shadow;
    Ref<Camera> camera;
    Ref<CasterList> list;
};
} // namespace

REGISTER(CasterList, Component) {}

TEST_F(ShadowTest, TheRigStandsOverThoseNearTheCentre)
{
    Renderer &one = Caster("one", {-10, 2, -40}), &other = Caster("other", {0, 0, 0});
    shadow->AddCast(1, &one, 2, one.transform());
    // The same cast is added a second time, and its layer must still go back to the default one
    // after the frame.
    shadow->AddCast(1, &one, 2, one.transform());
    EXPECT_THAT(Casters(), ElementsAre("one"));
    EXPECT_EQ(one.sceneObject()->layer(), Layers::c_default) << "back again";
    // The rig stands 250 units behind its centre, against its own forward direction. With one
    // caster and no centerTransform that centre is the caster's place, (-10, 2, -40).
    const Vector3 centre = shadow->transform()->position() + shadow->transform()->forward() * 250.0f;
    EXPECT_LT(glm::distance(centre, Vector3(-10, 2, -40)), 1e-3f);
    Steps(5);
    EXPECT_THAT(Casters(), ElementsAre("one")) << "without a centre, too";
    one.transform()->setPosition({500, 0, 0});
    EXPECT_THAT(Casters(), ElementsAre("one")) << "and when everyone has gone elsewhere";

    shadow->AddCast(2, &other, 2, other.transform());
    // With the centre at the origin, "one" at x = 500 is too far away to be drawn, so removing
    // "other" leaves nobody and the camera goes off.
    shadow->centerTransform = other.transform();
    EXPECT_THAT(Casters(), ElementsAre("other"));
    shadow->RemoveCast(2, &other);
    EXPECT_THAT(Casters(), IsEmpty());
    EXPECT_FALSE(camera->isActiveAndEnabled());

    shadow->centerTransform = one.transform();
    shadow->setShadowVisible(false);
    EXPECT_THAT(Casters(), IsEmpty());
    // The size is changed while the shadows are hidden, and the camera's target has it once they
    // are shown again.
    shadow->textureSize = 256;
    shadow->setShadowVisible(true);
    EXPECT_THAT(Casters(), ElementsAre("one"));
    EXPECT_EQ(camera->target()->width(), 256);
    shadow->Clear();
    EXPECT_THAT(Casters(), IsEmpty());
}

TEST_F(ShadowTest, CharactersCastByTheirQuality)
{
    Load();
    DressHero();
    EXPECT_THAT(Casters(), IsEmpty());
    avatar->setShadowQuality(XAvatar::ShadowQuality::High);
    EXPECT_THAT(Casters(), ElementsAre("skin_body", "skin_face", "skin_hair", "sword(Clone)"));
    // Asking for the weapon's shadow does not outweigh the quality: at Mid the sword stays out of
    // the picture, and so does the bow that replaces it.
    avatar->SetPartShadowVisible(&Weapon(), true);
    avatar->setShadowQuality(XAvatar::ShadowQuality::Mid);
    EXPECT_THAT(Casters(), ElementsAre("skin_body", "skin_face", "skin_hair"));
    Weapon().setAssetName("bow.prefab");
    Dress();
    EXPECT_THAT(Casters(), ElementsAre("skin_body", "skin_face", "skin_hair")) << "nor does the next one";
    avatar->setShadowQuality(XAvatar::ShadowQuality::Low);
    EXPECT_THAT(Casters(), IsEmpty()) << "a blob, of which there is none here";
    avatar->setShadowQuality(XAvatar::ShadowQuality::High);
    EXPECT_FALSE(Casters().empty());
    DestroyNow(avatar->sceneObject());
    EXPECT_THAT(Casters(), IsEmpty());
    EXPECT_FALSE(camera->enabled()) << "or it would go on drawing";
    EXPECT_FALSE(shadow->GetComponent<Projector>()->enabled()) << "and the last shadow would stay";
}

TEST_F(ShadowTest, ABlobLiesUnderItsOwnerWhileThereAreShadows)
{
    Resources::Use(OpenBundle({{"SimpleShadow/SimpleShadow_Mesh.prefab", "{}"}}));
    Renderer& one = Caster("one", {3, 0, 0});
    // The third argument is 1 for a blob here, where the casts of the first test pass 2 to be
    // drawn into the picture.
    shadow->AddCast(1, &one, 1, one.transform());
    const Transform* blobs = Scenes::FindObject("SimpleShaodw_Active")->transform();
    Step();
    ASSERT_EQ(blobs->childCount(), 1);
    EXPECT_EQ(blobs->GetChild(0)->position(), Vector3(3, 0, 0));
    shadow->setShadowVisible(false);
    one.transform()->setPosition({5, 0, 0});
    Step();
    EXPECT_EQ(blobs->childCount(), 0) << "it would lie where its owner was";
    // No frame is stepped between showing the shadows and the checks, so this call itself must put
    // the blob back, at x = 5 where the owner has moved meanwhile.
    shadow->setShadowVisible(true);
    ASSERT_EQ(blobs->childCount(), 1) << "in the same frame";
    EXPECT_EQ(blobs->GetChild(0)->position(), Vector3(5, 0, 0));
    one.sceneObject()->SetActive(false);
    Step();
    EXPECT_EQ(blobs->childCount(), 0) << "nobody is seen there";
    Resources::Use(nullptr);
}

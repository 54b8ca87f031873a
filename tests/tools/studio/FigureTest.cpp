/*
 * Draws the figures from their sketches, packs them into a bundle and checks them in rendered
 * scenes by places of bones and colours of pixels. Open has to come first, since Place and Wear
 * load from the bundle it makes. Poses change as the scene steps, so tests play a clip or tie
 * objects together, let time pass with Step or Look, and then measure. FigureSketchTest stands
 * apart: it needs no scene and checks the messages for faulty sketches.
 */
#include "engine/animation/AnimationController.h"
#include "engine/animation/Constraint.h"
#include "engine/animation/OverrideController.h"
#include "engine/rendering/renderers/SkinnedMeshRenderer.h"
#include "tests/engine/rendering/GlFixture.h"
#include "tests/support/Bundles.h"
#include "tests/support/ScratchFolder.h"
#include "tools/studio/FigureSketch.h"
#include "tools/studio/Sketch.h"

namespace
{
const std::string c_folder = "content/figures/";

/// The content's own figures, drawn for real.
class FigureTest : public GlTest
{
protected:
    void SetUp() override
    {
        GlTest::SetUp();
        Screen::SetActual(700, 700);
        // Tests also compare pixels with this colour to tell whether a figure covers a point.
        camera->backgroundColor = {0.62f, 0.7f, 0.72f, 1};
        camera->fieldOfView = 36;
        camera->transform()->setPosition({0, 0.95f, -3.2f});
        Environment::current().ambientMode = AmbientMode::Flat;
        Environment::current().ambientLight = {0.4f, 0.45f, 0.52f, 1};
        AddSun({44, 38, 0})->color = {1, 0.93f, 0.8f, 1};
    }

    // Gathers the two shaders, the loose files of both folders and the figures asked for into one
    // bundle. Clips and slots that figures share come along in this way, whichever figures are
    // named.
    void Open(std::initializer_list<std::string> figures)
    {
        std::vector<ContentFile> files;
        for (const char* shader : {"charactar-pbr-standard-xray.shader", "effect-ghosteye.shader"})
            files.push_back({shader, *Files::ReadText(std::string("content/shaders/") + shader)});
        for (const char* folder : {"", "slots/"})
            for (const Files::Entry& entry : *Files::List(c_folder + folder))
            {
                // Figure sketches are passed over here; the ones asked for are drawn further down.
                if (entry.isFolder || entry.name.ends_with(FigureSketch::c_extension))
                    continue;
                std::string name = entry.name, bytes = *Files::ReadText(c_folder + folder + name);
                if (name.ends_with(Sketch::c_extension))
                {
                    // A drawn sketch goes into the bundle under its name without the sketch's
                    // extension, by which others refer to it.
                    name.resize(name.size() - Sketch::c_extension.size());
                    bytes = *Sketch::Draw(bytes, name);
                }
                files.push_back({name, bytes});
            }
        for (const std::string& figure : figures)
        {
            // One figure yields a number of files, and their bytes are moved to spare a copy.
            auto drawn = FigureSketch::Draw(c_folder + figure + std::string(FigureSketch::c_extension));
            ASSERT_TRUE(drawn) << drawn.error();
            for (DrawnFile& file : *drawn)
                files.push_back({file.name, std::move(file.bytes)});
        }
        bundle = OpenBundle(files);
    }

    // The usual turn of 180 makes a figure face the camera, which stands at negative z.
    SceneObject* Place(const std::string& figure, Vector3 at = c_zero, float turn = 180)
    {
        auto* made = Instantiate(bundle->Load<SceneObject>(figure + "_tpose.prefab"));
        made->transform()->setPosition(at);
        made->transform()->setEulerAngles({0, turn, 0});
        return made;
    }

    static Transform* Bone(SceneObject* figure, const std::string& name)
    {
        // The walk does not stop at a match, so the last bone of that name wins, and null is left
        // when there is none. BonePlace reads the place at once and so needs a name that exists.
        Transform* found = nullptr;
        figure->ForEachInChildren<Transform>(true, [&](Transform& bone)
                                             { found = bone.sceneObject()->name() == name ? &bone : found; });
        return found;
    }
    static Vector3 BonePlace(SceneObject* figure, const std::string& name)
    {
        return Bone(figure, name)->position();
    }
    // The bone is the constraint's one source. The object is moved when the scene next steps, so
    // its place is not to be measured before.
    static void Tie(SceneObject* object, SceneObject* figure, const std::string& bone)
    {
        auto* constraint = object->AddComponent<ParentConstraint>();
        constraint->AddSource({Bone(figure, bone)});
        constraint->active = true;
    }

    /// As avatars put a skin on a skeleton: by the names of its bones.
    void Wear(SceneObject* person, const std::string& skin, const char* slot)
    {
        // The skin's prefab is read without being placed in the scene; its mesh and materials are
        // shared with the wearer.
        auto* worn = bundle->Load<SceneObject>(skin);
        auto* from = worn->transform()->Find(skin)->sceneObject()->GetComponent<SkinnedMeshRenderer>();
        auto* to = person->transform()->Find(slot)->sceneObject()->GetComponent<SkinnedMeshRenderer>();
        to->setSharedMesh(from->sharedMesh());
        to->setSharedMaterials(from->sharedMaterials());
        to->bones.clear();
        // The mesh's weights refer to bones by index, so the order of the skin's own list is kept
        // while each entry is swapped for the person's bone of the same name.
        for (Transform* bone : worn->transform()->Find("bones")->children())
            to->bones.emplace_back(Bone(person, bone->name()));
        // Needs a skin with at least one bone. The bounds are taken over with the mesh, as those
        // of the old skin need not fit.
        to->rootBone = to->bones[0];
        to->localBounds = from->localBounds;
    }

    Ref<Bundle> bundle;
};
TEST(FigureSketchTest, FaultsAreTold)
{
    const ScratchFolder folder;
    // Gives the error's text, which is empty when the drawing succeeds. The file is named "odd"
    // each time, which is what lets a sketch below refer to itself.
    const auto draw = [&](const std::string& text)
    {
        const std::string path = folder.path() + "/odd" + std::string(FigureSketch::c_extension);
        EXPECT_TRUE(Files::Write(path, text));
        return FigureSketch::Draw(path).error();
    };
    // The fields go in behind the rings of an otherwise complete shape, so they have to begin with
    // a comma. A second "colors" takes the place of the first.
    const auto shape = [&](const std::string& fields)
    {
        return draw(
            R"({"bones": [{"name": "a"}], "palette": {"x": [1, 0, 0]}, "skins": {"odd_skin": {"shapes": [
            {"bones": ["a"], "colors": ["x"], "rings": [[0, 0, 0, 1, 1], [0, 1, 0, 1, 1]])" +
            fields + "}]}}}");
    };
    // The shape without additions has to be drawn, or the faults below could come from something
    // else than the added field.
    EXPECT_EQ(shape(""), "");
    EXPECT_THAT(shape(R"(, "sides": 1000000)"), testing::HasSubstr("256 sides and steps at most"));
    EXPECT_THAT(shape(R"(, "steps": 1000000)"), testing::HasSubstr("256 sides and steps at most"));
    EXPECT_THAT(shape(R"(, "colors": ["y"])"), testing::HasSubstr("the palette has no \"y\""));
    EXPECT_THAT(draw(R"({"like": "odd"})"), testing::HasSubstr("\"odd\" is like itself"));
}
} // namespace

TEST_F(FigureTest, APersonStandsOnTheGroundDressedAndLooksAhead)
{
    Open({"z_zs"});
    SceneObject* person = Place("z_zs");
    Look("person_front");
    EXPECT_NEAR(BonePlace(person, "xinxidian").y, 1.95f, 0.05f);
    // Turned to the camera, a person has the right hand at the smaller x; the hands must be more
    // than 0.4 apart.
    EXPECT_LT(BonePlace(person, "Bip001 R Hand").x, BonePlace(person, "Bip001 L Hand").x - 0.4f);
    const Color32 behind = ToColor32(camera->backgroundColor);
    for (const char* bone : {"Bip001 Head", "Bip001 Spine1", "Bip001 L Hand", "Bip001 R Calf"})
        EXPECT_FALSE(ShowsAt(BonePlace(person, bone), behind)) << bone;
    // The background must be seen here, so the legs are two and not one block.
    EXPECT_TRUE(ShowsAt({0, 0.3f, 0}, behind)) << "between the feet";
    camera->transform()->setPosition({0.3f, 1.66f, -0.9f});
    camera->transform()->setEulerAngles({2, -18, 0});
    Look("person_face");
}

TEST_F(FigureTest, ArmourIsPutOnByTheNamesOfItsBones)
{
    Open({"z_zs"});
    SceneObject* person = Place("z_zs", c_zero, 165);
    // Each skin takes over the renderer of its own slot, so the three do not disturb each other.
    Wear(person, "z_zs_jia_skin", "skin_armor");
    Wear(person, "z_zs_shou_skin", "skin_hand");
    Wear(person, "z_zs_tui_skin", "skin_leg");
    Look("armour");
    // The bone lies inside the body; going 0.1 towards the camera brings the point to the front of
    // the chest.
    const Vector3 chest = BonePlace(person, "Bip001 Spine1") + Vector3(0.06f, 0.02f, -0.1f);
    const Vector3 at = camera->WorldToScreenPoint(chest);
    // Pixels lie row by row, so the index is y times the width plus x. The picture is the one that
    // Look has just made.
    const Color32 steel = picture->pixels()[std::size_t(at.y) * picture->width() + std::size_t(at.x)];
    // Steel is nearly grey, so its red and green lie close together.
    EXPECT_LT(std::abs(steel.r - steel.g), 30) << "no longer the robe's colour";
}

TEST_F(FigureTest, MotionsMoveTheBody)
{
    Open({"z_zs"});
    // The order counts: the checks at the end pick 7, a jump at 0.4, and 20, the end of dying.
    const std::pair<const char*, float> c_moments[] = {
        {"base_stand", 0.5f}, {"base_walk", 0.02f}, {"base_walk", 0.3f},  {"base_run", 0.02f},
        {"base_run", 0.2f},   {"base_run", 0.4f},   {"base_jump", 0.1f},  {"base_jump", 0.4f},
        {"base_fall", 0.2f},  {"base_land", 0.35f}, {"base_swim", 0.02f}, {"base_swim", 0.55f},
        {"base_ride", 0.1f},  {"attack_1", 0.3f},   {"attack_1", 0.5f},   {"attack_1", 0.62f},
        {"attack_2", 0.36f},  {"hit", 0.3f},        {"dead", 0.35f},      {"dead", 0.62f},
        {"dead", 0.99f},      {"greet", 0.5f}};
    auto* slots = bundle->Load<OverrideController>("z_zs_oc");
    // Until a clip is set, the slot holds one that bears the slot's own name. The real one has to
    // be put in before the swimmers are placed.
    EXPECT_EQ(slots->GetClip("base_swim")->name(), "base_swim") << "loaded when someone swims";
    slots->SetClip("base_swim", bundle->Load<AnimationClip>("z_zs_base_swim"));
    int index = 0;
    std::vector<SceneObject*> people;
    for (const auto& [motion, moment] : c_moments)
    {
        // Eight stand in a row, 1.4 apart, and rows are 2.1 apart. Number 20 is fifth in the third
        // row, at x 0.7 and y -0.2.
        const Vector3 at(-4.9f + 1.4f * static_cast<float>(index % 8),
                         4 - 2.1f * static_cast<float>(index / 8), 0);
        people.push_back(Place("z_zs", at, 125));
        auto* controller = people.back()->GetComponent<AnimationController>();
        controller->Play(motion, 0, moment);
        // Without speed the pose stays at the chosen moment, however long the picture takes.
        controller->speed = 0;
        ++index;
    }
    Screen::SetActual(1400, 900);
    camera->transform()->setPosition({0, 2.9f, -11});
    Look("person_motions");
    std::vector<float> heads;
    // Rows lie at different heights, so a head is measured from its own figure's place.
    for (SceneObject* one : people)
        heads.push_back(BonePlace(one, "Bip001 Head").y - one->transform()->position().y);
    EXPECT_GT(heads[7], heads[0]) << "off the ground";
    EXPECT_LT(heads[20], heads[0] - 1.2f) << "and on it";
}

TEST_F(FigureTest, ARiderWithSwordAndCloakSitsOnHisMount)
{
    Open({"z_zs", "m_1jzq", "w_jian", "p_pifeng"});
    SceneObject* mount = Place("m_1jzq", c_zero, 130);
    SceneObject* rider = Place("z_zs");
    rider->GetComponent<AnimationController>()->Play("base_ride");
    // Makes a chain: the mount carries the rider, and the rider's bones carry sword and cloak. The
    // rider's place comes from the mount's bone, not from where he was put.
    Tie(rider, mount, "zuoqidian1");
    SceneObject* sword = Place("w_jian");
    Tie(sword, rider, "Bip001 Prop1");
    Tie(Place("p_pifeng"), rider, "Bip001 Spine2");
    camera->transform()->setPosition({0, 1.3f, -5.5f});
    // Lets the constraints and the riding clip take effect before anything is measured.
    Step();
    Look("rider");
    // The seat is reckoned as 0.2 above the mount's own root bone, and the pelvis may be 0.15 off.
    const float saddle = BonePlace(mount, "Bip001").y + 0.2f;
    EXPECT_NEAR(BonePlace(rider, "Bip001 Pelvis").y, saddle, 0.15f);
    EXPECT_GT(BonePlace(rider, "Bip001 L Foot").y, 0.2f);
    // The sword hangs on the prop bone, so this also shows that the bone follows the hand.
    EXPECT_LT(glm::distance(sword->transform()->position(), BonePlace(rider, "Bip001 R Hand")), 0.1f);
}

TEST_F(FigureTest, AFigureLikeAnotherMovesByItsClips)
{
    Open({"z_zs", "n_ce", "n_bh"});
    int place = 0;
    std::vector<SceneObject*> people;
    // The three stand side by side at x -0.9, 0 and 0.9.
    for (const char* name : {"z_zs", "n_ce", "n_bh"})
        people.push_back(Place(name, {static_cast<float>(place++) * 0.9f - 0.9f, 0, 0}, 170));
    // Stands behind the others and is turned away, so the picture also shows a back.
    people.push_back(Place("n_ce", {0.45f, 0, 1.2f}, 0));
    for (SceneObject* one : people)
        one->GetComponent<AnimationController>()->Play("greet");
    Look("people");
    // There is no greeting of its own in the bundle, so the movement measured below has to come
    // from another figure's clip.
    EXPECT_FALSE(bundle->Contains("n_ce_greet.anim"));
    const float head = BonePlace(people[1], "Bip001 Head").y;
    Step(1.1);
    Look("people_greet");
    // The head must sink by more than 0.03 in the greeting, which a figure left in its standing
    // pose would not do.
    EXPECT_LT(BonePlace(people[1], "Bip001 Head").y, head - 0.03f);
}

TEST_F(FigureTest, AnAnchorPlaysAClipThroughTheSkeletonOfWhoStandsOnIt)
{
    Open({"z_zs", "n_ce"});
    auto* anchor = SceneObject::Make("anchor")->AddComponent<AnimationController>();
    anchor->setController(bundle->Load<ControllerAsset>("z_zs_oc"));
    SceneObject* healer = Place("n_ce");
    healer->transform()->SetParent(anchor->transform());
    auto* own = healer->GetComponent<AnimationController>();
    // Both controllers would otherwise set the same bones, and the figure's own could undo what
    // the anchor plays.
    own->setEnabled(false);
    anchor->setSkeleton(own->skeleton());
    // Comes after the skeleton is set, so that the clips are bound to the healer's bones and not
    // to the bare anchor.
    anchor->Rebind();
    Step();
    // A copy of the place while standing, taken after a step and before the greeting, to measure
    // the hand's rise against.
    const Vector3 standing = BonePlace(healer, "Bip001 L Hand");
    anchor->Play("greet", 0, 0.5);
    Step();
    Look("greeting_by_another");
    EXPECT_GT(BonePlace(healer, "Bip001 L Hand").y, standing.y + 0.15f);
}

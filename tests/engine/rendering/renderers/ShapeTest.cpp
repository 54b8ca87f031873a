/*
 * Checks what is worked out from meshes, particles, sprites, lines, fonts and markup before
 * anything reaches the screen. The particle tests set a rate and a lifetime, run frames of 0.02 s
 * and compare the count with the rate times the seconds that matter. Their stages build on each
 * other, since each goes on from the particles and the clock that the one before left, so a stage
 * can't be moved or dropped alone.
 */
#include "engine/assets/Resources.h"
#include "engine/rendering/renderers/LineRenderer.h"
#include "engine/rendering/renderers/ParticleRenderer.h"
#include "engine/rendering/renderers/SkinnedMeshRenderer.h"
#include "engine/rendering/renderers/SpriteMask.h"
#include "engine/rendering/renderers/SpriteRenderer.h"
#include "engine/rendering/text/Font.h"
#include "engine/rendering/text/RichText.h"
#include "tests/engine/rendering/RenderFixture.h"

class ShapeTest : public RenderTest
{
};

// Each corner is moved by its bones and then brought into the space of the object. The bind poses
// are identities, so corner 1 simply follows the arm: (0, 1, 0) + (3, 0, 0) = (3, 1, 0). Corner 2
// hangs half on the root and half on the missing bone, which gives (0, 12, 0) only if both halves
// follow the root.
TEST_F(ShapeTest, ABakedSkinCoversTheOriginal)
{
    SceneObject* object = SceneObject::Make("body");
    object->transform()->SetLocal({5, 0, 0}, FromEuler(0, 90, 0), {2, 2, 2});
    auto* renderer = object->AddComponent<SkinnedMeshRenderer>();
    Ref<Mesh> mesh = New<Mesh>();
    mesh->setVertices({{0, 0, 0}, {0, 1, 0}, {0, 2, 0}});
    mesh->setTriangles({0, 1, 2});
    mesh->setBindPoses({Matrix4(1), Matrix4(1), Matrix4(1)});
    mesh->setBoneWeights({{{0}, {1, 0, 0, 0}}, {{1}, {1, 0, 0, 0}}, {{2, 0}, {0.5f, 0.5f, 0, 0}}});
    renderer->setSharedMesh(mesh);
    Transform* root = SceneObject::Make("root")->transform();
    Transform* arm = SceneObject::Make("arm")->transform();
    root->setPosition({0, 10, 0});
    arm->setPosition({3, 0, 0});
    renderer->rootBone = root;
    renderer->bones = {root, arm}; // the third bone of the mesh is missing and follows the root

    Ref<Mesh> baked = New<Mesh>();
    renderer->BakeMesh(*baked);
    Vector3 expected[] = {{0, 10, 0}, {3, 1, 0}, {0, 12, 0}};
    for (int i = 0; i < 3; ++i)
    {
        // The scale of 2 is left out on purpose: baked corners already contain it, and whoever
        // places the baked mesh applies position and rotation only.
        Vector3 world =
            object->transform()->position() + object->transform()->rotation() * baked->vertices()[i];
        EXPECT_LT(glm::distance(world, expected[i]), 1e-4f) << i;
    }
    EXPECT_NE(baked->id(), mesh->id());
    EXPECT_EQ(mesh->vertices()[0], Vector3(0)) << "the original stays as it was";

    // The bounds go through the bind pose and then the root bone: the middle of the mesh at height
    // 1, less 10, plus the 10 of the root, is 1 again. Without the bind pose it would be 11.
    mesh->setBindPoses({glm::translate(Matrix4(1), Vector3(0, -10, 0))});
    EXPECT_EQ(renderer->bounds().center, Vector3(0, 1, 0))
        << "the root bone is where the mesh was made for it";
}

// What a script reads from a mesh is a copy, so changing it leaves the mesh alone. The normals are
// recalculated last because an index of 300000000 that had got into the mesh would then point far
// beyond its corners.
TEST_F(ShapeTest, ScriptsChangeNoPartOfAMeshAlone)
{
    Ref<Mesh> mesh = Cube();
    LuaState::Set("mesh", mesh);
    Lua("local corners = mesh:GetTriangles(0) corners[0] = 300000000 mesh.vertices:Clear() "
        "mesh.uv:Add(native.Vector2(1, 1)) "
        "mesh:RecalculateNormals()");
    EXPECT_EQ(mesh->vertices().size(), Cube()->vertices().size());
    EXPECT_EQ(mesh->triangles(), Cube()->triangles());
}

TEST_F(ShapeTest, MeshesKeepOnlyWholeTriangles)
{
    Ref<Mesh> mesh = Cube();
    EXPECT_EQ(mesh->triangles().size(), 36u);
    // Both calls throw before they change anything, as the triangles checked further down are
    // still those of the cube. Index 8 is one past the last of its corners, and two indices make
    // no triangle.
    EXPECT_THROW(mesh->SetTriangles({0, 1, 8}, 0), std::out_of_range);
    EXPECT_THROW(mesh->SetTriangles({0, 1}, 0), std::invalid_argument);
    std::vector<Vector3> four(mesh->vertices().begin(), mesh->vertices().begin() + 4);
    mesh->setVertices(four);
    // Taking corners away also removes every triangle that used one of them. Of the twelve only
    // the two that lie wholly on corners 0 to 3 remain, so no index points past the end.
    EXPECT_EQ(mesh->triangles(), (std::vector<std::uint32_t>{0, 2, 3, 0, 3, 1}));
    mesh->RecalculateNormals();
    EXPECT_EQ(mesh->normals()[0], Vector3(0, 0, -1)) << "the front of a clockwise triangle";
}

TEST_F(ShapeTest, ParticlesRunOnGameTimeAndJumpToAnyMoment)
{
    auto* system = SceneObject::Make("fire")->AddComponent<ParticleSystem>();
    auto* child = SceneObject::Make("smoke", system->transform())->AddComponent<ParticleSystem>();
    system->startLifetime = 2;
    system->setRate(10);
    EXPECT_TRUE(system->isPlaying());
    // 49 frames are 0.98 s. At 10 a second, with the first at 0, the last one so far came at 0.9
    // s, which makes 10.
    Steps(49);
    EXPECT_EQ(system->particleCount(), 10);
    system->setSimulationSpeed(2);
    // At double speed 100 frames are 4 s, so the clock shows 0.98 + 4 = 4.98. Only those of the
    // last 2 s still live, and 2 * 10 is 20.
    Steps(100);
    EXPECT_EQ(system->particleCount(), 20) << "no more than live at once";
    EXPECT_NEAR(system->time(), 4.98, 0.001);

    system->Pause();
    Clock::setTimeScale(1);
    Steps(10);
    EXPECT_NEAR(system->time(), 4.98, 0.001);
    // Pause and Play on the parent reach the systems below it as well.
    EXPECT_FALSE(child->isPlaying());
    system->Play();
    EXPECT_TRUE(child->isPlaying());
    EXPECT_NEAR(system->time(), 4.98, 0.001) << "it goes on where it was";

    // As effects do whenever they are placed anew.
    system->Stop();
    system->Clear();
    EXPECT_FALSE(system->isPlaying());
    system->Play();
    Steps(100);
    EXPECT_EQ(system->particleCount(), 20);

    // A stopped system only lets its particles run out. 2.4 s is longer than the lifetime of 2 s,
    // so none is left and it no longer counts as playing.
    system->setEmission(false);
    system->Stop();
    system->setEmission(true); // starts nothing
    Steps(60);                 // 2.4 s of its own time
    EXPECT_EQ(system->particleCount(), 0);
    EXPECT_FALSE(system->isPlaying());

    // Simulate sets the system to a moment counted from its start instead of adding to its time.
    // Going to 3 and back to 1e6 must therefore give the same particles, which needs their
    // randomness to depend on nothing but the moment.
    system->Simulate(1e6f);
    EXPECT_EQ(system->particleCount(), 20);
    std::vector<ParticleSystem::Particle> before, after;
    system->GetParticles(before);
    system->Simulate(3);
    system->Simulate(1e6f);
    system->GetParticles(after);
    EXPECT_EQ(before.front().position, after.front().position) << "the same moment looks the same";

    // Switching the object off and on starts the system anew, even though it was stopped before.
    system->sceneObject()->SetActive(false);
    system->sceneObject()->SetActive(true);
    EXPECT_TRUE(system->isPlaying());
    EXPECT_EQ(system->time(), 0);
    system->maxParticles = 5;
    Steps(200);
    EXPECT_LE(system->particleCount(), 5);
}

TEST_F(ShapeTest, ParticlesLiveToTheirEndWhateverTheEmissionDoes)
{
    auto* system = SceneObject::Make("fire")->AddComponent<ParticleSystem>();
    system->startLifetime = 2;
    system->setRate(24);
    Steps(110);
    // 2.2 s have passed, longer than the lifetime, so the count has settled at 24 * 2 = 48. In the
    // 0.2 s without emission about 24 * 0.2 = 4.8 of them end and none follows, which leaves 43.
    EXPECT_EQ(system->particleCount(), 48);
    system->setEmission(false);
    Steps(10); // of 0.02 s
    EXPECT_NEAR(system->particleCount(), 43, 1);
    system->setEmission(true);
    EXPECT_NEAR(system->particleCount(), 43, 1);

    // Stop and Play set the clock back to the start, but the particles already in the air stay and
    // live on.
    system->Stop();
    system->Play();
    EXPECT_NEAR(system->particleCount(), 43, 1);
    EXPECT_LT(system->time(), 0.1);
    std::vector<ParticleSystem::Particle> before, after;
    system->GetParticles(before);
    system->setRate(0);
    system->GetParticles(after);
    ASSERT_EQ(after.size(), before.size());
    EXPECT_EQ(after.back().position, before.back().position);
    // A new rate holds from now on. Applied to the time already passed, 1000 a second would make
    // hundreds appear at once, and a rate of 0 would have removed those that live.
    system->setRate(1000);
    EXPECT_EQ(system->particleCount(), static_cast<int>(before.size()));
    Steps(10);
    EXPECT_GT(system->particleCount(), 130);
    for (int i = 0; i < 50; ++i) // a change in each frame neither adds nor loses any
    {
        Step();
        system->setRate(i % 2 ? 25 : 24.5f);
    }
    // Clear takes the living particles away and the emission goes on. The loop ended with i = 49
    // and so with a rate of 25, which gives 25 after one second.
    system->Clear();
    Steps(50);
    EXPECT_NEAR(system->particleCount(), 25, 1);
}

TEST_F(ShapeTest, ParticlesThatLastAreThereAsSoonAsOthers)
{
    auto* system = SceneObject::Make("stars")->AddComponent<ParticleSystem>();
    system->startLifetime = 1e5f;
    system->looping = false;
    system->duration = 1;
    system->maxParticles = 50;
    system->setRate(30);
    Steps(25); // of 0.02 s
    EXPECT_NEAR(system->particleCount(), 15, 1);
    // Without looping the emission ends after the duration of 1 s, so 30 come in all, however long
    // the system runs on.
    Steps(200);
    EXPECT_EQ(system->particleCount(), 30);

    system->startLifetime = 2;
    system->looping = true;
    // 50 a second for 2 s would be 100, twice what maxParticles allows. Looking every 7 frames,
    // for 4.2 s in all, catches the count at many points of the cycle.
    system->setRate(50);
    system->Play();
    for (int i = 0; i < 30; ++i)
    {
        Steps(7);
        EXPECT_LE(system->particleCount(), 50);
    }
    EXPECT_GE(system->particleCount(), 48) << "others come for those that end";
}

TEST_F(ShapeTest, ParticlesStandAnyNumber)
{
    auto* system = SceneObject::Make("fire")->AddComponent<ParticleSystem>();
    // All combinations run, with numbers that are negative, tiny, huge or not numbers at all. A
    // count must come out of each, and it stays within 100,000 even where maxParticles is the
    // largest int.
    const float numbers[] = {-1e38f, 0, 1e-9f, 3, 1e38f, NAN};
    for (float lifetime : numbers)
        for (float rate : numbers)
            for (float duration : numbers)
                for (int count : {std::numeric_limits<int>::min(), 3, std::numeric_limits<int>::max()})
                {
                    system->startLifetime = lifetime;
                    system->setRate(rate);
                    system->duration = duration;
                    system->burst = system->maxParticles = count;
                    system->setSimulationSpeed(rate);
                    system->Simulate(duration);
                    EXPECT_LE(system->particleCount(), 100'000);
                }
}

TEST_F(ShapeTest, AWideDriftIsSeen)
{
    auto* system = SceneObject::Make("fire")->AddComponent<ParticleSystem>();
    system->startLifetime = 2;
    system->startSpeed = 0;
    system->velocityOverLifetime.enabled = true;
    system->velocityOverLifetime.x = Curve::Linear(0, 20, 1, 20);
    // A steady 20 a second over a lifetime of 2 s carries a particle 40 away. Without a starting
    // speed the drift alone has to widen the reach.
    EXPECT_GE(system->reach().extents.x, 40);
}

TEST_F(ShapeTest, SpritesLinesAndMasksHaveBoundsAndDraws)
{
    AddCamera("camera");
    auto* sprite = SceneObject::Make("sprite")->AddComponent<SpriteRenderer>();
    sprite->setSprite(New<Sprite>(New<Texture>(200, 100), Rect{0, 0, 200, 100}, Vector2(0, 0)));
    // 200 x 100 pixels at 100 to a unit are 2 x 1 units, and the pivot in the corner puts the
    // middle at (1, 0.5). Flipping mirrors about the pivot, not about the middle.
    EXPECT_EQ(sprite->bounds().center, Vector3(1, 0.5f, 0));
    sprite->flipX = true;
    EXPECT_EQ(sprite->bounds().center, Vector3(-1, 0.5f, 0));
    auto* line = SceneObject::Make("line")->AddComponent<LineRenderer>();
    line->SetPositions({{0, 0, 0}, {4, 0, 0}, {4, 4, 0}});
    EXPECT_EQ(line->bounds().center, Vector3(2, 2, 0));
    auto* mask = SceneObject::Make("mask")->AddComponent<SpriteMask>();
    mask->setSprite(sprite->sprite());
    Step();
    // A mask gives no draw under its own name, and a line without positions gives none either.
    EXPECT_THAT(Drawn(), testing::UnorderedElementsAre("sprite", "line"));
    EXPECT_EQ(Find(RecordedStep::Draw, "sprite").GetTexture("_MainTex"), sprite->sprite()->texture());
    line->setPositionCount(0);
    Step();
    EXPECT_THAT(Drawn(), testing::ElementsAre("sprite"));
}

TEST_F(ShapeTest, GlyphsKeepTheirPlaceWhileTheAtlasGrows)
{
    Font* font = Resources::Load<Font>("Arial.ttf"); // as templates name it
    ASSERT_TRUE(font);
    EXPECT_EQ(font, Font::Packaged());
    EXPECT_TRUE(font->HasCharacter(U'中'));
    Glyph first = font->GetGlyph(U'中', 24);
    EXPECT_GT(first.advance, 20);
    EXPECT_EQ(first.advance, font->GetAdvance(U'中', 24));
    EXPECT_GT(font->GetGlyph(U'中', 48).advance, first.advance * 1.9f);
    EXPECT_EQ(font->GetGlyph(U' ', 24).box.width, 0);
    int height = font->texture()->height();
    // These are 1024 glyphs, enough to make the atlas higher. Texts that were laid out earlier
    // keep the places they got, so neither the first glyph nor the generation may change.
    for (char32_t character = 0x4E00; character < 0x5200; ++character)
        font->GetGlyph(character, 40);
    EXPECT_GT(font->texture()->height(), height);
    EXPECT_EQ(font->GetGlyph(U'中', 24).place, first.place);
    EXPECT_EQ(font->generation(), 0u);

    // A distance field lies around the shape, with the edge in the middle of its range.
    Glyph field = font->GetDistanceGlyph(U'I');
    auto& atlas = static_cast<const GlyphAtlas&>(*font->distanceTexture());
    auto valueAt = [&](float x, float y) {
        return atlas
            .coverage()[std::size_t(field.place.y + y) * atlas.width() + std::size_t(field.place.x + x)];
    };
    EXPECT_LT(valueAt(0, field.place.height / 2), 30);
    EXPECT_GT(valueAt(field.place.width / 2, field.place.height / 2), 128);
}

TEST_F(ShapeTest, ReadsMarkupCharacterByCharacter)
{
    std::vector<RichCharacter> characters;
    std::string_view text = "a<color=#f00>中<size=20>b</color></size><b><quad size=32 width=1.5 />";
    ReadRichText(text, true, characters);
    // The list runs over characters, markup included, and not over bytes. So the index of b is 1 +
    // 12 + 1 + 9 = 23, after two letters and two tags.
    EXPECT_EQ(characters.size(), text.size() - 2)
        << "one for each character, and one of them has three bytes";
    struct
    {
        int index;
        bool red;
        int size;
        FontStyle style;
    } cases[] = {{0, false, 0, FontStyle::Normal},
                 {13, true, 0, FontStyle::Normal},
                 {23, true, 20, FontStyle::Normal}};
    for (auto& one : cases)
    {
        const RichCharacter& character = characters[one.index];
        EXPECT_FALSE(character.isMarkup) << one.index;
        EXPECT_EQ(character.hasColor && character.color == Color32(255, 0, 0, 255), one.red) << one.index;
        EXPECT_EQ(character.size, one.size) << one.index;
    }
    EXPECT_TRUE(characters[1].isMarkup);
    auto quad = std::find_if(characters.begin(), characters.end(), [](auto& c) { return c.boxWidth > 0; });
    ASSERT_NE(quad, characters.end());
    EXPECT_EQ(quad->character, U'<');
    EXPECT_EQ(quad->size, 32);
    EXPECT_EQ(quad->boxWidth, 1.5f);

    // A lone bracket, an end without a beginning and a size that is no number are shown as plain
    // text.
    ReadRichText("1 < 2 </b> <size=x>", true, characters);
    EXPECT_TRUE(std::none_of(characters.begin(), characters.end(), [](auto& c) { return c.isMarkup; }));
    Color32 color;
    EXPECT_TRUE(ParseColor("#12345678", color));
    EXPECT_EQ(color, Color32(0x12, 0x34, 0x56, 0x78));
    EXPECT_FALSE(ParseColor("#12345", color));
}

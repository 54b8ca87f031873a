// uses client/fight
// Fights: 200 entities that the server moves over a floor of 50,000 triangles; a list of 1,000 steps, of which a tenth
// changes in each frame; a character of six parts and 60 bones that comes out of pools.

#include "bench/Hills.h"
#include "bench/Measure.h"
#include "bench/Wardrobe.h"
#include "client/assets/AssetManager.h"
#include "client/assets/DefaultAssetLoaderOptions.h"
#include "client/fight/entities/GameEntity.h"
#include "client/fight/tick/MapFtingPro.h"
#include "engine/io/Text.h"
#include "engine/objects/Frame.h"

using namespace VIrad::Scene;
using VIrad::Fight::Util::FightCallUtil;
using VIrad::Mapfting::MapFtingPro;

namespace
{
// Both the length of each simulated frame and the budget that results are divided by: a tenth of
// it is about 3.3 ms, a hundredth about 0.33 ms.
constexpr double c_frame = 1.0 / 30;

// Named apart from the frame that sends messages, so that the allocations of a frame without any
// can be counted alone.
void Step()
{
    Frame::Run(c_frame);
}

// The entities: half of them monsters, half players.

void Move(GameEntity& entity, bool isPlayer, float by)
{
    // The target is relative to where the entity stands now, not to where the last message sent
    // it.
    const Vector3 at = entity.transform()->position();
    if (isPlayer)
        entity.moveAgent()->SyncPlayer(at + Vector3(by, 0, 0), {by, 0, 0}, false);
    else
        entity.moveAgent()->SyncPointMove(at + Vector3(by, 0, 0), c_zero, false, false);
}

// The order matters: the entities are placed, run until they walk, checked for really moving, and
// only then timed. A crowd that stood still would give a fine but worthless number.
void MeasureEntities()
{
    std::vector<Ref<GameEntity>> entities;
    for (int i = 0; i < 200; ++i)
    {
        const Ref<GameEntity> entity = entities.emplace_back(New<GameEntity>("fighter"));
        entity->InitByLua("fighter", 2, "2_" + std::to_string(i));
        entity->Live(true);
        // A grid of 20 by 10, 4 apart. The division by 20 is one of integers, so it gives the row:
        // entity 45 stands at x = 5 * 4 - 40 = -20 and z = 2 * 4 - 20 = -12.
        entity->SetPosition(float(i % 20) * 4 - 40, 11, float(i / 20) * 4 - 20, false);
        entity->moveAgent()->setMoveSpeed(5);
        entity->bundAgent()->LuaScreenChange = [](bool) {};
    }
    int turn = 0;
    const auto frame = [&]
    {
        // A message each half second, to all in the same frame. Turn 15 sends them by 2.5, turn 30
        // by -2.5, so they go to and fro. 2.5 in half a second is just the speed of 5 set above.
        if (++turn % 15 == 0)
            for (std::size_t i = 0; i < entities.size(); ++i)
                Move(*entities[i], i % 2, turn / 15 % 2 ? 2.5f : -2.5f);
        Step();
    };
    // The last message falls on turn 60, so the five frames after these are in the middle of a
    // walk. At a speed of 5 they cover about 0.8, well above the 0.1 that the check asks for.
    for (int i = 0; i < 61; ++i)
        frame();
    const float before = entities[0]->transform()->position().x;
    for (int i = 0; i < 5; ++i)
        frame();
    ReportCount("entities that stand still",
                std::abs(entities[0]->transform()->position().x - before) > 0.1f ? 0 : 1, 0);
    const double seconds = SecondsFor(frame);
    std::printf("  %.0f us a frame\n", seconds * 1e6);
    Report("200 entities, against a tenth of a frame", seconds / c_frame * 10, 1);
    ReportAllocations("a frame between two messages", AllocationsOf(Step));
}

// The list, against a plain vector of as many functions.

void MeasureList()
{
    constexpr std::size_t c_steps = 1000, c_changed = 100;
    FightCallUtil list;
    std::int64_t sum = 0;
    const auto owner = New<GameEntity>("owner"); // steps hold those whom they move
    const auto step = [&sum, owner](float, float) { ++sum; };
    std::vector<std::int32_t> ids;
    // The same function type as the list takes, so the comparison leaves out the cost of the call
    // itself.
    std::vector<FightCallUtil::Step> plain(c_steps, step);
    for (std::size_t i = 0; i < c_steps; ++i)
        ids.push_back(list.AddEvent(step));
    // Shared by both lambdas. 7 and 1,000 have no common divisor, so the walk meets every place
    // once before it repeats: one run changes 0, 7, 14 to 693, and the next change is at 700.
    std::size_t at = 0;
    const auto run = [&]
    {
        for (std::size_t i = 0; i < c_changed; ++i, at = (at + 7) % c_steps)
        {
            list.Remove(ids[at]);
            // The old id is used up by Remove; keeping the new one in its place holds the list at
            // 1,000 steps for all runs.
            ids[at] = list.AddEvent(step);
        }
        list.Update(0.02f, 1);
    };
    const auto base = [&]
    {
        for (std::size_t i = 0; i < c_changed; ++i, at = (at + 7) % c_steps)
            plain[at] = step;
        for (const FightCallUtil::Step& each : plain)
            each(0.02f, 1);
    };
    // Run once before measuring, so that what only the first update costs stays out of the
    // numbers.
    run();
    Report("1,000 steps with a tenth changed, against a vector", Ratio(run, base), 4);
    // The limit of 200 allows one allocation for each step that leaves and each that joins.
    ReportAllocations("100 steps that leave and 100 that join", AllocationsOf(run), 2 * c_changed);
}

// The character.

template <class T>
void Set(Object& object, const char* field, T value)
{
    *static_cast<T*>(object.classRecord().FindProperty(field)->At(&object)) = std::move(value);
}

std::vector<Ref<SceneObject>> MakeWardrobe()
{
    constexpr int c_bones = 60;
    std::vector<Ref<SceneObject>> templates{Wardrobe::Template("man_skl")};
    std::vector<std::string> names;
    for (int i = 0; i < c_bones; ++i)
        Wardrobe::Add(templates[0], names.emplace_back("Bip001 Bone" + std::to_string(i)));
    const auto bones = New<XAvatarBoneData>();
    // Set writes through an unchecked cast, so the value's type must be exactly that of the field:
    // here a vector of strings, below a Ref and not a plain pointer.
    Set(*bones, "m_BoneNames", names);
    const Ref<Mesh> mesh = Wardrobe::Triangle();
    // The six skins share one mesh and one bone list, but each has a material of its own.
    for (int i = 0; i < 6; ++i)
    {
        SceneObject* skin = templates.emplace_back(Wardrobe::Template("skin" + std::to_string(i)));
        Set(*skin->AddComponent<XAvatarSkinned>(), "m_XAvatarBoneData", Ref(bones));
        auto* renderer = skin->AddComponent<SkinnedMeshRenderer>();
        renderer->setSharedMesh(mesh);
        renderer->setSharedMaterials({New<Material>()});
    }
    return templates;
}

void MeasureCharacter()
{
    AssetManagement::AssetManager::Instance()->Initialize(New<AssetManagement::DefaultAssetLoaderOptions>());
    const auto templates = MakeWardrobe();
    auto* avatar = SceneObject::Make("avatar")->AddComponent<XAvatar>();
    const auto dress = [&]
    {
        // Clearing first makes each run give back the parts of the run before and dress the avatar
        // anew. Skin i goes to part i + 1, so skin5 ends in part 6, the one checked below.
        avatar->Clear();
        avatar->AddPart(1, "man_skl.prefab", "skin0.prefab", -1, "");
        for (int i = 1; i < 6; ++i)
            avatar->AddPart(i + 1, "", Format("skin{0}.prefab", i), 1, "");
    };
    dress();
    const auto* last = avatar->GetPart(6)->skinnedMeshRenderer();
    // The tests stand in this order because each needs the one before: a renderer, then 60 bones,
    // then a last bone that is not null.
    ReportCount("parts that did not find their bones",
                last && last->bones.size() == 60 && last->bones[59] ? 0 : 1, 0);
    const double seconds = SecondsFor(dress);
    std::printf("  %.0f us\n", seconds * 1e6);
    Report("a character out of pools, against a hundredth of a frame", seconds / c_frame * 100, 1);
    // Pools give fresh copies: 67 objects of its own, each with a transform, a list and two control blocks, and their
    // names. An allocator that kept freed blocks took as long.
    ReportAllocations("a character out of pools", AllocationsOf(dress), 590);
}
} // namespace

int main()
{
    LocalPlayer::focusTarget = Ref(MakeHills(158)->transform());
    MapFtingPro::instance()->AwakeFight();
    // The floor and both of these calls come before the first entity is made.
    MapFtingPro::instance()->AwakeEntity();

    MeasureEntities();
    MeasureList();
    MeasureCharacter();
    Frame::Reset();
    return Verdict();
}

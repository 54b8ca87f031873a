#include "tests/client/world/WorldFixture.h"

/// Far more entities than the culling group has places for.
class CrowdTest : public WorldTest
{
protected:
    /// Whoever stands before the camera and is near enough must be seen.
    static int HiddenAmongNearest(std::size_t count)
    {
        const Vector3 eye = Manager::entityCullingGroup->referenceTransform()->position();
        std::vector<std::pair<float, const GMEntity*>> ranked;
        for (const std::int32_t id : Manager::entityMap().mList)
        {
            const GMEntity* entity = Manager::GetEntity(id);
            ranked.emplace_back(glm::distance(eye, entity->worldPosition()), entity);
        }
        std::ranges::sort(ranked);
        ranked.resize(std::min(ranked.size(), count));
        return static_cast<int>(
            std::ranges::count_if(ranked, [](const auto& one) { return !one.second->cullingVisible(); }));
    }
};

TEST_F(CrowdTest, TheNearestAreSeenAsTwoThousandComeMoveAndGo)
{
    constexpr int c_count = 2000, c_row = 20;
    constexpr std::size_t c_near = 400;
    std::vector<std::int32_t> ids;
    const auto place = [](int i) { return Vector3(float(i % c_row - c_row / 2), c_floor, float(i / c_row)); };
    const auto add = [&](int i) { ids.push_back(Add(place(i).x, place(i).z).entityId()); };
    for (int i = c_count; i-- > 0;) // the farthest come first
        add(i);
    TakeLog("AddCullingObject Sapce() failed");
    Steps(32);
    EXPECT_EQ(HiddenAmongNearest(c_near), 0);
    int seen = 0;
    for (const std::int32_t id : ids)
        seen += Manager::GetEntity(id)->cullingVisible();
    EXPECT_LE(seen, XCullingGroup::m_CapacitySize);

    // Those in front go to the back, the last come forward.
    for (int i = 0; i < c_count; ++i)
        Manager::GetEntity(ids[std::size_t(i)])->SetPosition(place(i));
    Steps(32);
    EXPECT_EQ(HiddenAmongNearest(c_near), 0);

    // Half of them are put away or go for good, and others come back.
    for (int i = 0; i < c_count; i += 2)
        i % 4 ? Manager::CacheEntity(ids[std::size_t(i)]) : Manager::DeleteEntity(ids[std::size_t(i)]);
    Steps(32);
    EXPECT_EQ(HiddenAmongNearest(c_near), 0);
    for (int i = 2; i < c_count; i += 4)
        Manager::CreateCacheEntity(2, ids[std::size_t(i)])->SetPosition(place(i));
    Steps(32);
    EXPECT_EQ(HiddenAmongNearest(c_near), 0);

    // With room for all, nobody is left out.
    for (const std::int32_t id : std::vector(Manager::entityMap().mList))
        if (Manager::entityMap().size() > c_near)
            Manager::DeleteEntity(id);
    Steps(32);
    EXPECT_EQ(HiddenAmongNearest(c_near), 0);
}

TEST_F(CrowdTest, ScriptsMayEndWhoeverLosesHisPlace)
{
    for (int i = 0; i < XCullingGroup::m_CapacitySize; ++i)
        Add(float(i % 20), 60);
    Steps(3);
    GMEntity::onVisibleEvent = [](std::int32_t id, std::int32_t, bool visible)
    {
        if (!visible && id % 2)
            Manager::DeleteEntity(id);
    };
    std::vector<std::int32_t> near;
    for (int i = 0; i < 100; ++i)
        near.push_back(Add(float(i % 10), 0).entityId());
    TakeLog("AddCullingObject Sapce() failed");
    Steps(32);
    for (const std::int32_t id : near)
        EXPECT_TRUE(!Manager::GetEntity(id) || Manager::GetEntity(id)->cullingVisible());
}

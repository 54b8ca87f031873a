#include "engine/io/Text.h"
#include "tests/client/world/WorldFixture.h"

#include <random>

using namespace RirUdero;

namespace
{
/// Plain values that scripts can read of an object, but for those that say who it is.
std::string Describe(const Counted& object)
{
    std::string text;
    for (const Class* kind = &object.classRecord(); kind; kind = kind->base())
        for (const Property& property : kind->properties())
        {
            if (!property.isField() || property.isStatic || !(property.marks & Marks::Read))
                continue;
            const void* value = property.At(const_cast<Counted*>(&object));
            const Kind type = property.type->kind;
            std::string shown;
            if (type == Kind::Bool)
                shown = ToText(*static_cast<const bool*>(value));
            else if (type == Kind::Int32)
                shown = ToText(*static_cast<const std::int32_t*>(value));
            else if (type == Kind::Float)
                shown = ToText(*static_cast<const float*>(value));
            else if (type == Kind::Text)
                shown = *static_cast<const std::string*>(value);
            else if (type == Kind::Callback)
                shown = static_cast<const CallbackBase*>(value)->empty() ? "none" : "set";
            else
                continue;
            text += std::string(property.name) + "=" + shown + "\n";
        }
    return text;
}

class RecyclingTest : public WorldTest
{
protected:
    static constexpr const char* c_uses[] = {
        "e:Move_PathPoint(30, 10, 30, false)",
        "e.joystickEnabled = true e.useAxisYMove = true e.onJoystickEvent = function() return true end",
        "e:SetVisible(E.EntityVisibleTag.Behaviour, false) e:SetVisible(E.EntityVisibleTag.Shielding, false)",
        "e.runAnimationSpeed = 3 e:Anim_StandRunBlendIndex(2, 3)",
        "e.avatarShadowQualityIndex = 2 e.shadowVisible = false e.avatarCullingIndex = 3",
        "e:Tween_SetScale(3, 3, 3, 0.5, native.Ease.Linear)",
        "e.entityName = 'x' e.moveSpeed = 99 e.movecallLevel = 2 e.nativeCtrlAnim = true e.rotactionSpeed = "
        "1",
        "e:MoveFollow_SetTarget(1, 3, 0, 1, 5, 0) e.m_FollowSafeDis = 77",
        "e.isCheck3D = true e.isCheckWater = true e.isCheckFly = true",
        "M.HUD_CreateHeadHUDObject(0, e.entityId, 'a_body_skin.prefab', 0, 0, false)",
        "local j = native.RirUdero.JumpVo() j.dir = native.Vector3(0, 0, 1) j.speedV = 5 j.upAcceleraV = -9 "
        "j.dropAcceleraV = -9 e:Move_Jump(j, true)",
        "e:Move_Pause(false) e:DirLimit_Actived(true, native.Vector2(1, 1), native.Vector2(1, 1))",
        "e:Skin_SetAvatarPart(0, 'hero_tpose.prefab', 'a_body_skin.prefab', nil, nil, nil, nil, nil, 3, nil, "
        "true)"};
};

TEST_F(RecyclingTest, AThousandLivesLeaveNothingBehind)
{
    Offer(files);
    Lua("M, E = native.RirUdero.GMEntityManager, native.RirUdero.GMEntity");
    Manager::DeleteEntity(Add(1, 1).entityId());
    const GMEntity& first = Add(1, 1);
    const std::string fresh = Describe(first);
    Manager::DeleteEntity(first.entityId());
    std::mt19937 chance(5);
    std::vector<std::int32_t> alive, cached;
    const auto take = [&](std::vector<std::int32_t>& from)
    {
        const std::size_t at = chance() % from.size();
        const std::int32_t id = from[at];
        from.erase(from.begin() + static_cast<std::ptrdiff_t>(at));
        return id;
    };
    for (int made = 0; made < 1000;)
    {
        // There is room for 512 at a time.
        const unsigned what = alive.size() > 150 ? 5 : cached.size() > 150 ? 7 : chance() % 8;
        if (what < 3 || alive.empty())
        {
            alive.push_back(
                Add(float(chance() % 40), float(chance() % 40), 1 + int(chance() % 4)).entityId());
            ++made;
        }
        else if (what < 5)
        {
            LuaState::Set("e", Ref(Manager::GetEntity(alive[chance() % alive.size()])));
            Lua(c_uses[chance() % std::size(c_uses)]);
        }
        else if (what == 5)
            EXPECT_TRUE(Manager::DeleteEntity(take(alive)));
        else if (what == 6)
        {
            cached.push_back(take(alive));
            Manager::CacheEntity(cached.back());
        }
        else if (!cached.empty())
            alive.push_back(Manager::CreateCacheEntity(2, take(cached))->entityId());
        if (chance() % 3 == 0)
            Step();
    }
    for (const std::int32_t id : alive)
        Manager::DeleteEntity(id);
    EXPECT_TRUE(Manager::entityMap().empty());
    Steps(5);

    // The next ones come out of the pools.
    for (int i = 0; i < 60; ++i)
        ASSERT_EQ(Describe(Add(1, 1)), fresh) << i;
}
} // namespace

/*
 * Checks effects from the call that plays them to their end: links and flights between two
 * transforms, effects with a lifetime, those owned by an entity, groups of effects, and what lower
 * quality leaves out. Loading takes time, so a play call returns a key first, and the tests wait
 * until the effect for that key is there before they look at it. Ended effects may be pooled, and
 * several tests play one again to see that nothing of its former use is left. The Lua globals near
 * and far are the two ends and are made anew for each test.
 */
#include "client/core/QualityManager.h"
#include "client/fight/effects/EffectLoader.h"
#include "client/fight/effects/ETQualityAgent.h"
#include "tests/client/fight/FightFixture.h"

using namespace VIrad::Fight;

namespace
{
class FightEffectsTest : public FightTest
{
protected:
    void SetUp() override
    {
        // The fixture comes first: the Lua lookup below needs the fight it awakens, and files must
        // hold the world's own entries before this one is added.
        FightTest::SetUp();
        files.push_back({"spark.prefab", R"({"children": [{"name": "light"}]})"});
        Offer(files);
        Lua("effects = native.MapftingEffectsAssets.instance");
        // The ends lie 10 apart at the same height. The link test divides that distance, so its
        // expected scales change if these places do.
        for (const auto& [name, x] : {std::pair("near", 0.0f), {"far", 10.0f}})
        {
            SceneObject* end = SceneObject::Make(name);
            end->transform()->setPosition({x, 11, 0});
            LuaState::Set(name, Ref<Transform>(end->transform()));
        }
    }
    // A missing effect reads as nil from Lua, which is also what one still loading gives. Call it
    // only for a prefab that exists, or the wait cannot succeed.
    void Load(const std::string& key)
    {
        StepUntil([&] { return Lua("return effects:GetEffect('" + key + "') ~= nil") == "true"; });
    }
};
} // namespace

TEST_F(FightEffectsTest, TheyStretchShrinkAndFlyBetweenTheirEnds)
{
    struct Link
    {
        const char* play;
        Vector3 scale;
    };
    // The ends are 10 apart and the length given is 5, so a link is stretched by 10 / 5 = 2: kind
    // 1 along z, kind 2 along y. An unknown kind such as 99 leaves the scale at 1. PlayScaleEffct
    // scales all three axes alike.
    const Link links[] = {
        {"effects:PlayLinkEffect('spark.prefab', near, far, 1, 5, 5)", {1, 1, 2}},
        {"effects:PlayLinkEffect('spark.prefab', near, far, 2, 5, 5)", {1, 2, 1}},
        {"effects:PlayScaleEffct('spark.prefab', native.Vector3(0, 0, 0), near, far)", {0.5, 0.5, 0.5}},
        {"effects:PlayScaleEffct('spark.prefab', native.Vector3(0, 0, 0), near, far, nil, 5, 30)", {1, 1, 1}},
        {"effects:PlayLinkEffect('spark.prefab', near, far, 99, 5, 5)", {1, 1, 1}}};
    int number = 0;
    for (const Link& link : links)
    {
        const std::string key = Lua("return " + std::string(link.play));
        // Keys are numbered from 1 within a fight, in the order of the calls. The first effect
        // played in this test must therefore be the first of these links.
        EXPECT_EQ(key, "spark.prefab_" + std::to_string(++number));
        Load(key);
        Step();
        Lua("shown = effects:GetEffect('" + key + "').transform");
        EXPECT_TRUE(NearlyEqual(LuaState::Get<Ref<Transform>>("shown")->localScale(), link.scale))
            << link.play;
    }
    Lua(R"(arrivals = 0
        flight = effects:PlayBezierMove("spark.prefab", near, far, 1, 0.5, function() arrivals = arrivals + 1 end))");
    Load(LuaState::Get<std::string>("flight"));
    // Ten steps are too few for a flight of 0.5 seconds, and the forty reached below are enough.
    // Checking both sides shows that the callback waits for the arrival, and that it comes once.
    Steps(10);
    EXPECT_EQ(Lua("return arrivals"), "0");
    Steps(30);
    EXPECT_EQ(Lua("return arrivals"), "1");
    EXPECT_EQ(Lua("return effects:GetEffect(flight)"), "nil");

    // Lua gives each turn of the loop its own i, so the string shows which flight called. All
    // three last 0.1 seconds and end together, and only the order of their start decides.
    Lua(R"(arrivals = ''
        for i = 1, 3 do
            effects:PlayBezierMove("spark.prefab", near, far, 1, 0.1, function() arrivals = arrivals .. i end)
        end)");
    Steps(10);
    EXPECT_EQ(Lua("return arrivals"), "123") << "in the order in which they set out";

    // Nobody sees it, but the blow that it carries is due.
    Lua("effects:PlayBezierMove('nothing.prefab', near, far, 1, 0.1, function() arrivals = 'unseen' end)");
    TakeLog("There is no asset \"nothing.prefab\"");
    Steps(10);
    EXPECT_EQ(Lua("return arrivals"), "unseen");
}

TEST_F(FightEffectsTest, TheyEndInTheirTimeAndWithWhatTheyAreTiedTo)
{
    // The last two arguments are the lifetime in seconds and the turn about y in degrees. A
    // lifetime of -1 means that time alone does not end the effect.
    const std::string brief =
        Lua("return effects:PlayEffct('spark.prefab', native.Vector3(1, 2, 3), nil, 0.5, 90)");
    const std::string endless =
        Lua("return effects:PlayEffct('spark.prefab', native.Vector3(0, 0, 0), nil, -1)");
    const std::string missing =
        Lua("return effects:PlayEffct('nothing.prefab', native.Vector3(0, 0, 0), nil, 0.5)");
    TakeLog("There is no asset \"nothing.prefab\"");
    const std::string tied = Lua("return effects:PlayLinkEffect('spark.prefab', near, far, 1, 5, -1)");
    // The brief effect was asked for earlier and from the same prefab, so waiting for the later
    // one also makes its transform available in the next line.
    Load(tied);
    Lua("shown = effects:GetEffect('" + brief + "').transform");
    const auto shown = LuaState::Get<Ref<Transform>>("shown");
    EXPECT_TRUE(NearlyEqual(shown->localPosition(), {1, 2, 3}));
    EXPECT_NEAR(shown->localEulerAngles().y, 90, 0.01);
    // The link has no end in time, so only the loss of its far end can remove it. The forty steps
    // then also outlast the 0.5 seconds of the brief and the missing one.
    Lua("far.sceneObject:DestroyNow()");
    Steps(40);
    EXPECT_FALSE(shown);
    for (const std::string& gone : {brief, missing, tied})
        EXPECT_EQ(Lua("return effects:GetEffect('" + gone + "')"), "nil") << gone;
    EXPECT_NE(Lua("return effects:GetEffect('" + endless + "')"), "nil");
    const std::string onSomebody =
        Lua("return effects:PlayEffct('spark.prefab', native.Vector3(0, 0, 0), near, -1)");
    Load(onSomebody);
    Lua("near.sceneObject:DestroyNow()");
    Step();
    EXPECT_EQ(Lua("return effects:GetEffect('" + onSomebody + "')"), "nil");
    // The old near was destroyed above, so a new one is needed for the link that follows.
    // DeleteAll takes the endless effect too, which nothing else here would have ended.
    Lua("near = native.SceneObject('near').transform effects:DeleteAll()");
    EXPECT_EQ(Lua("return effects:GetEffect('" + endless + "')"), "nil");
    // Kind 3 draws a LineRenderer. Deleting it and playing the prefab again takes it out of the
    // pool, and the plain effect must not have the line any more.
    Lua("effects:PlayLinkEffect('spark.prefab', near, near, 3)");
    Step();
    Lua("effects:DeleteAll() plain = effects:PlayEffct('spark.prefab', native.Vector3(0, 0, 0))");
    EXPECT_EQ(Lua("return effects:GetEffect(plain).transform:GetComponent('LineRenderer')"), "nil")
        << "it was a line before";
}

TEST_F(FightEffectsTest, AnEntityHasOneOfAKindOrSeveral)
{
    const Ref<GameEntity> entity = Fighter(0, 0);
    // In this test e is the effect agent and not the entity.
    LuaState::Set("e", Ref(entity->effectAgent()));
    // Without the fifth argument an entity has one effect per prefab: the second call returns the
    // same key and adds no callback. With it each call gets a key of its own, ending in __1, __2
    // and so on. The fourth argument chooses whether the effect stays in the world (true) or goes
    // along with the entity. The dropped one is removed while still loading, so its callback must
    // not come: 1 + 1 + 1 = 3.
    Lua(R"(calls = 0
        local function count() calls = calls + 1 end
        one = e:LoadEtfRes("spark.prefab", nil, count)
        e:LoadEtfRes("spark.prefab", nil, count)
        first, second = e:LoadEtfRes("spark.prefab", nil, count, false, true), e:LoadEtfRes("spark.prefab", nil, count, true, true)
        dropped = e:LoadEtfRes("spark.prefab", nil, count, false, true)
        e:RemoveEtfRes(dropped))");
    EXPECT_EQ(Lua("return one .. first .. second"), "spark.prefabspark.prefab__1spark.prefab__2");
    StepUntil([&] { return Lua("return e:GetEffect(second) ~= nil") == "true"; });
    Step();
    EXPECT_EQ(Lua("return calls"), "3") << "one call while it loads asks for nothing more";
    EXPECT_EQ(Lua("return e:GetEffect(dropped)"), "nil");
    entity->OffSetPos(5, 0, 0);
    EXPECT_EQ(Lua("return e:GetEffect(first).transform.position.x"), "5.0");
    EXPECT_EQ(Lua("return e:GetEffect(second).transform.position.x"), "0.0") << "it stays in the world";
    // The effect just removed is reused, so the callback runs inside LoadEtfRes, and 3 + 10 = 13
    // is there without a step.
    Lua("e:RemoveEtfRes(one) e:LoadEtfRes('spark.prefab', nil, function() calls = calls + 10 end)");
    EXPECT_EQ(Lua("return calls"), "13") << "at once, out of the pool";
}

TEST_F(FightEffectsTest, QualityLeavesPartsAndParticlesOut)
{
    // Each row is the level asked for and what it becomes for kind 2, kind 1 and the others. Kind
    // 2 drops by one from level 1 to 3, so that 3 becomes 2, and is left alone from 4 on. Kind 1
    // gets 1 up to level 1 and 2 above that. Others keep the level as it is.
    const std::int32_t levels[][4] = {{-1, 1, 1, -1}, {0, 1, 1, 0}, {1, 0, 1, 1}, {2, 1, 2, 2},
                                      {3, 2, 2, 3},   {4, 4, 2, 4}, {5, 5, 2, 5}};
    for (const auto& [level, ofTwo, ofOne, ofOthers] : levels)
    {
        EXPECT_EQ(EffectQuality::GetShowLevel(2, level), ofTwo) << level;
        EXPECT_EQ(EffectQuality::GetShowLevel(1, level), ofOne) << level;
        EXPECT_EQ(EffectQuality::GetShowLevel(0, level), ofOthers) << level;
    }

    SceneObject* effect = SceneObject::Make("effect");
    std::vector<SceneObject*> parts;
    // The ending of a name says from which level a part is shown, in capitals or not. The part
    // glow_slow ends in the letters low but not in _low, so it must stay on at each level.
    for (const char* name : {"glow_HIGH", "glow_mid", "glow_low", "glow_slow", "glow"})
        parts.push_back(SceneObject::Make(name, effect->transform()));
    auto* many = parts[3]->AddComponent<ParticleSystem>();
    auto* few = parts[4]->AddComponent<ParticleSystem>();
    many->maxParticles = 101;
    few->maxParticles = 49;
    struct Shown
    {
        int level;
        const char* parts;
        int many, few;
    };
    // Level 3 keeps 70 percent of the particles and lower ones half, rounded up: 101 gives 70.7
    // and so 71, 49 gives 34.3 and so 35. The share is taken from the first count and not from the
    // current one, or level 2 after level 3 would give 36 instead of 51. Level 0 shows the _low
    // part again, which level 1 hides.
    for (const Shown& shown : {Shown{4, "11111", 101, 49},
                               {3, "01111", 71, 35},
                               {2, "00111", 51, 25},
                               {1, "00011", 51, 25},
                               {0, "00111", 51, 25}})
    {
        ETQualityAgent::Show(*effect, 0, shown.level);
        std::string seen;
        for (const SceneObject* part : parts)
            seen += part->activeSelf() ? '1' : '0';
        EXPECT_EQ(seen, shown.parts) << shown.level;
        EXPECT_EQ(many->maxParticles, shown.many) << shown.level;
        EXPECT_EQ(few->maxParticles, shown.few) << shown.level;
    }
    ETQualityAgent::Show(*effect, -1, 2);
    EXPECT_EQ(many->maxParticles, 51) << "the level is the same";
    effect->GetComponent<ETQualityAgent>()->ShowByQuality(2, true);
    EXPECT_EQ(many->maxParticles, 101) << "without an owner it has all";
}

TEST_F(FightEffectsTest, AGroupReusesItsScriptsForAWhile)
{
    // Loading is reported by id after LoadRes has returned. The expected 012 reads as no report
    // inside the calls, then the ids 1 and 2.
    Lua(R"(there = {}
        group = Fight.MoreEffect()
        group.loadFunLua = function(id) there[#there + 1] = id end
        a, b = group:LoadRes("spark.prefab", nil), group:LoadRes("spark.prefab", nil)
        inside = #there)");
    StepUntil([&] { return Lua("return #there") == "2"; });
    EXPECT_EQ(Lua("return inside .. a .. b"), "012");
    Lua("group:SetPosition(a, 1, 2, 3)");
    EXPECT_EQ(Lua("return table.concat({group:GetPosition(a)}, ' ')"), "1.0 2.0 3.0");
    EXPECT_EQ(Lua("return table.concat({group:GetPosition(99)}, ' ')"), "0.0 0.0 0.0");
    // The lambda is called on the spot: it sets the Lua global and then reads it. A Ref tests
    // false once its object is destroyed, so this one can tell later whether the transform of a is
    // gone.
    const auto parked = [&]
    { return Lua("shown = group:GetTransform(a)"), LuaState::Get<Ref<Transform>>("shown"); }();
    Lua("shown:GetChild(0).localScale = native.Vector3(9, 9, 9) "
        "shown:GetChild(0):Find('light').sceneObject:SetActive(false) "
        "group:ReleaseRes(a)");
    Step();
    EXPECT_FALSE(parked) << "with all that scripts have changed";

    // For 40 seconds the next one is there at once, and is as its template.
    const Transform& waiting = *VIrad::Mapfting::MapFtingPro::instance()->effectDead();
    // Steps of a whole second: 39 stay below the limit of 40, and the 42 further down pass it.
    // Only what was released waits here, and b is still in use, so the count is 1.
    Steps(39, 1);
    EXPECT_EQ(waiting.childCount(), 1);
    Lua("c = group:LoadRes('spark.prefab', nil) shown = group:GetTransform(c):GetChild(0)");
    EXPECT_EQ(Lua("return shown.localScale.x .. ' ' .. "
                  "tostring(shown:Find('light').sceneObject.activeInHierarchy)"),
              "1.0 true");
    Lua("group:ReleaseRes(c)");
    Steps(42, 1);
    EXPECT_EQ(waiting.childCount(), 0);
    Lua("group:Dispose()");
}

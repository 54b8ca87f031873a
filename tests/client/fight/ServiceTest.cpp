/*
 * Checks services that fight scripts call, partly through Lua as a script would and partly on the
 * C++ objects. The fixture offers small prefabs and defines Lua callbacks that append to a shared
 * string, told, so a test can read which requests were answered, in what order and with which
 * object. Loading takes time, so the tests step the game until an answer arrives and then compare.
 * The remaining tests cover jump points, drawn attack areas, plane geometry and the materials of a
 * single character.
 */
#include "client/assets/GopManager.h"
#include "client/fight/entities/MapftingAssets.h"
#include "client/fight/looks/XMaterialComponent.h"
#include "client/fight/tick/FightDebugDraw.h"
#include "engine/rendering/renderers/MeshRenderer.h"
#include "tests/client/fight/FightFixture.h"

using VIrad::Scene::MapftingAssets;

namespace
{
class FightServiceTest : public FightTest
{
protected:
    void SetUp() override
    {
        FightTest::SetUp();
        files.push_back({"bar.prefab", R"({"name": "bar"})"});
        files.push_back({"ring.prefab", R"({"name": "ring"})"});
        // Offer is handed the list itself, so the two prefabs have to be in it by now.
        Offer(files);
        Lua("assets, told = Scene.MapftingAssets.instance, ''");
        // tell("first") makes a callback that adds "first", the name of what it receives and a
        // space. Without an object the name is left out, so a failed load reads "none " and still
        // counts as an answer.
        Lua("function tell(what) return function(thing) told = told .. what .. (thing and thing.name or '') "
            ".. ' ' end end");
    }
};
} // namespace

// Covers repeated, cancelled and failed requests, and then the pools behind them.
TEST_F(FightServiceTest, BarsArenasAndListsComeOnceWhenTheyAreThere)
{
    // Key "a" asks twice and only its first callback may run. "b" is cancelled before any step,
    // and "c" names a missing file, whose callback still has to run, with nothing.
    Lua(R"(assets:GetEntityHPBar("a", "bar.prefab", tell("first"))
        assets:GetEntityHPBar("a", "bar.prefab", tell("second"))
        assets:GetEntityHPBar("b", "bar.prefab", tell("cancelled"))
        assets:CancelHPLoad("b")
        assets:GetEntityHPBar("c", "no such bar", tell("none")))");
    TakeLog("There is no asset \"no such bar\"");
    // If the clone is called bar(Clone), as the ring is below, "firstbar(Clone) " has 16
    // characters and "none " has 5. The sum of 21 is the first length above 20, so the wait ends
    // when both answers are in.
    StepUntil([&] { return Lua("return #told > 20") == "true"; });
    // Further steps give an unwanted second or cancelled callback the time to arrive; without them
    // the two negative checks could pass too early.
    Steps(10);
    EXPECT_THAT(Lua("return told"),
                testing::AllOf(testing::HasSubstr("firstbar"), testing::HasSubstr("none "),
                               testing::Not(testing::HasSubstr("second")),
                               testing::Not(testing::HasSubstr("cancelled"))));
    // Here the later request replaces the earlier one, the opposite of the bars above. The ring is
    // kept in the global arena so that it can be handed back.
    Lua(R"(told = ""
        assets:GetMirrorScence("ring.prefab", tell("overtaken"))
        assets:GetMirrorScence("ring.prefab", function(ring) tell("arena")(ring) arena = ring end))");
    StepUntil([&] { return Lua("return told ~= ''") == "true"; });
    EXPECT_EQ(Lua("return told"), "arenaring(Clone) ");
    // No step lies between this request and the check, so the answer has to come at once from the
    // ring just pushed and not from a new load.
    Lua("assets:PushMirrorScence('ring.prefab', arena) told = '' assets:GetMirrorScence('ring.prefab', "
        "tell('again'))");
    EXPECT_EQ(Lua("return told"), "againring(Clone) ") << "out of the pool";

    // An empty list is answered within the call. The second list holds a duplicate and a missing
    // asset, and neither may keep its callback from running, or make it run twice.
    Lua(R"(told = ""
        assets:PreLoadMapAssets({}, tell("empty"))
        assets:PreLoadMapAssets({"bar.prefab", "no such thing", "bar.prefab", "hero_tpose.prefab"}, tell("all")))");
    EXPECT_EQ(Lua("return told"), "empty ");
    TakeLog("There is no asset \"no such thing\"");
    StepUntil([&] { return Lua("return told") == "empty all "; });
    Lua("for kind = 1, 3 do assets:PreLoadGameObject(kind, 'ring.prefab') end");
    // Kinds 1 to 3 together have to fill these three pools; which kind fills which pool is not
    // checked.
    for (const char* pool : {GopManager::RoleEffect, GopManager::Effect, GopManager::Avatar})
        StepUntil([&] { return GopManager::Instance()->TryGet(pool)->ContainsKey("ring.prefab"); });
    // Kind 4 lies beyond the kinds used above and has to be harmless. Unloading empties the Effect
    // pool but leaves RoleEffect as it was.
    Lua("assets:PreLoadGameObject(4, 'ring.prefab') assets:UnLoadAllPool()");
    EXPECT_FALSE(GopManager::Instance()->TryGet(GopManager::Effect)->ContainsKey("ring.prefab"));
    EXPECT_TRUE(GopManager::Instance()->TryGet(GopManager::RoleEffect)->ContainsKey("ring.prefab"));
}

TEST_F(FightServiceTest, JumpsAreFoundByTheirCodes)
{
    // No link with code 7 exists yet, so the answer is the zero point. This lookup also fixes what
    // the service knows of the scene, which matters after the links are made.
    EXPECT_EQ(Lua("return table.concat({assets:BezierTime(7, 1, 2)}, ' ')"), "0.0 0.0 0.0");
    for (const float x : {10.0f, 20.0f})
    {
        auto* link = SceneObject::Make("jump")->AddComponent<AutoJumpLinks>();
        link->start = SceneObject::Make("start")->transform();
        link->end = SceneObject::Make("end")->transform();
        link->end->setPosition({x, 10, 0});
        // Both links get the same code on purpose; their ends at x = 10 and x = 20 tell which one
        // is found.
        link->configCode = 7;
    }
    EXPECT_EQ(Lua("return assets:GetTargetPos(7).x"), "0.0") << "it knows the scene as it was";
    // Dropping the remembered links makes the next lookup search the scene again. Of the two
    // duplicates the one ending at x = 20 is used, and the clash is logged.
    Lua("assets:RelaseJumplinks()");
    EXPECT_EQ(Lua("return assets:GetTargetPos(7).x"), "20.0");
    TakeLog("跳跃点configCode重复 7  jump and jump");
    // The way runs from the origin to (20, 10, 0), and time 1 of 2 gives its middle, (10, 5, 0).
    EXPECT_EQ(Lua("return table.concat({assets:BezierTime(7, 1, 2)}, ' ')"), "10.0 5.0 0.0");
    EXPECT_EQ(Lua("return #assets:GetJumpPosList(7)"), "15");
}

TEST_F(FightServiceTest, AreasOfAttacksShowForAWhile)
{
    const Ref<GameEntity> attacker = Fighter(0, 0);
    LuaState::Set("one", Ref<Transform>(attacker->transform()));
    Lua("draw = native.FightDebugDraw.Instance");
    // With 7 as the first argument nothing is drawn, although the same box appears below with 8.
    Lua("draw:DrawArea(7, '[1,1,4,2]', native.Vector3(0, 10, 5), one, nil)");
    Step();
    const auto* root = FightDebugDraw::Instance()->transform();
    EXPECT_EQ(root->childCount(), 0);
    Lua("draw:DrawArea(8, '[1,1,4,2][3,2,3,2,90][3,1,3,2,90]', native.Vector3(0, 10, 5), one, nil)");
    Step();
    // Three areas are asked for but two lines appear, because one of them needs the defender,
    // which is nil here.
    ASSERT_EQ(root->childCount(), 2) << "there is no defender";
    const auto points = [&](int i) { return root->GetChild(i)->GetComponent<LineRenderer>()->positions(); };
    const std::vector<Vector3> box = points(0), circle = points(1);
    // The box is 2 wide and reaches 4 forward from the attacker. The fifth corner repeats the
    // first, so the outline is closed.
    const Vector3 corners[] = {{-1, 10, 0}, {-1, 10, 4}, {1, 10, 4}, {1, 10, 0}, {-1, 10, 0}};
    ASSERT_EQ(box.size(), 5u);
    for (std::size_t i = 0; i < box.size(); ++i)
        EXPECT_LT(glm::distance(box[i], corners[i]), 0.001) << i;
    ASSERT_EQ(circle.size(), 101u);
    for (const Vector3 point : circle)
        EXPECT_NEAR(glm::distance(point, Vector3(-2, 10, 0)), 3, 0.001);
    // Nothing asks for the removal: the lines have to vanish by themselves as time passes.
    Steps(6, 1);
    EXPECT_EQ(root->childCount(), 0);
}

TEST_F(FightServiceTest, PlaneGeometry)
{
    Lua("M, P = Fight.FightMathf2, Fight.CPoint");
    // Pairs of a Lua snippet and the text it has to return; "%.0f" rounds away small errors. The
    // second case reads a.y after the call and finds 1 instead of 2, since computeVectorAngle
    // normalises its argument in place. A zero vector gives angle 0, a point on the edge of a
    // rectangle is inside, and the last case compares values with themselves because NaN would
    // differ.
    const std::pair<const char*, const char*> cases[] = {
        {"local p = M.RotateCoordinate(P(1, 0), 0) return ('%.0f %.0f'):format(p.x, p.y)", "0 1"},
        {"local a = P(0, 2) return ('%.0f %.0f'):format(M.computeVectorAngle(P(1, 0), a), a.y)", "90 1"},
        {"return M.computeVectorAngle(P(3, 3), P(1, 1)) < 0.001", "true"},
        {"return M.computeVectorAngle(P(0, 0), P(1, 1))", "0.0"},
        {"return ('%.0f %.0f'):format(M.XYToPolarCoordinate(P(0, -1)))", "1 -90"},
        {"local p = P(0, 0) M.PolarCoordinateToXY(1, -90, p) return ('%.0f %.0f'):format(math.abs(p.x), p.y)",
         "0 -1"},
        {"return tostring(M.inRect(0, 0, 2, 2, P(2, 0))) .. tostring(M.inRect(0, 0, 2, 2, P(2.1, 0)))",
         "truefalse"},
        {"local p = M.changeAbsolute2Relative(P(1, 1), P(1, 1), P(4, 5)) return ('%.0f %.0f'):format(p.x, "
         "p.y)",
         "3 4"},
        {"local p = M.changeAbsolute2Relative(P(1, 1), P(2, 1), P(1, 1)) return p.x == p.x and p.y == p.y",
         "true"}};
    for (const auto& [source, result] : cases)
        EXPECT_EQ(Lua(source), result) << source;
}

TEST_F(FightServiceTest, MaterialsOfOneCharacterChangeAlone)
{
    files.push_back(
        {"charactar-pbr-standard.shader", R"({"shaderName": "X_Shader/C_Charactar/PBR/StandardXray"})"});
    files.push_back({"charactar-grey.shader", R"({"shaderName": "X_Shader/C_Charactar/Grey"})"});
    Offer(files);
    LoadShaders();
    // Both characters wear this one material, so a change that leaked into it would show on the
    // other character.
    const auto shared = New<Material>(Shader::Find("X_Shader/C_Charactar/PBR/Standard"));
    shared->setName("robe");
    const auto dress = [&](int renderers)
    {
        SceneObject* model = SceneObject::Make("model");
        for (int i = 0; i < renderers; ++i)
            SceneObject::Make("part", model->transform())
                ->AddComponent<MeshRenderer>()
                ->setSharedMaterial(shared);
        // The order is set before Initialize, and this 3 has to come back once the character's own
        // shader is restored.
        model->GetComponentInChildren<Renderer>()->sortingOrder = 3;
        auto* component = model->AddComponent<XMaterialComponent>();
        component->Initialize();
        return component;
    };
    XMaterialComponent *one = dress(1), *two = dress(2);
    const auto worn = [](const XMaterialComponent* of)
    { return of->sceneObject()->GetComponentInChildren<Renderer>()->material(); };
    const auto shader = [&](const XMaterialComponent* of) { return worn(of)->shader()->name(); };
    const std::string own = shared->shader()->name();

    // An empty name with a suffix means the character's own shader name plus that suffix. The
    // change also moves the render queue to 1999 and the sorting order to 0.
    EXPECT_TRUE(one->UpdateMaterialShader("", "Xray"));
    EXPECT_EQ(shader(one), own + "Xray");
    EXPECT_EQ(worn(one)->renderQueue(), 1999);
    EXPECT_EQ(one->sceneObject()->GetComponentInChildren<Renderer>()->sortingOrder, 0);
    EXPECT_EQ(shader(two), own);
    EXPECT_TRUE(one->UpdateMaterialShader("X_Shader/C_Charactar/Grey", ""));
    EXPECT_EQ(shader(one), "X_Shader/C_Charactar/Grey");
    // False means that nothing changed: the first name is unknown, the second is the shader
    // already worn.
    EXPECT_FALSE(two->UpdateMaterialShader("no such shader", ""));
    EXPECT_FALSE(two->UpdateMaterialShader(own, ""));
    // With both arguments empty, the original shader, queue and sorting order return.
    EXPECT_TRUE(one->UpdateMaterialShader("", ""));
    EXPECT_EQ(shader(one), own);
    EXPECT_EQ(worn(one)->renderQueue(), shared->renderQueue());
    EXPECT_EQ(one->sceneObject()->GetComponentInChildren<Renderer>()->sortingOrder, 3);

    // 0xFF00FF00 is opaque green and is read back as (0, 1, 0, 1). The colour 0 further down
    // switches the effect off again.
    for (XMaterialComponent* of : {one, two})
        of->UpdateMaterialColor(1, 0xFF00FF00);
    EXPECT_TRUE(worn(one)->IsKeywordEnabled("_MULTICOLOR"));
    EXPECT_EQ(worn(one)->GetColor("_MultiColorG"), Color(0, 1, 0, 1));
    EXPECT_FALSE(worn(two)->IsKeywordEnabled("_MULTICOLOR")) << "it has several renderers";
    one->UpdateMaterialColor(1, 0);
    EXPECT_FALSE(worn(one)->IsKeywordEnabled("_MULTICOLOR"));
    EXPECT_FALSE(shared->IsKeywordEnabled("_MULTICOLOR"));

    struct Case
    {
        int level;
        bool isUi, isAutomatic;
        const char* keyword;
    };
    // The same level gives different results: 3 is high in the UI but middle with foceLowQuality
    // set, and 5 without either flag is still low.
    for (const Case& each : {Case{3, true, false, "_QUALITY_HIGH"},
                             {2, true, false, "_QUALITY_MIDDLE"},
                             {5, false, false, "_QUALITY_LOW"},
                             {4, false, true, "_QUALITY_HIGH"},
                             {3, false, true, "_QUALITY_MIDDLE"},
                             {2, false, true, "_QUALITY_LOW"}})
    {
        QualityManager::SetCustomQuality(XAvatarPartMaterialQuality::GLOBAL_AVATAR_QUALITY,
                                         QualityManager::QualityLevel(each.level), false);
        one->uiShow = each.isUi;
        one->foceLowQuality = each.isAutomatic;
        one->UpdateMaterialKeyword();
        std::string enabled;
        // Joining the names of the enabled keywords makes the comparison fail when two are on at
        // once, as well as when none is.
        for (const char* keyword : {"_QUALITY_HIGH", "_QUALITY_MIDDLE", "_QUALITY_LOW"})
            enabled += worn(one)->IsKeywordEnabled(keyword) ? keyword : "";
        EXPECT_EQ(enabled, each.keyword) << each.level << each.isUi << each.isAutomatic;
    }
    // Reset has to give back the very same shared material, not an equal copy.
    one->Reset();
    EXPECT_EQ(one->sceneObject()->GetComponentInChildren<Renderer>()->sharedMaterial(), shared);
}

/*
 * Checks what floats above fighters and over the screen during a fight: health bars, damage
 * numbers and the column of gains. Each test puts widgets on the canvas, most bind them to a
 * fighter, and then steps the game and compares places, sizes and transparency. Some elements out
 * of use are moved far away instead of being removed, so the helpers that collect visible texts go
 * by position. Several tests also take the fighter away, since a widget may outlive what it
 * follows.
 */
#include "client/fight/texts/EntityHead.h"
#include "client/fight/texts/Ft_ExpShow.h"
#include "client/fight/texts/Ft_HUDText.h"
#include "engine/ui/Canvas.h"
#include "tests/client/fight/FightFixture.h"
#include "tests/engine/ui/UIFixture.h"

using namespace VIrad;
using VIrad::Scene::EntityHead;

namespace
{
// Stacks the UI fixture on the fight fixture, because these widgets need a canvas and fighters in
// the same scene.
class FightTextsTest : public UITestOf<FightTest>
{
protected:
    void SetUp() override
    {
        UITestOf<FightTest>::SetUp();
        // The number template carries an XTextMesh, the component that the HUD texts look for in
        // their prefab.
        files.push_back({"number.prefab",
                         R"({"name": "number", "rect": {}, "components": [{"type": "XGUI::XTextMesh"}]})"});
        Offer(files);
        eye = Scenes::FindObject("Main Camera")->GetComponent<Camera>();
    }

    // Belongs to the scene and not to the fixture; it is looked up again for each test.
    Camera* eye = nullptr;
};
} // namespace

TEST_F(FightTextsTest, ABarGoesToTheAnchorWhenItsBoneEnds)
{
    auto& bar = Add<EntityHead>("bar");
    bar.SceneCamera = eye;
    const Ref<GameEntity> entity = Fighter(0, 0);
    LuaState::Set("a", Ref(entity->avatarAgent()));
    Lua("a:LoadPartAsyncLua(1, 'hero_tpose.prefab', '')");
    StepUntil([&] { return entity->avatarAgent()->DonePart(1); });
    // The bar hangs on a bone of the model. Loading another model into the same part takes that
    // bone away while the bar still follows it.
    bar.SetTarget(entity->avatarAgent()->GetBone(1, "Hand"));
    Lua("a:LoadPartAsyncLua(1, 'rider_tpose.prefab', '')");
    // DonePart takes only the part's number, so this waits for the new file by name.
    StepUntil([&] { return entity->avatarAgent()->HadPart(1, "rider_tpose.prefab"); });
    entity->SetPosition(5, c_floor, 5, false);
    Steps(2);
    // With its bone gone the bar moves over to the fighter's own anchor and follows it to the new
    // place.
    EXPECT_EQ(bar.target(), entity->HeadBarTransfrom());
    EXPECT_LT(glm::distance(bar.transform()->position(), entity->HeadBarTransfrom()->position()), 0.001);
    const Vector3 last = bar.transform()->position();
    // Once the fighter is cleaned up, the bar keeps its last place instead of jumping elsewhere.
    entity->CSClean();
    Step();
    EXPECT_EQ(bar.transform()->position(), last);
}

TEST_F(FightTextsTest, ABarFollowsItsFighterAndFadesFarAway)
{
    auto& fill = Add<Image>("fill", {200, 10});
    auto& trail = Add<Image>("trail", {200, 10});
    auto& marker = Add<Image>("marker", {4, 10});
    auto& bar = Add<EntityHead>("bar");
    bar.fill = &fill;
    bar.trail = &trail;
    bar.marker = &marker;
    bar.SceneCamera = eye;
    const Ref<GameEntity> entity = Fighter(0, 0);
    bar.SetTarget(entity->transform());
    struct Far
    {
        float distance, size, alpha;
    };
    // The scale grows with distance, 1 at 10 and 1.8 at 18, and then stays there. The bar is still
    // opaque at 18, half faded at 35.6 and invisible at 50.
    for (const Far& far : {Far{10, 1, 1}, {18, 1.8f, 1}, {35.6f, 1.8f, 0.5f}, {50, 1.8f, 0}})
    {
        const Vector3 place = eye->transform()->position() + eye->transform()->forward() * far.distance;
        entity->SetPosition(place.x, place.y, place.z, false);
        Step();
        EXPECT_LT(glm::distance(bar.transform()->position(), place), 0.001) << far.distance;
        EXPECT_NEAR(bar.transform()->localScale().x, far.size, 0.01) << far.distance;
        EXPECT_NEAR(bar.GetComponent<CanvasGroup>()->alpha, far.alpha, 0.01) << far.distance;
    }
    // 30 of 100 fills 0.3 at once and puts the marker at 0.3 * 200 = 60. The trail starts near
    // full and needs further steps to come down to 0.3.
    bar.SetCurMax(30, 100, true, false);
    EXPECT_NEAR(fill.fillAmount(), 0.3, 0.001);
    EXPECT_NEAR(marker.rectTransform()->anchoredPosition().x, 60, 0.01);
    EXPECT_GT(trail.fillAmount(), 0.9);
    Steps(60);
    EXPECT_NEAR(trail.fillAmount(), 0.3, 0.01);
    // An empty or a full bar shows no marker. Either the object or its component may be switched
    // off, so both are looked at.
    for (const float none : {0.0f, 1.0f})
    {
        bar.SetShare(none, false);
        EXPECT_FALSE(marker.sceneObject()->activeInHierarchy() && marker.enabled()) << none;
    }
    // A maximum of 0 has to give an empty bar and not the result of a division by zero.
    bar.SetCurMax(1, 0, false, true);
    EXPECT_EQ(fill.fillAmount(), 0);

    bar.Hide();
    Step();
    // A hidden bar shows in its position, far to the left; Show has to bring it back to the
    // fighter.
    EXPECT_LT(bar.transform()->localPosition().x, -4000);
    bar.Show();
    Step();
    EXPECT_LT(glm::distance(bar.transform()->position(), PlaceOf(entity)), 0.001);
    entity->CSClean();
    Steps(2);
    EXPECT_FALSE(bar.target());
}

TEST_F(FightTextsTest, NumbersFloatInTheirDirectionAndFade)
{
    auto& manager = Add<Ft_HUDTextManager>("texts", {1280, 720});
    auto& style = Add<Ft_HUDText>("hit", {1280, 720}, {0, 0}, manager.transform());
    style.nName = "hit";
    style.fontPrefabName = "number.prefab";
    style.quickness = 1;
    style.fadeDelay = 1;
    style.fadeSpeed = 100;
    const Ref<GameEntity> entity = Fighter(0, 0);
    Step();
    manager.Create("hit", "0", "2_7", 1, 1, "");
    // Calls made before the prefab has loaded may produce no text, so the request is repeated
    // until one exists.
    StepUntil(
        [&]
        {
            manager.Create("hit", "0", "2_7", 1, 1, "");
            return style.sceneObject()->GetComponentInChildren<Ft_Text>() != nullptr;
        });
    // After CleanAll the style takes no numbers until Show, so "hidden" must not appear. The next
    // two fail for an unknown fighter and an unknown style.
    style.CleanAll();
    manager.Create("hit", "hidden", "2_7", 1, 1, "");
    style.Show();
    manager.Create("hit", "nobody", "no id", 1, 1, "");
    manager.Create("miss", "no style", "2_7", 1, 1, "");

    const auto texts = [&]
    {
        // Texts are keyed by what they say, so two equal ones would count as one. Those 5000 or
        // more from the middle are parked and left out.
        std::map<std::string, Vector3> places;
        for (const Ref<Component>& text :
             style.sceneObject()->GetComponentsInChildren(ClassOf<XGUI::XTextMesh>()))
            if (const Vector3 place = text->transform()->localPosition(); std::abs(place.y) < 5000)
                places[static_cast<XGUI::XTextMesh&>(*text).text()] = place;
        return places;
    };
    EXPECT_TRUE(texts().empty());
    // Each number shows its own movement code, which lets the result be looked up by text. Code 77
    // has no direction and has to stand still.
    for (const int movement : {1, 2, 3, 4, 5, 6, 7, 8, 77})
        manager.Create("hit", std::to_string(movement), "2_7", 1.25f, movement, "");
    Step();
    const auto from = texts();
    ASSERT_EQ(from.size(), 9u);
    Steps(20);
    const auto to = texts();
    const std::map<std::string, std::pair<int, int>> ways = {{"1", {0, 1}},   {"2", {0, -1}}, {"3", {-1, 0}},
                                                             {"4", {1, 0}},   {"5", {-1, 1}}, {"6", {1, 1}},
                                                             {"7", {-1, -1}}, {"8", {1, -1}}, {"77", {0, 0}}};
    // Movement of up to 1 unit counts as standing still.
    const auto sign = [](float way) { return way > 1 ? 1 : way < -1 ? -1 : 0; };
    for (const auto& [text, way] : ways)
        EXPECT_EQ(std::pair(sign(to.at(text).x - from.at(text).x), sign(to.at(text).y - from.at(text).y)),
                  way)
            << text;
    // At scale 1.25 a size of 50 would become 62.5, which rounds to the even 62 and not to 63.
    EXPECT_EQ(style.sceneObject()->GetComponentInChildren<XGUI::XTextMesh>()->fontSize(), 62)
        << "halves to even";
    // By now 56 steps have passed since the numbers were made and all nine remain; after 45 more
    // they have faded.
    Steps(35);
    EXPECT_EQ(texts().size(), 9u);
    Steps(45);
    EXPECT_TRUE(texts().empty()) << "faded after 1.9 seconds";
    // Movement 4 goes sideways, so the height should hold even while the text moves.
    manager.Create("hit", "last", "2_7", 1, 4, "");
    Step();
    const float height = texts().at("last").y;
    entity->Dead();
    Step();
    EXPECT_NEAR(texts().at("last").y, height, 1) << "the last blow's stays where it fell";
    entity->Live(true);
    manager.Create("hit", "again", "2_7", 1, 4, "");
    entity->CSClean();
    Steps(3);
    EXPECT_TRUE(texts().empty()) << "its fighter has gone";

    style.fontPrefabName = "hero_tpose.prefab";
    const Ref<GameEntity> other = Fighter(0, 0);
    // Counted before the faulty template is used, so that repeated failures show up as extra
    // children.
    const std::int32_t parked = style.transform()->childCount();
    for (int i = 0; i < 10; ++i, Step())
        manager.Create("hit", "1", "2_7", 1, 1, "");
    EXPECT_LE(style.transform()->childCount(), parked) << "a template without a text leaves nothing behind";
    TakeLog("hero_tpose.prefab has no XGUI::XTextMesh");
}

TEST_F(FightTextsTest, GainsRiseInAColumn)
{
    auto& column = Add<Ft_ExpShow>("gains", {300, 400});
    auto& pattern = Add<XGUI::XTextMesh>("gain", {300, 30}, {0, 0}, column.transform());
    pattern.AddComponent<Ft_ExpText>();
    pattern.AddComponent<GradientEffect>();
    column.m_template = pattern.sceneObject();
    column.m_textParent = column.transform();
    Step();
    // Joins the visible gains in child order and also checks that neighbours keep the column's
    // gap, with 0.1 allowed for rounding. Entries at 1500 or higher are out of use.
    const auto shown = [&]
    {
        std::string texts;
        std::vector<float> heights;
        for (const Ref<Component>& text :
             column.sceneObject()->GetComponentsInChildren(ClassOf<Ft_ExpText>()))
            if (auto& gain = static_cast<Ft_ExpText&>(*text); gain.place().y < 1500)
            {
                texts += gain.text();
                heights.push_back(gain.place().y);
            }
        for (std::size_t i = 1; i < heights.size(); ++i)
            EXPECT_GE(heights[i - 1] - heights[i], column.gap - 0.1f);
        return texts;
    };
    for (const char* text : {"a", "b", "c"})
        column.Create(text, 0.2f, "#ff0000", "");
    EXPECT_EQ(shown(), "");
    // The steps add up: "a" shows after 2, "b" by 11, "c" by 21. All three still stand at 61, "a"
    // has gone by 72 and the column is empty by 102.
    for (const auto& [steps, texts] :
         {std::pair(2, "a"), {9, "ab"}, {10, "abc"}, {40, "abc"}, {11, "bc"}, {30, ""}})
    {
        Steps(steps);
        EXPECT_EQ(shown(), texts) << Clock::gameTime();
    }
    // "d" was accepted before Hide and still appears, while a gain created afterwards is dropped.
    column.Create("d", 0.2f, "", "");
    column.Hide();
    column.Create("ignored", 0.2f, "", "");
    Steps(20);
    EXPECT_EQ(shown(), "d");
    // The entries used before were red, so an empty colour has to reset the gradient to white.
    for (const Ref<Component>& colors :
         column.sceneObject()->GetComponentsInChildren(ClassOf<GradientEffect>()))
        EXPECT_EQ(static_cast<GradientEffect&>(*colors).topColor(), c_white) << "not that of the one before";
}

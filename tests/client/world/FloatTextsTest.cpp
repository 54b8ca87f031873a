/*
 * Creates floating numbers through the manager and reads back which of them the canvas shows. The
 * fixture offers a prefab written as JSON, has it loaded under a canvas of its own and waits until
 * its text is there; the tests then step the clock and look at the text components below `screen`.
 * The first argument of HUDFloat_Create picks the style: 0 starts to fade after 0.5 seconds, 1
 * after 0.8. The last one is checked against the layer that HUDFloat_ChangeLayer sets.
 */
#include "client/gui/texts/XTextMesh.h"
#include "client/world/displays/HUDTextGroup.h"
#include "engine/objects/Clock.h"
#include "engine/ui/Canvas.h"
#include "tests/client/Absurd.h"
#include "tests/client/world/WorldFixture.h"

using XGUI::XTextMesh;

/// Numbers over who is hurt, and over who is healed.
class FloatTextsTest : public WorldTest
{
protected:
    // References go by the names of children in this same prefab. `actives` points to the node
    // "texts", whose number of children the first test compares; the two groups differ in their
    // delay, 0.5 against 0.8, which lets one number fade while the other is still whole.
    static constexpr const char* c_texts = R"({
        "rect": {"sizeDelta": [800, 600]},
        "components": [{"type": "RirUdero::HUDFloatRoot",
                        "fields": {"actives": {"ref": "texts"}, "defaultSource": {"ref": "text"}}}],
        "children": [
            {"name": "texts", "rect": {}},
            {"name": "text", "rect": {"sizeDelta": [240, 70]}, "components": [{"type": "XGUI::XTextMesh"}]},
            {"name": "hurt", "rect": {}, "components": [{"type": "HUDTextGroup", "fields": {
                "yAcceleration": 1, "speedCurve": [[0, 32], [0.6, 6]], "fadeDelayTime": 0.5, "fadeSpeed": 180}}]},
            {"name": "healed", "rect": {}, "components": [{"type": "HUDTextGroup", "fields": {
                "yAcceleration": 1, "fadeDelayTime": 0.8, "fadeSpeed": 180}}]}]})";

    void SetUp() override
    {
        WorldTest::SetUp();
        files.push_back({"texts.prefab", c_texts});
        // The prefab has to be on offer before HUDFloat_Initialize asks for it by name. It arrives
        // some steps later, hence the wait for the first text.
        Offer(files);
        screen = SceneObject::Make("screen");
        screen->AddComponent<Canvas>();
        Manager::HUDFloat_Initialize(screen->transform(), "texts.prefab");
        WaitUntil([&] { return screen->GetComponentInChildren<XTextMesh>(); });
    }
    /// "-25 +3": those in sight.
    std::string Shown() const
    {
        std::string all;
        screen->ForEachInChildren<XTextMesh>(false,
                                             [&](const XTextMesh& text)
                                             {
                                                 // A text counts as in sight while it has words and
                                                 // stands to the right of -9999 on x. One that is
                                                 // emptied, or moved further left than that, is left
                                                 // out although its object is still there.
                                                 if (!text.text().empty() &&
                                                     text.transform()->localPosition().x > -9999)
                                                     all += (all.empty() ? "" : " ") + text.text();
                                             });
        return all;
    }

    SceneObject* screen = nullptr;
};

TEST_F(FloatTextsTest, NumbersRiseFadeAndAreUsedAgain)
{
    const std::int32_t id = Add(0, 0).entityId();
    Manager::HUDFloat_Create(0, "-25", id, 1, 0, 0);
    Step();
    EXPECT_EQ(Shown(), "-25");
    XTextMesh* text = nullptr;
    screen->ForEachInChildren<XTextMesh>(false,
                                         [&](XTextMesh& one) { text = one.text() == "-25" ? &one : text; });
    const float low = text->transform()->localPosition().y;
    // Ten steps of 0.03 make 0.3 seconds, short of the 0.5 after which this style fades: the
    // number has risen but is still opaque.
    Steps(10, 0.03);
    EXPECT_GT(text->transform()->localPosition().y, low + 20);
    EXPECT_EQ(text->alpha(), 1);

    Manager::HUDFloat_Create(1, "+3", id, 1, 0, 0);
    // Twenty more steps add 0.6 seconds. The first number is now about 0.9 old, past its 0.5, and
    // the second 0.6, short of its 0.8. Both still count as shown, since fading alone does not
    // take a text out of Shown().
    Steps(20, 0.03); // the first begins to fade after half a second, the second later
    EXPECT_LT(text->alpha(), 1);
    EXPECT_EQ(Shown(), "-25 +3");
    Manager::DeleteEntity(id); // numbers stay where their entity was
    Steps(60, 0.03);
    EXPECT_EQ(Shown(), "");

    // Counted while nothing is in sight. If the next number leaves the count as it is, it has
    // taken over a text object that was already there.
    const auto count = screen->transform()->GetChild(0)->Find("texts")->childCount();
    Manager::HUDFloat_Create(0, "-1", Add(1, 1).entityId(), 1, 0, 0);
    Step();
    EXPECT_EQ(Shown(), "-1");
    EXPECT_EQ(screen->transform()->GetChild(0)->Find("texts")->childCount(), count);
}

TEST_F(FloatTextsTest, TheNextScreenHasThemThoughTheLastOneEndedTooEarly)
{
    Destroy(screen);
    Step();
    // Two screens are destroyed directly after they have asked for the prefab, with no step in
    // between, so nothing can have been waited for on their behalf. The third one must still get
    // its texts.
    for (const bool isLast : {false, false, true})
    {
        screen = SceneObject::Make("screen");
        screen->AddComponent<Canvas>();
        screen->SetActive(false); // until all is there that it shows
        Manager::HUDFloat_Initialize(screen->transform(), "texts.prefab");
        if (!isLast)
            Destroy(screen);
    }
    // The screen is switched off here, so the search has to take in inactive objects; Shown()
    // below leaves them out, which is why the screen is switched on first.
    WaitUntil([&] { return screen->GetComponentInChildren<XTextMesh>(true); });
    screen->SetActive(true);
    Manager::HUDFloat_Create(0, "-1", Add(0, 0).entityId(), 1, 0, 0);
    Step();
    EXPECT_EQ(Shown(), "-1");
}

TEST_F(FloatTextsTest, NothingFloatsWithoutAStyleALayerOrAnEntity)
{
    // The texts differ so that a failure tells which call got through. Styles -1 and 2 lie on
    // either side of the two that exist, "c" names layer 1 while that is not the current one, and
    // 12345 is no entity here. "e" repeats the call of "c" after the change of layer.
    const std::int32_t id = Add(0, 0).entityId();
    Manager::HUDFloat_Create(-1, "a", id, 1, 0, 0);
    Manager::HUDFloat_Create(2, "b", id, 1, 0, 0);
    Manager::HUDFloat_Create(0, "c", id, 1, 0, 1);
    Manager::HUDFloat_Create(0, "d", 12345, 1, 0, 0);
    Step();
    EXPECT_EQ(Shown(), "");
    Manager::HUDFloat_ChangeLayer(screen->transform(), 1);
    Manager::HUDFloat_Create(0, "e", id, 1, 0, 1);
    Step();
    EXPECT_EQ(Shown(), "e");
}

TEST_F(FloatTextsTest, SurviveWhateverScriptsSend)
{
    Absurd::Learn();
    // The string is raw, so it is Lua that turns \xff\xfe into two bytes that are not valid UTF-8.
    // In say(), the first call takes any number as its style, and the second takes 0 or 1, so that
    // odd texts also reach a style that exists.
    Lua(R"(
        M = native.RirUdero.GMEntityManager
        for _, text in ipairs({"-25", "+3<sprite=0>", "<color=", "\xff\xfe", string.rep("9", 5000)}) do table.insert(texts, text) end
        callbacks = {function() end, function() error('careless') end}
        function float(seed, root)
            begin(seed)
            add(root, 'RirUdero::HUDFloatRoot')
            entity = M.CreateEntity(2)
            entity:SetPosition(0, 10, 0)
            know(entity.transform, 'Transform') know(entity.gameObject, 'SceneObject') know(root.transform, 'Transform')
        end
        function say()
            M.HUDFloat_Create(give('number'), any(texts), entity.entityId, give('number'), 0, 0)
            M.HUDFloat_Create(math.random(0, 1), any(texts), entity.entityId, give('number'), 0, 0)
        end)");
    constexpr int c_rounds = 60;
    for (int seed = 1; seed <= c_rounds; ++seed)
    {
        SCOPED_TRACE(seed);
        // A copy that is spoilt in each round, beside the manager's own.
        SceneObject* copy = Instantiate(screen->transform()->GetChild(0)->sceneObject(), screen->transform());
        // Holds the groups of the copy and those of the manager's own root. As they are Refs, the
        // loop below can ask whether a group is still there before it updates it.
        std::vector<Ref<HUDTextGroup>> groups;
        copy->ForEachInChildren<HUDTextGroup>(true,
                                              [&](HUDTextGroup& group) { groups.emplace_back(&group); });
        screen->transform()->GetChild(0)->sceneObject()->ForEachInChildren<HUDTextGroup>(
            true, [&](HUDTextGroup& group) { groups.emplace_back(&group); });
        LuaState::Set("root", Ref(copy->GetComponentInChildren<RirUdero::HUDFloatRoot>(true)));
        Lua("float(" + std::to_string(seed) + ", root)");
        for (const Ref<HUDTextGroup>& group : groups)
        {
            LuaState::Set("group", group);
            Lua("add(group, 'HUDTextGroup') know(group.speedCurve, 'Curve')");
        }
        for (int i = 0; i < 12; ++i)
        {
            // pcall keeps an error raised in say() from ending the round.
            Lua("pcall(say) strike(10)");
            for (const Ref<HUDTextGroup>& group : groups)
                if (group)
                    group->XUpdate(0.02f, static_cast<float>(Clock::gameTime()));
            // The sixth of the twelve steps lasts two seconds, so each round also has one very
            // slow frame.
            Step(i == 5 ? 2 : 0.02);
            screen->ForEachInChildren<XTextMesh>(true,
                                                 [&](const XTextMesh& text)
                                                 {
                                                     EXPECT_TRUE(
                                                         IsFinite(text.transform()->localPosition()) &&
                                                         IsFinite(text.transform()->localScale()))
                                                         << Lua("return table.concat(history, ' ')");
                                                 });
        }
        Destroy(copy);
        Manager::DeleteEntity(Manager::entityMap().empty() ? 0 : Manager::entityMap().mList.back());
        // The number of lines is read once, before the first call, so the loop ends after that
        // many calls however the log changes meanwhile.
        for (std::size_t lines = log().size(); lines > 0; --lines)
            TakeLog("");
    }
}

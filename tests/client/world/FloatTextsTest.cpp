#include "client/gui/texts/XTextMesh.h"
#include "engine/ui/Canvas.h"
#include "tests/client/world/WorldFixture.h"

using XGUI::XTextMesh;

/// The demo's own template: numbers over who is hurt, and over who is healed.
class FloatTextsTest : public WorldTest
{
protected:
    void SetUp() override
    {
        WorldTest::SetUp();
        constexpr const char* c_template = "GUI_Float_Texts.prefab";
        files.push_back({c_template, *Files::ReadText(std::string("content/demo/gui/") + c_template)});
        Offer(files);
        screen = SceneObject::Make("screen");
        screen->AddComponent<Canvas>();
        Manager::HUDFloat_Initialize(screen->transform(), c_template);
        WaitUntil([&] { return screen->GetComponentInChildren<XTextMesh>(); });
    }
    /// "-25 +3": those in sight.
    std::string Shown() const
    {
        std::string all;
        screen->ForEachInChildren<XTextMesh>(false,
                                             [&](const XTextMesh& text)
                                             {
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
    Steps(10, 0.03);
    EXPECT_GT(text->transform()->localPosition().y, low + 20);
    EXPECT_EQ(text->alpha(), 1);

    Manager::HUDFloat_Create(1, "+3", id, 1, 0, 0);
    Steps(20, 0.03); // the first begins to fade after half a second, the second later
    EXPECT_LT(text->alpha(), 1);
    EXPECT_EQ(Shown(), "-25 +3");
    Manager::DeleteEntity(id); // numbers stay where their entity was
    Steps(60, 0.03);
    EXPECT_EQ(Shown(), "");

    const auto count = screen->transform()->GetChild(0)->Find("texts")->childCount();
    Manager::HUDFloat_Create(0, "-1", Add(1, 1).entityId(), 1, 0, 0);
    Step();
    EXPECT_EQ(Shown(), "-1");
    EXPECT_EQ(screen->transform()->GetChild(0)->Find("texts")->childCount(), count);
}

TEST_F(FloatTextsTest, NothingFloatsWithoutAStyleALayerOrAnEntity)
{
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

/*
 * Builds the same kinds of widgets in two ways, from a JSON template and from a Lua script, and
 * checks that both arrive with the right values. The template is read once, instantiated below the
 * canvas and searched by path. The script works on objects made through native, and keeps them in
 * globals so that later calls of Lua can read them.
 */
#include "engine/ui/Button.h"
#include "engine/ui/GridLayoutGroup.h"
#include "engine/ui/Text.h"
#include "tests/engine/ui/UIFixture.h"
#include "tests/support/Bundles.h"

/// What content files and scripts can say of the interface.
class ContentTest : public UITest
{
};

TEST_F(ContentTest, TemplatesHoldWholeScreens)
{
    Ref<SceneObject> page = TemplateFromJson(R"({
        "rect": {"anchorMin": [0, 0], "anchorMax": [1, 1], "sizeDelta": [0, 0], "pivot": [0, 1]},
        "components": [{"type": "Image", "fields": {"color": [1, 0, 0, 0.5], "type": "Sliced"}}],
        "children": [
            {"name": "panel", "rect": {"sizeDelta": [400, 300], "pivot": [0, 1]}, "children": [{"name": "inner", "rect": {}}]},
            {"name": "title", "rect": {"anchorMin": [0, 1], "anchorMax": [0, 1], "pivot": [0, 1]},
             "components": [{"type": "Text", "fields": {"text": "Title", "fontSize": 30, "alignment": "MiddleCenter"}}]},
            {"name": "grid", "rect": {"anchoredPosition": [10, 20]},
             "components": [{"type": "GridLayoutGroup", "fields": {"cellSize": [20, 30], "padding": {"left": 5}}}]},
            {"name": "button", "rect": {},
             "components": [{"type": "Image"}, {"type": "Button", "fields": {
                 "pressedColor": [0, 0, 0, 1], "onClick": [{"target": {"ref": "title"}, "operation": "SetActive"}]}}]}
        ]})");
    // The root's anchors span its parent and its size delta is zero, so the copy takes the full
    // 1280 by 720 of the canvas. Its size thus comes from the parent it is given here.
    SceneObject* copy = Instantiate(page, canvas->transform());
    Step();
    auto find = [&](const char* path) { return copy->transform()->Find(path)->sceneObject(); };
    EXPECT_EQ(RectTransform::Of(copy->transform())->size(), Vector2(1280, 720));
    EXPECT_EQ(copy->GetComponent<Image>()->color(), (Color{1, 0, 0, 0.5f}));
    auto* title = find("title")->GetComponent<Text>();
    EXPECT_EQ(title->text() + std::to_string(title->fontSize()), "Title30");
    // In the upper left corner, where its anchors and pivot put it.
    EXPECT_EQ(title->rectTransform()->anchoredPosition(), Vector2(0, 0));
    // Corner 1 is the upper left one. In world space y grows upwards, so the top of the screen
    // lies at 720.
    EXPECT_EQ(title->rectTransform()->worldCorners()[1], Vector3(0, 720, 0));
    EXPECT_EQ(RectTransform::Of(find("panel/inner")->transform())->anchoredPosition(), Vector2(0, 0));
    // The template names a single side of the padding, which shows that an object may be given in
    // part.
    EXPECT_EQ(find("grid")->GetComponent<GridLayoutGroup>()->padding().left, 5);
    EXPECT_EQ(RectTransform::Of(find("grid")->transform())->anchoredPosition(), Vector2(10, 20));
    // The template gives the button no target graphic, so it takes the Image on its own object.
    EXPECT_EQ(find("button")->GetComponent<Button>()->targetGraphic(), find("button")->GetComponent<Image>());
}

TEST_F(ContentTest, ScriptsBuildAndReadTheInterface)
{
    LuaState::Set("canvas", Ref<Canvas>(canvas));
    Lua(R"(
        object = native.SceneObject("made", canvas.transform)
        image = object:AddComponent("Image")
        rect = image.rectTransform
        rect.sizeDelta = native.Vector2(200, 100)
        rect.anchoredPosition = native.Vector2(10, 0)
        image.color = native.Color(1, 0, 0, 1)
        image.type = native.Image.Type.Filled
        image.fillAmount = 0.5
        button = object:AddComponent("Button")
        clicks = 0
        button.onClick:AddListener(function() clicks = clicks + 1 end)
        button:OnPointerClick(native.PointerEvent())
        text = native.SceneObject("text", canvas.transform):AddComponent("Text")
        text.font = native.Font.packaged
        text.text = "abc"
        text.alignment = native.Anchor.MiddleCenter
    )");
    EXPECT_EQ(Lua("return clicks"), "1");
    // With anchors and pivot in the middle, the left edge lies at 10 - 200 / 2 = -90 from the
    // anchor, and 200 - 90 = 110.
    EXPECT_EQ(Lua("return rect.rect.width + rect.offsetMin.x"), "110.0");
    EXPECT_EQ(Lua("return #rect.worldCorners"), "4");
    // The canvas reached through the text must compare equal to the global one, so two ways to one
    // object have to agree in Lua.
    EXPECT_EQ(Lua("return text.preferredWidth > 10 and text.canvas == canvas"), "true");
    // The factor of 1 and the screen height of 720 are added to check both in one call.
    EXPECT_EQ(Lua("return canvas.scaleFactor + canvas.pixelRect.height"), "721.0");
    Step();
    EXPECT_EQ(Drawn(), (std::vector<std::string>{"made", "text"}));
}

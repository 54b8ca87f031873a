/*
 * Tests the two text components, XTextMesh and XText, along with the greying, tweens, links, masks
 * and asset loads that act on them. State comes in through C++, a JSON object or a script, and the
 * result is read from the component. Much depends on order: what is written before an object
 * wakes, while it is grey or while a load runs has to survive the step that follows.
 */
#include "client/assets/AssetCache.h"
#include "client/assets/AssetManager.h"
#include "client/assets/DefaultAssetLoaderOptions.h"
#include "client/core/TweenExtension.h"
#include "client/gui/images/CanvasExtension.h"
#include "client/gui/images/GradientEffect.h"
#include "client/gui/texts/XText.h"
#include "client/gui/texts/XTextMesh.h"
#include "client/scripts/CorecodeLuaInterface.h"
#include "engine/io/Text.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/RectMask.h"
#include "tests/client/ClientFixture.h"
#include "tests/support/Bundles.h"

using namespace XGUI;

namespace
{
class TextsTest : public ClientTest
{
protected:
    template <class T>
    T& Add(Transform* parent = nullptr)
    {
        return *SceneObject::Make("text", parent)->AddComponent<T>();
    }
};
} // namespace

TEST_F(TextsTest, StaticTextsTakeTheirContentFromTheLanguageTable)
{
    // Builds the object from JSON, so that the flag and the id are in place from the start. The
    // two types name these fields with and without m_.
    auto make = [](const std::string& type, bool isStatic, int id)
    {
        const std::string fields =
            Format(R"("{0}isStatic": {1}, "{0}languageId": {2})", type == "XGUI::XTextMesh" ? "m_" : "",
                   isStatic ? "true" : "false", id);
        SceneObject* object = ObjectFromJson(R"({"rect": {}, "components": [{"type": ")" + type +
                                             R"(", "fields": {"text": "own", )" + fields + "}}]}");
        auto* mesh = object->GetComponent<XTextMesh>();
        return mesh ? mesh->text() : object->GetComponent<XText>()->text();
    };
    for (const char* type : {"XGUI::XTextMesh", "XGUI::XText"})
        EXPECT_EQ(make(type, true, 7), "⊙") << "there is no table yet";
    Lua("function get_lan(id) return 'text ' .. id end");
    CorecodeLuaInterface::InitAllInterface();
    EXPECT_EQ(make("XGUI::XTextMesh", true, 7), "text 7");
    EXPECT_EQ(make("XGUI::XText", true, 7), "text\u00A07");
    for (const char* type : {"XGUI::XTextMesh", "XGUI::XText"})
    {
        // Id 0 stands for no entry, and a text that is not static ignores its id.
        EXPECT_EQ(make(type, true, 0), "own");
        EXPECT_EQ(make(type, false, 7), "own");
    }
    // What a script writes before it shows the page stays, in copies too.
    SceneObject* page = ObjectFromJson(R"({"active": false, "rect": {}, "components": [
        {"type": "XGUI::XTextMesh", "fields": {"m_isStatic": true, "m_languageId": 7}}]})");
    // Written while the page is inactive, where waking could fetch text 7 over it. The copy is
    // made before either wakes, so it has to carry this over as well.
    page->GetComponent<XTextMesh>()->setText("told");
    SceneObject* copy = Instantiate(page);
    for (SceneObject* shown : {page, copy})
    {
        shown->SetActive(true);
        EXPECT_EQ(shown->GetComponent<XTextMesh>()->text(), "told");
    }
    CorecodeLuaInterface::UnAllInterface();
}

TEST_F(TextsTest, GrayTextsGetTheirColoursBack)
{
    const Color red{1, 0, 0, 1};
    auto& mesh = Add<XTextMesh>();
    mesh.setColor(red);
    CanvasExtension::SetTextGray(mesh, true);
    // The second call must not keep grey as the colour to go back to.
    CanvasExtension::SetTextGray(mesh, true);
    EXPECT_EQ(mesh.color(), XTextMesh::grayColor);
    mesh.SetGray(false);
    EXPECT_EQ(mesh.color(), red);
    // With an outline the face turns white and the grey goes to the outline.
    mesh.useOutline = true;
    mesh.setOutlineColor({1, 2, 3, 255});
    mesh.SetGray(true);
    EXPECT_EQ(mesh.color(), c_white);
    EXPECT_EQ(mesh.outlineColor(), (Color32{110, 110, 110, 255}));
    mesh.SetGray(false);
    EXPECT_EQ(mesh.color(), red);
    EXPECT_EQ(mesh.outlineColor(), (Color32{1, 2, 3, 255}));
    // A grey row is used again for an item with other colours.
    mesh.SetGray(true);
    // White is also how the face looks while grey, so this has to count as a new colour although
    // nothing visible changes.
    mesh.setColor(c_white); // as while it is grey
    mesh.SetOutlineColor(red);
    mesh.SetGray(false);
    EXPECT_EQ(mesh.color(), c_white);
    EXPECT_EQ(mesh.outlineColor(), ToColor32(red));
    // Scripts fill each row in the same way, whatever it showed before.
    for (const char* row : {"new", "used"})
    {
        SCOPED_TRACE(row);
        mesh.setColor(red);
        mesh.SetOutlineColor(red);
        mesh.SetGray(true);
        EXPECT_EQ(mesh.color(), c_white);
        EXPECT_EQ(mesh.outlineColor(), (Color32{110, 110, 110, 255}));
    }
    mesh.SetGray(false);
    EXPECT_EQ(mesh.color(), red);
    mesh.SetOutlineColor(c_white);
    // The text is in colour already, so nothing older may be put back over the white.
    mesh.SetGray(false);
    EXPECT_EQ(mesh.outlineColor(), ToColor32(c_white));
    // It fades while it is grey.
    mesh.SetGray(true);
    // Alpha is part of the colour, so fading changes the white of the grey look. That must not be
    // taken for a new colour, even when 1 comes twice.
    for (const float alpha : {0.5f, 1.0f, 1.0f})
        mesh.setAlpha(alpha);
    mesh.SetGray(false);
    EXPECT_EQ(mesh.color(), red);

    // In a row that is made grey before it is shown.
    SceneObject* row = SceneObject::Make("row");
    row->SetActive(false);
    auto& text = Add<XText>(row->transform());
    text.Text::setColor(red);
    text.AddComponent<Outline>()->setEffectColor(red);
    text.AddComponent<GradientEffect>()->setTopColor(red);
    auto* button = row->AddComponent<Button>();
    CanvasExtension::SetGray(*button, true);
    row->SetActive(true);
    EXPECT_EQ(text.color(), XText::grayColor);
    EXPECT_EQ(text.OutLine()->effectColor(), XText::grayOutlineColor);
    EXPECT_NE(text.GradientEffect()->topColor(), red);
    CanvasExtension::SetGray(*button, false, false); // without its texts
    EXPECT_EQ(text.color(), XText::grayColor);
    CanvasExtension::SetGray(*button, false);
    EXPECT_EQ(text.color(), red);
    EXPECT_EQ(text.OutLine()->effectColor(), red);
    EXPECT_EQ(text.GradientEffect()->topColor(), red);
    // The outline changes after the way back to colour, so a second SetGray(false) must not bring
    // the old red again.
    text.OutLine()->setEffectColor(c_white);
    text.SetGray(false);
    EXPECT_EQ(text.OutLine()->effectColor(), c_white);
}

TEST_F(TextsTest, TwoColoursMakeAGradient)
{
    const Color red{1, 0, 0, 1}, blue{0, 0, 1, 1};
    auto& text = Add<XTextMesh>();
    // Without the vertex gradient enabled the call changes nothing.
    text.SetGradientColor(red, blue, GradientMode::Vertical);
    EXPECT_EQ(text.colorGradient(), VertexGradient());
    text.setEnableVertexGradient(true);
    text.SetGradientColor(red, blue);
    // The four colours belong to the corners, upper pair first: the default mode runs from red
    // down to blue, mode 1 from left to right.
    EXPECT_EQ(text.colorGradient(), (VertexGradient{red, red, blue, blue}));
    LuaState::Set("text", Ref<XTextMesh>(&text));
    Lua("text:SetGradientColor(text.ToColor('ff0000'), text.ToColor('00f'), 1)");
    EXPECT_EQ(text.colorGradient(), (VertexGradient{red, blue, red, blue}));
    EXPECT_EQ(XTextMesh::ToColor("no colour"), c_clear);
}

TEST_F(TextsTest, TweensTypeAndCount)
{
    auto &typed = Add<XTextMesh>(), &counted = Add<XTextMesh>();
    TweenExtension::DOText(typed, "welcome", 1);
    TweenExtension::DOFloatText(&counted, 0, 9.9f, 1);
    // Fifteen frames end before the tween's time is over, fifty-five after it. The count is cut,
    // not rounded: 9.9 ends as 9.
    Steps(15);
    EXPECT_THAT(typed.text(), testing::AllOf(testing::StartsWith("w"), testing::Ne("welcome")));
    Steps(40);
    EXPECT_EQ(typed.text() + counted.text(), "welcome9");
}

TEST_F(TextsTest, ClickedLinksReachTheListeners)
{
    auto* canvas = SceneObject::Make("canvas")->AddComponent<Canvas>();
    for (bool tellsAll : {false, true})
    {
        auto& text = Add<XTextMesh>(canvas->transform());
        text.rectTransform()->setSizeDelta({400, 100});
        text.setText("go <link=\"home\">home now</link>");
        text.setNotlinkIdCallEvent(tellsAll);
        LuaState::Set("text", Ref<XTextMesh>(&text));
        Lua(R"(heard = ""
            text.OnHrefClick:AddListener(function(id, shown) heard = heard .. id .. ":" .. shown .. " " end))");
        text.setNotlinkIdCallEvent(false); // the relay has its own by now
        Step();
        PointerEvent event;
        // The text is 400 by 100 around 640, 360, so this point lies 5 from its left edge and 15
        // below its top, on the word go. A hundred further right is inside the link.
        event.position = {640 - 195, 360 + 35};
        text.GetComponent<XTextMeshHrefEvent>()->OnPointerClick(event);
        event.position.x += 100;
        text.GetComponent<XTextMeshHrefEvent>()->OnPointerClick(event);
        // A click beside the link gives the id -1 with an empty text, and only if that was asked
        // for.
        EXPECT_EQ(Lua("return heard"), tellsAll ? "-1: home:home now " : "home:home now ");
        DestroyNow(text.sceneObject());
    }
}

TEST_F(TextsTest, PlainTextsDoNotBreakAtBlanks)
{
    auto& text = Add<XText>();
    text.setText("a b");
    EXPECT_EQ(text.text(), "a\u00A0b");
    text.setText("");
    EXPECT_EQ(text.text(), "");
    // While inactive the text is kept as written; waking replaces the blank.
    text.sceneObject()->SetActive(false);
    text.setText("a b");
    EXPECT_EQ(text.text(), "a b");
    text.sceneObject()->SetActive(true);
    EXPECT_EQ(text.text(), "a\u00A0b");
}

TEST_F(TextsTest, MasksReachTextsBeyondACanvasWhenAsked)
{
    // The layer's own canvas stands between the mask and both texts. It ends the search for masks
    // for a, but not for b, which ignores it.
    SceneObject* root = ObjectFromJson(R"({
        "rect": {"sizeDelta": [100, 100]},
        "components": [{"type": "Canvas"}, {"type": "RectMask"}],
        "children": [{"name": "layer", "rect": {}, "components": [{"type": "Canvas", "fields": {"overrideSorting": true}}],
            "children": [
                {"name": "a", "rect": {}, "components": [{"type": "XGUI::XTextMesh"}]},
                {"name": "b", "rect": {}, "components": [
                    {"type": "XGUI::XTextMesh", "fields": {"m_IgnoreAttachingCanvas": true}}]}
            ]}]
        })");
    auto masks = [&](const char* name)
    { return root->transform()->Find(name)->GetComponent<XTextMesh>()->masks().size(); };
    EXPECT_EQ(masks("layer/a"), 0u);
    EXPECT_EQ(masks("layer/b"), 1u);
    // The text must follow the mask going and coming without being touched itself.
    root->GetComponent<RectMask>()->setEnabled(false);
    EXPECT_EQ(masks("layer/b"), 0u);
    root->GetComponent<RectMask>()->setEnabled(true);
    EXPECT_EQ(masks("layer/b"), 1u);
    Transform* text = root->transform()->Find("layer/b");
    text->SetParent(nullptr);
    EXPECT_TRUE(text->GetComponent<XTextMesh>()->masks().empty());
}

namespace
{
// Sends each name that ends in .spriteasset to the built-in bundle faces, without dependencies or
// editor loading, so that one file serves all the pictures.
class OneBundle : public AssetManagement::DefaultAssetLoaderOptions
{
public:
    std::string GetAssetBundleName(const std::string& name) const override
    {
        return name.ends_with(".spriteasset") ? "faces" : "";
    }
    std::vector<std::string> GetAssetBundleDependence(const std::string&) const override { return {}; }
    bool GetAssetBundleIsBuildin(const std::string&) const override { return true; }
    bool IsEditorLoad(const std::string&) const override { return false; }
    bool ContainsAsset(const std::string& name) const override { return name.ends_with(".spriteasset"); }
};
} // namespace

TEST_F(TextsTest, PicturesComeByTheNameOfTheirAsset)
{
    using namespace AssetManagement;
    Ref<OneBundle> options = New<OneBundle>();
    AssetManager::Instance()->Initialize(options);
    WriteFile(options->GetBuildinAssetPath("faces"),
              BundleBytes({{"happy.spriteasset", "{}"}, {"sad.spriteasset", "{}"}}, "faces"));
    auto& text = Add<XTextMesh>();
    auto shown = [&] { return text.spriteAsset() ? text.spriteAsset()->name() : ""; };

    text.setFontAssetName("sad.spriteasset");
    text.setFontAssetName("happy.spriteasset"); // the last wish counts
    // The load goes on while the object is inactive, and its result still arrives.
    text.sceneObject()->SetActive(false);
    StepUntil([&] { return text.spriteAsset(); });
    EXPECT_EQ(shown(), "happy");
    text.sceneObject()->SetActive(true);

    // A load that is broken off does not stand in the way of the next one.
    text.setFontAssetName("sad.spriteasset");
    text.setFontAssetName("");
    // Twenty frames give the dropped load time to arrive, should it still do so.
    Steps(20);
    EXPECT_EQ(shown(), "happy");
    text.setFontAssetName("sad.spriteasset");
    StepUntil([&] { return shown() == "sad"; });

    Ref<Object> sad = text.spriteAsset();
    auto used = [&] { return AssetCache::AllRawObjectMap().at(sad->id())->m_ReferenceCount; };
    EXPECT_EQ(used(), 1);
    SceneObject* copy = Instantiate(text.sceneObject());
    // The copy has to count its own use: the original takes one away here, and at zero the asset
    // would seem unused while the copy shows it.
    DestroyNow(text.sceneObject());
    EXPECT_EQ(used(), 1) << "the copy shows them too";
    DestroyNow(copy);
    // Either the cache has let go of it or its count is down. ContainsRawObject is asked first
    // because at throws for a missing id.
    EXPECT_FALSE(AssetCache::ContainsRawObject(sad) && used() > 0);
}

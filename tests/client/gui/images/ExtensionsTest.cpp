/*
 * Checks the extension helpers for walking, hiding, colouring and tweening scene objects on small
 * trees that each test builds for itself. Some calls go straight to the C++ functions; others go
 * through Lua, which first needs the object as a global from LuaState::Set, so the binding is
 * checked together with its effect. Where a tween or a delayed switch is at work, Steps has to run
 * the frames before the result is read.
 */
#include "client/core/EngineExtension.h"
#include "client/core/TweenExtension.h"
#include "client/gui/images/CanvasExtension.h"
#include "engine/rendering/camera/Camera.h"
#include "engine/ui/Image.h"
#include "engine/ui/LayoutElement.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/Text.h"
#include "tests/client/ClientFixture.h"

class ExtensionsTest : public ClientTest
{
};

TEST_F(ExtensionsTest, WalksAndFindsBelow)
{
    SceneObject* root = SceneObject::Make("root");
    SceneObject* a = SceneObject::Make("a", root->transform());
    SceneObject* b = SceneObject::Make("b", a->transform());
    SceneObject::Make("c", root->transform());
    b->AddComponent<Camera>();

    // With the flag set, the walk enters a before it goes on to c, so b comes between them.
    std::string order;
    EngineExtension::IteratorChild(
        *root->transform(), [&](Transform& child) { order += child.name(); }, true);
    EXPECT_EQ(order, "abc");
    order.clear();
    // Returning false does not end the walk: b is left out, yet c still follows a.
    EngineExtension::IteratorChild(*root->transform(),
                                   [&](Transform& child)
                                   {
                                       order += child.name();
                                       return false;
                                   });
    EXPECT_EQ(order, "ac");
    EXPECT_EQ(EngineExtension::FindComponent<Camera>(*root->transform(), "a/b"), b->GetComponent<Camera>());
    // The type name "SceneObject" yields the object at the path itself instead of one of its
    // components.
    EXPECT_EQ(EngineExtension::FindComponent(*root->transform(), "SceneObject", "a"), a);
    EXPECT_EQ(EngineExtension::FindComponent(*root->transform(), nullptr, "x"), nullptr);
    // The camera sits on b, two levels down, and is found only when the flag is passed.
    EXPECT_EQ(EngineExtension::GetComponentInChildrenDepth(*root, ClassOf<Camera>()), nullptr);
    EXPECT_NE(EngineExtension::GetComponentInChildrenDepth(*root, ClassOf<Camera>(), true), nullptr);

    Camera& camera = *b->GetComponent<Camera>();
    // The mask is emptied first, so the bits compared below come from OpenMask alone. "UI" gives
    // bit 5, and a name without a layer is not skipped but gives bit 31: 0x80000020 together.
    EngineExtension::AllMask(camera, false);
    EngineExtension::OpenMask(camera, std::vector<std::string>{"UI", "no such layer"});
    EXPECT_EQ(static_cast<std::uint32_t>(camera.cullingMask), 1u << 5 | 1u << 31);
}

TEST_F(ExtensionsTest, HidesFromItsLayoutAlone)
{
    SceneObject* item = SceneObject::Make("item");
    item->AddComponent<RectTransform>();
    LuaState::Set("item", Ref<SceneObject>(item));
    // Hiding moves the object far away and has its LayoutElement ignored by the layout, while the
    // object stays active. The test adds no LayoutElement, so the call has to bring one.
    Lua("item:SetVisibleByLayout(false)");
    EXPECT_TRUE(item->activeSelf());
    EXPECT_EQ(item->transform()->localPosition(), Vector3(-9999, -9999, 0));
    EXPECT_TRUE(item->GetComponent<LayoutElement>()->ignoreLayout());
    // Switched off by hand, so that showing must also activate the object and not just move it
    // back.
    item->SetActive(false);
    Lua("item.transform:SetVisibleByLayout(true)");
    EXPECT_TRUE(item->activeSelf());
    EXPECT_EQ(item->transform()->localPosition(), c_zero);
    EXPECT_FALSE(item->GetComponent<LayoutElement>()->ignoreLayout());
}

TEST_F(ExtensionsTest, ColoursTurnOnlyWhenTheyParse)
{
    SceneObject* root = SceneObject::Make("root");
    auto* rect = root->AddComponent<RectTransform>();
    SceneObject* child = SceneObject::Make("child", rect);
    auto* image = child->AddComponent<Image>();
    // The root has no graphic of its own; the colour has to reach the image on its child. Six
    // digits leave alpha at 1.
    CanvasExtension::SetColor(*rect, "#FF0000");
    EXPECT_EQ(image->color(), (Color{1, 0, 0, 1}));
    CanvasExtension::SetColor(*rect, "no colour");
    TakeLog("html值无法转化为颜色值 ：no colour");
    EXPECT_EQ(image->color(), (Color{1, 0, 0, 1}));
}

TEST_F(ExtensionsTest, OneCounterAWidget)
{
    auto* text = SceneObject::Make("text")->AddComponent<Text>();
    TweenExtension::DOFloatText(text, 0, 100, 1);
    Steps(10);
    int ended = 0;
    // Starts while the first counter is still due to run. If both went on, the first would keep
    // writing its own numbers over the final 7.
    TweenExtension::DOFloatText(text, 5, 7, 0.1f, Action<>([&] { ++ended; }));
    Steps(30);
    EXPECT_EQ(text->text(), "7");
    EXPECT_EQ(ended, 1);

    // A delayed switch outlives what is killed on its object.
    SceneObject* object = text->sceneObject();
    LuaState::Set("object", Ref<SceneObject>(object));
    EXPECT_EQ(Lua("object:DOSetActive(false, 0.1) return object:DOKill()"), "0");
    Steps(10);
    EXPECT_FALSE(object->activeSelf());
    // And it works whatever its caller does at its end.
    Lua("object:DOSetActive(true, 0.1):SetTweenOnComplete({}, function() wasActive = object.activeSelf end)");
    Steps(10);
    // The script's callback already finds the object active, so adding one neither replaces the
    // switch nor runs ahead of it.
    EXPECT_EQ(Lua("return tostring(wasActive)"), "true");
}

TEST_F(ExtensionsTest, ScriptsReachTheirShortcuts)
{
    SceneObject* object = SceneObject::Make("object");
    LuaState::Set("object", Ref<SceneObject>(object));
    // TryAddComponent takes a name or a class and hands back a component that is already there.
    // The "true" shows one shared canvas, the 7 the order that AddCanvas put on it.
    EXPECT_EQ(Lua(R"(
        local canvas = object:TryAddComponent("Canvas")
        object:AddCanvas(7)
        object.transform:TryAddComponent(native.Camera)
        object:UpdateAllChildSortingOrder()
        return tostring(object.transform:TryAddComponent("Canvas") == canvas) .. canvas.sortingOrder)"),
              "true7");
    EXPECT_NE(object->GetComponent<Camera>(), nullptr);

    Lua(R"(counter = {updates = 0}
        function counter:Count() self.updates = self.updates + 1 end
        function counter:End() self.over = true end
        native.Tweens.LocalX(object.transform, 1, 0.1)
            :SetTweenOnUpdate(counter, counter.Count):SetTweenOnComplete(counter, counter.End)
        object.transform:SetActive(false))");
    // Seven steps, but five updates: counting stops when the 0.1 seconds are over. The object is
    // inactive all that time, so the tween does not depend on it being active.
    Steps(7);
    EXPECT_EQ(Lua("return counter.updates .. tostring(counter.over)"), "5true");
    Lua("object.transform:SetActive(true) object:SetVisibleByScale(false)");
    EXPECT_TRUE(object->activeSelf());
    EXPECT_EQ(object->transform()->localScale(), c_zero);
}

TEST_F(ExtensionsTest, FindsTheViewAboveWithinTwentySteps)
{
    Transform* at = SceneObject::Make("GUI_View")->transform();
    Transform* top = at;
    for (int i = 0; i < 19; ++i)
        at = SceneObject::Make("x", at)->transform();
    // From the 19th "x" up to the view there are 20 transforms, both ends included. One more makes
    // 21, and the view is out of reach.
    EXPECT_EQ(CanvasExtension::GetUITransformRoot(at), top);
    EXPECT_EQ(CanvasExtension::GetUITransformRoot(SceneObject::Make("x", at)->transform()), nullptr);
}

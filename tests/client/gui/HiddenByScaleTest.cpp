/*
 * Checks that widgets survive being inside a window scaled to 0, where sizes and places on the
 * screen shrink to a point. One test records the layout of each kind of widget, hides and shows
 * the window and compares. The others move an item between lists while hidden, and press a button
 * that starts at, or sets itself to, scale 0. Touches are posted as device input and pass through
 * the raycaster and input module set up here.
 */
#include "client/gui/lists/XListView.h"
#include "client/gui/motion/XButtonScaleTween.h"
#include "client/gui/motion/XScaleTween.h"
#include "client/gui/touch/XScrollRect.h"
#include "engine/device/Input.h"
#include "engine/io/Text.h"
#include "engine/ui/Button.h"
#include "engine/ui/GraphicRaycaster.h"
#include "engine/ui/RawImage.h"
#include "engine/ui/StandaloneInputModule.h"
#include "tests/client/gui/WidgetCases.h"
#include "tests/engine/ui/UIFixture.h"

using namespace XGUI;

/// Scripts hide windows by a scale of 0, and windows open with an animation from there: all has shrunk to a point then.
class HiddenByScaleTest : public UITest
{
protected:
    void SetUp() override
    {
        UITest::SetUp();
        canvas->AddComponent<GraphicRaycaster>();
        SceneObject::Make("events")->AddComponent<StandaloneInputModule>();
        window = &Add<RectTransform>("window", {300, 300});
        Lua(c_widgetUses);
    }
    void Show(bool shown)
    {
        LuaState::Set("window", Ref<SceneObject>(window->sceneObject()));
        Lua(shown ? "window:SetVisibleByScale(true)" : "window:SetVisibleByScale(false)");
    }
    /// Where all stands that lies below.
    static void Describe(const Transform& at, std::string& places)
    {
        // Places are local and rounded to whole units, so tiny differences do not count. The names
        // and active states also reveal children that were added, removed or switched off.
        for (const Transform* child : at.children())
        {
            const Vector3 place = child->localPosition();
            places += Format("{0} {1} {2} {3}\n", child->name(), std::lround(place.x), std::lround(place.y),
                             child->sceneObject()->activeSelf());
            Describe(*child, places);
        }
    }

    RectTransform* window = nullptr;
};

TEST_F(HiddenByScaleTest, WidgetsStandAsTheyDid)
{
    for (const WidgetCase& widget : WidgetCases())
    {
        SCOPED_TRACE(widget.kind);
        Ref<SceneObject> object = MakeWidget(widget, *window);
        object->SetActive(true);
        LuaState::Set("w", Ref<Component>(object->GetComponent(*Class::Find(widget.kind))));
        Step();
        // Uses may fail for a widget that lacks parts; the comparison of places is wanted all the
        // same.
        Lua("pcall(function() " + std::string(widget.uses.front()) + " end)");
        // Motion started by the use has to end before the places are recorded, or it would be
        // mistaken for an effect of hiding.
        Steps(150);
        Lua("pcall(scroll, 0, 200)");
        Steps(100);
        std::string before, after;
        Describe(*object->transform(), before);
        Show(false);
        Steps(50);
        Show(true);
        Steps(3);
        Describe(*object->transform(), after);
        EXPECT_EQ(after, before);
        DestroyNow(object);
        // Emptied for each widget, so that its messages do not carry over to the next.
        for (std::size_t lines = log().size(); lines > 0; --lines)
            TakeLog(""); // some lack parts
    }
}

TEST_F(HiddenByScaleTest, WhatMovesToAnotherListIsThereWhenTheWindowShows)
{
    auto& bag = Add<RectTransform>("bag", {100, 100}, {0, 0}, window);
    auto& chest = Add<RectTransform>("chest", {100, 100}, {100, 0}, window);
    auto& item = Add<RectTransform>("item", {50, 50}, {10, 0}, &bag);
    Show(false);
    // The move happens under a parent of scale 0, from which no sensible local scale can be worked
    // out by division. The item still has to arrive with scale 1 and its offset of (10, 0).
    item.SetParent(&chest);
    Show(true);
    EXPECT_EQ(item.localScale(), c_one);
    EXPECT_EQ(item.anchoredPosition(), Vector2(10, 0));
}

TEST_F(HiddenByScaleTest, AButtonThatHadNoSizeIsPressedAsAnyOther)
{
    auto& image = Add<RawImage>("button", {100, 100}, {0, 0}, window);
    // The scale is 0 before the tween is added, so the tween cannot take its normal size from what
    // it finds at the start.
    image.transform()->setLocalScale(c_zero);
    image.AddComponent<XButtonScaleTween>();
    auto& button = *image.AddComponent<Button>();
    int clicks = 0;
    button.onClick->AddListener([&] { ++clicks; });
    // Posts a touch on the button, runs 7 steps so that the press animation can finish, and
    // returns the scale reached.
    auto touch = [&](TouchPhase phase)
    {
        Input::PostTouch(0, phase, {640, 360});
        Steps(7);
        return image.transform()->localScale().x;
    };
    Step();
    auto& opening = *image.AddComponent<XScaleTween>();
    opening.startValue = c_zero;
    opening.Play();
    Steps(25);
    touch(TouchPhase::Began); // while it still grows
    touch(TouchPhase::Ended);
    Steps(50);
    // A press during the opening must not make the half-grown size the normal one. The button ends
    // at 1, and a later press gives 0.95.
    EXPECT_EQ(image.transform()->localScale().x, 1);
    EXPECT_FLOAT_EQ(touch(TouchPhase::Began), 0.95f);
    EXPECT_EQ(touch(TouchPhase::Ended), 1);
    // The press during the opening counts as a click as well.
    EXPECT_EQ(clicks, 2);
    // The opening animation is removed so that it plays no part when the object is switched off
    // and on below.
    DestroyNow(&opening);

    // It hides itself, and is shown again later.
    button.onClick->AddListener([&] { image.transform()->setLocalScale(c_zero); });
    touch(TouchPhase::Began);
    // The click sets the scale to 0 during the release, and the tween must not bring the button
    // back.
    EXPECT_EQ(touch(TouchPhase::Ended), 0);
    // Switching the object off and on must not restore a size either; the button stays hidden
    // until its scale is set.
    image.sceneObject()->SetActive(false);
    image.sceneObject()->SetActive(true);
    EXPECT_EQ(image.transform()->localScale().x, 0);
    // After being shown again it shrinks from 1 to 0.95 as before, so the 0 was not kept as its
    // normal size.
    image.transform()->setLocalScale(c_one);
    EXPECT_FLOAT_EQ(touch(TouchPhase::Began), 0.95f);
}

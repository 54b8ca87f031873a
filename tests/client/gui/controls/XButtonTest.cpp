/*
 * Checks how a button is clicked and selected, alone, in a group and from Lua. The listeners
 * attached by the fixture append to one string, so an expected text fixes both which events came
 * and in which order. Click hands the event straight to the button and empties that string, which
 * keeps successive clicks apart. Other tests load buttons from JSON, where the references to the
 * group and the state objects are resolved, and use Step to let fades, timers and the first
 * activation happen.
 */
#include "client/gui/controls/XButton.h"

#include "client/gui/controls/XButtonGroup.h"
#include "client/gui/texts/XTextMesh.h"
#include "engine/objects/Register.h"
#include "tests/support/Bundles.h"
#include "tests/support/Fixture.h"

using namespace XGUI;

namespace
{
class XButtonTest : public FrameTest
{
protected:
    // Without a group the button stands alone. Each listener writes a space after its word, and
    // the expected strings contain it.
    XButton& Add(const char* name, XButtonGroup* group = nullptr)
    {
        auto& button = *SceneObject::Make(name)->AddComponent<XButton>();
        button.setGroup(group);
        button.onSelect->AddListener([this, &button] { heard += button.name() + " selected "; });
        button.onClick->AddListener([this, &button] { heard += button.name() + " clicked "; });
        return button;
    }
    // Returns what was heard since the string was last emptied, so events from before the click
    // would be included.
    std::string Click(XButton& button, PointerEvent::Button with = PointerEvent::Left)
    {
        PointerEvent event;
        event.button = with;
        button.OnPointerClick(event);
        return std::exchange(heard, {});
    }

    std::string heard;
};
} // namespace

TEST_F(XButtonTest, AtMostOneOfAGroupIsSelected)
{
    auto* group = SceneObject::Make("group")->AddComponent<XButtonGroup>();
    XButton &a = Add("a", group), &b = Add("b", group), &c = Add("c", group);
    // Selection is told before the click. Clicking the selected button again, further down,
    // neither deselects it nor repeats the selection event.
    EXPECT_EQ(Click(a), "a selected a clicked ");
    EXPECT_EQ(Click(b), "b selected b clicked ");
    EXPECT_FALSE(a.isSelected());
    EXPECT_EQ(Click(b), "b clicked ");
    EXPECT_EQ(Click(c, PointerEvent::Right), "");
    // The second argument silences the event only: b is still deselected, as the group's list
    // shows.
    c.SetSelected(true, false);
    EXPECT_EQ(heard, "");
    EXPECT_EQ(group->ActiveToggles(), std::vector<Ref<XButton>>{&c});

    // One that asks its listeners first stays as it is.
    a.enableSelect = false;
    EXPECT_EQ(Click(a), "a selected a clicked ");
    EXPECT_FALSE(a.isSelected());
    a.setInteractable(false);
    EXPECT_EQ(Click(a), "");

    // Away from the group while it is disabled; back again it deselects nobody.
    c.setEnabled(false);
    EXPECT_FALSE(group->AnyTogglesOn());
    // Both a button that has left the group and a null one are refused with an exception. The cast
    // is needed so that the list has a single element type.
    for (XButton* stranger : {&c, static_cast<XButton*>(nullptr)})
        EXPECT_THAT([&] { group->NotifyToggleOn(stranger); },
                    testing::ThrowsMessage<std::invalid_argument>(
                        testing::HasSubstr(" is not part of XButtonGroup group")));
    b.setIsSelected(true);
    c.setEnabled(true);
    EXPECT_TRUE(b.isSelected() && c.isSelected());
    // The group must let go of a destroyed button, since the next call goes through its members.
    DestroyNow(b.sceneObject());
    group->SetAllTogglesOff();
    EXPECT_FALSE(c.isSelected());
}

TEST_F(XButtonTest, ATabChosenWhileTheWindowIsClosedIsTheOnlyOne)
{
    for (const bool wasOpen : {true, false}) // or this is its first opening
        for (const char* chosen : {"first", "third"})
        {
            SceneObject* window =
                ObjectFromJson(R"({"active": false, "components": [{"type": "XGUI::XButtonGroup"}],
                "children": [
                    {"name": "first", "rect": {}, "components": [{"type": "XGUI::XButton", "fields": {"m_Group": {"ref": ""}}}]},
                    {"name": "second", "rect": {}, "components": [{"type": "XGUI::XButton",
                        "fields": {"m_Group": {"ref": ""}, "m_IsSelected": true}}]},
                    {"name": "third", "rect": {}, "components": [{"type": "XGUI::XButton", "fields": {"m_Group": {"ref": ""}}}]}]})");
            // With false the window stays closed, so its components are activated for the first
            // time only after the choice has been made.
            window->SetActive(wasOpen);
            Step();
            window->SetActive(false);
            auto& button = *window->transform()->Find(chosen)->GetComponent<XButton>();
            button.onSelect->AddListener([&] { heard += chosen; });
            button.setIsSelected(true);
            // The event has to come at once, while the window is still closed, and not when it
            // opens.
            EXPECT_EQ(std::exchange(heard, {}), chosen) << "whose page is filled then";
            window->SetActive(true);
            Step();
            EXPECT_EQ(window->GetComponent<XButtonGroup>()->ActiveToggles(),
                      std::vector<Ref<XButton>>{&button})
                << chosen << wasOpen;
        }
}

TEST_F(XButtonTest, ClicksMayHaveToLieApart)
{
    SceneObject* object = ObjectFromJson(R"({
        "components": [{"type": "XGUI::XButton", "fields": {"m_IsHasCD": true}}]})");
    auto& button = *object->GetComponent<XButton>();
    button.onClick->AddListener([&] { heard += "clicked "; });
    // The gap between clicks is measured in real time, so it must run out even while game time
    // stands still.
    Clock::setTimeScale(0);
    Step();
    EXPECT_EQ(Click(button), "clicked ");
    Step(0.1);
    EXPECT_EQ(Click(button), "");
    // A click 0.1 seconds after the last accepted one is dropped, one after 0.25 seconds is taken.
    Step(0.15);
    EXPECT_EQ(Click(button), "clicked ");
    DestroyNow(object); // and its timer with it
    // Goes on past the gap, so a timer that outlived the button would fire here.
    Step(1);
    // The time scale is global and would otherwise stay at 0 for the tests that follow.
    Clock::setTimeScale(1);
}

TEST_F(XButtonTest, ShowsThatItIsSelected)
{
    SceneObject* object = ObjectFromJson(R"({
        "rect": {},
        "components": [{
            "type": "XGUI::XButton",
            "fields": {"m_SelectedGameObject": {"ref": "on"}, "m_UnSelectedGameObject": {"ref": "off"},
                       "m_SelectedGraphic": {"ref": "mark"}, "m_IsSelectChangeColor": true, "m_IsSlectImgScale": true}
        }],
        "children": [
            {"name": "on", "rect": {}}, {"name": "off", "rect": {}},
            {"name": "mark", "rect": {}, "components": [{"type": "Image"}]},
            {"name": "Text", "rect": {}, "components": [{"type": "XGUI::XTextMesh", "fields": {"text": "Bag"}}]}
        ]})");
    auto& button = *object->GetComponent<XButton>();
    Transform &on = *button.transform()->Find("on"), &off = *button.transform()->Find("off");
    auto& mark = *button.selectedGraphic();
    auto& text = *button.transform()->Find("Text")->GetComponent<XTextMesh>();
    auto look = [&] { return std::pair(on.sceneObject()->activeSelf(), off.sceneObject()->activeSelf()); };
    Step();
    EXPECT_EQ(look(), std::pair(false, true));
    EXPECT_EQ(mark.rendererAlpha(), 0);
    EXPECT_EQ(button.label(), "Bag");

    // The colour at the moment of selection is remembered and comes back on deselection.
    text.setColor({1, 0, 0, 1});
    button.setIsSelected(true);
    EXPECT_EQ(look(), std::pair(true, false));
    EXPECT_EQ(text.color(), button.SelectColor);
    EXPECT_EQ(on.localScale(), Vector3(1, 0, 1)); // pops up
    // The fade is under way after 0.05 seconds and complete after 0.15.
    Step(0.05);
    EXPECT_GT(mark.rendererAlpha(), 0);
    EXPECT_LT(mark.rendererAlpha(), 1);
    Step(0.1);
    EXPECT_EQ(on.localScale(), c_one);
    EXPECT_EQ(mark.rendererAlpha(), 1);

    // Without a transition the mark's alpha changes within the call, so no Step is needed before
    // it is checked.
    button.toggleTransition = XButton::ToggleTransition::None;
    // Set while selected, this green is lost: deselection restores the remembered red. The blue
    // below is set while unselected and therefore becomes the new colour to return to.
    text.setColor({0, 1, 0, 1});
    button.setIsSelected(false);
    EXPECT_EQ(look(), std::pair(false, true));
    EXPECT_EQ(mark.rendererAlpha(), 0);
    EXPECT_EQ(text.color(), (Color{1, 0, 0, 1})); // of before it was selected
    text.setColor({0, 0, 1, 1});
    button.setIsSelected(true);
    button.setIsSelected(false);
    EXPECT_EQ(text.color(), (Color{0, 0, 1, 1}));
}

TEST_F(XButtonTest, MayBeItsOwnStateObject)
{
    XButton& button = Add("button");
    // Each change of selection now switches the button's own object on and off, possibly in the
    // middle of the call. The loop only has to get through; which of the two wins is not checked.
    button.selectedGameObject = button.unSelectedGameObject = button.sceneObject();
    for (int i = 0; i < 3; ++i)
    {
        button.sceneObject()->SetActive(true);
        button.setIsSelected(!button.isSelected());
        Step();
    }
    button.unSelectedGameObject = nullptr;
    button.SetSelected(false, false);
    // With only the selected object set, deselecting hides the button itself, and selecting must
    // work from that inactive state to show it again.
    EXPECT_FALSE(button.sceneObject()->activeSelf());
    button.SetSelected(true, false);
    EXPECT_TRUE(button.sceneObject()->activeSelf());
}

TEST_F(XButtonTest, ScriptsReachAllOfIt)
{
    LuaState::Set("button", Ref<XButton>(&Add("tab")));
    // This button has neither a text nor a sprite, so assigning label and spriteAssetName must do
    // no harm, and both read back as nil. The variable heard is global in Lua because the second
    // script goes on using it.
    EXPECT_EQ(Lua(R"(
        heard = ""
        button:OnSelectEvent(function() heard = heard .. "select " end)
        button.onPointDown:AddListener(function() heard = heard .. "down " end)
        button.group = native.SceneObject("group"):AddComponent("XGUI.XButtonGroup")
        button:OnPointerDown(native.PointerEvent())
        button.isSelected = true
        button.label, button.spriteAssetName = "nobody", "shows this"
        button.toggleTransition = native.XGUI.XButton.ToggleTransition.None
        return heard .. tostring(button.label) .. tostring(button.spriteAssetName))"),
              "down select nilnil");
    // Once cleared it takes clicks and listeners, and says nothing.
    EXPECT_EQ(Lua(R"(
        native.XIEvent.ClearEvent(button)
        button:OnSelectEvent(function() heard = "wrong" end)
        button:OnPointerDown(native.PointerEvent())
        button:OnPointerClick(native.PointerEvent())
        return heard .. tostring(button.onSelect))"),
              "down select nil");
}

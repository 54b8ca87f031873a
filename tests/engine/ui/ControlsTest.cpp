/*
 * Plays touches, keys and typed text into the interface and checks how buttons, toggles, sliders,
 * scroll areas, input fields and dropdowns respond. Input is posted first and takes effect in the
 * following Step, where the input module passes it to the widgets. Touch positions count from the
 * middle of a 1280 by 720 screen, so they match the anchored positions of widgets placed directly
 * on the canvas. Listeners write into local variables, which have to outlive the steps that may
 * call them. Calls made directly on a widget are often checked without a frame, because they must
 * show at once.
 */
#include "engine/device/Input.h"
#include "engine/device/TextField.h"
#include "engine/ui/Button.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Dropdown.h"
#include "engine/ui/GraphicRaycaster.h"
#include "engine/ui/InputField.h"
#include "engine/ui/ScrollRect.h"
#include "engine/ui/Slider.h"
#include "engine/ui/StandaloneInputModule.h"
#include "engine/ui/ToggleGroup.h"
#include "tests/engine/ui/UIFixture.h"

using testing::ElementsAre;

namespace
{
class ControlsTest : public UITest
{
protected:
    void SetUp() override
    {
        UITest::SetUp();
        // The canvas comes from the base class, so its SetUp has to run first. The raycaster finds
        // the widget under the finger, and the input module turns posted input into events.
        canvas->AddComponent<GraphicRaycaster>();
        SceneObject::Make("events")->AddComponent<StandaloneInputModule>();
    }

    /// One frame with the finger there, seen from the middle of the screen.
    void Touch(TouchPhase phase, Vector2 position, double seconds = 0.02)
    {
        // The middle of the screen is pixel (640, 360), so {-50, 0} is posted as (590, 360).
        Input::PostTouch(0, phase, position + Vector2(640, 360));
        Step(seconds);
    }
    void Click(Vector2 position)
    {
        // Press and release get a frame each, so a click takes 0.04 s.
        Touch(TouchPhase::Began, position);
        Touch(TouchPhase::Ended, position);
    }
};
} // namespace

TEST_F(ControlsTest, ButtonsShowTheirStateAndTakeClicksOnlyWhenTheyMay)
{
    auto& group = Add<CanvasGroup>("group");
    auto& image = Add<Image>("button", {100, 100}, {0, 0}, group.transform());
    auto& button = *image.AddComponent<Button>();
    int clicks = 0;
    button.onClick->AddListener([&] { ++clicks; });
    button.pressedColor = {0.5f, 0.5f, 0.5f};
    Touch(TouchPhase::Began, {0, 0});
    Step(0.05);
    // The press has lasted 0.07 s here and 0.12 s at the next check, by which time the tint has
    // arrived exactly.
    EXPECT_GT(image.tint().r, 0.5f); // still on its way
    Step(0.05);
    EXPECT_EQ(image.tint().r, 0.5f);
    Touch(TouchPhase::Ended, {0, 0});
    EXPECT_EQ(clicks, 1);
    Step(0.1);
    EXPECT_EQ(image.tint(), c_white);

    group.setInteractable(false);
    // Losing the right to interact through the group takes effect without a frame and without a
    // fade.
    EXPECT_EQ(image.tint(), button.disabledColor);
    LuaState::Set("button", Ref<Button>(&button));
    Lua("button.disabledColor = native.Color(0, 0, 1, 1)"); // shows at once
    EXPECT_EQ(image.tint(), (Color{0, 0, 1, 1}));
    // This click falls on a button whose group forbids interaction, and the one below on a
    // disabled button. Neither may count.
    Click({0, 0});
    group.setInteractable(true);
    button.setEnabled(false);
    Click({0, 0});
    EXPECT_EQ(clicks, 1);
    EXPECT_EQ(image.tint(), c_white);

    button.setEnabled(true);
    button.setTransition(Selectable::Transition::Sprite);
    button.pressedSprite = New<Sprite>();
    Touch(TouchPhase::Began, {0, 0});
    EXPECT_EQ(image.activeSprite(), button.pressedSprite);
    Touch(TouchPhase::Moved, {200, 0}); // drawn away it looks released
    // No other sprite was set, so the image has none once the press no longer shows. The release
    // out there must not count as a click, which the last check of clicks covers.
    EXPECT_EQ(image.activeSprite(), nullptr);
    Touch(TouchPhase::Ended, {200, 0});

    button.onClick = nullptr; // a widget may drop its event
    Click({0, 0});
    EXPECT_EQ(clicks, 1);
}

TEST_F(ControlsTest, TogglesOfAGroupRuleEachOtherOut)
{
    auto* group = canvas->sceneObject()->AddComponent<ToggleGroup>();
    std::string heard;
    std::vector<Toggle*> toggles;
    for (int i = 0; i < 3; ++i)
    {
        auto& toggle = *Add<Image>("toggle", {50, 50}, {i * 100.0f, 0}).AddComponent<Toggle>();
        toggle.setGroup(group);
        // The index is captured by value because the loop variable is gone when the listener runs.
        // The toggles lie 100 units apart and are 50 wide, so a click hits one of them at most.
        toggle.onValueChanged->AddListener([&heard, i](bool on)
                                           { heard += std::to_string(i) + (on ? "on " : "off "); });
        toggles.push_back(&toggle);
    }
    Click({100, 0});
    EXPECT_EQ(std::exchange(heard, {}), "1on ");
    Click({200, 0});
    // The toggle that goes off speaks before the one that comes on.
    EXPECT_EQ(std::exchange(heard, {}), "1off 2on ");
    Click({200, 0}); // one stays on
    toggles[2]->setIsOn(true);
    EXPECT_EQ(heard, "");
    // The silence covers the whole group: toggle 2 goes off as a result, and its listener hears
    // nothing either.
    toggles[0]->SetIsOnWithoutNotify(true);
    EXPECT_EQ(heard, "");
    EXPECT_FALSE(toggles[2]->isOn());
    group->allowSwitchOff = true;
    Click({0, 0});
    EXPECT_EQ(heard, "0off ");
    EXPECT_FALSE(group->AnyTogglesOn());
}

TEST_F(ControlsTest, HiddenTogglesStillRuleEachOtherOut)
{
    // The toggles join their group on a page that is shown or was hidden from the start, and the
    // choice is made while it is hidden. The rule has to hold then, and showing the page must not
    // bring back toggle 1.
    for (const bool wasShown : {true, false})
        for (const int chosen : {0, 2})
        {
            SceneObject* page = SceneObject::Make("page", canvas->transform());
            page->SetActive(wasShown);
            auto* group = page->AddComponent<ToggleGroup>();
            std::vector<Toggle*> toggles;
            for (int i = 0; i < 3; ++i)
            {
                toggles.push_back(&Add<Toggle>("toggle", {50, 50}, {0, 0}, page->transform()));
                toggles[i]->setGroup(group);
            }
            toggles[1]->setIsOn(true);
            page->SetActive(false);
            toggles[chosen]->setIsOn(true);
            for (const bool isShown : {false, true})
            {
                page->SetActive(isShown);
                for (int i = 0; i < 3; ++i)
                    EXPECT_EQ(toggles[i]->isOn(), i == chosen) << i << wasShown << isShown;
            }
        }
}

TEST_F(ControlsTest, SlidersFollowTheFingerAndSpeakOnRealChanges)
{
    auto& slider = *Add<Image>("slider", {200, 20}).AddComponent<Slider>();
    auto& area = Add<RectTransform>("area", {200, 20}, {0, 0}, slider.transform());
    auto& handle = Add<Image>("handle", {20, 0}, {0, 0}, &area);
    slider.setHandleRect(handle.rectTransform());
    slider.setMaxValue(10);
    std::vector<float> heard;
    slider.onValueChanged->AddListener([&](float value) { heard.push_back(value); });
    Touch(TouchPhase::Began, {-50, 0}); // beside the handle it jumps there
    // The slider reaches from -100 to 100, so -50 is a quarter of the way, and with a maximum of
    // 10 the value is 2.5.
    EXPECT_EQ(handle.rectTransform()->anchorMin(), Vector2(0.25f, 0));
    // The finger leaves the slider upwards and still steers it, with x alone counting: 0 is the
    // middle, so 5. At 500 the value stops at the maximum, and the release there adds no further
    // report.
    Touch(TouchPhase::Moved, {0, 300});
    Touch(TouchPhase::Moved, {500, 0});
    Touch(TouchPhase::Ended, {500, 0});
    EXPECT_THAT(heard, ElementsAre(2.5f, 5, 10));
    heard.clear();
    slider.SetValueWithoutNotify(3);
    slider.setValue(3);
    slider.setValue(-5);
    slider.setWholeNumbers(true);
    slider.setValue(0.4f);
    // Setting 3 again is no change, -5 is held at the minimum of 0 and reported, and 0.4 rounds to
    // the 0 it already has.
    EXPECT_THAT(heard, ElementsAre(0));
    slider.setMinValue(10); // an empty range
    // Minimum and maximum are both 10 now, so the share would be 0 / 0 without a rule of its own.
    EXPECT_EQ(slider.normalizedValue(), 0);
}

class ScrollTest : public ControlsTest
{
protected:
    void SetUp() override
    {
        ControlsTest::SetUp();
        scroll = Add<Image>("scroll", {200, 200}).AddComponent<ScrollRect>();
        content = &Add<RectTransform>("content", {200, 1000}, {0, 0}, scroll->transform());
        // With anchors and pivot in the upper left corner, the anchored y tells directly how far
        // the list has been scrolled down. A view of 200 over a content of 1000 leaves 800 hidden.
        content->setAnchorMin({0, 1});
        content->setAnchorMax({0, 1});
        content->setPivot({0, 1});
        content->setAnchoredPosition({0, 0});
        scroll->content = content;
        // The first layout happens before the listener is added, so it leaves nothing in heard.
        Step();
        scroll->onValueChanged->AddListener([this](Vector2 position) { heard.push_back(position.y); });
    }

    ScrollRect* scroll = nullptr;
    RectTransform* content = nullptr;
    std::vector<float> heard;
};

TEST_F(ScrollTest, PositionsAreSharesOfWhatIsHidden)
{
    EXPECT_EQ(scroll->normalizedPosition(), Vector2(0, 1));
    scroll->setVerticalNormalizedPosition(0.25f);
    // Shares count from the bottom, with 1 at the top: (1 - 0.25) * 800 = 600.
    EXPECT_EQ(content->anchoredPosition(), Vector2(0, 600));
    content->setAnchoredPosition({0, 800});
    EXPECT_EQ(scroll->verticalNormalizedPosition(), 0);
    content->setSizeDelta({100, 50}); // smaller than the view
    scroll->setVerticalNormalizedPosition(0.3f);
    // With nothing hidden there is no share to set, and the position reads as the upper left end.
    EXPECT_EQ(scroll->normalizedPosition(), Vector2(0, 1));
}

TEST_F(ScrollTest, TellsOnceForEachFrameWithAChange)
{
    Steps(3);
    EXPECT_TRUE(heard.empty());
    content->setAnchoredPosition({0, 100});
    content->setAnchoredPosition({0, 400});
    Steps(2);
    // Two moves before one frame are reported once, with the last position: 1 - 400 / 800 = 0.5.
    EXPECT_THAT(heard, ElementsAre(0.5f));
    // New sizes of the content or of the view change the position as well, even though no one has
    // moved the content.
    content->setSizeDelta({200, 600});
    Steps(2);
    EXPECT_EQ(heard.size(), 2u);
    scroll->rectTransform()->setSizeDelta({200, 300});
    Step();
    EXPECT_EQ(heard.size(), 3u);
}

TEST_F(ScrollTest, GlidesAfterAFlickAndComesBackFromBeyondItsEnds)
{
    Clock::setTimeScale(0); // all of it runs on real time
    Touch(TouchPhase::Began, {0, 0});
    // Five moves of 20 units in 0.02 s each are a speed of 1000 units a second, well above the 300
    // asked for below.
    for (int y = 20; y <= 100; y += 20)
        Touch(TouchPhase::Moved, {0, float(y)});
    EXPECT_NEAR(content->anchoredPosition().y, 100, 1e-3);
    Touch(TouchPhase::Ended, {0, 100});
    float speed = scroll->velocity.y;
    EXPECT_GT(speed, 300);
    Step();
    // Speed falls to 0.135 of itself in a second, so one frame of 0.02 s leaves about 96 percent.
    // Taking the power by time keeps the glide independent of the frame rate.
    EXPECT_NEAR(scroll->velocity.y, speed * std::pow(0.135f, 0.02f), 0.1f);
    Steps(400);
    // The comparison is exact: after 8 s the speed has been set to zero and does not just creep
    // towards it.
    EXPECT_EQ(scroll->velocity.y, 0);
    EXPECT_GT(content->anchoredPosition().y, 150);

    scroll->setVerticalNormalizedPosition(1);
    Touch(TouchPhase::Began, {0, 0});
    Touch(TouchPhase::Moved, {0, -20});
    Touch(TouchPhase::Moved, {0, -120});
    float beyond = content->anchoredPosition().y;
    EXPECT_LT(beyond, -20);
    // The finger has gone 120 units past the top, yet the content lags more and more behind.
    // Letting go brings it back within 2 s, and in the clamped mode below it does not leave its
    // end at all.
    EXPECT_GT(beyond, -50); // follows less and less
    Touch(TouchPhase::Ended, {0, -120});
    Steps(100);
    EXPECT_NEAR(content->anchoredPosition().y, 0, 0.1f);

    scroll->movementType = ScrollRect::MovementType::Clamped;
    Touch(TouchPhase::Began, {0, 0});
    Touch(TouchPhase::Moved, {0, -20});
    Touch(TouchPhase::Moved, {0, -120});
    EXPECT_NEAR(content->anchoredPosition().y, 0, 0.1f);
}

TEST_F(ScrollTest, AListenerMayRebuildTheContent)
{
    scroll->onValueChanged->AddListener(
        [&](Vector2)
        {
            // The fixture's content pointer dangles from here on, so the scroll area alone is
            // asked afterwards. Clearing its content inside its own callback must be possible, and
            // without content it reads as being at the top.
            DestroyNow(content->sceneObject());
            scroll->content = nullptr;
        });
    content->setAnchoredPosition({0, 100});
    Steps(3);
    EXPECT_EQ(scroll->normalizedPosition(), Vector2(0, 1));
}

TEST_F(ControlsTest, InputFieldsTakeWhatIsTyped)
{
    auto& field = *Add<Image>("field", {300, 40}).AddComponent<InputField>();
    auto& label = Add<Text>("label", {300, 40}, {0, 0}, field.transform());
    label.setFont(Font::Packaged());
    auto& hint = Add<Text>("hint", {300, 40}, {0, 0}, field.transform());
    field.setTextComponent(&label);
    field.placeholder = &hint;
    field.characterLimit = 6;
    std::string heard;
    field.onValueChanged->AddListener([&](const std::string& text) { heard += text + ","; });
    field.onEndEdit->AddListener([&](const std::string& text) { heard += "end " + text; });
    Click({0, 0});
    EXPECT_TRUE(field.isFocused());
    Input::PostText("天<b>");
    Step();
    // Text that arrives in one piece is reported once, not by character. Rich text is switched off
    // in the label, so a typed tag shows as it is.
    EXPECT_EQ(std::exchange(heard, {}), "天<b>,");
    EXPECT_EQ(label.text(), "天<b>");
    EXPECT_FALSE(label.supportRichText());
    EXPECT_FALSE(hint.enabled());
    auto press = [this](Key key)
    {
        Input::PostKey(key, true);
        Step();
        Input::PostKey(key, false);
        Step();
    };
    press(Key::Left);
    press(Key::Backspace);
    Input::PostComposition("di");
    Step();
    // Left put the caret before the closing bracket, so the backspace took the b. An unfinished
    // composition shows in the label at the caret but is not yet part of the text.
    EXPECT_EQ(field.text(), "天<>");
    EXPECT_EQ(label.text(), "天<di>");
    Input::PostText("地地地地地");
    Step();
    // Three of the six places were taken, so three of the five typed characters go in, at the
    // caret between the brackets.
    EXPECT_EQ(field.text(), "天<地地地>"); // as much as fits
    Touch(TouchPhase::Began, {-149, 0});
    EXPECT_EQ(field.caretPosition(), 0);
    Touch(TouchPhase::Ended, {-149, 0});
    heard.clear();
    press(Key::Return);
    // Ending the input brings no report of a change, because the text is the one reported last.
    EXPECT_EQ(heard, "end 天<地地地>");
    EXPECT_FALSE(field.isFocused());

    Click({0, 0});
    Click({0, 300}); // elsewhere
    EXPECT_FALSE(field.isFocused());
    field.setIsPassword(true);
    // One star stands for each of the six characters, not for each byte.
    EXPECT_EQ(label.text(), "******");
    field.setText("");
    EXPECT_TRUE(hint.enabled());
    Click({0, 0});
    field.setText("@天 "); // by a script
    Input::PostText("地");
    Step();
    // Text set from outside leaves the caret at its end, so typing goes on from there.
    EXPECT_EQ(field.text(), "@天 地");

    // A heart in colour, a thumb with its skin, an accent of its own: one key press each.
    field.setIsPassword(false);
    // A limit of 0 means none. The string below has eight code points and would not fit into the
    // six allowed before.
    field.characterLimit = 0;
    field.setText("a❤️👍🏽e\u0301b");
    press(Key::Left);
    press(Key::Backspace);
    EXPECT_EQ(field.text(), "a❤️👍🏽b");
    press(Key::Left);
    press(Key::Backspace);
    EXPECT_EQ(field.text(), "a👍🏽b");
    press(Key::Delete);
    EXPECT_EQ(field.text(), "ab");
    press(Key::Home);
    press(Key::Backspace);
    EXPECT_EQ(field.text(), "ab");

    // The field is destroyed while it has the focus. Text typed afterwards must not reach for it.
    DestroyNow(field.sceneObject());
    Input::PostText("x");
    Step();
}

TEST_F(ControlsTest, AFieldMayInsistOnGoingOn)
{
    std::vector<InputField*> fields;
    for (float x : {-200, 200})
    {
        auto& field = *Add<Image>("field", {300, 40}, {x, 0}).AddComponent<InputField>();
        auto& label = Add<Text>("label", {300, 40}, {0, 0}, field.transform());
        label.setFont(Font::Packaged());
        field.setTextComponent(&label);
        fields.push_back(&field);
    }
    InputField &strict = *fields[0], &other = *fields[1];
    int ended = 0;
    strict.onEndEdit->AddListener(
        [&](const std::string& text)
        {
            ++ended;
            if (text.size() < 3)
                strict.ActivateInputField(); // too short
        });
    auto type = [this](const char* text)
    {
        Input::PostText(text);
        Step();
    };
    auto enter = [this]
    {
        for (bool isDown : {true, false})
        {
            Input::PostKey(Key::Return, isDown);
            Step();
        }
    };
    Click({-200, 0});
    type("a");
    enter();
    EXPECT_EQ(ended, 1);
    Click({200, 0});
    // The click ends the editing of strict, which is still one character short of enough and takes
    // the focus back, so other never gets to keep it.
    EXPECT_EQ(ended, 2);
    EXPECT_TRUE(strict.isFocused());
    EXPECT_FALSE(other.isFocused());
    type("b");
    EXPECT_EQ(strict.text(), "ab");
    // A script's request is treated like a click: it ends the editing a third time, and strict
    // insists again.
    other.ActivateInputField(); // by a script
    EXPECT_FALSE(other.isFocused());
    type("c");
    EXPECT_EQ(strict.text(), "abc");

    Click({200, 0});
    type("d");
    EXPECT_EQ(other.text(), "d");
    EXPECT_FALSE(strict.isFocused());
    Click({-200, 0});
    type("e");
    EXPECT_EQ(strict.text(), "abce");
    enter();
    EXPECT_FALSE(strict.isFocused());
    // The count runs: Return at "a", the click at "a", the script at "ab", the click at "abc", and
    // Return at "abce". The last two are long enough to let go.
    EXPECT_EQ(ended, 5);

    // Two that never agree leave the game running.
    other.onEndEdit->AddListener([&](const std::string&) { other.ActivateInputField(); });
    strict.SetTextWithoutNotify("");
    Click({200, 0});
    Click({-200, 0});
    // Each field asks for the focus whenever it loses it, which could go back and forth without
    // end. The exchange has to stop with exactly one of them focused.
    EXPECT_NE(strict.isFocused(), other.isFocused());
    for (const bool isShown : {false, true})
        for (InputField* field : fields)
            field->sceneObject()->SetActive(isShown);
    EXPECT_FALSE(strict.isFocused() || other.isFocused()) << "their page was closed";
    Click({200, 0});
    for (InputField* field : fields)
        field->setInteractable(false);
    // The focused field loses its focus when it may no longer be used, and its own listener cannot
    // win it back.
    type("x");
    EXPECT_FALSE(strict.isFocused() || other.isFocused());
}

TEST_F(ControlsTest, ALimitDoesNotCutAnEmojiIntoAnotherOne)
{
    auto& field = *Add<Image>("field", {300, 40}).AddComponent<InputField>();
    field.characterLimit = 4;
    field.setText("ab👨‍👩‍👧"); // a family is three people
    // The family is five code points, three people and two joiners. Cutting at four would leave
    // one man and a joiner behind, so the whole emoji is left out.
    EXPECT_EQ(field.text(), "ab");
    Click({0, 0});
    Input::PostText("👍🏽👍🏽");
    Step();
    // A thumb with its skin tone takes two places. The first one fills the limit of four and the
    // second finds no room.
    EXPECT_EQ(field.text(), "ab👍🏽");
}

TEST_F(ControlsTest, ATapMayTrembleByUnitsNotByPixels)
{
    auto& list = *Add<Image>("list", {200, 200}).AddComponent<ScrollRect>();
    auto& button = *Add<Image>("button", {100, 100}, {0, 0}, list.transform()).AddComponent<Button>();
    list.content = button.rectTransform();
    int clicks = 0;
    button.onClick->AddListener([&] { ++clicks; });
    for (float factor : {1.0f, 2.0f})
    {
        canvas->setScaleFactor(factor);
        Step();
        Touch(TouchPhase::Began, {0, 0});
        Touch(TouchPhase::Moved, {12, 0});
        Touch(TouchPhase::Ended, {12, 0});
        // The tremble is 12 pixels: at factor 1 this is 12 units and becomes a drag of the list,
        // at factor 2 it is 6 units and still a tap. Hence no click in the first round and one in
        // the second.
        EXPECT_EQ(clicks, factor - 1);
    }
}

TEST_F(ControlsTest, AnInputFieldShowsWhatIsTyped)
{
    auto& field = *Add<Image>("field", {100, 30}).AddComponent<InputField>();
    auto& label = Add<Text>("label", {100, 30}, {0, 0}, field.transform());
    label.setFont(Font::Packaged());
    field.setTextComponent(&label);
    auto press = [this](Key key)
    {
        Input::PostKey(key, true);
        Input::PostKey(key, false);
        Step();
    };
    const std::string text = "0123456789abcdefghijklmnopqrstuvwxyz";
    Click({0, 0});
    Input::PostText(text);
    Step();
    const std::string end = label.text();
    EXPECT_LT(end.size(), text.size());
    EXPECT_GT(end.size(), 5u);
    // The characters are all different, so a visible piece has one place in the text. This also
    // lets find tell the caret position further down.
    EXPECT_TRUE(text.ends_with(end)) << end;
    EXPECT_LE(label.preferredWidth(), 100);
    const Rect caret = Input::textField()->caretOnScreen();
    // The caret is given in screen pixels. The field ends 50 to the right of the middle, at 690.
    EXPECT_GT(caret.x, 640 + 50 - 15) << "near the right edge";
    EXPECT_LE(caret.max().x, 640 + 50);
    EXPECT_NEAR(caret.center().y, 360, 15);

    press(Key::Left);
    EXPECT_EQ(label.text(), end) << "it moves no further than it must";
    press(Key::Home);
    EXPECT_TRUE(text.starts_with(label.text())) << label.text();
    Click({-49, 0});
    EXPECT_EQ(field.caretPosition(), 0);
    field.setCaretPosition(30);
    const std::string middle = label.text();
    Click({-49, 0});
    // A click at the left edge sets the caret before the first visible character, so the start of
    // the visible piece has to be added to the place within the label.
    EXPECT_EQ(field.caretPosition(), text.find(middle));
    press(Key::Return);
    EXPECT_TRUE(text.starts_with(label.text())) << "at rest it shows the beginning";
    EXPECT_EQ(field.text(), text);

    label.rectTransform()->setSizeDelta({1000, 30});
    Step();
    EXPECT_EQ(label.text(), text);
    label.rectTransform()->setSizeDelta({100, 60});
    label.setHorizontalOverflow(Text::HorizontalOverflow::Wrap);
    field.multiLine = true;
    field.setText("1\n2\n3\n4\n5\n6");
    Click({0, 0});
    field.setCaretPosition(11);
    // The label has room for three lines. With the caret at the very end, position 11, the last
    // three show; at position 2 the view moves up just until the line of the caret is the first.
    EXPECT_EQ(label.text(), "4\n5\n6");
    field.setCaretPosition(2);
    EXPECT_EQ(label.text(), "2\n3\n4\n");

    // A share of an endless height is no number.
    field.rectTransform()->setSizeDelta({100, INFINITY});
    label.rectTransform()->setAnchorMin({0.5f, 0.5f});
    label.rectTransform()->setAnchorMax({0.5f, 0.5f});
    field.setCaretPosition(11);
    EXPECT_TRUE(std::isnan(label.rectTransform()->size().y));
    EXPECT_EQ(label.text(), field.text());
}

TEST_F(ControlsTest, TheCaretMovesFromLineToLine)
{
    auto& field = *Add<Image>("field", {300, 60}).AddComponent<InputField>();
    auto& label = Add<Text>("label", {300, 60}, {0, 0}, field.transform());
    label.setFont(Font::Packaged());
    label.setHorizontalOverflow(Text::HorizontalOverflow::Wrap);
    field.setTextComponent(&label);
    field.multiLine = true;
    field.setText("111111\n22\n333333\n444444"); // there is room for two lines
    Click({0, 0});
    field.setCaretPosition(4);
    std::vector<int> places;
    for (Key key : {Key::Down, Key::Down, Key::Down, Key::Down, Key::Up, Key::Up, Key::Up, Key::Up})
    {
        Input::PostKey(key, true);
        Step();
        Input::PostKey(key, false);
        Step();
        places.push_back(field.caretPosition());
    }
    // The lines begin at 0, 7, 10 and 17. From column 4 the caret stops at the end of the short
    // line, 9, and returns to column 4 at 14 and 21. A further Down goes to the end, 23, yet Up
    // leads to 14 and not 16, so the column is remembered all the way.
    EXPECT_THAT(places, ElementsAre(9, 14, 21, 23, 14, 9, 4, 0)) << "past a shorter line, and to the ends";
    field.multiLine = false;
    field.setCaretPosition(4);
    Input::PostKey(Key::Down, true);
    Step();
    // A field with a single line leaves the caret where it is.
    EXPECT_EQ(field.caretPosition(), 4);
}

TEST_F(ControlsTest, AFieldOfAHiddenPageGetsTheFocusWithThePage)
{
    auto& field = *Add<Image>("field", {300, 40}).AddComponent<InputField>();
    field.sceneObject()->SetActive(false);
    // A request made while the field is hidden is kept until it is shown. It is used up then, so
    // hiding and showing the page again does not repeat it.
    field.ActivateInputField();
    EXPECT_FALSE(field.isFocused());
    field.sceneObject()->SetActive(true);
    EXPECT_TRUE(field.isFocused());
    field.sceneObject()->SetActive(false);
    field.sceneObject()->SetActive(true);
    EXPECT_FALSE(field.isFocused()) << "it was left with the page";
}

TEST_F(ControlsTest, UnfinishedWordsBelongToTheInputMethod)
{
    auto& field = *Add<Image>("field", {300, 40}).AddComponent<InputField>();
    auto& label = Add<Text>("label", {300, 40}, {0, 0}, field.transform());
    label.setFont(Font::Packaged());
    field.setTextComponent(&label);
    field.characterLimit = 2;
    field.setText("天");
    Click({0, 0});
    Input::PostComposition("di");
    // While a word is being composed these keys belong to the input method: nothing is deleted,
    // the caret stays and the focus is kept. The composition may also show beyond the limit of
    // two.
    for (Key key : {Key::Backspace, Key::Home, Key::Escape, Key::Return})
        Input::PostKey(key, true);
    Step();
    EXPECT_TRUE(field.isFocused());
    EXPECT_EQ(label.text(), "天di");
    // The first character fills the limit, so the second, typed by way of "xuan", is dropped
    // together with its composition. With no composition left, the backspace below edits the text
    // again.
    Input::PostText("地");
    Input::PostComposition("xuan");
    Input::PostText("玄");
    Step();
    EXPECT_EQ(label.text(), "天地") << "there is no room for a third, nor for what was typed of it";
    Input::PostKey(Key::Backspace, true);
    Step();
    EXPECT_EQ(field.text(), "天");

    std::string sent;
    field.onEndEdit->AddListener([&](const std::string& text) { sent = text; });
    Input::PostComposition("x");
    Step();
    // Leaving the field takes over the composition as it stands, before the end of editing is
    // reported.
    Click({0, 300});
    EXPECT_EQ(sent, "天x") << "the player has seen it there";
    EXPECT_EQ(field.text(), sent);
}

TEST_F(ControlsTest, AnItemInTheMiddleOfItsContentBeginsAListAtItsTop)
{
    // The list is 90 high and centred at -100, so it begins at -55 and shows rows at -70, -100 and
    // -130. In the template the item sits in the middle of a content of its own height; the rows
    // must still start at the top.
    auto& dropdown = *Add<Image>("dropdown", {200, 30}).AddComponent<Dropdown>();
    auto& list = Add<Image>("list", {200, 90}, {0, -100}, dropdown.transform());
    auto& scroll = *list.AddComponent<ScrollRect>();
    auto& content = Add<RectTransform>("content", {200, 30}, {0, 0}, list.transform());
    scroll.content = &content;
    Add<Image>("item", {200, 30}, {0, 0}, &content).AddComponent<Toggle>();
    dropdown.listTemplate = list.rectTransform();
    list.sceneObject()->SetActive(false);
    dropdown.setOptions(std::vector<Dropdown::Option>(20, {"option", nullptr}));
    Step();
    Click({0, 0});
    Click({0, -100}); // the second row
    EXPECT_EQ(dropdown.value(), 1);

    dropdown.setValue(19);
    Click({0, 0});
    Click({0, -130}); // the last row
    // Had the list opened at its top, this click would have hit the third row and given 2.
    EXPECT_EQ(dropdown.value(), 19) << "the selected option is in view";
    Click({0, 0});
    dropdown.setOptions({{"one", nullptr}, {"two", nullptr}});
    Click({0, -110});
    EXPECT_EQ(dropdown.value(), 1) << "an open list offers new options";
}

TEST_F(ControlsTest, DropdownsOpenAListAndTakeAChoice)
{
    auto& dropdown = *Add<Image>("dropdown", {200, 30}).AddComponent<Dropdown>();
    auto& caption = Add<Text>("caption", {200, 30}, {0, 0}, dropdown.transform());
    auto& list = Add<Image>("list", {200, 150}, {0, -100}, dropdown.transform());
    auto& item = Add<Image>("item", {200, 30}, {0, 60}, list.transform());
    item.AddComponent<Toggle>();
    Add<Text>("label", {200, 30}, {0, 0}, item.transform());
    dropdown.listTemplate = list.rectTransform();
    list.sceneObject()->SetActive(false);
    dropdown.setOptions({{"one", nullptr}, {"two", nullptr}, {"three", nullptr}});
    LuaState::Set("dropdown", Ref<Dropdown>(&dropdown));
    LuaState::Set("caption", Ref<Text>(&caption));
    // Assigning the caption from Lua shows the current option at once, without a frame or a new
    // choice.
    Lua("dropdown.captionText = caption");
    std::vector<int> heard;
    dropdown.onValueChanged->AddListener([&](int value) { heard.push_back(value); });
    EXPECT_EQ(caption.text(), "one");
    Click({0, 0});
    ASSERT_TRUE(dropdown.isShown());
    // The list reaches from -25 to -175 and the item lies 60 above its middle, so the rows are at
    // -40, -70 and -100.
    Click({0, -70}); // the second row
    EXPECT_FALSE(dropdown.isShown());
    EXPECT_THAT(heard, ElementsAre(1));
    EXPECT_EQ(caption.text(), "two");
    Click({0, 0});
    Click({500, 0}); // beside the list
    EXPECT_FALSE(dropdown.isShown());
    EXPECT_THAT(heard, ElementsAre(1));
    dropdown.setValue(9);
    // A value past the last option is held at it, so 9 becomes 2.
    EXPECT_EQ(dropdown.value(), 2);

    // At the lower edge of the screen it opens upwards.
    dropdown.rectTransform()->setAnchoredPosition({0, -330});
    Click({0, -330});
    // Below the dropdown the list would be centred at -430, while the screen ends at -360.
    // Mirrored above, it is centred at -230 and begins at -155, which puts the second row at -200.
    Click({0, -200}); // the second row
    EXPECT_EQ(dropdown.value(), 1);
}

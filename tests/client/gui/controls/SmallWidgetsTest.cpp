/*
 * Tries a number of small widgets, one test each: voice toggles, a background, a ring layout, a
 * drag helper, a drop-down, a ping, click sounds and a countdown button. Each test builds its
 * widgets on the fixture's canvas, changes them or the world around them, and reads the result,
 * mostly after a Step that lets per-frame work happen. Several tests change state outside their
 * widgets, such as the screen size, the time scale or the device's reachability, so the order of
 * their lines matters.
 */
#include "client/gui/controls/XButtonGroup.h"
#include "client/gui/controls/XButtonMusic.h"
#include "client/gui/controls/XButtonTime.h"
#include "client/gui/controls/XDropDown.h"
#include "client/gui/controls/XVoiceToggle.h"
#include "client/gui/images/CanvasExtension.h"
#include "client/gui/lists/XCircleLayout.h"
#include "client/gui/screen/XDeviveSignal.h"
#include "client/gui/screen/XImageAdapt.h"
#include "client/gui/texts/XTextMesh.h"
#include "client/gui/touch/XDragHelper.h"
#include "client/net/NetworkManager.h"
#include "engine/device/Device.h"
#include "engine/ui/CanvasScaler.h"
#include "engine/ui/Image.h"
#include "engine/ui/PointerEvent.h"
#include "tests/client/ClientFixture.h"
#include "tests/engine/ui/UIFixture.h"
#include "tests/support/Bundles.h"

using namespace XGUI;

class SmallWidgetsTest : public UITestOf<ClientTest>
{
};

TEST_F(SmallWidgetsTest, HiddenVoiceTogglesSwitchEachOtherOff)
{
    SceneObject* page = SceneObject::Make("page", canvas->transform());
    XVoiceToggle* toggles[2];
    // The toggles are given no group; what they share is the parent.
    for (auto& toggle : toggles)
        toggle = &Add<XVoiceToggle>("toggle", {10, 10}, {0, 0}, page->transform());
    toggles[0]->ChageValue();
    page->SetActive(false);
    // Done while the page is inactive, so switching the other one off must not depend on either
    // toggle being active.
    toggles[1]->ChageValue();
    EXPECT_TRUE(toggles[1]->isOn);
    EXPECT_FALSE(toggles[0]->isOn);
    page->SetActive(true);
    toggles[0]->ChageValue();
    EXPECT_FALSE(toggles[1]->isOn);
}

TEST_F(SmallWidgetsTest, ABackgroundCoversEveryScreen)
{
    auto* scaler = canvas->AddComponent<CanvasScaler>();
    scaler->setScaleMode(ScaleMode::WithScreenSize);
    scaler->setReferenceResolution({1280, 720});
    struct Case
    {
        int width, height;
        float match, scale;
    };
    for (const auto& [width, height, match, scale] :
         {Case{1280, 720, 0, 1}, Case{1024, 768, 0, 960 / 720.0f}, Case{2560, 1200, 1, 1536 / 1280.0f}})
        for (bool special : {false, true})
        {
            Screen::SetActual(width, height);
            scaler->setMatchWidthOrHeight(match);
            // Lets the scaler resize the canvas before the background is added and measures it.
            Step();
            auto& background = *Add<Image>("back").AddComponent<XImageAdapt>();
            background.specialScale = special;
            Step();
            Vector3 found = background.transform()->localScale();
            // The special scale widens x only; y keeps the plain factor.
            EXPECT_NEAR(found.x, special ? scale * 1.125f : scale, 1e-4f) << width;
            EXPECT_NEAR(found.y, scale, 1e-4f) << width;
            Screen::SetActual(1280, 1280); // the player drags the window's edge
            scaler->setMatchWidthOrHeight(0);
            Step();
            EXPECT_NEAR(background.transform()->localScale().y, 1280 / 720.0f, 1e-4f) << width;
        }
}

TEST_F(SmallWidgetsTest, ChildrenStandOnAnEllipse)
{
    auto& ring = Add<XCircleLayout>("ring", {200, 100});
    std::vector<RectTransform*> children;
    for (int i = 0; i < 5; ++i)
        children.push_back(&Add<RectTransform>("child", {10, 10}, {3, 3}, ring.transform()));
    // An inactive child takes up no place and is not moved. The other four stand 90 degrees apart,
    // clockwise from the top, on radii of 100 and 50, half of the ring's size.
    children[1]->sceneObject()->SetActive(false);
    Step();
    const Vector3 places[] = {{0, 50, 0}, {3, 3, 0}, {100, 0, 0}, {0, -50, 0}, {-100, 0, 0}};
    for (int i = 0; i < 5; ++i)
        EXPECT_LT(glm::distance(children[i]->localPosition(), places[i]), 1e-3f) << i;
}

TEST_F(SmallWidgetsTest, IsDraggedWithinTheScreen)
{
    auto& helper = *Add<Image>("box", {100, 100}, {10, 0}).AddComponent<XDragHelper>();
    Step();
    const Vector2 middle = Screen::size() / 2.0f;
    auto place = [&] { return helper.rectTransform()->anchoredPosition(); };
    PointerEvent event;
    // The box is held 20 to the right of its centre, and this distance is kept: the pointer at 130
    // puts the centre at 110.
    event.position = middle + Vector2(30, 5);
    helper.OnPointerDown(event);
    event.position = middle + Vector2(130, 5);
    helper.OnDrag(event);
    EXPECT_EQ(place(), Vector2(110, 0));
    // With the pointer this far out the box stays where it was; it is not pushed on to the edge.
    event.position = middle + Vector2(700, 5);
    helper.OnDrag(event);
    EXPECT_EQ(place(), Vector2(110, 0));

    // A small window shows the same canvas.
    canvas->AddComponent<CanvasScaler>()->setScaleFactor(0.5f);
    Step();
    // At a scale of 0.5 a pixel is worth two canvas units, so 600 pixels lead to about 1200.
    // Without the conversion the box would stop below 600.
    event.position = middle + Vector2(600, 5);
    helper.OnDrag(event);
    EXPECT_GT(place().x, 1000);
}

TEST_F(SmallWidgetsTest, AClearedDropDownStaysSilent)
{
    auto& list = *Add<Image>("list").AddComponent<XDropDown>();
    list.setOptions({{"a", {}}, {"b", {}}});
    int told = 0;
    list.onValueChanged->AddListener([&](int) { ++told; });
    list.setValue(1);
    EXPECT_EQ(told, 1);
    // The value can still be changed afterwards, only the listener no longer hears of it.
    list.ClearEvent();
    list.setValue(0);
    EXPECT_EQ(told, 1);
}

TEST_F(SmallWidgetsTest, MeasuresTheWayToTheServer)
{
    auto& signal = *SceneObject::Make("signal")->AddComponent<XDeviveSignal>();
    LuaState::Set("signal", Ref<XDeviveSignal>(&signal));
    std::vector<int> told;
    signal.StartPing(); // nobody to ask yet
    signal.CreatePing([&](int time) { told.push_back(time); });
    // There is a callback now but no server yet, so nothing may be told.
    signal.StartPing();
    EXPECT_TRUE(told.empty());

    Network::NetworkManager::Instance()->ConnectLogin("127.0.0.1", 1);
    // Takes the place of the earlier callback: the next ping is heard once, not twice.
    signal.CreatePing([&](int time) { told.push_back(time); });
    // Without a network the answer is 0 and comes within the call itself. The old state is put
    // back before the next ping, which has to go out for real.
    const Reachability before = std::exchange(Device::facts.reachability, Reachability::None);
    signal.StartPing();
    EXPECT_THAT(told, testing::ElementsAre(0));
    Device::facts.reachability = before;
    signal.StartPing();
    // This answer arrives later, so the test waits for it instead of counting steps.
    WaitUntil([&] { return told.size() == 2; });
    EXPECT_GE(told[1], 0); // a refusal is an answer too
    // The connection itself hears of the refusal on a thread of its own.
    const auto isFault = testing::Contains(testing::HasSubstr("connect to '127.0.0.1:1' fault!"));
    // The wait has to come before TakeLog, because the line is written by another thread and may
    // not be there yet.
    WaitUntil([&] { return testing::Value(log(), isFault); });
    TakeLog("fault!");
    signal.CleanPing();
    signal.StartPing();
    Steps(3);
    EXPECT_EQ(told.size(), 2u);
}

TEST_F(SmallWidgetsTest, TheClickSoundFollowsTheButton)
{
    auto& image = Add<Image>("button");
    auto& button = *image.AddComponent<XButton>();
    Ref<Sprite> sprite = New<Sprite>(New<Texture>(4, 4));
    sprite->setName("common_btn_an06");
    image.setSprite(sprite);
    auto& music = *image.AddComponent<XButtonMusic>();
    EXPECT_EQ(music.ClickMusic(), "ui_click2.ogg");
    image.setSprite(nullptr);
    // The sound was chosen from the sprite's name when the component was added; this call chooses
    // it again for a button without a sprite.
    music.DefaultMusic();
    EXPECT_EQ(music.ClickMusic(), "ui_click1.ogg");
    music.normalMusicName = "normal.ogg";
    music.cancelMusicName = "cancel.ogg";
    EXPECT_EQ(music.ClickMusic(), "normal.ogg");

    button.setIsSelected(true);
    EXPECT_EQ(music.ClickMusic(), "cancel.ogg");
    // The button's own image no longer holds this sprite, so the new name affects only the mark
    // added below.
    sprite->setName("common_btn_18"); // marks a tip
    auto& mark = Add<Image>("mark", {10, 10}, {0, 0}, image.transform());
    mark.setSprite(sprite);
    EXPECT_EQ(music.ClickMusic(), "normal.ogg");
    mark.sceneObject()->SetActive(false);
    // The button is still selected and its mark is hidden, so the group alone now has to bring
    // back the normal sound.
    button.setGroup(SceneObject::Make("group")->AddComponent<XButtonGroup>());
    EXPECT_EQ(music.ClickMusic(), "normal.ogg");

    Ref<Bundle> shaders = OpenBundle({{"gray.shader", R"({"shaderName": "X_Shader/G_GUI/Gray"})"}});
    Ref<Shader> gray = shaders->Load<Shader>("gray.shader");
    CanvasExtension::SetGray(button, true);
    EXPECT_EQ(music.ClickMusic(), "ui_error1.ogg");
    CanvasExtension::SetGray(button, false);
    EXPECT_EQ(music.ClickMusic(), "normal.ogg");
    button.setEnabled(false);
    EXPECT_EQ(music.ClickMusic(), "ui_error1.ogg");
}

TEST_F(SmallWidgetsTest, AButtonClicksItselfWhenItsTimeIsUp)
{
    auto& button = *Add<Image>("button").AddComponent<XButtonTime>();
    auto& label = Add<XTextMesh>("Text", {100, 20}, {0, 0}, button.transform());
    int clicked = 0;
    button.onClick->AddListener([&] { ++clicked; });
    // The countdown must go on although game time stands still.
    Clock::setTimeScale(0);
    button.SetTime("OK ({0})", 3);
    EXPECT_EQ(label.text(), "OK (3)");
    // 1.1 seconds have passed and 1.9 are left, shown rounded up as 2. The next 37 steps lead to
    // 2.95 seconds, just before the click.
    Steps(22, 0.05);
    EXPECT_EQ(label.text(), "OK (2)");
    Steps(37, 0.05);
    EXPECT_EQ(clicked, 0);
    Steps(200, 0.05);
    EXPECT_EQ(label.text(), "OK (0)");
    EXPECT_EQ(clicked, 1);

    // At 30 frames a second, too, it shows each number.
    std::set<std::string> seen;
    // The loop stops before "0" is stored, so 90 entries mean that each number from 90 down to 1
    // was shown.
    for (button.SetTime("{0}", 90); label.text() != "0"; Step(1 / 30.0))
        seen.insert(label.text());
    EXPECT_EQ(seen.size(), 90);
    EXPECT_EQ(clicked, 2);

    // After a long pause, and without any time to wait, it ends once too; a script may take the click's place.
    int finished = 0;
    button.onTimeFinish = [&] { ++finished; };
    // A step of 100 seconds jumps over the whole wait of 90, and a time of 0 has nothing to wait
    // for. Each must finish exactly once, however many frames follow.
    for (int time : {90, 0})
    {
        button.SetTime("{0}", time);
        Step(100);
        Steps(200, 0.05);
    }
    EXPECT_EQ(finished, 2);
    EXPECT_EQ(clicked, 2);
    button.SetTime("{0}", 1);
    // A hidden button does not finish: 40 steps are 2 seconds, twice the time it was given.
    button.sceneObject()->SetActive(false);
    Steps(40, 0.05);
    EXPECT_EQ(finished, 2);
}

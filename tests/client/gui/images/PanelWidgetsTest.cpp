/*
 * Tests drive the widgets of a panel through frames: a toggle with a sliding knob, a listener for
 * clicks outside a panel, a row of stars, inputs whose listeners are cleared, and three image
 * effects that need shaders. Objects come from JSON where a field must refer to a child, and from
 * Add otherwise; Step and Steps then advance the frames before positions, counts or material
 * values are read. Clicks are either direct calls to a handler or posted device input, and the
 * posted ones depend on the raycaster and input module that SetUp adds. Tests that need shaders
 * call LoadShaders themselves, since two of them first check an image without any.
 */
#include "client/assets/XShader.h"
#include "client/gui/controls/XToggle.h"
#include "client/gui/images/XBlur.h"
#include "client/gui/images/XDissovle.h"
#include "client/gui/images/XGuideMask.h"
#include "client/gui/images/XStarsGroup.h"
#include "client/gui/texts/XInputField.h"
#include "client/gui/touch/XClickComponent.h"
#include "client/gui/touch/XEventTrigger.h"
#include "engine/device/Device.h"
#include "engine/device/Input.h"
#include "engine/io/Text.h"
#include "engine/ui/Button.h"
#include "engine/ui/GraphicRaycaster.h"
#include "engine/ui/RawImage.h"
#include "engine/ui/StandaloneInputModule.h"
#include "tests/client/gui/PicturesFixture.h"

using namespace XGUI;

class PanelWidgetsTest : public PicturesTest
{
protected:
    void SetUp() override
    {
        // The base goes first, because canvas is used on the next line.
        PicturesTest::SetUp();
        canvas->AddComponent<GraphicRaycaster>();
        SceneObject::Make("events")->AddComponent<StandaloneInputModule>();
    }
    /// Shaders that the bundle has; the graphics under test start afterwards.
    void LoadShaders()
    {
        SceneObject::Make("shaders")->AddComponent<XShader>();
        // Loading takes frames, so this returns only once the flag is set. A graphic that started
        // before then shows the plain material, which the early images of the blur and dissolve
        // tests check.
        WaitUntil([] { return XShader::isInitSuccessful.stored(); });
    }
};

TEST_F(PanelWidgetsTest, AKnobSlidesWhenItsToggleIsClicked)
{
    // The knob's pivot is at its left edge, so its x is that edge. In a toggle 100 wide it rests
    // at 50 - 30 = 20 when on and at -50 when off.
    SceneObject* object = ObjectFromJson(R"({"rect": {"sizeDelta": [100, 40]},
        "components": [{"type": "XGUI::XToggle", "fields": {"isOn": true, "m_MoveGameObject": {"ref": "knob"}}}],
        "children": [{"name": "knob", "rect": {"sizeDelta": [30, 30], "pivot": [0, 0.5]}}]})");
    object->transform()->SetParent(canvas->transform(), false);
    auto& toggle = *object->GetComponent<XToggle>();
    LuaState::Set("toggle", Ref<XToggle>(&toggle));
    // Both events write to one string, so a single comparison covers which of them came, how often
    // and in what order.
    Lua(R"(heard = ""
        toggle.onValueChanged:AddListener(function(on) heard = heard .. tostring(on) .. " " end)
        toggle.onInvalidSelect:AddListener(function() heard = heard .. "locked " end))");
    PointerEvent event;
    auto x = [&] { return toggle.m_MoveGameObject->localPosition().x; };
    Step();
    EXPECT_EQ(x(), 20); // its left edge, in a toggle from -50 to 50

    // The click turns the toggle off and the knob has 70 units to go, from 20 to -50. After ten
    // frames it has covered less than 20 of them, and the next seven frames must bring it to the
    // end.
    toggle.OnPointerClick(event);
    Steps(10);
    EXPECT_GT(x(), 0) << "slow at first";
    EXPECT_LT(x(), 20);
    Steps(7);
    EXPECT_EQ(x(), -50);
    // A locked toggle keeps its state and its knob, and tells onInvalidSelect instead of
    // onValueChanged.
    toggle.enabledSelect = false;
    toggle.OnPointerClick(event);
    Steps(20);
    EXPECT_EQ(x(), -50);
    EXPECT_EQ(Lua("return heard"), "false locked ");

    // Setting the state from code leaves the knob where it is until SetPos puts it in place,
    // without a slide.
    toggle.setIsOn(true);
    EXPECT_EQ(x(), -50);
    toggle.SetPos();
    EXPECT_EQ(x(), 20);
    // A new size moves the knob without a call to SetPos: the right edge is now at 150, and 150 -
    // 30 = 120.
    toggle.rectTransform()->setSizeDelta({300, 40}); // as a panel that opens
    EXPECT_EQ(x(), 120);
    // An end position that was set by hand must survive the next resize; a computed one would be
    // 20 again at this width.
    toggle.EndVec3 = {7, 0, 0}; // a script knows better
    toggle.rectTransform()->setSizeDelta({100, 40});
    toggle.SetPos();
    EXPECT_EQ(x(), 7);
    // The toggle is still locked at the first click and free at the second, so a listener left on
    // either event would be heard.
    EXPECT_EQ(Lua("heard = '' toggle:ClearEvent() toggle:OnPointerClick(native.PointerEvent()) "
                  "toggle.enabledSelect = true toggle:OnPointerClick(native.PointerEvent()) return heard"),
              "");
}

TEST_F(PanelWidgetsTest, APanelHearsOfClicksOutsideIt)
{
    auto& panel = *Add<RawImage>("panel").AddComponent<XClickComponent>();
    auto& inside = Add<RawImage>("inside", {100, 100}, {0, 0}, panel.transform());
    auto& opener = Add<RawImage>("opener", {100, 100}, {200, 0});
    auto& outside = Add<RawImage>("outside", {100, 100}, {-200, 0});
    for (RawImage* image : {&inside, &opener, &outside})
        image->AddComponent<Button>();
    int closed = 0;
    panel.closeFunc()->AddListener([&] { ++closed; });
    // The opener lies outside the panel, but a click on it must not count, or the button that
    // opens a panel would also close it.
    panel.AddIngoreList(opener.sceneObject());
    // The platform is a global fact that other tests read too, so it is put back after the loops.
    const Platform before = Device::facts.platform;
    for (Platform platform : {Platform::Windows, Platform::Android})
    {
        Device::facts.platform = platform;
        // Mouse and touch are each tried on both platforms, which gives four rounds of the same
        // clicks.
        for (bool isMouse : {true, false})
        {
            // Clicks x units from the middle of the 1280 by 720 screen and returns how often the
            // panel asked to be closed. The count starts at zero for each click.
            auto click = [&](float x)
            {
                closed = 0;
                const Vector2 place = Vector2(640 + x, 360);
                for (bool isDown : {true, false})
                {
                    if (isMouse)
                        Input::PostMousePosition(place), Input::PostMouseButton(0, isDown);
                    else
                        Input::PostTouch(0, isDown ? TouchPhase::Began : TouchPhase::Ended, place);
                    // Press and release each get a frame of their own, so that both are seen.
                    Step();
                }
                return closed;
            };
            panel.IsEnable = false;
            EXPECT_EQ(click(-200), 0);
            panel.IsEnable = true;
            EXPECT_EQ(click(-200), 1) << isMouse;
            // This is x = 1040 on the screen, beyond the opener, which ends at 890. A click that
            // hits no graphic at all still counts as outside.
            EXPECT_EQ(click(400), 1) << "where there is nothing";
            EXPECT_EQ(click(0), 0);
            EXPECT_EQ(click(200), 0);
        }
    }
    Device::facts.platform = before;

    // Finger 0 is never lifted here, so the tap of finger 1 has to be recognised while another
    // touch goes on.
    Input::PostTouch(0, TouchPhase::Began, {1200, 100}); // a thumb that rests elsewhere
    Step();
    closed = 0;
    for (TouchPhase phase : {TouchPhase::Began, TouchPhase::Ended})
    {
        Input::PostTouch(1, phase, {440, 360});
        Step();
    }
    EXPECT_EQ(closed, 1);

    // Not by what belongs to it and takes no clicks, nor by the tap that opened it, but by a ground that fills the
    // screen.
    auto& text = Add<RawImage>("text", {50, 50}, {0, 150}, panel.transform());
    // Switches the panel on between press and release, as a button does that opens it. For a panel
    // that is already on this changes nothing.
    auto tap = [&](Vector2 place)
    {
        closed = 0;
        Input::PostTouch(2, TouchPhase::Began, place);
        Step();
        panel.IsEnable = true;
        Input::PostTouch(2, TouchPhase::Ended, place);
        Step();
        return closed;
    };
    // The text is centred at 360 + 150 = 510 and is a child of the panel without a Button, so the
    // tap lands on something that belongs to the panel.
    EXPECT_EQ(tap({640, 510}), 0);
    // The first of these taps begins while the panel is off and must not close it. The second
    // begins with the panel on and does.
    panel.IsEnable = false;
    EXPECT_EQ(tap({440, 360}), 0);
    EXPECT_EQ(tap({440, 360}), 1);
    // The same point now hits a child that is larger than the whole screen, and that counts as
    // outside.
    text.rectTransform()->setSizeDelta({2000, 2000});
    EXPECT_EQ(tap({640, 510}), 1);
}

TEST_F(PanelWidgetsTest, StarsStandWhereTheirNumberPutsThem)
{
    // The entry at index n - 1 of points holds the places for n stars: one star stands at p0, two
    // stand at p1 and p2.
    SceneObject* object = ObjectFromJson(R"({"rect": {},
        "components": [{"type": "XGUI::XStarsGroup", "fields": {"template": {"ref": "star"}, "emptyBg": {"ref": "none"},
            "m_StarNum": 2, "points": [{"Array": [{"ref": "p0"}]}, {"Array": [{"ref": "p1"}, {"ref": "p2"}]}]}}],
        "children": [{"name": "star", "rect": {}}, {"name": "none", "rect": {}},
            {"name": "p0", "rect": {"anchoredPosition": [0, 5]}}, {"name": "p1", "rect": {"anchoredPosition": [-20, 0]}},
            {"name": "p2", "rect": {"anchoredPosition": [20, 0]}}]})");
    auto& stars = *object->GetComponent<XStarsGroup>();
    LuaState::Set("stars", Ref<XStarsGroup>(&stars));
    // Lists the places of the active clones in child order. The template itself is called "star"
    // and is left out by the name check.
    auto shown = [&]
    {
        std::string places;
        for (Transform* child : object->transform()->children())
            if (child->sceneObject()->activeSelf() && child->name() == "star(Clone)")
                places += ToText(child->localPosition().x) + "," + ToText(child->localPosition().y) + " ";
        return places;
    };
    // Taken before the first frame makes any clones, so the count at the end can tell how many
    // were added.
    const int before = object->transform()->childCount();
    Step();
    EXPECT_EQ(shown(), "-20,0 20,0 ");
    Lua("stars.starNum = 1");
    EXPECT_EQ(shown(), "0,5 ");
    SceneObject* empty = object->transform()->Find("none")->sceneObject();
    EXPECT_FALSE(empty->activeSelf());
    // There are places for one or two stars only. Zero, a number past the end and a negative one
    // all show no star and the empty background instead.
    for (const char* count : {"0", "3", "-1"})
    {
        Lua("stars.starNum = " + std::string(count));
        EXPECT_EQ(shown(), "");
        EXPECT_TRUE(empty->activeSelf());
    }
    // The number has gone from 2 to 1, through three that show none, and back to 2, yet two clones
    // are all that were ever made.
    Lua("stars.starNum = 2");
    EXPECT_EQ(object->transform()->childCount(), before + 2) << "stars are used again";

    // Arrays made from Lua count from 0, unlike Lua's own tables: index 1 is the second of two
    // places, and index 0 is still nil.
    EXPECT_EQ(Lua("local places = native.XGUI.RectTransformArrays(2)  places[1] = stars.transform  "
                  "return places.Length .. tostring(places[0]) .. places[1].name"),
              "2nil" + std::string(object->name()));
}

TEST_F(PanelWidgetsTest, ClearedInputsStaySilent)
{
    LuaState::Set("field", Ref<XInputField>(Add<RawImage>("field").AddComponent<XInputField>()));
    LuaState::Set("trigger", Ref<XEventTrigger>(Add<RawImage>("trigger").AddComponent<XEventTrigger>()));
    // Both rounds do the same things, but the listeners are cleared after the first. Each word
    // must therefore appear once; the appended "a" makes the text really change in both rounds.
    // The final 0 shows that the trigger's entries are gone as well.
    EXPECT_EQ(Lua(R"(
        heard = ""
        local function Say(text) return function() heard = heard .. text .. " " end end
        field.OnPointerClickCallBack = Say("click")
        field.onValueChanged:AddListener(Say("text"))
        trigger:On(native.EventKind.PointerClick):AddListener(Say("trigger"))
        local event = native.PointerEvent()
        for _ = 1, 2 do
            field:OnPointerClick(event)
            field.text = field.text .. "a"
            native.EventSystem.Execute(trigger.sceneObject, native.EventKind.PointerClick, event)
            field:ClearEvent()
            trigger:ClearEvent()
        end
        return heard .. #trigger.triggers)"),
              "click text trigger 0");
}

TEST_F(PanelWidgetsTest, BlurredImagesShareTheirMaterial)
{
    auto& early = Add<XBlur>("early");
    Step();
    EXPECT_EQ(early.material()->name(), Add<RawImage>("plain").material()->name()) << "without the shader";
    LoadShaders();
    // Both images hold the same material object, so a radius set through one holds for the other
    // and the last one set wins: first 5, then 2.
    auto &a = Add<XBlur>("a"), &b = Add<XBlur>("b");
    a.setRadius(5);
    Step();
    EXPECT_EQ(a.material(), b.material());
    EXPECT_EQ(b.material()->GetFloat("_Radius"), 5);
    b.setRadius(2);
    EXPECT_EQ(a.material()->GetFloat("_Radius"), 2);
}

TEST_F(PanelWidgetsTest, AnImageDissolvesEachTimeItIsSwitchedOn)
{
    auto& early = *Add<Image>("early").AddComponent<XDissovle>();
    Step();
    early.setIsOn(true);
    EXPECT_EQ(early.graphic()->material(), Add<Image>("plain").material());
    LoadShaders();
    auto& image = Add<Image>("image");
    auto& effect = *image.AddComponent<XDissovle>();
    Ref<Texture> texture = New<Texture>(16, 16);
    // The sprite is the upper left quarter of a 16 by 16 texture, so u runs from 0 to 0.5 and v
    // from 0.5 to 1. The uv1 checks below expect these corners.
    effect.setPSprite(New<Sprite>(texture, Rect{0, 8, 8, 8}));
    effect.setPDissolveFactor1(0.3f);
    effect.duration = 0.4f;
    Step();
    // The second round switches on an effect that is still on and has reached 1. A power below 0.9
    // shows that it started over.
    for (int time : {1, 2})
    {
        effect.setIsOn(true);
        auto power = [&] { return image.material()->GetFloat("_DissolvePower"); };
        Steps(10);
        EXPECT_GT(power(), 0.4f) << time;
        EXPECT_LT(power(), 0.9f) << time;
        Steps(12);
        EXPECT_EQ(power(), 1);
    }
    EXPECT_EQ(image.material()->GetTexture("_DissolveTex"), texture);
    EXPECT_EQ(image.material()->GetFloat("_DissolveFactor1"), 0.3f);
    EXPECT_EQ(image.mesh().vertices[1].uv1, Vector4(0, 1, 0, 0));
    EXPECT_EQ(image.mesh().vertices[3].uv1, Vector4(0.5f, 0.5f, 0, 0));
    // Switched off, the image returns to the plain material that early never left.
    effect.setIsOn(false);
    EXPECT_EQ(image.material(), early.graphic()->material());
}

TEST_F(PanelWidgetsTest, AGuidesMaskHasAMaterialOfItsOwn)
{
    LoadShaders();
    auto& mask = *Add<RawImage>("mask").AddComponent<XGuideMask>();
    auto& other = *Add<RawImage>("other").AddComponent<XGuideMask>();
    Step();
    LuaState::Set("mask", Ref<XGuideMask>(&mask));
    Lua("mask:SetMaterial(2, 1280, native.Vector4(1, 2, 3, 4))");
    const Material& material = *mask.GetComponent<Graphic>()->material();
    EXPECT_EQ(material.GetFloat("_MaskType"), 2);
    EXPECT_EQ(material.GetFloat("_ScreenWidth"), 1280);
    EXPECT_EQ(material.GetVector("_Origin"), Vector4(1, 2, 3, 4));
    // Unlike blurred images, two masks do not share: what was set on the first leaves the second
    // at its default.
    EXPECT_EQ(other.GetComponent<Graphic>()->material()->GetFloat("_MaskType"), 0);
}

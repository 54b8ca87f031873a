/*
 * Tests the alert box from both sides: C++ code or a Lua script opens it, a button press or the
 * Escape key answers it, and the result, the visible parts and the layout are then read back. The
 * box is a single shared instance whose view comes and goes, so Open, Close, Wait and onClick act
 * on the same object from one question to the next. A view must be loaded before its parts can be
 * looked up, and the last test covers what happens when it cannot be loaded.
 */
#include "client/launch/DefaultAlertGUI.h"

#include "client/launch/DefaultLoaderGUI.h"
#include "engine/device/Input.h"
#include "engine/ui/Text.h"
#include "tests/client/launch/ViewFixture.h"

using ButtonOpt = DefaultAlertGUI::ButtonOpt;

namespace
{
class DefaultAlertGUITest : public ViewTest
{
protected:
    // Looks the part up anew at every call, since the view below the instance is replaced when the
    // box closes and opens. The path has to exist: the result is dereferenced at once.
    static Component& Part(const char* path)
    {
        return *DefaultAlertGUI::Instance()->transform()->GetChild(0)->Find(path);
    }
};

TEST_F(DefaultAlertGUITest, AScriptAsksAndHearsWhatWasPressed)
{
    // The numbers are the ButtonOpt bits as a script receives them: 2 for close, 4 for sure, 8 for
    // cancel.
    const std::pair<const char*, const char*> cases[] = {
        {"child/Bg/closeBtn", "2"}, {"child/Bg/layout/sure", "4"}, {"child/Bg/layout/canel", "8"}};
    for (const auto& [button, number] : cases)
    {
        // The globals are cleared first, or the second round could pass on what the first one
        // left. Open returns at once; the handler and the waiting coroutine hear of the press
        // separately.
        Lua(R"(
            local Alert, util = native.DefaultAlertGUI, require "native.util"
            answer, told = nil, nil
            alert = Alert.Open("", "Go on?")
            texts = alert.titleText.text .. alert.contentText.text
            alert.onClick = function(button) told = button .. tostring(Alert.IsOpen()) end
            native.TimerManager.AddCoroutine(util.routine(function()
                coroutine.yield(alert:Wait())
                answer = alert.btnResult == Alert.ButtonOpt.Sure and "sure" or "no"
            end)))");
        // An empty title is replaced by the usual one, while the content is shown as given.
        EXPECT_EQ(Lua("return texts"), "提示Go on?");
        // Frames alone must not end the wait.
        Steps(3);
        EXPECT_EQ(Lua("return answer"), "nil");
        Press(Part(button));
        // The handler itself calls IsOpen, so "4false" for the sure button also proves that the
        // box is closed before the handler runs.
        EXPECT_EQ(Lua("return told"), std::string(number) + "false");
        EXPECT_EQ(Lua("return answer"), std::string(number) == "4" ? "sure" : "no");
        EXPECT_EQ(Lua("return alert.instanceObject"), "nil");
    }
}

TEST_F(DefaultAlertGUITest, EscapeDeclines)
{
    // Escape stands for Cancel if that button is shown, else for Close. With Sure alone there is
    // nothing to decline with, so the box stays open without a result.
    const std::pair<ButtonOpt, ButtonOpt> cases[] = {{ButtonOpt::All, ButtonOpt::Cancel},
                                                     {ButtonOpt::Close | ButtonOpt::Sure, ButtonOpt::Close},
                                                     {ButtonOpt::Sure, ButtonOpt::None}};
    for (const auto& [buttons, result] : cases)
    {
        // The reference is read after the box may have closed, which works because the object
        // outlives its view.
        const DefaultAlertGUI& box = *DefaultAlertGUI::Open("", "Go on?", "", "", buttons);
        // Press and release take a frame apiece, so the key is up again before the next case.
        for (const bool down : {true, false})
        {
            Input::PostKey(Key::Escape, down);
            Step();
        }
        EXPECT_EQ(box.btnResult, result);
        EXPECT_EQ(box.isOpen, result == ButtonOpt::None);
    }
}

TEST_F(DefaultAlertGUITest, ShowsTheButtonsAskedFor)
{
    // One digit per button in the order close, cancel, sure. For example, 12 is 4 + 8 and gives
    // "011".
    auto buttons = []
    {
        std::string shown;
        for (const char* path : {"child/Bg/closeBtn", "child/Bg/layout/canel", "child/Bg/layout/sure"})
            shown += Part(path).sceneObject()->activeSelf() ? '1' : '0';
        return shown;
    };
    // The values are pasted into the script as source text, so a plain number and an enum constant
    // can be tried alike. -1 has all bits set, and 1 has none that belongs to a button.
    const std::pair<const char*, const char*> cases[] = {
        {"0", "000"}, {"-1", "111"}, {"12", "011"},
        {"2", "100"}, {"1", "000"},  {"native.DefaultAlertGUI.ButtonOpt.Sure", "001"}};
    for (const auto& [given, shown] : cases)
    {
        Lua("native.DefaultAlertGUI.Open('a', 'b', 'yes', '', " + std::string(given) + ")");
        EXPECT_EQ(buttons(), shown) << given;
    }
    // The last Open gave a label for sure and an empty one for cancel, which falls back to its
    // usual text.
    EXPECT_EQ(Part("child/Bg/layout/sure/Text").GetComponent<Text>()->text(), "yes");
    EXPECT_EQ(Part("child/Bg/layout/canel/Text").GetComponent<Text>()->text(), "取 消");
    EXPECT_EQ(DefaultAlertGUI::Instance()->transform()->childCount(), 1) << "an open box is used again";
}

TEST_F(DefaultAlertGUITest, ALongTextHasItsRoom)
{
    // Gives the lower edge as [0] and the upper edge as [1], so the comparisons below need no
    // corner numbers.
    const auto edges = [](const char* path)
    {
        const auto corners = RectTransform::Of(Part(path).transform())->worldCorners();
        return Vector2(corners[0].y, corners[2].y);
    };
    for (const int lines : {1, 5, 12})
    {
        SCOPED_TRACE(lines);
        std::string text;
        for (int line = 0; line < lines; ++line)
            text += "\nCannot write it: No space left on device";
        DefaultAlertGUI::Open("", text);
        Steps(2);
        const auto* content = Part("child/Bg/context").GetComponent<Text>();
        const Vector2 box = edges("child/Bg"), middle = edges("child/Bg/context");
        // From here on the parts are checked from top to bottom: dividing line, text, buttons,
        // edge of the box, and zero. The 0.1 leaves room for rounding.
        EXPECT_LE(content->preferredHeight(), content->rectTransform()->size().y + 0.1f);
        EXPECT_LT(middle[1], edges("child/Bg/line")[0]);
        EXPECT_GT(middle[0], edges("child/Bg/layout")[1]);
        EXPECT_GT(edges("child/Bg/layout")[0], box[0]);
        EXPECT_GT(box[0], 0);
    }
}

TEST_F(DefaultAlertGUITest, WhoWaitsWaitsForAPressNotForTheEnd)
{
    DefaultAlertGUI* alert = DefaultAlertGUI::Open("", "one");
    Ref<Routine> wait = alert->StartRoutine(alert->Wait());
    DefaultAlertGUI::Close();
    // Closing a closed box must change nothing, and neither call may count as an answer.
    DefaultAlertGUI::Close();
    Steps(3);
    EXPECT_FALSE(wait->done());
    EXPECT_FALSE(DefaultAlertGUI::IsOpen());
    DefaultAlertGUI::Open("", "two");
    Press(Part("child/Bg/layout/sure"));
    // The routine began to wait at box "one" and is released by the press on box "two", since both
    // are the same object.
    EXPECT_TRUE(wait->done());
    EXPECT_EQ(alert->btnResult, ButtonOpt::Sure);

    // Who hears of the press opens the next box before anyone has seen the result.
    DefaultAlertGUI::Open("", "three");
    wait = alert->StartRoutine(alert->Wait());
    alert->onClick = [](std::int32_t) { DefaultAlertGUI::Open("", "four"); };
    Press(Part("child/Bg/layout/sure"));
    // A wait that merely looked for a closed box would hang here, because "four" is already open.
    EXPECT_TRUE(wait->done());
    EXPECT_TRUE(DefaultAlertGUI::IsOpen());
}

TEST_F(DefaultAlertGUITest, WithoutAUsableViewItStaysClosed)
{
    // The cases get further one by one: no bundle at all, an empty bundle, an asset that is no
    // view, and a view without the needed text.
    const std::pair<std::string, const char*> cases[] = {
        {"no bundle", "DefaultAlertGUI::Load . "},
        {BundleBytes({}), "DefaultAlertGUI::Load . 包内没有资源 "},
        {BundleBytes({{"a.txt", "text"}}), "DefaultAlertGUI::Load . 包内资源格式异常"},
        {BundleBytes({{"a.prefab", "{}"}}), "has no Text at \"child/Bg/Text\""},
    };
    for (const auto& [bundle, warning] : cases)
    {
        WritePackage("gui_default_alert", bundle);
        // Open returns the instance even when loading fails, so callers have to look at isOpen.
        EXPECT_FALSE(DefaultAlertGUI::Open("", "a")->isOpen);
        TakeLog(warning);
    }
    // A downloaded view comes first, and the package's serves when that one is broken.
    WritePackage("gui_default_alert", Packed("gui_default_alert"));
    const std::string downloaded = AssetManagement::AssetDefine::ExternalSDCardsPath() + "gui_default_alert";
    DefaultLoaderGUI::isEnterGame = true;
    WriteFile(downloaded, "broken");
    EXPECT_TRUE(DefaultAlertGUI::Open("", "a")->isOpen);
    DefaultAlertGUI::Close();
    // This copy is a proper bundle with the wrong view in it. It loads, so the package's view does
    // not step in, and the box stays closed.
    WriteFile(downloaded, Packed("load_background"));
    EXPECT_FALSE(DefaultAlertGUI::Open("", "a")->isOpen);
    TakeLog("has no Text at");
    DefaultLoaderGUI::isEnterGame = false;
    EXPECT_TRUE(DefaultAlertGUI::Open("", "a")->isOpen) << "not before the update check, which may refuse it";
}
} // namespace

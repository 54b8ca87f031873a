/*
 * Loads a bar from JSON, gives it values and checks what reaches its mask, fill image, marker and
 * label. A value is either set at once or approached over frames, so tests of the second kind call
 * Steps and compare the state between frames. The fixture's Load builds the same object tree for
 * XProgress, XProgressEffect and XProgressSize and stores pointers to its children, which the
 * tests then read instead of asking the bar. Callbacks, some of them written in Lua, record when
 * runs report and end.
 */
#include "client/gui/controls/XProgressEffect.h"
#include "client/gui/controls/XProgressSize.h"
#include "client/gui/texts/XTextMesh.h"
#include "tests/engine/ui/UIFixture.h"
#include "tests/support/Bundles.h"

using namespace XGUI;
using testing::ElementsAre;

namespace
{
class ProgressTest : public UITest
{
protected:
    // The JSON type name is taken from the class itself, so the component that is created and the
    // one that is returned cannot differ.
    template <class T>
    T& Load(const std::string& fields)
    {
        return *Load(std::string(ClassOf<T>().name()), fields).GetComponent<T>();
    }
    SceneObject& Load(const std::string& type, const std::string& fields)
    {
        // The fields are pasted into the JSON as they are: pass an empty string or complete pairs
        // with no comma at the end. The bar is 400 wide, so one percent is 4 units in the
        // expectations below.
        SceneObject* object = ObjectFromJson(R"({"name": "Bar", "rect": {"sizeDelta": [400, 20]},
            "components": [{"type": ")" + type +
                                             R"(", "fields": {)" + fields + R"(}}],
            "children": [
                {"name": "Mask", "rect": {}},
                {"name": "Fill", "rect": {"sizeDelta": [400, 20]}, "components": [{"type": "Image"}]},
                {"name": "Mark", "rect": {"anchoredPosition": [200, 3]}, "components": [{"type": "Image"}]},
                {"name": "Label", "rect": {}, "components": [{"type": "XGUI::XTextMesh"}]}
            ]})");
        object->transform()->SetParent(canvas->transform(), false);
        auto at = [&](const char* name) { return RectTransform::Of(object->transform()->Find(name)); };
        mask = at("Mask");
        fill = at("Fill")->GetComponent<Image>();
        mark = at("Mark");
        label = at("Label")->GetComponent<XTextMesh>();
        return *object;
    }

    // These belong to the bar loaded last; a second Load in the same test moves them to the new
    // object.
    RectTransform* mask = nullptr;
    Image* fill = nullptr;
    RectTransform* mark = nullptr;
    XTextMesh* label = nullptr;
};

constexpr const char* c_parts =
    R"("m_MaskRect": {"ref": "Mask"}, "processImg": {"ref": "Fill"}, "label": {"ref": "Label"})";

TEST_F(ProgressTest, ABarShowsItsValueInThreeWays)
{
    auto& bar = Load<XProgress>(R"("minValue": 0, "maxValue": 100, )" + std::string(c_parts));
    bar.setValue(35);
    // 35 of 0 to 100 on a width of 400 gives 140, and the height stays whole.
    EXPECT_EQ(mask->size(), Vector2(140, 20));
    EXPECT_FLOAT_EQ(fill->fillAmount(), 0.35f);
    EXPECT_EQ(label->text(), "35.00%");
    // No value is set after this, so the next frame has to notice the new size by itself: 35% of
    // 200 is 70.
    RectTransform::Of(bar.transform())->setSizeDelta({200, 10}); // by a layout
    Step();
    EXPECT_EQ(mask->size(), Vector2(70, 10));
    RectTransform::Of(bar.transform())->setSizeDelta({400, 20});
    bar.style = ProgressLabStyle::Value;
    bar.direction = XGUI::Direction::VERTICAL;
    bar.setValue(150);
    EXPECT_EQ(bar.getValue(), 100);
    EXPECT_EQ(label->text(), "100/100");
    EXPECT_EQ(mask->size(), Vector2(400, 20));
    // Numbers this large must be written out in full, not with an exponent.
    bar.maxValue = 20000000;
    bar.setValue(15000000);
    EXPECT_EQ(label->text(), "15000000/20000000");
    bar.setValue(0);
    EXPECT_FALSE(mask->sceneObject()->activeSelf());
    // Now the minimum equals the maximum, and the percentage must come out as 0 instead of a
    // division by zero.
    bar.maxValue = 0; // not set yet
    bar.setValue(5);
    EXPECT_EQ(bar.getPercentage(), 0);
    EXPECT_EQ(fill->fillAmount(), 0);
}

TEST_F(ProgressTest, RunsFollowEachOtherThroughWholeNumbers)
{
    auto& bar = Load<XProgress>(R"("maxValue": 100)");
    LuaState::Set("bar", Ref<XProgress>(&bar));
    // Each value reported on the way has to be whole, and the target 50.5 is heard as 50.0 at the
    // end.
    Lua(R"(
        heard = {}
        bar.onProgress = function() assert(bar:getValue() % 1 == 0) end
        bar.onProgressEnd = function() heard[#heard + 1] = bar:getValue() end
        bar:runProgress2(50.5, 1))");
    Steps(10);
    // Asked for after 10 steps of a run of one second, this one has to wait: 45 steps later only
    // the first end has been heard.
    Lua("bar:runProgress2(90, 1)");
    Steps(45);
    EXPECT_EQ(Lua("return table.concat(heard, ' ')"), "50.0");
    Steps(50);
    EXPECT_EQ(Lua("return table.concat(heard, ' ')"), "50.0 90.0");

    // Nothing runs any more, so the next one need not wait, wherever the bar stands.
    Lua("bar:runProgress(20, 1)");
    Steps(25);
    // StopAnim comes in the middle of the run to 20. Had that run told its end, heard would hold
    // four entries instead of three.
    Lua("bar:StopAnim() bar:setValue(70) bar:runProgress2(80, 1)");
    Steps(51);
    EXPECT_EQ(bar.getValue(), 80);
    EXPECT_EQ(Lua("return #heard"), "3") << "a stopped run tells nothing";
}

TEST_F(ProgressTest, ABarStepsUntilItsTarget)
{
    auto& bar = Load<XProgress>(R"("maxValue": 100, )" + std::string(c_parts));
    int steps = 0, ends = 0;
    bar.onProgress = [&] { ++steps; };
    bar.onProgressEnd = [&] { ++ends; };
    // Adds 2 per frame: 29 frames lead to 58, and the 30th reaches 60. That last frame calls
    // onProgressEnd in place of onProgress, so steps stays at 29.
    bar.startProgress(60, 2);
    Steps(29);
    EXPECT_EQ(std::pair(steps, ends), std::pair(29, 0));
    EXPECT_EQ(label->text(), "58.0%");
    Steps(5);
    EXPECT_EQ(std::pair(steps, ends), std::pair(29, 1));
    EXPECT_EQ(bar.getValue(), 60);
    EXPECT_FLOAT_EQ(mask->size().x, 240);
    EXPECT_FLOAT_EQ(fill->fillAmount(), 0.6f);

    bar.direction = XGUI::Direction::VERTICAL;
    // From 60 the frames give 90 and then 120, which has to be cut to the maximum of 100.
    bar.startProgress(100, 30);
    Steps(5);
    EXPECT_EQ(mask->size(), Vector2(400, 20)) << "the last step leads beyond the end";
    EXPECT_EQ(fill->fillAmount(), 1);
    bar.startProgress(60, -10);
    Steps(10);
    EXPECT_EQ(bar.getValue(), 60) << "down again";
}

TEST_F(ProgressTest, AMarkerFollowsTheFilledEnd)
{
    auto& bar =
        Load<XProgressEffect>(R"("maxValue": 100, "content": {"ref": "Fill"}, "effect": {"ref": "Mark"})");
    // A quarter of the content's width of 400 puts the marker at x = 100, while its own y of 3 is
    // kept.
    bar.setValue(25);
    EXPECT_EQ(mark->anchoredPosition(), Vector2(100, 3));
    bar.setValue(0);
    EXPECT_FALSE(mark->sceneObject()->activeSelf());
    bar.startProgress(50, 10);
    Steps(6);
    EXPECT_EQ(mark->anchoredPosition(), Vector2(200, 3));
    EXPECT_TRUE(mark->sceneObject()->activeSelf());
}

constexpr const char* c_sizeParts = R"("progress_img": {"ref": "Fill"}, "label": {"ref": "Label"})";

TEST_F(ProgressTest, ABarFillsSeveralTimes)
{
    auto& bar = Load<XProgressSize>(R"("interval": 10, )" + std::string(c_sizeParts));
    std::vector<std::string> heard;
    bar.onProgressEnd = [&] { heard.push_back("end " + label->text()); };
    bar.onProgressDone = [&] { heard.push_back("done " + label->text()); };
    // The interval is taken off the width before it is divided: (400 - 10) * 0.5 = 195.
    bar.SetValue(50, 100);
    EXPECT_EQ(label->text(), "50/100");
    EXPECT_EQ(fill->rectTransform()->size(), Vector2(195, 20));

    // Each target is given twice, the second time with insepect switched off in between, yet each
    // is heard only once. The full bar tells its end first; then the run to 30 starts from 0, and
    // its width becomes 390 * 30 / 120 = 97.5.
    bar.SetValue(100, 100, 0.5f, true);
    bar.SetValue(100, 100, 0.5f, true);
    bar.SetValue(30, 120, 0.5f);
    bar.insepect = false;
    bar.SetValue(30, 120, 0.5f);
    Steps(27);
    EXPECT_THAT(heard, ElementsAre("end MAX"));
    EXPECT_LT(bar.curVal(), 10) << "it begins anew";
    Steps(25);
    EXPECT_THAT(heard, ElementsAre("end MAX", "done 30/120"));
    EXPECT_FLOAT_EQ(fill->rectTransform()->size().x, 390 / 4.0f);

    bar.SetValue(60, 120, 1);
    Steps(10);
    // A maximum of 0 gives the value 0. The 60 steps after it would be enough for the dropped run
    // of one second to show itself.
    bar.SetValue(10, 0); // drops what waits or runs
    EXPECT_EQ(bar.curVal(), 0);
    Steps(60);
    EXPECT_EQ(bar.curVal(), 0);
    EXPECT_EQ(heard.size(), 2u);
}

TEST_F(ProgressTest, AValueThatIsSetAtOnceEndsWhatRuns)
{
    auto& bar = Load<XProgress>(R"("minValue": 0, "maxValue": 100, )" + std::string(c_parts));
    for (const char* run : {"runs", "waits", "steps"})
    {
        SCOPED_TRACE(run);
        // The first letter picks the case: 's' goes by frames, 'r' is a single run, and 'w' has a
        // second run waiting behind the first.
        if (*run == 's')
            bar.startProgress(80, 1);
        else
            bar.runProgress(80, 0.5f);
        if (*run == 'w')
            bar.runProgress2(90, 0.5f);
        Steps(5);
        bar.setValue(10);
        Steps(100);
        EXPECT_EQ(bar.getValue(), 10);
    }
    // But its own callbacks may correct it.
    bar.onProgress = [&]
    {
        if (bar.getValue() < 50)
            bar.setValue(50);
    };
    // The correction to 50 comes from inside the run's own callback and must cancel neither this
    // run nor the waiting one, so the bar still arrives at 90.
    bar.runProgress(80, 0.5f);
    bar.runProgress2(90, 0.5f);
    Steps(100);
    EXPECT_EQ(bar.getValue(), 90);

    auto& sized = Load<XProgressSize>(c_sizeParts);
    for (int row = 0; row < 2; ++row)
    {
        sized.SetValue(80, 100, 0.5f);
        sized.SetValue(90, 100, 0.5f);
        Steps(5);
        sized.InitValue(10, 100);
        Steps(100);
        EXPECT_EQ(sized.curVal(), 10);
        // InitValue has to forget the earlier target; otherwise 90 would count as a repetition and
        // the bar would stay at 10.
        sized.SetValue(90, 100, 0.5f); // the last target again
        Steps(50);
        EXPECT_EQ(sized.curVal(), 90);
        sized.SetValue(20, 100);
    }
}

TEST_F(ProgressTest, ABarGoesWithItsObject)
{
    for (const bool isFilled : {false, true})
    {
        auto& bar = Load<XProgressSize>(c_sizeParts);
        using Type = XProgressSize::ProgressType;
        // The bar's type and the image's type are changed together, so that both ways of filling
        // are tried with a matching image.
        bar.m_progressType = isFilled ? Type::Filled : Type::Simple;
        fill->setType(isFilled ? Image::Type::Filled : Image::Type::Simple);
        bar.SetValue(100, 100);
        RectTransform::Of(bar.transform())->setSize({900, 20});
        Step();
        EXPECT_EQ(fill->rectTransform()->size().x, 900) << isFilled;
        // A run that ends on a full bar counts from 0 again, without showing it.
        bar.SetValue(200, 200, 0.1f);
        Steps(10);
        EXPECT_EQ(bar.curVal(), 0);
        // The value is already 0 here, so a width worked out from it would collapse; the full
        // picture has to be resized instead.
        RectTransform::Of(bar.transform())->setSize({600, 20});
        Step();
        EXPECT_EQ(fill->rectTransform()->size().x, 600) << isFilled;
        EXPECT_EQ(label->text(), "MAX");
    }
}

TEST_F(ProgressTest, ScriptsMayGiveABarItsPartsLater)
{
    auto& bar = Load<XProgressSize>("");
    // The parts are missing when the component is loaded, so the width of 400 has to be found
    // later. The label stays unset, and SetValue must cope with that.
    bar.progress_img = fill;
    bar.m_progressType = XProgressSize::ProgressType::Simple;
    bar.SetValue(50, 100);
    EXPECT_EQ(fill->rectTransform()->size().x, 200);
}

TEST_F(ProgressTest, PlayModesDecideWhatATargetDoes)
{
    auto& bar = Load<XProgressSize>(c_sizeParts);
    bar.m_playType = XProgressSize::PlayType::COVER;
    bar.SetValue(80, 100, 1);
    // About half of the run of one second, hence about 40 of 80.
    Steps(26);
    float reached = bar.curVal();
    EXPECT_NEAR(reached, 40, 2);
    bar.SetValue(20, 100, 1);
    Steps(2);
    EXPECT_NEAR(bar.curVal(), reached, 2) << "it goes on from there";
    Steps(50);
    EXPECT_EQ(bar.curVal(), 20);
    bar.m_playType = XProgressSize::PlayType::OVERFLOW;
    // In this mode the value is there at once, although a duration is passed.
    bar.SetValue(70, 100, 1);
    EXPECT_EQ(bar.curVal(), 70);
}

TEST_F(ProgressTest, LabelsAreWrittenInTheirStyle)
{
    auto& bar = Load<XProgressSize>(c_sizeParts);
    auto written = [&](float value, float maximum)
    {
        bar.InitValue(value, maximum);
        return label->text();
    };
    EXPECT_EQ(written(35, 100), "35/100");
    EXPECT_EQ(written(150, 100), "MAX");
    EXPECT_EQ(written(3, 20000000), "3/20000000");
    // A maximum of 0 is shown as 1, and the value is cut to 0.
    EXPECT_EQ(written(3, 0), "0/1");
    bar.FloorTween = false;
    EXPECT_EQ(written(2.5f, 10), "2.5/10.0");
    // {0} is the value and {1} the maximum, in either order. The rest of the text is copied as it
    // stands, even a percent sign.
    bar.SetText("{1} - {0} %s");
    EXPECT_EQ(written(2.5f, 10), "10 - 2.5 %s");
    EXPECT_EQ(written(15000000, 20000000), "20000000 - 15000000 %s");
    bar.labeStyle = XProgressSize::LabeStyle::Normal;
    EXPECT_EQ(written(35, 100), "35.0%");
}

TEST_F(ProgressTest, AMarkerKeepsItsDistanceToTheFullEnd)
{
    auto& bar = Load<XProgressSize>(R"("eff_img": {"ref": "Mark"}, "m_progressType": "Filled", )" +
                                    std::string(c_sizeParts));
    bar.InitValue(25, 100);
    EXPECT_FLOAT_EQ(fill->fillAmount(), 0.25f);
    // The marker starts at 200, the place for a full bar, and moves back by the unfilled part: 200
    // - 0.75 * 400 = -100.
    EXPECT_EQ(mark->localPosition(), Vector3(-100, 3, 0));
    bar.driction = XProgressSize::Direction::REDAIL360;
    bar.InitValue(50, 100);
    // On a straight bar, half would put the marker at 0; in this direction it stays where it was
    // laid out.
    EXPECT_EQ(mark->localPosition(), Vector3(200, 3, 0));
}
} // namespace

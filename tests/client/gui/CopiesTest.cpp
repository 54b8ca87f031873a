/*
 * Copies widgets that are in a passing state, such as greyed, selected, pressed or scrolling, and
 * checks that the copy can find its way back to the normal one. A copy receives what is visible at
 * that moment, so the original values have to travel with it, or the passing look would become
 * permanent. CopyOf makes the copy, and the tests then use it and compare it with the values set
 * at the start.
 */
#include "client/gui/controls/XButton.h"
#include "client/gui/controls/XProgressSize.h"
#include "client/gui/images/GradientEffect.h"
#include "client/gui/motion/XButtonScaleTween.h"
#include "client/gui/texts/XText.h"
#include "client/gui/texts/XTextMesh.h"
#include "client/gui/touch/XScrollRect.h"
#include "engine/ui/Shadow.h"
#include "tests/engine/ui/UIFixture.h"

using namespace XGUI;

namespace
{
/// Scripts copy what they find on the screen, whatever it shows at that moment.
class CopiesTest : public UITest
{
protected:
    // The copy hangs under the canvas, and one step lets it start before a test touches it.
    template <class T>
    T& CopyOf(const T& original)
    {
        auto& copy = *Instantiate(original.sceneObject(), canvas->transform())->template GetComponent<T>();
        Step();
        return copy;
    }
};
} // namespace

TEST_F(CopiesTest, CopiesOfGreyTextsGetTheirColoursBack)
{
    const Color red{1, 0, 0, 1};
    auto& mesh = Add<XTextMesh>("mesh");
    mesh.setColor(red);
    mesh.useOutline = true;
    mesh.setOutlineColor({1, 2, 3, 255});
    mesh.SetGray(true);
    XTextMesh& meshCopy = CopyOf(mesh);
    // A grey XTextMesh shows white while its own red is kept aside.
    EXPECT_EQ(meshCopy.color(), c_white);
    // Greying a copy that is already grey must not store the white as its real colour; otherwise
    // red would be lost on the way back.
    meshCopy.SetGray(true);
    meshCopy.SetGray(false);
    EXPECT_EQ(meshCopy.color(), red);
    EXPECT_EQ(meshCopy.outlineColor(), (Color32{1, 2, 3, 255}));

    auto& text = Add<XText>("text");
    text.setColor(red);
    text.AddComponent<Outline>()->setEffectColor(red);
    text.AddComponent<GradientEffect>()->setTopColor(red);
    text.SetGray(true);
    XText& textCopy = CopyOf(text);
    // Unlike the mesh text, XText turns to a fixed grey. Its outline and gradient have to recover
    // their colours too.
    EXPECT_EQ(textCopy.color(), XText::grayColor);
    textCopy.SetGray(false);
    EXPECT_EQ(textCopy.color(), red);
    EXPECT_EQ(textCopy.OutLine()->effectColor(), red);
    EXPECT_EQ(textCopy.GradientEffect()->topColor(), red);
}

TEST_F(CopiesTest, ACopyOfASelectedTabCanBeDeselected)
{
    auto& button = Add<XButton>("tab");
    auto& label = Add<XTextMesh>("Text", {100, 100}, {0, 0}, button.transform());
    button.isSelectChangeColor = true;
    button.setIsSelected(true);
    XButton& copy = CopyOf(button);
    auto* copied = copy.sceneObject()->GetComponentInChildren<XTextMesh>();
    EXPECT_EQ(copied->color(), button.SelectColor);
    copy.setIsSelected(false);
    EXPECT_EQ(copied->color(), c_white);
    // Deselecting the copy must leave the label of the original alone.
    EXPECT_EQ(label.color(), button.SelectColor);

    label.sceneObject()->SetActive(false);
    button.setIsSelected(false);
    EXPECT_EQ(label.color(), c_white) << "also while it is hidden";
}

TEST_F(CopiesTest, AButtonThatCopiesItselfWhenItIsClickedMakesOneOfFullSize)
{
    auto& press = Add<XButtonScaleTween>("button");
    press.AddComponent<Button>();
    press.transform()->setLocalScale({2, 2, 2});
    press.orginScale = {2, 2, 2};
    PointerEvent event;
    press.OnPointerDown(event);
    Steps(7);
    // Pressing shrinks to 0.95 of the original scale: 2 * 0.95 = 1.9.
    ASSERT_FLOAT_EQ(press.transform()->localScale().x, 1.9f);
    // The first copy is taken while the button is held. The release at the end of that round makes
    // the second copy start from a button still on its way back. Both have to stand at 2, not 1.9.
    for (const char* when : {"held", "just let go"})
    {
        SCOPED_TRACE(when);
        XButtonScaleTween& copy = CopyOf(press);
        EXPECT_EQ(copy.transform()->localScale().x, 2);
        copy.OnPointerDown(event);
        copy.OnPointerUp(event);
        Steps(7);
        EXPECT_EQ(copy.transform()->localScale().x, 2);
        press.OnPointerUp(event);
    }
    Steps(7);
    // A scale set while the button is at rest is a real change, so the copy takes 3 and not the
    // earlier 2.
    press.transform()->setLocalScale({3, 3, 3}); // by a script
    EXPECT_EQ(CopyOf(press).transform()->localScale().x, 3);
}

TEST_F(CopiesTest, TheMarkerOfACopiedBarStandsAtItsEnd)
{
    auto& bar = Add<XProgressSize>("bar", {400, 20});
    bar.progress_img = &Add<Image>("fill", {400, 20}, {0, 0}, bar.transform());
    bar.eff_img = &Add<Image>("marker", {20, 20}, {200, 0}, bar.transform());
    bar.m_progressType = XProgressSize::ProgressType::Filled;
    bar.SetValue(50, 100);
    // On a bar 400 wide, half full puts the marker at 200 - 200 = 0. At 75 of 100 it belongs at
    // 300 - 200 = 100, which fails if the copy takes the marker's present place for the end of the
    // full bar.
    ASSERT_EQ(bar.eff_img->transform()->localPosition().x, 0);
    XProgressSize& copy = CopyOf(bar);
    copy.SetValue(75, 100);
    EXPECT_EQ(copy.eff_img->transform()->localPosition().x, 100);
}

TEST_F(CopiesTest, ACopyOfAListThatScrollsByItselfKeepsItsInertia)
{
    auto& view = Add<XScrollRect>("view");
    view.content = &Add<RectTransform>("content", {100, 1000}, {0, 0}, view.transform());
    // Scrolling to a position switches inertia off for as long as it lasts. The copy must not
    // inherit that as its setting.
    view.ScrollToPosition({0, 500}, 1);
    ASSERT_FALSE(view.inertia);
    EXPECT_TRUE(CopyOf(view).inertia);
}

/*
 * Feeds pointer events by hand to a button's press animation and checks the scale and the
 * listeners it calls. The order of events is the point: a release counts only after a press that
 * is still held, and leaving the button ends that press.
 */
#include "client/gui/motion/XButtonScaleTween.h"
#include "engine/ui/Button.h"
#include "tests/support/Fixture.h"

using namespace XGUI;

namespace
{
class PressTest : public FrameTest
{
protected:
    PointerEvent event;
};
} // namespace

TEST_F(PressTest, AHeldButtonIsSmallerUntilItIsLetGoOrLeft)
{
    SceneObject* object = SceneObject::Make("button");
    object->transform()->setLocalScale({2, 2, 2});
    auto& press = *object->AddComponent<XButtonScaleTween>();
    auto& button = *object->AddComponent<Button>(); // scripts may add it last
    std::string heard;
    press.onPointerDown.Add([&] { heard += "down "; });
    press.onPointerUp.Add([&] { heard += "up "; });
    press.onPointerExit.Add([&] { heard += "exit "; });

    press.OnPointerUp(event); // pressed elsewhere
    press.OnPointerDown(event);
    Steps(7);
    EXPECT_FLOAT_EQ(object->transform()->localScale().x, 1.9f);
    press.OnPointerExit(event);
    press.OnPointerUp(event);
    Steps(7);
    EXPECT_EQ(object->transform()->localScale().x, 2);
    EXPECT_EQ(heard, "down exit ");

    press.OnPointerDown(event);
    Steps(7);
    // Disabled during the press, the button still gets its size back, but the listener hears of no
    // release. The next press is ignored altogether.
    button.setEnabled(false);
    press.OnPointerUp(event);
    Steps(7);
    EXPECT_EQ(object->transform()->localScale().x, 2);
    press.OnPointerDown(event);
    press.OnPointerUp(event);
    Steps(7);
    EXPECT_EQ(object->transform()->localScale().x, 2);
    EXPECT_EQ(heard, "down exit down ");
}

/*
 * Runs tweens of one second on parts of the interface, stops at a share of that second and
 * compares what is shown. The first test covers rectangles, fades and colours, and which tweens
 * Kill finds; the second covers texts that turn into others.
 */
#include "engine/tweening/Tweens.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/RawImage.h"
#include "engine/ui/Text.h"
#include "tests/support/Fixture.h"

namespace
{
class InterfaceTweenTest : public FrameTest
{
protected:
    template <class T>
    T& Add()
    {
        return *SceneObject::Make("thing")->AddComponent<T>();
    }
};
} // namespace

TEST_F(InterfaceTweenTest, MovesRectanglesAndClampsWhatIsShown)
{
    auto& rect = Add<RectTransform>();
    auto& group = Add<CanvasGroup>();
    auto& image = Add<RawImage>();
    Tweens::AnchoredPosition(rect, {10, 20}, 1)->ease = Ease::Linear;
    Tweens::Size(rect, {200, 300}, 1)->ease = Ease::OutBack;
    Ref<Tween> fade = Tweens::Alpha(group, 0, 1);
    fade->ease = Ease::OutBack;
    // Halfway this curve gives 1.5, and OutBack is past 1 there too. Sizes may overshoot, but
    // alpha and colour channels are held within 0 to 1.
    Tweens::Color(image, {1, 0, 0, 1}, 1)->curve = Curve::Linear({{0, 0}, {1, 3}});
    Step(0.5);
    EXPECT_EQ(rect.anchoredPosition(), Vector2(5, 10));
    EXPECT_GT(rect.sizeDelta().y, 300); // swings past
    EXPECT_EQ(group.alpha, 0);          // and this does not
    EXPECT_EQ(image.color(), (Color{1, 0, 0, 1}));
    // A fade group and a transform of one object are separate.
    Tweens::LocalX(*group.transform(), 1, 1);
    // Killing by component ends the fade alone. The move belongs to the transform and is found
    // through the object.
    EXPECT_EQ(Tweens::Kill(&group), 1);
    EXPECT_EQ(Tweens::Kill(group.sceneObject()), 1);
}

TEST_F(InterfaceTweenTest, TextsAppearCharacterByCharacter)
{
    auto& text = Add<Text>();
    auto run =
        [&](const char* from, const char* to, bool rich, double share, Scramble scramble = Scramble::None)
    {
        text.setText(from);
        Ref<Tween> tween = Tweens::Text(text, to, 1, rich, scramble);
        tween->ease = Ease::Linear;
        Step(share);
        // Killing leaves the text as it stands and keeps this tween out of the next run.
        tween->Kill();
        return text.text();
    };
    EXPECT_EQ(run("", "天地玄黄", false, 0.5), "天地");
    // The share counts along the longer text: a quarter of 4 is one character, and the rest of the
    // old text stays.
    EXPECT_EQ(run("abcd", "12", false, 0.25), "1bcd");
    EXPECT_EQ(run("abcd", "12", false, 1), "12");
    // Tags take no time, and one that is open at the cut is closed.
    EXPECT_EQ(run("", "<b>ab</b>cd", true, 0.25), "<b>a</b>");
    EXPECT_EQ(run("", "<b>ab</b>cd", true, 0.75), "<b>ab</b>c");
    EXPECT_EQ(run("", "<b>", false, 0.5), "<");
    std::string scrambled = run("old", "abcdef", true, 0.5, Scramble::Numerals);
    EXPECT_THAT(scrambled, testing::MatchesRegex("abc[0-9][0-9][0-9]"));
    EXPECT_EQ(run("old", "abcdef", true, 1, Scramble::All), "abcdef");
}

/*
 * Plays one clip on a parent object and checks what its curves write to a component of the child,
 * found by path. Good curves reach numbers, a bool, a colour channel, a property with a setter and
 * an object reference. The others name an unknown object, component, field or channel and must be
 * passed over without disturbing the rest.
 */
#include "engine/animation/ClipPlayer.h"
#include "engine/objects/Register.h"
#include "tests/support/Fixture.h"

namespace
{
/// Has a value of each kind that clips can animate.
class Sign : public Component
{
    REGISTERED(Sign)

public:
    float size = 1;
    int page = 0;
    bool isLit = false;
    Color color = c_white;
    Ref<SceneObject> picture;

    double width() const { return m_width; }
    void setWidth(double width)
    {
        m_width = width;
        ++writes;
    }
    int writes = 0;

private:
    double m_width = 3;
};
} // namespace

REGISTER(Sign, Component)
{
    c.Field<&Sign::size>("size");
    c.Field<&Sign::page>("page");
    c.Field<&Sign::isLit>("isLit");
    c.Field<&Sign::color>("color");
    c.Field<&Sign::picture>("picture");
    // The name is registered twice, as a field and as a property. The clip has to choose the
    // property, or writes would stay 0.
    c.Field<&Sign::m_width>("width", Marks::Content);
    c.Property<&Sign::width, &Sign::setWidth>("width");
}

class FieldTest : public FrameTest
{
};

TEST_F(FieldTest, ClipsMoveRegisteredFieldsAndPassOverWhatIsMissing)
{
    Scenes::Create("Stage");
    SceneObject* post = SceneObject::Make("Post");
    SceneObject* first = SceneObject::Make("first");
    SceneObject* second = SceneObject::Make("second");
    auto* sign = SceneObject::Make("Sign", post->transform())->AddComponent<Sign>();

    auto clip = New<AnimationClip>();
    clip->setName("glow");
    // Rises by 4 a second, so at 0.5 it gives 2: page becomes 2, isLit turns true and only green
    // changes in the colour.
    Curve ramp = Curve::Linear(0, 0, 2, 8);
    for (const char* property : {"size", "page", "isLit", "color.g", "width", "nothing", "color.q"})
        clip->curves.push_back({"Sign", "Sign", property, ramp, {}});
    clip->curves.push_back({"Sign", "NoSuchComponent", "size", ramp, {}});
    clip->curves.push_back({"Nowhere", "Sign", "size", ramp, {}});
    // The later key comes first, yet at 0.5 the one at 0 must show.
    clip->curves.push_back({"Sign", "Sign", "picture", {}, {{1, second}, {0, first}}});
    clip->curves.push_back({"Sign", "Sign", "picture.y", {}, {{0, post}}});
    clip->OnAfterRead();
    EXPECT_EQ(clip->length, 2);

    auto* player = post->AddComponent<ClipPlayer>();
    player->clip = clip;
    player->Play();
    Step(0.5);
    EXPECT_EQ(sign->size, 2);
    EXPECT_EQ(sign->page, 2);
    EXPECT_TRUE(sign->isLit);
    EXPECT_EQ(sign->color, (Color{1, 2, 1, 1}));
    EXPECT_EQ(sign->width(), 2);
    EXPECT_EQ(sign->writes, 1) << "through its setter, so that the sign is drawn anew";
    EXPECT_EQ(sign->picture, first);
    Step(0.5);
    EXPECT_EQ(sign->picture, second) << "in steps";

    // A sign that ends meanwhile is passed over too.
    DestroyNow(sign->sceneObject());
    Step(0.5);
}

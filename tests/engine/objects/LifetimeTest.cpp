#include "engine/objects/Register.h"
#include "tests/support/Fixture.h"

namespace
{
class Ticking : public Component
{
    REGISTERED(Ticking)

public:
    static std::string s_log;

protected:
    void OnDisable() override { s_log += "off "; }
    void OnDestroy() override { s_log += "end "; }
    void Update() override { s_log += "step "; }
};
std::string Ticking::s_log;

REGISTER(Ticking, Component) {}
} // namespace

using LifetimeTest = FrameTest;

TEST_F(LifetimeTest, AComponentThatIsEndingEndsWithItsObject)
{
    Ticking::s_log.clear();
    auto* ticking = SceneObject::Make("clock")->AddComponent<Ticking>();
    Step();
    Destroy(ticking);
    DestroyNow(ticking->sceneObject());
    Steps(2);
    EXPECT_EQ(Ticking::s_log, "step off end ");
}

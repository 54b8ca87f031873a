/*
 * Checks which enter and leave calls triggers send, to whom and in what order. Gates write what
 * they hear into one shared string, and StepAndTell runs frames and takes that string away, so an
 * expectation covers just what was told since the last call. Overlaps are noticed while frames
 * run, which is why the tests first move or switch things and then step.
 */
#include "engine/objects/Layers.h"
#include "engine/objects/Register.h"
#include "engine/physics/CharacterController.h"
#include "engine/physics/RigidBody.h"
#include "engine/physics/TriggerHandler.h"
#include "tests/engine/physics/PhysicsFixture.h"

namespace
{
// Shared by all gates, so that the order of calls across different objects can be compared.
std::string s_told;

/// Writes down what its object is told.
class Gate : public Component, public TriggerHandler
{
    REGISTERED(Gate)

public:
    // Optional. It runs after the line is written, so a listener that destroys or disables
    // something has already left its mark.
    std::function<void(Collider&)> onEnter;

    void OnTriggerEnter(Collider& other) override
    {
        s_told += name() + "+" + other.name() + " ";
        if (onEnter)
            onEnter(other);
    }
    void OnTriggerExit(Collider& other) override { s_told += name() + "-" + other.name() + " "; }
};

REGISTER(Gate, Component) {}

class TriggerTest : public PhysicsTest
{
protected:
    void SetUp() override
    {
        PhysicsTest::SetUp();
        // The string outlives a single test, and one that failed half way may leave text behind.
        s_told.clear();
    }

    static BoxCollider* Volume(Vector3 position, Vector3 size, std::string name)
    {
        BoxCollider* box = Box(position, size, std::move(name));
        box->setTrigger(true);
        box->AddComponent<Gate>();
        return box;
    }

    std::string StepAndTell(int frames = 1)
    {
        Steps(frames);
        // Takes the text and leaves an empty string, so nothing is reported twice.
        return std::exchange(s_told, {});
    }
};
} // namespace

TEST_F(TriggerTest, EachCrossingIsToldOnceToBothSides)
{
    Volume({0, 0, 0}, {2, 2, 2}, "gate");
    // The floor's top is at 0 and reaches into the gate, which spans -1 to 1, and it has a handler
    // as well. Neither of them moves, so neither is told.
    Box({0, -1, 0}, {100, 2, 100}, "floor")->AddComponent<Gate>();
    auto* hero = SceneObject::Make("hero")->AddComponent<CharacterController>();
    hero->transform()->setPosition({5, 1, 0});
    hero->AddComponent<Gate>();
    EXPECT_EQ(StepAndTell(3), "") << "a floor belongs where it stands";

    hero->transform()->setPosition({1, 1, 0});
    EXPECT_EQ(StepAndTell(3), "gate+hero hero+gate ");
    // Out and back in before the next step: only the place at the step counts, so there is no
    // leave and no second enter.
    hero->transform()->setPosition({9, 1, 0});
    hero->transform()->setPosition({0, 1, 0});
    EXPECT_EQ(StepAndTell(), "") << "between two steps nobody looks";
    hero->transform()->setPosition({9, 1, 0});
    EXPECT_EQ(StepAndTell(3), "gate-hero hero-gate ");
}

TEST_F(TriggerTest, AHandlerThatComesLateHearsWhoStandsThere)
{
    BoxCollider* volume = Box({0, 0, 0}, {2, 2, 2}, "gate");
    volume->setTrigger(true);
    auto* hero = SceneObject::Make("hero")->AddComponent<CharacterController>();
    EXPECT_EQ(StepAndTell(3), "");
    // The overlap began before there was anyone to tell. It must not be used up by then, or the
    // new handler would never hear of the hero.
    volume->AddComponent<Gate>();
    EXPECT_EQ(StepAndTell(3), "gate+hero ");
    hero->transform()->setPosition({9, 1, 0});
    EXPECT_EQ(StepAndTell(3), "gate-hero ");
}

TEST_F(TriggerTest, WhateverMovesMayEnter)
{
    BoxCollider* gate = Volume({0, 0, 0}, {2, 2, 2}, "gate");
    // Has no body and is never moved, so it counts as part of the scenery although it stands in
    // the gate.
    Box({0.5f, 0, 0}, {1, 1, 1}, "stone");
    Box({0.5f, 0, 0}, {1, 1, 1}, "cart")->AddComponent<RigidBody>();
    BoxCollider* moving = Box({9, 0, 0}, {1, 1, 1}, "moving");
    moving->transform()->setPosition({0, 0, 0}); // still being put in place
    EXPECT_EQ(StepAndTell(2), "gate+cart ");
    // Moved after frames have run, so it now counts as something that moves, even without a body
    // and by only 0.1.
    moving->transform()->setPosition({0.1f, 0, 0});
    EXPECT_EQ(StepAndTell(2), "gate+moving ");
    gate->transform()->setPosition({50, 0, 0});
    // The stone is missing here, as it never entered.
    EXPECT_EQ(StepAndTell(2), "gate-cart gate-moving ") << "a gate that moves meets what can move";
}

TEST_F(TriggerTest, PeopleMeetWhereTheirCapsulesDo)
{
    const auto capsule = [](std::string name)
    {
        auto* made = SceneObject::Make(std::move(name))->AddComponent<CapsuleCollider>();
        made->setRadius(0.5f);
        made->setHeight(3);
        made->setTrigger(true);
        made->AddComponent<RigidBody>();
        return made;
    };
    capsule("post")->AddComponent<Gate>();
    CapsuleCollider* visitor = capsule("visitor");
    // Upright capsules part at 1 sideways and at 3 in height. Turned by 90 degrees the visitor
    // lies along z, its core reaching 1 from its middle, so the limit is 2. At 45 degrees the core
    // reaches 0.707 along z, which gives 1.707: 1.69 meets and 1.72 does not.
    const struct
    {
        Vector3 place, angles;
        bool meets;
    } cases[] = {{{0, 0, 0}, {0, 0, 0}, true},          {{0.99f, 1, 0}, {0, 0, 0}, true},
                 {{1.01f, 1, 0}, {0, 0, 0}, false},     {{0, 2.99f, 0}, {0, 0, 0}, true},
                 {{0, 3.01f, 0}, {0, 0, 0}, false},     {{0.99f, 0.5f, 0}, {90, 0, 0}, true},
                 {{1.01f, 0.5f, 0}, {90, 0, 0}, false}, {{0, 0, 1.99f}, {90, 0, 0}, true},
                 {{0, 0, 2.01f}, {90, 0, 0}, false},    {{0, 0, 1.69f}, {45, 0, 0}, true},
                 {{0, 0, 1.72f}, {45, 0, 0}, false},    {{0.9f, 0, 2.5f}, {90, 0, 0}, false}};
    for (const auto& [place, angles, meets] : cases)
    {
        visitor->transform()->setPosition({50, 0, 0});
        // Takes the visitor out and drops the leave this may cause, so that each case starts apart
        // and a meeting shows as a fresh enter.
        StepAndTell();
        visitor->transform()->setPosition(place);
        visitor->transform()->setEulerAngles(angles);
        EXPECT_EQ(StepAndTell(), meets ? "post+visitor " : "")
            << place.x << " " << place.y << " " << place.z << " turned by " << angles.x;
    }
}

TEST_F(TriggerTest, PeopleStandInThinVolumes)
{
    Volume({0, 0, 0}, {10, 0.1f, 10}, "water");
    auto* wader = SceneObject::Make("wader")->AddComponent<CapsuleCollider>();
    wader->setRadius(0.5f);
    wader->setHeight(2);
    wader->AddComponent<RigidBody>();
    // The water is 0.05 thick to either side and the wader reaches 1 up and down, so the limit in
    // height is 1.05. Sideways it is 5 + 0.5 = 5.5. The middle of the capsule may be well outside
    // the water.
    const std::pair<Vector3, bool> cases[] = {
        {{0, 0, 0}, true},      {{0, 0.7f, 0}, true},    {{0, 1.04f, 0}, true}, {{0, 1.06f, 0}, false},
        {{0, -1.04f, 0}, true}, {{0, -1.06f, 0}, false}, {{5.49f, 0, 0}, true}, {{5.51f, 0, 0}, false}};
    for (const auto& [place, meets] : cases)
    {
        wader->transform()->setPosition({50, 0, 0});
        StepAndTell();
        wader->transform()->setPosition(place);
        EXPECT_EQ(StepAndTell(), meets ? "water+wader " : "") << place.x << " " << place.y;
    }
}

TEST_F(TriggerTest, SwitchingOffSendsNoLeaveAndSwitchingOnANewEnter)
{
    BoxCollider* gate = Volume({0, 0, 0}, {2, 2, 2}, "gate");
    auto* hero = SceneObject::Make("hero")->AddComponent<CharacterController>();
    EXPECT_EQ(StepAndTell(), "gate+hero ");
    gate->setEnabled(false);
    EXPECT_EQ(StepAndTell(), "");
    gate->setEnabled(true);
    EXPECT_EQ(StepAndTell(), "gate+hero ");
    // Off and on again between two steps still forgets who was inside, so the hero enters anew
    // without having left.
    gate->setEnabled(false);
    gate->setEnabled(true);
    EXPECT_EQ(StepAndTell(), "gate+hero ");
    for (const auto& [x, told] : {std::pair(9.0f, "gate-hero "), {0, "gate+hero "}})
    {
        // Unlike the gate above, a visitor hidden and shown between two steps keeps its contact:
        // at 9 it is told as gone, and back at 0 it enters again.
        hero->sceneObject()->SetActive(false);
        hero->transform()->setPosition({x, 0, 0});
        hero->sceneObject()->SetActive(true);
        EXPECT_EQ(StepAndTell(), told) << "hidden only on the way to " << x;
    }
    // Destroying a visitor inside sends no leave either.
    DestroyNow(hero->sceneObject());
    EXPECT_EQ(StepAndTell(), "");
}

TEST_F(TriggerTest, ListenersMayEndWhatTheyHearOf)
{
    BoxCollider* gate = Volume({0, 0, 0}, {4, 4, 4}, "gate");
    for (std::string name : {"a", "b", "c"})
    {
        auto* visitor = Box({0, 0, 0}, {1, 1, 1}, name);
        visitor->AddComponent<RigidBody>();
        visitor->AddComponent<Gate>();
    }
    // The handler of a ends a, so a never hears of the gate. The handler of b closes the gate, but
    // b, the other half of the same meeting, is still told. Then c finds the gate closed and
    // nothing is sent.
    gate->GetComponent<Gate>()->onEnter = [&](Collider& other)
    {
        if (other.name() == "a")
            DestroyNow(other.sceneObject());
        else
            gate->setEnabled(false);
    };
    EXPECT_EQ(StepAndTell(3), "gate+a gate+b b+gate ") << "c came to a closed gate";
}

TEST_F(TriggerTest, LayersMayIgnoreEachOther)
{
    int entity = Layers::Find("Entity"), other = Layers::Find("GMEntityLayer");
    Volume({0, 0, 0}, {2, 2, 2}, "gate")->sceneObject()->setLayer(other);
    auto* hero = SceneObject::Make("hero")->AddComponent<CharacterController>();
    hero->sceneObject()->setLayer(entity);
    Layers::SetIgnored(entity, other, true);
    EXPECT_EQ(StepAndTell(), "");
    RaycastHit hit;
    EXPECT_TRUE(Physics::Raycast({0, 9, 0}, {0, -1, 0}, hit)) << "casts do not care";
    // The hero has stood there all along; the enter comes once the layers may meet again.
    Layers::SetIgnored(entity, other, false);
    EXPECT_EQ(StepAndTell(), "gate+hero ");
}

TEST_F(TriggerTest, MeshesMayBeTriggersToo)
{
    BoxCollider* room = Box({0, 0, 0}, {10, 10, 10});
    // Takes over the triangles of the box as a mesh. The box itself must go, or it would stand in
    // the same place.
    MeshCollider* gate = Surface(room->Surface(), "gate");
    DestroyNow(room->sceneObject());
    gate->setTrigger(true);
    gate->AddComponent<Gate>();
    auto* hero = SceneObject::Make("hero")->AddComponent<CharacterController>();
    // The walls are at -5 and 5. Touching one from outside enters, and standing in the middle,
    // away from the walls, must not count as leaving. Only beyond the far wall, at -5.8, does the
    // hero leave.
    for (auto [x, told] :
         {std::pair(9.0f, ""), {5.2f, "gate+hero "}, {0, ""}, {-5.2f, ""}, {-5.8f, "gate-hero "}})
    {
        hero->transform()->setPosition({x, 0.1f, 0.2f});
        EXPECT_EQ(StepAndTell(), told) << x;
    }
}

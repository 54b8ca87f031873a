/*
 * Checks that registered classes can be found, inspected and called by name. Tool and Hammer
 * register their fields and operations, and the tests then reach them through Class::Find,
 * InvokeByName and the content listeners of an Event. The operations of Tool append a word to its
 * string used, except Break, which throws. That string therefore shows which overload was chosen
 * and with which converted argument, and it must be cleared between separate checks.
 */
#include "engine/objects/Event.h"
#include "engine/objects/Invoke.h"
#include "engine/objects/Register.h"
#include "tests/support/Fixture.h"

namespace Workshop
{
class Tool : public Component
{
    REGISTERED(Tool)

public:
    // The values leave a gap, so a number taken for a position in the list instead of a value
    // would show: Firm is 4, not 1.
    enum class Grip
    {
        Loose,
        Firm = 4
    };

    std::string used;
    void Use(int times) { used += "int" + std::to_string(times); }
    void Use(const std::string& what) { used += "text" + what; }
    void Use(const Ref<Component>& on) { used += "on" + (on ? on->name() : "none"); }
    void Hold(Grip grip) { used += "grip" + std::to_string(static_cast<int>(grip)); }
    void Switch(bool on) { used += on ? "on" : "off"; }
    void Stop() { used += "stop"; }
    void Stop(float after) { used += "stop" + std::to_string(static_cast<int>(after)); }
    void Turn(float angle, bool fast)
    {
        used += std::to_string(static_cast<int>(angle)) + (fast ? "fast" : "slow");
    }
    void Fit(const std::vector<int>& sizes) { used += "fits" + std::to_string(sizes.size()); }
    void Break() { throw std::runtime_error("the handle is off"); }
    Ref<Event<int>> onUse = New<Event<int>>();

protected:
    // Empty on purpose: that the method is overridden at all is what the class reports in steps(),
    // and Hammer inherits it.
    void Update() override {}
};

class Hammer final : public Tool
{
    REGISTERED(Hammer)

public:
    float weight = 1;

protected:
    void LateUpdate() override {}
};
} // namespace Workshop

ENUMERATION(Workshop::Tool::Grip)
REGISTER_ENUM(Workshop::Tool::Grip)
{
    c.Value("Loose", Workshop::Tool::Grip::Loose);
    c.Value("Firm", Workshop::Tool::Grip::Firm);
}

namespace Workshop
{
REGISTER(Tool, Component)
{
    // A second name, looked up as it stands and without the namespace.
    c.Alias("Implement");
    c.Field<&Tool::used>("used");
    c.Field<&Tool::onUse>("onUse");
    // Three operations share one name. Overload picks the member function here, and the arguments
    // choose among the three at the call.
    c.Operation<Overload<int>(&Tool::Use)>("Use");
    c.Operation<Overload<const std::string&>(&Tool::Use)>("Use");
    c.Operation<Overload<const Ref<Component>&>(&Tool::Use)>("Use");
    c.Operation<&Tool::Hold>("Hold");
    c.Operation<&Tool::Switch>("Switch");
    c.Operation<Overload<>(&Tool::Stop)>("Stop");
    c.Operation<Overload<float>(&Tool::Stop)>("Stop");
    // The list gives defaults for arguments left out at the end: no argument turns 90 fast, and
    // 45.0 alone gives 45 fast.
    c.Operation<&Tool::Turn>("Turn", {90.0, true});
    // A null default reaches the vector parameter as an empty vector, hence "fits0".
    c.Operation<&Tool::Fit>("Fit", {nullptr});
    c.Operation<&Tool::Break>("Break");
}
REGISTER(Hammer, Tool)
{
    c.ExecutionOrder(3);
    c.Field<&Hammer::weight>("weight");
}
} // namespace Workshop

using Workshop::Hammer, Workshop::Tool;
using namespace std::string_literals;

class ClassTest : public FrameTest
{
};

TEST_F(ClassTest, IsFoundByItsFullNameOrItsSecondOne)
{
    // Both separators work, also for an enum inside a class. The short name "Tool" and the empty
    // name find nothing and give null rather than an error.
    const std::pair<const char*, const Class*> cases[] = {{"Workshop::Tool", &ClassOf<Tool>()},
                                                          {"Workshop.Tool", &ClassOf<Tool>()},
                                                          {"Workshop.Tool.Grip", &ClassOf<Tool::Grip>()},
                                                          {"Implement", &ClassOf<Tool>()},
                                                          {"Tool", nullptr},
                                                          {"", nullptr}};
    for (auto [name, found] : cases)
        EXPECT_EQ(Class::Find(name), found) << name;
}

TEST_F(ClassTest, KnowsItsBasesStepsAndContent)
{
    const Class& hammer = ClassOf<Hammer>();
    // Is looks upwards through all bases, past Tool to Counted, and not down from a base to a
    // derived class.
    EXPECT_TRUE(hammer.Is(ClassOf<Tool>()) && hammer.Is(ClassOf<Counted>()) && !ClassOf<Tool>().Is(hammer));
    // Update comes from Tool and LateUpdate from Hammer itself, so steps of the base are included.
    EXPECT_EQ(hammer.steps(), StepUpdate | StepLateUpdate);
    EXPECT_EQ(hammer.executionOrder(), 3);
    std::string fields;
    // Fields of the base come first, then the class's own, both in the order of registration.
    for (const Property* field : hammer.contentFields())
        fields += std::string(field->name) + " ";
    EXPECT_EQ(fields, "used onUse weight ");
    EXPECT_THROW(Class::Extend(hammer, [](Class&) {}), std::logic_error);
}

TEST_F(ClassTest, OperationsAreCalledByNameInTheFormThatFits)
{
    auto* hammer = SceneObject::Make("hammer")->AddComponent<Hammer>();
    struct Case
    {
        const char* name;
        std::vector<Value> arguments;
        const char* used;
    };
    // A null in the last place means that no form fits: InvokeByName must return false and leave
    // used empty. That covers a third argument for Turn, a text that is no Grip value, and an
    // unknown name. Numbers are converted to the parameter's type, so 4.0 becomes Grip 4, and a
    // Ref<Counted> to a component fits the Component overload.
    for (const auto& [name, arguments, used] : {Case{"Use", {std::int64_t(3)}, "int3"},
                                                {"Use", {"nail"s}, "textnail"},
                                                {"Use", {Ref<Counted>(hammer)}, "onhammer"},
                                                {"Hold", {4.0}, "grip4"},
                                                {"Stop", {}, "stop"},
                                                {"Fit", {}, "fits0"},
                                                {"Turn", {}, "90fast"},
                                                {"Turn", {45.0}, "45fast"},
                                                {"Turn", {45.0, false}, "45slow"},
                                                {"Turn", {45.0, false, 1.0}, nullptr},
                                                {"Hold", {"tight"s}, nullptr},
                                                {"Paint", {}, nullptr}})
    {
        hammer->used.clear();
        EXPECT_EQ(InvokeByName(*hammer, name, arguments), used != nullptr) << name;
        EXPECT_EQ(hammer->used, used ? used : "") << name;
    }
}

TEST_F(ClassTest, EventsCallWhatContentNames)
{
    auto* hammer = SceneObject::Make("hammer")->AddComponent<Hammer>();
    int heard = 0;
    hammer->onUse->AddListener([&](int value) { heard += value; });
    // After the target and the name come a text, a number and an object, and whichever is filled
    // selects the overload: "nail" takes the text form, 2 the int form, hammer the object form.
    // With nothing filled, Stop takes the form without arguments, while Switch and Hold get zero:
    // "off" and "grip0". The entry without a target is passed over silently.
    hammer->onUse->contentListeners = {
        {hammer, "Use", "nail"},   {hammer, "Use", "", 2}, {hammer, "Use", "", 0, hammer},
        {hammer, "Break"},         {nullptr, "Use"},       {hammer, "Switch"},
        {hammer, "Switch", "", 1}, {hammer, "Stop"},       {hammer, "Stop", "", 7},
        {hammer, "Hold", "", 4},   {hammer, "Hold"},       {hammer, "Paint"}};
    hammer->onUse->Invoke(5);
    // The 5 given to Invoke appears nowhere here; it goes to the listener added in code. Break
    // throws and Paint does not exist, yet the entries after them still run, and both failures end
    // up in the log.
    EXPECT_EQ(hammer->used, "textnailint2onhammeroffonstopstop7grip4grip0");
    EXPECT_EQ(heard, 5);
    TakeLog("the handle is off");
    TakeLog("No operation Paint on Workshop::Hammer");

    hammer->used.clear();
    hammer->onUse->RemoveAllListeners(); // those of content stay
    // Keeps just the first entry, the one with "nail". The unchanged sum of 5 below shows that the
    // code listener is gone.
    hammer->onUse->contentListeners.resize(1);
    hammer->onUse->Invoke(5);
    EXPECT_EQ(hammer->used, "textnail");
    EXPECT_EQ(heard, 5);
}

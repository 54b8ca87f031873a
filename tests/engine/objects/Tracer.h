#pragma once

#include "tests/support/Fixture.h"

/// Writes down the callbacks that it gets, and does in them what a test asks for.
class Tracer : public Component
{
    REGISTERED(Tracer)

public:
    static std::string s_log; ///< "a.Create a.Enable b.Update "
    std::string label;        ///< instead of its object's name
    std::map<std::string, std::function<void(Tracer&)>> on;

protected:
    void OnCreate() override { Trace("Create"); }
    void OnEnable() override { Trace("Enable"); }
    void OnDisable() override { Trace("Disable"); }
    void Start() override { Trace("Start"); }
    void FixedUpdate() override { Trace("Fixed"); }
    void Update() override { Trace("Update"); }
    void LateUpdate() override { Trace("Late"); }
    void OnDestroy() override { Trace("Destroy"); }
    void OnParentChanged() override { Trace("Parent"); }

private:
    void Trace(const char* step);
};

class TracerTest : public FrameTest
{
protected:
    void SetUp() override
    {
        FrameTest::SetUp();
        Tracer::s_log.clear();
    }

    /// The callbacks since the last call, without those that the test is not about.
    static std::string Taken(std::initializer_list<std::string_view> without = {});
    static Tracer* Add(const std::string& name, Transform* parent = nullptr)
    {
        return SceneObject::Make(name, parent)->AddComponent<Tracer>();
    }
};

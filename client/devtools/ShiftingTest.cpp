/*
 * Moves an object forward through a list of timed steps. One button calls Run, which turns the
 * texts in sparams into steps with absolute start and end times, and FixedUpdate then moves the
 * object by the step whose time has come. The other button drops the steps and puts the object
 * back where it was at Start.
 */
#include "client/devtools/ShiftingTest.h"

#include "engine/io/Text.h"
#include "engine/objects/Clock.h"
#include "engine/objects/Register.h"
#include "engine/objects/Transform.h"

REGISTER(ShiftingTest, Component)
{
    c.Field<&ShiftingTest::sparams>("sparams");
}

void ShiftingTest::Start()
{
    borthPos = transform()->position();
}

void ShiftingTest::OnGui()
{
    if (!isActiveAndEnabled())
        return;
    Gui::Space(100);
    if (Gui::Button("匀变速运动", Gui::buttonStyle(), {400, 200}))
        Run();
    Gui::TextField("运行时长：" + (items.empty() ? "0.0" : ToText(startTotalTime)), 20);
    Gui::Space(200);
    if (!Gui::Button("复位", Gui::buttonStyle(), {400, 100}))
        return;
    items.clear();
    startTotalTime = 0;
    transform()->setPosition(borthPos);
}

void ShiftingTest::Run()
{
    items.clear();
    startTotalTime = 0;
    double from = Clock::gameTime();
    for (const std::string& step : sparams)
    {
        int speed = 0, acceleration = 0, duration = 0;
        // A text without three whole numbers is left out and takes up no time.
        if (std::sscanf(step.c_str(), "%d,%d,%d", &speed, &acceleration, &duration) != 3)
            continue;
        // Milliseconds become seconds, and each step begins where the one before ends: durations
        // of 2000 and 500 started at 10 cover 10 to 12 and 12 to 12.5.
        const double to = from + duration / 1000.0;
        items.push_back({float(speed) / 1000, float(acceleration) / 1000, from, to});
        from = to;
    }
}

void ShiftingTest::FixedUpdate()
{
    const auto seconds = static_cast<float>(Clock::fixedStep());
    const double now = Clock::gameTime();
    if (items.empty())
        return;
    startTotalTime += seconds;
    std::erase_if(items, [&](const ShitingData& step) { return now > step.endTime; });
    for (ShitingData& step : items)
        if (now >= step.startTime)
        {
            // The speed rises before it is used: speed 1, acceleration 2 and a step of 0.02
            // seconds move the object by 1.04 * 0.02 = 0.0208.
            step.speed += step.accelerate * seconds;
            transform()->Translate(transform()->forward() * (step.speed * seconds), true);
        }
}

#pragma once

#include "engine/objects/Component.h"
#include "engine/rendering/gui/Gui.h"

/// Tries moves with even acceleration, by two buttons.
class ShiftingTest : public Component, public GuiHook
{
    REGISTERED(ShiftingTest)

public:
    /// The steps: start speed, acceleration and duration of each, in thousandths.
    std::vector<std::string> sparams;

    void OnGui() override;

protected:
    void Start() override;
    void FixedUpdate() override;

private:
    struct ShitingData
    {
        float speed;
        float accelerate;
        double startTime;
        double endTime;
    };

    void Run();

    std::vector<ShitingData> items;
    Vector3 borthPos{0};
    float startTotalTime = 0;
};

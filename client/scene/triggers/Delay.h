#pragma once

#include "engine/objects/Component.h"

/// Hides its object at first, and shows it some seconds later.
class Delay : public Component
{
    REGISTERED(Delay)

public:
    float delayTime = 1;

protected:
    void Start() override;

private:
    void Show();
};

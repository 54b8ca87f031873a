#pragma once

#include "engine/objects/Component.h"

/// Stands in for the microphone of a machine that has none: it hears a tone.
class HummingMicrophone : public Component
{
    REGISTERED(HummingMicrophone)

protected:
    void Start() override;
    void Update() override;

private:
    double m_phase = 0;
};

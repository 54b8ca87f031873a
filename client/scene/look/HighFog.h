#pragma once

#include "client/scene/look/InForce.h"
#include "engine/objects/Overridable.h"

/// The range of the fog by height, for scenes without an `XEnvironmentSetting`.
class HighFog : public Component
{
    REGISTERED(HighFog)

public:
    static HighFog* Insatnce() { return s_inForce.Get(); }

    Overridable<float> start = 0.1f;
    Overridable<float> end = 0.1f;

protected:
    void OnEnable() override { s_inForce.Add(this); }
    void OnDisable() override;
    void Update() override;

private:
    static inline InForce<HighFog> s_inForce;

    static void Write(float start, float end);
};

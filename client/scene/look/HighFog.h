#pragma once

#include "client/scene/look/InForce.h"

/// The range of the fog by height, for scenes without an `XEnvironmentSetting`.
class HighFog : public Component
{
    REGISTERED(HighFog)

public:
    static HighFog* Insatnce() { return s_inForce.Get(); }

    float start = 0.1f;
    float end = 0.1f;

protected:
    void OnEnable() override { s_inForce.Add(this); }
    void OnDisable() override;
    void Update() override;

private:
    static inline InForce<HighFog> s_inForce;

    static void Write(float start, float end);
};

#pragma once

#include "engine/objects/Component.h"
#include "engine/objects/State.h"

/// The range of the fog by height, for scenes without an `XEnvironmentSetting`.
class HighFog : public Component
{
    REGISTERED(HighFog)

public:
    static inline State<Ref<HighFog>> Insatnce; ///< the last that was made

    float start = 0.1f;
    float end = 0.1f;

protected:
    void OnCreate() override { Insatnce = this; }
    void Update() override;
    void OnDestroy() override;

private:
    static void Write(float start, float end);
};

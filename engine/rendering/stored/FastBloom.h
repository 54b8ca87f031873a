#pragma once

#include "engine/objects/Component.h"
#include "engine/rendering/materials/Shader.h"

/// The older bloom of a camera. Only its settings are kept.
class FastBloom : public Component
{
    REGISTERED(FastBloom)

public:
    float threshold = 0.25f;
    float intensity = 0.75f;
    float blurSize = 1;
    int blurIterations = 1;
    Vector3 tonemapping{0};
    Ref<Shader> shader;
};

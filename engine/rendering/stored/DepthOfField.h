#pragma once

#include "engine/objects/Component.h"
#include "engine/rendering/materials/Shader.h"

/// The older depth of field of a camera. Only its settings are kept.
class DepthOfField : public Component
{
    REGISTERED(DepthOfField)

public:
    float focalLength = 10;
    float focalSize = 0.05f;
    float aperture = 0.5f;
    Ref<Shader> shader;
};

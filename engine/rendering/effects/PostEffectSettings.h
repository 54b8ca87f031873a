#pragma once

#include "engine/rendering/effects/PostParameter.h"

/// Base of what one effect can be told. All its parameters are registered content fields.
class PostEffectSettings : public Asset
{
    REGISTERED(PostEffectSettings)

public:
    PostParameter<bool> enabled;
};

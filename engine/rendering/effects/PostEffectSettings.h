#pragma once

#include "engine/rendering/effects/PostParameter.h"

/// Base of an effect's settings. All parameters are registered content fields.
class PostEffectSettings : public Asset
{
    REGISTERED(PostEffectSettings)

public:
    PostParameter<bool> enabled;
};

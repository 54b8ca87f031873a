#pragma once

#include "engine/objects/SceneObject.h"

/// Settings of goods that are strewn about. Nothing strews them yet; content carries them.
class CreateRandomGoods : public Component
{
    REGISTERED(CreateRandomGoods)

public:
    std::vector<Ref<SceneObject>> objs;
    Ref<SceneObject> node;
    float time = 0;
    std::int32_t randomNum = 1;
    bool isStart = true;
    std::int32_t methodIndex = 0;
    float holeTime = 20;
};

#pragma once

#include "client/scene/loaders/SceneTemplate.h"

/// Adds a decoration to a scene, if wanted only on devices with enough memory.
class SceneCut : public SceneTemplate
{
    REGISTERED(SceneCut)

public:
    enum class CutType : std::int32_t
    {
        Important = 0,
        LowMemory = 1
    };

    CutType cutType = CutType::Important;
    std::int32_t memorySize = 1024; ///< in MB; the device must have more
    std::string assetName;

protected:
    void Start() override;
    void Add(SceneObject& raw) override;
};

ENUMERATION(SceneCut::CutType)

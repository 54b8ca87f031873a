#pragma once

#include "client/scene/loaders/SceneTemplate.h"

/// Adds a decoration to a scene, optionally only on devices with enough memory.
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
    std::int32_t memorySize = 1024; ///< in MB; smallest memory of the device
    std::string assetName;

protected:
    void Start() override;
    void Add(SceneObject& raw) override;
};

ENUMERATION(SceneCut::CutType)

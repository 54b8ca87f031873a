/*
 * Loads a decoration in Start if the device qualifies, and instantiates it below its own object.
 */
#include "client/scene/loaders/SceneCut.h"

#include "engine/device/Device.h"
#include "engine/objects/Register.h"

REGISTER_ENUM(SceneCut::CutType)
{
    c.Value("Important", SceneCut::CutType::Important);
    c.Value("LowMemory", SceneCut::CutType::LowMemory);
}

REGISTER(SceneCut, SceneTemplate)
{
    c.Field<&SceneCut::cutType>("cutType");
    c.Field<&SceneCut::memorySize>("memorySize");
    c.Field<&SceneCut::assetName>("assetName");
}

void SceneCut::Start()
{
    // Important skips the memory test. With a limit of 1024, a device with 1024 gets nothing, one
    // with 1025 does.
    if (cutType != CutType::LowMemory || Device::facts.systemMemory > memorySize)
        Load(assetName);
}

void SceneCut::Add(SceneObject& raw)
{
    Instantiate(&raw)->transform()->SetParent(transform()); // it stands where the template says, in the world
}

#pragma once

#include "engine/physics/OffMeshLink.h"

/// An older gate over a gap: the jumps of tables that lead across and back, and the link beside it for paths.
class SkipTriggerScript : public Component
{
    REGISTERED(SkipTriggerScript)

public:
    std::string jumpIdForward = "100";
    std::string jumpIdBack = "100";
    Ref<OffMeshLink> offLink;

protected:
    void OnCreate() override;
};

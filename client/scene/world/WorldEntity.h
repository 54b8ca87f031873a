#pragma once

#include "engine/objects/Type.h"

class Transform;

/// A figure of the world, as sounds and the camera know it. The world's entities are some.
class WorldEntity
{
public:
    REGISTERED_VALUE(WorldEntity)

    virtual ~WorldEntity() = default;

    /// The id by which scripts and the server name it.
    virtual int cguid() const = 0;
    virtual Transform* transform() const = 0;

    /// None for an unknown id. The world fills it in at program start.
    static inline WorldEntity* (*Find)(int cguid) = nullptr;
};

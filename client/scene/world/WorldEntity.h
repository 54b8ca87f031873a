#pragma once

#include "engine/objects/Type.h"

class Transform;

/// Interface of the world's entities for sounds and cameras.
class WorldEntity
{
public:
    REGISTERED_VALUE(WorldEntity)

    virtual ~WorldEntity() = default;

    /// Id in scripts and on the server.
    virtual int cguid() const = 0;
    virtual Transform* transform() const = 0;

    /// Returns null for an unknown id. Set by the world's code at program start.
    static inline WorldEntity* (*Find)(int cguid) = nullptr;
    /// Returns the entity that an object is part of, if any. Set together with `Find`.
    static inline WorldEntity* (*FindOwner)(const Transform& part) = nullptr;
};

/// Interface of a component on the object of a fight's entity.
class FightEntity
{
public:
    REGISTERED_VALUE(FightEntity)

    virtual ~FightEntity() = default;
    virtual bool isPlayer() const = 0;
};

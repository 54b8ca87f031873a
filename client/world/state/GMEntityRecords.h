#pragma once

#include "engine/objects/Math.h"

// What the scripts and the server exchange with an entity. Registered under `RirUdero::GMEntity`.

namespace RirUdero
{

/// Each is a reason to hide an entity.
enum class EntityVisibleTag : std::int32_t
{
    None = 0,
    MaxCount = 1,
    Culling = 2,
    EType = 4,
    Other = 8,
    TaskCulling = 16,
    OtherCulling = 32,
    DeathCulling = 64,
    Behaviour = 128,
    Shielding = 256,
    Distance = 512,
    Fps = 1024
};

enum class MoveMode : std::int32_t
{
    NONE = 1,
    HV = 2, ///< by the stick, on the ground
    PATH = 3,
    SYNC_POINT = 4,
    SYNC_TAGPLAYER = 5,
    SYNC_NEXTPATH = 6,
    SPECIAL_ATTACHTARGET = 7,
    FOLOOW_TARGET = 8,
    JUMP_MOVE = 9,
    CURVEJUMP_MOVE = 10,
    HVZ = 11, ///< by the stick, swimming or flying
    FIND_3D = 12
};

enum class StateType : std::int32_t
{
    NIL = -1,
    NORMAL = 0,
    SWIM = 1,
    DIVING = 2,
    FLY = 3
};

enum class JumpState : std::int32_t
{
    None = 0,
    StartJump = 1,
    Glide = 2,
    Fall = 3,
    Reach = 4,
    FlashBack = 5
};

/// By which the server knows an entity.
struct EntityId2Server
{
    std::int32_t type = 0;
    std::int32_t typeEx = 0;
    std::int32_t typeEx2 = 0;
    std::int32_t id = 0;

    REGISTERED_VALUE(EntityId2Server)
};

/// A jump through the air. Times are in seconds.
struct JumpVo
{
    std::int32_t step = 0;
    Vector3 dir{0};
    Quaternion jumpQuaternion = c_identity;
    float startTime = 0;      ///< before it may land
    float shiftGlideTime = 0; ///< of the take-off
    float dropTime = 0;       ///< of the glide
    float speedH = 0;
    float speedV = 0;
    float canRotateTime = 0; ///< from when it can be steered, by the unscaled clock
    float dropAcceleraH = 0;
    float upAcceleraV = 0;
    float dropAcceleraV = 0;
    float dropSpeedV = 0; ///< for one that begins with the fall
    float dropSpeedH = 0;
    float attachTime = 0; ///< of the landing
    bool isForceDrop = false;
    std::int32_t configId = 0;
    bool isAuto = false;      ///< through a gate
    float autoTime = 0;       ///< when scripts are told of it, by the unscaled clock
    float crashFallSpeed = 0; ///< after a wall

    REGISTERED_VALUE(JumpVo)
};

/// A jump along a gate's curve, in steps of animation.
struct CurveJumpVo
{
    float totalTime = 0;
    std::vector<float> shiftGlideTime; ///< for each step
    std::vector<float> dropTime;       ///< for each step
    float attachTime = 0;
    std::int32_t animStep = 1;       ///< from 1
    std::vector<float> animStepTime; ///< when the next step begins
    bool isSync = false;             ///< goes on with one that another client began
    float currentTime = 0;
    std::int32_t configId = 0;

    REGISTERED_VALUE(CurveJumpVo)
};

/// What the server is told of a jump.
struct SJumpInfo
{
    Vector3 point{0};
    std::int32_t step = 0;
    std::int32_t code = 0;
    Vector3 direction{0};
    std::int32_t jType = 0;
    std::int32_t extend = 0;
    std::int32_t solekey = 0;
    std::vector<Vector3> corners;

    REGISTERED_VALUE(SJumpInfo)
};

} // namespace RirUdero

ENUMERATION(RirUdero::EntityVisibleTag)
ENUMERATION(RirUdero::MoveMode)
ENUMERATION(RirUdero::StateType)
ENUMERATION(RirUdero::JumpState)

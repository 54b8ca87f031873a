#pragma once

#include "engine/objects/Math.h"

// Records that the scripts and the server exchange with an entity. Registered under `RirUdero::GMEntity`.

namespace RirUdero
{

/// Reasons to hide an entity, as bits.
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
    HV = 2, ///< walking by the stick
    PATH = 3,
    SYNC_POINT = 4,
    SYNC_TAGPLAYER = 5,
    SYNC_NEXTPATH = 6,
    SPECIAL_ATTACHTARGET = 7,
    FOLOOW_TARGET = 8,
    JUMP_MOVE = 9,
    CURVEJUMP_MOVE = 10,
    HVZ = 11, ///< swimming or flying by the stick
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

/// Id of an entity on the server.
struct EntityId2Server
{
    std::int32_t type = 0;
    std::int32_t typeEx = 0;
    std::int32_t typeEx2 = 0;
    std::int32_t id = 0;

    REGISTERED_VALUE(EntityId2Server)
};

/// Parameters of a jump. Times are in seconds.
struct JumpVo
{
    std::int32_t step = 0;
    Vector3 dir{0};
    Quaternion jumpQuaternion = c_identity;
    float startTime = 0;      ///< duration before a landing is possible
    float shiftGlideTime = 0; ///< duration of the take-off
    float dropTime = 0;       ///< duration of the glide
    float speedH = 0;
    float speedV = 0;
    float canRotateTime = 0; ///< unscaled time from which on the jump can be steered
    float dropAcceleraH = 0;
    float upAcceleraV = 0;
    float dropAcceleraV = 0;
    float dropSpeedV = 0; ///< used by a jump that begins with the fall
    float dropSpeedH = 0;
    float attachTime = 0; ///< duration of the landing
    bool isForceDrop = false;
    std::int32_t configId = 0;
    bool isAuto = false;      ///< started by a gate
    float autoTime = 0;       ///< unscaled time at which the scripts are notified
    float crashFallSpeed = 0; ///< used after a collision with a wall

    REGISTERED_VALUE(JumpVo)
};

/// Parameters of a jump along a gate's curve, in animation steps.
struct CurveJumpVo
{
    float totalTime = 0;
    std::vector<float> shiftGlideTime; ///< by step
    std::vector<float> dropTime;       ///< by step
    float attachTime = 0;
    std::int32_t animStep = 1;       ///< starts at 1
    std::vector<float> animStepTime; ///< start of the next step, by step
    bool isSync = false;             ///< continues a jump that another client began
    float currentTime = 0;
    std::int32_t configId = 0;

    REGISTERED_VALUE(CurveJumpVo)
};

/// Report of a jump to the server.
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
